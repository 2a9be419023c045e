/*
 * Leads the player through a list of steps, each waiting for one gesture at one point. Pointer
 * events and the timers in Update move a machine of gesture states; OnTran passes each recognised
 * gesture to CompareCore, which completes or fails the current step. Completing or failing comes
 * back to the manager's Next or Pre, which move the index in Tutorial and show the step through
 * the arrow, popup and highlighter modules. BeginTutorial must come first, as it gives the steps
 * their game.
 */
#include "minigames/kits/component/shell/Tutorial.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"

DESCRIBE(trelm::TutorialActonTpe) { VALUES(Click, DragBegin, DragEnd, DoubleClick, PressBegin, PressEnd, Next) }
DESCRIBE(trelm::ETutorialModule) {
    VALUES(None, Highlight, Arrow, Popup, All)
    OTHER_NUMBERS
}
DESCRIBE(trelm::TutorialStep) {
    FIELDS(module, textInfo, useCursorPoint, actionType, target, position, size, power1, power2)
    STATE(onActionDone, onActionFail, onActionIng)
    VIEWS(hasHighlight, hasArrow, hasPopup)
    METHODS(GetPosition, Complete, Fail)
}
DESCRIBE(trelm::TutorialSo, engine::DataAsset) { FIELDS(total, tutorialSteps) }
DESCRIBE(trelm::Tutorial, trelm::TrelmMono) {
    FIELDS(tutorialSo, currentStepIndex)
    VIEWS(curStep, tutorialSteps, evt)
    METHODS(Init, Next, Pre)
}
DESCRIBE(trelm::TutorialModule, trelm::TrelmMono) { METHODS(Hide, Show) }
DESCRIBE(trelm::TutorialModule_Arrow, trelm::TutorialModule) {
    FIELDS(animation)
    METHODS(SetTarget)
}
DESCRIBE(trelm::TutorialModule_Popup, trelm::TutorialModule) {
    FIELDS(uguiText)
    METHODS(ShowText)
}
DESCRIBE(trelm::TutorialModule_Highlighter, trelm::TutorialModule) {
    FIELDS(smoother, img, spot)
    STATE(mat)
    METHODS(SetTarget)
}
DESCRIBE(trelm::TutorialMgr, trelm::TrelmMonoSingleton) {
    FIELDS(arrowModule, highlighterModule, popupModule, curTutorial, mainCam)
    STATE(targetUvPos, onTutorialFinished, eventData)
    VIEWS(curStep, size, power1, power2, curState)
    METHODS(BeginTutorial, Next, Pre, Loaded)
}

