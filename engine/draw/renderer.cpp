#include "engine/draw/renderer.h"
#include "engine/core/engine.h"
#include "engine/draw/output/draw-list.h"
#include "engine/math/usable.h"

namespace engine {

DESCRIBE(Renderer, Component) {
    FIELDS(sharedMaterials, sortingLayerName, sortingOrder, castShadows, receiveShadows, lightmapIndex, lightmapId, lightmapScaleOffset)
    VIEWS(material, materials, sharedMaterial, propertyBlock, bounds, isVisible, sortingLayerID)
    METHODS(GetPropertyBlock, SetPropertyBlock)
}
DESCRIBE(MeshRenderer, Renderer) {}
DESCRIBE(SkinnedMeshRenderer, Renderer) {
    FIELDS(sharedMesh, bones, rootBone, blendShapeWeights)
    METHODS(GetBlendShapeWeight, SetBlendShapeWeight, BakeMesh)
}

static List<Ref<Renderer>> active;

void Renderer::OnEnable() { active.push_back(Ref<Renderer>(this)); }
void Renderer::OnDisable() { active.Remove(Ref<Renderer>(this)); }
List<Ref<Renderer>> Renderer::Active() { return active; }
void Renderer::CopiedFrom(const Component& c) {
    auto& other = static_cast<const Renderer&>(c);
    SetPropertyBlock(other.propertyBlock());
    for (size_t i = 0; i < std::min(sharedMaterials.size(), other.own_.size() / 2); ++i)
        if (auto& now = sharedMaterials[i]; now && (now == other.own_[2 * i] || now == other.own_[2 * i + 1])) {
            own_.resize(2 * sharedMaterials.size());
            now = own_[2 * i] = now->Copy();
        }
}

const PropertyBlock& Renderer::propertyBlock() const {
    static const PropertyBlock none;
    return block_ ? *block_ : none;
}
void Renderer::SetPropertyBlock(const PropertyBlock& block) {
    if (block_) *block_ = block;
    else if (!block.empty()) block_ = std::make_unique<PropertyBlock>(block);
}

// The first copy counts beside the latest: it may be put back after a temporary material, however often.
Ref<Material> Renderer::OwnCopy(size_t slot) {
    auto& now = sharedMaterials[slot];
    own_.resize(2 * sharedMaterials.size());
    auto &first = own_[2 * slot], &latest = own_[2 * slot + 1];
    if (!now || now == first || now == latest) return now;
    auto copy = now->Copy();
    copy->name(now->name() + " (Instance)");
    return now = (first ? latest : first) = copy;
}

Ref<Material> Renderer::material() const {
    auto* self = const_cast<Renderer*>(this);  // reading makes the copy
    if (sharedMaterials.empty()) self->sharedMaterials.push_back(Material::Plain(Color::white, showsMeshes() ? "Lit" : "Sprite"));
    return self->OwnCopy(0);
}

List<Ref<Material>> Renderer::materials() const {
    for (size_t i = 0; i < sharedMaterials.size(); ++i) const_cast<Renderer*>(this)->OwnCopy(i);
    return sharedMaterials;
}

void Renderer::sharedMaterial(Ref<Material> v) {
    if (sharedMaterials.empty()) sharedMaterials.push_back({});
    sharedMaterials[0] = std::move(v);
}

static Bounds Placed(const Bounds& local, const Matrix4& m) {
    Bounds b;
    b.center = m.MultiplyPoint3x4(local.center);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) b.size[row] += std::fabs(m.m[column * 4 + row]) * local.size[column];
    return b;
}

Bounds Renderer::bounds() const { return Placed(localBounds(), transform->localToWorld()); }

static bool Seen(const Renderer& r, const List<std::pair<int, List<Plane>>>& views) {
    for (auto& [mask, planes] : views)
        if (mask >> r.object->layer & 1 && Inside(planes, r.bounds())) return true;
    return false;
}

