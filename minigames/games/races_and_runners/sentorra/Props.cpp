#include "minigames/games/races_and_runners/sentorra/Props.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/sentorra/FollowPlayer.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::RingObstacle, Component) {
    FIELDS(reduceCircleCount, coolTime)
    STATE(cooling)
}
DESCRIBE(SentorraMiniGame::RotateObstacle, SentorraMiniGame::RingObstacle) {
    FIELDS(rotateSpeed, moveSpeed, isUpMove, isUp, upDistance, downDistance)
    ALIAS(reduceCircleCout, reduceCircleCount)
    ALIAS(isRotateObstacle, cooling)
}
DESCRIBE(SentorraMiniGame::SwingHammer, SentorraMiniGame::RingObstacle) {
    FIELDS(maxAngle, rotateSpeed, isRight)
    ALIAS(isRedduce, cooling)
}
DESCRIBE(SentorraMiniGame::RotateWay, SentorraMiniGame::RingObstacle) {
    FIELDS(angle)
    ALIAS(isRedduce, cooling)
}
DESCRIBE(SentorraMiniGame::CubeWay, SentorraMiniGame::RingObstacle) {
    FIELDS(distance, changeColorSpeed)
    ALIAS(isCollider, cooling)
}
DESCRIBE(SentorraMiniGame::Obstacle, Component) { FIELDS(reduceCircleCount) }
DESCRIBE(SentorraMiniGame::SpringJump, Component) {
    FIELDS(width, height, isRandom, isMove, isLeft, moveSpeed, Pos)
    STATE(animator)
    METHODS(PlayAnim)
}
DESCRIBE(SentorraMiniGame::AddSpeed, Component) { FIELDS(addSpeed, isRandom, vector3) }
DESCRIBE(SentorraMiniGame::Water, Component) {
    FIELDS(waterHeight, stairsWidth, needCircleCount)
    METHODS(GetWaterHeight, GetStairsWidth, GetNeedCircleCount)
}
DESCRIBE(SentorraMiniGame::WaterPropertyBlockSetter, Component) {
    FIELDS(waterRenderers, waterColor, borderColor, waterTex, distortionTex, waterTile, distortionTile, moveDirection, textureVisibility,
           waterHeight, waterDeep, waterDepthParam, waterMinAlpha, borderWidth)
}
DESCRIBE(SentorraMiniGame::ChangeColor, Component) {
    FIELDS(doorMesh, doorParticles)
    STATE(materialsColorEnum, material)
    METHODS(ChangeMaterial)
}
DESCRIBE(SentorraMiniGame::ArrowsTip, Component) {}

