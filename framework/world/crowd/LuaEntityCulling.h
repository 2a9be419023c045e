#pragma once
#include "framework/world/crowd/LuaArraySystem.h"

// Shows a script's entities by the view level, lists those to load, to unload and to give another level of detail, and takes attached
// ones to their parents. An entity's LOD range has four digits; from the right: lowest and highest level at which it is shown, lowest and
// highest of its inner detail. The fill function writes four parameters: the number of entities, -, the view level, the scale factor.
class LuaEntityCulling : public LuaArraySystem {
public:
    static Ref<LuaEntityCulling> Instance;

    Table positionsTable, scalesTable, radiusTable, lodRangesTable, stateMasksTable, parentEntitiesTable, entitiesIndexerTable;
    Table loadQueueTable, unLoadQueueTable, innerLodChangedTable, entitieParamTable;
    Callback<void()> luaFillEntitiesParamFunc;
    float luaViewScaleFactor = 0;  // these three: as last read
    int viewLodLevel = 0, entityCount = 0;

    LuaEntityCulling() { Instance = Ref(this); }
    void PinLuaTable(Table positions, Table scales, Table radii, Table lodRanges, Table stateMasks, Table parentEntities,
                     Table entitiesIndexer, Callback<void()> fill, Table loadQueue, Table unLoadQueue, Table innerLodChanged,
                     Table parameters);
    void Clear() {
        luaFillEntitiesParamFunc = nullptr;
        positionsTable = nullptr;
        entityCount = 0;
    }
    Jobs::Handle GetLodJobHandle() const { return {}; }  // it has ended before anybody can ask
    void JobFeedback() {}

    RunAfterAttribute RunAfter() const override;
    void OnSystemDisable() override { Sync(); }
    void OnSystemDestroy() override;

private:
    void Run() override;
};
