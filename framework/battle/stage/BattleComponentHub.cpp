#include "framework/battle/stage/BattleComponentHub.h"
#include "engine/animation/camera-rig.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/Role.h"
#include "framework/battle/stage/BattleActorManager.h"

DESCRIBE(Dravo::Battle::BattleComponent, engine::Component) {
    STATE(hub)
    METHODS(InitializeAfterLoad, Clear, UpdateScaler, Reset, LayoutLoaded, NotifyStartDead, NotifyDead, NotifyRevive, NotifyBattleBegin,
            NotifyBattleEnd)
}
DESCRIBE(Dravo::Battle::BattleComponentHub, engine::Component) {
    FIELDS(battleCamera, BackGroundRoot, input, actorManager, textManager, hudManager, bubbleManager, jumpoutManager, fxManager,
           weaponManager, outsideManager, CameraBrain)
    STATE(player, components, scalers, screenMatchMode)
    METHODS(UpdateScaler, IniatilaizeAfterLoad, Clear, Reset, LayoutLoaded, NotifyStartDead, NotifyDead, NotifyRevive, NotifyBattleBegin,
            NotifyBattleEnd)
    ORDER(10)  // it starts after the HUDs that it moves
}

namespace Dravo::Battle {

// What stages are drawn for: a screen of 9:16 that shows 12.8 units from top to bottom.
constexpr float stageAspect = 0.5625f, stageHalfHeight = 6.4f;

void BattleComponent::Awake() {
    REPLACEABLE(Awake);
    hub = GetComponentInParent<BattleComponentHub>();
    if (hub) hub->components.Add(this);
}
void BattleComponent::InitializeAfterLoad() { REPLACEABLE(InitializeAfterLoad); }
void BattleComponent::Clear() { REPLACEABLE(Clear); }
void BattleComponent::UpdateScaler(CanvasScaler::MatchMode mode) { REPLACEABLE(UpdateScaler, mode); }
void BattleComponent::Reset() { REPLACEABLE(Reset); }
void BattleComponent::LayoutLoaded() { REPLACEABLE(LayoutLoaded); }
void BattleComponent::NotifyStartDead(Ref<Role> role) { REPLACEABLE(NotifyStartDead, role); }
void BattleComponent::NotifyDead(Ref<Role> role) { REPLACEABLE(NotifyDead, role); }
void BattleComponent::NotifyRevive(Ref<Role> role) { REPLACEABLE(NotifyRevive, role); }
void BattleComponent::NotifyBattleBegin() { REPLACEABLE(NotifyBattleBegin); }
void BattleComponent::NotifyBattleEnd() { REPLACEABLE(NotifyBattleEnd); }

void BattleComponent::ShareScaler() {
    if (auto scaler = GetComponent<CanvasScaler>(); scaler && hub) hub->scalers.Add(scaler);
}

// ---- the hub -------------------------------------------------------------------------------------------------------------------

void BattleComponentHub::Start() {
    REPLACEABLE(Start);
    if (auto buffs = transform->Find("CanvasBuff"))
        if (auto scaler = buffs->GetComponent<CanvasScaler>()) scalers.Add(scaler);
    if (!CameraBrain) CameraBrain = GetComponentInChildren<engine::CameraBrain>();
    UpdateScaler();
    if (auto bubbles = transform->Find("CanvasTalkingBubble")) bubbles->object->NeedComponent<UiRaycaster>();
    if (hudManager) hudManager->MatchingScreen();
    else LogError("请正确设置 BattleHudManager");
}

void BattleComponentHub::UpdateScaler() {
    REPLACEABLE(UpdateScaler);
    screenMatchMode = Screen::aspect() > stageAspect ? CanvasScaler::MatchMode::Expand : CanvasScaler::MatchMode::MatchWidthOrHeight;
    for (auto& scaler : scalers)
        if (scaler) scaler->matchMode(screenMatchMode);
}

template<class... A> void BattleComponentHub::TellAll(void (BattleComponent::*hook)(A...), A... arguments) {
    for (auto& component : List(components))
        if (component) (*component.*hook)(arguments...);
}

void BattleComponentHub::IniatilaizeAfterLoad() {
    REPLACEABLE(IniatilaizeAfterLoad);
    TellAll(&BattleComponent::InitializeAfterLoad);
    if (battleCamera) battleCamera->orthographicSize = stageHalfHeight * std::max(stageAspect / Screen::aspect(), 1.f);
}
void BattleComponentHub::Clear() {
    REPLACEABLE(Clear);
    StopAllRoutines();
    TellAll(&BattleComponent::Clear);
}
void BattleComponentHub::Reset() {
    REPLACEABLE(Reset);
    TellAll(&BattleComponent::Reset);
}
void BattleComponentHub::LayoutLoaded() {
    REPLACEABLE(LayoutLoaded);
    if (weaponManager) weaponManager->HideAllNodes();
    TellAll(&BattleComponent::LayoutLoaded);
}
void BattleComponentHub::NotifyStartDead(Ref<Role> role) {
    REPLACEABLE(NotifyStartDead, role);
    TellAll(&BattleComponent::NotifyStartDead, role);
}
void BattleComponentHub::NotifyDead(Ref<Role> role) {
    REPLACEABLE(NotifyDead, role);
    TellAll(&BattleComponent::NotifyDead, role);
}
void BattleComponentHub::NotifyRevive(Ref<Role> role) {
    REPLACEABLE(NotifyRevive, role);
    TellAll(&BattleComponent::NotifyRevive, role);
}
void BattleComponentHub::NotifyBattleBegin() {
    REPLACEABLE(NotifyBattleBegin);
    TellAll(&BattleComponent::NotifyBattleBegin);
}
void BattleComponentHub::NotifyBattleEnd() {
    REPLACEABLE(NotifyBattleEnd);
    TellAll(&BattleComponent::NotifyBattleEnd);
}

}
