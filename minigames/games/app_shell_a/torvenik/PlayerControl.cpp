#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"
#include "engine/animation/tween.h"
#include "engine/device/haptics.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/games/app_shell_a/torvenik/AiBullet.h"
#include "minigames/games/app_shell_a/torvenik/MyEnemyVision.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

DESCRIBE(TorvenikEnter::HealthBar, engine::Component) {
    FIELDS(fill)
    STATE(maximum, value)
}
DESCRIBE(TorvenikEnter::PlayerControl, engine::Component) {
    FIELDS(playerList, mCamera, uiPlayerCamera, teachCamera, moveObj, rayPoint, playerAnim, startMoveSpeed, addMoveSpeed, sensitivity)
    FIELDS(offsetTime, attackHit, attackHitPoint, myEnemyVision, visionDes, hpPoint2, healthBar, DAMAGE_REDUCESlider, bloodLossParent)
    FIELDS(pathFollower, invincibleTime, baohuzhao, trailRendererList, showHpType, hpIconList, hpNumText, recoveryTime, moveDirection)
    STATE(invincible, gameStart, gameOver, dieBool, gameResult, resultBool, stopBool, moveBoolIng, moveSpeed, endPoint, desObst)
    STATE(bloodVolume, maxbloodVolume, attackNum, ATK_UP, REWARD_UP, DAMAGE_REDUCE, ATK_HIKE, skill_1, skill_3, skill_5, skill_6, skill_7)
    STATE(otherHp, otherHpMax, obstacles)
    STATICS(instance)
    METHODS(Init, Recovery, TestGameOver, Attack, ReduceBloodVolume, Die, BeReborn, AddOtherHp, RaycastHit, QuMoveObj, PlayAnim)
    METHODS(UiPlayerCameraDepth, CreateItemEfPool, StartRun, ShowTail, ShowPlayerObj)
}
DESCRIBE(TorvenikEnter::PlayerTrigger, engine::Component) { FIELDS(playerControl) }
DESCRIBE(TorvenikEnter::PlayerFrameEvent, engine::Component) { METHODS(CreateItemEfPool, AttackBack) }

