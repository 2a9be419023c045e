#include "minigames/games/action/yorbinth/GameManager.h"
#include "engine/draw/assets/mesh.h"
#include "minigames/games/action/yorbinth/EnemyBossBase.h"
#include "minigames/games/action/yorbinth/GamePanel.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Yorbinth::MyEventType) {
    VALUES(StartThrowWeapon, DuringThrowWeapon, FinishThrowWeapon, ShootWeapon, GameOver, OneEnenmyDead, BossHurt, PlayerDead)
}
DESCRIBE(Yorbinth::AudioManager, Component) {
    FIELDS(aduioClipList)
    STATE(bkMusic, bkValue, soundObj, soundAudioList, soundValue)
    STATICS(Instance)
    VIEWS(BKValue)
    METHODS(PlayBkMusic, PauseBKMusic, StopBKMusic, ChangeBKValue, PlaySound, ChangeSoundValue, StopSound, StopAllSound)
}
DESCRIBE(Yorbinth::GameManager, Component) {
    FIELDS(gameCamera, canvas, playerController, camFollow, gamePanel, weaponCtrlList, playerSkinList, levelList)
    STATE(weaponCtrl, EnemyMaxNum, currentEnemyNum, isCountDown, continuousKill, levelNum, btnNames, outBtnClick, isEnd, confetti, timeSc,
          QZGuid, QZMove, QZOver, QZAttack, QZToWp, QZTimePuase, FingerTwo, QZLEVEL2, QZLEVEL2Over, QZTwoEnamy)
    STATICS(Instance)
    METHODS(Init, EnemyKilled, GameSuccess, GameFail, TimeScaleChangeSlow, TimeScaleChangeSlowAndCountDown, BackToNormalScale,
            CloseAllSound, IsInView)
}
DESCRIBE(Yorbinth::ColliderTag, Component) {}
DESCRIBE(Yorbinth::CamFollow, Component) {
    STATE(colliderSize, smooth, mainCam, target, isStart, xmin, xmax, ymin, ymax)
    METHODS(InitCamFollow, CaculateFov, CamFollowPlayer)
}

