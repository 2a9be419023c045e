#include "minigames/games/aim_duel_arena/ophrinal/Fighter.h"

using namespace engine;

DESCRIBE(Ophrinal::Fighter, Component) {
    STATE(isDead, mRigidbody, mAtor, ReSet_Pos, ReSet_Rotate)
    METHODS(BeAtk)
}

namespace Ophrinal {

constexpr const char* Hips = "mixamorig:Hips";

void Fighter::Start() {
    isDead = false;
    mRigidbody = GetComponent<RigidBody>();
    mAtor = GetComponent<Animator>();
    for (auto& bone : transform->Find(Hips)->GetComponentsInChildren<Collider>(true)) bone->enabled(false);
    for (auto& body : transform->Find(Hips)->GetComponentsInChildren<RigidBody>(true))
        bones_.Add({body->transform, body->transform->localPosition(), body->transform->localRotation()});
    ReSet_Pos = transform->position();
    ReSet_Rotate = transform->rotation();
}

void Fighter::Loosen(bool loose) {
    mAtor->enabled(!loose);
    for (auto& shape : GetComponentsInChildren<Collider>(true)) shape->enabled(loose);
    for (auto& body : GetComponentsInChildren<RigidBody>(true)) body->isKinematic(!loose);
    mRigidbody->isKinematic(false);
    mRigidbody->useGravity(!loose);
    mRigidbody->velocity({});
    GetComponent<Collider>()->enabled(!loose);
}

void Fighter::FallLimp(Vector3 push) {
    isDead = true;
    Loosen(true);
    transform->Find(Hips)->GetComponent<RigidBody>()->AddForce(push, ForceMode::VelocityChange);
}

void Fighter::StandUp() {
    isDead = false;
    Loosen(false);
    for (auto& bone : bones_) {
        bone.transform->localPosition(bone.position);
        bone.transform->localRotation(bone.rotation);
    }
    transform->SetPlace(ReSet_Pos, ReSet_Rotate);
}

bool Fighter::Due(float& countdown, float period) {
    if (countdown > 0) {
        countdown -= Time::frameTime();
        return false;
    }
    countdown = period;
    return true;
}

}
