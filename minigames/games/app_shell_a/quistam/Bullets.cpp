#include "minigames/games/app_shell_a/quistam/Bullets.h"
#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "minigames/games/app_shell_a/quistam/Obstacles.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"

DESCRIBE(QuistamEnter::BulletType) { VALUES(My, Enemy) }
DESCRIBE(QuistamEnter::BulletItem, QuistamEnter::Unit) {
    FIELDS(speed)
    STATE(t, bulletType, _hitPos, isJiantou)
    METHODS(Info)
}
DESCRIBE(QuistamEnter::BulletPool, engine::Component) {
    FIELDS(bulletList)
    STATE(createBulletList)
    STATIC_ALIAS(_instance, instance)
    METHODS(CreateOne, DesObjAll)
}
DESCRIBE(QuistamEnter::BulletItem1, QuistamEnter::Unit) {
    FIELDS(time1, timeGo, moveBool, MuzzleVelocity, HitCountMax, FirstRaylength, DestroyWhenHit, IgnoreTag, DestroyerTag, rig, bulletObj,
           speedR, vz)
    STATE(initialVelocity, initialPosition, initialDirection, latestPosition, runningmMagnitude, hitcount, hited, firsthited, destroyed)
    STATE(hittedList)
    METHODS(Info, RayPrediction)
}

