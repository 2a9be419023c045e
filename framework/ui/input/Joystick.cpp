#include "framework/ui/input/Joystick.h"

#include "engine/core/clock.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dravo::UI::Joystick, Component) {
    FIELDS(sensitive, m_OnBeginMove, m_OnMove, m_OnEndMove, m_OnWalk, m_OnRun, m_onFire, walkImage, thumbImage, progressImage)
    FIELDS(lockTime, lockSupport, angleToShowLock, parentTransform, speed, walkRadiusBase, runRadiusBase)
    STATE(m_LockedTime, m_WalkRadius, m_RunRadius, m_Radius, m_WalkTransform, m_ThumbTransform, m_Lock, m_IsDrag, m_OriginalPos,
          m_DrageOffset)
    ALIAS(onBeginMove, m_OnBeginMove)
    ALIAS(onDrag, m_OnMove)
    ALIAS(onEndMove, m_OnEndMove)
    ALIAS(onWalk, m_OnWalk)
    ALIAS(onRun, m_OnRun)
    ALIAS(onFireEvent, m_onFire)
    METHODS(ForceEnd, ForceEndDragEvent, SimulateDragBegin, SimulateDrag, SimulateDragEnd, IsOverRectTransform)
    METHODS(OnBeginDragEvent, OnDragEvent, OnEndDragEvent, OnBeginDrag, OnDrag, OnEndDrag, OnPointerUp, OnPointerDown)
}

namespace Dravo::UI {

void Joystick::Start() {
    REPLACEABLE(Start);
    if (walkImage) m_WalkTransform = walkImage->rectTransform();
    if (thumbImage) m_ThumbTransform = thumbImage->rectTransform();
    float width = m_WalkTransform ? m_WalkTransform->rect().width : 0;
    m_WalkRadius = walkRadiusBase * width;
    m_RunRadius = runRadiusBase * width;
    if (parentTransform) m_OriginalPos = parentTransform->position();
    m_LockedTime = 0;
    m_Radius = m_WalkRadius;
    m_Lock = false;
}

bool Joystick::IsOverRectTransform(Vector3 pos, Ref<RectTransform> rectTransform) {
    REPLACEABLE(IsOverRectTransform, pos, rectTransform);
    return rectTransform && rectTransform->rect().Contains(rectTransform->InverseTransformPoint(pos));
}
void Joystick::ThumbToRest() {
    if (m_ThumbTransform) m_ThumbTransform->localPosition({});
}

void Joystick::Update() {
    REPLACEABLE(Update);
    if (!m_ThumbTransform) return;
    Vector2 thumb = m_ThumbTransform->localPosition();
    bool inRunZone = lockSupport && thumb.y > 0 && Vector2::Angle(thumb, Vector2::up) < angleToShowLock;
    bool inside = ThumbInside();
    m_Radius = inRunZone ? m_RunRadius : m_WalkRadius;
    bool filling = inRunZone && !inside;
    m_LockedTime = filling ? m_LockedTime + Time::frameTime() : 0;
    if (progressImage) progressImage->fillAmount(lockTime != 0 ? m_LockedTime / lockTime : float(filling));
    if (m_IsDrag) (inside ? m_OnWalk : m_OnRun).Invoke(m_DrageOffset);
}

// ---- the drag ------------------------------------------------------------------------------------------------------------------

void Joystick::OnBeginDragEvent() {
    REPLACEABLE(OnBeginDragEvent);
    const bool shown = activeAndEnabled();
    m_OnBeginMove.Invoke();
    m_IsDrag = true;
    if (shown && !activeAndEnabled()) EndMovement();  // a listener has put it away
}

// The thumb goes as far from its middle as the finger from where it came down.
void Joystick::OnDragEvent(Vector2 delta, Vector2 startPos, Vector2 nowPos) {
    REPLACEABLE(OnDragEvent, delta, startPos, nowPos);
    m_OnMove.Invoke(delta / (Screen::dpi > 0 ? Screen::dpi : 160));
    Vector2 v = nowPos - startPos;
    if (v.length() > m_Radius) v = v / v.length() * m_Radius;
    if (m_ThumbTransform) m_ThumbTransform->localPosition(v);
    Vector2 push = v.normalized() * (m_WalkRadius > 0 ? Clamp01(v.length() / m_WalkRadius) : 1);
    for (int i = 0; i < 2 && sensitive > 0; ++i) push[i] = std::trunc(push[i] / sensitive) * sensitive;
    m_DrageOffset = push.normalized();
}

void Joystick::EndMovement() {
    m_LockedTime = 0;
    m_IsDrag = false;
    m_DrageOffset = {};
    ThumbToRest();
    m_OnEndMove.Invoke();
}
void Joystick::OnEndDragEvent() {
    REPLACEABLE(OnEndDragEvent);
    if (!ThumbInside() && lockSupport && progressImage && progressImage->fillAmount() > 0.99f) m_Lock = true;  // runs on by itself
    else EndMovement();
}

void Joystick::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    if (m_IsDrag && m_Finger && m_Finger != eventData.pointerId) return;  // another one moves it
    m_Finger = eventData.pointerId;
    OnBeginDragEvent();
}
void Joystick::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    if (Moves(eventData)) OnDragEvent(eventData.delta, eventData.pressPosition, eventData.position);
}
void Joystick::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    if (!Moves(eventData)) return;
    m_Finger.reset();
    OnEndDragEvent();
}
void Joystick::OnPointerDown(PointerEvent& eventData) { REPLACEABLE(OnPointerDown, eventData); }
void Joystick::OnPointerUp(PointerEvent& eventData) {  // a tap ends a locked run
    REPLACEABLE(OnPointerUp, eventData);
    if (!m_Lock) return;
    ThumbToRest();
    m_Lock = false;
    OnEndDragEvent();
}
void Joystick::OnDisable() {  // no end of the drag will come
    REPLACEABLE(OnDisable);
    m_Finger.reset();
    if (m_IsDrag && !m_Lock) EndMovement();
}

// ---- for the scripts -----------------------------------------------------------------------------------------------------------

void Joystick::ForceEnd() {
    REPLACEABLE(ForceEnd);
    m_Lock = false;
    m_LockedTime = 0;
    m_DrageOffset = {};
    ThumbToRest();
    m_OnEndMove.Invoke();
}
void Joystick::ForceEndDragEvent() {
    REPLACEABLE(ForceEndDragEvent);
    if (!m_Lock) return;
    m_LockedTime = 0;
    m_OnEndMove.Invoke();
    m_IsDrag = false;
    m_DrageOffset = {};
    ThumbToRest();
    m_Lock = false;
}
void Joystick::SimulateDragBegin() {
    REPLACEABLE(SimulateDragBegin);
    OnBeginDragEvent();
}
void Joystick::SimulateDrag(float x, float y, float delta) {
    REPLACEABLE(SimulateDrag, x, y, delta);
    Vector2 by = Vector2(x, y) * (delta * speed), start = m_OriginalPos;
    OnDragEvent(by, start, start + by);
}
void Joystick::SimulateDragEnd() {
    REPLACEABLE(SimulateDragEnd);
    ForceEndDragEvent();
}

}