namespace SentorraMiniGame {

static bool IsPlayer(const Ref<Collider>& other) { return other->object->tag == PlayerTag; }

// ---- what costs rings ----------------------------------------------------------------------------------------------------------

void RingObstacle::OnTriggerEnter(Ref<Collider> other) {
    auto player = IsPlayer(other) ? other->object->GetComponentInParent<PlayerInteraction>() : nullptr;
    if (!player || player->isFury || cooling || Game()->isGameOver) return;
    StartRoutine(CoolDown());
    PlayAudio(BGMNameEnum::Obstacle);
    player->ReduceCircleCount(reduceCircleCount, false);
    if (dying()) return;  // that was the last ring, and the host has begun anew
    player->SetTextMesh(-reduceCircleCount);
    player->StartAlph();
}
Routine RingObstacle::CoolDown() {
    cooling = true;
    co_await Seconds(coolTime);
    cooling = false;
}

void RotateObstacle::Update() {
    transform->Rotate({0, rotateSpeed * Time::frameTime(), 0});
    if (!isUpMove) return;
    const float y = transform->localPosition().y;
    if (isUp ? y >= upDistance : y <= downDistance) {
        isUp = !isUp;
        moveSpeed = -moveSpeed;
    }
    transform->Translate({0, moveSpeed * Time::frameTime(), 0});
}

void SwingHammer::Update() {
    transform->Rotate({0, 0, (isRight ? 1.f : -1.f) * rotateSpeed * Time::frameTime()});
    const float angle = DeltaAngle(0, transform->localEulerAngles().z);
    if (isRight ? angle > maxAngle : angle < -maxAngle) isRight = !isRight;
}

void RotateWay::FixedUpdate() {
    for (auto& arm : transform->children()) arm->RotateAround(transform->position(), Vector3::up, angle * Time::frameTime());
}

Routine CubeWay::Fade() {
    auto renderers = GetComponentsInChildren<MeshRenderer>();
    if (renderers.empty()) co_return;
    const float near = transform->position().z - distance;
    while (Game()->followPlayer->transform->position().z <= near) co_await NextFrame();
    for (Color color = renderers[0]->material()->color(); color.a >= 0.1f; co_await NextFrame()) {
        color.a -= Time::frameTime() * changeColorSpeed;
        for (auto& r : renderers) r->material()->color(color);
    }
}

void Obstacle::OnTriggerEnter(Ref<Collider> other) {
    if (auto player = other->GetComponent<PlayerInteraction>()) player->ReduceCircleCount(reduceCircleCount, false);
}

// ---- what the runner acts on ---------------------------------------------------------------------------------------------------

void SpringJump::Start() {
    animator = GetComponent<Animator>();
    if (!isRandom) return;
    const Vector3 at = transform->localPosition();
    transform->localPosition({Pos[Random::Range(0, Pos.count())], at.y, at.z});
}
void SpringJump::Update() {
    if (!isMove) return;
    Vector3 at = transform->localPosition();
    at.x += (isLeft ? -1.f : 1.f) * moveSpeed * Time::frameTime();
    if (at.x < Pos[0]) {
        at.x = Pos[0];
        isLeft = false;
    } else if (at.x > Pos.Last()) {
        at.x = Pos.Last();
        isLeft = true;
    }
    transform->localPosition(at);
}

void AddSpeed::Start() {
    if (!isRandom) return;
    const Vector3 at = transform->localPosition();
    transform->localPosition({vector3[Random::Range(0, vector3.count())].x, at.y, at.z});
}

void WaterPropertyBlockSetter::Awake() {
    PropertyBlock look;
    look.SetColor("_WaterColor", waterColor);
    look.SetColor("_BorderColor", borderColor);
    look.SetVector("_Tiling", {waterTile.x, waterTile.y, 0, 0});
    look.SetVector("_DistTiling", {distortionTile.x, distortionTile.y, 0, 0});
    look.SetVector("_MoveDirection", {moveDirection.x, 0, moveDirection.y, 0});
    if (waterTex) look.SetTexture("_WaterTex", waterTex);
    if (distortionTex) look.SetTexture("_DistTex", distortionTex);
    look.SetFloat("_TextureVisibility", textureVisibility);
    look.SetFloat("_WaterHeight", waterHeight);
    look.SetFloat("_WaterDeep", waterDeep);
    look.SetFloat("_WaterDepth", waterDepthParam);
    look.SetFloat("_WaterMinAlpha", waterMinAlpha);
    look.SetFloat("_BorderWidth", borderWidth);
    for (auto& water : waterRenderers) water->SetPropertyBlock(look);
}

void ChangeColor::ChangeMaterial(MaterialsColorEnum colorEnum) {
    materialsColorEnum = colorEnum;
    for (auto& part : GetComponentsInChildren<MeshRenderer>(true)) part->sharedMaterial(Game()->GetDoorMaterials(colorEnum));
    Color tint = Game()->GetColor(colorEnum);
    tint.a = 0.6f;
    material->color(tint);
    material->SetColor("_EmissionColor", tint);
    doorMesh->sharedMaterial(material);
    Instantiate(doorParticles[size_t(colorEnum)], transform)->transform->localPosition({});
}
void ChangeColor::OnTriggerEnter(Ref<Collider> other) {
    if (!IsPlayer(other)) return;
    Game()->playerInteraction->ChangeMaterialColor(materialsColorEnum);
    Game()->InstantiateTip();
}

void ArrowsTip::OnTriggerEnter(Ref<Collider> other) {
    if (IsPlayer(other)) Destroy(object);
}

}
