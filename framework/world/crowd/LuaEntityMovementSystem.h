#pragma once
#include "framework/world/crowd/LuaArraySystem.h"

// Moves the entities of a script along timed waypoints, and lists those whose path needs the script. A path's record is
//
//     reference, stop radius × 1e8 + last waypoint × 1e4 + the one it heads for, then for each waypoint: time, z × 1e12 + x × 1e4
//
// The fill function writes four parameters: how many of the records' starts count, the view level, and the lowest and highest level at
// which entities move.
class LuaEntityMovementSystem : public LuaArraySystem {
public:
    static Ref<LuaEntityMovementSystem> Instance;

    Table moveNodeTable, validNodeIndicesTable, positionsTable, entitiesIndexerTable, stateMasksTable, resultQueueTable, entitieParamTable;
    Callback<void()> luaFillParamFunc;

    LuaEntityMovementSystem() { Instance = Ref(this); }
    void PinLuaTable(Table moveNodes, Table validNodeIndices, Table positions, Table stateMasks, Table entitiesIndexer,
                     Callback<void()> fill, Table parameters, Table resultQueue);
    void Clear() {
        luaFillParamFunc = nullptr;
        moveNodeTable = nullptr;
    }

    RunAfterAttribute RunAfter() const override;
    void OnSystemDestroy() override;

private:
    void Run() override;
};
