/*
 * Connects the hooks of the base trigger to the listener's delegates. Awake registers the handlers
 * once, and they look up flag and delegate anew at every event, so an owner may set either before
 * or after Awake has run. The deselection alone goes straight through without a flag.
 */
#include "minigames/games/casual/pindleso/EventTriggerListener.h"
#include "engine/core/describe.h"

DESCRIBE(PindlesoEnter::EventTriggerListener, engine::EventTrigger) {
    STATE(onClick, onEnter, onExit, onSelect, onNoSelect, onUpdateSelect, onClickPointer, onDown, onUp, onInitializePotentialDrag,
          onBeginDrag, onDrag, onEndDrag, onMove)
    METHODS(Get, EnableAllEvent, EnableClickEvent, EnableDownEvent, EnableEnterEvent, EnableExitEvent, EnableUpEvent, EnableSelectEvent)
    METHODS(EnableUpdateSelectEvent, EnableBeginDragEvent, EnableDragEvent, EnableEndDragEvent, EnableMoveEvent)
}

namespace PindlesoEnter {

void EventTriggerListener::Awake() {
    using enum PointerHook;
    using Data = std::shared_ptr<PointerEvent>;
    // The flag is held by reference, so a switch thrown later acts on the handler that is already
    // registered.
    auto Relay = [this](PointerHook hook, const bool& on, auto tell) {
        Add(hook, [&on, tell](Data data) {
            if (on) tell(data);
        });
    };
    // Refers to the delegate member itself and keeps no copy; one assigned after Awake is
    // therefore still called.
    auto WithObject = [this](VoidDelegate& to) { return [this, &to](Data) { to.Try(object); }; };
    auto WithData = [](PointerDelegate& to) { return [&to](Data data) { to.Try(data); }; };

    Relay(Click, enableClickEvent, WithObject(onClick));
    // A second handler on Click under the flag of onClick: switching clicks off silences both.
    Relay(Click, enableClickEvent, [this](Data data) { onClickPointer.Try(object, data); });
    Relay(Enter, enableEnterEvent, WithObject(onEnter));
    Relay(Exit, enableExitEvent, WithObject(onExit));
    Relay(Select, enableSelectEvent, WithObject(onSelect));
    Relay(UpdateSelected, enableUpdateSelectEvent, WithObject(onUpdateSelect));
    Relay(Down, enableDownEvent, WithData(onDown));
    Relay(Up, enableUpEvent, WithData(onUp));
    Relay(InitializePotentialDrag, enableInitializePotentialDragEvent, WithData(onInitializePotentialDrag));
    Relay(BeginDrag, enableBeginDragEvent, WithData(onBeginDrag));
    Relay(Drag, enableDragEvent, WithData(onDrag));
    Relay(EndDrag, enableEndDragEvent, WithData(onEndDrag));
    Relay(Move, enableMoveEvent, WithData(onMove));
    Add(Deselect, WithObject(onNoSelect));
}

// Sets all twelve flags. After EnableAllEvent(false), onNoSelect is still told, as it has none.
void EventTriggerListener::EnableAllEvent(bool on) {
    enableClickEvent = enableDownEvent = enableEnterEvent = enableExitEvent = enableUpEvent = on;
    enableSelectEvent = enableUpdateSelectEvent = enableMoveEvent = on;
    enableInitializePotentialDragEvent = enableBeginDragEvent = enableDragEvent = enableEndDragEvent = on;
}

}
