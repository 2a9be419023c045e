#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

namespace Ophrinal {

// What the player and the guards have in common: bones that are bodies, below "mixamorig:Hips". They go limp at death.
class Fighter : public Listening<> {
public:
    bool isDead = false;
    Ref<RigidBody> mRigidbody;
    Ref<Animator> mAtor;
    Vector3 ReSet_Pos;  // where it stands at the start
    Quaternion ReSet_Rotate;

    void Start() override;
    virtual void BeAtk(float atk, Vector3 from) = 0;  // a hit

protected:
    void FallLimp(Vector3 push);
    void StandUp();  // as at the start
    static bool Due(float& countdown, float period);
    Vector3 FlatWayTo(Vector3 to) const { return {to.x - transform->position().x, 0, to.z - transform->position().z}; }

private:
    struct Bone {
        Ref<Transform> transform;
        Vector3 position;
        Quaternion rotation;
    };
    List<Bone> bones_;
    void Loosen(bool loose);
};

}
