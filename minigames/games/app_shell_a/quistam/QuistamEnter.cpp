#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"
#include "engine/animation/tween.h"
#include "engine/core/asset.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Guides.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/ResultLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"
#include "minigames/kits/shell_a/Pools.h"
#include "minigames/kits/shell_a/SavedData.h"
#include "minigames/kits/shell_a/SmallScreens.h"

// clang-format off
DESCRIBE(QuistamEnter::SoundId) {
    VALUES(SoundMain, SoundRun, UIBtn, Coin, Sniper_Shoot, UnLockTank, BuyTank, Merge, Die, BoxDown, Shooting, Boom, StartBtn, foot1, foot2)
    VALUES(foot3, foot4, foot5, foot6, HeadShoot1, HeadShoot2, Daojishi, Success, Fail, ChangeBullet, TurnAudio, Reward, BossStart, SuccessAnima)
    VALUES(KillBoss, Cundang, Nice, Impossible, PaySkin, Yes, ShootingJJQ, ShootingSQ, ShootingLDQ, ShootingBQ, ShootingXDQ, ShootingCFQ)
    VALUES(ShootingJTL, GunRoom, SkinRoom, MainRoom, TurnRoom, DiceJump, DiceThrow, DiceTread, Hammer)
}
DESCRIBE(QuistamEnter::EventKey) {
    VALUES(EventNone, EventLanguageChange, GuideSynthesisTank, GuideStartBtn, GuideBuyTankBtn, EventShowDel, EventHideDel)
}
DESCRIBE(QuistamEnter::DlgId) {
    VALUES(NoneDlg, ExitDlg, RankDlg, NoticeDlg, DlgTankShop, DlgAdvanced, TopDlg, GuideMaskDlg, DlgMerge, UpgradeDlg, RewardTip, TipDlg)
    VALUES(TankShopDlg, RuningDlg, GetDiamDlg, GetCoinDlg, ReadyDlg, MainBottom, HistoryDlg, MaskDlg, LoginDlg, SettingUpDlg, DaliyDlg)
    VALUES(AirdropDlg, AdSpeedDlg, DiceDlg, GetSkinDlg, GetGunDlg, GetRewardDlg)
}
// clang-format on
DESCRIBE(QuistamEnter::AdType) { VALUES(BANNER, VIDEO, SPLASH, INTERSTITIAL) }
DESCRIBE(QuistamEnter::LayerId) { CONSTANTS(UIPlayer, L12) }
DESCRIBE(QuistamEnter::QuistamEnter, shella::Enter) {
    STATE(lastFixedDeltaTime)
    VIEWS(Instance)
}
DESCRIBE(QuistamEnter::QuistamLevelEnter, shella::LevelEnter) {}
DESCRIBE(QuistamEnter::App, shella::ScreenApp) {
    STATE(longScreen, _width2, _height2)
    STATICS(instance)
}
DESCRIBE(QuistamEnter::ConfigManager, engine::Component) {
    FIELDS(tankConfig, levelConfig, pointBulletConfig, skinConfig, maskConfig, buildConfig, Assets_GunConfig, TarvisTriggerSetting)
    STATICS(instance)
}
DESCRIBE(QuistamEnter::SoundInfo) { FIELDS(id, type, clip) }
DESCRIBE(QuistamEnter::SoundManager, shella::SoundManager) {
    FIELDS(soundInfos)
    STATICS(instance)
    METHODS(Play, PlayFoot, PauseFoot, UnPauseFoot, PauseMusicAudio, UnPause)
}
DESCRIBE(QuistamEnter::SoundControl, engine::Component) { METHODS(Yes) }
DESCRIBE(QuistamEnter::SDKControl, engine::Component) {
    STATICS(Instance)
    METHODS(ShowAd, OnAdCallBack, HideAd, DoStatistics, DoStartLevel, DoFinishLevel, DoFailLevel, DoVibration, DoShare, OnExit, ExitGame)
    METHODS(IsOpenMusic, HideAdToBanner)
}
DESCRIBE(QuistamEnter::UIManager, shella::UIManager) {
    FIELDS(caidai, particle3, camera_UI, canvas_GameUI)
    STATE(closeCb, resetCb, LVid, levelId, fail)
    ALIAS(_top, top)
    STATIC_ALIAS(Instance, instance)
    METHODS(OnClose, OnReset, LeaveLevel, ReplayLevel, GetGunMethod, UICaiDai, Fail, SetUIItemPos, AddAnimationEvent, TweenOriToGray)
    METHODS(TimeInFo, SetRawImageSize)
    METHOD(SearchGunLock, [](Ref<QuistamEnter::UIManager> self) {
        const auto* gun = self->SearchGunLock();
        return gun ? Value(*gun) : Value();
    })
    METHOD(MyRandom, [](Ref<QuistamEnter::UIManager> self, const List<int>& nums, int count) {
        const auto taken = self->MyRandom(nums, count);
        return taken ? Value(*taken) : Value();
    })
}
DESCRIBE(QuistamEnter::Panel, engine::Component) { FIELDS(anim) }

