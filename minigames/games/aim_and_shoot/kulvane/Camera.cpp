#include "minigames/games/aim_and_shoot/kulvane/Camera.h"
#include "engine/data/codec.h"

DESCRIBE(Kulvane::ZrGame::BattleCameraActionType) { VALUES(Position, Angles, Scale, Field, Shake) }
DESCRIBE(Kulvane::ZrGame::BattlePositionType) { VALUES(RelativeTarget, RelativeWorld) }
DESCRIBE(Kulvane::ZrGame::BattleCameraActionItem) {
    FIELDS(startValue, endValue, relativeType, delay, duration, actionType, easeType, uuid, progress, curValue, amplitude, offset,
           bFocusForAround)
    METHODS(InitUUId)
}
DESCRIBE(Kulvane::ZrGame::BattleCameraBehaviour, engine::Component) { METHODS(PlayAction, StopAction) }
DESCRIBE(Kulvane::ZrGame::CameraShake, engine::Component) { FIELDS(Shake, shakeAmount, decreaseFactor) }

namespace Kulvane::ZrGame {

static Vector3 Place(Vector4 v) { return {v.x, v.y, v.z}; }

void BattleCameraActionItem::InitUUId() { uuid = Guid(); }

void BattleCameraBehaviour::PlayAction(const Actions& actions, const Ref<Transform>&) {
    StopAction(false);
    actions_ = actions;
    for (auto& item : actions_) {
        const Vector4 from = item->actionType == BattleCameraActionType::Scale ? Vector4() : item->startValue;
        item->tweener = item->actionType == BattleCameraActionType::Shake ? ValueTween::Shake({}, item->amplitude, item->duration)
                                                                          : ValueTween::To(from, item->endValue, item->duration);
        if (item->actionType != BattleCameraActionType::Shake) item->tweener.SetEase(item->easeType);
        std::weak_ptr<BattleCameraActionItem> running = item;  // which holds the tween
        item->tweener.SetDelay(item->delay).SetTarget(this).OnUpdate([self = Ref(this), running](Vector4) {
            if (auto item = running.lock()) self->Step(*item);
        });
    }
}

void BattleCameraBehaviour::Step(BattleCameraActionItem& item) {
    item.progress = item.tweener.normalizedTime();
    item.curValue = item.tweener.value();
    if (item.actionType == BattleCameraActionType::Shake) MoveShake(item, Place(item.curValue));
    else ApplyByActionItem(item);
}

void BattleCameraBehaviour::ApplyByActionItem(const BattleCameraActionItem& item) {
    using enum BattleCameraActionType;
    if (item.actionType == Position) transform->position(Place(item.curValue));
    else if (item.actionType == Angles)
        transform->rotation(
            Quaternion::Slerp(Quaternion::Euler(Place(item.startValue)), Quaternion::Euler(Place(item.endValue)), item.progress));
    else if (item.actionType == Field && camera_) camera_->fieldOfView = item.curValue.x;
}

void BattleCameraBehaviour::MoveShake(BattleCameraActionItem& item, Vector3 offset) {
    transform->position(transform->position() + offset - std::exchange(item.offset, offset));
}

void BattleCameraBehaviour::StopAction(bool isComplete) {
    for (auto& item : std::exchange(actions_, {})) {
        item->tweener.Kill(isComplete);
        MoveShake(*item, {});
    }
}

void CameraShake::Update() {
    if (Shake > 0) {
        transform->localPosition(originalPos_ + Random::InsideUnitSphere() * shakeAmount);
        Shake -= Time::frameTime() * decreaseFactor;
    } else {
        Shake = 0;
        transform->localPosition(originalPos_);
        enabled(false);
    }
}

}
