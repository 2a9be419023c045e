/*
 * Turns requests to shoot into flying objects, and their hits into damage messages. A create
 * message makes Idle look for a resting bullet of the same class and type, or fetch a new object
 * from the pool; SetData then launches it from the muzzle, and a collision sends the damage on.
 * Bullets stay in bulletList until Clear and only change between Use and None, so one object
 * serves many shots. Update counts the flight time and puts a bullet to rest when it is over.
 */
#include "minigames/games/app_shell_b/vombril/BulletMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"

DESCRIBE(VombrilEnter::BulletItemView, engine::Object) {}
DESCRIBE(VombrilEnter::BulletPlayerItemView, VombrilEnter::BulletItemView) {}
DESCRIBE(VombrilEnter::BulletTrapItemView, VombrilEnter::BulletItemView) {}
DESCRIBE(VombrilEnter::BulletMgr, tessaly::Manager) {}

namespace VombrilEnter {

// ---- one bullet ------------------------------------------------------------------------------------------------------------------

void BulletItemView::Take(Ref<SceneObject> item, BulletType type) {
    Trans = item->transform;
    Type = type;
    rb = item->GetComponent<RigidBody>();
    if (const auto trail = Trans->Find("Trail")) trailRenderer = trail->GetComponent<TrailRenderer>();
    // OnCollision is virtual, so this one binding also reaches the overrides of the fighter's and
    // the trap's bullets.
    item->NeedComponent<ColliderCheck>()->colliderEvent = {this, &BulletItemView::OnCollision};
}
void BulletItemView::Launch(const Ref<Transform>& muzzle) {
    isHit = false;
    curTime = 0;
    Trans->SetPlace(muzzle->position(), muzzle->rotation());
    dir = Trans->forward();
    State = ItemState::Use;
    // A kinematic body does not answer to forces, so this must come before the Push in SetData.
    rb->isKinematic(false);
    Trans->object->SetActive(true);
    // Cleared after the jump to the muzzle, or the trail would draw a streak from where the last
    // flight ended.
    if (trailRenderer) trailRenderer->Clear();
}
void BulletItemView::ClearData() {
    // A tween that still ran would go on moving the resting bullet, for example after a restart in
    // the middle of a flight.
    aimed.Kill();
    State = ItemState::None;
    rb->isKinematic(true);
    Trans->object->SetActive(false);
}
void BulletItemView::Update() {
    if (State != ItemState::Use) return;
    // The time is tested before it is added to: with moveTime 2 and frames of 0.5 s, four updates
    // bring curTime to 2 and the fifth ends the flight.
    if (curTime >= moveTime) ClearData();
    else curTime += Time::frameTime();
}
// The tag is tested first, so touching a wall does not use up the hit. The first HITTABLE object
// sets isHit and gives true; later ones find it set and give false.
bool BulletItemView::Hits(const Collision& c) { return c.object->tag == HITTABLE && !std::exchange(isHit, true); }

void BulletItemView::SetData(Ref<Transform> muzzle, Vector3 direction, Ref<EnemyItemView> shooter) {
    Launch(muzzle);
    Damage = shooter->Damage;
    const bool arrow = shooter->weaponType == EnemyWeaponType::CrossBow;
    const Vector3 target = shooter->TargetTR->position();
    // Repeated at each launch, because the bullet is reused while the enemies around it change.
    for (auto& enemy : EnemyMgr::Instance()->Hittable()) LetPass(rb->GetComponent<Collider>(), enemy->colliderList);
    // An arrow from an enemy that keeps its place is not pushed. It is moved in 0.5 s, at whatever
    // distance, to a point scattered round the target on each axis.
    if (arrow && !shooter->IsCanMove) {
        Vector3 off;
        for (int i = 2; i >= 0; --i) off[i] = float(Random::Range(-2, 2));
        const Vector3 point = target + off;
        Trans->LookAt(point);
        aimed = Tweens::MoveTo(Trans, point, 0.5f);
        return;
    }
    if (!arrow) dir = direction;
    // The push grows with the distance to the target: at 17 units the factor is 1, which gives
    // 2000 for an arrow and 800 for the rest; at 8.5 units it gives 1000 and 400.
    Push(dir * (Vector3::Distance(target, Trans->position()) / 17) * (arrow ? 2000 : 800));
}
void BulletItemView::OnCollision(const Collision& c) {
    if (isHit) return;
    if (Type == BulletType::Cannon) shell.particles.CreateParticle(ParticleType::Fx_cannon, Trans->position());
    // After a hit a cannon ball stays until its time is over, and isHit keeps it from bursting
    // again. If it meets something that is not HITTABLE, it is put to rest at once.
    if (Hits(c)) shell.SendMsg(SendType::EnemyATK, Damage);
    else if (Type == BulletType::Cannon) ClearData();
}

void BulletPlayerItemView::SetData(Ref<Transform> muzzle, Vector3 direction, Ref<PlayerItemView> fighter) {
    Launch(muzzle);
    Damage = fighter->Damage;
    const bool gun = fighter->weaponType == EnemyWeaponType::Gun;
    // Without a target the factor is 1. With one 10 units away it is 0.5, so a gun pushes with 300
    // and other weapons with 1000.
    const float far = fighter->TargetTR ? Vector3::Distance(fighter->TargetTR->position(), fighter->BodyTR->position()) / 20 : 1;
    // Other weapons keep the muzzle's forward direction, which Launch has stored in dir.
    if (gun) dir = direction;
    LetPass(rb->GetComponent<Collider>(), fighter->colliderList);
    Push(dir * far * (gun ? 600 : 2000));
}
void BulletPlayerItemView::OnCollision(const Collision& c) {
    if (Hits(c)) shell.SendMsg(SendType::PlayerATK, c.object, Damage);
}

void BulletTrapItemView::SetData(Ref<Transform> muzzle, int damage) {
    moveTime = 0.65f;
    Launch(muzzle);
    Damage = damage;
    Push(dir * 1200);
}
void BulletTrapItemView::OnCollision(const Collision& c) {
    // Sends the ball's own position as well, because EnemyMgr hands it to BeTrapAtk as the point
    // that the force of 6.5 belongs to.
    if (Hits(c)) shell.SendMsg(SendType::PlayerTrapATK, c.object, Trans->position(), Damage, 6.5f);
}

// ---- all -------------------------------------------------------------------------------------------------------------------------

void BulletMgr::Init() {
    shell.RegisterMsg(SendType::RestartGame, this, &BulletMgr::OnRestartGame);
    shell.RegisterMsg(SendType::TryCreateBullet, this, &BulletMgr::CreateBullet);
    shell.RegisterMsg(SendType::TryCreatePlayerBullet, this, &BulletMgr::CreatePlayerBullet);
    shell.RegisterMsg(SendType::CreateTrapCannonBullet, this, &BulletMgr::CreateTrapBullet);
}
void BulletMgr::Update() {
    for (auto& bullet : bulletList) bullet->Update();
}
void BulletMgr::OnRestartGame() {
    for (auto& bullet : bulletList)
        if (bullet->State == ItemState::Use) bullet->ClearData();
}

template<class T> Ref<T> BulletMgr::Idle(BulletType type, const std::string& name) {
    // The class must match exactly. The fighter's bullet derives from the enemy's, so a looser
    // test could hand out one with the wrong object and collision handling. The bullet found still
    // counts as idle until Launch marks it.
    for (auto& bullet : bulletList)
        if (bullet->State == ItemState::None && bullet->Type == type && &bullet->type() == &classOf<T>) return As<T>(bullet);
    const auto item = shell.pool.Get("Bullet", name, false);
    // With nothing from the pool the result is empty, and the callers drop the shot.
    if (!item) return {};
    const auto bullet = New<T>();
    bullet->Take(item, type);
    bulletList.Add(bullet);
    return bullet;
}
void BulletMgr::CreateBullet(BulletType type, Vector3 direction, Ref<Transform> muzzle, Ref<EnemyItemView> shooter) {
    if (!muzzle) return;
    if (const auto bullet = Idle<BulletItemView>(type, Format("bullet_{}", EnumName(type)))) bullet->SetData(muzzle, direction, shooter);
}
void BulletMgr::CreatePlayerBullet(BulletType type, Vector3 direction, Ref<Transform> muzzle, Ref<PlayerItemView> fighter) {
    if (!muzzle) return;
    if (const auto bullet = Idle<BulletPlayerItemView>(type, Format("bullet_{}_Player", EnumName(type))))
        bullet->SetData(muzzle, direction, fighter);
}
void BulletMgr::CreateTrapBullet(BulletType type, Ref<Transform> muzzle, int damage) {
    if (const auto ball = Idle<BulletTrapItemView>(type, "bulletTrap")) ball->SetData(muzzle, damage);
}

}
