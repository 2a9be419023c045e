#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

namespace Ophrinal {

// A floor that is live for a while, and hurts the player after a second of warning.
class ElectricPlatform : public Component {
public:
    Ref<ParticleSystem> FxPlay, FxStop;
    float RamdomTime = 3, activeTime = 0;  // until it is live, and since then
    float lastHitTime = 0;
    float mAtk = 20, mRate = 0.5f;  // seconds between two hits
    float MaxStayTime = 3;

    void Update() override;
    void OnTriggerStay(Ref<Collider> other) override;
};

// Hovers over the player who has picked it up, until a door takes it.
class Key : public Component {
public:
    Ref<Animator> mAtor;
    Ref<ParticleSystem> Fxend, FxInit;
    bool isFollow = false;
    Ref<SceneObject> objFollow;

    void Start() override;
    void LateUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// A sniper's.
class Bullet : public Component {
public:
    float ShootSpeed = 5, mAtk = 0;
    bool isFly = false;
    float flyTime = 0;
    Ray tempRay;

    void setFly(float atk) {
        mAtk = atk;
        isFly = true;
    }
    void Update() override;

private:
    void End();
};

// Breaks when the player runs into it.
class BrokenObj : public Listening<> {
public:
    Ref<SceneObject> mBrokenObj;  // its pieces
    List<Vector3> pos;            // where they lie at the start
    List<Quaternion> rot;
    Ref<AudioSource> AS_Broken;

    void Start() override;
    void OnCollisionEnter(const Collision& c) override;
    void ReSet();
};

}
