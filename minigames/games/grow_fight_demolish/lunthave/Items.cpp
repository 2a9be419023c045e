/*
 * Handles what creatures eat and break. Creature::Reach hands food to BeEat, which flies it into
 * the mouth and then changes the eater's level. Creature::Attack strikes an obstacle, which either
 * takes the damage itself or, as a shell, passes it to the MixedOF around it. When that container
 * breaks, its food is fed to the attacker or set free.
 */
#include "minigames/games/grow_fight_demolish/lunthave/Items.h"
#include "engine/draw/lines.h"

using namespace engine;

DESCRIBE(Lunthave::Food, Component) {
    FIELDS(isPoison, isDynamic, desColor, moveSpeed)
    STATE(isBased, isDead, haveEnemy)
    METHODS(LeaveSlot)
}
DESCRIBE(Lunthave::Breakable, Component) {
    FIELDS(topTrans)
    STATE(curHP, maxHP, isDestroy)
}
DESCRIBE(Lunthave::ObstacleType) { VALUES(Attack, Destroy) }
DESCRIBE(Lunthave::Obstacle, Lunthave::Breakable) {
    FIELDS(kind, fxPos, desColor)
    ALIAS(type, kind)
}
DESCRIBE(Lunthave::MixedOF, Lunthave::Breakable) {}

