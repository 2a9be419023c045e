#include "minigames/games/component_games/voremulvo/Player.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"
#include "minigames/games/component_games/voremulvo/CameraMgr.h"
#include "minigames/games/component_games/voremulvo/Level.h"
#include "minigames/games/component_games/voremulvo/LittleMan.h"
#include "minigames/games/component_games/voremulvo/UIMgr.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoInputMgr, trelm::FingerMgr) {}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoNode) { FIELDS(startPoint, endPoint, line, position) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPlayer, trelm::TrelmMono) {
    FIELDS(point, line, pointInBox, pointPool, resultLine, flag, listShapesLine, pointNum, pointBox, BuildRange, clickCD)
    STATE(listPoint, listPoint1, listPoint2, listNode, listLine, listPointUsable, usablePointNum, pointBoxOffset, isLongPress, pedPosition)
    STATE(curPosition, highestPoint, highestLine, highestNode, mainCamera, CameraPosOffset, isArrived, canClick, curLevel, isAutoBuilding)
    STATE(rfFinishNode)
    METHODS(InitNode, InitCamera, InitPointBox, AddPointToBox, CreatInitNode, OnPointerDown, OnPointerUp, OnDrag, GetClosetPoint, CreatNode)
    METHODS(UpdateLineRenderer, HideLineRenderer, UpDateHighestNode, UpDateCameraPos, FixNode, FixAllNode, AutomaticBuild,
            AutomaticBuildProp)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoFinishNode, trelm::TrelmMono) {
    FIELDS(startPoint, endPoint, line)
    STATE(player, isFinish)
    METHODS(SetFinish)
}

