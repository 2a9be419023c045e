#pragma once
#include "engine/ui/controls/controls.h"

// Things that are picked up and dropped, and what tells scripts of drags.
namespace Dravo::UI {
using namespace engine;

// An item that changes places with the one it is dropped on, or goes into a DropZone. One is carried at a time.
class Draggable : public Component {
public:
    using OnAcceptEventHandler = Callback<bool(Value userData)>;
    using OnBeginDragEventHandler = Callback<void()>;
    using OnEndDragEventHandler = Callback<void()>;
    using GetDragEnableEventHandler = Callback<bool()>;
    using GetUserDataEventHandler = Callback<Value()>;

    static Ref<Draggable> curDraggable;  // the one being carried
    Ref<Transform> parentToReturnTo;     // where it goes when the drag ends; none outside a drag
    OnAcceptEventHandler onAccept;       // another item is dropped on this one
    OnBeginDragEventHandler onBeginDrag;
    OnEndDragEventHandler onEndDrag;
    GetDragEnableEventHandler getDragEnable;  // unset: yes
    GetUserDataEventHandler getUserData;      // what travels with it
    int siblingIndex = 0;
    bool m_bDragEnable = false;  // the present drag was accepted
    Ref<CanvasGroup> m_CanvasGroup;

    bool IsDragEnable();
    bool IsCarriedBy(const PointerEvent& finger) const { return curDraggable == this && (!finger_ || finger_ == finger.pointerId); }
    static void CancelDragging(Ref<Draggable> draggable);  // none: whichever is carried

    virtual void AfterBeginDrag(PointerEvent& eventData);
    virtual void AfterDrag(PointerEvent& eventData);
    virtual void AfterEndDrag(PointerEvent& eventData);
    virtual void AfterDrop(Ref<Draggable> dropObj, PointerEvent& eventData);

    void CopiedFrom(const Component& original) override;
    void Awake() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnDrop(PointerEvent& eventData) override;

protected:
    virtual void _CancelDragging();  // puts it back
    std::optional<int> finger_;      // that carries it; none: a script has begun the drag
    Vector2 grown_;                  // what one that fills its slot needs on the canvas to keep its size

private:
    void BlockRaycasts(bool on);
    static Routine PutBackLater(Ref<Draggable> item);
};

// Carries a picture of the item, which stays where it is.
class DraggableImage : public Draggable {
public:
    Ref<SceneObject> m_goReplace;
    void AfterBeginDrag(PointerEvent& eventData) override;
    void AfterDrag(PointerEvent& eventData) override;
    void AfterEndDrag(PointerEvent& eventData) override;
    void AfterDrop(Ref<Draggable> dropObj, PointerEvent& eventData) override;
    void OnDestroy() override;

protected:
    void _CancelDragging() override;
};

class DropZone : public Component {
public:
    using OnAcceptEventHandler = Callback<bool(Value userData)>;
    OnAcceptEventHandler onAccept;
    void OnDrop(PointerEvent& eventData) override;
    void OnPointerEnter(PointerEvent& eventData) override;
    void OnPointerExit(PointerEvent& eventData) override;
    void OnDestroy() override;
};

// Tells where the pointer is.
class Drag : public Component {
public:
    using OnBeginDragCall = Callback<void(Vector2)>;
    using OnDragCall = Callback<void(Vector2)>;
    using OnEndDragCall = Callback<void(Vector2)>;
    using OnDropCall = Callback<void(Vector2)>;
    OnBeginDragCall onBeginDrag;
    OnDragCall onDrag;
    OnEndDragCall onEndDrag;
    OnDropCall onDrop;
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnDrop(PointerEvent& eventData) override;
};

// Hands the whole pointer event on. A press counts as a drag, a release as its end.
class DragInforTransmit : public Component {
public:
    using DragEvent = UiEvent<std::shared_ptr<PointerEvent>>;
    DragEvent m_OnBeginDrag, m_OnDrag, m_OnEndDrag;
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnPointerDown(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
};

// A knob that follows one finger within a radius.
class DragOnScreen : public Component {
public:
    UiEvent<Vector2> m_OnDrag;  // in screen widths
    UiEvent<> m_OnBeginDrag, m_OnEndDrag;
    Ref<Transform> parentToReturnTo;  // without it drags are ignored
    bool hideParentImage = false;     // while the knob rests
    Ref<Image> parentImage;
    float radius = 0.5f;  // screen widths
    float sensitive = 1;
    int m_PointerID = -1;  // the finger that drags it
    Vector2 originalPos;
    Ref<RectTransform> rectTransform;

    void Awake() override;
    void OnDisable() override;
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnPointerExit(PointerEvent& eventData) override;

private:
    void ReturnOrignalPos();
    void End();
};

}

// Lets the player move a panel within its parent.
class DragUIController : public engine::Component {
public:
    engine::Ref<engine::RectTransform> targetObject;  // its own when none is set
    engine::Vector2 Local_Pointer_Position;           // of the press, in the parent's space
    engine::Vector3 Panel_Local_Position;             // then
    engine::Ref<engine::RectTransform> parentRectTransform, targetRectTransform;
    bool isEnter = false;

    void Start() override;
    void OnPointerDown(engine::PointerEvent& data) override;
    void OnDrag(engine::PointerEvent& data) override;
    void OnPointerUp(engine::PointerEvent& data) override;
    void OnDisable() override;

private:
    std::optional<int> m_Finger;  // the last one that came down; none: a script has heard of it
};
