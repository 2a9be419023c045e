#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/midrevanto/Track.h"

using namespace engine;

DESCRIBE(MiDrevanto::Hero, MiDrevanto::BaseUnit) {
    FIELDS(animator, effects, shadow, sabers, equips, lightSaberHolo, lightningEffect1, lightningEffect2, lightningEffect3, materials,
           skinnedMeshRenderers, shakeDuration, shakeAmount)
    STATE(models, levelTxt, crush, _pos, _eulerAngles, _moveTo, _rotateTo, _onFloor, hasBorder, leftBorder, rightBorder, sliding,
          _gameStarted, backTime, jumpTime, isJumpDown, currentAnimator, t, _forceRunning, _jumpingLeft, _jumpingRight, isOnLeftWall,
          isOnRightWall, disRunOnWall, disRunOnWallTarget)
    STATE(equipLevel, _oldMLevel, _reduceLvDuring, _addLvDuring, lightSaber, lightning, _enableShield, ending, endingBack, battleBoss,
          fighting, hitTime, _hitFromR, flyingCountDown, flying, flyDir, flyTo, scaleTo, shaking, originalPosition)
    VIEWS(pos, eulerAngles, forceRunning)
    METHODS(Init, OnRetry, Move, Rotate, PlayAnimator, ComparePowerAll, RefreshLvTxt, ShowAddLevel, ShowReduceLevel, HideAddLevel,
            HideReduceLevel, RefreshEquips, DisableShield, ResetCrushEffect, SlowMotion, ForceOnMonsterMiddle, HitBoss, TimeOut, Shake,
            delay)
}
DESCRIBE(MiDrevanto::KeyBoard, Component) { STATE(touched, oldX) }

