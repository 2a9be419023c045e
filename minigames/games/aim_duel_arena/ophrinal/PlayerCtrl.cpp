#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/EnemyCtrl.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"

using namespace engine;

DESCRIBE(Ophrinal::VirtualInputMoveDirection, Component) {
    FIELDS(touchBg, touchTracker, touchGuide, deadZone)
    STATE(touchTrackerRect, limitRadius, pointerDown_RecordPos, canvas)
    METHODS(GetDirection, GetLenPercent, ResetTrackerAlpha, ResetTrackerPos)
}
DESCRIBE(Ophrinal::PlayerCtrl, Ophrinal::Fighter) {
    FIELDS(MaxSpeed, MaxHp, mAtk)
    STATE(virtualInputMoveDirection, mSpeed, mHp, fx_Blood, mEnemyArr, mEnemyIndex, isGameOverAning, GameOverAni_Target, haskey, keyObj,
          mCurFireRate)
    METHODS(initPlayerData, CheckAllDead, checkFireRate, MoveToTarget, atkEvent, StepsSound, ReSet, GameBack, GameOver)
}

namespace Ophrinal {

// ---- the joystick --------------------------------------------------------------------------------------------------------------

void VirtualInputMoveDirection::Awake() {
    canvas = GetComponentInParent<Canvas>();
    touchTrackerRect = touchTracker->rectTransform();
    ResetTrackerAlpha(0);  // not in Start: a finger that is down already presses it sooner
}

void VirtualInputMoveDirection::Start() { limitRadius = touchBg->rectTransform()->rect().width * 0.5f; }

void VirtualInputMoveDirection::OnPointerDown(PointerEvent& e) {
    if (auto level = Level(); level->isChooseing) {
        touchGuide->SetActive(false);
        ResetTrackerAlpha(1);
        level->chooseOver();
    }
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform), e.position, {}, local);
    touchBg->rectTransform()->anchoredPosition(local);
    pointerDown_RecordPos = e.position;
}

void VirtualInputMoveDirection::OnDrag(PointerEvent& e) {
    const Vector2 delta = (e.position - pointerDown_RecordPos) / canvas->scaleFactor();
    const float length = delta.length();
    if (length / limitRadius <= deadZone) return;
    touchTrackerRect->anchoredPosition(length > limitRadius ? delta * (limitRadius / length) : delta);
}

void VirtualInputMoveDirection::ResetTrackerAlpha(float a) {
    touchTracker->alpha(a);
    touchBg->alpha(a);
}

void VirtualInputMoveDirection::ResetTrackerPos() {
    touchTrackerRect->anchoredPosition({});
    touchBg->rectTransform()->anchoredPosition({});
}

// ---- the player ----------------------------------------------------------------------------------------------------------------

constexpr float Reach = 2;

void PlayerCtrl::Start() {
    Fighter::Start();
    isGameOverAning = haskey = false;
    Listen(EventDefine::Battle_Reset, &PlayerCtrl::ReSet);
    Listen(EventDefine::Battle_Back, &PlayerCtrl::GameBack);
}

void PlayerCtrl::initPlayerData(float hp, float speed) {
    MaxSpeed = mSpeed = speed;
    MaxHp = mHp = hp;
}

void PlayerCtrl::Update() {
    if (isDead || Level()->isChooseing) return;
    Move();
    Strike();
}

void PlayerCtrl::Move() {
    if (!virtualInputMoveDirection)
        virtualInputMoveDirection = LevelPart("Canvas/VirualInputMoveDirection")->GetComponent<VirtualInputMoveDirection>();
    Vector3 way = (GameOverAni_Target - transform->position()).normalized();
    if (!isGameOverAning) {
        const Vector2 d = virtualInputMoveDirection->GetDirection();
        way = {d.x, 0, d.y};
    }
    way.y = 0;
    const bool runs = std::abs(way.x) > 0.5f || std::abs(way.z) > 0.5f;
    mRigidbody->velocity(runs ? way * mSpeed : Vector3::zero);
    if (runs) transform->LookAt(transform->position() + way);
    if (auto now = mAtor->CurrentState(); now.IsName("Attack") && now.normalizedTime < 0.9f) return;
    mSpeed = MaxSpeed;
    mAtor->Play(runs ? "Run" : "Idle");
}

void PlayerCtrl::Strike() {
    if (mEnemyArr.empty())
        for (auto& enemy : FindAllByTag("Enemy")) mEnemyArr.Add(enemy->GetComponent<EnemyCtrl>());
    if (!checkFireRate()) return;
    for (int i = 0; i < mEnemyArr.count(); ++i) {
        auto& enemy = mEnemyArr[i];
        if (enemy->isDead || Vector3::Distance(enemy->transform->position(), transform->position()) >= Reach) continue;
        mEnemyIndex = i;
        mSpeed = MaxSpeed / 3 * 2;
        mAtor->Play("Attack");
    }
}

void PlayerCtrl::atkEvent() {
    AudioManager::audioPlay()->AS_Attack->Play();
    mSpeed = MaxSpeed;
    mEnemyArr[mEnemyIndex]->BeAtk(mAtk, transform->position());
}

void PlayerCtrl::StepsSound() { AudioManager::audioPlay()->AS_Foot->Play(); }

void PlayerCtrl::BeAtk(float atk, Vector3 from) {
    if (isDead) return;
    if (!fx_Blood) fx_Blood = transform->Find("Blood")->GetComponent<ParticleSystem>();
    fx_Blood->Play();
    mHp -= atk;
    if (mHp > 0) return;
    FallLimp((transform->position() - from).normalized() * 15 + Vector3::up * 30);
    AudioManager::audioPlay()->AS_Death->Play();
    CallLater("GameOver", 2);
}

bool PlayerCtrl::CheckAllDead() {
    return std::ranges::all_of(mEnemyArr, [](auto& enemy) { return enemy->isDead; });
}

void PlayerCtrl::OnTriggerEnter(Ref<Collider> other) {
    if (other->name() != "TriggerPlace" || isGameOverAning || Level()->isChooseing || !CheckAllDead()) return;
    isGameOverAning = true;
    Level()->OnGameEndAni();
}

void PlayerCtrl::GameBack() {
    LevelPart("Canvas")->GetComponent<UiRaycaster>()->enabled(false);
    LevelPart("Canvas/VirualInputMoveDirection")->SetActive(false);
}

void PlayerCtrl::GameOver() {
    GameBack();
    if (auto entry = OphrinalEnter::Instance(); !entry->finished()) entry->Lose();  // the host may have been faster
}

void PlayerCtrl::ReSet() {
    CancelCalls();
    LevelPart("Canvas")->GetComponent<UiRaycaster>()->enabled(true);
    LevelPart("Canvas/VirualInputMoveDirection")->SetActive(true);
    StandUp();
    haskey = isGameOverAning = false;
    mSpeed = MaxSpeed;
    mHp = MaxHp;
}

}
