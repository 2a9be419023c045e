/*
 * Runs the player and its rivals on a shared base that moves them, times their attacks and changes
 * their levels. In a normal frame Update settles the timers and then moves the body, while trigger
 * and collision callbacks look for something to eat or strike. StartAttack picks an obstacle and
 * stops the creature, Attack deals the blow, and AttackOver lets it go again. In the final fight
 * FinalAttack shifts levels from the boss to the player, and FinalFightOver compares the two to
 * decide who is eaten.
 */
#include "minigames/games/grow_fight_demolish/lunthave/Creatures.h"
#include "minigames/games/grow_fight_demolish/lunthave/Items.h"

using namespace engine;

DESCRIBE(Lunthave::Creature, Component) {
    FIELDS(moveSpeed, coldTime)
    STATE(level, damage, isAttack, isFinalFight, isDead)
    METHODS(Attack)
}
DESCRIBE(Lunthave::Enemy, Lunthave::Creature) {
    FIELDS(desColor, mouthTrans, levelPanelPos, camPos, bodyColl, attackArea)
    STATE(isBoss)
    METHODS(AttackOver)
}
DESCRIBE(Lunthave::LevelModel, Component) {
    FIELDS(mouthTrans, levelPanelPos, anim_Egg, desColor, bodyColl, attackArea)
    METHODS(StartAnimEnd, Attack, AttackOver)
}
DESCRIBE(Lunthave::EggAnimScript, Component) { METHODS(AnimEnd) }
DESCRIBE(Lunthave::Player, Lunthave::Creature) {
    FIELDS(ID, levelGos, finalCamPos)
    STATE(curState, preState)
}

