/*
 * Makes the things on a road and settles what happens when they, or a shot, hit someone. ObsPool
 * creates each ObsItem, and Info puts it in its resting state and may seat a person on it.
 * Explosives act through Boom, traps through SetOff and then Update, which flies the arrow, and
 * weights through Drop; ObsTrigger turns the contacts of arrow and weight into wounds and deaths.
 * The free functions at the top are the shared outcome: a corpse is placed first, and the living
 * figure is restored after it.
 */
#include "minigames/games/app_shell_a/quistam/Obstacles.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(QuistamEnter::ObsType) { VALUES(drum, xiaoyoutong, qiqiu, jiantou, zhongwu, End_gun, End_skin) }
DESCRIBE(QuistamEnter::ObsChoose, engine::Component) { FIELDS(obsType, peoplePos) }
DESCRIBE(QuistamEnter::ObsItem, QuistamEnter::Unit) {
    FIELDS(jiantou, hongse, zhongwu, endAnima, _speed)
    STATE(obsType, isShoot, _hitPos)
    METHODS(Info, Boom, OpenDoor)
}
DESCRIBE(QuistamEnter::ObsTrigger, engine::Component) { STATE(obs) }
DESCRIBE(QuistamEnter::ObsPool, engine::Component) {
    FIELDS(obsList)
    STATE(createObsList)
    STATIC_ALIAS(_instance, instance)
    METHODS(CreateOne, DesObjAll)
}