namespace Yorbinth {

void TurnGray(Ref<SceneObject> dead, Ref<Material> gray) {
    for (auto& r : dead->GetComponentsInChildren<Renderer>())
        if (r->showsMeshes()) r->sharedMaterial(gray);
}

// ---- sound -----------------------------------------------------------------------------------------------------------------------

void AudioManager::Awake() {
    WithInstance::Awake();
    soundObj = object;
    bkMusic = GetComponent<AudioSource>();
    if (bkMusic) bkMusic->volume = Entry::settings->bgmVolume;
}
void AudioManager::Update() {
    for (int i = soundAudioList.count() - 1; i >= 0; --i)
        if (!soundAudioList[i] || !soundAudioList[i]->isPlaying()) Destroy(soundAudioList.Take(i));
}

Ref<AudioClip> AudioManager::GetSoundClipByName(const std::string& clip) const {
    for (auto& c : aduioClipList)
        if (c && c->name() == clip) return c;
    return {};
}

void AudioManager::PlayBkMusic(const std::string& name) {
    auto clip = GetSoundClipByName(name);
    if (!bkMusic || !clip) return;
    bkMusic->clip(clip);
    bkMusic->loop = true;
    bkMusic->volume = Entry::settings->bgmVolume;
    bkMusic->Stop();  // else one that is paused goes on
    bkMusic->Play();
}
void AudioManager::PauseBKMusic() {
    if (bkMusic) bkMusic->Pause();
}
void AudioManager::StopBKMusic() {
    if (bkMusic) bkMusic->Stop();
}
void AudioManager::ChangeBKValue(float v) {
    bkValue = v;
    if (bkMusic) bkMusic->volume = Entry::settings->bgmVolume;
}

Ref<AudioSource> AudioManager::PlaySound(const std::string& name, bool loop) {
    auto clip = GetSoundClipByName(name);
    if (!soundObj || !clip) return {};
    auto source = soundObj->AddComponent<AudioSource>();
    source->clip(clip);
    source->loop = loop;
    source->volume = soundValue * Entry::settings->soundVolume;
    source->Play();
    soundAudioList.Add(source);
    return source;
}
void AudioManager::ChangeSoundValue(float v) {
    soundValue = v;
    for (auto& s : soundAudioList) s->volume = v;
}
void AudioManager::StopSound(Ref<AudioSource> source) {
    if (!soundAudioList.Remove(source)) return;
    source->Stop();
    Destroy(source);
}
void AudioManager::StopAllSound() {
    while (!soundAudioList.empty()) StopSound(soundAudioList[0]);
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    WithInstance::Awake();
    _fixedDeltaTime = Time::fixedStep();
    if (gameCamera) confetti = gameCamera->GetComponentInChildren<ParticleSystem>();
}
void GameManager::OnDestroy() {
    BackToNormalScale();
    WithInstance::OnDestroy();
}

Ref<Template> GameManager::LevelFor(const Edition& e, int levelId) const {
    if (levelId < 1) return {};
    const int index = levelId > 1 ? levelId - 1 : e.tutorialIsLast ? levelList.count() - 1 : 48;
    return index < levelList.count() ? levelList[index] : Ref<Template>();
}

void GameManager::Init(int levelId, const kits::ActionTable& actions) {
    levelNum = levelId;
    btnNames = actions;
    QZGuid = levelId == 1;
    QZMove = levelId != 1;
    QZOver = QZAttack = QZToWp = QZTimePuase = QZLEVEL2Over = FingerTwo = QZLEVEL2 = false;
    timeSc = Time::timeScale();

    Instantiate(LevelFor(edition, levelId), transform);
    boss_ = GetComponentInChildren<EnemyBossBase>();
    EnemyMaxNum = boss_ ? 1 : GetComponentsInChildren<EnemyBase>().count();
    currentEnemyNum = 0;
    gamePanel->Init(levelNum, EnemyMaxNum == 1, EnemyMaxNum);
    AudioManager::Instance->PlayBkMusic("0bgm");

    weaponCtrl = Instantiate(weaponCtrlList[edition.original ? levelId % 6 : 0], edition.weaponPlace, Quaternion::identity);
    weaponCtrl->transform->SetParent(transform);
    weaponCtrl->transform->localRotation(Quaternion::identity);
    weaponCtrl->Init(playerController);
    playerController->InitPlayer(playerSkinList[levelId / 5 % 5]);
    camFollow->InitCamFollow();
}

void GameManager::Update() {
    if (isCountDown && timer.seconds() >= 0.2f && !playerController->isClick) {
        isCountDown = false;
        TimeScaleChangeSlowAndCountDown(false);
    }
}

// A boss level is won by its boss alone, whoever else dies there.
void GameManager::EnemyKilled() {
    ++currentEnemyNum;
    if (boss_ ? boss_->IsBeaten() : currentEnemyNum >= EnemyMaxNum) GameSuccess();
    continuousKill = timerforContinuousKill.seconds() > 3 ? 1 : continuousKill % 4 + 1;
    timerforContinuousKill.Restart();
    AudioManager::Instance->PlaySound(Format("04kill_0{}", continuousKill));
}

bool GameManager::Decide(const char* sound) {
    if (std::exchange(isEnd, true)) return false;
    AudioManager::Instance->PlaySound(sound);
    Events().Broadcast(MyEventType::GameOver);
    return true;
}
void GameManager::GameSuccess() {
    if (!Decide("09win")) return;
    kits::RunAction(btnNames, "WinIsSure");
    kits::DelayExtend::NewDelayReal(this, 1, {this, &GameManager::ReportSuccess});
}
void GameManager::GameFail() {
    if (Decide("08lose")) kits::DelayExtend::NewDelayReal(this, 3, {this, &GameManager::ReportFail});
}
void GameManager::ReportSuccess() {
    if (outBtnClick) return;
    CloseAllSound();
    if (confetti) confetti->Play();
    BackToNormalScale();
    kits::RunAction(btnNames, "Success");
}
void GameManager::ReportFail() {
    if (outBtnClick) return;
    CloseAllSound();
    BackToNormalScale();
    kits::RunAction(btnNames, "Fail");
}

// Physics keeps its steps a real second, so that slow motion is as smooth.
void GameManager::TimeScaleChangeSlow(bool slow) {
    timeChange_.Kill();
    auto set = [step = _fixedDeltaTime](float scale) {
        Time::timeScale(scale);
        Time::fixedStep(step * scale);
    };
    timeChange_ = Tweens::Value([] { return Time::timeScale(); }, set, slow ? 0.5f : 1.f, 0.1f, Ref(this));
}
void GameManager::TimeScaleChangeSlowAndCountDown(bool slow) {
    if (slow) {
        isCountDown = true;
        timer.Restart();
    }
    TimeScaleChangeSlow(slow);
}
void GameManager::StopTime() {
    timeChange_.Kill();
    Time::timeScale(0);
}
void GameManager::BackToNormalScale() {
    timeChange_.Kill();
    Time::fixedStep(_fixedDeltaTime);
    Time::timeScale(1);
}

void GameManager::CloseAllSound() {
    auto sound = AudioManager::Instance;
    sound->StopAllSound();
    sound->StopBKMusic();
    sound->ChangeSoundValue(0);
}

bool GameManager::IsInView(Vector3 p) const {
    const Vector3 v = gameCamera->WorldToViewportPoint(p);
    const auto eye = gameCamera->transform;
    return Vector3::Dot(p - eye->position(), eye->forward()) > 0 && v.x >= 0 && v.x <= 1 && v.y >= 0 && v.y <= 1;
}

// ---- the camera ------------------------------------------------------------------------------------------------------------------

void CamFollow::Awake() {
    mainCam = GetComponent<Camera>();
    nearer_ = transform->position().z;
    Hear(MyEventType::GameOver, &CamFollow::CamFollowPlayer);
}

Ref<Collider> CamFollow::ColliderSize() {
    if (!colliderSize) colliderSize = transform->parent()->GetComponentInChildren<ColliderTag>()->GetComponent<Collider>();
    return colliderSize;
}

// Some of what lies beyond the bounds may be seen: 0.8 to the sides, 3 above and below.
void CamFollow::CaculateFov() {
    const auto bounds = ColliderSize()->bounds();
    const float away = std::abs(transform->position().z - colliderSize->transform->position().z);
    const auto view = mainCam->projectionMatrix();
    const Vector3 margin(away / view.m[0] - 0.8f, away / view.m[5] - 3, 0), low = bounds.min() + margin, high = bounds.max() - margin;
    xmin = std::min(low.x, high.x);
    xmax = std::max(low.x, high.x);
    ymin = low.y;
    ymax = high.y;
    if (ymin > ymax) ymin = ymax = bounds.center.y;
}

void CamFollow::InitCamFollow() {
    smooth = 3;
    CaculateFov();
    isStart = true;
    target = GameManager::Instance->weaponCtrl->transform;
    GoTo(target->position());
}
void CamFollow::GoTo(Vector3 p) { transform->position({Clamp(p.x, xmin, xmax), Clamp(p.y, ymin, ymax), transform->position().z}); }
void CamFollow::FixedUpdate() {
    if (isStart && target) GoTo(Vector3::Lerp(transform->position(), target->position(), Clamp01(Time::fixedStep() * smooth)));
}

void CamFollow::CamFollowPlayer() {
    target = GameManager::Instance->playerController->rootRig->transform;
    smooth = 8;
    // In steps, as it follows: its bounds change with it, and the view would jerk.
    Tweens::MoveZ(transform, nearer_ += 8, 2).SetEase(Ease::Linear).SetFixedStep().OnUpdate({this, &CamFollow::CaculateFov});
}

}
