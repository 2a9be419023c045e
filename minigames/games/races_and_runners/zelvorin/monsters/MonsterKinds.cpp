/*
 * Gives each kind of monster its own way to attack and die on top of Monster. The fighters' Update
 * waits until the hero is within reach and a timer allows it, then starts a routine that tests the
 * hero's place only when the blow lands, so moving away in time helps. Damage goes through Hurt,
 * which drops it if the run has stopped. Death ends those routines midway, so kinds with ground
 * marks hide them in Die. Boxes don't fight; they add an effect, and one of them a reward.
 */
#include "minigames/games/races_and_runners/zelvorin/monsters/MonsterKinds.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::MonsterArcherShell, engine::Component) {
    FIELDS(downEffect)
    METHODS(Move, CreateEffect)
}
DESCRIBE(ZelvorinEnter::Bowman, ZelvorinEnter::Monster) {
    FIELDS(attackLength, hintLength, handsUpTimer, handsDownTimer, shellGo, createPos, parabolaCurve, heighest)
}
DESCRIBE(ZelvorinEnter::MonsterArcher, ZelvorinEnter::Bowman) { FIELDS(warningCircle) }
DESCRIBE(ZelvorinEnter::MonsterArcherAugment, ZelvorinEnter::Bowman) { FIELDS(warningCircle, circleParent, hitInterval) }
DESCRIBE(ZelvorinEnter::MonsterElite, ZelvorinEnter::Monster) {
    FIELDS(handsUpTimer, attackLength, warningCircles, attackEffect, attackClips, attackPoss, attackClips_elite)
}
DESCRIBE(ZelvorinEnter::MonsterRun, ZelvorinEnter::Monster) { FIELDS(animationClip, maxDistance, minDistance, moveSpeed, rayLength) }
DESCRIBE(ZelvorinEnter::MonsterSoldier, ZelvorinEnter::Monster) { FIELDS(attackLength) }
DESCRIBE(ZelvorinEnter::MonsterBox, ZelvorinEnter::Monster) { FIELDS(boxOpenEffect) }
DESCRIBE(ZelvorinEnter::MonsterBoxDice, ZelvorinEnter::MonsterBox) {}

namespace ZelvorinEnter {

static float HeroZ() { return PlayerController::Instance->transform->position().z; }

// ---- archers ---------------------------------------------------------------------------------------------------------------------------

Routine MonsterArcherShell::Fly(Curve curve, float heightest, Vector3 target, float seconds) {
    const Vector3 start = transform->position();
    for (float t = 0; t <= seconds;) {
        if (!PlayWindow::Paused()) t += Time::frameTime();
        const float share = seconds > 0 ? t / seconds : 1;
        // A straight line to the target with the curve's height on top: with a heightest of 5 and
        // a curve value of 1 halfway, the shell is 5 above the line there. It deals no damage
        // itself; the archers' routines do.
        transform->position(start + (target - start) * share + Vector3::up * (heightest * curve.Evaluate(share)));
        co_await NextFrame();
    }
    CreateEffect();
    Destroy(object);
}

void Bowman::InitData() {
    ShowMarks(false);
    Monster::InitData();
}
void Bowman::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    React();
    Monster::CutHp(cutNum, hitEffect, dieEffect);
}
void Bowman::Die(Ref<SceneObject> dieEffect, Callback<void()> cb) {
    Monster::Die(dieEffect, cb);
    // This comes after the base call, which has stopped the routine that would have hidden them.
    ShowMarks(false);
}

void Bowman::Update() {
    Monster::Update();
    if (!Fights()) return;
    if (DistanceAhead() < attackLength && Time::gameTime() >= attackCd) {
        // Counted from the start of the wind-up, so the interval has to cover the whole attack, or
        // two attacks would share the same marks.
        attackCd = Time::gameTime() + Info().intertval;
        StartRoutine(Attack());
    }
    if (!isAttack) return;
    const Vector3 at = Followed()->position();
    // During the wind-up the mark keeps level with the hero along z, while its x and y stay. Once
    // Attack clears isAttack it lies still, and the shell's flight is the time left to get away.
    Followed()->position({at.x, at.y, HeroZ()});
}

