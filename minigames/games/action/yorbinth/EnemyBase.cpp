/*
 * Runs the ordinary enemies: what they wear and carry, when they walk or strike, and how they die.
 * EnemyBase sets itself up in Start and picks a way for its EnemyStateMachine, which from then on
 * decides in each frame and calls back to play a clip or look for the hero. The blow itself falls
 * only when the clip calls AnimationEvent. A throw goes at playerController, which an earlier look
 * has set. EnemyDead is the one way out, and takes effect once.
 */
#include "minigames/games/action/yorbinth/EnemyBase.h"
#include "engine/draw/assets/mesh.h"
#include "minigames/games/action/yorbinth/EnemyBossBase.h"
#include "minigames/games/action/yorbinth/PlayerController.h"

using namespace engine;

DESCRIBE(Yorbinth::EnemyType) {
    VALUES(unarmed, knife, sword, shielder, rocket, unarmedfight)
    OTHER_NUMBERS
}
DESCRIBE(Yorbinth::EnemyWeaponType) {
    VALUES(knife, knife2, boomerang, sword, sword2, sword3, sword4, sword5, rocket, shielder, unarmed)
    OTHER_NUMBERS
}
DESCRIBE(Yorbinth::PosTag) { VALUES(longrangeweapon, meleeweapon) }
DESCRIBE(Yorbinth::EnemyState) { VALUES(Idle, Walk, Attack, Die, Ready) }
DESCRIBE(Yorbinth::EnemyWeaponPosTag, Component) { FIELDS(posTag) }
DESCRIBE(Yorbinth::EnemyWeaponTag, Component) {}
DESCRIBE(Yorbinth::EnemyReferenceList, Component) {
    FIELDS(LongWeaponList, shortWeaponList, grayMat, knifeController, swordController, rocketController, unarmAttackController,
           enemySkinList, bossWeaponList, enemyBossSkinList)
    STATICS(Instance)
}
DESCRIBE(Yorbinth::EnemyManager, Component) {
    FIELDS(longrangeweapon, meleeweapon, EnemyMaxNum, currentEnemyNum)
    STATICS(Instance)
}
DESCRIBE(Yorbinth::AnimationEvent, Component) {
    STATE(enemyBase, enemyBossBase)
    METHODS(MeleeWeaponAttack, LongRangeAttack, RocketFire, BossAttack)
}
DESCRIBE(Yorbinth::EnemyStateMachine, Component) {
    STATE(currentState, enemyBase, xRange, currentIndex)
    METHODS(InitIdleStateMachine, InitLongRangeStateMachine, InitShortRangeStateMachine, InitSheildStateMachine, InitRocketStateMachine,
            EnemyDead, ResetTimer, CheckDir, OnCurrentIndexChanged)
}
DESCRIBE(Yorbinth::EnemyBase, Component) {
    FIELDS(enemyType, enemyWeaponType, canMove, skinType, offY)
    STATE(isDead, ragdoll, animator, enemyStateMachine, skinRender, detectLongRange, detectShortRange, playerController, longrangeweaponPos,
          meleeweaponPos, enemyWeaponTemplate, stratPos, xRange)
    METHODS(InitEnemy, EnemyIdle, EnemyWalk, EnemyAttack, ChangeDir, LongRangeDetectPlayer, ShortRangeDetectPlayer, LongRangeAttackPlayer,
            RocketFire2, ShortRangeAttackPlayer, CheckCurrentIsBeyondOne, EnemyDead, CheckDis)
}

