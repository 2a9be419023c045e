#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/quistam/AppData.h"
#include "minigames/games/app_shell_a/quistam/Tables.h"
#include "minigames/kits/shell_a/AdRequest.h"
#include "minigames/kits/shell_a/App.h"
#include "minigames/kits/shell_a/Enter.h"
#include "minigames/kits/shell_a/SoundManager.h"
#include "minigames/kits/shell_a/UIManager.h"

// The gunman who runs over the roofs, leaps, and shoots in the air while time slows down; his bullets glance off steel. Around the
// levels there are a board of guns, costumes, a wheel, a base and other screens.
namespace QuistamEnter {
using shella::BaseDlg;
using shella::BaseLayer;
using shella::MonoSingleton;
using shella::ShowOnly;

extern shella::Copy copyOfQuistam;

// clang-format off
enum class SoundId {
    SoundMain, SoundRun, UIBtn, Coin, Sniper_Shoot, UnLockTank, BuyTank, Merge, Die, BoxDown, Shooting, Boom, StartBtn, foot1, foot2, foot3,
    foot4, foot5, foot6, HeadShoot1, HeadShoot2, Daojishi, Success, Fail, ChangeBullet, TurnAudio, Reward, BossStart, SuccessAnima, KillBoss,
    Cundang, Nice, Impossible, PaySkin, Yes, ShootingJJQ, ShootingSQ, ShootingLDQ, ShootingBQ, ShootingXDQ, ShootingCFQ, ShootingJTL, GunRoom,
    SkinRoom, MainRoom, TurnRoom, DiceJump, DiceThrow, DiceTread, Hammer
};
enum class EventKey { EventNone, EventLanguageChange, GuideSynthesisTank, GuideStartBtn, GuideBuyTankBtn, EventShowDel, EventHideDel };
enum class DlgId {
    NoneDlg, ExitDlg, RankDlg, NoticeDlg, DlgTankShop, DlgAdvanced, TopDlg, GuideMaskDlg, DlgMerge, UpgradeDlg, RewardTip, TipDlg, TankShopDlg,
    RuningDlg, GetDiamDlg, GetCoinDlg, ReadyDlg, MainBottom, HistoryDlg, MaskDlg, LoginDlg, SettingUpDlg, DaliyDlg, AirdropDlg, AdSpeedDlg,
    DiceDlg, GetSkinDlg, GetGunDlg, GetRewardDlg
};
enum class AdType { BANNER, VIDEO, SPLASH, INTERSTITIAL };
// clang-format on
struct LayerId {
    static constexpr int UIPlayer = 8, L12 = 12;  // of guns in the showcases, and in the player's hands
};

class QuistamEnter : public shella::Enter, public tq::Singleton<QuistamEnter> {
public:
    bool windowOpen() const override;
    float lastFixedDeltaTime = -1;  // the host's physics step, at the first level
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return won ? List<Value>{true, 100} : List<Value>{false, 51}; }
};

// On the root of the level: takes the host's level number and its actions.
class QuistamLevelEnter : public shella::LevelEnter {
public:
    bool Init(int levelId, const kits::ActionTable& btnNames) override;
};

// Knows the shape of the screen, and how long the app was left.
class App : public MonoSingleton<App, shella::ScreenApp> {
public:
    int longScreen = 0;               // 0 short, 1 long, 2 extra long
    float _width2 = 0, _height2 = 0;  // of the screens' canvas
    void OnEnable() override;
    void Start() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override { AppData::Instance().SaveData(); }
};

// The game's tables.
class ConfigManager : public MonoSingleton<ConfigManager> {
public:
    Ref<TankConfig> tankConfig;
    Ref<LevelConfig> levelConfig;
    Ref<PointBulletConfig> pointBulletConfig;
    Ref<SkinConfig> skinConfig;
    Ref<MaskConfig> maskConfig;
    Ref<BuildConfig> buildConfig;
    Ref<::QuistamEnter::Assets_GunConfig> Assets_GunConfig;
    Ref<::QuistamEnter::TarvisTriggerSetting> TarvisTriggerSetting;

    const BulletNumInfo& Level(int number) const;  // the last one for any beyond the table
    const TankInfo& Gun(int level) const;
};

