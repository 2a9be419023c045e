/*
 * Drives the boss fight from the wake-up to the end, with the warning fan and the turning arena.
 * MonsterBoss::Update starts Wake once, when the hero is near in boss mode, and Attack does
 * nothing until Wake is through. Attack then starts a Strike per cooldown, which shows the fan,
 * waits, casts rays for the hero and picks the next attack. While isAttacking is set, the boss
 * neither turns nor flinches. Steering reaches boss and disk alike through OnSteerRotateAction.
 */
#include "minigames/games/races_and_runners/zelvorin/monsters/MonsterBoss.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::AttackSector, engine::Component) {
    FIELDS(rayCastAngle, sectorUnit, rayCastSectorGo)
    METHODS(StartScaleChange)
}
DESCRIBE(ZelvorinEnter::BossAttackInfo) {
    FIELDS(handsUpTimer, rayCastAngle, rayCastRadius, rayCastStep, warningCircles, attackClips, attackEffect, attackPos, otherAni,
           otherAniClips)
}
DESCRIBE(ZelvorinEnter::AttackCompose) { FIELDS(attackID, intervalTime) }
DESCRIBE(ZelvorinEnter::MonsterBoss, ZelvorinEnter::Monster) {
    FIELDS(attaclInfos, attackCompose, areaTrans, maxDistance, totalRotateTime, hpWarningPercent, intervalPercent, attackEffectParent)
    FIELDS(diceBoxGo, showTimeEffect, readlyClip, waitReadyTime, outBreakCd, outBreakAttackId, bossMat, normalColor, beAttackColor)
    FIELDS(attackClips_boss)
    METHODS(ReSetRotateTime, IsWarningHp)
}
DESCRIBE(ZelvorinEnter::DiskControl, engine::Component) {
    FIELDS(roadCenter)
    METHODS(RoadRotate)
}

