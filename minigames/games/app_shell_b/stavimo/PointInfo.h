#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

class EnemyMgr;

// A point of the grid. Its name says where it has neighbours: "1-0-1-1" ahead, to the left and to the right, but not behind.
class PointInfo : public Component {
public:
    bool IsPlayerBirthPoint = false;             // where the player enters
    Ref<EnemyMgr> EnemyInfo;                     // who stands here
    std::map<std::string, Ref<PointInfo>> next;  // the neighbours, by direction

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    Ref<Transform> GetEnemyFontPoint(Ref<Transform> nextPointTF) const;  // where to stop before the enemy on a neighbour
};

// Marks where the last run leads to.
class FinalPointInfo : public Component {};

}
