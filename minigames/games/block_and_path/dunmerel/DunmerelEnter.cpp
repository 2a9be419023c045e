#include "minigames/games/block_and_path/dunmerel/DunmerelEnter.h"
#include "engine/core/begins-anew.h"
#include "engine/data/preferences.h"
#include "engine/device/sound.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "minigames/games/block_and_path/dunmerel/BlockController.h"
#include "minigames/games/block_and_path/dunmerel/Boosters.h"
#include "minigames/games/block_and_path/dunmerel/Effects.h"
#include "minigames/games/block_and_path/dunmerel/PlayingController.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Dunmerel::DunmerelEnter, tq::GameEntry) {
    STATE(mapOb, levelLangStr, lastLevel)
    STATICS(effectVolume)
    VIEWS(Instance, LevelStr)
    METHODS(GameOver)
}
DESCRIBE(Dunmerel::StaticPool, starter::TableHolder) { FIELDS(mLevelObj) }
DESCRIBE(Dunmerel::GameSetting, Component) {
    STATICS(Instance, LevelIndex)
    METHODS(IsFirstLevel)
    ORDER(-10)
}
DESCRIBE(Dunmerel::DataInGame) {
    STATICS(BestScore8x8, BestScore10x10, CurrentScore, IsSoundSave, IsMusicSave)
    METHODS(GetData)
}
DESCRIBE(Dunmerel::ISetUpWhenPlay) { METHODS(SetUp) }
DESCRIBE(Dunmerel::GameController, Component) {
    FIELDS(btn_home, btn_reset, img_win, img_fail, board8x8, board10x10, eventSystem, audioListener)
    STATE(setUpWhenPlays)
    STATICS(isBoard8x8)
    STATIC_ALIAS(instance, Instance)
    CONSTANTS(WIDTH_BOARD_1, HEIGHT_BOARD_1, WIDTH_BOARD_2, HEIGHT_BOARD_2)
    METHODS(OnEventStart, Reset, OnEventRestart, OnEventPause, OnEventChangeBoard, AddSetUpWhenPlay, GameWin, GameOver, ShowGameOverPopUp)
}
DESCRIBE(Dunmerel::PrefabManager, Component) {
    FIELDS(blocks, textEffectPrefab)
    STATIC_ALIAS(instance, Instance)
}

namespace Dunmerel {

constexpr int LevelWord = 16310002;  // its number in the game's language table
static const BeginsAnew board(GameController::isBoard8x8);

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void DunmerelEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    levelLangStr.clear();
    RenderSettings::ambientMode = AmbientMode::Flat;
    RenderSettings::ambientLight = Color(0.667f, 0.667f, 0.667f);
    QualitySettings::shadows = ShadowQuality::HardOnly;
    LoadTemplate("dezororevo/dunmerel/prefab/scene/map.prefab", [this](Ref<Template> map) {
        using TinyStaticData::TinyLang;
        TinyLang::Load(loader, "dunmerel", [this, map](auto texts) {
            if (texts) levelLangStr = TinyLang::Get(LevelWord);
            mapOb = map;
            GameSetting::LevelIndex = lastLevel = levelId - 1;
            Build();
        });
    });
}

void DunmerelEnter::Build() {
    BuildLevel(mapOb);
    if (!gameObj) return;
    auto levels = StaticPool::Find<LevelStatic>();
    if (levels && levels->Get(lastLevel)) return;
    gameObj->SetActive(false);  // so that nothing begins
    NoSuchLevel();
}

void DunmerelEnter::Reset() {
    if (gameObj) Build();
    else GameEntry::Reset();
}

void DunmerelEnter::TearDown() {
    mapOb = nullptr;
    GameEntry::TearDown();
}

// ---- settings and scores -------------------------------------------------------------------------------------------------------

void GameSetting::Awake() {
    KeepAcrossScenes(object);
    if (!Instance) Instance = this;
}
void GameSetting::OnDestroy() {
    if (Instance == this) Instance = nullptr;
}
void GameSetting::Update() {
    if (!Input::KeyDown(Key::A)) return;
    for (auto& source : object->GetComponentsInChildren<AudioSource>(true)) LogInfo(source->name());
}

void DataInGame::GetData() {
    IsSoundSave = DunmerelEnter::effectVolume;
    BestScore8x8 = Preferences::GetInt("BestScore8x8");
    BestScore10x10 = Preferences::GetInt("BestScore10x10");
    IsMusicSave = Preferences::GetFloat("IsMusicSave", 1);
}

constexpr const char* TimerGroup = "Dunmerel.MiniGame";
Tween Timers::After(float seconds, Callback<void()> f) {
    return Tweens::DelayedCall(seconds, f).SetId(TimerGroup).SetTarget(GameController::Instance);
}
void Timers::Cancel() { Tweens::KillId(TimerGroup); }

// ---- the game's course ---------------------------------------------------------------------------------------------------------

void GameController::Awake() {
    WithInstance::Awake();
    btn_home->onClick.Add([] { DunmerelEnter::Instance()->GiveUp(); });
    btn_reset->onClick.Add([] { DunmerelEnter::Instance()->Again(); });
    img_win->object->SetActive(false);
    img_fail->object->SetActive(false);
    if (Scene::active()->name() != "Game") return;
    eventSystem->SetActive(true);
    audioListener->SetActive(true);
}

void GameController::Start() { Timers::After(0.05f, {this, &GameController::OnEventStart}); }

void GameController::OnEventStart() {
    BlockController::Instance->Reset();
    BoosterController::Instance->Restart();
    board8x8->SetActive(isBoard8x8);
    board10x10->SetActive(!isBoard8x8);
    PlayingController::gridWidth = isBoard8x8 ? WIDTH_BOARD_1 : WIDTH_BOARD_2;
    PlayingController::gridHeight = isBoard8x8 ? HEIGHT_BOARD_1 : HEIGHT_BOARD_2;
    for (auto& participant : List(setUpWhenPlays))
        if (auto one = As<ISetUpWhenPlay>(participant)) one->SetUp();
    PlayingController::Instance->NewGame();
}

void GameController::Reset() {
    Timers::Cancel();
    BoosterController::Instance->Restart();
    PlayingController::Instance->RestartGame();
}
void GameController::OnEventRestart() {
    if (Input::touchCount() < 2) Reset();
}
void GameController::OnEventPause(bool visible) {
    if (Input::touchCount() < 2) PlayingController::Instance->PauseGame(visible);
}

void GameController::GameWin() {
    DunmerelEnter::Instance()->WinIsSure();
    PlayingController::Instance->PauseGame(true);
    SoundController::Instance->GameWinSound();
    Timers::After(2, [] { DunmerelEnter::Instance()->GameOver(true); });
}
void GameController::GameOver() {
    PlayingController::Instance->GameOver();
    Timers::After(1, [] { DunmerelEnter::Instance()->GameOver(false); });
}
void GameController::ShowGameOverPopUp() { SoundController::Instance->GameOverSound(); }

}