namespace DezoroRevo::VoRemulvo {

constexpr float Whole = 10;  // metres shown a unit
constexpr int FewPoints = 3;

// ---- the finger ------------------------------------------------------------------------------------------------------------------

Vector3 VoRemulvoPlayer::InScene(Vector3 onScreen) const {
    return mainCamera->ScreenToWorldPoint({onScreen.x, onScreen.y, -mainCamera->transform->position().z});
}

void VoRemulvoPlayer::FindFinger() {
    if (const auto& ped = Input()->ped) pedPosition = ped->position;
    curPosition = InScene(pedPosition);
}

// It masks all but its spot, which whoever has built elsewhere may have out of reach.
void VoRemulvoPlayer::LeaveUselessGuide() {
    const auto guide = GetMgr<UIMgr>()->uiPlayerGuide;
    if (!guide->object->active()) return;
    const Vector3 spot = InScene(guide->pos->position());
    if (GetClosetPoint(PointsNear(spot), spot).empty()) guide->ClosePanel();
}

void VoRemulvoPlayer::OnPointerDown() {
    if (usablePointNum < 1) return;
    FindFinger();
    LeaveUselessGuide();
    PlayEffect("03_dianji", 3, curPosition);
    PlaySound("ClickPoint", 1);
    Box()->SetFade();
    if (canClick) isLongPress = true;
}

void VoRemulvoPlayer::OnPointerUp() {
    if (!canClick || !isLongPress) return;
    FindFinger();
    if (!listPoint2.empty()) {
        if (usablePointNum < 1) return Input()->enabled(false);
        Place();
    }
    if (usablePointNum <= FewPoints) {
        Box()->Warning();
        CurrentLevel()->CheckGameResult();
    } else Box()->StopeWarning();
    EndPress();
}

void VoRemulvoPlayer::EndPress() {
    if (!std::exchange(isLongPress, false)) return;
    Box()->ResetFade();
    HideLineRenderer();
}

void VoRemulvoPlayer::Place() {
    --usablePointNum;
    if (!listPointUsable.empty()) listPointUsable.Take(0)->SetActive(false);
    const auto added = NewPoint(curPosition);
    for (auto& candidate : listPoint2) CreatNode(candidate, added);  // one is a main point: so they all become
    GetMgr<UIMgr>()->uiPlayerGuide->MoveOn(curLevel->levelIndex);
    StartRoutine(RefusePresses(clickCD));
}

Routine VoRemulvoPlayer::RefusePresses(float seconds) {
    canClick = false;
    co_await Seconds(seconds);
    canClick = true;
}

List<Ref<VoRemulvoPoint>> VoRemulvoPlayer::PointsNear(Vector3 position) const {
    List<Ref<VoRemulvoPoint>> near;
    for (auto& collider : Physics2D::OverlapCircleAll(position, BuildRange))
        if (auto point = collider->GetComponent<VoRemulvoPoint>(); point && point->isActive) near.Add(point);
    return near;
}

// The nearest three, where nothing stands in between; none unless one of them hangs together with the ground.
List<Ref<VoRemulvoPoint>> VoRemulvoPlayer::GetClosetPoint(List<Ref<VoRemulvoPoint>> points, Vector3 position) const {
    constexpr int Most = 3, Barriers = 1 << BarLayer | 1 << GroundLayer;
    constexpr float Clearance = 0.3f;
    auto way = [&](const Ref<VoRemulvoPoint>& point) { return point->transform->position() - position; };
    std::ranges::stable_sort(points, {}, [&](auto& point) { return way(point).length(); });
    List<Ref<VoRemulvoPoint>> seen;
    for (int i = 0; i < std::min(Most, points.count()); ++i)
        if (!Physics2D::Raycast(position, way(points[i]), way(points[i]).length() - Clearance, Barriers) && !seen.Contains(points[i]))
            seen.Add(points[i]);
    if (std::ranges::none_of(seen, [](auto& point) { return point->isMainPoint; })) seen.clear();
    return seen;
}

void VoRemulvoPlayer::UpdateLineRenderer(const List<Vector3>& startPoints, Vector3 endPoint) {
    if (startPoints.count() > listShapesLine.count()) return LogError("起点超出最大值");
    HideLineRenderer();
    for (int i = 0; i < startPoints.count(); ++i) {
        listShapesLine[i]->object->SetActive(true);
        listShapesLine[i]->start = startPoints[i] - transform->position();
        listShapesLine[i]->end = endPoint - transform->position();
    }
}

void VoRemulvoPlayer::HideLineRenderer() {
    for (auto& preview : listShapesLine) preview->object->SetActive(false);
}

// ---- the level's course ----------------------------------------------------------------------------------------------------------

void VoRemulvoPlayer::Start() {
    InitCamera();
    InitNode();
    Tweens::FadeTo(resultLine->GetComponent<SpriteRenderer>(), 0, 0.1f);
    resultLine->SetActive(false);
    WhenGameInited([this] {
        Input()->onPointerDown.Add({this, &VoRemulvoPlayer::OnPointerDown});
        Input()->onDrag.Add({this, &VoRemulvoPlayer::OnDrag});
        Input()->onPointerUp.Add({this, &VoRemulvoPlayer::OnPointerUp});
        GetMgr<UIMgr>()->uiResult->ClosePanel();
        curLevel = CurrentLevel();
    });
    StartRoutine(RefusePresses(0.5f));
}

void VoRemulvoPlayer::OnDisable() {
    StopAllRoutines();
    VoRemulvoEnter::Instance()->KillTweens();
    if (auto input = Input()) {
        input->onPointerDown.Remove({this, &VoRemulvoPlayer::OnPointerDown});
        input->onDrag.Remove({this, &VoRemulvoPlayer::OnDrag});
        input->onPointerUp.Remove({this, &VoRemulvoPlayer::OnPointerUp});
    }
}

void VoRemulvoPlayer::Update() {
    if (isLongPress) {
        if (usablePointNum < 1 || !Input()->ped) return;
        FindFinger();
        listPoint1 = PointsNear(curPosition);
        listPoint2 = GetClosetPoint(listPoint1, curPosition);
        List<Vector3> places;
        for (auto& candidate : listPoint2) places.Add(candidate->transform->position());
        UpdateLineRenderer(places, curPosition);
    }
    UpDateHighestNode();
    if (curLevel && curLevel->finishNode && highestPoint) {
        const float left = curLevel->finishNode->transform->position().y - highestPoint->transform->position().y;
        GetMgr<UIMgr>()->uiDistance->Refresh(int(left * Whole));
    }
}

void VoRemulvoPlayer::InitCamera() {
    mainCamera = GetMgr<CameraMgr>()->mainCam;
    CameraPosOffset = 2;
}

void VoRemulvoPlayer::UpDateHighestNode() {
    const auto place = [](auto& node) { return node.position.y; };
    if (!std::ranges::is_sorted(listNode, std::greater(), place)) std::ranges::stable_sort(listNode, std::greater(), place);
    const auto highest = std::ranges::find_if(listNode, [](auto& node) { return node.line->object->activeSelf(); });
    if (highest == listNode.end()) return;  // nothing stands, or all has burnt
    highestNode = *highest;
    highestLine = highestNode.line;
    auto height = [](const Ref<VoRemulvoPoint>& end) { return end->transform->position().y; };
    highestPoint = height(highestNode.startPoint) > height(highestNode.endPoint) ? highestNode.startPoint : highestNode.endPoint;
}

void VoRemulvoPlayer::UpDateCameraPos() {
    const auto follow = mainCamera->GetComponent<VoRemulvoCameraFollow>();
    if (!follow || !highestPoint) return;
    const float target = highestPoint->transform->position().y + CameraPosOffset;
    if (mainCamera->transform->position().y >= target) return;
    follow->UpdateCameraPos(target);
    Tweens::KillTarget(pointBox);
    Tweens::MoveY(pointBox, target + pointBoxOffset, 1);
}

// ---- the supply ------------------------------------------------------------------------------------------------------------------

void VoRemulvoPlayer::InitPointBox() {
    listPointUsable.clear();
    usablePointNum = Bounded(pointNum, 1000);
    pointBoxOffset = pointBox->position().y - GetMgr<CameraMgr>()->mainCam->transform->position().y;
    for (int i = 0; i < pointNum; ++i) NewBall({Random::Range(-0.01f, 0.01f), Random::Range(-0.5f, 0.5f)});
}

void VoRemulvoPlayer::AddPointToBox(int num) {
    for (int i = 0; i < Bounded(num, 1000); ++i) {
        ++usablePointNum;
        NewBall({Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f)});
    }
}

