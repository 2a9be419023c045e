#include "minigames/games/block_and_path/wisperlo/Grid.h"
#include "engine/ui/input.h"
#include "minigames/games/block_and_path/wisperlo/LevelView.h"
#include "minigames/games/block_and_path/wisperlo/SawCtrl.h"

using namespace engine;

DESCRIBE(Wisperlo::LineCtrl, Component) {
    FIELDS(rect)
    METHODS(SetBothPoint, UpdateLengthAndRot)
}
DESCRIBE(Wisperlo::CellButton, Button) {}
DESCRIBE(Wisperlo::CellCtrl, Component) {
    FIELDS(cellImg, alpha, bigVal)
    STATE(lineCtrlList, posIndex)
    METHODS(SetSelectStatus, SetCommonStatus, AddLineCtrl, OnMoveCallback, ResetPos, RecordPos, SetCellButtonStatus, DoFinishShow,
            SetSceneCell)
}
DESCRIBE(Wisperlo::GridCtrl, Component) {
    FIELDS(pointNode, pointParent, lineParent, tipLine, tipRenderTexture)
    STATE(pointList)
    METHODS(InitControllerPoint, InitTargetPoint, SelectCellCallback, EnableAllCell, FinishShow, ResetInfo, ResetGame)
}

namespace Wisperlo {

constexpr float Pulse = 0.2f;  // seconds from one corner's to the next, and of half a pulse

static Vector3 AmongSaws(Vector3 onSheet) { return onSheet / (GameMgr::Instance()->ratio / 2); }

// ---- edges ---------------------------------------------------------------------------------------------------------------------

void LineCtrl::SetBothPoint(Ref<CellCtrl> cell1, Ref<CellCtrl> cell2) {
    height_ = rect->sizeDelta().y;
    m_cellCtrl1 = cell1;
    m_cellCtrl2 = cell2;
    m_sceneLine = Instantiate(GameMgr::Instance()->sceneLinePrefab, SawCtrl::Instance()->lineParent);
    UpdateLengthAndRot();
}

void LineCtrl::UpdateLengthAndRot() {
    const Vector3 a = m_cellCtrl1->transform->localPosition(), b = m_cellCtrl2->transform->localPosition();
    const float length = Vector3::Distance(a, b);
    const Vector3 angles(0, 0, a.x == b.x ? 90 : std::atan((b.y - a.y) / (b.x - a.x)) * RadToDeg);
    transform->localPosition((a + b) / 2);
    transform->localEulerAngles(angles);
    rect->sizeDelta({length, height_});
    if (!m_sceneLine) return;
    m_sceneLine->transform->localPosition(AmongSaws((a + b) / 2));
    m_sceneLine->transform->localEulerAngles(angles);
    m_sceneLine->transform->localScale({length / GameMgr::Instance()->ratio, 1, 1});
}

// ---- corners -------------------------------------------------------------------------------------------------------------------

void CellButton::OnPointerDown(PointerEvent& event) {
    Button::OnPointerDown(event);
    if (!IsInteractable()) return;
    MainCtxEvtManager::PubEvt(MainEventDefine::SELECT_CELL_EVENT, GetComponent<CellCtrl>());
    SoundMgr::Instance()->PlayAudio(PressSound);
}

void CellCtrl::Start() {
    m_initColor = cellImg->color();
    m_recordScale = transform->localScale();
    m_cellButton = GetComponent<CellButton>();
    RecordPos();
}

void CellCtrl::SetSelectStatus() {
    cellImg->color({m_initColor.r, m_initColor.b, m_initColor.g, alpha});
    transform->localScale(m_recordScale * bigVal);
}

void CellCtrl::SetCommonStatus() {
    cellImg->color(m_initColor);
    transform->localScale(m_recordScale);
}

void CellCtrl::AddLineCtrl(Ref<LineCtrl> edge) {
    if (!lineCtrlList.Contains(edge)) lineCtrlList.Add(edge);
}

void CellCtrl::OnMoveCallback() {
    if (m_scenePointTran) m_scenePointTran->localPosition(AmongSaws(transform->localPosition()));
    for (auto& edge : lineCtrlList) edge->UpdateLengthAndRot();
}

void CellCtrl::ResetPos() {
    transform->localPosition(m_recordPos);
    OnMoveCallback();
}

void CellCtrl::SetCellButtonStatus(bool enabled) {
    if (m_cellButton) m_cellButton->interactable(enabled);
}

void CellCtrl::DoFinishShow() {
    auto shrink = [self = Ref(this)] {
        self->m_twList.Add(Tweens::ScaleTo(self->transform, self->m_recordScale, Pulse).SetEase(Ease::Linear));
    };
    m_twList.Add(Tweens::ScaleTo(transform, m_recordScale * bigVal, Pulse).SetEase(Ease::Linear).OnComplete(shrink));
}

// ---- the ring ------------------------------------------------------------------------------------------------------------------

void GridCtrl::Listen(auto change) {
    change(MainEventDefine::INIT_CONTROLLER_POINT, MainCtxEvtManager::ObjHandler(this, &GridCtrl::OnRing));
    change(MainEventDefine::INIT_TARGET_POINT, MainCtxEvtManager::ObjHandler(this, &GridCtrl::OnTarget));
    change(MainEventDefine::SELECT_CELL_EVENT, MainCtxEvtManager::ObjHandler(this, &GridCtrl::OnSelect));
}

void GridCtrl::Awake() {
    pointList = pointNode->children();
    Listen([](auto name, auto handler) { MainCtxEvtManager::AddEvtListener(name, handler); });
}

void GridCtrl::OnDestroy() {
    Listen([](auto name, auto handler) { MainCtxEvtManager::RemoveEvtListener(name, handler); });
}

void GridCtrl::InitControllerPoint(List<int> ring) {
    auto game = GameMgr::Instance();
    auto saws = SawCtrl::Instance();
    for (int place : ring) {
        auto cell = Instantiate(game->uiPointPrefab, pointParent)->NeedComponent<CellCtrl>();
        cell->posIndex = place;
        cell->transform->localPosition(pointList[place]->localPosition());
        cell->transform->localScale(pointList[place]->localScale());
        auto twin = Instantiate(game->scenePointPrefab, saws->pointParent)->transform;
        twin->localPosition(AmongSaws(cell->transform->localPosition()));
        twin->localScale(Vector3::one);
        saws->AddSceneCell(twin);
        cell->SetSceneCell(twin);
        m_cellCtrlDic.Add(cell);
    }
    for (int i = 0; i < ring.count(); ++i) {
        auto &cell = m_cellCtrlDic[i], &next = m_cellCtrlDic[(i + 1) % ring.count()];
        auto edge = Instantiate(game->uiLinePrefab, lineParent)->NeedComponent<LineCtrl>();
        edge->transform->localScale(Vector3::one);
        edge->SetBothPoint(cell, next);
        cell->AddLineCtrl(edge);
        next->AddLineCtrl(edge);
    }
    saws->UpdateSawNum();
}

void GridCtrl::InitTargetPoint(List<int> target) {
    m_targetIndexList = target;
    for (int place : target) tipLine->AddPoint(pointList[place]->localPosition() / GameMgr::Instance()->ratio);
    auto firstOutside = [&](const List<int>& from, const List<int>& others) {
        for (int place : from)
            if (!others.Contains(place)) return pointList[place]->localPosition();
        return pointList[from[0]]->localPosition();
    };
    auto& ring = GameMgr::Instance()->m_initIndexList;
    GameMgr::Instance()->levelView->SetHandPos(firstOutside(ring, target), firstOutside(target, ring));
}

void GridCtrl::SelectCellCallback(Ref<CellCtrl> cell) {
    if (m_curCellCtrl) return;
    m_curCellCtrl = cell;
    cell->SetSelectStatus();
    m_prePos = Vector2(Input::pointerPosition());
    MainCtxEvtManager::PubEvt(MainEventDefine::GUIDE_STATE_EVENT, false);
}

void GridCtrl::Update() {
    if (!m_curCellCtrl) return;
    if (Input::ButtonHeld()) Drag();
    else Drop();
}

void GridCtrl::Drag() {
    const Vector2 finger(Input::pointerPosition());
    Vector2 place;
    if (finger == m_prePos || !UiGeometry::ScreenToLocalPoint(pointParent, finger, GameMgr::Instance()->uiCamera, place)) return;
    m_curCellCtrl->transform->localPosition(place);
    m_curCellCtrl->OnMoveCallback();
    SawCtrl::Instance()->UpdateSawNum();
    m_prePos = finger;
}

void GridCtrl::Drop() {
    auto cell = std::exchange(m_curCellCtrl, nullptr);
    cell->SetCommonStatus();
    const Vector3 at = cell->transform->localPosition();
    auto nearer = [&](auto& a, auto& b) { return Vector3::Distance(a->localPosition(), at) < Vector3::Distance(b->localPosition(), at); };
    const auto nearest = std::ranges::min_element(pointList, nearer);
    const int place = int(nearest - pointList.begin());
    auto& ring = GameMgr::Instance()->m_initIndexList;
    const bool accepted = !ring.Contains(place) && Vector3::Distance((*nearest)->localPosition(), at) < 2 * GameMgr::Instance()->ratio;
    if (accepted) {
        ring[ring.IndexOf(cell->posIndex)] = place;
        cell->posIndex = place;
        cell->transform->localPosition((*nearest)->localPosition());
        cell->RecordPos();
        cell->OnMoveCallback();
    } else cell->ResetPos();
    SawCtrl::Instance()->UpdateSawNum();
    SoundMgr::Instance()->PlayAudio(DropSound);
    if (accepted && Matches(ring)) GameMgr::Instance()->AllPointFinish();
}

// The same closed outline, from any corner on and in either direction.
bool GridCtrl::Matches(const List<int>& ring) const {
    const int n = ring.count();
    for (int i = 0; i < n; ++i) {
        const int k = m_targetIndexList.IndexOf(ring[i]);
        if (k < 0) return false;
        const int before = ring[(i + n - 1) % n], after = ring[(i + 1) % n];
        const int left = m_targetIndexList[(k + n - 1) % n], right = m_targetIndexList[(k + 1) % n];
        if (!(before == left && after == right) && !(before == right && after == left)) return false;
    }
    return true;
}

void GridCtrl::EnableAllCell(bool enabled) {
    for (auto& cell : m_cellCtrlDic) cell->SetCellButtonStatus(enabled);
}

void GridCtrl::FinishShow() {
    for (int i = 0; i < m_cellCtrlDic.count(); ++i)
        Tweens::DelayedCall(Pulse * float(i), {m_cellCtrlDic[i], &CellCtrl::DoFinishShow}).SetTarget(m_cellCtrlDic[i]);
}

void GridCtrl::ResetInfo() {
    m_curCellCtrl = nullptr;
    for (auto& cell : std::exchange(m_cellCtrlDic, {})) Destroy(cell->object);
    for (auto& edge : List<Ref<Transform>>(lineParent->children())) Destroy(edge->object);
    tipLine->ClearPoints();
    if (tipRenderTexture) tipRenderTexture->Release();
}

}
