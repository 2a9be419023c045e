#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/host/luagames/ombrikel/JobHandleManger.h"

namespace tqombrikel {

struct ItemData {
    Vector2 m_posWS;  // x and z in the world
    Vector3 m_size;   // x: the scale
    int m_matIndex = 0, m_meshIndex = 0;
};
struct ChunkData {
    int m_chunkIndex = 0;
    Vector2 m_chunkPosition;
    List<ItemData> m_itemDataLst;
};
struct LODData {
    int m_lodIndex = 0;
    List<ChunkData> m_chunkDataLst;  // of the first level: numbered 0, 1, 2 … in order
};
class InstanceData : public DataAsset {
public:
    List<LODData> m_lodDataLst;
    List<Ref<Mesh>> m_meshLst;
    List<Ref<Material>> m_matLst;
    Vector3 m_chunkSize{64, 10, 64};
};

// For the offline export of instance data.
class VegetationExporterData : public DataAsset {
public:
    Vector4 m_minMaxPoint{-90, -270, 1350, 1350};
    float m_density = 0.5f;
    List<Ref<SceneObject>> m_treeTemplates;
    List<int> m_templateWeights;
    int m_chunkSize = 64;

    Vector4 MinMaxPoint() const { return m_minMaxPoint; }
    float Density() const { return m_density; }
    List<Ref<SceneObject>> TreeTemplates() const { return m_treeTemplates; }
    void TreeTemplates(List<Ref<SceneObject>> v) { m_treeTemplates = std::move(v); }
    List<int> TemplateWeights() const { return m_templateWeights; }
    void TemplateWeights(List<int> v) { m_templateWeights = std::move(v); }
    int ChunkSize() const { return m_chunkSize; }
    void ChunkSize(int v) { m_chunkSize = v; }
};
class VegetationExporter : public Component {};

// Plants that look alike: one draw.
struct InstanceRenderData {
    Ref<Mesh> m_mesh;
    Ref<Material> m_material;
    List<Matrix4> m_matrix;
};

// Draws the battlefield's plants, which are no objects: those in chunks that the camera sees and on open ground.
class VegetationInstanceRender : public Renderer {
public:
    static constexpr int MAX_DRAW_NUM = 1024, MAX_BATCH = 1023;
    static Ref<VegetationInstanceRender> Instance;

    Ref<InstanceData> m_instanceData;
    Vector3 m_objectRotation{40, 0, 0};
    int m_cullLayer = 0;                // what covers the ground
    List<int> m_slg_lod_layer;          // a threshold for each level
    bool m_enable_optimization = true;  // a resting camera culls nothing anew
    float m_update_distance_threshold = 0.05f;
    int m_curLod = 0;  // −1: nothing is drawn

    int CurLod() const { return m_curLod; }
    void CurLod(int v) { m_curLod = v; }
    Ref<Camera> RenderCamera() const { return m_camera; }
    void RenderCamera(Ref<Camera> v) { m_camera = v; }  // whose movement counts; what is seen stays the first one's
    void LODChange(int pre, int cur);                   // to the first level whose threshold is at least cur

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;
    void Draw(DrawList& list) override;
    bool showsMeshes() const override { return true; }
    Bounds bounds() const override { return {{}, Vector3::one * 1e6f}; }

private:
    bool shown() const { return ready_ && m_camera && m_curLod >= 0; }
    bool CameraHasMoved();
    JobHandle CullChunks();
    void CollectVisible();
    JobHandle CastRays();
    void QueueUncovered();
    void Queue(const ItemData& item);

    bool ready_ = false;  // it had its data when it woke up
    Quaternion m_rot;
    Ref<Camera> m_camera, firstCamera_;
    Vector3 m_lastCameraPos{Infinity, Infinity, Infinity};
    std::map<int, std::map<int, List<ItemData>>> m_lod_chunk_dict;  // by level, then by chunk

    List<Bounds> m_bounds;       // of each chunk
    List<int> m_cullingResults;  // 1: it is seen
    List<ItemData> m_collect_visible_itemLst;
    JobProxy cellJob_{*this, [this] { return CullChunks(); }, [this] { CollectVisible(); }};

    List<RaycastHit> m_rayCastResults;  // under each of the first visible items
    int m_lst_count = -1;               // how many were visible then
    List<InstanceRenderData> m_instanceRenderQueue;
    JobProxy raycastJob_{*this, [this] { return CastRays(); }, [this] { QueueUncovered(); }};
};

}
