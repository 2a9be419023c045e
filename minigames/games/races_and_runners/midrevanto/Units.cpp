#include "minigames/games/races_and_runners/midrevanto/Units.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"

using namespace engine;

DESCRIBE(MiDrevanto::BaseUnit, Component) {
    FIELDS(_type, _level, _shownLvTxt, scrollLvTxt, _increasedValue)
    VIEWS(mType, mLevel, shownLvTxt, mIncreasedValue)
    METHODS(delay)
}
DESCRIBE(MiDrevanto::Monster, MiDrevanto::BaseUnit) {
    FIELDS(animator, materials, shadowGo)
    STATE(enableCollision, _enable, finalMonster, flying, xRand, yRand, zRand, flyDir, flyTo, scaleTo)
    VIEWS(enable)
    METHODS(Init, ComparePower, PlayAnimator, PlayFlyAnimator, PlayIdle, PlayAttack, RecoverSpeed, PlayAttack1, PlayDie, PlayHit, StopHit,
            PlayBossHit, OnRetry)
}
DESCRIBE(MiDrevanto::HitEffectManager, Component) {
    FIELDS(recycledNodesRoot, originalHit, originalHit1, originalAttack1)
    STATE(poolHit, poolHit1, poolAttack1)
    METHODS(Init, ClearAll, GenHitEffect, GenHitEffect1, GenAttack1Effect, delay)
}
DESCRIBE(MiDrevanto::HurtTxt, Component) {
    STATE(lifetime, base_X)
    METHODS(toast)
}
DESCRIBE(MiDrevanto::Ending, Component) {
    FIELDS(leftFlag, rightFlag, leftEffect, rightEffect)
    STATE(flagAni)
    METHODS(Init, PlayAni)
}

