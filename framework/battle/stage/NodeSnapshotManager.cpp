#include "framework/battle/stage/NodeSnapshotManager.h"
#include "framework/core/Config.h"

DESCRIBE(Dravo::Battle::NodeSnapshotManager::SnapshotInfo) {
    STATE(srcGameObject, displayGameObject, renderTexture, mesh, localPosition, localRotation, localScale, position, rotation,
          normalizedPos, boundSize, nodeCenter, vertices, meshCenter, meshBoundSize, tlPos, trPos, blPos, brPos)
}
DESCRIBE(Dravo::Battle::NodeSnapshotManager::EdgeInfo) { FIELDS(endVertexId, count) }
DESCRIBE(Dravo::Battle::NodeSnapshotManager::EdgeLinkInfo) {
    FIELDS(edgeInfoSet, nextEdgeId)
    METHODS(CalculateNextEdge)
}
DESCRIBE(Dravo::Battle::NodeSnapshotManager::SnapshotState) {
    STATE(layerSet)
    METHODS(AddGamgeObject, SetLayers, Reset)
}
DESCRIBE(Dravo::Battle::NodeSnapshotManager, engine::Component) {
    FIELDS(snapshotLayer, MaxTextureSize, unit2pixelScale, cameraPosOffset, displayPosOffset, displayMaterail, snapshotCamera)
    METHODS(Snapshot, GetCachedSnapshot, Clear, CloneMesh, AddEdge, AddGeometryVertex)
}

