#pragma once
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdint>

struct LuaJitType {
    static inline bool GC64 = true;  // where a slot has its tag
};

// The numbers in a table's array part, in place, by their Lua indices. It holds only until a script runs.
// Whoever has an index from a script asks `Holds` first. What is no number, or too large for its type, reads as 0.
class LuaArray {
public:
    LuaArray() = default;
    LuaArray(uint64_t* slots, int capacity) : slots_(slots), capacity_(capacity) {}

    int capacity() const { return int(capacity_); }
    bool Holds(int64_t index) const { return uint64_t(index - 1) < uint64_t(capacity_); }

    double Double(int64_t index) const {
        const uint64_t bits = Bits(index);
        const double number = std::bit_cast<double>(bits);
        if (std::isnan(number)) [[unlikely]]
            return TaggedInteger(bits);
        return number;
    }
    float Float(int64_t index) const { return float(Double(index)); }
    int Int(int64_t index) const { return Whole<int>(index, 0x1p31); }
    int64_t Long(int64_t index) const { return Whole<int64_t>(index, 0x1p63); }
    uint64_t Word(int64_t index) const {
        const double number = Double(index);
        return number >= 0 && number < 0x1p64 ? uint64_t(number) : 0;
    }

    // To the virtual machine a NaN's bits are a pointer: none is ever written.
    void Set(int64_t index, double number) const { Slot(index).store(std::bit_cast<uint64_t>(std::isnan(number) ? 0 : number), Plain); }
    void Set(int64_t index, int number) const { Slot(index).store(std::bit_cast<uint64_t>(double(number)), Plain); }

private:
    // Ordinary loads and stores, but each made once and whole: a script may give one entity to two workers.
    static constexpr auto Plain = std::memory_order_relaxed;
    std::atomic_ref<uint64_t> Slot(int64_t index) const { return std::atomic_ref(slots_[index]); }
    uint64_t Bits(int64_t index) const { return Slot(index).load(Plain); }

    static int TaggedInteger(uint64_t bits) {
        constexpr int IntegerTag = -14;
        return int64_t(bits) >> (LuaJitType::GC64 ? 47 : 32) == IntegerTag ? int(bits) : 0;
    }
    template<class T> T Whole(int64_t index, double limit) const {
        const uint64_t bits = Bits(index);
        const double number = std::bit_cast<double>(bits);
        if (std::fabs(number) < limit) [[likely]]
            return T(number);
        return number == -limit ? T(number) : TaggedInteger(bits);
    }

    uint64_t* slots_ = nullptr;
    int64_t capacity_ = 0;
};
