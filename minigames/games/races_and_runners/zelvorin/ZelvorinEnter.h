#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/zelvorin/base/Tables.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

// A hero who runs along a road and fights what stands in the way. Around the runs there are skins, guns, upgrades and rewards.
namespace ZelvorinEnter {

class ZelvorinEnter : public kits::LoggingEntry, public tq::Singleton<ZelvorinEnter> {
public:
    ZelvorinEnter() { playsAtReset = tellsEach = true; }
    bool windowOpen() const override;
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish();

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 0}; }
    void TearDown() override;
};

// On the root of the level: takes the host's level number and its actions.
class ZelvorinLevelEnter : public Component {
public:
    void Init(int levelId, const kits::ActionTable& actions);
};

// Brings saved data and tables up, one step a frame, and then the scene. Wins and losses pass through it.
class Launch : public WithInstance<Launch> {
public:
    bool isOpen = false;                                  // the host's level is played, else the one that the player has reached
    int index = 0;                                        // the host's level
    List<float> levelBloodDiffList, levelAttackDiffList;  // for each host's level: factors on a monster's hit points and attack
    Ref<SceneObject> ScriptableObjectAssetsCtrGo, sceneStart;
    Ref<SceneObject> curtain;  // hides the level until its road stands
    Ref<SceneObject> ef;       // fireworks at the end of a level
    List<Ref<AnimationClip>> aniClips;
    Callback<void()> closeCb, failCb, winCb, resetCb;

    void OnWin() { Callback<void()>(winCb).Try(); }  // copies: the level may go
    void OnFail() { Callback<void()>(failCb).Try(); }
    void OnClose() { Callback<void()>(closeCb).Try(); }
    void OnReset() { Callback<void()>(resetCb).Try(); }
    void Start() override;

private:
    Routine Load();
    void FirstEnterGame();
};

}
