#pragma once
#include "minigames/kits/shell_a/Copy.h"
#include <typeindex>

namespace shella {

// The event bus of a level, by the game's EventKey. A key has handlers of one kind at a time; a wrong one is logged and left out.
//
//     copy.events->AddEvent(EventKey::EventShowDel, EventManager::CallBack<>(this, &DelArea::ShowDel));
//     copy.events->TriggerEvent(EventKey::EventShowDel);
//
// A message goes to those that listened when it was sent, in the order of adding. A handler's error ends it and passes to the sender.
class EventManager : public Component {
public:
    template<class... A> using CallBack = Callback<void(A...)>;
    template<class R, class... A> using CallBackR = Callback<R(A...)>;

    void Awake() override { Copy::Of(*this).events = this; }
    template<class Key, class F> void AddEvent(Key key, const Callback<F>& handler) { Add(int(key), typeid(F), handler); }
    template<class Key, class F> void DelEvent(Key key, const Callback<F>& handler) { Remove(int(key), EnumName(key), typeid(F), handler); }
    template<class Key, class... A> void TriggerEvent(Key key, A... arguments) {
        for (auto& handler : Handlers(int(key), EnumName(key), typeid(void(A...)))) Typed<void(A...)>(handler)(arguments...);
    }
    template<class R, class Key, class... A> R AskEvent(Key key, A... arguments) {  // the last handler's answer
        R answer{};
        for (auto& handler : Handlers(int(key), EnumName(key), typeid(R(A...)))) answer = Typed<R(A...)>(handler)(arguments...);
        return answer;
    }

private:
    struct Entry {
        std::type_index type = typeid(void);  // of its handlers
        List<AnyCallback> handlers;
    };
    template<class F> static Callback<F> Typed(const AnyCallback& handler) {
        Callback<F> typed;
        typed.target = handler.target;
        return typed;
    }
    void Add(int key, std::type_index type, const AnyCallback& handler);
    void Remove(int key, const char* name, std::type_index type, const AnyCallback& handler);
    List<AnyCallback> Handlers(int key, const char* name, std::type_index type) const;

    std::map<int, Entry> eventDic;
};

}
