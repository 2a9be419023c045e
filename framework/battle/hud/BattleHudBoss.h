#pragma once
#include "framework/battle/hud/BattleHud.h"

namespace Dravo::Battle {

// A boss's bar, at a fixed place: layers of colour that drain one after the other. It shows the HP that are left, or, where the
// report gives ranges of damage, fills with the damage taken.
class BattleHudBoss : public BattleHud {
public:
    List<Ref<Image>> bar, bar_di;  // the layers take turns with these
    Ref<Image> hp_indicator, mp_indicator;
    Ref<Text> layerText;
    Ref<Transform> bossSkill;
    Curve hp_indicator_height_curve, hp_indicator_posy_curve, mp_indicator_height_curve, mp_indicator_posy_curve, indicator_posx_curve;
    float currentPercent = 0;  // where the trailing bar is
    int currentLayer = 0;
    float targetPercent = 0;  // where the bar is
    int targetLayer = 0;
    double hpPerLayer = 1;
    struct Sorted {
        float key = 0;
        Ref<Image> image;
    };
    List<Sorted> sortinglist;
    bool needSort = false;
    float hpSpeed = 1, mpSpeed = 1;  // layers a second, bars a second

    void Init() override;
    void ResetHud() override;
    void AnimateHp(int deltaHp, uint32_t from, uint32_t caster, int dmg) override;
    void AnimateMp(int deltaMp) override;
    void AnimateSp(int deltaSp) override;
    void Update() override;
    void SetScale(Vector3 scale) override;

    void ResetMp();
    void ResetHp();
    void SetMp(float percent);
    void GetLayerAndPercent(double hp, int& layer, float& percent);
    void GetBossLayerAndPercent(double damage, int& layer, float& percent);
    Ref<Image> GetHpBar(int layer);
    Ref<Image> GetDiBar(int layer);
    void SetCurrentLayer(int layer, float percent);
    void SetTargetLayer(int layer, float percent);
    float GetDistance(int startLayer, float startPercent, int endLayer, float endPercent);
    void Sort();
    void UpdateIndicator(Ref<RectTransform> rect, const Curve& heightCurve, const Curve& posCurve, float percent);

private:
    bool CountsDamage() const { return data->bossHpData->IsBoss(); }
    void Aim();
    void TakeHp(uint32_t caster, double newHp) override;
    void TakeMaxHp(uint32_t caster, double maxhp) override;
    double totalDamage = 0;
};

}
