#pragma once
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "minigames/host/components/NamedListener.h"

// Components that hand their object's contacts to whoever registers.
namespace tq::MiniGameBase {

template<class T> using PhysicsEvent = Event<T>;
template<class T> using CollisionEvent = Event<T>;
class PhysicsBase {};

enum class PhysicsEventName {
    CollisionEnter,
    CollisionExit,
    CollisionStay,
    CollisionEnter2D,
    CollisionExit2D,
    CollisionStay2D,
    TriggerEnter,
    TriggerExit,
    TriggerStay,
    TriggerEnter2D,
    TriggerExit2D,
    TriggerStay2D,
};

// Each of them with what its listeners get.
#define CONTACTS(CONTACT)                  \
    CONTACT(CollisionEnter, Collision)     \
    CONTACT(CollisionExit, Collision)      \
    CONTACT(CollisionStay, Collision)      \
    CONTACT(CollisionEnter2D, Collision2D) \
    CONTACT(CollisionExit2D, Collision2D)  \
    CONTACT(CollisionStay2D, Collision2D)  \
    CONTACT(TriggerEnter, Ref<Collider>)   \
    CONTACT(TriggerExit, Ref<Collider>)    \
    CONTACT(TriggerStay, Ref<Collider>)    \
    CONTACT(TriggerEnter2D, Ref<Collider2D>) CONTACT(TriggerExit2D, Ref<Collider2D>) CONTACT(TriggerStay2D, Ref<Collider2D>)
template<class T> using HookArgument = std::conditional_t<isA<T, Ref>, T, const T&>;

// One kind of contact each, from CollisionEnterListener to TriggerStay2DListener:
//
//     TriggerEnterListener::Get(door)->Register([](Ref<Collider> other) { … });
template<class Self, class T> class ContactListener : public Component {
public:
    PhysicsEvent<T> mEvents;

    static Ref<Self> Get(Ref<SceneObject> go) { return go->NeedComponent<Self>(); }
    void Register(Callback<void(T)> action) { mEvents.Add(std::move(action)); }
    void UnRegister(Callback<void(T)> action) { mEvents.Remove(action); }
    void OnDestroy() override { mEvents.Clear(); }
};
#define LISTENER(NAME, T)                                                 \
    class NAME##Listener : public ContactListener<NAME##Listener, T> {    \
    public:                                                               \
        void On##NAME(HookArgument<T> other) override { mEvents(other); } \
    };
CONTACTS(LISTENER)
#undef LISTENER

// All kinds in one component:
//
//     CollisionTriggerListener::Get(ball)->RegisterCollisionStay([](Collision c) { … });
class CollisionTriggerListener : public NamedListener<CollisionTriggerListener, PhysicsEventName> {
public:
#define HOOK(NAME, T) \
    void On##NAME(HookArgument<T> other) override { Dispatch(EventName::NAME, other); }
    CONTACTS(LISTENED)
    CONTACTS(HOOK)
#undef HOOK
};

class PhysicsRaycast : public Component {
public:
    bool Raycast(Vector3 origin, Vector3 direction, RaycastHit& hitInfo, float maxDistance, int layerMask,
                 Triggers queryTriggerInteraction);
};

}
