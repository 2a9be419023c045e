#pragma once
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
    // The listeners of one event. While it is being sent, one that leaves is only blanked, so that the walk keeps its place.
    class ListenerWrap : public IPoolable {
    public:
        std::shared_ptr<std::list<OnEvent>> mEventList;  // from its pool with the first listener

        bool Add(const OnEvent& listener);
        void Remove(const OnEvent& listener);
        void RemoveAll();
        bool IsEmpty() const;
        // Whoever is registered while it lasts is called once; whoever is no longer registered is not.
        bool Fire(int key, const Value& param);
        bool firing() const { return firing_ > 0; }
        void Init() override { RemoveAll(); }
        void Reset() override;

    private:
        void DropBlanks();
        int firing_ = 0;
    };
    std::unordered_map<int, std::shared_ptr<ListenerWrap>> mAllListenerMap{50};

    bool Register(int key, const OnEvent& fun);  // false: it is there already
    void UnRegister(int key, const OnEvent& fun);
    void UnRegister(int key);
    bool Send(int key, const Value& param);  // false: nobody listens
    void OnRecycled();                       // forgets all listeners, also those that an event on its way hasn't reached yet

    static bool SendEvent(int key, const Value& param) { return Instance()->Send(key, param); }
    static bool RegisterEvent(int key, Ref<IEventSink> sink) { return Instance()->Register(key, {sink, &IEventSink::OnExcute}); }
    static void UnRegisterEvent(int key, Ref<IEventSink> sink) { Instance()->UnRegister(key, {sink, &IEventSink::OnExcute}); }

private:
    void DropIfEmpty(int key);
};

// What an event carries, lent by the pool of its kind: auto body = MsgBody::Allocate<CoinMsg>(Events::Coin);
class MsgBody : public IPoolable, public std::enable_shared_from_this<MsgBody> {
public:
    bool Processed = false, ReuseAble = false;

    template<class T, class E> static std::shared_ptr<T> Allocate(E eventId) {
        auto body = ObjectPool::Acquire<T>();
        body->EventID(int(eventId));
        body->ReuseAble = true;
        body->release_ = [](std::shared_ptr<MsgBody> lent) { ObjectPool::Release(std::static_pointer_cast<T>(lent)); };
        return body;
    }

    virtual int EventID() const { return id_; }
    virtual void EventID(int v) { id_ = v; }
    virtual void Recycle();
    void Init() override { Processed = false; }
    void Reset() override { Processed = false; }

private:
    int id_ = 0;
    void (*release_)(std::shared_ptr<MsgBody>) = nullptr;  // none: it wasn't lent
};

}
