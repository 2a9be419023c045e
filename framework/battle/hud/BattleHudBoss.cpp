#include "framework/battle/hud/BattleHudBoss.h"
#include "engine/core/clock.h"
#include "framework/battle/player/BattleEvent.h"

DESCRIBE(Dravo::Battle::BattleHudBoss::Sorted) { FIELDS(key, image) }
DESCRIBE(Dravo::Battle::BattleHudBoss, Dravo::Battle::BattleHud) {
    FIELDS(bar, bar_di, hp_indicator, mp_indicator, layerText, bossSkill, hp_indicator_height_curve, hp_indicator_posy_curve,
           mp_indicator_height_curve, mp_indicator_posy_curve, indicator_posx_curve)
    STATE(currentPercent, currentLayer, targetPercent, targetLayer, hpPerLayer, sortinglist, needSort, hpSpeed, mpSpeed)
    METHODS(ResetMp, ResetHp, SetMp, GetLayerAndPercent, GetBossLayerAndPercent, GetHpBar, GetDiBar, SetCurrentLayer, SetTargetLayer,
            GetDistance, Sort, UpdateIndicator)
}

namespace Dravo::Battle {

static Ref<Image> OfLayer(const List<Ref<Image>>& images, int layer) {
    return layer < 0 || images.empty() ? nullptr : images[layer % images.count()];
}

// The layer below shows only where the top one doesn't cover it.
static void ShowLayer(const List<Ref<Image>>& images, const Ref<Image>& top, const Ref<Image>& below, float percent) {
    for (auto& image : images)
        if (image) image->object->SetActive(image == top || (percent != 1 && image == below));
    if (below && percent != 1) below->fillAmount(1);
    if (top) top->fillAmount(percent);
}

// The usual speed, or a higher one where that would take too long.
static void Pace(float& speed, float distance, float usual, float longest) {
    if (distance > 0) speed = std::max(usual, distance / longest);
}

void BattleHudBoss::Init() {
    REPLACEABLE(Init);
    isBoss = true;
}

void BattleHudBoss::ResetHud() {
    REPLACEABLE(ResetHud);
    ResetMp();
    ResetHp();
    ResetSp();
    UpdateLevel(data->level);
    for (auto& indicator : {hp_indicator, mp_indicator})
        if (indicator) indicator->object->SetActive(false);
    if (level) level->transform->parent()->object->SetActive(!CountsDamage());  // another boss may have had the slot
}

void BattleHudBoss::ResetMp() {
    REPLACEABLE(ResetMp);
    mp = data->mp;
    SetMp(mp_size = mp / data->mp_max);
}

void BattleHudBoss::ResetHp() {
    REPLACEABLE(ResetHp);
    hp = CountsDamage() ? 0 : data->hp;
    totalDamage = 0;
    Aim();
    SetCurrentLayer(targetLayer, targetPercent);
    hp_size = currentPercent;
}

void BattleHudBoss::Aim() {
    hpPerLayer = data->hp_max / std::max(data->layerCount, 1);
    if (CountsDamage()) GetBossLayerAndPercent(totalDamage, targetLayer, targetPercent);
    else GetLayerAndPercent(hp, targetLayer, targetPercent);
    SetTargetLayer(targetLayer, targetPercent);
}

void BattleHudBoss::GetLayerAndPercent(double left, int& layer, float& percent) {
    REPLACEABLE(GetLayerAndPercent, left, layer, percent);
    // A full bar of 1000 in 3 layers must not come out as a trace of a fourth.
    constexpr double rounding = 1e-12;
    const double layers = Clamp(left / hpPerLayer, 0, INT32_MAX - 1);
    layer = std::max(int(std::ceil(layers * (1 - rounding))) - 1, 0);
    percent = float(layers - layer);
}

void BattleHudBoss::GetBossLayerAndPercent(double damage, int& layer, float& percent) {
    REPLACEABLE(GetBossLayerAndPercent, damage, layer, percent);
    const auto& ranges = data->bossHpData->data;
    layer = std::max(ranges.count() - 1, 0);
    percent = !ranges.empty();  // the last one is always shown full
    for (int i = 0; i < ranges.count() - 1; ++i) {
        const auto [start, end] = ranges[i];
        if (!(start <= damage && damage < end)) continue;
        layer = i;
        percent = float((damage - start) / (end - start));
        return;
    }
}

void BattleHudBoss::AnimateHp(int deltaHp, uint32_t from, uint32_t caster, int dmg) {
    REPLACEABLE(AnimateHp, deltaHp, from, caster, dmg);
    const bool damage = CountsDamage();
    hp = Clamp(damage ? hp - deltaHp : hp + data->InBarUnits(deltaHp), 0, data->hp_max);
    if (damage) totalDamage += std::abs(double(deltaHp));
    Aim();
    // Only a loss trails, and the trail never lies below the bar: it could not drain up to it.
    const float behind = GetDistance(targetLayer, targetPercent, currentLayer, currentPercent);
    if (damage || deltaHp >= 0 || behind < 0) SetCurrentLayer(targetLayer, targetPercent);
    else {
        SetCurrentLayer(currentLayer, currentPercent);
        Pace(hpSpeed, behind, Style().bossHpAnimSpeed, Style().bossHpAnimMaxTime);
    }
    if (damage) BattleEvent::Raise(BattleEvent::OnBattleBossHpChange, deltaHp, hp, data->hp_max);
}

// Where damage counts, the HP that are missing are the damage, and a new maximum is none.
void BattleHudBoss::TakeHp(uint32_t caster, double newHp) {
    if (!CountsDamage()) return BattleHud::TakeHp(caster, newHp);
    data->hp = Clamp(data->InBarUnits(newHp), 0, data->hp_max);
    hp = totalDamage = data->hp_max - data->hp;
    AnimateHp(0, 0, caster, 0);
}

void BattleHudBoss::TakeMaxHp(uint32_t caster, double maxhp) {
    if (!CountsDamage()) return BattleHud::TakeMaxHp(caster, maxhp);
    data->hp_max = std::max(1., data->InBarUnits(maxhp));
    AnimateHp(0, 0, caster, 0);
}

void BattleHudBoss::AnimateMp(int deltaMp) {
    REPLACEABLE(AnimateMp, deltaMp);
    mp = float(Clamp(mp + float(deltaMp), 0, data->mp_max));
    mp_size = mp / data->mp_max;
    Pace(mpSpeed, std::abs(mp_size - mp_bar->fillAmount()), Style().bossMpAnimSpeed, Style().bossMpAnimMaxTime);
}

void BattleHudBoss::AnimateSp(int deltaSp) { REPLACEABLE(AnimateSp, deltaSp); }
void BattleHudBoss::SetScale(Vector3 scale) { REPLACEABLE(SetScale, scale); }

void BattleHudBoss::Update() {
    REPLACEABLE(Update);
    const float step = hpSpeed * Time::frameTime();
    if (currentLayer == targetLayer) {
        if (currentPercent != targetPercent) SetCurrentLayer(currentLayer, MoveTowards(currentPercent, targetPercent, step));
    } else if (const float left = MoveTowards(currentPercent, 0, step); left != 0) {
        SetCurrentLayer(currentLayer, left);
    } else {
        SetCurrentLayer(currentLayer - 1, 1);
    }
    if (mp_bar->fillAmount() != mp_size) SetMp(MoveTowards(mp_bar->fillAmount(), mp_size, mpSpeed * Time::frameTime()));
    if (needSort) Sort();
    needSort = false;
}

void BattleHudBoss::SetMp(float percent) {
    REPLACEABLE(SetMp, percent);
    mp_bar->fillAmount(percent);
}

Ref<Image> BattleHudBoss::GetHpBar(int layer) {
    REPLACEABLE(GetHpBar, layer);
    return OfLayer(bar, layer);
}
Ref<Image> BattleHudBoss::GetDiBar(int layer) {
    REPLACEABLE(GetDiBar, layer);
    return OfLayer(bar_di, layer);
}

void BattleHudBoss::SetCurrentLayer(int layer, float percent) {
    REPLACEABLE(SetCurrentLayer, layer, percent);
    currentLayer = layer;
    currentPercent = percent;
    ShowLayer(bar_di, GetDiBar(layer), GetDiBar(layer - 1), percent);
    needSort = true;
}

void BattleHudBoss::SetTargetLayer(int layer, float percent) {
    REPLACEABLE(SetTargetLayer, layer, percent);
    targetLayer = layer;
    targetPercent = percent;
    ShowLayer(bar, GetHpBar(layer), GetHpBar(layer - 1), percent);
    const int shown = CountsDamage() ? layer : layer + 1;
    if (layerText) layerText->text(shown ? Format("x{}", shown) : "");
    needSort = true;
}

float BattleHudBoss::GetDistance(int startLayer, float startPercent, int endLayer, float endPercent) {
    REPLACEABLE(GetDistance, startLayer, startPercent, endLayer, endPercent);
    return float(endLayer - startLayer) + endPercent - startPercent;
}

// Each layer's bar lies over its trailing bar, and both over the layer below.
void BattleHudBoss::Sort() {
    REPLACEABLE(Sort);
    sortinglist = {{float(targetLayer) + 0.5f, GetHpBar(targetLayer)},
                   {float(targetLayer) - 0.5f, GetHpBar(targetLayer - 1)},
                   {float(currentLayer), GetDiBar(currentLayer)},
                   {float(currentLayer - 1), GetDiBar(currentLayer - 1)}};
    std::ranges::sort(sortinglist, {}, &Sorted::key);
    for (auto& entry : sortinglist)
        if (entry.image) entry.image->transform->SetLast();
    if (layerText) layerText->transform->SetLast();
}

void BattleHudBoss::UpdateIndicator(Ref<RectTransform> indicator, const Curve& heightCurve, const Curve& posCurve, float percent) {
    REPLACEABLE(UpdateIndicator, indicator, heightCurve, posCurve, percent);
    SetHeight(indicator, heightCurve.Evaluate(percent));
    indicator->anchoredPosition({indicator_posx_curve.Evaluate(percent), posCurve.Evaluate(percent)});
}

}
