#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "engine/math/usable.h"
#include "minigames/games/races_and_runners/sentorra/NeckMove.h"
#include "minigames/games/races_and_runners/sentorra/PlayerCollider.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"
#include "minigames/games/races_and_runners/sentorra/UIManager.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::PlayerInteraction, Component) {
    FIELDS(playerHead, PlayerHeadTop, PlayerBody, skin, flyFbx, circlePrefab, textMeshPrefab, textMeshParent, initialCircleCount,
           circleHeight, furyTime, needEatCirent, playerFury, randomColorMaterial, changeColorTime, ringBreakFXPrefab, reduceParticle,
           ColouredRibbonParticle)
    STATE(circleMeshRenderers, neckMoves, headNeck, playerHeadOrinLocalPos, circleLocalPos, ringIndex, playerBodyMeshRanderer,
          playerHeadMeshRanderer, textMeshsList, colorEnum, headParent, playerCollider, playerMove, isRopeway, isAddSpeed, furyTimer,
          currentEatCircle, isFury, ringBreakFXs, reduceRarticleSystems, isDesitionReduceCircle, waitReduceCircleCount)
    METHODS(ResetGame, AddCircleCount, ReduceCircleCount, StartAlph, SetTextMesh, ChangeMaterialColor, ChangeMaterial, GetCircleCount,
            GetCircleHeightAtLocal, GetCircleHeightAtWorld, GetPlayerHeight, GetPlayerHeightAtCount, ResetCirclePos, ResetCircleHeight,
            UpdateNeckIndex, ChangeFlyMovel, SetHeadParent, PlayerPause, PlayerResume, PlayAnim)
    METHODS(AddFury, UpdateFurye, ResetFurye, SeyPlayerIsFurye, GetPlayerIsFurye, PlayRingBreakFX, AddReduceParticlePrefab,
            UpdateBreakCircleColor, ChangeParticleMainColor, PlayColouredRibbon, ReduceCircleAtLast, ReduceCircleCountAtIndex,
            ReduceCircleAtDown)
    METHOD(ResetCircleZero, [](Ref<Self>) {})
    METHOD(FuryeChangeColor, [](Ref<Self>) {})
    METHOD(ChangeColor, [](Ref<Self>) {})
}

