#include "minigames/games/races_and_runners/sentorra/RingPicUp.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::RotateAxis) { VALUES(Up, Right, Forward, zero) }
DESCRIBE(SentorraMiniGame::RingPicUp, Component) {
    FIELDS(ringCount, smallRotateAxis, bigRotateAxis, bigInitRotateAxis)
    STATE(meshRenderer, meshFilter, colorEnum, rotate, isBig, isMove, moveToPlayerTime)
    METHODS(ChangeMesh, ChangeColorEnum, MovePlayer, ChangeMatirats)
}
DESCRIBE(SentorraMiniGame::CircleParent, Component) {
    FIELDS(ringPicUps)
    STATE(colorEnum)
    METHODS(Init, UpdateColor, ChangeCircleMesh, GetRingPicUpCount, GetFirstRingPicUps, GetCurrentRingPicUpsColor)
}
DESCRIBE(SentorraMiniGame::RingCollider, Component) {}
DESCRIBE(SentorraMiniGame::PlayerFury, Component) {}

namespace SentorraMiniGame {

static Vector3 GetRotateAxis(RotateAxis axis, float value) {
    return axis == RotateAxis::zero ? Vector3()
                                    : Vector3(axis == RotateAxis::Right, axis == RotateAxis::Up, axis == RotateAxis::Forward) * value;
}

void RingPicUp::Awake() {
    meshRenderer = GetComponent<MeshRenderer>();
    meshFilter = GetComponent<MeshFilter>();
}
void RingPicUp::Start() { rotate = GetRotateAxis(isBig ? bigRotateAxis : smallRotateAxis, -100); }

void RingPicUp::ChangeMesh(Ref<Mesh> mesh) {
    isBig = true;
    meshFilter->sharedMesh = mesh;
    transform->localEulerAngles(GetRotateAxis(bigInitRotateAxis, 90));
    transform->localScale({0.8f, 0.8f, 0.8f});
    auto box = GetComponent<BoxCollider>();
    const Vector3 size = box->size();
    box->size({size.x, size.z, size.y});
}
void RingPicUp::ChangeColorEnum(MaterialsColorEnum color) {
    colorEnum = color;
    ChangeMatirats(isBig ? Game()->GetBigCircleMaterials(color) : Game()->GetCircleMaterial(color));
}

void RingPicUp::MovePlayer(Ref<Transform> player) {
    if (!std::exchange(isMove, true)) StartRoutine(Fly(player));
}
Routine RingPicUp::Fly(Ref<Transform> player) {
    const Vector3 start = transform->position();
    for (moveToPlayerTime = 0; moveToPlayerTime < 1;) {
        co_await NextFrame();
        moveToPlayerTime += 4 * Time::frameTime();
        transform->position(Vector3::Lerp(start, player->position(), moveToPlayerTime));
    }
}

void CircleParent::Awake() {
    if (ringPicUps.empty()) ringPicUps = GetComponentsInChildren<RingPicUp>(true);
}
void CircleParent::Init(MaterialsColorEnum color) {
    colorEnum = color;
    for (auto& ring : ringPicUps) ring->ChangeColorEnum(color);
}
void CircleParent::UpdateColor(MaterialsColorEnum color) {
    ringPicUps = GetComponentsInChildren<RingPicUp>(true);
    Init(color);
}
void CircleParent::ChangeCircleMesh(Ref<Mesh> mesh) {
    for (auto& ring : ringPicUps)
        if (!ring->isBig) ring->ChangeMesh(mesh);
}

void RingCollider::OnTriggerEnter(Ref<Collider> other) {
    if (dying() || other->object->tag != PlayerTag) return;
    Destroy(object);
    const int rings = GetComponent<RingPicUp>()->ringCount;
    auto player = Game()->playerInteraction;
    player->AddCircleCount(rings);
    player->SetTextMesh(rings);
}

void PlayerFury::OnTriggerEnter(Ref<Collider> other) {
    const std::string& tag = other->object->tag;
    if (tag != "tag4" && tag != "tag8") return;
    if (auto ring = other->GetComponent<RingPicUp>()) ring->MovePlayer(transform);
}

}
