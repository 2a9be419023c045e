#pragma once
#include "engine/draw/text-mesh.h"

// What stands on the track. Each piece tells the squad through the event "ColliderOver".
namespace Zorrimund {
using namespace engine;

enum class ColliderType { NONE, CUBE, GUN, DISTANCE = 4, PEOPLE, FIRERATE, TRIPLE, END, WHEEL };

// A gate, a gun to pick up, a wheel, or the end line.
class ColliderObject : public Component {
public:
    ColliderType colliderType = ColliderType::GUN;
    int num = 1;                // the gun's type, or the gate's amount
    Ref<Transform> bindObject;  // goes when the gate is taken
    bool hasCollider = false;   // has been met

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// Stands in the way until it is shot down to nothing, and may drop a gun.
class NumerCube : public Component {
public:
    int number = 50;
    Ref<TextMesh> numText;
    Ref<Transform> showGun;                                 // its name ends in the gun's number
    List<float> posYArr{-1.12f, -0.09f, 0, 1.41f, -0.34f};  // where each gun comes to rest

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void Attacked(int atk);
};

// Goes to and fro across the track, while `flag` is set.
class Move : public Component {
public:
    float moveSpeed = 2, borderX = 2.4f;
    bool flag = true, rightFlag = true;
    void Update() override;
};

// The same for its first child: a saw in its rail.
class Wheel : public Component {
public:
    float moveSpeed = 2.5f, borderX = 2.8f;
    bool flag = true, rightFlag = true;
    Ref<Transform> moveObject;
    void Start() override { moveObject = transform->child(0); }
    void Update() override;
};

}
