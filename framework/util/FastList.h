#pragma once
#include "engine/core/list.h"
#include <string>

// A list that can also remove an item without moving the rest.
template<class T> class FastList {
public:
    FastList() = default;
    explicit FastList(int capacity) { _items.reserve(size_t(std::max(capacity, 0))); }
    FastList(std::initializer_list<T> items) { for (auto& item : items) Add(item); }

    int Count() const { return int(_items.size()); }
    int Capacity() const { return int(_items.capacity()); }
    T& operator[](int index) { return _items[size_t(index)]; }                 // throws Error outside, like all that take an index
    const T& operator[](int index) const { return _items[size_t(index)]; }

    void Add(T item) { EnsureCapacity(Count() + 1), _items.push_back(std::move(item)); }
    template<class Items> void AddRange(const Items& items) { InsertRange(Count(), items); }
    void Insert(int index, T item) { CheckRange(index, 0), EnsureCapacity(Count() + 1), _items.insert(_items.begin() + index, std::move(item)); }
    template<class Items> void InsertRange(int index, const Items& items) {
        CheckRange(index, 0);
        std::vector<T> copy(std::begin(items), std::end(items));               // it may be this very list
        EnsureCapacity(Count() + int(copy.size()));
        _items.insert(_items.begin() + index, copy.begin(), copy.end());
    }
    bool Remove(const T& item) { return _items.Remove(item); }
    void RemoveAt(int index) { _items.RemoveAt(index); }
    template<class F> int RemoveAll(F match) { return int(std::erase_if(static_cast<std::vector<T>&>(_items), match)); }
    void RemoveRange(int index, int count) { CheckRange(index, count), _items.erase(_items.begin() + index, _items.begin() + index + count); }
    void Clear() { _items.clear(); }
    // The last item takes the place. Gives what stands there now; the default value when it was the last.
    T RemoveAtSwap(int index) {
        T last = _items[_items.size() - 1];
        (*this)[index] = last;
        _items.pop_back();
        return index < Count() ? last : T();
    }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    int IndexOf(const T& item) const { return _items.IndexOf(item); }
    int LastIndexOf(const T& item) const { return FindLastIndex([&](const T& other) { return other == item; }); }
    template<class F> T Find(F match) const { int i = FindIndex(match); return i < 0 ? T() : _items[size_t(i)]; }
    template<class F> T FindLast(F match) const { int i = FindLastIndex(match); return i < 0 ? T() : _items[size_t(i)]; }
    template<class F> int FindIndex(F match) const { for (int i = 0; i < Count(); ++i) if (match((*this)[i])) return i; return -1; }
    template<class F> int FindLastIndex(F match) const { for (int i = Count(); i--;) if (match((*this)[i])) return i; return -1; }
    template<class F> FastList FindAll(F match) const { FastList all; for (auto& item : _items) if (match(item)) all.Add(item); return all; }
    template<class F> bool Exists(F match) const { return FindIndex(match) >= 0; }
    template<class F> bool TrueForAll(F match) const { return std::all_of(begin(), end(), match); }
    int BinarySearch(const T& item) const {                    // the complement of the place where it belongs when it isn't there
        int i = int(std::lower_bound(begin(), end(), item) - begin());
        return i < Count() && !(item < (*this)[i]) ? i : ~i;
    }

    void Sort() { std::sort(_items.begin(), _items.end()); }
    template<class F> void Sort(F less) { std::sort(_items.begin(), _items.end(), less); }
    void Reverse() { std::reverse(_items.begin(), _items.end()); }
    template<class F> void ForEach(F action) {
        for (int i = 0, count = Count(); i < count; ++i) {
            action((*this)[i]);
            if (Count() != count) throw engine::Error("the list changed while it was walked");
        }
    }
    template<class F> auto ConvertAll(F convert) const {
        FastList<decltype(convert(_items[0]))> all;
        for (auto& item : _items) all.Add(convert(item));
        return all;
    }
    FastList GetRange(int index, int count) const {
        CheckRange(index, count);
        FastList part;
        for (int i = 0; i < count; ++i) part.Add((*this)[index + i]);
        return part;
    }
    engine::List<T> ToArray() const { return _items; }
    void TrimExcess() { _items.shrink_to_fit(); }
    void EnsureCapacity(int least) { if (least > Capacity()) _items.reserve(size_t(std::max({least, 4, Capacity() * 2}))); }

    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }
    bool operator==(const FastList& other) const { return _items == other._items; }

private:
    void CheckRange(int index, int count) const {
        if (index < 0 || count < 0 || count > Count() - index) throw engine::Error(engine::Format("{} items from {} in a list of {}", count, index, Count()));
    }
    engine::List<T> _items;
};

// The smallest comes first.
template<class T> class PriorityQueue {
public:
    void Enqueue(T item) {
        data.Add(std::move(item));
        for (int i = Count() - 1, parent; i > 0 && data[i] < data[parent = (i - 1) / 2]; i = parent) std::swap(data[i], data[parent]);
    }
    T Dequeue() {
        T first = data[0];
        data.RemoveAtSwap(0);
        for (int i = 0, child; (child = 2 * i + 1) < Count(); i = child) {
            if (child + 1 < Count() && data[child + 1] < data[child]) ++child;
            if (!(data[child] < data[i])) break;
            std::swap(data[i], data[child]);
        }
        return first;
    }
    const T& Peek() const { return data[0]; }
    int Count() const { return data.Count(); }
    FastList<T>& GetData() { return data; }
    void Clear() { data.Clear(); }
    std::string ToString() const {
        std::string text;
        for (auto& item : data) text += engine::Format("{} ", item);
        return text + engine::Format("count = {}", Count());
    }
    bool IsConsistent() const {
        for (int i = 1; i < Count(); ++i) if (data[i] < data[(i - 1) / 2]) return false;
        return true;
    }

private:
    FastList<T> data;
};
