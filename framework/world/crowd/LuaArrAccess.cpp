#include "framework/world/crowd/LuaArrAccess.h"
#include "engine/core/begins-anew.h"
#include "framework/core/LuaEnvironment.h"

DESCRIBE(LuaJitType) { STATICS(GC64) }
DESCRIBE(LuaArrAccess, Object) {
    METHODS(ToString, OnGC, AutoDetectArch, IsValid, GetArrayCapacity, GetStrideSize, GetArrayPtr, GetInt, SetInt, GetDouble, SetDouble)
    METHOD(__tostring, [](Ref<LuaArrAccess> self) { return self->ToString(); })
}
DESCRIBE(LuaJitArrAccess, LuaArrAccess) { METHODS(GetIntFast, GetDoubleFast) }
DESCRIBE(LuaArrAccess64, LuaArrAccess) {}
DESCRIBE(LuaArrAccessAPI) {
    STATICS(IsLuajit)
    METHODS(Init, CreateLuaShareAccess, RegisterPinFunc)
}

bool LuaArrAccessAPI::IsLuajit = false;
static const BeginsAnew scriptsKind(LuaArrAccessAPI::IsLuajit, LuaJitType::GC64);

LuaArray LuaArrAccess::GetArray() const {
    const auto slots = table_.slots();
    return slots.empty() ? LuaArray() : LuaArray(slots.data(), int(slots.size()) - 1);
}

uintptr_t LuaArrAccess::GetArrayPtr() const {
    if (!IsValid()) throw Error("no table is pinned");
    return uintptr_t(table_.slots().data());
}

std::optional<LuaArray> LuaArrAccess::Reach(int index) const {
    if (!IsValid()) return {};
    // Without an array part there is no slot 0 either.
    if (size_t(index) >= table_.slots().size()) throw LuaAdapterException(Format("index error {} {}", index, GetArrayCapacity()));
    return GetArray();
}

int LuaArrAccess::GetInt(int index) const {
    auto array = Reach(index);
    return array ? array->Int(index) : 0;
}

double LuaArrAccess::GetDouble(int index) const {
    auto array = Reach(index);
    return array ? array->Double(index) : 0;
}

void LuaArrAccess::SetDouble(int index, double value) const {
    if (auto array = Reach(index)) array->Set(index, value);
}

bool LuaJitArrAccess::IsArchCorrect() const {
    return GetInt(1) == 32167 && GetInt(2) == 9527 && std::fabs(GetDouble(2) - 9527.5) < 0.00001 && GetInt(3) == -2000000;
}

void LuaJitArrAccess::AutoDetectArch() const {
    if (!IsArchCorrect()) throw LuaAdapterException("unknown arch for lua jit, try to modify this function to support it");
    LogInfo("luajit with default arch");
}

void LuaArrAccess64::OnPin(const LuaTable&) {
    throw LuaAdapterException("this accessor doesn't fit the tables of this virtual machine: call LuaArrAccessAPI.Init(true) first");
}

Ref<LuaArrAccess> LuaArrAccessAPI::CreateLuaShareAccess() {
    if (IsLuajit) return New<LuaJitArrAccess>();
    return New<LuaArrAccess64>();
}

void LuaArrAccessAPI::RegisterPinFunc(const Value& L) {
    auto* globals = L.If<LuaTable>();
    auto* main = globals ? nullptr : Dravo::Script::LuaEnvironment::LuaEnv();
    if (!globals && !main) throw Error("lua_safe_pin_bind can't be set: there is no Lua state any more");
    (globals ? *globals : main->globals()).Set("lua_safe_pin_bind", Callback<void(Value, Ref<LuaArrAccess>)>(PinFunction));
}

void LuaArrAccessAPI::PinFunction(const Value& table, Ref<LuaArrAccess> access) {
    if (auto* given = table.If<LuaTable>()) access->OnPin(*given);
}
