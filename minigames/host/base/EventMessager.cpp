/*
 * Sends numbered events to listeners that may register, leave or send again while they are being
 * called. EventMessager keeps a ListenerWrap for each number, made at the first Register and given
 * back to the pool when its last listener has gone. Fire walks the live list; meanwhile removal
 * only blanks an entry, and the blanks are dropped when the outermost sending ends. Lua tables
 * take part as TableSink, which calls their OnExcute.
 */
#include "minigames/host/base/EventMessager.h"
#include "minigames/host/base/LuaBase.h"

namespace tq::MiniGameBase {
namespace {

// A script's table as an event sink; two of one table are equal.
struct TableSink final : CallTarget {
    LuaTable table;

    explicit TableSink(LuaTable t) : table(std::move(t)) {}
    void Invoke(void** arguments, void*) override {
        // The arguments come as untyped pointers in the order of OnEvent: the key, then the value.
        // A table without OnExcute makes CallOwn throw.
        CallOwn(table, "OnExcute", {*static_cast<int*>(arguments[0]), *static_cast<Value*>(arguments[1])});
    }
    // UnRegisterEvent wraps the table in a new sink, so the registered one can be found only by
    // comparing tables.
    bool Equals(const CallTarget& other) const override {
        auto* sink = dynamic_cast<const TableSink*>(&other);
        return sink && sink->table == table;
    }
    bool MainThreadOnly() const override { return true; }

    static OnEvent Of(const LuaTable& table) {
        OnEvent listener;
        listener.target = std::make_shared<TableSink>(table);
        return listener;
    }
};

// Runs when the scope is left, also by a listener's error.
template<class F> struct Finally {
    F run;
    ~Finally() { run(); }
};

}
}

DESCRIBE(tq::MiniGameBase::EventMessager) {
    using namespace tq::MiniGameBase;
    VIEWS(Instance)
    METHODS(Register, Send, SendEvent, OnRecycled)
    OVERLOAD(UnRegister, void(int, const OnEvent&))
    OVERLOAD(UnRegister, void(int))
    METHOD(RegisterEvent, [](int key, LuaTable sink) { return Self::Instance()->Register(key, TableSink::Of(sink)); })
    METHOD(UnRegisterEvent, [](int key, LuaTable sink) { Self::Instance()->UnRegister(key, TableSink::Of(sink)); })
}
DESCRIBE(tq::MiniGameBase::MsgBody) {
    FIELDS(Processed, ReuseAble)
    PROPERTIES(EventID)
    METHODS(Recycle)
}

namespace tq::MiniGameBase {

// ---- the listeners of one event --------------------------------------------------------------------------------------------------

bool EventMessager::ListenerWrap::Add(const OnEvent& listener) {
    if (!mEventList) mEventList = ObjectPool::AcquireLinkedList<OnEvent>();
    if (std::count(mEventList->begin(), mEventList->end(), listener)) return false;
    mEventList->push_back(listener);
    return true;
}

void EventMessager::ListenerWrap::Remove(const OnEvent& listener) {
    if (!mEventList) return;
    // Works with a copy of the listener: a reference into this very list would turn blank at the
    // first match, and the comparison would go wrong after it.
    std::replace(mEventList->begin(), mEventList->end(), OnEvent(listener), OnEvent());
    DropBlanks();
}

void EventMessager::ListenerWrap::RemoveAll() {
    if (!mEventList) return;
    std::fill(mEventList->begin(), mEventList->end(), OnEvent());
    DropBlanks();
}

void EventMessager::ListenerWrap::DropBlanks() {
    if (!firing()) mEventList->remove(OnEvent());
}

bool EventMessager::ListenerWrap::IsEmpty() const {
    // Blanks don't count, so a wrap can be empty while its list still has entries.
    return !mEventList || std::none_of(mEventList->begin(), mEventList->end(), [](auto& listener) { return bool(listener); });
}

void EventMessager::ListenerWrap::Reset() {
    if (mEventList) ObjectPool::Release(std::exchange(mEventList, nullptr));
}

bool EventMessager::ListenerWrap::Fire(int key, const Value& param) {
    if (!mEventList) return false;
    auto called = ObjectPool::AcquireList<OnEvent>();
    ++firing_;
    Finally done{[&] {
        // The count goes down first, because DropBlanks does nothing while it is above 0. In a
        // nested sending it stays above 0, and the outer walk keeps its place.
        --firing_;
        DropBlanks();
        ObjectPool::Release(called);
    }};
    // Entries from place early on were added during this walk. If A of [A, B, C] leaves and
    // registers again in its call, the list is [blank, B, C, A]: the A at place 3 has been called
    // and is skipped, while a new D there would be called.
    size_t early = mEventList->size(), place = 0;
    for (auto& listener : *mEventList) {
        bool cameBack = place++ >= early && called->Contains(listener);
        if (!listener || cameBack) continue;
        called->Add(listener);
        listener(key, param);
    }
    return true;
}

// ---- all events ------------------------------------------------------------------------------------------------------------------

bool EventMessager::Register(int key, const OnEvent& fun) {
    auto& wrap = mAllListenerMap[key];
    if (!wrap) wrap = ObjectPool::Acquire<ListenerWrap>();
    if (wrap->Add(fun)) return true;
    LogWarning(Format("Already Register Same Event:{}", key));
    return false;
}

void EventMessager::UnRegister(int key, const OnEvent& fun) {
    if (mAllListenerMap.contains(key)) mAllListenerMap[key]->Remove(fun);
    DropIfEmpty(key);
}

void EventMessager::UnRegister(int key) {
    if (mAllListenerMap.contains(key)) mAllListenerMap[key]->RemoveAll();
    DropIfEmpty(key);
}

bool EventMessager::Send(int key, const Value& param) {
    auto found = mAllListenerMap.find(key);
    if (found == mAllListenerMap.end() || found->second->IsEmpty()) return false;
    // A copy, because a listener may empty the map through OnRecycled while the wrap is still
    // firing.
    auto wrap = found->second;
    Finally done{[&] { DropIfEmpty(key); }};
    return wrap->Fire(key, param);
}

void EventMessager::OnRecycled() {
    // The map is emptied before the walk. A wrap that is firing blanks its entries, so its walk
    // finds nobody more to call.
    for (auto& [key, wrap] : std::exchange(mAllListenerMap, {})) wrap->RemoveAll();
}

// One that is being sent goes afterwards, if nobody has come back by then.
void EventMessager::DropIfEmpty(int key) {
    auto found = mAllListenerMap.find(key);
    // A wrap that is firing must not go back to the pool, as its list is still being walked; Send
    // calls this again when it is done.
    if (found == mAllListenerMap.end() || !found->second->IsEmpty() || found->second->firing()) return;
    ObjectPool::Release(found->second);
    mAllListenerMap.erase(found);
}

void MsgBody::Recycle() {
    if (release_) release_(shared_from_this());
}

}
