#pragma once
#include "engine/core/component.h"
#include "engine/lua/lua.h"

// Hands the contacts that last to a table, as often as the physics reports them.
class PhysicsTriggerStay : public engine::Component {
public:
    bool isOnTriggerStay = false, isOnTriggerStay2D = false, isOnCollisionStay = false, isOnCollisionStay2D = false;
    engine::LuaTable curLuaTable;
    engine::LuaFunction fun_OnTriggerStay, fun_OnTriggerStay2D, fun_OnCollisionStay, fun_OnCollisionStay2D;  // once found they stay

    void BindLuaTable(const engine::Value& obj);
    void OnTriggerStay(engine::Ref<engine::Collider> other) override;
    void OnTriggerStay2D(engine::Ref<engine::Collider2D> other) override;
    void OnCollisionStay(const engine::Collision& other) override;
    void OnCollisionStay2D(const engine::Collision2D& other) override;
    void OnDestroy() override;

private:
    void Forward(const char* event, engine::LuaFunction& function, const engine::Value& other);
};
