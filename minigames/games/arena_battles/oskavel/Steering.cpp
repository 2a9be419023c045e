/*
 * Steers rafts: each frame a helmsman passes a direction and a share of full speed to its raft's
 * Move, if the raft may move. The player's helmsman takes them from the joystick, the enemy's
 * draws them by chance and keeps them for a while. The joystick's pointer events only record the
 * drag, which is read in the next Update.
 */
#include "minigames/games/arena_battles/oskavel/Steering.h"
#include "engine/core/clock.h"
#include "minigames/games/arena_battles/oskavel/InGameUI.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

DESCRIBE(Oskavel::Helmsman, engine::Component) {
    VIEWS(PlayerMgr)
    METHODS(OnRecycleEvent)
}
DESCRIBE(Oskavel::SelfManager, Oskavel::Helmsman) {}
DESCRIBE(Oskavel::EnemyManager, Oskavel::Helmsman) { STATE(mSpeedRatio, mMoveTime, mMoveDir, mCollisionTime) }
DESCRIBE(Oskavel::JoystickController, engine::Component) {
    FIELDS(joystickGroup, selfTrans, bgTrans, dirTrans, MoveRange)
    VIEWS(IsDragging, MoveDir, MoveRatio)
    METHODS(InitJoystick)
}

namespace Oskavel {

void Helmsman::OnRecycleEvent() {
    PlayerMgr()->OnRecycleEvent();
    DestroyNow(this);
}

void SelfManager::Update() {
    auto raft = PlayerMgr();
    auto stick = InGameUI::Instance->joystickCtrl;
    if (raft->MoveEnable() && stick->IsDragging()) raft->Move(stick->MoveDir(), stick->MoveRatio());
}

void EnemyManager::Update() {
    constexpr float ShyOfBorder = 10;
    auto raft = PlayerMgr();
    if (!raft->MoveEnable()) return;
    mMoveTime -= Time::frameTime();
    if (mMoveTime <= 0) {
        mMoveTime = StaticDataUtils::GetRandomEnemyMoveTime();
        // Between half and full speed.
        mSpeedRatio = 0.5f + 0.5f * Random::Value();
        const float angle = Random::Value() * 2 * Pi;
        mMoveDir = {std::cos(angle), std::sin(angle)};
    }
    if (EDirType side; WorldManager::Instance->IsOutOfWorld(transform->localPosition(), ShyOfBorder, side)) {
        // Only the part that leads outwards is turned round. At the left border (-0.6, 0.8)
        // becomes (1, 0.8), then about (0.78, 0.62) at length 1.
        if (side == EDirType::Left) mMoveDir.x = 1;
        if (side == EDirType::Right) mMoveDir.x = -1;
        if (side == EDirType::Top) mMoveDir.y = -1;
        if (side == EDirType::Bottom) mMoveDir.y = 1;
        mMoveDir = mMoveDir.normalized();
    }
    raft->Move(mMoveDir, mSpeedRatio);
}

// Two that are stuck look for other ways.
void EnemyManager::OnCollisionStay(const Collision& collision) {
    constexpr float Patience = 1;
    auto other = collision.object->GetComponent<PlayerManager>();
    if (!other || other->mECampType != ECampType::Enemy || WorldManager::Instance->CurGameState != EGameState::Freedom) return;
    if (other->IsDead() || PlayerMgr()->IsDead()) return;
    mCollisionTime += Time::fixedStep();
    // Zero mMoveTime makes the next Update draw a new direction. Contact adds up over separate
    // touches, as nothing else resets it.
    if (mCollisionTime > Patience) mCollisionTime = mMoveTime = 0;
}

// ---- the joystick ----------------------------------------------------------------------------------------------------------------

void JoystickController::InitJoystick() {
    mIsDragging = false;
    CanvasKitExtension::SetGroupVisible(joystickGroup, false);
    bgTrans->anchoredPosition({});
}

void JoystickController::OnPointerDown(PointerEvent& event) {
    Vector2 place;
    // A second finger is ignored while the first one drags.
    if (mIsDragging || !UiGeometry::ScreenToLocalPoint(selfTrans, event.position, InGameUI::Instance->uiCamera, place)) return;
    SoundManager::Instance->PlayRun();
    mIsDragging = true;
    CanvasKitExtension::SetGroupVisible(joystickGroup, true);
    // The stick appears under the finger, with its knob in the middle.
    bgTrans->anchoredPosition(place);
    dirTrans->anchoredPosition({});
}

void JoystickController::OnDrag(PointerEvent& event) {
    // The clamped place is what the next delta is added to, so a finger that went beyond the range
    // moves the knob as soon as it turns back.
    if (mIsDragging) dirTrans->anchoredPosition(Vector2::ClampLength(dirTrans->anchoredPosition() + event.delta, MoveRange));
}

void JoystickController::OnPointerUp(PointerEvent&) {
    // A release without a drag does nothing, so the rowing sound is stopped only after a press
    // that started it.
    if (!std::exchange(mIsDragging, false)) return;
    SoundManager::Instance->StopRun();
    CanvasKitExtension::SetGroupVisible(joystickGroup, false);
}

}
