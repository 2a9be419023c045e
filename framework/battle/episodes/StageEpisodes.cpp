#include "framework/battle/episodes/StageEpisodes.h"
#include "engine/animation/animator.h"
#include "engine/animation/director.h"
#include "engine/core/clock.h"
#include "engine/draw/renderer.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/cards/CardUtility.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/battle/stage/CameraRigController.h"

DESCRIBE(Dravo::Battle::EpisodeHighLight, Dravo::Battle::Episode) {
    FIELDS(IsHighLight, caster, targetRole, isChanging, originGrayRote, targetGrayRote, GrayColor, onShinningAction)
    METHODS(ActiveHighLight, DeactiveHighLight, SetGrayCard)
}
DESCRIBE(Dravo::Battle::EpisodeBlackMask, Dravo::Battle::Episode) {
    FIELDS(res, targets, timeline, playTime, targetNodes)
    METHODS(BindDirector, SetNode, SetupStencil)
}
DESCRIBE(Dravo::Battle::EpisodeDim::Operation) { VALUES(Unknown, Dim, Light) }
DESCRIBE(Dravo::Battle::EpisodeDim, Dravo::Battle::Episode) {
    FIELDS(caster, targetIdList, operation, hudCanvas)
    STATE(operationHandler)
    METHODS(SetTargetsDim, SetTargetsLight, ResetCardSortingLayer, GetOrCreateHudCanvas, SetHudCanvasActive)
}
DESCRIBE(Dravo::Battle::EpisodeRevive, Dravo::Battle::Episode) { FIELDS(caster, targetIdList) }
DESCRIBE(Dravo::Battle::EpisodeCountDamage, Dravo::Battle::Episode) { FIELDS(caster, from, damage, skillId) }

namespace Dravo::Battle {

// ---- the highlight -------------------------------------------------------------------------------------------------------------

void EpisodeHighLight::Play(bool main) {
    REPLACEABLE(Play, main);
    targetRole = Actor(caster);
    if (!targetRole) return;
    isChanging = true;
    IsHighLight ? ActiveHighLight() : DeactiveHighLight();
}

void EpisodeHighLight::ActiveHighLight() {
    REPLACEABLE(ActiveHighLight);
    originGrayRote = 0;
    targetGrayRote = 1;
    SetGrayCard(targetRole->card(), 0);  // another highlight may still be on
    if (const auto card = targetRole->card(); card && card->animator) card->animator->SetTrigger("SkillStart");
    if (player->cameraRigController) player->cameraRigController->SkillFouces(targetRole);
}

void EpisodeHighLight::DeactiveHighLight() {
    REPLACEABLE(DeactiveHighLight);
    originGrayRote = 1;
    targetGrayRote = 0;
}

bool EpisodeHighLight::IsPlaying() {
    REPLACEABLE(IsPlaying);
    constexpr float speed = 5, nearEnough = 0.01f;
    if (!isChanging) return false;
    originGrayRote = Lerp(originGrayRote, targetGrayRote, Time::frameTime() * speed);
    if (std::abs(originGrayRote - targetGrayRote) < nearEnough) {
        originGrayRote = targetGrayRote;
        isChanging = false;
    }
    ShowGray(originGrayRote);
    return isChanging;
}

void EpisodeHighLight::ShowGray(float grayness) {
    constexpr float darkening = 0.7f;
    if (!player) return;
    for (auto& [id, role] : BattlePlayer::Roles(player->roles))
        if (role != targetRole) SetGrayCard(role->card(), grayness);
    const float brightness = 1 - darkening * grayness;
    player->backgroundLoader->SetColor({brightness, brightness, brightness});
}

void EpisodeHighLight::SetGrayCard(Ref<Card> card, float grayness) {
    REPLACEABLE(SetGrayCard, card, grayness);
    if (card) card->SetGrayness(grayness);
}

void EpisodeHighLight::Stop() {
    REPLACEABLE(Stop);
    ShowGray(0);
    isChanging = false;
    StopAll({onShinningAction});
}

void EpisodeHighLight::Clear() {
    REPLACEABLE(Clear);
    Stop();
    // A fighter that the same clearing has just unloaded has no path any more, and isn't missing. The line is ordinary, as a battle
    // may be left while it loads.
    if (player)
        for (auto& [id, role] : BattlePlayer::Roles(player->roles))
            if (role != targetRole && !role->card() && !role->res.empty()) LogOrdinaryError(Format("找不到对象{}", id));
    Recycle({onShinningAction});
    Episode::Clear();
}

bool EpisodeHighLight::ShouldWait() {
    REPLACEABLE(ShouldWait);
    return true;
}
bool EpisodeHighLight::ValidateEarlyPlay(Ref<Episode> next) {
    REPLACEABLE(ValidateEarlyPlay, next);
    return false;
}
void EpisodeHighLight::AppendSubEpisode(Ref<Episode> episode, int segment) {
    REPLACEABLE(AppendSubEpisode, episode, segment);
    episode->parent = this;
    onShinningAction = episode;
}
void EpisodeHighLight::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
    CollectAll({onShinningAction}, list);
}

// ---- the black mask ------------------------------------------------------------------------------------------------------------

void EpisodeBlackMask::Load() {
    REPLACEABLE(Load);
    waitResourceLoad = false;
    if (res.empty()) return;
    loadStartTime = float(Time::realTime());
    Fetch<TimelineAsset>(res, [this](Ref<TimelineAsset> loaded) {
        if (!timeline) timeline = loaded;
        if (!timeline) LogError("Black mask load ERROR! Assets is null :" + res);
    });
}
bool EpisodeBlackMask::IsLoaded() {
    REPLACEABLE(IsLoaded);
    return res.empty() || timeline;
}
void EpisodeBlackMask::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}
std::string EpisodeBlackMask::GetResourceName() {
    REPLACEABLE(GetResourceName);
    return res;
}
double EpisodeBlackMask::GetDuration() {
    REPLACEABLE(GetDuration);
    return 0;
}

