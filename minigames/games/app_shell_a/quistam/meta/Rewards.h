#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"
#include "minigames/kits/shell_a/Money.h"

// How rewards are told and paid.
namespace QuistamEnter {

enum class RewardKind { Diamond, Coin, ReliveCoin, Dice, Hammer, Key };

// An icon may carry it. It does nothing.
class UIAnimItem : public Component {
public:
    int index = 0, time1 = 0;
    Vector3 end, v3;
    Ref<Component> anim;
    float reduceValue = 0;
};

// Icons that fly to a counter, each with its part of the reward.
class UIAnimPool : public MonoSingleton<UIAnimPool> {
public:
    List<Ref<SceneObject>> uiAnimItemPrefab;  // by RewardKind

    // ac: at each arrival. callback: after the last one.
    void Create(int id, Vector3 startPos, Ref<SceneObject> endPos, int count, double coin, Callback<void()> ac = {},
                Callback<void()> callback = {}, bool addreliveCoin = false);
    void Create2DItem(int id, Vector3 startPos, Ref<SceneObject> endPos, Ref<Transform> parentTran, int countNum, double coinNum,
                      Callback<void()> callback);
    void Create2(int id, Vector3 startPos, Vector3 hit, bool big);  // one that stays where it is
    void Initialize() { RestoreAll(); }
    void RestoreAll();
    void StartRestore() {}
    void StartCreate() {}

private:
    void Fly(int id, Vector3 from, Ref<SceneObject> to, Ref<Transform> parent, int count, double each, float ring,
             Callback<void(int)> arrived);
    shella::CoinFlight flight_;
};
// To a counter of the top bar; without a place from the middle of the screen.
void FlyTo(Ref<SceneObject> counter, RewardKind kind, int count, double total, std::optional<Vector3> from = {},
           Callback<void()> then = {});

// The pop-up that tells a reward, and pays it when it is closed. By number: 0 coins, 1 a gun, 2 and 3 notices, 4 an hour's income,
// 5 diamonds, 6 and 7 fifty diamonds.
struct TurntTipInfo {
    Ref<SceneObject> bG_Guang, closeTipBtn;
    List<Ref<SceneObject>> imgList;
    Ref<Animation> anim1, anim2;
    Ref<Text> tipText;
};
class RewardTip : public MonoSingleton<RewardTip, BaseDlg> {
public:
    TurntTipInfo turntTipInfo;
    Ref<SceneObject> infoObj;
    int showIndex = 0;
    Vector3 startPosition;
    double zuanshi = 0, coin = 0;
    bool isTable = false;  // something follows when it is closed

    void Show(int kind, const std::string& text, int aixin, double diamonds, double coins, bool follows, Callback<void()> ac);
    void CloseBtn();
    void OnEnable() override;
    void Update() override;

private:
    Callback<void()> _ac;
};
void Announce(int kind, const std::string& text, double diamonds, double coins, bool isTable, Callback<void()> then = {});

// Dice, hammers or keys, for an advert.
enum class RewardType { Dice, Hammer, Key };
struct RewardItem {
    Ref<Sprite> sprite_TypeImage;
    std::string string_Tital;
    int int_AddNum = 0;
    RewardType type{};
};
class GetRewardDlg : public BaseDlg {
public:
    List<RewardItem> list_RewardItem;
    Ref<Image> image_ItemType;
    Ref<Text> text_Tital, text_AddNum;
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);

private:
    RewardType tempRewardType{};
};

class GetCoinDlg : public BaseDlg {
public:
    Ref<Image> rewardBtn;
    void OnBtnListener(Ref<SceneObject> btn);
    void OnHide() override;
};
class GetDiamDlg : public BaseDlg {
public:
    Ref<SceneObject> no;
    void BtnClick(Ref<SceneObject> btn);
    void OnEnable() override;
};

// A gun or a costume has become the player's.
class GotDlg : public BaseDlg {
public:
    Ref<Text> Name;
    bool isMain = false;  // opened from the result: the level begins anew
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);

protected:
    bool tellsStart = false;  // in the log
};
class GetGunDlg : public MonoSingleton<GetGunDlg, GotDlg> {};
class GetSkinDlg : public MonoSingleton<GetSkinDlg, GotDlg> {
public:
    GetSkinDlg() { tellsStart = true; }
};

// The daily sign-in. Nothing opens it, nor the next one.
class LoginInfo : public Component {
public:
    int index = 0, diaNum = 0;
    Ref<Text> day, rewardNum;
    List<Ref<Image>> rewardImage;  // the first one's name tells a coin card
    Ref<SceneObject> current, got;
};
class LoginDlg : public BaseDlg {
public:
    Ref<Transform> parent;
    List<Ref<LoginInfo>> infos;
    Ref<Button> DoubleBtn, GetBtn;
    List<Ref<Transform>> stars;

    void OnShow(Value obj) override;
    void Refresh();
    void Get();
    void DoubleGet();
    void OnBtnListener(Ref<SceneObject> btn);

private:
    int Today() const;
    void Pay(const LoginInfo& card, int times);
    void Done();
    const TankInfo* tempTankInfo = nullptr;
};
class DaliyDlg : public BaseDlg {
public:
    Ref<Text> num;
    Ref<SceneObject> no;
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);
};

// The eight tasks, each with one reward.
class MaskInfo : public Component {
public:
    int index = 0;
    Ref<Image> maskImage, slider;
    Ref<Text> maskName, maskInfo, reward, show;
    Ref<SceneObject> dia, coin, IsGot, Not;
    Ref<Button> GetBtn;
    void Refresh();
    void Claim();
};
class MaskDlg : public BaseDlg {
public:
    Ref<Text> _time;  // left of the day
    Ref<Animation> anim;
    Ref<SceneObject> _maskInfo;
    Ref<Transform> parent;
    List<Ref<MaskInfo>> maskInfos;
    void OnShow(Value obj) override;
    void Create();
    void Refresh();
    void OnBtnListener(Ref<SceneObject> btn);
    void Update() override;
};

}
