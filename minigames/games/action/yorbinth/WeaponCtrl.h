#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/action/yorbinth/GameManager.h"

namespace Yorbinth {

// The hero's weapon. It flies where it is thrown, strikes enemies, and is where he appears next.
class WeaponCtrl : public Listener {
public:
    Ref<Collider> _collider;
    Ref<RigidBody> rig;
    Ref<PlayerController> playerController;
    bool canRotate = false;                                 // spins in flight
    bool rotateForY = false;                                // then its model does, about its own length
    bool isGround = false;                                  // less than 1 below it
    Ref<ParticleSystem> hitEffectTemplate, hitEffectIns;    // on an enemy
    Ref<ParticleSystem> hitGEffectTemplate, hitGEffectIns;  // on the scene

    void Awake() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& c) override;

    void Init(Ref<PlayerController> hero);
    void Shoot(Vector2 v);

private:
    void HitEnemy(const Collision& c);
    void HitSceneProp(const Collision& c);
    void Show(Ref<ParticleSystem>& effect, const Ref<ParticleSystem>& original, Vector3 place) const;
    Stopwatch timer;  // since it was last heard on the scene
};

}