namespace Lunthave {

constexpr float Standing = 0.05f;  // a speed

// ---- every creature ------------------------------------------------------------------------------------------------------------

void Creature::Pose(bool idle, bool walk, bool run, bool attack) {
    anim->SetBool("IsIdle", idle);
    anim->SetBool("IsWalk", walk);
    anim->SetBool("IsRun", run);
    anim->SetBool("IsAttack", attack);
}

// Poison wears off even during an attack, but the cooldown waits: isAttack returns first, so
// coldTime counts from the end of the swing, not from its start.
bool Creature::RunTimers() {
    if (isEatPoison && (slowDownTimer -= Time::frameTime()) <= 0) isEatPoison = false;
    if (isAttack) {
        Halt();
        return false;
    }
    if (!canAttack && (timer += Time::frameTime()) >= coldTime) {
        timer = 0;
        canAttack = true;
    }
    return true;
}

// Poison scales the speed before the pose is chosen, so it can turn a run into a walk: 0.4 becomes
// 0.28, below the walking limit of 0.3.
void Creature::Move(float speed) {
    const float pace = isEatPoison ? 0.7f : 1;
    speed *= pace;
    body->velocity(transform->forward() * speed);
    anim->SetFloat("RunSpeed", 1.2f * pace);
    anim->SetFloat("WalkSpeed", pace);
    Pose(speed <= Standing, speed > Standing && speed <= 0.3f, speed > 0.31f, false);
    if (Vector3 at = transform->position(); at.y != 0) transform->position({at.x, 0, at.z});
}

// Food is eaten at any angle and during the cooldown. It does not carry tag3, so eating returns
// false and the player keeps the joystick.
bool Creature::Reach(Ref<Collider> other, float widestAngle) {
    if (other->object->tag == "tag2") other->GetComponentInParent<Food>()->BeEat(Mouth(), IsPlayer());
    return StartAttack(other->object, widestAngle);
}

// Nothing changes until the last test has passed, so a refusal costs no cooldown. The angle is
// measured in degrees from straight ahead, and the default of 180 lets any direction pass.
bool Creature::StartAttack(Ref<SceneObject> target, float widestAngle) {
    if (!canAttack || target->tag != "tag3") return false;
    auto found = target->GetComponent<Obstacle>();
    if (!found || found->kind != ObstacleType::Attack) return false;
    if (Vector3::Angle(transform->forward(), target->transform->position() - transform->position()) > widestAngle) return false;
    obstacle = found;
    isAttack = true;
    canAttack = false;
    Pose(true, false, false, true);
    Halt();
    return true;
}

// The obstacle is taken out of its field before the blow, so a second call in the same swing hits
// nothing.
void Creature::Attack() {
    anim->SetBool("IsAttack", false);
    if (auto hit = std::exchange(obstacle, nullptr)) hit->BeAttacked(damage, IsPlayer(), Mouth());
}

void Creature::ShowLabels(Ref<Transform> above) {
    levelPanel = UIGame::Instance->GetLevelPanel();
    levelPanel->SetPanel(above, this);
    for (auto* number : {&addText, &reduceText}) (*number = UIGame::Instance->GetNumberText())->Init(levelPanel->transform);
}

// The sum is made in 64 bits so that it cannot overflow before the clamp: 99,999,990 plus 20 ends
// at 99,999,999 for the player. The text shows the amount asked for, not what the clamp left of
// it.
void Creature::ChangeLevel(int by, int most) {
    level = int(std::clamp<int64_t>(int64_t(level) + by, 0, most));
    if (auto number = by < 0 ? reduceText : addText) number->ShowText(by);
}

void Creature::Die() {
    if (levelPanel) {
        Destroy(levelPanel->object);
        Destroy(addText->object);
        Destroy(reduceText->object);
    }
    isDead = true;
    anim->enabled(false);
    body->isKinematic(true);
}

// Without a mouth it shrinks where it stands. With one it becomes a child first, so the move to
// local zero follows an eater that keeps walking. Both tweens last equally long, so OnComplete
// also marks the arrival.
Tween Creature::Shrink(Ref<Transform> intoMouth) {
    constexpr float Seconds = 0.3f;
    if (intoMouth) {
        transform->SetParent(intoMouth);
        Tweens::LocalMoveTo(transform, Vector3::zero, Seconds).SetEase(Ease::Linear);
    }
    return Tweens::ScaleTo(transform, transform->localScale() * 0.1f, Seconds).SetEase(Ease::Linear);
}

// ---- rivals --------------------------------------------------------------------------------------------------------------------

void Enemy::Start() {
    anim = GetComponent<Animator>();
    body = GetComponent<RigidBody>();
    startScale = transform->localScale();
    if (isBoss) {
        transform->localScale(startScale * 1.2f);
        moveSpeed = 1.2f;
        OylCameraManager::Instance->finalCamPos = camPos;
    }
    transform->LookAt(Game()->player->transform->position());
    anim->SetBool("IsPlayer", false);
    damage = Game()->data->enemyDamage;
    ShowLabels(levelPanelPos);
    arrow = ArrowPanel::Instance->GetArrow();
    arrow->InitArrow(this);
    Game()->failedEvent.Add({this, &Enemy::PlayerDie});
    Game()->OnLeaving({this, &Enemy::PlayerDie});
    if (Game()->isBack || Game()->isGameOver) PlayerDie();  // it came too late to hear of it
}

void Enemy::OnDestroy() {
    if (auto game = Game())
        for (auto* event : {&game->failedEvent, &game->backEvent, &game->retryEvent}) event->Remove({this, &Enemy::PlayerDie});
}

void Enemy::Update() {
    if (isDead) return;
    if (isFinalFight || isFinalFightOver || isPlayerDead) {
        Pose(true, false, false, false);
        return Halt();
    }
    // Scaled from startScale, not from the current size, so the factor does not pile up. A dead
    // rival has returned above, which leaves its scale to Shrink.
    if (!isBoss) transform->localScale(startScale * Game()->data->SizeOf(level));
    if (!RunTimers()) return;
    const Vector3 targetDir = Game()->player->transform->position() - transform->position();
    // Each frame closes 80 per cent of the remaining angle: 50 degrees off becomes 10, then 2.
    transform->rotation(Quaternion::Slerp(transform->rotation(), Quaternion::LookRotation(targetDir), 0.8f));
    Move(moveSpeed);
}

// The boss starts the final fight at a touch, whatever the levels. Another rival eats the player
// only from a higher level; at equal levels the player's own callback eats the rival. The body is
// tested because a contact can come before Start.
void Enemy::OnTriggerStay(Ref<Collider> other) {
    if (!body || Busy()) return;
    if (!IsOfPlayer(other)) return void(Reach(other, 30));
    auto player = Game()->player;
    if (isBoss) {
        transform->LookAt(player->transform->position());
        Game()->finalFightEvent();
        player->FinalFight(this);
        isFinalFight = true;
    } else if (player->level < level) player->BeEat(mouthTrans, false);
}

void Enemy::OnCollisionStay(const Collision& hit) {
    if (body && !Busy() && body->velocity().length() <= 0.1f) StartAttack(hit.object);
}

void Enemy::LevelUp(int value) {
    // The player gains what the boss loses, at most the level it still has, so this must run
    // before ChangeLevel. A boss at 3 struck for 5 yields 3.
    if (isFinalFight && value < 0) Game()->player->FinalLevelUp(std::min(level, -value));
    ChangeLevel(value, 999'999'999);
}

void Enemy::PlayerDie() {
    attackArea->enabled(false);
    isPlayerDead = true;
}

void Enemy::BeEat(Ref<Transform> mouth) {
    if (isDead) return;
    Die();
    Destroy(arrow->object);
    bodyColl->enabled(false);
    attackArea->enabled(false);
    ItemManager::Instance->enemyList.Remove(object);
    Shrink(mouth).OnComplete({this, &Enemy::Swallowed});
}

void Enemy::Swallowed() {
    auto items = ItemManager::Instance;
    items->Burst(transform->position(), desColor);
    Game()->player->LevelUp(level);
    // CreateEnemy lists the boss at once, so another rival swallowed just after finds the list
    // filled and brings no second boss.
    if (!isBoss && items->enemyList.empty() && items->isFinalEnemy) items->CreateEnemy(0, true);
    if (isBoss && isFinalFightOver) Game()->succeededEvent();
    Stock()->PlayEatEnemyAudio();
    Destroy(object);
}

// ---- the player ----------------------------------------------------------------------------------------------------------------

void LevelModel::Awake() {
    anim = GetComponent<Animator>();
    anim->SetBool("IsPlayer", true);
}
// The last link of the start: GameStart runs the egg, AnimEnd calls PlayLeg, which shows the
// labels and unfreezes the body's animator, and this hands over the joystick.
void LevelModel::StartAnimEnd() { Game()->playerInput->canOperate = Game()->isGameStart = true; }
void LevelModel::Attack() { Game()->player->Attack(); }
void LevelModel::AttackOver() { Game()->player->AttackOver(); }
void EggAnimScript::AnimEnd() { Game()->player->PlayLeg(); }

void Player::Start() {
    body = GetComponent<RigidBody>();
    joystick = Game()->playerInput;
    Wear(0);
    anim->speed = 0;
    anim_Egg = model->anim_Egg;
    anim_Egg->enabled(false);
    level = Game()->data->playerStartLevel;
    Game()->OnLeaving({this, &Player::StopOperate});
}

void Player::Wear(int stage) {
    model = levelGos[stage]->GetComponent<LevelModel>();
    anim = model->anim;
    damage = Game()->data->playerDamage[stage];
}

void Player::PlayLeg() {
    ShowLabels(model->levelPanelPos);
    anim->speed = 1;
}

void Player::Update() {
    if (isDead) return;
    transform->localScale(Vector3::one * Game()->data->SizeOf(level));
    if (isFinalFight || isFinalOver || isStop) {
        Pose(true, false, false, false);
        joystick->object->SetActive(false);
        return Halt();
    }
    if (!RunTimers()) return;
    body->isKinematic(!joystick->isDrag);
    Move(joystick->isDrag ? moveSmooth * moveSpeed : 0);
}

void Player::OnTriggerStay(Ref<Collider> other) {
    if (Busy()) return;
    if (IsOfRival(other)) {
        if (auto rival = other->GetComponentInParent<Enemy>(); !rival->isBoss && level >= rival->level) rival->BeEat(Mouth());
    } else if (Reach(other, 25)) joystick->canOperate = false;
}

void Player::OnCollisionStay(const Collision& hit) {
    if (!Busy() && joystick->isDrag && body->velocity().length() <= Standing && StartAttack(hit.object)) joystick->canOperate = false;
}

// The final fight plays an attack clip too, and its events must not strike an obstacle or, in
// AttackOver, give back the joystick.
void Player::Attack() {
    if (isFinalFight || isFinalOver) return;
    Stock()->audio_Attack->Play();
    Creature::Attack();
}
void Player::AttackOver() {
    if (!isFinalFight && !isFinalOver) {
        isAttack = false;
        joystick->canOperate = true;
    }
}

void Player::LevelUp(int value) {
    if (isDead) return;
    ChangeLevel(value, 99'999'999);
    if (level == 0) return BeEat(nullptr, true);
    if (preState == 3) return;  // not curState: a last stage that was reached in the fight is still to be shown
    curState = Game()->data->StageOf(level);
    if (curState > preState) Evolution();
}

void Player::Evolution() {
    // preState still holds the old stage, so the next LevelUp after the fight, such as the one for
    // swallowing the boss, can show the new one.
    if (isFinalFight) return;
    Stock()->audio_Evolve->Play();
    Instantiate(Stock()->levelUpFx, transform)->transform->localPosition(Vector3::zero);
    levelGos[std::exchange(preState, curState)]->SetActive(false);
    levelGos[curState]->SetActive(true);
    Wear(curState);
    if (levelPanel) levelPanel->followTarget = model->levelPanelPos;
    // The old model may have been hidden in mid-swing, and without its AttackOver the player would
    // stay stuck.
    isAttack = false;
    joystick->canOperate = true;
}

void Player::BeEat(Ref<Transform> mouth, bool isZero) {
    if (isDead) return;
    Die();
    ArrowPanel::Instance->object->SetActive(false);
    joystick->object->SetActive(false);
    model->bodyColl->enabled(false);
    Game()->failedEvent();
    auto eater = isZero ? nullptr : mouth->GetComponentInParent<Enemy>();
    Shrink(mouth).OnComplete([this, isZero, eater] {
        ItemManager::Instance->Burst(transform->position() + Vector3::up * (isZero ? 0.5f : 0), model->desColor);
        object->SetActive(false);
        if (!eater) return;
        eater->LevelUp(level);
        Stock()->PlayEatEnemyAudio();
        if (isFinalOver) Game()->failedEvent();
    });
}

void Player::StopOperate() {
    isStop = true;
    model->attackArea->enabled(false);
}

void Player::FinalFight(Ref<Enemy> enemy) {
    finalBoss = enemy;
    const Vector3 boss = enemy->transform->position();
    transform->LookAt(Vector3(boss.x, transform->position().y, boss.z));
    isFinalFight = true;
    anim->SetFloat("AttackSpeed", 2);
}

// The damage falls on the call, not on a clip event. With the player at 20, the boss at 30 and a
// damage of 5, one call brings both to 25.
void Player::FinalAttack() {
    if (isStop) return;
    anim->Play("Attack_P", 0, 0);
    Stock()->audio_Attack->Play();
    finalBoss->LevelUp(-damage);
}

// The boss is marked before it is eaten, because Swallowed raises succeededEvent only with that
// mark. A tie goes to the player.
void Player::FinalFightOver() {
    isFinalFight = false;
    isFinalOver = true;
    finalBoss->isFinalFightOver = true;
    finalBoss->FinalFigthOver();
    if (level < finalBoss->level) return BeEat(finalBoss->mouthTrans, false);
    LunthaveEnter::Instance()->WinIsSure();
    finalBoss->BeEat(Mouth());
    OylCameraManager::Instance->FinalFightOver();
}

}
