#include "minigames/kits/component/Relays.h"

#define TRELM_DEFINE_RELAY(Name, Hook, event, Argument) \
    DESCRIBE(trelm::Name, engine::Component) {          \
        FIELDS(event, event##2)                         \
        STATE(other)                                    \
    }                                                   \
    void trelm::Name::Hook(Argument argument) {         \
        event(argument);                                \
        if (event##2) other = argument, event##2();     \
    }
TRELM_PHYSICS_RELAYS(TRELM_DEFINE_RELAY)
#undef TRELM_DEFINE_RELAY

DESCRIBE(trelm::PointerRelay, engine::Component) { STATE(eventData) }
DESCRIBE(trelm::TrelmFunc_Drag, trelm::PointerRelay) { FIELDS(onDrag, onBeginDrag, onEndDrag, onDrag2, onBeginDrag2, onEndDrag2) }
DESCRIBE(trelm::TrelmFunc_PointerClick, trelm::PointerRelay) {
    FIELDS(onPointerDown, onPointerUp, onPointerClick, onPointerDown2, onPointerUp2, onPointerClick2)
}
DESCRIBE(trelm::TrelmFunc_PointerMove, trelm::PointerRelay) { FIELDS(onPointerEnter, onPointerExit, onPointerEnter2, onPointerExit2) }

void trelm::PointerRelay::Pass(PointerEvent& event, const Handlers& with, const Event<>& without) {
    with(event.Shared());
    if (without) {
        eventData = event.Shared();
        without();
    }
}
