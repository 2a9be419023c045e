#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "minigames/games/aim_duel_arena/zuvalle/Kit.h"

namespace Zuvalle {

// Follows the player, and swings from the view before a match into the one that it is played in. Two more cameras draw all jelly
// into pictures, its colours and its height; a sheet over the ground shows them, where what overlaps runs together.
class CameraFollow : public Component {
public:
    Ref<Camera> mMainCamera;
    Ref<Transform> mAngleTrans;  // the arm that holds it
    Vector3 mInitFollowAngle, mBattleFollowAngle;
    float mInitFollowDistance = 0, mBattleFollowDistance = 0;
    Ref<Camera> mHeightCamera, mColorCamera;
    Ref<Transform> mLiquidTrans;                  // the sheet,
    Ref<Renderer> mHeightSurface, mColorSurface;  // and its two layers
    Curve mAngleCurve, mDistance1Curve, mDistance2Curve;
    Ref<Transform> mFollowTrans;
    Vector3 mFollowPos;  // from what it follows

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override { StopTWeen(); }
    void TweenReady(bool isTween);
    void TweenBattle(bool isTween);
    void StopTWeen();
    void SetFollowTrans(Ref<Transform> target) { mFollowTrans = target; }
    void ClearFollowTrans() { mFollowTrans = nullptr; }
    Vector2 GetScreenPoint(Vector3 place) const;  // mirrored for what lies behind
    void UpdateLiquidSize();

private:
    void Set(Quaternion turn, Vector3 place);
};

// A round part of the arena, in the map's own space.
struct EmptyZone {
    Vector3 pos;
    float radius = 0;
};

// Knows where drops may lie and where the player starts.
class MapBehaviour : public Component {
public:
    List<EmptyZone> mEmptyZoneArr;    // the computer's blobs start in the first
    Ref<Transform> mPlayerBornTrans;  // its children are the places
    List<Vector3> mEnablePostList;

    int GetZoneCount() const { return mEmptyZoneArr.count(); }
    Vector3 GetZoneCenterPos(int i) const { return transform->TransformPoint(mEmptyZoneArr[i].pos); }
    float GetZoneRadius(int i) const { return mEmptyZoneArr[i].radius; }
    Vector3 GetRandomPlayerPos() const { return mPlayerBornTrans->child(Random::Range(0, mPlayerBornTrans->childCount()))->position(); }
    void PrepareEnablePos(float squareLength);  // once
    const List<Vector3>& EnablePosList() const { return mEnablePostList; }
};

// Marks a place in the editor.
class PointGizmo : public Component {};

}
