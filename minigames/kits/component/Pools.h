#pragma once
#include "engine/core/list.h"
#include <map>
#include <memory>
#include <mutex>
#include <queue>
#include <set>
#include <stack>
#include <unordered_set>

// Containers and plain objects to borrow and give back, on any thread. Idle containers are empty, so one set serves all copies.
namespace trelm {
using namespace engine;

// The idle and the lent items of one pool; what was freed last is lent first.
template<class T, class Pool> class Lender {
protected:
    using Item = std::shared_ptr<T>;

    static Item Lend(const auto& make, size_t shelf = 0) {
        const std::lock_guard guard(lock);
        auto& idle = free[shelf];
        if (idle.empty()) idle.push_back(make());
        const Item item = std::move(idle.back());
        idle.pop_back();
        return *busy.insert(item).first;
    }
    static void TakeBack(const Item& item, const char* kind, const char* parameter, const auto& clear, size_t shelf = 0) {
        const std::lock_guard guard(lock);
        if (!busy.erase(item)) throw Error(Format("The {} to free is not in use by the pool. ({})", kind, parameter));
        clear(*item);
        free[shelf].push_back(item);
    }
    static void Empty(T& container) {
        if constexpr (requires { container.clear(); }) container.clear();
        else
            while (!container.empty()) container.pop();
    }

private:
    static inline std::recursive_mutex lock;
    static inline std::map<size_t, std::vector<Item>> free;  // arrays have a shelf for each length
    static inline std::set<Item> busy;
};

#define TRELM_COLLECTION_POOL(Name, Container, kind, parameter, Filled, add)                                          \
    template<class T> struct Name : Lender<Container<T>, Name<T>> {                                                   \
        static auto New() {                                                                                           \
            return Name::Lend([] { return std::make_shared<Container<T>>(); });                                       \
        }                                                                                                             \
        static void Free(const std::shared_ptr<Container<T>>& c) { Name::TakeBack(c, kind, parameter, Name::Empty); } \
    };                                                                                                                \
    template<class T> void Free(const std::shared_ptr<Container<T>>& c) { Name<T>::Free(c); }                         \
    template<class Source> auto Filled(const Source& source) {                                                        \
        auto c = Name<std::ranges::range_value_t<Source>>::New();                                                     \
        for (auto& item : source) c->add(item);                                                                       \
        return c;                                                                                                     \
    }
TRELM_COLLECTION_POOL(TrelmListPool, List, "list", "list", ToListPooled, Add)
TRELM_COLLECTION_POOL(HashSetPool, std::unordered_set, "sarnh set", "HashSet", ToHashSetPooled, insert)
TRELM_COLLECTION_POOL(QueuePool, std::queue, "queue", "queue", ToQueuePooled, push)
TRELM_COLLECTION_POOL(StackPool, std::stack, "stack", "stack", ToStackPooled, push)
#undef TRELM_COLLECTION_POOL

template<class K, class V> struct DictionaryPool : Lender<std::map<K, V>, DictionaryPool<K, V>> {
    static auto New(const std::map<K, V>& source = {}) {
        auto dictionary = DictionaryPool::Lend([] { return std::make_shared<std::map<K, V>>(); });
        *dictionary = source;
        return dictionary;
    }
    static void Free(const std::shared_ptr<std::map<K, V>>& d) {
        DictionaryPool::TakeBack(d, "dictionary", "dictionary", DictionaryPool::Empty);
    }
};
template<class K, class V> void Free(const std::shared_ptr<std::map<K, V>>& d) { DictionaryPool<K, V>::Free(d); }

template<class T> struct ArrayPool : Lender<std::vector<T>, ArrayPool<T>> {
    static auto New(int length) {
        if (length < 0) throw Error("an array has no negative length");
        return ArrayPool::Lend([&] { return std::make_shared<std::vector<T>>(length); }, length);
    }
    static void Free(const std::shared_ptr<std::vector<T>>& array) {
        ArrayPool::TakeBack(
            array, "array", "array", [](auto& a) { a.assign(a.size(), T()); }, array ? array->size() : 0);
    }
};
template<class T> void Free(const std::shared_ptr<std::vector<T>>& array) { ArrayPool<T>::Free(array); }
template<class Source> auto ToArrayPooled(const Source& source) {
    auto array = ArrayPool<std::ranges::range_value_t<Source>>::New(int(std::ranges::distance(source)));
    std::ranges::copy(source, array->begin());
    return array;
}

// Items come back as they were left.
template<class T> struct ManualPool : Lender<T, ManualPool<T>> {
    static auto New(const auto& constructor) { return ManualPool::Lend(constructor); }
    static void Free(const std::shared_ptr<T>& item) {
        ManualPool::TakeBack(item, "item", "item", [](T&) {});
    }
};

// Items that are told when they go out and come back.
template<class T>
concept IPoolable = requires(T item) {
    item.New();
    item.Free();
};
template<IPoolable T> struct GenericPool : Lender<T, GenericPool<T>> {
    static auto New(const auto& constructor) {
        auto item = GenericPool::Lend(constructor);
        item->New();
        return item;
    }
    static void Free(const std::shared_ptr<T>& item) {
        GenericPool::TakeBack(item, "item", "item", [](T& t) { t.Free(); });
    }
};

}
