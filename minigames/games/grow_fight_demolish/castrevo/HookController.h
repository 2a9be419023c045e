#pragma once
#include "minigames/games/grow_fight_demolish/castrevo/GameManager.h"
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/physics/rope.h"

namespace Castrevo {

// The hook. A held finger first steers its flight, and later winds its rope in.
class HookController : public Component {
public:
    Ref<Transform> hook, hook2;  // where the rope is tied
    Ref<SceneObject> inGroundEffect;
    float horizontalRotateSpeed = 10, verticalRotateSpeed = 20, moveSpeed = 50;
    Ref<Rope> mainRope;
    Ref<RopeCursor> mainRopeCursor;
    float ropeLength = 10, overLength = 10;  // the level's rope, and what is left to pay out
    bool isDown = false;
    float downTime = 0;
    Vector2 lastMousePos;
    bool creatOneBreakEffect = true;  // is still due
    float vibrateInterTime = 0;       // since the last pulse
    Ref<Transform> buildDebris;       // the piece that it has latched onto
    bool OnBuild = false;             // and that is of the building

    void Start() override { ChangeRopeLength(0.4f * mainRope->restLength()); }
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnCollisionEnter(const Collision& c) override;
    void OnCollisionStay(const Collision& c) override { OnTriggerStay(c.collider); }
    void OnTriggerStay(Ref<Collider> other) override;  // latches

    void ChangeRopeLength(float length);  // by so much
    float GetTheStretchOfTheRope() const { return mainRope->currentLength() / mainRope->restLength(); }
    void OnPlayerMouseDown(Vector2 pos);
    void OnPlayerMouseDowning(Vector2 pos);
    void OnPlayerMouseUp(Vector2) { isDown = false; }
    void HookMoveOver();

private:
    void Steer(Vector2 moved);
    bool PayOut();  // false: the rope has just run out
    void ShowRopeLeft();
    void Pull();
    void TearAround();

    float flies_ = 0;  // so fast; in steps, as it falls in them, too
};

// The car. It only shows the pull: the hook winds the rope.
class CarController : public Component {
public:
    Ref<Transform> car, carReel;
    List<Ref<Transform>> carriageWheel;
    float carriageWheelRotaSpeed = 0;  // degrees a second
    List<Ref<ParticleSystem>> smoke;
    bool isDown = false, carIsOpen = false;  // the finger; the engine

    void Start() override;
    void Update() override;
    void StartTheCar();
    void StopTheCar();

private:
    void ChangeGear(float cameraBack);
    void TurnWheels();
    Ref<Animator> _animator;
};

}
