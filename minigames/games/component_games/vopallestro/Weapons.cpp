/*
 * Fires bullets and takes them back. A shot turns the gun, draws bullets from the current duel's
 * pool, sends them off side by side and pushes the shooter and his cube the other way. A bullet
 * flies by physics until it strikes a body or its time is up, then returns to the pool. The pool
 * is a stack of sleeping bullets, and a bullet's active state tells whether it is in use or
 * waiting.
 */
#include "minigames/games/component_games/vopallestro/Weapons.h"
#include "engine/animation/animator.h"
#include "engine/math/usable.h"
#include "minigames/games/component_games/vopallestro/Cubes.h"
#include "minigames/games/component_games/vopallestro/Fighter.h"
#include "minigames/games/component_games/vopallestro/ProgressMgr.h"

DESCRIBE(DezoroRevo::VoPallestro::EWeaponType) { VALUES(Null, GunA, GunB, GunC, Stick) }
DESCRIBE(DezoroRevo::VoPallestro::PallestroWeaponBase, trelm::TrelmMono) {
    FIELDS(type, weaponID)
    METHODS(SetPlayer)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroBullet, trelm::TrelmMono) {
    FIELDS(collide, force, forctToPlayer)
    STATE(player)
    METHODS(OnShoot, OnColliderEnter)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroBulletPool, engine::Component) {
    FIELDS(bullet)
    STATE(sFireBll)
    METHODS(GetObj, Creat, Recyele)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroWeaponGun, trelm::TrelmMono) {
    FIELDS(muzzle, meshRoot, player, speed, bulletNum, randomRange, force)
    METHODS(GetDirection, Shoot, ShootBullet)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroStick, trelm::TrelmMono) { FIELDS(player) }

