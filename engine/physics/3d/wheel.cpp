#include "engine/physics/wheel.h"
#include "engine/physics/3d/bullet.h"

namespace engine {

Quaternion WheelCollider::Steered() const { return transform->rotation() * Quaternion::Euler(0, steerAngle, 0); }

// Its measures grow with its object, as those of any collider.
static float SizeOf(const WheelCollider& wheel) { return std::fabs(wheel.transform->worldScale().y); }

void WheelCollider::GetWorldPose(Vector3& position, Quaternion& rotation) const {
    position = transform->position() - transform->up() * (suspensionDistance * SizeOf(*this) - lift_);
    rotation = Steered() * Quaternion::Euler(roll_, 0, 0);
}

static RaycastHit RoadUnder(const WheelCollider& wheel, const Ref<RigidBody>& car) {
    for (auto& hit : Physics::RaycastAll(wheel.transform->position(), -wheel.transform->up(),
                                         (wheel.suspensionDistance + wheel.radius) * SizeOf(wheel), -1, Triggers::Ignore))
        if (hit.body != car && !Physics::GetIgnoreLayerCollision(wheel.object->layer, hit.collider->object->layer)) return hit;
    return {};
}

void WheelCollider::FixedUpdate() {
    float step = Time::fixedStep();
    roll_ = Repeat(roll_ + spin_ * step, 360);
    auto car = GetComponentInParent<RigidBody>();
    auto road = car ? RoadUnder(*this, car) : RaycastHit();
    grounded_ = bool(road);
    float size = SizeOf(*this), radius = this->radius * size, pressed = road ? suspensionDistance * size + radius - road.distance : 0;
    lift_ = std::min(pressed, suspensionDistance * size);
    if (!road) return;

    Vector3 speed = car->GetPointVelocity(road.point) - (road.body ? road.body->GetPointVelocity(road.point) : Vector3::zero);
    Vector3 ahead = Vector3::ProjectOnPlane(Steered() * Vector3::forward, road.normal).normalized(),
            side = Vector3::Cross(road.normal, ahead);
    if (ahead == Vector3::zero) return;
    float sinking = -Vector3::Dot(speed, road.normal), rolling = Vector3::Dot(speed, ahead);
    spin_ = rolling / radius * RadToDeg;
    if (car->isKinematic()) return;
    // The force for each unit of speed that stops the car there within the step, if all its wheels push alike. More would shake it.
    float wheels = float(car->GetComponentsInChildren<WheelCollider>().size());
    auto firmest = [&](Vector3 along) {
        return 1 / (PhysicsWorld::Of(*car).body.computeImpulseDenominator(ToBullet(road.point), ToBullet(along)) * wheels * step);
    };
    float stop = firmest(road.normal);
    float load = std::min(spring, stop / step) * lift_;
    if (pressed > lift_) load += stop * (sinking + (pressed - lift_) / step / 2);  // at the end of its travel
    else load += std::min(damper, stop) * sinking;
    load = std::max(load, 0.f);

    auto limited = [](float force, float most) { return Clamp(force, -most, most); };
    const Vector3 pull = car->useGravity() ? Physics::gravity() * (car->mass() / wheels) : Vector3::zero;  // else it would creep downhill
    float drive = motorTorque / radius - limited(rolling * firmest(ahead) + Vector3::Dot(pull, ahead), brakeTorque / radius);
    Vector3 force = road.normal * load + ahead * limited(drive, forwardFriction * load) -
                    side * limited(Vector3::Dot(speed, side) * firmest(side) + Vector3::Dot(pull, side), sideFriction * load);
    car->AddForceAtPosition(force, road.point);
    if (road.body) road.body->AddForceAtPosition(-force, road.point);
}

}

DESCRIBE(engine::WheelCollider, engine::Component) {
    FIELDS(radius, suspensionDistance, spring, damper, forwardFriction, sideFriction, motorTorque, brakeTorque, steerAngle)
    VIEWS(isGrounded)
}
