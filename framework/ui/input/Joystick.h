#pragma once
#include "engine/ui/controls/controls.h"

namespace Dravo::UI {
using namespace engine;

// The stick that moves a hero: walks while the thumb is near, runs when it is pushed upwards and out, and locks the run when
// it has been held there long enough.
class Joystick : public Component {
public:
    float sensitive = 0.15f;  // each part of the direction is cut to whole steps of this
    UiEvent<> m_OnBeginMove;
    UiEvent<Vector2> m_OnMove;  // inches since the last event
    UiEvent<> m_OnEndMove;
    UiEvent<Vector2> m_OnWalk, m_OnRun;  // the direction, every frame while it is held
    UiEvent<> m_onFire;                  // only scripts raise it
    Ref<Image> walkImage, thumbImage, progressImage;
    float lockTime = 0;
    bool lockSupport = true;
    float m_LockedTime = 0;
    float angleToShowLock = 60;  // to either side of straight up
    Ref<RectTransform> parentTransform;
    float speed = 5;                              // of simulated drags
    float walkRadiusBase = 0, m_WalkRadius = 10;  // shares of the walk area's width, and what they come to
    float runRadiusBase = 0, m_RunRadius = 20;
    float m_Radius = 0;  // how far the thumb may go now
    Ref<RectTransform> m_WalkTransform, m_ThumbTransform;
    bool m_Lock = false, m_IsDrag = false;
    Vector3 m_OriginalPos;  // of `parentTransform`, where simulated drags begin
    Vector2 m_DrageOffset;  // the direction

    UiEvent<>& onBeginMove() { return m_OnBeginMove; }
    UiEvent<Vector2>& onDrag() { return m_OnMove; }
    UiEvent<>& onEndMove() { return m_OnEndMove; }
    UiEvent<Vector2>& onWalk() { return m_OnWalk; }
    UiEvent<Vector2>& onRun() { return m_OnRun; }
    UiEvent<>& onFireEvent() { return m_onFire; }

    void ForceEnd();
    void ForceEndDragEvent();
    void SimulateDragBegin();
    void SimulateDrag(float x, float y, float delta);
    void SimulateDragEnd();
    bool IsOverRectTransform(Vector3 pos, Ref<RectTransform> rectTransform);

    void OnBeginDragEvent();
    void OnDragEvent(Vector2 delta, Vector2 startPos, Vector2 nowPos);
    void OnEndDragEvent();

    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnPointerDown(PointerEvent& eventData) override;

private:
    bool ThumbInside() { return !m_ThumbTransform || IsOverRectTransform(m_ThumbTransform->position(), m_WalkTransform); }
    void ThumbToRest();
    void EndMovement();
    std::optional<int> m_Finger;  // that drags it; none: whichever does, if a script has begun the drag
    bool Moves(const PointerEvent& finger) const { return m_Finger ? m_Finger == finger.pointerId : m_IsDrag; }
};

}
