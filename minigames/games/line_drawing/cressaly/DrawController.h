#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "minigames/games/line_drawing/cressaly/WorldManager.h"

namespace Cressaly {

class LineSmoother : public Component {};  // templates may carry it; it does nothing

// Turns one stroke of a finger into the way of the ride. It begins at the level's start, wherever the finger does, and stops at a
// zone where nothing may be drawn, until the finger comes back to that point.
class DrawController : public Component, public IBattleStateListener {
public:
    Ref<LineRenderer> mValidLine;        // the way so far
    Ref<LineRenderer> mInvalidLine;      // from where it was stopped to the finger
    Ref<SceneObject> mInvalidCircleObj;  // marks that point; its scale is how near the finger must come
    Ref<Camera> mCamera;

    void SetDrawInfo(Vector3 startPos);
    void Update() override;
    void AddTouchPos(Vector2 screenPos);

    void OnResetBattle(float) override;
    void OnStartDraw() override { mIsEnable = true; }

private:
    bool IsTouchEnable(Vector2 screenPos) const;
    bool IsOverDisableZone(Vector2 screenPos) const;
    void ShowInvalid(bool on);

    bool mIsEnable = false;    // a stroke may be drawn
    bool mIsTouching = false;  // it is being drawn
    Plane mDrawPlane;
};

}
