#pragma once
#include "engine/core/scene.h"

// What skills and scripts tell an actor's animator, and how its attacks move it.
namespace Dravo::Battle {
using namespace engine;

class BattleActorNode;

struct AnimAttachConfig {};
struct AttachBoolConfig : AnimAttachConfig {
    std::string animStr = "CanMove";
    bool animBool = false;
};
struct AttachIntConfig : AnimAttachConfig {
    std::string animStr = "Skill";
    int value = 0;
};

enum class e_MoveTo { Target, Row, Team, Center };

// On a card while it attacks; the states of its animator move it accordingly.
struct ActingConfig : std::enable_shared_from_this<ActingConfig> {
    Ref<BattleActorNode> ActingNode;
    List<Ref<BattleActorNode>> TargetNodes;  // it goes to the first
    bool moveFromOrigin = false;             // from where the card is now, not from its node
    SharedRef<AttachBoolConfig> AttachBool;
    e_MoveTo moveTo = e_MoveTo::Target;
    float attackRange = 3;  // it stops so far before
    bool away = false;      // it has run off, and not come back yet
};

struct MoveAttackConfig {
    enum class MoveType { Forward, Backward };
    List<std::string> m_AnimStr{"Move", "Return"};  // the trigger of each type
    Curve moveCurve;
    MoveType moveType = MoveType::Forward;
    bool AnimTrigger = false;
};

struct BattleActorMoveAttackCfg {
    int targetLayoutPos = 0;
    MoveAttackConfig moveAttackConfig;
};

}
