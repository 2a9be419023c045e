#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/ketholm/GameDefine.h"

namespace Ketholm {

// A piece of the road, or a part of one that is another kind of road: the way out of a pool, the landing above the stairs.
class RoadItem : public Component {
public:
    ERoadType mRoadType = ERoadType::Normal;
    Ref<Transform> mNextPointTrans;  // where the next piece begins
    Ref<Transform> mBlockTrans;      // where a block may stand, or none
    float mTopY = 0;                 // its highest point, from its origin
    float NextOffsetHeight = 0;      // the step up or down to the next piece

    Vector3 NextPoint() const { return (mNextPointTrans ? mNextPointTrans : transform)->position(); }
    bool IsEnableBlock() const { return bool(mBlockTrans); }
    Vector3 BlockPoint() const { return mBlockTrans->position(); }
    ERoadType CurRoadType() const { return mRoadType; }
    float TopY() const { return mTopY; }
    bool Spans(float z) const { return transform->position().z <= z && z <= NextPoint().z; }
};

// A rock or a box in one lane. It stops everybody until a drill breaks it.
class BlockItem : public Component {
public:
    EBlockType mBlockType = EBlockType::Rock;

    EBlockType CurBlockType() const { return mBlockType; }
    void PlayBrokenEffect();
};

// An entry of a level's road: "0-2#1" is road 0 with a block, and the next piece begins 2 lower.
struct RoadInfo {
    int roadId = 0, offsetHeight = 0, blockId = -1;  // −1: no block
};

// Lays the road of a level, and knows which piece a racer is on.
class RoadManager : public Component {
public:
    List<Ref<Transform>> mStartPointArr;  // by EControlType
    List<Ref<RoadItem>> mRoadList;        // from the start piece to the end piece
    List<Ref<SceneObject>> mBlockList;
    float mTotalLength = 0;

    void CreateRoadByLevelData(LevelStatic::Row levelSI);
    void ClearAllRoads();
    Vector3 GetPlayerPos(int controlType) const;
    Ref<RoadItem> GetRoadItemByCollider(Ref<Collider> collider) const;  // none: beside the road, or beyond it
    float ConvertRoadProgress(float posZ) const;                        // 0 to 1
    static RoadInfo ParseRoadInfo(const std::string& roadStr);
    static void UpdateCollider(Ref<BoxCollider> boxCollider, Vector3 startPos, Vector3 endPos);

private:
    List<Ref<RoadItem>> mParts;  // of each piece, and after them itself

    Ref<SceneObject> Place(const std::string& path, Vector3 at);
    Ref<RoadItem> Lay(const std::string& path, Vector3 at);
};

}
