#pragma once
#include "engine/core/describe.h"
#include "minigames/kits/starter/Singletons.h"
#include <any>
#include <typeindex>

// Three small buses. A game has tables of its own through its tag or its manager's class. Handlers run in the order of adding;
// adding or removing while a message is sent counts from the next one.
namespace starter {
using namespace engine;

// By text, with no argument or one:
//     class MainCtxEvtManager : public BaseEvtManager<MainCtxEvtManager> {};
//     MainCtxEvtManager::PubEvt(MainEventDefine::UPDATE_BALL_NUM, ball);
template<class T> class BaseEvtManager {
public:
    using Handler = Callback<void()>;
    using ObjHandler = Callback<void(Value)>;

    static bool AddEvtListener(const std::string& evtId, Handler h) { return Tables(), m_s_eventList[evtId].Add(std::move(h)), true; }
    static bool AddEvtListener(const std::string& evtId, ObjHandler h) { return Tables(), m_s_objEventList[evtId].Add(std::move(h)), true; }
    static bool RemoveEvtListener(const std::string& evtId, const Handler& h) { return Remove(m_s_eventList, evtId, h); }
    static bool RemoveEvtListener(const std::string& evtId, const ObjHandler& h) { return Remove(m_s_objEventList, evtId, h); }
    static bool ClearEventCallback(const std::string& evtId) { return m_s_eventList.erase(evtId) > 0; }    // those without an argument
    static bool PubEvt(const std::string& evtId) {
        auto i = m_s_eventList.find(evtId);
        if (i == m_s_eventList.end()) return false;
        i->second();
        return true;
    }
    static bool PubEvt(const std::string& evtId, const Value& ctx) {
        auto i = m_s_objEventList.find(evtId);
        if (i == m_s_objEventList.end()) return false;
        i->second(ctx);
        return true;
    }

protected:
    static inline std::map<std::string, Event<>> m_s_eventList;
    static inline std::map<std::string, Event<Value>> m_s_objEventList;

private:
    static void Tables() { static const AtStage stopped(Stage::Stopped, [] { m_s_eventList.clear(), m_s_objEventList.clear(); }); }
    static bool Remove(auto& table, const std::string& evtId, const auto& h) {
        auto i = table.find(evtId);
        if (i == table.end()) return false;
        i->second.Remove(h);
        if (!i->second) table.erase(i);
        return true;
    }
};

// By text, with a list of values and an answer: that of the last handler.
template<class Game> class EventMgr {
public:
    using Function = Callback<Value(List<Value>)>;

    static void RegisterEvent(const std::string& name, Function f) {
        static const AtStage stopped(Stage::Stopped, DelEventAll);
        events[name].Add(std::move(f));
    }
    static Value ExecuteEvent(const std::string& name, const List<Value>& values = {}) {
        auto i = events.find(name);
        if (i == events.end()) return LogInfo("不存在名为 " + name + " 的事件，请先添加再执行"), Value();
        Value answer;
        for (auto& f : List<Function>(i->second)) answer = f(values);
        return answer;
    }
    static void UnRegisterEvent(const std::string& name, const Function&) { DelEvent(name); }      // with all that listen to it
    static void DelEvent(const std::string& name) { events.erase(name); }
    static void DelEventAll() { events.clear(); }

private:
    static inline std::map<std::string, List<Function>> events;
};

// By number, with up to five typed arguments; all handlers of one number take the same. Checking: what doesn't fit is an
// error everywhere, else only when adding and removing.
template<class Game, bool Checking = false> class EventManager : public Singleton<EventManager<Game, Checking>> {
public:
    template<class... A> using CallBack = Callback<void(A...)>;

    template<class... A> void AddListener(int id, Callback<void(A...)> h) {
        auto& chain = _eventDic[id];
        if (!chain.event.has_value()) chain.event = Event<A...>(), chain.type = typeid(Event<A...>);
        if (chain.type != typeid(Event<A...>))
            throw Error(Format("尝试为事件{}添加不同类型的委托，当前事件所对应的委托是{}，要添加的委托类型为{}", id, chain.type.name(), typeid(Event<A...>).name()));
        std::any_cast<Event<A...>>(&chain.event)->Add(std::move(h));
    }
    template<class... A> void RemoveListener(int id, const Callback<void(A...)>& h) {
        auto i = _eventDic.find(id);
        if (i == _eventDic.end()) {
            if constexpr (Checking) throw Error(Format("移除监听错误：没有事件码{}", id));
            return;
        }
        auto* event = std::any_cast<Event<A...>>(&i->second.event);
        if (!event)
            throw Error(Format("移除监听错误：尝试为事件{}移除不同类型的委托，当前委托类型为{}，要移除的委托类型为{}", id, i->second.type.name(), typeid(Event<A...>).name()));
        event->Remove(h);
        if (!*event) _eventDic.erase(i);
    }
    template<class... A> void Broadcast(int id, A... a) {
        auto i = _eventDic.find(id);
        if (i == _eventDic.end()) return;
        auto* event = std::any_cast<Event<A...>>(&i->second.event);
        if (event) (*event)(a...);
        else if constexpr (Checking) throw Error(Format("广播事件错误：事件{}对应委托具有不同的类型", id));
    }

private:
    struct Chain { std::any event; std::type_index type = typeid(void); };
    std::map<int, Chain> _eventDic;
};

}
