/*
 * Passes engine events on to functions that a script has hung on an object: frames, trigger
 * contacts and collisions. Setting a function replaces the one before. A further component
 * detaches itself from its parent and sets the frame rate once, at its start.
 */
#include "minigames/host/luagames/ostrimel/Relays.h"

DESCRIBE(DezoroRevo::Ostrimel::Script::MonoUpdateHelper, engine::Component) {
    STATE(luaUpdate)
    METHODS(AddOrGetHelper, SetLuaUpdate)
}
DESCRIBE(DezoroRevo::Ostrimel::Script::LuaPhysicsContainer, tq::MiniGameBase::LuaContainer) {
    STATE(luaTriggerEnter, luaCollisionEnter)
    METHODS(AddOrGetPhysicsContainer, SetLuaTriggerEnter, SetCollisionEnter)
}
DESCRIBE(DezoroRevo::Ostrimel::Script::Runtime::Wep_Test, engine::Component) { FIELDS(txt) }

namespace DezoroRevo::Ostrimel::Script {

// By value: the function may put another one in its own place.
static void Relay(LuaFunction f, const Value& argument) {
    // Until a script has set its function, the event ends here without a call.
    if (f) f.Call({argument});
}

void MonoUpdateHelper::Update() { Relay(luaUpdate, Ref(this)); }
void LuaPhysicsContainer::OnTriggerEnter(Ref<Collider> other) { Relay(luaTriggerEnter, other); }
void LuaPhysicsContainer::OnCollisionEnter(const Collision& collision) { Relay(luaCollisionEnter, collision); }

void Runtime::Wep_Test::Start() {
    transform->SetParent(nullptr);
    Time::targetFrameRate(45);
    LogInfo(Format("targetFrameRate={}", Time::targetFrameRate()));
}

}
