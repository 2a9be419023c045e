#include "framework/world/crowd/LuaEntityCulling.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/camera.h"
#include "framework/world/crowd/LuaEntityMovementSystem.h"

DESCRIBE(LuaEntityCulling, LuaArraySystem) {
    STATICS(Instance)
    STATE(positionsTable, scalesTable, radiusTable, lodRangesTable, stateMasksTable, parentEntitiesTable, entitiesIndexerTable,
          loadQueueTable, unLoadQueueTable, innerLodChangedTable, entitieParamTable, luaFillEntitiesParamFunc, luaViewScaleFactor,
          viewLodLevel, entityCount)
    METHODS(PinLuaTable, Clear, GetLodJobHandle, JobFeedback)
}

Ref<LuaEntityCulling> LuaEntityCulling::Instance;
static const BeginsAnew theCulling(LuaEntityCulling::Instance);

namespace {

// The four sides of a view, tested at once.
struct PlanePacket4 {
    using Four = float __attribute__((vector_size(16)));
    Four x, y, z, distance, reach;

    bool Outside(Vector3 centre, float halfSize) const {
        const auto behind =
            std::bit_cast<std::array<uint64_t, 2>>(x * centre.x + y * centre.y + z * centre.z + distance + reach * halfSize <= 0);
        return behind[0] | behind[1];
    }
};

PlanePacket4 CreateSOAPlanes(const List<Plane>& planes) {
    PlanePacket4 packet{};
    for (int i = 0; i < 4; ++i) {
        const Vector3 n = planes[i].normal;
        packet.x[i] = n.x;
        packet.y[i] = n.y;
        packet.z[i] = n.z;
        packet.distance[i] = planes[i].distance;
        packet.reach[i] = std::fabs(n.x) + std::fabs(n.y) + std::fabs(n.z);
    }
    return packet;
}

struct CullingLists {
    ItemBits RequestLoadWords, RequestUnLoadWords, innerLodChangedWords;
    ItemBits later;  // attached to one that is attached itself, which another worker may be moving
    explicit CullingLists(int count) : RequestLoadWords(count), RequestUnLoadWords(count), innerLodChangedWords(count), later(count) {}
};

struct LuaEntityFrustumCullAndSelectLod {
    static constexpr int FirstUnscaledLevel = 3;
    static constexpr float LoadMargin = 3, UnloadMargin = 6, UnloadShare = 0.3f;

    PlanePacket4 sides;
    LuaArray PositionsArr, RadiusArr, LodRangesArr, ParentEntitiesArr, EntitiesIndexerArr, StateMasks;
    int viewLodLevel, count;
    float luaViewScaleFactor;

    bool InRange(int range) const { return range % 10 <= viewLodLevel && viewLodLevel <= range / 10 % 10; }

    // The same answer before and after the entity's own turn, so that the workers' pace changes nothing.
    bool EndsDirty(int entity, int mask) const {
        using namespace StateMask;
        return mask & Dirty || (entity <= count && !(mask & Ignored) && InRange(LodRangesArr.Int(entity)) != bool(mask & Shown));
    }

    int ParentOf(int item) const {  // below 0 for none
        return ParentEntitiesArr.Holds(item + 1) ? LuaEntityUtil::Resolve(ParentEntitiesArr.Long(item + 1), EntitiesIndexerArr) - 1 : -1;
    }

