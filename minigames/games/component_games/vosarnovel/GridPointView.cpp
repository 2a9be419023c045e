#include "minigames/games/component_games/vosarnovel/GridPointView.h"
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/SarnUIMgr.h"

DESCRIBE(DezoroRevo::VoSarnovel::UI::GridPointView, trelm::TrelmMono) {
    FIELDS(pointImg, rotateImg)
    STATE(gridPoint, timer, pressingTimer, eventData)
    VIEWS(curState)
    METHODS(Bind, SetRoate)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::SupportPreviewView, trelm::TrelmMono) {
    FIELDS(img, img2)
    STATE(fromPoint, toPoint, curImg, canvasScaler)
    METHODS(Bind)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::CanMovePreviewView, trelm::TrelmMono) {
    FIELDS(img)
    METHODS(SetColor)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::PressProgressView, trelm::TrelmMono) {
    FIELDS(ProgressImage)
    METHODS(SetProgress)
}

namespace DezoroRevo::VoSarnovel {

static void LieAt(Transform& view, Vector2 place) {
    view.position({place, view.position().z});
    const Vector3 local = view.localPosition();
    view.localPosition({local.x, local.y, 0});
}

// ---- a point's mark --------------------------------------------------------------------------------------------------------------

void GridPointView::Awake() {
    fsm = std::make_shared<TextFsm>("default");
    fsm->Configure("default").Permit("tClickDown", "down");
    fsm->Configure("down").Permit("tPress", "pressing").Permit("tDragBegin", "dragging").Permit("tClickUp", "default");
    fsm->Configure("pressing").Permit("tHoldLong", "move").Permit("tClickUp", "default").Permit("tDragBegin", "dragging");
    fsm->Configure("dragging").Permit("tHoldLong", "move").Permit("tClickUp", "dragEnd");
    fsm->Configure("move").Permit("tClickUp", "moveEnd");
    for (const char* end : {"dragEnd", "moveEnd"}) fsm->Configure(end).Permit("tNext", "default");
    fsm->onTransitioned.Add([this](TextFsm::Transition t) { OnTran(t); });
    fsm->Activate();
}

void GridPointView::Fire(const std::string& trigger) {
    if (fsm) fsm->TryFire(trigger);
}

void GridPointView::SetRoate(bool isRotate) { rotateImg->alpha(isRotate); }

void GridPointView::Bind(Ref<GridPoint> point) {
    gridPoint = point;
    LieAt(*transform, gridPoint->transform->position());
    pointImg->color(gridPoint->notStatic ? Color(1, 0.92156863f, 0.015686275f) : Color(1, 0, 0));
    SetRoate(!gridPoint->notStatic && std::ranges::none_of(gridPoint->connectedSupports(), [](auto& s) { return bool(s); }));
}

void GridPointView::ShowPress(float time) const {
    if (auto creator = GetMgr<BarCreatorUIMgr>(); creator && gridPoint) creator->UpdatePv(time, gridPoint->posInGrid());
}

void GridPointView::Update() {
    if (curState() == "down" && (timer += Time::frameTime()) > 0.25f) {
        Fire("tPress");
        timer = 0;
    }
    if (curState() != "pressing" || !gridPoint || !gridPoint->notStatic || !GetMgr<GridMgr>()->PointAt(gridPoint->posInGrid())) return;
    pressingTimer += Time::frameTime();
    ShowPress(pressingTimer);
    if (pressingTimer <= 1.1f) return;
    Fire("tHoldLong");
    pressingTimer = 0;
}

void GridPointView::LateUpdate() {
    if (!gridPoint) return;
    LieAt(*transform, gridPoint->transform->position());
    object->SetActive(gridPoint->object->active());
}

void GridPointView::OnPointerDown(PointerEvent& event) {
    if (eventData || GetMgr<BarCreatorUIMgr>()->PinchesWith(event)) return;  // another finger has it, or this is the second of two
    eventData = event.Shared();
    GetMgr<BarCreatorUIMgr>()->OnPointerDownGridPointView(this, eventData);
}
void GridPointView::OnPointerUp(PointerEvent& event) {
    if (eventData && eventData->pointerId == event.pointerId) GetMgr<BarCreatorUIMgr>()->OnPointerUpGridPointView(this, eventData);
}
void GridPointView::OnPointerClick(PointerEvent& event) { GetMgr<BarCreatorUIMgr>()->OnPointerClick(event); }

void GridPointView::OnTran(const TextFsm::Transition& t) {
    constexpr float Closed = 3;
    const std::string& to = t.destination;
    const auto creator = GetMgr<BarCreatorUIMgr>();
    LogInfo(t.source + " -> " + to + "   |      t:" + t.trigger);
    if (to == "down") timer = pressingTimer = 0;
    else if (to == "pressing") pressingTimer = 0.35f;
    else if (to == "move") {
        ShowPress(Closed);
        creator->StartMove(this, eventData, 0.04f);
    } else if (to == "dragging") {
        ShowPress(Closed);
        creator->StartCreate(this, eventData, 0.01f);
    } else if (to == "moveEnd") {
        creator->EndMove(this, eventData, false);
        Fire("tNext");
    } else if (to == "dragEnd") {
        creator->EndCreate(this, eventData, false, true);
        Fire("tNext");
    } else if (to == "default") {
        timer = pressingTimer = 0;
        eventData = nullptr;
        ShowPress(Closed);
    }
}

// ---- previews --------------------------------------------------------------------------------------------------------------------

void SupportPreviewView::Bind(Ref<GridPoint> from, Ref<GridPoint> to, bool canAdd, bool isAutoOn, Color c) {
    canvasScaler = GetMgr<SarnUIMgr>()->worldCanvasOverlay->transform->localScale().x;
    fromPoint = from;
    toPoint = to;
    const bool ties = canAdd && isAutoOn;
    curImg = ties ? img2 : img;
    img->object->SetActive(!ties);
    img2->object->SetActive(ties);
    curImg->color(ties ? c : canAdd ? Color(1, 1, 1, 0.3f) : Color(1, 0, 0, 0.52f));
}

void SupportPreviewView::LateUpdate() {
    if (!fromPoint || !toPoint || !curImg || canvasScaler == 0) return;
    const Vector2 from = fromPoint->transform->position(), way = Vector2(toPoint->transform->position()) - from;
    LieAt(*transform, from + way / 2);
    transform->rotation(Quaternion::Euler({0, 0, std::atan2(way.y, way.x) * RadToDeg}));
    const auto rect = curImg->rectTransform();
    rect->sizeDelta({way.length() / canvasScaler, rect->sizeDelta().y});
}

}
