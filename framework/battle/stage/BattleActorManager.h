#pragma once
#include "framework/battle/cards/ActingConfig.h"
#include "framework/battle/player/BattleLayout.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/battle/stage/BattleComponentHub.h"

namespace Dravo::UI {
class PrefabAssets;
}

namespace Dravo::Battle {

// Owns the twelve spots of a stage: 0 to 2 are the front row of the lower side, 3 to 5 its back row, 6 to 11 the upper side's.
class BattleActorManager : public BattleComponent {
public:
    std::map<int, Ref<BattleActorNode>> nodes;  // by position in the layout
    int renderOrderBase = 0;
    ActorNodes nodeList;  // as the template has them; some may be missing
    Ref<UI::PrefabAssets> backgrounds;
    Ref<Transform> center;
    Bounds sceneBounds;
    ActorNodes upNodes, downNodes;
    Ref<BattleLayoutDescriptor> descriptor;

    void Awake() override;
    void Start() override;
    void InitializeAfterLoad() override;
    void Clear() override;
    void NotifyDead(Ref<Role> role) override;
    void NotifyRevive(Ref<Role> role) override;
    void NotifyBattleEnd() override;

    void RemapNodePosition(const List<bool>& layout);  // moves a spare node of a row to where somebody will stand
    Ref<BattleActorNode> GetBattleActionNode(int pos);
    Ref<BattleActorNode> GetNodeAtPosition(Vector2 point);
    Value GetFriendNodes(const Ref<BattleActorNode>& node);  // a list; none for a node without a position
    Value GetEnemyNodes(const Ref<BattleActorNode>& node);
    int AssignRenderOrder(int window);  // gives the window's end
    void ResolveCardSortingOrder();
    Ref<SceneObject> GetBackground(const std::string& name);  // retired
};

// Owns the spots of weapons and summoned units.
class BattleWeaponManager : public BattleComponent {
public:
    Ref<BattleActorNode> leftWeapon, rightWeapon;  // positions 13 and 14
    std::map<int, Ref<BattleActorNode>> nodes;
    ActorNodes nodeList;  // 0 to 11 beside the actors' spots; 15 for the positions 400 to 410, 16 for those above
    Ref<BattleLayoutDescriptor> descriptor;
    static int Version;
    AttachIntConfig summonAnimInt;  // for a unit that is born

    void Awake() override;
    void InitializeAfterLoad() override;
    void Reset() override;
    void NotifyBattleEnd() override;

    void RemapNodePosition(const List<bool>& layout);
    Ref<BattleActorNode> GetSummonedNode(int pos);
    void WeaponBorn(int pos, const std::string& res);
    void HideAllNodes();

private:
    Occupancy layout_ = Occupancy(LayoutPositions);  // the last one, for a replay: a battle's end empties `nodes`
};

}