Routine Bowman::Attack() {
    ShowMarks(true);
    isAttack = true;
    co_await Played(handsUpTimer);
    isAttack = false;
    if (anim) anim->CrossFade("Attack_01", 0.2f);
    co_await Shoot();
}

void Bowman::ShootShell(Vector3 target) {
    // Without a shellGo no shell flies, but the blow still falls.
    if (auto shell = PlaceEffect(shellGo, (createPos ? createPos : transform)->position()))
        shell->GetComponent<MonsterArcherShell>()->Move(parabolaCurve, heighest, target, handsDownTimer);
}

Routine MonsterArcher::Shoot() {
    ShootShell(warningCircle->transform->position());
    ShowGuide(GuideStep::MoveBack_02);
    // As long as the shell's flight, so that blow and landing fall together. Only z is compared
    // afterwards: with the mark at 40 and a hintLength of 2, a hero between 38 and 42 is hit in
    // whichever lane.
    co_await Played(handsDownTimer);
    if (IsNear(warningCircle->transform->position().z, hintLength)) Hurt();
    ShowMarks(false);
}

void MonsterArcherAugment::ShowMarks(bool on) {
    for (auto& mark : warningCircle) mark->SetActive(on);
}
Routine MonsterArcherAugment::Shoot() {
    // Runs beside the throws, so each blow falls handsDownTimer after its throw. With 1 second and
    // a hitInterval of 0.3, the third shell leaves at 0.6 and strikes at 1.6. Both loops must keep
    // the same order and interval.
    const RoutineHandle blows = StartRoutine(Blows());
    for (int i = 0; i < warningCircle.count(); ++i) {
        ShootShell(warningCircle[i]->transform->position());
        co_await Played(hitInterval);
    }
    co_await blows;
}
Routine MonsterArcherAugment::Blows() {
    co_await Played(handsDownTimer);
    for (int i = 0; i < warningCircle.count(); ++i) {
        if (IsNear(warningCircle[i]->transform->position().z, hintLength)) Hurt();
        warningCircle[i]->SetActive(false);
        co_await Played(hitInterval);
    }
}

// ---- the elite -------------------------------------------------------------------------------------------------------------------------

void MonsterElite::InitData() {
    warningCircles->SetActive(false);
    isAttacking = false;
    Monster::InitData();
}
void MonsterElite::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    if (!isAttacking) React();
    Monster::CutHp(cutNum, hitEffect, dieEffect);
}
void MonsterElite::Die(Ref<SceneObject> dieEffect, Callback<void()> cb) {
    Monster::Die(dieEffect, cb);
    warningCircles->SetActive(false);
}

void MonsterElite::Update() {
    Monster::Update();
    if (!Fights() || DistanceAhead() >= attackLength || Time::gameTime() < attackCd) return;
    if (anim && attackClips) anim->CrossFade(attackClips->name(), 0.2f);
    attackCd = Time::gameTime() + Info().intertval;
    StartRoutine(Attack());
}

Routine MonsterElite::Attack() {
    const auto& lanes = SceneGen::listLane;
    // One outer lane is spared, drawn at the start of the wind-up: 0 takes the last entry's
    // opposite, the first, and anything else the last. Without lanes, Infinity matches no x and
    // nowhere is spared.
    const float safeX = lanes.empty() ? Infinity : lanes[Random::Range(0, 2) ? lanes.count() - 1 : 0].x;
    warningCircles->SetActive(true);
    isAttacking = true;
    co_await Played(handsUpTimer);
    for (int i = 0; i < 2; ++i) PlaceEffect(attackEffect, (attackPoss ? attackPoss : transform)->position());
    if (SoundSys::Instance) SoundSys::Instance->PlaySound(attackClips_elite);
    // The x must match exactly, so a hero still between two lanes is hit.
    if (IsNear(transform->position().z, attackLength) && PlayerController::Instance->transform->position().x != safeX) Hurt();
    warningCircles->SetActive(false);
    isAttacking = false;
}

// ---- on foot ---------------------------------------------------------------------------------------------------------------------------

void MonsterRun::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    React();
    Monster::CutHp(cutNum, hitEffect, dieEffect);
}

