// What each kind of enemy fires.
#include "minigames/games/action/ubkavro/TalCharacterManager.h"

using namespace engine;

namespace DezoroRevo::UbKavro {

// Makes one bullet at the enemy's place and enters it in two lists: the caller's, and the enemy's
// own, which case 11 below asks before it fires again. A boss takes look and speed from its own
// table by m_enemyId; for other enemies boss stays null, and that tells the two apart throughout.
Ref<Bullet> TalCharacterManager::CreatEnemyBullet(Ref<Enemy> enemy, const std::string& name, Vector3 direction, List<Ref<Bullet>>& list) {
    constexpr int TiltingLook = 5;
    auto own = enemy->Row();
    SharedRef<TBBossConfig> boss;
    if (enemy->IsBoss()) boss = TBMBossConfig::I()->GetDataById(enemy->m_enemyId);
    const int look = boss ? boss->BulletPre : TBMEnemyConfig::I()->GetDataById(enemy->m_ennemyNub)->BulletPre;
    auto group = transform->Find("EnemyBulletGroup");
    auto object = Instantiate(bulletPrefabList[look], group);
    object->transform->position(enemy->position());
    object->name((boss ? classOf<TBBossConfig> : classOf<TBEnemyConfig>).name);

    auto bullet = New<Bullet>();
    bullet->BulletDir = direction;
    // The object already hangs in the group, so the count includes it: with 3 bullets there
    // before, this one gets 4.
    bullet->InitBullet(object, group->childCount(), GunType::ENEMYGUN_1);
    bullet->m_sender = name;
    enemy->m_EnemyRotation = (enemy->position() - KeyRoles->position()).normalized();
    if (own->EnnemyPreNub == TiltingLook) enemy->RotateBullet(direction, bullet);
    bullet->m_speed = bullet->m_growSeepd = boss ? boss->BulletSpeed : own->BulletSpeed;
    if (!boss) bullet->m_bulletReflexNub = own->BulletReflexNub;
    enemy->m_selfBulletsList.Add(bullet);
    list.Add(bullet);
    return bullet;
}

// On the floor, from east to north.
static Vector3 Compass(float degrees) { return {std::cos(degrees * DegToRad), 0, std::sin(degrees * DegToRad)}; }

void TalCharacterManager::EnemyFireBullets(Ref<Enemy> enemy, const std::string& name) {
    const Vector3 toHero = KeyRoles->position() - enemy->position(), aim = toHero.normalized();
    auto fire = [&](Vector3 way, int sequence = 0, Vector3 offset = {}) {
        auto bullet = CreatEnemyBullet(enemy, name, way, m_enemyBulletsList);
        bullet->m_bulletSequence = sequence;
        bullet->noumenon->transform->position(bullet->noumenon->transform->position() + offset);
        return bullet;
    };
    // With first = 10, star(4, 90) fires at 10, 100, 190 and 280 degrees; star(3, 90) leaves out
    // the last and so keeps a quarter open.
    auto star = [&](int rays, float apart) {  // turned by chance
        const float first = float(Random::Range(-45, 45));
        for (int k = 0; k < rays; ++k) fire(Compass(first + apart * float(k)), k);
    };

    // Numbers without a case, such as 3 and 26, fire nothing.
    switch (enemy->m_ennemyNub) {
    case 1:
    case 2:
    case 7:
    case 8:
    case 9:
    case 18:
    case 20:
    case 25: fire(aim); break;
    case 4:
        for (int degrees : {0, -45, 45}) fire(Turn(aim, float(degrees)));
        break;
    case 5:
    case 21:
        for (int k : {0, 1}) fire(aim, k);
        break;
    case 6: star(4, 90); break;
    case 10:
        for (int k = 1; k <= 9; ++k) fire(Compass(float(Random::Range(0, 360))), k);
        break;
    case 11:  // the next ring when nothing is left of this one
        if (enemy->m_selfBulletsList.empty())
            for (int k = 0; k < 8; ++k) fire(Compass(45 * float(k)), k);
        break;
    case 12:
        fire(aim);
        // Aims 2 units to either side of the hero, so the fan widens as he comes near: about 18
        // degrees each way at distance 6, 45 at distance 2.
        for (int degrees : {90, -90}) fire((toHero + Turn(aim, float(degrees)).normalized() * 2.f).normalized());
        fire(aim, 0, aim);
        break;
    case 13:
        for (int degrees : {-15, 15}) fire(Turn(aim, float(degrees)));
        break;
    case 14:
        fire(aim, 1, Turn(aim, -90).normalized());
        fire(aim, 2, Turn(aim, 90).normalized());
        break;
    case 15: fire(Turn(aim, float(Random::Range(-2, 2)))); break;
    case 16:
        // Here the bullet's direction holds the hero's place itself, not a unit vector, and
        // curveStartPos keeps the enemy's end.
        fire(KeyRoles->position());
        enemy->curveStartPos = enemy->position();
        break;
    // Only m_speed is cleared; m_growSeepd keeps the speed from the table.
    case 17: fire(aim)->m_speed = 0; break;
    case 19:
        // All 15 leave from one place in one direction; isBulletLife, from 0 down to -1.4, and the
        // number set them apart.
        for (int k = 0; k < 15; ++k) fire(aim, k)->isBulletLife = -0.1f * float(k);
        break;
    case 22: star(3, 90); break;
    case 23:
        for (int k = 0; k < 10; ++k) fire(aim, 1)->isBulletLife = -0.1f * float(k);
        break;
    case 24:
        enemy->isMoveDir = aim;
        star(8, 45);
        break;

    case 27:
        // ring is drawn once for the whole volley: either eight shots 45 degrees apart, or eight
        // within 5 degrees of the aim, each starting up to a unit ahead.
        for (int k = 1, ring = Random::Range(0, 2) == 0; k <= 8; ++k) {
            const Vector3 way = Turn(aim, ring ? -45 * float(k) : float(Random::Range(-5, 5)));
            ring ? fire(way, k) : fire(way, 0, way * Random::Value());
        }
        break;
    case 28:
        for (int k = 0; k < 20; ++k) fire(Turn(aim, -18 * float(k)), k);
        break;
    case 29:
        switch (Random::Range(0, 3)) {
        case 0:
            for (int ring = 0; ring <= 6; ++ring)
                for (int k = 1; k <= 8; ++k) {
                    // way is about 1.41 long, so the rings lie some 0.28 apart, from 0 to 1.7
                    // units out; 7 rings of 8 make 56 bullets.
                    const Vector3 way = Turn({1, 0, 1}, -45 * float(k));
                    fire(way.normalized(), k, way * 0.2f * float(ring));
                }
            break;
        case 1:
            for (int k = 0; k < 20; ++k) {
                const Vector3 way = Turn(aim, float(Random::Range(-20, 20)));
                fire(way, 0, way * Random::Range(0.f, 2.f));
            }
            break;
        default:
            for (int k = 0; k <= 4; ++k)
                for (int side : {-2, 2}) {
                    // A wedge with its tip towards the hero: at k = 4 the shots go 8 degrees to
                    // either side and start 0.8 units behind.
                    const Vector3 way = Turn(aim, float(side * k));
                    fire(way, 0, way * -0.2f * float(k));
                }
        }
    }
}

}
