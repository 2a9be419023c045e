/*
 * Turns one press on the screen into either a drag or a tap. Pressing only notes the place and the
 * time; dragging shows the ring and reports a direction through DragAction; letting go hides the
 * ring and sends an event with the place in the world, the place on the screen and whether it was
 * a drag. The event sent at the start lets a listener hook itself to DragAction and put in its own
 * camera.
 */
#include "minigames/games/action/pembrovi/GameJoystickManager.h"
#include "engine/draw/sorting-group.h"
#include "minigames/games/action/pembrovi/EventManager.h"
#include "minigames/games/action/pembrovi/SoundManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::GameJoystickManager, Component) {
    VIEWS(Instance, moveCamera)
    FIELDS(mBg, mDirection, mTouch)
    STATE(DragAction, PointDownAction, PointUpAction, _distance, mRadius, direction, mStartPosition, mDownTime, _camera, _isDrag)
    STATICS(getAngle_angle)
    METHODS(getAngle, GetFloat2)
}

namespace DezoroRevo::Pembrovi {

constexpr float LeastDragSeconds = 0.2f;  // what is over sooner is a tap, whatever its way

void GameJoystickManager::Start() {
    mRadius = 30;
    _instance = this;
    mBg->object->SetActive(false);
    // The main camera is only a default. It goes in before the event, so that a listener's own
    // camera is not overwritten.
    moveCamera(Camera::main());
    Manager::EventManager::Instance()->DispatchEvent(GameEventNameConst::OnGameJoystickStart);
}
void GameJoystickManager::OnDestroy() {
    // A newer joystick may already have taken this place, and then it must keep it.
    if (_instance.object() == this) _instance = nullptr;
}
void GameJoystickManager::moveCamera(Ref<Camera> v) {
    _camera = v;
    // Measured only when a camera is set; OnPointerUp needs it as the depth at which a screen
    // point becomes a world point.
    if (v) _distance = transform->localPosition().z - v->transform->localPosition().z;
}

Vector3 GameJoystickManager::PlaceBelow(const Ref<Transform>& parent, Vector2 screenPoint) const {
    Vector2 place;
    UiGeometry::ScreenToLocalPoint(As<RectTransform>(parent), screenPoint, _camera, place);
    return place;
}

void GameJoystickManager::OnPointerDown(PointerEvent& event) {
    mStartPosition = event.position;
    mDownTime = Time::gameTime();
    _isDrag = false;
    mBg->localPosition(PlaceBelow(transform->parent(), mStartPosition));
}

void GameJoystickManager::OnDrag(PointerEvent& event) {
    if (Time::gameTime() - mDownTime < LeastDragSeconds) return;
    const Vector2 way = event.position - mStartPosition;
    direction = way.normalized();
    _isDrag = true;
    mBg->object->SetActive(true);
    mDirection->localEulerAngles({0, 0, -getAngle(direction)});
    // The knob follows the finger as far as mRadius: with the finger 12 pixels away it sits at 12,
    // with the finger 50 away it stops at 30.
    mTouch->localPosition(PlaceBelow(mTouch->parent(), mStartPosition + direction * std::min(way.length(), mRadius)));
    DragAction.Try(direction, mDirection->localEulerAngles());
}

void GameJoystickManager::ToRest() {
    mDirection->localRotation({});
    mTouch->localPosition({});
    mBg->object->SetActive(false);
}

void GameJoystickManager::OnPointerUp(PointerEvent& event) {
    if (!_camera) return;
    direction = (event.position - mStartPosition).normalized();
    ToRest();
    if (!_isDrag && Time::timeScale() == 0) return;  // a tap during the game's own pause
    const Vector2 place = _camera->ScreenToWorldPoint({event.position.x, event.position.y, _distance});
    Manager::EventManager::Instance()->DispatchEvent(GameEventNameConst::OnGameJoystickUp,
                                                     EventArgs::GameJoystickUpEventArgs(place, event.position, _isDrag));
    if (_isDrag) return;
    ShowRipple(place);
    SoundManager::Instance()->PlayAssetBundleSound(AudioNameConst::click);
}

void GameJoystickManager::ShowRipple(Vector2 place) {
    auto ripple = FishSourceManager::Instance()->getRippleSceneObject();
    if (!ripple) return;
    if (!_poolTransform) {
        constexpr int AboveTheFish = 3;
        _poolTransform = CreateObject("Ripples")->transform;
        _poolTransform->object->AddComponent<SortingGroup>()->sortingOrder = AboveTheFish;
        _poolTransform->SetParent(transform);
    }
    // A ripple's place is a world position but is set as a local one, so the parent must be back
    // at the origin each time.
    _poolTransform->position({});  // this screen goes along with the camera
    Instantiate(ripple, _poolTransform)->transform->localPosition(place);
}

// atan2 counts from the right and anticlockwise; taking it from 90 counts from the top and
// clockwise. Left gives 90 - 180 + 360 = 270; without the 360 it would be -90, since fmod keeps
// the sign.
float GameJoystickManager::getAngle(Vector2 dir) {
    getAngle_angle = std::fmod(90 - std::atan2(dir.y, dir.x) * RadToDeg + 360, 360.f);
    return GetFloat2(getAngle_angle);
}

}
