#pragma once
#include "engine/core/callback.h"
#include <list>
#include <memory>
#include <set>
#include <typeindex>
#include <unordered_map>

// One process-wide stack of spare objects for each type:
//
//     auto item = ObjectPool::Acquire<TimeItem>();        runs its Init()
//     ObjectPool::Release(item);                          runs its Reset()
//     auto list = ObjectPool::AcquireList<int>();         released lists are empty again
namespace tq::MiniGameBase {
using namespace engine;

std::string TypeName(std::type_index type);  // without its namespace, for messages

struct IPoolable {
    virtual ~IPoolable() = default;
    virtual void Init() = 0;   // taken from the pool
    virtual void Reset() = 0;  // put back
};

template<class T> class BaseObjectPool {
public:
    using Item = std::shared_ptr<T>;
    std::vector<Item> Items;  // the last one goes first

    virtual ~BaseObjectPool() = default;
    virtual int Count() const { return int(Items.size()); }
    virtual void Count(int value) {
        size_t wanted = size_t(std::max(value, 0));
        Items.reserve(wanted);
        while (Items.size() < wanted) Items.push_back(Allocate());
        Items.resize(wanted);
    }
    virtual void SetMinCount(int count) {
        if (Count() < count) Count(count);
    }
    virtual int Capacity() const { return int(Items.capacity()); }
    virtual void Capacity(int value) {
        if (value < Count()) Count(value);
        std::vector<Item> exact;
        exact.reserve(size_t(std::max(value, 0)));
        exact.insert(exact.end(), Items.begin(), Items.end());
        Items.swap(exact);
    }
    virtual Item Acquire() {
        if (Items.empty()) return Allocate();
        Item item = std::move(Items.back());
        Items.pop_back();
        return item;
    }
    virtual Item Allocate() = 0;
    virtual void Release(Item item) { Items.push_back(std::move(item)); }
    virtual std::string GetDetails() const { return Format("{} (Count = {}, Capacity = {})", TypeName(typeid(T)), Count(), Capacity()); }
};

template<class T> class SimpleObjectPool : public BaseObjectPool<T> {
public:
    std::shared_ptr<T> Allocate() override { return std::make_shared<T>(); }
};

namespace ObjectPool {

template<class T> SimpleObjectPool<T>& Pool() {
    static SimpleObjectPool<T> pool;
    return pool;
}

constexpr const char* NotClearError = " They must be cleared before being released to the pool and not modified after that.";

template<class T> std::shared_ptr<T> Acquire() {
    auto item = Pool<T>().Acquire();
    if constexpr (std::derived_from<T, IPoolable>) item->Init();
    return item;
}
template<class T> void Acquire(std::shared_ptr<T>& item) { item = Pool<T>().Acquire(); }  // without Init
template<class T>
requires std::derived_from<T, IPoolable>
void Release(const std::shared_ptr<T>& item) {
    item->Reset();
    Pool<T>().Release(item);
}
template<class T>
requires std::derived_from<T, IPoolable>
void ReleaseAndForget(std::shared_ptr<T>& item) {
    if (auto gone = std::exchange(item, nullptr)) Release(gone);
}

template<class T> auto AcquireList() { return Pool<List<T>>().Acquire(); }
template<class T> auto AcquireSet() { return Pool<std::set<T>>().Acquire(); }
template<class T> auto AcquireLinkedList() { return Pool<std::list<T>>().Acquire(); }
inline auto AcquireStringBuilder() { return Pool<std::string>().Acquire(); }
template<class C>
requires(!std::derived_from<C, IPoolable>) void Release(const std::shared_ptr<C>& collection) {
    collection->clear();
    Pool<C>().Release(collection);
}
inline std::string ReleaseToString(const std::shared_ptr<std::string>& builder) {
    std::string text = *builder;
    Release(builder);
    return text;
}

// The result of the first call, as long as the very same function object is passed.
template<class T> T GetCachedResult(const Callback<T()>& function) {
    static std::unordered_map<std::type_index, std::pair<std::shared_ptr<CallTarget>, T>> results;
    if (!function) throw Error("GetCachedResult needs a function");
    auto& target = *function.target;
    std::type_index key(typeid(target));
    if (auto i = results.find(key); i != results.end()) {
        if (i->second.first == function.target) return i->second.second;
        LogWarning(
            Format("GetCachedResult<{}> was previously called on {} with a different target. This likely means that a new delegate "
                   "is being passed into every call so it can't actually return the same cached object.",
                   TypeName(typeid(T)), TypeName(key)));
    }
    T result = function();
    results.insert_or_assign(key, std::pair(function.target, result));
    return result;
}

}
}
