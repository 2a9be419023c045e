#pragma once
#include "engine/animation/2d/skeleton.h"
#include "minigames/kits/small/LevelFile.h"
#include "minigames/kits/starter/Events.h"

// Hollivard: the player draws one line across a field of animals. It becomes a rope that two winches pull tight, and the battle is
// won when all hunters are on one side of it and all their prey on the other.
namespace Hollivard {
using namespace engine;

class BattleView;
class SoundManager;
class TipAni;

struct GameLayer {
    static constexpr const char *Attack = "L12", *Defense = "L13", *Obstacle = "L14", *DrawHit = "L15", *Line = "L16";
};

struct Kit {};
using EventManager = starter::EventManager<Kit, starter::Misuse::Silent>;
struct EventDefine {
    static constexpr int Battle_Reset = 101, Battle_Over = 102;
};

// What goes back to its start when the same level is played again.
class Resettable : public Component {
public:
    virtual void ReSet() = 0;
    void Start() override { EventManager::Instance().AddListener(EventDefine::Battle_Reset, Listener()); }
    void OnDestroy() override { EventManager::Instance().RemoveListener(EventDefine::Battle_Reset, Listener()); }

private:
    Callback<void()> Listener() { return {this, &Resettable::ReSet}; }
};

struct lvInfo : kits::lvInfo {
    using kits::lvInfo::lvInfo;
};
struct LvList {
    List<lvInfo> mLvInfo;  // in the order of placing
};

enum class GameState { Draw, Calculate, Over };

// The root of a level: places the animals and obstacles of its file, and ends the battle.
class LevelEnter : public kits::LevelFile<LvList> {
public:
    int curLv = 0;
    GameState mState = GameState::Draw;
    Ref<BattleView> battleView;
    Ref<SoundManager> soundManager;
    Ref<TipAni> MTipAni1, MTipAni2;               // where a line may begin and end
    Ref<SkeletonPlayer> mSpineLeft, mSpineRight;  // the two at the winches
    Ref<Template> fx_Smoke;

    LevelEnter() { baseAssetPath = "dezororevo/hollivard/art/prefabs/"; }
    void Awake() override { KeepAcrossScenes(object); }

    void StartLoad(int levelId) override;
    void Init(int levelId);
    void ReSet();
    void GameReSet() override { ReSet(); }
    void GameOver(bool isWin);
    void GiveUp();
    void GameFail() override;
    void createSmoke(Vector3 pos);
    void SetRenIdleOrWalk(const std::string& AnimationName);
    void ShowTip();
    void HideTip();
    void SetRenCal() { HideTip(); }

private:
    void End(bool isWin);
    std::string PathOf(const std::string& name) const override;
    void OnLoaded() override { Init(curLv); }
};

struct GameDataDemo {
    int64_t gold = 0, score = 0;
};

class HollivardEnter : public kits::LevelFileEntry, public tq::Singleton<HollivardEnter> {
public:
    std::shared_ptr<GameDataDemo> originData;  // the game stores nothing yet

    Ref<LevelEnter> curLevelEnter() const { return As<LevelEnter>(Root()); }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
};

}
