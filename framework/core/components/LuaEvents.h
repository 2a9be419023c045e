#pragma once
#include "engine/core/component.h"
#include "engine/lua/lua.h"

// What the script-backed components share: the flags that say which events scripts hear, the bound table, and one place through
// which all events go.
class LuaEvents : public engine::Component {
public:
    std::string AwakeStartLuaSrcName;
    bool isLuaHaveLifeCycle = false, isUpdate = false, isFixedUpdate = false, isLateUpdate = false;
    bool isInit = false;                                       // the creation step has run
    engine::LuaTable luaTable, curLuaTable;                    // the globals; the instance, once a script has bound one

    void BindLuaTable(const engine::Value& obj);               // anything but a table binds nothing
    engine::LuaTable GetBindLuaTable();
    void CallLuaFunction(const std::string& funtionName);      // a path: "view.buttons.Close"

    void OnEnable() override;
    void OnDisable() override;
    void Start() override;
    void OnDestroy() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnTriggerEnter(engine::Ref<engine::Collider> other) override;
    void OnTriggerExit(engine::Ref<engine::Collider> other) override;
    void OnTriggerEnter2D(engine::Ref<engine::Collider2D> other) override;
    void OnTriggerExit2D(engine::Ref<engine::Collider2D> other) override;
    void OnCollisionEnter(const engine::Collision& other) override;
    void OnCollisionExit(const engine::Collision& other) override;
    void OnCollisionEnter2D(const engine::Collision2D& other) override;
    void OnCollisionExit2D(const engine::Collision2D& other) override;

protected:
    using Shared = engine::Callback<void(engine::Ref<LuaEvents>)>;                             // a global that serves all components
    using Own = engine::Callback<void(engine::LuaTable, engine::Ref<LuaEvents>)>;              // the bound table's
    enum class Group { Life, Frame, Contact };
    // `other` is the collider or contact record of a contact.
    virtual void Hear(Group group, const std::string& event, const engine::Value& other = {}) = 0;
    virtual bool sharesGlobals() const { return false; }       // instead of a table of its own
    virtual bool ignoresFlags() const { return false; }
    virtual void Release();                                    // everything that scripts own, so that a closed panel's table can go
    void NotFound(const std::string& function) const;          // a warning

private:
    bool isCarryEnableFunDone = false;
};
