#include "minigames/games/races_and_runners/celdomar/Player.h"
#include "engine/draw/screen.h"
#include "engine/ui/canvas.h"
#include "minigames/games/races_and_runners/celdomar/Props.h"
#include "minigames/games/races_and_runners/celdomar/Views.h"

using namespace engine;

DESCRIBE(Celdomar::Player, Component) {
    FIELDS(Fx_BadSmell, Fx_BestSkin, Fx_AddMan, Fx_MinusMan, Fx_Drool, Fx_Cry, Fx_Foam, Fx_Tixvdao, Fx_RemoveMao, Hairs, moveSpeedZ_1,
           moveSpeedZ_2, moveSpeedZ_3, moveSpeedZ_4, moveSpeedZ_5, maxRotate, maxMouseDistance, rotateBackTime)
    STATE(curHp, _playerMove, _Animator, isTizi, isTiziFly, isSpring, isFoam, isHuanyi, isJiaoBu, isHitMan, isFinish, isDead, InitPosition,
          InitRotation)
    ALIAS(IsTizi, isTizi)
    ALIAS(IsTiziFly, isTiziFly)
    ALIAS(IsSpring, isSpring)
    ALIAS(IsFoam, isFoam)
    ALIAS(IsHuanyi, isHuanyi)
    ALIAS(IsJiaoBu, isJiaoBu)
    ALIAS(IsHitMan, isHitMan)
    ALIAS(IsFinish, isFinish)
    ALIAS(IsDead, isDead)
    VIEWS(CurCleanLayer, CurLevelEnter, MAXRotate, RotateBackTime, MAXMouseDistance, MoveSpeedZ)
    METHODS(Init, ReSet, startRun, OnAddHp, OnAddHp_Diandongdao, Hide_Diandongdao, OnAddHp_FoamDoor, OnAddHp_Huanyi, OnJiaoBu, OnHitMan,
            OnTizi, OnSpring, OnSpring_Over, OnTiziFly, OnTiziFlyOver, OnTurnAround, OnTurnAroundOver, OnFinish)
}