void VoRemulvoPlayer::NewBall(Vector2 push) {
    const auto ball = Instantiate(pointInBox, pointBox);
    ball->GetComponent<RigidBody2D>()->AddForce(push, ForceMode::Impulse);
    listPointUsable.Add(ball);
}

// ---- building --------------------------------------------------------------------------------------------------------------------

void VoRemulvoPlayer::InitNode() {
    listPoint = pointPool->GetComponentsInChildren<VoRemulvoPoint>();
    listLine = pointPool->GetComponentsInChildren<VoRemulvoLine>();
    listNode.clear();
    for (auto& bar : listLine) {
        const auto start = bar->startPos ? bar->startPos->GetComponent<VoRemulvoPoint>() : nullptr;
        const auto end = bar->endtPos ? bar->endtPos->GetComponent<VoRemulvoPoint>() : nullptr;
        if (!start || !end) {
            LogError(bar->name() + "起始点未配置");
            continue;
        }
        start->listConLines.Add(bar);
        end->listConLines.Add(bar);
        start->listConPoints.Add(end);
        end->listConPoints.Add(start);
        listNode.Add({start, end, bar, bar->middle()});
    }
}

Ref<VoRemulvoPoint> VoRemulvoPlayer::NewPoint(Vector3 position) {
    const auto made = Instantiate(point, position, {}, pointPool)->GetComponent<VoRemulvoPoint>();
    listPoint.Add(made);
    return made;
}

VoRemulvoNode VoRemulvoPlayer::CreatNode(Ref<VoRemulvoPoint> startPoint, Ref<VoRemulvoPoint> endPoint) {
    if (startPoint->isMainPoint || endPoint->isMainPoint) startPoint->isMainPoint = endPoint->isMainPoint = true;
    const Vector3 from = startPoint->transform->position(), to = endPoint->transform->position();
    const auto bar = Instantiate(line, from, Upwards(to - from), pointPool)->GetComponent<VoRemulvoLine>();
    bar->Join(startPoint, endPoint);
    auto addOnce = [](auto& list, const auto& item) {
        if (!list.Contains(item)) list.Add(item);
    };
    addOnce(startPoint->listConLines, bar);
    addOnce(endPoint->listConLines, bar);
    addOnce(startPoint->listConPoints, endPoint);
    addOnce(endPoint->listConPoints, startPoint);
    const VoRemulvoNode node{startPoint, endPoint, bar, bar->middle()};
    listNode.Add(node);
    listLine.Add(bar);
    UpDateCameraPos();

    for (auto& end : {startPoint, endPoint}) {
        if (end->type == EPointType::Prop && !end->isConnected) {
            if (auto effect = PlayEffect("02_lianjiedian", 3, end->transform->position())) effect->transform->SetParent(end->transform);
            if (end->GetComponentInParent<VoRemulvoRope>()) end->SetBlack();
        }
        end->isConnected = true;
    }
    if (startPoint->type == EPointType::Finish || endPoint->type == EPointType::Finish)
        for (auto& end : {startPoint, endPoint})
            if (auto finish = end->GetComponentInParent<VoRemulvoFinishNode>()) finish->SetFinish();
    return node;
}

void VoRemulvoPlayer::FixNode(const VoRemulvoNode& node) {
    node.startPoint->OnFixed();
    node.endPoint->OnFixed();
    node.line->OnFixed();
    PlayEffect("09_gangjinbaozha", 0.5f, node.position, Vector3(0.6f, 0.6f, 1));
}

Routine VoRemulvoPlayer::FixLater(float delay) {
    co_await Seconds(delay);
    for (auto& node : List(listNode))
        if (node.line->object->activeSelf()) FixNode(node);  // not what has burnt
}

