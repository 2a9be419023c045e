#include "minigames/host/base/EventMessager.h"
#include "engine/lua/lua.h"

namespace tq::MiniGameBase {
namespace {

// A script's table as an event sink; two calls of one table are equal.
struct SinkCall final : CallTarget {
    LuaTable sink;
    explicit SinkCall(LuaTable t) : sink(std::move(t)) {}
    void Invoke(void** a, void*) override {
        auto f = sink.Get("OnExcute");
        if (!f.If<LuaFunction>()) throw Error("no such function OnExcute");
        f.If<LuaFunction>()->Call({sink, *static_cast<int*>(a[0]), *static_cast<Value*>(a[1])});
    }
    bool Equals(const CallTarget& o) const override {
        auto* other = dynamic_cast<const SinkCall*>(&o);
        return other && other->sink == sink;
    }
    bool MainThreadOnly() const override { return true; }
};
OnEvent SinkOf(const LuaTable& sink) {
    OnEvent call;
    call.target = std::make_shared<SinkCall>(sink);
    return call;
}

}
}

DESCRIBE(tq::MiniGameBase::EventMessager) {
    auto instance = +[] { return std::shared_ptr<Self>(&Self::Instance(), [](auto*) {}); };
    engine::AddProperty(c, "Instance", engine::Field::Static | engine::Field::View, engine::MakeMethod<Self>("Instance", instance), nullptr);
    METHODS(SendEvent, Send)
    OVERLOAD(UnRegister, void(int, const tq::MiniGameBase::OnEvent&))
    OVERLOAD(UnRegister, void(int))
    METHODS(Register)
    METHOD(RegisterEvent, [](int key, engine::LuaTable sink) { return Self::Instance().Register(key, tq::MiniGameBase::SinkOf(sink)); })
    METHOD(UnRegisterEvent, [](int key, engine::LuaTable sink) { Self::Instance().UnRegister(key, tq::MiniGameBase::SinkOf(sink)); })
}

namespace tq::MiniGameBase {

static const AtStage stopping(Stage::Stopping, [] { EventMessager::Instance().OnRecycled(); });

bool EventMessager::ListenerWrap::Add(const OnEvent& listener) {
    if (!mEventList) mEventList = ObjectPool::AcquireLinkedList<OnEvent>();
    if (std::find(mEventList->begin(), mEventList->end(), listener) != mEventList->end()) return false;
    mEventList->push_back(listener);
    return true;
}
void EventMessager::ListenerWrap::Remove(const OnEvent& listener) {
    if (!mEventList) return;
    auto i = std::find(mEventList->begin(), mEventList->end(), listener);
    if (i != mEventList->end()) mEventList->erase(i);
}
void EventMessager::ListenerWrap::RemoveAll() { if (mEventList) mEventList->clear(); }
void EventMessager::ListenerWrap::Reset() {
    if (mEventList) ObjectPool::Release(mEventList), mEventList = nullptr;
    RemoveAll();
}

bool EventMessager::ListenerWrap::Fire(int key, const Value& param) {
    if (!mEventList) return false;
    struct Firing { int& n; explicit Firing(int& n) : n(++n) {} ~Firing() { --n; } } firing(firing_);
    std::vector<OnEvent> called;
    for (bool more = true; more;) {
        more = false;
        for (auto& listener : *mEventList) {
            if (std::find(called.begin(), called.end(), listener) != called.end()) continue;
            called.push_back(listener);
            OnEvent f = listener;
            f(key, param);
            more = true;
            break;                                             // the list may be another one now
        }
    }
    return true;
}

bool EventMessager::Register(int key, const OnEvent& fun) {
    auto& wrap = mAllListenerMap[key];
    if (!wrap) wrap = ObjectPool::Acquire<ListenerWrap>();
    if (wrap->Add(fun)) return true;
    LogWarning("Already Register Same Event:" + std::to_string(key));
    return false;
}
void EventMessager::UnRegister(int key, const OnEvent& fun) {
    auto i = mAllListenerMap.find(key);
    if (i == mAllListenerMap.end()) return;
    i->second->Remove(fun);
    if (i->second->IsEmpty()) UnRegister(key);
}
void EventMessager::UnRegister(int key) {
    auto i = mAllListenerMap.find(key);
    if (i == mAllListenerMap.end()) return;
    i->second->RemoveAll();
    if (i->second->firing()) return;                           // goes when the event has been sent, if nobody has come back
    auto wrap = i->second;
    mAllListenerMap.erase(i);
    ObjectPool::Release(wrap);
}
bool EventMessager::Send(int key, const Value& param) {
    auto i = mAllListenerMap.find(key);
    if (i == mAllListenerMap.end() || i->second->IsEmpty()) return false;
    auto wrap = i->second;
    std::exception_ptr error;
    try {
        wrap->Fire(key, param);
    } catch (...) {
        error = std::current_exception();
    }
    if (i = mAllListenerMap.find(key); i != mAllListenerMap.end() && i->second == wrap && wrap->IsEmpty()) UnRegister(key);
    if (error) std::rethrow_exception(error);
    return true;
}

}
