#include "minigames/games/races_and_runners/prindovel/GamePlayer.h"
#include "engine/animation/tween.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/prindovel/FxManager.h"
#include "minigames/games/races_and_runners/prindovel/PrindovelEnter.h"
#include "minigames/games/races_and_runners/prindovel/RoadManager.h"
#include "minigames/games/races_and_runners/prindovel/Screens.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::PlayerCamera, Component) {
    FIELDS(target, offset, startPos, startRot, smoothing)
    STATE(isRunning, mCamera)
    METHODS(ResetGame, StartGame, StopGame)
}
DESCRIBE(Prindovel::PlayerStatus) { VALUES(None, Idle, Living, Dead, Pass, Pause) }
DESCRIBE(Prindovel::GamePlayer, Component) {
    FIELDS(plane, bgTrans, playerCamera, ratio, zSpeed, xMaxSpeed, knifeObj, leftKnifeObj, rightKnifeObj)
    STATE(playerStatus, xSpeed, targetPos, centerX, offsetX, anim, attackIndex, isOver, timerInfo)
    VIEWS(Instance)
    METHODS(StartGame, ResetGame, DelayStartGame, RealStartGame, Reset, ResetMain, PlayWave, PlaySuper, PlayRun, PlayAnim, OverGame,
            PassGame, GetTargetPos, GetCamera, OnGameFailure, OnGamePause, OnGameResume, OnGameReset, OnGameClose)
}

