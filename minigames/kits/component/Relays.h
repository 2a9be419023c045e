#pragma once
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/pointer.h"

// Components that pass on what happens to their object. Each event has handlers with its argument, and then those with a "2",
// which find it in `other` or `eventData`.
namespace trelm {
using namespace engine;

// clang-format off
#define TRELM_PHYSICS_RELAYS(RELAY) \
    RELAY(TrelmFunc_OnCollideEnter, OnCollisionEnter, onCollideEnter, const Collision&) \
    RELAY(TrelmFunc_OnCollideStay, OnCollisionStay, onCollideStay, const Collision&) \
    RELAY(TrelmFunc_OnCollideExit, OnCollisionExit, onCollideExit, const Collision&) \
    RELAY(TrelmFunc_OnCollideEnter2D, OnCollisionEnter2D, onCollideEnter, const Collision2D&) \
    RELAY(TrelmFunc_OnCollideStay2D, OnCollisionStay2D, onCollideStay, const Collision2D&) \
    RELAY(TrelmFunc_OnCollideExit2D, OnCollisionExit2D, onCollideExit, const Collision2D&) \
    RELAY(TrelmFunc_OnTriggerEnter, OnTriggerEnter, onTriggerEnter, Ref<Collider>) \
    RELAY(TrelmFunc_OnTriggerStay, OnTriggerStay, onTriggerStay, Ref<Collider>) \
    RELAY(TrelmFunc_OnTriggerExit, OnTriggerExit, onTriggerExit, Ref<Collider>) \
    RELAY(TrelmFunc_OnTriggerEnter2D, OnTriggerEnter2D, onTriggerEnter, Ref<Collider2D>) \
    RELAY(TrelmFunc_OnTriggerStay2D, OnTriggerStay2D, onTriggerStay, Ref<Collider2D>) \
    RELAY(TrelmFunc_OnTriggerExit2D, OnTriggerExit2D, onTriggerExit, Ref<Collider2D>)
// clang-format on

#define TRELM_DECLARE_RELAY(Name, Hook, event, Argument) \
    class Name : public Component {                      \
    public:                                              \
        Event<Argument> event;                           \
        Event<> event##2;                                \
        std::decay_t<Argument> other;                    \
        void Hook(Argument argument) override;           \
    };
TRELM_PHYSICS_RELAYS(TRELM_DECLARE_RELAY)
#undef TRELM_DECLARE_RELAY

class PointerRelay : public Component {
public:
    using Handlers = Event<std::shared_ptr<PointerEvent>>;
    std::shared_ptr<PointerEvent> eventData;

protected:
    void Pass(PointerEvent& event, const Handlers& with, const Event<>& without);
};

class TrelmFunc_Drag : public PointerRelay {
public:
    Handlers onDrag, onBeginDrag, onEndDrag;
    Event<> onDrag2, onBeginDrag2, onEndDrag2;
    void OnDrag(PointerEvent& e) override { Pass(e, onDrag, onDrag2); }
    void OnBeginDrag(PointerEvent& e) override { Pass(e, onBeginDrag, onBeginDrag2); }
    void OnEndDrag(PointerEvent& e) override { Pass(e, onEndDrag, onEndDrag2); }
};

class TrelmFunc_PointerClick : public PointerRelay {
public:
    Handlers onPointerDown, onPointerUp, onPointerClick;
    Event<> onPointerDown2, onPointerUp2, onPointerClick2;
    void OnPointerDown(PointerEvent& e) override { Pass(e, onPointerDown, onPointerDown2); }
    void OnPointerUp(PointerEvent& e) override { Pass(e, onPointerUp, onPointerUp2); }
    void OnPointerClick(PointerEvent& e) override { Pass(e, onPointerClick, onPointerClick2); }
};

class TrelmFunc_PointerMove : public PointerRelay {
public:
    Handlers onPointerEnter, onPointerExit;
    Event<> onPointerEnter2, onPointerExit2;
    void OnPointerEnter(PointerEvent& e) override { Pass(e, onPointerEnter, onPointerEnter2); }
    void OnPointerExit(PointerEvent& e) override { Pass(e, onPointerExit, onPointerExit2); }
};

}
