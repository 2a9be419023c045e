#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"
#include "minigames/games/app_shell_a/gastrel/Course.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"
#include "minigames/games/app_shell_a/gastrel/meta/MergeGrid.h"
#include "minigames/games/app_shell_a/gastrel/meta/SignIn.h"
#include "minigames/games/app_shell_a/gastrel/meta/SkinDlg.h"
#include "minigames/kits/shell_a/SmallScreens.h"
#include "minigames/kits/shell_a/Texts.h"

// clang-format off
DESCRIBE(GastrelEnter::SoundId) {
    VALUES(SoundMain, UIBtn, Enemy_dead, MoveDown1, MoveDown2, MoveLeft, MoveRight, MoveUp1, MoveUp2, Player_ATK1, Player_ATK2, Player_atked)
    VALUES(Player_dead, DOUBLE_KILL, MEGA_KILL, TRIPLE_KILL, win, lose, choose_pop_appear, choose_pop_element_select, unlock_skin)
    VALUES(level_fade_in, level_fade_out, money_fall_2, combo1, combo2, combo3, combo4, combo5, combo6, combo7, combo8, combo9, combo10)
    VALUES(combo11, combo12, combo13, combo14, combo15, combo16, combo17, claps, good, great, yeah, yahoo, LevelComplete, Merge)
}
DESCRIBE(GastrelEnter::EventKey) {
    VALUES(EventNone, EventLanguageChange, EventLoadAssetBundle, EventUpdateLoadProgress, EventShowDel, EventHideDel, EventFreshRedPacket)
}
DESCRIBE(GastrelEnter::DlgId) {
    VALUES(NoneDlg, ExitDlg, RankDlg, NoticeDlg, ResultDlg, RunDlg, SignInDlg, RewardDlg, SkinDlg, TopLevelsDlg, UpLvDlg, StopDlg, SetDlg)
    VALUES(PauseDlg, ReviveDlg, TipDlg, RedPacketDlg, RedPacketAwardDlg, TixianDlg, FullTankDlg)
}
// clang-format on
DESCRIBE(GastrelEnter::GastrelEnter, shella::Enter) { VIEWS(Instance) }
DESCRIBE(GastrelEnter::GastrelLevelEnter, shella::LevelEnter) {}
DESCRIBE(GastrelEnter::App, shella::LevelApp) {
    FIELDS(isShowRedPacket, isShowMerge, top)
    STATICS(instance)
    METHODS(IsShowRedPacket)
}
DESCRIBE(GastrelEnter::ConfigManager, engine::Component) {
    FIELDS(SignInConfig, SkinConfig, FloorConfig, TrialConfig, skillConfig, skillDetailedConfig, LanguageConfig)
    STATICS(instance)
}
DESCRIBE(GastrelEnter::SoundInfo) { FIELDS(id, type, clip) }
DESCRIBE(GastrelEnter::SoundManager, shella::SoundManager) {
    FIELDS(soundInfos)
    STATICS(instance)
    METHOD(Play, [](engine::Ref<Self> self, GastrelEnter::SoundId id, bool isLoop, engine::Callback<void()> callback) {
        self->Play(id, isLoop, callback);
    })
}
DESCRIBE(GastrelEnter::UIManager, shella::UIManager) {
    FIELDS(loadIngAnim, rewardPlayer, topMoney, shouzhi)
    STATICS(instance)
    METHODS(LoadIngAnimBack, ShowRewardPlayer, ShowTopMoney, ShowMoveTips, HideMoveTips)
}

namespace GastrelEnter {

shella::Copy copyOfGastrel({.space = "GastrelEnter",
                            .level = "dezororevo/gastrel/prefab/gv1.prefab",
                            .wonLine = "Finish3",
                            .switches = []() -> shella::Switches& { return AppData::instance(); },
                            .dlgIds = &classOf<DlgId>,
                            .carries = {{classOf<shella::TipDlg>, "TipDlg"},
                                        {classOf<shella::ExitDlg>, "ExitDlg"},
                                        {classOf<shella::SplashLayer>, "SplashLayer"},
                                        {classOf<shella::AdapterSafeArea>, "AdapterSafeArea"}}});

void PlaySound(SoundId id) { SoundManager::instance->Play(id); }

// ---- the level's start and end ---------------------------------------------------------------------------------------------------

void GastrelEnter::EndPlay() {
    if (auto player = PlayerControl::instance) player->gameOver = player->dieBool = true;
}

bool GastrelEnter::windowOpen() const {
    const auto pause = UIManager::instance ? UIManager::instance->GetDlg<PauseDlg>() : nullptr;
    return pause && pause->object->active();
}

// When the app quits later, nobody of the game is there to save what was bought.
void GastrelEnter::TearDown() {
    if (gameObj) AppData::instance().SaveData();
    Enter::TearDown();
}

bool GastrelLevelEnter::Init(int levelId, const kits::ActionTable& btnNames) {
    auto& data = AppData::instance();
    data.lv_Id = levelId;
    data.lv_Id_Id = 1;
    App::instance->closeCb = btnNames.at("Close");
    App::instance->resetCb = btnNames.at("Reset");
    return ScenesInfo::instance->levelInfoConfig->GetInfo(levelId);
}

// ---- the app ---------------------------------------------------------------------------------------------------------------------

void App::OnEnable() {
    LevelApp::OnEnable();
    if (longLongScreen && top) top->anchoredPosition({0, -75});
}

void App::OnClose() {
    if (GastrelEnter::Instance()->TellSureWin()) return;
    copyOfGastrel.Clear();
    LevelApp::OnClose();
}
void App::OnReset() {
    if (GastrelEnter::Instance()->TellSureWin()) return;
    LogOrdinaryError("重置游戏");
    copyOfGastrel.Clear();
    LevelApp::OnReset();
}

void App::OnApplicationFocus(bool focused) {
    if (!focused && AirportManager::Instance) AirportManager::Instance->SaveAirInfo();
}

// ---- screens ---------------------------------------------------------------------------------------------------------------------

void UIManager::ShowFirst() { ShowLayer<MainLayer>(); }

void UIManager::ShowTopMoney(bool show) {
    topMoney->SetActive(show);
    if (show) TopMoney::instance->RefreshMoney();
}

void UIManager::ShowMoveTips() {
    moveTips->SetActive(true);
    moveTipsBool = false;
    const auto hands = moveTips->transform->Find("Hands");
    const int way = PlayerControl::instance->OpenWay();
    for (int i = 0; i < hands->childCount(); ++i) hands->child(i)->object->SetActive(i == way);
}

void UIManager::Update() {
    constexpr int ShownAfter = 600;
    const auto player = PlayerControl::instance;
    if (CountMoveTips(player && player->gameStart && !player->gameOver, ShownAfter)) ShowMoveTips();
}

}
