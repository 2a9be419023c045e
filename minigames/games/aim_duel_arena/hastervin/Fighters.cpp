#include "minigames/games/aim_duel_arena/hastervin/Fighters.h"
#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"

DESCRIBE(Hastervin::Fighter, engine::Component) {
    FIELDS(weaponType, initParent, addForce)
    STATE(weapons, dragons, dbDelegate, frame)
    METHODS(OnCompleteFall, DelayCompleteFall, OnCompleteBounce, Miss, LastAnimation)
}
DESCRIBE(Hastervin::Player, Hastervin::Fighter) {
    STATE(delayRandomFlag)
    METHODS(SetRotate, StopRotate, AddForce, InitWeapon, DelayGravity, OnComplete, Collider, OnFallComplete, DelayRandomIdle)
}
DESCRIBE(Hastervin::Enemy, Hastervin::Fighter) {
    FIELDS(minDistance, maxDistance, exactGravity, YThanTarget)
    STATE(weaponRg, attackFlag, m_StartPosition, m_EndPositioin, targetPosition, addVec, distance, tempDistance, lixiangliang, fangxiang)
    STATE(isAttacked)
    METHODS(EnemyAttack, DelayAttack, SetShowValue, AddForce, InitWeapon, ExactShoot, DelayTest, Collider, OnComplete)
}

