#include "framework/battle/effects/ParticleUtility.h"

DESCRIBE(Dravo::Battle::ParticleUtility) { METHODS(ReplaceMeshForNode, GetRotation) }
DESCRIBE(Dravo::Battle::AnimatorHub, engine::Component) {
    FIELDS(animators)
    METHODS(SetSpeed)
}

namespace Dravo::Battle {

void ParticleUtility::ReplaceMeshForNode(const Ref<SceneObject>& instance, const Ref<BattleActorNode>& node) {
    REPLACEABLE_STATIC(ReplaceMeshForNode, instance, node);
}

Quaternion ParticleUtility::GetRotation(Vector3 A, Vector3 B) {
    REPLACEABLE_STATIC(GetRotation, A, B);
    const float degrees = Vector3::SignedAngle({0, 0, B.z - A.z}, B - A, Vector3::up);
    return {0, degrees * Pi / 360, 0, 1};
}

void AnimatorHub::SetSpeed(float speed) {
    REPLACEABLE(SetSpeed, speed);
    for (auto& animator : animators)
        if (animator) animator->speed = speed;
}

}
