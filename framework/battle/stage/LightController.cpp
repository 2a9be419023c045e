/*
 * Switches groups of lights so that one group at most is current in each conflict layer.
 * currentGroups remembers it by layer: SwitchLight puts the new group in, turns the old one off
 * and the new one on, while TurnOffLight empties the layer. LightOn and LightOff touch only the
 * lights, not that record.
 */
#include "framework/battle/stage/LightController.h"

DESCRIBE(Dravo::Battle::LightController::ConflictType) { VALUES(node, skill, lobby, space, other_1, other_2, other_3, other_4) }
DESCRIBE(Dravo::Battle::LightGroup) { FIELDS(mainLight, subLight, EnableShadow, confilictLayer) }
DESCRIBE(Dravo::Battle::LightController, engine::Component) {
    FIELDS(lightGroup, ShadowResolution, startOn, subLightEnable)
    METHODS(SwitchLight, TurnOffLight, LightOn, LightOff)
}

namespace Dravo::Battle {

static void ShowLight(const Ref<Light>& light, bool on) {
    if (light) light->object->SetActive(on);
}

void LightController::Start() {
    REPLACEABLE(Start);
    for (auto& group : lightGroup)  // but for one that was asked for before the first frame
        if (group && currentGroups[group->confilictLayer] != group) {
            ShowLight(group->mainLight, false);
            ShowLight(group->subLight, false);
        }
    if (startOn > 0) SwitchLight(startOn);
}

void LightController::OnDestroy() {
    REPLACEABLE(OnDestroy);
    currentGroups.clear();
}

// If groups 1 and 2 share a layer and 3 has another, asking for 1, then 3, then 2 leaves 3 and 2
// on.
void LightController::SwitchLight(int index) {
    REPLACEABLE(SwitchLight, index);
    if (lightGroup.empty()) return LogError("Light group has none");
    if (index < 0 || index >= lightGroup.count() || !lightGroup[index]) return LogError(Format("Can't find light group，index ={}", index));
    const std::shared_ptr<LightGroup> group = lightGroup[index];
    const auto before = std::exchange(currentGroups[group->confilictLayer], group);
    if (before == group) return;
    // Off comes before on, so a light that both groups use ends up lit.
    if (before) LightOff(before);
    LightOn(group);
}

void LightController::TurnOffLight(int index) {
    REPLACEABLE(TurnOffLight, index);
    // A layer with no current group yields null, which LightOff ignores.
    if (!lightGroup.empty() && lightGroup[index]) LightOff(std::exchange(currentGroups[lightGroup[index]->confilictLayer], nullptr));
}

void LightController::LightOn(const std::shared_ptr<LightGroup>& group) {
    REPLACEABLE(LightOn, group);
    if (!group) return;
    ShowLight(group->mainLight, true);
    // The second light is lit only with subLightEnable, and it casts no shadows whatever
    // EnableShadow says.
    ShowLight(group->subLight, subLightEnable);
    if (group->subLight) group->subLight->shadows = LightShadows::None;
    if (!group->mainLight) return;
    group->mainLight->shadows = group->EnableShadow ? LightShadows::Hard : LightShadows::None;
    group->mainLight->shadowResolution = int(ShadowResolution);
}

void LightController::LightOff(const std::shared_ptr<LightGroup>& group) {
    REPLACEABLE(LightOff, group);
    if (group) {
        ShowLight(group->mainLight, false);
        ShowLight(group->subLight, false);
    }
}

}
