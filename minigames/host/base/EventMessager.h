#pragma once
#include "engine/core/describe.h"
#include "minigames/host/base/ObjectPool.h"
#include "minigames/host/base/Singletons.h"

namespace tq::MiniGameBase {

using OnEvent = Callback<void(int key, Value param)>;

class IEventSink {
public:
    virtual ~IEventSink() = default;
    virtual void OnExcute(int code, Value context) = 0;
};

// Events by number, each with its listeners in the order of registering.
class EventMessager : public Singleton<EventMessager> {
public:
    class ListenerWrap : public IPoolable {
    public:
        std::shared_ptr<std::list<OnEvent>> mEventList;        // from its pool with the first listener

        bool Add(const OnEvent& listener);
        void Remove(const OnEvent& listener);
        void RemoveAll();
        bool IsEmpty() const { return !mEventList || mEventList->empty(); }
        // Whoever is registered while it lasts is called once; whoever is no longer registered is not.
        bool Fire(int key, const Value& param);
        bool firing() const { return firing_ > 0; }
        void Init() override { RemoveAll(); }
        void Reset() override;

    private:
        int firing_ = 0;
    };
    std::unordered_map<int, std::shared_ptr<ListenerWrap>> mAllListenerMap{50};

    bool Register(int key, const OnEvent& fun);                // false: it is there already
    void UnRegister(int key, const OnEvent& fun);
    void UnRegister(int key);
    bool Send(int key, const Value& param);                    // false: nobody listens
    void OnRecycled() { mAllListenerMap.clear(); }

    static bool SendEvent(int key, const Value& param) { return Instance().Send(key, param); }
    template<class T> static bool RegisterEvent(int key, Ref<T> sink) { return Instance().Register(key, OnEvent(sink, &T::OnExcute)); }
    template<class T> static void UnRegisterEvent(int key, Ref<T> sink) { Instance().UnRegister(key, OnEvent(sink, &T::OnExcute)); }
};

class MsgBody : public IPoolable, public std::enable_shared_from_this<MsgBody> {
public:
    bool Processed = false, ReuseAble = false;

    virtual int EventID() const { return id_; }
    virtual void EventID(int v) { id_ = v; }
    virtual void Recycle() { if (release_) release_(shared_from_this()); }
    void Init() override { Processed = false; }
    void Reset() override { Processed = false; }

    template<class T, class E> static std::shared_ptr<T> Allocate(E eventId) {
        auto body = ObjectPool::Acquire<T>();
        body->EventID(int(eventId));
        body->ReuseAble = true;
        body->release_ = [](std::shared_ptr<MsgBody> b) { ObjectPool::Release(std::static_pointer_cast<T>(b)); };
        return body;
    }

private:
    int id_ = 0;
    void (*release_)(std::shared_ptr<MsgBody>) = nullptr;      // to the pool of its own kind
};

}
