#include "minigames/games/line_drawing/gollimar/GameController.h"
#include "engine/core/clock.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/line_drawing/gollimar/Hazards.h"
#include "minigames/host/components/Music.h"
#include "minigames/kits/small/Stroke.h"

DESCRIBE(GollimarGame::LineDraw, engine::Component) {}
DESCRIBE(GollimarGame::PassLine, engine::Component) {}
DESCRIBE(GollimarGame::PassLineAnimo, engine::Component) {}
DESCRIBE(GollimarGame::Ami, engine::Component) { FIELDS(Plane, Collider, offsetY) }
DESCRIBE(GollimarGame::GameUI, engine::Component) {
    FIELDS(buttonPlane, timePlane, winPlane, losePlane, timeText, levleText)
    METHODS(TimeTextUpdate, GameStart, GameEnd)
}
DESCRIBE(GollimarGame::GameController, engine::Component) {
    FIELDS(sceneAss, mainCamera, solver, ropeCollisionMaterial, plane, gameUI, ropeMaterial, lineMaterial)
    STATE(btnLables, passLine1, passLine2, stageView, line, nowPos, posList, restLength, IsDown, isLindeRaycast, ropeEdge, time, IsWin,
          IsFail, IsRun, IsCollision, simpleTrapIsHit)
    STATICS(levelId, sceneAssets, gameCamera)
    METHODS(AddPosition, OnMove, IsPointerOverGameObject, OnCheck, TimeTextUpdate, OnOver, OnStop, OnFail, Run, Hit, EnterNextGame,
            CheckWin, RefreshGame, BackGame)
    OVERLOAD(OnBeginDrag, void())
    OVERLOAD(OnBeginDrag, void(Vector3))
    OVERLOAD(OnEndDrag, void())
    OVERLOAD(OnEndDrag, void(Vector3))
}

