/*
 * Keeps a hash map in parallel lists, where one index, the place, leads to an entry's hash, key,
 * value and chain link. Reads go through FindIndex, which walks the chain of one bucket. Writes go
 * through Insert, which reuses a freed place or takes a new one, grows the lists when they are
 * full, and links the entry into its chain. After loading, only keys and values are present, so
 * OnAfterDeserialize has to rebuild the rest before any lookup.
 */
#pragma once
#include "engine/core/engine.h"

namespace Ambrosk {
using namespace engine;

// How many places a map of so many entries gets.
struct PrimeHelper {
    static const List<int>& Primes();
    static bool IsPrime(int candidate);
    static int GetPrime(int min);  // the first of Primes that is as large, or a prime beyond them
    static int ExpandPrime(int oldSize);
};

// A hash map that is stored as plain lists. An entry takes the place that was freed last, so the order is not that of adding.
template<class Key, class Item> class SerializableDictionary {
public:
    using Pair = std::pair<Key, Item>;
    struct Comparer {
        std::function<bool(const Key&, const Key&)> Equals = std::equal_to<Key>();
        std::function<size_t(const Key&)> GetHashCode = std::hash<Key>();
    };

    // Initialize and Resize give all five lists the same length, and an entry's bucket is its hash
    // modulo that length.
    List<int> _Buckets;    // the place of each chain's first entry; -1: none
    List<int> _HashCodes;  // by place from here on; -1: free
    List<int> _Next;       // in its chain, or in that of the free places
    // Freed places still count here, so loops run up to _Count and skip those whose hash is -1.
    int _Count = 0;        // places ever used
    int _FreeList = -1, _FreeCount = 0;
    List<Key> _Keys;
    List<Item> _Values;
    Comparer _Comparer;

    explicit SerializableDictionary(int capacity = 0, Comparer comparer = {}) : _Comparer(std::move(comparer)) {
        if (capacity < 0) throw Error("capacity");
        Initialize(capacity);
    }
    explicit SerializableDictionary(const std::map<Key, Item>& dictionary, Comparer comparer = {})
        : SerializableDictionary(int(dictionary.size()), std::move(comparer)) {
        for (auto& [key, value] : dictionary) Add(key, value);
    }

    int Count() const { return _Count - _FreeCount; }
    static constexpr bool IsReadOnly() { return false; }
    const Item& Get(const Key& key) const {
        const int i = FindIndex(key);
        if (i < 0) throw Error(Format("{}", key));
        return _Values[i];
    }
    Item Get(const Key& key, const Item& defaultValue) const {
        const int i = FindIndex(key);
        return i < 0 ? defaultValue : _Values[i];
    }
    void Set(const Key& key, const Item& value) { Insert(key, value, false); }
    void Add(const Key& key, const Item& value) { Insert(key, value, true); }
    void Add(const Pair& item) { Add(item.first, item.second); }
    bool ContainsKey(const Key& key) const { return FindIndex(key) >= 0; }
    bool ContainsValue(const Item& value) const {
        for (int i = 0; i < _Count; ++i)
            if (_HashCodes[i] >= 0 && _Values[i] == value) return true;
        return false;
    }
    bool Contains(const Pair& item) const {
        const int i = FindIndex(item.first);
        return i >= 0 && _Values[i] == item.second;
    }
    // On a miss the value is overwritten with a default one, not left as it was.
    bool TryGetValue(const Key& key, Item& value) const {
        const int i = FindIndex(key);
        value = i < 0 ? Item() : _Values[i];
        return i >= 0;
    }

    bool Remove(const Key& key) {
        const int i = FindIndex(key);
        if (i < 0) return false;
        // The link is either the bucket's head or the _Next of the entry before, so one assignment
        // unhooks both cases. The hash is needed to find the bucket and may be cleared only
        // afterwards.
        int* link = &_Buckets[_HashCodes[i] % _Buckets.count()];
        while (*link != i) link = &_Next[*link];
        *link = _Next[i];
        _HashCodes[i] = -1;
        // Freed places form a stack: after removing places 2 and then 5, the next two adds take 5
        // and then 2.
        _Next[i] = _FreeList;
        _Keys[i] = Key();
        _Values[i] = Item();
        _FreeList = i;
        ++_FreeCount;
        return true;
    }
    bool Remove(const Pair& item) { return Remove(item.first); }  // whatever its value
    void Clear() {
        // Tests the places ever used, so a map whose entries were all removed is reset too, while
        // an untouched one is left alone.
        if (_Count > 0) Initialize(_Buckets.count());
    }

    // Keys and Values both go by place, so equal positions in the two lists belong together.
    List<Key> Keys() const { return Live(_Keys); }
    List<Item> Values() const { return Live(_Values); }
    std::map<Key, Item> AsDictionary() const {
        std::map<Key, Item> all;
        for (Enumerator i(*this); i.MoveNext();) all.insert(i.Current);
        return all;
    }
    void CopyTo(List<Pair>& array, int index) const {
        if (index < 0 || index > array.count()) throw Error(Format("index = {} array.Length = {}", index, array.count()));
        if (array.count() - index < Count())
            throw Error(
                Format("The number of elements in the dictionary ({}) is greater than the available space from index to the end of the "
                       "destination array {}.",
                       Count(), array.count()));
        for (Enumerator i(*this); i.MoveNext();) array[index++] = i.Current;
    }

    // Walks the places in order and skips the free ones. It keeps only a pointer, so the map must
    // outlive it; Current is a copy, and changing it leaves the map as it is.
    class Enumerator {
    public:
        Pair Current;

        explicit Enumerator(const SerializableDictionary& dictionary) : _Dictionary(&dictionary) {}
        bool MoveNext() {
            while (_Index < _Dictionary->_Count) {
                const int i = _Index++;
                if (_Dictionary->_HashCodes[i] < 0) continue;
                Current = {_Dictionary->_Keys[i], _Dictionary->_Values[i]};
                return true;
            }
            // One beyond the end, so that a single entry appended afterwards does not revive a
            // finished walk.
            _Index = _Dictionary->_Count + 1;
            Current = {};
            return false;
        }
        void Reset() {
            _Index = 0;
            Current = {};
        }

    private:
        const SerializableDictionary* _Dictionary;
        int _Index = 0;
    };
    Enumerator GetEnumerator() const { return Enumerator(*this); }

    // Content writes only _Keys and _Values.
    void OnAfterDeserialize() {
        // Copies are needed because Initialize blanks both lists before the entries are added
        // again. A key that occurs twice makes Add throw.
        const auto keys = _Keys;
        const auto values = _Values;
        if (keys.count() != values.count()) throw Error(Format("a map has {} keys and {} values", keys.count(), values.count()));
        Initialize(keys.count());
        for (int i = 0; i < keys.count(); ++i) Add(keys[i], values[i]);
    }

private:
    // Dropping the top bit keeps the hash at 0 or more: it gives a valid bucket index, and -1
    // stays free to mark an empty place.
    int HashOf(const Key& key) const { return int(_Comparer.GetHashCode(key) & 0x7fffffff); }

    void Initialize(int capacity) {
        // Even a capacity of 0 gets 3 places; 10 gets 11.
        const int size = PrimeHelper::GetPrime(capacity);
        _Buckets.assign(size, -1);
        _HashCodes.assign(size, -1);
        _Next.assign(size, -1);
        _Keys.assign(size, Key());
        _Values.assign(size, Item());
        _Count = _FreeCount = 0;
        _FreeList = -1;
    }

    int FindIndex(const Key& key) const {
        if (_Buckets.empty()) return -1;
        const int hash = HashOf(key);
        // The stored hash is compared first, which spares most key comparisons. A chain ends in
        // -1, which is also the answer for a missing key.
        int i = _Buckets[hash % _Buckets.count()];
        while (i >= 0 && !(_HashCodes[i] == hash && _Comparer.Equals(_Keys[i], key))) i = _Next[i];
        return i;
    }

    void Insert(const Key& key, const Item& value, bool add) {
        if (_Buckets.empty()) Initialize(0);
        if (const int there = FindIndex(key); there >= 0) {
            if (add) throw Error(Format("Key already exists: {}", key));
            _Values[there] = value;
            return;
        }
        int i = _FreeList;
        if (_FreeCount > 0) {
            _FreeList = _Next[i];
            --_FreeCount;
        } else {
            if (_Count == _Keys.count()) Resize();
            i = _Count++;
        }
        _HashCodes[i] = HashOf(key);
        _Keys[i] = key;
        _Values[i] = value;
        Link(i);
    }
    void Link(int i) {
        int& first = _Buckets[_HashCodes[i] % _Buckets.count()];
        // The new entry becomes the head of its chain. With 3 buckets, hash 4 at place 0 and then
        // hash 7 at place 1 both fall in bucket 1: the bucket holds 1, _Next[1] is 0 and _Next[0]
        // is -1.
        _Next[i] = std::exchange(first, i);
    }

    void Resize() {  // when no place is free
        const int size = PrimeHelper::ExpandPrime(_Count);
        _Buckets.assign(size, -1);
        _HashCodes.resize(size, -1);
        _Next.resize(size, -1);
        _Keys.resize(size);
        _Values.resize(size);
        // Entries keep their places, but a new length changes the modulo, so every chain is built
        // anew. This relies on no place being free, as a hash of -1 would give no valid bucket.
        for (int i = 0; i < _Count; ++i) Link(i);
    }

    template<class T> List<T> Live(const List<T>& all) const {
        List<T> live;
        for (int i = 0; i < _Count; ++i)
            if (_HashCodes[i] >= 0) live.Add(all[i]);
        return live;
    }
};

}
