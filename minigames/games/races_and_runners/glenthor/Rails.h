#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/glenthor/RoadManager.h"

// Pairs of rails, on which the runner slides while he hangs from his pole.
namespace Glenthor {

class SlideInTrigger;

// A pair of rails. It may sway until the pole touches it.
class SliderMove : public Component {
public:
    Tween moveTween;
    float moveLength = 2, movetime = 3;
    bool move = false;
    Ref<BrokenRoad> lastRoad;  // the one before the gap

    void Start() override;
    void OnDestroy() override { StopTween(); }
    void StopTween() { moveTween.Kill(); }
    void ConnectRoad();  // moves it to that road's end, for who builds a level
};

// The solid part of a rail: hooks the pole on, once.
class SlideInPos : public Component {
public:
    Ref<PlayerController> p;
    Ref<SlideInTrigger> slideInTrigger;
    bool istriggered = false;
    Ref<Collider> col;
    Ref<Transform> particle;  // sparks; may be absent
    Ref<SliderMove> sliderMove;

    void Awake() override;
    void Start() override;
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionStay(const Collision& collision) override;
};

// The space around a rail: tells the runner that the pole is in it.
class SlideInTrigger : public Component {
public:
    Ref<PlayerController> p;
    bool startTriggerDetection = false;  // the runner holds this rail
    List<Ref<Collider>> objList;         // what of the pole is in it

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// The end of a pair of rails.
class SlideOutPos : public Component {
public:
    List<Ref<SlideInTrigger>> slideInTriggerList;
    Ref<Transform> orgParent;

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
