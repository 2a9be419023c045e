#pragma once
#include "engine/ui/canvas.h"

namespace engine {
class CameraBrain;
}

namespace Dravo::Battle {
using namespace engine;

class BattleActorManager;
class BattleComponentHub;
class BattleFloatTextManager;
class BattleFxManager;
class BattleHudManager;
class BattleInput;
class BattleJumpoutManager;
class BattleOutsideSkillManager;
class BattlePlayer;
class BattleTalkingBubbleManager;
class BattleWeaponManager;
class Role;

// A manager of the stage: it hears through the hub how the battle goes.
class BattleComponent : public Component {
public:
    Ref<BattleComponentHub> hub;  // none: it isn't part of a stage

    void Awake() override;
    virtual void InitializeAfterLoad();
    virtual void Clear();
    virtual void UpdateScaler(CanvasScaler::MatchMode mode);
    virtual void Reset();  // before a replay
    virtual void LayoutLoaded();
    virtual void NotifyStartDead(Ref<Role> role);
    virtual void NotifyDead(Ref<Role> role);
    virtual void NotifyRevive(Ref<Role> role);
    virtual void NotifyBattleBegin();
    virtual void NotifyBattleEnd();

protected:
    void ShareScaler();  // its canvas follows the hub's rule for the screen's shape
};

// The root of a stage: knows its camera and managers, and passes on to each of them what the player tells it.
class BattleComponentHub : public Component {
public:
    Ref<Camera> battleCamera;
    Ref<Transform> BackGroundRoot;
    Ref<BattleInput> input;
    Ref<BattleActorManager> actorManager;
    Ref<BattleFloatTextManager> textManager;
    Ref<BattleHudManager> hudManager;
    Ref<BattleTalkingBubbleManager> bubbleManager;
    Ref<BattleJumpoutManager> jumpoutManager;
    Ref<BattleFxManager> fxManager;
    Ref<BattleWeaponManager> weaponManager;
    Ref<BattleOutsideSkillManager> outsideManager;
    Ref<engine::CameraBrain> CameraBrain;
    Ref<BattlePlayer> player;
    List<Ref<BattleComponent>> components;  // in the order of their making
    List<Ref<CanvasScaler>> scalers;
    CanvasScaler::MatchMode screenMatchMode = CanvasScaler::MatchMode::MatchWidthOrHeight;

    void Start() override;
    void UpdateScaler();
    void IniatilaizeAfterLoad();
    void Clear();
    void Reset();
    void LayoutLoaded();
    void NotifyStartDead(Ref<Role> role);
    void NotifyDead(Ref<Role> role);
    void NotifyRevive(Ref<Role> role);
    void NotifyBattleBegin();
    void NotifyBattleEnd();

private:
    template<class... A> void TellAll(void (BattleComponent::*hook)(A...), A... arguments);
};

}
