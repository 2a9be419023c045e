/*
 * Keeps idle items for reuse and leaves their making, ending and switching to a policy. Spawn
 * takes from the idle stack or has the policy create an item, and Unspawn puts it back. Items in
 * use are not tracked, so their holders must return them.
 */
#pragma once
#include "engine/core/callback.h"
#include "engine/core/log.h"

namespace Ulvatra {
using namespace engine;

// How a pool makes, ends, hands out and takes back its items. T is a reference that tests false for none.
template<class T> struct DelegatePoolPolicy {
    Callback<T()> onCreateFunc;
    Callback<void(T)> onDestroyFunc, onSpawnFunc, onUnspawnFunc;

    // Without a create callback this gives an empty T, which Spawn turns into an error.
    T Create() { return onCreateFunc ? onCreateFunc() : T(); }
    void Destroy(T item) { onDestroyFunc.Try(item); }
    void OnSpawned(T item) { onSpawnFunc.Try(item); }
    void OnUnspawned(T item) { onUnspawnFunc.Try(item); }
};
template<class T> struct DefaultPoolPolicy {
    std::shared_ptr<T> Create() { return std::make_shared<T>(); }
    void Destroy(const std::shared_ptr<T>&) {}
    void OnSpawned(const std::shared_ptr<T>&) {}
    void OnUnspawned(const std::shared_ptr<T>&) {}
};

// A stack of idle items.
template<class T, class Policy> class Pool {
public:
    explicit Pool(Policy policy = {}) : mPolicy(std::move(policy)) {}

    Policy& policy() { return mPolicy; }
    int size() const { return mCached.count(); }

    T Spawn() {
        // The latest returned goes out first: of three idle items, index 2 is taken.
        T item = mCached.empty() ? mPolicy.Create() : mCached.Take(size() - 1);
        if (!item) throw Error("the pool's policy made no item");
        mPolicy.OnSpawned(item);
        return item;
    }
    // Give each spawned item back once; a second return would list it twice and hand it to two
    // users.
    void Unspawn(T item) {
        if (!item) throw Error("no item to give back to the pool");
        mPolicy.OnUnspawned(item);
        mCached.Add(item);
    }
    // Counts idle items only: from two, Resize(5) creates three. A negative size acts as zero.
    void Resize(int wanted) {
        while (size() < wanted) mCached.Add(mPolicy.Create());
        while (size() > std::max(wanted, 0)) mPolicy.Destroy(mCached.Take(size() - 1));
    }
    void Free() { Resize(0); }

private:
    List<T> mCached;
    Policy mPolicy;
};

struct PoolBuilder {
    template<class T, class Policy> static Pool<T, Policy> Build(Policy policy) { return Pool<T, Policy>(std::move(policy)); }
};

}
