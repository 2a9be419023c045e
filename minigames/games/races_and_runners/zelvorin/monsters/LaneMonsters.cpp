#include "minigames/games/races_and_runners/zelvorin/monsters/LaneMonsters.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::AbstractMonsterAI::ForwardMode) { VALUES(Idle, Run, Spurt, TurnAround) }
DESCRIBE(ZelvorinEnter::AbstractMonsterAI::State) { VALUES(normal, accelerate, slowDown, spurt) }
DESCRIBE(ZelvorinEnter::AbstractMonsterAI, engine::Component) {
    FIELDS(runSpeed, VerticalSpeedStart, anim, toGroundEffectGo, toGroundTrans, addEffect, ContinuousHorizInput, fixTurnTimer)
    FIELDS(WeaponAreaBaseTransform, WeaponArea, hitEffectTransform, DieEffectTransform, textTransform, DieEffect, hpGo, percenAcce,
           acceTime)
    STATE(_forwardMode, state, igniteDistance, hp, totalHP, isDie, hpMode)
    METHODS(HitBehavior, CutHp, Jump, Downslide, StartSpurt, DealWithInput, AddNewHorizInput, SetState, SwitchForwardMode, GetCurrentSpeed)
    METHODS(CheckAvatarInWeaponArea)
}
DESCRIBE(ZelvorinEnter::MonsterRunAI, ZelvorinEnter::AbstractMonsterAI) { FIELDS(minChaseDistance) }
DESCRIBE(ZelvorinEnter::MonsterCarRunAI, ZelvorinEnter::AbstractMonsterAI) { FIELDS(projectileObjec, fireInterval, turnInterval) }
DESCRIBE(ZelvorinEnter::MonsterThiefAI, ZelvorinEnter::AbstractMonsterAI) { FIELDS(num) }
DESCRIBE(ZelvorinEnter::MonsterCarThiefAI, ZelvorinEnter::AbstractMonsterAI) {}
DESCRIBE(ZelvorinEnter::MonsterAI, ZelvorinEnter::AbstractMonsterAI) { FIELDS(isSlowDown, projectileObjec) }
DESCRIBE(ZelvorinEnter::AttackTrigger, engine::Component) {
    FIELDS(areaBaseTransform, weaponArea)
    STATE(Triggered)
}
DESCRIBE(ZelvorinEnter::AICtrItem, engine::Component) { FIELDS(inputs) }
DESCRIBE(ZelvorinEnter::monsterBullet, engine::Component) { FIELDS(force, lifetime) }

namespace ZelvorinEnter {

// ---- its life --------------------------------------------------------------------------------------------------------------------------

void AbstractMonsterAI::OnEnable() {
    hp = totalHP = Tables()->stageConfig->Row(GameMgr::Instance().ReturnInfoId()).monsterHp;
    if (HasBar() && hpGo && !hpMode) {
        hpMode = Instantiate(hpGo, transform);
        hpMode->transform->localPosition({0, 5, 0});
    }
    igniteDistance = Random::Range(35, 40);
    WeaponArea.z = float(Random::Range(45, 50));
}

void AbstractMonsterAI::Start() { PrevPosIdx = TargetPosIdx = SceneGen::NearestLane(transform->position().x); }

float AbstractMonsterAI::DistanceAhead() const { return AheadOfHero(*this); }

void AbstractMonsterAI::Update() {
    if (isDie) return;
    UpdateSteer();
    UpdateSpeedAndPosition();
    if (DistanceAhead() <= float(igniteDistance)) {
        if (_forwardMode != ForwardMode::Spurt) _forwardMode = ForwardMode::Run;
        if (anim && !anim->IsPlaying("Run") && _updownMode == UpDownMode::None && !turning) CrossFade("Run");
    }
    if (PlayerController::Instance && GameMgr::Instance().isPlaying) {
        if (CheckAvatarInWeaponArea(PlayerController::Instance->transform->position())) {
            PlayerController::Instance->isFire = true;
            PlayerController::Instance->Attack();
        }
        if (isAccelerate && (accelerateTime -= Time::frameTime()) < 0 && _updownMode == UpDownMode::None) EndAccelerate();
    }
    UpdateBehiv();
}

bool AbstractMonsterAI::CheckAvatarInWeaponArea(Vector3 position) const {
    return WeaponAreaBaseTransform && WeaponRegion::Before(WeaponAreaBaseTransform->position(), WeaponArea).Holds(position);
}

void AbstractMonsterAI::HitBehavior(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    if (isDie) return;
    CutHp(cutNum, hitEffect, dieEffect);
    if (isAccelerate) return;
    isAccelerate = true;
    state = State::accelerate;
    accelerateTime = acceTime;
}

void AbstractMonsterAI::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    if (isDie) return;
    hp -= cutNum;
    PlaceEffect(hitEffect, (hitEffectTransform ? hitEffectTransform : transform)->position());
    if (!textTransform) textTransform = transform;
    if (auto bar = hpMode ? hpMode->GetComponent<MonsterHP>() : nullptr) bar->UpdateMonsterHP(float(hp) / float(std::max(totalHP, 1)));
    if (hp < 0) Die(dieEffect);
}