namespace Hastervin {

constexpr float FadeSeconds = 0.1f, FallingPace = 0.9f, LyingSeconds = 1;
constexpr float StandingGravity = 15, StandsAfterThrow = 1.5f;

static const AnimationType& Moves() { return GameData::animtionType; }

// ---- both ----------------------------------------------------------------------------------------------------------------------

void Fighter::Start() {
    dragons = GetComponentInChildren<Armature>();
    weapons = Root()->InitWeapon(weaponType, initParent);
    weapons->object->AddComponent<WeaponTrigger>();
    ShowWeapon(false);
}

void Fighter::Await(Callback<void(std::string, ArmatureEvent)> next) {
    dragons->onComplete.Remove(std::exchange(dbDelegate, next));
    dragons->onComplete.Add(next);
}
void Fighter::Fade(const std::string& animation, int times) { dragons->FadeIn(animation, FadeSeconds, times); }
void Fighter::ShowWeapon(bool on) { weapons->object->SetActive(on); }
void Fighter::TakeWeapon() {
    ShowWeapon(true);
    dragons->Play(archer() ? Moves().BowPrepare : Moves().BombPrepare, 1);
}

// Off while it aims and throws, so that nothing catches on it.
void Fighter::BodyCollides(bool on) {
    if (auto body = GetComponent<RigidBody2D>()) body->gravityScale(on ? StandingGravity : 0);
    if (auto box = GetComponent<Collider2D>()) box->enabled(on);
}

void Fighter::MakeSolid(bool solid, bool legsToo) {
    for (auto& part : dragons->GetComponentsInChildren<Collider2D>())
        if (legsToo || part->name() == "shenti" || part->name() == "tou") part->isTrigger(!solid);
}

// 0 is straight up. Level is frame 0, up frame 10; below that, frame 20 is level and 30 straight down.
void Fighter::TakeAim(float angle) {
    ShowWeapon(true);
    const int degrees = int(Clamp(angle, 0.f, 180.f));
    frame = uint32_t(angle <= 90 ? 10 - degrees * 5 / 45 : 20 + int((Clamp(angle, 90.f, 180.f) - 90) * 10 / 90));
    dragons->StopAtFrame(archer() ? Moves().ArrowAim : Moves().BombAim, int(frame));
}

void Fighter::Throw(Vector2 lo, Turn thrower, float offsetY, bool cameraFallow, float gravityScale) {
    auto thrown = Root()->InitWeapon(weaponType, transform->parent());
    thrown->position(weapons->position() + Vector3(0, offsetY, 0));
    thrown->localRotation(initParent->localRotation());
    if (gravityScale > 0) thrown->GetComponent<RigidBody2D>()->gravityScale(gravityScale);
    // It passes through whoever threw it: come to rest on him, it would never end the turn.
    for (auto& own : GetComponentsInChildren<Collider2D>(true)) Physics2D::IgnoreCollision(thrown->GetComponent<Collider2D>(), own);
    const bool inWall = weapons->GetComponent<WeaponTrigger>()->ColliderWall;
    thrown->object->AddComponent<Weapon>()->Launch(lo, thrower, weaponType, cameraFallow, inWall, frame);
}

// ---- both: hit, down and up again ----------------------------------------------------------------------------------------------

void Fighter::Fall(const List<Value>& hit, float away) {
    const std::string tag = hit[0].text();
    const auto* weapon = hit[1].If<WeaponType>();
    auto body = GetComponent<RigidBody2D>();
    if (!body) return;  // the duel is lost, and it is being taken away
    body->bodyType(BodyType2D::Dynamic);
    FixedFollowCamera::Ins()->SetTarget(transform, 0, false);
    Await({this, &Fighter::OnCompleteFall});
    dragons->timeScale = FallingPace;
    if (auto box = GetComponent<Collider2D>()) box->enabled(false);

    const bool head = tag == HitHead, legs = tag == HitLegs;
    if (!head && !legs && tag != HitBody) return;
    MakeSolid(true, legs);
    Fade(head                                    ? Moves().FallHead
         : !legs                                 ? AnyOf(Moves().FallBody)
         : weapon && *weapon == WeaponType::Bomb ? Moves().FallLegBomb
                                                 : AnyOf(Moves().FallLeg),
         1);
    body->AddForce({away * addForce * (head ? 2.f : 1.f), 0}, ForceMode::Impulse);
}

void Fighter::OnCompleteFall(std::string, ArmatureEvent) { CallLater("DelayCompleteFall", LyingSeconds); }

void Fighter::DelayCompleteFall() {
    dragons->timeScale = 1;
    if (auto box = GetComponent<Collider2D>()) box->enabled(true);
    MakeSolid(false, true);
    Await({});
    if (Root()->IsLastAttack()) return;
    Await({this, &Fighter::OnCompleteBounce});
    Fade(Moves().Bounce, 1);
}

void Fighter::Miss(bool missFlag) {
    if (!missFlag) return;
    Await({});
    Fade(AnyOf(Moves().Miss), 1);
}

void Fighter::LastAnimation() {
    ShowWeapon(false);
    Fade(Moves().LastAttack, 0);
}

// ---- the player's --------------------------------------------------------------------------------------------------------------

void Player::Start() {
    Fighter::Start();
    EventMgr::RegisterEvent(EnumName(EventEnum::ColliderPlayer), {this, &Player::Collider});
    TakeWeapon();
}

void Player::SetRotate(float angle, Vector2 start, Vector2 end) {
    delayRandomFlag = false;
    BodyCollides(false);
    dragons->transform->localScale({start.x < end.x ? -1.f : 1.f, 1, 1});
    TakeAim(angle);
}

void Player::StopRotate() {
    ShowWeapon(false);
    Fade(AnyOf(Moves().Idle));
}

void Player::AddForce(Vector2 lo) {
    MakeSolid(false);
    Volley([&](float offsetY, bool follow) { InitWeapon(lo, offsetY, follow); });
    Await({this, &Player::OnComplete});
    Fade(Moves().ArrowAttack, 1);
    CallLater("DelayGravity", StandsAfterThrow);
}

void Player::OnComplete(std::string, ArmatureEvent) {
    Await({});
    Fade(AnyOf(Moves().Idle));
}

Value Player::Collider(List<Value> args) {
    Fall(args, -1);
    return {};
}

void Player::OnCompleteBounce(std::string, ArmatureEvent) {
    GetComponent<RigidBody2D>()->bodyType(BodyType2D::Static);
    Await({});
    if (Root()->GetLastTransform()) return Fade(Moves().LastAttack, 0);
    Await({this, &Player::OnFallComplete});
    TakeWeapon();
}

void Player::OnFallComplete(std::string, ArmatureEvent) {
    Await({});
    Root()->AttackOver(Turn::ENEMY);
    delayRandomFlag = true;
    CallLater("DelayRandomIdle", 2);
}

void Player::DelayRandomIdle() {
    if (delayRandomFlag) StopRotate();
}

void Player::LastAnimation(bool win) { dragons->Play(win ? Moves().Laugh[Random::Range(2, 4)] : Moves().FailCry, 0); }

// ---- the enemy -----------------------------------------------------------------------------------------------------------------

constexpr float AimingPace = 0.05f, DrawnInAFrame = 0.015f, Power = 15, MostAboveLine = 10;

void Enemy::Start() {
    Fighter::Start();
    weaponRg = weapons->GetComponent<RigidBody2D>();
    Fade(AnyOf(Moves().Idle));
    EventMgr::RegisterEvent(EnumName(EventEnum::ColliderEnemy), {this, &Enemy::Collider});
}

void Enemy::EnemyAttack(bool) { CallLater("DelayAttack", 1); }

// The finger draws away from the player, and the throw goes the other way.
void Enemy::DelayAttack() {
    MakeSolid(false);
    BodyCollides(false);
    const float line = Root()->GetAngles(), angle = Random::Range(line, line + MostAboveLine) * DegToRad;
    tempDistance = Random::Range(minDistance, maxDistance);
    m_StartPosition = m_EndPositioin = {};
    targetPosition = Vector2(std::abs(std::sin(angle)), std::cos(angle)) * tempDistance;
    addVec = targetPosition * DrawnInAFrame;
    fangxiang = -targetPosition.normalized();
    SetShowValue(Vector2::Angle(Vector2::up, fangxiang));
    attackFlag = true;
}

void Enemy::SetShowValue(float angle) {
    dragons->transform->localScale({-1, 1, 1});
    dragons->timeScale = AimingPace;
    TakeAim(angle);
}

void Enemy::Update() {
    if (!attackFlag) return;
    m_EndPositioin += addVec;
    distance = Vector2::Distance(m_StartPosition, m_EndPositioin);
    fangxiang = (m_StartPosition - m_EndPositioin).normalized();
    lixiangliang = fangxiang * distance * Power;
    FixedFollowCamera::Ins()->SetView(std::trunc((distance - 1) * 0.25f * 100));
    if (distance < tempDistance) return;
    attackFlag = false;
    if (Random::Range(0, 100) < Root()->GetExactPro()) ExactShoot();
    else AddForce(lixiangliang, false);
}

// Rises above the higher of the two, and comes down on the player.
void Enemy::ExactShoot() {
    YThanTarget = float(Random::Range(2, 6));
    const float g = std::abs(Physics2D::gravity().y * exactGravity);
    const Vector3 to = Root()->player->position(), from = transform->position();
    const float rise = YThanTarget + std::max(to.y - from.y, 0.f), fall = YThanTarget + std::max(from.y - to.y, 0.f);
    const float up = std::sqrt(2 * rise / g), down = std::sqrt(2 * fall / g);
    AddForce({(to.x - from.x) / (up + down), g * up}, true);
}

void Enemy::AddForce(Vector2 lo, bool exactFlag) {
    Volley([&](float offsetY, bool follow) { InitWeapon(lo, offsetY, follow, exactFlag); });
    CallLater("DelayTest", StandsAfterThrow);
    dragons->timeScale = 1;
    dragons->Play(AnyOf(Moves().Idle));
}

void Enemy::InitWeapon(Vector2 lo, float offsetY, bool cameraFallow, bool exactFlag) {
    Throw(lo, Turn::ENEMY, offsetY, cameraFallow, exactFlag ? exactGravity : 0);
}

Value Enemy::Collider(List<Value> args) {
    isAttacked = true;
    Fall(args, 1);
    return {};
}

void Enemy::OnCompleteBounce(std::string, ArmatureEvent) {
    GetComponent<RigidBody2D>()->bodyType(BodyType2D::Static);
    Await({this, &Enemy::OnComplete});
    TakeWeapon();
}

void Enemy::OnComplete(std::string, ArmatureEvent) {
    Await({});
    if (Root()->GetLastTransform()) LastAnimation();
    else Root()->AttackOver(Turn::PLAYER);
}

}
