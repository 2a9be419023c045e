#include "minigames/games/app_shell_b/vombril/APRController.h"
#include "engine/math/random.h"

DESCRIBE(VombrilEnter::PartContact, engine::Component) { FIELDS(APR_Player) }
DESCRIBE(VombrilEnter::HandContact, VombrilEnter::PartContact) {
    FIELDS(Left, hasJoint)
    STATE(ColliderStay)
}
DESCRIBE(VombrilEnter::FeetContact, VombrilEnter::PartContact) {}
DESCRIBE(VombrilEnter::ImpactContact, VombrilEnter::PartContact) {}
DESCRIBE(VombrilEnter::APRController, engine::Component) {
    FIELDS(Root, Body, Head, UpperRightArm, LowerRightArm, UpperLeftArm, LowerLeftArm, UpperRightLeg, LowerRightLeg, UpperLeftLeg,
           LowerLeftLeg, RightFoot, LeftFoot, RightHand, LeftHand, COMP, GrabRight, GrabLeft)
    FIELDS(useControls, forwardBackward, leftRight, jump, reachLeft, reachRight, punchLeft, punchRight, forwardIsCameraDirection, canPunch,
           moveSpeed, jumpForce, reachSensitivity, armReachStiffness, punchForce)
    FIELDS(thisPlayerLayer, turnSpeed, autoGetUpWhenPossible, useStepPrediction, balanceHeight, balanceStrength, coreStrength, limbStrength,
           StepDuration, StepHeight, FeetMountForce, canBeKnockoutByImpact, requiredForceToBeKO, ImpactForce, Impacts, Hits, SoundSource)
    STATE(balanced, isRagdoll, punchStartCallBack, punchCompleteCallBack, FallDown)
}

