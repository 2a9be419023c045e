/*
 * Runs a monster's life, from being switched on until its corpse is removed, and offers the
 * helpers its subclasses fight with. Enabling it works out hp and attackPow from its table row and
 * gives it one bar. BeAttack stores a callback and passes the hit to the virtual CutHp, which
 * lowers hp, redraws the bar, calls Die below 1 and then answers the callback. Die stops the
 * running routines and leaves the rest to Bounce, which removes the object.
 */
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::HPMessage) { FIELDS(fillColor, percent) }
DESCRIBE(ZelvorinEnter::MonsterHP, engine::Component) {
    FIELDS(hpImage, hPMessages)
    METHODS(UpdateMonsterHP)
}
DESCRIBE(ZelvorinEnter::MonsterAttackFly) { FIELDS(BounceSpeed, BounceGravity, BounceMaxPeriod, CorpseTime) }
DESCRIBE(ZelvorinEnter::Monster, engine::Component) {
    FIELDS(Index, anim, attackEndClip, beAttackClip, dieAnimationClip, monsterBodyType, hitEffectTransform, DieEffectTransform, dieClip)
    FIELDS(beAttackFly, isPlayAttackFly, downSpeed, downTimes, textTransform, hpGo, hpPos, dieEffectGo)
    STATE(hp, totalHP, attackPow, isDie, hpMode)
    METHODS(InitData, SetHp, CutHp, BeAttack, Die, CrossFadeAnimation, DestorySelf)
}
DESCRIBE(ZelvorinEnter::MonsterSpawner, engine::Component) { FIELDS(type) }

namespace ZelvorinEnter {

Ref<SceneObject> PlaceEffect(Ref<SceneObject> effect, Vector3 position) {
    if (!effect) return {};
    auto copy = Instantiate(effect, position, Quaternion(), SceneGen::Instance ? SceneGen::Instance->dynamicRoot : nullptr);
    copy->SetActive(true);
    return copy;
}

void MonsterHP::OnEnable() {
    if (hpImage) hpImage->fillAmount(1);
    if (hpImage && !hPMessages.empty()) hpImage->color(hPMessages[0].fillColor);
}
void MonsterHP::UpdateMonsterHP(float percent) {
    if (!hpImage) return;
    hpImage->fillAmount(percent);
    // There is no break: the last entry that fits wins, so the entries must run from the highest
    // percent down. With 1, 0.5 and 0.2 and a fill of 0.3, the first two fit and the colour of 0.5
    // stays.
    for (auto& message : hPMessages)
        if (message.percent >= hpImage->fillAmount()) hpImage->color(message.fillColor);
}

// ---- its life --------------------------------------------------------------------------------------------------------------------------

const MonsterInfo& Monster::Info() const { return Tables()->monsterConfig->Row(Index); }

void Monster::OnEnable() {
    InitData();
    ActionMgr::Instance().OnUpdateMonsterHpAction.Add({this, &Monster::SetHp});
}
void Monster::OnDisable() { ActionMgr::Instance().OnUpdateMonsterHpAction.Remove({this, &Monster::SetHp}); }

void Monster::InitData() {
    SetHp();
    if (hpMode || !hpGo) return;
    hpMode = Instantiate(hpGo, transform);
    hpMode->transform->position((hpPos ? hpPos : transform)->position());
    hpMode->transform->localRotation({});
}

void Monster::SetHp() {
    const int level = Launch::Instance->index - 1;
    auto factor = [&](auto& list) { return level >= 0 && level < list.count() ? list[level] : 1; };
    hp = totalHP = int(float(Info().hp) * factor(Launch::Instance->levelBloodDiffList));
    attackPow = int(float(Info().attack) * factor(Launch::Instance->levelAttackDiffList));
}

void Monster::Update() {
    if (hpMode && Index != 1) hpMode->SetActive(DistanceAhead() < 100);
}

void Monster::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    if (isDie) return;
    hp -= cutNum;
    PlaceEffect(hitEffect, (hitEffectTransform ? hitEffectTransform : transform)->position());
    if (!textTransform) textTransform = transform;
    if (ShowDynamicTextMgr::Instance) ShowDynamicTextMgr::Instance->ShowCutHp(cutNum, textTransform);
    // The bar comes before Die, which destroys it. The max keeps a totalHP of 0 from dividing by
    // zero.
    if (auto bar = hpMode ? hpMode->GetComponent<MonsterHP>() : nullptr) bar->UpdateMonsterHP(float(hp) / float(std::max(totalHP, 1)));
    if (hp < 1) Die(dieEffect);
    // Emptied before the call, so a callback hears of one hit only.
    std::exchange(RevertPlayerStatueAction, nullptr).Try(hp < 1);
}