    // False: the item points outside a table.
    [[gnu::always_inline]] bool Execute(int item, CullingLists& lists, bool alone) const {
        using namespace StateMask;
        const int entity = item + 1, before = StateMasks.Int(entity);
        int mask = before;
        if (mask & Ignored) return true;
        if (mask & Attached) {
            if (!ParentEntitiesArr.Holds(entity)) return false;
            if (const int parent = LuaEntityUtil::Resolve(ParentEntitiesArr.Long(entity), EntitiesIndexerArr)) {
                if (!StateMasks.Holds(parent) || !PositionsArr.Holds(3 * parent)) return false;
                const int parentMask = StateMasks.Int(parent);
                if (parentMask & Attached && !alone) {
                    lists.later.Set(item);
                    return true;
                }
                if (mask & Dirty || EndsDirty(parent, parentMask)) {
                    mask |= Dirty;
                    for (int axis = 0; axis < 3; ++axis) PositionsArr.Set(3 * entity - axis, PositionsArr.Double(3 * parent - axis));
                }
            }
        }

        const int range = LodRangesArr.Int(entity);
        const bool inRange = InRange(range);
        if (inRange != bool(mask & Shown)) mask = (mask ^ Shown) | Dirty;
        if (mask != before) StateMasks.Set(entity, mask);

        const Vector3 position = LuaEntityUtil::Position(PositionsArr, entity);
        float radius = RadiusArr.Float(entity);
        if (inRange && viewLodLevel < FirstUnscaledLevel) radius /= luaViewScaleFactor;
        if (inRange && !sides.Outside(position, radius + LoadMargin)) {
            if ((mask & (Wanted | Loaded | Loading)) == Wanted) lists.RequestLoadWords.Set(item);
            const int innerLow = range / 100 % 10;
            const bool inner = innerLow <= viewLodLevel && viewLodLevel <= range / 1000;
            if (mask & Loaded && innerLow >= range % 10 && inner != bool(mask & InnerLod)) lists.innerLodChangedWords.Set(item);
        } else if (mask & Loaded && sides.Outside(position, radius + UnloadShare * radius + UnloadMargin)) {
            lists.RequestUnLoadWords.Set(item);
        }
        return true;
    }
};

}

RunAfterAttribute LuaEntityCulling::RunAfter() const { return {&classOf<LuaEntityMovementSystem>}; }

void LuaEntityCulling::PinLuaTable(Table positions, Table scales, Table radii, Table lodRanges, Table stateMasks, Table parentEntities,
                                   Table entitiesIndexer, Callback<void()> fill, Table loadQueue, Table unLoadQueue, Table innerLodChanged,
                                   Table parameters) {
    positionsTable = positions;
    scalesTable = scales;
    radiusTable = radii;
    lodRangesTable = lodRanges;
    stateMasksTable = stateMasks;
    parentEntitiesTable = parentEntities;
    entitiesIndexerTable = entitiesIndexer;
    luaFillEntitiesParamFunc = fill;
    loadQueueTable = loadQueue;
    unLoadQueueTable = unLoadQueue;
    innerLodChangedTable = innerLodChanged;
    entitieParamTable = parameters;
}

void LuaEntityCulling::OnSystemDestroy() {
    luaFillEntitiesParamFunc = nullptr;
    if (Instance == this) Instance = nullptr;
}

void LuaEntityCulling::Run() {
    if (!luaFillEntitiesParamFunc || !ArrayOf(positionsTable).capacity() || !ArrayOf(radiusTable).capacity()) return;
    luaFillEntitiesParamFunc();
    if (!Bound(positionsTable)) return;
    entityCount = entitieParamTable->GetInt(1);
    viewLodLevel = entitieParamTable->GetInt(3);
    luaViewScaleFactor = float(entitieParamTable->GetDouble(4));
    if (entityCount < 1) return;

    const LuaArray positions = ArrayOf(positionsTable), radii = ArrayOf(radiusTable), ranges = ArrayOf(lodRangesTable),
                   masks = ArrayOf(stateMasksTable);
    const int count = Cut(entityCount, {positions.capacity() / 3, radii.capacity(), ranges.capacity(), masks.capacity()});
    const LuaEntityFrustumCullAndSelectLod job{CreateSOAPlanes(Camera::main()->FrustumPlanes()),
                                               positions,
                                               radii,
                                               ranges,
                                               ArrayOf(parentEntitiesTable),
                                               ArrayOf(entitiesIndexerTable),
                                               masks,
                                               viewLodLevel,
                                               count,
                                               luaViewScaleFactor};
    CullingLists lists(count);
    World::InBatches(count, WholeWordsBatch(count), [&](int begin, int end) {
        const auto own = job;  // no store can reach a copy, so it stays in registers
        for (int item = begin; item < end; ++item)
            if (!own.Execute(item, lists, false)) NoteOutside();
    });
    List<int> chain;  // each parent's turn comes before its own
    lists.later.Each([&](int item) {
        for (; item >= 0 && lists.later.Take(item); item = job.ParentOf(item)) chain.Add(item);
        while (!chain.empty()) job.Execute(chain.Take(chain.count() - 1), lists, true);
        return true;
    });
    lists.RequestLoadWords.Gather(ArrayOf(loadQueueTable));
    lists.RequestUnLoadWords.Gather(ArrayOf(unLoadQueueTable));
    lists.innerLodChangedWords.Gather(ArrayOf(innerLodChangedTable));
}
