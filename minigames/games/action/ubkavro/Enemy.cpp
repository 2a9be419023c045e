#include "minigames/games/action/ubkavro/Enemy.h"
#include "minigames/games/action/ubkavro/Effects.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "minigames/games/action/ubkavro/TalPropsManager.h"
#include "minigames/kits/small/BezierUtils.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::Enemy, DezoroRevo::UbKavro::Role) {
    FIELDS(m_enemyId, isMoveDir, m_bulletFequency, m_ennemyNub, m_meleeFrequency, m_isMelee, m_selfBulletsList, m_growSeepd, curveStartPos,
           m_EnemyRotation, controllerUp)
    METHODS(InitData, InitHp, InitBossData, BulletMovement, RotateShadow, RangeEnemy)
}

namespace DezoroRevo::UbKavro {

// ---- its state -------------------------------------------------------------------------------------------------------------------

template<class Record> void Enemy::Take(const Record& row) {
    m_enemyId = row.Id;
    m_speed = m_growSeepd = row.Speed;
    m_frequency = row.Fequency;
    m_bulletsNub = m_curbBulletsNub = row.BulletsNub;
    m_bulletFequency = row.BulletFequency;
    m_attack = row.Attack;
    isActivity = true;
    controllerUp = controller->transform->up();
    hpSlider = HealthBarOf(controller->transform);
}

void Enemy::InitData(int index, const List<SharedRef<TBEnemyConfig>>& rows) {
    auto& row = *rows[index];
    Take(row);
    m_ennemyNub = row.AttackType;
    const bool walks = Random::Range(0, 2) == 0;
    m_action = walks ? RolesAction::MOVE : RolesAction::IDLE;
    RoutineManager::DoRoutine(walks ? InvokIdle(this) : InvokMove(this));
    if (row.MoveType == Wander) isMoveDir = RangeEnemy();
}

void Enemy::InitBossData(int bossId, int levelId) {
    constexpr int LevelsAHealth = 17;
    auto row = TBMBossConfig::I()->GetDataById(bossId);
    Take(*row);
    m_ennemyNub = row->EnnemyPreNub;
    const int bracket = levelId / LevelsAHealth;
    InitHp(bracket == 0 ? row->Hp1 : bracket == 1 ? row->Hp2 : row->Hp3);
    const bool fires = Random::Range(0, 2) == 0;  // at its first step, as it has nowhere to go yet
    m_action = fires ? RolesAction::MOVE : RolesAction::IDLE;
    if (!fires) RoutineManager::DoRoutine(InvokMove(this));
}

void Enemy::InitPos(Ref<SceneObject> obj, Vector3 pos) {
    controller = obj->GetComponent<CharacterController>();
    controller->transform->position(pos);
    cursor = controller->transform->Find("cursor");
}

void Enemy::HurtController(int damage) {
    if (!isActivity) return;  // two bullets in one frame
    if (const float left = m_curRoleHP - float(damage); left > 0) {
        m_curRoleHP = left;
        hpSlider->value(left / m_roleHP);
    } else if (controller) {
        TalPropsManager::Instance->CreatHp(position());
        isActivity = false;
        TalAnimManager::Instance->AddListenDieAnim({}, position());
        Destory();
    }
}

void Enemy::Destory() {
    if (!controller) return;
    if (m_ennemyNub == 11)  // its ring goes with it
        for (auto& bullet : std::exchange(m_selfBulletsList, {})) bullet->Destory(true);
    Destroy(std::exchange(controller, nullptr)->object);
}

void Enemy::SwitchActionAnim() {
    if (!controller || m_action == RolesAction::ROLL) return;
    auto figure = Figure();
    figure->SetBool("IsWalk", m_action == RolesAction::MOVE);
    figure->SetBool("IsAttack", m_action == RolesAction::SHOOTING);
}

void Enemy::Act(RolesAction action) {
    m_action = action;
    SwitchActionAnim();
}

// An angle on the floor as a picture's: upwards is the way of `up`.
static float PictureAngle(Vector3 up, Vector3 way) {
    const float angle = Vector3::Angle(up, way);
    return way.x < 0 ? angle : -angle;
}

void Enemy::RotateShadow(Vector3 point) {
    if (!controller) return;
    cursor->object->SetActive(true);
    cursor->localEulerAngles({0, 0, PictureAngle(controller->transform->up(), (position() - point).normalized())});
}

// ---- its cycle -------------------------------------------------------------------------------------------------------------------

Routine Enemy::InvokIdle(Ref<Enemy> enemy) {
    co_await Seconds(enemy->m_frequency);
    enemy->Act(RolesAction::SHOOTING);
}

Routine Enemy::InvokMove(Ref<Enemy> enemy) {
    co_await Seconds(enemy->m_frequency);
    if (enemy->IsBoss() || enemy->Row()->MoveType == Wander) enemy->isMoveDir = RangeEnemy();
    enemy->m_action = RolesAction::MOVE;
    co_await Seconds(enemy->m_frequency);
    enemy->m_curbBulletsNub = enemy->m_bulletsNub;
    enemy->Act(RolesAction::SHOOTING);
}

Routine Enemy::InvokShoot(Ref<Enemy> enemy) {
    co_await Seconds(enemy->m_bulletFequency);
    enemy->Act(RolesAction::SHOOTING);
}

Routine Enemy::InvokMelee(Ref<Enemy> enemy) {
    co_await Seconds(enemy->m_meleeFrequency);
    enemy->m_isMelee = true;
}

bool Enemy::Shoot() {
    Act(RolesAction::IDLE);
    if (m_ennemyNub == 23) m_growSeepd = m_speed;
    if (m_curbBulletsNub > 1) {
        --m_curbBulletsNub;
        RoutineManager::DoRoutine(InvokShoot(this));
    } else RoutineManager::DoRoutine(InvokMove(this));
    return false;
}

// ---- walking ---------------------------------------------------------------------------------------------------------------------

Vector3 Enemy::RangeEnemy() {
    constexpr float ways[8][2] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f}};
    auto& way = ways[Random::Range(0, 8)];
    return {way[0], way[1], 0};
}

