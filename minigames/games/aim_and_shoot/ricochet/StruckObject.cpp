#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"

using namespace engine;

DESCRIBE(Pemoski::StruckObject::ObjectType) { VALUES(Wood, Tnt, Enemy, Hostage, Platform, Iron) }
DESCRIBE(Pemoski::StruckObject, Pemoski::Character) {
    FIELDS(objectType, maxStruckCount, bombRange, bombForce, isShuttle, shuttleSpeed, stunParticle, ropeHingeArray, circleCenter, tailAnim,
           tntExplosion, woodBreak, ironImpact, enemyTerrified, enemyDie, enemyWin, hostageTerrified, hostageDie, hostageHappy)
    STATE(characterBody, struckCount, bombFX, shuttlePos1, shuttlePos2, targetPos, isShuttling, isStun)
    METHODS(TakeAimed, WoodBomb, TNTBomb, Shuttle, Patrol, SwitchDirection, DestroyRopeConnect, OnVictory, OnDefeat)
    OVERLOAD(TakeHit, void(int))
    OVERLOAD(TakeHit, void(Vector2, Vector3))
}

namespace Pemoski {

static Ref<LevelGameController> Level() { return LevelGameController::instance; }
static Vector3 Flat(Vector2 v) { return {v.x, v.y, 0}; }

void StruckObject::Awake() {
    audioSource = GetComponent<AudioSource>();
    if (objectType == ObjectType::Wood || objectType == ObjectType::Tnt) bombFX = GetComponentInChildren<FXDieControl>();
    rigid2D = GetComponent<RigidBody2D>();
    if (person()) {
        forceTimer = forceTime;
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
    if (objectType == ObjectType::Enemy) Level()->EnemyAdd();
    else Level()->victoryEvent.Add({Ref(this), &StruckObject::OnVictory});
    Level()->defeatEvent.Add({Ref(this), &StruckObject::OnDefeat});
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

// ---- going to and fro ------------------------------------------------------------------------------------------------------------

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

// ---- hits ------------------------------------------------------------------------------------------------------------------------

float StruckObject::Impact(const Collision2D& c) const {
    auto struck = c.object->GetComponent<StruckObject>();
    return std::max({c.relativeVelocity.length(), rigidVelocity.length(), struck ? struck->rigidVelocity.length() : 0, CorpseSpeed(c.object)});
}

void StruckObject::OnCollisionEnter2D(const Collision2D& c) {
    if (isDead || objectType == ObjectType::Platform || !c.object || c.contacts.empty()) return;
    Vector2 at = c.contacts[0].point;
    Vector3 blow = Flat((Vector2(transform->position()) - at).normalized() * 5);
    float impact = Impact(c);
    if (impact >= collideMaxVel) {
        if (objectType == ObjectType::Wood) WoodBomb();
        else if (objectType == ObjectType::Tnt) TNTBomb();
        else if (objectType == ObjectType::Iron) audioSource->PlayOnce(ironImpact);
        else TakeHit(at, blow);
    } else if (impact >= collideMaxVel / 2 && person()) {
        if (std::exchange(isStun, true)) TakeHit(at, blow);    // the second time kills
        else {
            animator->SetBool("IsStun", true);
            stunParticle->Play();
        }
    }
    if (person() && !isDead && Crushes(c)) TakeHit(at, blow);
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
    for (auto& c : Physics2D::OverlapCircleAll(transform->position(), bombRange, 1 << 12))
        if (auto wood = c->object->tag == Level()->woodTag ? c->GetComponent<StruckObject>() : Ref<StruckObject>()) wood->TakeHit(1);
}

void StruckObject::TNTBomb() {
    if (!bombFX || isDead) return;
    isDead = true;
    DestroyRopeConnect();
    Burst(tntExplosion, false);
    SpreadBlast(1 << Level()->canDetectLayer | 1 << Level()->playerLayer);
}

void StruckObject::SpreadBlast(int mask) {
    auto level = Level();
    for (auto& c : Physics2D::OverlapCircleAll(transform->position(), bombRange, mask)) {
        if (!c) continue;                                      // an earlier one took it along
        Vector3 way = c->transform->position() - transform->position();
        Vector3 push = way.normalized() * (bombForce * std::max(1 - way.length() / bombRange, 0.2f));
        const std::string tag = c->object->tag;
        auto struck = c->GetComponent<StruckObject>();
        if (auto body = c->GetComponent<RigidBody2D>(); body && tag != level->linkTag) body->AddForce(push, ForceMode::Impulse);
        if (tag == level->playerTag) level->player->TakeHit(level->player->circleCenter->position(), push * 2.5f);
        else if (!struck) continue;
        else if (tag == level->enemyTag || tag == level->hostageTag) struck->TakeHit(struck->BlastPoint(), push * 2.5f);
        else if (tag == level->woodTag) struck->TakeHit(2);
        else if (tag == level->tntTag) struck->TakeHit(1);
    }
}

// ---- death -----------------------------------------------------------------------------------------------------------------------

void StruckObject::Fall(Vector2 hitPos, Vector3 force) {
    isDead = true;
    rigid2D->collisionDetectionMode(CollisionDetectionMode::Continuous);
    transform->localScale(Vector3::one);
    Face(hitPos.x >= transform->position().x, characterBody->transform);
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
        Level()->EnemyDead();
    } else {
        audioSource->PlayOnce(hostageDie);
        Level()->Game_Fail();
    }
}

void StruckObject::TakeHit(Vector2 hitPos, Vector3 force) {
    if (isDead || !person() || Level()->isGameOver) return;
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
        for (auto& j : joint->GetComponents<HingeJoint2D>()) if (!j->connectedBody()) j->enabled(false);
        joint->enabled(false);
    }
}

// ---- fear ------------------------------------------------------------------------------------------------------------------------

void StruckObject::SwitchDirection(Vector2 hitPos) {
    characterBody->transform->localRotation(Quaternion::Euler(0, hitPos.x >= transform->position().x ? 0.f : 180.f, 0));
}
void StruckObject::TakeAimed(Vector2 hitPos, bool isAimed) {
    if (isDead) return;
    animator->SetBool("IsTerrified", isAimed);
    if (isAimed) {
        SwitchDirection(hitPos);
        if (!audioSource->isPlaying() && !isStun) audioSource->PlayOnce(objectType == ObjectType::Enemy ? enemyTerrified : hostageTerrified);
    } else if (objectType == ObjectType::Enemy) characterBody->transform->localRotation(Quaternion::Euler(0, 180, 0));
}

}