namespace Celdomar {

// ---- ready, run, stop -----------------------------------------------------------------------------------------------------------

void Player::Init() {
    _playerMove = GetComponent<PlayerMove>();
    _Animator = GetComponentInChildren<Animator>();
    InitPosition = transform->position();
    InitRotation = transform->eulerAngles();
    ReSet();
    PlaceBar(true);
}

void Player::ReSet() {
    CancelCalls("Hide_Diandongdao");
    StopAllRoutines();
    for (auto& fx : {Fx_BadSmell, Fx_BestSkin, Fx_AddMan, Fx_MinusMan, Fx_Drool, Fx_Cry, Fx_Foam}) fx->Stop();
    Hide_Diandongdao();
    isTizi = isTiziFly = isSpring = isFoam = isHuanyi = isJiaoBu = isHitMan = isFinish = isDead = false;
    for (auto& moved : {transform, Model()}) Tweens::KillTarget(moved);
    transform->SetPlace(InitPosition, Quaternion::Euler(InitRotation));
    Model()->localPosition({});
    auto body = GetComponent<RigidBody>();
    body->isKinematic(true);
    body->useGravity(true);
    GetComponent<CapsuleCollider>()->enabled(true);

    auto level = CurLevelEnter();
    level->mHpTipMgr->CancelCalls("showTipSingle");
    level->mHpBar->object->SetActive(false);
    FollowCamera::Instance->SetTarget(transform->Find("MatchTarget"), true);
    curlevelSI = StaticPool::Get<LevelStatic>()->GetByKey(level->curLv);
    curHp = curlevelSI->InitialScore();
    UpdateSkin();
    UpdateHair(false);
    ShowScore();
    level->mHpBar->setTarget(float(curlevelSI->WinScore()), float(curlevelSI->Suit5Score()));
    _playerMove->ReSet();
    _Animator->Rebind();
    _Animator->Play("idle");
    _Animator->SetFloat("idleType", CurCleanLayer() > 2 ? 0.5f : 0);
}

void Player::startRun() {
    GetComponent<RigidBody>()->isKinematic(false);
    Ani_OnRuning();
    CurLevelEnter()->mHpBar->object->SetActive(true);
}

void Player::Stop() {
    StopAllRoutines();
    for (auto& moved : {transform, Model()}) Tweens::KillTarget(moved);
    _playerMove->dead();
}

void Player::Update() {
    if (!_playerMove) return;
    const bool runs = CurLevelEnter()->mGameState == GameState::Playing;
    if (runs) _playerMove->OnUpdate(Ref(this));
    PlaceBar(!runs);
}
void Player::FixedUpdate() {
    if (_playerMove && CurLevelEnter()->mGameState == GameState::Playing) _playerMove->OnFixedUpdate(Ref(this));
}

void Player::PlaceBar(bool isnow) {
    auto level = CurLevelEnter();
    if (!level->mHpBar) return;
    auto bar = As<RectTransform>(level->mHpBar->transform);
    auto place = PointOnCanvas(level->GameCamera(), level->Hud(), bar, transform->position());
    if (!place) return;
    const Vector2 goal = *place + Vector2(0, 360) * (level->Hud()->rect().height / 1280);
    bar->anchoredPosition(isnow ? goal : Vector2::Lerp(bar->anchoredPosition(), goal, 2 * Time::frameTime()));
}

// ---- the score, and how she looks --------------------------------------------------------------------------------------------------

int Player::CurCleanLayer() const {
    const int from[] = {curlevelSI->Suit5Score(), curlevelSI->Suit4Score(), curlevelSI->Suit3Score(), curlevelSI->Suit2Score()};
    for (int i = 0; i < 4; ++i)
        if (curHp >= from[i]) return 5 - i;
    return 1;
}

float Player::MoveSpeedZ() const {
    const int speeds[] = {moveSpeedZ_1, moveSpeedZ_2, moveSpeedZ_3, moveSpeedZ_4, moveSpeedZ_5};
    return float(speeds[CurCleanLayer() - 1]);
}

float Player::MAXMouseDistance() const {
    constexpr float OnNarrowScreens = 230;
    const int widths = Screen::width / 720;
    return widths ? maxMouseDistance * float(widths) : OnNarrowScreens;
}

void Player::UpdateSkin() {
    const int models[] = {curlevelSI->Suit1Model(), curlevelSI->Suit2Model(), curlevelSI->Suit3Model(), curlevelSI->Suit4Model(),
                          curlevelSI->Suit5Model()};
    const int skin = models[CurCleanLayer() - 1];
    // A skin's pieces sit on several bones.
    for (auto& piece : Model()->Find("girl")->GetComponentsInChildren<Transform>(true))
        if (piece->name().starts_with("Pifu0")) piece->object->SetActive(piece->name() == Format("Pifu0{}", skin));
    Fx_BadSmell->object->SetActive(skin == 1);
    Fx_BestSkin->object->SetActive(skin > 4);
}

void Player::UpdateHair(bool needAni) {
    const int step = curlevelSI->Suit5Score() / 10;
    int gone = 10;
    while (gone > 0 && step * gone > curHp) --gone;
    for (int i = 0; i < Hairs.count(); ++i) {
        const bool goes = i < gone && Hairs[i]->activeSelf();
        Hairs[i]->SetActive(i >= gone);
        if (goes && needAni) Instantiate(Fx_RemoveMao, Hairs[i]->transform->position(), Quaternion::identity, transform->parent());
    }
}

void Player::ShowScore() { CurLevelEnter()->mHpBar->SetupHp(float(curHp), float(curlevelSI->Suit5Score()), CurCleanLayer()); }

void Player::Ani_OnRuning() {
    const float blends[] = {0, 0.06f, 0.12f, 0.17f, 0.23f};
    _Animator->Play("run");
    _Animator->SetFloat("Blend", blends[CurCleanLayer() - 1]);
}

void Player::OnAddHp(int hp, float totalTime) {
    curHp += hp;
    auto level = CurLevelEnter();
    if (totalTime > 0) level->mHpTipMgr->showTipReseating(transform, hp, totalTime);
    else level->mHpTipMgr->showTipNormal(transform, hp);
    ShowScore();
    if (curHp > 0) {
        UpdateSkin();
        UpdateHair(true);
        if (!isTiziFly && !isSpring) Ani_OnRuning();
        return;
    }
    isDead = true;
    Stop();
    _Animator->SetTrigger("die");
    SoundManager::Instance->PlayLose();
    level->Settlement(false);
}

// ---- props ---------------------------------------------------------------------------------------------------------------------
// Each holds her for a while. Her score changes at its end; a reset before that drops the change.

Tween Player::Glide(Vector3 to, float seconds) {
    Tweens::KillTarget(transform);
    return Tweens::MoveTo(transform, {to.x, transform->position().y, to.z}, seconds);
}
void Player::Begin(RoutineHandle& sequence, Routine steps) {
    StopRoutine(sequence);
    sequence = StartRoutine(std::move(steps));
}

void Player::OnAddHp_Diandongdao(int hp) {
    SoundManager::Instance->PlayBuff_common();
    Fx_Tixvdao->SetActive(true);
    CallLater("Hide_Diandongdao", 1.2f);
    OnAddHp(hp, 1.2f);
}

void Player::OnAddHp_FoamDoor(int hp, Ref<FoamDoor> foamDoor) { Begin(Sq_FoamDoor, InFoam(hp, foamDoor)); }
Routine Player::InFoam(int hp, Ref<FoamDoor> foamDoor) {
    SoundManager::Instance->PlayBuff_common();
    isFoam = true;
    Glide(foamDoor->getFoamPos(), 0.5f);
    co_await Seconds(0.5f);
    _Animator->Play("FoamDoor");
    co_await Seconds(1);
    isFoam = false;
    Fx_Foam->Play();
    OnAddHp(hp, 2);
}

void Player::OnAddHp_Huanyi(int hp, Ref<HuanYi> huanYi) { Begin(Sq_Huanyi, Changing(hp, huanYi)); }
Routine Player::Changing(int hp, Ref<HuanYi> huanYi) {
    isHuanyi = true;
    Glide(huanYi->transform->position(), 0.5f);
    co_await Seconds(0.5f);
    _Animator->Play("FoamDoor");
    co_await Seconds(0.5f);
    isHuanyi = false;
    (hp < 0 ? Fx_Cry : Fx_Drool)->Play();
    if (hp < 0) SoundManager::Instance->PlayDebuff_locker_room();
    else SoundManager::Instance->PlayBuff_locker_room();
    OnAddHp(hp, -1);
}

void Player::OnJiaoBu(int hp, Ref<JiaoBuPart> jiaoBuPart) { Begin(Sq_JiaoBu, Rolling(hp, jiaoBuPart)); }
Routine Player::Rolling(int hp, Ref<JiaoBuPart> lane) {
    auto body = GetComponent<RigidBody>();
    isJiaoBu = true;
    body->isKinematic(true);
    GetComponent<CapsuleCollider>()->enabled(false);
    Tweens::LocalMoveTo(Model(), {-1.1f, 0, 0}, 0.5f);
    Glide(lane->getStartPos(), 0.5f);
    co_await Seconds(0.5f);
    _Animator->SetTrigger("rollStart");
    co_await Seconds(0.2f);
    if (hp < 1) SoundManager::Instance->PlayDebuff_zhanmaotang();
    else SoundManager::Instance->PlayBuff_common();
    _Animator->SetTrigger("roll");
    Callback<void()> passHairs = [lane, self = transform] { lane->onFreshMao(self->position()); };
    Glide(lane->getEndPos(), 3).SetEase(Ease::Linear).OnUpdate(passHairs);
    co_await Seconds(3);
    _Animator->SetTrigger("rollEnd");
    Tweens::LocalMoveTo(Model(), {}, 0.5f);
    co_await Seconds(0.5f);
    Glide(lane->getLeavePos(), 0.5f);
    co_await Seconds(0.5f);
    isJiaoBu = false;
    body->isKinematic(false);
    GetComponent<CapsuleCollider>()->enabled(true);
    OnAddHp(hp, -1);
}

void Player::OnHitMan(int hp, Ref<ManBuff>) { StartRoutine(Hit(hp)); }
Routine Player::Hit(int hp) {
    if (hp < 1) SoundManager::Instance->PlayDebuff_dirty_man();
    else SoundManager::Instance->PlayBuff_clean_man();
    isHitMan = true;
    _Animator->SetTrigger("behit");
    (hp < 0 ? Fx_MinusMan : Fx_AddMan)->Play();
    co_await Seconds(1);
    isHitMan = false;
    OnAddHp(hp, -1);
}

void Player::OnSpring() {
    SoundManager::Instance->PlayTrigger_spring();
    _playerMove->Jump(Ref(this));
    _Animator->SetFloat("Blend", 0.28f);
}
void Player::OnSpring_Over() {
    isSpring = false;
    Ani_OnRuning();
}
void Player::OnTiziFly() {
    _playerMove->TiziFly(Ref(this));
    _Animator->SetFloat("Blend", 0.28f);
}
void Player::OnTiziFlyOver() {
    isTiziFly = false;
    Ani_OnRuning();
}

void Player::OnFinish(Vector3 endPos, Ref<Finish> finishsc) { StartRoutine(Finishing(endPos, finishsc)); }
Routine Player::Finishing(Vector3 endPos, Ref<Finish> finish) {
    auto body = GetComponent<RigidBody>();
    isFinish = true;
    if (curHp >= curlevelSI->WinScore()) CeldomarEnter::Instance()->WinIsSure();
    body->useGravity(false);
    body->isKinematic(true);
    Tweens::MoveTo(transform, endPos, 2);
    co_await Seconds(2);
    const bool won = curHp >= curlevelSI->WinScore();
    if (won) finish->playFx();
    _Animator->SetTrigger(won ? "win" : "idle");
    CurLevelEnter()->Settlement(won);
}

}