namespace Lunthave {

// ---- food ----------------------------------------------------------------------------------------------------------------------

void Food::Start() {
    trail = GetComponentInChildren<TrailRenderer>(true)->object;
    trail->SetActive(false);
    body = GetComponent<RigidBody>();
    itemParent = GetComponentInParent<ItemShow>();
    // Food in a container cannot be touched until BaseDestroy turns its collider on. MixedOF sets
    // isBased in Awake, so that it is known here.
    if (isBased) GetComponent<Collider>()->enabled(false);
    if (isDynamic && isBased) body->isKinematic(true);
    if (isDynamic && !isBased) CallLater("LeaveSlot", 0.1f);
}

// It forgets the slot, which may hold another item by the time that it is eaten.
void Food::LeaveSlot() {
    if (isDead || !itemParent) return;
    transform->SetParent(itemParent->transform->parent());
    // ItemDestroy makes the slot let go of this object without destroying it, so the food can
    // outlive the slot's item and has to remove itself in Update.
    std::exchange(itemParent, nullptr)->ItemDestroy();
}

void Food::BaseDestroy() {
    isBased = false;
    transform->eulerAngles({0, transform->eulerAngles().y, 0});
    body->isKinematic(false);
    body->useGravity(true);
    GetComponent<Collider>()->enabled(true);
    LeaveSlot();
}

void Food::Notice(Ref<Collider> other, bool near) {
    if (isBased || !(IsOfPlayer(other) || IsOfRival(other))) return;
    (IsOfPlayer(other) ? player : enemy) = near ? other->transform : nullptr;
    // Set here but not cleared: Flee clears it when both are gone, and so gets one last call to
    // stop the walking animation.
    haveEnemy |= near;
}

void Food::Update() {
    if (!isDynamic || isBased || isDead) return;
    if (OylCameraManager::Instance->OffScreenBy(transform->position()) >= ItemMargin) Destroy(object);
    else if (haveEnemy) Flee();
}

void Food::Flee() {
    haveEnemy = player || enemy;
    GetComponent<Animator>()->SetBool("IsWalk", haveEnemy);
    if (!haveEnemy) return;
    auto away = [&](Ref<Transform> from) { return transform->position() - from->position(); };
    // It runs from the nearer of the two, and from the player at equal distance.
    Vector3 escapeDir = away(player && (!enemy || away(player).length() <= away(enemy).length()) ? player : enemy);
    escapeDir.y = 0;
    body->rotation(Quaternion::Slerp(body->rotation(), Quaternion::LookRotation(escapeDir), 0.02f));
    const Vector3 run = transform->forward() * moveSpeed;
    // The vertical speed is kept, so that gravity still acts on the fleeing animal.
    body->velocity({run.x, body->velocity().y, run.z});
}

void Food::BeEat(Ref<Transform> mouth, bool isPlayer) {
    // Several creatures can touch the same food before it is gone; the first one gets it.
    if (std::exchange(isDead, true)) return;
    if (body) body->isKinematic(true);
    if (trail) trail->SetActive(true);
    GetComponent<Collider>()->enabled(false);
    transform->SetParent(mouth);
    Ref<Creature> eater = Game()->player;
    if (!isPlayer) eater = mouth->GetComponentInParent<Enemy>();
    Tweens::LocalMoveTo(transform, Vector3::zero, 0.2f).OnComplete([this, eater, isPlayer] {
        if (eater) eater->LevelUp(isPoison ? -Game()->data->reduceHP : Game()->data->foodLevel);
        if (eater && isPoison) eater->EatPoison();
        if (isPlayer) isPoison ? Stock()->PlayEatPoisonAudio() : Stock()->PlayEatAudio();
        ItemManager::Instance->Burst(transform->position(), desColor);
        if (itemParent) itemParent->ItemDestroy();
        Destroy(object);
    });
}

// ---- obstacles and containers --------------------------------------------------------------------------------------------------

bool Breakable::BreaksUnder(int damage) {
    // Returns true for one hit, the one that empties it, so the callers break it once. With 8 of
    // 10 left, a hit of 5 shows 3/10 and fills the bar to 0.3; the next stops at 0 and returns
    // true.
    if (isDestroy) return false;
    if (!hpSlider) {
        hpSlider = UIGame::Instance->GetSlider();
        hpSlider->InitSlider(topTrans);
        nt = UIGame::Instance->GetNumberText();
        nt->Init(hpSlider->transform);
    }
    curHP = Clamp(curHP - damage, 0, maxHP);
    hpSlider->txt_HP->text(Format("{}/{}", curHP, maxHP));
    hpSlider->slider->value(float(curHP) / float(std::max(maxHP, 1)));
    hpSlider->ShowSlider();
    nt->ShowText(-damage);
    beAttacked = true;
    hideTimer = 1.5f;
    return isDestroy = curHP < 1;
}

// The bar hides 1.5 seconds after the last hit. A broken object lives on for that time as well,
// which leaves Feed room for about 75 pieces at 0.02 seconds each.
void Breakable::Update() {
    if (!beAttacked || (hideTimer -= Time::frameTime()) > 0) return;
    hpSlider->HideSlider();
    beAttacked = false;
    if (!isDestroy) return;
    GetComponentInParent<ItemShow>()->ItemDestroy();
    Destroy(object);
}

// Also when its slot drops it: the bar would stay for ever.
void Breakable::OnDestroy() {
    if (hpSlider) Destroy(hpSlider->object);
    if (nt) Destroy(nt->object);
}

void Obstacle::OnTriggerEnter(Ref<Collider> other) {
    if (kind != ObstacleType::Destroy || other->object->tag != "tag1") return;
    HideObject();
    if (other->GetComponentInParent<Player>()) Stock()->PlayDestroyAudio();
}

void Obstacle::BeAttacked(int value, bool isPlayer, Ref<Transform> mouthTrans) {
    if (isBased) GetComponentInParent<MixedOF>()->BeAttacked(value, isPlayer, mouthTrans);
    else if (BreaksUnder(value)) HideObject();
}

void Obstacle::HideObject() {
    ItemManager::Instance->Burst(fxPos->position(), desColor);
    // The slot is not told and still holds the object, so it draws nothing new until it has been
    // off the screen.
    if (kind == ObstacleType::Destroy) return object->SetActive(false);
    if (auto body = GetComponent<RigidBody>()) body->isKinematic(true);
    // An attacked obstacle is made invisible but stays active, because Breakable::Update still has
    // to hide the bar and empty the slot.
    for (auto& renderer : GetComponentsInChildren<MeshRenderer>()) renderer->enabled(false);
    for (auto& collider : GetComponentsInChildren<Collider>()) collider->enabled(false);
}

void MixedOF::Awake() {
    foodArray = GetComponentsInChildren<Food>();
    obsArray = GetComponentsInChildren<Obstacle>();
    for (auto& food : foodArray) food->isBased = true;
    for (auto& shell : obsArray) shell->isBased = true;
}

void MixedOF::BeAttacked(int value, bool isPlayer, Ref<Transform> mouthTrans) {
    if (!BreaksUnder(value)) return;
    for (auto& shell : obsArray) shell->HideObject();
    // The first food decides for the whole container, which therefore needs at least one and
    // should not mix moving food with still food.
    if (!foodArray[0]->isDynamic) return void(StartRoutine(Feed(isPlayer, mouthTrans)));
    for (auto& animal : foodArray) animal->BaseDestroy();
}

Routine MixedOF::Feed(bool isPlayer, Ref<Transform> mouthTrans) {
    for (auto food : foodArray) {
        // Checked for each piece, since the eater may be gone after a pause.
        if (mouthTrans) food->BeEat(mouthTrans, isPlayer);
        co_await Seconds(0.02f);
    }
}

}
