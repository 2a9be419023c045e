#include "minigames/games/casual/pindleso/EventTriggerListener.h"
#include "engine/core/describe.h"

DESCRIBE(PindlesoEnter::EventTriggerListener, engine::EventTrigger) {}

namespace PindlesoEnter {

void EventTriggerListener::Awake() {
    using enum PointerHook;
    using Data = std::shared_ptr<PointerEvent>;
    auto Relay = [this](PointerHook hook, auto tell) {
        Add(hook, [this, hook, tell](Data data) {
            if (!(muted_ & Bit(hook))) tell(data);
        });
    };
    auto WithObject = [&](PointerHook hook, VoidDelegate& to) { Relay(hook, [this, &to](Data) { to.Try(object); }); };
    auto WithData = [&](PointerHook hook, PointerDelegate& to) { Relay(hook, [&to](Data data) { to.Try(data); }); };

    WithObject(Click, onClick);
    Relay(Click, [this](Data data) { onClickPointer.Try(object, data); });
    WithObject(Enter, onEnter);
    WithObject(Exit, onExit);
    WithObject(Select, onSelect);
    WithObject(Deselect, onNoSelect);
    WithObject(UpdateSelected, onUpdateSelect);
    WithData(Down, onDown);
    WithData(Up, onUp);
    WithData(InitializePotentialDrag, onInitializePotentialDrag);
    WithData(BeginDrag, onBeginDrag);
    WithData(Drag, onDrag);
    WithData(EndDrag, onEndDrag);
    WithData(Move, onMove);
}

}
