#pragma once
#include "engine/physics/physics.h"

namespace engine {

// Ties the object's body to another one as the two lie at that moment; without another one, to the world.
class Joint : public Component {
public:
    Joint();
    ~Joint() override;

    Ref<RigidBody> connectedBody() const { return other_; }
    void connectedBody(Ref<RigidBody> v);
    Vector3 anchor() const { return anchor_; }  // in the object's own space
    void anchor(Vector3 v);
    float breakForce() const { return breakForce_; }  // beyond it the joint is gone; OnJointBreak tells
    void breakForce(float v) { breakForce_ = v; }
    float breakTorque() const { return breakTorque_; }
    void breakTorque(float v) { breakTorque_ = v; }
    bool enableCollision() const { return enableCollision_; }  // whether the two bodies collide
    void enableCollision(bool v);
    bool enablePreprocessing = true;  // kept for games that ask
    Quaternion start() const;         // of the object, as the other body saw it when the two were tied

    void OnEnable() override;
    void OnDisable() override;

protected:
    void Rebuild();  // before the next step

private:
    friend struct PhysicsWorld;
    struct Solver;
    std::unique_ptr<Solver> solver_;
    Ref<RigidBody> other_;
    Vector3 anchor_;
    float breakForce_ = Infinity, breakTorque_ = Infinity;
    bool enableCollision_ = false;
};

class FixedJoint : public Joint {};

enum class JointMotion { Free, Limited, Locked };
enum class JointProjection { None, PositionAndRotation };

struct JointDrive {
    float spring = 0, damper = 0, maximumForce = Infinity;
    bool operator==(const JointDrive&) const = default;
};

// Locks, limits or frees each of the six ways to move. The axes are those of the object when the joint was made.
class ConfigurableJoint : public Joint {
public:
    JointMotion xMotion() const { return motion_[0]; }
    void xMotion(JointMotion v) { Motion(0, v); }
    JointMotion yMotion() const { return motion_[1]; }
    void yMotion(JointMotion v) { Motion(1, v); }
    JointMotion zMotion() const { return motion_[2]; }
    void zMotion(JointMotion v) { Motion(2, v); }
    JointMotion angularXMotion() const { return motion_[3]; }
    void angularXMotion(JointMotion v) { Motion(3, v); }
    JointMotion angularYMotion() const { return motion_[4]; }
    void angularYMotion(JointMotion v) { Motion(4, v); }
    JointMotion angularZMotion() const { return motion_[5]; }
    void angularZMotion(JointMotion v) { Motion(5, v); }
    float linearLimit() const { return linearLimit_; }  // to either side
    void linearLimit(float v);
    Vector3 angularLimit() const { return angularLimit_; }  // degrees to either side, for each axis
    void angularLimit(Vector3 v);
    // Turns the body to this rotation, measured from how it lay towards the other body when the joint was made.
    Quaternion targetRotation() const { return targetRotation_; }
    void targetRotation(Quaternion v) { targetRotation_ = v; }
    JointDrive angularXDrive() const { return driveX_; }
    void angularXDrive(JointDrive v) { driveX_ = v; }
    JointDrive angularYZDrive() const { return driveYZ_; }
    void angularYZDrive(JointDrive v) { driveYZ_ = v; }
    JointProjection projectionMode = JointProjection::None;  // kept for games that ask
    float projectionDistance = 0.1f, projectionAngle = 180;

private:
    friend struct PhysicsWorld;
    void Motion(int axis, JointMotion v);
    JointMotion motion_[6] = {};
    float linearLimit_ = 0;
    Vector3 angularLimit_;
    Quaternion targetRotation_;
    JointDrive driveX_, driveYZ_;
};

}
