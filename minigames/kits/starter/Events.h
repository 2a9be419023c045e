#pragma once
#include "minigames/kits/starter/Singletons.h"
#include <typeindex>

// Three small buses; each game has tables of its own. Handlers run in the order of adding, as often as they were added; adding
// or removing while a message is sent counts from the next one. A handler's error passes to the sender.
namespace starter {

// ---- by text, with no argument or one --------------------------------------------------------------------------------------------

// False always means that the key has no handlers of that kind.
template<class T> class BaseEvtManager {
public:
    using Handler = Callback<void()>;
    using ObjHandler = Callback<void(Value)>;

protected:
    static bool AddEventCallback(const std::string& key, Handler h) { return Add(m_s_eventList, key, h); }
    static bool AddEventCallback(const std::string& key, ObjHandler h) { return Add(m_s_objEventList, key, h); }
    static bool RemoveEvent(const std::string& key, const Handler& h) { return Remove(m_s_eventList, key, h); }
    static bool RemoveEvent(const std::string& key, const ObjHandler& h) { return Remove(m_s_objEventList, key, h); }
    static bool TriggerEvent(const std::string& key) { return Trigger(m_s_eventList, key); }
    static bool TriggerEvent(const std::string& key, const Value& ctx) { return Trigger(m_s_objEventList, key, ctx); }
    static bool ClearEventCallback(const std::string& key) { return m_s_eventList.erase(key) > 0; }  // those without an argument

private:
    static bool Add(auto& table, const std::string& key, const auto& handler) {
        static const AtStage stopped(Stage::Stopped, [] {
            m_s_eventList.clear();
            m_s_objEventList.clear();
        });
        if (handler) table[key].Add(handler);
        return true;
    }
    static bool Remove(auto& table, const std::string& key, const auto& handler) {
        if (!table.contains(key)) return false;
        table[key].Remove(handler);
        if (!table[key]) table.erase(key);
        return true;
    }
    static bool Trigger(auto& table, const std::string& key, const auto&... ctx) {
        if (!table.contains(key)) return false;
        table[key](ctx...);
        return true;
    }

    static inline std::map<std::string, Event<>> m_s_eventList;
    static inline std::map<std::string, Event<Value>> m_s_objEventList;
};

//     MainCtxEvtManager::AddEvtListener(MainEventDefine::UPDATE_BALL_NUM, MainCtxEvtManager::ObjHandler(this, &Hud::OnBalls));
//     MainCtxEvtManager::PubEvt(MainEventDefine::UPDATE_BALL_NUM, ball);
template<class Game> class MainCtxEvtManager : public BaseEvtManager<MainCtxEvtManager<Game>> {
    using Base = BaseEvtManager<MainCtxEvtManager>;

public:
    static bool AddEvtListener(const std::string& evtId, auto handler) { return Base::AddEventCallback(evtId, handler); }
    static bool RemoveEvtListener(const std::string& evtId, auto handler) { return Base::RemoveEvent(evtId, handler); }
    static bool PubEvt(const std::string& evtId) { return Base::TriggerEvent(evtId); }
    static bool PubEvt(const std::string& evtId, const Value& ctx) { return Base::TriggerEvent(evtId, ctx); }
};

// ---- by text, with a list of values and an answer --------------------------------------------------------------------------------

// A name that nobody listens to is logged, unless the game's tag has a member quietEvents.
template<class Game> class EventMgr {
public:
    using Function = Callback<Value(List<Value>)>;

    static void RegisterEvent(const std::string& name, Function f) {
        static const AtStage stopped(Stage::Stopped, DelEventAll);
        events[name].Add(std::move(f));
    }
    static Value ExecuteEvent(const std::string& name, const List<Value>& values = {}) {  // the last handler's answer
        Value answer;
        if (events.contains(name))
            for (auto& f : List<Function>(events[name])) answer = f(values);
        else if constexpr (!requires { Game::quietEvents; }) LogInfo("不存在名为 " + name + " 的事件，请先添加再执行");
        return answer;
    }
    static void UnRegisterEvent(const std::string& name, const Function&) { DelEvent(name); }  // with all that listen to it
    static void DelEvent(const std::string& name) { events.erase(name); }
    static void DelEventAll() { events.clear(); }

private:
    static inline std::map<std::string, List<Function>> events;
};

// ---- by number, with typed arguments ---------------------------------------------------------------------------------------------

// Adding or removing a handler of other arguments than its number has is always an error. Checking makes one of the rest too:
// removing where nobody listens, and sending what doesn't fit.
enum class Misuse { Silent, Checking };

class TypedEvents {
public:
    template<class... A> using CallBack = Callback<void(A...)>;

    explicit TypedEvents(Misuse misuse) : checking_(misuse == Misuse::Checking) {}
    virtual ~TypedEvents() = default;

    template<class... A> void AddListener(int id, Callback<void(A...)> handler) {
        static_cast<Event<A...>&>(OnListenerAdding(id, typeid(handler))).Add(handler);
    }
    template<class... A> void RemoveListener(int id, Callback<void(A...)> handler) {
        if (auto* chain = OnListenerRemoving(id, typeid(handler))) static_cast<Event<A...>*>(chain)->Remove(handler);
        OnListenerRemoved(id);
    }
    template<class... A> void Broadcast(int id, A... arguments) {
        if (auto* chain = OnBroadcasting(id, typeid(CallBack<A...>))) (*static_cast<Event<A...>*>(chain))(arguments...);
    }

protected:
    virtual std::string NameOf(int id) const { return std::to_string(id); }  // in errors

private:
    struct Chain : AnyEvent {
        std::type_index type = typeid(void);  // of its handlers
    };
    AnyEvent& OnListenerAdding(int id, std::type_index type);
    AnyEvent* OnListenerRemoving(int id, std::type_index type);
    void OnListenerRemoved(int id);
    AnyEvent* OnBroadcasting(int id, std::type_index type);

    bool checking_;
    std::map<int, Chain> _eventDic;
};

//     EventManager::Instance().AddListener(EventDefine::AddCoin, EventManager::CallBack<int>(this, &Purse::OnCoins));
//     EventManager::Instance().Broadcast(EventDefine::AddCoin, 5);
template<class Game, Misuse misuse> class EventManager : public TypedEvents, public Singleton<EventManager<Game, misuse>> {
public:
    EventManager() : TypedEvents(misuse) {}
};

}
