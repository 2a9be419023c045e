#pragma once
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"

namespace Tiskera {
using namespace engine;

class DragBox;
class Pedestal;

// A ring's inner length, with no shortening and with 100 points of it.
struct GameData {
    static constexpr float RingMaxLength = 2.154575f, RingMinLength = 0.106976f;
    static constexpr float GetRatio = (RingMaxLength - RingMinLength) / 100;
};
enum class E_HeadOrEnd { Head, End };  // towards +x and −x
enum Shape { EndShape, HeadShape, WobbleShape };

constexpr int PegLayer = 12, RingLayer = 13;
constexpr float PegInset = 0.035f;  // from the inner side of a ring's tip to the middle of its peg

RaycastHit Cast(Vector3 from, Vector3 direction, int layer);

// A rubber ring over two pegs. An end that is let go runs inwards: the ring flies off, or the end is caught by another ring and
// locks that one until it is dragged back.
class Ring : public Component {
public:
    // What each of the two ends has.
    struct Tip {
        Shape shape = EndShape;
        float inwards = 1;  // along the ring's x
        Ref<DragBox> dragBox = {};
        Ref<Pedestal> pedestal = {};
        Vector3 restPos = {};             // of the handle
        float oldMinblendShapeValue = 0;  // the weight at rest,
        float oldMaxblendShapeValue = 0;  // where the last release ends,
        float newBlendShapeValue = 0;     // and on the way; not clamped
        float dragMoveValue = 0;          // the length by which it last sprang back
        Ref<Ring> detectionRing = {};     // that has caught it
    };
    struct Probe {
        RaycastHit hit;  // the nearest of three rays
        Ref<Ring> ring;  // that it met; none when it met nothing
        float middle;    // how far the middle ray came
    };

    Tip head{HeadShape, -1}, end{EndShape, 1};
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    Ref<Mesh> mesh;  // the present shape, for the collider
    Ref<MeshCollider> meshCollider;
    bool isEnble = false;                         // an end is running:
    E_HeadOrEnd e_HeadOrEnd = E_HeadOrEnd::Head;  // this one,
    float distance = 0, shapeWeight = 0;          // so far, to this weight
    bool isShowAudio = false;                     // this drag has had its sound
    Color oldColor;
    std::map<int, bool> isLockDic;  // by a ring's id: its end rests against this one
    List<RaycastHit> raycastHits;   // on all that were ever in the way
    bool isStartSpring = false;     // it wobbles
    int springNum = 0;              // half swings so far
    float springVaule = 0;
    bool isChange = false;  // which picture the tapping finger shows

    void Awake() override;
    void FixedUpdate() override;
    void OnDestroy() override;

    Tip& TipAt(bool isHead) { return isHead ? head : end; }
    Tip& TipAt(E_HeadOrEnd side) { return TipAt(side == E_HeadOrEnd::Head); }
    Probe ProbeFrom(bool isHead);                          // inwards, through the ring
    float GetShapeWeight(E_HeadOrEnd side, float length);  // at which that end has moved inwards by so much more
    void MeshCoverUpdate();
    void DragBoxPostionUpdate(E_HeadOrEnd side, float moveDistance);
    Vector3 HeadPos() const;
    Vector3 EndPos() const;
    void ResetHeadPos() { Rest(head); }
    void ResetEndPos() { Rest(end); }

    void RingDeformEnble(E_HeadOrEnd side, float length);
    void Complete(bool isHead);
    void LockRing();
    void UnLockRing();
    void RingDragDeformUpdate(bool isHead, float moveNum);
    void DragMouseUpUpdate(bool isHead);

    void ClickGuideAnimationShow(Ref<Transform> clickPos);
    void ClickFingerUpdate();
    void ClickGuideAnimationHide();
    void DragGuideAnimationShow(bool isHead, Ref<Transform> firstPos, Ref<Transform> endPos);
    void GuideAnimationHide(bool isHead);

private:
    float Weight(const Tip& tip) const { return skinnedMeshRenderer->GetBlendShapeWeight(tip.shape); }
    void Weight(const Tip& tip, float weight) { skinnedMeshRenderer->SetBlendShapeWeight(tip.shape, weight); }
    Tip& Other(const Tip& tip) { return TipAt(&tip != &head); }
    bool HoldsAnEnd() const;
    void Rest(Tip& tip);
    void Halt(Tip& tip);  // it stays where it has come to
    void RingDeformUpdate(float step);
    void RingDeformSpringing();
    void Release(Ref<Ring> blocker);
    void ReleaseAllBlockers();
    void ReleaseBlockers(bool isHead);
};

inline E_HeadOrEnd Side(bool isHead) { return isHead ? E_HeadOrEnd::Head : E_HeadOrEnd::End; }

}
