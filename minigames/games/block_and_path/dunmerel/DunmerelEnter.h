#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/block_and_path/dunmerel/Kit.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/StaticPool.h"

// Dunmerel: slide blocks along their rows, so that they fall and fill others, while a new row rises after each move.
namespace Dunmerel {

class DunmerelEnter : public tq::GameEntry, public tq::Singleton<DunmerelEnter> {
public:
    static inline float effectVolume = 0;  // the host sets it
    Ref<Template> mapOb;                   // the root, for a Reset
    std::string levelLangStr;              // "Level ", in the player's language
    int lastLevel = 0;                     // counted from 0

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void GameOver(bool win) { Report(win, "", State()); }  // the host sees a level that plays until it closes it
    std::string LevelStr() const { return levelLangStr + std::to_string(lastLevel + 1); }

protected:
    void TearDown() override;

private:
    void Build();
};

class StaticPool : public starter::LevelPool<StaticPool, LevelStatic> {};

// Which level is played. On the root, above everything that asks.
class GameSetting : public Component {
public:
    static inline Ref<GameSetting> Instance;
    static inline int LevelIndex = 0;

    void Awake() override;
    void Update() override;  // a developer's key: A lists the sounds
    void OnDestroy() override;
    static bool IsFirstLevel() { return Instance && LevelIndex == 0; }
    static LevelStatic::Row Level() { return StaticPool::Get<LevelStatic>()->Get(LevelIndex); }
};

// Scores and settings, some of them stored.
struct DataInGame {
    static inline int BestScore8x8 = 0, BestScore10x10 = 0, CurrentScore = 0;
    static inline float IsSoundSave = 0, IsMusicSave = 0;  // the effects' volume; whether music is on
    static void GetData();
};

// Who wants to know that a game begins.
class ISetUpWhenPlay {
public:
    virtual ~ISetUpWhenPlay() = default;
    virtual void SetUp() = 0;
};

// Calls after some seconds of game time. A restart takes them back, and so does the level's end.
struct Timers {
    static Tween After(float seconds, Callback<void()> f);
    static void Cancel();
};

// Begins a game, and brings its end to the host.
class GameController : public kits::WithInstance<GameController> {
public:
    static constexpr int WIDTH_BOARD_1 = 8, HEIGHT_BOARD_1 = 10, WIDTH_BOARD_2 = 10, HEIGHT_BOARD_2 = 12;
    static inline bool isBoard8x8 = true;
    Ref<Button> btn_home, btn_reset;
    Ref<Image> img_win, img_fail;
    Ref<SceneObject> board8x8, board10x10;
    Ref<SceneObject> eventSystem, audioListener;  // only for the game without a host
    List<Ref<Component>> setUpWhenPlays;

    void Awake() override;
    void Start() override;
    void OnEventStart();
    void Reset();
    void OnEventRestart();
    void OnEventPause(bool visible);
    void OnEventChangeBoard(bool small) { isBoard8x8 = small; }  // from the next start on
    void AddSetUpWhenPlay(Ref<Component> participant) { setUpWhenPlays.Add(participant); }
    void GameWin();
    void GameOver();
    void ShowGameOverPopUp();
};

class PrefabManager : public kits::WithInstance<PrefabManager> {
public:
    List<Ref<Template>> blocks;  // 1 to 5 cells wide
    Ref<Template> textEffectPrefab;
};

}
