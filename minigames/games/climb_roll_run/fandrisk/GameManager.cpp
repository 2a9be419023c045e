#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/climb_roll_run/fandrisk/LevelView.h"

using namespace engine;

DESCRIBE(Fandrisk::FandriskEnter, tq::GameEntry) {
    STATE(Level)
    VIEWS(promptStr1, promptStr2, SetState)
    METHODS(Success)
    METHOD(Instance, [] { return Fandrisk::FandriskEnter::Instance(); })
}
DESCRIBE(Fandrisk::GameState) { VALUES(Idle, Playing, End) }
DESCRIBE(Fandrisk::GameManager, Fandrisk::BaseEntity) {
    STATICS(Instance)
    STATE(gameCamera, levelGo, uiGo, curLevel, _state, _lastResurgence, airTrigger)
    METHODS(LoadLevel, OnDeductionLife, Toast, OnReset, Success, Fail, Close, ShowGuide, DestroyGuide)
}
DESCRIBE(Fandrisk::Level, Fandrisk::BaseEntity) {
    FIELDS(MaxLife)
    STATE(_curLife, _uiView, resurgenceAudio)
    METHODS(OnReset, OnDeductionLife, Toast)
}
DESCRIBE(Fandrisk::LevelEnter, starter::LevelEnter) {}

namespace Fandrisk {

using tq::GAME_STATE;

const int LayerDefine::LAYER_TERRAIN = LayerByName("L12");
const int LayerDefine::LAYER_BALL = LayerByName("L13");
const int LayerDefine::LAYER_OBSTACLE = LayerByName("L14");
const int LayerDefine::LAYER_END = LayerByName("L15");
const int LayerDefine::LAYERMASK_TERRAIN = 1 << LAYER_TERRAIN;
const int LayerDefine::LAYERMASK_OBSTACLE = 1 << LAYER_OBSTACLE;
const int LayerDefine::LAYERMASK_GROUND = LAYERMASK_TERRAIN | LAYERMASK_OBSTACLE;

// ---- what the host asks --------------------------------------------------------------------------------------------------------

std::string FandriskEnter::LevelPath(int level) const { return Format("dezororevo/fandrisk/prefab/levelcomponents/level{}.prefab", level); }

void FandriskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    try {
        NetGetter.Try(gameType, [](std::string) {});           // nothing is stored yet that the game would use
    } catch (const std::exception& e) {
        LogError(Format("获取失败，msg={}", e.what()));
    }
    Physics::defaultContactOffset(0.001f);
    Level = level;
    ResMgr::Instance().SetLoadFun(loader);
    LoadTemplate("dezororevo/fandrisk/prefab/elements/game.prefab", [this](auto game) {
        DestroyNow(gameObj);
        gameObj = Instantiate(game);
        GameManager::Instance->LoadLevel();
    });
}

void FandriskEnter::Reset() {
    LogInfo("Reset");
    GoOn();
    if (!GameManager::Instance) return GameEntry::Reset();     // nothing stands yet
    state = GAME_STATE::PLAYING;
    GameManager::Instance->OnReset();
}
void FandriskEnter::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
    if (GameManager::Instance) StopTime();                     // else the level that arrives would play in frozen time
}
void FandriskEnter::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
    GoOn();
}

void FandriskEnter::End(bool won) {
    state = GAME_STATE::FINISH;
    Send("Finish", {won, 51});
    if (auto game = GameManager::Instance) won ? game->Success() : game->Fail();     // the host may have closed it
}
void FandriskEnter::Fail() {
    LogInfo("Fail");
    End(false);
}
void FandriskEnter::Success() { End(true); }

void FandriskEnter::Close() {
    if (!open()) return;
    LogInfo("Close");
    state = GAME_STATE::NONE;
    messager.Try("Close", {});
    if (auto game = GameManager::Instance) game->Close();
    gameObj = nullptr;
    EndSession();
}

// ---- the run -------------------------------------------------------------------------------------------------------------------

Ref<GameManager> GameManager::Instance;

void GameManager::Awake() {
    KeepAcrossScenes(object);
    Instance = Ref(this);
    gameCamera = GetComponentInChildren<Camera>(true);
    uiGo = transform->Find("UI")->object;
    airTrigger = transform->Find("AirTrigger")->object;
    airTrigger->SetActive(true);
}

void GameManager::OnDestroy() {
    BaseEntity::OnDestroy();
    if (Instance.object() == this) Instance = nullptr;
}

void GameManager::Update() {
    if (_state != GameState::Idle || !levelGo || !Input::ButtonDown()) return;
    _state = GameState::Playing;
    EventManager::Instance().Broadcast(EventDefine::Start);
    DestroyGuide();
}

void GameManager::LoadLevel() {
    ResMgr::Instance().LoadAsync<Template>(FandriskEnter::Instance()->LevelPath(FandriskEnter::Instance()->Level),
        [self = Ref(this), load = ++load_](Ref<Template> level) { if (self && load == self->load_) self->OnLoadLevelEnd(level); });
}
void GameManager::OnLoadLevelEnd(Ref<Template> level) {
    if (!level) return LogError(Format("there is no course for level {}", FandriskEnter::Instance()->Level));
    levelGo = Instantiate(level, transform);
    FandriskEnter::Instance()->SetState(GAME_STATE::PLAYING);
    curLevel = levelGo->GetComponent<Level>();
    curLevel->UIView(uiGo->GetComponentInChildren<LevelView>(true));
    airTrigger->SetActive(false);
}

void GameManager::OnReset() {
    DestroyNow(levelGo);
    _state = GameState::Idle;
    airTrigger->SetActive(true);                               // first, as the course may be here at once
    LoadLevel();
    EventManager::Instance().Broadcast(EventDefine::Reset, Vector3::zero);
    _lastResurgence = nullptr;
    ShowGuide();
}

void GameManager::OnDeductionLife() { curLevel->OnDeductionLife(); }
void GameManager::Toast() { curLevel->Toast(); }
void GameManager::Success() {
    _state = GameState::End;
    EventManager::Instance().Broadcast(EventDefine::Win);
}
void GameManager::Fail() {
    _state = GameState::End;
    EventManager::Instance().Broadcast(EventDefine::Defeat);
}
void GameManager::Close() { if (!_destroyed) DestroyNow(object); }
void GameManager::Guide(bool shown) { if (uiGo) uiGo->transform->Find("guide")->object->SetActive(shown); }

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
    OnReset({});                                               // the screen knows the course before this one
}
void Level::OnReset(Vector3) {
    if (!_uiView) return;
    _uiView->UpdateLife(MaxLife, MaxLife);
    _uiView->OnReset();
}
void Level::OnDeductionLife() {
    auto game = GameManager::Instance;
    if (game->State() == GameState::End) return;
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
