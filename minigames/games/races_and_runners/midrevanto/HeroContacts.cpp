// What the hero runs into, and what his level brings him.
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "minigames/games/races_and_runners/midrevanto/Track.h"

using namespace engine;

DESCRIBE(MiDrevanto::Crush, Component) {
    STATE(duration, countdown, list)
    METHODS(ClearList, CrushAll)
}
DESCRIBE(MiDrevanto::HeroCollider, Component) { STATE(m_hero) }

namespace MiDrevanto {

constexpr float ThrownBack = 0.3f, LabelTime = 0.4f;
constexpr int LostToAMonster = 10;

static Ref<HitEffectManager> Flashes() { return On<HitEffectManager>(App::hitEffects); }

void HeroCollider::OnTriggerEnter(Ref<Collider> other) {
    if (!m_hero) m_hero = object->GetComponentInParent<Hero>();
    m_hero->OnTriggerEnter(other);
}

void Hero::OnTriggerEnter(Ref<Collider> other) {
    if (flying || !App::playerInited) return;
    const std::string &tag = other->object->tag, &what = other->name();
    if (what == "MonsterMiddle_Pre") return ForceOnMonsterMiddle();
    const auto unit = other->GetComponent<BaseUnit>();
    if (!unit) return;
    if (tag == "tag3") Touch(As<Obstacle>(unit));
    else if (tag == "tag4" && what == "Ending") PassFinish();
    else if (tag == "tag4") Take(As<Prop>(unit));
    else if (tag == "tag2" && what == "MonsterBoss") MeetBoss(As<Monster>(unit));
    else if (tag == "tag2") Meet(As<Monster>(unit));
}

void Hero::Touch(const Ref<Obstacle>& obstacle) {
    if (!obstacle->enable()) return;
    Vibrate();
    obstacle->enable(false);
    if (_enableShield) {
        DisableShield();
        return LogInfo("盾");
    }
    const int lost = int(obstacle->mIncreasedValue());
    PlaySound("Hurt");
    ShowReduceLevel(lost);
    Flashes()->GenHitEffect(transform->position());
    mLevel(std::max(0, mLevel() - lost));
    if (mLevel() == 0) return KnockOut(By::Obstacle, _pos.x < obstacle->transform->position().x ? -1 : 1);
    backTime = ThrownBack;
    PlayAnimator(12);
    ComparePowerAll();
}

// ---- props ---------------------------------------------------------------------------------------------------------------------

void Hero::Take(const Ref<Prop>& prop) {
    const int type = prop->mType();
    if (type < BounceBoard || type > LightningPower) return;
    const bool charging = crush->object->active();
    PlaySound(type <= RightBoard ? "Duang" : "Charge");
    Vibrate();
    if (type > RightBoard) prop->object->GetComponentInParent<PropManager>()->Recycle(prop);
    switch (type) {
    case BounceBoard:
        jumpTime = 0.6f;
        if (!charging) {
            if (!lightning) Effect(lightSaber ? "PlayerRotate1" : "PlayerRotate")->SetActive(true);
            PlayAnimator(3);
        }
        prop->object->GetComponentInChildren<Animator>()->Play("BounceB");
        App::ground->SetNextPlatformOffset(App::ground->GetPlatFormIndex(_pos.z));
        break;
    case LeftBoard:
    case RightBoard: RunOntoWall(prop, type == LeftBoard); break;
    case CrushPower: {
        ResetCrushEffect();
        PlayEffect("GetBuff");
        crush->object->SetActive(true);
        const auto area = crush->GetComponent<Crush>();
        area->ClearList();
        area->duration = 0.8f;
        PlayAnimator(6);
        HideFlips();
        break;
    }
    case ShieldPower:
        transform->Find("Shield")->object->SetActive(true);
        _enableShield = true;
        break;
    case SaberPower:
    case LightningPower:
        lightSaber = type == SaberPower;
        lightning = !lightSaber;
        ShowWeapons(false, lightSaber);
        ShowGlow(lightSaber, lightning);
        animator->SetBool("lightning", lightning);
        PlayAnimator(5);
        ComparePowerAll();
        break;
    }
}

void Hero::RunOntoWall(const Ref<Prop>& board, bool left) {
    LogInfo(left ? "向左" : "向右");
    jumpTime = 0.25f;
    _forceRunning = true;
    (left ? _jumpingLeft : _jumpingRight) = true;
    (left ? isOnLeftWall : isOnRightWall) = true;
    disRunOnWallTarget = board->mIncreasedValue() - 1.5f;
    cameraRotation_ = App::mainCamera->localRotation();
    t = 0;
    board->object->GetComponentInChildren<Animator>()->Play("BounceA");
    if (left) App::mainCameraScript->HeroJumpToLeft(1);
    else App::mainCameraScript->HeroJumpToRight(1);
}

void Hero::DisableShield() {
    _enableShield = false;
    transform->Find("Shield")->object->SetActive(false);
}

// ---- monsters ------------------------------------------------------------------------------------------------------------------

void Hero::Meet(const Ref<Monster>& monster) {
    if (!monster->enable()) return;
    const bool grounded = _pos.y == 0 || isOnLeftWall || isOnRightWall;
    if (crush->object->active()) Beat(monster, false, grounded, grounded);
    else if (_enableShield) {
        if (monster->mLevel() > mLevel()) DisableShield();
        Beat(monster, true, grounded, grounded);
    } else if (Power() >= monster->mLevel()) Beat(monster, true, grounded, true);
    else {
        PlaySound("Hurt");
        mLevel(std::max(0, mLevel() - LostToAMonster));
        ShowReduceLevel(LostToAMonster);
        Flashes()->GenHitEffect(transform->position());
        if (mLevel() == 0 || monster->finalMonster) KnockOut(By::Monster, _pos.x < monster->transform->position().x ? 1 : -1);
        else {
            backTime = ThrownBack;
            PlayAnimator(12);
            ComparePowerAll();
        }
    }
    if (IsMiddle(monster->mType())) Vibrate();
}

void Hero::Beat(const Ref<Monster>& monster, bool slowly, bool strikes, bool flashes) {
    const int gained = int(monster->mIncreasedValue());
    const Vector3 place = monster->transform->position();
    _oldMLevel = mLevel();
    mLevel(mLevel() + gained);
    ShowAddLevel(gained);
    if (monster->mType() == Middle) {
        Info()->ShowEvaluation("cool");
        if (slowly) SlowMotion(0.5f, 0.25f, true);
    }
    RefreshEquips(false);
    Flashes()->GenHitEffect(place);
    if (strikes) PlayAnimator(2);
    if (flashes) {
        if (lightning) PlayEffect(IsMiddle(monster->mType()) ? "PlayerAttack12" : "PlayerRunAttack2");
        else if (IsMiddle(monster->mType()) || monster->mLevel() >= 2) Flashes()->GenHitEffect1(place);
    }
    PlaySound(monster->mLevel() == 1 ? "Hit1" : "Hit2");
    On<MonsterManager>(App::enemies)->MonsterDie(monster, place.x - transform->position().x);
    ComparePowerAll();
}

void Hero::ComparePowerAll() {
    for (auto& monster : App::enemies->object->GetComponentsInChildren<Monster>()) monster->ComparePower(Power());
    Boss()->ComparePower(Power());
}

void Hero::ForceOnMonsterMiddle() {
    t = 0;
    SlowMotion(0.5f, 0.1f, true);
}
void Hero::SlowMotion(float speed, float during, bool) {
    Time::timeScale(speed);
    StopRoutine(slowDelay_);
    slowDelay_ = delay(during * 0.5f, [] { Time::timeScale(1); });
}

void Hero::ResetCrushEffect() { ChargeEffect()->Simulate(0, true, true); }

void Crush::OnTriggerEnter(Ref<Collider> other) {
    const auto monster = other->GetComponent<Monster>();
    if (duration > 0 && monster && other->name() != "MonsterBoss") list.Add(monster);
}
void Crush::OnTriggerExit(Ref<Collider> other) {
    if (duration > 0) list.Remove(other->GetComponent<Monster>());
}
void Crush::Update() {
    if (duration <= 0 || (duration -= Time::frameTime()) > 0) return;
    duration = 0;
    Vibrate();
    CrushAll();
    object->SetActive(false);
    App::hero->ResetCrushEffect();
}
void Crush::CrushAll() {
    const auto hero = App::hero;
    int sum = 0;
    for (auto& monster : list) {
        if (!monster->enable()) continue;  // the hero has run into it meanwhile
        const int gained = int(monster->mIncreasedValue());
        hero->mLevel(hero->mLevel() + gained);
        sum += gained;
        On<MonsterManager>(App::enemies)->MonsterDie(monster, monster->transform->position().x - transform->position().x);
    }
    hero->ShowAddLevel(sum);
    hero->ComparePowerAll();
    if (sum != 0) hero->SlowMotion(0.5f, 0.25f, false);
}

// ---- his level -----------------------------------------------------------------------------------------------------------------

void Hero::RefreshLvTxt() {
    if (shownLvTxt() != mLevel()) shownLvTxt(shownLvTxt() < mLevel() ? shownLvTxt() + 1 : mLevel());
}

static void ShowChange(const Ref<Transform>& label, const std::string& text) {
    label->object->SetActive(true);
    label->object->GetComponentInChildren<Text>()->text(text);
    label->localPosition({0, 2, -0.1f});
}
void Hero::ShowReduceLevel(int value) {
    _reduceLvDuring = LabelTime;
    ShowChange(transform->Find("ReduceLevel"), Lang(30510002, value));
}
void Hero::ShowAddLevel(int value) {
    _addLvDuring = LabelTime;
    ShowChange(transform->Find("AddLevel"), Lang(30510003, value));
}
void Hero::HideReduceLevel() {
    _reduceLvDuring = 0;
    transform->Find("ReduceLevel")->object->SetActive(false);
}
void Hero::HideAddLevel() {
    _addLvDuring = 0;
    transform->Find("AddLevel")->object->SetActive(false);
}
void Hero::MoveChangeLabels(float dt) {
    const auto rise = [&](float& time, const char* label) {
        if (time <= 0) return false;
        time = std::max(0.f, time - dt);
        transform->Find(label)->localPosition({0, 3 - time / LabelTime, -0.1f});
        return time == 0;
    };
    if (rise(_reduceLvDuring, "ReduceLevel")) HideReduceLevel();
    if (rise(_addLvDuring, "AddLevel")) HideAddLevel();
}

static const char* PraiseFor(int before, int level) {
    static constexpr const char* words[] = {"great", "perfect", "amazing", "fantastic"};
    return words[before >= 400 ? Random::Range(1, 4) : Clamp(level / 100, 1, 4) - 1];
}

void Hero::RefreshEquips(bool init) {
    const auto show = [&](std::initializer_list<int> which) {
        for (int i : which) equips[i]->SetActive(true);
    };
    const int level = mLevel(), stage = init ? 0 : std::max(equipLevel, level >= 200 ? 2 : level >= 100 ? 1 : 0);
    const int before = std::exchange(equipLevel, stage);
    if (init) {
        for (auto& piece : equips) piece->SetActive(false);
        levelTxt->localPosition({0, 2, 0});
        return;
    }
    if (level / 10 > _oldMLevel / 10) PlaySound("Upgrade");
    if (level / 100 > _oldMLevel / 100) {
        PlayEffect("PlayerUpgrade2");
        Info()->ShowEvaluation(PraiseFor(_oldMLevel, level));
    }
    if (stage == before) return;
    show({0, 1, 2});
    if (stage == 2) show({3});
    models->localScale(Vector3::one * (stage == 1 ? 1.25f : 1.5f));
    levelTxt->localPosition({0, stage == 1 ? 2.3f : 2.75f, 0});
}

}