void AbstractMonsterAI::Die(Ref<SceneObject> dieEffect) {
    PlayerController::Instance->StartKillMonsterEvent();
    SceneControl::Instance->AddKillNum(MonsterBodyType::Normal, 2);
    CoinEffect();
    isDie = true;
    PlaceEffect(dieEffect ? dieEffect : DieEffect, (DieEffectTransform ? DieEffectTransform : transform)->position());
    Destroy(object);
}
void AbstractMonsterAI::CoinEffect() {
    if (ShowDynamicTextMgr::Instance) ShowDynamicTextMgr::Instance->ShowCoinEffect(transform);
}

// ---- running ---------------------------------------------------------------------------------------------------------------------------

void AbstractMonsterAI::CrossFade(const std::string& animName, const std::string& next, float fade) {
    if (!anim) return;
    anim->CrossFade(animName, anim->Clip(animName).length / 4);
    if (!next.empty()) anim->CrossFadeQueued(next, fade);
}

float AbstractMonsterAI::GetCurrentSpeed() const {
    const float speed = float(runSpeed);
    if (_updownMode != UpDownMode::None) return speed * 0.9f;
    if (_forwardMode == ForwardMode::Spurt) return 200;
    return state == State::accelerate ? speed * percenAcce
           : state == State::slowDown ? speed * 0.5f
           : state == State::spurt    ? speed * 2.5f
                                      : speed;
}

void AbstractMonsterAI::UpdateSpeedAndPosition() {
    if (_forwardMode == ForwardMode::Idle || _forwardMode == ForwardMode::TurnAround) return;
    const float step = Time::frameTime();
    Vector3 at = transform->position();
    const float ahead = GetCurrentSpeed() * step, ground = GroundBelow(at);
    if (_updownMode == UpDownMode::JumpUp) {
        VerticalSpeed -= Gravity * step;
        at.y += VerticalSpeed * step;
        if (VerticalSpeed <= 0) _updownMode = UpDownMode::Dropping;
    } else if (!VerticalInited) {
        VerticalInited = true;
        at.y = ground;
    } else if (at.y > ground + 0.2f) {
        VerticalSpeed -= Gravity * step;
        at.y = std::max(at.y + VerticalSpeed * step, ground);
        if (anim && !anim->IsPlaying("Fall")) CrossFade("Fall");
        _updownMode = UpDownMode::Dropping;
    } else {
        VerticalSpeed = 0;
        at.y = ground;
        if (_updownMode == UpDownMode::Dropping) {
            CrossFade("Roll", "Run", 0.5f);
            if (addEffect) Destroy(addEffect);
            PlaceEffect(toGroundEffectGo, (toGroundTrans ? toGroundTrans : transform)->position());
        }
        _updownMode = UpDownMode::None;
    }
    transform->position({at.x, at.y, at.z + ahead});
    constexpr float Lost = 50;  // so deep below the hero: it has run off the end of the road
    if (PlayerController::Instance && at.y < PlayerController::Instance->transform->position().y - Lost) Destroy(object);
}

void AbstractMonsterAI::StopRunning() {
    _forwardMode = ForwardMode::Idle;
    CrossFade("Show_01");
    state = State::normal;
    isAccelerate = false;
}

void AbstractMonsterAI::Jump(float SpecifiedVerticalSpeed) {
    if (_updownMode != UpDownMode::None) return;
    const bool thrown = SpecifiedVerticalSpeed > 1;
    _updownMode = UpDownMode::JumpUp;
    CrossFade(thrown ? "BigJump" : "Jump");
    VerticalSpeed = thrown ? SpecifiedVerticalSpeed : VerticalSpeedStart * Gravity * (anim ? anim->Clip("Jump").length : 0);
}
void AbstractMonsterAI::Downslide() { CrossFade("Downslide", "Run"); }

