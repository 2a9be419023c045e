#pragma once
#include "engine/draw/lighting.h"

namespace Dravo::Battle {
using namespace engine;

struct LightGroup;

// Switches pairs of lights by number. Of those that conflict, one is lit at a time.
class LightController : public Component {
public:
    enum class ConflictType { node = 1, skill, lobby, space, other_1, other_2, other_3, other_4 };

    List<SharedRef<LightGroup>> lightGroup;
    engine::ShadowResolution ShadowResolution = engine::ShadowResolution::High;
    int startOn = -1;  // only above 0
    bool subLightEnable = true;

    void Start() override;
    void OnDestroy() override;
    void SwitchLight(int index);
    void TurnOffLight(int index);  // whichever group is lit in its place
    void LightOn(const std::shared_ptr<LightGroup>& group);
    void LightOff(const std::shared_ptr<LightGroup>& group);

private:
    std::map<ConflictType, std::shared_ptr<LightGroup>> currentGroups;
};

struct LightGroup : std::enable_shared_from_this<LightGroup> {
    Ref<Light> mainLight, subLight;
    bool EnableShadow = false;
    LightController::ConflictType confilictLayer = LightController::ConflictType::node;
};

}
