/*
 * Leads the player through a tutorial step by step. Pointer events drive a small state machine,
 * and its transitions name a gesture that CompareCore holds against the current step, by kind and
 * by place on the screen. A match runs the step's callback and moves on; a failed end of a drag or
 * press goes back one step. Loaded and Place turn the step's target into a viewport position,
 * which both the shown modules and the comparison use. Init has to run first, and after a few
 * frames Begin opens the first step.
 */
#include "minigames/games/component_games/vosarnovel/lessons/Tutorial.h"
#include "engine/animation/animator.h"
#include "engine/draw/screen.h"
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"

DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::ETutorialModule) {
    VALUES(None, Highlight, Arrow, Popup, Finger, All)
    OTHER_NUMBERS
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::TutorialStep) {
    FIELDS(module, textInfo, textLangId, useCursorPoint, useGridPoint, actionType, target, worldPos, size, power1, power2)
    STATE(onActionDone, onActionFail, onActionPressing)
    VIEWS(hasHighlight, hasArrow, hasPopup)
    METHODS(GetPosition, Complete, Fail)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::TutorialSo, engine::DataAsset) { FIELDS(skipMapJson, total, tutorialSteps) }
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::Tutorial, trelm::TrelmMono) {
    FIELDS(tutorialSo, currentStepIndex)
    VIEWS(tutorialSteps, curStep, evt)
    METHODS(Init, OnBack, Next, Pre)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::TutorialModule_Arrow, trelm::TutorialModule_Arrow) { METHODS(SetTarget) }
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::TutorialModule_Finger, trelm::TutorialModule) {
    FIELDS(animation)
    METHODS(SetTarget, SetTargetTo, GetPos)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::TutorialMgr, trelm::TrelmMonoSingleton) {
    FIELDS(arrowModule, highlighterModule, popupModule, fingerModule, skipBtn, curTutorial)
    STATE(targetUvPos, targetUvPosZ, onTutorialFinished, onTutorialSkiped, isFinished, mainCam, eventData)
    VIEWS(curStep, size, power1, power2, curState)
    METHODS(Init, Next, Pre, Loaded, Finished, CompareCore, CampareWucha)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial::CameraTest, trelm::TrelmMono) {
    FIELDS(cam, tar, tar2)
    STATE(worldPos, targetScreenPos, uv, worldPos2)
}

