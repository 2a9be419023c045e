#pragma once
#include "minigames/kits/component/TrelmGame.h"

namespace trelm {

// The event bus. An event is a text and a target, which is the hub unless one is given; a typed event's text is the name of its
// value's type and an extra key. Delivery goes to those who were subscribed when it began, in the order in which they came.
class DelegateMgr : public TrelmMonoSingleton {
public:
    using Text = const std::string&;

    void SubAcion(Ref<Object> subscriber, const Callback<void()>& f, Text key, Ref<Object> target = {});
    void UnSubAction(Ref<Object> subscriber, const Callback<void()>& f, Text key, Ref<Object> target = {});
    void FireAction(Text key, Ref<Object> target = {});
    void UnSubAll(Ref<Object> subscriber);

    // A subscriber has one handler for a typed event: its first. That of SubAsync answers with the routine that it has started.
    template<class T> void Sub(Ref<Object> subscriber, Callback<void(T)> f, Text extraKey = "", Ref<Object> target = {}) {
        _SubCore(subscriber, f, false, TypedKey(typeOf<T>, extraKey, target));
    }
    template<class T> void SubAsync(Ref<Object> subscriber, Callback<RoutineHandle(T)> f, Text extraKey = "", Ref<Object> target = {}) {
        _SubCore(subscriber, f, true, TypedKey(typeOf<T>, extraKey, target));
    }
    template<class T> void UnSub(Ref<Object> subscriber, Text extraKey = "", Ref<Object> target = {}) {
        Leave(subscriber, TypedKey(typeOf<T>, extraKey, target), nullptr);
    }
    template<class T> void Fire(T value, Text extraKey = "", Ref<Object> target = {}) {
        Deliver(TypedKey(typeOf<T>, extraKey, target), &value);
    }
    // Runs until all the handlers' routines have ended; none when nobody listens.
    template<class T> RoutineHandle FireAsync(T value, Text extraKey = "", Ref<Object> target = {}) {
        auto started = Deliver(TypedKey(typeOf<T>, extraKey, target), &value);
        return started ? StartRoutine(WhenAll(*started)) : nullptr;
    }

    void OnDestroy() override;

private:
    struct Key {
        const Type* type;  // none: a plain event
        std::string text;
        int target;
        auto operator<=>(const Key&) const = default;
    };
    struct Subscription {
        int subscriber;
        std::vector<AnyCallback> handlers;
        bool startsRoutine = false;
    };

    Key PlainKey(Text key, const Ref<Object>& target) const;
    Key TypedKey(const Type& type, Text extraKey, const Ref<Object>& target) const;
    Subscription& Join(const Ref<Object>& subscriber, const Key& key);
    void _SubCore(const Ref<Object>& subscriber, const AnyCallback& f, bool startsRoutine, const Key& key);
    void Leave(const Ref<Object>& subscriber, const Key& key, const AnyCallback* only);
    std::optional<List<RoutineHandle>> Deliver(const Key& key, void* value);
    static Routine WhenAll(List<RoutineHandle> routines);

    std::map<Key, std::vector<Subscription>> events_;
    std::map<int, std::set<Key>> keysDict;  // by subscriber
};

struct AllDelegate {
    struct GameEntry {
        int currentLevel = 0;
    };
};

}
