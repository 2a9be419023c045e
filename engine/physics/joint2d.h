#pragma once
#include "engine/physics/physics2d.h"

namespace engine {

// Ties the object's 2D body to another one, or to a point of the world when none was ever given. A joint whose other body
// is destroyed lets go.
class Joint2D : public Component {
public:
    Joint2D();
    ~Joint2D() override;

    Ref<RigidBody2D> connectedBody() const { return other_; }
    void connectedBody(Ref<RigidBody2D> v);
    Vector2 anchor() const { return anchor_; }  // in the object's own space
    void anchor(Vector2 v);
    Vector2 connectedAnchor() const;  // in the other body's space, or the world's
    void connectedAnchor(Vector2 v);
    bool autoConnectedAnchor() const { return auto_; }  // the connected anchor is where the anchor lies
    void autoConnectedAnchor(bool v);
    bool enableCollision() const { return enableCollision_; }
    void enableCollision(bool v);
    float breakForce = Infinity;    // beyond it the joint is gone; OnJointBreak2D tells
    Vector2 reactionForce() const;  // of the last step

    void OnEnable() override;
    void OnDisable() override;

protected:
    void Rebuild();

private:
    friend struct PhysicsWorld2D;
    struct Solver;
    std::unique_ptr<Solver> solver_;
    Ref<RigidBody2D> other_;
    Vector2 anchor_, connectedAnchor_;
    bool auto_ = true, enableCollision_ = false;
};

// A pin, with a motor and limits if wanted.
class HingeJoint2D : public Joint2D {
public:
    bool useMotor() const { return useMotor_; }
    void useMotor(bool v);
    float motorSpeed() const { return motorSpeed_; }  // degrees per second
    void motorSpeed(float v);
    float maxMotorTorque() const { return maxMotorTorque_; }
    void maxMotorTorque(float v);
    bool useLimits() const { return useLimits_; }
    void useLimits(bool v);
    Vector2 limits() const { return limits_; }  // lowest and highest angle, from how the bodies lay at first
    void limits(Vector2 v);
    float jointAngle() const;

private:
    friend struct PhysicsWorld2D;
    bool useMotor_ = false, useLimits_ = false;
    float motorSpeed_ = 0, maxMotorTorque_ = 10000;
    Vector2 limits_{0, 359};
};

// Keeps two points apart by a distance, or no farther than it: at first the origins of the two objects.
class DistanceJoint2D : public Joint2D {
public:
    DistanceJoint2D() { autoConnectedAnchor(false); }
    float distance() const;
    void distance(float v);  // until written, as the bodies lay at first
    bool maxDistanceOnly() const { return maxDistanceOnly_; }
    void maxDistanceOnly(bool v);

private:
    friend struct PhysicsWorld2D;
    void CopiedFrom(const Component& c) override { distance_ = static_cast<const DistanceJoint2D&>(c).distance_; }
    float distance_ = -1;
    bool maxDistanceOnly_ = false;
};

// The same, but soft.
class SpringJoint2D : public DistanceJoint2D {
public:
    float frequency() const { return frequency_; }  // swings a second
    void frequency(float v);
    float dampingRatio() const { return dampingRatio_; }  // 1 stops without swinging over
    void dampingRatio(float v);

private:
    friend struct PhysicsWorld2D;
    float frequency_ = 1, dampingRatio_ = 0;
};

}
