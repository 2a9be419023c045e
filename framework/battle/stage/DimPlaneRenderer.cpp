/*
 * Fades a dark plane in and out and moves lit actors to another sorting layer. SetDimPlaneActive
 * sets the goal in dimPlaneInfo, a static record shared by all renderers, and either jumps there
 * or starts UpdateDimPlane, which reads the record anew each frame. Actors enter through
 * AddDimObject; ResetSortingLayer picks the layer for each from the player's lightTargetsSet and
 * the state of the fade. SetBattlePlayer must come first, as both the plane and the lit actors are
 * looked up through the player.
 */
#include "framework/battle/stage/DimPlaneRenderer.h"
#include "engine/core/clock.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/core/Config.h"
#include "framework/core/Routines.h"

DESCRIBE(Dravo::Battle::DimPlaneConfig, engine::Component) { FIELDS(initColor, maxAlpha, minAlpha, fadeDuration, deltaTime) }
DESCRIBE(Dravo::Battle::DimPlaneInfo) {
    STATE(costTime, duration, deltaTime, targetAlpha, orgAlpha, animationCoroutine, bEnabled, dimPlaneConfig)
}
DESCRIBE(Dravo::Battle::DimPlaneRenderer::DimRendererInfo) {
    FIELDS(roleId, rootObj, dimSortingLayerName, dimPlaneRenderer, sortingLayerNameSet, renderers, isLight)
    METHODS(InitRendererData, ResetSortingLayer)
}
DESCRIBE(Dravo::Battle::DimPlaneRenderer, engine::Component) {
    FIELDS(player, dimPlaneRenderer)
    STATE(animationCompleteAction, dimRendererSet)
    STATICS(dimPlaneInfo)
    METHODS(SetBattlePlayer, AddDimObject, RemoveDimObject, GetDimPlaneRenderer, IsDim, IsFading, SetDimPlaneActive, ResetSortingLayer,
            AddAnimationCompleteAction, RemoveAnimationCompleteAction, Clear)
    ROUTINES(UpdateDimPlane)
}

