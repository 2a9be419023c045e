#pragma once
#include "engine/core/scene.h"
#include <deque>

namespace tqombrikel {
using namespace engine;

// Who has which of so many places in a job's arrays. The place that was freed first goes first.
class Slots {
public:
    explicit Slots(int capacity = 0) : capacity_(capacity) {}

    int used() const { return _emptyIndex; }  // none from here on was ever handed out

    // −1: it has none.
    int Find(const Ref<Transform>& owner) const { return indexCacheDic.contains(owner) ? indexCacheDic.at(owner) : -1; }

    // The one that it has already, or a new one. −1: all are taken.
    int Take(const Ref<Transform>& owner) {
        if (int own = Find(owner); own >= 0) return own;
        if (_indexPool.empty()) return _emptyIndex < capacity_ ? indexCacheDic[owner] = _emptyIndex++ : -1;
        int slot = indexCacheDic[owner] = _indexPool.front();
        _indexPool.pop_front();
        return slot;
    }

    // The one that it had, or −1.
    int Free(const Ref<Transform>& owner) {
        int slot = Find(owner);
        if (slot < 0) return -1;
        indexCacheDic.erase(owner);
        _indexPool.push_back(slot);
        return slot;
    }

private:
    int capacity_, _emptyIndex = 0;
    std::deque<int> _indexPool;
    std::map<Ref<Transform>, int> indexCacheDic;
};

}
