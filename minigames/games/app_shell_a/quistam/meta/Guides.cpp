/*
 * Each guide listens for its event while it is enabled and can then darken the screen around one
 * control. To light that control it is moved out of its own parent onto the mask, which all guides
 * share through GuideMaskDlg::instance, and a finger is hung on it. Disable undoes all of this, so
 * it has to run before the screen goes away. A finished guide is noted by its id in AppData, and
 * due() reads those ids to decide whether the next may come.
 */
#include "minigames/games/app_shell_a/quistam/meta/Guides.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/kits/shell_a/EventManager.h"

DESCRIBE(QuistamEnter::GuideMaskDlg, shella::BaseDlg) {
    FIELDS(guideMask, guideMoveFinger, guideFinger)
    STATICS(instance)
}
DESCRIBE(QuistamEnter::BaseGuide, engine::Component) {
    FIELDS(id, lastId, target, target2)
    STATE(backGround)
    METHODS(Disable, OnClickListener, OnTriggerGuide, ShowGuide)
}
DESCRIBE(QuistamEnter::GuideBuyTankBtn, QuistamEnter::BaseGuide) { METHODS(Show) }
DESCRIBE(QuistamEnter::GuideStartBtn, QuistamEnter::BaseGuide) {}
DESCRIBE(QuistamEnter::GuideSynthesisTank, QuistamEnter::BaseGuide) {}

namespace QuistamEnter {

// ShowGuide does not ask this itself, so a guide raised by its event comes up without the test.
bool BaseGuide::due() const {
    const auto& data = AppData::Instance();
    return data.Knows(lastId) && !data.Knows(id);
}

Ref<SceneObject> BaseGuide::finger() const {
    const auto mask = GuideMaskDlg::instance;
    return !mask ? nullptr : look().moves ? mask->guideMoveFinger : mask->guideFinger;
}

void BaseGuide::OnEnable() {
    if (auto mask = GuideMaskDlg::instance) backGround = mask->guideMask;
    copyOfQuistam.events->AddEvent(look().event, Callback<void()>(this, &BaseGuide::ShowGuide));
}
void BaseGuide::OnDisable() {
    if (shown_) Disable();  // the control goes back before its screen hides
    // Key and callback must match those given to AddEvent, or the event would keep calling a
    // disabled guide.
    if (auto events = copyOfQuistam.events) events->DelEvent(look().event, Callback<void()>(this, &BaseGuide::ShowGuide));
}

void BaseGuide::OnTriggerGuide(GuideId guideId) {
    if (guideId == lastId) ShowGuide();
}

void BaseGuide::ShowGuide() {
    // The exchange stands last, so shown_ is set only if mask and target exist. A second call
    // while the guide is up does nothing.
    if (backGround && target && !std::exchange(shown_, true)) showing_ = StartRoutine(ListenerTargetMove());
}

Routine BaseGuide::ListenerTargetMove() {
    constexpr float Time = 0.5f;
    co_await NextFrame();
    backGround->SetActive(true);
    const auto dark = backGround->GetComponent<Image>();
    dark->color({0, 0, 0, 0});
    Tweens::ColorTo(dark, Color(0, 0, 0, 0.66f), Time);
    co_await Seconds(Time);
    // Set only now that the controls are about to move. While it is null, Disable knows that they
    // are still in place. target2 is put back under this same parent, so both controls must come
    // from one.
    lastTargetRoot = target->transform->parent();
    for (auto& lit : {target, target2})
        if (lit) lit->transform->SetParent(backGround->transform);
    if (auto pointer = finger()) {
        pointer->transform->SetParent(target2 ? target2->transform : target->transform, false);
        pointer->SetActive(true);
        As<RectTransform>(pointer->transform)->anchoredPosition(look().finger);
    }
    // The guide with the moving finger takes no click; GuideSynthesisTank ends it from Update.
    if (auto button = target->GetComponent<Button>(); button && !look().moves) button->onClick.Add({this, &BaseGuide::OnClickListener});
}

void BaseGuide::OnClickListener() {
    auto& done = AppData::Instance().completeGuids;
    if (!done.Contains(id)) done.Add(id);
    Disable();
}

// Also stops a guide that is still fading in. It does not note the guide as done, so a due one can
// come again.
void BaseGuide::Disable() {
    if (!std::exchange(shown_, false) || !backGround) return;
    StopRoutine(showing_);
    if (auto pointer = finger()) {
        pointer->SetActive(false);
        pointer->transform->SetParent(backGround->transform, false);
    }
    if (lastTargetRoot) {
        for (auto& lit : {target, target2})
            if (lit) lit->transform->SetParent(lastTargetRoot);
        if (auto button = target->GetComponent<Button>()) button->onClick.Remove({this, &BaseGuide::OnClickListener});
    }
    lastTargetRoot = nullptr;
    backGround->SetActive(false);
}

// Called again by MainLayer::ShowAirportManager, so a player who was short of coins at first still
// gets the guide later.
void GuideBuyTankBtn::Show() {
    if (due() && AppData::Instance().coinCount >= GunPrice(1)) ShowGuide();
}
void GuideBuyTankBtn::OnEnable() {
    BaseGuide::OnEnable();
    Show();
}
void GuideStartBtn::OnEnable() {
    // The base must run first: it fetches the mask, without which ShowGuide does nothing.
    BaseGuide::OnEnable();
    if (due()) ShowGuide();
}

void GuideSynthesisTank::Update() {
    const auto& data = AppData::Instance();
    // The exchange is reached only when the first two tests hold, so isEnd is not used up early.
    // If the guide was never shown, its id is noted all the same and Disable returns at once.
    if (data.curMaxTankLevel > 1 && !data.Knows(GuideId::SynthesisTank) && std::exchange(isEnd, false)) OnClickListener();
}

}
