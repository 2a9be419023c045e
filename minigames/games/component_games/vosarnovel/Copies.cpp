#include "minigames/games/component_games/vosarnovel/Copies.h"
#include "engine/data/deep-copy.h"
#include "engine/draw/lines.h"
#include "engine/physics/physics.h"

DESCRIBE(DezoroRevo::VoSarnovel::Copy2D, trelm::TrelmMono) {
    STATICS(CopyOffset)
    FIELDS(isPool, targetRender, renderer, isCreatedInScene, offsetSelf)
    STATE(matBlock)
    VIEWS(target)
    METHODS(SetAsPool)
}
DESCRIBE(DezoroRevo::VoSarnovel::CopyMgr, trelm::TrelmMonoSingleton) {
    STATE(copies)
    METHODS(RemoveCopy)
}
DESCRIBE(DezoroRevo::VoSarnovel::PhysicObject2D, trelm::TrelmMono) { STATE(onDestro) }
DESCRIBE(DezoroRevo::VoSarnovel::PhysicObject3D, trelm::TrelmMono) {
    FIELDS(col, offset, p2d, worldMgr)
    METHODS(Destro, DestroCar)
}
DESCRIBE(DezoroRevo::VoSarnovel::Physic3DWorldMgr, trelm::TrelmMonoSingleton) {
    STATE(dict)
    METHODS(CreateNew3DPhyObject, AddP3D, OnBeginRun, Remove, Destro, DestroCar)
}

