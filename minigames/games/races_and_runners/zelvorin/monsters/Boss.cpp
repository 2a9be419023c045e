#include "minigames/games/races_and_runners/zelvorin/monsters/Boss.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::Boss, engine::Component) {
    FIELDS(hitEffectTransform, DieEffectTransform, DieEffect, attackEf, BossBodyMesh, anim, bodyMeshFadeTime, everyThingFadeTime)
    FIELDS(WeaponAreaBaseTransform, WeaponArea, attackAnimationSpeed, vibrateTime, textTransform)
    STATE(hp, totalHp, isDie, isFire)
    STATICS(Instance)
    METHODS(CutHp, Die, ReturnHpAmount, CheckAvatarInWeaponArea)
}
DESCRIBE(ZelvorinEnter::BossBehaviour, engine::Component) {
    FIELDS(showEffect, minionEffect, bossExitEffect, showEffectPos, EmergeDistanceMax, anim, showEffectTime, SummonMinionPosDiff)
    STATICS(Instance)
    METHODS(Emerge, PlayBossRunAwaryAni)
}
DESCRIBE(ZelvorinEnter::BossTrigger, engine::Component) { STATE(isTrigger) }
DESCRIBE(ZelvorinEnter::BossEnd, engine::Component) { STATE(isTrigger) }
DESCRIBE(ZelvorinEnter::ObstacleShow, engine::Component) {
    FIELDS(offsetVec, showTimer, _curve)
    METHODS(OpenAnimationMove)
}