void Enemy::Move(Vector3 dir) {
    if (dir == Vector3::zero) return Act(RolesAction::SHOOTING);
    SwitchActionAnim();
    if (!controller) return;
    Figure()->SetBool("Barred", controller->velocity().length() < 0.1f);  // at a wall it stands
    if (IsBoss()) {
        Picture()->flipX = dir.x <= 0;
        controller->SimpleMove(Vector3(dir.x, 0, dir.y) * m_speed);
    } else {
        SwitchLeftOrRight(-dir);
        Walk(dir);
    }
}

void Enemy::Walk(Vector3 dir) {
    constexpr float ArmsLength = 0.8f, Near = 0.6f;
    const int kind = Row()->MoveType;
    if (kind == Wander) controller->SimpleMove(Vector3(dir.x, 0, dir.y) * m_speed);
    else if (kind == Chase) {
        auto hit = Physics::Raycast(position(), dir, ArmsLength);
        if (hit && hit.object->tag == Tag::Hero && m_isMelee) return Strike();
        if (hit) m_action = RolesAction::MOVE;
        controller->SimpleMove(dir * m_speed);
    } else if (kind == Dash) {
        if (m_growSeepd <= 0) {
            m_growSeepd = m_speed;
            return;
        }
        auto hit = Physics::Raycast(position(), dir, Near);
        if (hit && hit.object->tag == Tag::Hero) return;
        m_growSeepd -= Time::frameTime();
        controller->SimpleMove(dir * m_growSeepd);
    }
}

void Enemy::Strike() {
    Act(RolesAction::SHOOTING);
    m_isMelee = false;
    RoutineManager::DoRoutine(InvokMelee(this));
    auto fight = TalCharacterManager::Instance;
    fight->CreatHurtNub(fight->KeyRoles->controller->object, m_attack);
    fight->KeyRoles->HurtController(m_attack);
}

// ---- its bullets -----------------------------------------------------------------------------------------------------------------

static float Fraction(float a) { return a - std::floor(a); }

void Enemy::BulletMovement(Ref<Bullet> b) {
    const int kind = m_ennemyNub;
    const float time = Time::frameTime(), age = b->isBulletLife += time;
    const Vector3 ahead = b->BulletDir;
    if ((age >= 20 && kind != 11) || (age >= 9 && kind == 23) || (age >= 6 && kind == 19)) return b->Destory();
    if (!b->noumenon) return;

    switch (kind) {
    case 5:
    case 21:  // loops, two in opposite turns
        SpinBulletRay(b, ahead, Fraction(age) * 360 + (b->m_bulletSequence == 1 ? 180.f : 0.f));
        break;
    case 11:  // a ring around its owner
        if (!m_selfBulletsList.empty() && controller) SpinBulletRay(b, ahead, 0);
        break;
    case 14: {  // a pair that swerves apart
        constexpr float Swerve = 1.5f;
        const Vector3 straight = ahead.normalized(), aside = Turn(straight, b->m_bulletSequence == 1 ? 90 : -90);
        BulletRay(b, age > Swerve ? straight : (straight + aside * 0.5f * Clamp01(age / Swerve)).normalized());
        break;
    }
    case 16:  // lobbed to where the hero stood
        if (age > 2) BulletRay(b, ahead);
        else if (BulletRay(b, ahead - curveStartPos)) QuardaticBezier(b);
        break;
    case 17:  // ever faster
        b->m_speed += 3 * time;
        BulletRay(b, ahead);
        break;
    case 18:  // trembles
        BulletRay(b, Turn(ahead, float(Fraction(age) <= 0.5f ? Random::Range(0, 25) : Random::Range(-25, 0))));
        break;
    case 19: {  // a snake that comes to rest, the tail last
        const float k = float(b->m_bulletSequence), side = Fraction(age) <= 0.5f ? 1.f : -1.f;
        if (age < 0.1f) RunEnemyBulletRay(b, ahead, b->m_growSeepd);
        else if (age < k) RunEnemyBulletRay(b, Turn(ahead, side * (10 + 2 * k)), b->m_speed * (1 - age / k));
        else RunEnemyBulletRay(b, ahead, 0);
        break;
    }
    case 23:  // waits in its owner
        if (age > 0) BulletRay(b, ahead);
        else if (controller) b->noumenon->transform->position(position());
        break;
    case 25:  // nearly stops, then shoots ahead
        if (age < 2) b->m_speed = std::max(0.f, b->m_speed - time);
        else if (age > 3) b->m_speed += 3 * time;
        BulletRay(b, ahead);
        break;
    case 26: break;
    default: BulletRay(b, ahead);
    }
}

