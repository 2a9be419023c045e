/*
 * Follows a target with the camera, zooms two cameras together, scales the backdrop and scrolls
 * pictures behind the level. Camera and backdrop each note the size the scene gave them in Start,
 * and later zooms lead back to it, so Start has to run first. Both divide by the same screen
 * factor, and a new zoom or scaling ends the one still running. ScrollBackground works on its own,
 * from its camera's movement between frames.
 */
#include "minigames/games/component_games/voskitteron/CameraMgr.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/draw/sprite.h"

DESCRIBE(DezoroRevo::VoSkitteron::CameraMgr, trelm::CameraMgr) {
    FIELDS(offset)
    STATE(target, orthoSize)
    METHODS(SetTarget, CamAnim, CamAnim2)
}
DESCRIBE(DezoroRevo::VoSkitteron::BgMgr, trelm::TrelmMonoSingleton) {
    STATE(initScaler)
    METHODS(BgAnim, BgAnim2)
}
DESCRIBE(DezoroRevo::VoSkitteron::ScrollBackground, engine::Component) {
    FIELDS(parallaxEffectMult, camTran, effectX, effectY)
    STATE(textureUnitSizeX, textureUnitSizeY)
}

namespace DezoroRevo::VoSkitteron {

constexpr float CloseUp = 5;  // the camera's size

// All screens see as much from side to side as an upright one of 9 by 16.
static float Widening() { return Screen::aspect() / 0.5625f; }

void CameraMgr::Start() { orthoSize = mainCam->orthographicSize; }

void CameraMgr::LateUpdate() {
    if (!target) return;
    targetPos = target->position() + offset;
    const auto camera = mainCam->transform;
    // Covers a part of the remaining way per frame, about a twelfth at 60 frames a second, so the
    // camera slows down as it gets near.
    camera->position(Vector3::Lerp(camera->position(), targetPos, Time::frameTime() * 5));
}

void CameraMgr::CamAnim() {
    // On a 3 by 4 screen Widening is 0.75 / 0.5625 = 1.33, so 5 becomes 3.75.
    for (auto& camera : {mainCam, uiCam}) camera->orthographicSize = CloseUp / Widening();
    ZoomTo(orthoSize);
}
void CameraMgr::CamAnim2() { ZoomTo(CloseUp); }

void CameraMgr::ZoomTo(float size) {
    _tween.Kill();
    _tween2.Kill();
    _tween = Tweens::OrthoSizeTo(mainCam, size / Widening(), 0.5f);
    _tween2 = Tweens::OrthoSizeTo(uiCam, size / Widening(), 0.5f);
}

void BgMgr::BgAnim() {
    // Starts a tenth too large; the way back to 1 takes a second, twice as long as the camera's
    // zoom.
    transform->localScale(initScaler * (1.1f / Widening()));
    ScaleTo(1);
}
void BgMgr::BgAnim2() { ScaleTo(1.1f); }

void BgMgr::ScaleTo(float size) {
    _tween.Kill();
    _tween = Tweens::ScaleTo(transform, initScaler * (size / Widening()), 1);
}

void ScrollBackground::Start() {
    lastCamPos = camTran->position();
    const auto sprite = GetComponent<SpriteRenderer>()->sprite;
    // The picture's size in the world at scale 1; LateUpdate multiplies it by the scale.
    textureUnitSizeX = float(sprite->texture->width()) / sprite->pixelsPerUnit;
    textureUnitSizeY = float(sprite->texture->height()) / sprite->pixelsPerUnit;
}

void ScrollBackground::LateUpdate() {
    // Takes the last position and stores the new one in one go, so no movement is counted twice.
    const Vector3 camera = camTran->position(), way = camera - std::exchange(lastCamPos, camera);
    Vector3 place = transform->position() + Vector3(way.x * parallaxEffectMult.x, way.y * parallaxEffectMult.y, 0);
    auto keepNear = [](float& at, float camera, float unit) {
        if (std::abs(camera - at) > unit) at = camera + std::fmod(camera - at, unit);
    };
    if (effectX) keepNear(place.x, camera.x, textureUnitSizeX * transform->localScale().x);
    if (effectY) keepNear(place.y, camera.y, textureUnitSizeY * transform->localScale().y);
    transform->position(place);
}

}
