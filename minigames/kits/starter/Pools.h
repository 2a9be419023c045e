#pragma once
#include "engine/core/list.h"
#include "engine/core/object.h"
#include <functional>
#include <map>
#include <memory>
#include <queue>

// Lent things come back to be lent again.
namespace starter {
using namespace engine;

class IObjectPool {
public:
    virtual ~IObjectPool() = default;
};

// First in, first out; nobody notes what is out.
template<class T> class QueuePool : public IObjectPool {
public:
    using Item = std::shared_ptr<T>;

    QueuePool(std::function<Item()> func, int initPoolSize) : Func(std::move(func)) { QueuePool::Init(initPoolSize); }
    int Count() const { return int(m_UnusedObjects.size()); }
    virtual Item Alloc() {
        if (m_UnusedObjects.empty()) return Func();
        Item oldest = std::move(m_UnusedObjects.front());
        m_UnusedObjects.pop();
        return oldest;
    }
    virtual void Recycle(Item t) {
        if (t) m_UnusedObjects.push(std::move(t));
    }

protected:
    virtual void Init(int initPoolSize) {
        for (int i = 0; i < initPoolSize; ++i) m_UnusedObjects.push(Func());
    }
    std::function<Item()> Func;
    std::queue<Item> m_UnusedObjects;
};

// One pool of T for each game. Collections come back empty, other objects as they were left.
template<class Game, class T, bool Collection = false> class GamePool {
public:
    static std::shared_ptr<T> Get() { return _Pool().Alloc(); }
    static void Recycle(const std::shared_ptr<T>& element) {
        if constexpr (Collection) {
            if (!element) throw Error("there is no collection to recycle");
            element->clear();
        }
        _Pool().Recycle(element);
    }

private:
    static QueuePool<T>& _Pool() {
        static QueuePool<T> pool([] { return std::make_shared<T>(); }, 0);
        return pool;
    }
};

// Gives a game's namespace the whole family: auto cells = ListPoolStatic<int>::Get();
#define CARRY_QUEUE_POOLS(Game)                                                              \
    template<class T> using ObjectPool = starter::QueuePool<T>;                              \
    template<class T> using ObjectPoolStatic = starter::GamePool<Game, T>;                   \
    template<class T> using ListPoolStatic = starter::GamePool<Game, engine::List<T>, true>; \
    template<class K, class V> using DictionaryPoolStatic = starter::GamePool<Game, std::map<K, V>, true>

template<class T> class ObjectPoolContainer {
public:
    T Item{};
    bool Used = false;
    void Consume() { Used = true; }
    void Release() { Used = false; }
};

// Knows what is out, and goes round its containers. T is a Ref: one whose object has been destroyed costs its container.
template<class T> class TrackedPool {
public:
    using Container = std::shared_ptr<ObjectPoolContainer<T>>;
    TrackedPool(std::function<T()> factoryFunc, int initialSize) : m_factoryFunc(std::move(factoryFunc)) {
        for (int i = 0; i < initialSize; ++i) CreateConatiner();
    }

    T GetItem() {
        Container found;
        List<Container> gone;
        for (int i = 0, n = Count(); i < n && !found; ++i) {
            if (++m_lastIndex > n - 1) m_lastIndex = 0;
            auto& c = m_list[m_lastIndex];
            if (c->Used) continue;
            if (c->Item) found = c;
            else gone.Add(c);
        }
        for (auto& c : gone) m_list.Remove(c);
        if (!found) found = CreateConatiner();
        found->Consume();
        m_lookupDic[found->Item] = found;
        return found->Item;
    }
    void ReleaseItem(const T& item) {
        auto i = m_lookupDic.find(item);
        if (i == m_lookupDic.end()) return LogWarning("This object pool does not contain the item provided: " + item->name());
        i->second->Release();
        m_lookupDic.erase(i);
    }
    void Clear() { m_lookupDic.clear(); }  // what is out stays out for ever
    int Count() const { return m_list.count(); }
    int CountUsedItems() const { return int(m_lookupDic.size()); }
    List<Container>& GetObjPoolContainerList() { return m_list; }

private:
    Container CreateConatiner() {
        auto c = std::make_shared<ObjectPoolContainer<T>>();
        c->Item = m_factoryFunc();
        m_list.Add(c);
        return c;
    }
    List<Container> m_list;
    std::map<T, Container> m_lookupDic;
    std::function<T()> m_factoryFunc;
    int m_lastIndex = 0;
};

}