namespace SentorraMiniGame {

void PlayerInteraction::Awake() {
    suit_ = PlayerBody->GetComponentsInChildren<SkinnedMeshRenderer>(true);
    playerBodyMeshRanderer = suit_[0];
    playerHeadMeshRanderer = playerHead->GetComponent<MeshRenderer>();
    playerCollider = GetComponent<PlayerCollider>();
    playerMove = GetComponent<PlayerMove>();
    headNeck = playerHead->GetComponent<NeckMove>();
    playerHeadOrinLocalPos = playerHead->transform->localPosition();
    randomColorMaterial = randomColorMaterial->Copy();
}

void PlayerInteraction::ResetGame(ColorList materialsColors) {
    auto game = Game();
    ringIndex = game->GetBigOrSmall();
    transform->localPosition({});
    transform->localRotation({});
    game->playerState(PlayerState::Idle);

    for (auto& ring : circleMeshRenderers) DestroyNow(ring->object);
    circleMeshRenderers.clear();
    neckMoves.clear();
    playerHead->transform->localPosition(playerHeadOrinLocalPos);
    for (int i = 0; i < initialCircleCount; ++i) AddCircle();
    UpdateNeckIndex();
    ChangeMaterial(game->GetCircleMaterial(materialsColors[0]), materialsColors[0]);

    StopAllRoutines();
    playerMove->PlayAnim("A_Idle_Action");
    playerMove->ResetPlayerMove();
    playerCollider->ResetPlayerCollider();
    if (!circleMeshRenderers.empty()) circleLocalPos = circleMeshRenderers[0]->transform->localPosition();
    InitHeadParent();

    isFury = false;
    SeyPlayerIsFurye(false);
    game->SetFireImageAlpha(0.61f);
    furyTimer = 0;
    ResetFurye();
    ChangeFlyMovel(false);
    for (auto& effect : ringBreakFXs) UpdateBreakCircleColor(effect);
    for (auto& effect : reduceRarticleSystems) Destroy(effect->object);
    reduceRarticleSystems.clear();
    isDesitionReduceCircle = false;
    waitReduceCircleCount = 0;
}

// ---- gaining rings -------------------------------------------------------------------------------------------------------------

void PlayerInteraction::MoveHead(int rings) {
    auto head = playerHead->transform;
    head->localPosition(head->localPosition() - Vector3(circleHeight * float(rings), 0, 0));
}

void PlayerInteraction::AddCircle() {
    auto game = Game();
    if (!circleMeshRenderers.empty()) MoveHead(1);
    auto ring = Instantiate(circlePrefab[ringIndex], PlayerHeadTop->transform);
    ring->transform->localPosition(playerHead->transform->localPosition());
    ring->transform->localEulerAngles(game->GetBigOrSmall() ? Vector3(0, 90, 0) : Vector3(0, 0, 90));
    circleMeshRenderers.Add(ring->GetComponent<MeshRenderer>());
    circleMeshRenderers.Last()->sharedMaterial(playerHeadMeshRanderer->sharedMaterial());
    neckMoves.Add(ring->GetComponent<NeckMove>());
    game->SetCameralPos(circleHeight);
    game->UpdateCircleTextUI();
}

void PlayerInteraction::AddCircleCount(int count) {
    if (Bounded(count, 1000) <= 0) return;
    AddFury(count);
    PlayAudio(BGMNameEnum::EatCircle);
    StartRoutine(LightThenAdd(count));
}

// The new rings come when the light has passed the top.
Routine PlayerInteraction::LightThenAdd(int count) {
    for (int i = 0; i < GetCircleCount(); i += count) {
        for (int k = 0; k < count; ++k) Flash(i + k);
        co_await NextStep();
    }
    for (int k = 0; k < count; ++k) AddCircle();
    UpdateNeckIndex();
}

void PlayerInteraction::Flash(int ring) {
    if (ring < GetCircleCount() && neckMoves[ring]) neckMoves[ring]->playerNeckRing->StartAddCircleEmissive();
}

// ---- losing rings --------------------------------------------------------------------------------------------------------------

void PlayerInteraction::TakeRing(int i) {
    auto ring = circleMeshRenderers.Take(i);
    neckMoves.RemoveAt(i);
    PlayRingBreakFX(ring->transform->localPosition());
    Destroy(ring->object);
    if (GetCircleCount() <= 1) return;
    MoveHead(-1);
    Game()->SetCameralPos(-circleHeight);
}

void PlayerInteraction::ReduceCircleCount(int count, bool) {
    ResetFurye();
    for (; count > 0 && GetCircleCount(); --count) TakeRing(GetCircleCount() - 1);
    UpdateNeckIndex();
    Game()->UpdateCircleTextUI();
    if (GetCircleCount() || Game()->isArriveLastTarget) return;
    playerHead->transform->localPosition(playerHeadOrinLocalPos);
    StartRoutine(HoldHead());
    Game()->GameOver();
}
Routine PlayerInteraction::HoldHead() {
    for (float left = 1; left > 0 && playerMove->isStart; left -= Time::frameTime()) {
        playerHead->transform->localPosition({});
        co_await NextFrame();
    }
}

void PlayerInteraction::StartAlph() {
    playerMove->StopMoveIE();
    ResetCirclePos();
    playerMove->PlayerAnim->SetTrigger("HitTrigger");
}

// ---- the neck at rest ----------------------------------------------------------------------------------------------------------

float PlayerInteraction::GetCircleHeightAtWorld(int index) const {
    return PlayerHeadTop->transform->position().y + circleHeight * float(index);
}
float PlayerInteraction::GetPlayerHeight() const { return playerCollider->toRopewayHeight; }

void PlayerInteraction::ResetCirclePos() {
    for (int i = 0; i < GetCircleCount(); ++i) neckMoves[i]->transform->localPosition({-GetCircleHeightAtLocal(i), 0, 0});
    playerHead->transform->localPosition({-GetCircleHeightAtLocal(std::max(GetCircleCount() - 1, 0)), 0, 0});
}
void PlayerInteraction::ResetCircleHeight() {
    auto rest = [this](Ref<Transform> t, int i) {
        const Vector3 at = t->localPosition();
        t->localPosition({-GetCircleHeightAtLocal(i), at.y, at.z});
    };
    for (int i = 0; i < GetCircleCount(); ++i) rest(neckMoves[i]->transform, i);
    rest(playerHead->transform, std::max(GetCircleCount() - 1, 0));
}

void PlayerInteraction::UpdateNeckIndex() {
    const int count = GetCircleCount();
    if (!count) return;
    auto& curve = playerMove->curve = playerMove->animationCurve;
    for (int i = 0; i < count; ++i) {
        neckMoves[i]->SetIndex(i, curve.Evaluate(float(count - i) / float(count)));
        neckMoves[i]->limitDistance = count <= 64 ? 0.35f : 0.2f;
    }
    headNeck->SetIndex(count - 1, curve.Evaluate(3.f / float(count)));
}

// ---- numbers and colours -------------------------------------------------------------------------------------------------------

void PlayerInteraction::SetTextMesh(int content) {
    if (!GetCircleCount()) return;
    const Color color = content < 0 ? Color(1, 0, 0) : Color(1, 1, 1);
    auto free = std::ranges::find_if(textMeshsList, [](auto& popup) { return !popup->object->activeSelf(); });
    auto popup = free != textMeshsList.end() ? *free : Instantiate(textMeshPrefab, textMeshParent)->GetComponent<class SetTextMesh>();
    if (free == textMeshsList.end()) textMeshsList.Add(popup);
    popup->object->SetActive(true);
    popup->SetTextColor(color);
    popup->SetText(content);
}

void PlayerInteraction::ChangeMaterialColor(MaterialsColorEnum color) {
    ChangeMaterial(isFury ? randomColorMaterial : Game()->GetCircleMaterial(color), color);  // after the fury the new colour shows
}
void PlayerInteraction::ChangeMaterial(Ref<Material> material, MaterialsColorEnum color) {
    colorEnum = color;
    for (auto& ring : circleMeshRenderers) ring->sharedMaterial(material);
    for (auto& effect : ringBreakFXs) {
        effect->sharedMaterial(material);
        ChangeParticleMainColor(effect, Game()->GetColor(color));
    }
    playerHeadMeshRanderer->sharedMaterial(material);
    for (auto& part : suit_) part->sharedMaterials = List<Ref<Material>>(part->sharedMaterials.size(), material);
    flyFbx->sharedMaterials = playerBodyMeshRanderer->sharedMaterials;
}

// ---- on a ropeway --------------------------------------------------------------------------------------------------------------

void PlayerInteraction::InitHeadParent() {
    if (!headParent) headParent = CreateObject("HeadParent", transform)->transform;
    headParent->SetParent(transform);
    headParent->SetPlace(playerHead->transform->position(), {});
}
void PlayerInteraction::SetHeadParent() {
    const Vector3 head = playerHead->transform->position();
    headParent->SetParent(Game()->gameParent);
    headParent->position({0, head.y, head.z});
    transform->SetParent(headParent);
    transform->localRotation({});
    transform->localPosition({0, transform->localPosition().y - 0.7f, 0});
}
void PlayerInteraction::ChangeFlyMovel(bool isfly) {
    PlayerBody->SetActive(!isfly);
    flyFbx->object->SetActive(isfly);
}

void PlayerInteraction::PlayerPause() { PlayAnim("A_Idle_Action"); }
void PlayerInteraction::PlayerResume() { playerMove->SetAnimator("isWalk", true); }
void PlayerInteraction::PlayAnim(const std::string& animName) { playerMove->PlayAnim(animName); }

}