using SoundInfo = shella::SoundInfo<SoundId>;
class SoundManager : public shella::SoundManagerWithSteps<SoundManager, SoundId> {};

// Says "yes" for a control or a clip.
class SoundControl : public Component {
public:
    void Yes();
};

// A service for adverts and statistics. None is installed.
class IBaseSDK {
public:
    virtual ~IBaseSDK() = default;
    virtual void ShowAd(AdType adType, const std::string& adId) = 0;
    virtual void HideAd(AdType adType) = 0;
    virtual void DoStatistics(const std::string& eventName, const std::string& args) = 0;
    virtual void DoStartLevel(const std::string& level) = 0;
    virtual void DoFinishLevel(const std::string& level) = 0;
    virtual void DoFailLevel(const std::string& level) = 0;
    virtual void DoVibration(int time) = 0;
    virtual void DoShare(const std::string& msgs) = 0;
    virtual bool OnExit() = 0;
};

// Asks that service. Without one an advert counts as not watched.
class SDKControl : public Component {
public:
    static inline Ref<SDKControl> Instance;
    std::shared_ptr<IBaseSDK> baseSDK;

    void ShowAd(AdType type, const std::string& adId, Callback<void(bool)> callback = {});
    void OnAdCallBack(const std::string& isSuccess) { adCallBack.Answer(isSuccess); }
    void HideAd(AdType adType);
    void DoStatistics(const std::string& eventName, const std::string& args);
    void DoStartLevel(const std::string& level);
    void DoFinishLevel(const std::string& level);
    void DoFailLevel(const std::string& level);
    void DoVibration(int time);
    void DoShare(const std::string& msgs);
    bool OnExit() { return baseSDK && baseSDK->OnExit(); }
    void ExitGame();
    void IsOpenMusic(bool state);
    void HideAdToBanner(const std::string&) {}

    void Awake() override { Instance = this; }

private:
    shella::AdRequest adCallBack;
};

// The screens, and what several of them do.
class UIManager : public MonoSingleton<UIManager, shella::UIManager> {
public:
    Callback<void()> closeCb, resetCb;
    int LVid = 1, levelId = 1;
    std::string fail;
    Ref<SceneObject> caidai;  // confetti
    List<Ref<ParticleSystem>> particle3;
    Ref<Camera> camera_UI;
    Ref<RectTransform> canvas_GameUI;

    void OnClose(bool isResult);                    // ends the level
    void OnReset();                                 // the level anew
    void LeaveLevel() { Callback(closeCb).Try(); }  // copies, as these go with the level
    void ReplayLevel() { Callback(resetCb).Try(); }
    void GetGunMethod(int _price, int _index, bool _isMain);  // a gun becomes the player's, and is taken in hand
    const TankInfo* SearchGunLock() const;                    // the first one that isn't
    std::optional<List<int>> MyRandom(const List<int>& nums, int count) const;
    void UICaiDai();
    void Fail(const std::string& _str) { fail = _str; }
    void SetUIItemPos(Vector3 _pos, Ref<RectTransform> _recTrs, Ref<Camera> _camera, Vector2 _offset = {});
    void AddAnimationEvent(Ref<Animator> animator, const std::string& aniName, float eventTime, const std::string& _eventName, int par);
    void TweenOriToGray(Ref<Material> _mat, float _during, float _target);
    void When(Ref<Animation> anim, const std::string& clip, Callback<void()> then);  // it has been played to its end
    void TimeInFo() {}
    void SetRawImageSize(Ref<RenderTexture>) {}

    void Start() override;

protected:
    void ShowFirst() override;
    float CanvasWidth() const override;

private:
    void GetGunInfo();
    void GetSkinInfo();
};

// A screen of the main layer that code switches on and off, and that leaves by a clip.
class Panel : public Component {
public:
    Ref<Animation> anim;

protected:
    void Leave(const std::string& clip, Callback<void()> then);
};

void PlaySound(SoundId id);  // once
void Report(const std::string& event, const std::string& text);
void Ask(const std::string& advert, Callback<void(bool)> answered);  // to watch a video
std::string Short(double amount);                                    // "1.2K"
Ref<Sprite> GunPicture(int level);                                   // the highest one for any beyond
void Tip(const std::string& text);
void OnClick(Ref<Button> button, Callback<void()> pressed);  // instead of what code had set

}
