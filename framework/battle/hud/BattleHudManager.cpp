#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/Role.h"
#include "framework/core/Routines.h"
#include "framework/util/UtilityTool.h"

DESCRIBE(Dravo::Battle::AreaType) { VALUES(Area_Up, Area_Down) }
DESCRIBE(Dravo::Battle::BattleHudManager, Dravo::Battle::BattleComponent) {
    FIELDS(style, alpha, headOffset)
    STATE(huds, buffListDict)
    METHODS(RegisterHud, SetBarColor, SetAlpha, FadeInBar, GetAreaType, MatchingScreen)
    ROUTINES(FadeInBarWork)
}
DESCRIBE(Dravo::Battle::BattleSelectHeroHud, engine::Component) { FIELDS(headOffset) }

namespace Dravo::Battle {

void BattleHudManager::Awake() {
    REPLACEABLE(Awake);
    BattleComponent::Awake();
    ShareScaler();
    const auto anchors = transform->parent() ? transform->parent()->Find("CanvasBuff") : nullptr;
    if (!anchors) return;
    for (auto& anchor : anchors->children()) {
        const auto parts = Split(anchor->name(), "_");
        if (const auto position = ToInteger(parts.Last()); position && parts.count() > 1) buffListDict.emplace(uint32_t(*position), anchor);
    }
}

void BattleHudManager::RegisterHud(Ref<BattleHud> hud) {
    REPLACEABLE(RegisterHud, hud);
    huds.Add(hud);
}

void BattleHudManager::LayoutLoaded() {
    REPLACEABLE(LayoutLoaded);
    loading = true;
}

void BattleHudManager::InitializeAfterLoad() {
    REPLACEABLE(InitializeAfterLoad);
    loading = false;
    Reset();
}

void BattleHudManager::Clear() {
    REPLACEABLE(Clear);
    for (auto& hud : List(huds)) hud->Clear();
}

void BattleHudManager::Reset() {
    REPLACEABLE(Reset);
    for (auto& hud : List(huds)) {
        hud->ClearAllBuff();
        hud->ClearAllBuffArray();
        if (hud->isSkipResetHud) hud->firstIcons.clear();  // scripts give it those of its next wave after this
        // While they load it is remembered anew.
        for (auto& change : loading ? std::exchange(hud->firstIcons, {}) : hud->firstIcons) change();
    }
    for (auto& hud : List(huds)) {
        if (!hud->HasData()) hud->isSkipResetHud = false;  // whom it was kept for has left
        if (!hud->isSkipResetHud) {
            hud->Renew();
        } else {
            hud->ResetSp();
            hud->RefreshMpEffect();
            hud->RefreshHpEffect();
        }
    }
}

void BattleHudManager::NotifyDead(Ref<Role> role) {
    REPLACEABLE(NotifyDead, role);
    if (const auto hud = role ? role->hud() : nullptr) {
        hud->object->SetActive(false);
        hud->NotifyDead();
    }
}

void BattleHudManager::NotifyRevive(Ref<Role> role) {
    REPLACEABLE(NotifyRevive, role);
    if (const auto hud = role ? role->hud() : nullptr) {
        hud->object->SetActive(true);
        hud->AnimateHp(0, 0, role->id, 0);
    }
}

void BattleHudManager::SetBarColor(Color color) {
    REPLACEABLE(SetBarColor, color);
    for (auto& hud : List(huds)) hud->SetBarColor(color);
}

void BattleHudManager::SetAlpha(float value) {
    REPLACEABLE(SetAlpha, value);
    for (auto& hud : List(huds)) hud->SetAlpha(value);
}

void BattleHudManager::FadeInBar() {
    REPLACEABLE(FadeInBar);
    StartRoutine(FadeInBarWork());
}

Routine BattleHudManager::FadeInBarWork() {
    REPLACEABLE_ROUTINE(FadeInBarWork);
    while (alpha < 1) {
        alpha = std::min(alpha + style->fadeSpeed * Time::frameTime(), 1.f);
        SetBarColor({1, 1, 1, alpha});
        co_await NextFrame();
    }
}

AreaType BattleHudManager::GetAreaType(Ref<Transform> place) {
    REPLACEABLE(GetAreaType, place);
    return place->localPosition().y > 0 ? AreaType::Area_Up : AreaType::Area_Down;
}

float BattleHudManager::MatchingScreen() {
    REPLACEABLE(MatchingScreen);
    constexpr float notchHeight = 50;
    const auto scaler = GetComponent<CanvasScaler>();
    const auto canvas = As<RectTransform>(transform);
    if (!scaler) {
        LogError("BattleHudManager需要绑定 CanvasScaler 组件");
        return 0;
    }
    if (!canvas) {
        LogError("BattleHudManager需要绑定 RectTransform 组件");
        return 0;
    }
    const float notch = Base::UtilityTool::HasNotchScreen && Base::UtilityTool::HasNotchScreen() ? notchHeight : 0;
    const float beyond = (canvas->rect().height - scaler->referenceResolution().y) / 2;
    for (auto& hud : List(huds)) {
        const float shift = GetAreaType(hud->transform) == AreaType::Area_Up ? beyond - notch : -beyond;
        hud->transform->localPosition(hud->transform->localPosition() + Vector3::up * shift);
    }
    return beyond;
}

}
