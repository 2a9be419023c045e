/*
 * Turns the UI events of one object into delegates that other code fills in. A caller fetches the
 * component through Get, assigns the delegates it wants, and may gate them with the Enable
 * methods, whose private flags are read when an event arrives.
 */
#pragma once
#include "engine/ui/pointer.h"

namespace PindlesoEnter {
using namespace engine;

// Hands an object's UI events to delegates; each but the deselection can be switched off.
class EventTriggerListener : public EventTrigger {
public:
    using VoidDelegate = Callback<void(Ref<SceneObject>)>;
    using PointerDelegate = Callback<void(std::shared_ptr<PointerEvent>)>;
    using VoidPointerDelegate = Callback<void(Ref<SceneObject>, std::shared_ptr<PointerEvent>)>;
    using MoveDelegate = PointerDelegate;

    VoidDelegate onClick, onEnter, onExit, onSelect, onNoSelect, onUpdateSelect;
    VoidPointerDelegate onClickPointer;
    PointerDelegate onDown, onUp, onInitializePotentialDrag, onBeginDrag, onDrag, onEndDrag;
    MoveDelegate onMove;

    static Ref<EventTriggerListener> Get(Ref<SceneObject> go) { return go->NeedComponent<EventTriggerListener>(); }
    void Awake() override;

    // The one way to change enableInitializePotentialDragEvent, which has no setter of its own.
    void EnableAllEvent(bool on);
    void EnableClickEvent(bool on) { enableClickEvent = on; }
    void EnableDownEvent(bool on) { enableDownEvent = on; }
    void EnableEnterEvent(bool on) { enableEnterEvent = on; }
    void EnableExitEvent(bool on) { enableExitEvent = on; }
    void EnableUpEvent(bool on) { enableUpEvent = on; }
    void EnableSelectEvent(bool on) { enableSelectEvent = on; }
    void EnableUpdateSelectEvent(bool on) { enableUpdateSelectEvent = on; }
    void EnableBeginDragEvent(bool on) { enableBeginDragEvent = on; }
    void EnableDragEvent(bool on) { enableDragEvent = on; }
    void EnableEndDragEvent(bool on) { enableEndDragEvent = on; }
    void EnableMoveEvent(bool on) { enableMoveEvent = on; }

private:
    // All start true, so a new listener passes everything on. The handlers made in Awake refer to
    // these very members; if they read copies instead, the setters would have no effect.
    bool enableClickEvent = true, enableDownEvent = true, enableEnterEvent = true, enableExitEvent = true, enableUpEvent = true;
    bool enableSelectEvent = true, enableUpdateSelectEvent = true, enableMoveEvent = true;
    bool enableInitializePotentialDragEvent = true, enableBeginDragEvent = true, enableDragEvent = true, enableEndDragEvent = true;
};

}