namespace trelm {

static Vector2 ScreenSize() { return {float(Screen::width), float(Screen::height)}; }
// On a screen of 1080 by 1920 the pixel (540, 480) becomes (0.5, 0.25).
static Vector2 PartOfScreen(Vector2 pixels) { return {pixels.x / ScreenSize().x, pixels.y / ScreenSize().y}; }

Vector2 TutorialStep::GetPosition() {
    if (target) position = {target->position().x, target->position().y};
    return position;
}

void TutorialStep::Complete() {
    // The callback runs while this step is still the current one; only then does the manager move
    // on.
    onActionDone.Try();
    if (auto manager = game ? game->GetMgr<TutorialMgr>() : nullptr) manager->Next();
}

void TutorialStep::Fail() {
    onActionFail.Try();
    // Only a missed release goes back, so that the player can repeat the step before it, such as
    // the start of the drag. Any other failed step stays and is tried again.
    if (actionType != TutorialActonTpe::DragEnd && actionType != TutorialActonTpe::PressEnd) return;
    if (auto manager = game ? game->GetMgr<TutorialMgr>() : nullptr) manager->Pre();
}

List<SharedRef<TutorialStep>> Tutorial::tutorialSteps() const {
    return tutorialSo ? tutorialSo->tutorialSteps : List<SharedRef<TutorialStep>>();
}

SharedRef<TutorialStep> Tutorial::Step(int index) const {
    return tutorialSo && index >= 0 && index < tutorialSo->tutorialSteps.count() ? tutorialSo->tutorialSteps[index] : nullptr;
}

bool Tutorial::Next() {
    // With three steps the last index is 2: from -1 the index becomes 0 and the result is true,
    // from 2 it stays 2 and the result is false. An empty list has -1 as its last, so the first
    // call already gives false and the tutorial ends.
    const int last = tutorialSteps().count() - 1;
    return std::exchange(currentStepIndex, std::min(currentStepIndex + 1, last)) < last;
}

bool Tutorial::Pre() { return std::exchange(currentStepIndex, std::max(currentStepIndex - 1, 0)) > 0; }

std::shared_ptr<PointerEvent> Tutorial::evt() const { return GetMgr<TutorialMgr>()->eventData; }

// ---- what is shown ---------------------------------------------------------------------------------------------------------------

void TutorialModule::PlaceAt(Transform& what, Vector2 uvPos) const {
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(As<RectTransform>(what.parent()), uvPos * ScreenSize(), hub()->mainCam(), local);
    what.localPosition({local.x, local.y, 0});
}

// Towards the middle of the screen; near the middle, away from the nearer upper corner.
Vector2 TutorialModule::PlaceBeside(Vector2 uvPos, float distance) {
    Vector2 way = Vector2(0.5f, 0.5f) - uvPos;
    // From (0.5, 0.2) the way to the middle is 0.3 long and is kept, which leads straight up. From
    // (0.4, 0.5) it is only 0.1 long, so the way from the corner (0, 1) is used: (0.4, -0.5),
    // right and down. That one cannot be zero, since y is below 0.75 here.
    if (way.length() < 0.25f) way = uvPos - Vector2(uvPos.x <= 0.5f ? 0 : 1, 1);
    way = way.normalized();
    PlaceAt(*transform, uvPos + way * distance);
    return way;
}

void TutorialModule_Arrow::SetTarget(Vector2 uvPos, float size) {
    const Vector2 way = PlaceBeside(uvPos, size + 0.05f);
    // The up axis is turned against the way, so it points from the arrow back at the target.
    transform->rotation(Quaternion::LookRotation(Vector3::forward, {-way.x, -way.y, 0}));
}

void TutorialModule_Popup::ShowText(Vector2 uvPos, float size, const std::string& text) {
    // Farther out than the arrow on the same line: for a size of 0.05 the popup stands at 0.2 and
    // the arrow at 0.1.
    PlaceBeside(uvPos, size + 0.15f);
    uguiText->text(text);
}

static constexpr const char* HighlightValues[] = {"_TargetPositionX", "_TargetPositionY", "_Size", "_Power", "_Power2"};

void TutorialModule_Highlighter::Awake() {
    img->material(mat = img->material()->Copy());
    // Both sets start from the material's own values, so nothing moves before SetTarget. A target
    // set before Awake would be overwritten here.
    for (size_t i = 0; i < current_.size(); ++i) current_[i] = target_[i] = mat->GetFloat(HighlightValues[i]);
}

void TutorialModule_Highlighter::LateUpdate() {
    // Each frame covers a part of what remains: at 60 frames a second and a smoother of 6 that is
    // a tenth, so a gap of 0.5 shrinks to 0.45.
    for (size_t i = 0; mat && i < current_.size(); ++i)
        mat->SetFloat(HighlightValues[i], current_[i] = Lerp(current_[i], target_[i], Time::frameTime() * smoother));
    if (!spot) return;
    PlaceAt(*spot, {current_[0], current_[1]});
    // The size is a radius in parts of the width, hence the doubling: 0.05 in a parent 1080 wide
    // gives a spot of 108.
    const float width = As<RectTransform>(transform->parent())->rect().width * current_[2] * 2;
    spot->sizeDelta({width, width});
}

// ---- the steps -------------------------------------------------------------------------------------------------------------------

void TutorialMgr::BeginTutorial() {
    if (!curTutorial) return;
    // Init puts the index at -1, so the Next below shows step 0. A Tutorial that overrides Init
    // must do the same.
    curTutorial->Init();
    clickCount = 0;
    if (fsm) fsm->TryFire("tClickUp");  // the sheet, switched off by the last press, never heard of its release
    LogInfo(Format("Tutorial inited: {} ", ShortName(curTutorial->type())));
    for (auto& step : curTutorial->tutorialSteps()) step->game = &copy();
    if (!mainCam) mainCam = hub()->mainCam();
    Next();
}

bool TutorialMgr::Next() {
    if (curTutorial->Next()) {
        Loaded();
        return true;
    }
    for (Ref<TutorialModule> module : std::initializer_list<Ref<TutorialModule>>{arrowModule, highlighterModule, popupModule})
        if (module) module->Hide();
    // The index stays on the last step after the end, so curStep still gives one. The sheet being
    // inactive is what tells CompareCore and OnTran that nothing is left to judge.
    object->SetActive(false);
    onTutorialFinished.Try();
    LogInfo("Tutorial is finished");
    return false;
}

bool TutorialMgr::Pre() {
    if (!curTutorial->Pre()) return false;
    Loaded();
    return true;
}

void TutorialMgr::Loaded() {
    const auto step = curStep();
    // The target is read only when the step is shown, so one that moves afterwards is not
    // followed. targetUvPos must be set before ShowModules, which places the modules by it.
    const Vector2 position = step->GetPosition();
    mainCam = hub()->mainCam();
    const Vector3 pixels = mainCam->WorldToScreenPoint({position.x, position.y, 0});
    targetUvPos = PartOfScreen({pixels.x, pixels.y});
    ShowModules(*this);
}

// Measured in parts of the screen, so the tolerance is no circle in pixels: 0.05 on 1080 by 1920
// allows 54 across and 96 up or down.
bool TutorialMgr::CampareWucha() const { return Vector2::Distance(PartOfScreen(eventData->position), targetUvPos) <= size(); }

void TutorialMgr::CompareCore(TutorialActonTpe gesture) {
    const auto step = curStep();
    // A gesture of another kind is ignored here; it neither completes nor fails the step.
    if (!step || !object->activeSelf() || !copy().Running() || gesture != step->actionType) return;
    gesture == TutorialActonTpe::Next || CampareWucha() ? step->Complete() : step->Fail();
}

// ---- the gestures ----------------------------------------------------------------------------------------------------------------

constexpr float HoldAfter = 0.3f, DoubleClickWithin = 0.35f, LongPressAfter = 1.1f;

void TutorialMgr::Start() {
    fsm = std::make_shared<TextFsm>("default");
    fsm->Configure("default").Permit("tClickDown", "down");
    fsm->Configure("down").Permit("tClickUp", "default").Permit("tHold1", "holding1").Permit("tClickDouble", "doubleDown");
    fsm->Configure("holding1").Permit("tClickUp", "dragEnd").Permit("tHold2", "move");
    fsm->Configure("move").Permit("tClickUp", "moveEnd");
    for (const char* end : {"doubleDown", "dragEnd", "moveEnd"}) fsm->Configure(end).Permit("tNext", "default");
    fsm->onTransitioned.Add([this](TextFsm::Transition t) { OnTran(t); });
    fsm->Activate();
}

void TutorialMgr::OnPointerDown(PointerEvent& event) {
    // Stored before the trigger, because OnTran reads the position at once. Every way out of
    // "default" begins with this press, so the log there finds an event.
    eventData = event.Shared();
    if (fsm) fsm->TryFire("tClickDown");
    totalTimer = 0;
}

void TutorialMgr::OnPointerUp(PointerEvent&) {
    if (fsm) fsm->TryFire("tClickUp");
    totalTimer = 0;
}

void TutorialMgr::Update() {
    const float dt = Time::frameTime();
    if (curState() == "down" && (timer += dt) > HoldAfter) {
        fsm->TryFire("tHold1");
        timer = 0;
        clickCount = 0;
    }
    if (clickCount == 1 && (clickTimer -= dt) <= 0) {
        clickCount = 0;
        clickTimer = 0;
    }
    // Only time with the finger on the point counts; off it the timer pauses. Together with the
    // 0.3 seconds in "down", a long press takes at least 1.4 seconds.
    if (curState() == "holding1" && CampareWucha() && (moveFromStartTimer += dt) > LongPressAfter) {
        moveFromStartTimer = 0;
        fsm->TryFire("tHold2");
    }
    if (curState() == "down" || curState() == "holding1" || curState() == "doubleDown") totalTimer += dt;
    if (auto step = curStep()) step->onActionIng.Try(totalTimer);
}

void TutorialMgr::OnTran(const TextFsm::Transition& t) {
    using Gesture = TutorialActonTpe;
    const std::string& to = t.destination;
    if (to == "down") {
        timer = 0;
        clickTimer = DoubleClickWithin;
        // Flips between 1 and 0: the first press gives 1, a second one within 0.35 seconds gives 0
        // and is a double click. Update clears it when that time or the hold limit has passed, so
        // the next press is a first one again.
        clickCount = 1 - clickCount;
        if (clickCount) {
            const auto step = curStep();
            CompareCore(Gesture::Click);
            if (curStep() == step) CompareCore(Gesture::Next);  // one press completes one step
        } else {
            CompareCore(Gesture::DoubleClick);
            fsm->TryFire("tClickDouble");
        }
    } else if (to == "holding1") {
        moveFromStartTimer = 0;
        CompareCore(Gesture::DragBegin);
    } else if (to == "move") CompareCore(Gesture::PressBegin);
    else if (to == "dragEnd") CompareCore(Gesture::DragEnd);
    else if (to == "moveEnd") CompareCore(Gesture::PressEnd);
    else if (to == "default") {
        timer = 0;
        // Catches a release of the wrong kind: if a step waits for DragEnd but the hold has grown
        // into "move", the release gives PressEnd, which CompareCore ignores, and this Fail goes
        // one step back.
        if (auto step = curStep(); step && object->activeSelf()) step->Fail();  // the release that ends the last step undoes nothing
    }
    fsm->TryFire("tNext");  // the three ends of a gesture lead straight back
    LogInfo(Format("{} -> {}  t:{} ({:.2f}, {:.2f})", t.source, to, t.trigger, eventData->position.x, eventData->position.y));
}

}
