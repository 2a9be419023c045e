#include "minigames/host/luagames/ombrikel/Vegetation.h"
#include "engine/draw/draw-list.h"
#include "engine/physics/physics.h"

DESCRIBE(tqombrikel::ItemData) { FIELDS(m_posWS, m_size, m_matIndex, m_meshIndex) }
DESCRIBE(tqombrikel::ChunkData) { FIELDS(m_chunkIndex, m_chunkPosition, m_itemDataLst) }
DESCRIBE(tqombrikel::LODData) { FIELDS(m_lodIndex, m_chunkDataLst) }
DESCRIBE(tqombrikel::InstanceData, engine::DataAsset) { FIELDS(m_lodDataLst, m_meshLst, m_matLst, m_chunkSize) }
DESCRIBE(tqombrikel::VegetationExporterData, engine::DataAsset) { FIELDS(m_minMaxPoint, m_density, m_treeTemplates, m_templateWeights, m_chunkSize) }
DESCRIBE(tqombrikel::VegetationExporter, engine::Component) {}
DESCRIBE(tqombrikel::VegetationInstanceRender, engine::Renderer) {
    FIELDS(m_instanceData, m_objectRotation, m_cullLayer, m_slg_lod_layer, m_enable_optimization, m_update_distance_threshold, m_curLod)
    STATICS(Instance)
    ALIAS(InstanceData, m_instanceData)
    VIEWS(CurLod, RenderCamera)
    METHODS(LODChange)
}

namespace tqombrikel {

Ref<VegetationInstanceRender> VegetationInstanceRender::Instance;
static const AtStage stopped(Stage::Stopped, [] { VegetationInstanceRender::Instance = nullptr; });

void VegetationInstanceRender::Awake() {
    if (!m_instanceData) return;
    for (auto& level : m_instanceData->m_lodDataLst)
        for (auto& chunk : level.m_chunkDataLst) {
            m_lod_chunk_dict[level.m_lodIndex][chunk.m_chunkIndex] = chunk.m_itemDataLst;
            if (&level == &m_instanceData->m_lodDataLst[0])
                cells_.m_bounds.Add({{chunk.m_chunkPosition.x, 0, chunk.m_chunkPosition.y}, m_instanceData->m_chunkSize});
        }
    m_rot = Quaternion::Euler(m_objectRotation);
    Instance = Ref(this);
    ready_ = true;
}
void VegetationInstanceRender::Start() {
    cells_.m_camera = m_camera = Camera::main();
    cells_.m_cullingResults.assign(cells_.m_bounds.size(), 0);
}

void VegetationInstanceRender::LODChange(int, int cur) {
    m_curLod = -1;
    for (int i = 0; i < m_slg_lod_layer.count() && m_curLod < 0; ++i) if (m_slg_lod_layer[i] >= cur) m_curLod = i;
}

void VegetationInstanceRender::Update() {
    if (!ready_ || !m_camera || m_curLod < 0) return;
    bool refresh = !m_enable_optimization || m_instanceRenderQueue.empty();
    if (!refresh) {
        Vector3 now = m_camera->transform->position();
        refresh = !(Vector3::Distance(now, std::exchange(m_lastCameraPos, now)) < m_update_distance_threshold);
    }
    if (refresh) JobHandleManger::Instance().ExecuteJob(&cells_);
    JobHandleManger::Instance().ExecuteJob(&rays_);
}
void VegetationInstanceRender::LateUpdate() {
    if (ready_ && m_camera && m_curLod >= 0) JobHandleManger::Instance().OnLateUpdate();
}
void VegetationInstanceRender::OnDestroy() {
    JobHandleManger::Instance().RemoveJob(&cells_);
    JobHandleManger::Instance().RemoveJob(&rays_);
}

// ---- which chunks the camera sees ------------------------------------------------------------------------------------------------

JobHandle VegetationInstanceRender::CellJob::CreateJobHandle() {
    auto planes = m_camera ? m_camera->FrustumPlanes() : List<Plane>();
    return Jobs::ParallelFor(m_bounds.count(), 16, [this, planes](int begin, int end) {
        for (int i = begin; i < end; ++i) {
            Vector3 c = m_bounds[i].center, e = m_bounds[i].extents();
            m_cullingResults[i] = std::all_of(planes.begin(), planes.end(), [&](const Plane& p) {
                Vector3 n = p.normal;
                return Vector3::Dot(n, c) + p.distance > -(std::abs(n.x) * e.x + std::abs(n.y) * e.y + std::abs(n.z) * e.z);
            });
        }
    });
}
void VegetationInstanceRender::TakeVisible(const List<int>& results) {
    auto level = m_lod_chunk_dict.find(m_curLod);
    if (level == m_lod_chunk_dict.end()) return;
    m_collect_visible_itemLst.clear();
    for (int i = 0; i < results.count(); ++i)
        if (auto chunk = level->second.find(i); results[i] && chunk != level->second.end()) m_collect_visible_itemLst.AddRange(chunk->second);
}

// ---- which plants stand on open ground ---------------------------------------------------------------------------------------------

// Rays run here and now: the world that they ask moves on with the next physics step.
JobHandle VegetationInstanceRender::RaycastJob::CreateJobHandle() {
    auto& items = owner.m_collect_visible_itemLst;
    m_lst_count = items.count();
    m_rayCastResults.clear();
    for (int i = 0; i < std::min(m_lst_count, MAX_DRAW_NUM); ++i)
        m_rayCastResults.Add(Physics::Raycast({items[i].m_posWS.x, 10, items[i].m_posWS.y}, Vector3::down, 100, owner.m_cullLayer).point);
    return {};
}
void VegetationInstanceRender::TakeGround(const List<Vector3>& hits, int count) {
    if (count != m_collect_visible_itemLst.count()) return;
    for (auto& batch : m_instanceRenderQueue) batch.m_matrix.clear();
    for (int i = 0; i < hits.count(); ++i) if (hits[i] == Vector3::zero) Queue(m_collect_visible_itemLst[i]);
}
void VegetationInstanceRender::Queue(const ItemData& item) {
    auto& data = *m_instanceData;
    if (item.m_meshIndex < 0 || item.m_meshIndex >= data.m_meshLst.count() || item.m_matIndex < 0 || item.m_matIndex >= data.m_matLst.count()) return;
    auto mesh = data.m_meshLst[item.m_meshIndex];
    auto material = data.m_matLst[item.m_matIndex];
    auto batch = std::find_if(m_instanceRenderQueue.begin(), m_instanceRenderQueue.end(), [&](auto& b) { return b.m_material == material && b.m_mesh == mesh; });
    if (batch == m_instanceRenderQueue.end()) batch = m_instanceRenderQueue.insert(batch, {mesh, material, {}});
    if (batch->m_matrix.count() < MAX_BATCH)
        batch->m_matrix.Add(Matrix4::TRS({item.m_posWS.x, 0, item.m_posWS.y}, m_rot, Vector3::one * item.m_size.x));
}

void VegetationInstanceRender::Draw(DrawList& list) {
    if (!m_camera || m_curLod < 0) return;
    for (auto& batch : m_instanceRenderQueue) {
        if (!batch.m_mesh || !batch.m_material) continue;
        for (auto& place : batch.m_matrix) {
            int first = list.items.count();
            list.Add(*this, batch.m_mesh, place);
            if (list.items.count() <= first) continue;
            list.items.resize(size_t(first) + 1);              // its first part alone
            list.items.Last().material = batch.m_material;
        }
    }
}

}
