#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Utilities.h"

// Fandrisk: a ball is swiped along an obstacle course. It has some lives, revives at the last checkpoint, and wins at the finish.
namespace Fandrisk {
using namespace engine;

struct Game {};  // names this game's copies of the kit
using EventManager = starter::EventManager<Game, starter::Misuse::Checking>;
using ResMgr = starter::ResMgr<Game>;
using starter::BaseEntity;

struct EventDefine {
    static constexpr int Defeat = 100, Win = 101, Start = 102;
    static constexpr int Reset = 103;       // with a place; zero: where the ball started
    static constexpr int Resurgence = 104;  // a life is lost, others are left
};

struct LayerDefine {
    static const int LAYER_TERRAIN, LAYER_BALL, LAYER_OBSTACLE, LAYER_END;
    static const int LAYERMASK_TERRAIN, LAYERMASK_OBSTACLE, LAYERMASK_GROUND;
};

class Level;
class LevelView;

class FandriskEnter : public tq::GameEntry, public tq::Singleton<FandriskEnter> {
public:
    // Whether two layers meet, changed until Reset.
    struct CollisionItem {
        int a, b;
        bool oldVal;
        CollisionItem(int a, int b, bool ignore);
        void Reset() const;
    };

    float OldValue_ContactOffset = 0;  // as the host had it; the session's end puts it back
    List<CollisionItem> mIgnoreList;   // taken back by Close
    std::string prompt1 = "上滑加速，下滑减速", prompt2 = "不断上滑可持续加速";
    int Level = 0;  // of the last Open

    const std::string& promptStr1() const { return prompt1; }
    void promptStr1(const std::string& v) {
        if (!v.empty()) prompt1 = v;
    }
    const std::string& promptStr2() const { return prompt2; }
    void promptStr2(const std::string& v) {
        if (!v.empty()) prompt2 = v;
    }
    tq::GAME_STATE SetState() const { return state; }
    void SetState(tq::GAME_STATE v) { state = v; }

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Fail() override;
    void Success();
    void Close() override;
    std::string LevelPath(int levelId) const;

private:
    void End(bool won);
    bool closing_ = false;  // "Close" is being told
};

enum class GameState { Idle, Playing, End };

// The root of the game: loads the course, waits for the first tap, and ends the run.
class GameManager : public BaseEntity {
public:
    static Ref<GameManager> Instance;
    Ref<Camera> gameCamera;
    Ref<SceneObject> levelGo, uiGo;
    Ref<Fandrisk::Level> curLevel;
    GameState _state = GameState::Idle;
    Ref<SceneObject> _lastResurgence;  // the last checkpoint
    Ref<SceneObject> airTrigger;       // holds the ball while no course is there
    float timeScale = 0;               // before the pause

    Ref<Camera> GameCamera() const { return gameCamera; }
    GameState State() const { return _state; }
    void State(GameState v) { _state = v; }
    Ref<SceneObject> LastResurgence() const { return _lastResurgence; }
    void LastResurgence(Ref<SceneObject> v) { _lastResurgence = v; }
    int run() const { return load_; }  // another one after each reset

    void Awake() override;
    void OnDestroy() override;
    void Update() override;
    void LoadLevel();
    void OnLoadLevelEnd(Ref<Template> level);
    void OnDeductionLife();
    void Toast();
    void OnReset();
    void OnPause();
    void OnResume();
    void Success();
    void Fail();
    void Close();
    void ShowGuide() { Guide(true); }
    void DestroyGuide() { Guide(false); }

private:
    void Guide(bool shown);
    int load_ = 0;  // a later load overtakes those before it
};

// The root of a course: counts the lives.
class Level : public BaseEntity {
public:
    int MaxLife = 5;
    int _curLife = 0;
    Ref<LevelView> _uiView;
    Ref<AudioSource> resurgenceAudio;

    int CurLife() const { return _curLife; }
    Ref<LevelView> UIView() const { return _uiView; }
    void UIView(Ref<LevelView> v);

    void Awake() override;
    void OnDestroy() override;
    void OnReset(Vector3 position);
    void OnDeductionLife();
    void Toast();
};

class LevelEnter : public starter::LevelEnter {};

}
