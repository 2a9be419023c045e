#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/torvenik/AiBullet.h"
#include "minigames/games/app_shell_a/torvenik/MyEnemyVision.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"

// clang-format off
DESCRIBE(TorvenikEnter::AiEnemyId) {
    VALUES(aiEnemy0, aiEnemy1, aiEnemy2, aiEnemy3, boss1, aiEnemy4, aiEnemy5, aiEnemy6, aiEnemy7, boss2, banzi, XiangZi, Tong)
    VALUES(aiEnemy13, aiEnemy14, aiEnemy15, aiEnemy16, boss17, boss18)
}
// clang-format on
DESCRIBE(TorvenikEnter::AiEnemyItemInfo) { FIELDS(aiEnemyId) }
DESCRIBE(TorvenikEnter::NoShowAIEnemy, engine::Component) { FIELDS(aiEnemyItemInfo, moveBool) }
DESCRIBE(TorvenikEnter::EnemyPropConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::AiAtkHPInfo) { FIELDS(atkText, hpText, showHpType, hpIconList) }
DESCRIBE(TorvenikEnter::AIEnemy, shella::Pooled_BehaviorUnit) {
    FIELDS(aiAtkHPInfo, aiEnemyItemInfo, idleAnimName, atkAnimName, atkAnimName2, walkAnimName, bulletPoint, bulletPoint2, bulletEndPoint)
    FIELDS(aiAnim, rotateObj, rotateSpeed, showVision, myEnemyVision, healthBar, icePoint, boss01Fire, atkFire2, grenade, weaponList,
           weaponId)
    STATE(enemyId, beHitBool, dieBool, attackBool, testPlayerBool, jumpIng, jumpEndStop)
    METHODS(Init, StartTimeAttack, Blast, ReduceBloodVolume, PlayAnim, Die, ShowGrenade, PlayBoss01Fire, ShowWeapon)
}
DESCRIBE(TorvenikEnter::AIEnemyTrigger, engine::Component) { FIELDS(aiEnemy, desObst) }
DESCRIBE(TorvenikEnter::AttackHit, engine::Component) { FIELDS(playerControl) }
DESCRIBE(TorvenikEnter::EnemyPool, shella::BaseBehavior) {
    FIELDS(itemPrefab)
    STATE(aiMoveBool)
    STATICS(instance)
    METHODS(RestoreAll)
}

