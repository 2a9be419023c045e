#pragma once
#include "engine/core/scene.h"

namespace engine {

// Turns a bone after the animators, so that one of its axes points at a target.
class AimSolver : public Component {
public:
    Ref<Transform> bone;                           // none: its own transform
    Vector3 axis = Vector3::forward;               // of the bone
    Ref<Transform> target;                         // or a plain point
    Vector3 position;
    float weight = 1;

    void Solve();
    void LateUpdate() override;
};

// Bends a limb of two parts so that its end reaches a point, as far as it is long enough.
void SolveLimb(Ref<Transform> upper, Ref<Transform> lower, Ref<Transform> end, Vector3 goal, Vector3 bendTowards, float weight = 1);

}
