#pragma once
#include "engine/core/component.h"
#include "engine/draw/assets/mesh.h"

namespace engine {
struct ClipEvent;
}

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
    void NotifyLuaEvent(const engine::ClipEvent& animationEvent);  // called by the object's clips
};

// An animation of whole meshes: one after the other, alone or in step with all lists of a group. It also tells scripts what its
// object runs into.
class ActionInfoList : public engine::Component {
public:
    struct ActionInfo {
        std::string name;
        engine::List<engine::Ref<engine::Object>> frameList;
    };
    struct ActionFrameInfo {  // of a group
        float groupId = 0;
        int frameCount = 0;  // the frame in which it moved on last
        int frameIndex = 0;
        float spaceTime = 0;
    };
    using Party = engine::Ref<engine::SceneObject>;
    using Organ = engine::Ref<OrganBaseComponent>;
    using Trigger = engine::Ref<engine::Collider>;
    // The event's name, this list's object, the other one, its part if it has one, and the contact record or the collider.
    using MemberEvent = engine::Event<std::string, Party, Party, Organ, engine::Value, Trigger>;
    using MemberEventHandler = MemberEvent::Handler;

    engine::List<ActionInfo> actionList;
    MemberEvent OnMemberEvent;
    bool isPlayInMono = false;
    engine::List<engine::Ref<engine::Object>> playingFrames;
    engine::Ref<engine::MeshFilter> filter;  // none: the object's own
    float perFrameTime = 0, spaceTime = 0;
    int frameIndex = 0;
    static std::map<int, ActionFrameInfo> staticActionInfoSet;
    int groupId = -1;
    bool enableGroupAction = false, isTriggerCollide = true, isTriggerCollideByHasOrganBase = false;
    engine::List<std::string> excludeTriggerOrganTypes;

    void RegisterMemberEventHandler(const MemberEventHandler& handler);
    void UnRegisterMemberEventHandler(const MemberEventHandler& handler);
    void OnMemberCollisionEnter(Party runner, Party target, Organ targetOrgan, const engine::Value& otherCollision, Trigger otherCollider);
    void OnMemberCollisionExit(Party runner, Party target, Organ targetOrgan, const engine::Value& otherCollision, Trigger otherCollider);
    void OnMemberTriggerEnter(Party runner, Party target, Organ targetOrgan, const engine::Value& otherCollision, Trigger otherCollider);
    // Gives the index as it was; a script gets the new time and index behind that.
    int UpdateFrameIndex(float spaceTime, int currentFrameIndex, float perFrameTime, float& newSpaceTime, int& newFrameIndex);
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
    bool Tells(const Party& target, Organ& organ);  // and the part that it has or belongs to
};
