#pragma once
#include "engine/animation/reach.h"

namespace engine {

// Turns a bone after the animators and before the late hooks, so that one of its axes points at a target.
class AimSolver : public Component {
public:
    Ref<Transform> bone;              // none: its own transform
    Vector3 axis = Vector3::forward;  // of the bone
    Ref<Transform> target;
    std::optional<Vector3> position;  // or a plain point; with neither it does nothing
    float weight = 1;

    Vector3 point() const { return position.value_or(Vector3()); }  // the position, for content and scripts
    void point(Vector3 v) { position = v; }

    void Solve();
    void OnEnable() override;
    void OnDisable() override;
    void CopiedFrom(const Component& other) override { position = static_cast<const AimSolver&>(other).position; }

private:
    friend struct AimPass;
    Bends bends_;
};

// Bends a limb of two parts so that its end reaches a point, as far as it is long enough.
void SolveLimb(Ref<Transform> upper, Ref<Transform> lower, Ref<Transform> end, Vector3 goal, Vector3 bendTowards, float weight = 1);

}
