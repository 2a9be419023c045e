/*
 * Picks which plants of a prepared layout to draw. Awake sorts the layout by level and chunk, and
 * from then on two jobs work in turn: the first tests chunk boxes against the camera's planes and
 * gathers the plants of the seen chunks, the second casts a ray down on these and queues those
 * that nothing covers, grouped by mesh and material. Draw hands the groups on. The jobs pass their
 * data through member lists, so indices must keep matching from step to step.
 */
#include "minigames/host/luagames/ombrikel/Vegetation.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/output/draw-list.h"

DESCRIBE(tqombrikel::ItemData) { FIELDS(m_posWS, m_size, m_matIndex, m_meshIndex) }
DESCRIBE(tqombrikel::ChunkData) { FIELDS(m_chunkIndex, m_chunkPosition, m_itemDataLst) }
DESCRIBE(tqombrikel::LODData) { FIELDS(m_lodIndex, m_chunkDataLst) }
DESCRIBE(tqombrikel::InstanceData, engine::DataAsset) { FIELDS(m_lodDataLst, m_meshLst, m_matLst, m_chunkSize) }
DESCRIBE(tqombrikel::VegetationExporterData, engine::DataAsset) {
    FIELDS(m_minMaxPoint, m_density, m_treeTemplates, m_templateWeights, m_chunkSize)
    VIEWS(MinMaxPoint, Density, TreeTemplates, TemplateWeights, ChunkSize)
}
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
static const BeginsAnew theVegetation(VegetationInstanceRender::Instance);

void VegetationInstanceRender::Awake() {
    if (!m_instanceData || ready_) return;
    auto& levels = m_instanceData->m_lodDataLst;
    for (auto& level : levels) {
        auto& chunks = m_lod_chunk_dict[level.m_lodIndex];
        for (auto& chunk : level.m_chunkDataLst) {
            chunks[chunk.m_chunkIndex] = chunk.m_itemDataLst;
            Vector3 centre(chunk.m_chunkPosition.x, 0, chunk.m_chunkPosition.y);
            // Only the first level yields boxes, added in list order, so a box's index stands for
            // the chunk's number in the other levels too.
            if (&level == &levels[0]) m_bounds.Add({centre, m_instanceData->m_chunkSize});
        }
    }
    m_cullingResults.resize(m_bounds.size());
    m_rot = Quaternion::Euler(m_objectRotation);
    Instance = Ref(this);
    ready_ = true;
}

void VegetationInstanceRender::Start() { m_camera = firstCamera_ = Camera::main(); }

void VegetationInstanceRender::LODChange(int, int cur) {
    // With thresholds 2, 5 and 9 a cur of 4 gives level 1, and 10 gives −1, which stops drawing.
    // The list must ascend for this to find the nearest threshold.
    auto level = std::ranges::find_if(m_slg_lod_layer, [&](int threshold) { return threshold >= cur; });
    m_curLod = level == m_slg_lod_layer.end() ? -1 : int(level - m_slg_lod_layer.begin());
}

bool VegetationInstanceRender::CameraHasMoved() {
    Vector3 now = m_camera->transform->position();
    // exchange stores the new place and yields the last one; the infinite start value makes the
    // first call count as movement.
    return Vector3::Distance(now, std::exchange(m_lastCameraPos, now)) >= m_update_distance_threshold;
}

void VegetationInstanceRender::Update() {
    if (!shown()) return;
    // An empty queue culls even with a resting camera. The rays are cast anew regardless, so
    // something that moves over a plant can hide it without a new cull.
    if (!m_enable_optimization || m_instanceRenderQueue.empty() || CameraHasMoved()) cellJob_.CreateJob();
    raycastJob_.CreateJob();
}

void VegetationInstanceRender::LateUpdate() {
    if (shown()) JobHandleManger::Instance().OnLateUpdate();
}

void VegetationInstanceRender::Draw(DrawList& list) {
    if (!shown()) return;
    for (auto& batch : m_instanceRenderQueue)
        if (batch.m_mesh && batch.m_material) list.AddInstances(*this, batch.m_mesh, batch.m_material, batch.m_matrix);
}

