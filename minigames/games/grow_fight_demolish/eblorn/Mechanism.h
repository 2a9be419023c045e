#pragma once
#include "minigames/games/grow_fight_demolish/eblorn/PlayerCtrl.h"
#include "engine/animation/tween.h"

namespace Eblorn {

class MButton;

enum class MoveWay { Move, Rotate };
enum class PutWay { Trigger, Press };  // a lever that flips once; a button that must be held down

// Slides a part of the level to "point2", or swings it there about "point1", while all its buttons are down.
class Mechanism : public Component {
public:
    List<Ref<MButton>> mbts;
    Ref<Transform> moveGo;
    MoveWay moveWay = MoveWay::Move;
    float moveTime = 1;
    Vector3 point1, point2, oriPoint;
    bool moved = false;  // it is on its way back
    bool rotating = false;
    float angle = 1;  // the sense of the swing
    Tween tween;

    void Awake() override;
    void Start() override;
    void Update() override;
    void PutDownCheck();
    void Move(bool putDown);
    static float VectorAngle(Vector3 from, Vector3 to) { return Vector3::SignedAngle(from, to, Vector3::back); }
};

// A mechanism that a key sets going.
class Lock : public Mechanism {
public:
    Ref<SceneObject> closeLock, openLock;
    Vector3 lockPos;

    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override { TryKey(other->object); }
    void OnCollisionEnter(const Collision& c) override { TryKey(c.object); }

private:
    void TryKey(Ref<SceneObject> key);
};

// A lever or button, worked by limbs and props.
class MButton : public Component {
public:
    Ref<SceneObject> btn;  // the part that moves
    Ref<Material> oriMat, triggerMat;
    PutWay putWay = PutWay::Trigger;
    Ref<Mechanism> mechanism;

    bool PutDown() const { return down_; }
    void PutDown(bool v);

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;

private:
    Tween tween_;
    bool down_ = false;
};

// A button that frees an extending arm while it is down.
class MButtonExtend : public MButton {
public:
    Ref<LimbsCtrl> extendLimb;

    void Update() override { extendLimb->CanDrag(PutDown()); }
};

// The handle of a crank: it follows a dragged limb round its parent, and so turns or slides a part of the level.
class Reel : public Component {
public:
    enum class MoveAxis { X, Y };
    MoveWay moveWay = MoveWay::Move;
    MoveAxis moveAxis = MoveAxis::X;
    Ref<Transform> moveGo, center;
    Vector3 LULimit, RDLimit;  // of the slide: upper left, lower right
    Ref<LimbsTrigger> limb;

    void Awake() override;
    void Update() override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// Carries a part of the level round the places of its children.
class SliderWay : public Component {
public:
    Ref<Transform> moveGo;
    float moveTime = 5;  // units a second
    int moveCount = 0;   // the next point
    List<Ref<Transform>> points;
    Tween tween;

    void Awake() override { points = transform->children(); }
    void Update() override;
    void AutoMove(int point);  // the same tour by tweens
};

// A hazard: the figure's limbs must not touch it.
class DamageMechanism : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& c) override;
};

}