namespace QuistamEnter {

shella::Copy copyOfQuistam({.space = "QuistamEnter",
                            .level = "dezororevo/quistam/prefab/levelcomponents/game.prefab",
                            .wonLine = "Success",
                            .switches = []() -> shella::Switches& { return AppData::Instance(); },
                            .dlgIds = &classOf<DlgId>,
                            .carries = {{classOf<shella::SpeedTipDlg>, "TipDlg"},
                                        {classOf<shella::ExitButtonsDlg>, "ExitDlg"},
                                        {classOf<shella::NoticeDlg>, "NoticeDlg"},
                                        {classOf<shella::RankDlg>, "RankDlg"},
                                        {classOf<shella::SplashSlider>, "SplashLayer"},
                                        {classOf<shella::AdapterSafeArea>, "AdapterSafeArea"},
                                        {classOf<shella::PoolManager>, "PoolManager"},
                                        {classOf<shella::PoolInfo>, "PoolInfo"},
                                        {classOf<shella::PoolType>, "PoolType"},
                                        {classOf<shella::BasePool>, "BasePool"},
                                        {classOf<shella::UnitPool>, "UnitPool"}},
                            .musicIsLoud = false,
                            .showsDialogsAgain = false,
                            .scrambledBundles = false});

// ---- small aids ------------------------------------------------------------------------------------------------------------------

void PlaySound(SoundId id) { SoundManager::instance->Play(id); }
void Report(const std::string& event, const std::string& text) { SDKControl::Instance->DoStatistics(event, text); }
void Ask(const std::string& advert, Callback<void(bool)> answered) { SDKControl::Instance->ShowAd(AdType::VIDEO, advert, answered); }

std::string Short(double amount) { return shella::UIManager::SetNumGUI(amount); }
void Tip(const std::string& text) { UIManager::instance->ShowDlg<shella::SpeedTipDlg>(text); }

Ref<Sprite> GunPicture(int level) {
    const auto& pictures = GameInfo::instance->TankSprites;
    return pictures.empty() ? nullptr : pictures[Clamp(level - 1, 0, pictures.count() - 1)];
}

void OnClick(Ref<Button> button, Callback<void()> pressed) {
    button->onClick.RemoveAll();
    button->onClick.Add(pressed);
}

void Panel::Leave(const std::string& clip, Callback<void()> then) {
    anim->Play(clip);
    StartRoutine(UIManager::AnimListener(anim, clip, then));
}

const BulletNumInfo& ConfigManager::Level(int number) const {
    const auto& all = pointBulletConfig->infos;
    return all[Clamp(number - 1, 0, all.count() - 1)];
}
const TankInfo& ConfigManager::Gun(int level) const {
    const auto& all = tankConfig->infos;
    return all[Clamp(level - 1, 0, all.count() - 1)];
}

void SoundControl::Yes() { PlaySound(SoundId::Yes); }

// ---- the level's start and end ---------------------------------------------------------------------------------------------------

void QuistamEnter::Open(int level, tq::Loader load, tq::Messager report) {
    if (lastFixedDeltaTime == -1) {
        lastFixedDeltaTime = Time::fixedStep();
        LogInfo(Format("lastFixedDeltaTime:{}", lastFixedDeltaTime));
    }
    Enter::Open(level, std::move(load), std::move(report));
}
bool QuistamEnter::windowOpen() const { return RunLayer::Paused(); }
void QuistamEnter::EndPlay() {
    if (auto player = Player::instance) player->End();
}

bool QuistamLevelEnter::Init(int id, const kits::ActionTable& btnNames) {
    auto& ui = *UIManager::instance;
    ui.LVid = id;
    ui.closeCb = btnNames.at("Close");
    ui.resetCb = btnNames.at("Reset");
    return id >= 1 && id <= RoadPool::instance->roadList.count();
}

void App::OnEnable() {
    constexpr float ShortFrom = 0.562f, LongFrom = 0.48f;
    ScreenApp::OnEnable();
    longScreen = d >= ShortFrom ? 0 : d >= LongFrom ? 1 : 2;
    const char* lines[] = {"短屏...", "长屏...", "超长屏..."};
    LogInfo(lines[longScreen]);
}

void App::Start() {
    const Rect canvas = As<RectTransform>(UIManager::instance->transform)->rect();
    _width2 = canvas.width;
    _height2 = canvas.height;
}

void App::OnApplicationFocus(bool focused) {
    constexpr uint64_t Most = 1800;
    auto& data = AppData::Instance();
    const uint64_t now = shella::Utils::GetDateTime();
    if (focused) {
        data.endSwitchTime = now;
        data.switchTime = std::min(now > data.beginSwitchTime ? now - data.beginSwitchTime : 0, Most);
        data.MeasureAway();
    } else {
        data.beginSwitchTime = now;
        data.SaveData();
    }
}

// ---- adverts and statistics ------------------------------------------------------------------------------------------------------

void SDKControl::ShowAd(AdType type, const std::string& adId, Callback<void(bool)> callback) {
    adCallBack.Wait(callback);
    ++AppData::Instance().adNum;
    LogInfo(Format("---------showAd，adtype：{},adid:{}", EnumName(type), adId));
    if (baseSDK) baseSDK->ShowAd(type, adId);
    else OnAdCallBack("false");
}
void SDKControl::HideAd(AdType adType) {
    if (baseSDK) baseSDK->HideAd(adType);
}
void SDKControl::DoStatistics(const std::string& eventName, const std::string& args) {
    if (!baseSDK) return;
    LogOrdinaryError(eventName + "----" + args);
    baseSDK->DoStatistics(eventName, args);
}
void SDKControl::DoStartLevel(const std::string& level) {
    LogOrdinaryError("---开始关卡:" + level);
    if (baseSDK) baseSDK->DoStartLevel(level);
}
void SDKControl::DoFinishLevel(const std::string& level) {
    LogOrdinaryError("---成功关卡:" + level);
    if (baseSDK) baseSDK->DoFinishLevel(level);
}
void SDKControl::DoFailLevel(const std::string& level) {
    LogOrdinaryError("---失败关卡:" + level);
    if (baseSDK) baseSDK->DoFailLevel(level);
}
void SDKControl::DoVibration(int time) {
    if (baseSDK) baseSDK->DoVibration(time);
}
void SDKControl::DoShare(const std::string& msgs) {
    if (baseSDK) baseSDK->DoShare(msgs);
}
void SDKControl::ExitGame() {
    if (!OnExit()) UIManager::instance->ShowDlg<shella::ExitButtonsDlg>();
}
void SDKControl::IsOpenMusic(bool state) {
    LogInfo(state ? "IsOpenMusic:True" : "IsOpenMusic:False");
    if (state) SoundManager::instance->UnPause();
    else SoundManager::instance->PauseMusicAudio();
}

// ---- the screens -----------------------------------------------------------------------------------------------------------------

void UIManager::Start() {
    GetGunInfo();
    GetSkinInfo();
    shella::UIManager::Start();
    auto& data = AppData::Instance();
    levelId = data.MaxPoint = data.CurrentPoint = LVid;
}

void UIManager::ShowFirst() {
    ShowDlg<GuideMaskDlg>();
    ShowLayer<MainLayer>();
}

float UIManager::CanvasWidth() const { return float(Screen::width) / GetComponent<Canvas>()->scaleFactor(); }

void UIManager::OnClose(bool isResult) {
    if (!Player::instance->End()) return;
    auto& entry = *QuistamEnter::Instance();
    if (isResult) entry.Finish();
    else entry.Fail();
}

void UIManager::OnReset() {
    GameInfo::instance->DesAllDead();
    GameInfo::instance->StartGame();
}

void UIManager::When(Ref<Animation> anim, const std::string& clip, Callback<void()> then) {
    if (anim) anim->Play(clip);
    StartRoutine(AnimListener(anim, clip, then));
}

void UIManager::GetGunInfo() {
    auto& owned = AppData::Instance().GunLock;
    if (!owned.empty()) return;
    owned.resize(ConfigManager::instance->tankConfig->infos.size());
    if (!owned.empty()) owned[0] = 1;
}

void UIManager::GetSkinInfo() {
    auto& data = AppData::Instance();
    const auto& skins = ConfigManager::instance->skinConfig->infos;
    if (data.isLock.empty()) {
        data.tableLock.clear();
        for (int i = 0; i < skins.count(); ++i) {
            data.isLock.Add(skins[i].isLock);
            if (skins[i].isAD == -1) data.tableLock.Add(i);
        }
    }
    if (data.adLock.empty()) data.adLock.resize(skins.size());
}

void UIManager::GetGunMethod(int _price, int _index, bool _isMain) {
    auto& data = AppData::Instance();
    const auto& guns = ConfigManager::instance->tankConfig->infos;
    if (_index < 0 || _index >= data.GunLock.count()) throw Error(Format("there is no gun {}", _index));
    if (_price) {
        data.diamonds -= _price;
        ResultLayer::instance->diaText->text(Short(data.diamonds));
    }
    data.GunLock[_index] = 1;
    data.curTank = _index + 1;
    Report(std::to_string(_index + 44), Format("枪支{}解锁", _index + 1));
    ShowDlg<GetGunDlg>(guns[_index].name);
    GetGunDlg::instance->isMain = _isMain;
    ShowGunInHand();
    UICaiDai();
    LogInfo(Format("解锁...{}", _index));
}

const TankInfo* UIManager::SearchGunLock() const {
    const auto& owned = AppData::Instance().GunLock;
    const int first = owned.IndexOf(0);
    return first < 0 ? nullptr : &ConfigManager::instance->tankConfig->infos[first];
}

std::optional<List<int>> UIManager::MyRandom(const List<int>& nums, int count) const {
    if (nums.count() < count) {
        LogError("要取的个数大于数组长度！");
        return {};
    }
    List<int> left = nums, taken;
    while (taken.count() < count) taken.Add(left.Take(Random::Range(0, left.count())));
    return taken;
}

void UIManager::UICaiDai() {
    caidai->SetActive(true);
    for (auto& burst : particle3) burst->Play();
}

void UIManager::SetUIItemPos(Vector3 _pos, Ref<RectTransform> _recTrs, Ref<Camera> _camera, Vector2 _offset) {
    Vector2 local;
    const Vector3 seen = _camera->WorldToViewportPoint(_pos);  // its picture may have the device's own pixels
    const Vector2 place(seen.x * float(Screen::width), seen.y * float(Screen::height));
    if (UiGeometry::ScreenToLocalPoint(canvas_GameUI, place, camera_UI, local)) _recTrs->anchoredPosition(local + _offset);
}

void UIManager::AddAnimationEvent(Ref<Animator> animator, const std::string& aniName, float eventTime, const std::string& _eventName,
                                  int par) {
    for (auto& clip : animator->Clips())
        if (clip->name() == aniName)
            clip->AddEvent({.time = eventTime == -1 ? clip->length : eventTime,
                            .function = _eventName,
                            .text = "",
                            .number = par == -1 ? 0 : par,
                            .real = 0,
                            .object = {},
                            .clip = {}});
    animator->Rebind();
}

void UIManager::TweenOriToGray(Ref<Material> _mat, float _during, float _target) {
    Tweens::MaterialTo(_mat, "_Saturation", _target, _during);
}

}
