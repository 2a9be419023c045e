#include "framework/core/components/ActionInfoList.h"
#include "engine/animation/clip.h"
#include "engine/core/engine.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"

using namespace engine;

DESCRIBE(OrganComponentData) { FIELDS(componentType, data) }
DESCRIBE(OrganBaseComponent, Component) {
    FIELDS(componentSet)
    STATE(NotifyLuaEventHandler)
    METHODS(NotifyLuaEvent)
}
DESCRIBE(ActionInfoList::ActionInfo) { FIELDS(name, frameList) }
DESCRIBE(ActionInfoList::ActionFrameInfo) { FIELDS(groupId, frameCount, frameIndex, spaceTime) }
DESCRIBE(ActionInfoList, Component) {
    FIELDS(actionList, isPlayInMono, playingFrames, filter, perFrameTime, spaceTime, frameIndex, groupId, enableGroupAction, isTriggerCollide,
           isTriggerCollideByHasOrganBase, excludeTriggerOrganTypes)
    STATE(OnMemberEvent)
    STATICS(staticActionInfoSet)
    METHODS(OnMemberCollisionEnter, OnMemberCollisionExit, OnMemberTriggerEnter, RegisterMemberEventHandler, UnRegisterMemberEventHandler, AddGroupId,
            ClearGroup, IsNeedTrigerCollide, IsNeedTrigerComponent, OnCollisionExit, OnTriggerEnter)
    // Scripts pass what is updated in place and get it back behind the result.
    METHOD(UpdateFrameIndex, [](Ref<ActionInfoList> self, float space, int index, float perFrame, float& newSpace, int& newIndex) {
        newSpace = space, newIndex = index;
        return self->UpdateFrameIndex(newSpace, newIndex, perFrame);
    })
}
DESCRIBE(PhysicsTriggerStay, Component) {
    FIELDS(isOnTriggerStay, isOnTriggerStay2D, isOnCollisionStay, isOnCollisionStay2D)
    METHODS(BindLuaTable)
}

void OrganBaseComponent::NotifyLuaEvent(const ClipEvent& animationEvent) {
    REPLACEABLE(NotifyLuaEvent, animationEvent);
    NotifyLuaEventHandler.Try(animationEvent);
}

// ---- the meshes ------------------------------------------------------------------------------------------------------------------------

std::map<int, ActionInfoList::ActionFrameInfo> ActionInfoList::staticActionInfoSet;
static const AtStage stopped(Stage::Stopped, [] { ActionInfoList::staticActionInfoSet.clear(); });

void ActionInfoList::Update() {
    REPLACEABLE(Update);
    if (!isPlayInMono) return;
    if (!filter) filter = GetComponent<MeshFilter>();
    auto group = staticActionInfoSet.find(groupId);
    if (enableGroupAction && group != staticActionInfoSet.end()) {
        auto& shared = group->second;
        if (shared.frameCount != float(Time::frameCount())) {  // the first of the group to come moves it on for all
            shared.frameCount = float(Time::frameCount());
            UpdateFrameIndex(shared.spaceTime, shared.frameIndex, perFrameTime);
        }
        if (frameIndex == shared.frameIndex) return;
        frameIndex = shared.frameIndex;
        Show();
    } else if (UpdateFrameIndex(spaceTime, frameIndex, perFrameTime) != frameIndex) {
        Show();
    }
}

void ActionInfoList::Show() {
    if (frameIndex >= 0 && frameIndex < playingFrames.count() && filter) filter->sharedMesh = As<Mesh>(playingFrames[frameIndex]);
}

int ActionInfoList::UpdateFrameIndex(float& space, int& currentFrameIndex, float perFrame) {
    REPLACEABLE(UpdateFrameIndex, space, currentFrameIndex, perFrame);
    const int before = currentFrameIndex;
    space += Time::frameTime();
    const int steps = perFrame > 0 ? int(std::min(space / perFrame, 1e9f)) : 0;
    if (steps <= 0) return before;
    space = 0;                                                 // what is left beyond whole frames is dropped
    if (currentFrameIndex < playingFrames.count()) {
        currentFrameIndex += steps;
        if (currentFrameIndex >= playingFrames.count()) currentFrameIndex = 0;
    }
    return before;
}

void ActionInfoList::AddGroupId(int groupId) {
    REPLACEABLE_STATIC(AddGroupId, groupId);
    staticActionInfoSet.try_emplace(groupId);
}
void ActionInfoList::ClearGroup() {
    REPLACEABLE_STATIC(ClearGroup);
    staticActionInfoSet.clear();
}

// ---- contacts --------------------------------------------------------------------------------------------------------------------------

