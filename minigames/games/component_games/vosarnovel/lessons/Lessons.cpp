/*
 * Prepares the lessons that a tutorial walks through. A lesson's Init sets the switches and
 * buttons, finds the grid points it needs by their positions, and writes targets and callbacks
 * into its numbered steps; nothing is built at that time. The callbacks run later, when a step's
 * gesture has matched or failed, and carry the gesture out on the buttons, the bar creator or the
 * grid. Step numbers in the code must therefore agree with the order of the steps in the lesson's
 * data.
 */
#include "minigames/games/component_games/vosarnovel/lessons/Lessons.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"

DESCRIBE(DezoroRevo::VoSarnovel::Lesson, DezoroRevo::VoSarnovel::Tutorial::Tutorial) {}
// The positions are given from outside; the points are looked up from them by FindPoints and stay
// empty where nothing stands.
DESCRIBE(DezoroRevo::VoSarnovel::PieceLesson, DezoroRevo::VoSarnovel::Lesson) {
    FIELDS(point1Pos, point2Pos, point3Pos)
    STATE(point1, point2, point3)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial_level1, DezoroRevo::VoSarnovel::PieceLesson) {}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial_level3, DezoroRevo::VoSarnovel::PieceLesson) {}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial_level4, DezoroRevo::VoSarnovel::PieceLesson) {}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial_level5, DezoroRevo::VoSarnovel::PieceLesson) {}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial2_level2, DezoroRevo::VoSarnovel::PieceLesson) {}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial_Level2, DezoroRevo::VoSarnovel::Lesson) {
    FIELDS(barToDestroyedPoint1Pos, barToDestroyedPoint2Pos, pointToMovePos, pointToMovePosEnd)
    STATE(pointToMove, barToDestroyedPoint1, barToDestroyedPoint2)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial2_Level3, DezoroRevo::VoSarnovel::Lesson) {
    FIELDS(barToDestroyedPoint1Pos, barToDestroyedPoint2Pos)
    STATE(barToDestroyedPoint1, barToDestroyedPoint2)
}
DESCRIBE(DezoroRevo::VoSarnovel::Tutorial2_Level4, DezoroRevo::VoSarnovel::Lesson) {}

