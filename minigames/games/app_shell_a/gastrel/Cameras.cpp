#include "minigames/games/app_shell_a/gastrel/Cameras.h"
#include "engine/draw/immediate.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"

DESCRIBE(GastrelEnter::CameraFollow, engine::Component) {
    FIELDS(move_speed, follow_target, follow_offset)
    METHODS(Get)
}
DESCRIBE(GastrelEnter::CameraFollowX, engine::Component) {
    FIELDS(move_speed, follow_target, follow_offset, isOpen)
    METHODS(Get)
}
DESCRIBE(GastrelEnter::TriggerCamFollowX, engine::Component) {}
DESCRIBE(GastrelEnter::GhostEffect, engine::Component) { FIELDS(m_GhostMaterial) }
DESCRIBE(GastrelEnter::Ghost, engine::Component) { FIELDS(createTime, alpha, fadeoutTime) }

namespace GastrelEnter {

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void CameraFollow::LateUpdate() {
    if (!follow_target) return;
    const Vector3 to = follow_target->position();
    transform->position(Vector3::SmoothDamp(transform->position(), {0, to.y + follow_offset.y, to.z + follow_offset.z}, current_vel,
                                            1 / move_speed, Time::frameTime()));
}

void CameraFollowX::LateUpdate() {
    if (!isOpen || !follow_target) return;
    transform->localPosition(Vector3::SmoothDamp(transform->localPosition(), {follow_target->position().x + follow_offset.x, 0, 0},
                                                 current_vel, 1 / move_speed, Time::frameTime()));
}

void TriggerCamFollowX::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag == "Player") CameraFollowX::instance->isOpen = true;
}
void TriggerCamFollowX::OnTriggerExit(Ref<Collider> other) {
    if (other->object->tag == "Player") CameraFollowX::instance->isOpen = false;
}

// ---- images behind the runner ----------------------------------------------------------------------------------------------------

void Ghost::Update() {
    if (!PlayerControl::instance->moveBoolIng) time = 0;
    else if (++time >= createTime) {
        time = 0;
        GetComponent<GhostEffect>()->CreateGhostEffectObject(Color(1, 1, 1), alpha, fadeoutTime);
    }
}

void GhostEffect::OnEnable() {
    if (m_GhostMaterial) return;
    LogError(Format("[GhostEffect](OnEnable) ghostMaterial is null:[{}]", name()));
    enabled(false);
}

void GhostEffect::CreateGhostEffectObject(Color color, float alpha, float fadeoutTime) {
    GhostObject ghost{.color = color, .originAlpha = alpha, .totalTime = fadeoutTime, .remainingTime = fadeoutTime};
    for (auto& part : GetComponentsInChildren<MeshFilter>())
        if (part->sharedMesh) ghost.meshInfoList.Add({part->sharedMesh, part->transform->localToWorld()});
    m_GhostShadowList.Add(ghost);
}

void GhostEffect::Update() {
    for (auto& ghost : m_GhostShadowList) {
        ghost.remainingTime -= Time::frameTime();
        PropertyBlock block;
        block.SetColor("_Color", ghost.color);
        block.SetFloat("_Alpha", ghost.originAlpha * std::max(ghost.remainingTime / ghost.totalTime, 0.f));
        for (auto& part : ghost.meshInfoList) DrawMesh(part.mesh, part.matrix, m_GhostMaterial, object->layer, block);
    }
    std::erase_if(m_GhostShadowList, [](auto& ghost) { return ghost.remainingTime <= 0; });
}

}
