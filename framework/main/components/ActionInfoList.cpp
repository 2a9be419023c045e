#include "framework/main/components/ActionInfoList.h"
#include "engine/animation/clip.h"
#include "engine/core/begins-anew.h"
#include "engine/physics/physics.h"

using namespace engine;

DESCRIBE(OrganComponentData) {
    FIELDS(componentType, data)
    STATICS(tips)
}
DESCRIBE(OrganBaseComponent, Component) {
    FIELDS(componentSet)
    STATE(NotifyLuaEventHandler)
    METHODS(NotifyLuaEvent)
}
DESCRIBE(ActionInfoList::ActionInfo) { FIELDS(name, frameList) }
DESCRIBE(ActionInfoList::ActionFrameInfo) { FIELDS(groupId, frameCount, frameIndex, spaceTime) }
DESCRIBE(ActionInfoList, Component) {
    FIELDS(actionList, isPlayInMono, playingFrames, filter, perFrameTime, spaceTime, frameIndex, groupId, enableGroupAction,
           isTriggerCollide, isTriggerCollideByHasOrganBase, excludeTriggerOrganTypes)
    STATE(OnMemberEvent)
    STATICS(staticActionInfoSet)
    METHODS(OnMemberCollisionEnter, OnMemberCollisionExit, OnMemberTriggerEnter, RegisterMemberEventHandler, UnRegisterMemberEventHandler,
            AddGroupId, ClearGroup, IsNeedTrigerCollide, IsNeedTrigerComponent, OnCollisionExit, OnTriggerEnter, UpdateFrameIndex)
}

void OrganBaseComponent::NotifyLuaEvent(const ClipEvent& animationEvent) {
    REPLACEABLE(NotifyLuaEvent, animationEvent);
    NotifyLuaEventHandler.Try(animationEvent);
}

// ---- the meshes ------------------------------------------------------------------------------------------------------------------------

std::map<int, ActionInfoList::ActionFrameInfo> ActionInfoList::staticActionInfoSet;
static const BeginsAnew theActions(ActionInfoList::staticActionInfoSet);

void ActionInfoList::Update() {
    REPLACEABLE(Update);
    if (!isPlayInMono || playingFrames.empty()) return;  // or it would take its group's turn and not move it on
    if (!filter) filter = GetComponent<MeshFilter>();
    auto group = staticActionInfoSet.find(groupId);
    if (enableGroupAction && group != staticActionInfoSet.end()) {
        ActionFrameInfo shared = group->second;
        if (shared.frameCount != Time::frameCount()) {  // the first of the group to come moves it on for all
            shared.frameCount = Time::frameCount();
            UpdateFrameIndex(shared.spaceTime, shared.frameIndex, perFrameTime, shared.spaceTime, shared.frameIndex);
            staticActionInfoSet[groupId] = shared;
        }
        if (frameIndex == shared.frameIndex) return;
        frameIndex = shared.frameIndex;
        Show();
    } else {
        const int before = UpdateFrameIndex(spaceTime, frameIndex, perFrameTime, spaceTime, frameIndex);
        if (frameIndex != before) Show();
    }
}

void ActionInfoList::Show() {
    if (frameIndex >= 0 && frameIndex < playingFrames.count() && filter) filter->sharedMesh = As<Mesh>(playingFrames[frameIndex]);
}

int ActionInfoList::UpdateFrameIndex(float space, int index, float perFrame, float& newSpace, int& newIndex) {
    REPLACEABLE(UpdateFrameIndex, space, index, perFrame, newSpace, newIndex);
    newSpace = space + Time::frameTime();
    newIndex = index;
    if (!(perFrame > 0 && newSpace / perFrame >= 1)) return index;
    const float steps = std::floor(newSpace / perFrame);
    newSpace = 0;  // what is left beyond whole frames is dropped
    if (index < playingFrames.count()) newIndex = float(index) + steps < float(playingFrames.count()) ? index + int(steps) : 0;
    return index;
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
void ActionInfoList::OnMemberCollisionEnter(Party runner, Party target, Organ targetOrgan, const Value& otherCollision,
                                            Trigger otherCollider) {
    REPLACEABLE(OnMemberCollisionEnter, runner, target, targetOrgan, otherCollision, otherCollider);
    OnMemberEvent("OnCollisionEnter", runner, target, targetOrgan, otherCollision, otherCollider);
}
void ActionInfoList::OnMemberCollisionExit(Party runner, Party target, Organ targetOrgan, const Value& otherCollision,
                                           Trigger otherCollider) {
    REPLACEABLE(OnMemberCollisionExit, runner, target, targetOrgan, otherCollision, otherCollider);
    OnMemberEvent("OnCollisionExit", runner, target, targetOrgan, otherCollision, otherCollider);
}
void ActionInfoList::OnMemberTriggerEnter(Party runner, Party target, Organ targetOrgan, const Value& otherCollision,
                                          Trigger otherCollider) {
    REPLACEABLE(OnMemberTriggerEnter, runner, target, targetOrgan, otherCollision, otherCollider);
    OnMemberEvent("OnTriggerEnter", runner, target, targetOrgan, otherCollision, otherCollider);
}

bool ActionInfoList::IsNeedTrigerCollide(const std::string& componentType) {
    REPLACEABLE(IsNeedTrigerCollide, componentType);
    return !excludeTriggerOrganTypes.Contains(componentType);
}
bool ActionInfoList::IsNeedTrigerComponent(const Organ& component) {  // its first parameters decide
    REPLACEABLE(IsNeedTrigerComponent, component);
    return !component || component->componentSet.empty() || IsNeedTrigerCollide(component->componentSet[0].componentType);
}

bool ActionInfoList::Tells(const Party& target, Organ& organ) {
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
    if (Organ organ; other && Tells(other->object, organ)) OnMemberTriggerEnter(object, other->object, organ, {}, other);
}
