#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/arena_battles/oskavel/GameDefine.h"

namespace Oskavel {

class SoliderEntity;
class TileSide;

// A square of a raft, with room for four soldiers; or one that floats in the water until a raft touches it.
class TileEntity : public Component {
public:
    Ref<SceneObject> LTWaveFx, RTWaveFx, LBWaveFx, RBWaveFx;      // at corners without neighbours
    Ref<SceneObject> LTWaterFx, RTWaterFx, LBWaterFx, RBWaterFx;  // at corners that aren't closed in
    Ref<TileSide> LeftSide, TopSide, RightSide, BottomSide;
    int mGridX = 0, mGridY = 0;
    ECampType mECampType = ECampType::None;
    std::map<EDirType, bool> mTakeupDirDict;  // sides with a neighbour on the same raft
    std::map<EPosType, bool> mTakeupPosDict;  // spots that soldiers hold

    // of the last search for a path
    float hCost = 0, gCost = 0;
    Ref<TileEntity> parentNode;
    bool isWalkable = true;

    float fCost() const { return gCost + hCost; }
    bool IsFullTakeup() const { return mTakeupPosDict.size() > 3; }
    bool HasMagnet() const;

    void InitTile(int x, int y, Color color, ECampType eCampType);
    void AddTakeupDir(EDirType eDirType);
    bool GetRandomPosType(EPosType& ePosType) const;  // a free one
    Vector3 ToTakeupPos(EPosType ePosType);           // takes it; a point there, in the world
    void DisTakeup(EPosType ePosType) { mTakeupPosDict.erase(ePosType); }
    void OnRecycleEvent();

private:
    void ShowEdges();
};

// One of the four edges of a tile. While the tile floats freely, a raft that touches an edge takes it on there.
class TileSide : public Component {
public:
    Ref<Renderer> MeshRenderer;
    Ref<Collider> HitCollider;
    EDirType mEDirType = EDirType::Left;

    Color TileColor() const;
    void TileColor(Color v);
    bool EnableTrigger() const { return HitCollider->enabled(); }
    void EnableTrigger(bool v) { HitCollider->enabled(v); }

    void OnTriggerEnter(Ref<Collider> other) override;
};

// A tile that draws free soldiers towards its raft.
class TileWithMagnet : public Component {
public:
    Ref<Transform> rangeTrans;
    float mEffectRange = 0;

    Ref<TileEntity> Tile() const { return GetComponent<TileEntity>(); }
    void InitMagnet();
    void Awake() override { InitMagnet(); }
    void Update() override;
};

// Marks a free tile that carries a soldier.
class TileWithSolider : public Component {
public:
    void ResetSelf();
    void Abandon();  // it floats on as a plain tile
};

// The tiles of a raft, by their cells.
class TileManager : public Component {
public:
    using CreateFunc = Callback<Ref<TileEntity>()>;

    List<Ref<TileEntity>> mTileList;  // as they joined; the first is (0, 0)
    std::map<int, Ref<TileEntity>> mTileDict;
    ECampType mECampType = ECampType::None;
    Color mTileColor;
    int mMinGridX = 0, mMaxGridX = 0, mMinGridY = 0, mMaxGridY = 0;

    int Columns() const { return mMaxGridX - mMinGridX + 1; }
    int Rows() const { return mMaxGridY - mMinGridY + 1; }

    void InitMgr(Color teamColor, ECampType eCampType);
    void AddOneTile(int x, int y, Ref<TileEntity> tile);
    void AddOneTile(Ref<TileEntity> tile);
    void AddSomeTiles(int num, CreateFunc createFunc = {});  // at chance places beside the others; plain ones without a function
    bool CanAddTile(int x, int y) const;
    bool ContainTile(Ref<TileEntity> tile) const { return GetTileByXY(tile->mGridX, tile->mGridY) == tile; }
    Ref<TileEntity> GetTileByXY(int x, int y) const;
    int ConvertIndex(int x, int y) const { return x * 1000 + y; }
    static Vector3 ConvertPos(int x, int y) { return Vector3(float(x), 0, float(y)) * GameDefine::TILE_TOTAL_SIZE; }
    bool GetLimitGridVal(int& minGridX, int& maxGridX, int& minGridY, int& maxGridY) const;
    Rect CalcuTakeupRect() const;  // in the world's frame
    List<Ref<TileEntity>>& GetAllTiles() { return mTileList; }
    List<Ref<TileEntity>> FindPathActual(Ref<TileEntity> start, Ref<TileEntity> target) const;  // with both ends; empty: no way
    void OnRecycleEvent();
};

}