namespace QuistamEnter {

Ref<BulletItem> BulletPool::CreateOne(Vector3 position, int index) {
    auto bullet = Make<BulletItem>(*this, bulletList[index], position);
    bullet->Info();
    createBulletList.Add(bullet);
    return bullet;
}

// ---- flight ----------------------------------------------------------------------------------------------------------------------

void BulletItem::OnEnable() {
    if (auto sound = EnumFrom<SoundId>("Shooting" + Player::instance->gunInfo.type)) PlaySound(*sound);
}

void BulletItem::End() {
    ended_ = true;
    BulletPool::instance->createBulletList.Remove(this);
    restore();
}

// What lies on its way is found each frame, as physics takes few steps in slow motion.
void BulletItem::Update() {
    constexpr float Life = 1, Sight = 5, Radius = 0.1f;
    if (RunLayer::Paused()) return;
    const Vector3 from = transform->position(), along = transform->right();
    transform->position(from + along * (speed * Time::fixedStep()));
    if ((t += Time::fixedStep()) >= Life) return End();

    if (const auto ahead = Physics::Raycast(transform->position(), along, Sight)) {
        const std::string& tag = ahead.collider->object->tag;
        if (tag == (bulletType == BulletType::My ? "Enemy" : "Player") || (tag == "Wall" && !isJiantou)) _hitPos = ahead.point;
        if (tag == "Jiantou") {
            isJiantou = true;
            _hitPos = ahead.point;
        }
    }
    const auto met = Physics::OverlapCapsule(from, transform->position(), Radius);
    const auto before = std::exchange(touched_, met);
    for (auto& other : met)
        if (!ended_ && other && !before.Contains(other)) Meet(other);
}

void BulletItem::Meet(Ref<Collider> other) {
    auto& player = *Player::instance;
    const bool mine = bulletType == BulletType::My;
    const std::string& tag = other->object->tag;
    const Vector3 along = transform->right();
    if (tag == "drum" && mine) {
        const auto drum = other->GetComponentInParent<ObsItem>();
        if (!drum || drum->dying()) return;
        PlaySound(SoundId::Boom);
        EffectPool::instance->CreateOne(drum->transform, {}, drum->obsType == ObsType::xiaoyoutong ? 7 : 1);
        drum->Boom();
        End();
    } else if (tag == "Enemy" && mine) {
        if (auto enemy = other->GetComponentInParent<EnemyItem>(); enemy && enemy->isShow && !enemy->dying()) Hit(enemy, other->name());
    } else if (tag == "Player" && !mine && !player.isHit) {
        PlaySound(SoundId::Die);
        EffectPool::instance->CreateOne(transform, along, 0);
        player.Die(along, _hitPos);
    } else if (tag == "reflex" && mine) {
        LogInfo("击中反弹...");
        const Vector3 on = Vector3::Reflect(along, -other->transform->right());
        transform->rotation(Quaternion::FromToRotation(Vector3::right, on));
    } else if (tag == "Wall") {
        LogInfo("子弹击中墙壁...");
        EffectPool::instance->CreateOne(_hitPos, 8);
        End();
    } else if (tag == "Jiantou") {
        LogInfo("击中箭头...");
        if (auto trap = other->GetComponentInParent<ObsItem>()) trap->SetOff();
        EffectPool::instance->CreateOne(_hitPos, 8);
        End();
    } else if (tag == "lock") {
        LogInfo("击断锁链...");
        if (auto weight = other->GetComponentInParent<ObsItem>()) weight->Drop();
    }
}

// ---- someone is hit --------------------------------------------------------------------------------------------------------------

static void BlowBalloons(Vector3 at) {
    for (auto& thing : List(ObsPool::instance->createObsList)) {
        if (!thing || thing->dying() || thing->obsType != ObsType::qiqiu) continue;
        const Vector3 away = thing->transform->position() - at;
        if (std::abs(away.y) > 1 || std::abs(away.x) > 3) continue;
        EffectPool::instance->CreateOne(thing->transform, {}, 1);
        thing->Boom();
    }
}

void BulletItem::Hit(Ref<EnemyItem> enemy, const std::string& colliderName) {
    constexpr float HeadSize = 0.5f;
    constexpr int FirstBoss = 9, SecondBoss = 10;
    auto& player = *Player::instance;
    auto& data = AppData::Instance();
    auto& screen = *RunLayer::instance;
    const Vector3 along = transform->right();
    enemy->isHit = true;
    const bool hostage = enemy->enemyType == EnemyType::Hostage, boss = enemy->enemyType == EnemyType::Boss;
    if (hostage) {
        if (data.savePeople > 0) --data.savePeople;
        Fall(*enemy, enemy->matIndex, along);
        enemy->restore();
        HostageDied(along, _hitPos);
    }

    const Vector3 head = enemy->Head->position();
    if (Vector3::Distance(transform->position(), head) <= HeadSize) {
        LogInfo("▄︻┻┳═一…… ☆(>○<) -----爆头...");
        PlaySound(SoundId::HeadShoot1);
        PlaySound(SoundId::HeadShoot2);
        ++player.headKillNum;
        ++data.headNum;
        screen.ShowHit(2, head, player.headKillNum);
    } else {
        PlaySound(SoundId::Die);
        PraiseHit(enemy->Head);
    }
    EffectPool::instance->CreateOne(transform, along, 0);
    if (hostage) return;

    Wound(*enemy);
    if (enemy->hp && enemy->bloodInject) enemy->bloodInject->SetActive(true);
    if (boss) {
        enemy->_t = 0;
        player.ReleaseSlowMotion();
    } else if (auto& bar = enemy->hpShow)
        bar->material()->mainTextureOffset(bar->material()->mainTextureOffset() + Vector2(enemy->offset, 0));
    if (enemy->hp) return;

    if (boss) player.ReleaseSlowMotion();
    else if (--player.checkNum < 1) {
        player.checkNum = 0;
        Time::timeScale(player.normalTimeScale);
    } else player.Slow();
    BlowBalloons(enemy->transform->position());
    if (boss) ++data.bossKill;
    else player.inTeach = false;
    Kill(enemy, !boss ? enemy->matIndex : colliderName.find("Boss1") != colliderName.npos ? FirstBoss : SecondBoss, along);
}

// ---- the heavy kind --------------------------------------------------------------------------------------------------------------

void BulletItem1::Info() {
    rig->isKinematic(false);
    rig->useGravity(true);
    destroyed = false;
    time1 = hitcount = 0;
    timeGo = moveBool = true;
    initialPosition = transform->position();
    initialDirection = transform->right();
    MuzzleVelocity = 15;
    initialVelocity = initialDirection * MuzzleVelocity;
    rig->velocity(initialVelocity);
}

void BulletItem1::Retire() {
    time1 = 0;
    timeGo = false;
    transform->position({});
    restore();
}

void BulletItem1::Update() {
    constexpr int Life = 999;
    constexpr float Depth = -500;
    if (timeGo && ++time1 > Life) return Retire();
    runningmMagnitude = Vector3::Distance(latestPosition, transform->position());
    if (runningmMagnitude <= 0) runningmMagnitude = 0.2f;
    if (transform->position().y <= Depth) Retire();
}

void BulletItem1::FixedUpdate() {
    if (!destroyed) Cast(false);
    if (bulletObj) bulletObj->Rotate(vz * speedR);
}

static int Solid() { return 1 << 0 | 1 << 3; }

bool BulletItem1::Cast(bool first) {
    const Vector3 direction = first ? initialDirection : rig->velocity().normalized();
    const float length = std::max(first ? FirstRaylength : runningmMagnitude, 2.f);
    const Vector3 origin = first ? initialPosition : transform->position() - direction * length;
    bool any = false;
    auto hits = Physics::RaycastAll(origin, direction, length, Solid());
    std::erase_if(hits, [&](auto& hit) {
        const std::string& tag = hit.collider->object->tag;
        return Vector3::Dot((hit.point - initialPosition).normalized(), initialDirection) <= 0.5f || IgnoreTag.Contains(tag) ||
               tag == object->tag;
    });
    std::ranges::sort(hits, {}, [&](auto& hit) { return Vector3::Distance(hit.point, initialPosition); });
    for (auto& hit : hits) {
        hittedList.Add(hit.collider);
        if (hitcount >= HitCountMax) continue;
        (first ? firsthited : hited) = any = true;
        destroyed |= DestroyWhenHit || DestroyerTag.Contains(hit.collider->object->tag);
        ++hitcount;
    }
    return any;
}

bool BulletItem1::RayPrediction() const {
    constexpr float Far = 2000;
    const auto hit = Physics::Raycast(transform->position(), initialVelocity.normalized(), Far, Solid());
    return hit && hit.collider->object->tag == "Enemy";
}

}
