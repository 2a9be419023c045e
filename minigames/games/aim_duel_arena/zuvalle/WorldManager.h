#pragma once
#include "minigames/games/aim_duel_arena/zuvalle/EnemyBehaviour.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"

namespace Zuvalle {

class CameraFollow;
class MapBehaviour;

// A match: who and what is on the arena, who eats whom, and how it ends. An id is always that of a scene object.
class WorldManager : public kits::WithInstance<WorldManager>, public kits::IWorld {
public:
    GameDefine::EGameState CurGameState = GameDefine::EGameState::Over;
    int mLevelID = 0;
    Ref<CameraFollow> mCameraMgr;
    Ref<PlayerBehaviour> mPlayer;  // none once it was eaten
    List<Ref<EnemyBehaviour>> mEnemyList;
    Ref<SceneObject> mCrownObj;  // over the largest blob
    Ref<MapBehaviour> mMap;

    // Loose drops come in groups, which are topped up from time to time.
    float mCheckEmptyDropElpase = 0, mCheckEmptyDropTime = 0;  // seconds
    float mCheckEmptyDropRatio = 0;                            // of the most groups: with more of them nothing comes
    int mMaxEmptyDropNum = 0;                                  // groups
    int mMinEmptyDropCellNum = 0, mMaxEmptyDropCellNum = 0;    // drops in a group
    int mMinDisForEmptyAndPlayer = 0;                          // how near a new group may be to anything
    std::map<int, Ref<Drop>> mEmptyDropDict, mRoleDropDict;    // the loose ones, and what blobs have lost
    std::map<int, List<Ref<Drop>>> mEmptyGroupDict;
    int mEmptyGroupID = 0;  // of the next one

    static const std::map<int, List<Vector2>> PLAYER_POINT_DICT;  // by the starting size: angle and distance of each cell

    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    Ref<CameraFollow> CameraMgr() const { return mCameraMgr; }

    // From the set-up to the end.
    void InitBattle(int levelID) override;
    void ResetBattle() override;
    void ClearAll();
    void StartBattleMode();
    void OnTimeOut();
    void OnQuit() override;
    void OnFail();
    void OnSuccess();
    bool IsOver() const override { return CurGameState == GameDefine::EGameState::Over; }

    // What comes and goes.
    void InitAllPlayers();
    void CheckEmptyDropNum();
    int GetEnablePos(int posIndex, float length) const;  // the first free place from there on; past the end: none
    bool IsNearRole(Vector3 position) const;
    bool IsNearDropCell(Vector3 position) const;
    void RemoveEmptyDrop(Ref<Drop> drop);
    static std::string GetRandomName(int length);
    template<class T> Ref<T> Put(const std::string& key, Vector3 position) {  // from the pool
        auto thing = PrefabPoolManager::Instance->Get(key)->template GetComponent<T>();
        thing->transform->SetParent(transform);
        thing->transform->SetPlace(position, Quaternion::identity);
        return thing;
    }

    // Who and what there is; none: nothing like that.
    Ref<Drop> GetRandomDrop() const;
    Ref<Drop> GetDropByID(int id) const;
    Ref<RoleBehaviour> GetClosestTargetRole(Ref<RoleBehaviour> role) const;
    Ref<RoleBehaviour> GetRoleByID(int id) const;

    // Two blobs have met.
    void TriggerRoleAndCell(Ref<RoleBehaviour> role, Ref<Cell> cell);
    void TriggerCellAndCell(Ref<Cell> cellA, Ref<Cell> cellB);
    void TriggerRoleAndRole(Ref<RoleBehaviour> roleA, Ref<RoleBehaviour> roleB);
    void TriggerEaten(Ref<RoleBehaviour> atk, Ref<RoleBehaviour> def);

private:
    struct Remains;
    List<Ref<RoleBehaviour>> Roles() const;  // the player first
    void GrowAbout(Ref<RoleBehaviour> role, int cells);
    void PlaceEnemies();
    void AddGroup(Vector3 position);
    bool Beats(const Ref<RoleBehaviour>& one, const Ref<RoleBehaviour>& other) const;
    void TakeCell(Ref<Cell> cell, Ref<RoleBehaviour> winner, Ref<Transform> part);
    void TakeHead(Ref<RoleBehaviour> loser, Ref<RoleBehaviour> winner, Ref<Transform> part);
    Ref<Drop> Leave(const Remains& remains, Color color);
    void End();
};

}
