#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

namespace Ophrinal {

// A locked door. Whoever carries a key opens it.
class Door : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void openDoor();
};

// Hurts the player who stands in it, until its button is pressed.
class WallLaser : public Listening<> {
public:
    float lastHitTime = 0;
    Ref<ParticleSystem> fxHit;
    float mAtk = 20, mRate = 0.5f;  // seconds between two hits

    void Start() override { Listen(EventDefine::Battle_Reset, &WallLaser::ReSet); }
    void OnTriggerStay(Ref<Collider> other) override;
    void close();
    void ReSet();
};

// A button in the floor. It works once.
class TurrelWireButton : public Listening<> {
public:
    Ref<SceneObject> wall;  // the laser that it switches off

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet();
};

// A camera whose spot sweeps over the floor, and raises the alarm when the player is in it.
class LvCamera : public Component {
public:
    Ref<SceneObject> point1, point2;  // between which it looks
    Ref<SceneObject> Spot;
    float temp = 0, speed = 0.005f;  // where it is between them; its step in a frame
    Color mRed{0.735849f, 0.2603239f, 0.2603239f};
    Ref<Transform> cha;
    bool hasTigger = false, isStop = false;  // the alarm was raised by this visit; it stands still

    void Start() override;
    void Update() override;

private:
    Quaternion to1_, to2_;
};

// The lift that brings the player up.
class LvStart : public Component {
public:
    void aniOver() { EventManager::Instance().Broadcast(EventDefine::AniStart_Over); }
    void LateUpdate() override;
};

// The lift at the exit: before its door, and inside.
class LvEnd : public Component {
public:
    Ref<SceneObject> step1, step2;
};

}
