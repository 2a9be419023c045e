#pragma once
#include "minigames/games/arena_battles/oskavel/Steering.h"
#include "minigames/kits/small/Instances.h"

namespace Oskavel {

// The lagoon: lays out a level, keeps what floats in it, and runs the fights between the player's raft and the others.
class WorldManager : public kits::WithInstance<WorldManager> {
public:
    static inline int LevelID = 1;  // as the host counts; past the last row the table begins again
    Ref<CameraController> cameraCtrl;
    EGameState CurGameState = EGameState::Ready;
    Ref<Transform> maskTrans;                                   // 10 × 10, stretched over the level's area
    Curve cameraDisCurveForBattle, cameraOffsetCurveForBattle;  // how the camera comes nearer, and goes over to both rafts

    Ref<SelfManager> mSelfMgr;
    List<Ref<EnemyManager>> mEnemyList;
    Rect mWorldZone;                                                                            // where rafts may be
    List<Ref<TileEntity>> mEmptyTileList, mEmptyTileWithSoliderList, mEmptyTileWithMagnetList;  // they float freely
    List<Ref<SoliderEntity>> mEmptySoliderStrongList, mEmptySoliderFireList;                    // normal ones aren't listed
    List<Vector3> mPropPosList;                                                                 // where more may appear

    Vector3 SelfPos() const { return mSelfMgr ? mSelfMgr->transform->localPosition() : Vector3(); }
    Rect WorldZone() const { return mWorldZone; }
    bool IsOutOfWorld(Vector3 pos, float padding, EDirType& eDirType) const;

    void Start() override;
    void Update() override;
    int GetLevelID() const;
    void InitBattle();
    void RestartBattle();
    void ClearBattle();

    // what floats
    Vector3 GetPropBornPos();
    void DropEmptyTile(Ref<TileEntity> tile, Vector3 pos);
    void RemoveEmptyTile(Ref<TileEntity> tile);
    void DropEmptySolider(Ref<SoliderEntity> solider);
    void RemoveEmptySolider(Ref<SoliderEntity> solider);
    void GetAllSolidersInRange(Vector3 pos, float range, List<Ref<SoliderEntity>>& soliderList) const;

    // fights
    void StartBattle(Ref<PlayerManager> battleA, Ref<PlayerManager> battleB);
    Routine DoingBattle(Ref<PlayerManager> battleA, Ref<PlayerManager> battleB);
    void PlayDeadEffect(Ref<PlayerManager> playerMgr);
    void OverBattle(Ref<PlayerManager> battleA, Ref<PlayerManager> battleB);

    // Spreads the enemies over the free rectangles in the cache, from this one on. The first cuts a rectangle around a raft before.
    void ToPutNext(int enemyIndex, List<Rect>& cacheList, Rect parentRect, Rect curRect, float padding);
    void RandomPutEnemy(int enemyIndex, List<Rect>& cacheList);

private:
    void LayOutPropPoints();
    void CheckProps();
    std::optional<Vector3> FreePoint();
    void AddSelf();
    void AddEnemy(const EnemyStaticItem& row);
    List<Ref<TileEntity>>& ListOf(const Ref<TileEntity>& tile);

    LevelStatic::Row mLevel;
    bool mIsFirstCheckProp = false;
    float mCheckPropTime = 0;  // until more items may appear
};

}