void EpisodeBlackMask::Play(bool main) {
    REPLACEABLE(Play, main);
    playTime = Time::appTime();
    if (timeline && player->PlayOn(player->eventDirector, timeline, [this](auto director, auto asset) { BindDirector(director, asset); }))
        SetNode();
}

void EpisodeBlackMask::BindDirector(Ref<TimelineDirector> director, Ref<TimelineAsset> asset) {
    REPLACEABLE(BindDirector, director, asset);
    for (auto& output : asset->Outputs()) director->SetBinding(output.sourceTrack, player);
}

// A master and its summoned unit are seen together or not at all.
void EpisodeBlackMask::SetNode() {
    REPLACEABLE(SetNode);
    for (auto& role : player->AllRoles()) Mark(role, false);
    for (const uint32_t id : ActorIds(targets)) {
        if (const auto role = Actor(id))
            for (auto& shown : {role, role->summoned, role->master}) Mark(shown, true);
    }
}

void EpisodeBlackMask::Mark(const Ref<Role>& role, bool visible) {
    if (!role || !role->card()) return;
    targetNodes = role->node;
    const int flag = player->blackMaskFlag;
    if (visible) SetupStencil(role->card()->materials, flag, 0, flag, Stencil::Equal, Stencil::Replace);
    else SetupStencil(role->card()->materials, 1, 0, flag, Stencil::Disabled, Stencil::Zero);
}

void EpisodeBlackMask::SetupStencil(const Materials& materials, int stencilID, int readMask, int writeMask, int campFunc, int CampOp) {
    REPLACEABLE_STATIC(SetupStencil, materials, stencilID, readMask, writeMask, campFunc, CampOp);
    for (auto& [layer, some] : materials)
        for (auto& material : some) CardUtility::SetupMaterialStencil(material, stencilID, readMask, writeMask, campFunc, CampOp);
}

// ---- dimming -------------------------------------------------------------------------------------------------------------------

EpisodeDim::EpisodeDim() { SetHandlers(); }

void EpisodeDim::SetHandlers() {
    auto calling = [this](void (EpisodeDim::*method)(bool)) {
        return [self = alive, method](bool immediately) {
            if (*self) (**self.*method)(immediately);
        };
    };
    operationHandler = {{Operation::Unknown, [](bool) { LogWarning("未正确设置 operation"); }},
                        {Operation::Dim, calling(&EpisodeDim::SetTargetsDim)},
                        {Operation::Light, calling(&EpisodeDim::SetTargetsLight)}};
}

void EpisodeDim::Play(bool main) {
    REPLACEABLE(Play, main);
    operationHandler[operationHandler.contains(operation) ? operation : Operation::Unknown].Try(false);
}
void EpisodeDim::Stop() {
    REPLACEABLE(Stop);
    if (operation != Operation::Dim) SetTargetsDim(false);
}
void EpisodeDim::Clear() {
    REPLACEABLE(Clear);
    operation == Operation::Dim ? Stop() : SetTargetsDim(true);
    Episode::Clear();
    SetHandlers();
}
void EpisodeDim::CollectLoadingTask(LoadingTasks& list) {
    REPLACEABLE(CollectLoadingTask, list);
    list.Add(this);
}

void EpisodeDim::SetTargetsDim(bool bImmediately) {
    REPLACEABLE(SetTargetsDim, bImmediately);
    if (!bImmediately && player && player->hub && player->hub->object->active()) player->hub->StartRoutine(DelayDim());
}
Routine EpisodeDim::DelayDim() {
    REPLACEABLE_ROUTINE(DelayDim);
    co_await EndOfFrame();
}
void EpisodeDim::SetTargetsLight(bool bImmediately) { REPLACEABLE(SetTargetsLight, bImmediately); }
void EpisodeDim::ResetCardSortingLayer() { REPLACEABLE(ResetCardSortingLayer); }

Ref<Canvas> EpisodeDim::GetOrCreateHudCanvas(uint32_t roleId, Ref<BattleHud> hud, bool create) {
    REPLACEABLE(GetOrCreateHudCanvas, roleId, hud, create);
    if (hudCanvas.contains(roleId)) return hudCanvas[roleId];
    if (const auto own = hud->GetComponent<Canvas>(); own || !create) return own;
    const auto canvas = hudCanvas[roleId] = hud->object->AddComponent<Canvas>();
    canvas->overrideSorting = true;
    canvas->sortingLayer = SortingLayer("HudLayer1");
    canvas->enabled(false);
    return canvas;
}

bool EpisodeDim::SetHudCanvasActive(uint32_t roleId, bool enabled, Ref<BattleHud> hud) {
    REPLACEABLE(SetHudCanvasActive, roleId, enabled, hud);
    const auto canvas = GetOrCreateHudCanvas(roleId, hud, enabled);
    if (!canvas) return false;
    canvas->enabled(true);
    canvas->sortingLayer = SortingLayer(enabled ? "HudLayer1" : "Hud");
    return true;
}

// ---- revivals and damage -------------------------------------------------------------------------------------------------------

void EpisodeRevive::Play(bool main) {
    REPLACEABLE(Play, main);
    const BattlePlayer::Interruption over(player);
    for (const uint32_t id : ActorIds(targetIdList))
        if (const auto role = Actor(id); role && !over) role->NotifyRevive();
}

void EpisodeCountDamage::Play(bool main) {
    REPLACEABLE(Play, main);
    BattleEvent::Raise(BattleEvent::OnBattleHpChange, damage, from, caster, skillId);
}

}
