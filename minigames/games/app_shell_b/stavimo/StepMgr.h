#pragma once
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

// The last run: ahead over stairs that appear below the player, three tiles each, until the tiles or the stairs are at their end.
class StepMgr : public Singleton<StepMgr> {
public:
    static constexpr int TILE_CHANGE_STAIR_NUM = 3;

    void InitStep();  // a level has been built
    void m_Update();

private:
    void FinalMove();
    void CheckPlayerPass();
    void CreateStairs(Ref<Transform> stair);
    void RemoveTile(Ref<Transform> stair);
    void End(Ref<Transform> stair);
    void ReachChest();
    void OpenChest();
    void LevelClear() { shell.SendMsg(SendType::LevelClear); }

    List<Ref<Transform>> stepList;                        // those ahead
    List<Ref<Transform>> finalTileList;                   // the player's tiles, from the top
    int stairNum = 0, stairNumbers = 0;                   // stairs reached, and all
    float finalTarget = 0;                                // the height to climb to
    bool isFinaly = false, isUp = false, isOver = false;  // running, climbing, at the end
};

}
