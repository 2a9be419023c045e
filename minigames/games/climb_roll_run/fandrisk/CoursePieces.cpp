#include "minigames/games/climb_roll_run/fandrisk/CoursePieces.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/climb_roll_run/fandrisk/BallPhysics.h"

using namespace engine;

DESCRIBE(Fandrisk::Obstacle, Fandrisk::BaseEntity) {
    STATE(audioSource)
    METHODS(PlayCollideSound)
}
DESCRIBE(Fandrisk::Hammer, Fandrisk::Obstacle) { METHODS(OnStartGame) }
DESCRIBE(Fandrisk::Trampoline, Fandrisk::Obstacle) { FIELDS(mTrampolineElastic) }
DESCRIBE(Fandrisk::DeadArea, Fandrisk::BaseEntity) {}
DESCRIBE(Fandrisk::Resurgence, Fandrisk::BaseEntity) {}
DESCRIBE(Fandrisk::StartEnd, Fandrisk::BaseEntity) { STATE(hasTrigger) }
DESCRIBE(Fandrisk::Terrain, Fandrisk::BaseEntity) {}
DESCRIBE(Fandrisk::PipeShort, Fandrisk::BaseEntity) {
    FIELDS(NodeNum)
    STATE(tempObj, pipeList)
    METHODS(SplicePipe, ClearClonePipe)
}
DESCRIBE(Fandrisk::PointComponent, Component) {
    FIELDS(mStartPoint, mEndPoint)
    METHODS(GetStartPos)
    OVERLOAD(GetEndPos, Vector3() const)
    OVERLOAD(GetEndPos, Vector3(Ref<Transform>) const)
}
DESCRIBE(Fandrisk::CombineMesh, Component) {}

namespace Fandrisk {

static bool IsBall(const Ref<Collider>& c) { return c->object->layer == LayerDefine::LAYER_BALL; }

// ---- obstacles -----------------------------------------------------------------------------------------------------------------

void Obstacle::Start() { audioSource = GetComponent<AudioSource>(); }
void Obstacle::PlayCollideSound() {
    if (audioSource) audioSource->Play();
}
void Obstacle::OnTriggerEnter(Ref<Collider> other) {
    if (IsBall(other)) PlayCollideSound();
}

void Hammer::Awake() { EventManager::Instance().AddListener(EventDefine::Start, Callback<void()>(this, &Hammer::OnStartGame)); }
void Hammer::OnDestroy() {
    BaseEntity::OnDestroy();
    EventManager::Instance().RemoveListener(EventDefine::Start, Callback<void()>(this, &Hammer::OnStartGame));
}
void Hammer::OnStartGame() { GetComponent<TweenAnimation>()->Play(); }

void Trampoline::OnTriggerEnter(Ref<Collider> other) {
    if (!IsBall(other)) return;
    PlayCollideSound();
    BallBehaviour::Physics()->OnTrampoline(mTrampolineElastic);
}

// ---- what decides the run ------------------------------------------------------------------------------------------------------

void DeadArea::OnTriggerEnter(Ref<Collider> other) {
    if (IsBall(other)) GameManager::Instance->OnDeductionLife();
}
void Resurgence::OnTriggerEnter(Ref<Collider> other) {
    if (IsBall(other)) GameManager::Instance->_lastResurgence = object;
}
void StartEnd::OnTriggerEnter(Ref<Collider> other) {
    if (GameManager::Instance->State() == GameState::End || hasTrigger || !IsBall(other)) return;
    FandriskEnter::Instance()->Success();
    hasTrigger = true;
    if (!transform) return;  // the host has closed the level
    if (auto effect = transform->parent()->GetComponentInChildren<ParticleSystem>()) effect->Play();
}

// ---- pipes ---------------------------------------------------------------------------------------------------------------------

void PipeShort::Awake() { SplicePipe(); }
void PipeShort::OnDestroy() {
    BaseEntity::OnDestroy();
    for (auto& p : pipeList) DestroyNow(p);
    pipeList.clear();
}
void PipeShort::ClearClonePipe() {
    for (int i = transform->childCount() - 1; i >= 0; --i) {
        auto c = transform->child(i);
        if (c->name().find("(Clone)") == std::string::npos) continue;
        c->SetParent({});
        DestroyNow(c->object);
    }
}
void PipeShort::SplicePipe() {
    ClearClonePipe();
    auto pipe = transform->Find("pipe");
    if (!pipe) return;
    tempObj = pipe->object;
    pipeList = {};
    float z0 = pipe->position().z;
    Vector3 e = pipe->GetComponent<PointComponent>()->GetEndPos();
    for (int i = 1; i < NodeNum; ++i) {
        pipeList.push_back(Instantiate(tempObj, transform, true));
        pipeList.Last()->transform->localPosition({e.x, e.y, z0 + e.z * float(i)});
    }
}

void CombineMesh::Start() {
    List<CombineInstance> parts;
    List<Ref<Material>> materials;
    for (auto& filter : GetComponentsInChildren<MeshFilter>()) {
        std::string name = filter->sharedMesh ? Lower(filter->sharedMesh->name()) : "";
        if (name.find("pipe") == name.npos && name.find("terrain") == name.npos) continue;
        auto& own = filter->GetComponent<MeshRenderer>()->sharedMaterials;
        materials.AddRange(own);
        for (int j = 0; j < own.count(); ++j)
            parts.push_back({filter->sharedMesh, j, transform->worldToLocal() * filter->transform->localToWorld()});
        filter->object->SetActive(false);
    }
    auto mesh = New<Mesh>();
    mesh->name("Combined");
    mesh->CombineMeshes(parts, false);
    object->NeedComponent<MeshFilter>()->sharedMesh = mesh;
    object->SetActive(true);  // it may have been one of the parts
    object->NeedComponent<MeshRenderer>()->sharedMaterials = materials;
    object->AddComponent<MeshCollider>();
    object->layer = LayerDefine::LAYER_TERRAIN;
}

}
