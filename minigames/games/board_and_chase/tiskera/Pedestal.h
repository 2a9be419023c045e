#pragma once
#include "minigames/games/board_and_chase/tiskera/Ring.h"

namespace Tiskera {

// The peg at one end of a ring: a tap lets that end go. Where rings share a place, the upper one's peg hides the others.
class Pedestal : public Component {
public:
    Ref<Ring> ring;
    bool isHead = false;
    bool isCollider = false;  // pinned: the ring's other peg is hidden, and it only wobbles
    bool isComplete = false;  // this end's release frees the ring
    Ref<Transform> headPillar;
    Vector3 oldPotion;                 // of the pillar at rest
    float targetPotion = 0.04f;        // how far it bobs
    List<Ref<SceneObject>> colliders;  // the pegs that it hides,
    List<Ref<Collider>> disCollider;   // and their partners, which it pins

    void Start() override;
    void OnMouseDown() override;
    void OnTriggerEnter(Ref<Collider>) override { LayerDetectionEnable(); }

    void TakeTaps(bool on) { GetComponent<CapsuleCollider>()->enabled(on); }
    void OcclusionDetectionEnable();  // the tap
    bool IsOcclusionDetection();      // another ring is in the way
    void LayerDetectionEnable();      // hides the pegs below
    void ShowPedestal();              // shows them again
    void ShowOtherPedestal() { Partner()->ShowPedestal(); }
    void AnimationLoop();
    void AnimationDown();
    void AnimationLock();

private:
    Ref<Pedestal> Partner() const { return ring->TipAt(!isHead).pedestal; }
};

// The handle at one end of a ring, by which a caught end is pulled back to its peg.
class DragBox : public Component {
public:
    bool isHead = false;
    bool isDrag = false;              // the end is off its peg
    Vector3 oldPosition, oldDragPos;  // of the finger: on the screen when it came down; in the world at its last move
    Ref<Ring> ring;
    Ref<SceneObject> dragFinger;  // the guide

    void Start() override { ring = GetComponentInParent<Ring>(); }
    void OnMouseDown() override;
    void OnMouseDrag() override;
    void OnMouseUp() override;

private:
    bool Free() const { return isDrag && !ring->isEnble; }  // it follows an end only when that has arrived
    Vector3 UnderFinger() const;
};

}
