/*
 * Turns the touches of each frame into a state and events for each finger, and two fingers on the
 * scene into a pinch or a turn. Update first brings ClickMap up to date for all touches and only
 * then calls listeners, so they see the new state of the other fingers too. Gesture comes last and
 * reads fingers 0 and 1. SetInputEnabled stops this together with the UI's event system.
 */
#include "minigames/kits/brain_teaser/original/Input.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics2d.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::InputManager::ClickStatus) { FIELDS(IsDown, IsMove, IsOverUI, Position, Delta) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::InputManager, brainteaser::BaseManager) {
    STATE(onRotateEvent, onWheelEvent, onDown, onUp, onDrag, onDownScene, onUpScene, onDragScene, onDownUI, onUpUI, onDragUI)
    VIEWS(Instance)
    METHODS(SetInputEnabled, GetInputEnabled, IsOverGUI, DetectHit)
}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

void InputManager::SetInputEnabled(bool on) {
    touchEnabled_ = on;
    if (!on) LiftAll();
    // Kept once found, so that switching on reaches the same event system that was switched off.
    if (!events_) events_ = EventSystem::current();
    if (events_) events_->enabled(on);
}
void InputManager::LiftAll() {
    for (auto& finger : ClickMap) finger.IsDown = finger.IsMove = false;
}
void InputManager::OnDestroy() {
    if (!touchEnabled_) SetInputEnabled(true);  // the event system is the app's
}

Ref<SceneObject> InputManager::DetectHit(Vector2 screenPoint) {
    const Vector3 at = Camera::main()->ScreenToWorldPoint({screenPoint.x, screenPoint.y, 0});
    const auto hit = Physics2D::OverlapPoint(at);
    return hit ? hit->object : Ref<SceneObject>();
}

void InputManager::Update() {
    if (!touchEnabled_) return;
    const List<Touch> touches = Input::touches();  // a listener may change what is listed
    auto known = [](const Touch& touch) { return touch.fingerId < MAX_SUPPORT_FINGERID; };
    for (auto& touch : touches) {
        if (!known(touch)) continue;
        auto& finger = ClickMap[size_t(touch.fingerId)];
        finger.IsMove = touch.phase == TouchPhase::Moved;
        finger.Position = touch.position;
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) {
            finger.IsDown = false;
            continue;
        }
        finger.Delta = finger.IsMove ? touch.delta : Vector2();
        if (touch.phase == TouchPhase::Began) {
            finger.IsDown = true;
            // Decided once, when the finger goes down: a drag that leaves the UI still counts as
            // the UI's.
            finger.IsOverUI = IsPointerOverUI(touch.fingerId);
        }
    }
    for (auto& touch : touches) {
        if (!known(touch)) continue;
        const int id = touch.fingerId;
        // A copy, so a listener that changes ClickMap, as SetInputEnabled(false) does, can't alter
        // what the next listeners hear of this touch.
        const ClickStatus finger = ClickMap[size_t(id)];
        auto tell = [&](const ClickEvent& all, const ClickEvent& ui, const ClickEvent& scene) {
            all(id, finger);
            if (touch.phase == TouchPhase::Moved && !finger.IsDown) return;  // it began unseen, while the input was off
            (finger.IsOverUI ? ui : scene)(id, finger);
        };
        if (touch.phase == TouchPhase::Began) tell(onDown, onDownUI, onDownScene);
        if (touch.phase == TouchPhase::Moved) tell(onDrag, onDragUI, onDragScene);
        if (touch.phase == TouchPhase::Ended) tell(onUp, onUpUI, onUpScene);
    }
    Gesture();
}

void InputManager::Gesture() const {
    const ClickStatus &a = ClickMap[0], &b = ClickMap[1];
    if (!a.IsDown || !b.IsDown || a.IsOverUI || b.IsOverUI || !(a.IsMove || b.IsMove)) return;
    const Vector2 between = a.Position - b.Position, motion = (a.IsMove ? a : b).Delta.normalized();
    // The dot product of two unit vectors is the cosine of their angle: above 0.95 the motion is
    // within about 18 degrees of the line between the fingers.
    if (std::abs(Vector2::Dot(between.normalized(), motion)) > 0.95f) {
        // With a at (300, 0) after moving by (10, 0) and b resting at (0, 0), the distance went
        // from 290 to 300 and the event carries 10.
        const Vector2 before = a.IsMove ? between - a.Delta : between + b.Delta;
        onWheelEvent(between.length() - before.length());
        return;
    }
    const Vector2 before = between - a.Delta + b.Delta;
    const float turned = std::atan2(between.y, between.x) - std::atan2(before.y, before.x);
    // From 179 to -179 degrees the difference is -358, which DeltaAngle folds to 2.
    if (const float degrees = std::nearbyint(DeltaAngle(0, turned * RadToDeg)); degrees != 0) onRotateEvent(degrees);
}

}
