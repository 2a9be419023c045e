#include "minigames/games/aim_duel_arena/zuvalle/CameraFollow.h"
#include "engine/animation/tween.h"
#include "engine/draw/assets/material.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics2d.h"
#include "minigames/kits/small/Glommet.h"

DESCRIBE(Zuvalle::CameraFollow, engine::Component) {
    FIELDS(mMainCamera, mAngleTrans, mInitFollowAngle, mInitFollowDistance, mBattleFollowAngle, mBattleFollowDistance, mHeightCamera)
    FIELDS(mColorCamera, mLiquidTrans, mHeightSurface, mColorSurface, mAngleCurve, mDistance1Curve, mDistance2Curve)
    STATE(mFollowTrans, mFollowPos)
    METHODS(TweenReady, TweenBattle, StopTWeen, SetFollowTrans, ClearFollowTrans, GetScreenPoint, UpdateLiquidSize)
    ORDER(-10)  // before the blobs' tags
}
DESCRIBE(Zuvalle::EmptyZone) { FIELDS(pos, radius) }
DESCRIBE(Zuvalle::MapBehaviour, engine::Component) {
    FIELDS(mEmptyZoneArr, mPlayerBornTrans)
    STATE(mEnablePostList)
    VIEWS(EnablePosList)
    METHODS(GetZoneCount, GetZoneCenterPos, GetZoneRadius, GetRandomPlayerPos, PrepareEnablePos)
}
DESCRIBE(Zuvalle::PointGizmo, engine::Component) {}

namespace Zuvalle {

// ---- the camera --------------------------------------------------------------------------------------------------------------------

void CameraFollow::Awake() {
    constexpr float usualWidth = 720, usualHeight = 1280, mostAcross = 2;
    const float height = std::max(std::round(usualWidth / float(Screen::width) * float(Screen::height)), usualHeight);
    const float across = Clamp(float(Screen::width) / float(Screen::height), usualWidth / usualHeight, mostAcross);  // parts of the height
    mMainCamera->fieldOfView *= height / usualHeight;
    mFollowPos = transform->position();
    for (auto& [camera, surface] : {std::pair(mHeightCamera, mHeightSurface), {mColorCamera, mColorSurface}}) {
        camera->targetTexture = RenderTexture::Create(int(usualHeight * across), int(usualHeight));
        surface->material()->mainTexture(camera->targetTexture);
        surface->transform->localScale({2 * across, 2, 1});
    }
}

void CameraFollow::LateUpdate() {
    if (mFollowTrans) transform->position(mFollowTrans->position() + mFollowPos);
}

void CameraFollow::StopTWeen() {
    if (mAngleTrans) Tweens::KillTarget(mAngleTrans);
}

void CameraFollow::Set(Quaternion turn, Vector3 place) {
    mAngleTrans->localRotation(turn);
    mAngleTrans->localPosition(place);
    UpdateLiquidSize();
}

void CameraFollow::TweenReady(bool isTween) {
    constexpr float seconds = 0.5f;
    StopTWeen();
    const auto turn = Quaternion::Euler(mInitFollowAngle);
    const Vector3 place = turn * Vector3(0, 0, -mInitFollowDistance);
    if (!isTween) return Set(turn, place);
    Tweens::LocalRotateTo(mAngleTrans, turn, seconds).OnUpdate({this, &CameraFollow::UpdateLiquidSize});
    Tweens::LocalMoveTo(mAngleTrans, place, seconds);
}

void CameraFollow::TweenBattle(bool isTween) {
    constexpr float swing = 1.2f, settling = 1.8f, nearer = 0.8f;
    StopTWeen();
    const auto turn = Quaternion::Euler(mBattleFollowAngle);
    const Vector3 place = turn * Vector3(0, 0, -mBattleFollowDistance);
    if (!isTween) return Set(turn, place);
    const Callback<void()> fit{this, &CameraFollow::UpdateLiquidSize};
    Tweens::LocalRotateTo(mAngleTrans, turn, swing).SetEase(mAngleCurve);
    Tweens::LocalMoveTo(mAngleTrans, place * nearer, swing).SetEase(mDistance1Curve).OnUpdate(fit);
    Tweens::LocalMoveTo(mAngleTrans, place, settling).SetDelay(swing).SetEase(mDistance2Curve).OnUpdate(fit);
}

Vector2 CameraFollow::GetScreenPoint(Vector3 place) const { return kits::GlommetScreen::WorldToScreenPosition(place, mMainCamera); }

void CameraFollow::UpdateLiquidSize() {
    const Plane sheet(mLiquidTrans->forward(), mLiquidTrans->position());
    auto heightAt = [&](int y) {
        const Ray ray = mMainCamera->ScreenPointToRay({float(Screen::width / 2), float(y), 0});
        float distance = 0;
        sheet.Raycast(ray, distance);
        return ray.GetPoint(distance).y;
    };
    const float size = std::abs(heightAt(Screen::height) - heightAt(Screen::height / 2));
    for (auto& camera : {mHeightCamera, mColorCamera}) camera->orthographicSize = size;
    mLiquidTrans->localScale({size, size, 1});
}

// ---- the map -----------------------------------------------------------------------------------------------------------------------

void MapBehaviour::PrepareEnablePos(float squareLength) {
    constexpr float mostAcross = 1000;
    const float l = squareLength;
    if (!mEnablePostList.empty()) return;
    for (int i = 0; i < GetZoneCount(); ++i) {
        const Vector3 centre = GetZoneCenterPos(i);
        const float r = GetZoneRadius(i);
        if (!(l > 0 && r / l < mostAcross)) throw Error("a zone is too large for the distance between its drops");
        for (float y = l - r; y < r - l; y += l)
            for (float x = l - r; x < r - l; x += l) {
                const Vector2 farthest(std::abs(x) + l, std::abs(y) + l);
                const Vector3 place = centre + Vector3(x, y, 0);
                if (farthest.length() <= r && !Physics2D::OverlapBox(place, {l, l}, 0)) mEnablePostList.Add(place);
            }
    }
    KitExtension::Shuffle(mEnablePostList);
}

}