namespace QuistamEnter {

// ---- what a hit does -------------------------------------------------------------------------------------------------------------

void Fall(const EnemyItem& who, int corpse, Vector3 push) {
    // Needs the victim still in place, since the corpse copies his position and rotation; callers
    // therefore restore him afterwards. The corpse hangs under GameInfo, not the enemy pool, so it
    // outlasts him until DesAllDead. The index is clamped into the death list, and an empty list
    // means no corpse at all.
    constexpr float Strength = 50;
    auto& game = *GameInfo::instance;
    if (game.death.empty()) return;
    auto fallen = Instantiate(game.death[Clamp(corpse, 0, game.death.count() - 1)], game.transform);
    fallen->transform->SetPlace(who.transform->position(), who.modelTrs ? who.modelTrs->rotation() : who.transform->rotation());
    fallen->SetActive(true);
    if (auto body = fallen->GetComponentInChildren<RigidBody>()) body->AddForce(push * Strength, ForceMode::Impulse);  // their mass is 1
    game.deathObjList.Add(fallen);
}

void Wound(EnemyItem& who) {
    ++Player::instance->hitNum;
    // Stops at 0 and does not kill: the caller looks at hp afterwards and decides.
    who.hp = std::max(who.hp - 1, 0);
    who._hitColor->ChangeBool();
    const bool boss = who.enemyType == EnemyType::Boss;
    // A boss reacts even to his last hit, anyone else just when he survives it.
    if (who.hp || boss) who.OnEnemyWound(who.name());
    if (!boss) return;
    if (who.BossHead) LogInfo("Boss受击....");
    const auto screen = RunLayer::instance;
    // With 2 of 5 hit points left the bar shows 0.4. Both casts matter, as whole numbers would
    // give 0 until the bar is full.
    if (screen && screen->maxHp > 0) screen->hpSlider->fillAmount(float(who.hp) / float(screen->maxHp));
}

void Kill(Ref<EnemyItem> who, int corpse, Vector3 push) {
    // Read before restore, because the sound further down still depends on it.
    const bool boss = who->enemyType == EnemyType::Boss;
    Fall(*who, corpse, push);
    if (boss) {
        Player::instance->isPass = true;
        LogInfo("boss死亡...");
    }
    who->restore();
    // Asked after restore, when he has gone out of play; the sound marks the end of the last one.
    if (!EnemyPool::instance->AnyAlive()) PlaySound(boss ? SoundId::KillBoss : SoundId::SuccessAnima);
    ++Player::instance->killNum;
    ++AppData::Instance().killNum;
}

void PraiseHit(Ref<Transform> head) {
    // One number picks both the sound and the picture, so that they belong together.
    const int r = Random::Range(0, 2);
    PlaySound(r ? SoundId::Impossible : SoundId::Nice);
    RunLayer::instance->ShowHit(r, head->position(), 0);
}

void HostageDied(Vector3 push, Vector3 at) {
    // Set before Die, so that whatever runs from there can already tell that a hostage was the
    // cause.
    GameInfo::instance->isHostageDead = true;
    Player::instance->Die(push, at);
    Tip(shella::SpeedTipDlg::Staying);
}

// ---- a thing ---------------------------------------------------------------------------------------------------------------------

Ref<ObsItem> ObsPool::CreateOne(Ref<Transform> target, Vector3 scale, int index, Ref<Transform> peoplePos) {
    auto made = Make<ObsItem>(*this, obsList[index], target->position(), target->rotation());
    // The index picks the template and is also the type, so obsList must keep the order of
    // ObsType.
    made->obsType = ObsType(index);
    made->transform->localScale(scale);
    made->Info(peoplePos);
    createObsList.Add(made);
    return made;
}

void ObsItem::Info(Ref<Transform> peoplePos) {
    if (endAnima) endAnima->Play("shopIdleAnima");
    isShoot = false;
    if (jiantou) {
        jiantou->object->SetActive(true);
        jiantou->localPosition({0, -0.2f, 0});
        if (hongse) hongse->localPosition({0, -0.2f, 0});
    }
    if (zhongwu) {
        // The weight hangs still as long as it is kinematic; Drop reads the same flag to know that
        // it has not fallen yet.
        zhongwu->useGravity(false);
        zhongwu->isKinematic(true);
        zhongwu->transform->localPosition({});
        zhongwu->transform->localRotation(Quaternion::identity);
    }
    if (!peoplePos) return;
    const std::string& name = peoplePos->name();
    const auto has = [&](const char* part) { return name.find(part) != name.npos; };
    const auto person = EnemyPool::instance->CreateAt(peoplePos, has("3_")     ? "_StantIK"
                                                                 : has("Boss") ? "_BossIK"
                                                                 : has("5_")   ? "_HangIK"
                                                                               : "_StandIK");
    // Makes him a child of the thing's first child, so he moves along with it. The template needs
    // at least one child for this.
    person->transform->SetParent(transform->child(0));
}

// It takes along who stands near.
void ObsItem::Boom() {
    constexpr float Reach = 3;
    // Just the first three types explode. Being in the pool's list means not yet exploded: the
    // thing leaves the list before anything else happens, so a second call returns here.
    if (obsType > ObsType::qiqiu || !ObsPool::instance->createObsList.Contains(this)) return;
    ObsPool::instance->createObsList.Remove(this);
    auto& player = *Player::instance;
    const Vector3 here = transform->position();
    // Walks a copy, because restoring people may change the pool's own list during the loop.
    for (auto& enemy : List(EnemyPool::instance->createEnemyList)) {
        if (!enemy || enemy->dying() || enemy->isHit) continue;
        const Vector3 away = enemy->transform->position() - here;
        // The reach is a box, not a circle, and ignores depth: someone 2.9 across and 2.9 up is
        // caught, someone 3.1 across is not.
        if (std::abs(away.x) > Reach || std::abs(away.y) > Reach) continue;
        // The blast takes all his remaining hit points at once, and they count as that many hits.
        player.hitNum += enemy->hp;
        ++player.killNum;
        player.ReleaseSlowMotion();
        Fall(*enemy, enemy->matIndex, away.normalized());
        if (enemy->enemyType == EnemyType::Hostage) HostageDied(transform->right(), _hitPos);
        enemy->restore();
    }
    restore();
}

void ObsItem::OpenDoor() {
    if (!endAnima) return;
    LogInfo("开门....");
    endAnima->Play("shopOpenAnima");
    // The callback holds the door's animation itself, not this item.
    StartRoutine(UIManager::AnimListener(endAnima, "shopOpenAnima", [door = endAnima] { door->Play("shopIdleAnima"); }));
}

void ObsItem::SetOff() {
    // Further shots do nothing while the arrow flies. Setting the flag is what launches it, as
    // Update moves the arrow while it is set; the button merely slides in.
    if (std::exchange(isShoot, true)) return;
    if (hongse) Tweens::LocalMoveZ(hongse, -0.07f, 0.1f);
}

void ObsItem::Drop() {
    if (!zhongwu || !zhongwu->isKinematic()) return;
    // Has to come before the push, since a kinematic body does not respond to forces. The push
    // goes down along the weight's own up axis.
    zhongwu->isKinematic(false);
    zhongwu->useGravity(true);
    zhongwu->AddForceAtPosition(zhongwu->transform->up() * -50, zhongwu->transform->position(), ForceMode::Impulse);
}

void ObsItem::Update() {
    constexpr float End = 20;
    if (!isShoot || !jiantou || RunLayer::Paused()) return;
    // Moves by the fixed step per update: with a speed of 5 and the 0.02 set at the start of a
    // level, 0.1 units.
    jiantou->position(jiantou->position() + jiantou->right() * (_speed * Time::fixedStep()));
    // Looks ahead of the arrow, from slightly below it, and remembers where it will strike,
    // because a trigger contact brings no point of its own. Other tags, such as "lock", leave the
    // last point as it was.
    if (const auto hit = Physics::Raycast(jiantou->position() + Vector3(0, -0.2f, 0), jiantou->right())) {
        const std::string& tag = hit.collider->object->tag;
        if (tag == "Enemy" || tag == "Player" || tag == "Wall") _hitPos = hit.point;
    }
    // Measured from the trap, not in the world. Once past it the arrow stops, and SetOff can work
    // again.
    if (jiantou->localPosition().x >= End) isShoot = false;
}

// ---- arrows and weights ----------------------------------------------------------------------------------------------------------

void ObsTrigger::OnTriggerEnter(Ref<Collider> other) {
    auto& player = *Player::instance;
    // An arrow at rest harms nobody: contacts count just while the game runs and the trap has been
    // set off.
    if (name() != "jiantou" || !player.gameStart || !obs || !obs->isShoot) return;
    const Vector3 along = transform->right();
    const std::string& tag = other->object->tag;
    if (tag == "Enemy") {
        const auto enemy = other->GetComponentInParent<EnemyItem>();
        if (!enemy || enemy->dying()) return;
        LogInfo("射穿敌人...");
        // An arrow can touch several colliders of one person; the flag lets the first contact
        // through and drops the rest.
        if (std::exchange(enemy->isHit, true)) return;
        player.hitNum += enemy->hp;
        player.ReleaseSlowMotion();
        PlaySound(SoundId::Die);
        PraiseHit(enemy->Head);
        EffectPool::instance->CreateOne(transform, along, 0);
        if (enemy->enemyType == EnemyType::Hostage) return;
        // A boss loses one hit point and goes on to Kill when none is left; a normal enemy goes
        // there directly, whatever he had.
        if (enemy->enemyType == EnemyType::Boss) {
            Wound(*enemy);
            if (enemy->hp) return;
        }
        Kill(enemy, enemy->matIndex, along);
    } else if (tag == "Player") {
        LogInfo("射穿玩家...");
        if (player.isHit) return;
        PlaySound(SoundId::Die);
        EffectPool::instance->CreateOne(transform, along, 0);
        player.Die(along, obs->_hitPos);
    } else if (tag == "Wall") {
        LogInfo("箭头击中墙壁...");
        EffectPool::instance->CreateOne(obs->_hitPos, 8);
        object->SetActive(false);
    } else if (tag == "lock") {
        LogInfo("击断锁链...");
        // The chain's collider sits below the weight's ObsItem, not the trap's, so the item to
        // drop is looked up from what was hit.
        if (auto weight = other->GetComponentInParent<ObsItem>()) weight->Drop();
    }
}

void ObsTrigger::OnCollisionEnter(const Collision& hit) {
    if (name() != "zhongwu2" || !hit.collider || hit.collider->object->tag != "Enemy") return;
    const auto enemy = hit.collider->GetComponentInParent<EnemyItem>();
    if (!enemy || enemy->dying()) return;
    LogInfo("压倒敌人...");
    // Marks him before the rest, so that an arrow or a blast arriving later passes him over.
    enemy->isHit = true;
    PraiseHit(enemy->Head);
    EffectPool::instance->CreateOne(transform, transform->right(), 0);
    // Bosses and hostages get the praise and the effect, but Kill is for normal enemies here.
    if (enemy->enemyType != EnemyType::Normal) return;
    Kill(enemy, enemy->matIndex, transform->right());
}

}