namespace Dravo::Battle {

SharedRef<DimPlaneInfo> DimPlaneRenderer::dimPlaneInfo = std::make_shared<DimPlaneInfo>();

static bool DimmingIsOff() { return !Base::Config::EnableDimEffect; }

static void ShowPlane(const Ref<Renderer>& plane, bool shown) {
    plane->enabled(shown);
    // Hiding only disables the renderer, but Clear switches the whole object off, so showing has
    // to wake that too.
    if (shown) plane->object->SetActive(true);
}

void DimPlaneRenderer::DimRendererInfo::InitRendererData() {
    REPLACEABLE(InitRendererData);
    // The names are read once, before the first change of layer; read again from a lit actor, they
    // would hold dimSortingLayerName, and its own would be lost.
    if (!renderers.empty()) return;
    renderers = rootObj->GetComponentsInChildren<Renderer>();
    sortingLayerNameSet.clear();
    for (auto& renderer : renderers) sortingLayerNameSet.Add(renderer->sortingLayerName);
}

void DimPlaneRenderer::DimRendererInfo::ResetSortingLayer(bool forceDim, const Ref<BattlePlayer>& player) {
    REPLACEABLE(ResetSortingLayer, forceDim, player);
    if (DimmingIsOff() || !rootObj || !dimPlaneRenderer || !player) return;
    InitRendererData();
    // An actor that leaves lightTargetsSet during a fade stays lit until the fade ends, so it
    // doesn't sink behind a plane that is still in sight. forceDim overrules both conditions.
    const bool lit = (player->lightTargetsSet.Contains(roleId) || (isLight && dimPlaneRenderer->IsFading())) && !forceDim;
    if (std::exchange(isLight, lit) == lit) return;
    for (int i = 0; i < renderers.count(); ++i)
        if (renderers[i]) renderers[i]->sortingLayerName = lit ? dimSortingLayerName : sortingLayerNameSet[i];
}

void DimPlaneRenderer::SetBattlePlayer(const Ref<BattlePlayer>& battlePlayer) {
    REPLACEABLE(SetBattlePlayer, battlePlayer);
    player = battlePlayer;
}

void DimPlaneRenderer::AddDimObject(const SharedRef<DimRendererInfo>& info) {
    REPLACEABLE(AddDimObject, info);
    if (DimmingIsOff()) return;
    if (!info->rootObj) return LogError("AddDimObject rootObj不能为空");
    dimRendererSet[info->rootObj] = info;
    info->ResetSortingLayer(false, player);
}

void DimPlaneRenderer::RemoveDimObject(const Ref<SceneObject>& obj) {
    REPLACEABLE(RemoveDimObject, obj);
    if (DimmingIsOff()) return;
    if (auto entry = dimRendererSet.extract(obj)) entry.mapped()->ResetSortingLayer(false, player);
}

Ref<Renderer> DimPlaneRenderer::GetDimPlaneRenderer() {
    REPLACEABLE(GetDimPlaneRenderer);
    if (dimPlaneRenderer || !player) return dimPlaneRenderer;
    if (auto plane = player->transform->Find("DimPlane")) return dimPlaneRenderer = plane->GetComponent<Renderer>();
    LogError("在子节点中未找到 DimPlane 节点，请手动创建");
    return nullptr;
}

bool DimPlaneRenderer::IsDim() {
    REPLACEABLE(IsDim);
    return dimPlaneInfo->bEnabled;
}

bool DimPlaneRenderer::IsFading() {
    REPLACEABLE(IsFading);
    return Running(dimPlaneInfo->animationCoroutine);
}

// Runs while the record has no config, so once until Clear makes a new record; only then does the
// plane's colour go back to initColor.
void DimPlaneRenderer::Configure(const Ref<Renderer>& plane) {
    if (!plane->GetComponent<DimPlaneConfig>()) LogError("DimPlane节点未能找到 DimPlaneConfig 组件");
    const auto config = dimPlaneInfo->dimPlaneConfig = plane->object->NeedComponent<DimPlaneConfig>();
    dimPlaneInfo->duration = config->fadeDuration;
    dimPlaneInfo->deltaTime = config->deltaTime;
    if (auto sprite = As<SpriteRenderer>(plane)) dimPlaneInfo->orgAlpha = (sprite->color = config->initColor).a;
}

bool DimPlaneRenderer::SetDimPlaneActive(bool bEnabled, bool bImmediately, const Action& fadeCallback) {
    REPLACEABLE(SetDimPlaneActive, bEnabled, bImmediately, fadeCallback);
    if (DimmingIsOff()) return false;
    AddAnimationCompleteAction(fadeCallback);
    const auto fade = dimPlaneInfo;
    if (bEnabled == fade->bEnabled && IsFading()) {
        fade->costTime = 0;
        return true;
    }
    const auto plane = GetDimPlaneRenderer();
    if (!plane) return false;
    fade->bEnabled = bEnabled;
    fade->costTime = 0;
    if (!fade->dimPlaneConfig) Configure(plane);
    fade->targetAlpha = bEnabled ? fade->dimPlaneConfig->maxAlpha : fade->dimPlaneConfig->minAlpha;

    const auto sprite = As<SpriteRenderer>(plane);
    if (bImmediately) {
        // The handle is emptied so that IsFading is false below; otherwise actors that are no
        // longer targets would stay lit.
        engine::StopRoutine(std::exchange(fade->animationCoroutine, nullptr));
        ShowPlane(plane, bEnabled);
        if (sprite) sprite->color.a = fade->targetAlpha;
        ResetSortingLayer(false);
        return true;
    }
    if (!sprite) LogError("DimPlane 节点没有 SpriteRenderer 组件");
    // Starting from the present alpha lets a fade turn without a jump: turned at 0.375 on the way
    // to 0.75, it goes from there to 0 in a full duration. A routine that already runs needs only
    // these new numbers.
    fade->orgAlpha = sprite ? sprite->color.a : 0;
    if (IsFading()) {
        if (bEnabled) ResetSortingLayer(false);  // it turns round, perhaps for others than before
    } else if (fade->orgAlpha != fade->targetAlpha) {
        fade->animationCoroutine = StartRoutine(UpdateDimPlane(sprite));
    }
    return true;
}

Routine DimPlaneRenderer::UpdateDimPlane(Ref<SpriteRenderer> spriteRenderer) {
    REPLACEABLE_ROUTINE(UpdateDimPlane, spriteRenderer);
    // Clear puts a new record in place; this routine keeps to the one it began with.
    const auto fade = dimPlaneInfo;
    // The wait lets SetDimPlaneActive store the handle before it is emptied below.
    co_await EndOfFrame();
    const auto plane = GetDimPlaneRenderer();
    if (plane) ShowPlane(plane, true);
    if (fade->bEnabled) ResetSortingLayer(false);
    // The exact comparison does end, because the last step assigns targetAlpha itself. With a
    // duration of 0.2 and a deltaTime of 1/60 that takes about 12 frames at time scale 1 and about
    // 6 at 2; at 0 the count stands still. A duration of 0 is over at once, before anything is
    // divided by it.
    while (spriteRenderer && spriteRenderer->color.a != fade->targetAlpha) {
        fade->costTime += fade->deltaTime * Time::timeScale();
        const bool over = fade->costTime >= fade->duration;
        spriteRenderer->color.a = over ? fade->targetAlpha : Lerp(fade->orgAlpha, fade->targetAlpha, fade->costTime / fade->duration);
        if (!over) co_await NextFrame();
    }
    // IsFading has to be false before the last ResetSortingLayer, which now drops the actors that
    // only the fade kept lit.
    fade->animationCoroutine = nullptr;
    if (plane) ShowPlane(plane, fade->bEnabled);
    // The event is emptied before it is called, so what a callback adds waits for the next fade.
    std::exchange(animationCompleteAction, {})();
    ResetSortingLayer(false);
}

void DimPlaneRenderer::ResetSortingLayer(bool foceDim) {
    REPLACEABLE(ResetSortingLayer, foceDim);
    if (DimmingIsOff()) return;
    // The loop runs over a copy, so dimRendererSet may change meanwhile.
    for (auto& [root, info] : std::map(dimRendererSet)) info->ResetSortingLayer(foceDim, player);
}

void DimPlaneRenderer::AddAnimationCompleteAction(const Action& callback) {
    REPLACEABLE(AddAnimationCompleteAction, callback);
    const bool known = std::ranges::any_of(animationCompleteAction.handlers, [&](auto& other) { return other.Equals(callback); });
    if (!DimmingIsOff() && !known) animationCompleteAction.Add(callback);
}

void DimPlaneRenderer::RemoveAnimationCompleteAction(const Action& callback) {
    REPLACEABLE(RemoveAnimationCompleteAction, callback);
    if (!DimmingIsOff()) animationCompleteAction.Remove(callback);
}

void DimPlaneRenderer::Clear() {
    REPLACEABLE(Clear);
    if (DimmingIsOff()) return;
    if (dimPlaneRenderer) dimPlaneRenderer->object->SetActive(false);
    animationCompleteAction.Clear();
    // The routine belongs to the old record, so it is stopped before that is replaced. The new one
    // has no config, which makes the next SetDimPlaneActive configure the plane again.
    engine::StopRoutine(dimPlaneInfo->animationCoroutine);
    player = nullptr;
    dimPlaneRenderer = nullptr;
    dimPlaneInfo = std::make_shared<DimPlaneInfo>();
    dimRendererSet.clear();
}

}
