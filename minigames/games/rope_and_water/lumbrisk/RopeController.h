#pragma once
#include "engine/draw/particles.h"
#include "minigames/games/rope_and_water/lumbrisk/Hazards.h"
#include "minigames/games/rope_and_water/lumbrisk/RopeBody.h"
#include "minigames/games/rope_and_water/lumbrisk/RopeRenderer.h"

namespace Lumbrisk {

enum class RopeType { kHard, kSoft };

// Turns one stroke into one rope. A hard one becomes a bar: fixed between two rings, hanging from one, or falling. A soft one has
// to be a long loop, and is drawn tight. A stroke that ran over forbidden ground is thrown away, and the next one counts.
class RopeController : public Component {
public:
    RopeType ropeType = RopeType::kSoft;
    Ref<Transform> startTran;                // marks where a loop begins
    Ref<ParticleSystem> fx;                  // follows the finger
    List<Ref<SceneObject>> m_collisionList;  // what moves with a hard rope, and goes with the drawing of a soft one

    Ref<RopeRenderer> mRopeRenderer;
    Ref<RopeBody> mRopeBody;
    List<Vector3> mTouchPosList;  // the stroke, in the world
    bool mIsTouching = false;
    bool mIsTrigger = false;  // the rope is finished

    void Awake() override;
    void Update() override;
    Vector3 ConvertToWorldPoint(Vector3 screenPos) const;
    void SetRopeCenter();
    void AddCollision();

private:
    void Press(Vector3 point);
    void Drag();
    void Release();
    void Begin(Vector3 point);
    void AddPoint(Vector3 point);
    void Discard();
    void TieTo(Ref<AnchorCircleCtrl> end);
    void HideDrawing();
    void Finish();
    void ShowFx(bool on);

    Ref<AnchorCircleCtrl> AnchorAt(Vector3 point, float beside = 0) const;  // a ring; a loop passes it
    bool Forbidden(Vector3 point);
    void DrawGray(Vector3 point);
    void DropGray();

    Vector3 mLastTouchPos;                     // on the screen, at the last point
    Ref<AnchorCircleCtrl> m_anchorCircleCtrl;  // the ring where the stroke began
    Ref<RopeRenderer> m_grayRopeRenderer;      // the straight line over forbidden ground
    Vector3 m_grayStart;
    bool m_isVoid = false;  // such ground forbids the whole stroke
};

}
