#pragma once
#include "engine/lua/array.h"
#include "framework/world/crowd/LuaArray.h"

using namespace engine;

struct LuaAdapterException : Error {
    using Error::Error;
};

// Reads and writes the array part of one table in place. Pinning doesn't keep the table alive: a collected one counts as unbound,
// and then reads give 0 and writes are dropped.
class LuaArrAccess : public Object {
public:
    virtual std::string ToString() const { return type().name; }
    virtual void OnPin(const LuaTable&) {}
    void OnGC() { table_ = {}; }
    virtual void AutoDetectArch() const {}
    bool IsValid() const { return table_.address(); }
    int GetArrayCapacity() const { return GetArray().capacity(); }
    virtual int GetStrideSize() const { return 0; }
    uintptr_t GetArrayPtr() const;
    LuaArray GetArray() const;

    // Indices from 0 to the capacity; others raise.
    int GetInt(int index) const;
    void SetInt(int index, int value) const { SetDouble(index, value); }
    double GetDouble(int index) const;
    void SetDouble(int index, double value) const;

protected:
    LuaArrAccess() = default;
    WeakLuaTable table_;

private:
    std::optional<LuaArray> Reach(int index) const;
};

class LuaJitArrAccess : public LuaArrAccess {
public:
    std::string ToString() const override { return Format("LuaJitTablePin {}", uintptr_t(table_.address())); }
    void OnPin(const LuaTable& table) override { table_ = WeakLuaTable(table); }
    void AutoDetectArch() const override;  // with the table {32167, 9527.5, -2000000}
    int GetStrideSize() const override { return 8; }
    int GetIntFast(int index) const { return GetInt(index); }
    double GetDoubleFast(int index) const { return GetDouble(index); }

private:
    bool IsArchCorrect() const;
};

// For a virtual machine with slots of 16 bytes. Ours is none, so it can't be bound.
class LuaArrAccess64 : public LuaArrAccess {
public:
    std::string ToString() const override { return "LuaTablePin64 0"; }
    void OnPin(const LuaTable&) override;
    int GetStrideSize() const override { return 16; }
};

struct LuaArrAccessUtil {
    static LuaArray GetCArray(const Ref<LuaArrAccess>& access) { return access ? access->GetArray() : LuaArray(); }
};

struct LuaArrAccessAPI {
    static bool IsLuajit;

    static void Init(bool isLuajit) { IsLuajit = isLuajit; }
    static Ref<LuaArrAccess> CreateLuaShareAccess();
    static void RegisterPinFunc(const Value& L);  // a state goes by its table of globals; anything else means the main one
    static void PinFunction(const Value& table, Ref<LuaArrAccess> access);
};
