#pragma once
#include "minigames/games/aim_and_shoot/ricochet/Bullet.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"

namespace ArdenvoMatchman {
using namespace engine;
using Pemoski::Flat;

// Fires at once, along the gun, and its icons fill up until the next shot.
class Player : public Pemoski::Player {
public:
    Ref<ParticleSystem> bloodHitParticle;
    Ref<Transform> firePoint;

    void Awake() override { FindParts(); }
    void Start() override {}
    void Update() override;
    void OnCollisionEnter2D(const Collision2D& c) override;
    void NoviceGuideAim(Vector2 pos) override;
    void AimShootRay() override;
    void Shoot() override;
    void TakeHit(Vector2 hitPos, Vector3 force) override;
    void ActivateRagdoll() override;
    void GameOver() override;
    Vector2 BlastPoint() const override { return bloodHitParticle->transform->position(); }

private:
    void OutlineIcons(bool on);
    void TurnTo(float x) override { Face(x, playerRoot); }
    float Limpness() const override { return 0.05f; }
    float RestDelay() const override { return 1; }
    void ForceSpent() override { ragdollRig->state = RagdollController::State::Dead; }
};

class Bullet : public Pemoski::Bullet {
public:
    void DelayDetectBullet();

private:
    float Remains() const override { return 1.5f; }
    void AskForResult() override { CallLater("DelayDetectBullet", 1); }
    void Slacken(Ref<Transform>) override {}
    void LeaveSurface(Vector3) override {}
};

// Is stunned any number of times, and dies of nothing but a strong hit.
class StruckObject : public Pemoski::StruckObject {
public:
    Ref<ParticleSystem> bloodHitParticle;  // also where a blast hits it

    void OnCollisionEnter2D(const Collision2D& c) override;
    void TakeHit(Vector2 hitPos, Vector3 force) override;
    using Pemoski::StruckObject::TakeHit;
    void TakeAimed(Vector2 hitPos, bool isAimed) override;
    void WoodBomb() override;
    void TNTBomb() override;
    void ActivateRagdoll() override;
    Vector2 BlastPoint() const override { return bloodHitParticle->transform->position(); }

private:
    bool Silent() const override { return false; }
    float Limpness() const override { return 0.05f; }
    float RestDelay() const override { return 1; }
    void ForceSpent() override { ragdollRig->state = RagdollController::State::Dead; }
    void Settled() override { deadCollider2D->GetComponent<RigidBody2D>()->simulated(false); }
};

}
