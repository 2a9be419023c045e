#pragma once
#include "framework/battle/stage/ActorNode.h"

namespace Dravo::Battle {

struct ParticleUtility {
    static void ReplaceMeshForNode(const Ref<SceneObject>& instance, const Ref<BattleActorNode>& node);  // for scripts to replace
    // Roughly the turn by which somebody at A, who faces along the stage, comes to face B. Not normalised.
    static Quaternion GetRotation(Vector3 A, Vector3 B);
};

// Sets the speed of several animators at once.
class AnimatorHub : public Component {
public:
    List<Ref<Animator>> animators;

    void SetSpeed(float speed);
};

}
