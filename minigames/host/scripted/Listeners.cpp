#include "minigames/host/scripted/Listeners.h"

#define DESCRIBE_ATTACK_EVENT(NAME) METHODS(Register##NAME, UnRegister##NAME, NAME)
DESCRIBE(tq::Swindolet::AnimatorEventListener, engine::Component) { METHODS(Get, RemoveAll) ATTACK_EVENTS(DESCRIBE_ATTACK_EVENT) }
DESCRIBE(tq::Paltrove::AnimatorEventListener, engine::Component) { METHODS(Get, RemoveAll) ATTACK_EVENTS(DESCRIBE_ATTACK_EVENT) }
#define DESCRIBE_POINTER_EVENT(NAME) METHODS(Register##NAME, UnRegister##NAME)
DESCRIBE(tq::Quorlind::UguiEventTriggerListener, engine::Component) { METHODS(Get, RemoveAll) POINTER_EVENTS(DESCRIBE_POINTER_EVENT) }

DESCRIBE(DezoroRevo::Ostrimel::Script::MonoUpdateHelper, engine::Component) { METHODS(AddOrGetHelper, SetLuaUpdate) }
DESCRIBE(DezoroRevo::Ostrimel::Script::LuaPhysicsContainer, tq::MiniGameBase::LuaContainer) {
    METHODS(AddOrGetPhysicsContainer, SetLuaTriggerEnter, SetCollisionEnter)
}
DESCRIBE(DezoroRevo::Ostrimel::Script::Runtime::Wep_Test, engine::Component) { FIELDS(txt) }

namespace DezoroRevo::Ostrimel::Script {

void MonoUpdateHelper::Update() { if (auto f = luaUpdate) f.Call({Ref(this)}); }
void LuaPhysicsContainer::OnTriggerEnter(Ref<Collider> other) { if (auto f = luaTriggerEnter) f.Call({other}); }
void LuaPhysicsContainer::OnCollisionEnter(const Collision& collision) { if (auto f = luaCollisionEnter) f.Call({collision}); }

void Runtime::Wep_Test::Start() {
    transform->SetParent(nullptr);
    Time::targetFrameRate(45);
    LogInfo(Format("targetFrameRate={}", Time::targetFrameRate()));
}

}