// A step straight on. False: that was its last.
bool Enemy::BulletRay(Ref<Bullet> b, Vector3 dir) {
    if (Row()->BulletPre == 5) RotateBullet(dir, b);
    SwitchLeftOrRight(m_EnemyRotation);
    auto flight = b->noumenon->transform;
    const Vector3 from = flight->position();
    if (m_ennemyNub != 16) flight->position(from + Vector3(dir.x, 0, dir.z) * b->m_speed * Time::frameTime());
    const float reach = Vector3::Distance(from, flight->position()) + 0.2f;
    auto hero = TalCharacterManager::Instance->KeyRoles;
    if (hero->controller && hero->controller->ClosestPoint(from) == from)
        return HitHero(b);  // a lobbed one comes down on him: no ray meets him
    for (const Vector3 way : {dir, Turn(dir, 90), Turn(dir, -90)})
        if (auto hit = Physics::Raycast(from, way, reach)) return Resolve(b, hit);
    return true;
}

bool Enemy::HitHero(Ref<Bullet> b) {
    b->isUsBullet = false;
    m_selfBulletsList.Remove(b);
    TalCharacterManager::Instance->KeyRoles->HurtController(b->m_hurt);
    return false;
}

bool Enemy::RunEnemyBulletRay(Ref<Bullet> b, Vector3 dir, float speed) {
    SwitchLeftOrRight(m_EnemyRotation);
    auto flight = b->noumenon->transform;
    const Vector3 from = flight->position();
    flight->position(from + Vector3(dir.x, 0, dir.z) * speed * Time::frameTime());
    auto hit = Physics::Raycast(from, dir, Vector3::Distance(from, flight->position()) + 0.8f);
    return !hit || Resolve(b, hit);
}

bool Enemy::Resolve(Ref<Bullet> b, const RaycastHit& hit) {
    const std::string& what = hit.object->tag;
    if (what == Tag::Hero) return HitHero(b);
    if (what == Tag::HighBlock || what == Tag::Wall) return b->Bounce(hit.normal);
    if (what == Tag::Crate) b->Break(hit.object);
    return b->isUsBullet;
}

// Half its speed goes straight on and half around; or all of it around the owner. These never bounce.
bool Enemy::SpinBulletRay(Ref<Bullet> b, Vector3 dir, float angle) {
    auto flight = b->noumenon->transform;
    const Vector3 from = flight->position();
    const float time = Time::frameTime();
    if (m_ennemyNub == 11) {
        flight->localEulerAngles({90, 0, 0});
        b->BulletDir = Turn(dir.normalized(), b->m_speed * 50 * time);
        flight->position(position() + b->BulletDir);
    } else {
        SwitchLeftOrRight(m_EnemyRotation);
        flight->position(from + (dir + Turn(dir, angle)) * b->m_speed * 0.5f * time);
    }
    auto hit = Physics::Raycast(from, dir, Vector3::Distance(from, flight->position()) + 0.8f);
    if (!hit) return true;
    const std::string& what = hit.object->tag;
    if (what == Tag::Hero) return HitHero(b);
    if (what == Tag::Crate) b->Break(hit.object);
    else if (what == Tag::HighBlock || what == Tag::Wall) b->isUsBullet = false;
    else return true;
    m_selfBulletsList.Remove(b);
    return false;
}

// Up and down again in two seconds.
void Enemy::QuardaticBezier(Ref<Bullet> b) {
    constexpr float Height = 5;
    const Vector3 from = curveStartPos, to = b->BulletDir, top = (from + to) * 0.5f + Vector3::up * Height;
    b->noumenon->transform->position(kits::BezierUtils::CalculateCubicBezierPoint(Clamp01(b->isBulletLife * 0.5f), from, top, to));
}

void Enemy::RotateBullet(Vector3 dir, Ref<Bullet> b) {
    b->noumenon->transform->localEulerAngles({90, 0, PictureAngle(controllerUp, dir.normalized())});
}

}
