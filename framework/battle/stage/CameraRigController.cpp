/*
 * Switches a battle between three virtual cameras and keeps the target group that the group camera
 * frames. InitParam only stores a pose, which BattleBegin applies, so it has to come first. Actors
 * enter the group through Add; the focus methods end in SetWeight, which changes a member's
 * numbers and turns the group camera on. Recover and Stop go back to the idle camera.
 */
#include "framework/battle/stage/CameraRigController.h"
#include "framework/battle/player/Role.h"

using namespace engine;

DESCRIBE(Dravo::Battle::FoucesInfo) {
    FIELDS(weight, radius)
    METHOD(New, [](float weight, float radius) { return Self{weight, radius}; })
}
DESCRIBE(Dravo::Battle::CameraRigController, Component) {
    using Actor = const Ref<Dravo::Battle::Role>&;
    FIELDS(idleVC, groupVC, skillVC, defualt, attacker, defender, skill, lineRate, enableSkillCamera, targetGroup, impluseSource,
           AutoFouces, changeSmooth)
    METHODS(InitParam, BattleBegin, SetWeight, SetFocuse, SkillFouces, Recover, ClearTargetGroup, Stop)
    OVERLOAD(Add, void(const Ref<Transform>&, float, float))
    OVERLOAD(Add, void(Actor))
    OVERLOAD(AttackFouces, void(Actor))
    OVERLOAD(AttackFouces, void(const Ref<Transform>&))
    OVERLOAD(DefendFouces, void(Actor))
    OVERLOAD(DefendFouces, void(const Ref<Transform>&))
}

namespace Dravo::Battle {

void CameraRigController::InitParam(Vector3 position, Quaternion rotation, float fov) {
    REPLACEABLE(InitParam, position, rotation, fov);
    startPos = position;
    startRote = rotation;
    startFov = fov;
}

void CameraRigController::BattleBegin() {
    REPLACEABLE(BattleBegin);
    if (startFov <= 0) return;  // no pose was given: the template's stays
    idleVC->transform->localPosition(startPos);
    // The group camera takes the position only; rotation and field of view go to the idle camera
    // alone.
    groupVC->transform->localPosition(startPos);
    idleVC->transform->localRotation(startRote);
    idleVC->fieldOfView = startFov;
}

void CameraRigController::Add(const Ref<Transform>& node, float weight, float radius) {
    REPLACEABLE(Add, node, weight, radius);
    targetGroup->AddMember(node, weight, radius);
}

void CameraRigController::Add(const Ref<Role>& role) {
    REPLACEABLE(Add, role);
    if (!role || !role->roleGO) return;
    LogInfo(role->roleGO->name());
    Add(role->roleGO->transform, defualt.weight, defualt.radius);
}

// Gives numbers only to a node that Add has registered; another is logged. The new numbers replace
// the old: an actor added with the default 1 and 0.5 that attacks has 1 and 2 until they are set
// again or ClearTargetGroup runs.
void CameraRigController::SetWeight(const Ref<Transform>& target, float weight, float radius) {
    REPLACEABLE(SetWeight, target, weight, radius);
    if (!enableSkillCamera) return;
    if (targetGroup->members.empty()) return LogError("the camera's target group is empty");
    const int member = targetGroup->FindMember(target);
    cState = member < 0 ? ChangState::waitting : ChangState::changing;
    if (member < 0) LogError(target->name() + " 尚未注册，设置权重失败！");
    else targetGroup->members[member] = {target, weight, radius};
    groupVC->object->SetActive(true);
}

// The role and its roleGO must exist here, whereas AutoFocus tests both, and the AutoFouces
// switch, first.
void CameraRigController::SetFocuse(const Ref<Role>& role, FoucesInfo info) {
    REPLACEABLE(SetFocuse, role, info);
    SetWeight(role->roleGO->transform, info.weight, info.radius);
}

void CameraRigController::AutoFocus(const Ref<Role>& role, FoucesInfo info) {
    if (AutoFouces && role && role->roleGO) SetWeight(role->roleGO->transform, info.weight, info.radius);
}

void CameraRigController::AttackFouces(const Ref<Role>& role) {
    REPLACEABLE(AttackFouces, role);
    AutoFocus(role, attacker);
}

void CameraRigController::DefendFouces(const Ref<Role>& role) {
    REPLACEABLE(DefendFouces, role);
    AutoFocus(role, defender);
}

void CameraRigController::SkillFouces(const Ref<Role>& role) {
    REPLACEABLE(SkillFouces, role);
    AutoFocus(role, skill);
}

// Works whatever AutoFouces says, but SetWeight still heeds enableSkillCamera.
void CameraRigController::AttackFouces(const Ref<Transform>& target) {
    REPLACEABLE(AttackFouces, target);
    SetWeight(target, attacker.weight, attacker.radius);
}

void CameraRigController::DefendFouces(const Ref<Transform>& target) {
    REPLACEABLE(DefendFouces, target);
    SetWeight(target, defender.weight, defender.radius);
}

void CameraRigController::ShowIdle() {
    // idleVC comes first, so it is on before the other two go off.
    for (auto& camera : {idleVC, skillVC, groupVC})
        if (camera) camera->object->SetActive(camera == idleVC);
}

void CameraRigController::Recover() {
    REPLACEABLE(Recover);
    ShowIdle();
}

// Keeps the members and gives each the default numbers, whatever Add was given for it. The active
// camera doesn't change.
void CameraRigController::ClearTargetGroup() {
    REPLACEABLE(ClearTargetGroup);
    for (auto& member : targetGroup->members) {
        member.weight = defualt.weight;
        member.radius = defualt.radius;
    }
}

void CameraRigController::Stop() {
    REPLACEABLE(Stop);
    // Only members whose target is named Center stay. One whose target is gone is dropped before
    // its name would be read.
    if (targetGroup) std::erase_if(targetGroup->members, [](auto& member) { return !member.target || member.target->name() != "Center"; });
    ShowIdle();
}

}
