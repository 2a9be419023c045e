#include "engine/math/usable.h"
#include "minigames/games/races_and_runners/sentorra/NeckMove.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

// The runner's fury, its effects, and its payments at the walls.
namespace SentorraMiniGame {

// ---- fury ----------------------------------------------------------------------------------------------------------------------

void PlayerInteraction::AddFury(int count) {
    if (isFury) return;
    currentEatCircle += count;
    UpdateFurye();
}
void PlayerInteraction::ResetFurye() {
    currentEatCircle = 0;
    UpdateFurye();
}
void PlayerInteraction::UpdateFurye() {
    if (isFury || Game()->level < 20 || needEatCirent <= 0) return;
    Game()->SetFuryPrograssBar(float(currentEatCircle) / float(needEatCirent));
    if (currentEatCircle < needEatCirent) return;
    currentEatCircle = 0;
    StartRoutine(Fury());
}

void PlayerInteraction::SeyPlayerIsFurye(bool val) {
    playerFury->SetActive(val);
    if (val) StartRoutine(FuryColors());
}

Routine PlayerInteraction::Fury() {
    auto game = Game();
    isFury = true;
    SeyPlayerIsFurye(true);
    game->SetFireImageAlpha(1);
    game->PlayFuryeMaskAnim();
    for (furyTimer = furyTime; furyTimer > 0; furyTimer -= Time::frameTime()) {
        game->SetFuryPrograssBar(furyTimer / furyTime);
        co_await NextFrame();
    }
    playerMove->ResetPlayerMoveSpeed();
    game->SetFuryPrograssBar(0);
    game->SetFireImageAlpha(0.61f);
    co_await Seconds(0.2f);
    SeyPlayerIsFurye(false);
    isFury = false;
}

// From one colour to the next: by turns to the first of the one list, and on through the other.
Routine PlayerInteraction::FuryColors() {
    auto game = Game();
    auto &bright = game->furyeColors1, &deep = game->furyeColors2, &glow = game->furyeColorsEmissive;
    auto wrapped = [&bright](int i) { return i < bright.count() ? i : 1; };
    auto material = randomColorMaterial;
    int next = wrapped(int(colorEnum) + 1);
    const int first = wrapped(int(colorEnum));
    Color from = deep[first], to = bright[first];
    material->SetColor("_EmissionColor", glow[first]);
    bool away = false;  // from the list's first colour
    float progress = 0;
    ChangeMaterial(material, colorEnum);
    for (; isFury; co_await NextFrame()) {
        material->color(Color::Lerp(from, to, progress));
        progress += Time::frameTime() / (away ? 0.5f : changeColorTime);
        if (progress < 1) continue;
        progress = 0;
        away = !away;
        if (away) next = wrapped(next + 1);
        from = to;
        to = away ? deep[next] : bright[0];
        material->SetColor("_EmissionColor", glow[away ? next : 0]);
    }
    ChangeMaterial(game->GetCircleMaterial(colorEnum), colorEnum);
}

// ---- effects -------------------------------------------------------------------------------------------------------------------

static Ref<ParticleSystem> AddEffect(List<Ref<ParticleSystem>>& pool, Ref<Template> prefab, Ref<SceneObject> anchor) {
    pool.Add(Instantiate(prefab, anchor->transform)->GetComponent<ParticleSystem>());
    return pool.Last();
}

void PlayerInteraction::PlayRingBreakFX(Vector3 locPos) {
    auto free = std::ranges::find_if(ringBreakFXs, [](auto& effect) { return !effect->isPlaying(); });
    const bool isNew = free == ringBreakFXs.end();
    auto effect = isNew ? AddEffect(ringBreakFXs, ringBreakFXPrefab, PlayerHeadTop) : *free;
    if (isNew) UpdateBreakCircleColor(effect);
    effect->transform->localPosition(locPos);
    effect->Play();
}
void PlayerInteraction::UpdateBreakCircleColor(Ref<ParticleSystem> breakCircle) {
    breakCircle->sharedMaterial(Game()->GetCircleMaterial(colorEnum));
    for (auto& part : breakCircle->GetComponentsInChildren<ParticleSystem>(true))
        ChangeParticleMainColor(part, Game()->GetColor(colorEnum));
}
void PlayerInteraction::ChangeParticleMainColor(Ref<ParticleSystem> breakCircle, Color color) { breakCircle->startColor = color; }

void PlayerInteraction::AddReduceParticlePrefab(Vector3 locPos) {
    constexpr int Most = 11;
    auto& pool = reduceRarticleSystems;
    auto free = std::ranges::find_if(pool, [](auto& effect) { return !effect->object->activeSelf(); });
    if (free == pool.end() && pool.count() >= Most) return;
    auto effect = free != pool.end() ? *free : AddEffect(pool, reduceParticle, PlayerHeadTop);
    effect->GetComponent<ParticleSystemCallBack>()->SetColor(Game()->GetColor(colorEnum));
    effect->transform->localPosition(locPos);
    effect->object->SetActive(true);
    effect->Play();
}

// ---- paying --------------------------------------------------------------------------------------------------------------------

void PlayerInteraction::ReduceCircleAtLast(int count) {
    waitReduceCircleCount += Bounded(count);
    Game()->UpdateCircleTextUIAtCount(std::max(GetCircleCount() - count, 0));
    if (!isDesitionReduceCircle) StartRoutine(Pay());
}

Routine PlayerInteraction::Pay() {
    isDesitionReduceCircle = true;
    StartRoutine(PayingLights());
    const int block = Game()->desitionNeedCount;
    for (int index = block - 1; waitReduceCircleCount > 0;) {
        if (GetCircleCount()) ReduceCircleCountAtIndex(1, index);
        --waitReduceCircleCount;
        if (--index < 0) {
            index = block - 1;
            for (auto& effect : reduceRarticleSystems) {
                effect->object->SetActive(true);
                effect->time(0);
                effect->Play();
            }
        }
        for (int step = 0; step < 3; ++step) co_await NextStep();
    }
    isDesitionReduceCircle = false;
}

Routine PlayerInteraction::PayingLights() {
    const int pause = 2 * Game()->desitionNeedCount;
    for (int left = pause; waitReduceCircleCount > 0; co_await NextStep())
        if (--left <= 0) {
            left = pause;
            StartRoutine(LightDown());
        }
}
Routine PlayerInteraction::LightDown() {
    int flashed = 0;
    for (int i = std::min(GetCircleCount() - 1, 40); i >= 0 && flashed < GetCircleCount() - 1; --i, ++flashed) {
        Flash(i);
        co_await NextStep();
    }
}

void PlayerInteraction::ReduceCircleCountAtIndex(int count, int index) {
    ResetFurye();
    for (; count > 0 && GetCircleCount(); --count) ReduceCircleAtDown(index);
    UpdateNeckIndex();
    ResetCircleHeight();
}
void PlayerInteraction::ReduceCircleAtDown(int index) {
    const int top = GetCircleCount() - 1;
    if (top < 0) return;
    const int i = Clamp(index, 0, top);
    AddReduceParticlePrefab(circleMeshRenderers[i]->transform->localPosition());
    TakeRing(i);
    if (!GetCircleCount() && !Game()->isArriveLastTarget) MoveHead(-1);
}

}