void Monster::BeAttack(int cutNumber, int soundId, Callback<void(bool)> cb) {
    RevertPlayerStatueAction = cb;
    CutHp(cutNumber, SceneGen::Instance->monsterBeAttackEffect, dieEffectGo);
    ShakeCamera(1, 0.3f);
    // Sound 1 is Hit_01 and 3 lies two further on, so these sounds must stay in sequence in the
    // enum. Other ids are silent.
    if (soundId >= 1 && soundId <= 4) Play(SoundType(int(SoundType::Hit_01) + soundId - 1));
}

void Monster::Die(Ref<SceneObject> dieEffect, Callback<void()> cb) {
    if (isDie) return;
    PlayerController::Instance->StartKillMonsterEvent();
    SceneControl::Instance->AddKillNum(monsterBodyType, Index);
    isDie = true;
    PlaceEffect(dieEffect, (DieEffectTransform ? DieEffectTransform : transform)->position());
    if (SoundSys::Instance) SoundSys::Instance->PlaySound(dieClip);
    // Ends an attack still under way. Bounce must start after this, or it would be stopped as
    // well.
    StopAllRoutines();
    StartRoutine(Bounce(cb));
    if (hpMode) Destroy(std::exchange(hpMode, nullptr));
}

// The corpse flies off, or sinks.
Routine Monster::Bounce(Callback<void()> cb) {
    const std::string clip = dieAnimationClip ? dieAnimationClip->name() : "";
    if (anim && dieAnimationClip) anim->CrossFade(clip, 0.1f, true);
    if (isPlayAttackFly && !beAttackFly.empty()) {
        // Gives the throws roughly equal shares of the range. With three, the borders are 33 and
        // 66, so an r of 50 passes only the first and takes the second throw.
        const int r = Random::Range(0, 100), n = beAttackFly.count();
        int chosen = 0;
        while (chosen < n - 1 && (chosen + 1) * 100 / n < r) ++chosen;
        const MonsterAttackFly fly = beAttackFly[chosen];
        Vector3 velocity = fly.BounceSpeed;
        // Only time ends the flight; no ground is looked for. With the default figures the corpse
        // ends about 10 below its start (5 - 15) and 10 further on.
        for (float time = 0; time < fly.BounceMaxPeriod; time += Time::frameTime()) {
            velocity.y -= fly.BounceGravity * Time::frameTime();
            transform->position(transform->position() + velocity * Time::frameTime());
            co_await NextFrame();
        }
        co_await Seconds(fly.CorpseTime);
    } else {
        const float length = dieAnimationClip ? dieAnimationClip->length : 0;
        co_await Seconds(length);
        // The clip's length counts towards downTimes: 3 with a clip of 1.2 leaves 1.8 seconds of
        // sinking, and a clip longer than downTimes leaves none.
        for (float time = 0; time < downTimes - length; time += Time::frameTime()) {
            (anim ? anim->transform : transform)->Translate({0, -downSpeed * Time::frameTime(), 0}, true);
            co_await NextFrame();
        }
    }
    // The callback follows in the same step, and MonsterBoss::Gone still reads the transform
    // there, so the object has to last until then.
    Destroy(object);
    cb.Try();
}

void Monster::CrossFadeAnimation(const std::string& animName) {
    if (!anim) return;
    anim->CrossFade(animName, 0.2f, true);
    if (attackEndClip) anim->CrossFadeQueued(attackEndClip->name(), 0.1f);
}
void Monster::React() {
    if (beAttackClip && !isDie) CrossFadeAnimation(beAttackClip->name());
}

// ---- against the hero ------------------------------------------------------------------------------------------------------------------

bool Monster::Fights() const { return !isDie && GameMgr::Instance().isPlaying && PlayerController::Instance; }
// Negative once the hero has passed, so a plain less-than test also holds for monsters behind the
// hero. Infinity fails that test when there is no hero.
float AheadOfHero(const Component& what) {
    return PlayerController::Instance ? what.transform->position().z - PlayerController::Instance->transform->position().z : Infinity;
}
float Monster::DistanceAhead() const { return AheadOfHero(*this); }
// Measures both ways along z. It doesn't check for a hero, so one must exist.
bool Monster::IsNear(float z, float distance) const { return std::abs(z - PlayerController::Instance->transform->position().z) < distance; }

// A blow that was on its way when the run was paused or over does nothing.
void Monster::Hurt() const {
    if (Fights()) PlayerController::Instance->CutHp(attackPow);
}

// Each enable places a further monster as a child of the spawner.
void MonsterSpawner::OnEnable() {
    auto& scene = SceneGen::Instance;
    Instantiate(scene->Prefab(scene->spawnerStruct, type), transform)->transform->localPosition(Vector3::zero);
}

}
