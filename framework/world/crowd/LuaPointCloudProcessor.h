#pragma once
#include "framework/world/crowd/LuaArraySystem.h"

// Tells a script which of the map's fixed points to load, nearest first, and which to unload. Pairs are packed as y × 1e4 + x.
//
//     a point:  position: its pair                    radius: collision size × 1e4 + view radius
//     an area:  position: xMax × 1e8 + lower corner   radius: 1e8 + yMax × 1e4
//
// The fill function writes four parameters: the number of points, the view level, the view's centre x and y. The load list has its count,
// then for each point its number, how many parts, and those; the unload list its count and the points.
class LuaPointCloudProcessor : public LuaArraySystem {
public:
    static Ref<LuaPointCloudProcessor> Instance;

    Table positionsTable, radiusTable;
    Table resViewIdxTable;           // a point's view type, from 1
    Table lodLoadWords;              // a bit for each of its parts that is loaded
    Table resViewInLevelRangeWords;  // six for each type: the parts shown at each level
    Table resViewInLowLevelWords;    // six for each type: those not needed beyond 6, 5 … 1 of the load distances
    Table sandLevelSize;             // pairs: each level's unload distance, then twice the six load distances
    Table processParamTable, loadQueueTable, unLoadQueueTable;
    Callback<void()> luaFillParamFunc, luaSyncPointFunc;

    LuaPointCloudProcessor() { Instance = Ref(this); }
    void PinLuaTable(Table positions, Table radii, Table viewTypes, Table loadedParts, Table levelParts, Table lowLevelParts,
                     Table viewDistances, Table processParam, Table loadQueue, Table unLoadQueue, Callback<void()> fill,
                     Callback<void()> syncPoint);
    void Clear() { luaFillParamFunc = luaSyncPointFunc = nullptr; }
    void luaSyncPoint() { luaSyncPointFunc.Try(); }
    bool CheckPointCollision(int testPosX, int testPosY, float testRadius);  // true also when it can't tell

    void OnSystemDisable() override { Sync(); }
    void OnSystemDestroy() override;

private:
    void Run() override;
};
