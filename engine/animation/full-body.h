#pragma once
#include "engine/animation/reach.h"

namespace engine {

enum class EffectorKind { Body, LeftShoulder, RightShoulder, LeftThigh, RightThigh, LeftHand, RightHand, LeftFoot, RightFoot };

// Lays offsets over a figure's animated pose: the hips shift, and the four limbs reach for their goals. A limb that is too short
// pulls the body along. Each solve starts from the pose without the last one.
class FullBodySolver : public Component {
public:
    Ref<Transform> body;                                      // the hips, above all limbs
    Ref<Transform> leftHand, rightHand, leftFoot, rightFoot;  // two joints above each lies its shoulder or thigh
    bool fixTransforms = true;                                // stored only
    Event<> onPreUpdate, onPostUpdate;                        // around each solve

    Ref<Transform> Bone(EffectorKind kind) const;
    void AddPositionOffset(EffectorKind kind, Vector3 offset);  // in the world, for the next solve only

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct FullBodyPass;
    static constexpr int Effectors = 9;
    void Solve(const std::array<Vector3, Effectors>& offsets);

    std::array<Vector3, Effectors> offsets_;
    Bends bends_;
};

}
