// What some guards do besides: shells, bombs, charges, grenades, fire. Timers run while they walk; their clips do the rest.
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/games/app_shell_a/torvenik/AiBullet.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"

DESCRIBE(TorvenikEnter::AIFrameEvent, engine::Component) {
    FIELDS(aiEnemy)
    METHODS(AttackBack, StartCreatBullet, CreatBullet, CreatBoss1Bullet, PlayTweener, CreatGrenade, CreatGrenade2, Atk, ShowGrenade)
    METHODS(ShowGrenade2, Boss1AttackFront, Die, AiAttack_Gun1, PlayerHit)
}

namespace TorvenikEnter {

// ---- what they hold --------------------------------------------------------------------------------------------------------------

void AIEnemy::ShowGrenade(bool _show) {
    if (grenade) grenade->SetActive(_show);
}

void AIEnemy::ShowFire(Ref<ParticleSystem> fire, bool show) {
    if (!fire) return;
    fire->object->SetActive(show);
    if (show) fire->Play();
}

// ---- shots -----------------------------------------------------------------------------------------------------------------------

void AIEnemy::CreateBullet(int _index) {
    if (bulletPoint && bulletEndPoint)
        AiBulletPool::instance->CreateBullet(_index, bulletPoint, bulletEndPoint->position(), float(enemyPropItem.atk));
}

void AIEnemy::Throw(bool front) {
    ShowGrenade(false);
    AiBulletPool::instance->CreateBullet(AiBullet::Grenade, front ? bulletPoint2 : bulletPoint, {}, float(enemyPropItem.atk),
                                         Frames(enemyPropItem.explodeTime), front);
}

// One shell at the hero and the others about him; or a bomb for each marked point.
void AIEnemy::RandomCreateBullet(int num) {
    constexpr float Spread = 0.7f;
    const float atk = float(enemyPropItem.atk);
    if (Kind() == AiEnemyId::boss17) {
        for (auto& point : ai17AtkV3) {
            EfPool::instance->CreateItem(Ef::Target, point);
            AiBulletPool::instance->CreateBullet(AiBullet::Bomb, bulletPoint, point, atk);
        }
        return;
    }
    PlayBoss01Fire(true);
    const Vector3 hero = PlayerControl::instance->moveObj->position();
    for (int i = 0; i < num; ++i) {
        const float z = i ? Random::Range(-Spread, Spread) : 0, x = i ? Random::Range(-Spread, Spread) : 0;
        PlaySound(SoundId::bomb_launch);
        AiBulletPool::instance->CreateBullet(AiBullet::Shell, bulletPoint, hero + Vector3(x, 0, z), atk);
    }
}

void AIEnemy::Pause() {
    moveBoolIng = false;
    stopBool = true;
    stopBoolTime2 = 0;
    PlayAnim(idleAnimName, false);
}

void AIEnemy::TurnTo(Vector3 point, AnimName then) {
    point.y = rotateObj->position().y;  // he looks around, not up or down
    tweener.Kill();
    tweener = Tweens::LookAtTo(rotateObj, point, 0.3f).OnComplete([self = Ref(this), then] { self->PlayAnim(then, true); });
}

void AIEnemy::PlayTweener() {
    if (ai17AtkTime3Bool) return AI17AtkIng();
    tweener.Kill();
    tweener = Tweens::RotateTo(rotateObj, endQu, 0.5f).OnComplete([self = Ref(this)] { self->StartLeg(true); });
}

void AIEnemy::LongRangeAttack() {
    if (!moveBoolIng || longRangeAttTime < 1 || jumpEndStop || PlayerControl::instance->gameOver || ++longRangeAttTime2 < longRangeAttTime)
        return;
    longRangeAttTime2 = 0;
    Pause();
    TurnTo(PlayerControl::instance->moveObj->position(), atkAnimName);
}

void AIEnemy::ThrowTimeIng() {
    if (!throwTime || !moveBoolIng || dieBool || ++throwTimeGo < throwTime) return;
    throwTimeGo = 0;
    AiBulletPool::instance->SetImpulse(bulletPoint, 0.4f);
    moveAttackBool = true;
    PlayAnim(AnimName::AIGrenade, false);
}

// ---- the boss with bombs ---------------------------------------------------------------------------------------------------------

void AIEnemy::AI17Atk() {
    if (!moveBoolIng || longRangeAttTime < 1 || jumpEndStop || PlayerControl::instance->gameOver) return;
    const int now = ++longRangeAttTime2;
    if (now == Frames(enemyPropItem.ai17AtkTime1)) {
        ai17AtkTime3Bool = false;
        Pause();
        AI17AtkIng();
    } else if (now == Frames(enemyPropItem.ai17AtkTime3)) {
        Pause();
        AI17AtkIng();
    }
    if (longRangeAttTime2 == Frames(enemyPropItem.ai17AtkTime2)) {
        Pause();
        StartRoutine(Ai17AtkTime2());
    }
}

void AIEnemy::AI17AtkIng() {
    if (longRangeAttTime2 == Frames(enemyPropItem.ai17AtkTime3)) {
        ai17AtkTime3Bool = true;
        longRangeAttTime2 = 0;
    }
    if (ai17AtkTime3Bool && ++ai17AtkTime3Num2 > enemyPropItem.ai17AtkTime3Num) {
        ai17AtkTime3Bool = false;
        ai17AtkTime3Num2 = 0;
    }
    ai17AtkV3.clear();
    for (int i = 0; i < std::max(enemyPropItem.ai17BombNum, 1); ++i) ai17AtkV3.Add(ScenesInfo::instance->JumpPointV(transform->position()));
    TurnTo(ai17AtkV3[0], atkAnimName2);
}

Routine AIEnemy::Ai17AtkTime2() {
    co_await Seconds(2);
    PlayAnim(AnimName::Run, true);
    enemyPropItem.moveSpeed = 3;
    ai17AtkTime2Bool = true;
    rotateSpeed = 0;
    moveBoolIng = true;
    stopBool = false;
}

// ---- events of their clips -------------------------------------------------------------------------------------------------------

// The first three gunners have a warning shot, which does no harm.
void AIFrameEvent::Shoot(int early) {
    const int kind = int(aiEnemy->Kind());
    if (kind <= 2) aiEnemy->CreateBullet(early);
    else if (kind >= 5 && kind <= 8) aiEnemy->CreateBullet(AiBullet::Bullet4);
}
void AIFrameEvent::StartCreatBullet() { Shoot(AiBullet::Blank); }
void AIFrameEvent::CreatBullet() { Shoot(AiBullet::Bullet); }

void AIFrameEvent::CreatBoss1Bullet() {
    if (HasMortar()) aiEnemy->RandomCreateBullet(3);
}
void AIFrameEvent::PlayTweener() {
    if (HasMortar()) aiEnemy->PlayTweener();
}

void AIFrameEvent::Atk() {
    const float atk = float(aiEnemy->enemyPropItem.atk);
    aiEnemy->PlayBoss01Fire(true);
    if (aiEnemy->Kind() == AiEnemyId::boss2) {
        if (++index == 2) {
            AIEnemy::ShowFire(aiEnemy->atkFire2, true);
            index = 0;
        }
        PlayerControl::instance->ReduceBloodVolume(atk * 0.5f);
    } else if (aiEnemy->Kind() == AiEnemyId::aiEnemy7) PlayerControl::instance->ReduceBloodVolume(atk);
}

void AIFrameEvent::ShowGrenade() {
    aiEnemy->moveAttackBool = false;
    aiEnemy->ShowGrenade(true);
}
void AIFrameEvent::AiAttack_Gun1() { EfPool::instance->CreateItem(Ef::Gunshot, aiEnemy->bulletPoint->position()); }
void AIFrameEvent::PlayerHit() { PlayerControl::instance->ReduceBloodVolume(float(aiEnemy->enemyPropItem.atk)); }

}