namespace ZelvorinEnter {

static Vector3 HeroPosition() { return PlayerController::Instance->transform->position(); }
static bool HeroHasPassed(const Component& mark) { return PlayerController::Instance && HeroPosition().z >= mark.transform->position().z; }

// ---- coming and going ------------------------------------------------------------------------------------------------------------------

void BossTrigger::Update() {
    if (isTrigger || !HeroHasPassed(*this)) return;
    isTrigger = true;
    StartRoutine(Arrive());
}

// The bosses come in the order of their stages.
Routine BossTrigger::Arrive() {
    co_await NextFrame();
    co_await Seconds(1);
    int count = 0;
    for (int id = 1; id <= GameMgr::Instance().curLevel + 1; ++id) count += Tables()->stageConfig->Row(id).roadType == RoadType::Boss;
    const auto& bosses = SceneGen::Instance->bossPrefabs;
    if (count < 1 || count > bosses.count()) throw Error(Format("there is no boss {}", count));
    Instantiate(bosses[count - 1], SceneGen::Instance->transform);
    Destroy(object);
}

void BossBehaviour::Emerge() {
    ShakeCamera(3.6f, 0.6f);
    const Vector3 hero = HeroPosition();
    transform->position({0, hero.y, hero.z + EmergeDistanceMax});
    PlayerController::Instance->bControllable = true;
    anim->CrossFade("ShowTime", 0.2f);
    anim->CrossFadeQueued("Idel", 0.2f);
    StartRoutine(Appear());
}

Routine BossBehaviour::Appear() {
    constexpr float UntilFire = 1.6f;
    co_await Seconds(showEffectTime);
    if (showEffect) Instantiate(showEffect, showEffectPos ? showEffectPos : transform);
    SceneControl::Instance->OnBossStartClick(true);
    co_await Seconds(UntilFire - showEffectTime);
    Boss::Instance->isFire = true;
}

void BossBehaviour::FixedUpdate() {
    if (!GameMgr::Instance().isPlaying || Boss::Instance->isDie) return;
    const Vector3 at = transform->position();
    transform->position({at.x, at.y, HeroPosition().z + EmergeDistanceMax});
}

void BossBehaviour::PlayBossRunAwaryAni() {
    Boss::Instance->isDie = true;  // a bullet that still flies can't win the lost road
    anim->CrossFade("RunAway", 0.2f);
    PlaceEffect(bossExitEffect, transform->position());
}

void BossEnd::Update() {
    if (isTrigger || !HeroHasPassed(*this)) return;
    isTrigger = true;
    // A boss that is dead, or a hero, has ended the level already.
    if (GameMgr::Instance().isPlaying) SceneControl::Instance->BossRunAwayGameOver();
}

// ---- its waves -------------------------------------------------------------------------------------------------------------------------

Routine Boss::Waves() {
    co_await Played(1);
    const List<int> ids = Tables()->stageConfig->Row(GameMgr::Instance().ReturnInfoId()).bossAttactIds;
    for (int k = 0; !ids.empty() && !isDie; k = (k + 1) % ids.count()) {
        const AttackInfo wave = Tables()->_bossAIConfig->Row(ids[k]);
        anim->CrossFade("Attack", 0.1f);
        anim->Clip("Attack").speed = attackAnimationSpeed;
        anim->CrossFadeQueued("Idel", 0.2f);
        if (attackEf) attackEf->SetActive(true);
        co_await Played(anim->Clip("Attack").length / attackAnimationSpeed * 0.25f);
        const List<Vector3> spots = GetRandomMinionPos(transform->position(), wave);
        for (int i = 0; i < std::min(spots.count(), wave.enemyIds.count()); ++i)
            if (auto minion = Tables()->_enemyListConfig->GetMode(Tables()->_enemyConfig->Row(wave.enemyIds[i]).name))
                StartRoutine(BossBehaviour::Instance->Summon(minion, spots[i], 0.7f));
        StartRoutine(Daly(0.5f, [effect = attackEf] { Show(effect, false); }));
        co_await Played(std::max(wave.spacingTime, 0.1f));
    }
}

List<Vector3> Boss::GetRandomMinionPos(Vector3 basePosition, const AttackInfo& wave) const {
    List<Vector3> spots;
    for (int i = 0; i < std::min({wave.num, wave.pathIndexs.count(), wave.distances.count()}); ++i)
        spots.Add({SceneGen::listLane[wave.pathIndexs[i] - 1].x, basePosition.y, basePosition.z - float(wave.distances[i])});
    return spots;
}

Routine BossBehaviour::Summon(Ref<SceneObject> minion, Vector3 position, float effectTime) {
    const Vector3 spot = position + SummonMinionPosDiff;
    minion->SetActive(false);
    PlaceEffect(minionEffect, spot);
    co_await Seconds(effectTime);
    minion->transform->SetParent(SceneGen::Instance->dynamicRoot);
    minion->transform->position(spot);
    minion->SetActive(true);
    if (auto show = minion->GetComponent<ObstacleShow>()) show->OpenAnimationMove();
}

void ObstacleShow::OpenAnimationMove() {
    if (SceneGen::Instance->GetRoadType() == RoadType::Boss) StartRoutine(Rise());
}
Routine ObstacleShow::Rise() {
    const Vector3 target = transform->position(), start = target + offsetVec;
    transform->position(start);
    co_await NextFrame();
    for (float time = 0; Vector3::Distance(transform->position(), target) > 0.1f && time < showTimer;) {
        time = std::min(time + Time::frameTime(), showTimer);
        transform->position(Vector3::Lerp(start, target, Clamp01(_curve.Evaluate(time / showTimer))));
        co_await NextFrame();
    }
    transform->position(target);
}

// ---- its life --------------------------------------------------------------------------------------------------------------------------

void Boss::OnEnable() { hp = totalHp = Tables()->stageConfig->Row(GameMgr::Instance().curLevel).bossHp; }

bool Boss::CheckAvatarInWeaponArea(Vector3 position) const {
    return WeaponAreaBaseTransform && !isDie && isFire && GameMgr::Instance().isPlaying &&
           WeaponRegion::Before(WeaponAreaBaseTransform->position(), WeaponArea).Holds(position);
}

void Boss::Update() {
    if (!PlayerController::Instance || !CheckAvatarInWeaponArea(HeroPosition())) return;
    PlayerController::Instance->isFire = true;
    PlayerController::Instance->Attack();
}

void Boss::CutHp(int cutNum, Ref<SceneObject> hitEffect) {
    if (isDie) return;
    hp -= cutNum;
    PlaceEffect(hitEffect, (hitEffectTransform ? hitEffectTransform : transform)->position());
    if (!textTransform) textTransform = transform;
    ShowDynamicTextMgr::Instance->ShowCutHp(cutNum, textTransform);
    if (hp < 0) Die();
}

void Boss::Die() {
    if (isDie) return;
    PlayerController::Instance->StartKillMonsterEvent();
    SceneControl::Instance->AddKillNum(MonsterBodyType::Boss, 2);
    isDie = true;
    Show(attackEf, false);  // the throw that would hide it stands still from now on
    if (DieEffect) Instantiate(DieEffect, DieEffectTransform ? DieEffectTransform : transform);
    anim->CrossFade("Die", 0.1f);
    StartRoutine(Daly(bodyMeshFadeTime, [body = BossBodyMesh] {
        if (body) body->SetActive(false);
    }));
    StartRoutine(Daly(everyThingFadeTime, [all = object] { Destroy(all); }));
    SceneControl::Instance->KillBossFinishGame();
    ShakeCamera(3.6f, vibrateTime);
}

Routine Boss::Daly(float seconds, Callback<void()> callback) {
    co_await Seconds(seconds);
    callback();
}

}
