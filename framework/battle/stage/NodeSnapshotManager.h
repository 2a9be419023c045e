#pragma once
#include "engine/draw/camera.h"
#include "framework/battle/stage/ActorNode.h"

namespace Dravo::Battle {

// Takes a picture of an actor's node, and can put it on a hidden plane: effects may then treat the actor as one flat image.
class NodeSnapshotManager : public Component {
public:
    struct SnapshotInfo : std::enable_shared_from_this<SnapshotInfo> {
        Ref<SceneObject> srcGameObject, displayGameObject;
        Ref<RenderTexture> renderTexture;
        Ref<Mesh> mesh;                     // the plane's own
        Vector3 localPosition, localScale;  // of the node
        Quaternion localRotation;
        Vector3 position;  // of the plane, in the world
        Quaternion rotation;
        List<Vector2> normalizedPos;    // of each vertex within the node's frame
        Vector3 boundSize, nodeCenter;  // of that frame
        List<Vector3> vertices;
        Vector3 meshCenter, meshBoundSize;
        Vector3 tlPos, trPos, blPos, brPos;  // the mesh's corners
    };
    struct EdgeInfo {
        int endVertexId = 0;
        int count = 0;  // of the triangles that have it
    };
    // The edges that leave one vertex.
    struct EdgeLinkInfo : std::enable_shared_from_this<EdgeLinkInfo> {
        List<EdgeInfo> edgeInfoSet;
        int nextEdgeId = -1;  // the next vertex of the outline

        void CalculateNextEdge();
    };
    using EdgeTable = std::map<int, SharedRef<EdgeLinkInfo>>;
    // The layers that a tree had before the picture.
    struct SnapshotState : std::enable_shared_from_this<SnapshotState> {
        std::map<Ref<SceneObject>, int> layerSet;

        void AddGamgeObject(const Ref<SceneObject>& obj);
        void SetLayers(int layer);
        void Reset();
    };

    std::string snapshotLayer = "Snapshot";
    int MaxTextureSize = 512;
    float unit2pixelScale = 100;
    Vector3 cameraPosOffset{0, 0, -10}, displayPosOffset{0, 0, -5};
    Ref<Material> displayMaterail;
    Ref<Camera> snapshotCamera;

    void Awake() override;
    void OnDestroy() override;
    std::shared_ptr<SnapshotInfo> Snapshot(const Ref<BattleActorNode>& source, bool createDisplayPlane);  // once a node, until Clear
    std::shared_ptr<SnapshotInfo> GetCachedSnapshot(const Ref<SceneObject>& obj);
    void Clear();
    static Ref<Mesh> CloneMesh(const Ref<Mesh>& orgMesh, Vector3 offset);
    void AddEdge(int start, int end, EdgeTable& table);
    bool AddGeometryVertex(int vertex, List<int>& list);

private:
    void MakeDisplayPlane(const BattleActorNode& source, const Bounds& frame, SnapshotInfo& info);
    List<Vector2> CornerMarks(const List<int>& triangles);

    int snapshot_layer = -1;
    std::map<Ref<SceneObject>, std::shared_ptr<SnapshotInfo>> snapshotCached;
};

}