namespace TorvenikEnter {

static constexpr Vector3 CameraPlace = {0, 12.7f, -4.3f}, CameraTurn = {67, 0, 0};

void HealthBar::Set(float full, float left) {
    maximum = std::max(int(full), 1);
    value = Clamp(int(left), 0, maximum);
    if (fill) fill->localScale({float(value) / float(maximum), 1, 1});
}

// ---- before a level --------------------------------------------------------------------------------------------------------------

void PlayerControl::Start() {
    constexpr float WideView = 68;
    Recovery();
    if (App::instance->longScreen)
        for (auto& camera : {mCamera, uiPlayerCamera->GetComponent<Camera>(), teachCamera->GetComponent<Camera>()})
            camera->fieldOfView = WideView;
}

void PlayerControl::PlaceAtStart() {
    invincibleToTime = 0;
    dieBool = gameResult = gameOver = resultBool = moveBoolIng = false;
    moveSpeed = startMoveSpeed;
    timer = 0;
    obstacles = nullptr;
    PlayAnim(AnimName::Idle, false);
    QuMoveObj(Facing(2));
    moveObj->localPosition({});
    EnemyPool::instance->aiMoveBool = false;
    healthBar->object->SetActive(true);
    mCamera->transform->SetPlace(CameraPlace, Quaternion::Euler(CameraTurn.x, CameraTurn.y, CameraTurn.z));
    pathFollower->canMove = false;
    pathFollower->canSearch = true;
    canSearchTime = 0;
    for (auto& number : bloodLossParent->GetComponentsInChildren<EfItem>(true)) Destroy(number->object);
    for (auto& trail : trailRendererList) trail->Clear();
    Hp();
}

void PlayerControl::Init(bool value) {
    UiPlayerCameraDepth(8);
    moveObj->object->SetActive(true);
    uiPlayerCamera->SetActive(false);
    gameStart = stopBool = invincible = false;
    ATK_HIKE = value;
    PlaceAtStart();
    baohuzhao->SetActive(false);
    myEnemyVision->object->SetActive(false);
    myEnemyVision->object->SetActive(true);
    GroundInfo::instance->ShowGarden(AppData::instance().lv_Id);
    ObstaclesPool::instance->RestoreAll();
    EnemyPool::instance->RestoreAll();
    EfPool::instance->RestoreAll();
    ItemObsPool::instance->RestoreAll();
    AiBulletPool::instance->RestoreAll();
    UIManager::instance->HideMoveTips();
    CancelCalls("StartRun");
    ScenesInfo::instance->StopRoutine(lost_);
    StopRoutine(building_);  // a screen may ask twice, but there is one level to build
    building_ = StartRoutine(BuildLevel());
}

Routine PlayerControl::BuildLevel() {
    KeepPicture();  // of the level before, or of nothing, rather than an empty hall
    co_await Seconds(0.1f);
    ScenesInfo::instance->StartRoutine(ScenesInfo::instance->OutTime());
}

void PlayerControl::Recovery() {
    const auto& data = AppData::instance();
    const auto& tables = *ConfigManager::instance;
    attackNum = float(data.atk);
    maxbloodVolume = data.maxbloodVolume;
    ATK_UP = DAMAGE_REDUCE = otherHp = otherHpMax = 0;
    skill_1 = skill_3 = skill_5 = skill_6 = skill_7 = 0;
    REWARD_UP = ATK_HIKE = false;
    DAMAGE_REDUCESlider->object->SetActive(false);
    if (data.tryType == TryType::Hero) {
        if (data.tryId < playerList.count()) ShowOnly(playerList, data.tryId);
        if (auto* hero = tables.SkinConfig->GetInfo(data.tryId)) maxbloodVolume = float(hero->hp);
    }
    if (data.tryType == TryType::Weapon)
        if (auto* weapon = tables.weaponConfig->GetInfo(data.tryId)) attackNum = float(weapon->atk);
    bloodVolume = maxbloodVolume;
    healthBar->Set(maxbloodVolume, bloodVolume);
    Hp();
}

// In place, for the tutorial.
void PlayerControl::BeReborn() {
    PlaceAtStart();
    bloodVolume = maxbloodVolume;
    healthBar->Set(maxbloodVolume, bloodVolume);
    invincible = true;
    Hp();
}

void PlayerControl::mCameraMove(Callback<void()> act, CameraState) {
    constexpr float Seconds = 0.1f;
    Tweens::RotateTo(mCamera->transform, CameraTurn, Seconds);
    Tweens::MoveTo(mCamera->transform, CameraPlace, Seconds).OnComplete(act);
}

// ---- swipes ----------------------------------------------------------------------------------------------------------------------

void PlayerControl::Update() {
    hpPoint2->position(moveObj->position());
    if (dieBool && playerAnim->CurrentState().IsName("Walk")) PlayAnim(AnimName::Die, false);
    if (pathFollower->canMove) RunToExit();
    if (Input::ButtonDown()) onButton_ = gameStart && !stopBool && IsPointerOverUI();  // a window that closes holds no finger
    if (gameStart && !dieBool && !gameOver && !stopBool && !SDKControl::Instance()->videoAdPlayingBool) ReadSwipe();
}

void PlayerControl::ReadSwipe() {
    if (moveBoolIng || onButton_ || Input::touchCount() != 1) return;
    const Touch touch = Input::GetTouch(0);
    if (touch.phase != TouchPhase::Moved) return;
    UIManager::instance->HideMoveTips();
    timer += Time::frameTime();
    if (timer < offsetTime) return;
    timer = 0;
    const float h = touch.delta.x, v = touch.delta.y;
    if (std::abs(h) > std::abs(v) && std::abs(h) > sensitivity) moveDirection = h < 0 ? 0 : 1;
    if (std::abs(v) > std::abs(h) && std::abs(v) > sensitivity) moveDirection = v > 0 ? 2 : 3;
    RaycastHit();
}

void PlayerControl::RaycastHit() {
    const auto hit = Physics::Raycast(rayPoint->position(), Directions[moveDirection], 100, DatasInfo::instance->layerMask);
    const float des = hit ? Vector3::Distance(moveObj->position(), hit.point) : 0;
    if (des < 1) return;
    const auto box = hit.collider->GetComponent<ObstaclesBox>();
    if (box) desObst = box->desObst;
    obstacles = box && box->obstacles && box->obstacles->Reacts() ? box->obstacles : nullptr;
    endPoint = HaltBefore(hit, moveDirection, desObst, moveObj->position(), 0).value_or(endPoint);
    QuMoveObj(Facing(moveDirection));
    using enum SoundId;
    const SoundId sounds[] = {MoveRight, MoveLeft, des <= 5 ? MoveUp1 : MoveUp2, des <= 5 ? MoveDown1 : MoveDown2};
    PlaySound(sounds[moveDirection]);
    playerAnim->SetBool("Idle", false);
    PlayAnim(AnimName::Walk, false);
    moveBoolIng = true;
    ScenesInfo::instance->killContinuity = 0;
}

// ---- the slide -------------------------------------------------------------------------------------------------------------------

void PlayerControl::LateUpdate() {
    if (!gameStart || dieBool || stopBool) return;
    attackHit->enabled(moveBoolIng);
    if (moveBoolIng) Slide();
    if (invincible && ++invincibleToTime >= invincibleTime) {
        invincible = false;
        invincibleToTime = 0;
    }
    baohuzhao->SetActive(invincible);
}

void PlayerControl::Slide() {
    constexpr Vector3 Low = {0, 0.05f, 0};  // within the flat tiles
    moveSpeed += addMoveSpeed;
    const Vector3 from = moveObj->position(), to = Vector3::MoveTowards(from, endPoint, moveSpeed * Time::frameTime());
    moveObj->position(to);
    // He gains speed in slow motion too, and is then too fast for the physics to see him on a tile.
    for (auto& hit : Physics::RaycastAll(from + Low, to - from, Vector3::Distance(from, to))) {
        const auto tile = hit.collider->GetComponent<ItemObs>();
        if (tile && tile->itemObsType == ItemObsType::ItemObs2 && !gameOver) return tile->Turn();
    }
    if (Vector3::Distance(moveObj->position(), endPoint) <= 0.1f) Arrive();
}

void PlayerControl::Arrive() {
    constexpr SoundId Praise[] = {SoundId::DOUBLE_KILL, SoundId::TRIPLE_KILL, SoundId::MEGA_KILL};
    moveObj->position(endPoint);
    moveSpeed = startMoveSpeed;
    PlayAnim(AnimName::Walk_end, false);
    TestGameOver();
    moveBoolIng = false;
    auto& scenes = *ScenesInfo::instance;
    auto& screen = *RunDlg::instance;
    if (const int kills = std::exchange(scenes.killContinuity, 0); kills >= 2 && kills <= 4) {
        PlaySound(Praise[kills - 2]);
        screen.ShowKillAnim(kills - 2);
    }
    if (auto springy = std::exchange(obstacles, nullptr)) springy->PlayHuaPanAnim(moveDirection);
    if (scenes.gameType == ScenesInfo::GameType::steps) screen.stepsCountDown->ReduceSteps();
}

void PlayerControl::Attack() {
    const auto& data = AppData::instance();
    PlaySound(SoundId::Player_ATK1);
    Time::timeScale(0.08f);
    using enum AnimName;
    static constexpr AnimName Blows[] = {atk01, atk02, atk01, atk01, atk04, atk05, atk06};
    PlayAnim(Blows[data.tryType == TryType::Weapon ? data.tryId : data.weaponId], true);
    StopRoutine(slow_);
    slow_ = StartRoutine(EndSlowMotion());
    if (data.isVibration) Haptics::PlayPreset(HapticPreset::MediumImpact);
}

Routine PlayerControl::EndSlowMotion() {
    co_await Seconds(recoveryTime);
    Time::timeScale(1);
}

void PlayerControl::CreateItemEfPool() {
    const int weapon = AppData::instance().weaponId;
    if (weapon <= 4) EfPool::instance->CreateItem(weapon == 4 ? Ef::Hit2 : Ef::Hit, attackHitPoint->position(), attackHitPoint);
}

// ---- health ----------------------------------------------------------------------------------------------------------------------

void PlayerControl::AddOtherHp(float share) {
    otherHpMax = maxbloodVolume;
    otherHp += maxbloodVolume * share;
    DAMAGE_REDUCESlider->object->SetActive(true);
    DAMAGE_REDUCESlider->fillAmount(otherHp / otherHpMax);
}

void PlayerControl::LoseOtherHp() {
    otherHp = 0;
    DAMAGE_REDUCESlider->object->SetActive(false);
}

void PlayerControl::ReduceBloodVolume(float amount) {
    if (invincible || dieBool || resultBool) return;  // a shot that still flies takes no win back
    amount = std::max(amount, 0.f);
    EfPool::instance->CreateItem(Ef::Damage, bloodLossParent->position(), bloodLossParent, int(std::ceil(amount)));
    if (otherHp > 0) {
        otherHp -= amount;
        amount = std::max(-otherHp, 0.f);
        DAMAGE_REDUCESlider->fillAmount(otherHp / otherHpMax);
        if (otherHp <= 0) LoseOtherHp();
    }
    bloodVolume -= amount;
    healthBar->Lose(amount);
    if (bloodVolume > 0) {
        PlaySound(SoundId::Player_atked);
        if (!moveBoolIng) PlayAnim(AnimName::Wound, true);
    }
    Hp();
    if (bloodVolume <= 0) Die(false);
}

void PlayerControl::Die(bool timeOver) {
    bloodVolume = 0;
    gameOver = dieBool = true;
    gameStart = false;
    PlayAnim(timeOver ? AnimName::Lose : AnimName::Die, false);
    if (!timeOver) PlaySound(SoundId::Player_dead);
    lost_ = ScenesInfo::instance->StartRoutine(ScenesInfo::instance->OutTime2());
    healthBar->object->SetActive(false);
    UIManager::instance->HideMoveTips();
}

void PlayerControl::Hp() {
    constexpr int MostIcons = 3;
    hpNumText->text = Format("x{}", int(bloodVolume));
    ShowAsIcons(bloodVolume, MostIcons, showHpType, hpIconList);
    if (auto screen = RunDlg::instance) screen->RefreshAtkHp();
}

void PlayerControl::PlayAnim(AnimName name, bool nowPlay) { playerAnim->Play(EnumName(name), 0, nowPlay ? 0 : NAN); }

// ---- after the last kill ---------------------------------------------------------------------------------------------------------

void PlayerControl::TestGameOver() {
    if (dieBool || resultBool || !ScenesInfo::instance->TestGameOver()) return;
    resultBool = true;
    CallLater("StartRun", 1.5f);
}

void PlayerControl::StartRun() {
    if (dieBool || !resultBool) return;
    PlayAnim(AnimName::Run, false);
    canSearchTime = 0;
    pathFollower->canMove = true;
}

void PlayerControl::RunToExit() {
    if (++canSearchTime >= 10) pathFollower->canSearch = false;
    if (Vector3::Distance(moveObj->position(), ScenesInfo::instance->endPoint->position()) > 0.2f) return;
    moveObj->object->SetActive(false);
    healthBar->object->SetActive(false);
    pathFollower->canMove = false;
    ScenesInfo::instance->LoadIngAnimBack1();
}

// ---- what he touches -------------------------------------------------------------------------------------------------------------

void PlayerTrigger::OnTriggerEnter(Ref<Collider> other) {
    const auto parent = other->transform->parent();
    const auto& tag = other->object->tag;
    if (tag == "Grenade" && parent)
        if (auto grenade = parent->GetComponent<AiBullet>()) grenade->Blast(true);
    if (tag != "ItemObs" || playerControl->gameOver) return;
    const auto own = other->GetComponent<ItemObs>(), above = parent ? parent->GetComponent<ItemObs>() : nullptr;
    if (own && own->itemObsType == ItemObsType::ItemObs2) own->Turn();
    const bool spikes = own && own->itemObsType == ItemObsType::ItemObs1, spinner = above && above->itemObsType == ItemObsType::ItemObs0;
    if (spikes || spinner) playerControl->ReduceBloodVolume(playerControl->bloodVolume);
}

}
