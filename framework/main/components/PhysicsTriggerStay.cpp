#include "framework/main/components/PhysicsTriggerStay.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"

using namespace engine;

DESCRIBE(PhysicsTriggerStay, Component) {
    FIELDS(isOnTriggerStay, isOnTriggerStay2D, isOnCollisionStay, isOnCollisionStay2D)
    STATE(curLuaTable, fun_OnTriggerStay, fun_OnTriggerStay2D, fun_OnCollisionStay, fun_OnCollisionStay2D)
    METHODS(BindLuaTable)
}

void PhysicsTriggerStay::BindLuaTable(const Value& obj) {
    REPLACEABLE(BindLuaTable, obj);
    auto* table = obj.If<LuaTable>();
    curLuaTable = table ? *table : LuaTable();
}

void PhysicsTriggerStay::Forward(const char* event, LuaFunction& function, const Value& other) {
    if (!curLuaTable) return;
    if (!function) function = curLuaTable.Get<LuaFunction>(event);
    if (function) function.Call({curLuaTable, other});
}

void PhysicsTriggerStay::OnTriggerStay(Ref<Collider> other) {
    REPLACEABLE(OnTriggerStay, other);
    if (isOnTriggerStay) Forward("OnTriggerStay", fun_OnTriggerStay, other);
}
void PhysicsTriggerStay::OnTriggerStay2D(Ref<Collider2D> other) {
    REPLACEABLE(OnTriggerStay2D, other);
    if (isOnTriggerStay2D) Forward("OnTriggerStay2D", fun_OnTriggerStay2D, other);
}
void PhysicsTriggerStay::OnCollisionStay(const Collision& other) {
    REPLACEABLE(OnCollisionStay, other);
    if (isOnCollisionStay) Forward("OnCollisionStay", fun_OnCollisionStay, other);
}
void PhysicsTriggerStay::OnCollisionStay2D(const Collision2D& other) {
    REPLACEABLE(OnCollisionStay2D, other);
    if (isOnCollisionStay2D) Forward("OnCollisionStay2D", fun_OnCollisionStay2D, other);
}

void PhysicsTriggerStay::OnDestroy() {
    REPLACEABLE(OnDestroy);
    curLuaTable.Release();
    fun_OnTriggerStay = fun_OnTriggerStay2D = fun_OnCollisionStay = fun_OnCollisionStay2D = {};
}
