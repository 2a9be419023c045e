#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "minigames/host/luagames/ombrikel/JobHandleManger.h"

namespace tqombrikel {

struct ItemData {
    Vector2 m_posWS;                               // x and z in the world
    Vector3 m_size;                                // x: the scale
    int m_matIndex = 0, m_meshIndex = 0;
};
struct ChunkData {
    int m_chunkIndex = 0;
    Vector2 m_chunkPosition;
    List<ItemData> m_itemDataLst;
};
struct LODData {
    int m_lodIndex = 0;
    List<ChunkData> m_chunkDataLst;                // of the first level: numbered 0, 1, 2 … in order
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
};
class VegetationExporter : public Component {};

// Draws the battlefield's plants, which are no objects: those in chunks that the camera sees and on open ground.
class VegetationInstanceRender : public Renderer {
public:
    static constexpr int MAX_DRAW_NUM = 1024, MAX_BATCH = 1023;
    static Ref<VegetationInstanceRender> Instance;

    Ref<InstanceData> m_instanceData;
    Vector3 m_objectRotation{40, 0, 0};
    int m_cullLayer = 0;                           // what covers the ground
    List<int> m_slg_lod_layer;
    bool m_enable_optimization = true;             // a resting camera culls nothing anew
    float m_update_distance_threshold = 0.05f;
    int m_curLod = 0;                              // −1: nothing is drawn

    int CurLod() const { return m_curLod; }
    void CurLod(int v) { m_curLod = v; }
    Ref<Camera> RenderCamera() const { return m_camera; }
    void RenderCamera(Ref<Camera> v) { m_camera = v; }         // whose movement counts; what is seen stays the first one's
    void LODChange(int pre, int cur);

    struct InstanceRenderData { Ref<Mesh> m_mesh; Ref<Material> m_material; List<Matrix4> m_matrix; };
    const List<InstanceRenderData>& batches() const { return m_instanceRenderQueue; }

    void Awake() override;
    void OnEnable() override { Renderer::OnEnable(), listens_ = true; }
    void OnDisable() override { Renderer::OnDisable(), listens_ = false; }
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;
    void Draw(DrawList& list) override;
    Bounds bounds() const override { return {{}, Vector3::one * 1e6f}; }

private:
    struct CellJob : JobHandleManger::IJobProxy {
        VegetationInstanceRender& owner;
        List<Bounds> m_bounds;
        List<int> m_cullingResults;
        Ref<Camera> m_camera;
        explicit CellJob(VegetationInstanceRender& o) : owner(o) {}
        JobHandle CreateJobHandle() override;
        void OnJobCompleted() override { if (owner.listens_) owner.TakeVisible(m_cullingResults); }
    };
    struct RaycastJob : JobHandleManger::IJobProxy {
        VegetationInstanceRender& owner;
        List<Vector3> m_rayCastResults;
        int m_lst_count = -1;
        explicit RaycastJob(VegetationInstanceRender& o) : owner(o) {}
        JobHandle CreateJobHandle() override;
        void OnJobCompleted() override { if (owner.listens_) owner.TakeGround(m_rayCastResults, m_lst_count); }
    };
    void TakeVisible(const List<int>& results);
    void TakeGround(const List<Vector3>& hits, int count);
    void Queue(const ItemData& item);

    std::map<int, std::map<int, List<ItemData>>> m_lod_chunk_dict;         // by level, then by chunk
    List<ItemData> m_collect_visible_itemLst;
    List<InstanceRenderData> m_instanceRenderQueue;
    Ref<Camera> m_camera;
    Quaternion m_rot;
    Vector3 m_lastCameraPos{Infinity, Infinity, Infinity};
    CellJob cells_{*this};
    RaycastJob rays_{*this};
    bool listens_ = false, ready_ = false;
};

}