namespace ZelvorinEnter {

// ---- the fan ---------------------------------------------------------------------------------------------------------------------------

void AttackSector::OnEnable() {
    // Built once, however often the fan is switched on. The slices are centred on forward: 30
    // degrees in units of 15 give two, at -7.5 and 7.5. A remainder of the angle is dropped.
    const int slices = built || !rayCastSectorGo ? 0 : int(rayCastAngle / sectorUnit);
    built = true;
    for (int i = 0; i < slices; ++i) {
        auto slice = Instantiate(rayCastSectorGo, transform);
        slice->transform->localScale(Vector3::one);
        slice->transform->localEulerAngles({0, (float(i) - float(slices - 1) / 2) * sectorUnit, 0});
        slice->SetActive(true);
        fillList.Add(slice->transform->child(0));
    }
    Fill(0);
}
void AttackSector::Fill(float share) {
    for (auto& part : fillList) part->localScale(Vector3::one * share);
}
// The root takes on the full reach, and the slices' children grow inside it: 0.75 seconds into a
// fillTime of 1.5 they stand at half size.
void AttackSector::StartScaleChange(float fillTime, float scale) {
    totalTime = fillTime;
    isStart = true;
    curTime = 0;
    transform->localScale(Vector3::one * scale);
}
void AttackSector::Update() {
    if (isStart && totalTime > 0 && !PlayWindow::Paused()) Fill((curTime += Time::frameTime()) / totalTime);
}

// ---- waking up -------------------------------------------------------------------------------------------------------------------------

void MonsterBoss::InitData() {
    HideMarks();
    isAttacking = false;
    Monster::InitData();
    lastQuaternion = targetQuaternion = transform->localRotation();
    if (!areaTrans) areaTrans = transform;
    if (!attackCompose.empty()) attackId = attackCompose[attackNumber].attackID;
    // Present uses attackId as an index without a check, and the ids are plain data, so a new id
    // has to pass through this clamp first.
    ClampAttack();
    PlayerController::Instance->OnSteerRotateAction.Add({this, &MonsterBoss::ReSetRotateTime});
    // It stays hidden only with Index 1; for other rows Monster::Update would show it again within
    // 100.
    if (hpMode) hpMode->SetActive(false);  // the screen shows it
    if (bossMat) bossMat->SetFloat("_SliceAmount", 1);
    if (anim) anim->object->SetActive(false);  // what isn't of that material would hang in the air
    isPlayAttackFly = false;
}
void MonsterBoss::OnDisable() {
    Monster::OnDisable();
    if (PlayerController::Instance) PlayerController::Instance->OnSteerRotateAction.Remove({this, &MonsterBoss::ReSetRotateTime});
}

void MonsterBoss::Update() {
    if (!Fights()) return;
    Monster::Update();
    const float distance = Vector3::Distance(transform->position(), PlayerController::Instance->transform->position());
    if (distance < maxDistance) Attack();
    Rotate();
    // Wake sets isFirstEnter at its start, which keeps later frames from starting it again.
    if (!isFirstEnter && distance <= 100 && PlayerController::Instance->isAttackBossMode) StartRoutine(Wake());
    if (isFirstEnter) PlayWindow::Instance->UpdateBossHP(float(hp) / float(std::max(totalHP, 1)));
}

Routine MonsterBoss::Wake() {
    isFirstEnter = true;
    ActionMgr::Instance().OnAttackBossStep_Three_Action();
    if (anim) anim->object->SetActive(true);
    if (anim && readlyClip) anim->CrossFade(readlyClip->name(), 0.2f);
    PlaceEffect(showTimeEffect, transform->position());
    Play(SoundType::BossAttackOn);
    if (bossMat)
        Tweens::Value([mat = bossMat] { return mat->GetFloat("_SliceAmount"); },
                      [mat = bossMat](float v) { mat->SetFloat("_SliceAmount", v); }, 0.f, 2, Ref<Object>(this));
    co_await Played(waitReadyTime);  // the hero lands before
    if (anim && attackEndClip) anim->CrossFadeQueued(attackEndClip->name(), 0.2f);
    isStartAttack = true;
    PlayerController::Instance->StartAttactBoss();
    // The wait for the first outbreak is counted from here, when the fight begins.
    curOutBreakCd = Time::gameTime();
}

// ---- its blows -------------------------------------------------------------------------------------------------------------------------

void MonsterBoss::HideMarks() {
    for (auto& attack : attaclInfos)
        if (attack.warningCircles) attack.warningCircles->SetActive(false);
}

void MonsterBoss::Attack() {
    if (!isStartAttack || Time::gameTime() < attackCd || attaclInfos.empty() || attackCompose.empty()) return;
    const BossAttackInfo& attack = Present();
    if (attack.attackClips) CrossFadeAnimation(attack.attackClips->name());
    if (attack.otherAni && attack.otherAniClips) attack.otherAni->CrossFade(attack.otherAniClips->name(), 0.2f, true);
    // The cooldown starts with the wind-up, not with the blow: 3 seconds with a handsUpTimer of
    // 1.5 leave 1.5 after the blow, and a badly hurt boss waits 2.25 in all. It must outlast the
    // wind-up, as Attack doesn't ask whether a Strike is still running.
    attackCd = Time::gameTime() + attackCompose[attackNumber].intervalTime * (IsWarningHp() ? intervalPercent : 1);
    StartRoutine(Strike());
}

Routine MonsterBoss::Strike() {
    auto& guide = GuideMgr::Instance();
    const BossAttackInfo attack = Present();
    HideMarks();
    isAttacking = true;
    if (attack.warningCircles) {
        attack.warningCircles->SetActive(true);
        attack.warningCircles->GetComponent<AttackSector>()->StartScaleChange(attack.handsUpTimer, attack.rayCastRadius);
    }
    ShowGuide(guide.IsFinishGuide(GuideStep::SoliderLeft) ? GuideStep::SoliderRight : GuideStep::SoliderLeft);
    co_await Played(attack.handsUpTimer);

    const auto place = attack.attackPos ? attack.attackPos : transform;
    if (attack.attackEffect)
        Instantiate(attack.attackEffect, place->position(), place->rotation(),
                    attackEffectParent ? attackEffectParent : transform->parent());
    if (SoundSys::Instance) SoundSys::Instance->PlaySound(attackClips_boss);
    // Tested only now, so a hero who has left the fan during the warning is spared. Rotate stood
    // still meanwhile, which keeps the boss facing the way it did when the fan appeared.
    if (MonsterRayCast()) Hurt();
    if (guide.IsFinishGuide(GuideStep::SoliderLeft)) ShowGuide(GuideStep::SoliderPerfect);
    if (guide.IsFinishGuide(GuideStep::SoliderRight)) ShowGuide(GuideStep::SoliderOver);

    if (attack.warningCircles) attack.warningCircles->SetActive(false);
    isAttacking = false;
    // The place moves on before an outbreak takes over, so an outbreak replaces an entry instead
    // of delaying it. If it falls due after the first of three, it is struck in place of the
    // second, and the third follows.
    attackNumber = (attackNumber + 1) % attackCompose.count();
    attackId = attackCompose[attackNumber].attackID;
    if (Time::gameTime() > curOutBreakCd + outBreakCd) {
        attackId = outBreakAttackId;
        curOutBreakCd = Time::gameTime();
    }
    ClampAttack();
}

// Does any ray of the fan meet the hero?
bool MonsterBoss::MonsterRayCast() const {
    // The radius counts only above 13: 15 casts 15 far, while 10 and 13 both cast 6.
    constexpr float Short = 6, LeastLong = 13;
    const BossAttackInfo& attack = Present();
    const float length = attack.rayCastRadius > LeastLong ? attack.rayCastRadius : Short;
    // At least one step, or the share below would divide by zero. There is one ray more than there
    // are steps: 60 degrees in 6 steps give seven rays from -30 to 30, 10 degrees apart.
    const int steps = std::max(attack.rayCastStep, 1);
    for (int i = 0; i <= steps; ++i) {
        const float turn = attack.rayCastAngle * (float(i) / float(steps) - 0.5f);
        if (Physics::Raycast(areaTrans->position(), Quaternion::AngleAxis(turn, Vector3::up) * areaTrans->forward(), length,
                             1 << Layer::Player))
            return true;
    }
    return false;
}

// ---- turning ---------------------------------------------------------------------------------------------------------------------------

void MonsterBoss::ReSetRotateTime(float angle, float) {
    // Adds to the sum of all turns, not to the rotation reached so far, so quick turns aren't
    // lost: two of 90 add up to -180 even if the boss has hardly moved. The target drops x and z
    // to keep only the turn about y. The event's own time is ignored; Rotate uses totalRotateTime.
    lastQuaternion = Quaternion::AngleAxis(-angle, transform->up()) * lastQuaternion;
    targetQuaternion = lastQuaternion;
    targetQuaternion.x = targetQuaternion.z = 0;
    curRotateTime = 0;
}
// Each step starts from the present rotation, so it closes a growing part of what is left and
// arrives when the share reaches 1. During a strike the clock stands still, and the turn goes on
// afterwards.
void MonsterBoss::Rotate() {
    if (isAttacking || curRotateTime >= totalRotateTime) return;
    curRotateTime += Time::frameTime();
    transform->localRotation(
        Quaternion::Slerp(transform->localRotation(), targetQuaternion, std::min(1.f, curRotateTime / totalRotateTime)));
}

void DiskControl::Awake() {
    if (!roadCenter) roadCenter = transform;
    targetQuaternion = roadCenter->rotation();
}
void DiskControl::OnEnable() {
    if (PlayerController::Instance) PlayerController::Instance->OnSteerRotateAction.Add({this, &DiskControl::RoadRotate});
}
void DiskControl::OnDisable() {
    if (PlayerController::Instance) PlayerController::Instance->OnSteerRotateAction.Remove({this, &DiskControl::RoadRotate});
}
// Builds on the last target, so a turn that interrupts another still ends in the right place: 90
// cut off at 45 by a further 90 runs from 45 to 180. rotateTime must be above 0, or Update returns
// before it turns anything.
void DiskControl::RoadRotate(float angle, float rotateTime) {
    curRotateTime = 0;
    totalRotateTime = rotateTime;
    startQuaternion = roadCenter->rotation();
    targetQuaternion = Quaternion::AngleAxis(angle, roadCenter->up()) * targetQuaternion;
}
void DiskControl::Update() {
    if (curRotateTime >= totalRotateTime) return;
    curRotateTime += Time::frameTime();
    roadCenter->rotation(Quaternion::Slerp(startQuaternion, targetQuaternion, std::min(1.f, curRotateTime / totalRotateTime)));
}

// ---- its end ---------------------------------------------------------------------------------------------------------------------------

void MonsterBoss::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    // A flinch would replace the clip of the wind-up.
    if (!isAttacking) React();
    Monster::CutHp(cutNum, hitEffect, dieEffect);
    TwinkleColor();
}
void MonsterBoss::TwinkleColor() {
    if (!bossMat) return;
    auto to = [&](Color c) {
        return Tweens::Value([mat = bossMat] { return mat->color(); }, [mat = bossMat](Color v) { mat->color(v); }, c, 0.1f,
                             Ref<Object>(this));
    };
    Tweens::Sequence().Append(to(beAttackColor)).Append(to(normalColor)).SetTarget(this);
}

void MonsterBoss::Die(Ref<SceneObject> dieEffect, Callback<void()>) {
    // Checked here as well as in Monster::Die, because the steps before that call must also run
    // just once.
    if (isDie) return;
    ZelvorinEnter::Instance()->WinIsSure();
    // Update returns early once the boss is dead and would leave the bar at its last value.
    PlayWindow::Instance->UpdateBossHP(0);
    // The caller's callback is dropped. Gone takes its place and runs once the corpse has sunk.
    Monster::Die(dieEffect, {this, &MonsterBoss::Gone});
    // Monster::Die has stopped Strike, so the fan it may have left on is hidden here.
    HideMarks();
    ActionMgr::Instance().OnAttackBossStep_Four_Action();
}
void MonsterBoss::Gone() {
    // Hung on the parent, since the boss's own object is on its way out, and left inactive.
    if (diceBoxGo) Instantiate(diceBoxGo, transform->position() + Vector3(0, 0, 3), Quaternion(), transform->parent())->SetActive(false);
    PlayerController::Instance->SwitchEndGame(true);
}

}
