#pragma once
#include "engine/draw/assets/mesh.h"
#include "engine/physics/physics.h"
#include "engine/physics/rope.h"

namespace yozhiklorvessa {
using namespace engine;

// Draws a snake as one tube: a ring of the section's shape around each body of its chain.
class Sankrender : public Component {
public:
    Ref<Mesh> extrudedMesh;
    Ref<RopeSection> section;
    bool normalizeV = true;       // only kept
    Vector2 uvScale{1, 1};        // repeats of the texture across and along
    float uvAnchor = 0;           // shifts it along, in lengths of the tube
    List<Ref<RigidBody>> allrig;  // head first
    float thicknessScale = 0.8f;

    void Start() override { allrig = GetComponentsInChildren<RigidBody>(); }
    void Update() override { redner(); }
    void ShuaXiRig(Ref<SceneObject> segment);  // a new head
    void ShanChuRig();                         // takes the head away
    void redner();

private:
    List<Vector3> vertices;  // of this frame; the mesh keeps the other lists
    List<int> tris;
};

}
