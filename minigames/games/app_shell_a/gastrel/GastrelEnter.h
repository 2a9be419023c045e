#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/app_shell_a/gastrel/AppData.h"
#include "minigames/kits/shell_a/App.h"
#include "minigames/kits/shell_a/Enter.h"
#include "minigames/kits/shell_a/SoundManager.h"
#include "minigames/kits/shell_a/UIManager.h"

// The runner that slides over a course on a growing stack of tiles. Around its levels there are a merge grid, skins and other screens.
namespace GastrelEnter {
using shella::BaseDlg;
using shella::BaseLayer;
using shella::MonoSingleton;

extern shella::Copy copyOfGastrel;

class SignInConfig;
class SkinConfig;
class SkillConfig;
class SkillDetailedConfig;

// clang-format off
enum class SoundId {
    SoundMain, UIBtn, Enemy_dead, MoveDown1, MoveDown2, MoveLeft, MoveRight, MoveUp1, MoveUp2, Player_ATK1, Player_ATK2, Player_atked,
    Player_dead, DOUBLE_KILL, MEGA_KILL, TRIPLE_KILL, win, lose, choose_pop_appear, choose_pop_element_select, unlock_skin, level_fade_in,
    level_fade_out, money_fall_2, combo1, combo2, combo3, combo4, combo5, combo6, combo7, combo8, combo9, combo10, combo11, combo12,
    combo13, combo14, combo15, combo16, combo17, claps, good, great, yeah, yahoo, LevelComplete, Merge
};
enum class EventKey {
    EventNone, EventLanguageChange, EventLoadAssetBundle, EventUpdateLoadProgress, EventShowDel, EventHideDel, EventFreshRedPacket
};
enum class DlgId {
    NoneDlg, ExitDlg, RankDlg, NoticeDlg, ResultDlg, RunDlg, SignInDlg, RewardDlg, SkinDlg, TopLevelsDlg, UpLvDlg, StopDlg, SetDlg,
    PauseDlg, ReviveDlg, TipDlg, RedPacketDlg, RedPacketAwardDlg, TixianDlg, FullTankDlg
};
// clang-format on

class GastrelEnter : public shella::Enter, public tq::Singleton<GastrelEnter> {
public:
    bool manyFingers() const override { return true; }  // both thumbs swipe
    bool windowOpen() const override;

protected:
    void EndPlay() override;
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return {won, won, won ? 100 : 0}; }
};

// On the root of the level: takes the host's level number and its actions.
class GastrelLevelEnter : public shella::LevelEnter {
public:
    bool Init(int levelId, const kits::ActionTable& btnNames) override;
};

// Saves the player's data when the app is left, and closes or replays the level.
class App : public MonoSingleton<App, shella::LevelApp> {
public:
    bool isShowRedPacket = true, isShowMerge = true;  // the red packets and the merge grid can be left out
    Ref<RectTransform> top;                           // the bar that must stay below the notch

    static bool IsShowRedPacket() { return instance->isShowRedPacket; }
    void OnClose() override;
    void OnReset() override;

    void OnEnable() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override { AppData::instance().SaveData(); }
};

// The game's tables.
class ConfigManager : public MonoSingleton<ConfigManager> {
public:
    Ref<::GastrelEnter::SignInConfig> SignInConfig;
    Ref<::GastrelEnter::SkinConfig> SkinConfig, FloorConfig, TrialConfig;
    Ref<::GastrelEnter::SkillConfig> skillConfig;
    Ref<::GastrelEnter::SkillDetailedConfig> skillDetailedConfig;
    Ref<shella::LanguageConfig> LanguageConfig;
};

using SoundInfo = shella::SoundInfo<SoundId>;
class SoundManager : public shella::SoundManagerOf<SoundManager, SoundId> {
public:
    void Start() override { Play(SoundId::SoundMain, true); }
};

class UIManager : public MonoSingleton<UIManager, shella::UIManager> {
public:
    Ref<Animation> loadIngAnim;
    Ref<SceneObject> rewardPlayer, topMoney;
    Ref<Animator> shouzhi;  // the hand of the hint

    void LoadIngAnimBack(const std::string&, Callback<void()> callBack, bool) { callBack.Try(); }
    void ShowRewardPlayer(bool show) { rewardPlayer->SetActive(show); }
    void ShowTopMoney(bool show);
    void ShowMoveTips();
    void HideMoveTips() { shella::UIManager::HideMoveTips(); }
    void Update() override;

protected:
    void ShowFirst() override;
};

void PlaySound(SoundId id);  // once

}
