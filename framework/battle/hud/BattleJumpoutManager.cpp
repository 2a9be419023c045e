#include "framework/battle/hud/BattleJumpoutManager.h"
#include "framework/battle/player/BattleLayout.h"
#include "framework/battle/stage/ActorNode.h"
#include "framework/core/Config.h"

DESCRIBE(Dravo::Battle::BattleJumpoutManager, Dravo::Battle::BattleComponent) {
    FIELDS(upper, lower)
    STATE(jumpoutNodeCache)
    METHODS(GetJumpBounds, AllocJumpoutNode, ReleaseJumpoutNode)
}

namespace Dravo::Battle {

void BattleJumpoutManager::Awake() {
    REPLACEABLE(Awake);
    BattleComponent::Awake();
    if (!Base::Config::EnableJumpOut) return;
    for (auto& child : transform->children()) jumpoutNodeCache.Add(child->object);
}

Bounds BattleJumpoutManager::GetJumpBounds(Ref<BattleActorNode> node) {
    REPLACEABLE(GetJumpBounds, node);
    const Bounds& area = node->Position >= FirstUpperPosition ? upper : lower;
    Bounds inWorld{transform->TransformPoint(area.min()), {}};
    inWorld.Encapsulate(transform->TransformPoint(area.max()));
    return inWorld;
}

Ref<Transform> BattleJumpoutManager::AllocJumpoutNode() {
    REPLACEABLE(AllocJumpoutNode);
    return (jumpoutNodeCache.empty() ? CreateObject("JumpNode", transform) : jumpoutNodeCache.Take(jumpoutNodeCache.count() - 1))
        ->transform;
}

void BattleJumpoutManager::ReleaseJumpoutNode(Ref<Transform> node) {
    REPLACEABLE(ReleaseJumpoutNode, node);
    if (!jumpoutNodeCache.Contains(node->object)) jumpoutNodeCache.Add(node->object);
}

}
