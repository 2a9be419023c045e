#pragma once
#include "engine/ui/canvas.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"

// The screens: one window at a time, dialogs above it, and small tips.
namespace ZelvorinEnter {

enum class UIWindowID { None, Main, Result, Playing };
enum class UITipId { None, ForceGuideTip, MapLevelTip, AwardTip };
// clang-format off
enum class UIDlgId {
    None, ResultDlg, SkinDlag, ExitGame, BoxDlg, GuideDlg, BossAwardDlg, SettingDlg, SignInDlg, TaskDlg, PowNumDlg, GiftDlg, GunTrialDlg,
    VictoryVedioDlg, UnLockGunDlg, OffLineEarningDlg, TreasureBoxDlg, SupplyDlg, DiceAwardDlg, SkinNewPlanDlg
};
// clang-format on

// One value for a screen that is opened. Asking for another kind is an Error.
class Params {
public:
    explicit Params(Value v) : mVal(std::move(v)) {}
    template<class T> const T& Get() const {
        auto* v = mVal.If<T>();
        return v ? *v : throw Error("The method or operation is not implemented.");
    }
    int GetInt() const { return Get<int>(); }
    bool GetBool() const { return Get<bool>(); }
    std::string GetString() const { return Get<std::string>(); }
    Vector3 GetVector3() const { return Get<Vector3>(); }
    Ref<Sprite> GetSprite() const { return Get<Ref<Sprite>>(); }
    Callback<void()> GetDel() const { return Get<Callback<void()>>(); }
    template<class T> const T* Getobject() const { return mVal.If<T>(); }  // none for another record

private:
    Value mVal;
};
using Param = std::shared_ptr<Params>;
struct Factory {
    template<class T> static Param Create(T value) { return std::make_shared<Params>(Value(std::move(value))); }
};

// What a reward tip tells.
struct AwardMessage {
    AwardType awardType = AwardType::Gold;
    int number = 0;  // how much, or which skin
};

class AbstractUIWindow : public Component {
public:
    virtual void Show() { object->SetActive(true); }
    virtual void Hide() { object->SetActive(false); }
};
class NewUIWindow : public AbstractUIWindow {
public:
    UIWindowID window = UIWindowID::None;
};

// A screen that takes a value. The components beside it listen while they are enabled, so they hear it within ShowDlg.
class ParamScreen : public AbstractUIWindow {
public:
    Param mParam;  // the last one
    Event<Param> onParamChange;

    void SetParam(Param p) { onParamChange(mParam = p); }
};
class NewUIDlg : public ParamScreen {
public:
    UIDlgId dlg = UIDlgId::None;
};
class NewUITip : public ParamScreen {
public:
    UITipId tip = UITipId::None;
};

class UIMgr : public WithInstance<UIMgr> {
public:
    List<Ref<NewUIWindow>> uiWindows;  // these three: all that stand below it, switched off too
    List<Ref<NewUITip>> uiTips;
    List<Ref<NewUIDlg>> uiDlgs;

    void ChangeWindow(UIWindowID id);
    void ShowDlg(UIDlgId id, Param p = {});
    void ShowTip(UITipId id, Param p = {});
    Ref<NewUIWindow> GetNewUIWindow(UIWindowID id) const;  // none when it is switched off
    bool IsHaveDlgOrTip() const;

    void Awake() override;
    void Start() override { ChangeWindow(UIWindowID::Main); }
    void Update() override;  // developers' keys
};

// On a button that opens a dialog, or a screen without a number by its path below UIMgr.
class OpenScreen : public Component {
public:
    UIDlgId dlg = UIDlgId::None;
    std::string path;
    void Open();
};

void ShowGuide(GuideStep step);  // unless it is finished

// Lets a dialog jump in and out.
class DlgAction : public Component {
public:
    Ref<Transform> target;

    void Show();
    void Hide(bool isGuide = false);  // and switches its object off
};

// The base of what stands on a dialog or tip: it jumps in when it is shown. Overriders of OnEnable and OnDisable call it.
class Dlg : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;
    void Close();  // jumps out

protected:
    virtual void OnParam(const Params&) {}  // the value that it was opened with

private:
    void ParamGiven(Param p);
    Ref<ParamScreen> screen_;
};

// A part of a screen that its layout may lack.
inline void Show(const Ref<SceneObject>& part, bool on) {
    if (part) part->SetActive(on);
}

// Where a place in the world is seen, on the canvas around this transform, from its middle.
Vector3 CanvasPoint(Ref<Transform> onCanvas, Vector3 world);

}
