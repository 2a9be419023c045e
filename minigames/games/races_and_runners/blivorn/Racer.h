#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/physics/navigation.h"
#include "minigames/games/races_and_runners/blivorn/GameManagerBlivorn.h"

namespace Blivorn {

class GiveItem;

enum class PlayerState {
    idle,
    run,  // on the ground
    fall,
    stop,      // at another racer's piece
    louti,     // on stairs
    huadao,    // on water
    yanJiang,  // on lava, riding the ball
    beHitDown,
    gangGan,    // on a bar
    shangPo,    // on a slope
    zhongDian,  // the race is over
};

// Rolls a snowball that grows on snowy ground, and builds track pieces of its colour with it. What the player's racer and the
// computer's do alike.
class Racer : public Component {
public:
    PlayerColor color = PlayerColor::blue;
    float Speed = 3;
    Ref<Transform> snowball, playerRotate;  // playerRotate turns to where it goes
    Ref<Transform> playerPre;               // the rider, lifted onto the ball on lava
    Ref<Renderer> characterRenderer;
    Ref<Animator> ani;
    Ref<ParticleSystem> particle;          // the snow trail
    Ref<SceneObject> cinemation_gameOver;  // shows its victory
    float collectMaxNeedTime = 10;         // seconds until the ball is full
    float maxCollectNum = 10, startSnowNum = 0, collectNum = 0;
    float snowRotateSpeed = 0;  // degrees a second
    Vector3 startSnowPos;
    Ref<GiveItem> item;                           // the piece that it builds
    float moveItemLenth = 0;                      // its way along that piece
    bool isInJiGuan = false, isInHuaDao = false;  // carried by a ride; by a slide
    Ref<NavAgent> agent;
    PlayerState state = PlayerState::idle, lastState = PlayerState::idle;
    Vector3 dir;
    bool isFirstRun = true;  // has yet to touch the ground
    Ref<Transform> CurrentGround;
    Vector3 sizeGround;
    Ref<Material> newMaterial;
    float h = 0, s = 0, v = 0, currentColor = 100, timer_renderer = 0;  // its colour, and how it blinks
    int n = 0;
    float currentYRotation = 0, lastTime = 0;

    float CollectNum() const { return collectNum; }
    virtual void CollectNum(float v);
    void SetPlayerState(PlayerState v) { state = v; }
    void GetCurrentItem(Ref<GiveItem> piece) { item = piece; }
    void OnEnable() override;
    void Start() override;

protected:
    virtual void Enter(PlayerState s) = 0;
    virtual void Leave(PlayerState s);
    void ChangeState();
    void Trail(bool on) { particle->rateOverDistance = on ? 120 : 0; }
    void Blink(bool on, float low);
    void Move(Vector3 way);  // for one step; follows the ground, and never leaves it
    void Turn();
    void Roll(float speed) { snowball->Rotate({Time::fixedStep() * speed, 0, 0}); }
    void Gather();
    float Built() const;
    void Build();
    void Advance();   // along the piece
    void RideBall();  // over lava
    void Celebrate(float ahead, Callback<void()> arrived, Callback<void()> done);

private:
    bool Step(Vector3 way);
    Tween shrinking_;
};

// On a racer's ball: of two racers that touch, the one with the smaller ball falls.
class SnowBall : public Component {
public:
    Ref<Racer> owner;
    void Start() override { owner = GetComponentInParent<Racer>(); }
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
