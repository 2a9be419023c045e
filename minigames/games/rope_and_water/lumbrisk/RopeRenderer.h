#pragma once
#include "engine/physics/physics2d.h"
#include "engine/physics/rope.h"
#include "minigames/games/rope_and_water/lumbrisk/LumbriskEnter.h"

namespace Lumbrisk {

// Shows a stroke as a tube. A hard rope stays this object, and gets a body.
class RopeRenderer : public Component {
public:
    float uvAnchor = 0;             // shifts the texture along the tube
    int segments = 8;               // of its circle
    float decimation = 0;           // points that lie less than a tenth of it beside the line are left out
    uint32_t smoothing = 0;         // how often its corners are cut
    float twist = 0;                // degrees from point to point
    Ref<EdgeCollider2D> collision;  // only switched off

    void Awake() override;
    void UpdateMesh(const List<Vector3>& points);  // in the world
    void EnableMesh() { Show(true); }
    void DiableMesh() { Show(false); }
    void SetMaterial(Ref<Material> mat) { GetComponent<MeshRenderer>()->sharedMaterials = {mat}; }
    Ref<RigidBody2D> AddNeedComponent();

private:
    void Show(bool on);
    List<PathFrame> Frames(const List<Vector3>& points) const;
    void Sweep(const List<PathFrame>& frames);

    Ref<Mesh> mMesh;
};

List<PathFrame> Decimate(List<PathFrame> frames, float threshold);
List<PathFrame> Chaikin(const List<PathFrame>& frames, uint32_t levels);

}