Routine AbstractMonsterAI::StopSpurt(float spurtTime) {
    state = State::spurt;
    co_await Seconds(spurtTime);
    state = State::normal;
}

// ---- changing lanes --------------------------------------------------------------------------------------------------------------------

void AbstractMonsterAI::AddNewHorizInput(int v) {
    if (int(HorizInputQueue.size()) < ContinuousHorizInput) HorizInputQueue.push_back(v);
}
void AbstractMonsterAI::DealWithInput(InputMove direction) {
    switch (direction) {
    case InputMove::Up: return Jump(0);
    case InputMove::Down: return Downslide();
    case InputMove::Left: return AddNewHorizInput(-1);
    case InputMove::Right: return AddNewHorizInput(1);
    default: return;
    }
}

void AbstractMonsterAI::UpdateSteer() {
    const auto& lanes = SceneGen::listLane;
    if (!turning && !HorizInputQueue.empty()) {
        const int d = HorizInputQueue.front(), wanted = TargetPosIdx + d;
        if (wanted < 0 || wanted >= lanes.count()) return HorizInputQueue.clear();
        TargetPosIdx = wanted;
        turning = true;
        TurningTimer = 0;
        const bool flies = _updownMode != UpDownMode::None;
        CrossFade(d < 0 ? flies ? "Jump_TurnLeft" : "TurnLeft" : flies ? "Jump_TurnRight" : "TurnRight", "Run");
    }
    if (!turning) return;
    TurningTimer += Time::frameTime();
    const float share = Clamp01(TurningTimer / fixTurnTimer);
    const Vector3 at = transform->position();
    transform->position({Lerp(lanes[PrevPosIdx].x, lanes[TargetPosIdx].x, share), at.y, at.z});
    if (share < 1) return;
    PrevPosIdx = TargetPosIdx;
    HorizInputQueue.pop_front();
    turning = false;
}

void AICtrItem::OnTriggerEnter(Ref<Collider> other) {
    const auto monster = other->object->layer == Layer::MonsterAI ? other->object->GetComponent<AbstractMonsterAI>() : nullptr;
    if (monster && !inputs.empty()) monster->DealWithInput(inputs[Random::Range(0, inputs.count())]);
}

// ---- the kinds -------------------------------------------------------------------------------------------------------------------------

void MonsterRunAI::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    AbstractMonsterAI::CutHp(cutNum, hitEffect, dieEffect);
    CoinEffect();
}
void MonsterRunAI::UpdateBehiv() {
    if (state == State::slowDown && DistanceAhead() <= float(minChaseDistance)) state = State::normal;
}

void MonsterCarRunAI::UpdateBehiv() {
    if (_forwardMode == ForwardMode::Idle || !PlayerController::Instance) return;
    if ((cdTurn -= Time::frameTime()) <= 0) {
        cdTurn = turnInterval;
        const int hero = PlayerController::Instance->GetPrevPosIdx();
        if (hero != PrevPosIdx) AddNewHorizInput(hero < PrevPosIdx ? -1 : 1);
    }
    if ((cdTime -= Time::frameTime()) > 0) return;
    cdTime = fireInterval;
    PlaceEffect(projectileObjec, transform->position() + Vector3(0, 2, 0));
}

void MonsterThiefAI::CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) {
    const bool loses = num > 0 && ++shotNum % num == 0;
    AbstractMonsterAI::CutHp(cutNum, hitEffect, dieEffect);
    if (loses) CoinEffect();
}

void MonsterAI::UpdateBehiv() {
    if (!Input::KeyDown(Key::M) || !projectileObjec) return;
    auto thrown = PlaceEffect(projectileObjec, transform->position());
    if (auto body = thrown->GetComponent<RigidBody>()) body->velocity((Vector3::up * 0.3f - Vector3::forward) * 3);
    Destroy(thrown, 3);
}

void AttackTrigger::Update() {
    if (Triggered || !areaBaseTransform || !PlayerController::Instance) return;
    const Vector3 base = areaBaseTransform->position(), hero = PlayerController::Instance->transform->position();
    Triggered = std::abs(hero.x - base.x) <= weaponArea.x / 2 && hero.y >= base.y - 3 && hero.y <= base.y + weaponArea.y &&
                hero.z >= transform->position().z;
}

Routine monsterBullet::End() {
    co_await Seconds(lifetime);
    Destroy(object);
}

}
