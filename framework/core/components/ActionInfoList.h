#pragma once
#include "engine/core/component.h"
#include "engine/draw/mesh.h"
#include "engine/lua/lua.h"

namespace engine { struct ClipEvent; }

// Parameters of a part, for scripts; `data` has a form of theirs.
struct OrganComponentData {
    static inline const std::string tips = "运行参数";
    std::string componentType = "Unknown", data;
};

// Marks an object as a part.
class OrganBaseComponent : public engine::Component {
public:
    engine::List<OrganComponentData> componentSet;
    engine::Callback<void(engine::ClipEvent)> NotifyLuaEventHandler;
    void NotifyLuaEvent(const engine::ClipEvent& animationEvent);              // called by the object's clips
};

// An animation of whole meshes: one after the other, alone or in step with all lists of a group. It also tells scripts what its
// object runs into.
class ActionInfoList : public engine::Component {
public:
    struct ActionInfo {
        std::string name;
        engine::List<engine::Ref<engine::Object>> frameList;
    };
    struct ActionFrameInfo {                                   // of a group
        float groupId = 0, frameCount = 0;                     // frameCount: the frame in which it moved on last
        int frameIndex = 0;
        float spaceTime = 0;
    };
    // The event, this list's object, the other one, its part if it has one, and the contact or the collider.
    using MemberEventHandler = engine::Callback<void(std::string eventName, engine::Ref<engine::SceneObject> member, engine::Ref<engine::SceneObject> target,
                                                     engine::Ref<OrganBaseComponent> targetOrgan, engine::Value otherCollision, engine::Ref<engine::Collider> otherCollider)>;

    engine::List<ActionInfo> actionList;
    engine::Event<std::string, engine::Ref<engine::SceneObject>, engine::Ref<engine::SceneObject>, engine::Ref<OrganBaseComponent>, engine::Value,
                  engine::Ref<engine::Collider>> OnMemberEvent;
    bool isPlayInMono = false;
    engine::List<engine::Ref<engine::Object>> playingFrames;
    engine::Ref<engine::MeshFilter> filter;                    // none: the object's own
    float perFrameTime = 0, spaceTime = 0;
    int frameIndex = 0;
    static std::map<int, ActionFrameInfo> staticActionInfoSet;
    int groupId = -1;
    bool enableGroupAction = false, isTriggerCollide = true, isTriggerCollideByHasOrganBase = false;
    engine::List<std::string> excludeTriggerOrganTypes;

    void RegisterMemberEventHandler(const MemberEventHandler& handler);
    void UnRegisterMemberEventHandler(const MemberEventHandler& handler);
    using Object = engine::Ref<engine::SceneObject>;
    using Organ = engine::Ref<OrganBaseComponent>;
    void OnMemberCollisionEnter(const Object& runner, const Object& target, const Organ& targetOrgan, const engine::Value& otherCollision, const engine::Ref<engine::Collider>& otherCollider);
    void OnMemberCollisionExit(const Object& runner, const Object& target, const Organ& targetOrgan, const engine::Value& otherCollision, const engine::Ref<engine::Collider>& otherCollider);
    void OnMemberTriggerEnter(const Object& runner, const Object& target, const Organ& targetOrgan, const engine::Value& otherCollision, const engine::Ref<engine::Collider>& otherCollider);
    int UpdateFrameIndex(float& spaceTime, int& currentFrameIndex, float perFrameTime);        // gives the index before
    static void AddGroupId(int groupId);
    static void ClearGroup();
    bool IsNeedTrigerCollide(const std::string& componentType);
    bool IsNeedTrigerComponent(const Organ& component);

    void Update() override;
    void OnCollisionEnter(const engine::Collision& collision) override;
    void OnCollisionExit(const engine::Collision& collision) override;
    void OnTriggerEnter(engine::Ref<engine::Collider> other) override;

private:
    void Show();
    bool Tells(const Object& target, Organ& organ);            // and the part that it has or belongs to
};

// Hands the contacts that last to a table, as often as the physics reports them.
class PhysicsTriggerStay : public engine::Component {
public:
    bool isOnTriggerStay = false, isOnTriggerStay2D = false, isOnCollisionStay = false, isOnCollisionStay2D = false;

    void BindLuaTable(const engine::Value& obj);
    void OnTriggerStay(engine::Ref<engine::Collider> other) override;
    void OnTriggerStay2D(engine::Ref<engine::Collider2D> other) override;
    void OnCollisionStay(const engine::Collision& other) override;
    void OnCollisionStay2D(const engine::Collision2D& other) override;
    void OnDestroy() override;

private:
    void Hear(bool wanted, const char* event, const engine::Value& other);
    engine::LuaTable curLuaTable;
    std::map<std::string, engine::LuaFunction> functions;      // once found they stay
};