namespace Prindovel {

constexpr Vector3 FarAhead{0, 20, 80};  // of the runner: the backdrop

// ---- the camera ----------------------------------------------------------------------------------------------------------------

void PlayerCamera::Awake() {
    mCamera = GetComponent<Camera>();
    ResetGame();
}
void PlayerCamera::ResetGame() {
    isRunning = false;
    Tweens::KillTarget(transform);
    transform->SetPlace({0, 2.13f, -5.91f}, Quaternion::Euler({5, 0, 0}));
}
void PlayerCamera::StartGame() {
    isRunning = false;
    Tweens::KillTarget(transform);
    const Vector3 place = target->position() + offset;
    LogInfo("StartGame:" + Value(place).text());
    Tweens::MoveTo(transform, place, TimeDefine::START_GAME_DURATION).OnComplete([self = Ref(this)] {
        LogInfo("StartGame:" + Value(self->offset).text());
        self->isRunning = true;
    });
    Tweens::RotateTo(transform, startRot, TimeDefine::START_GAME_DURATION);
}
void PlayerCamera::LateUpdate() {
    if (isRunning) transform->position(target->position() + offset);
}

// ---- from the start to the end of a run --------------------------------------------------------------------------------------------

void GamePlayer::ListenToEvents(bool on) {
    const auto change = on ? &EventDispatcher::On : &EventDispatcher::Off;
    for (auto& [event, f] : {std::pair{EventDefine::GAME_FAILURE, &GamePlayer::OnGameFailure},
                             {EventDefine::GAME_PAUSE, &GamePlayer::OnGamePause},
                             {EventDefine::GAME_RESUME, &GamePlayer::OnGameResume},
                             {EventDefine::GAME_RESET, &GamePlayer::OnGameReset},
                             {EventDefine::GAME_CLOSE, &GamePlayer::OnGameClose}})
        change(event, {this, f});
}
void GamePlayer::Init() {
    anim = GetComponent<Animator>();
    ListenToEvents(true);
}
void GamePlayer::Release() { ListenToEvents(false); }

void GamePlayer::StartGame() {
    ResetGame();
    DelayStartGame();
}
void GamePlayer::ResetGame() {
    Reset();
    plane->object->SetActive(false);
    bgTrans->object->SetActive(true);
    bgTrans->position(FarAhead);
    object->SetActive(true);
    playerCamera->ResetGame();
    LogInfo("playerCamera:" + Value(playerCamera->transform->position()).text());
}
void GamePlayer::DelayStartGame() {
    transform->localRotation({});
    playerCamera->StartGame();
    PlayAnim("sonic02_cat_start");
    anim->SetBool("Run", false);
    CallLater("RealStartGame", TimeDefine::START_GAME_DURATION);
}
void GamePlayer::RealStartGame() {
    transform->localRotation({});
    if (const auto level = LevelManager::Instance()->GetLevel(GameData::levelIndex)) AudioManager::Instance()->PlayBgMusic(level->music);
    playerStatus = PlayerStatus::Living;
    anim->SetBool("Run", true);
}

void GamePlayer::Reset() {
    CancelCalls("RealStartGame");
    Tweens::KillTarget(transform);  // a glide to the gate
    if (knifeObj) knifeObj->SetActive(false);
    if (anim) {
        PlayAnim("sonic02_cat_idle1");
        anim->SetBool("Run", false);
        for (auto* last : {"Over", "Super", "Wave", "Cut"}) anim->ResetTrigger(last);  // set in this very frame
    }
    targetPos = {};
    isOver = false;
    offsetX = xSpeed = 0;
    transform->localPosition({});
    transform->localEulerAngles({0, 180, 0});
    playerStatus = PlayerStatus::None;
    beforePause_ = PlayerStatus::Living;
    GameData::Reset();
    UIGame::Get()->OnRest();
}
void GamePlayer::ResetMain() {
    Reset();
    plane->object->SetActive(true);
    bgTrans->object->SetActive(false);
}

void GamePlayer::OverGame() {
    if (playerStatus == PlayerStatus::Living) PrindovelEnter::Instance()->Fail();  // two obstacles may be hit at once
}
void GamePlayer::PassGame(Ref<Transform> overTrans) {
    if (playerStatus == PlayerStatus::Dead) return;
    PrindovelEnter::Instance()->WinIsSure();
    playerStatus = PlayerStatus::Pass;
    playerCamera->StopGame();
    LogInfo(Format("PassGame Start:{}", targetPos.z));
    Tweens::MoveTo(transform, overTrans->position(), 1.2f).OnComplete([] { PrindovelEnter::Instance()->Success(); });
}

// ---- a frame -------------------------------------------------------------------------------------------------------------------

void GamePlayer::Steer() {
    constexpr float Reach = 4;
    if (Input::touchCount() == 1 && Input::GetTouch(0).phase == TouchPhase::Moved)
        xSpeed = Input::GetTouch(0).delta.x * ratio * Time::frameTime();
    centerX = RoadManager::Instance()->GetPlayerCenter();
    offsetX = Clamp(offsetX + Clamp(xSpeed, -xMaxSpeed, xMaxSpeed), -Reach, Reach);
    xSpeed = 0;
}

void GamePlayer::Update() {
    if (playerStatus != PlayerStatus::Living) return;
    Steer();
    targetPos.x = centerX + offsetX;
    targetPos.z += zSpeed * Time::frameTime();
    transform->position(targetPos);
    if (targetPos.z >= RoadManager::Instance()->roadOverDis && !std::exchange(isOver, true)) {
        EndStorm();
        PlayRun();
    }
    bgTrans->position(FarAhead + Vector3(0, 0, targetPos.z));
}

void GamePlayer::EndStorm() {
    if (const auto storm = FxManager::Instance()->GetFx(FxDefine::SUPER_FX)) storm->Stop(false);
    AudioManager::Instance()->Stop(AudioEnum::Fever, false);
    GameData::isSuper(false);
    GameData::energyCount = 0;
}

// ---- the looks -----------------------------------------------------------------------------------------------------------------

void GamePlayer::PlayWave() {
    attackIndex = (attackIndex + 1) % 2;
    anim->SetTrigger(attackIndex == 0 ? "Wave" : "Cut");
    const auto slash = attackIndex == 0 ? leftKnifeObj : rightKnifeObj;
    slash->object->SetActive(true);
    slash->Simulate(0);
    slash->Play();
    if (timerInfo) timerInfo->Stop(false);
    timerInfo = TimeManager::Instance()->StartTimer(0.5f, [self = Ref(this), slash] {
        slash->object->SetActive(false);
        self->timerInfo = {};
    });
}
void GamePlayer::PlaySuper() {
    anim->SetBool("Run", false);
    anim->SetTrigger("Super");
}
void GamePlayer::PlayRun() {
    anim->SetBool("Run", true);
    anim->SetTrigger("Super");
}

// ---- the game's events -----------------------------------------------------------------------------------------------------------

void GamePlayer::OnGameFailure(Arg) {
    CancelCalls("RealStartGame");
    Tweens::KillTarget(transform);
    EndStorm();  // its end would make the cat run again
    anim->SetTrigger("Over");
    anim->SetBool("Run", false);
    playerStatus = PlayerStatus::Dead;
}
void GamePlayer::OnGamePause(Arg) {
    if (playerStatus != PlayerStatus::Pause) beforePause_ = IsStarting() ? PlayerStatus::Idle : playerStatus;
    CancelCalls("RealStartGame");
    playerStatus = PlayerStatus::Pause;
}
// What was not running before the pause doesn't run after it.
void GamePlayer::OnGameResume(Arg) {
    if (UIPause::Get()->object->activeSelf()) return;  // the host's pause is over, the player's own is not
    if (playerStatus == PlayerStatus::Dead || playerStatus == PlayerStatus::Pass) return;
    if (playerStatus != PlayerStatus::Pause) beforePause_ = PlayerStatus::Living;
    playerStatus = beforePause_;
    if (playerStatus == PlayerStatus::Idle) RealStartGame();
}

}