static List<std::pair<int, List<Plane>>> Views() {
    List<std::pair<int, List<Plane>>> views;
    for (auto& c : Camera::allCameras()) views.push_back({c->cullingMask, c->FrustumPlanes()});
    return views;
}

bool Renderer::isVisible() const { return activeAndEnabled() && Seen(*this, Views()); }

int Renderer::sortingLayerID() const { return SortingLayer(sortingLayerName); }

static std::vector<std::string>& Layers() {
    static std::vector<std::string> names{"Default", "Hud", "HudLayer1"};
    return names;
}
int SortingLayer(const std::string& name) {
    auto& all = Layers();
    const size_t i = std::ranges::find(all, name) - all.begin();
    if (i == all.size()) all.push_back(name);
    return int(i);
}
void Renderer::sortingLayerID(int id) { sortingLayerName = id >= 0 && size_t(id) < Layers().size() ? Layers()[size_t(id)] : "Default"; }

// Tells objects that came into some camera's view, or left all. Only those that listen cost anything.
static const AtStage visibility(Stage::Visibility, [] {
    static std::map<int, Ref<Renderer>> seen;  // by instance id
    auto Listens = [](const Renderer& r) {
        for (auto& c : r.object->components())
            if (c && (c->Has(Hook::OnBecameVisible) || c->Has(Hook::OnBecameInvisible))) return true;
        return false;
    };
    auto Tell = [](const Ref<Renderer>& r, bool visible) {
        for (auto& c : List<Ref<Component>>(r->object->components()))
            if (c) Guarded(c->name(), [&] { visible ? c->OnBecameVisible() : c->OnBecameInvisible(); });
    };
    List<Ref<Renderer>> listeners;
    for (auto& r : active)
        if (Listens(*r)) listeners.push_back(r);
    if (listeners.empty() && seen.empty()) return;

    auto views = Views();
    std::map<int, Ref<Renderer>> now;
    for (auto& r : listeners)
        if (Seen(*r, views)) now[r->instanceId()] = r;
    auto before = std::exchange(seen, now);
    for (auto& [id, r] : before)
        if (r && !now.count(id)) Tell(r, false);
    for (auto& [id, r] : now)
        if (r && !before.count(id)) Tell(r, true);
});

// ---- meshes ------------------------------------------------------------------------------------------------------------------

Bounds MeshRenderer::localBounds() const {
    auto filter = GetComponent<MeshFilter>();
    return filter && filter->sharedMesh ? filter->sharedMesh->bounds() : Bounds();
}

void MeshRenderer::Draw(DrawList& list) {
    if (auto filter = GetComponent<MeshFilter>(); filter && filter->sharedMesh)
        list.Add(*this, filter->sharedMesh, transform->localToWorld());
}

float SkinnedMeshRenderer::GetBlendShapeWeight(int shape) const {
    return shape >= 0 && shape < blendShapeWeights.count() ? blendShapeWeights[size_t(shape)] : 0;
}
void SkinnedMeshRenderer::SetBlendShapeWeight(int shape, float weight) {
    if (Bounded(shape) < 0) return;
    if (shape >= blendShapeWeights.count()) blendShapeWeights.resize(size_t(shape) + 1);
    blendShapeWeights[size_t(shape)] = weight;
}

// Takes the mesh's vertices to where a bone has them in the world.
static Matrix4 BonePlace(const SkinnedMeshRenderer& r, size_t bone) {
    auto& poses = r.sharedMesh->bindposes;
    return (r.bones[bone] ? r.bones[bone]->localToWorld() : r.transform->localToWorld()) * (bone < poses.size() ? poses[bone] : Matrix4());
}

