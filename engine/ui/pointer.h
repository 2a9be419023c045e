#pragma once
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"
#include <map>

// Fingers and the mouse on the UI: who lies under them, and which hooks hear of it.
namespace engine {

class Graphic;
class Raycaster;

struct RaycastResult {
    Ref<SceneObject> object;  // the hit graphic's own object, not the one that handles the event
    Ref<Raycaster> module;
    float distance = 0, index = 0;
    int depth = 0, sortingLayer = 0, sortingOrder = 0, displayIndex = 0;
    int canvas = -1;  // its render order; none: a collider
    Vector3 worldPosition, worldNormal;
    Vector2 screenPosition;
    explicit operator bool() const { return bool(object); }
};

enum class PointerButton { Left, Right, Middle };

// One for each pointer; the same object from press to release, so that a game may keep it and read where the finger is now:
// Shared() gives a reference to hold.
struct PointerEvent : std::enable_shared_from_this<PointerEvent> {
    int pointerId = 0;  // the finger's number; -1, -2, -3 for the buttons of a mouse
    PointerButton button = PointerButton::Left;
    Vector2 position, pressPosition, delta;  // screen pixels; delta since this pointer's last event
    Vector2 scrollDelta;
    int clickCount = 0;     // 2 for a double click
    double clickTime = 0;   // of the last press
    bool dragging = false;  // still true in the release of a drag
    bool down = false;      // until it is lifted
    bool eligibleForClick = false;
    bool ofUI = false;                 // what it came down on has it, until it lifts or that is gone
    bool dragsAtOnce = false;          // what was pressed follows the first pixel
    Ref<SceneObject> pointerPress;     // hears the press and the release
    Ref<SceneObject> pointerClick;     // hears the click, when the finger lifts over it
    Ref<SceneObject> rawPointerPress;  // the graphic that was pressed
    Ref<SceneObject> pointerDrag;      // the dragged object
    Ref<SceneObject> pointerEnter;     // under the pointer
    List<Ref<SceneObject>> entered;    // with all that lay above it then: these hear when it leaves
    RaycastResult current;             // what lies under the pointer now; empty over nothing
    RaycastResult pressed;             // what lay there at the press
    Ref<Camera> pressCamera() const;   // through which the pressed canvas is seen; none for an overlay
    Ref<Camera> enterCamera() const;

    std::shared_ptr<PointerEvent> Shared();  // of one that a caller made on the stack: a copy
};

// Answers what lies under a point.
class Raycaster : public Component {
public:
    virtual void Raycast(PointerEvent& event, List<RaycastResult>& results) = 0;
    virtual Ref<Camera> eventCamera() { return {}; }
    virtual int sortOrderPriority() { return INT32_MIN; }
    virtual int renderOrderPriority() { return INT32_MIN; }
    void OnEnable() override;
    void OnDisable() override;
};

// The graphics of the canvas on the same object.
class UiRaycaster : public Raycaster {
public:
    bool ignoreReversedGraphics = true;

    void Raycast(PointerEvent& event, List<RaycastResult>& results) override;
    Ref<Camera> eventCamera() override;
    int sortOrderPriority() override;
    int renderOrderPriority() override;
    Ref<Canvas> canvas();
    Ref<Canvas> knownCanvas;  // found by the first call

    // Those that the point hits, the frontmost first.
    static void Hits(const List<Ref<Graphic>>& graphics, Ref<Camera> eventCamera, Vector2 position, List<Ref<Graphic>>& results);
    List<Ref<Graphic>> hits;  // of the last call

protected:
    virtual void FindHits(Ref<Camera> camera, Vector2 position) { Hits(canvas()->graphics(), camera, position, hits); }
};

// Colliders in the scene as targets of pointer events, through the camera on the same object.
class PhysicsRaycaster : public Raycaster {
public:
    int eventMask = -1;
    void Raycast(PointerEvent& event, List<RaycastResult>& results) override;
    Ref<Camera> eventCamera() override;
};
class PhysicsRaycaster2D : public PhysicsRaycaster {
public:
    void Raycast(PointerEvent& event, List<RaycastResult>& results) override;
};

enum class PointerHook {
    Enter,
    Exit,
    Down,
    Up,
    Click,
    Drag,
    Drop,
    Scroll,
    UpdateSelected,
    Select,
    Deselect,
    Move,
    InitializePotentialDrag,
    BeginDrag,
    EndDrag,
    Submit,
    Cancel
};

// Turns what the fingers do into events. One serves the whole app; where a template brings another, the latest enabled one does.
class EventSystem : public Component {
public:
    static Ref<EventSystem> current();  // none when there is none
    int dragThreshold = 10;             // pixels that a finger may move and still tap

    bool IsPointerOver(int pointerId) const;                                   // also in the frame of the release
    bool IsPointerOver() const;                                                // the mouse, or else the first finger
    void RaycastAll(PointerEvent& event, List<RaycastResult>& results) const;  // front first; empties the list
    Ref<SceneObject> InFrontAt(Vector2 position) const;                        // what a finger would meet there
    bool HasPress(int pointerId) const;                                        // see UIHasPress()

    Ref<SceneObject> selected() const { return selected_; }
    void SetSelected(Ref<SceneObject> object);
    void Submit();  // confirms the selected object, as a keyboard would

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct PointerPass;
    struct Press {
        Ref<SceneObject> object;
        double time = 0;
        int count = 0;
    };
    std::map<int, std::shared_ptr<PointerEvent>> pointers_;  // also those lifted in this frame
    std::map<int, Press> presses_;                           // the last one of each pointer
    Ref<SceneObject> selected_;
};

// These ask the present event system; without one there is nothing.
bool IsPointerOverUI(int pointerId);
bool IsPointerOverUI();
Ref<SceneObject> InFrontAt(Vector2 position);
// A press belongs to the UI that it came down on, wherever the finger goes, until it lifts or that UI is gone.
bool UIHasPress(int pointerId);
bool UIHasPress();  // the first finger's

// Sends an event to the components of exactly this object. True: one of them has the hook.
bool Execute(Ref<SceneObject> object, PointerEvent& event, PointerHook hook);
// The nearest object, from this one upwards, that has a component with the hook.
Ref<SceneObject> HandlerOf(Ref<SceneObject> object, PointerHook hook);

// Listeners for pointer events, set in a template or by code.
class EventTrigger : public Component {
public:
    struct Entry {
        PointerHook hook = PointerHook::Click;
        Event<std::shared_ptr<PointerEvent>> callback;
    };
    List<Entry> triggers;
    void Add(PointerHook hook, Callback<void(std::shared_ptr<PointerEvent>)> callback);
    bool Hears(PointerHook hook) const;
    void Tell(PointerHook hook, PointerEvent* event);
};

}
