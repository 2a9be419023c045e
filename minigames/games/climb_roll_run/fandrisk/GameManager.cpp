#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/climb_roll_run/fandrisk/LevelView.h"

using namespace engine;

DESCRIBE(Fandrisk::FandriskEnter, tq::GameEntry) {
    STATE(OldValue_ContactOffset, prompt1, prompt2, Level)
    VIEWS(Instance, promptStr1, promptStr2, SetState)
    METHODS(Success)
}
DESCRIBE(Fandrisk::GameState) { VALUES(Idle, Playing, End) }
DESCRIBE(Fandrisk::GameManager, Fandrisk::BaseEntity) {
    STATICS(Instance)
    STATE(gameCamera, levelGo, uiGo, curLevel, _state, _lastResurgence, airTrigger, timeScale)
    VIEWS(GameCamera, State, LastResurgence)
    METHODS(LoadLevel, OnLoadLevelEnd, OnDeductionLife, Toast, OnReset, OnPause, OnResume, Success, Fail, Close, ShowGuide, DestroyGuide)
}
DESCRIBE(Fandrisk::Level, Fandrisk::BaseEntity) {
    FIELDS(MaxLife)
    STATE(_curLife, _uiView, resurgenceAudio)
    VIEWS(CurLife, UIView)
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

FandriskEnter::CollisionItem::CollisionItem(int a, int b, bool ignore) : a(a), b(b), oldVal(Physics::GetIgnoreLayerCollision(a, b)) {
    Physics::IgnoreLayerCollision(a, b, ignore);
}
void FandriskEnter::CollisionItem::Reset() const { Physics::IgnoreLayerCollision(a, b, oldVal); }

std::string FandriskEnter::LevelPath(int level) const { return Format("dezororevo/fandrisk/prefab/levelcomponents/level{}.prefab", level); }

void FandriskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    closing_ = false;
    try {
        NetGetter.Try(gameType, [](std::string) {});  // nothing is stored yet that the game would use
    } catch (const std::exception& e) {
        LogError(Format("获取失败，msg={}", e.what()));
    }
    OldValue_ContactOffset = Physics::defaultContactOffset();
    Physics::defaultContactOffset(0.001f);
    Level = level;
    ResMgr::Instance().SetLoadFun(loader);
    LoadTemplate("dezororevo/fandrisk/prefab/elements/game.prefab", [this](auto game) {
        if (finished()) return;  // the host failed it meanwhile
        DestroyNow(gameObj);
        gameObj = Instantiate(game);
        GameManager::Instance->LoadLevel();
    });
}

void FandriskEnter::Reset() {
    LogInfo("Reset");
    if (!GameManager::Instance) return GameEntry::Reset();  // nothing stands yet
    state = GAME_STATE::PLAYING;
    GameManager::Instance->OnReset();
}
void FandriskEnter::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
    if (auto game = GameManager::Instance) game->OnPause();  // else the level that arrives would play in frozen time
}
void FandriskEnter::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
    if (auto game = GameManager::Instance) game->OnResume();
}

void FandriskEnter::End(bool won) {
    auto game = GameManager::Instance;
    int run = game ? game->run() : 0;
    FinishAgain(won);
    if (!game || game->run() != run) return;  // the host has closed or reset it inside the message
    if (won) game->Success();
    else game->Fail();
}
void FandriskEnter::Fail() {
    LogInfo("Fail");
    End(false);
}
void FandriskEnter::Success() { End(true); }

void FandriskEnter::Close() {
    if (!open() || std::exchange(closing_, true)) return;
    LogInfo("Close");
    state = GAME_STATE::NONE;
    messager.Try("Close", {});
    if (!std::exchange(closing_, false)) return;  // the host has opened the next level, which takes this one's place
    if (auto game = GameManager::Instance) game->Close();
    gameObj = nullptr;
    while (!mIgnoreList.empty()) mIgnoreList.Take(mIgnoreList.count() - 1).Reset();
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
    auto entry = FandriskEnter::Instance();
    ResMgr::Instance().LoadAsync<Template>(entry->LevelPath(entry->Level), [self = Ref(this), load = ++load_](Ref<Template> level) {
        if (self && load == self->load_) self->OnLoadLevelEnd(level);
    });
}
void GameManager::OnLoadLevelEnd(Ref<Template> level) {
    auto entry = FandriskEnter::Instance();
    if (!level) return LogError("no such asset: " + entry->LevelPath(entry->Level));
    levelGo = Instantiate(level, transform);
    if (_state != GameState::End) entry->SetState(GAME_STATE::PLAYING);  // else it was failed meanwhile
    curLevel = levelGo->GetComponent<Level>();
    curLevel->UIView(uiGo->GetComponentInChildren<LevelView>(true));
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

void GameManager::OnPause() {
    if (Time::timeScale() <= 0) return;
    timeScale = Time::timeScale();
    Time::timeScale(0);
}
void GameManager::OnResume() {
    if (timeScale > 0 && Time::timeScale() == 0) Time::timeScale(timeScale);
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
void GameManager::Close() {
    if (!_destroyed) DestroyNow(object);
}
void GameManager::Guide(bool shown) {
    if (uiGo) uiGo->transform->Find("guide")->object->SetActive(shown);
}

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
