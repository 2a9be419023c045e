#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/lines.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/casual/kembelvastro/MainManager.h"

namespace KemBelvastro {

// The drawn line: a chain of circles joined by a rounded edge. It hangs in the air until it is released.
class Line : public Component {
public:
    float width = 0.2f;
    int maxIndex = 200, _index = 0;  // the most points, and those so far
    List<Vector2> _points;
    List<Vector3> _points3;
    Ref<LineRenderer> line;
    Ref<EdgeCollider2D> edge;
    Ref<RigidBody2D> body;

    void Awake() override;
    void OnDestroy() override;
    void AddPoint(Vector3 p);
    void SetSimulated(bool flag) { body->simulated(flag); }

private:
    void Release(Value) { SetSimulated(true); }
};

// Lets the finger draw one line. What stands in the way interrupts it, until the finger comes back to where it stopped.
class DrawLine : public Component {
public:
    Vector3 lastpoint;     // on the screen; zero: none yet
    float Distance = 400;  // between two points, in pixels, squared
    Ref<Template> LineTemplate;
    Ref<KemBelvastro::Line> Line;
    bool IsDown = false, bBreak = false;

    void Update() override;

private:
    void NewLine();
    void Follow(Vector3 finger);
};

// Watches whom its object touches: some end the level.
class CollisionToEnd : public Component {
public:
    List<Ref<SceneObject>> Collisions;  // who counts
    bool includeLine = false;
    bool isOverOrNext = true;  // lost, else won
    bool overed = false;

    void OnCollisionEnter2D(const Collision2D& c) override { Met(c.object, c.collider->object); }
    void OnTriggerEnter2D(Ref<Collider2D> c) override { Met(c->attachedBody() ? c->attachedBody()->object : c->object, c->object); }
    void AddCollision(Ref<SceneObject> other) { Collisions.Add(other); }
    void AddLineToCollisions(Ref<SceneObject>) {}

private:
    void Met(const Ref<SceneObject>& body, const Ref<SceneObject>& part);
    void Judge();
};

// Stands still until the line is released.
class StartSimulated : public Component {
public:
    Ref<RigidBody2D> body;
    Vector2 Velocity;
    bool bSimulatedWhenStart = true;
    bool sustain = false;  // keeps its speed

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    void Begin(Value);
};
class StartAnimation : public Component {
public:
    Ref<Animator> animator;

    void Awake() override;
    void OnDestroy() override;

private:
    void Begin(Value);
};

// Throws something dangerous again and again.
class airplane : public Component {
public:
    Ref<Template> Bullet;
    Vector3 Offset;
    float interval = 1;
    List<Ref<SceneObject>> temps;  // thrown so far
    Ref<KemBelvastro::CollisionToEnd> CollisionToEnd;

    void Start() override;
    void OnDestroy() override;
    void Spawn();

private:
    void Begin(Value) { CallEvery("Spawn", 0, interval); }
};

// Glows in a colour of its own.
class luminous : public Component {
public:
    Color TargetColor;
    Ref<Material> tempMaterial;

    void Start() override;
};

}

namespace KemBelvastro::Script {
using KemBelvastro::DrawLine;
namespace Line {
using KemBelvastro::Line;
}
namespace Collision {
using KemBelvastro::CollisionToEnd;
}
namespace GameStart {
using KemBelvastro::StartSimulated, KemBelvastro::StartAnimation;
}
namespace Custom {
using KemBelvastro::airplane;
}
namespace Light {
using KemBelvastro::luminous;
}
}
