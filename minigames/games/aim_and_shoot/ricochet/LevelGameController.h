#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/aim_and_shoot/ricochet/PemoskiEnter.h"

namespace Pemoski {
using namespace engine;

class Player;

// The root of a level: starts it, counts the enemies, and decides how it ends.
class LevelGameController : public Component {
public:
    static Ref<LevelGameController> instance;  // of the level that stands
    static Ref<LevelGameController> Instance() { return instance; }

    int levelID = 1;
    int bulletCount = 3, bulletReflectCount = 15;  // unless the level table has its own
    Ref<Transform> effectArea;                     // parent of what breaks and bursts
    bool isGameOver = false;
    Ref<AudioClip> gameVictoryAudio, gameDefeatAudio;

    // What the level's objects are, by their tags; what a ray sees, by layers.
    std::string wallTag = "tag1", ironTag = "tag2", woodTag = "tag3", enemyTag = "tag4", playerTag = "tag5", hostageTag = "tag6",
                tntTag = "tag7", linkTag = "tag8", deadTag = "tag9", bodyTag = "tag10";
    int canDetectLayer = 12, bodyDetectLayer = 13, cantDetectLayer = 14, playerLayer = 15;

    Ref<Player> player;
    Ref<Camera> mainCamera;
    Event<> victoryEvent, defeatEvent;
    Ref<Canvas> uiGame;
    Ref<SceneObject> noviceGuide;  // shows the first shot
    Ref<Transform> noviceGuideFinger;
    Ref<AudioSource> audioSource;
    Ref<Text> tipText, levelText;
    Ref<RicochetEnter> gaming;  // hears how it ends
    int enemyCount = 0;
    bool isDetectingGameResult = false;  // a check is due
    bool isStartNovice = false;

    void Awake() override;
    void Start() override;
    void Update() override;

    bool IsPerson(Ref<SceneObject> o) const { return o->tag == enemyTag || o->tag == hostageTag; }
    void Game_Start();
    void StartNoviceGuideAnim() { isStartNovice = true; }
    void EnemyAdd() { ++enemyCount; }
    virtual void EnemyDead();
    void DelayDetectGameResult(float delay);  // only the first request of a level counts
    virtual void DetectGameResult();
    void Game_Fail() { End(false); }
    void Game_Success() { End(true); }
    virtual void Game_Quit();  // the back button: lost
    virtual void ReLoadScene();

protected:
    // Where the twin differs.
    virtual bool TakeOver();  // becomes its game's instance; false: there is one
    virtual std::string Label() const;
    virtual void Quieten();  // no sound of the template plays by itself
    virtual Ref<RicochetEnter> Entry() const { return PemoskiEnter::Instance(); }
    virtual void Report(bool won);

private:
    void End(bool won);
    bool Leave();
};

}
