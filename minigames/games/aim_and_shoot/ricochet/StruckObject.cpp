#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"

using namespace engine;

DESCRIBE(Pemoski::StruckObject::ObjectType) { VALUES(Wood, Tnt, Enemy, Hostage, Platform, Iron) }
DESCRIBE(Pemoski::StruckObject, Pemoski::Character) {
    FIELDS(objectType, maxStruckCount, bombRange, bombForce, isShuttle, shuttleSpeed, stunParticle, ropeHingeArray, tailAnim, tntExplosion,
           woodBreak, ironImpact, enemyTerrified, enemyDie, enemyWin, hostageTerrified, hostageDie, hostageHappy)
    STATE(characterBody, struckCount, bombFX, shuttlePos1, shuttlePos2, targetPos, isShuttling, isStun)
    METHODS(TakeAimed, WoodBomb, TNTBomb, Shuttle, Patrol, SwitchDirection, DestroyRopeConnect, OnVictory, OnDefeat)
    OVERLOAD(TakeHit, void(int))
    OVERLOAD(TakeHit, void(Vector2, Vector3))
}

namespace Pemoski {

Ref<StruckObject> StruckObject::Of(Ref<SceneObject> hit) {
    if (auto own = hit->GetComponent<StruckObject>()) return own;
    auto part = hit->GetComponent<BodyCollider2D>();
    return part ? part->parent : nullptr;
}

void StruckObject::Awake() {
    Character::Awake();
    if (objectType == ObjectType::Wood || objectType == ObjectType::Tnt) bombFX = GetComponentInChildren<FXDieControl>();
    if (person()) {
        animator = GetComponentInChildren<Animator>();
        characterBody = transform->child(0)->object;
        ragdollRig = characterBody->GetComponentInChildren<RagdollController>(true);
    }
    if (isShuttle) {
        shuttlePos1 = transform->Find("ShuttlePoint1")->position();
        shuttlePos2 = transform->Find("ShuttlePoint2")->position();
    }
}

void StruckObject::Start() {
    if (!person()) return;
    if (objectType == ObjectType::Enemy) level->EnemyAdd();
    else level->victoryEvent.Add({Ref(this), &StruckObject::OnVictory});
    level->defeatEvent.Add({Ref(this), &StruckObject::OnDefeat});
}
void StruckObject::OnVictory() {
    if (isDead) return;
    animator->SetTrigger("Victory");
    audioSource->PlayOnce(hostageHappy);
    stunParticle->object->SetActive(false);
}
void StruckObject::OnDefeat() {
    if (isDead) return;
    if (objectType == ObjectType::Enemy) {
        animator->SetTrigger("Victory");
        audioSource->volume = 0.2f;
        audioSource->PlayOnce(enemyWin);
    } else {
        animator->SetBool("IsTerrified", true);
        audioSource->PlayOnce(hostageTerrified);
    }
    stunParticle->object->SetActive(false);
}

// ---- going to and fro -----------------------------------------------------------------------------------------------------------

void StruckObject::FixedUpdate() {
    if (objectType != ObjectType::Platform && !isDead) rigidVelocity = rigid2D->velocity();
    if (person()) FallStep();
    if (isDead || !isShuttle) return;
    if (objectType == ObjectType::Platform) return Shuttle();
    Patrol();
    if (isStun) isShuttle = false;
}

Vector2 StruckObject::NextPoint() {
    if (!std::exchange(isShuttling, true)) targetPos = shuttlePos1;
    return Vector2::MoveTowards(transform->position(), targetPos, Time::fixedStep() * shuttleSpeed);
}
void StruckObject::Arrive() {
    if (Vector2::Distance(transform->position(), targetPos) <= 0.05f) targetPos = targetPos == shuttlePos1 ? shuttlePos2 : shuttlePos1;
}
void StruckObject::Shuttle() {
    rigid2D->MovePosition(NextPoint());
    Arrive();
}
void StruckObject::Patrol() {
    if (isDead) return;
    transform->position(Flat(NextPoint()));
    Arrive();
}

// ---- hits -----------------------------------------------------------------------------------------------------------------------

float StruckObject::Impact(const Collision2D& c) const {
    auto struck = c.object->GetComponent<StruckObject>();
    float other = struck ? struck->rigidVelocity.length() : 0;
    return std::max({c.relativeVelocity.length(), rigidVelocity.length(), other, CorpseSpeed(c.object)});
}

void StruckObject::OnCollisionEnter2D(const Collision2D& c) {
    if (isDead || objectType == ObjectType::Platform || !c.object || c.contacts.empty()) return;
    Vector2 at = c.contacts[0].point;
    float impact = Impact(c);
    if (impact >= collideMaxVel) Smash(at, Blow(c));
    else if (impact >= collideMaxVel / 2 && person()) {
        if (isStun) TakeHit(at, Blow(c));  // the second time kills
        else Stun();
    }
    if (person() && !isDead && Crushes(c)) TakeHit(at, Blow(c));
}
void StruckObject::Smash(Vector2 hitPos, Vector3 force) {
    if (objectType == ObjectType::Wood) WoodBomb();
    else if (objectType == ObjectType::Tnt) TNTBomb();
    else if (objectType == ObjectType::Iron) audioSource->PlayOnce(ironImpact);
    else TakeHit(hitPos, force);
}
void StruckObject::Stun() {
    isStun = true;
    animator->SetBool("IsStun", true);
    stunParticle->Play();
}

void StruckObject::TakeHit(int count) {
    if (objectType == ObjectType::Tnt) TNTBomb();
    else if (objectType == ObjectType::Wood && (struckCount += count) >= maxStruckCount) WoodBomb();
}

void StruckObject::Burst(Ref<AudioClip> sound, bool always) {
    if (always || !audioSource->isPlaying()) audioSource->PlayOnce(sound);
    GetComponent<Collider2D>()->enabled(false);
    bombFX->Die();
    Destroy(object, (sound ? sound->length() : 0) + 0.1f);
}

void StruckObject::WoodBomb() {
    if (!bombFX || isDead) return;
    isDead = true;
    Burst(woodBreak, false);
    SpreadBreak();
}
void StruckObject::SpreadBreak() {
    for (auto& c : Physics2D::OverlapCircleAll(transform->position(), bombRange, 1 << 12))
        if (auto wood = c->GetComponent<StruckObject>(); wood && c->object->tag == level->woodTag) wood->TakeHit(1);
}

void StruckObject::TNTBomb() {
    if (!bombFX || isDead) return;
    isDead = true;
    DestroyRopeConnect();
    Burst(tntExplosion, false);
    SpreadBlast(1 << level->canDetectLayer | 1 << level->playerLayer);
}

void StruckObject::SpreadBlast(int mask) {
    for (auto& c : Physics2D::OverlapCircleAll(transform->position(), bombRange, mask)) {
        if (!c) continue;  // a death has ended the level, and the host closed it
        Vector3 way = c->transform->position() - transform->position();
        Vector3 push = way.normalized() * (bombForce * std::max(1 - way.length() / bombRange, 0.2f));
        const std::string tag = c->object->tag;
        auto struck = c->GetComponent<StruckObject>();
        if (auto body = c->GetComponent<RigidBody2D>(); body && tag != level->linkTag) body->AddForce(push, ForceMode::Impulse);
        if (tag == level->playerTag) level->player->TakeHit(level->player->BlastPoint(), push * 2.5f);
        else if (!struck) continue;
        else if (level->IsPerson(c->object)) struck->TakeHit(struck->BlastPoint(), push * 2.5f);
        else if (tag == level->woodTag) struck->TakeHit(2);
        else if (tag == level->tntTag) struck->TakeHit(1);
    }
}

// ---- death ----------------------------------------------------------------------------------------------------------------------

void StruckObject::Fall(Vector2 hitPos, Vector3 force) {
    isDead = true;
    rigid2D->collisionDetectionMode(CollisionDetectionMode::Continuous);
    transform->localScale(Vector3::one);
    Face(hitPos.x, characterBody);
    WakeRagdollBodies();
    DestroyRopeConnect();
    animator->SetTrigger("Die");
    if (tailAnim) tailAnim->SetTrigger("Die");
    stunParticle->object->SetActive(false);
    object->tag = "Untagged";
    deadForce = force;
    deadPoint = Flat(hitPos);
}
void StruckObject::ReportDeath() {
    if (objectType == ObjectType::Enemy) {
        audioSource->PlayOnce(enemyDie);
        isShuttle = false;
        level->EnemyDead();
    } else {
        audioSource->PlayOnce(hostageDie);
        level->Game_Fail();
    }
}

void StruckObject::TakeHit(Vector2 hitPos, Vector3 force) {
    if (isDead || !person() || level->isGameOver) return;
    Fall(hitPos, force);
    SwitchOffBody();
    ragdollRig->mode(RagdollController::Mode::Active);
    CallLater("ActivateRagdoll", 0.02f);
    ReportDeath();
}

void StruckObject::ActivateRagdoll() {
    deadCollider2D->SetActive(true);
    Character::ActivateRagdoll();
}

void StruckObject::DestroyRopeConnect() {
    for (auto& joint : ropeHingeArray) {
        if (!joint) continue;
        joint->connectedBody(nullptr);
        for (auto& j : joint->GetComponents<HingeJoint2D>())
            if (!j->connectedBody()) j->enabled(false);
        joint->enabled(false);
    }
}

// ---- fear -----------------------------------------------------------------------------------------------------------------------

void StruckObject::SwitchDirection(Vector2 hitPos) {
    characterBody->transform->localRotation(Quaternion::Euler(0, hitPos.x >= transform->position().x ? 0.f : 180.f, 0));
}
void StruckObject::TakeAimed(Vector2 hitPos, bool isAimed) {
    if (isDead) return;
    animator->SetBool("IsTerrified", isAimed);
    if (isAimed) {
        SwitchDirection(hitPos);
        if (!Silent()) audioSource->PlayOnce(objectType == ObjectType::Enemy ? enemyTerrified : hostageTerrified);
    } else if (objectType == ObjectType::Enemy) characterBody->transform->localEulerAngles({0, 180, 0});
}

}
