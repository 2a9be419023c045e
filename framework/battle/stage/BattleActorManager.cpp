#include "framework/battle/stage/BattleActorManager.h"
#include "framework/battle/player/Role.h"
#include "framework/ui/sound/BattleAudio.h"
#include "framework/ui/text/SpritePools.h"

DESCRIBE(Dravo::Battle::BattleActorManager, Dravo::Battle::BattleComponent) {
    FIELDS(nodeList, backgrounds, center, sceneBounds)
    STATE(renderOrderBase, upNodes, downNodes, descriptor)
    METHODS(RemapNodePosition, GetBattleActionNode, GetNodeAtPosition, GetFriendNodes, GetEnemyNodes, AssignRenderOrder,
            ResolveCardSortingOrder, GetBackground)
}
DESCRIBE(Dravo::Battle::BattleWeaponManager, Dravo::Battle::BattleComponent) {
    FIELDS(leftWeapon, rightWeapon, nodeList, descriptor, summonAnimInt)
    STATICS(Version)
    METHODS(RemapNodePosition, GetSummonedNode, WeaponBorn, HideAllNodes)
}

namespace Dravo::Battle {

using NodesByPosition = std::map<int, Ref<BattleActorNode>>;
constexpr int RowLength = 3, LeftWeaponPosition = 13, RightWeaponPosition = 14;

static Ref<BattleActorNode> NodeAt(const ActorNodes& list, int index) { return index >= 0 && index < list.count() ? list[index] : nullptr; }
static Ref<BattleActorNode> NodeAt(const NodesByPosition& nodes, int pos) { return nodes.contains(pos) ? nodes.at(pos) : nullptr; }

// Each node learns that its index is its position.
static NodesByPosition Numbered(const ActorNodes& list) {
    NodesByPosition nodes;
    for (int i = 0; i < list.count(); ++i)
        if (list[i]) (nodes[i] = list[i])->Position = i;
    return nodes;
}

static NodesByPosition Remapped(const ActorNodes& list, const List<int>& nodeMap, const Occupancy& layout) {
    ActorNodes placed(LayoutPositions);
    for (int p = 0; p < std::min(LayoutPositions, nodeMap.count()); ++p)
        if (nodeMap[p] < LayoutPositions) placed[p] = NodeAt(list, nodeMap[p]);
    for (int row = 0; row < LayoutPositions; row += RowLength) {
        int wanted = -1, spare = -1;
        for (int p = row; p < row + RowLength; ++p)
            if (bool(placed[p]) != layout[p]) (placed[p] ? spare : wanted) = p;
        if (wanted >= 0 && spare >= 0) std::swap(placed[wanted], placed[spare]);
    }
    return Numbered(placed);
}

static void RouteSound(const Ref<BattleActorNode>& node) {
    if (auto source = node ? node->GetComponent<AudioSource>() : nullptr) source->group = BattleAudio::battle;
}

// ---- actors --------------------------------------------------------------------------------------------------------------------

void BattleActorManager::Awake() {
    REPLACEABLE(Awake);
    BattleComponent::Awake();
    descriptor = GetComponent<BattleLayoutDescriptor>();
    auto upTo = [this](int count) { return nodeList.begin() + std::min(count, nodeList.count()); };
    downNodes.assign(upTo(0), upTo(FirstUpperPosition));
    upNodes.assign(upTo(FirstUpperPosition), upTo(LayoutPositions));
    nodes = Numbered(nodeList);
}

void BattleActorManager::Start() {
    REPLACEABLE(Start);
    renderOrderBase = 0;
}

void BattleActorManager::InitializeAfterLoad() {
    REPLACEABLE(InitializeAfterLoad);
    sceneBounds = {transform->position(), {}};
    for (auto& node : ActorNodes(nodeList)) {
        RouteSound(node);
        if (node) node->InitAnimatior();
    }
}

void BattleActorManager::Clear() {
    REPLACEABLE(Clear);
    for (auto& [position, node] : NodesByPosition(nodes)) node->Clear();
    renderOrderBase = 0;
}

void BattleActorManager::NotifyDead(Ref<Role> role) {
    REPLACEABLE(NotifyDead, role);
    if (role->node) role->node->NotifyDead();
}

void BattleActorManager::NotifyRevive(Ref<Role> role) {
    REPLACEABLE(NotifyRevive, role);
    if (role->node) role->node->NotifyRevive();
}

void BattleActorManager::NotifyBattleEnd() {
    REPLACEABLE(NotifyBattleEnd);
    for (auto& node : ActorNodes(nodeList))
        if (node) node->AttackTrigger("ShowTrigger", true, "Show");
}

void BattleActorManager::RemapNodePosition(const List<bool>& layout) {
    REPLACEABLE(RemapNodePosition, layout);
    if (descriptor) nodes = Remapped(nodeList, descriptor->nodeMap, layout);
}

Ref<BattleActorNode> BattleActorManager::GetBattleActionNode(int pos) {
    REPLACEABLE(GetBattleActionNode, pos);
    return NodeAt(nodes, pos);
}

Ref<BattleActorNode> BattleActorManager::GetNodeAtPosition(Vector2 point) {
    REPLACEABLE(GetNodeAtPosition, point);
    for (auto& node : ActorNodes(nodeList))
        if (node && node->Intersect(point)) return node;
    return nullptr;
}

Value BattleActorManager::GetFriendNodes(const Ref<BattleActorNode>& node) {
    REPLACEABLE(GetFriendNodes, node);
    return node->Position < 0 ? Value() : Value(node->Position < FirstUpperPosition ? downNodes : upNodes);
}

Value BattleActorManager::GetEnemyNodes(const Ref<BattleActorNode>& node) {
    REPLACEABLE(GetEnemyNodes, node);
    return node->Position < 0 ? Value() : Value(node->Position < FirstUpperPosition ? upNodes : downNodes);
}

int BattleActorManager::AssignRenderOrder(int window) {
    REPLACEABLE(AssignRenderOrder, window);
    return renderOrderBase += window;
}

// Depth sorts the cards; a script may want otherwise.
void BattleActorManager::ResolveCardSortingOrder() { REPLACEABLE(ResolveCardSortingOrder); }

Ref<SceneObject> BattleActorManager::GetBackground(const std::string& name) {
    REPLACEABLE(GetBackground, name);
    LogError("BattleActorManager.GetBackground() function is abandoned！");
    return nullptr;
}

// ---- weapons and summoned units ------------------------------------------------------------------------------------------------

int BattleWeaponManager::Version = 3;

void BattleWeaponManager::Awake() {
    REPLACEABLE(Awake);
    BattleComponent::Awake();
    nodes = Numbered(nodeList);
    for (auto& [position, node] : nodes) node->object->SetActive(false);
    nodes[LeftWeaponPosition] = leftWeapon;
    nodes[RightWeaponPosition] = rightWeapon;
}

void BattleWeaponManager::InitializeAfterLoad() {
    REPLACEABLE(InitializeAfterLoad);
    for (auto& node : nodeList) RouteSound(node);
    RouteSound(leftWeapon);
    RouteSound(rightWeapon);
}

void BattleWeaponManager::Reset() {
    REPLACEABLE(Reset);
    RemapNodePosition(layout_);  // a script may have hidden all since the last play
}

void BattleWeaponManager::NotifyBattleEnd() {
    REPLACEABLE(NotifyBattleEnd);
    nodes.clear();
}

void BattleWeaponManager::RemapNodePosition(const List<bool>& layout) {
    REPLACEABLE(RemapNodePosition, layout);
    if (!descriptor && hub && hub->actorManager) descriptor = hub->actorManager->descriptor;
    if (!descriptor) return;
    layout_ = layout;
    nodes = Remapped(nodeList, descriptor->nodeMap, layout);
    nodes[LeftWeaponPosition] = leftWeapon;
    nodes[RightWeaponPosition] = rightWeapon;
}

Ref<BattleActorNode> BattleWeaponManager::GetSummonedNode(int pos) {
    REPLACEABLE(GetSummonedNode, pos);
    constexpr int FirstSpecial = 400, LastOfLowerSpecials = 410, LowerSpecialNode = 15, UpperSpecialNode = 16;
    if (pos >= FirstSpecial) {
        auto special = NodeAt(nodeList, pos <= LastOfLowerSpecials ? LowerSpecialNode : UpperSpecialNode);
        if (special) special->object->SetActive(true);
        return special;
    }
    if (nodes.empty()) RemapNodePosition(layout_);
    if (auto node = NodeAt(nodes, pos)) return node;
    return pos == LeftWeaponPosition ? leftWeapon : pos == RightWeaponPosition ? rightWeapon : NodeAt(nodeList, pos);
}

void BattleWeaponManager::WeaponBorn(int pos, const std::string& res) {
    REPLACEABLE(WeaponBorn, pos, res);
    const auto node = GetSummonedNode(pos);
    if (!node) return;
    node->object->SetActive(true);
    if (!node->card) return;
    if (node->role && node->role->IsDead()) node->role->Reset();  // it has fallen before
    node->card->object->SetActive(true);
    if (auto animator = node->card->animator) {
        animator->SetInteger(summonAnimInt.animStr, summonAnimInt.value);
        animator->SetTrigger(res);
    }
}

void BattleWeaponManager::HideAllNodes() {
    REPLACEABLE(HideAllNodes);
    if (nodes.empty()) {
        const auto last = layout_;
        RemapNodePosition(Occupancy(LayoutPositions));  // each in its own place
        layout_ = last;
    }
    for (int i = 0; i <= RightWeaponPosition; ++i)
        if (auto node = NodeAt(nodeList, i)) node->object->SetActive(false);
}

}
