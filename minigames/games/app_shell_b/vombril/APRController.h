#pragma once
#include "engine/device/sound.h"
#include "engine/physics/joint.h"
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

class APRController;

// On a part of a fighter: hears what it touches.
class PartContact : public Component {
public:
    Ref<APRController> APR_Player;  // the one above it, unless the template names another
    void Awake() override;
};

// On a hand.
class HandContact : public PartContact {
public:
    bool Left = false, hasJoint = false;  // hasJoint: it holds something by a fixed joint
    Callback<void(const Collision&)> ColliderStay;

    void OnCollisionStay(const Collision& c) override;
    void Update() override;
};

// On a foot: a jump ends where it touches the ground.
class FeetContact : public PartContact {
public:
    void OnCollisionEnter(const Collision& c) override;
};

// On other parts: a hard blow knocks the figure out.
class ImpactContact : public PartContact {
public:
    void OnCollisionEnter(const Collision& c) override;
};

// Holds a figure of fifteen bodies upright by its joints' springs alone. It steps, turns and strikes, or goes limp.
class APRController : public Component {
public:
    enum Part {
        ROOT,
        BODY,
        HEAD,
        UPPER_RIGHT_ARM,
        LOWER_RIGHT_ARM,
        UPPER_LEFT_ARM,
        LOWER_LEFT_ARM,
        UPPER_RIGHT_LEG,
        LOWER_RIGHT_LEG,
        UPPER_LEFT_LEG,
        LOWER_LEFT_LEG,
        RIGHT_FOOT,
        LEFT_FOOT,
        JOINTED,  // so many have a spring
        RIGHT_HAND = JOINTED,
        LEFT_HAND,
        PARTS
    };
    Ref<SceneObject> Root, Body, Head, UpperRightArm, LowerRightArm, UpperLeftArm, LowerLeftArm, UpperRightLeg, LowerRightLeg, UpperLeftLeg,
        LowerLeftLeg, RightFoot, LeftFoot;
    Ref<RigidBody> RightHand, LeftHand;
    Ref<Transform> COMP;  // marks the centre of mass
    Ref<HandContact> GrabRight, GrabLeft;

    // Only for a figure that is steered by keys: see Controls.cpp.
    bool useControls = true;
    std::string forwardBackward = "Vertical", leftRight = "Horizontal", jump = "Jump", reachLeft = "Fire1", reachRight = "Fire2";
    std::string punchLeft = "q", punchRight = "e";
    bool forwardIsCameraDirection = true, canPunch = true;
    float moveSpeed = 10, jumpForce = 18, reachSensitivity = 25, armReachStiffness = 2000, punchForce = 15;

    std::string thisPlayerLayer = PLAYER_LAYER;
    float turnSpeed = 6;
    bool autoGetUpWhenPossible = true;
    bool useStepPrediction = true;  // steps to stay above its feet
    float balanceHeight = 2.5f;     // how far below the hips there must be ground
    float balanceStrength = 5000, coreStrength = 1500, limbStrength = 500;
    float StepDuration = 0.2f, StepHeight = 1.7f, FeetMountForce = 25;
    bool canBeKnockoutByImpact = true;
    float requiredForceToBeKO = 20, ImpactForce = 10;  // speeds: the second is heard
    List<Ref<AudioClip>> Impacts, Hits;
    Ref<AudioSource> SoundSource;

    bool balanced = true, isRagdoll = false;
    bool inAir = false, isJumping = false, jumping = false;
    Callback<void()> punchStartCallBack, punchCompleteCallBack;
    Callback<void()> FallDown;  // it lies still and won't get up

    void Awake() override;
    void Start() override;
    void Update() override;
    void FixedUpdate() override;

    const List<Ref<SceneObject>>& Parts() const { return APR_Parts; }
    void Move(float dir, Vector3 dirMove, float speed);  // 1 forward, −1 backward, 0 stands
    void Rotate(Vector3 dirMove);
    void Punch(PunchType type);
    void PunchNotDown(PunchType type, float heigh);  // the arm stays up
    void PunchNotDown(PunchType type, bool isPlayer) { PunchNotDown(type, isPlayer ? -0.65f : 0.04f); }
    void PunchDown(PunchType type);
    void Lock();
    void ActivateRagdoll();
    void DeactivateRagdoll();
    void PlayerLanded();
    void Hear(float speed);  // of a blow
    bool Reaches(bool left) const { return left ? reachLeftAxisUsed : reachRightAxisUsed; }

private:
    static constexpr float LIMP = 25;  // the spring of a limb that has let go

    // The other way round than the joints have it: it tells how the neighbour lies towards the part.
    void Pose(Part part, Quaternion target);
    void Pose(Part part, float x, float y) { Pose(part, {x, y, 0, 1}); }
    void Rest(std::initializer_list<Part> parts);
    void Drive(std::initializer_list<Part> parts, float spring);
    void DriveLimbs(float spring);
    void DriveLegs(float spring);
    Ref<RigidBody> Rigid(Part part) const { return bodies[part]; }
    void Play(const List<Ref<AudioClip>>& clips);

    void Walk(float dir);
    float Ahead(const Ref<Transform>& part) const;  // where it is along the way that he faces
    void StepPrediction();
    void GroundCheck();
    void CenterOfMass();
    void WalkCycle();
    void Step(bool right);
    void ResetSteps();
    Routine Strike(PunchType type);
    Routine Lower(PunchType type);

    void Controls();
    void ControlsStep();
    void InputMove();
    void InputPunch(PunchType type, const std::string& key, bool& punching);
    void InputReach();
    void InputTurn();
    void InputJump();
    Routine Release(PunchType type);

    List<Ref<SceneObject>> APR_Parts;
    List<Ref<RigidBody>> bodies;
    List<Ref<ConfigurableJoint>> joints;
    std::array<Quaternion, JOINTED> target, rest;
    Quaternion born, facing, rotateAngle;  // how the hips lay at first, are to be turned now, and in the end
    Vector3 CenterOfMassPoint;

    bool WalkForward = false, WalkBackward = false, isKeyDown = false, moveAxisUsed = false;  // isKeyDown: told to walk
    bool StepRight = false, StepLeft = false, Alert_Leg_Right = false, Alert_Leg_Left = false;
    float Step_R_timer = 0, Step_L_timer = 0;
    bool ResetPose = false, jumpAxisUsed = false, reachLeftAxisUsed = false, reachRightAxisUsed = false;
    bool punchingRight = false, punchingLeft = false;
    float bodyPitch = 0, armPitch = 0, timer = 0;  // of the reaching arms; since the jump
};

}