namespace Yorbinth {

Ref<PlayerController> HeroNear(Vector3 place, float radius, const char* layer) {
    for (auto& part : Physics::OverlapSphere(place, radius, LayerMask({layer})))  // splinters of crates may lie around him
        if (auto hero = part->GetComponentInParent<PlayerController>()) return hero;
    return {};
}
bool PlayedThrough(Ref<Animator> animator, const std::string& state) {
    // The name is asked too, since during a cross-fade a finished clip of the state before could
    // still be the current one.
    const auto now = animator->CurrentState();
    return now.normalizedTime >= 1 && now.IsName(state);
}
// Moves the holder out of its owner and into the level, then lets physics take over the first body
// and collider found in it. An empty holder is passed over.
void Drop(Ref<Transform> holder, Ref<Transform> level) {
    if (!holder) return;
    holder->SetParent(level);
    if (auto body = holder->GetComponentInChildren<RigidBody>()) body->isKinematic(false);
    if (auto shape = holder->GetComponentInChildren<Collider>()) shape->isTrigger(false);
}

void AnimationEvent::Start() {
    enemyBase = GetComponentInParent<EnemyBase>();
    enemyBossBase = GetComponentInParent<EnemyBossBase>();
}
void AnimationEvent::MeleeWeaponAttack() { enemyBase->ShortRangeAttackPlayer(); }
void AnimationEvent::LongRangeAttack() { enemyBase->LongRangeAttackPlayer(); }
void AnimationEvent::RocketFire() { enemyBase->RocketFire2(); }
void AnimationEvent::BossAttack() { enemyBossBase->AttackPlayerByEvent(); }

// ---- what it does next -----------------------------------------------------------------------------------------------------------

void EnemyStateMachine::Awake() { enemyBase = GetComponent<EnemyBase>(); }

void EnemyStateMachine::InitSheildStateMachine(List<float> range) {
    xRange = range;
    Run(EnemyType::shielder);
}
// Update does nothing until this has been called, for way_ is empty before.
void EnemyStateMachine::Run(EnemyType way) {
    way_ = way;
    Enter(EnemyState::Idle);
}

// Leaving a walk turns the next one round, even if it was broken off for an attack: after a walk
// left towards xRange[0], currentIndex is 1 and the next goes right towards xRange[1].
void EnemyStateMachine::Enter(EnemyState state) {
    if (currentState == EnemyState::Walk) OnCurrentIndexChanged();
    currentState = state;
    if (state == EnemyState::Walk) {
        dir_ = CheckDir();
        enemyBase->EnemyWalk();
        enemyBase->ChangeDir(dir_);
        return;
    }
    if (state == EnemyState::Idle) enemyBase->EnemyIdle();
    if (state == EnemyState::Attack) enemyBase->EnemyAttack();
    timer.Restart();
}

// The order of the questions counts: whoever looks for the hero may turn to him.
EnemyState EnemyStateMachine::Next() {
    using enum EnemyState;
    auto& e = *enemyBase.operator->();
    const float t = timer.seconds();
    const auto attacked = [&] { return e.CheckCurrentIsBeyondOne("Attack"); };
    switch (currentState) {
    case Idle:
        if (way_ == EnemyType::knife) return e.LongRangeDetectPlayer() ? Attack : Idle;
        if (way_ == EnemyType::sword) return e.ShortRangeDetectPlayer() && t >= 0.1f ? Ready : Idle;
        // The look must come last: LongRangeDetectPlayer may start a relative half-turn, and if it
        // were asked in every frame of the pause it would start one after another.
        if (way_ == EnemyType::rocket) return t >= 1 && e.CheckCurrentIsBeyondOne("Idle") && e.LongRangeDetectPlayer() ? Attack : Idle;
        if (way_ != EnemyType::shielder) return Idle;
        // Two entries in xRange mean that ground was found; Walk reads its goal from there, so
        // without them no walk may begin.
        if (e.canMove && t > 2 && xRange.count() == 2) return Walk;
        return e.ShortRangeDetectPlayer() && t >= 1 ? Attack : Idle;
    case Walk:
        if (std::abs(transform->position().x - xRange[currentIndex]) < 0.1f) return Idle;
        return e.ShortRangeDetectPlayer() ? Attack : Walk;
    case Ready: return t >= 0.1f ? Attack : Ready;
    case Attack:
        if (way_ == EnemyType::rocket) return attacked() ? Idle : Attack;
        return t >= (way_ == EnemyType::shielder ? 0.4f : 0.1f) && attacked() ? Idle : Attack;
    default: return Die;
    }
}

void EnemyStateMachine::Update() {
    if (!way_) return;
    if (const auto next = Next(); next != currentState) Enter(next);
    if (currentState == EnemyState::Walk) transform->Translate(dir_ * Time::frameTime(), true);
}

// One with a rocket has no state for it: its clips stand still from now on, and it with them.
void EnemyStateMachine::EnemyDead() {
    // Set directly and not through Enter, so that no clip is started over the death. Next then
    // answers Die to Die, and nothing leads out of it.
    if (way_ && way_ != EnemyType::rocket) currentState = EnemyState::Die;
}

// ---- the enemy -------------------------------------------------------------------------------------------------------------------

void EnemyBase::Awake() {
    ragdoll = GetComponentInChildren<RagdollController>();
    animator = GetComponentInChildren<Animator>();
    enemyStateMachine = GetComponent<EnemyStateMachine>();
    skinRender = GetComponentInChildren<SkinnedMeshRenderer>();
}

void EnemyBase::Start() {
    InitEnemy(enemyType, enemyWeaponType, skinType);
    stratPos = transform->position();
    CallLater("CheckDis", 1);
    if (IsLessonsTarget()) GameManager::Instance->QZTwoEnamy = object;
}
// The enemy is known by its object's name, so after renaming that object in the level this code
// would set neither QZTwoEnamy nor QZLEVEL2Over.
bool EnemyBase::IsLessonsTarget() const { return name() == "EnemyA Root (3)" && GameManager::Instance->levelNum == 2; }

// The order counts. Weapon and walking range come first, as the shield's way is handed xRange. The
// controller is set before the state machine starts, as starting it cross-fades to Idle at once.
// unarmedfight shares the way of the sword under another controller.
void EnemyBase::InitEnemy(EnemyType type, EnemyWeaponType weaponType, int skin) {
    enemyType = type;
    enemyWeaponType = weaponType;
    skinType = skin;
    detectLongRange = 5;
    detectShortRange = 2;
    InitWeaponPosAndWeapon();
    InitMoveMaxPos();
    auto list = EnemyReferenceList::Instance;
    auto& machine = *enemyStateMachine.operator->();
    switch (type) {
    case EnemyType::unarmed:
        animator->controller(list->knifeController);
        machine.InitIdleStateMachine();
        break;
    case EnemyType::knife:
        animator->controller(list->knifeController);
        machine.InitLongRangeStateMachine();
        break;
    case EnemyType::sword:
        animator->controller(list->swordController);
        machine.InitShortRangeStateMachine();
        break;
    case EnemyType::shielder:
        animator->controller(list->unarmAttackController);
        machine.InitSheildStateMachine(xRange);
        break;
    case EnemyType::rocket:
        animator->controller(list->rocketController);
        machine.InitRocketStateMachine();
        break;
    case EnemyType::unarmedfight:
        animator->controller(list->unarmAttackController);
        machine.InitShortRangeStateMachine();
        break;
    }
    if (skinRender) skinRender->sharedMesh = list->enemySkinList[skin];
    ragdoll->mappingWeight = 0;
}

// Weapons are found by their place among the holder's children, so the order there must fit
// EnemyWeaponType: sword3 is 5 and sword is 3, which gives child 2 of the melee holder. The
// long-range holder has the thrown ones at 0 to 2, the shield at 3 and the rocket at 4.
void EnemyBase::InitWeaponPosAndWeapon() {
    for (auto& tag : GetComponentsInChildren<EnemyWeaponPosTag>())
        (tag->posTag == PosTag::meleeweapon ? meleeweaponPos : longrangeweaponPos) = tag->transform;
    auto list = EnemyReferenceList::Instance;
    const auto show = [](Ref<Transform> holder, int child) { holder->child(child)->object->SetActive(true); };
    using enum EnemyWeaponType;
    switch (enemyWeaponType) {
    case knife:
    case knife2:
    case boomerang:
        enemyWeaponTemplate = list->LongWeaponList[int(enemyWeaponType)];
        show(longrangeweaponPos, int(enemyWeaponType));
        break;
    case sword:
    case sword2:
    case sword3:
    case sword4:
    case sword5: show(meleeweaponPos, int(enemyWeaponType) - int(sword)); break;
    case rocket:
        // The rocket in the hand is itself the template. Its child is shown only on the next line,
        // so the search has to include inactive objects.
        enemyWeaponTemplate = longrangeweaponPos->child(4)->GetComponentInChildren<EnemyWeaponBase>(true);
        show(longrangeweaponPos, 4);
        break;
    case shielder: show(longrangeweaponPos, 3); break;
    case unarmed: break;
    }
}

// Draws each end of the ground in by 0.8: ground from x = 2 to 10 gives 2.8 and 9.2. The ray
// starts half a unit up, so ground more than 4.5 below is missed and xRange stays as it was. The
// left end must come first, as CheckDir goes left for index 0.
void EnemyBase::InitMoveMaxPos() {
    const auto ground = Physics::Raycast(transform->position() + Vector3::up * 0.5f, Vector3::down, 5, LayerMask({"L16"}));
    if (!ground) return;
    const auto b = ground.collider->bounds();
    xRange = {b.min().x + 0.8f, b.max().x - 0.8f};
}

bool EnemyBase::LongRangeDetectPlayer() {
    const auto hero = HeroNear(transform->position() + offY, detectLongRange, "L12");
    if (!hero) return false;  // whom it knew it still knows
    playerController = hero;
    // Zero or more means that the hero is behind or level with it: at x = 0 facing left, with him
    // at x = 3, the product is -3 * -1 = 3, and it turns by half. Facing right gives -3, and it
    // stays.
    if (Vector3::Dot(transform->position() - playerController->transform->position(), transform->forward()) >= 0)
        Tweens::LocalRotateTo(transform, {0, 180, 0}, 0.5f, TurnMode::FullTurns).SetRelative();
    return true;
}
bool EnemyBase::ShortRangeDetectPlayer() {
    // The centre lies one unit ahead, so at that height the sphere reaches 3 units forward but
    // only 1 back.
    auto hero = HeroNear(transform->position() + transform->up() + transform->forward(), detectShortRange);
    if (hero) playerController = hero;
    return bool(hero);
}

// Measures again when the clip strikes, and in a smaller sphere of 0.9, so a hero who has stepped
// back since the attack began gets away.
void EnemyBase::ShortRangeAttackPlayer() {
    if (auto hero = HeroNear(transform->position() + transform->up() * 0.6f + transform->forward() * 0.4f, 0.9f))
        hero->PlayerDead((hero->transform->position() - transform->position()).normalized());
    playerController = nullptr;
}

// Takes the hero out of playerController, so one sighting gives one throw, even if he has left the
// range by now. The weapon starts at z = 0, whatever the depth of the hand.
void EnemyBase::LongRangeAttackPlayer() {
    auto hero = std::exchange(playerController, nullptr);
    if (!hero || !enemyWeaponTemplate) return;
    const Vector3 from = longrangeweaponPos->position();
    auto thrown = Instantiate(enemyWeaponTemplate, {from.x, from.y, 0}, Quaternion::identity, transform->parent());
    thrown->WeaponAttack((hero->transform->position() - transform->position()).normalized(), hero->transform);
}

// Fires a copy, and the rocket in the hand stays there for the next shot. The copy moves out to
// the level, so that it no longer follows the enemy, and gets the held one's rotation but neither
// direction nor target.
void EnemyBase::RocketFire2() {
    if (!enemyWeaponTemplate) return;
    auto held = enemyWeaponTemplate->transform;
    auto fired = Instantiate(enemyWeaponTemplate, held->parent());
    fired->object->SetActive(true);
    fired->transform->SetParent(transform->parent());
    const Vector3 from = held->position();
    fired->transform->SetPlace({from.x, from.y, 0}, held->rotation());
    fired->WeaponAttack({}, {});
}

void EnemyBase::ChangeDir(Vector3 dir) { Tweens::RotateTo(transform, Quaternion::LookRotation(dir), 0.2f); }
bool EnemyBase::CheckCurrentIsBeyondOne(const std::string& state) const { return PlayedThrough(animator, state); }

// Whoever has been knocked out of the way is dead.
void EnemyBase::CheckDis() {
    if (isDead) return;
    // Asks again a second later as long as the enemy is within 15 units of its start; a death ends
    // the chain of calls.
    if (Vector3::Distance(stratPos, transform->position()) <= 15) return CallLater("CheckDis", 1);
    GameManager::Instance->TimeScaleChangeSlowAndCountDown(true);
    EnemyDead({}, {}, 0);
}

void EnemyBase::OnCollisionEnter(const Collision& c) {
    if (!Entry::settings->gamePlay || isDead || c.object->name() != "airBox") return;
    GameManager::Instance->TimeScaleChangeSlowAndCountDown(true);
    EnemyDead(c.contacts[0].point - transform->position(), c.contacts[0].point, 0);
}

// Several causes may meet, but the exchange lets only the first through, so the kill is counted
// and broadcast once. The state machine is told before the Dead clip plays, or it could fade to
// another. OneEnenmyDead goes out last, when body, weapon and collider are settled.
void EnemyBase::EnemyDead(Vector3 hitDir, Vector3, float force) {
    if (std::exchange(isDead, true)) return;
    if (IsLessonsTarget()) GameManager::Instance->QZLEVEL2Over = true;
    GameManager::Instance->EnemyKilled();
    enemyStateMachine->EnemyDead();
    ragdoll->mode(RagdollController::Mode::Active);
    ragdoll->state = RagdollController::State::Dead;
    ragdoll->mappingWeight = 1;
    animator->Play("Dead");
    TurnGray(object, EnemyReferenceList::Instance->grayMat);
    DropWeapon();
    GetComponent<RigidBody>()->isKinematic(true);
    GetComponent<Collider>()->enabled(false);
    // CheckDis and the airBox pass 0 and so give no push. VelocityChange makes a push the same for
    // any mass.
    if (force != 0) ragdoll->GetComponentInChildren<RigidBody>()->AddForce(hitDir * force, ForceMode::VelocityChange);
    Events().Broadcast(MyEventType::OneEnenmyDead);
}
void EnemyBase::DropWeapon() {
    for (auto& holder : {longrangeweaponPos, meleeweaponPos}) Drop(holder, transform->parent());
}

}