void SkinnedMeshRenderer::BakeMesh(Ref<Mesh> into) const {
    if (!into || !sharedMesh) return;
    const Mesh& mesh = *sharedMesh;
    auto points = mesh.vertices();
    auto normals = mesh.normals();
    for (int s = 0; s < mesh.blendShapes.count(); ++s) {
        auto& offsets = mesh.blendShapes[size_t(s)].offsets;
        float share = GetBlendShapeWeight(s) / 100;
        if (share != 0)
            for (size_t i = 0; i < points.size() && i < offsets.size(); ++i) points[i] += offsets[i] * share;
    }
    Matrix4 toHere = Matrix4::TRS(transform->position(), transform->rotation(), Vector3::one).inverse();
    std::vector<Matrix4> places;  // of the bones, or of the whole mesh without any
    if (mesh.boneWeights.size() == points.size() && !points.empty())
        for (size_t i = 0; i < bones.size(); ++i) places.push_back(toHere * BonePlace(*this, i));
    Matrix4 whole = toHere * transform->localToWorld();
    for (size_t i = 0; i < points.size(); ++i) {
        Vector3 p, n, n0 = i < normals.size() ? normals[i] : Vector3();
        float total = 0;
        BoneWeight w = places.empty() ? BoneWeight() : mesh.boneWeights[i];
        for (auto [bone, weight] : {std::pair(w.bone0, w.weight0), {w.bone1, w.weight1}, {w.bone2, w.weight2}, {w.bone3, w.weight3}}) {
            if (weight == 0 || size_t(bone) >= places.size()) continue;
            p += places[size_t(bone)].MultiplyPoint3x4(points[i]) * weight;
            n += places[size_t(bone)].MultiplyVector(n0) * weight;
            total += weight;
        }
        points[i] = total > 0 ? p : whole.MultiplyPoint3x4(points[i]);
        if (i < normals.size()) normals[i] = (total > 0 ? n : whole.MultiplyVector(n0)).normalized();
    }
    into->Clear();
    into->vertices(std::move(points));
    into->normals(std::move(normals));
    into->uv(mesh.uv());
    into->uv2(mesh.uv2());
    into->colors(mesh.colors());
    into->subMeshCount(mesh.subMeshCount());
    for (int s = 0; s < mesh.subMeshCount(); ++s) into->SetTriangles(mesh.GetTriangles(s), s);
}

// Around the vertices that each bone moves, where that bone has them now.
Bounds SkinnedMeshRenderer::bounds() const {
    if (!sharedMesh || bones.empty() || sharedMesh->boneWeights.size() != sharedMesh->vertices().size()) return Renderer::bounds();
    std::vector<std::optional<Bounds>> shares(bones.size());
    auto Grow = [](std::optional<Bounds>& all, const Bounds& more) { all ? all->Encapsulate(more) : void(all = more); };
    for (size_t i = 0; i < sharedMesh->boneWeights.size(); ++i) {
        auto& w = sharedMesh->boneWeights[i];
        for (auto [bone, weight] : {std::pair(w.bone0, w.weight0), {w.bone1, w.weight1}, {w.bone2, w.weight2}, {w.bone3, w.weight3}})
            if (weight != 0 && size_t(bone) < shares.size()) Grow(shares[size_t(bone)], {sharedMesh->vertices()[i], {}});
    }
    std::optional<Bounds> all;
    for (size_t i = 0; i < shares.size(); ++i)
        if (shares[i]) Grow(all, Placed(*shares[i], BonePlace(*this, i)));
    return all ? *all : Renderer::bounds();
}

Bounds SkinnedMeshRenderer::localBounds() const { return sharedMesh ? sharedMesh->bounds() : Bounds(); }

void SkinnedMeshRenderer::Draw(DrawList& list) {
    if (!sharedMesh) return;
    if (sharedMesh->boneWeights.empty() && blendShapeWeights.empty()) return list.Add(*this, sharedMesh, transform->localToWorld());
    if (!pose_) pose_ = New<Mesh>();
    BakeMesh(pose_);
    list.Add(*this, pose_, Matrix4::TRS(transform->position(), transform->rotation(), Vector3::one));
}

}
