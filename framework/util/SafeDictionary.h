/*
 * Wraps a std::map in one lock and hands out copies of its values, which stay usable after the
 * lock is released. Set, Remove and Clear also move a change counter, by which IterExe notices a
 * callback that alters the map.
 */
#pragma once
#include "engine/core/log.h"
#include <map>
#include <mutex>

namespace Common {

// A map that threads may share: each operation holds its lock from beginning to end.
template<class TKey, class TValue> class SafeDictionary {
public:
    // The capacity is ignored, as std::map has nothing to reserve.
    explicit SafeDictionary(int /*capacity*/ = 0) {}

    TValue operator[](const TKey& key) const {  // throws Error for an unknown key
        std::lock_guard lock(_Padlock);
        auto found = _Dictionary.find(key);
        if (found == _Dictionary.end()) throw engine::Error("The given key was not present in the dictionary.");
        return found->second;
    }
    void Set(const TKey& key, TValue value) {
        std::lock_guard lock(_Padlock);
        _Dictionary.insert_or_assign(key, std::move(value));
        ++changes;
    }
    bool TryGetValue(const TKey& key, TValue& value) const {
        std::lock_guard lock(_Padlock);
        auto found = _Dictionary.find(key);
        // An unknown key overwrites the caller's value with a default one.
        value = found == _Dictionary.end() ? TValue() : found->second;
        return found != _Dictionary.end();
    }
    bool ContainsKey(const TKey& key) const {
        std::lock_guard lock(_Padlock);
        return _Dictionary.contains(key);
    }
    void Remove(const TKey& key) {
        std::lock_guard lock(_Padlock);
        // erase returns 0 for an unknown key, so that doesn't count as a change.
        changes += int(_Dictionary.erase(key));
    }
    void Clear() {
        std::lock_guard lock(_Padlock);
        _Dictionary.clear();
        ++changes;
    }
    // `a` may read the map, not change it.
    template<class F> void IterExe(F&& a) const {
        std::lock_guard lock(_Padlock);
        for (auto i = _Dictionary.begin(), end = _Dictionary.end(); i != end; ++i) {
            int before = changes;
            a(i->first, i->second);
            // Checked before the iterator advances, since the callback may have erased the very
            // element it stands on.
            if (changes != before) throw engine::Error("The dictionary was changed while it was walked");
        }
    }

private:
    // Recursive, so that an IterExe callback can call the reading methods on its own thread
    // without deadlock.
    mutable std::recursive_mutex _Padlock;
    std::map<TKey, TValue> _Dictionary;
    int changes = 0;
};

}
