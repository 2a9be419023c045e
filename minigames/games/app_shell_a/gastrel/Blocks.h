#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"

// What stands on a course. Directions are 0 left, 1 right, 2 up (ahead) and 3 down.

// A missing floor cell of a bridge, which a tile fills.
class CubeHoleNEW : public engine::Component {
public:
    bool isHave = false;
    void Reset() { isHave = false; }
    void Awake() override {
        if (transform->childCount()) transform->child(0)->object->SetActive(false);
    }
};

// Turns the runner. It joins two sides: 0 left and down, 1 right and down, 2 left and up, 3 right and up.
class CubeCorner : public engine::Component {
public:
    int dir = 0;
    int Turned(int arriving) const;
};

// Sends the runner on in its direction.
class CubeArrow : public engine::Component {
public:
    int dir = 0;
};

// Takes the runner to a place relative to its parent.
class CubeTeleport : public engine::Component {
public:
    engine::Vector3 target;
    engine::Vector3 GetGlobalPos() const { return transform->parent()->position() + target; }
};

// Ends the run.
class CubeDanger : public engine::Component {
public:
    engine::Vector3 revivePos;  // where the runner came from
    engine::Vector3 GetRevivePos() const { return revivePos; }
    void Hit() { GetComponentInChildren<engine::ParticleSystem>()->Play(); }
};

// Holds the runner on top.
class CubeStop : public engine::Component {
public:
    int dir = 0;
};

// A wall that rises when the runner comes near.
class CubeWall : public engine::Component {
public:
    engine::Ref<engine::Animation> ani;
    void Awake() override { ani = GetComponent<engine::Animation>(); }
    void Play() { ani->Play("CubeAppear"); }
    void OnDisable() override { ani->Stop(); }
};