namespace TorvenikEnter {

// ---- the table -------------------------------------------------------------------------------------------------------------------

// A row without a key belongs to the entry above it, and may leave its first cells empty.
void EnemyPropConfig::ReSet(const List<std::string>&, const List<List<std::string>>& data) {
    infos.clear();
    for (auto& cells : data) {
        const shella::Row row{cells};
        const bool begins = !row.Text(0).empty();
        EnemyPropItem item;
        if (!begins) {
            item.atk = 50;
            item.hp = 100;
        }
        auto number = [&](auto& field, int column, bool needed) {
            if (needed || !row.Text(column).empty()) field = std::decay_t<decltype(field)>(row.Decimal(column));
        };
        number(item.enemyID, 1, begins);
        number(item.enemyType, 2, begins);
        number(item.atk, 3, begins);
        number(item.hp, 4, begins);
        number(item.region, 5, begins);
        number(item.reward, 6, begins);
        number(item.vision_angle, 7, begins);
        number(item.vision_range, 8, begins);
        number(item.longRangeAttTime, 11, begins);
        number(item.throwTime, 12, begins);
        number(item.explodeTime, 13, begins);
        number(item.attackSpeed, 14, begins);
        number(item.moveSpeed, 15, begins);
        number(item.ai17AtkTime1, 17, true);
        number(item.ai17AtkTime2, 18, true);
        number(item.ai17AtkTime3, 19, true);
        number(item.moveNumAll, 20, true);
        number(item.ai17BombNum, 21, true);
        number(item.ai17AtkTime3Num, 22, true);
        if (begins) infos.Add({row.Text(0), {}, row.Number(9), row.Number(10), row.Number(16)});
        else if (infos.empty()) throw Error("the guards' first row has no level");
        infos.Last().nemyPropItemList.Add(item);
    }
}

const EnemyPropInfo* EnemyPropConfig::GetInfo(const std::string& _lv) const {
    const auto found = std::ranges::find(infos, _lv, &EnemyPropInfo::lv);
    return found == infos.end() ? nullptr : &*found;
}

// ---- set-up ----------------------------------------------------------------------------------------------------------------------

void AIEnemy::Init(int) {
    const auto& prop = enemyPropItem;
    healthBar->object->SetActive(true);
    healthBar->transform->rotation(Quaternion::identity);
    if (myEnemyVision) {
        myEnemyVision->object->SetActive(false);
        myEnemyVision->vision_angle = prop.vision_angle;
        myEnemyVision->vision_range = prop.vision_range;
    }
    longRangeAttTime = Kind() == AiEnemyId::boss17 ? Frames(30) : Frames(prop.longRangeAttTime);
    throwTime = Frames(prop.throwTime);
    PlayBoss01Fire(false);
    ShowFire(atkFire2, false);
    ShowGrenade(true);
    ShowWeapon(weaponId);
    rotateSpeedOld = rotateSpeed;
    moveSpeedOld = prop.moveSpeed;
    RefreshAtkHp();
    StartRoutine(Begin());
}

Routine AIEnemy::Begin() {
    co_await Seconds(0.05f);
    PlayAnim(idleAnimName, false);
    Test(true, true);
}

// ---- patrol ----------------------------------------------------------------------------------------------------------------------

// Plans the next leg: any free way, but not back where he came from unless there is no other.
void AIEnemy::Test(bool quick, bool first) {
    moveBoolIng = false;
    std::map<int, RaycastHit> ways;
    List<int> open;
    for (int k = 0; k < 4; ++k)
        if (auto hit = Physics::Raycast(transform->position(), Directions[k], 100, DatasInfo::instance->layerMask);
            hit && hit.distance > 1) {
            ways[k] = hit;
            open.Add(k);
        }
    if (open.empty()) return;
    auto any = [&] { return open[Random::Range(0, open.count())]; };
    moveDirection = any();
    if (first) {
        const int faces = DirectionOfYaw(transform->localEulerAngles().y);
        if (ways.contains(faces)) moveDirection = faces;
    } else if (open.count() > 1) {
        if (oldMoveDirection >= 0) _oldMoveDirection = oldMoveDirection ^ 1;
        while (moveDirection == _oldMoveDirection) moveDirection = any();
    }
    const auto stop = ways[moveDirection].collider;
    moveDirection = *std::ranges::find_if(open, [&](int k) { return ways[k].collider == stop; });
    oldMoveDirection = moveDirection;
    if (const auto box = stop->object->GetComponentInChildren<ObstaclesBox>()) desObst = box->desObst;
    constexpr float Height = 0.5f;
    endPoint = HaltBefore(ways[moveDirection], moveDirection, desObst, transform->position(), Height).value_or(endPoint);
    endQu = Facing(moveDirection);
    if (ai17AtkTime2Bool && ++moveNum > enemyPropItem.moveNumAll) {
        moveNum = 0;
        enemyPropItem.moveSpeed = moveSpeedOld;
        rotateSpeed = rotateSpeedOld;
        ai17AtkTime2Bool = false;
    }
    tweener.Kill();
    tweener =
        Tweens::RotateTo(rotateObj, endQu, quick ? 0.1f : rotateSpeed).OnComplete([self = Ref(this), quick] { self->StartLeg(quick); });
}

void AIEnemy::StartLeg(bool quick) {
    if (dieBool || jumpEndStop || Kind() == AiEnemyId::aiEnemy16) return;
    if (ai17AtkTime2Bool && !quick) PlayAnim(AnimName::Run, true);
    else PlayAnim(walkAnimName, false);
    moveBoolIng = true;
    if (quick && !EnemyPool::instance->aiMoveBool) PlayAnim(idleAnimName, true);
}

void AIEnemy::MoveIng() {
    if (!moveBoolIng || stopBool) return;
    atTestBool = false;
    transform->position(Vector3::MoveTowards(transform->position(), endPoint, enemyPropItem.moveSpeed * Time::frameTime()));
    if (Vector3::Distance(transform->position(), endPoint) <= 0.01f) {
        transform->position(endPoint);
        Test(false, false);
    }
    KeepWalking();
}

void AIEnemy::KeepWalking() {
    if (dieBool || attackBool || moveAttackBool || Kind() == AiEnemyId::aiEnemy16 || aiAnim->CurrentClips().empty()) return;
    PlayAnim(ai17AtkTime2Bool ? AnimName::Run : walkAnimName, false);
}

void AIEnemy::OnUpdate() {
    if (aiAnim) aiAnim->enabled(!PlayerControl::instance->stopBool);  // his clips strike
    if (dieBool) return;
    if (jumpIng) Jump();
    if (jumpEndStop && ++jumpEndStopTime >= stopTime) Thaw();
}

void AIEnemy::LateUpdate() {
    constexpr int PauseFrames = 150;
    const auto& hero = *PlayerControl::instance;
    if (!aiAnim || SDKControl::Instance()->videoAdPlayingBool) return;
    healthBar->transform->rotation(Quaternion::identity);
    if (dieBool || hero.stopBool) return;
    if (!testPlayerBool && !attackBool && EnemyPool::instance->aiMoveBool && !jumpIng && !hitAndFlyBool) {
        if (Kind() == AiEnemyId::boss1) LongRangeAttack();
        startTimeAttackBool = false;
        MoveIng();
        if (stopBool && ++stopBoolTime2 >= PauseFrames) {
            stopBool = false;
            stopBoolTime2 = 0;
        }
        ThrowTimeIng();
        if (Kind() == AiEnemyId::boss17) AI17Atk();
    }
    AiTest();
    if (attackBool && !jumpEndStop) AttackIng();
    if (skill_5Bool) Poison();
    if (dieBool) return;
    if (moveBoolIng && myEnemyVision && showVision) myEnemyVision->object->SetActive(true);
    if (hitAndFlyBool) FlyOff();
    if (!dieBool && Kind() == AiEnemyId::aiEnemy16) myEnemyVision->object->SetActive(true);
}

void AIEnemy::PlayAnim(AnimName _animName, bool nowPlay) {
    if (!aiAnim) return;
    aiAnim->speed = 1;
    aiAnim->Play(EnumName(_animName), 0, nowPlay ? 0 : NAN);
}

// ---- the hero in view ------------------------------------------------------------------------------------------------------------

void AIEnemy::StartTimeAttack() {
    if (startTimeAttackBool || jumpEndStop) return;
    attackTime = 0;
    PlayAnim(idleAnimName, false);
    attackBool = startTimeAttackBool = true;
    if (!moveBoolIng) atTestBool = true;  // what would have set him going again may have been cut off
    PlayerControl::instance->ReduceBloodVolume(float(enemyPropItem.atk));
}

void AIEnemy::AttackIng() {
    atTestTime = 0;
    if (++attackTime < enemyPropItem.attackSpeed) return;
    attackTime = 0;
    if (!testPlayerBool) {
        attackBool = false;
        return;
    }
    tweener.Kill();
    atTestBool = true;
    const bool throws = Kind() == AiEnemyId::aiEnemy3;
    if (throws) AiBulletPool::instance->SetImpulse(bulletPoint2, 0.6f);
    aiAnim->Play(EnumName(throws ? AnimName::AIGrenade2 : Kind() == AiEnemyId::boss1 ? AnimName::Boss1AttackFront : atkAnimName), 0, 0);
}

void AIEnemy::EndAttack() {
    if (testPlayerBool || AppData::instance().teaching == 2) return;
    attackBool = false;
    PlayAnim(AnimName::AiWalk, false);
}

void AIEnemy::AiTest() {
    constexpr int Frames = 120;
    if (moveBoolIng || attackBool || !atTestBool || ++atTestTime < Frames) return;
    LogInfo("检测...");
    atTestBool = false;
    Test(false, false);
}

// ---- damage ----------------------------------------------------------------------------------------------------------------------

void AIEnemy::RefreshAtkHp() {
    constexpr int MostIcons = 3;
    auto& label = aiAtkHPInfo;
    label.atkText->text = Format("x{}", enemyPropItem.atk);
    label.hpText->text = Format("x{}", int(enemyPropItem.hp));
    ShowAsIcons(enemyPropItem.hp, MostIcons, label.showHpType, label.hpIconList);
}

// It never kills at once: who has no health left falls where he lands.
void AIEnemy::ReduceBloodVolume(float _volume, bool _jump) {
    if (dieBool) return;
    const auto& hero = *PlayerControl::instance;
    const float damage = hero.ATK_HIKE ? enemyPropItem.hp : _volume * (1 + std::max(hero.ATK_UP, 0.f));
    healthBar->Lose(damage);
    enemyPropItem.hp -= damage;
    RefreshAtkHp();
    auto& scenes = *ScenesInfo::instance;
    scenes.totaldamage += int(damage);
    using enum AiEnemyId;
    if (Kind() == aiEnemy3 || Kind() == boss1 || Kind() == aiEnemy7 || Kind() == boss2) RunDlg::instance->ReduceBossBlood(enemyPropItem.hp);
    if (!jumpIng) aiEndPoint = scenes.JumpPointV(transform->position());
    if (!_jump) return;
    moveBoolIng = false;
    PlayAnim(AnimName::AIHit, true);
    flyMoveDirection = hero.moveDirection;
    hitAndFlyEnd = transform->position();
    (flyMoveDirection < 2 ? hitAndFlyEnd.x : hitAndFlyEnd.z) = flyMoveDirection < 2 ? hero.endPoint.x : hero.endPoint.z;
    hitAndFlyBool = true;
    tweener.Kill();
}

void AIEnemy::FlyOff() {
    transform->position(Vector3::MoveTowards(transform->position(), hitAndFlyEnd, DatasInfo::instance->hitAndFlySpeed * Time::fixedStep()));
    if (Vector3::Distance(transform->position(), hitAndFlyEnd) > 0.01f) return;
    hitAndFlyBool = false;
    transform->position(hitAndFlyEnd);
    if (enemyPropItem.hp <= 0) {
        if (myEnemyVision) myEnemyVision->object->SetActive(false);
        return Die();
    }
    JumpInit();
    if (auto springy = PlayerControl::instance->obstacles) springy->PlayHuaPanAnim(flyMoveDirection);
}

void AIEnemy::Poison() {
    constexpr int Frames = 60;
    if (++skill_5Time < Frames) return;
    skill_5Time = 0;
    ReduceBloodVolume(PlayerControl::instance->attackNum * PlayerControl::instance->skill_5, false);
}

void AIEnemy::Die() {
    if (dieBool) return;
    dieBool = true;
    healthBar->object->SetActive(false);
    EfPool::instance->CreateItem(Ef::Death, transform->position());
    ScenesInfo::instance->AddKillEnemy();
    CameraMove::instance->Init(5, 10);
    if (auto shake = RunDlg::instance->vibrationAnim) shake->Play("VibrationAnim", 0, 0);
    PlayerControl::instance->TestGameOver();
    PlaySound(SoundId::money_fall_2);
    Destroy(object);
}

void AIEnemy::Blast() {
    if (dieBool) return;
    dieBool = true;
    ScenesInfo::instance->AddKillEnemy();
    EfPool::instance->CreateItem(Ef::Blast, transform->position());
    PlayerControl::instance->TestGameOver();  // extra health may have saved him
    Destroy(object);
}

// ---- the jump of who gets up again -----------------------------------------------------------------------------------------------

void AIEnemy::ShowEffects(bool show) {
    for (auto& effect : rotateObj->GetComponentsInChildren<EfItem>(true)) effect->object->SetActive(show);
}

void AIEnemy::HideVision() {
    if (!myEnemyVision || !showVision) return;
    attackBool = false;
    myEnemyVision->object->SetActive(false);
    testPlayerBool = false;  // a fan that is off sees nobody
}

void AIEnemy::JumpInit() {
    const float time = DatasInfo::instance->time, g = DatasInfo::instance->g;
    const Vector3 way = aiEndPoint - transform->position();
    ShowEffects(false);
    transform->localRotation(Quaternion::identity);
    healthBar->transform->rotation(Quaternion::identity);
    speed2 = {way.x / time, way.y / time - g * time / 2, way.z / time};
    dTime = 0;
    jumpIng = true;
}

void AIEnemy::Jump() {
    const float step = Time::frameTime();
    HideVision();
    jumpEndStop = moveBoolIng = false;
    dTime += step;
    transform->Translate((speed2 + Vector3(0, DatasInfo::instance->g * dTime, 0)) * step);
    if (transform->position().y <= aiEndPoint.y) Land();
}

void AIEnemy::Land() {
    const auto& hero = *PlayerControl::instance;
    beHitBool = true;
    if (Kind() != AiEnemyId::aiEnemy16) PlayAnim(walkAnimName, true);
    transform->position({aiEndPoint.x, 0.5f, aiEndPoint.z});
    jumpIng = false;
    jumpEndStop = true;
    jumpEndStopTime = 0;
    if (hero.skill_5 > 0) {
        skill_5Bool = true;
        if (!efItem) efItem = EfPool::instance->CreateItem(Ef::Poison, rotateObj->position(), rotateObj);
    }
    stopTime = Frames(std::max(hero.skill_7, 0.f));
    if (stopTime > 0) aiAnim->speed = 0;
    ShowEffects(true);
}

void AIEnemy::Thaw() {
    HideVision();
    if (PlayerControl::instance->skill_7 > 0) {
        PlaySound(SoundId::iceBreak);
        EfPool::instance->CreateItem(Ef::IceBreak, rotateObj->position(), rotateObj);
        EfPool::instance->CreateItem(Ef::IceAtPoint, (icePoint ? icePoint : rotateObj)->position());
    }
    jumpEndStop = false;
    jumpEndStopTime = 0;
    Test(true, false);
}

}
