#pragma once
#include "minigames/games/line_drawing/splitmesh/MeshExtend.h"
#include "minigames/kits/small/MeshInfo.h"

namespace SplitMesh {
using namespace engine;
using kits::MeshInfo;

// A piece that can be cut: it puts two copies of its object in its place, each with one half of the mesh.
class SplitObject : public Component {
public:
    int index = 0;
    bool fill = true;          // a cap closes the cut
    Rect uvRange{0, 0, 1, 1};  // the cap's part of the texture
    float area = 0;
    int perCount = 0;     // its share of the whole picture, per cent
    bool isMove = false;  // drifting away from its other half
    float deltTime = 0;   // for so long
    Vector3 dir;          // at this speed, along its own axes

    void Start() override;
    void Update() override;
    void Split(Plane plane);  // in the world
    void UpdateMesh(const List<MeshInfo>& info);
    void RefreshArea();

    // Caps: from segments as pairs of points, and from points in any order. Both throw Error for fewer than three points.
    MeshInfo FastFillCutEdges(List<Vector3> edges, Vector3 pos, Vector3 normal);
    MeshInfo FillCutEdges(List<Vector3> edges, Vector3 pos, Vector3 normal);

private:
    const MeshInfo& Buffer();
    void AddHalf(const char* suffix, const List<MeshInfo>& info);

    std::optional<MeshInfo> buffer_;
};

struct CreateMesh {
    // Makes the first piece, from the sprite that obj shows.
    static void CreateSpriteMesh(Ref<SceneObject> obj, Ref<Transform> parent);
};

}
