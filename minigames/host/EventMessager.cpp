#include "minigames/host/EventMessager.h"

DESCRIBE(tq::MiniGameBase::EventMessager) {
    METHODS(SendEvent)
    METHOD(Register, [](int key, tq::MiniGameBase::OnEvent f) { return Self::Instance().Register(key, f); })
    METHOD(UnRegister, [](int key, tq::MiniGameBase::OnEvent f) { Self::Instance().UnRegister(key, f); })
    METHOD(Send, [](int key, engine::Value param) { return Self::Instance().Send(key, param); })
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
