#include "minigames/games/app_shell_b/ronfeldo/PlayerMgr.h"
#include "engine/draw/camera.h"
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/Windows.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(RonfeldoEnter::BallItemView, engine::Component) {}
DESCRIBE(RonfeldoEnter::PlayerItemView, engine::Component) {}
DESCRIBE(RonfeldoEnter::PlayerMgr, tessaly::Manager) {}

namespace RonfeldoEnter {

// ---- a ball --------------------------------------------------------------------------------------------------------------------

void BallItemView::SetData(Vector3 start, Vector3 target, bool hit) {
    constexpr float Rise = 20;  // of the middle of its way
    CurState = ItemViewState::Use;
    rb = GetComponent<RigidBody>();
    rb->isKinematic(true);
    isReset = false;
    isWait = true;
    followed = hit;
    direction = (target - start).normalized();
    transform->position(start);
    object->SetActive(true);
    As<Launch>(shell.launch)->pao->Play();
    const auto path = ToolMgr::Bezier(start, (start + target) / 2 + Vector3(0, Rise, 0), target, 10);
    Tweens::PathTo(transform, path, (target - start).length() / MOVE_DISTANCE)
        .SetEase(Ease::Linear)
        .OnComplete({this, &BallItemView::Arrived});
    if (followed) shell.SendMsg(SendType::MoveBallToTarget, transform);
}
void BallItemView::Arrived() {
    waitTime = 0;
    isReset = true;
    if (object->active()) {  // else it has hit on its way
        rb->isKinematic(false);
        rb->AddForce(Vector3(direction.x, 0, direction.z) * (HIT_FORCE * 0.5f));
    }
    if (followed) shell.SendMsg(SendType::MoveBallStopFollow);
}

void BallItemView::Check() {
    if (CurState != ItemViewState::Use || !isReset || !isWait) return;
    waitTime += Time::frameTime();
    if (waitTime < 2 || transform->position().y > 1) return;
    isWait = false;
    shell.SendMsg(SendType::TryChanceOver, true);
}
void BallItemView::ClearData() {
    CurState = ItemViewState::None;
    rb->isKinematic(true);
    object->SetActive(false);
}

// ---- the gun -------------------------------------------------------------------------------------------------------------------

void PlayerItemView::Awake() {
    rootTR = transform->Find("Root");
    GunTR = rootTR->Find("Gun");
    BallTR = GunTR->Find("BallPose");
}
void PlayerItemView::SetData() {
    GunTR->localEulerAngles({-10, 0, 0});
    rootTR->localEulerAngles({});
    SyncFocusPos();
    object->SetActive(true);
}
void PlayerItemView::SyncFocusPos() const { shell.SendMsg(SendType::SyncFocus, GunTR->forward() * 100); }
void PlayerItemView::SetRotation(Vector2 offset) {
    rootTR->localEulerAngles({0, rootTR->localEulerAngles().y - offset.x * GUN_MUL, 0});
    GunTR->localEulerAngles({GunTR->localEulerAngles().x + offset.y * GUN_MUL, 0, 0});
    SyncFocusPos();
}

void PlayerItemView::CtrlUp(bool isHit, Vector3 hitPos) {
    shell.SendMsg(SendType::UseChance, 1);
    if (!isHit) {
        shell.SendMsg(SendType::HitFailed);
        shell.Coroutine(LevelMgr::Instance()->EndShot(0.75f, false));
        const Vector3 behind = BattleWindow::Instance()->GetPoint();  // mirrored it lies far ahead
        hitPos = {4.9f - behind.x, 29.6f - behind.y, -217.6f};
    }
    CreateBall(hitPos, isHit);
}

void PlayerItemView::CreateBall(Vector3 targetPos, bool hit) {
    auto idle = std::ranges::find(ballItemViewList, ItemViewState::None, [](auto& ball) { return ball->CurState; });
    if (idle == ballItemViewList.end()) {
        ballItemViewList.Add(shell.pool.Get("Env", "Ball", false)->NeedComponent<BallItemView>());
        idle = ballItemViewList.end() - 1;
    }
    (*idle)->SetData(BallTR->position(), targetPos, hit);
    shell.particles.CreateParticle(ParticleType::Shoot, BallTR->position());
    shell.SendMsg(SendType::ShowShipAnim);
}
void PlayerItemView::CheckBalls() {
    for (auto& ball : ballItemViewList) ball->Check();
}
void PlayerItemView::OnTryChanceOver() {
    for (auto& ball : ballItemViewList) ball->OnTryChanceOver();
}
void PlayerItemView::ClearData() {
    for (auto& ball : ballItemViewList) ball->ClearData();
    object->SetActive(false);
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void PlayerMgr::Init() {
    ship = shell.pool.Get("Env", "Env", false)->transform->Find("Ship");
    shipAnimator = ship->GetComponent<Animator>();
    shell.RegisterMsg(SendType::CtrlDown, this, &PlayerMgr::OnCtrlDown);
    shell.RegisterMsg(SendType::CtrlDrag, this, &PlayerMgr::OnCtrlDrag);
    shell.RegisterMsg(SendType::CtrlUp, this, &PlayerMgr::OnCtrlUp);
    shell.RegisterMsg(SendType::ResetCtrl, this, &PlayerMgr::OnResetCtrl);
    shell.RegisterMsg(SendType::ChanceOver, this, &PlayerMgr::OnChanceOver);
    shell.RegisterMsg(SendType::TryChanceOver, this, &PlayerMgr::OnTryChanceOver);
    shell.RegisterMsg(SendType::RemovePiece, this, &PlayerMgr::OnRemovePiece);
    shell.RegisterMsg(SendType::RestartGame, this, &PlayerMgr::OnRestartGame);
    shell.RegisterMsg(SendType::ShowShipAnim, this, &PlayerMgr::OnShowShipAnim);
    shell.RegisterMsg(SendType::CheckRayPiece, this, &PlayerMgr::OnCheckRayPiece);
    shell.RegisterMsg(SendType::PieceExplosion, this, &PlayerMgr::OnPieceExplosion);
    shell.RegisterMsg(SendType::LevelCreateComplete, this, &PlayerMgr::OnLevelCreateComplete);
}
void PlayerMgr::Clear() {
    ResetFlags();
    tower = {};
    playerItemView = nullptr;
}
void PlayerMgr::ResetFlags() {
    isCheckProgress = isChanceOver = isCtrlDown = isHit = false;
    isCtrl = true;
    checkTime = 0;
    Time::timeScale(1);
}

void PlayerMgr::OnLevelCreateComplete(int level) {
    tower.SetData(Instantiate(shell.entry->levelGO, shell.pool.PoolTrans()), level);
    if (!playerItemView) playerItemView = shell.pool.Get("Role", "Player", ship, false)->NeedComponent<PlayerItemView>();
    playerItemView->SetData();
}

void PlayerMgr::StartBattle() {
    startTime = Time::gameTime();
    playerItemView->SyncFocusPos();
}

// Who presses too early aims as soon as the gun is ready.
void PlayerMgr::OnCtrlDown(Vector2) {
    constexpr float SecondTap = 0.4f;  // on "Start", by who taps twice
    if (!isCtrl || Time::gameTime() - startTime < SecondTap) return;
    const auto press = Input::HearPress();
    if (!press) return;
    isCtrlDown = true;
    downPoint = *press;
}
void PlayerMgr::OnCtrlDrag(Vector2 point) {
    OnCtrlDown(point);
    if (isCtrl && isCtrlDown) playerItemView->SetRotation(std::exchange(downPoint, point) - point);
}
void PlayerMgr::OnCtrlUp() {
    if (!isCtrl || !isCtrlDown) return;
    isCtrl = isCtrlDown = false;
    playerItemView->CtrlUp(isHit, hitPos);
}

void PlayerMgr::OnCheckRayPiece(Vector2 point) {
    const auto hit = Physics::Raycast(Camera::main()->ScreenPointToRay(point), 800, LayerMask({"L12"}));
    isHit = bool(hit);
    hitPos = hit.point;
    tower.SetPieceMat(hit.object);
}

// ---- the end -------------------------------------------------------------------------------------------------------------------

void PlayerMgr::OnRemovePiece() {
    isCheckProgress = true;
    tower.SetPieceState(false);
}
void PlayerMgr::OnChanceOver() {
    isChanceOver = true;
    checkTime = 0;
}

void PlayerMgr::Update() {
    tower.Update();
    UpdateTower();
    if (playerItemView) playerItemView->CheckBalls();
}
void PlayerMgr::UpdateTower() {
    if (isCheckProgress) tower.GetProgress();
    if (!isChanceOver || BattleMgr::Instance()->state != BattleState::Game) return;
    if (tower.IsPieceStatic()) return shell.SendMsg(SendType::GameOver, false);
    if (Time::timeScale() > 0) checkTime += Time::frameTime() / Time::timeScale();
    if (checkTime >= CHECK_TIME) shell.SendMsg(SendType::OverCheckTime);
}

void PlayerMgr::OnRestartGame() {
    tower.ClearData();
    playerItemView->ClearData();
    shipAnimator->SetTrigger("Idle");
    ResetFlags();
    shell.Coroutine(TellCleared());
}
Routine PlayerMgr::TellCleared() {
    co_await NextFrame();
    shell.SendMsg(SendType::ClearDataComplete);
}

}
