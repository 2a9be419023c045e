#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "engine/math/usable.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"

using namespace engine;

DESCRIBE(TQMossivar::Ring, Component) {
    FIELDS(radius, innerRadius, segments, preSegments)
    METHODS(CreateMesh)
}
DESCRIBE(TQMossivar::BlackHole, Component) {
    FIELDS(ring, reach, fscale, detectRadius, transhole, materials, sizeffect, holeEffectList, mapList, bgList, bg, bgMesh, light)
    METHODS(CreateMesh, ChangeMap, ChangeMaterial, ChangSize)
}
DESCRIBE(TQMossivar::GetDown, Component) { METHODS(BOnTag) }

namespace TQMossivar {

// ---- the ground ------------------------------------------------------------------------------------------------------------------

void Ring::Awake() {
    Game()->ring = Ref(this);
    radius = 10;
    innerRadius = 0.035f;
    segments = 20;
    Draw();
}
void Ring::Update() {
    if (segments == preSegments) return;
    Draw();
    Game()->blackHole->CreateMesh();
}
void Ring::Draw() {
    preSegments = segments = std::max(Bounded(segments, 10'000), 3);
    GetComponent<MeshFilter>()->mesh(CreateMesh());
}

Vector3 Ring::Corner(int i, int count, float radius) {
    const float angle = float(-i) * 2 * Pi / float(count);
    return {std::cos(angle) * radius, 0, std::sin(angle) * radius};
}

// The corners of the opening come first.
Ref<Mesh> Ring::CreateMesh() const {
    const int count = Bounded(segments, 10'000);
    List<Vector3> vertices;
    List<int> triangles;
    List<Vector2> uv;
    for (float r : {innerRadius, radius})
        for (int i = 0; i < count; ++i) {
            vertices.push_back(Corner(i, count, r));
            uv.push_back(Pattern(vertices.back()));
        }
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count;
        for (int v : {i, count + i, count + next, i, count + next, next}) triangles.push_back(v);
    }
    auto mesh = New<Mesh>();
    mesh->vertices(std::move(vertices));
    mesh->triangles(std::move(triangles));
    mesh->uv(std::move(uv));
    mesh->RecalculateNormals();
    return mesh;
}

// ---- the hole --------------------------------------------------------------------------------------------------------------------

// What there is for the level's look.
template<class T> static T OfLook(const List<T>& all) { return all.empty() ? T() : all[LevelData::GetData().Look(all.count())]; }

void BlackHole::Awake() {
    Game()->blackHole = Ref(this);
    if (!ring) return;
    detectRadius = ring->innerRadius;
    transform->position(ring->transform->position());
}

void BlackHole::Start() {
    filter_ = ring->GetComponent<MeshFilter>();
    meshCollider_ = ring->GetComponent<MeshCollider>();
    if (auto effect = SizeEffect()) effect->Pause();
    CreateMesh();
}

void BlackHole::CreateMesh() {
    auto mesh = filter_->mesh();
    auto vertices = mesh->vertices();
    auto uv = mesh->uv();
    const int corners = vertices.count() / 2;
    for (int i = 0; i < corners; ++i) {
        vertices[i] = transform->position() + Ring::Corner(i, corners, detectRadius * fscale);
        uv[i] = ring->Pattern(vertices[i]);  // or it would slide over the ground
    }
    mesh->vertices(std::move(vertices));
    mesh->uv(std::move(uv));
    meshCollider_->sharedMesh(mesh);
}

Ref<ParticleSystem> BlackHole::SizeEffect() const { return OfLook(sizeffect); }

void BlackHole::ChangeMap() {
    const int look = LevelData::GetData().nMapType;
    for (auto* list : {&mapList, &holeEffectList})
        if (auto shown = OfLook(*list)) shown->SetActive(true);
    if (bgMesh) bgMesh->sharedMaterial(OfLook(bgList));
    if (bg && look == 1) bg->localPosition({-6, -0.5f, 51.53f});
    if (light && look == 0) {
        light->color = Color::white;
        light->intensity = 1.3f;
    }
}

void BlackHole::ChangeMaterial() {
    if (materials.empty()) return;
    const int drawn = Random::Range(0, 3), level = Game()->levelNum;
    transhole->sharedMaterial(materials[level >= 1 && level <= 3 ? level % 3 : drawn]);
}

// The opening keeps to the rim.
void BlackHole::ChangSize(int num) {
    auto rim = transform->Find("big");
    if (!rim || rim->localScale().x <= 1) return;
    fscale = std::max(1.f, rim->localScale().x - 0.01f * float(num));
    rim->localScale(Vector3::one * fscale);
    CreateMesh();
}

// ---- falling ---------------------------------------------------------------------------------------------------------------------

void GetDown::Awake() { Game()->getDown = Ref(this); }

void GetDown::OnTriggerStay(Ref<Collider> other) {
    if (BOnTag(other->transform)) other->attachedBody()->isKinematic(false);
}
// What hasn't dropped through lies there again: the ground doesn't carry small bodies.
void GetDown::OnTriggerExit(Ref<Collider> other) {
    if (!KindOf(other->object->tag)) return;
    auto body = other->attachedBody();
    if (body->worldCenterOfMass().y > 0) body->isKinematic(true);
}
bool GetDown::BOnTag(Ref<Transform> thing) const {
    auto* kind = KindOf(thing->object->tag);
    return kind && float(kind->size) <= Game()->playerMove->fSizeLevel;
}

}
