#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/rope_and_water/lumbrisk/Balls.h"

namespace Lumbrisk {

// Falls once its stage's ropes are drawn. A ball that touches it lights it; it takes all balls around it along.
class BombCtrl : public Component {
public:
    float explosionRadius = 5;
    Ref<Template> punctureFx;  // of each ball that goes
    int index = 0;             // its stage, from the top

    void Awake() override;
    void OnDestroy() override { Hear(false, MainEventDefine::BALL_LATCH_HIDE, {this, &BombCtrl::BallLatchHide}); }
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void BallLatchHide(Value stage);
    void Explosion();  // by the animation that burns its fuse

private:
    bool m_isTrigger = false;  // it is lit
};

// Looks up from its place, as wide as its zone, and sees the balls that no drawn rope hides.
class BallWatcher : public Component {
protected:
    List<Ref<BallTrigger>> SeenBalls(float behind = 0) const;  // from so far behind its place

private:
    int m_checkNum = 3;  // rays, but for the first
};

// Blows away the balls in its zone that it has once seen.
class FanCtrl : public BallWatcher {
public:
    float blowingForce = 100;

    void FixedUpdate() override;
    void OnTriggerStay2D(Ref<Collider2D> other) override;
};

// Burns the balls in its flame, unless a rope shields them.
class FlamethrowerCtrl : public BallWatcher {
public:
    void Update() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
    void OnTriggerExit2D(Ref<Collider2D> other) override;
};

// Pops the balls that come upon its points.
class SpikesCtrl : public Component {
public:
    Ref<Template> punctureFx;

    void OnCollisionEnter2D(const Collision2D& hit) override;
};

// Takes away what falls out of the level.
class DestroyTriggerCtrl : public Component {
public:
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
};

// Stops a loop that was drawn round it.
class ObstacleCtrl : public Component {
public:
    void Blink();  // a rope touches it
    void SetColliderStatus(bool on) { GetComponent<BoxCollider2D>()->enabled(on); }

private:
    bool m_isTrigger = false;  // it has said so
};

// A ring to which ropes are tied.
class AnchorCircleCtrl : public Component {
public:
    void SetSelectStatus();  // to and fro: swaps its two materials, and is as thick as a rope while one is tied to it
    void Hang(Ref<RigidBody2D> rope);

private:
    std::optional<float> m_radius;  // its own, while it is selected
};

// Gives an effect back to the pool, some time after each start.
class AutoReleaseCtrl : public Component {
public:
    float delayReleaseTime = 1;

    void OnEnable() override { PoolManager::Instance()->ReleaseObject(object, delayReleaseTime); }
};

}
