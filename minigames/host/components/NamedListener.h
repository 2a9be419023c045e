#pragma once
#include "engine/core/scene.h"

namespace tq::MiniGameBase {
using namespace engine;

// Hands what happens to its object to whoever registers, with one event for each Name, an enumeration. Self is the class that
// derives: it declares an event with LISTENED(TriggerEnter, Ref<Collider>), and passes it on with Dispatch.
template<class Self, class Name> class NamedListener : public Component {
public:
    using EventName = Name;

    static Ref<Self> Get(Ref<SceneObject> go) { return go->NeedComponent<Self>(); }
    void RemoveAll() { mEvents.clear(); }
    void OnDestroy() override { RemoveAll(); }

protected:
    template<class T> void Register(Name name, Callback<void(T)> action) { EventOf<T>(name).Add(std::move(action)); }
    template<class T> void UnRegister(Name name, const Callback<void(T)>& action) { EventOf<T>(name).Remove(action); }
    template<class T> void Dispatch(Name name, const T& value) { EventOf<T>(name)(value); }

private:
    template<class T> Event<T>& EventOf(Name name) { return static_cast<Event<T>&>(mEvents[name]); }  // a name keeps its T
    std::map<Name, AnyEvent> mEvents;
};

// RegisterNAME(action) and UnRegisterNAME(action); the second macro describes them.
#define LISTENED(NAME, T)                                                                                 \
    void Register##NAME(Callback<void(T)> action) { this->Register(EventName::NAME, std::move(action)); } \
    void UnRegister##NAME(Callback<void(T)> action) { this->UnRegister(EventName::NAME, action); }
#define DESCRIBE_LISTENED(NAME, ...) METHODS(Register##NAME, UnRegister##NAME)

}
