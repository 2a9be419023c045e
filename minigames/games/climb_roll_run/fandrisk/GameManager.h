#pragma once
#include "minigames/kits/small/Course.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"

// Fandrisk: a ball is swiped along an obstacle course. It has some lives, revives at the last checkpoint, and wins at the finish.
namespace Fandrisk {
using namespace engine;

struct Game {};  // names this game's copies of the kit
using EventManager = starter::EventManager<Game, starter::Misuse::Checking>;
using ResMgr = starter::ResMgr<Game>;
using starter::BaseEntity, kits::GameState;

struct EventDefine : kits::CourseEvents {   // Reset comes with a place; zero: where the ball started
    static constexpr int Resurgence = 104;  // a life is lost, others are left
};

struct LayerDefine : kits::CourseLayers {
    static const int LAYER_BALL, LAYER_END;
};

class Level;
class LevelView;

class FandriskEnter : public kits::CourseEntry, public tq::Singleton<FandriskEnter> {
public:
    std::string prompt1 = "上滑加速，下滑减速", prompt2 = "不断上滑可持续加速";

    const std::string& promptStr1() const { return prompt1; }
    void promptStr1(const std::string& v) { prompt1 = v.empty() ? prompt1 : v; }
    const std::string& promptStr2() const { return prompt2; }
    void promptStr2(const std::string& v) { prompt2 = v.empty() ? prompt2 : v; }
    tq::GAME_STATE SetState() const { return Instance()->State(); }
    void SetState(tq::GAME_STATE v) { ShowState(v); }

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Success();
    std::string LevelPath(int levelId) const;
};

// The root of the game: loads the course, waits for the first tap, and ends the run.
class GameManager : public kits::WithInstance<GameManager, kits::CourseManager> {
public:
    Ref<Fandrisk::Level> curLevel;
    Ref<SceneObject> _lastResurgence;  // the last checkpoint
    Ref<SceneObject> airTrigger;       // holds the ball while no course is there

    Ref<SceneObject> LastResurgence() const { return _lastResurgence; }
    void LastResurgence(Ref<SceneObject> v) { _lastResurgence = v; }
    Ref<kits::CourseEntry> Entry() const override { return FandriskEnter::Instance(); }
    starter::TypedEvents& Events() const override { return EventManager::Instance(); }

    void Awake() override;
    void Update() override;
    void LoadLevel();
    void OnLoadLevelEnd(Ref<Template> level);
    void OnDeductionLife();
    void Toast();
    void OnReset() override;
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