void VegetationInstanceRender::OnDestroy() {
    cellJob_.DisposeData();
    raycastJob_.DisposeData();
}

// ---- which chunks the camera sees ------------------------------------------------------------------------------------------------

// One that only touches the plane from outside doesn't.
static bool ReachesBeyond(const Bounds& box, const Plane& plane) {
    Vector3 n = plane.normal, e = box.extents();
    // For the plane x = 0 with its normal along +x and a box of half width 4, a centre at x = −3
    // passes (−3 > −4), one at −4 doesn't.
    return Vector3::Dot(n, box.center) + plane.distance > -(std::abs(n.x) * e.x + std::abs(n.y) * e.y + std::abs(n.z) * e.z);
}

JobHandle VegetationInstanceRender::CullChunks() {
    // Without a first camera there are no planes, and a test against none holds: each chunk then
    // counts as seen.
    auto frustum = firstCamera_ ? firstCamera_->FrustumPlanes() : List<Plane>();
    return Jobs::ParallelFor(m_bounds.count(), 16, [this, frustum](int begin, int end) {
        for (int i = begin; i < end; ++i)
            m_cullingResults[i] = std::ranges::all_of(frustum, [&](const Plane& plane) { return ReachesBeyond(m_bounds[i], plane); });
    });
}

void VegetationInstanceRender::CollectVisible() {
    if (!m_lod_chunk_dict.contains(m_curLod)) return;
    auto& chunks = m_lod_chunk_dict[m_curLod];
    m_collect_visible_itemLst.clear();
    for (int i = 0; i < m_cullingResults.count(); ++i)
        if (m_cullingResults[i] && chunks.contains(i)) m_collect_visible_itemLst.AddRange(chunks[i]);
}

// ---- which plants stand on open ground -------------------------------------------------------------------------------------------

JobHandle VegetationInstanceRender::CastRays() {
    // Holds the full number, not the capped one: of 1500 visible plants 1024 get a ray, yet
    // QueueUncovered compares 1500.
    m_lst_count = m_collect_visible_itemLst.count();
    List<Ray> rays;
    for (auto& item : std::span(m_collect_visible_itemLst).first(size_t(std::min(m_lst_count, MAX_DRAW_NUM))))
        rays.Add({{item.m_posWS.x, 10, item.m_posWS.y}, Vector3::down});
    m_rayCastResults = Physics::RaycastBatch(rays, 100, m_cullLayer, 16);
    return {};  // they are done
}

void VegetationInstanceRender::QueueUncovered() {
    if (m_lst_count != m_collect_visible_itemLst.count()) return;  // the rays were those of other items
    for (auto& batch : m_instanceRenderQueue) batch.m_matrix.clear();
    // Ray i belongs to item i. A hit point of zero is read as no hit, so the plant stands free.
    for (int i = 0; i < m_rayCastResults.count(); ++i)
        if (m_rayCastResults[i].point == Vector3::zero) Queue(m_collect_visible_itemLst[i]);
}

void VegetationInstanceRender::Queue(const ItemData& item) {
    auto has = [](const auto& list, int index) { return index >= 0 && index < list.count(); };
    if (!m_instanceData || !has(m_instanceData->m_meshLst, item.m_meshIndex) || !has(m_instanceData->m_matLst, item.m_matIndex)) return;
    auto& mesh = m_instanceData->m_meshLst[item.m_meshIndex];
    auto& material = m_instanceData->m_matLst[item.m_matIndex];
    auto batch = std::ranges::find_if(m_instanceRenderQueue, [&](auto& b) { return b.m_material == material && b.m_mesh == mesh; });
    if (batch == m_instanceRenderQueue.end()) batch = m_instanceRenderQueue.insert(batch, {mesh, material, {}});
    // A full group takes no more. The plant's second coordinate becomes z, and its height is 0.
    if (batch->m_matrix.count() < MAX_BATCH)
        batch->m_matrix.Add(Matrix4::TRS({item.m_posWS.x, 0, item.m_posWS.y}, m_rot, Vector3::one * item.m_size.x));
}

}
