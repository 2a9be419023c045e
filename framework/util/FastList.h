#pragma once
#include "engine/core/list.h"
#include <span>
#include <string>

// A list that can also remove an item without moving the rest. A wrong index or range is an Error, and so is a change of the list
// while it is walked.
template<class T> class FastList {
public:
    class Enumerator {
    public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;

        Enumerator() = default;
        Enumerator(const FastList& list, int index) : list(&list), index(index), version(list._version) {}
        const T& operator*() const { return (*list)[index]; }
        bool operator==(const Enumerator& other) const { return index == other.index; }
        Enumerator& operator++() {
            if (version != list->_version) throw engine::Error("The list was changed while it was walked");
            ++index;
            return *this;
        }

    private:
        const FastList* list = nullptr;
        int index = 0, version = 0;
    };

    FastList() = default;
    explicit FastList(int capacity) { Capacity(capacity); }
    FastList(std::initializer_list<T> items) { AddRange(items); }
    explicit FastList(std::span<const T> items) { AddRange(items); }

    int Count() const { return _items.count(); }
    const T& operator[](int index) const { return _items[index]; }
    T& operator[](int index) { return _items[index]; }
    Enumerator begin() const { return {*this, 0}; }
    Enumerator end() const { return {*this, Count()}; }
    bool operator==(const FastList& other) const { return _items == other._items; }

    // ---- room ---------------------------------------------------------------------------------------------------------------

    int Capacity() const { return int(_items.capacity()); }
    void Capacity(int capacity) {
        if (capacity < Count()) throw engine::Error(engine::Format("room for {} in a list of {}", capacity, Count()));
        engine::List<T> moved;
        moved.reserve(size_t(capacity));
        std::move(_items.begin(), _items.end(), std::back_inserter(moved));
        _items.swap(moved);
    }
    void EnsureCapacity(int least) {
        if (least > Capacity()) Capacity(std::max(least, Capacity() ? Capacity() * 2 : _defaultCapacity));
    }
    void TrimExcess() {
        if (Count() < int(Capacity() * 0.9)) Capacity(Count());
    }

    // ---- changes ------------------------------------------------------------------------------------------------------------

    void Add(T item) { Insert(Count(), std::move(item)); }
    void Insert(int index, T item) {
        EnsureCapacity(Count() + 1);
        Change().Insert(index, std::move(item));
    }
    template<class Items> void AddRange(const Items& items) { InsertRange(Count(), items); }
    template<class Items> void InsertRange(int index, const Items& items) {
        CheckRange(index, 0);
        engine::List<T> copy;  // it may be this very list
        for (auto& item : items) copy.Add(item);
        EnsureCapacity(Count() + copy.count());
        Change().insert(_items.begin() + index, copy.begin(), copy.end());
    }

    void RemoveAt(int index) { Change().RemoveAt(index); }
    bool Remove(const T& item) { return Contains(item) && Change().Remove(item); }
    template<class F> int RemoveAll(F match) { return Exists(match) ? int(std::erase_if(Change(), match)) : 0; }
    void RemoveRange(int index, int count) {
        CheckRange(index, count);
        Change().erase(_items.begin() + index, _items.begin() + index + count);
    }
    // The last item takes the place. Gives what stands there now; the default value when it was the last.
    T RemoveAtSwap(int index) {
        std::swap(_items[index], _items.Last());
        Change().pop_back();
        return ItemOrDefault(index < Count() ? index : -1);
    }
    void Clear() { Change().clear(); }

    template<class F = std::less<>> void Sort(F less = {}) { std::ranges::sort(Change(), less); }
    void Reverse() { std::ranges::reverse(Change()); }

    // ---- searches: −1 or the default value when nothing fits ----------------------------------------------------------------

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    int IndexOf(const T& item) const { return _items.IndexOf(item); }
    int LastIndexOf(const T& item) const {
        return FindLastIndex([&](const T& other) { return other == item; });
    }
    template<class F> T Find(F match) const { return ItemOrDefault(FindIndex(match)); }
    template<class F> T FindLast(F match) const { return ItemOrDefault(FindLastIndex(match)); }
    template<class F> bool Exists(F match) const { return FindIndex(match) >= 0; }
    template<class F> bool TrueForAll(F match) const { return std::ranges::all_of(_items, match); }
    template<class F> int FindIndex(F match) const {
        for (int i = 0; i < Count(); ++i)
            if (match(_items[i])) return i;
        return -1;
    }
    template<class F> int FindLastIndex(F match) const {
        for (int i = Count(); i--;)
            if (match(_items[i])) return i;
        return -1;
    }
    // When it isn't there: the complement of the place where it belongs.
    int BinarySearch(const T& item) const {
        int i = int(std::lower_bound(_items.begin(), _items.end(), item) - _items.begin());
        return i < Count() && !(item < _items[i]) ? i : ~i;
    }

    // ---- walks and copies ---------------------------------------------------------------------------------------------------

    template<class F> void ForEach(F action) const {
        for (auto& item : *this) action(item);
    }
    template<class F> FastList FindAll(F match) const {
        FastList all;
        for (auto& item : *this)
            if (match(item)) all.Add(item);
        return all;
    }
    template<class F> auto ConvertAll(F convert) const {
        FastList<std::invoke_result_t<F, const T&>> all(Count());
        for (auto& item : *this) all.Add(convert(item));
        return all;
    }
    FastList GetRange(int index, int count) const {
        CheckRange(index, count);
        return FastList(std::span(_items).subspan(size_t(index), size_t(count)));
    }
    void CopyTo(std::span<T> array, int arrayIndex = 0) const {
        if (arrayIndex < 0 || Count() > std::ssize(array) - arrayIndex) throw engine::Error("The array is too short for the list");
        std::ranges::copy(_items, array.begin() + arrayIndex);
    }
    engine::List<T> ToArray() const { return _items; }
    const engine::List<T>& AsReadOnly() const { return _items; }

private:
    static constexpr int _defaultCapacity = 4;

    engine::List<T>& Change() {
        ++_version;
        return _items;
    }
    T ItemOrDefault(int index) const { return index < 0 ? T() : _items[index]; }
    void CheckRange(int index, int count) const {
        if (index < 0 || count < 0 || count > Count() - index)
            throw engine::Error(engine::Format("{} items from {} in a list of {}", count, index, Count()));
    }

    engine::List<T> _items;
    int _version = 0;
};

// The smallest comes first.
template<class T> class PriorityQueue {
public:
    void Enqueue(T item) {
        data.Add(std::move(item));
        for (int i = Count() - 1; i > 0 && data[i] < data[Parent(i)]; i = Parent(i)) std::swap(data[i], data[Parent(i)]);
    }
    T Dequeue() {
        T first = data[0];
        data.RemoveAtSwap(0);
        for (int i = 0; 2 * i + 1 < Count();) {
            int child = 2 * i + 1;
            if (child + 1 < Count() && data[child + 1] < data[child]) ++child;
            if (!(data[child] < data[i])) break;
            std::swap(data[i], data[child]);
            i = child;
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
        for (int i = 1; i < Count(); ++i)
            if (data[i] < data[Parent(i)]) return false;
        return true;
    }

private:
    static int Parent(int i) { return (i - 1) / 2; }
    FastList<T> data;
};
