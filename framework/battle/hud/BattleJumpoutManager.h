#pragma once
#include "framework/battle/stage/BattleComponentHub.h"

namespace Dravo::Battle {

class BattleActorNode;

// For scripts that let things jump out of actors: empty nodes to carry them, and the area that they may land in.
class BattleJumpoutManager : public BattleComponent {
public:
    Bounds upper, lower;
    List<Ref<SceneObject>> jumpoutNodeCache;  // free ones

    void Awake() override;
    Bounds GetJumpBounds(Ref<BattleActorNode> node);  // in the world
    Ref<Transform> AllocJumpoutNode();
    void ReleaseJumpoutNode(Ref<Transform> node);
};

}