namespace DezoroRevo::VoSarnovel {

// ---- what they have in common ------------------------------------------------------------------------------------------------------

void Lesson::Hide(Controls buttons) const {
    // The list holds pointers to members, so callers name buttons without having the screen at
    // hand; it is fetched here.
    for (auto button : buttons) (ui().get()->*button)->object->SetActive(false);
}
void Lesson::ShowSwitches(bool automatic, bool grid) const {
    ui()->autoConnectToggle->object->SetActive(automatic);
    ui()->gridToggle->object->SetActive(grid);
}

void Lesson::Begin(bool setsAuto, bool automatic) {
    Tutorial::Init();
    // Without setsAuto the switch keeps the state it had, and the second argument has no effect.
    if (setsAuto) ui()->autoConnectToggle->isOn(automatic);
    ui()->SetBtnStyle(nullptr);
}

Ref<GridPoint> Lesson::FindPoint(Vector2 pos) const {
    // Compares the point's own position, not its key in the map, and passes over empty entries.
    for (auto& [key, point] : GetMgr<GridMgr>()->allPoints)
        if (point && point->posInGrid() == pos) return point;
    return {};
}

void Lesson::Target(int step, Ref<Component> at) const {
    const auto point = As<GridPoint>(at);
    // A grid point is aimed at through shownAt, its place in space, because the bridge itself is
    // simulated flat. Other components are aimed at directly.
    if (at) At(step)->target = point ? point->shownAt() : at->transform;
}

void Lesson::TeachKind(int step, Ref<SarnUIBtn> button) const {
    Target(step, button);
    // The step's gesture does not press the button by itself: the callback invokes the click and
    // then marks the button as chosen.
    At(step)->onActionDone = [button, screen = ui()] {
        button->onClick().Invoke();
        screen->SetBtnStyle(button);
    };
}

// Fills two steps, the given one for starting the piece and the one after it for ending it:
// TeachPiece(1, ...) writes steps 1 and 2. The pointer event and curEndPoint are read when the
// callbacks run, since at Init there is no drag yet.
void Lesson::TeachPiece(int step, Ref<GridPoint> from, Ref<GridPoint> to) {
    const Ref<Lesson> self = this;
    const auto bars = creator();
    Target(step, from);
    At(step)->onActionDone = [=] { bars->StartCreate(bars->GetView(from), self->evt(), 0); };
    // Ends the piece with both flags set, unlike the successful end below. If the step is a
    // DragEnd, the tutorial then goes back to the step that starts the piece.
    At(step + 1)->onActionFail = [=] { bars->EndCreate(bars->GetView(from), self->evt(), true, true); };
    At(step + 1)->onActionDone = [=] {
        // A match allows some distance from the target, so the loose end is first put exactly on
        // the taught point.
        if (to && bars->curEndPoint) bars->curEndPoint->transform->position(to->transform->position());
        bars->EndCreate(bars->GetView(to ? to : bars->curEndPoint), self->evt(), false, false);
        self->GetMgr<CameraMgr>()->BackFov(1);
    };
    Target(step + 1, to);
}

void Lesson::TeachRemoval(int step, Ref<GridPoint> from, Ref<GridPoint> to) const {
    Ref<Supports> piece;
    // Without both points and a piece between them the step stays as its data has it, with no
    // target or callback from here.
    if (!from || !to || !GetMgr<SupportsMgr>()->TryGetConnection(from, to, piece)) return;
    Target(step, piece);
    At(step)->onActionDone = [piece, bars = creator()] { bars->OnDoubleClickDestroySupport(piece); };
}

void PieceLesson::FindPoints() {
    point1 = FindPoint(point1Pos);
    point2 = FindPoint(point2Pos);
    point3 = FindPoint(point3Pos);
}

// Step 2 is the end of a piece taught with TeachPiece(1, ...). The depth comes from the first
// point: with point2Pos (4, 3) and that point shown at depth 1.5 the aim is (4, 3, 1.5). It holds
// only while the step has no target, because a target overwrites worldPos.
void PieceLesson::AimAtFreeNode() { At(2)->worldPos = {point2Pos, point1 ? point1->shownAt()->position().z : 0}; }

// ---- laying a piece ----------------------------------------------------------------------------------------------------------------

void Tutorial_level1::Init() {
    Begin(true, true);
    OnBack();
    FindPoints();
    TeachKind(0, ui()->roadBtn);
    TeachPiece(1, point1, point2);
    Target(4, ui()->StartBtn);
    At(4)->onActionDone = [start = ui()->StartBtn] { start->onClick().Invoke(); };
    GetMgr<CameraMgr>()->DoFov(30, 0.5f);
}
void Tutorial_level1::OnBack() {
    Hide({&SarnUIMgr::ropeBtn, &SarnUIMgr::woodBtn, &SarnUIMgr::steelBtn, &SarnUIMgr::prestepBtn, &SarnUIMgr::clearAllBtn,
          &SarnUIMgr::descriptionBtn});
    ShowSwitches(false, false);
}

void Tutorial_level3::Init() {
    Begin(false, false);
    OnBack();
    FindPoints();
    TeachKind(0, ui()->ropeBtn);
    TeachPiece(1, point1, point2);
    GetMgr<CameraMgr>()->DoFov(35, 0.5f);
}
void Tutorial_level3::OnBack() { Hide({&SarnUIMgr::steelBtn}); }

void Tutorial_level4::Init() {
    Begin(true, true);
    // Invoked by hand, so that the listeners run even if the switch was already on and Begin
    // changed nothing.
    ui()->autoConnectToggle->onValueChanged().Invoke(true);
    FindPoints();
    TeachKind(0, ui()->steelBtn);
    TeachPiece(1, point1, nullptr);
    AimAtFreeNode();
    GetMgr<CameraMgr>()->DoFov(45, 0.5f);
}

// Sets aims only; no callbacks are attached to the steps here.
void Tutorial_level5::Init() {
    Begin(true, true);
    FindPoints();
    Target(0, ui()->steelBtn);
    Target(1, point1);
    AimAtFreeNode();
    GetMgr<CameraMgr>()->DoFov(45, 0.5f);
}

void Tutorial2_level2::Init() {
    Begin(true, true);
    OnBack();
    ui()->autoConnectToggle->onValueChanged().Invoke(true);
    FindPoints();
    TeachKind(0, ui()->woodBtn);
    TeachPiece(1, point1, nullptr);
    AimAtFreeNode();
    GetMgr<CameraMgr>()->DoFov(35, 0.5f);
}
void Tutorial2_level2::OnBack() {
    Hide({&SarnUIMgr::ropeBtn, &SarnUIMgr::steelBtn, &SarnUIMgr::prestepBtn, &SarnUIMgr::clearAllBtn, &SarnUIMgr::descriptionBtn});
    ShowSwitches(true, true);
}

// ---- the budget --------------------------------------------------------------------------------------------------------------------

void Tutorial_Level2::Init() {
    Begin(true, false);
    pointToMove = FindPoint(pointToMovePos);
    barToDestroyedPoint1 = FindPoint(barToDestroyedPoint1Pos);
    barToDestroyedPoint2 = FindPoint(barToDestroyedPoint2Pos);
    Target(0, ui()->budgetText);
    TeachRemoval(1, barToDestroyedPoint1, barToDestroyedPoint2);
    const float depth = pointToMove ? pointToMove->shownAt()->position().z : 0;
    At(2)->worldPos = {pointToMovePos, depth};
    // The target has to be empty, or GetPosition would replace the place set on the next line with
    // the target's own.
    At(3)->target = nullptr;
    At(3)->worldPos = {pointToMovePosEnd, depth};
    Target(4, ui()->autoConnectToggle);

    // While the finger holds, this gets the running press time, which ends near 1.1 seconds. A
    // failed press and PickUp both pass 3, which lies beyond that range.
    auto showPress = [bars = creator(), at = pointToMovePos](float time) { bars->UpdatePv(time, at); };
    At(2)->onActionPressing = showPress;
    At(2)->onActionFail = [showPress] { showPress(3); };
    At(2)->onActionDone = {this, &Tutorial_Level2::PickUp};
    At(3)->onActionDone = {this, &Tutorial_Level2::PutDown};
    At(3)->onActionFail = {this, &Tutorial_Level2::DropWrong};
    At(4)->onActionDone = [toggle = ui()->autoConnectToggle] { toggle->isOn(!toggle->isOn()); };
}

void Tutorial_Level2::PickUp() {
    creator()->StartMove(creator()->GetView(pointToMove), evt(), 0);
    GetMgr<SnapshotMgr>()->Snapshot();
    creator()->UpdatePv(3, pointToMovePos);
}

// The point is put exactly on its goal before its pieces are laid anew, so that they follow the
// final position. The loop walks over a copy of the list, which stays valid should Relay change
// the original.
void Tutorial_Level2::PutDown() {
    GetMgr<GridMgr>()->TryChangePointPosition(creator()->curEndPoint, pointToMovePosEnd);
    for (auto& piece : List<Ref<Supports>>(pointToMove->connectedSupports())) piece->Relay();
    creator()->EndMove(creator()->GetView(pointToMove), evt(), false);
}

void Tutorial_Level2::DropWrong() {
    creator()->EndMove(creator()->GetView(pointToMove), evt(), true);
    GetMgr<SnapshotMgr>()->PreStop();
    // The point is looked up again at its starting place after PreStop, so that the next try picks
    // up the one that stands there now.
    pointToMove = FindPoint(pointToMovePos);
}

void Tutorial2_Level3::Init() {
    Begin(true, false);
    OnBack();
    barToDestroyedPoint1 = FindPoint(barToDestroyedPoint1Pos);
    barToDestroyedPoint2 = FindPoint(barToDestroyedPoint2Pos);
    TeachRemoval(1, barToDestroyedPoint1, barToDestroyedPoint2);
    Target(0, ui()->budgetText);
}
void Tutorial2_Level3::OnBack() {
    Hide({&SarnUIMgr::ropeBtn, &SarnUIMgr::steelBtn, &SarnUIMgr::prestepBtn, &SarnUIMgr::clearAllBtn, &SarnUIMgr::descriptionBtn});
    ui()->autoConnectToggle->object->SetActive(false);
}

// ---- the other controls --------------------------------------------------------------------------------------------------------------

void Tutorial2_Level4::Init() {
    Tutorial::Init();
    ui()->autoConnectToggle->isOn(false);
    ui()->woodBtn->onClick().Invoke();
    ui()->SetBtnStyle(ui()->woodBtn);
    Hide({&SarnUIMgr::ropeBtn, &SarnUIMgr::steelBtn, &SarnUIMgr::clearAllBtn, &SarnUIMgr::descriptionBtn});
    ui()->autoConnectToggle->object->SetActive(false);
    const List<Ref<Component>> controls = {ui()->prestepBtn, ui()->clearAllBtn, ui()->descriptionBtn, ui()->autoConnectToggle};
    for (int i = 0; i < 4; ++i) {
        Target(i, controls[i]);
        // Each finished step uncovers the control that the next step aims at: the first shows
        // clearAllBtn, the second descriptionBtn, the third the switch. The last step has nothing
        // to uncover and turns connecting on.
        if (i < 3) At(i)->onActionDone = [next = controls[i + 1]] { next->object->SetActive(true); };
    }
    At(3)->onActionDone = [toggle = ui()->autoConnectToggle] { toggle->isOn(true); };
}
// Hides less than Init does: clearAllBtn and descriptionBtn stay as the steps have left them.
void Tutorial2_Level4::OnBack() {
    ui()->autoConnectToggle->isOn(false);
    Hide({&SarnUIMgr::ropeBtn, &SarnUIMgr::steelBtn});
}

}
