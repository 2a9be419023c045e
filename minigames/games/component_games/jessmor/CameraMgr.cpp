#include "minigames/games/component_games/jessmor/CameraMgr.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "minigames/kits/component/DelegateMgr.h"

DESCRIBE(DezoroRevo::Jessmor::FastSSAO, trelm::FastSSAO) {}
DESCRIBE(DezoroRevo::Jessmor::CameraMgr, trelm::CameraMgr) {
    FIELDS(fpsSsao1, fpsSsao2, fpsBloom1, fpsBloom2)
    METHODS(TranToLevel2, KillTween, Shake)
}

namespace DezoroRevo::Jessmor {

constexpr Vector3 OverPart{0, 10, -7.5f};
constexpr float PitchOverPart = 50, StraightDown = 90;

void CameraMgr::Awake() {
    trelm::CameraMgr::Awake();
    initFieldOfView = mainCam->fieldOfView;
    WhenGameInited([this] { GetMgr<DelegateMgr>()->Sub<int>(this, {this, &CameraMgr::OnFrameRate}); });
}

void CameraMgr::OnFrameRate(int fps) {
    auto follow = [&](Ref<Component> effect, int offBelow, int onAbove, std::string name) {
        if (!effect || (effect->enabled() ? fps >= offBelow : fps <= onAbove)) return;
        effect->enabled(!effect->enabled());
        LogInfo(name + (effect->enabled() ? " on" : " off"));
    };
    follow(mainCam->GetComponent<FastSSAO>(), fpsSsao1, fpsSsao2, "fast ssao");
    follow(mainCam->GetComponent<FastBloom>(), fpsBloom1, fpsBloom2, "fastBloom");
}

Wait CameraMgr::MoveTo(Vector3 position, float pitch, float duration) {
    KillTween();
    t1 = Tweens::LocalMoveTo(mainCam->transform, position, duration);
    t2 = Tweens::LocalRotateTo(mainCam->transform, Quaternion::Euler({pitch, 0, 0}), duration);
    return Seconds(duration);
}

Routine CameraMgr::TranToLevel(Vector3 part, float duration) { co_await MoveTo(part + OverPart, PitchOverPart, duration); }
Routine CameraMgr::TranToStart(Vector3 start, float duration) { co_await MoveTo(start + Vector3::up * 3.5f, StraightDown, duration); }
Routine CameraMgr::TranToEnd(Vector3 end, float duration) { co_await MoveTo(end + Vector3::up * 10, StraightDown, duration); }

void CameraMgr::TranToLevel2(Vector3 part, float duration) {
    const Vector3 targetPos = part + OverPart;
    MoveTo(targetPos, PitchOverPart, std::abs(transform->position().y - targetPos.y) > 7 ? 0 : duration);
    const float wider = Screen::aspect() / 0.5625f;
    for (auto& camera : {mainCam, uiCam}) {
        if (!camera) continue;
        camera->fieldOfView = 30 / wider;
        Tweens::FieldOfViewTo(camera, initFieldOfView / wider, 1);
    }
}

void CameraMgr::Shake(float shakeDuration, float shakeAmount, float decreaseFactor) {
    StartRoutine(Shaking(shakeDuration, shakeAmount, decreaseFactor));
}

Routine CameraMgr::Shaking(float left, float amount, float decreaseFactor) {
    const auto root = mainCam->transform->parent();
    const Vector3 centre = root->localPosition();
    for (; left > 0; left -= Time::frameTime() * decreaseFactor) {
        root->localPosition(centre + Random::InsideUnitSphere() * amount);
        co_await NextFrame();
    }
    root->localPosition(centre);
}

void FastSSAO::Awake() { GetComponent<Camera>()->depthTextureMode |= 1; }

}