namespace MiDrevanto {

constexpr float GroundSpeed = 7, AirSpeed = 9, BossSpeed = 3;
constexpr float BossStage = 135;  // from here on nobody falls
constexpr float WallX = 2.25f, WallRoll = 30;
constexpr Vector3 CameraTurn{20, 0, 0};

// ---- a run begins and ends -----------------------------------------------------------------------------------------------------

void Hero::Awake() {
    models = transform->Find("Models");
    levelTxt = transform->Find("Level");
    crush = transform->Find("Crush");
}

void Hero::Init(int lv) {
    animator->SetBool("lightning", false);
    animator->speed = 1;
    models->localScale(Vector3::one);
    HideFlips();
    t = 0;
    isJumpDown = true;
    ShowWeapons(true, false);
    ShowGlow(false, false);
    PlayAnimator(0);
    scrollLvTxt = false;
    mLevel(lv);
    scrollLvTxt = true;
    RefreshEquips(true);
    levelTxt->object->SetActive(true);
    HideReduceLevel();
    HideAddLevel();
    battleBoss = lightSaber = lightning = isOnLeftWall = isOnRightWall = _forceRunning = _jumpingLeft = _jumpingRight = ending =
        endingBack = false;
    disRunOnWall = disRunOnWallTarget = backTime = 0;
    App::mainCamera->localEulerAngles(CameraTurn);
    DisableShield();
    _moveTo = _rotateTo = _eulerAngles = {};
    models->localEulerAngles({});
    pos({0, 0, 3.5f});
    transform->position(_pos);
    _hitFromR = true;
    _gameStarted = false;
    App::playerInited = true;
    shadow->object->SetActive(true);
}

void Hero::OnRetry() {
    App::audioManager->ClearAll();
    for (auto& effect : effects->object->GetComponentsInChildren<ParticleSystem>(true)) {
        effect->Stop();
        effect->Clear();
    }
    Info()->BreakEvaluation();
    const auto area = crush->GetComponent<Crush>();
    area->ClearList();
    area->duration = 0;
    crush->object->SetActive(false);
    On<HitEffectManager>(App::hitEffects)->ClearAll();
    levelTxt->object->SetActive(false);
    HideAddLevel();
    HideReduceLevel();
    EndRun();
    Time::timeScale(1);
    _onFloor = isJumpDown = true;
    currentAnimator = 0;
    battleBoss = lightSaber = lightning = sliding = fighting = flying = shaking = ending = endingBack = false;
    t = backTime = jumpTime = hitTime = flyingCountDown = 0;
    _moveTo = _rotateTo = _eulerAngles = {};
    RestoreBody();
    StopAllRoutines();
    Boss()->OnRetry();
    PlayAnimator(0);
    App::InitScene();
}

void Hero::EndRun() { _gameStarted = App::controllable = App::playerInited = false; }

void Hero::FinishRun() {
    EndRun();
    App::TellResult();
}

void Hero::RestoreBody() {
    constexpr int clothes[] = {0, 2, 3, 4, 4};
    for (int i = 0; i < 5; ++i) skinnedMeshRenderers[i]->sharedMaterial(materials[clothes[i]]);
    transform->localScale(Vector3::one);
}

// ---- moving --------------------------------------------------------------------------------------------------------------------

void Hero::pos(Vector3 v) {
    _pos = v;
    _gameStarted = true;
    const auto land = App::OverLand(v.x, v.z);
    if (land.type == Beam) sliding = true;
    else if (sliding && jumpTime <= 0) {
        sliding = false;
        PlayAnimator(1);
    }
    _onFloor = land.overLand;
    hasBorder = land.hasBorder;
    leftBorder = land.leftBorder;
    rightBorder = land.rightBorder;
}

void Hero::Move(float x, float y, float z) {
    constexpr float Depth = -3, FarthestAside = 10, FirstSteps = 3.6f;
    const float left = hasBorder ? leftBorder : -FarthestAside, right = hasBorder ? rightBorder : FarthestAside;
    _moveTo = {Clamp(_pos.x + x, left, right), _pos.y + y, _pos.z};
    if (_onFloor && !_forceRunning) _moveTo.y = std::max(0.f, _moveTo.y);
    if (_pos.z <= FirstSteps && currentAnimator != 1) PlayAnimator(1);
    if (_moveTo.y >= 0) _moveTo.z += z;
    pos(_moveTo);
    if (_forceRunning || _onFloor || _pos.y > Depth) return;
    levelTxt->object->SetActive(false);
    HideAddLevel();
    HideReduceLevel();
    PlaySound("Fail");
    if (!App::winMark) LogInfo("失败 !forceRunning && !_onFloor && pos.y <= -3f");
    FinishRun();
}

void Hero::Update() {
    const float dt = Time::frameTime();
    if (levelTxt->object->activeSelf()) RefreshLvTxt();  // which would show it again
    if (!flying && App::playerInited && App::controllable) transform->position(_pos);
    models->localEulerAngles(_eulerAngles);
    if (crush->object->active()) ChargeEffect()->Simulate(0.6f * dt, true, false);
    if (!_gameStarted) return;
    if (hitTime > 0 && (hitTime = std::max(0.f, hitTime - dt)) == 0) {
        animator->speed = 0.05f;
        Boss()->StopHit();
    }
    MoveChangeLabels(dt);
    if (flyingCountDown > 0 && (flyingCountDown -= dt) <= 0) {
        flyingCountDown = 0;
        KnockOut(By::Boss, 4);
    }
    if (flying) Fly(dt);
    else Run(dt);
}

void Hero::Run(float dt) {
    const float way = (battleBoss ? BossSpeed : _pos.y == 0 ? GroundSpeed : AirSpeed) * dt;
    if (backTime > 0) {
        Move(0, 0, -way);
        if ((backTime -= dt) <= 0) {
            backTime = 0;
            PlayAnimator(1);
        }
    } else if (!fighting) Move(0, 0, way);
    if (!_gameStarted) return;  // he fell

    if (jumpTime > 0) {
        Move(0, (_jumpingLeft || _jumpingRight ? 8 : 4) * dt, 0);
        if ((jumpTime -= dt) <= 0) {
            jumpTime = 0;
            if (battleBoss) StartFight();
        }
    } else if (_pos.y > 0 && !_forceRunning && !fighting) {
        const float sunk = _pos.y - 5 * dt;
        if (sunk > 0) Move(0, -5 * dt, 0);
        else if (battleBoss) LandAfterBoss();
        else {
            pos({_pos.x, 0, _pos.z});
            PlayAnimator(1);
        }
    }
    if (_pos.y <= 0 && _pos.z < BossStage && !_onFloor && !_forceRunning) Move(0, -10 * dt, 0);
    if (!_gameStarted) return;

    if (ending && _pos.x != 0) pos({MoveTowards(_pos.x, 0, (_pos.x < 0 ? 6 : 5) * dt), _pos.y, _pos.z});
    if (_jumpingLeft || _jumpingRight) JumpOntoWall(dt);
    if (disRunOnWallTarget > 0 && (disRunOnWall += 6 * dt) >= disRunOnWallTarget) LeaveWall(dt);
    EaseCamera(dt);
}

void Hero::JumpOntoWall(float dt) {
    const float side = _jumpingLeft ? -1.f : 1.f;
    t += 5 * dt;
    pos({MoveTowards(_pos.x, side * WallX, 8 * dt), _pos.y, _pos.z});
    _eulerAngles.z = _rotateTo.z = MoveTowards(_eulerAngles.z, side * WallRoll, 200 * dt);
    if (_pos.x != side * WallX || _eulerAngles.z != side * WallRoll) return;
    _jumpingLeft = _jumpingRight = false;
    t = 0;
}

void Hero::LeaveWall(float dt) {
    const float side = isOnLeftWall ? -1.f : 1.f;
    PlayAnimator(4);
    t += 5 * dt;
    pos({MoveTowards(_pos.x, side, 4 * dt), MoveTowards(_pos.y, 0, 3.2f * dt), _pos.z});
    _eulerAngles.z = MoveTowards(_eulerAngles.z, 0, 66 * dt);
    const auto camera = App::mainCamera;
    if (isOnRightWall) camera->localRotation(Quaternion::Slerp(cameraRotation_, Quaternion::Euler(CameraTurn), Clamp01(t)));
    App::mainCameraScript->BackToRoad(1);
    if (_eulerAngles.z != 0 || _pos.x != side || _pos.y != 0) return;
    disRunOnWall = disRunOnWallTarget = t = 0;
    if (isOnRightWall) {
        camera->localEulerAngles(CameraTurn);
        camera->localPosition(App::mainCameraDefaultPos);
        cameraRotation_ = camera->localRotation();
    }
    _forceRunning = isOnLeftWall = isOnRightWall = false;
    currentAnimator = 1;
    isJumpDown = true;
}

// Behind the finish line. While its rig plays, that has the last word on where the camera looks.
void Hero::EaseCamera(float dt) {
    if (!ending || battleBoss || t > 1) return;
    t += 2 * dt;
    const Quaternion goal = Quaternion::Euler(endingBack ? CameraTurn : Vector3(20, -10, 0));
    App::mainCamera->localRotation(Quaternion::Slerp(cameraRotation_, goal, Clamp01(t)));
    if (t <= 1) return;
    if (endingBack) endingBack = false;
    else cameraRotation_ = goal;
}

void Hero::Shake() { StartRoutine(ShakeCamera()); }
Routine Hero::ShakeCamera() {
    if (shaking) co_return;
    shaking = true;
    const auto camera = App::mainCamera;
    originalPosition = camera->localPosition();
    for (float elapsed = 0; elapsed < shakeDuration; elapsed += Time::frameTime()) {
        camera->localPosition(originalPosition + Random::InsideUnitSphere() * shakeAmount);
        co_await NextFrame();
    }
    camera->localPosition(originalPosition);
    shaking = false;
}

// ---- knocked out ---------------------------------------------------------------------------------------------------------------

void Hero::KnockOut(By what, float dir) {
    flying = true;
    flyDir = dir;
    levelTxt->object->SetActive(false);
    HideAddLevel();
    HideReduceLevel();
    ShowWeapons(false, false);
    for (auto& glow : {lightningEffect1, lightningEffect2, lightningEffect3}) glow->SetActive(false);
    if (what == By::Boss) ShowGlow(false, false);
    if (what != By::Monster) shadow->object->SetActive(false);
    for (auto& part : skinnedMeshRenderers) part->sharedMaterial(materials[1]);
    animator->speed = 1;
    PlayAnimator(12);
    if (what == By::Boss) {
        PlaySound("Hurt");
        Vibrate();
    }
    if (what != By::Obstacle) PlaySound("Fail");
    App::mainCameraScript->isPlaying = false;
    SlowMotion(0.5f, 0.25f, false);
    if (what == By::Obstacle) ComparePowerAll();
}

void Hero::Fly(float dt) {
    constexpr float Top = 18, StraightUp = 4.8f;
    const Vector3 at = transform->position(), scale = transform->localScale();
    flyTo = at + Vector3(0, 12, -13) * dt;
    if (flyTo.y >= StraightUp) flyTo.x += flyDir * dt * Random::Range(1.3f, 1.7f);
    scaleTo = {std::max(0.3f, scale.x - dt), std::max(0.3f, scale.y - dt), std::max(0.3f, scale.z - dt)};
    transform->localScale(scaleTo);
    transform->position(flyTo);
    if (flyTo.y < Top) return;
    flying = false;
    RestoreBody();
    FinishRun();
}

void Hero::PlayAnimator(int id) {
    enum { Run = 1, RunAttack, Jump = 4, Attack, Cheer = 7, Leap, SlideAttack = 11, LastLeap = 13 };
    static constexpr const char* states[] = {"PlayerIdle",    "PlayerRun",         "PlayerRunAttack", "PlayerRotate",  "PlayerJump",
                                             "PlayerAttack1", "PlayerAttack2",     "PlayerCheer",     "PlayerQTEJump", "PlayerQTEAttack",
                                             "PlayerQTEEnd",  "PlayerSlideAttack", "PlayerHit",       "PlayerQTE"};
    if (id < 0 || id > LastLeap || (id == Jump && currentAnimator == Jump)) return;
    if (currentAnimator == SlideAttack && id != Run && id != SlideAttack) return;
    currentAnimator = id;
    if (id == Jump && !std::exchange(isJumpDown, false)) return;
    if (sliding && (id == RunAttack || id == Attack)) id = SlideAttack;
    if (lightning && (id == Run || id == RunAttack)) animator->Play(id == Run ? "PlayerLightningRun" : "PlayerLightningRunAttack");
    else animator->Play(states[id]);

    if (id == Run) HideFlips();
    else if (id == SlideAttack || (id == RunAttack && !lightning)) PlayEffect(lightSaber ? "PlayerRunAttack1" : "PlayerRunAttack");
    else if (id == Attack && !lightning) PlayEffect(lightSaber ? "PlayerAttack11" : "PlayerAttack1");
    else if (id == Leap || id == LastLeap) PlayEffect(ByWeapon("PlayerQTEJump2", "PlayerQTEJump1", "PlayerQTEJump"));
    else if (id == Cheer) {
        ShowWeapons(false, false);
        ShowGlow(false, false);
    }
}

void Hero::HideFlips() {
    for (auto* flip : {"PlayerRotate", "PlayerRotate1"}) Effect(flip)->SetActive(false);
}
void Hero::ShowWeapons(bool plain, bool sabres) {
    for (int i = 0; i < sabers.count(); ++i) sabers[i]->SetActive(i < 2 ? plain : sabres);
}
void Hero::ShowGlow(bool ofSabres, bool ofLightning) {
    for (auto& glow : lightSaberHolo) glow->SetActive(ofSabres);
    for (auto& glow : {lightningEffect1, lightningEffect2, lightningEffect3}) glow->SetActive(ofLightning);
}

static bool IsLifted(const Touch& finger) { return finger.phase == TouchPhase::Ended || finger.phase == TouchPhase::Canceled; }

// Each finger that is lifted strikes the boss. One steers; when it is lifted, the next that came down beside the buttons takes over.
void KeyBoard::Update() {
    constexpr float PixelsAUnit = 118.8f;
    if (!App::playerInited) return;
    const auto hero = App::hero;
    const List<Touch> fingers = Input::touches();
    for (auto& finger : fingers)
        if (hero && hero->fighting && IsLifted(finger)) hero->HitBoss();
    if (!App::controllable || hero->ending) return;
    const bool steers = std::exchange(touched, false);
    float way = 0;  // of the finger that moves: a thumb may rest beside it
    for (auto& finger : fingers) {
        const bool begins = finger.phase == TouchPhase::Began;
        if (UIHasPress(finger.fingerId)) {
            if (begins) LogInfo("点击到UI");
        } else if ((steers || begins) && !IsLifted(finger)) {  // a run begins with a press of its own
            touched = true;
            if (std::abs(finger.delta.x) > std::abs(way)) way = finger.delta.x;
        }
    }
    if (!touched || hero->forceRunning()) return;
    if (hero->pos().y < 0) return;
    hero->Move(way / PixelsAUnit, 0, 0);
    if (App::playerInited) Info()->HideStartTip();
}

}
