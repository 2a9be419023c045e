#include "framework/world/meshes/ModelSystems.h"
#include "framework/world/crowd/LuaEntityTransformUpdate.h"

DESCRIBE(ModelAnimatorSystem, SystemBase) {}
DESCRIBE(ModelMeshSystem, SystemBase) {}

// ---- animators -----------------------------------------------------------------------------------------------------------------

std::optional<size_t> ModelAnimatorSystem::Element(Entity entity) {
    if (!indexer_.IsValid(entity)) return {};
    chunk_->currentJobHandle.Wait();
    return indexer_.GetItem(entity).arrayIndex;
}

IndexAndCount ModelAnimatorSystem::StoreClips(int hash, const List<GpuAnimationData>& clips) {
    chunk_->currentJobHandle.Wait();
    return chunk_->gpuAnimationDataArray.GetOrCreateElement(hash, clips);
}

Entity ModelAnimatorSystem::CreateEntity(GpuAnimatorStateComponent state, GpuAnimatorControl control) {
    const Entity entity = chunk_->Add(indexer_);
    SetState(entity, state);
    SetControl(entity, control);
    return entity;
}

void ModelAnimatorSystem::DestroyEntity(Entity entity) {
    if (indexer_.IsValid(entity)) chunk_->Remove(indexer_, entity);
}

void ModelAnimatorSystem::SetClips(Entity entity, IndexAndCount clips) {
    if (auto i = Element(entity)) chunk_->animationDataIndexArr[*i] = clips;
}

void ModelAnimatorSystem::SetState(Entity entity, GpuAnimatorStateComponent state) {
    if (auto i = Element(entity)) chunk_->animationStateArr[*i] = state;
}

void ModelAnimatorSystem::SetControl(Entity entity, GpuAnimatorControl control) {
    if (auto i = Element(entity)) chunk_->animatorControlArr[*i] = control;
}

void ModelAnimatorSystem::TakeProgress(Entity entity, GpuAnimatorStateComponent& state, GpuAnimatorControl& control) {
    const auto i = Element(entity);
    if (!i) return;
    const GpuAnimatorControl& present = chunk_->animatorControlArr[*i];
    state = chunk_->animationStateArr[*i];
    control.animationID = present.animationID;
    control.interval = present.interval;
}

Vector4 ModelAnimatorSystem::ShaderParam(Entity entity) {
    auto i = Element(entity);
    return i ? chunk_->shaderParamArr[*i] : Vector4();
}

Jobs::Handle ModelAnimatorSystem::ScheduleUpdate(Jobs::Handle dependsOn) {
    chunk_->ScheduleStep();
    return dependsOn;
}

void ModelAnimatorSystem::OnSystemDestroy() {
    indexer_.Clear();
    chunk_ = std::make_unique<GpuAnimatorChunk>();
}

// ---- meshes --------------------------------------------------------------------------------------------------------------------

void ModelMeshSystem::RenderChunk::RemoveAtSwapBack(int index) {
    ArrayExtensions::RemoveAtSwapBack(index, count, records);
    Chunk::RemoveAtSwapBack(index);
}

void ModelMeshSystem::RenderChunk::SetCapacity(int newCapacity) {
    ArrayExtensions::ResizeArray(newCapacity, records);
    Chunk::SetCapacity(newCapacity);
}

Entity ModelMeshSystem::CreateEntity(RenderEntity record) {
    const Entity entity = chunk_.Add(indexer_);
    *Find(entity) = std::move(record);
    return entity;
}

void ModelMeshSystem::DestroyEntity(Entity entity) {
    if (indexer_.IsValid(entity)) chunk_.Remove(indexer_, entity);
}

ModelMeshSystem::RenderEntity* ModelMeshSystem::Find(Entity entity) {
    return indexer_.IsValid(entity) ? &chunk_.records[indexer_.GetItem(entity).arrayIndex] : nullptr;
}

RunAfterAttribute ModelMeshSystem::RunAfter() const { return {&classOf<LuaEntityTransformUpdate>}; }

void ModelMeshSystem::OnSystemEnable() {
    group_.emplace([this](const Camera& camera) { MakeBatches(camera); });
}

void ModelMeshSystem::OnSystemDisable() {
    group_.reset();
    kinds_.clear();
}

void ModelMeshSystem::OnSystemDestroy() {
    while (chunk_.count) DestroyEntity(chunk_.entities[0]);
    transforms = std::make_unique<TransformAccessChunk>();
}

Jobs::Handle ModelMeshSystem::ScheduleUpdate(Jobs::Handle dependsOn) {
    auto animators = As<ModelAnimatorSystem>(World::Instance->FindSystem(classOf<ModelAnimatorSystem>));
    places_.resize(size_t(transforms->count));
    transforms->transformAccessArray->ReadMatrices(places_);
    for (RenderEntity& r : std::span(chunk_.records).first(size_t(chunk_.count))) {
        if (!r.enabled || !transforms->indexer.IsValid(r.transform)) continue;
        r.localToWorld = places_[transforms->indexer.GetItem(r.transform).arrayIndex];
        const Vector4 state = animators ? animators->ShaderParam(r.parent) : Vector4();
        for (int column = 0; column < 4; ++column) r.localToWorld(3, column) = state[column];
    }
    return dependsOn;
}

// Of those that this camera sees.
void ModelMeshSystem::MakeBatches(const Camera& camera) {
    const auto planes = camera.FrustumPlanes();
    for (auto& kind : kinds_) kind.seen.clear();
    size_t last = 0;  // neighbours are mostly of one kind
    for (RenderEntity& r : std::span(chunk_.records).first(size_t(chunk_.count))) {
        const Matrix4& m = r.localToWorld;
        const float across = r.bounds.size.length() * std::max({m.column(0).length(), m.column(1).length(), m.column(2).length()});
        if (!r.enabled || !Inside(planes, {m.MultiplyPoint3x4(r.bounds.center), Vector3::one * across})) continue;
        if (last >= kinds_.size() || !kinds_[last].Holds(r))
            last = size_t(std::ranges::find_if(kinds_, [&](auto& kind) { return kind.Holds(r); }) - kinds_.begin());
        if (last == kinds_.size()) kinds_.push_back({r.mesh, r.subMesh, r.material, r.layer, r.mirrored(), {}});
        kinds_[last].seen.Add(m);
    }
    std::erase_if(kinds_, [](auto& kind) { return kind.seen.empty(); });
    for (int batch : std::exchange(batches_, {})) group_->RemoveBatch(batch);
    const Bounds around{camera.transform->position(), Vector3::one * 2 * camera.farClipPlane};
    for (auto& kind : kinds_) {
        batches_.Add(group_->AddBatch(kind.mesh, kind.subMesh, kind.material, kind.layer, around, kind.seen.count()));
        std::ranges::copy(kind.seen, group_->Matrices(batches_.Last()).begin());
    }
}
