#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics2d.h"

namespace Plenmark {
using namespace engine;

enum class CompleteState { Default, Fail, Succ };

// The sheep runs to the right. It is home when it reaches the pen on firm ground, and lost when it drops on its way.
class SheepMgr : public Component {
public:
    Ref<SceneObject> Sheep;  // what is to be seen of it
    bool _startMove = false;
    Vector2 _speed;
    CompleteState _state = CompleteState::Default;
    Ref<Collider2D> _collider;      // touched last
    Ref<Collider2D> _exitCollider;  // left last, or walked on while it is a piece
    Vector3 _colliderExitPos;       // the sheep's place then
    Vector3 _bornPos;
    Event<bool> _evtOver;

    void AddEvtOverListener(Callback<void(bool)> listener) { _evtOver.Add(listener); }
    void StartMove(float speed);
    void Succ();
    void Fail();
    void Restart();

    void Start() override;
    void FixedUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override { OnTriggerStay2D(other); }
    void OnTriggerStay2D(Ref<Collider2D> other) override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void OnCollisionStay2D(const Collision2D& hit) override;
    void OnCollisionExit2D(const Collision2D& hit) override;
    void OnDestroy() override { _evtOver.Clear(); }

private:
    void End(CompleteState state);
    bool OnPiece() const;
    void Leave(Ref<Collider2D> collider);

    Ref<Animator> animator_;
    Ref<RigidBody2D> body_;
};

// On the pen, with a sheep that waits in it.
class SheepDesMgr : public Component {
public:
    Ref<SceneObject> Sheep;
};

}
