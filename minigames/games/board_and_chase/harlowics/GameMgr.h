#pragma once
#include "engine/physics/graphs.h"
#include "minigames/games/board_and_chase/harlowics/Pasture.h"
#include "minigames/games/board_and_chase/harlowics/UIPanel.h"

namespace HarlowicsMG {

// Drives stakes in and pulls them out, sends the wolves off and decides the result. It outlives the levels.
class GameMgr : public Object, public tq::Singleton<GameMgr> {
public:
    Ref<UIPanel> mUIPanel;
    Ref<PathGraph> grid;
    Ref<SceneObject> mTmpToolObj;    // the stake that the others are copies of
    List<Ref<PathSeeker>> mSeekers;  // of the wolves, once they have set out
    List<Ref<RigAnimation>> mRigs;
    List<Vector3> endPoints;                   // where they want to go
    std::map<int, Ref<SceneObject>> mObjDict;  // the stakes, by their nodes
    List<int> mIndexList;                      // the nodes that animals cover
    int mObstacle = 0;                         // stakes in place
    int mResultNum = 0, mSuccessNum = 0;       // wolves who have looked for a way, and who have found one
    bool isOver = false;

    void Init();
    void CleanData();
    void CleanGameObj();
    void UpdateUI();
    void AddFence(Vector3 vector3);
    void StartCheckGameResult();
    void GameOver();

private:
    int StakesLeft() const { return LevelMgr::Instance()->GetLevelInfo()->m_obstacle - mObstacle; }
    void CalPos();
    void OnPathComplete(const GraphPath& p);
    void DealWithResult(bool cutOff);
    void UpdateUIResult(bool won);
};

}
