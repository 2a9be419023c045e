#pragma once
#include "engine/draw/renderer.h"
#include "engine/physics/outlines.h"
#include "engine/physics/physics2d.h"

// The bodies that melt.
namespace Ithravel3D {
using namespace engine;

// On such a body: takes the hot stamps out of its outline, and makes a copy of the body for each island that comes off.
class Carver : public Component {
public:
    Ref<PolygonCollider2D> outline;  // unscaled and unturned on the body
    Ref<MeshFilter> face;            // its front
    List<Vector2> anchors;           // in the world: it stays where it is while it covers one
    float density = 1;

    void Start() override { Become(outline->paths()); }
    void FixedUpdate() override;

private:
    void Become(Outlines island);
    void ShowFace();
};

// On a child of such a body: gives it side walls, and tells the game when the piece is out of play.
class Ithravel3DCreat3D : public Component {
public:
    List<Ref<SceneObject>> ga;  // removed at the start
    bool IsNonCheck = false;    // it stays in play for good
    bool IsSub = false;         // it is out of play
    Ref<Transform> parent, colliders;
    Ref<Mesh> mesh;
    Ref<MeshRenderer> m_MeshRenderer;
    Ref<RigidBody2D> m_Rigidbody2D;

    void Start() override;
    void FixedUpdate() override;
    void OnDisable() override { LeavePlay(); }
    void Update3DMesh();

private:
    void LeavePlay();
};

}
