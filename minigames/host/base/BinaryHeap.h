/*
 * A priority queue in an array whose elements know their own place. Each move goes through Put,
 * which writes the slot and tells the element its index; with that index a caller can use RemoveAt
 * or RebuildAtIndex without a search. Whoever changes an element's score must call RebuildAtIndex
 * before the heap is used further, since the order is repaired only along that element's path.
 * SortScore is asked anew at each comparison and never stored.
 */
#pragma once
#include "engine/core/list.h"
#include <cmath>
#include <map>
#include <memory>

namespace tq::MiniGameBase {
using namespace engine;

enum class BinaryHeapSortMode { kMin = 0, kMax = 1 };  // which score is on top
enum class BinaryHeapBuildMode { kNLog = 1, kN = 2 };  // one by one; all, then sorted

// Carries its score and is told where it is, so that it can be sorted anew or removed in place.
template<class T>
concept IBinaryHeapElement = requires(T element) {
    { element.SortScore() } -> std::convertible_to<float>;
    element.HeapIndex(1);
};

// Element i has the children 2i and 2i + 1; nothing is at 0.
template<class T> class BinaryHeap {
public:
    using Element = std::shared_ptr<T>;
    List<Element> mArray;
    float mGrowthFactor = 1.6f;
    int mLastChildIndex = 0;
    BinaryHeapSortMode mSortMode;

    BinaryHeap(int minSize, BinaryHeapSortMode sortMode) : mArray(size_t(minSize)), mSortMode(sortMode) {
        static_assert(IBinaryHeapElement<T>);
    }
    // One slot more than there are elements, because slot 0 stays unused.
    BinaryHeap(const List<Element>& dataArray, BinaryHeapSortMode sortMode) : BinaryHeap(dataArray.count() + 1, sortMode) {
        Insert(dataArray, BinaryHeapBuildMode::kN);
    }

    bool HasValue() const { return mLastChildIndex > 0; }
    Element Top() const { return GetElement(1); }
    Element GetElement(int index) const { return Holds(index) ? mArray[index] : nullptr; }

    void Clear() {
        // Lets go of all elements and leaves 10 empty slots, whatever the size was. The elements
        // aren't told and keep their last index.
        mArray.assign(10, nullptr);
        mLastChildIndex = 0;
    }
    void Insert(const Element& element) {
        Check(element);
        // The new element needs slot mLastChildIndex + 1. With 10 slots and 9 elements that would
        // be slot 10, so the array grows to max(14, 16) = 16. The + 4 carries small arrays, where
        // the factor adds little: 4 slots become 8 and not 6.
        if (int size = mArray.count(); mLastChildIndex + 1 >= size)
            Resize(std::max(size_t(size) + 4, size_t(std::nearbyint(float(size) * mGrowthFactor))));
        Put(++mLastChildIndex, element);
        PercolateUp(mLastChildIndex);
    }
    void Insert(const List<Element>& dataArray, BinaryHeapBuildMode buildMode) {
        // All are checked before the first goes in, so a null among them leaves the heap as it
        // was.
        for (auto& element : dataArray) Check(element);
        if (size_t needed = mLastChildIndex + dataArray.size() + 1; mArray.size() < needed) Resize(needed);
        if (buildMode == BinaryHeapBuildMode::kNLog) {
            for (auto& element : dataArray) Insert(element);
            return;
        }
        // The new ones are appended without order, then the whole heap is sorted, older elements
        // included.
        for (auto& element : dataArray) Put(++mLastChildIndex, element);
        Heapify();
    }
    // An empty heap gives null and stays unchanged.
    Element Pop() {
        auto top = Top();
        RemoveAt(1);
        return top;
    }
    void RemoveAt(int index) {
        if (!Holds(index)) return;
        auto last = std::exchange(mArray[mLastChildIndex--], nullptr);
        if (!Holds(index)) return;  // it was the last one
        Put(index, last);
        // The last element may come from another branch and be better than its new parent, so it
        // can have to go up as well as down.
        RebuildAtIndex(index);
    }
    void RebuildAtIndex(int index) {  // after this element's score has changed
        if (!Holds(index)) return;
        if (index > 1 && Better(mArray[index], mArray[index / 2])) PercolateUp(index);
        else PercolateDown(index);
    }
    void Sort(BinaryHeapSortMode sortMode) {
        if (std::exchange(mSortMode, sortMode) != sortMode) Heapify();
    }

private:
    bool Holds(int index) const { return index >= 1 && index <= mLastChildIndex; }
    // Equal scores are not better, so they never swap and the percolating loops stop at them.
    bool Better(const Element& a, const Element& b) const {
        return mSortMode == BinaryHeapSortMode::kMin ? a->SortScore() < b->SortScore() : a->SortScore() > b->SortScore();
    }
    static void Check(const Element& element) {
        if (!element) throw Error("BinaryHeap Not Support Insert Null Object");
    }
    void Resize(size_t size) {
        if (size > 1u << 30)
            throw Error(
                "Binary Heap Size really large (2^18). A heap size this large is probably the cause of pathfinding running in an "
                "infinite loop. \nRemove this check (in BinaryHeap) if you are sure that it is not caused by a bug");
        mArray.resize(size);
    }
    void Put(int index, Element element) {
        element->HeapIndex(index);
        mArray[index] = std::move(element);
    }
    void PercolateUp(int i) {
        // Held here while its slot is overwritten; it is put down once, where the gap ends up.
        auto element = mArray[i];
        for (; i >= 2 && Better(element, mArray[i / 2]); i /= 2) Put(i, mArray[i / 2]);
        Put(i, element);
    }
    void PercolateDown(int i) {
        auto element = mArray[i];
        for (int child = 2 * i; Holds(child); child = 2 * i) {
            // The better child has to move up, or it would end up below its worse sibling.
            if (Holds(child + 1) && Better(mArray[child + 1], mArray[child])) ++child;
            if (!Better(mArray[child], element)) break;
            Put(i, mArray[child]);
            i = child;
        }
        Put(i, element);
    }
    void Heapify() {
        // Slots above half the count have no children. With 5 elements it starts at 2, then does
        // 1, so both branches are in order before their parent sinks.
        for (int i = mLastChildIndex / 2; i >= 1; --i) PercolateDown(i);
    }
};

// By the number of an enumeration's value.
template<class K, class V>
requires std::is_enum_v<K>
using EnumDictionary = std::map<K, V>;

}
