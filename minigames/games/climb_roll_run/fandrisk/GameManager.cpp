/*
 * Loads a course, starts the run on a press, and carries lives and resets through to the end of
 * the run. Opening the entry loads the game's root, whose manager then fetches the level's
 * template, instantiates it and joins it to the screen. A lost life passes from the manager to the
 * course, which redraws the screen and then either ends the run as failed or broadcasts a
 * resurgence. A reset destroys the course and loads it anew, with the air trigger active in the
 * meantime.
 */
#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"
#include "engine/ui/input.h"
#include "minigames/games/climb_roll_run/fandrisk/LevelView.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Fandrisk::FandriskEnter, kits::CourseEntry) {
    STATE(prompt1, prompt2)
    VIEWS(Instance, promptStr1, promptStr2, SetState)
    METHODS(Success)
}
DESCRIBE(Fandrisk::GameManager, kits::CourseManager) {
    STATICS(Instance)
    STATE(curLevel, _lastResurgence, airTrigger)
    VIEWS(LastResurgence)
    METHODS(LoadLevel, OnLoadLevelEnd, OnDeductionLife, Toast)
}
DESCRIBE(Fandrisk::Level, Fandrisk::BaseEntity) {
    FIELDS(MaxLife)
    STATE(_curLife, _uiView, resurgenceAudio)
    VIEWS(CurLife, UIView)
    METHODS(OnReset, OnDeductionLife, Toast)
}
DESCRIBE(Fandrisk::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Fandrisk::EventDefine, kits::CourseEvents) { CONSTANTS(Resurgence) }
DESCRIBE(Fandrisk::LayerDefine, kits::CourseLayers) { CONSTANTS(LAYER_BALL, LAYER_END) }

namespace Fandrisk {

static const auto& gameState = kits::CarryClass(classOf<GameState>, "Fandrisk.GameState");

const int LayerDefine::LAYER_BALL = LayerByName("L13");
const int LayerDefine::LAYER_END = LayerByName("L15");

std::string FandriskEnter::LevelPath(int level) const { return Format("dezororevo/fandrisk/prefab/levelcomponents/level{}.prefab", level); }

void FandriskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    CourseEntry::Open(level, std::move(load), std::move(report));
    // The parameter has been moved from, so the inherited loader is used. ResMgr needs it before
    // the callback below runs LoadLevel, which loads through ResMgr.
    ResMgr::Instance().SetLoadFun(loader);
    LoadGame("dezororevo/fandrisk/prefab/elements/game.prefab", [] { GameManager::Instance->LoadLevel(); });
}

void FandriskEnter::Success() {
    if (auto game = Manager()) game->Success();
    Report(true);
}

// ---- the run -------------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    WithInstance::Awake();
    airTrigger = transform->Find("AirTrigger")->object;
    airTrigger->SetActive(true);
}

void GameManager::Update() {
    // A press before the first course has arrived is ignored, so the run cannot start over
    // nothing.
    if (_state != GameState::Idle || !levelGo || !Input::ButtonDown()) return;
    _state = GameState::Playing;
    EventManager::Instance().Broadcast(EventDefine::Start);
    DestroyGuide();
}

void GameManager::LoadLevel() {
    auto entry = FandriskEnter::Instance();
    // Each request takes the next number. If loads 1 and 2 overlap, the result of 1 is dropped
    // even when it arrives last.
    ResMgr::Instance().LoadAsync<Template>(entry->LevelPath(entry->Level), [self = Ref(this), run = ++run_](Ref<Template> level) {
        if (self && run == self->run_) self->OnLoadLevelEnd(level);  // else a later load has overtaken it
    });
}
void GameManager::OnLoadLevelEnd(Ref<Template> level) {
    auto entry = FandriskEnter::Instance();
    if (!level) return LogError("no such asset: " + entry->LevelPath(entry->Level));
    levelGo = Instantiate(level, transform);
    entry->Plays();
    curLevel = levelGo->GetComponent<Level>();
    curLevel->UIView(uiGo->GetComponentInChildren<LevelView>(true));
    // Done last, when the course is in place; a failed load returns above and leaves the trigger
    // active.
    airTrigger->SetActive(false);
}

void GameManager::OnReset() {
    OnResume();
    DestroyNow(levelGo);
    _state = GameState::Idle;
    airTrigger->SetActive(true);  // first, as the course may be here at once
    LoadLevel();
    EventManager::Instance().Broadcast(EventDefine::Reset, Vector3::zero);
    _lastResurgence = nullptr;
    ShowGuide();
}

void GameManager::OnDeductionLife() { curLevel->OnDeductionLife(); }
void GameManager::Toast() { curLevel->Toast(); }

// ---- lives ---------------------------------------------------------------------------------------------------------------------

void Level::Awake() {
    _curLife = MaxLife;
    EventManager::Instance().AddListener(EventDefine::Reset, Callback<void(Vector3)>(this, &Level::OnReset));
    resurgenceAudio = GetComponent<AudioSource>();
}
void Level::OnDestroy() {
    BaseEntity::OnDestroy();
    EventManager::Instance().RemoveListener(EventDefine::Reset, Callback<void(Vector3)>(this, &Level::OnReset));
}
void Level::UIView(Ref<LevelView> v) {
    _uiView = v;
    OnReset({});  // the screen knows the course before this one
}
// Only redraws. The count itself starts at MaxLife in Awake, which is enough because a reset of
// the game builds a new course.
void Level::OnReset(Vector3) {
    if (!_uiView) return;
    _uiView->UpdateLife(MaxLife, MaxLife);
    _uiView->OnReset();
}
void Level::OnDeductionLife() {
    auto game = GameManager::Instance;
    // Hits after the end must not lower the count further or report a second failure.
    if (game->State() == GameState::End) return;
    // With MaxLife at 5, the first loss shows 4 of 5; the fifth reaches 0 and fails the run
    // without a Resurgence broadcast.
    _uiView->UpdateLife(--_curLife, MaxLife);
    if (_curLife <= 0) {
        game->State(GameState::End);
        return FandriskEnter::Instance()->Fail();
    }
    EventManager::Instance().Broadcast(EventDefine::Resurgence);
    resurgenceAudio->Play();
}
void Level::Toast() { _uiView->Toast(); }

}
