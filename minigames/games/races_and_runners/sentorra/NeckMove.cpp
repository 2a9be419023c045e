#include "minigames/games/races_and_runners/sentorra/NeckMove.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::PlayerNeekRing, Component) {
    FIELDS(bigTime, particleSystems)
    STATE(bigTimer, mesh, isEmissive, isStay)
    METHODS(StartAddCircleEmissive, SetEmissiveStay)
}
DESCRIBE(SentorraMiniGame::NeckMove, Component) {
    STATE(index, curveValue, limitDistance, isfar, temp, isArrive, playerNeckRing)
    METHODS(SetIndex, SetMove, Check, StopMove)
}

namespace SentorraMiniGame {

// ---- a ring --------------------------------------------------------------------------------------------------------------------

bool NeckMove::Check() {
    const Vector3 at = transform->localPosition();
    const float limit = curveValue * limitDistance * float(index);
    if (!(isfar = std::fabs(at.z) > limit)) return false;
    temp = Sign(at.z);
    transform->localPosition({-Game()->playerInteraction->GetCircleHeightAtLocal(index), at.y, temp * limit});
    return true;
}

static Color LightOf(Color emission) {
    float hue, saturation, value;
    emission.ToHSV(hue, saturation, value);
    return Color::FromHSV(hue, 0.56f, 1);
}

void PlayerNeekRing::Shine(Color emission) {
    PropertyBlock light;
    light.SetColor("_EmissionColor", emission);
    mesh->SetPropertyBlock(light);
}

void PlayerNeekRing::Start() {
    if (!particleSystems.empty()) {
        particleSystems[0]->startColor = Game()->GetPlayerColor();
        particleSystems[0]->Play();
    }
    StartRoutine(ShineAtFirst());
}
Routine PlayerNeekRing::ShineAtFirst() {
    const Color calm = Game()->GetPlayerEmissiveColor(), light = LightOf(calm);
    for (bigTimer = 0; bigTimer < bigTime; bigTimer += Time::frameTime()) {
        Shine(Color::Lerp(light, calm, bigTimer / bigTime));
        co_await NextFrame();
    }
    Calm();
}

void PlayerNeekRing::StartAddCircleEmissive() {
    if (!isEmissive && !isStay) StartRoutine(Flash());
}
Routine PlayerNeekRing::Flash() {
    isEmissive = true;
    Shine(LightOf(Game()->GetPlayerEmissiveColor()));
    co_await NextStep();
    Calm();
    isEmissive = false;
}
void PlayerNeekRing::SetEmissiveStay() {
    isStay = true;
    Shine(LightOf(Game()->GetPlayerEmissiveColor()));
}

// ---- the neck as a whole -------------------------------------------------------------------------------------------------------

void PlayerMove::HeadFollows() {
    auto& rings = playerInteraction->neckMoves;
    if (!rings.empty()) playerInteraction->playerHead->transform->localPosition(rings.Last()->transform->localPosition());
}

void PlayerMove::SetQ(float distance) {
    auto& rings = playerInteraction->neckMoves;
    if (distance == 0 || rings.empty()) return;
    circleStartMoveTimer = 0;
    circleMove_Index = std::min(rings.count() - 1, 10);
    const float behind = rings[circleMove_Index]->transform->position().x - transform->position().x;
    if (!isMax && std::fabs(behind) > 2) StartRoutine(SlowDown());
    for (int i = 1; i < rings.count(); ++i) {
        rings[i]->SetMove(circleSpeed * distance);
        rings[i]->Check();
    }
    HeadFollows();
    preHeadLocPos = transform->localPosition().x;
}

// For a moment the neck may lean out further.
Routine PlayerMove::SlowDown() {
    auto& rings = playerInteraction->neckMoves;
    isMax = true;
    const float side = rings.Last()->transform->position().x > transform->position().x ? 0.1f : -0.1f;
    const float wider = 0.12f / float(rings.count());
    for (float left = 0.2f; left > 0; left -= Time::frameTime()) {
        for (int i = 1; i < rings.count(); ++i) {
            rings[i]->limitDistance += wider;
            rings[i]->SetMove(side * 2 * float(rings[i]->index) / float(rings.count()));
            rings[i]->Check();
        }
        HeadFollows();
        co_await NextFrame();
    }
    playerInteraction->UpdateNeckIndex();  // and no further, however many rings there are by now
    isMax = false;
}

void PlayerMove::StartMove() {
    if (!Running(straightening_)) straightening_ = StartRoutine(Straighten());
}

// From the bottom up, the higher the slower.
Routine PlayerMove::Straighten() {
    auto& rings = playerInteraction->neckMoves;
    for (auto& ring : rings) ring->isArrive = false;
    isStartMove = true;
    int settled = 0;
    while (isStartMove && !rings.empty()) {
        const Vector3 runner = transform->position();
        for (int i = 0; i < rings.count(); ++i) {
            auto ring = rings[i]->transform;
            float x = ring->position().x;
            isStartMove = std::fabs(x - runner.x) > 0.02f;
            if (isStartMove) x = Lerp(x, runner.x, std::max(0.3f, 1 - 0.02f * float(i - settled)) * moveSpeed * Time::fixedStep());
            else {
                x = runner.x;
                rings[i]->isArrive = true;
                settled = i;
            }
            ring->position({x, playerInteraction->GetCircleHeightAtWorld(i), runner.z});
            rings[i]->Check();
        }
        HeadFollows();
        co_await NextStep();
    }
    isStartMove = false;
    playerInteraction->ResetCircleHeight();
}

void PlayerMove::StartResumeAtRopeway() {
    isStartMove = false;
    StopRoutine(gathering_);
    gathering_ = StartRoutine(Gather());
}

// Into a straight column, from the top down.
Routine PlayerMove::Gather() {
    auto& rings = playerInteraction->neckMoves;
    List<Vector3> from;
    for (auto& ring : rings) from.Add(ring->transform->position());
    const float earlier = 0.5f / float(std::max(from.count(), 1));
    for (float left = 1;; left -= 5 * Time::fixedStep()) {
        for (int i = 0; i < std::min(rings.count(), from.count()); ++i) {
            const Vector3 column(transform->position().x, playerInteraction->GetCircleHeightAtWorld(i), transform->position().z);
            rings[i]->transform->position(Vector3::Lerp(column, from[i], left - earlier * float(i)));
        }
        HeadFollows();
        if (left <= 0) co_return;
        co_await NextStep();
    }
}

}
