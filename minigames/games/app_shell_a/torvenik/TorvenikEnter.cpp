#include "minigames/games/app_shell_a/torvenik/TorvenikEnter.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/LevelDialogs.h"
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"
#include "minigames/games/app_shell_a/torvenik/meta/SignIn.h"
#include "minigames/kits/shell_a/SmallScreens.h"

// clang-format off
DESCRIBE(TorvenikEnter::SoundId) {
    VALUES(BGM01, UIBtn, Enemy_dead, MoveDown1, MoveDown2, MoveLeft, MoveRight, MoveUp1, MoveUp2, Player_ATK1, Player_ATK2, Player_atked)
    VALUES(Player_dead, combo1, combo2, combo3, combo4, DOUBLE_KILL, MEGA_KILL, TRIPLE_KILL, win, lose, choose_pop_appear)
    VALUES(choose_pop_element_select, unlock_skin, level_fade_in, level_fade_out, money_fall_2, bomb, boss_incoming, iceBreak, LV_up)
    VALUES(bomb_launch, BGM02, BGMMain, BGM03, Coin, CountDown, PoSui, Reward, OpenDoor, ChooseItem)
}
DESCRIBE(TorvenikEnter::EventKey) { VALUES(EventNone, EventLanguageChange, EventLoadAssetBundle, EventUpdateLoadProgress) }
DESCRIBE(TorvenikEnter::DlgId) {
    VALUES(NoneDlg, ExitDlg, RankDlg, NoticeDlg, ResultDlg, RunDlg, SignInDlg, RewardDlg, SkinDlg, TopLevelsDlg, UpLvDlg, StopDlg, TipDlg)
    VALUES(OffLineDlg, AddMoneyDlg, ReviveDlg, ReadyDlg)
}
DESCRIBE(TorvenikEnter::LayerId) { VALUES(NoneLayer, SplashLayer, MainNewLayer, MainLayer, GameLayer) }
DESCRIBE(TorvenikEnter::AnimName) {
    VALUES(Idle, Wound, Win, Walk, Die, Attack, AiWalk, AiAttack, Walk_end, Left_Win, Right_Win, Up_Win, Down_Win, StartAiAttack, Run)
    VALUES(AIGrenade, AIGrenadeWalk, Boss02Atk, AIEnemy7Atk, AIEnemy7Walk, atk01, atk02, atk03, atk04, atk05, atk06, AIGrenade2)
    VALUES(Boss1AttackFront, AIHit, AIDie, Lose, AiAttack_Gun1, AiAttack_Gun1_Dun, AIWalk_Dun, AIIdle_Dun, AI17_ATK, AI17_Idle, AI17_Walk)
    VALUES(AI17_ATK_Shooting)
}
// clang-format on
DESCRIBE(TorvenikEnter::TorvenikEnter, shella::Enter) { VIEWS(Instance) }
DESCRIBE(TorvenikEnter::TorvenikLevelEnter, shella::LevelEnter) {}
DESCRIBE(TorvenikEnter::App, shella::LevelApp) {
    STATICS(instance)
    METHODS(CheckTime)
}
DESCRIBE(TorvenikEnter::ConfigManager, engine::Component) {
    FIELDS(SignInConfig, SkinConfig, skillConfig, skillDetailedConfig, tailConfig, weaponConfig, levelInfoConfig)
    STATICS(instance)
}
DESCRIBE(TorvenikEnter::SoundInfo) { FIELDS(id, type, clip) }
DESCRIBE(TorvenikEnter::SoundManager, shella::SoundManager) {
    FIELDS(soundInfos)
    STATICS(instance)
    METHOD(Play, [](engine::Ref<Self> self, TorvenikEnter::SoundId id, bool isLoop, engine::Callback<void()> callback) {
        self->Play(id, isLoop, callback);
    })
}
DESCRIBE(TorvenikEnter::UIManager, shella::UIManager) {
    FIELDS(loadIngAnim, shouzhi, fadeInOut, ChangeSpeed, changeBool, heroList, weaponIcon)
    STATICS(instance)
    METHODS(ShowRewardPlayer, ShowTopMoney, HideMoveTips, MoveTips)
}

