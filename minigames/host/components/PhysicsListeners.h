#pragma once
#include "engine/core/scene.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include <any>

// Components that hand their object's contacts to whoever registers.
namespace tq::MiniGameBase {
using namespace engine;

template<class T> using PhysicsEvent = Event<T>;
template<class T> using CollisionEvent = Event<T>;
class PhysicsBase {};

enum class PhysicsEventName {
    CollisionEnter, CollisionExit, CollisionStay, CollisionEnter2D, CollisionExit2D, CollisionStay2D,
    TriggerEnter, TriggerExit, TriggerStay, TriggerEnter2D, TriggerExit2D, TriggerStay2D,
};

// One kind of contact each: TriggerEnterListener::Get(door)->Register(…)
template<class Self, class T> class ContactListener : public Component {
public:
    PhysicsEvent<T> mEvents;

    static Ref<Self> Get(Ref<SceneObject> go) { return go->NeedComponent<Self>(); }
    void Register(Callback<void(T)> action) { mEvents.Add(std::move(action)); }
    void UnRegister(Callback<void(T)> action) { mEvents.Remove(action); }
    void OnDestroy() override { mEvents.Clear(); }
};

// Every kind of contact: name, what the other side is given as
#define CONTACTS(CONTACT) \
    CONTACT(CollisionEnter, Collision) CONTACT(CollisionExit, Collision) CONTACT(CollisionStay, Collision) \
    CONTACT(CollisionEnter2D, Collision2D) CONTACT(CollisionExit2D, Collision2D) CONTACT(CollisionStay2D, Collision2D) \
    CONTACT(TriggerEnter, Ref<Collider>) CONTACT(TriggerExit, Ref<Collider>) CONTACT(TriggerStay, Ref<Collider>) \
    CONTACT(TriggerEnter2D, Ref<Collider2D>) CONTACT(TriggerExit2D, Ref<Collider2D>) CONTACT(TriggerStay2D, Ref<Collider2D>)

template<class T> using HookArgument = std::conditional_t<isA<T, Ref>, T, const T&>;

#define CONTACT_LISTENER(NAME, T) \
    class NAME##Listener : public ContactListener<NAME##Listener, T> { \
    public: \
        void On##NAME(HookArgument<T> other) override { mEvents(other); } \
    };
CONTACTS(CONTACT_LISTENER)
#undef CONTACT_LISTENER

// All kinds in one component: RegisterTriggerEnter, UnRegisterTriggerEnter and so on.
class CollisionTriggerListener : public Component {
public:
    using EventName = PhysicsEventName;
    std::map<EventName, std::any> mEvents;

    static Ref<CollisionTriggerListener> Get(Ref<SceneObject> go) { return go->NeedComponent<CollisionTriggerListener>(); }
    void RemoveAll() { mEvents.clear(); }
    void OnDestroy() override { RemoveAll(); }

#define CONTACT_METHODS(NAME, T) \
    void Register##NAME(Callback<void(T)> action) { EventOf<T>(EventName::NAME).Add(std::move(action)); } \
    void UnRegister##NAME(Callback<void(T)> action) { if (mEvents.contains(EventName::NAME)) EventOf<T>(EventName::NAME).Remove(action); } \
    void On##NAME(HookArgument<T> other) override { if (mEvents.contains(EventName::NAME)) CollisionEvent<T>(EventOf<T>(EventName::NAME))(other); }
    CONTACTS(CONTACT_METHODS)
#undef CONTACT_METHODS

private:
    template<class T> CollisionEvent<T>& EventOf(EventName name) {
        auto& e = mEvents[name];
        if (!e.has_value()) e = CollisionEvent<T>();
        return *std::any_cast<CollisionEvent<T>>(&e);
    }
};

class PhysicsRaycast : public Component {
public:
    bool Raycast(Vector3 origin, Vector3 direction, RaycastHit& hitInfo, float maxDistance, int layerMask, Triggers queryTriggerInteraction) {
        return bool(hitInfo = Physics::Raycast(origin, direction, maxDistance, layerMask, queryTriggerInteraction));
    }
};

}