namespace GollimarGame {

constexpr float LassoHeight = 1.5f, LineWidth = 0.3f;
constexpr float LeastStep = 0.2f;       // between two points of the lasso
constexpr float TouchDistance = 0.01f;  // contacts further off are near misses
constexpr float RunDelay = 1, LossDelay = 3;
constexpr float NearPlayer = 2.5f;
const Vector3 HandAtStart{-0.666f, 1, 0.1f}, HandAtEnd{-0.666f, 1.74f, 0.15f};  // beside the player figure
const Vector3 TornGravity{0, 0, 5};                                             // down, as the solver lies on its back

void PlayCue(const std::string& name) { tq::MiniGameBase::MusicController::Instance->PlayFX(name, Vector3::zero); }

// ---- the level -------------------------------------------------------------------------------------------------------------------

void GameController::Init(int level, const kits::ActionTable& actions, Ref<Template> stage) {
    btnLables = actions;
    levelId = level;
    sceneAssets = sceneAss;
    // L14: the figures' upright capsules. L13: the bones in them. L12: the drawing sheet.
    for (auto& [a, b] : {std::pair("L12", "L13"), std::pair("L14", "L13"), std::pair("L12", "Default")})
        Physics::IgnoreLayerCollision(LayerByName(a), LayerByName(b));

    stageView = Instantiate(stage, transform)->GetComponent<StageView>();
    stageView->transform->localPosition(Vector3::zero);
    stageView->transform->localEulerAngles({-90, 0, 0});
    stageView->Dress();
    if (auto hint = stageView->GetComponentInChildren<PassLine>()) passLine1 = hint->object;
    if (auto hint = stageView->GetComponentInChildren<PassLineAnimo>()) passLine2 = hint->object;
}

void GameController::OnEnable() { solver->onCollision.Add({this, &GameController::OnRopeContact}); }
void GameController::OnDisable() { solver->onCollision.Remove({this, &GameController::OnRopeContact}); }

void Ami::Start() {
    const Vector3 eye = GameController::gameCamera->transform->position(), seen = Plane->transform->position();
    const float share = offsetY / (eye.y - seen.y);
    auto touched = Collider->transform;
    touched->position({seen.x, seen.y + offsetY, seen.z + (eye.z - seen.z) * share});
    touched->localScale(touched->localScale() * Vector3(1 - share, 1, 1 - share));
}

// ---- drawing ---------------------------------------------------------------------------------------------------------------------

static int Touchable() { return LayerMask({"L14", "L12", "Default"}); }
static bool IsSheet(const RaycastHit& hit) { return hit && hit.collider->GetComponent<LineDraw>(); }

RaycastHit GameController::UnderPointer() const {
    return Physics::Raycast(mainCamera->ScreenPointToRay(Input::pointerPosition()), Infinity, Touchable());
}

// The way to it lies in the sheet, which is no obstacle.
bool GameController::InSight(Vector3 position) const {
    const Vector3 way = position - nowPos;
    return std::ranges::all_of(Physics::RaycastAll(nowPos, way.normalized(), way.length(), Touchable()), IsSheet);
}

void GameController::Update() {
    if (Input::ButtonDown() && !IsPointerOverGameObject()) {
        if (auto hit = UnderPointer()) {
            LogInfo("hitInfo = " + hit.collider->name());
            IsDown = IsSheet(hit);
            if (IsDown) OnBeginDrag(hit.point);
            else OnBeginDrag();
        }
    }
    if (!IsDown) return;
    const auto hit = UnderPointer();
    if (IsSheet(hit)) AddPosition(hit.point, true);
    else if (hit) isLindeRaycast = true;
    if (!Input::ButtonUp()) return;
    IsDown = false;
    if (!kits::GivesWay()) OnEndDrag();
}

void GameController::OnBeginDrag() {
    posList.clear();
    restLength = 0;
    isLindeRaycast = false;
    if (line) Destroy(line->object);
    line = CreateObject("New Game Object", solver->transform)->AddComponent<LineRenderer>();
    line->positions.clear();
    line->startWidth = line->endWidth = LineWidth;
    line->sharedMaterial(lineMaterial);
    AddPosition(stageView->GetPlayerPositionTransform()->transform->position() * Vector3(1, 0, 1) + HandAtStart, false);
    gameUI->GameStart();
}

void GameController::AddPosition(Vector3 position, bool isLe) {
    if (isLindeRaycast && !InSight(position)) return;
    isLindeRaycast = false;
    nowPos = position;
    line->positions.Add(position);

    const Vector3 point{position.x, LassoHeight, position.z};
    const float step = posList.empty() ? 0 : Vector3::Distance(posList.Last(), point);
    if (isLe && !posList.empty() && step < LeastStep) return;
    posList.Add(point);
    restLength += step;
}

void GameController::OnEndDrag() {
    isLindeRaycast = false;
    auto player = stageView->GetPlayerPositionTransform()->transform;
    AddPosition(player->position() + HandAtEnd, false);

    ropeEdge = CreateObject("rope", solver->transform)->AddComponent<RopeEdge>();
    ropeEdge->positions = posList;
    ropeEdge->restLength = restLength;
    ropeEdge->start = ropeEdge->end = player;
    ropeEdge->solver = solver;
    ropeEdge->ropeCollisionMaterial = ropeCollisionMaterial;
    ropeEdge->material = ropeMaterial;
    ropeEdge->callbackDelegate = {this, &GameController::OnOver};
    ropeEdge->stopCallbackDelegate = {this, &GameController::OnStop};

    stageView->PlayStart();
    for (auto& drawn : {passLine1, passLine2, line->object, plane})
        if (drawn) Destroy(drawn);
    OnCheck(ropeEdge);
    CallEvery("TimeTextUpdate", 1, 1);
    PlayCue("gollimarTime");
}

void GameController::OnBeginDrag(Vector3 worldPosition) {
    OnBeginDrag();
    isLindeRaycast = true;
    AddPosition(worldPosition, false);
}
void GameController::OnEndDrag(Vector3 worldPosition) {
    AddPosition(worldPosition, true);
    OnEndDrag();
}
bool GameController::IsPointerOverGameObject() { return IsPointerOverUI(); }

// ---- judging ---------------------------------------------------------------------------------------------------------------------

void GameController::OnCheck(Ref<RopeEdge> rope) {
    auto inside = [&](auto& thing) { return rope->IsPointInside(thing->transform->position()); };
    solver->GetComponentInChildren<PlayerPositionView>()->OnPull();
    auto others = solver->GetComponentsInChildren<OtherPositionView>();
    for (auto& other : others) {
        if (inside(other)) continue;
        other->CallLater("OnRun", RunDelay);
        IsWin = false;
    }
    if (!IsWin) CallLater("OnFail", LossDelay);
    rope->miniRestLength = std::max(6.f, 0.8f * float(others.count()) + 4);

    // What must not be caught is only noticed when the lasso has closed.
    for (auto& pin : solver->GetComponentsInChildren<PinView>()) IsWin &= !inside(pin);
    for (auto& trap : solver->GetComponentsInChildren<SimpleTrapView>()) {
        trap->callbackHit = {this, &GameController::Hit};
        IsWin &= !inside(trap);
    }
    for (auto& bomb : solver->GetComponentsInChildren<BombView>()) bomb->callbackHit = {this, &GameController::Run};
}

void GameController::TimeTextUpdate() {
    --time;
    PlayCue("gollimarTime");
    gameUI->TimeTextUpdate(time);
    if (time < 1) OnFail();
}

void GameController::OnStop() {
    if (IsCollision) IsWin = false;
    OnOver();
}

// The host may close the level inside its message, here and below: that comes last.
void GameController::OnOver() {
    if (!IsWin) return OnFail();
    stageView->GetPlayerPositionTransform()->OnHapply();
    ropeEdge->OnStop();
    for (auto& other : stageView->GetOtherPositionTransforms()) other->OnCrazy();
    CallLater("EnterNextGame", 3);
    gameUI->GameEnd(true);
    CancelCalls({"TimeTextUpdate"});
    solver->onCollision.Remove({this, &GameController::OnRopeContact});
    PlayCue("gollimarWin");
    kits::RunAction(btnLables, "Finish");
}

void GameController::OnFail() {
    if (std::exchange(IsFail, true)) return;
    CancelCalls({"TimeTextUpdate"});
    stageView->GetPlayerPositionTransform()->OnCrazy();
    IsWin = false;
    simpleTrapIsHit = true;
    gameUI->GameEnd(false);
    PlayCue("gollimarLose");
    kits::RunAction(btnLables, "Fail");
}

void GameController::Run() {
    if (std::exchange(IsRun, true)) return;
    for (auto& other : stageView->GetOtherPositionTransforms()) other->OnRun();
    OnFail();
}

void GameController::OnRopeContact(Ref<RopeSolver>, const List<RopeContact>& contacts) {
    IsCollision = false;
    bool torn = false;
    for (auto& c : contacts) {
        if (c.distance >= TouchDistance || !c.collider) continue;
        if (auto pin = c.collider->GetComponent<PinView>(); pin && pin->IsCutter()) {
            pin->Cutter();
            ropeEdge->Tear(c.particle);
            PlayCue("gollimarCutter");
            torn = true;
        }
        if (auto bomb = c.collider->GetComponent<BombView>(); bomb && bomb->IsBoom()) {
            bomb->Boom();
            ropeEdge->Boom(c.particle);
            torn = true;
        }
        if (auto trap = c.collider->GetComponent<SimpleTrapView>(); trap && simpleTrapIsHit && trap->IsHit) {
            trap->Hit();
            ropeEdge->Boom(c.particle);
            torn = true;
        }
        if (c.collider->GetComponent<LocationChangeMaterialView>()) IsCollision = true;
    }
    if (!torn) return;
    solver->onCollision.Remove({this, &GameController::OnRopeContact});
    solver->gravity = TornGravity;
    Run();
}

bool GameController::CheckWin() const {
    const Vector3 player = stageView->GetPlayerPositionTransform()->transform->position();
    for (auto& other : stageView->GetOtherPositionTransforms()) {
        const float distance = Vector3::Distance(player, other->transform->position());
        LogInfo(Format("Vector3.Distance = {}", distance));
        if (distance > NearPlayer) return false;
    }
    return true;
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

constexpr int LevelCaption = 300001;

void GameUI::Start() {
    timeText->text("10");
    levleText->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(LevelCaption).value_or(""), GameController::levelId));
    timePlane->SetActive(false);
    GameStart();
}
void GameUI::TimeTextUpdate(int time) {
    timePlane->SetActive(true);
    timeText->text(Format("{}", time));
}
void GameUI::GameStart() {
    if (buttonPlane) buttonPlane->SetActive(false);
}
void GameUI::GameEnd(bool) { timePlane->SetActive(false); }

}
