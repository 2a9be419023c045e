#pragma once
#include "engine/ui/controls/controls.h"

// Where the player touched, and who shall hear of it.
namespace Dravo::UI {
using namespace engine;

class ClickIsOverUI : public Object {
public:
    static Ref<ClickIsOverUI> Instance();
    List<RaycastResult> results;  // one list for all questions, which can't be nested

    bool IsPointerOverUIObject(int fingerID);
    bool IsPointerOverUIObject(Vector2 screenPosition);
    bool IsPointerOverUIObject(Ref<Canvas> canvas, Vector2 screenPosition);  // false when it has no raycaster
    static bool IsOverUI();                                                  // the touch that has just begun, or else the mouse
    static bool IsOverUICanvas(Ref<Canvas> canvas);
};

// Invisible; tells where in its rectangle it was clicked.
class ClickedOnUI : public Graphic, public RaycastFilter {
public:
    using OnMouseClickEventHandler = Callback<void(Vector2 mousePos)>;
    OnMouseClickEventHandler onMouseClick;
    void OnPopulateMesh(VertexBuilder& vh) override;
    bool IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) override;
    void OnPointerClick(PointerEvent& eventData) override;
};

// Tells of presses that are not on the UI.
class ClickedOnScreen : public Component {
public:
    using OnClickHandler = UiEvent<Vector2>;
    OnClickHandler onClick;
    void Update() override;
};

// Goes away at the first touch.
class AnyTouch : public Component {
public:
    void Update() override;
};

// Lets a click go on to everything that lies below.
class UIEventPass : public Component {
public:
    bool hasPassedEvent = false;
    void PassEvent(PointerEvent& data, PointerHook function);
    void OnPointerClick(PointerEvent& eventData) override;
};

class InputHandler : public Component {
public:
    using OnHandler = Callback<void()>;
    OnHandler onHandler;  // for the scripts alone
};

// What happens to an object, told with the object.
class EventTriggerListener : public Component {
public:
    using VoidDelegate = Event<Ref<SceneObject>>;
    VoidDelegate onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect;

    static Ref<EventTriggerListener> Get(Ref<SceneObject> go);
    void OnPointerClick(PointerEvent& eventData) override;
    void OnPointerDown(PointerEvent& eventData) override;
    void OnPointerEnter(PointerEvent& eventData) override;
    void OnPointerExit(PointerEvent& eventData) override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnSelect() override;
    void OnUpdateSelected() override;
};

}
