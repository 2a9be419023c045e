#include "minigames/games/aim_duel_arena/hastervin/Weapon.h"
#include "engine/draw/particles.h"
#include "engine/draw/sorting-group.h"
#include "minigames/games/aim_duel_arena/hastervin/Fighters.h"
#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"

DESCRIBE(Hastervin::STATE) { VALUES(NONE, WEAPON, PLAYER, ENEMY, EFFECT) }
DESCRIBE(Hastervin::TriggerType) { VALUES(None, Ground, Player, Enemy) }
DESCRIBE(Hastervin::Weapon, engine::Component) {
    FIELDS(posXArea)
    STATE(flag, checkFlag, lastPosition, tempPosition, attckState, tempType, weaponType, isTarget)
    METHODS(GetState, GetTriggerType, GetWeaponType, TargetWeapon, Launch, DelayTest, CheckArea, ColliderOther, DelayOver, DelayDestroy)
}
DESCRIBE(Hastervin::TriggerEnter, engine::Component) {
    STATE(state, tempCollisionTrans)
    METHODS(SetSound)
}
DESCRIBE(Hastervin::WeaponTrigger, engine::Component) {
    STATE(ColliderWall, test)
    METHODS(SetUncollider, IsCollider, DelayTest)
}

namespace Hastervin {

constexpr float BombTorque = -150;
constexpr uint32_t LowestPose = 22, HighestPose = 38;  // aimed down, where the ground is near
constexpr float FreeAfter = 0.01f, FreeOfWallAfter = 0.4f;
constexpr int InFront = 2, Behind = 0;

// ---- the flight ----------------------------------------------------------------------------------------------------------------

void Weapon::Launch(Vector2 lo, Turn thrower, WeaponType kind, bool cameraFallow, bool isCollider, uint32_t frame) {
    weaponType = kind;
    isTarget = cameraFallow;
    Root()->state = Turn::WEAPON;
    attckState = thrower;
    tempType = thrower == Turn::PLAYER ? TriggerType::Player : TriggerType::Enemy;

    object->SetActive(true);
    for (auto& part : {Part("shouchi"), Part("trail")})
        if (part) part->SetActive(true);
    auto body = GetComponent<RigidBody2D>();
    body->bodyType(BodyType2D::Dynamic);
    body->AddForce(lo, ForceMode::Impulse);
    if (kind == WeaponType::Bomb) body->AddTorque(BombTorque);
    Play(kind == WeaponType::Bomb ? SoundType::BombLaunch : kind == WeaponType::Bow ? SoundType::BowLaunch : SoundType::JavelinLaunch);

    lastPosition = transform->localPosition();
    if (frame >= LowestPose && frame <= HighestPose) DelayTest();
    else CallLater("DelayTest", isCollider ? FreeOfWallAfter : FreeAfter);
    if (isTarget) FixedFollowCamera::Ins()->SetTarget(transform, 0, false);
    flag = true;
}

void Weapon::DelayTest() {
    if (auto shape = GetComponent<Collider2D>()) shape->enabled(true);
}

void Weapon::Update() {
    if (!flag) return;
    tempPosition = transform->localPosition();
    if (weaponType != WeaponType::Bomb && tempPosition != lastPosition) {
        const bool left = lastPosition.x > tempPosition.x;
        const Vector3 way = left ? tempPosition - lastPosition : lastPosition - tempPosition;
        transform->localEulerAngles({0, 0, Vector3::Angle(Vector3::up, way)});
        transform->localScale({1, left ? -1.f : 1.f, 1});
    }
    lastPosition = tempPosition;
    CheckArea();
}

void Weapon::OnCollisionEnter2D(const Collision2D& c) {
    if (auto place = c.collider ? c.collider->GetComponent<TriggerEnter>() : nullptr) place->OnTriggerEnter2D(GetComponent<Collider2D>());
}

void Weapon::CheckArea() {
    const float x = transform->localPosition().x;
    if (checkFlag || (x >= posXArea.x && x <= posXArea.y)) return;
    EndTurn();
    checkFlag = true;
    CallLater("DelayDestroy", 1);
}

// Who was hit, or has fallen to a bomb, ends the turn himself.
void Weapon::EndTurn() {
    auto root = Root();
    if (!root->IsLastAttack() && isTarget && !root->HasNewTarget() && !root->BombOver) root->AttackOver(attckState);
}

Ref<SceneObject> Weapon::Part(const std::string& name) const {
    auto part = transform->Find(name);
    return part ? part->object : nullptr;
}

void Weapon::ColliderOther(bool otherFlag, Vector2 closePoint) {
    const bool bomb = weaponType == WeaponType::Bomb;
    if (auto smoke = Part("shouchi")) smoke->GetComponent<ParticleSystem>()->Stop();
    if (auto trail = Part("trail")) trail->SetActive(false);
    flag = checkFlag = false;
    if (bomb)
        if (auto picture = Part("picture")) picture->SetActive(false);
    if (otherFlag) {
        if (weaponType != WeaponType::Bow) Root()->JudgeMiss(attckState, transform);
        Root()->GoundEffect(closePoint);
        CallLater("DelayOver", 1.3f);
        CallLater("DelayDestroy", 5);
    } else {
        if (auto blast = Part(bomb ? "baozha2" : "baozha1")) blast->GetComponent<ParticleSystem>()->Play();
        CallLater("DelayDestroy", bomb ? 2 : 10);
    }
}

void Weapon::DelayOver() {
    if (!checkFlag) EndTurn();
}

// ---- what it hits --------------------------------------------------------------------------------------------------------------

void TriggerEnter::Start() { state = GetComponentInParent<Player>() ? TriggerType::Player : TriggerType::Enemy; }

void TriggerEnter::OnTriggerEnter2D(Ref<Collider2D> other) {
    auto weapon = other ? other->GetComponent<Weapon>() : nullptr;
    const std::string tag = object->tag;
    const bool own = weapon && tag != HitGround && weapon->tempType == state;
    if (!weapon || own || !other->enabled() || other->isTrigger()) return;
    const Vector2 point = other->ClosestPoint(weapon->transform->position());
    auto body = weapon->GetComponent<RigidBody2D>();
    body->simulated(false);  // it stops right here
    other->enabled(false);
    Destroy(other);
    Destroy(body);

    const WeaponType kind = weapon->weaponType;
    const bool fighter = tag == HitHead || tag == HitBody || tag == HitLegs;
    if (auto group = weapon->GetComponent<SortingGroup>()) group->sortingOrder = fighter ? InFront : Behind;
    if (!fighter) {
        SetSound(tag, weapon->transform, kind);
        weapon->ColliderOther(true, point);
        if (kind == WeaponType::Bomb) Root()->BombForce(weapon->transform->position(), weapon->tempType);
        return;
    }
    const bool enemy = state == TriggerType::Enemy;
    if (kind == WeaponType::Bow) Root()->SetBowTarget(!enemy, tag);
    else EventMgr::ExecuteEvent(EnumName(enemy ? EventEnum::ColliderEnemy : EventEnum::ColliderPlayer), {tag, kind});
    weapon->ColliderOther(false, point);
    Stick(weapon->transform);
    Root()->SetBlood(tag, kind, state, false);
    SetSound(tag, weapon->transform, kind);
}

// A figure that faces left is mirrored. There the weapon must still point where it flew, at its own size.
void TriggerEnter::Stick(Ref<Transform> weapon) {
    const Vector3 place = transform->InverseTransformPoint(weapon->position()), tail = transform->InverseTransformVector(weapon->up());
    weapon->SetParent(transform, false);
    weapon->localPosition(place);
    weapon->localEulerAngles({0, 0, Vector3::SignedAngle(Vector3::up, tail, Vector3::forward)});
    weapon->localScale(weapon->localScale() * tail.length());
}

void TriggerEnter::SetSound(const std::string& tags, Ref<Transform> trans, WeaponType kind) {
    const bool bomb = kind == WeaponType::Bomb, arrow = kind == WeaponType::Bow;
    if (tags == HitGround) return Play(bomb ? SoundType::Bomb : arrow ? SoundType::BowGround : SoundType::JavelinGound, trans);
    if (tags == HitHead) Play(SoundType::HeadShoot, transform);
    if (tags == HitBody || tags == HitLegs) Play(SoundType::Body);
    Play(bomb ? SoundType::Bomb : arrow ? SoundType::BowRole : SoundType::JavelinRole, trans);
}

// ---- before the throw ----------------------------------------------------------------------------------------------------------

void WeaponTrigger::Start() {
    auto shape = GetComponent<Collider2D>();
    shape->isTrigger(true);
    shape->enabled(true);
}

void WeaponTrigger::OnTriggerStay2D(Ref<Collider2D> other) {
    if (test && other->object->tag == HitGround) ColliderWall = true;
}
void WeaponTrigger::OnTriggerExit2D(Ref<Collider2D> other) {
    if (test && other->object->tag == HitGround) CallLater("DelayTest", 0.001f);
}
void WeaponTrigger::DelayTest() {
    if (test) ColliderWall = false;
}

}
