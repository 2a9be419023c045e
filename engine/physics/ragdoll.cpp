#include "engine/physics/ragdoll.h"
#include "engine/core/between-steps.h"

namespace engine {

void RagdollController::Awake() {
    if (muscles.empty())
        for (auto& b : GetComponentsInChildren<RigidBody>(true)) {
            std::string path;  // the bone of the same place below the target root
            for (auto t = b->transform; t != transform; t = t->parent()) path = path.empty() ? t->name() : t->name() + "/" + path;
            muscles.push_back({b->transform, b, !targetRoot ? Ref<Transform>() : path.empty() ? targetRoot : targetRoot->Find(path)});
        }
    for (auto& m : muscles)
        if (m.body) m.joint = m.body->GetComponent<ConfigurableJoint>();
    Apply();
}

void RagdollController::mode(Mode v) {
    if (v == mode_) return;
    if (mode_ == Mode::Disabled) Follow();  // begins where the animation is now
    mode_ = v;
    Apply();
}
void RagdollController::Apply() {
    for (auto& m : muscles) {
        if (!m.body) continue;
        m.body->isKinematic(mode_ != Mode::Active);
        m.body->detectCollisions(mode_ != Mode::Disabled);
    }
}
void RagdollController::Follow() {
    for (auto& m : muscles)
        if (m.transform && m.target) m.transform->SetPlace(m.target->position(), m.target->rotation());
}

void RagdollController::FixedUpdate() {
    Unmap();  // the steps come first in a frame
    if (mode_ == Mode::Kinematic) return Follow();
    if (mode_ == Mode::Disabled) return;
    float alive = state == State::Alive ? 1.f : 0.f, pin = alive * std::pow(Clamp01(pinWeight), 4.f),
          muscle = alive * Clamp01(muscleWeight);
    for (auto& m : muscles) {
        if (!m.body || !m.target) continue;
        // most of the pull fades early, so that a half pinned figure can already be pushed about
        if (pin > 0)
            m.body->AddForce(((m.target->position() - m.body->position()) / Time::fixedStep() - m.body->velocity()) * pin,
                             ForceMode::VelocityChange);
        if (!m.joint) continue;
        for (auto& other : muscles)
            if (other.body == m.joint->connectedBody() && other.target)
                m.joint->targetRotation(m.joint->start().inverse() * other.target->rotation().inverse() * m.target->rotation());
        JointDrive drive{muscleSpring * muscle, muscleDamper};
        m.joint->angularXDrive(drive);
        m.joint->angularYZDrive(drive);
    }
}

// The animated bones show the simulated pose, but the next animation and the muscles go on from their own.
void RagdollController::Unmap() {
    for (auto& m : muscles)
        if (std::exchange(m.mapped, false) && m.target) {
            m.target->localPosition(m.ownPosition);
            m.target->localRotation(m.ownRotation);
            BetweenSteps::Forget(*m.target);  // it hasn't moved
        }
}
void RagdollController::LateUpdate() {
    float w = Clamp01(mappingWeight);
    if (mode_ != Mode::Active || w == 0) return;
    for (auto& m : muscles)
        if (m.target) {
            m.ownPosition = m.target->localPosition();
            m.ownRotation = m.target->localRotation();
        }
    for (auto& m : muscles) {  // parents first
        if (!m.target || !m.transform) continue;
        m.target->SetPlace(Vector3::Lerp(m.target->position(), m.transform->position(), w),
                           Quaternion::Slerp(m.target->rotation(), m.transform->rotation(), w));
        m.mapped = true;
    }
}

}

using namespace engine;

DESCRIBE(engine::Muscle) { FIELDS(transform, body, target) }
DESCRIBE(engine::RagdollController::State) { VALUES(Alive, Dead) }
DESCRIBE(engine::RagdollController::Mode) { VALUES(Active, Kinematic, Disabled) }
DESCRIBE(engine::RagdollController, Component) {
    FIELDS(state, pinWeight, muscleWeight, mappingWeight, muscleSpring, muscleDamper, targetRoot, muscles)
    PROPERTIES(mode)
}
