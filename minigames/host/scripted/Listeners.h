#pragma once
#include "engine/core/scene.h"
#include "engine/lua/lua.h"
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"
#include "minigames/host/base/LuaBase.h"

// Events of an object for the scripts that subscribe to them. Each is found on its object, or added, by Get.
namespace tq {
using namespace engine;

// One event for each name that somebody registered for.
template<class Self, class T> class NamedListener : public Component {
public:
    std::map<int, Event<T>> mEvents;

    static Ref<Self> Get(Ref<SceneObject> go) { return go->NeedComponent<Self>(); }
    void RemoveAll() { mEvents.clear(); }
    void OnDestroy() override { RemoveAll(); }

protected:
    template<class N> void Register(N name, Callback<void(T)> f) { mEvents[int(name)].Add(std::move(f)); }
    template<class N> void UnRegister(N name, const Callback<void(T)>& f) { if (auto i = mEvents.find(int(name)); i != mEvents.end()) i->second.Remove(f); }
    template<class N> void Dispatch(N name, T value) { if (auto i = mEvents.find(int(name)); i != mEvents.end()) Event<T>(i->second)(value); }
};

#define ATTACK_EVENTS(EVENT) EVENT(AttackReady) EVENT(AttackBegin) EVENT(AttackDone) EVENT(EndFirePush) EVENT(AttackMiddle)
#define ATTACK_EVENT(NAME) \
    void Register##NAME(Callback<void(std::string)> f) { this->Register(EventName::NAME, std::move(f)); } \
    void UnRegister##NAME(Callback<void(std::string)> f) { this->UnRegister(EventName::NAME, f); } \
    void NAME(std::string text) { this->Dispatch(EventName::NAME, text); }

// Hears the events of attack clips.
template<class Self> class AttackListener : public NamedListener<Self, std::string> {
public:
    enum class EventName { AttackReady, AttackBegin, AttackDone, EndFirePush, AttackMiddle };
    ATTACK_EVENTS(ATTACK_EVENT)
};
#undef ATTACK_EVENT
namespace Swindolet { class AnimatorEventListener : public AttackListener<AnimatorEventListener> {}; }
namespace Paltrove { class AnimatorEventListener : public AttackListener<AnimatorEventListener> {}; }

namespace Quorlind {

using PointerHandler = Callback<void(PointerEvent)>;
class UguiEventTriggerListener : public NamedListener<UguiEventTriggerListener, PointerEvent> {
public:
    enum class EventName { PointerEnter, BeginDrag, Drag, EndDrag };
#define POINTER_EVENTS(EVENT) EVENT(PointerEnter) EVENT(BeginDrag) EVENT(Drag) EVENT(EndDrag)
#define POINTER_EVENT(NAME) \
    void Register##NAME(PointerHandler f) { Register(EventName::NAME, std::move(f)); } \
    void UnRegister##NAME(PointerHandler f) { UnRegister(EventName::NAME, f); } \
    void On##NAME(PointerEvent& e) override { Dispatch(EventName::NAME, e); }
    POINTER_EVENTS(POINTER_EVENT)
#undef POINTER_EVENT
};

}
}

namespace DezoroRevo::Ostrimel::Script {
using namespace engine;

// Calls a script's function with itself every frame.
class MonoUpdateHelper : public Component {
public:
    LuaFunction luaUpdate;
    static Ref<MonoUpdateHelper> AddOrGetHelper(Ref<SceneObject> go) { return go->NeedComponent<MonoUpdateHelper>(); }
    void SetLuaUpdate(LuaFunction f) { luaUpdate = std::move(f); }
    void Update() override;
};

// A LuaContainer whose contacts reach a script too.
class LuaPhysicsContainer : public tq::MiniGameBase::LuaContainer {
public:
    LuaFunction luaTriggerEnter, luaCollisionEnter;
    static Ref<LuaPhysicsContainer> AddOrGetPhysicsContainer(Ref<SceneObject> go) { return go->NeedComponent<LuaPhysicsContainer>(); }
    void SetLuaTriggerEnter(LuaFunction f) { luaTriggerEnter = std::move(f); }
    void SetCollisionEnter(LuaFunction f) { luaCollisionEnter = std::move(f); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& collision) override;
};

}
namespace DezoroRevo::Ostrimel::Script::Runtime {

// For trying out 45 frames a second.
class Wep_Test : public engine::Component {
public:
    engine::Ref<engine::TextAsset> txt;
    void Start() override;
};

}
