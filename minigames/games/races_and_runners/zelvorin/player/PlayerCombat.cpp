#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

namespace ZelvorinEnter {
using State = CameraFollow::State;

Ref<Monster> PlayerController::RayCastMonster(float length) const {
    const auto hit = Physics::Raycast(transform->position() + Vector3::up, Vector3::forward, length, Layer::MonsterAILayer);
    const auto monster = hit ? hit.object->GetComponent<Monster>() : nullptr;
    return monster && !monster->isDie ? monster : nullptr;
}

void PlayerController::StopAtMonster() {
    if (_forwardMode != ForwardMode::Run || _updownMode != UpDownMode::None || !RayCastMonster(stopLength)) return;
    _forwardMode = ForwardMode::Idle;
    CrossFadeAnimation("Stand");
    CameraFollow::Instance->SetCameraState(State::backOff);
}

// ---- striking --------------------------------------------------------------------------------------------------------------------------

void PlayerController::UpdateAttackQueue() {
    if (Time::gameTime() < curAttackTime + attackIntervalTime) return;
    if (_forwardMode == ForwardMode::Attack || _forwardMode == ForwardMode::AttackSprint || _updownMode != UpDownMode::None) return;
    isBackOff = false;
    StopRoutine(goBackRunCoroutine);  // it runs on when this is over
    if (auto monster = RayCastMonster(attackLength)) {
        curAttackTime = Time::gameTime();
        ++attackBounsNum;
        CameraFollow::Instance->SetCameraState(State::attack);
        const bool far = monster->transform->position().z - transform->position().z > sprintMinLength;
        _forwardMode = far ? ForwardMode::AttackSprint : ForwardMode::Attack;
        StopRoutine(attackCorotinue);
        attackCorotinue = StartRoutine(Strike(monster));
        return CheckCombo();
    }
    anim->Rewind("Attack_01");  // a clip that still plays would not begin anew, nor fire
    CrossFadeAnimation("Attack_01");
    PlaySound(0);
    Queue("Run", 0.3f);
    attackBounsNum = 0;
    _forwardMode = ForwardMode::Run;
    CameraFollow::Instance->SetCameraState(State::normal);
}

Routine PlayerController::Strike(Ref<Monster> monster) {
    co_await NextFrame();
    if (comboAnimStructs.empty()) co_return;
    const int i = attackBounsNum % comboAnimStructs.count();
    const ComboAnimStruct& move = comboAnimStructs[i];
    const std::string clip = move.clip->name();
    const float seconds = LengthOf(clip);
    PlaySound(i + 1);
    CrossFadeAnimation(clip, true, true);
    Queue("Stand", 0.2f);
    PlayEffect(move.effect, move.effectPos);
    auto hit = [&] {  // a bullet may have been faster
        if (monster && !monster->isDie) monster->BeAttack(attackDamage, i + 1, {this, &PlayerController::ResetPlayerStatue});
        else ResetPlayerStatue(true);
    };
    if (_forwardMode == ForwardMode::Attack) {
        co_await NextFrame();
        co_await Played(0);
        hit();
    }
    if (_forwardMode != ForwardMode::AttackSprint) co_return;

    const Vector3 start = transform->position();
    if (!monster) co_return ResetPlayerStatue(true);
    const Vector3 there = monster->transform->position(), goal(there.x, start.y, there.z - sprintMinLength);
    bool struck = false;
    for (float elapsed = 0; elapsed <= seconds;) {
        elapsed += Time::frameTime();
        if (monster && monster->transform->position().z - transform->position().z > sprintMinLength + 1) {
            const Vector3 at = Vector3::Lerp(start, goal, Clamp01(moveCurve.Evaluate(elapsed / seconds)));
            transform->position({0, at.y, at.z});
        }
        co_await NextFrame();
        co_await Played(0);
        if (struck || elapsed < seconds - 0.5f) continue;
        struck = true;
        hit();
    }
}

// A spring board throws it: the dash would hold it at its height.
void PlayerController::EndStrike() {
    StopRoutine(attackCorotinue);
    if (_forwardMode == ForwardMode::Attack || _forwardMode == ForwardMode::AttackSprint) _forwardMode = ForwardMode::Run;
}

void PlayerController::ResetPlayerStatue(bool isDie) {
    if (!GameMgr::Instance().isPlaying) return;
    _forwardMode = isDie ? ForwardMode::Run : ForwardMode::Idle;
    Queue(isDie ? "Run" : "Stand", 0.3f);
    CameraFollow::Instance->SetCameraState(State::normal);
}

void PlayerController::CheckCombo() {
    ++iCombo;
    lastComboTime = Time::gameTime();
    if (GuideMgr::Instance().IsFinishGuide(GuideStep::SoliderOver)) ShowDynamicTextMgr::Instance->ShowCombo(iCombo);
}

void PlayerController::StartKillMonsterEvent() {
    KillMonsterEvent();
    isFire = false;
}

void PlayerController::PlaySound(int indexId) {
    if (indexId >= 0 && indexId <= 4) Play(SoundType(int(SoundType::Attack_00) + indexId));
}
void PlayerController::PlayEffect(Ref<SceneObject> effect, Ref<Transform> tf) {
    if (effect) Instantiate(effect, transform)->transform->position((tf ? tf : transform)->position());
}

// ---- sliding back ----------------------------------------------------------------------------------------------------------------------

void PlayerController::BackOff() {
    if (isBackOff || _updownMode != UpDownMode::None) return;
    isBackOff = true;
    curBackOffTime = 0;
    StopRoutine(goBackRunCoroutine);
    StopRoutine(attackCorotinue);
    _forwardMode = ForwardMode::BackOff;
    CameraFollow::Instance->SetCameraState(State::backOff);
    Play(SoundType::SliderBack);
    CrossFadeAnimation("Back");
    backOffTime = LengthOf("Back");
    Queue("Stand", 0.25f);
}

void PlayerController::UpdateBackOff() {
    if (_forwardMode != ForwardMode::BackOff || (curBackOffTime += Time::frameTime()) < backOffTime) return;
    _forwardMode = ForwardMode::Idle;
    isBackOff = false;
    goBackRunCoroutine = StartRoutine(RunAgain());
}
Routine PlayerController::RunAgain() {
    co_await Seconds(backWaitTime);
    _forwardMode = ForwardMode::Run;
    CameraFollow::Instance->SetCameraState(State::normal);
    CrossFadeAnimation("Run");
}

}
