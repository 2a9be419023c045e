#pragma once
#include "engine/physics/joint2d.h"
#include "minigames/games/aim_and_shoot/ricochet/Character.h"

namespace Pemoski {

class FXDieControl;

// What bullets, blasts and collisions act on: wood, explosives, enemies, hostages, platforms and iron.
class StruckObject : public Character {
public:
    enum class ObjectType { Wood, Tnt, Enemy, Hostage, Platform, Iron };

    ObjectType objectType = ObjectType::Wood;
    int maxStruckCount = 2;  // hits that break wood
    float bombRange = 1, bombForce = 20;
    bool isShuttle = false;  // goes to and fro between its two points
    float shuttleSpeed = 5;
    Ref<ParticleSystem> stunParticle;
    List<Ref<HingeJoint2D>> ropeHingeArray;  // hang it on ropes
    Ref<Animator> tailAnim;                  // of a tail that dies too
    Ref<AudioClip> tntExplosion, woodBreak, ironImpact, enemyTerrified, enemyDie, enemyWin, hostageTerrified, hostageDie, hostageHappy;

    Ref<SceneObject> characterBody;  // the model
    int struckCount = 0;
    Ref<FXDieControl> bombFX;
    Vector2 shuttlePos1, shuttlePos2, targetPos;
    bool isShuttling = false, isStun = false;

    static Ref<StruckObject> Of(Ref<SceneObject> hit);  // on the object itself, or the one whose part it is

    StruckObject() { roleHeight = 0.5f; }
    void Awake() override;
    void Start() override;
    void FixedUpdate() override;
    void OnCollisionEnter2D(const Collision2D& c) override;

    void TakeHit(int count);                              // of wood and explosives
    virtual void TakeHit(Vector2 hitPos, Vector3 force);  // of the living
    virtual void TakeAimed(Vector2 hitPos, bool isAimed);
    virtual void WoodBomb();
    virtual void TNTBomb();
    void Shuttle();  // a platform carries what stands on it
    void Patrol();
    void ActivateRagdoll() override;
    void SwitchDirection(Vector2 hitPos);
    void DestroyRopeConnect();
    void OnVictory();
    void OnDefeat();

protected:
    bool person() const { return objectType == ObjectType::Enemy || objectType == ObjectType::Hostage; }
    float Impact(const Collision2D& c) const;       // the fastest of all who take part
    void Burst(Ref<AudioClip> sound, bool always);  // gone, but for its sound
    void SpreadBreak();
    void SpreadBlast(int mask);
    void Smash(Vector2 hitPos, Vector3 force);  // what a strong impact does to each kind
    void Stun();
    void Fall(Vector2 hitPos, Vector3 force);  // what every death begins with
    void ReportDeath();
    virtual bool Silent() const { return isStun || audioSource->isPlaying(); }  // when aimed at
    void Settled() override { deadCollider2D->SetActive(false); }

private:
    Vector2 NextPoint();
    void Arrive();
};

}
