#pragma once
#include "engine/core/log.h"
#include "engine/core/math.h"
#include <map>
#include <memory>
#include <vector>

namespace tq::MiniGameBase {
using namespace engine;

enum class BinaryHeapSortMode { kMin = 0, kMax = 1 };          // which score is on top
enum class BinaryHeapBuildMode { kNLog = 1, kN = 2 };          // one by one; all, then sorted

// A heap of elements that carry their score and are told where they are, so that one can be sorted anew or removed in place.
// T: SortScore(), HeapIndex(int). Element i has the children 2i and 2i + 1; nothing is at 0.
template<class T> class BinaryHeap {
public:
    using Element = std::shared_ptr<T>;
    std::vector<Element> mArray;
    float mGrowthFactor = 1.6f;
    int mLastChildIndex = 0;
    BinaryHeapSortMode mSortMode;

    BinaryHeap(int minSize, BinaryHeapSortMode mode) : mArray(size_t(minSize)), mSortMode(mode) {}
    BinaryHeap(const std::vector<Element>& data, BinaryHeapSortMode mode) : mArray(data.size() + 1), mSortMode(mode) { Insert(data, BinaryHeapBuildMode::kN); }

    void Clear() { mArray.assign(10, nullptr), mLastChildIndex = 0; }
    bool HasValue() const { return mLastChildIndex > 0; }
    Element Top() const { return HasValue() ? mArray[1] : nullptr; }
    Element GetElement(int index) const { return index >= 0 && index <= mLastChildIndex ? mArray[size_t(index)] : nullptr; }

    void Insert(const Element& element) {
        if (!element) throw Error("BinaryHeap Not Support Insert Null Object");
        if (mLastChildIndex + 1 >= int(mArray.size()))
            Resize(std::max(mArray.size() + 4, size_t(std::nearbyint(float(mArray.size()) * mGrowthFactor))));
        mArray[size_t(++mLastChildIndex)] = element;
        PercolateUp(mLastChildIndex);
    }
    void Insert(const std::vector<Element>& data, BinaryHeapBuildMode mode) {
        for (auto& e : data) if (!e) throw Error("BinaryHeap Not Support Insert Null Object");
        if (size_t needed = size_t(mLastChildIndex) + data.size() + 1; mArray.size() < needed) Resize(needed);
        for (auto& e : data) {
            if (mode == BinaryHeapBuildMode::kNLog) Insert(e);
            else Put(++mLastChildIndex, e);
        }
        if (mode != BinaryHeapBuildMode::kNLog) Heapify();
    }
    Element Pop() {
        auto top = Top();
        if (top) RemoveAt(1);
        return top;
    }
    void Sort(BinaryHeapSortMode mode) { if (std::exchange(mSortMode, mode) != mode) Heapify(); }
    void RebuildAtIndex(int index) {
        if (index < 1 || index > mLastChildIndex) return;
        if (index > 1 && Better(index, index / 2)) PercolateUp(index);
        else PercolateDown(index);
    }
    void RemoveAt(int index) {
        if (index < 1 || index > mLastChildIndex) return;
        auto last = std::exchange(mArray[size_t(mLastChildIndex--)], nullptr);
        if (index > mLastChildIndex) return;
        Put(index, last);
        RebuildAtIndex(index);
    }

private:
    bool Better(const Element& a, const Element& b) const { return mSortMode == BinaryHeapSortMode::kMin ? a->SortScore() < b->SortScore() : a->SortScore() > b->SortScore(); }
    bool Better(int a, int b) const { return Better(mArray[size_t(a)], mArray[size_t(b)]); }
    void Put(int index, const Element& e) { mArray[size_t(index)] = e, e->HeapIndex(index); }
    void Resize(size_t size) {
        if (size > (1u << 30))
            throw Error("Binary Heap Size really large (2^18). A heap size this large is probably the cause of pathfinding running in an infinite loop. \n"
                        "Remove this check (in BinaryHeap) if you are sure that it is not caused by a bug");
        mArray.resize(size);
    }
    void PercolateUp(int i) {
        auto e = mArray[size_t(i)];
        for (; i >= 2 && Better(e, mArray[size_t(i / 2)]); i /= 2) Put(i, Element(mArray[size_t(i / 2)]));
        Put(i, e);
    }
    void PercolateDown(int i) {
        auto e = mArray[size_t(i)];
        for (int child; (child = 2 * i) <= mLastChildIndex; i = child) {
            if (child < mLastChildIndex && Better(child + 1, child)) ++child;
            if (!Better(mArray[size_t(child)], e)) break;
            Put(i, Element(mArray[size_t(child)]));
        }
        Put(i, e);
    }
    void Heapify() { for (int i = mLastChildIndex / 2; i >= 1; --i) PercolateDown(i); }
};

// By the number of an enumeration's value.
template<class K, class V> using EnumDictionary = std::map<K, V>;

}
