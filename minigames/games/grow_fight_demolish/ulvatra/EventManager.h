/*
 * Delivers events to object methods, matched by key and by exact argument types. Adding a listener
 * records its method's signature, and a dispatch compares that with the types of its values before
 * calling through an array of pointers to them. Listeners run in the order they were added. The
 * key type must be ordered, since it indexes a map.
 */
#pragma once
#include "engine/core/describe.h"
#include <map>
#include <typeindex>

namespace Ulvatra {
using namespace engine;

enum class EventName {
    MainMenu,
    LevelLoaded,  // the title
    Restart,
    Replay,
    WaitForInput,  // the fighter to strike
    ShowUIInput,   // the player's limbs, the enemy's
    HideUIInput,
    HitCharacter,   // attacker, defender
    SpawnParticle,  // where
    Failed,
    Completed,
    ShowTutorial,
    HideTutorial,
    SpawnHitSound,
    SpawnDeathSound
};

// Listeners by key, each a method of an object. A dispatch stops at the first one that takes other arguments.
template<class T> class EventManager {
public:
    template<class C, class... A> void AddEventListener(T eventName, C* object, void (C::*method)(A...)) {
        if (!object || !method) return;
        const Listener listener{object, Callback<void(A...)>(object, method), typeid(void(A...))};
        // Equality looks at the handler alone, so adding an equal one again leaves a single entry.
        if (!events[eventName].Contains(listener)) events[eventName].Add(listener);
    }
    template<class C, class... A> void RemoveEventListener(T eventName, C* object, void (C::*method)(A...)) {
        // The check keeps operator[] from creating an empty list for an unknown key.
        if (events.contains(eventName)) events[eventName].Remove({object, Callback<void(A...)>(object, method), typeid(void(A...))});
    }
    void RemoveEvent(T eventName) { events.erase(eventName); }
    void RemoveAllEvents() { events.clear(); }

    template<class... A> void DispatchEvent(T eventName, A... values) {
        // The trailing null keeps the array from having zero length when an event carries no
        // values.
        void* arguments[] = {&values..., nullptr};
        // The count is taken anew each round, as a handler may add or remove listeners.
        for (int i = 0; i < GetEventListenerCount(eventName); ++i) {
            const Listener listener = events[eventName][i];  // it may remove itself
            // No conversion is made: a string literal arrives as const char* and does not match a
            // std::string listener.
            if (listener.form != typeid(void(A...))) return;
            listener.handler.Call(arguments, nullptr);
        }
    }

    int GetEventListenerCount(T eventName) const { return events.contains(eventName) ? events.at(eventName).count() : 0; }
    std::string ToString() const {
        std::string text;
        for (auto& [eventName, listeners] : events) {
            text += Format("{}: \n", EnumName(eventName));
            for (auto& listener : listeners) text += Format("    {}:{}\n", listener.object->name(), listener.form.name());
        }
        return text;
    }

private:
    struct Listener {
        Ref<Object> object;
        AnyCallback handler;
        std::type_index form;
        bool operator==(const Listener& other) const { return handler.Equals(other.handler); }
    };
    std::map<T, List<Listener>> events;
};
template<class T> using IEventManager = EventManager<T>;

struct EventManagerBuilder {
    template<class T> static std::shared_ptr<IEventManager<T>> Build() { return std::make_shared<EventManager<T>>(); }
};

}