// Looks back along z, the way it walks. Only the first thing met counts, and a dead monster
// doesn't hold it up.
bool MonsterRun::Blocked() const {
    const auto hit = Physics::Raycast(transform->position() + Vector3::up, Vector3::back, rayLength, Layer::MonsterAILayer);
    const auto other = hit ? hit.object->GetComponent<Monster>() : nullptr;
    return other && !other->isDie;
}
void MonsterRun::Stand() {
    // Called frame after frame, so an idle clip already running isn't begun again, and a blow may
    // play to its end.
    if (anim && !anim->IsPlaying("Idel") && !anim->IsPlaying("Attack_02")) anim->CrossFade("Idel", 0.2f);
}

void MonsterRun::Update() {
    Monster::Update();
    if (!Fights()) return;
    if (Blocked()) return Stand();
    if (isMove && DistanceAhead() > minDistance) {
        transform->Translate({0, 0, -moveSpeed * Time::frameTime()}, true);
        if (anim && animationClip && !anim->IsPlaying(animationClip->name())) anim->CrossFade(animationClip->name(), 0.2f);
        isChangeStatue = true;
    } else if (isMove) {
        if (std::exchange(isChangeStatue, false)) Stand();
        if ((curTimer += Time::frameTime()) >= Info().intertval) {
            // Keeps the surplus so that the rhythm doesn't drift: 2.03 with an interval of 2
            // leaves 0.03. The timer runs only while the monster stands within minDistance.
            curTimer -= Info().intertval;
            if (anim) {
                anim->CrossFade("Attack_02", 0.2f);
                anim->CrossFadeQueued("Idel", 0.2f);
            }
            StartRoutine(Blow());
        }
    }
    isMove = DistanceAhead() <= maxDistance;
    if (!isMove) Stand();
}
Routine MonsterRun::Blow() {
    // The blow falls 0.4 seconds before the clip ends: a clip of 1.2 waits 0.8, and one under 0.4
    // doesn't wait.
    co_await Played(std::max((anim ? anim->Clip("Attack_02").length : 0) - 0.4f, 0.f));
    if (IsNear(transform->position().z, minDistance)) Hurt();
}

void MonsterSoldier::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    if (anim && !anim->IsPlaying("Attack")) React();
    Monster::CutHp(cutNum, hitEffect, dieEffect);
}
void MonsterSoldier::Update() {
    Monster::Update();
    // The timer moves on inside the condition, behind the range test, so it stands still while the
    // hero is out of reach.
    if (!Fights() || DistanceAhead() >= attackLength || (curAttackTimer += Time::frameTime()) <= Info().intertval) return;
    curAttackTimer -= Info().intertval;
    if (anim) {
        anim->CrossFade("Attack");
        anim->CrossFadeQueued("Idel_02");
    }
    StartRoutine(Blow());
}
Routine MonsterSoldier::Blow() {
    // The hint comes halfway and the blow at the end: a clip of 2 seconds gives 0.6 and 1.2.
    const float half = std::max((anim ? anim->Clip("Attack").length : 0) - 0.8f, 0.f) / 2;
    co_await Played(half);
    ShowGuide(GuideStep::MoveBack_01);
    co_await Played(half);
    if (IsNear(transform->position().z, attackLength)) Hurt();
}

// ---- boxes -----------------------------------------------------------------------------------------------------------------------------

void MonsterBox::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    React();
    Monster::CutHp(cutNum, hitEffect, dieEffect);
}
void MonsterBox::Die(Ref<SceneObject> dieEffect, Callback<void()> cb) {
    // Monster::Die does nothing on a second call, but the opening effect below would be placed
    // again.
    if (isDie) return;
    Monster::Die(dieEffect, cb);
    PlaceEffect(boxOpenEffect, (DieEffectTransform ? DieEffectTransform : transform)->position());
}

void MonsterBoxDice::InitData() {
    MonsterBox::InitData();
    CrossFadeAnimation("show");
}
void MonsterBoxDice::Die(Ref<SceneObject> dieEffect, Callback<void()> cb) {
    if (isDie) return;
    MonsterBox::Die(dieEffect, cb);
    Play(SoundType::BoxExplosion);
    UIMgr::Instance->ShowDlg(UIDlgId::DiceAwardDlg);
    SceneControl::Instance->curRank = GameMgr::Instance().curLevel + 1;
    PlayerController::Instance->StopControl();
    // Makes the enabled monsters run SetHp, which puts them back to full hp.
    ActionMgr::Instance().OnUpdateMonsterHpAction();
}

}