namespace DezoroRevo::VoSarnovel {

static void FollowShape(Transform& follower, const Transform& leader, Vector3 offset) {
    const auto parent = leader.parent();
    follower.SetPlace(leader.position() + offset, leader.rotation());
    follower.localScale((parent ? parent->localScale() : Vector3::one) * leader.localScale());
}

// ---- pictures --------------------------------------------------------------------------------------------------------------------

void Copy2D::SetAsPool() {
    targetRender = nullptr;
    matBlock = nullptr;
    isPool = true;
}

void Copy2D::Awake() {
    if (!renderer) renderer = GetComponentInChildren<Renderer>();
}

void Copy2D::LateUpdate() {
    if (isPool) return;
    if (!targetRender) {
        if (auto copies = GetMgr<CopyMgr>()) copies->RemoveCopy(this);
        return;
    }
    if (!renderer) return;
    if (matBlock) renderer->SetPropertyBlock(*matBlock);
    renderer->receiveShadows = targetRender->receiveShadows;
    renderer->enabled(targetRender->enabled());
    FollowShape(*transform, *target(), isCreatedInScene ? offsetSelf : CopyOffset);
    object->SetActive(targetRender->object->active());
}

Ref<Copy2D> CopyMgr::Take(const std::string& poolName, Ref<Renderer> render, Ref<Copy2D>& copy) {
    if (copy || !render) return {};
    if (pools_.insert(poolName).second) {
        const auto original = CreateObject(poolName, transform);
        original->SetActive(false);
        original->AddComponent<MeshFilter>();
        const auto like =
            As<LineRenderer>(render) ? Ref<Renderer>(original->AddComponent<LineRenderer>()) : original->AddComponent<MeshRenderer>();
        CopyLikeMembers(like.get(), like->type(), render.get(), render->type());
        original->AddComponent<Copy2D>()->isPool = true;
        TrelmGame::WarmPool(poolName, original);
    }
    const auto pooled = TrelmGame::PoolObject(poolName, transform);
    if (!pooled) return {};
    copy = pooled->GetComponent<Copy2D>();
    if (copies.Contains(copy)) LogError("重复");
    copy->isPool = false;
    copy->targetRender = render;
    copy->matBlock = nullptr;
    if (auto mesh = render->GetComponent<MeshFilter>()) copy->GetComponent<MeshFilter>()->sharedMesh = mesh->sharedMesh;
    copies.Add(copy);
    return copy;
}

Ref<Copy2D> CopyMgr::CreateCopy2(const std::string& poolName, Ref<Renderer> render, Ref<Material> mat, Ref<Copy2D>& copy) {
    const auto made = Take(poolName, render, copy);
    if (made && mat) made->renderer->sharedMaterial(mat);
    return made;
}

Ref<Copy2D> CopyMgr::CreateCopy(const std::string& poolName, Ref<Renderer> render, SharedRef<PropertyBlock> matblock, Ref<Copy2D>& copy) {
    const auto made = Take(poolName, render, copy);
    if (made) made->matBlock = matblock;
    return made;
}

void CopyMgr::RemoveCopy(Ref<Copy2D> copy) {
    if (copy && copies.Remove(copy)) ReturnToPool(copy->object);
}

// ---- colliders -------------------------------------------------------------------------------------------------------------------

void PhysicObject3D::Destro() {
    if (p2d && worldMgr) worldMgr->Destro(p2d);
}
void PhysicObject3D::DestroCar() {
    if (p2d && worldMgr) worldMgr->DestroCar(p2d);
}

void PhysicObject3D::FixedUpdate() {
    if (!p2d) return ReturnToPool(object);
    FollowShape(*transform, *p2d->transform, offset);
    object->SetActive(p2d->object->activeSelf());
}

Ref<PhysicObject3D> Physic3DWorldMgr::CreateNew3DPhyObject(const std::string& poolName, Ref<PhysicObject2D> p2d, const Class* colliderType,
                                                           Vector3 offset, int layer) {
    if (!p2d || !colliderType || !colliderType->Is(classOf<Collider>)) return {};
    if (pools_.insert(poolName).second) {
        const auto original = CreateObject(poolName, transform);
        original->SetActive(false);
        original->tag = "Respawn";
        const auto mirror = original->AddComponent<PhysicObject3D>();
        mirror->worldMgr = this;
        if (colliderType->Is(classOf<SphereCollider>)) mirror->col = original->AddComponent<SphereCollider>();
        else {
            const auto box = original->AddComponent<BoxCollider>();
            box->size(Vector3::one);
            mirror->col = box;
        }
        mirror->col->enabled(false);
        TrelmGame::WarmPool(poolName, original);
    }
    Remove(p2d);
    const auto pooled = TrelmGame::PoolObject(poolName, transform);
    if (!pooled) return {};
    const auto p3d = pooled->GetComponent<PhysicObject3D>();
    pooled->layer = layer;
    p3d->offset = offset;
    p3d->p2d = p2d;
    return dict[p2d->instanceId()] = p3d;
}

void Physic3DWorldMgr::AddP3D(int id, Ref<PhysicObject3D> p3d) {
    if (!p3d) return;
    p3d->worldMgr = this;
    dict[id] = p3d;
    if (p3d->col) p3d->col->enabled(false);
}

void Physic3DWorldMgr::OnBeginRun() {
    for (auto& [id, mirror] : dict)
        if (mirror && mirror->col) mirror->col->enabled(true);
}

Ref<PhysicObject3D> Physic3DWorldMgr::Forget(Ref<PhysicObject2D> p2d) {
    const auto known = p2d ? dict.find(p2d->instanceId()) : dict.end();
    return known == dict.end() ? nullptr : dict.extract(known).mapped();
}

void Physic3DWorldMgr::Remove(Ref<PhysicObject2D> p2d) {
    if (const auto mirror = Forget(p2d)) {
        mirror->p2d = nullptr;
        if (mirror->col) mirror->col->enabled(false);
        ReturnToPool(mirror->object);
    }
}

void Physic3DWorldMgr::Destro(Ref<PhysicObject2D> p2d) {
    if (!p2d || !dict.contains(p2d->instanceId())) return;
    Remove(p2d);
    p2d->onDestro();
}

void Physic3DWorldMgr::DestroCar(Ref<PhysicObject2D> p2d) {
    if (p2d && dict.erase(p2d->instanceId())) p2d->onDestro();
}

}