namespace Dravo::Battle {

void NodeSnapshotManager::EdgeLinkInfo::CalculateNextEdge() {
    REPLACEABLE(CalculateNextEdge);
    if (auto outer = std::ranges::find(edgeInfoSet, 1, &EdgeInfo::count); outer != edgeInfoSet.end()) nextEdgeId = outer->endVertexId;
}

void NodeSnapshotManager::SnapshotState::AddGamgeObject(const Ref<SceneObject>& obj) {
    REPLACEABLE(AddGamgeObject, obj);
    for (auto& part : obj->GetComponentsInChildren<Transform>()) layerSet[part->object] = part->object->layer;
}

void NodeSnapshotManager::SnapshotState::SetLayers(int layer) {
    REPLACEABLE(SetLayers, layer);
    for (auto& [part, own] : layerSet) part->layer = layer;
}

void NodeSnapshotManager::SnapshotState::Reset() {
    REPLACEABLE(Reset);
    for (auto& [part, own] : layerSet) part->layer = own;
}

void NodeSnapshotManager::Awake() {
    REPLACEABLE(Awake);
    snapshot_layer = LayerByName(snapshotLayer);
}

void NodeSnapshotManager::OnDestroy() {
    REPLACEABLE(OnDestroy);
    Clear();
}

std::shared_ptr<NodeSnapshotManager::SnapshotInfo> NodeSnapshotManager::GetCachedSnapshot(const Ref<SceneObject>& obj) {
    REPLACEABLE(GetCachedSnapshot, obj);
    return snapshotCached.contains(obj) ? snapshotCached[obj] : nullptr;
}

std::shared_ptr<NodeSnapshotManager::SnapshotInfo> NodeSnapshotManager::Snapshot(const Ref<BattleActorNode>& source,
                                                                                 bool createDisplayPlane) {
    REPLACEABLE(Snapshot, source, createDisplayPlane);
    if (!Base::Config::EnableMoveAttackBehaviour) return nullptr;
    if (!snapshotCamera) {
        LogError("Snapshot 未正确配置摄像机");
        return nullptr;
    }
    if (auto cached = GetCachedSnapshot(source->object)) return cached;
    if (snapshot_layer < 0) {
        LogError("Snapshot: no layer is called " + snapshotLayer);
        return nullptr;
    }
    const Bounds frame = source->Frame->GetComponent<MeshRenderer>()->bounds();
    auto pixels = [this](float units) { return CeilToInt(std::min(units * unit2pixelScale, float(MaxTextureSize))); };
    const int width = pixels(frame.size.x), height = pixels(frame.size.y);
    if (width < 1 || height < 1) {
        LogError("Snapshot: the picture of " + source->name() + " would be empty");
        return nullptr;
    }

    auto info = std::make_shared<SnapshotInfo>();
    info->srcGameObject = source->object;
    info->renderTexture = RenderTexture::GetTemporary(width, height, 24);
    snapshotCamera->targetTexture = info->renderTexture;
    snapshotCamera->transform->position(frame.center + cameraPosOffset);
    snapshotCamera->aspect(frame.size.x / frame.size.y);
    snapshotCamera->orthographicSize = frame.size.y / 2;

    auto layers = std::make_shared<SnapshotState>();
    layers->AddGamgeObject(source->object);
    layers->SetLayers(snapshot_layer);
    snapshotCamera->Render();
    snapshotCamera->targetTexture = nullptr;
    layers->Reset();

    if (createDisplayPlane) MakeDisplayPlane(*source, frame, *info);
    return snapshotCached[source->object] = info;
}

void NodeSnapshotManager::MakeDisplayPlane(const BattleActorNode& source, const Bounds& frame, SnapshotInfo& info) {
    const auto plane = info.displayGameObject = Instantiate(source.Frame, transform);
    info.localPosition = source.transform->localPosition();
    plane->transform->localScale(info.localScale = source.transform->localScale());
    plane->transform->localRotation(info.localRotation = source.transform->localRotation());
    plane->transform->position(info.position = source.transform->position() + displayPosOffset);
    info.rotation = plane->transform->rotation();
    plane->SetActive(false);

    const auto filter = plane->GetComponent<MeshFilter>();
    const auto mesh = info.mesh = CloneMesh(filter->sharedMesh, {});
    mesh->name(source.Frame->name() + "_tmpMesh");
    filter->mesh(mesh);
    info.vertices = mesh->vertices();
    for (Vector3 vertex : info.vertices) {
        const Vector3 at = plane->transform->TransformPoint(vertex);
        info.normalizedPos.Add({InverseLerp(frame.min().x, frame.max().x, at.x), InverseLerp(frame.min().y, frame.max().y, at.y)});
    }
    mesh->uv(info.normalizedPos);
    if (mesh->vertexCount() == 4) mesh->uv2(CornerMarks(mesh->triangles()));

    info.boundSize = frame.size;
    info.nodeCenter = frame.center;
    info.meshCenter = mesh->bounds().center;
    info.meshBoundSize = mesh->bounds().size;
    auto corner = [&](float x, float y) { return info.meshCenter + info.meshBoundSize * Vector3(x, y, 0) / 2; };
    info.tlPos = corner(-1, 1);
    info.trPos = corner(1, 1);
    info.blPos = corner(-1, -1);
    info.brPos = corner(1, -1);

    const auto renderer = plane->GetComponent<MeshRenderer>();
    renderer->enabled(true);  // the frame itself isn't seen
    if (!displayMaterail) return;
    renderer->material(displayMaterail);
    renderer->material()->SetTexture("_MainTex", info.renderTexture);
}

// Of each vertex of a quad, which corner it is on a walk round the outline.
List<Vector2> NodeSnapshotManager::CornerMarks(const List<int>& triangles) {
    const List<Vector2> corners{{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    EdgeTable edgeLinkSet;
    for (int i = 0; i + 2 < triangles.count(); i += 3)
        for (auto [from, to] : {std::pair(0, 1), {1, 2}, {0, 2}}) AddEdge(triangles[i + from], triangles[i + to], edgeLinkSet);
    for (auto& [vertex, link] : edgeLinkSet) link->CalculateNextEdge();

    List<int> outline;
    int vertex = triangles.empty() ? -1 : triangles[0];
    AddGeometryVertex(vertex, outline);
    for (int step = 0; step < corners.count() && edgeLinkSet.contains(vertex); ++step) {
        if (!AddGeometryVertex(edgeLinkSet[vertex]->nextEdgeId, outline)) {
            LogWarning(Format("{} 边的相邻顶点计算失败", vertex));
            break;
        }
        vertex = edgeLinkSet[vertex]->nextEdgeId;
    }
    if (outline.size() != corners.size()) return corners;
    List<Vector2> marks(corners.size());
    for (int i = 0; i < corners.count(); ++i)
        if (outline[i] < marks.count()) marks[outline[i]] = corners[i];
    return marks;
}

void NodeSnapshotManager::AddEdge(int start, int end, EdgeTable& table) {
    REPLACEABLE(AddEdge, start, end, table);
    if (!table[start]) table[start] = std::make_shared<EdgeLinkInfo>();
    auto& edges = table[start]->edgeInfoSet;
    if (auto known = std::ranges::find(edges, end, &EdgeInfo::endVertexId); known != edges.end()) ++known->count;
    else edges.Add({end, 1});
}

bool NodeSnapshotManager::AddGeometryVertex(int vertex, List<int>& list) {
    REPLACEABLE(AddGeometryVertex, vertex, list);
    if (vertex >= 0 && !list.Contains(vertex)) list.Add(vertex);
    return vertex >= 0;
}

Ref<Mesh> NodeSnapshotManager::CloneMesh(const Ref<Mesh>& orgMesh, Vector3 offset) {
    REPLACEABLE_STATIC(CloneMesh, orgMesh, offset);
    auto vertices = orgMesh->vertices();
    for (auto& vertex : vertices) vertex += offset;
    auto mesh = New<Mesh>();
    mesh->vertices(vertices);
    mesh->triangles(orgMesh->triangles());
    mesh->uv(orgMesh->uv());
    mesh->normals(orgMesh->normals());
    mesh->colors(orgMesh->colors());
    mesh->tangents(orgMesh->tangents());
    return mesh;
}

void NodeSnapshotManager::Clear() {
    REPLACEABLE(Clear);
    for (auto& [node, info] : std::exchange(snapshotCached, {})) {
        if (info->renderTexture) RenderTexture::ReleaseTemporary(std::exchange(info->renderTexture, nullptr));
        if (info->mesh) std::exchange(info->mesh, nullptr)->Clear();
    }
}

}