namespace MiDrevanto {

void BaseUnit::mLevel(int v) {
    _level = v;
    if (object->tag != "tag3" && object->tag != "tag4" && name() != "MonsterBoss" && !scrollLvTxt) shownLvTxt(v);
}
void BaseUnit::shownLvTxt(int v) {
    _shownLvTxt = v;
    const auto label = transform->Find("Level");
    label->object->SetActive(true);
    if (object->tag == "tag2") label->Find("Canvas/Text")->GetComponent<Text>()->text(Lang(30510006, v));
    else label->object->GetComponentInChildren<Text>()->text(Lang(30510005, v));
}

// ---- monsters ------------------------------------------------------------------------------------------------------------------

constexpr float BossSlow = 0.05f;  // the speed of his figure between two taps
constexpr float GoneHeight = 10, BossGoneZ = 230, SettleTime = 2;

void Monster::Paint(int material) { object->GetComponentInChildren<SkinnedMeshRenderer>(true)->sharedMaterial(materials[material]); }

void Monster::Init(int lv, int increasedNum, int type) {
    flying = false;
    _enable = true;
    Paint(IsMiddle(type) ? 2 : lv > 1 ? 1 : 0);
    finalMonster = type == SmallFinal || type == MiddleFinal;
    mLevel(lv);
    mIncreasedValue(float(increasedNum));
    mType(type);
    shadowGo->SetActive(transform->localPosition().y == 0);
    if (!IsBoss()) Figure()->Play("MonsterIdle");
    if (IsMiddle(type)) transform->Find("MonsterMiddle_Pre")->object->SetActive(type == Middle);
}

void Monster::ShowLevel(bool on) {
    for (auto* part : {"Level", "LevelBg"}) transform->Find(part)->object->SetActive(on);
}

void Monster::ComparePower(int playerLevel) {
    if (!IsBoss()) {
        const bool shown = mLevel() != 1 && !flying;
        ShowLevel(shown);
        if (!shown) return;
    }
    if (!transform->Find("Level")->object->active()) return;
    transform->Find("LevelBg")->GetComponent<MeshRenderer>()->material()->color(playerLevel >= mLevel() ? Color(0.315f, 1, 0.315f)
                                                                                                        : Color(1, 0.45f, 0.45f));
}

void Monster::PlayAnimator(float diffX) {
    if (!IsBoss()) Figure()->Play("MonsterHit");
    transform->Find("Level")->object->SetActive(false);
    Paint(3);
    flyDir = diffX <= 0 ? -1.f : 1.f;
    const float force = IsMiddle(mType()) ? 2 : 1;
    xRand = Random::Range(1.3f, 1.7f);
    yRand = Random::Range(9.f, 11.f) * force;
    zRand = Random::Range(9.f, 11.f) * force;
    flying = true;
}

void Monster::Update() {
    if (!flying) return;
    const float dt = Time::frameTime();
    flyTo = transform->position() + Vector3(flyDir * xRand, yRand, zRand) * dt;
    if (!IsBoss()) {
        const auto shrink = [&](float v) { return std::max(0.3f, v - 0.5f * dt); };
        scaleTo = transform->localScale();
        scaleTo = {shrink(scaleTo.x), shrink(scaleTo.y), shrink(scaleTo.z)};
        transform->localScale(scaleTo);
    }
    transform->position(flyTo);
    if (!IsBoss()) {
        if (flyTo.y >= GoneHeight) On<MonsterManager>(App::enemies)->Recycle(Ref(this));
    } else if (flyTo.z >= BossGoneZ) {
        flying = false;
        delay(SettleTime, {this, &Monster::Settle});
    }
}

// ---- the boss ------------------------------------------------------------------------------------------------------------------

void Monster::Settle() {
    LogInfo("boss 结算");
    App::TellResult();
}

void Monster::PlayFlyAnimator() {
    PlaySound("BossDie");
    flyDir = 0;
    yRand = Random::Range(9.f, 11.f);
    zRand = Random::Range(18.f, 22.f);
    flying = true;
    Info()->ShowEvaluation("epic");
    delay(0.5f, [manager = object->GetComponentInParent<BossManager>()] { manager->PlayEffect(); });
}

void Monster::PlayIdle() {
    LogInfo("播放boss站立动画");
    Figure()->speed = 1;  // the run before may have ended in the tapping fight
    Figure()->Play("idle");
    Figure()->SetTrigger("idle");
}
void Monster::PlayAttack(bool low) {
    if (low) {
        LogInfo("boss动画慢速");
        Figure()->speed = BossSlow;
    } else {
        RecoverSpeed();
        object->GetComponentInChildren<ParticleSystem>()->Play();
    }
    LogInfo("播放boss攻击动画");
    Figure()->SetTrigger("att");
}
void Monster::RecoverSpeed() {
    LogInfo("恢复boss动画速度");
    Figure()->speed = 1;
}
void Monster::PlayAttack1() {
    RecoverSpeed();
    Figure()->Play("BossAttack");
    object->GetComponentInChildren<ParticleSystem>()->Play();
}
void Monster::PlayDie() {
    LogInfo("boss死亡动画");
    Figure()->SetTrigger("die");
    shadowGo->SetActive(false);
}
void Monster::PlayHit() {
    LogInfo("被攻击速度恢复到1");
    Figure()->speed = 1;
    Figure()->Play("BossHit2", -1, 0);
}
void Monster::StopHit() {
    LogInfo("结束被攻击，速度降回0.05");
    Figure()->speed = BossSlow;
}
void Monster::PlayBossHit() {
    if (IsBoss()) Figure()->Play("BossHit");
}
void Monster::OnRetry() {
    flying = false;
    StopAllRoutines();
}

void HitEffectManager::Awake() {
    poolHit = ObjectPool(originalHit);
    poolHit1 = ObjectPool(originalHit1);
    poolAttack1 = ObjectPool(originalAttack1);
    App::CountIn();
}
void HitEffectManager::ClearAll() {
    StopAllRoutines();
    for (auto* pool : {&poolHit, &poolHit1, &poolAttack1}) pool->PutAll(recycledNodesRoot);
}
Ref<Transform> HitEffectManager::Flash(ObjectPool& pool, const char* name, Vector3 position) {
    const auto flash = pool.Get();
    flash->name(name);
    flash->SetParent(transform);
    flash->position(position);
    flash->object->SetActive(true);
    flash->object->GetComponentInChildren<ParticleSystem>()->Play();
    delay(1, [this, &pool, flash] { pool.Put(flash, recycledNodesRoot); });
    return flash;
}

void HurtTxt::toast(int value) {
    lifetime = 1;
    base_X = Random::Range(0.f, 2.f) - 1;
    GetComponent<TextMesh>()->text = Lang(30510004, value);
    transform->localPosition({base_X, 5, 0});
}
void HurtTxt::Update() {
    if (lifetime <= 0) return;
    lifetime = std::max(0.f, lifetime - Time::frameTime());
    transform->localPosition({base_X, 5 + 3 * (1 - lifetime), 0});
    if (lifetime > 0) return;
    object->SetActive(false);
    On<BossManager>(App::bosses)->recycleHurtTxt(Ref(this));
}

void Ending::Init() {
    leftFlag->localEulerAngles({0, 270, 0});
    rightFlag->localEulerAngles({0, 90, 0});
    flagAni = false;
}
void Ending::PlayAni() {
    leftEffect->Play();
    rightEffect->Play();
    flagAni = true;
}
void Ending::Update() {
    if (!flagAni) return;
    const float dt = Time::frameTime();
    leftFlag->localEulerAngles({0, std::min(359.f, leftFlag->localEulerAngles().y + 359 * dt), 0});
    rightFlag->localEulerAngles({0, std::max(1.f, rightFlag->localEulerAngles().y - 360 * dt), 0});
}

}
