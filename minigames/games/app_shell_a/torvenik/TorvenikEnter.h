#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/torvenik/AppData.h"
#include "minigames/kits/shell_a/App.h"
#include "minigames/kits/shell_a/Enter.h"
#include "minigames/kits/shell_a/SoundManager.h"
#include "minigames/kits/shell_a/UIManager.h"

// The hero who slides across a garden by night, past the guards' eyes, and strikes them down. Around its levels there are heroes,
// weapons, worlds and other screens.
namespace TorvenikEnter {
using shella::BaseDlg;
using shella::BaseLayer;
using shella::MonoSingleton;
using shella::ShowOnly;

extern shella::Copy copyOfTorvenik;

class SignInConfig;
class SkinConfig;
class SkillConfig;
class SkillDetailedConfig;
class TailConfig;
class WeaponConfig;
class LevelInfoConfig;

// clang-format off
enum class SoundId {
    BGM01, UIBtn, Enemy_dead, MoveDown1, MoveDown2, MoveLeft, MoveRight, MoveUp1, MoveUp2, Player_ATK1, Player_ATK2, Player_atked, Player_dead,
    combo1, combo2, combo3, combo4, DOUBLE_KILL, MEGA_KILL, TRIPLE_KILL, win, lose, choose_pop_appear, choose_pop_element_select, unlock_skin,
    level_fade_in, level_fade_out, money_fall_2, bomb, boss_incoming, iceBreak, LV_up, bomb_launch, BGM02, BGMMain, BGM03, Coin, CountDown,
    PoSui, Reward, OpenDoor, ChooseItem
};
enum class EventKey { EventNone, EventLanguageChange, EventLoadAssetBundle, EventUpdateLoadProgress };
enum class DlgId {
    NoneDlg, ExitDlg, RankDlg, NoticeDlg, ResultDlg, RunDlg, SignInDlg, RewardDlg, SkinDlg, TopLevelsDlg, UpLvDlg, StopDlg, TipDlg, OffLineDlg,
    AddMoneyDlg, ReviveDlg, ReadyDlg
};
enum class LayerId { NoneLayer, SplashLayer, MainNewLayer, MainLayer, GameLayer };
// The states of the figures' animators.
enum class AnimName {
    Idle, Wound, Win, Walk, Die, Attack, AiWalk, AiAttack, Walk_end, Left_Win, Right_Win, Up_Win, Down_Win, StartAiAttack, Run, AIGrenade,
    AIGrenadeWalk, Boss02Atk, AIEnemy7Atk, AIEnemy7Walk, atk01, atk02, atk03, atk04, atk05, atk06, AIGrenade2, Boss1AttackFront, AIHit, AIDie,
    Lose, AiAttack_Gun1, AiAttack_Gun1_Dun, AIWalk_Dun, AIIdle_Dun, AI17_ATK, AI17_Idle, AI17_Walk, AI17_ATK_Shooting
};
// clang-format on
enum class CameraState { NO, Start, End };

class TorvenikEnter : public shella::Enter, public tq::Singleton<TorvenikEnter> {
public:
    bool windowOpen() const override;

protected:
    void EndPlay() override;
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return won ? List<Value>{true, 100} : List<Value>{false, false, 0}; }
};

// On the root of the level: takes the host's level number and its actions.
class TorvenikLevelEnter : public shella::LevelEnter {
public:
    bool Init(int levelId, const kits::ActionTable& btnNames) override;
};

// Saves the player's data when the app is left, and closes or replays the level.
class App : public MonoSingleton<App, shella::LevelApp> {
public:
    void CheckTime();  // offers an income once the player was away long enough

    void OnEnable() override;
    void OnDestroy() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override;

private:
    int oldFrame = 30;  // the frame rate that was asked for before
};

// The game's tables.
class ConfigManager : public MonoSingleton<ConfigManager> {
public:
    Ref<::TorvenikEnter::SignInConfig> SignInConfig;
    Ref<::TorvenikEnter::SkinConfig> SkinConfig;
    Ref<::TorvenikEnter::SkillConfig> skillConfig;
    Ref<::TorvenikEnter::SkillDetailedConfig> skillDetailedConfig;
    Ref<::TorvenikEnter::TailConfig> tailConfig;
    Ref<::TorvenikEnter::WeaponConfig> weaponConfig;
    Ref<::TorvenikEnter::LevelInfoConfig> levelInfoConfig;
};

using SoundInfo = shella::SoundInfo<SoundId>;
class SoundManager : public shella::SoundManagerOf<SoundManager, SoundId> {
public:
    void PlayWorld(int world);  // its music, instead of what played before
    void PlayMusic(SoundId id);
    void StopMusic();
};

class UIManager : public MonoSingleton<UIManager, shella::UIManager> {
public:
    enum class ChangeAnimType { open, close };

    Ref<Animation> loadIngAnim, shouzhi;  // the second is the hand of the hint
    Ref<Material> fadeInOut;              // a circle that closes over the screen
    float ChangeSpeed = 2.5f;
    bool changeBool = false;  // it does
    List<Ref<Sprite>> heroList, weaponIcon;

    void ShowRewardPlayer(bool) {}
    void ShowTopMoney(bool) {}
    void HideMoveTips() { shella::UIManager::HideMoveTips(); }
    void MoveTips();
    void ChangeInit(ChangeAnimType, Callback<void()> _changAct) { _changAct.Try(); }
    Routine Teaching();  // the start of the first levels
    void Update() override;

protected:
    void ShowFirst() override;

private:
    void Change();
    ChangeAnimType changeAnimType = ChangeAnimType::open;
};

void PlaySound(SoundId id);  // once

// A value as icons, while there are enough of them, and else as a number. Of the forms the first holds the icons. Gives the form shown.
int ShowAsIcons(float value, int mostIcons, const List<Ref<SceneObject>>& forms, const List<Ref<SceneObject>>& icons);

int DrawByWeight(const List<int>& weights, int last);  // a place from 0 to the last
void LetAllMove(bool may);                             // the guards walk, and the hero takes swipes

// How a level begins, whatever led to it.
void StartLevel(int world);
void BeginWhenSeen(bool clockRuns);  // once the camera has reached the level

}
