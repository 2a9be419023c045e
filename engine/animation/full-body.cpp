#include "engine/animation/full-body.h"
#include "engine/core/players.h"

DESCRIBE(engine::EffectorKind) {
    VALUES(Body, LeftShoulder, RightShoulder, LeftThigh, RightThigh, LeftHand, RightHand, LeftFoot, RightFoot)
}
DESCRIBE(engine::FullBodySolver, engine::Component) {
    FIELDS(body, leftHand, rightHand, leftFoot, rightFoot, fixTransforms)
    STATE(onPreUpdate, onPostUpdate)
    METHODS(Bone, AddPositionOffset)
}

namespace engine {

struct FullBodyPass {
    static inline Players<FullBodySolver> solvers;
    static void TakeBack() {
        solvers.Each([](FullBodySolver& s) { s.bends_.TakeBack(); });
    }
    static void Run() {
        solvers.Each([](FullBodySolver& s) {
            s.onPreUpdate();
            s.Solve(std::exchange(s.offsets_, {}));
            s.onPostUpdate();
        });
    }
};
static const AtStage beforePoses(Stage::Routines, FullBodyPass::TakeBack), afterPoses(Stage::Kinematics, FullBodyPass::Run);

void FullBodySolver::OnEnable() { FullBodyPass::solvers.Add(this); }
void FullBodySolver::OnDisable() { FullBodyPass::solvers.Remove(this); }

constexpr int Limbs = 4, FirstLimbEnd = int(EffectorKind::LeftHand);

Ref<Transform> FullBodySolver::Bone(EffectorKind kind) const {
    if (kind == EffectorKind::Body) return body;
    List<Ref<Transform>> ends{leftHand, rightHand, leftFoot, rightFoot};
    return int(kind) >= FirstLimbEnd ? ends[int(kind) - FirstLimbEnd] : LimbRoot(ends[int(kind) - 1]);
}

void FullBodySolver::AddPositionOffset(EffectorKind kind, Vector3 offset) { offsets_.at(size_t(kind)) += offset; }

void FullBodySolver::Solve(const std::array<Vector3, Effectors>& offsets) {
    if (std::ranges::count(offsets, Vector3::zero) == Effectors) return;
    Vector3 shift = offsets[int(EffectorKind::Body)];
    for (int i = 1; i < FirstLimbEnd; ++i) shift += offsets[i] / 2;  // the other one of the pair holds against it

    std::array<Vector3, Limbs> goals;
    for (int i = 0; i < Limbs; ++i) {
        auto end = Bone(EffectorKind(FirstLimbEnd + i)), root = LimbRoot(end);
        if (!root) continue;
        goals[i] = end->position() + offsets[FirstLimbEnd + i];
        if (offsets[FirstLimbEnd + i] == Vector3::zero) continue;
        Vector3 joint = end->parent()->position(), way = goals[i] - root->position() - shift;
        float beyond = way.length() - Vector3::Distance(root->position(), joint) - Vector3::Distance(joint, end->position());
        if (beyond > 0) shift += way.normalized() * beyond;
    }
    if (body) bends_.Shift(body, shift);
    for (int i = 0; i < Limbs; ++i) bends_.Reach(Bone(EffectorKind(FirstLimbEnd + i)), goals[i]);
}

}
