#include "engine/animation/solvers.h"
#include "engine/core/players.h"

DESCRIBE(engine::AimSolver, engine::Component) {
    FIELDS(bone, axis, target, weight)
    MakeProperty<Self>(c, "position", Field::View, &Self::point, &Self::point, 0);
    METHODS(Solve)
}

namespace engine {

struct AimPass {
    static inline Players<AimSolver> solvers;
    static void TakeBack() {
        solvers.Each([](AimSolver& s) { s.bends_.TakeBack(); });
    }
    static void Run() {
        solvers.Each([](AimSolver& s) { s.Solve(); });
    }
};
static const AtStage beforeAiming(Stage::Routines, AimPass::TakeBack), aiming(Stage::Kinematics, AimPass::Run);

void AimSolver::OnEnable() { AimPass::solvers.Add(this); }
void AimSolver::OnDisable() { AimPass::solvers.Remove(this); }
void AimSolver::Solve() {
    if (!target && !position) return;
    auto turning = bone ? bone : transform;
    Vector3 way = (target ? target->position() : *position) - turning->position();
    if (!(weight > 0) || way.lengthSquared() < 1e-10f) return;
    Quaternion now = turning->rotation();
    Vector3 ahead = now * axis;
    if (Vector3::Dot(ahead, turning->TransformVector(axis)) < 0) ahead = -ahead;  // in a figure that is mirrored
    bends_.Turn(turning, Quaternion::Slerp(now, Quaternion::FromToRotation(ahead, way) * now, weight));
}

void SolveLimb(Ref<Transform> upper, Ref<Transform> lower, Ref<Transform> end, Vector3 goal, Vector3 bendTowards, float weight) {
    Vector3 root = upper->position();
    float a = Vector3::Distance(root, lower->position()), b = Vector3::Distance(lower->position(), end->position());
    Vector3 way = Vector3::Lerp(end->position(), goal, weight) - root;
    float reach = Clamp(way.length(), std::abs(a - b) + 1e-4f, a + b - 1e-4f);
    Vector3 forward = way.lengthSquared() > 1e-10f ? way.normalized() : upper->forward();
    Vector3 side = Vector3::ProjectOnPlane(bendTowards - root, forward).normalized();
    if (side == Vector3::zero) side = Vector3::ProjectOnPlane(lower->position() - root, forward).normalized();
    if (side == Vector3::zero) Vector3::OrthoNormalize(forward, side);  // a straight limb bends to any side
    // The middle joint stands where both lengths meet, on the side that the limb bends to.
    float along = (a * a - b * b + reach * reach) / (2 * reach), aside = std::sqrt(std::max(0.f, a * a - along * along));
    Vector3 joint = root + forward * along + side * aside;
    upper->rotation(Quaternion::FromToRotation(lower->position() - root, joint - root) * upper->rotation());
    lower->rotation(Quaternion::FromToRotation(end->position() - lower->position(), root + forward * reach - lower->position()) *
                    lower->rotation());
}

}