namespace TorvenikEnter {

shella::Copy copyOfTorvenik({.space = "TorvenikEnter",
                             .level = "dezororevo/torvenik/scenes/game.prefab",
                             .wonLine = "Finish -Success",
                             .switches = []() -> shella::Switches& { return AppData::instance(); },
                             .dlgIds = &classOf<DlgId>,
                             .carries = {{classOf<shella::TableTipDlg>, "TipDlg"},
                                         {classOf<shella::ExitDlg>, "ExitDlg"},
                                         {classOf<shella::NoticeDlg>, "NoticeDlg"},
                                         {classOf<shella::RankDlg>, "RankDlg"},
                                         {classOf<shella::SplashLayer>, "SplashLayer"},
                                         {classOf<shella::LowSafeArea>, "AdapterSafeArea"}},
                             .playsMusic = false,
                             .bendingGhosts = false});

void PlaySound(SoundId id) { SoundManager::instance->Play(id); }

int ShowAsIcons(float value, int mostIcons, const List<Ref<SceneObject>>& forms, const List<Ref<SceneObject>>& icons) {
    const int form = value <= float(mostIcons) ? 0 : 1;
    if (form == 0)
        for (int i = 0; i < icons.count(); ++i) icons[i]->SetActive(value > float(i));  // half a heart is one
    ShowOnly(forms, form);
    return form;
}

// ---- the level's start and end ---------------------------------------------------------------------------------------------------

void TorvenikEnter::EndPlay() {
    if (auto player = PlayerControl::instance) player->gameOver = player->dieBool = true;
    if (auto scenes = ScenesInfo::instance) {
        scenes->CancelCalls();
        scenes->StopAllRoutines();
    }
}

bool TorvenikEnter::windowOpen() const {
    const auto pause = UIManager::instance ? UIManager::instance->GetDlg<StopDlg>() : nullptr;
    return pause && pause->object->active();
}

// When the app quits later, nobody of the game is there to save what was reached.
void TorvenikEnter::TearDown() {
    if (gameObj) AppData::instance().SaveData();
    DestroyAllWithTag("place");
    Enter::TearDown();
}

bool TorvenikLevelEnter::Init(int levelId, const kits::ActionTable& btnNames) {
    auto& data = AppData::instance();
    ScenesInfo::instance->lv_Id = data.lv_Id = levelId;
    data.teaching = levelId == 1 ? 1 : levelId == 2 ? 2 : 5;
    GroundInfo::instance->ShowGarden(levelId);  // the run begins some frames later
    App::instance->closeCb = btnNames.at("Close");
    App::instance->resetCb = btnNames.at("Reset");
    return ScenesInfo::instance->Has(levelId);
}

int DrawByWeight(const List<int>& weights, int last) {
    int all = 0, sum = 0, place = 0;
    for (int weight : weights) all += weight;
    const int drawn = Random::Range(0, all);
    while (place < last && drawn > (sum += place < weights.count() ? weights[place] : 0)) ++place;
    return place;
}

void LetAllMove(bool may) { EnemyPool::instance->aiMoveBool = PlayerControl::instance->gameStart = may; }

void StartLevel(int world) {
    auto& scenes = *ScenesInfo::instance;
    auto& player = *PlayerControl::instance;
    player.mCamera->object->SetActive(true);
    scenes.scenesId = scenes.themeIndex = world;
    scenes.killNum = scenes.totaldamage = 0;
    scenes.allLv = AppData::instance().scenesLevelAll[world];
    DatasInfo::instance->skillChoose = false;
    auto& ui = *UIManager::instance;
    ui.ShowDlg<RunDlg>();
    auto& screen = *RunDlg::instance;
    screen.RefreshNowLv();
    player.Init(false);
    player.Recovery();
    ui.firstBool = false;
    screen.Init();
    screen.lvMoneyNum = 0;
}

void BeginWhenSeen(bool clockRuns) {
    PlayerControl::instance->mCameraMove(
        [clockRuns] {
            auto& run = *RunDlg::instance;
            PlayerControl::instance->uiPlayerCamera->SetActive(false);
            run.preventBtnBool = false;
            run.runCountDown->goTimeBool = clockRuns;
            run.StartGame();
        },
        CameraState::End);
}

// ---- the app ---------------------------------------------------------------------------------------------------------------------

void App::OnEnable() {
    oldFrame = Time::targetFrameRate();
    LevelApp::OnEnable();
    if (!longScreen && bg) bg->localPosition({0, 75, 0});
}

void App::OnDestroy() {
    MonoSingleton::OnDestroy();
    Time::targetFrameRate(oldFrame);
}

void App::OnApplicationFocus(bool focused) {
    if (focused) return;
    AppData::instance().SaveData();
    AppData::instance().beginSwitchTime = Date::Now().Text();
}
void App::OnApplicationQuit() {
    AppData::instance().beginSwitchTime = Date::Now().Text();
    AppData::instance().SaveData();
}

void App::CheckTime() {
    auto& data = AppData::instance();
    const Date now = Date::Now();
    if (data.beginSwitchTime.empty()) data.beginSwitchTime = now.Text();
    const auto left = Date::Parse(data.beginSwitchTime);
    const int64_t away = left ? (now.localMilliseconds() - left->localMilliseconds()) / 1000 : 0;
    data.switchTime += uint64_t(std::max<int64_t>(away, 0));  // the clock may have been set back
    if (data.switchTime < DatasInfo::instance->offLineTimeReward) return;
    const auto offer = OffLineDlg::instance;
    const auto run = RunDlg::instance;
    if ((offer && offer->object->active()) || (run && run->object->active())) return;
    data.switchTime = 0;
    UIManager::instance->ShowDlg<OffLineDlg>();
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

// It goes by the channel for effects, where nothing else loops.
void SoundManager::StopMusic() {
    for (auto& source : effectAudios)
        if (source->loop) source->Stop();
}
void SoundManager::PlayMusic(SoundId id) {
    StopMusic();
    Play(id, true);
}

void SoundManager::PlayWorld(int world) {
    constexpr SoundId Music[] = {SoundId::BGM01, SoundId::BGM02, SoundId::BGM03};
    if (world < 3) PlayMusic(Music[world]);
}

// ---- screens ---------------------------------------------------------------------------------------------------------------------

void UIManager::ShowFirst() {
    if (AppData::instance().teaching < 4) ChangeInit(ChangeAnimType::open, [self = Ref(this)] { self->StartRoutine(self->Teaching()); });
    else ShowLayer<MainNewLayer>();
}

Routine UIManager::Teaching() {
    ShowTopMoney(true);
    SoundManager::instance->PlayWorld(0);  // this way leads past the main screen, which else begins the music
    LogInfo("教学...");
    AppData::instance().lv_Id = ScenesInfo::instance->lv_Id;
    StartLevel(0);
    co_await Seconds(1);
    PlayerControl::instance->mCameraMove([] { RunDlg::instance->StartGame(); }, CameraState::End);
}

void UIManager::MoveTips() {
    constexpr int ShownAfter = 1000;
    const auto player = PlayerControl::instance;
    if (CountMoveTips(player && player->gameStart && !player->stopBool, ShownAfter) && shouzhi) shouzhi->Play("Shouzhi");
}

void UIManager::Update() {
    MoveTips();
    if (changeBool && fadeInOut) Change();
}

void UIManager::Change() {
    constexpr float Open = 1.2f;
    const bool opens = changeAnimType == ChangeAnimType::open;
    const float radius = fadeInOut->GetFloat("_Radius");
    fadeInOut->SetFloat("_Radius", radius + (opens ? ChangeSpeed : -ChangeSpeed) * Time::frameTime());
    if (opens ? radius < Open : radius > 0) return;
    changeBool = false;
    LogInfo(opens ? "open回调..." : "close回调...");
}

}