VoRemulvoNode VoRemulvoPlayer::RigidNode(Ref<VoRemulvoPoint> startPoint, Ref<VoRemulvoPoint> endPoint) {
    const auto node = CreatNode(startPoint, endPoint);
    node.line->UpdateNode();
    FixNode(node);
    return node;
}

// ---- the tower on the finish -----------------------------------------------------------------------------------------------------

void VoRemulvoPlayer::AutomaticBuild(Ref<VoRemulvoFinishNode> finishNode) {
    if (isAutoBuilding) return;
    rfFinishNode = finishNode;
    StartRoutine(DelayAutoBuild());
    usablePointNum = 0;
}

Routine VoRemulvoPlayer::DelayAutoBuild() {
    isAutoBuilding = true;
    const int num = usablePointNum;
    VoRemulvoNode lastNode;
    co_await Seconds(0.5f);
    Box()->StopeWarning();
    for (int i = 0; i < num; ++i) {
        co_await Seconds(0.1f);
        auto left = lastNode.startPoint, right = lastNode.endPoint;
        float up = 2;
        if (i == 0) {
            left = rfFinishNode->endPoint;
            right = rfFinishNode->startPoint;
            up = std::sqrt(std::max(0.f, 4 - rfFinishNode->line->sLength * rfFinishNode->line->sLength));
        }
        const auto top = NewPoint(left->transform->position() + Vector3::up * up);
        RigidNode(left, top);
        lastNode = RigidNode(right, top);
        if (!listPointUsable.empty()) listPointUsable.Take(0)->SetActive(false);
    }
    co_await Seconds(0.5f);
    ShowResult();
    co_await Seconds(1);
    GetMgr<ProgressMgr>()->FireWinRun();
}

void VoRemulvoPlayer::ShowResult() {
    const Vector3 top = highestPoint->transform->position();
    resultLine->transform->position({0, top.y, 0});
    flag->transform->position(top);
    resultLine->SetActive(true);
    flag->SetActive(true);
    Tweens::FadeTo(resultLine->GetComponent<SpriteRenderer>(), 1, 0.5f);

    const auto panel = GetMgr<UIMgr>()->uiResult;
    Vector3 place;
    UiGeometry::ScreenToWorldPoint(As<RectTransform>(panel->transform), mainCamera->WorldToScreenPoint(top), GetMgr<CameraMgr>()->uiCam,
                                   place);
    panel->ShowPanel(int(top.y) * int(Whole), place);
}

// ---- the truss of the lightning prop ---------------------------------------------------------------------------------------------

constexpr float Length = 2, Across = 1.7320509f, Half = 0.99999994f;  // of a bar, and of one that leans by 60 degrees

Routine VoRemulvoPlayer::BuildTruss(Ref<VoRemulvoPoint> finishNode) {
    co_await Seconds(0.1f);
    VoRemulvoNode lastNode1 = RigidNode(finishNode, NewPoint(finishNode->transform->position() + Vector3::down * Length));
    VoRemulvoNode lastNode2 = lastNode1;
    for (int i = 1; i <= 4; ++i) {
        co_await Seconds(0.1f);
        lastNode1 = Panel(lastNode1, 1);
        lastNode2 = Panel(lastNode2, -1);
    }
}

// Two triangles and the upright bar that ends them.
VoRemulvoNode VoRemulvoPlayer::Panel(const VoRemulvoNode& last, float side) {
    auto beside = [&](const Ref<VoRemulvoPoint>& from, float up) {
        return NewPoint(from->transform->position() + Vector3(side * Across, up, 0));
    };
    const auto middle = beside(last.startPoint, -Half);
    RigidNode(last.startPoint, middle);
    RigidNode(last.endPoint, middle);
    const auto lower = beside(middle, -Half);
    RigidNode(middle, lower);
    const auto upper = beside(middle, Half);
    RigidNode(middle, upper);
    return RigidNode(upper, lower);
}

// ---- the finish ------------------------------------------------------------------------------------------------------------------

void VoRemulvoFinishNode::Start() { player = CurrentPlayer(); }

void VoRemulvoFinishNode::SetFinish() {
    if (isFinish) return;
    GetMgr<UIMgr>()->uiDistance->ClosePanel();
    player->FixAllNode(0.1f);
    isFinish = player->isArrived = true;
    for (auto& man : CurrentLevel()->littleMans) man->moveTime = 0.5f;
    PlaySound("Arrived", 3);
    PlayPreset(*this, HapticType::SoftImpact);
    PlayEffect("08_caidaibaozha", 5, transform->position());
    player->AutomaticBuild(this);
}

}
