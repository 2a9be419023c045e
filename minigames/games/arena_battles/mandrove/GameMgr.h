#pragma once
#include "minigames/games/arena_battles/mandrove/AllyBehaviour.h"
#include "minigames/games/arena_battles/mandrove/EnemyBehaviour.h"
#include "minigames/host/GameEntry.h"

namespace Mandrove {

enum class EGameState { Ready, Battle, Over };

// A match: who and what is on the arena, who holds the crown, and how it ends. An id is always that of a scene object.
class GameMgr : public Object, public tq::Singleton<GameMgr> {
public:
    EGameState CurGameState = EGameState::Ready;
    Ref<SceneObject> mTmpRobotlObj;  // the leader that the others are copies of, parked far below
    Ref<SceneObject> mPlayerObj;
    Ref<RobotBehaviour> mPlayerRobot;
    std::map<int, Ref<RobotBehaviour>> mRobotMap;  // all living leaders, the player first
    List<Ref<RobotBehaviour>> mEnemyList;          // the computer's
    std::map<int, Ref<SceneObject>> mEmptyAllyDict, mCrateDict;
    List<Vector3> mBornPosList, mAllyBornPosList;  // of the computer's leaders, of free archers
    Ref<SceneObject> mBuffObj;                     // the speed pickup, when there is one

    // The match, from its set-up to its end.
    void Init();
    void StartBattleMode();
    void GameTimeOut();
    void GameWin();
    void GameFail();
    void OnGameBackEvent();
    void CleanGameObj();
    void CleanData();

    // What comes and goes.
    Ref<AllyBehaviour> BuildAlly(const std::string& prefabName, Vector3 position);
    void BuildCrate(Vector3 position);
    void BuildEmptyAlly();
    void BuildBuff();
    void RecycleCrate(Ref<CrateBehaviour> crate);
    void RemoveEmptyAlly(Ref<AllyBehaviour> ally) { mEmptyAllyDict.erase(ally->object.id()); }
    void RemoveRobot(Ref<RobotBehaviour> robot);

    // Who is where. None: there is nobody.
    Ref<SceneObject> GetRandomAlly(float probability) const;  // so likely a free archer, else a crate
    Ref<SceneObject> GetAllyByID(int id) const;               // either
    Ref<RobotBehaviour> GetClosestTargetRole(Ref<RobotBehaviour> robot) const;
    Ref<RobotBehaviour> GetRobotByID(int id) const;
    Ref<RobotBehaviour> GetPlayerRobot() const { return mPlayerRobot; }

    void SendArrow(Ref<RobotBehaviour> one, Ref<RobotBehaviour> two);  // each loses an archer to the other
    int CheckCrown();                                                  // the team that has it now

private:
    Ref<RobotBehaviour> BuildRobot(Vector3 position);
    void BuildEnemy(Vector3 position, EAIType type, int level, const char* archers, const std::string& range);
    void DrawBornPositions();
    void PutEmptyAlly(Vector3 position);
    bool Registered(const Ref<RobotBehaviour>& robot) const { return robot && mRobotMap.contains(robot->mTeamId); }
};

}
