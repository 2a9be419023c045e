/*
 * Moves a script's entities straight in the tables shared with it. A run lets the script fill in
 * the parameters, then sends the valid records in batches through a job that finds the current
 * leg, interpolates on it and writes the position and the Dirty bit. A record's header is only
 * read here: items that have passed a waypoint, or whose Held bit does not fit, are gathered into
 * the result queue for the script. PinLuaTable has to come first, as a run without a node table or
 * fill function does nothing.
 */
#include "framework/world/crowd/LuaEntityMovementSystem.h"
#include "engine/core/begins-anew.h"
#include "framework/world/crowd/LuaPointCloudProcessor.h"

DESCRIBE(LuaEntityMovementSystem, LuaArraySystem) {
    STATICS(Instance)
    STATE(moveNodeTable, validNodeIndicesTable, positionsTable, entitiesIndexerTable, stateMasksTable, resultQueueTable, entitieParamTable,
          luaFillParamFunc)
    METHODS(PinLuaTable, Clear)
}

Ref<LuaEntityMovementSystem> LuaEntityMovementSystem::Instance;
static const BeginsAnew theMovement(LuaEntityMovementSystem::Instance);

namespace {

struct LuaEntityMovementJob {
    static constexpr int HoldingLevel = 6;  // the view level at which entities stop before their goal

    LuaArray MoveNode, ValidNodeIndices, EntitiesIndexer, PositionsArr, StateMasks;
    double ClientTime;
    float DeltaTime;
    int ViewLodLevel;

    // Splits the integer before anything becomes a float: 3000000125000 gives 125000 and 30000, so
    // x = 12.5 and z = 3, with z in the vector's y.
    static Vector2 Unpack(int64_t packed) { return {float(packed % 100'000'000) / 10000, float(packed / 100'000'000) / 10000}; }

    // False: the item points outside a table.
    bool Execute(int item, ItemBits& ChangedWords) const {
        const int64_t record = ValidNodeIndices.Int(item + 1);
        if (record < 1 || !MoveNode.Holds(record + 1)) return false;
        const int entity = LuaEntityUtil::Resolve(MoveNode.Long(record), EntitiesIndexer);
        if (entity == 0) return true;
        // A header of 200050003 has stop radius 2, last waypoint 5 and heads for waypoint 3.
        const int64_t header = MoveNode.Long(record + 1), heading = header % 10000, last = header / 10000 % 10000;
        const int64_t target = record + 2 * heading;  // a waypoint goes by the index of its time
        // A leg needs a waypoint before its target, hence at least 2. If slot 3 * entity exists,
        // so do the two before it.
        if (heading < 2 || !MoveNode.Holds(target + 1) || !StateMasks.Holds(entity) || !PositionsArr.Holds(3 * entity)) return false;

        const double due = MoveNode.Double(target);
        bool changed = ClientTime > due;
        int64_t from = target - 2, to = target;
        // The script may be late in advancing the header, so the next leg is used already. With
        // times 10, 12 and 15, heading 2 and clock 13, the share is (13 - 12) / (15 - 12) = 1/3;
        // from 15 on the entity waits at the third waypoint.
        if (changed && heading < last) {
            // With a time of about zero the target cannot start a leg, so the leg runs from the
            // waypoint before it.
            if (due > 0.00001) from = target;
            to = target + 2;
            if (!MoveNode.Holds(to + 1)) return false;
        }
        const double left = MoveNode.Double(from), share = (ClientTime - left) / (MoveNode.Double(to) - left);
        const float fraction = share < 0 ? 0 : share < 1 ? float(share) : 1;  // 1 also for 0 / 0
        const Vector2 start = Unpack(MoveNode.Long(from + 1)), end = Unpack(MoveNode.Long(to + 1)), at = start + (end - start) * fraction;

        const int mask = StateMasks.Int(entity);
        const bool held = mask & StateMask::Held;
        const int64_t stopRadius = header / 100'000'000;
        if (ViewLodLevel == HoldingLevel && stopRadius >= 1 && heading == last && (end - at).length() <= float(stopRadius)) {
            // Both times move on with the clock, which keeps the share as it is: the entity can
            // later go on from here without a jump. As heading equals last, `left` is the time at
            // target - 2.
            MoveNode.Set(target, due + DeltaTime);
            MoveNode.Set(target - 2, left + DeltaTime);
            // Reports a Held bit that is not set yet; the other branch reports one that is still
            // set.
            changed |= !held;
        } else {
            changed |= held;
        }
        if (changed) ChangedWords.Set(item);
        if (held) return true;
        PositionsArr.Set(3 * entity - 2, at.x);
        PositionsArr.Set(3 * entity - 1, 0);
        PositionsArr.Set(3 * entity, at.y);
        StateMasks.Set(entity, mask | StateMask::Dirty);
        return true;
    }
};

}

RunAfterAttribute LuaEntityMovementSystem::RunAfter() const { return {&classOf<LuaPointCloudProcessor>}; }

void LuaEntityMovementSystem::PinLuaTable(Table moveNodes, Table validNodeIndices, Table positions, Table stateMasks, Table entitiesIndexer,
                                          Callback<void()> fill, Table parameters, Table resultQueue) {
    moveNodeTable = moveNodes;
    validNodeIndicesTable = validNodeIndices;
    positionsTable = positions;
    stateMasksTable = stateMasks;
    entitiesIndexerTable = entitiesIndexer;
    luaFillParamFunc = fill;
    entitieParamTable = parameters;
    resultQueueTable = resultQueue;
}

void LuaEntityMovementSystem::OnSystemDestroy() {
    luaFillParamFunc = nullptr;
    // A newer system may have put itself here in its constructor; that one must stay.
    if (Instance == this) Instance = nullptr;
}

void LuaEntityMovementSystem::Run() {
    if (!Bound(moveNodeTable) || !luaFillParamFunc) return;
    luaFillParamFunc();
    const LuaArrAccess& parameters = *entitieParamTable;
    const int wanted = parameters.GetInt(1), level = parameters.GetInt(2), low = parameters.GetInt(3), high = parameters.GetInt(4);
    // Checked again because the fill function runs script code, which can call Clear.
    if (level < low || level > high || !Bound(moveNodeTable)) return;

    const LuaEntityMovementJob job{ArrayOf(moveNodeTable),
                                   ArrayOf(validNodeIndicesTable),
                                   ArrayOf(entitiesIndexerTable),
                                   ArrayOf(positionsTable),
                                   ArrayOf(stateMasksTable),
                                   Time::appTime(),
                                   Time::frameTime(),
                                   level};
    // Execute reads this table without asking Holds, so the capacity has to limit the count.
    const int count = Cut(wanted, {job.ValidNodeIndices.capacity()});
    if (count == 0) return;
    ItemBits changed(count);
    World::InBatches(count, WholeWordsBatch(count), [&](int begin, int end) {
        const auto own = job;  // no store can reach a copy, so it stays in registers
        for (int item = begin; item < end; ++item)
            if (!own.Execute(item, changed)) NoteOutside();
    });
    changed.Gather(ArrayOf(resultQueueTable));
}
