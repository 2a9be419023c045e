#ifndef ENGINE_CORE_LIST_H
#define ENGINE_CORE_LIST_H
#include "engine/core/log.h"
#include <algorithm>
#include <vector>

namespace engine {

// One byte that reads and writes like a bool, so that a list of them hands out real references.
struct Flag {
    bool value = false;
    Flag() = default;
    Flag(bool v) : value(v) {}
    operator bool() const { return value; }
};
template<class T> struct StoredAs { using Type = T; };
template<> struct StoredAs<bool> { using Type = Flag; };

[[noreturn, gnu::cold]] void WrongIndex(size_t i, size_t size);  // throws Error

// A vector whose [] checks: a wrong index is an Error, which ends one hook and not the app.
template<class T> class List : public std::vector<typename StoredAs<T>::Type> {
public:
    using Item = typename StoredAs<T>::Type;
    using Base = std::vector<Item>;
    using Base::Base;
    List() = default;
    List(Base items) : Base(std::move(items)) {}

    int count() const { return int(Base::size()); }
    Item& operator[](size_t i) {
        Check(i);
        return Base::operator[](i);
    }
    const Item& operator[](size_t i) const {
        Check(i);
        return Base::operator[](i);
    }
    Item& Last() { return (*this)[Base::size() - 1]; }
    const Item& Last() const { return (*this)[Base::size() - 1]; }

    void Add(Item v) { Base::push_back(std::move(v)); }
    void AddRange(const Base& more) {
        for (size_t i = 0, n = more.size(); i < n; ++i) Base::push_back(more[i]);
    }
    void Insert(int i, Item v) {
        if (i != count()) Check(i);
        Base::insert(Base::begin() + i, std::move(v));
    }
    int IndexOf(const Item& v) const {
        auto i = std::find(Base::begin(), Base::end(), v);
        return i == Base::end() ? -1 : int(i - Base::begin());
    }
    bool Contains(const Item& v) const { return IndexOf(v) >= 0; }
    bool Remove(const Item& v) {  // the first equal one
        int i = IndexOf(v);
        if (i >= 0) RemoveAt(i);
        return i >= 0;
    }
    void RemoveAt(int i) {
        Check(i);
        Base::erase(Base::begin() + i);
    }
    Item Take(int i) {
        Item v = std::move((*this)[i]);
        RemoveAt(i);
        return v;
    }

private:
    void Check(size_t i) const {
        if (i >= Base::size()) [[unlikely]]
            WrongIndex(i, Base::size());
    }
};

}

#endif
