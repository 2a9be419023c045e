/*
 * Turns the movement of a finger into sideways movement of the crowd, and handles its jumps, its
 * limits and the stage lights. In each frame SlideController compares the finger with a point that
 * trails it and moves the crowd by the difference; PosLimit then holds the crowd between its edges
 * in LateUpdate, after the steering. A jump works on the crowd's height and on the speed of its
 * path, so steering goes on in the air.
 */
#include "minigames/games/races_and_runners/keltavo3d/SlideController.h"
#include "engine/animation/animator.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"
#include "minigames/games/races_and_runners/keltavo3d/LevelData.h"
#include "minigames/games/races_and_runners/keltavo3d/MainPanel.h"
#include "minigames/games/races_and_runners/keltavo3d/PlayerController.h"

using namespace engine;

DESCRIBE(Keltavo3D::PosLimit, Component) {
    FIELDS(offsetX_Negative, offsetX_Positive)
    STATE(startPos)
    VIEWS(MinPos, MaxPos, StartPos)
}
DESCRIBE(Keltavo3D::SlideController, Component) {
    FIELDS(speed, lerpSpeed, target, isSlide, mainCamera)
    STATE(_down, _downPos, tmpPosLimit)
}
DESCRIBE(Keltavo3D::SplineController, Component) {}
DESCRIBE(Keltavo3D::JumpController, Keltavo3D::Waiting) { STATE(myBoxCollider) }
DESCRIBE(Keltavo3D::CameraCtrl, Component) { FIELDS(target, offset) }
DESCRIBE(Keltavo3D::StagePlay, Component) {
    FIELDS(lightLeftRotation, lightRightRotation)
    STATE(lightLeft, lightRight)
    METHODS(LightShake, StopLightShake, StageLightComeBack)
}

namespace Keltavo3D {

// Only x changes; y is written back as it was read, because during a jump a tween is moving it.
static void PlaceX(Ref<Transform> t, float x) {
    const Vector3 place = t->localPosition();
    t->localPosition({x, place.y, place.z});
}

// The limits count from where the crowd stood at Start: with a start of 0 and SetHalf(3.12), x
// stays within -3.12 and 3.12. While both offsets are 0 the crowd is held at its starting x.
void PosLimit::LateUpdate() { PlaceX(transform, Clamp(transform->localPosition().x, MinPos(), MaxPos())); }

// ---- steering ------------------------------------------------------------------------------------------------------------------

void SlideController::Awake() {
    const float tall = float(Screen::height) / float(Screen::width);
    // A screen of 1080 x 1920 has a shape of 1.78 and gets 60; one of 1080 x 2340 has 2.17 and
    // gets 65. Shapes outside these bands keep the angle that the camera already has.
    if (tall > 1.7f && tall < 1.8f) mainCamera->fieldOfView = 60;
    else if (tall > 1.8f && tall < 2.2f && tall != 2.1f) mainCamera->fieldOfView = 65;
}

void SlideController::Start() {
    tmpPosLimit = target->GetComponent<PosLimit>();
    MainPanel::Instance()->Init();
    Path()->tween.SetSpeedBased();
    Path()->Pause();
    GetComponent<LevelData>()->Init();
}

void SlideController::Update() {
    const Vector3 finger = Input::pointerPosition();
    if (Input::ButtonDown()) {
        _downPos = finger;
        _down = true;
    }
    if (Input::ButtonUp()) _down = false;
    // The lead is held to 50 pixels either way, then scaled to a screen 750 wide: 20 pixels on a
    // screen of 1500 steer by 10.
    if (_down && isSlide) Steer(Clamp(finger.x - _downPos.x, -50.f, 50.f) * 750 / float(Screen::width));
    // At 60 frames a second and a lerpSpeed of 20, a third of the gap closes in each frame: 30
    // pixels become 20, then 13.3. This runs without a press too, so a press must set the point to
    // the finger, or an old gap would steer at once.
    _downPos = Vector3::Lerp(_downPos, finger, Clamp01(Time::frameTime() * lerpSpeed));
}

void SlideController::Steer(float by) {
    const auto crowd = target->transform;
    // At an edge only a push outwards is stopped, so the crowd can still turn back. The last step
    // may carry it past the edge; PosLimit puts that right in the same frame.
    const float x = crowd->localPosition().x, least = tmpPosLimit->MinPos(), most = tmpPosLimit->MaxPos();
    if (x <= least && by <= 0) PlaceX(crowd, least);
    else if (x >= most && by >= 0) PlaceX(crowd, most);
    else crowd->Translate(Vector3::right * (by * Time::frameTime() * speed));
}

// ---- jumping -------------------------------------------------------------------------------------------------------------------

void JumpController::OnCollisionEnter(const Collision& collision) {
    if (!IsRunner(collision.object)) return;
    // Switched off before anything else, so that the second runner of a pair doesn't start the
    // same jump again.
    myBoxCollider->enabled(false);
    const auto runner = collision.object->GetComponent<PlayerController>();
    if (!runner) return;
    const auto animator = runner->animator;
    const auto path = runner->GetComponentInParent<SplineController>()->GetComponent<TweenAnimation>();
    runner->isGameOver = true;
    animator->SetBool("Fly", true);
    animator->applyRootMotion = true;
    path->tween.timeScale(3);
    const auto limit = runner->GetComponentInParent<PosLimit>();
    if (!limit) return;
    const auto crowd = limit->transform;
    Tweens::LocalMoveY(crowd, 2.8f, 0.5866667f).SetEase(Ease::Linear);
    // Counted from the take-off, not from the top: 0.59 seconds up, 0.48 level at 2.8, then 0.6
    // down. That makes 1.67 seconds, in which the path at triple speed covers what usually takes
    // 5.
    Delay(1.0666667f, [=] {
        Tweens::LocalMoveY(crowd, 0, 0.6f).SetEase(Ease::Linear).OnComplete([=] {
            animator->SetBool("Fly", false);
            animator->applyRootMotion = false;
            path->tween.timeScale(1);
            runner->transform->localRotation({});
            animator->transform->localRotation({});
            const auto entry = Keltavo3DEnter::Instance();  // the level may be over by now, or he be dead
            runner->isGameOver = runner->isDeath || entry->isFinish || entry->finished();
            runner->ShootCards();
        });
    });
}

// ---- the stage -----------------------------------------------------------------------------------------------------------------

void StagePlay::Start() {
    lightLeft = transform->Find("LightLeft");
    lightRight = transform->Find("LightRight");
    lightLeft->localEulerAngles(lightLeftRotation);
    lightRight->localEulerAngles(lightRightRotation);
}
void StagePlay::StageLightComeBack() {
    const auto turn = [left = lightLeft, right = lightRight](float angle) {
        Tweens::LocalRotateTo(left, {0, angle, 0}, 0.5f);
        return Tweens::LocalRotateTo(right, {0, -angle, 0}, 0.5f);
    };
    // One swing out and one back take 0.5 seconds each, which fills the 1 second between two calls
    // from LightShake. Only the right light's tween is waited for, as both last equally long.
    turn(28).OnComplete([turn] { turn(-28); });
}

}