void ActionInfoList::RegisterMemberEventHandler(const MemberEventHandler& handler) {
    REPLACEABLE(RegisterMemberEventHandler, handler);
    OnMemberEvent.Add(handler);
}
void ActionInfoList::UnRegisterMemberEventHandler(const MemberEventHandler& handler) {
    REPLACEABLE(UnRegisterMemberEventHandler, handler);
    OnMemberEvent.Remove(handler);
}
void ActionInfoList::OnMemberCollisionEnter(const Object& runner, const Object& target, const Organ& targetOrgan, const Value& otherCollision, const Ref<Collider>& otherCollider) {
    REPLACEABLE(OnMemberCollisionEnter, runner, target, targetOrgan, otherCollision, otherCollider);
    OnMemberEvent("OnCollisionEnter", runner, target, targetOrgan, otherCollision, otherCollider);
}
void ActionInfoList::OnMemberCollisionExit(const Object& runner, const Object& target, const Organ& targetOrgan, const Value& otherCollision, const Ref<Collider>& otherCollider) {
    REPLACEABLE(OnMemberCollisionExit, runner, target, targetOrgan, otherCollision, otherCollider);
    OnMemberEvent("OnCollisionExit", runner, target, targetOrgan, otherCollision, otherCollider);
}
void ActionInfoList::OnMemberTriggerEnter(const Object& runner, const Object& target, const Organ& targetOrgan, const Value& otherCollision, const Ref<Collider>& otherCollider) {
    REPLACEABLE(OnMemberTriggerEnter, runner, target, targetOrgan, otherCollision, otherCollider);
    OnMemberEvent("OnTriggerEnter", runner, target, targetOrgan, otherCollision, otherCollider);
}

bool ActionInfoList::IsNeedTrigerCollide(const std::string& componentType) {
    REPLACEABLE(IsNeedTrigerCollide, componentType);
    return !excludeTriggerOrganTypes.Contains(componentType);
}
bool ActionInfoList::IsNeedTrigerComponent(const Organ& component) {           // its first parameters decide
    REPLACEABLE(IsNeedTrigerComponent, component);
    return !component || component->componentSet.empty() || IsNeedTrigerCollide(component->componentSet[0].componentType);
}

bool ActionInfoList::Tells(const Object& target, Organ& organ) {
    if (!isTriggerCollide || !target) return false;
    organ = target->GetComponentInParent<OrganBaseComponent>();
    return (organ || !isTriggerCollideByHasOrganBase) && IsNeedTrigerComponent(organ);
}

void ActionInfoList::OnCollisionEnter(const Collision& collision) {
    REPLACEABLE(OnCollisionEnter, collision);
    if (Organ organ; Tells(collision.object, organ)) OnMemberCollisionEnter(object, collision.object, organ, collision, {});
}
void ActionInfoList::OnCollisionExit(const Collision& collision) {
    REPLACEABLE(OnCollisionExit, collision);
    if (Organ organ; Tells(collision.object, organ)) OnMemberCollisionExit(object, collision.object, organ, collision, {});
}
void ActionInfoList::OnTriggerEnter(Ref<Collider> other) {
    REPLACEABLE(OnTriggerEnter, other);
    if (Organ organ; Tells(other->object, organ)) OnMemberTriggerEnter(object, other->object, organ, {}, other);
}

// ---- contacts that last ----------------------------------------------------------------------------------------------------------------

void PhysicsTriggerStay::BindLuaTable(const Value& obj) {
    REPLACEABLE(BindLuaTable, obj);
    auto* table = obj.If<LuaTable>();
    curLuaTable = table ? *table : LuaTable();
}

void PhysicsTriggerStay::Hear(bool wanted, const char* event, const Value& other) {
    if (!wanted || !curLuaTable) return;
    auto& function = functions[event];
    if (!function) function = curLuaTable.Get<LuaFunction>(event);
    if (auto f = function) f.Call({curLuaTable, other});
}
void PhysicsTriggerStay::OnTriggerStay(Ref<Collider> other) { REPLACEABLE(OnTriggerStay, other); Hear(isOnTriggerStay, "OnTriggerStay", other); }
void PhysicsTriggerStay::OnTriggerStay2D(Ref<Collider2D> other) { REPLACEABLE(OnTriggerStay2D, other); Hear(isOnTriggerStay2D, "OnTriggerStay2D", other); }
void PhysicsTriggerStay::OnCollisionStay(const Collision& other) { REPLACEABLE(OnCollisionStay, other); Hear(isOnCollisionStay, "OnCollisionStay", other); }
void PhysicsTriggerStay::OnCollisionStay2D(const Collision2D& other) { REPLACEABLE(OnCollisionStay2D, other); Hear(isOnCollisionStay2D, "OnCollisionStay2D", other); }

void PhysicsTriggerStay::OnDestroy() {
    REPLACEABLE(OnDestroy);
    curLuaTable.Release();
    functions.clear();
}