namespace VombrilEnter {

// ---- what touches it -------------------------------------------------------------------------------------------------------------

void PartContact::Awake() {
    if (!APR_Player) APR_Player = GetComponentInParent<APRController>();
}
void HandContact::OnCollisionStay(const Collision& c) {
    if (c.object->tag == HITTABLE) ColliderStay.Try(c);
}
void HandContact::Update() {
    if (!hasJoint || !APR_Player->useControls || APR_Player->Reaches(Left)) return;
    if (const auto joint = GetComponent<FixedJoint>()) joint->breakForce(0);
    else hasJoint = false;
}
void FeetContact::OnCollisionEnter(const Collision& c) {
    if (IsOn(c.object, GROUND_LAYER)) APR_Player->PlayerLanded();
}
void ImpactContact::OnCollisionEnter(const Collision& c) { APR_Player->Hear(c.relativeVelocity.length()); }

void APRController::PlayerLanded() {
    if (!inAir || isJumping || jumping) return;
    inAir = false;
    ResetPose = true;
}
void APRController::Hear(float speed) {
    if (canBeKnockoutByImpact && speed > requiredForceToBeKO) {
        ActivateRagdoll();
        Play(Hits);
    }
    if (speed > ImpactForce) Play(Impacts);
}
void APRController::Play(const List<Ref<AudioClip>>& clips) {
    if (!SoundSource || SoundSource->isPlaying() || clips.empty()) return;
    SoundSource->clip(clips[Random::Range(0, clips.count())]);
    SoundSource->Play();
}

// ---- its joints ------------------------------------------------------------------------------------------------------------------

void APRController::Awake() {
    APR_Parts = {Root,          Body,         Head,         UpperRightArm, LowerRightArm, UpperLeftArm,      LowerLeftArm,    UpperRightLeg,
                 LowerRightLeg, UpperLeftLeg, LowerLeftLeg, RightFoot,     LeftFoot,      RightHand->object, LeftHand->object};
    for (auto& part : APR_Parts) {
        bodies.Add(part->GetComponent<RigidBody>());
        if (joints.count() == JOINTED) continue;
        joints.Add(part->GetComponent<ConfigurableJoint>());
        target[size_t(joints.count() - 1)] = joints.Last()->targetRotation().inverse();
    }
    rest = target;
    DriveLimbs(limbStrength);
    Drive({ROOT}, balanceStrength);
    Drive({BODY}, coreStrength);
}
void APRController::Start() { born = facing = rotateAngle = Root->transform->rotation(); }

void APRController::Pose(Part part, Quaternion q) {
    target[part] = q;
    joints[part]->targetRotation(q.normalized().inverse());
}
void APRController::Rest(std::initializer_list<Part> parts) {
    for (const Part part : parts) Pose(part, rest[part]);
}
void APRController::Drive(std::initializer_list<Part> parts, float spring) {
    for (const Part part : parts) {
        joints[part]->angularXDrive({spring});
        joints[part]->angularYZDrive({spring});
    }
}
void APRController::DriveLegs(float spring) {
    Drive({UPPER_RIGHT_LEG, LOWER_RIGHT_LEG, UPPER_LEFT_LEG, LOWER_LEFT_LEG, RIGHT_FOOT, LEFT_FOOT}, spring);
}
void APRController::DriveLimbs(float spring) {
    Drive({HEAD}, spring);
    if (!reachRightAxisUsed) Drive({UPPER_RIGHT_ARM, LOWER_RIGHT_ARM}, spring);
    if (!reachLeftAxisUsed) Drive({UPPER_LEFT_ARM, LOWER_LEFT_ARM}, spring);
    DriveLegs(spring);
}

void APRController::ActivateRagdoll() {
    isRagdoll = true;
    balanced = false;
    Drive({ROOT}, LIMP);
    DriveLimbs(LIMP);
}
void APRController::DeactivateRagdoll() {
    isRagdoll = false;
    balanced = true;
    Drive({ROOT}, balanceStrength);
    DriveLimbs(limbStrength);
    ResetPose = true;
}
void APRController::Lock() {
    for (auto& body : GetComponentsInChildren<RigidBody>(true)) body->isKinematic(true);
    Root->transform->localPosition({});
}

// ---- balance ---------------------------------------------------------------------------------------------------------------------

void APRController::Update() {
    if (useControls) Controls();
    if (balanced && useStepPrediction) {
        StepPrediction();
        CenterOfMass();
    }
    if (!useStepPrediction && !WalkForward && !WalkBackward) ResetSteps();
    GroundCheck();
    CenterOfMass();
}
void APRController::FixedUpdate() {
    facing = Quaternion::Slerp(facing, rotateAngle, Time::fixedStep() * turnSpeed);
    joints[ROOT]->targetRotation(born.inverse() * facing);
    WalkCycle();
    if (useControls) ControlsStep();
}

void APRController::GroundCheck() {
    // Straight down: along its own axis one that lies would find no ground, and never get up.
    const bool ground = bool(Physics::Raycast(Root->transform->position(), Vector3::down, balanceHeight, LayerMask({GROUND_LAYER})));
    const bool stands = ground && !inAir && !isJumping && !reachRightAxisUsed && !reachLeftAxisUsed;
    if (stands && !balanced && Rigid(ROOT)->velocity().length() < 1) {
        if (autoGetUpWhenPossible) balanced = true;
        else FallDown.Try();
    }
    if (!ground) balanced = false;
    if (balanced == isRagdoll) balanced ? DeactivateRagdoll() : ActivateRagdoll();
}

void APRController::CenterOfMass() {
    Vector3 sum;
    float mass = 0;
    for (int i = 0; i < JOINTED; ++i) {
        sum += bodies[i]->mass() * APR_Parts[i]->transform->position();
        mass += bodies[i]->mass();
    }
    COMP->position(CenterOfMassPoint = sum / mass);
}

// ---- steps -----------------------------------------------------------------------------------------------------------------------

void APRController::ResetSteps() {
    StepRight = StepLeft = Alert_Leg_Right = Alert_Leg_Left = false;
    Step_R_timer = Step_L_timer = 0;
}
float APRController::Ahead(const Ref<Transform>& part) const { return Vector3::Dot(part->position(), facing * Vector3::forward); }
void APRController::StepPrediction() {
    if (!WalkForward && !WalkBackward) ResetSteps();
    const float weight = Ahead(COMP), right = Ahead(RightFoot->transform), left = Ahead(LeftFoot->transform);
    if (weight < std::min(right, left)) WalkBackward = true;
    else if (!isKeyDown) WalkBackward = false;
    if (weight > std::max(right, left)) WalkForward = true;
    else if (!isKeyDown) WalkForward = false;
}

void APRController::WalkCycle() {
    if (inAir) return;
    const float ahead = Ahead(RightFoot->transform) - Ahead(LeftFoot->transform);
    auto choose = [&](bool right) {
        bool& step = right ? StepRight : StepLeft;
        if ((right ? StepLeft : StepRight) || (right ? Alert_Leg_Right : Alert_Leg_Left)) return;
        step = Alert_Leg_Right = Alert_Leg_Left = true;
    };
    if (WalkForward && ahead != 0) choose(ahead < 0);
    if (WalkBackward && ahead != 0) choose(ahead > 0);
    Step(true);
    Step(false);
}

// One leg swings while the other one pushes, or it comes back to rest.
void APRController::Step(bool right) {
    const float step = Time::fixedStep();
    const Part upper = right ? UPPER_RIGHT_LEG : UPPER_LEFT_LEG, lower = right ? LOWER_RIGHT_LEG : LOWER_LEFT_LEG,
               other = right ? UPPER_LEFT_LEG : UPPER_RIGHT_LEG, foot = right ? RIGHT_FOOT : LEFT_FOOT;
    auto press = [&](Part p) { Rigid(p)->AddForce(Vector3::down * FeetMountForce * step, ForceMode::Impulse); };
    auto bend = [&](Part p, float by) {
        Quaternion q = target[p];
        q.x += by * StepHeight;
        Pose(p, q);
    };
    bool &steps = right ? StepRight : StepLeft, &next = right ? StepLeft : StepRight;
    float& time = right ? Step_R_timer : Step_L_timer;

    if (steps) {
        time += step;
        press(foot);
        if (WalkForward) {
            bend(upper, 0.09f);
            bend(lower, -0.09f * 2);
            bend(other, -0.12f / 2);
        }
        if (WalkBackward) {
            bend(lower, -0.07f * 2);
            bend(other, 0.02f / 2);
        }
        if (time > StepDuration) {
            time = 0;
            steps = false;
            if (WalkForward || WalkBackward) next = true;
        }
    } else {
        Pose(upper, Quaternion::Lerp(target[upper], rest[upper], (right ? 8 : 7) * step));
        Pose(lower, Quaternion::Lerp(target[lower], rest[lower], (right ? 17 : 18) * step));
        press(RIGHT_FOOT);
        press(LEFT_FOOT);
    }
}

void APRController::Move(float dir, Vector3 d, float speed) {
    const auto hips = Rigid(ROOT);
    if (dir != 0) hips->velocity({d.x * dir * speed, hips->velocity().y, d.z * dir * speed});
    Walk(dir);
}
void APRController::Walk(float dir) {
    const bool forward = dir >= 1;
    if (dir == 0) {
        if (!WalkForward && !(WalkBackward && moveAxisUsed)) return;
        WalkForward = WalkBackward = isKeyDown = moveAxisUsed = false;
    } else {
        if ((forward ? WalkForward : WalkBackward) || moveAxisUsed) return;
        WalkForward = forward;
        WalkBackward = !forward;
        isKeyDown = moveAxisUsed = true;
    }
    if (isRagdoll) DriveLegs(dir == 0 ? LIMP : limbStrength);
}
void APRController::Rotate(Vector3 d) {
    if (Vector3(d.x, 0, d.z).lengthSquared() > 0) rotateAngle = Quaternion::LookRotation({d.x, 0, d.z});
}

// ---- arms ------------------------------------------------------------------------------------------------------------------------

void APRController::Punch(PunchType type) {
    const float side = type == PunchType::Right ? 1 : -1;
    Pose(BODY, -0.15f, 0.15f * side);
    Pose(side > 0 ? UPPER_RIGHT_ARM : UPPER_LEFT_ARM, 0.74f * side, -0.26f);
    Pose(side > 0 ? LOWER_RIGHT_ARM : LOWER_LEFT_ARM, 0.2f * side, 0);
    StartRoutine(Strike(type));
}
void APRController::PunchNotDown(PunchType type, float h) {
    const float side = type == PunchType::Right ? 1 : -1;
    Pose(BODY, -0.05f, 0);
    Pose(side > 0 ? UPPER_RIGHT_ARM : UPPER_LEFT_ARM, 0.74f * side, h);
    Pose(side > 0 ? LOWER_RIGHT_ARM : LOWER_LEFT_ARM, 0.2f * side, 0);
    if (side > 0) punchStartCallBack.Try();
}
void APRController::PunchDown(PunchType type) {
    if (!object->active() || (type == PunchType::Right ? punchingRight : punchingLeft)) return;
    StartRoutine(type == PunchType::Right ? Lower(type) : Strike(type));
}
Routine APRController::Strike(PunchType type) {
    punchStartCallBack.Try();
    co_await Lower(type);
}
Routine APRController::Lower(PunchType type) {
    co_await Seconds(0.2f);
    punchCompleteCallBack.Try();
    if (type == PunchType::Right) Rest({UPPER_RIGHT_ARM, LOWER_RIGHT_ARM});
    else Rest({UPPER_LEFT_ARM, LOWER_LEFT_ARM});
}

}