namespace DezoroRevo::VoPallestro {

void PallestroWeaponBase::SetPlayer(Ref<PallestroPlayer> player) {
    // The type must be set beforehand, as it decides which component learns who holds the weapon;
    // for Null nobody does.
    if (type == EWeaponType::Stick) object->NeedComponent<PallestroStick>()->player = player;
    else if (type != EWeaponType::Null) object->NeedComponent<PallestroWeaponGun>()->player = player;
}

// ---- a gun -----------------------------------------------------------------------------------------------------------------------

void PallestroWeaponGun::Start() {
    WhenGameInited([this] { Turn(transform->forward()); });
}

void PallestroWeaponGun::Turn(Vector3 direction) {
    // The point is fixed before either turn, because turning the gun can move the muzzle; this way
    // gun and mesh look at the same spot.
    const Vector3 ahead = muzzle->position() + direction * 10;
    transform->LookAt(ahead);
    if (meshRoot) meshRoot->transform->LookAt(ahead);
}

void PallestroWeaponGun::Shoot(Vector3 direction) {
    const auto duel = GetMgr<TrelmLevelMgr>()->curLevel;
    if (!duel || !muzzle) return;
    if (player && player->isPlayer) GetMgr<UIMgr>()->levelUIPanel->CloseTutorial();
    Turn(direction);
    for (int i = 0; i < Bounded(bulletNum, 100); ++i) {
        Vector3 start = muzzle->position();
        // A single bullet starts exactly at the muzzle. Several are scattered in the world's x and
        // y but share one direction: with a randomRange of 0.2 they start within a square 0.4 wide
        // and fly parallel, so the spray doesn't widen on its way.
        if (bulletNum > 1) {
            start.x += Random::Range(-randomRange, randomRange);
            start.y += Random::Range(-randomRange, randomRange);
        }
        ShootBullet(duel->bulletPool->GetObj(start, muzzle->rotation()), direction);
    }
    // With a force of 10 and a shot along +x, the hips get an impulse of -10 and the cube he last
    // stood on gets -30.
    if (auto hips = player ? player->Hips() : nullptr) hips->AddForce(direction * -force, ForceMode::Impulse);
    if (auto ground = player && player->cube ? player->cube->GetComponentInChildren<RigidBody>() : nullptr)
        ground->AddForce(direction * (-3 * force), ForceMode::Impulse);
    PlayEffect("EF_brescolavi_05_qiangkou", 1, muzzle->position(), (meshRoot ? meshRoot->transform : transform)->rotation());
    PlaySound("Shooting Gun  6", 1);
    Thud();
}

void PallestroWeaponGun::ShootBullet(Ref<PallestroBullet> bullet, Vector3 direction) {
    bullet->object->SetActive(true);
    bullet->player = player;
    bullet->OnShoot();
    bullet->Fly(direction * speed);
}

// ---- a bullet --------------------------------------------------------------------------------------------------------------------

void PallestroBullet::Awake() {
    if (collide) collide->onCollideEnter.Add({this, &PallestroBullet::OnColliderEnter});
}

void PallestroBullet::Fly(Vector3 velocity) {
    // Set at once, because a bullet can hit something before its first FixedUpdate.
    way = velocity.normalized();
    if (auto body = Body()) body->velocity(velocity);
}

void PallestroBullet::FixedUpdate() {
    // Read before the physics step, so OnColliderEnter pushes along the way the bullet came, not
    // the way it was thrown back.
    if (auto body = Body()) way = body->velocity().normalized();
}

Routine PallestroBullet::Life() {
    co_await Seconds(10);
    Return();
}

void PallestroBullet::Return() {
    if (auto duel = GetMgr<TrelmLevelMgr>()->curLevel) duel->bulletPool->Recyele(this);
}

void PallestroBullet::OnColliderEnter(const Collision& hit) {
    const auto other = hit.collider;
    if (!other) return;
    // A bouncing cube gets no push and the bullet isn't returned: physics turns it round, and it
    // can still hit something else. Without a contact point the effect faces up.
    if (other->GetComponentInParent<PallestroCubeBounce>()) {
        const Vector3 normal = hit.contacts.empty() ? Vector3::up : hit.contacts[0].normal;
        PlayEffect("EF_brescolavi_06_fantan", 1, transform->position(), Quaternion::LookRotation(normal));
        return PlaySound("Shooting Projectile (Classic) 11", 1);
    }
    // Only a body on the struck collider's own object counts. Without one the bullet stays in play
    // until a later hit or the end of its time.
    const auto body = other->GetComponent<RigidBody>();
    if (!body) return;
    const auto fighter = other->GetComponentInParent<PallestroPlayer>();
    body->AddForce(way * (fighter ? forctToPlayer : force), ForceMode::Impulse);
    PlayEffect("EF_brescolavi_01_zidandaji", 1, transform->position());
    Return();
    if (fighter && fighter->animator) fighter->animator->SetTrigger("BeHit");
}

// ---- the pool --------------------------------------------------------------------------------------------------------------------

Ref<PallestroBullet> PallestroBulletPool::GetObj(Vector3 position, Quaternion rotation) {
    // Refills while one bullet is still left, so Last never meets an empty list: from 1 it grows
    // to 11, and 10 remain after this call.
    if (sFireBll.count() <= 1) Creat(10);
    const auto next = sFireBll.Last();
    sFireBll.pop_back();
    // Placed while still asleep, so that it doesn't wake where it last hit something.
    next->transform->SetPlace(position, rotation);
    next->object->SetActive(true);
    return next;
}

void PallestroBulletPool::Creat(int count) {
    for (int i = 0; i < Bounded(count, 1000); ++i) {
        sFireBll.Add(Instantiate(bullet, transform));
        sFireBll.Last()->object->SetActive(false);
    }
}

// A bullet that hits two things in one step comes back once.
void PallestroBulletPool::Recyele(Ref<PallestroBullet> used) {
    // An inactive bullet is already waiting; adding it again would let two shots draw the same
    // one.
    if (!used->object->activeSelf()) return;
    used->object->SetActive(false);
    sFireBll.Add(used);
}

}