namespace DezoroRevo::VoSarnovel::Tutorial {

// In seconds. The press timer starts at PressFrom, not at zero, so a long press takes 0.25 to
// count as held and another 1.1 - 0.35 = 0.75, about one second in all.
constexpr float HeldAfter = 0.25f, LongPress = 1.1f, PressFrom = 0.35f, DoubleWithin = 0.35f;

// ---- steps -----------------------------------------------------------------------------------------------------------------------

Vector3 TutorialStep::GetPosition() {
    // The position is stored, so a step whose target has gone keeps the last place it was seen at.
    if (target) worldPos = target->position();
    return worldPos;
}

void TutorialStep::Complete() {
    // The callback comes first, while this step is still the current one; Next then loads the
    // following step.
    onActionDone.Try();
    if (auto manager = TrelmGame::GetMgr<TutorialMgr>()) manager->Next();
}

void TutorialStep::Fail() {
    onActionFail.Try();
    // Only the end of a press or drag goes back, since the gesture has to be begun again: a failed
    // DragEnd at step 2 returns to step 1. Other steps stay and can be tried again.
    if (actionType != TutorialActonTpe::PressEnd && actionType != TutorialActonTpe::DragEnd) return;
    if (auto manager = TrelmGame::GetMgr<TutorialMgr>()) manager->Pre();
}

bool Tutorial::Next() {
    const int last = tutorialSteps().count() - 1;
    // Returns whether there was a step to go to. With five steps, from 3 it moves to 4 and returns
    // true; from 4 it stays and returns false, which finishes the tutorial. An index of -1 leads
    // to step 0, or to the finish at once if there are no steps.
    return std::exchange(currentStepIndex, std::min(currentStepIndex + 1, last)) < last;
}
bool Tutorial::Pre() { return std::exchange(currentStepIndex, std::max(currentStepIndex - 1, 0)) > 0; }

std::shared_ptr<PointerEvent> Tutorial::evt() const {
    const auto manager = GetMgr<TutorialMgr>();
    return manager ? manager->eventData : nullptr;
}

// ---- what is shown ---------------------------------------------------------------------------------------------------------------

// Its lower end is the tip. On a tall screen the way there is steeper than in parts of the screen.
void TutorialModule_Arrow::SetTarget(Vector2 uvPos, float size) {
    const Vector2 way = PlaceBeside(uvPos, size + 0.05f);
    // The way is measured in parts of the screen and must be scaled to pixels for the angle. On
    // 1080 by 1920 a way of (0.1, 0.1) is (108, 192), about 61 degrees instead of 45.
    transform->rotation(Quaternion::LookRotation(Vector3::forward, {way.x * float(Screen::width), way.y * float(Screen::height)}));
}

Vector3 TutorialModule_Finger::GetPos(Vector3 uvPos) const {
    // The finger stands a little to the right of its target and below it. Near the right edge it
    // goes to the left: 0.5 gives 0.55, but 0.9 gives 0.85. SetTarget mirrors the picture at the
    // same limit, so the two must change together.
    const Vector3 beside(uvPos.x + (uvPos.x > 0.85f ? -0.05f : 0.05f), uvPos.y - 0.05f, uvPos.z);
    return GetMgr<CameraMgr>()->camMain->ViewportToWorldPoint(beside);
}

void TutorialModule_Finger::SetTarget(Vector3 uvPos) {
    // The drag repeats without end, so it has to be stopped or it would pull the finger away from
    // its new place.
    moveTween.Kill();
    transform->position(GetPos(uvPos));
    const Vector3 scale = transform->localScale();
    transform->localScale({uvPos.x > 0.85f ? -1.f : 1.f, scale.y, scale.z});
    if (animation) animation->Play("normal");
}

Tween TutorialModule_Finger::SetTargetTo(Vector3 uvPos1, Vector3 uvPos2, float duration) {
    moveTween.Kill();
    transform->position(GetPos(uvPos1));
    // Loops until killed by the next target. The mirroring is not touched here and stays as
    // SetTarget last left it.
    moveTween = Tweens::MoveTo(transform, GetPos(uvPos2), duration).SetLoops(-1);
    if (animation) animation->Play("drag");
    return moveTween;
}

void TutorialMgr::Tell(const std::string& text) const {
    LogInfo(Format("{}/{} : {}", curTutorial->currentStepIndex + 1, curTutorial->tutorialSteps().count(), text));
}

void TutorialMgr::Loaded() {
    const auto step = curStep();
    if (!step) return;
    Tell(step->textInfo);
    mainCam = GetMgr<CameraMgr>()->camMain;
    // The depth is that of the manager's own object, not the target's, so what is shown lies in
    // one plane. It must be known before Place uses it.
    targetUvPosZ = mainCam->WorldToViewportPoint(transform->position()).z;
    Place();
    if (!fingerModule) return;
    if (!step->Has(ETutorialModule::Finger)) return fingerModule->Hide();
    fingerModule->Show();
    const auto next = curTutorial->At(curTutorial->currentStepIndex + 1);
    // Only the start of a drag with a step after it shows the way, from this target to the next;
    // otherwise the finger stays in one place.
    if (step->actionType != TutorialActonTpe::DragBegin || !next) return fingerModule->SetTarget(targetUvPos);
    const Vector3 to = mainCam->WorldToViewportPoint(next->GetPosition());
    fingerModule->SetTargetTo(targetUvPos, {to.x, to.y, targetUvPosZ}, 1);
}

// Needs a current step and a camera; both callers see to that.
void TutorialMgr::Place() {
    const auto step = curStep();
    const Vector3 seen = mainCam->WorldToViewportPoint(step->GetPosition());
    targetUvPos = {seen.x, seen.y, targetUvPosZ};
    ShowModules(*this);
}

// The camera moves meanwhile, and so may the target.
void TutorialMgr::LateUpdate() {
    // Between two refreshes, gestures are compared with a position up to a quarter of a second
    // old.
    if (Time::gameTime() - lastUpdateTime < 0.25f) return;
    lastUpdateTime = Time::gameTime();
    if (!mainCam) mainCam = GetMgr<CameraMgr>()->camMain;
    if (curStep()) Place();
}

// ---- from step to step -------------------------------------------------------------------------------------------------------------

void TutorialMgr::Init() {
    if (!curTutorial) return;
    // Comes before the lesson's Init, which may start a camera move of its own.
    GetMgr<CameraMgr>()->ToFirstPlace();
    curTutorial->Init();
    LogInfo(Format("Tutorial inited: {} ", ShortName(curTutorial->type())));
    if (skipBtn) {
        skipBtn->onClick().Add([this] { Finished(true); });
        skipBtn->object->SetActive(false);
    }
    StartRoutine(Begin());
}

Routine TutorialMgr::Begin() {
    for (int i = 0; i < 4; ++i) co_await NextFrame();
    Next();
    // A finger that went down during the wait had its Click compared before the first step was
    // loaded, so it is compared once more.
    if (curState() != "default") CompareCore(TutorialActonTpe::Click);  // the finger was quicker
}

bool TutorialMgr::Next() {
    const bool goesOn = curTutorial && curTutorial->Next();
    // A missing tutorial also ends here, in Finished.
    goesOn ? Loaded() : Finished(false);
    return goesOn;
}

bool TutorialMgr::Pre() {
    if (!curTutorial || !curTutorial->Pre()) return false;
    Loaded();
    return true;
}

// Skipping raises both events, onTutorialSkiped before onTutorialFinished; a normal end raises
// only the second.
void TutorialMgr::Finished(bool skip) {
    for (Ref<TutorialModule> module : std::initializer_list<Ref<TutorialModule>>{arrowModule, highlighterModule, popupModule, fingerModule})
        if (module) module->Hide();
    if (skipBtn) skipBtn->object->SetActive(false);
    object->SetActive(false);
    if (skip) onTutorialSkiped.Try();
    onTutorialFinished.Try();
    LogInfo("Tutorial is finished");
    isFinished = true;
}

bool TutorialMgr::CampareWucha(Vector2 screenPos, Vector2 targetUvPos, float wucha) {
    // The distance is taken in parts of the screen, so the allowed area is wider in pixels along
    // the longer side: on 1080 by 1920 a value of 0.1 allows 108 pixels across and 192 upwards.
    const Vector2 place(screenPos.x / float(Screen::width), screenPos.y / float(Screen::height));
    return Vector2::Distance(place, targetUvPos) <= wucha;
}

// The end of the piece being laid goes before the cursor, and the cursor before the finger. For
// the finger it is the place where it went down, not where it is now. Needs a current step.
Vector2 TutorialMgr::JudgedPoint() const {
    const auto step = curStep();
    const auto creator = GetMgr<BarCreatorUIMgr>();
    if (step->useGridPoint && creator->curEndPoint) return mainCam->WorldToScreenPoint(creator->curEndPoint->shownAt()->position());
    return step->useCursorPoint ? creator->cursorPos : eventData ? eventData->pressPosition : Vector2();
}

void TutorialMgr::CompareCore(TutorialActonTpe gesture) {
    const auto step = curStep();
    // A gesture of another kind is ignored and does not count as a failure. Next is accepted at
    // any place.
    if (!step || isFinished || gesture != step->actionType) return;
    const bool matched = gesture == TutorialActonTpe::Next || CampareWucha(JudgedPoint(), targetUvPos, step->size);
    Tell(matched ? "True" : "False");
    matched ? step->Complete() : step->Fail();
}

// ---- gestures --------------------------------------------------------------------------------------------------------------------

void TutorialMgr::Awake() {
    fsm = std::make_shared<TextFsm>("default");
    fsm->Configure("default").Permit("tClickDown", "down");
    fsm->Configure("down").Permit("tPress", "pressing").Permit("tDragBegin", "dragging");
    fsm->Configure("down").Permit("tClickUp", "default").Permit("tClickDouble", "doubleDown");
    fsm->Configure("pressing").Permit("tHoldLong", "move").Permit("tClickUp", "default").Permit("tDragBegin", "dragging");
    fsm->Configure("dragging").Permit("tHoldLong", "move").Permit("tClickUp", "dragEnd");
    fsm->Configure("move").Permit("tClickUp", "moveEnd");
    // The three end states are only passed through: OnTran compares the gesture and fires tNext at
    // once, which brings the machine back to default.
    for (const char* end : {"doubleDown", "dragEnd", "moveEnd"}) fsm->Configure(end).Permit("tNext", "default");
    fsm->onTransitioned.Add([this](TextFsm::Transition t) { OnTran(t); });
    fsm->Activate();
}

void TutorialMgr::Start() { WhenGameInited({this, &TutorialMgr::Init}); }

// Then it counts until it is lifted. Any other finger, as a thumb that holds the phone, gives way to the next one.
bool TutorialMgr::Obeys() const {
    const auto step = curStep();
    if (!step) return false;
    // These steps end a gesture already under way, so the finger holds its right wherever it is;
    // in other steps it must have met the target.
    const bool carries = step->actionType == TutorialActonTpe::DragEnd || step->actionType == TutorialActonTpe::PressEnd;
    return carries || CampareWucha(JudgedPoint(), targetUvPos, step->size);
}

void TutorialMgr::OnPointerDown(PointerEvent& event) {
    if (eventData && eventData->down && !Follows(event)) {
        if (Obeys()) return;
        // Closes the old finger's gesture, so that the machine can accept the new finger's
        // tClickDown.
        Fire("tClickUp");
    }
    // Has to be set before the trigger, because the comparison it causes reads the press position
    // from here.
    eventData = event.Shared();
    Fire("tClickDown");
}

void TutorialMgr::Update() {
    const float dt = Time::frameTime();
    // A second touch counts as a double click only within 0.35 seconds of the first; after that
    // the count starts over.
    if (clickCount == 1 && (clickTimer -= dt) <= 0) {
        clickCount = 0;
        clickTimer = 0;
    }
    if (curState() == "down" && (timer += dt) > HeldAfter) {
        Fire("tPress");
        timer = 0;
        // A held touch is no longer the first half of a double click.
        clickCount = 0;
    }
    // Off the target the press timer stands still but keeps its value, and goes on when the judged
    // point is back.
    if (curState() != "pressing" || !curStep() || !CampareWucha(JudgedPoint(), targetUvPos, size())) return;
    if ((pressingTimer += dt) > LongPress) {
        Fire("tHoldLong");
        pressingTimer = 0;
    }
    // The step is fetched again, because tHoldLong may just have completed the old one and loaded
    // the next.
    if (auto step = curStep()) step->onActionPressing.Try(pressingTimer);
}

void TutorialMgr::OnTran(const TextFsm::Transition& t) {
    using Gesture = TutorialActonTpe;
    const std::string& to = t.destination;
    const Vector2 at = eventData ? eventData->position : Vector2();
    LogInfo(Format("{} -> {}  t:{} ({:.2f}, {:.2f})", t.source, to, t.trigger, at.x, at.y));
    if (to == "down") {
        timer = pressingTimer = 0;
        clickTimer = DoubleWithin;
        // Switches between 0 and 1: the first touch makes it 1 and is a click, a second one in
        // time makes it 0 and is a double click.
        clickCount = 1 - clickCount;
        if (clickCount) {
            CompareCore(Gesture::Click);
            CompareCore(Gesture::Next);
        } else {
            CompareCore(Gesture::DoubleClick);
            Fire("tClickDouble");
        }
    } else if (to == "pressing") pressingTimer = PressFrom;
    else if (to == "dragging") CompareCore(Gesture::DragBegin);
    else if (to == "move") CompareCore(Gesture::PressBegin);
    else if (to == "dragEnd") {
        CompareCore(Gesture::DragEnd);
        Fire("tNext");
    } else if (to == "moveEnd") {
        CompareCore(Gesture::PressEnd);
        Fire("tNext");
    } else if (to == "doubleDown") {
        pressingTimer = 0;
        Fire("tNext");
    } else if (to == "default") {
        timer = pressingTimer = 0;
        // A press let go before the long hold is compared nowhere else, so this is where its
        // onActionFail runs. It goes to the step that is current by now, which after a match is
        // already the following one.
        if (auto step = curStep(); step && t.trigger != "tClickDouble" && !isFinished) step->Fail();
    }
}

// Keeps tar2 a tenth of the screen's width to the right of tar, at the same height and depth as
// the camera sees them, by going to viewport coordinates and back.
void CameraTest::LateUpdate() {
    worldPos = tar->position();
    targetScreenPos = cam->WorldToScreenPoint(worldPos);
    uv = cam->WorldToViewportPoint(worldPos);
    worldPos2 = cam->ViewportToWorldPoint({uv.x + 0.1f, uv.y, uv.z});
    tar2->position(worldPos2);
}

}
