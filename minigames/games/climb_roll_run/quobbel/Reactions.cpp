// What the runner does at each obstacle, and how a run ends.
#include "engine/math/random.h"
#include "minigames/games/climb_roll_run/quobbel/PlayerController.h"
#include "minigames/games/climb_roll_run/quobbel/QuobbelEnter.h"
#include "minigames/kits/small/Delays.h"

namespace Quobbel {

using kits::LTimer;

void PlayerController::Meet(Ref<ObstacleController> obstacle) {
    using Type = ObstacleController::ObstacleType;
    const bool passes = obstacle->Lets(playerWeith);
    rotateForward();
    switch (obstacle->obstacleType) {
    case Type::Wall1:
        if (passes) {
            isRotate = false;
            return Hop(obstacle->object, 1, [this] { isRotate = true; });
        }
        run() = GameState::End;
        Play(Sound::Fail1);
        Vibrate();
        return Once(KualanFall, {this, &PlayerController::Crash});
    case Type::Wall2:
        OnObsPass();
        return passes ? Hop(obstacle->object, 1.4f, [this] { _playerAnimator->SetAnimatorSpeed(1); }) : StopShort();
    case Type::GlassDoor: OnObsPass(); return passes ? Smash(obstacle->transform) : StopShort();
    case Type::End1:
        isRunning = true;
        isRotate = false;
        PlayRun();
        return Speed(4);
    case Type::End2: return;
    case Type::Jump: return passes ? Leap() : FailToLeap();
    case Type::Wall3:
        if (passes) return Climb();
        Halt();
        return Once(ClamberFall, [this] {
            Collapse();
            cameraController->target = puppet->transform->child(0);
            LoseIn(3);
        });
    case Type::HorizontalBarStart:
        Once(SwingStart);
        Speed(1);
        TiltCamera(-30, 1, -0.5f);
        if (passes) {
            isRotate = false;
            isHorizontalBar = true;
        } else LTimer::CreateTimer(this, 1, {this, &PlayerController::SlipOffBar});
        return;
    case Type::HorizontalBarEnd:
        isRotate = true;
        isHorizontalBar = false;
        return Once(SwingEnd, [this] {
            Speed(WalkSpeed);
            TiltCamera(30, 1, 0.5f);
            Vibrate();
        });
    case Type::BeforeNode: return Celebrate();
    case Type::IceFloorStart:
    case Type::IceFloorEnd:
        isIce = obstacle->obstacleType == Type::IceFloorStart;
        Speed(isIce ? 2 : WalkSpeed);
        return Play(isIce ? CarefulWalk : Walk);
    case Type::Ice: return TreadOnIce(obstacle->transform);
    case Type::LogBridgeStart: return EnterBridge(obstacle->transform);
    case Type::LogBridgEnd: return LeaveBridge();
    case Type::LogBridgeFail:
        if (isBrige) return;
        playerWeith = Heaviest;
        return FailToLeap();
    }
}

void PlayerController::Once(PlayerAnimator::AnimationType state, Callback<void()> atItsEnd, float fade, float speed) {
    _playerAnimator->PlayerAnimationOnce(state, fade, speed);
    _playerAnimator->OnAnimationEnd.Add(atItsEnd);
}

void PlayerController::Hop(Ref<SceneObject> wall, float speed, Callback<void()> atItsEnd) {
    Play(Sound::jump1);
    Once(Kualan, atItsEnd, 0, speed);
    _playerAnimator->OnAnimationEnd.Add([] { Vibrate(); });
    LTimer::CreateTimer(this, 1, [wall] { FadeMeshes(wall); });
}

void PlayerController::Smash(Ref<Transform> door) {
    isRotate = false;
    _playerAnimator->SetAnimatorSpeed(1);
    Play(Sound::Glass);
    door->child(0)->object->SetActive(false);
    door->child(1)->object->SetActive(true);
    Destroy(door->object, 0.6f);
    Vibrate();
}

void PlayerController::Leap() {
    Once(Jump, [this] {
        Speed(WalkSpeed);
        isRotate = true;
        Play(Walk);
        Vibrate();
    });
    _playerAnimator->OnJumpStart.Add([this] { Speed(9); });
    _playerAnimator->OnJumpPasue.Add([this] { Speed(0); });
    Speed(0);
    Play(Sound::jump2);
    isRotate = false;
}

void PlayerController::FailToLeap() {
    Once(JumpFall, {this, &PlayerController::Fall});
    _playerAnimator->OnJumpStart.Add([this] { Speed(4); });
    _playerAnimator->OnJumpPasue.Add([this] { Speed(0); });
    run() = GameState::End;
    Speed(0);
    TiltCamera(40, 1);
    isRotate = false;
}

void PlayerController::Climb() {
    constexpr float Up = 2.4f, Down = Up / 1.5f, Tilt = 40;  // the camera rises and backs off by one unit a second
    Once(Clamber, [this] {
        Play(Walk);
        canMove = isRotate = true;
        Speed(WalkSpeed);
    });
    canMove = isRotate = false;
    SlowDown(0.2f).OnComplete([] { Play(Sound::wall3); });
    auto camera = cameraController;
    auto lift = [camera, pitch = camera->x, offset = camera->offset](float by) {
        camera->x = pitch + Tilt * by / Up;
        camera->offset = offset + Vector3(0, by, -by);
    };
    Tweens::Sequence()
        .Append(Tweens::Value([] { return 0.f; }, lift, Up, Up, camera).SetEase(Ease::Linear))
        .AppendCallback([] { Vibrate(); })
        .Append(Tweens::Value([] { return Up; }, lift, 0.f, Down, camera).SetEase(Ease::Linear))
        .SetTarget(camera);
}

void PlayerController::SlipOffBar() {
    run() = GameState::End;
    auto plunge = [this] {
        Drop();
        Splash();
    };
    Once(SwingFail, plunge, PlayerAnimator::Fade);
}

// ---- ice -----------------------------------------------------------------------------------------------------------------------

void PlayerController::TreadOnIce(Ref<Transform> piece) {
    auto floor = piece->parent();
    if (playerWeith >= Plump) piece->GetComponent<MeshRenderer>()->material(floor->GetComponent<IceBehaviour>()->crackMaterial);
    if (playerWeith >= Heavy && !std::exchange(isEnd, true)) LTimer::CreateTimer(this, 1.5f, [this, floor] { BreakIce(floor); });
}

void PlayerController::BreakIce(Ref<Transform> floor) {
    Speed(0);
    isIce = false;
    Once(CarefulFall, {this, &PlayerController::Fall});
    auto twist = [] { return float(Random::Range(-300, 300)); };
    for (auto& piece : floor->children()) {
        LogInfo("666");
        piece->GetComponent<Collider>()->enabled(false);
        piece->GetComponent<MeshRenderer>()->enabled(false);
        auto shards = piece->Find("IceB");
        shards->object->SetActive(true);
        Tweens::ScaleTo(piece, 0, 0.5f).SetDelay(1);
        Destroy(piece->object, 1.5f);
        for (int i = 0; i < 3; ++i) {
            auto shard = shards->child(i)->GetComponent<RigidBody>();
            shard->AddForce(Vector3::up * 100);
            shard->AddTorque(Vector3{twist(), twist(), twist()});
        }
    }
    TiltCamera(50, 1);
}

// ---- the log bridge ------------------------------------------------------------------------------------------------------------

void PlayerController::EnterBridge(Ref<Transform> bridge) {
    canMove = isBrigecan = false;
    isBrige = true;
    Speed(1.5f);
    Play(LogBridge);
    follower->motion.applyRotationZ = false;
    cameraController->rotationSpace = bridge;
    LTimer::CreateTimer(this, 0.5f, [this] { isBrigecan = true; });
    Tweens::Value([this] { return targetVec; }, [this](Vector2 v) { targetVec = v; }, Vector2::zero, 2, Ref(this)).SetEase(Ease::Linear);
}

void PlayerController::Balance() {
    constexpr float Drift = 0.005f, MostLean = 60;  // degrees; the drift comes each frame, however long
    if (isBrigecan) targetRot.z += (transform->eulerAngles().z < 180 ? Drift : -Drift) * (0.3f * playerWeith + 1);
    targetRot.z = Repeat(targetRot.z, 360);
    if (targetRot.z <= MostLean || targetRot.z >= 360 - MostLean) return;
    isBrige = false;
    Drop();
}

void PlayerController::LeaveBridge() {
    canMove = true;
    isBrige = false;
    Speed(WalkSpeed);
    Play(Walk);
    Tweens::LocalRotateTo(transform, Vector3::zero, 0).OnComplete([this] {
        follower->motion.applyRotationZ = true;
        cameraController->rotationSpace = cameraTarget;
    });
    rotateForward();
}

// ---- what several share --------------------------------------------------------------------------------------------------------

Tween PlayerController::SlowDown(float seconds) {
    return Tweens::Value([this] { return follower->followSpeed; }, [this](float v) { Speed(v); }, 0.f, seconds, Ref(this));
}

void PlayerController::TiltCamera(float degrees, float seconds, float sinking) {
    auto camera = cameraController;
    auto step = [=, pitch = camera->x, offset = camera->offset](float elapsed) {
        camera->x = pitch + degrees * elapsed / seconds;
        if (sinking != 0) camera->offset = offset + Vector3::down * (sinking * elapsed);
    };
    Tweens::Value([] { return 0.f; }, step, seconds, seconds, camera).SetEase(Ease::Linear);
}

void PlayerController::Celebrate() {
    for (int i = 0; i < 2; ++i) cameraController->transform->child(i)->GetComponent<ParticleSystem>()->Play();
}

void PlayerController::Halt() {
    run() = GameState::End;
    follower->enabled(false);
}

void PlayerController::Collapse() {
    puppet->mode(RagdollController::Mode::Active);
    puppet->state = RagdollController::State::Dead;
    _playerAnimator->animator->enabled(false);
}

void PlayerController::Splash() {
    constexpr float WaterLevel = -1.1516f;
    auto effect = _playerAnimator->transform->child(0)->child(0)->child(3)->GetComponentInChildren<ParticleSystem>();
    effect->Play();
    auto place = effect->transform;
    place->SetParent(transform->parent());
    place->localPosition({place->localPosition().x, WaterLevel, place->localPosition().z});
    place->eulerAngles({270, 0, 0});
}

// ---- endings -------------------------------------------------------------------------------------------------------------------

void PlayerController::OnEndReached() {
    Halt();
    rotateForward();
    _playerAnimator->OnAnimationEnd.Clear();
    Celebrate();
    FinishTurn(10);
}

void PlayerController::StopShort() {
    Halt();
    Play(Stop);
    _playerAnimator->OnAnimationEnd.Add([this] { FinishTurn(-10); });
}

void PlayerController::FinishTurn(float tilt) {
    QuobbelEnter::Instance()->WinIsSure();
    Play(RightTurn);
    TiltCamera(tilt, 1, 0.5f);
    cameraTarget->SetParent(transform->parent());  // the camera stays behind
    auto win = [this] {
        CallGameEnd(true);
        if (AudioManager::instance) Play(Sound::Win);  // the host may have closed the level
    };
    failTween = Tweens::LocalRotateTo(transform, {0, 180, 0}, 1, TurnMode::LocalAdd).OnComplete([this, win] {
        Play(skinnedMeshRenderer->GetBlendShapeWeight(0) < Plump ? Dance : DanceFat);
        failTween = Tweens::DelayedCall(1.5f, win);
    });
}

void PlayerController::Crash() {
    Collapse();
    cameraController->target = puppet->transform->child(0);
    failTween = SlowDown(3).OnComplete({this, &PlayerController::Lose});
    LTimer::CreateTimer(this, 0.1f,
                        [this] { HitNode->GetComponent<RigidBody>()->AddForce((transform->forward() + transform->up()) * 10000); });
}

void PlayerController::Fall() {
    Splash();
    Collapse();
    Vibrate();
    Play(Sound::Fail);
    failTween = Tweens::DelayedCall(2, [this] { CallGameEnd(false); });
}

void PlayerController::Drop() {
    Halt();
    Collapse();
    TiltCamera(60, 0.5f, 5);
    LoseIn(2);
}

void PlayerController::Lose() {
    Play(Sound::Fail);
    CallGameEnd(false);
}
void PlayerController::LoseIn(float seconds) { failTween = Tweens::DelayedCall(seconds, {this, &PlayerController::Lose}); }

}
