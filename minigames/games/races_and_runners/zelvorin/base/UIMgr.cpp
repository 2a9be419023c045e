#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/ui/input.h"

DESCRIBE(ZelvorinEnter::UIWindowID) { VALUES(None, Main, Result, Playing) }
DESCRIBE(ZelvorinEnter::UITipId) { VALUES(None, ForceGuideTip, MapLevelTip, AwardTip) }
DESCRIBE(ZelvorinEnter::UIDlgId) {
    VALUES(None, ResultDlg, SkinDlag, ExitGame, BoxDlg, GuideDlg, BossAwardDlg, SettingDlg, SignInDlg, TaskDlg, PowNumDlg, GiftDlg)
    VALUES(GunTrialDlg, VictoryVedioDlg, UnLockGunDlg, OffLineEarningDlg, TreasureBoxDlg, SupplyDlg, DiceAwardDlg, SkinNewPlanDlg)
}
DESCRIBE(ZelvorinEnter::AwardMessage) { FIELDS(awardType, number) }
DESCRIBE(ZelvorinEnter::AbstractUIWindow, engine::Component) { METHODS(Show, Hide) }
DESCRIBE(ZelvorinEnter::NewUIWindow, ZelvorinEnter::AbstractUIWindow) { FIELDS(window) }
DESCRIBE(ZelvorinEnter::ParamScreen, ZelvorinEnter::AbstractUIWindow) {}
DESCRIBE(ZelvorinEnter::NewUIDlg, ZelvorinEnter::ParamScreen) { FIELDS(dlg) }
DESCRIBE(ZelvorinEnter::NewUITip, ZelvorinEnter::ParamScreen) { FIELDS(tip) }
DESCRIBE(ZelvorinEnter::UIMgr, engine::Component) {
    STATE(uiWindows, uiTips, uiDlgs)
    STATICS(Instance)
    METHODS(ChangeWindow, IsHaveDlgOrTip)
    METHOD(ShowDlg, [](engine::Ref<ZelvorinEnter::UIMgr> self, ZelvorinEnter::UIDlgId id) { self->ShowDlg(id); })
    METHOD(ShowTip, [](engine::Ref<ZelvorinEnter::UIMgr> self, ZelvorinEnter::UITipId id) { self->ShowTip(id); })
}
DESCRIBE(ZelvorinEnter::OpenScreen, engine::Component) {
    FIELDS(dlg, path)
    METHODS(Open)
}
DESCRIBE(ZelvorinEnter::DlgAction, engine::Component) {
    FIELDS(target)
    METHODS(Show, Hide)
}
DESCRIBE(ZelvorinEnter::Dlg, engine::Component) { METHODS(Close) }

namespace ZelvorinEnter {

void UIMgr::Awake() {
    WithInstance::Awake();
    uiWindows = GetComponentsInChildren<NewUIWindow>(true);
    uiTips = GetComponentsInChildren<NewUITip>(true);
    uiDlgs = GetComponentsInChildren<NewUIDlg>(true);
}

void UIMgr::ChangeWindow(UIWindowID id) {
    for (auto& window : List(uiWindows)) window->window == id ? window->Show() : window->Hide();
}

// The first of a number is meant.
template<class T, class Id> static void ShowScreen(const List<Ref<T>>& screens, Id T::*id, Id wanted, const Param& p) {
    const auto found = std::ranges::find_if(screens, [&](auto& s) { return s.get()->*id == wanted; });
    if (found == screens.end()) throw Error(Format("there is no screen {}", EnumName(wanted) ? EnumName(wanted) : "of that number"));
    const auto screen = *found;
    screen->Show();
    screen->SetParam(p);
}
void UIMgr::ShowDlg(UIDlgId id, Param p) { ShowScreen(uiDlgs, &NewUIDlg::dlg, id, p); }
void UIMgr::ShowTip(UITipId id, Param p) { ShowScreen(uiTips, &NewUITip::tip, id, p); }

Ref<NewUIWindow> UIMgr::GetNewUIWindow(UIWindowID id) const {
    for (auto& window : uiWindows)
        if (window->window == id && window->enabled()) return window;
    return {};
}

bool UIMgr::IsHaveDlgOrTip() const {
    auto shown = [](auto& screen) { return screen->object->active(); };
    return std::ranges::any_of(uiDlgs, shown) || std::ranges::any_of(uiTips, shown);
}

void UIMgr::Update() {
    if (Input::KeyDown(Key::O)) ShowDlg(UIDlgId::BoxDlg);
    if (Input::KeyDown(Key::L)) ShowTip(UITipId::AwardTip, Factory::Create(AwardMessage{AwardType::Gold, 1}));
    if (Input::KeyDown(Key::G)) ShowDlg(UIDlgId::VictoryVedioDlg);
}

void OpenScreen::Open() {
    if (dlg != UIDlgId::None) return UIMgr::Instance->ShowDlg(dlg);
    if (auto screen = UIMgr::Instance->transform->Find(path)) screen->object->SetActive(true);
}

void ShowGuide(GuideStep step) {
    if (!GuideMgr::Instance().IsFinishGuide(step)) UIMgr::Instance->ShowTip(UITipId::ForceGuideTip, Factory::Create(int(step)));
}

void DlgAction::Show() {
    target->localScale(Vector3::one * 0.2f);
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(target, Vector3::one * 1.2f, 0.2f))
        .Append(Tweens::ScaleTo(target, Vector3::one * 0.9f, 0.1f))
        .Append(Tweens::ScaleTo(target, Vector3::one, 0.05f))
        .SetTarget(this);
}

void DlgAction::Hide(bool) {
    Tweens::KillTarget(Ref(this));
    target->localScale(Vector3::one);
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(target, Vector3::one * 1.2f, 0.1f))
        .Append(Tweens::ScaleTo(target, Vector3::zero, 0.1f))
        .AppendCallback([dialog = object] { dialog->SetActive(false); })
        .SetTarget(this);
}

void Dlg::OnEnable() {
    if (!screen_) screen_ = GetComponent<ParamScreen>();
    if (screen_) screen_->onParamChange.Add({this, &Dlg::ParamGiven});
    if (auto action = GetComponent<DlgAction>()) action->Show();
}
void Dlg::OnDisable() {
    if (screen_) screen_->onParamChange.Remove({this, &Dlg::ParamGiven});
}
void Dlg::ParamGiven(Param p) {
    if (p) OnParam(*p);
}
void Dlg::Close() {
    if (auto action = GetComponent<DlgAction>()) action->Hide();
    else object->SetActive(false);
}

Vector3 CanvasPoint(Ref<Transform> onCanvas, Vector3 world) {
    const auto camera = Camera::main();
    const auto canvas = onCanvas->object->GetComponentInParent<Canvas>();
    if (!camera || !canvas) return {};
    const Vector3 seen = camera->WorldToViewportPoint(world);
    const Rect all = As<RectTransform>(canvas->transform)->rect();
    return {(seen.x - 0.5f) * all.width, (seen.y - 0.5f) * all.height, 0};
}

}
