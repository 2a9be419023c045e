/*
 * Decides which parts of a script's points to load and which points to unload, by their distance
 * from the view's centre and the view level. Run lets the script fill in the parameters, and a job
 * then checks the points in batches, each of which collects its requests in a place of its own.
 * The gather functions merge these into the two queues, after which luaSyncPoint is registered
 * with the barrier. CheckPointCollision is a separate query, but it calls the same fill function
 * and reads the same parameter table.
 */
#include "framework/world/crowd/LuaPointCloudProcessor.h"
#include "engine/core/begins-anew.h"

DESCRIBE(LuaPointCloudProcessor, LuaArraySystem) {
    STATICS(Instance)
    STATE(positionsTable, radiusTable, resViewIdxTable, lodLoadWords, resViewInLevelRangeWords, resViewInLowLevelWords, sandLevelSize,
          processParamTable, loadQueueTable, unLoadQueueTable, luaFillParamFunc, luaSyncPointFunc)
    METHODS(PinLuaTable, Clear, luaSyncPoint, CheckPointCollision)
}

Ref<LuaPointCloudProcessor> LuaPointCloudProcessor::Instance;
static const BeginsAnew thePoints(LuaPointCloudProcessor::Instance);

namespace {

constexpr int ViewLevels = 6, MostRequests = 16, LeastPointBatch = 128, LeastViewRadius = 1000;
constexpr int64_t AreaMark = 100'000'000;

// Four digits each: 200010 gives x = 10 and y = 20. What lies above the eighth digit is dropped.
Vector2 GridPair(int64_t packed) { return {float(packed % 10000), float(packed / 10000 % 10000)}; }
Vector2 Distances(int64_t packed) { return {float(packed % 10000), float(packed / 10000)}; }  // y may reach beyond the grid

struct FilterWord {
    // Counts from 0, while the tables count from 1; the gather functions add the 1.
    int index;
    float dist;         // squared
    uint64_t viewWord;  // the parts
};

// A small heap with the nearest on top. When it is full a nearer one takes the last place: the nearest of all is always kept.
struct NearPoints {
    std::array<FilterWord, MostRequests> words;
    int count = 0;

    void Insert(FilterWord word) {
        // When full, the word competes with the last place only. That is a leaf but not
        // necessarily the farthest point, so the 16 kept need not be exactly the 16 nearest.
        if (count < MostRequests) ++count;
        else if (word.dist >= words.back().dist) return;
        int at = count - 1;
        // Parents move down until the word fits: 3 put into [5, 9] starts at place 2, pushes the 5
        // there and gives [3, 9, 5].
        for (; at > 0 && word.dist < words[(at - 1) / 2].dist; at = (at - 1) / 2) words[at] = words[(at - 1) / 2];
        words[at] = word;
    }
    FilterWord TakeNearest() {
        // Needs a count of at least 1. The last word fills the gap at the top and sinks below
        // nearer children: [3, 9, 5] yields 3 and leaves [5, 9].
        const FilterWord nearest = words[0], last = words[--count];
        int at = 0;
        for (int child; (child = 2 * at + 1) < count; at = child) {
            if (child + 1 < count && words[child + 1].dist < words[child].dist) ++child;
            if (last.dist <= words[child].dist) break;
            words[at] = words[child];
        }
        words[at] = last;
        return nearest;
    }
};

// What one batch has found.
struct PointRequests {
    NearPoints load;
    std::array<int, MostRequests> unload;
    int unloadCount = 0;
};

struct ProcessPointCloudVisibilityJob {
    LuaArray points, radii, resViewIndices, lodLoadWords, resViewInLevelRangeWords, resViewInLowLevelWords;
    int viewLodLevel;
    Vector2 viewCenter;
    std::array<Vector2, ViewLevels> LoadViewDist = {}, UnloadViewDist = {};

    // How far the view's centre lies outside the point's rectangle on each axis, 0 when within its
    // extent.
    Vector2 Gap(int point) const {
        const int64_t position = points.Long(point), radius = radii.Long(point);
        Vector2 middle = GridPair(position), half;
        // An area: the position holds one corner and, above the eighth digit, the opposite x; the
        // radius holds the opposite y. Position 3000200010 with radius 100600000 spans (10, 20) to
        // (30, 60), so its middle is (20, 40) and its half (10, 20). From a centre at (50, 50) the
        // gap is (20, 0).
        if (radius >= AreaMark) {
            half = (Vector2(float(position / AreaMark), GridPair(radius).y) - middle) / 2;
            // Smaller radii are ignored, and the gap is then measured from the middle itself.
            middle += half;
        } else if (const float reach = GridPair(radius).x; reach >= LeastViewRadius) {
            half = {reach, reach};
        }
        return {std::max(0.f, std::fabs(middle.x - viewCenter.x) - half.x), std::max(0.f, std::fabs(middle.y - viewCenter.y) - half.y)};
    }

    // False: the point's type or the level points outside a table.
    bool Execute(int index, PointRequests& requests) const {
        // Each type has six consecutive words, one per view level. A type below 1 means there is
        // nothing to do and is no error.
        const int64_t type = resViewIndices.Int(index + 1), words = ViewLevels * (type - 1);
        if (type < 1) return true;
        if (viewLodLevel < 1 || viewLodLevel > ViewLevels || !resViewInLevelRangeWords.Holds(words + viewLodLevel)) return false;
        const uint64_t have = lodLoadWords.Word(index + 1);
        uint64_t missing = resViewInLevelRangeWords.Word(words + viewLodLevel) & ~have;
        if (!missing && !have) return true;

        const Vector2 gap = Gap(index + 1);
        auto Beyond = [&](Vector2 distance) { return gap.x > distance.x || gap.y > distance.y; };
        // Only the number of exceeded distances counts: at six nothing is loaded, at fewer some
        // parts are left out. With two exceeded, the fifth low-level word of the type names those
        // parts; with five, the second.
        if (const auto exceeded = missing ? std::ranges::count_if(LoadViewDist, Beyond) : 0; exceeded == ViewLevels) {
            missing = 0;
        } else if (exceeded) {
            const int64_t spared = words + ViewLevels - exceeded + 1;
            if (!resViewInLowLevelWords.Holds(spared)) return false;
            missing &= ~resViewInLowLevelWords.Word(spared);
        }
        if (missing) requests.load.Insert({index, gap.lengthSquared(), missing});
        // What no longer fits is found again by a later run, as long as its parts are still marked
        // as loaded.
        if (have && Beyond(UnloadViewDist[viewLodLevel - 1]) && requests.unloadCount < MostRequests)
            requests.unload[requests.unloadCount++] = index;
        return true;
    }
};

// Both write as many whole entries as fit, and answer whether that was all.
bool ProcessPointCloudGatherLoadResult(const std::vector<PointRequests>& batches, LuaArray list) {
    if (!list.Holds(1)) return false;
    NearPoints all;
    // The top of each batch's heap goes in first and the nearest is never displaced, so the
    // nearest point of all survives the merge.
    for (auto& batch : batches)
        for (int i = 0; i < batch.load.count; ++i) all.Insert(batch.load.words[i]);
    int count = 0, at = 1;
    // Stops at the first entry that does not fit, even if a smaller one would, so the list stays
    // ordered from near to far.
    for (; all.count && list.Holds(at + 2 + std::popcount(all.words[0].viewWord)); ++count) {
        const FilterWord point = all.TakeNearest();
        list.Set(++at, point.index + 1);
        list.Set(++at, std::popcount(point.viewWord));
        // Takes the lowest set bit each time. Index 4 with parts 101 in binary is written as 5, 2,
        // 0, 2: the point, the number of parts, and the parts.
        for (uint64_t parts = point.viewWord; parts; parts &= parts - 1) list.Set(++at, std::countr_zero(parts));
    }
    list.Set(1, count);
    return all.count == 0;
}

bool ProcessPointCloudGatherUnloadResult(const std::vector<PointRequests>& batches, LuaArray list) {
    if (!list.Holds(1)) return false;
    int count = 0;
    for (auto& batch : batches)
        for (int i = 0; i < batch.unloadCount; ++i)
            if (list.Holds(++count + 1)) list.Set(count + 1, batch.unload[i] + 1);
    list.Set(1, std::min(count, list.capacity() - 1));
    return count < list.capacity();
}

}

void LuaPointCloudProcessor::PinLuaTable(Table positions, Table radii, Table viewTypes, Table loadedParts, Table levelParts,
                                         Table lowLevelParts, Table viewDistances, Table processParam, Table loadQueue, Table unLoadQueue,
                                         Callback<void()> fill, Callback<void()> syncPoint) {
    positionsTable = positions;
    radiusTable = radii;
    resViewIdxTable = viewTypes;
    lodLoadWords = loadedParts;
    resViewInLevelRangeWords = levelParts;
    resViewInLowLevelWords = lowLevelParts;
    sandLevelSize = viewDistances;
    processParamTable = processParam;
    loadQueueTable = loadQueue;
    unLoadQueueTable = unLoadQueue;
    luaFillParamFunc = fill;
    luaSyncPointFunc = syncPoint;
}

void LuaPointCloudProcessor::OnSystemDestroy() {
    Clear();
    if (Instance == this) Instance = nullptr;
}

void LuaPointCloudProcessor::Run() {
    if (!Bound(positionsTable) || !Bound(resViewIdxTable) || !Bound(resViewInLevelRangeWords) || !Bound(processParamTable) ||
        !luaFillParamFunc)
        return;
    luaFillParamFunc();
    const LuaArrAccess& parameters = *processParamTable;
    const int wanted = parameters.GetInt(1);
    if (wanted < 1) return;
    ProcessPointCloudVisibilityJob job{ArrayOf(positionsTable),
                                       ArrayOf(radiusTable),
                                       ArrayOf(resViewIdxTable),
                                       ArrayOf(lodLoadWords),
                                       ArrayOf(resViewInLevelRangeWords),
                                       ArrayOf(resViewInLowLevelWords),
                                       parameters.GetInt(2),
                                       Vector2(float(parameters.GetInt(3)), float(parameters.GetInt(4)))};
    for (int i = 0; i < ViewLevels; ++i) {
        // The table holds six unload distances, then six load distances at double size. A load
        // entry of 30015 is (15, 3) and becomes (7, 1).
        job.UnloadViewDist[i] = Distances(sandLevelSize->GetInt(i + 1));
        const Vector2 twice = Distances(sandLevelSize->GetInt(ViewLevels + i + 1));
        job.LoadViewDist[i] = {std::trunc(twice.x / 2), std::trunc(twice.y / 2)};
    }

    // Execute reads these four tables without asking Holds, so each of them limits the count.
    const int count =
        Cut(wanted, {job.points.capacity(), job.radii.capacity(), job.resViewIndices.capacity(), job.lodLoadWords.capacity()});
    const int batch = World::workerCount < 1 ? LeastPointBatch : std::max(LeastPointBatch, WholeWordsBatch(count));
    // Rounded up: 300 points in batches of 128 need 3. The element is found by begin / batch, so
    // batches must start at multiples of that size; as none shares an element, no lock is needed.
    std::vector<PointRequests> batches(size_t((count + batch - 1) / batch));
    World::InBatches(count, batch, [&](int begin, int end) {
        for (int index = begin; index < end; ++index)
            if (!job.Execute(index, batches[size_t(begin / batch)])) NoteOutside();
    });
    if (!ProcessPointCloudGatherLoadResult(batches, ArrayOf(loadQueueTable))) NoteOutside();
    if (!ProcessPointCloudGatherUnloadResult(batches, ArrayOf(unLoadQueueTable))) NoteOutside();
    // Comes after both queues are written, so that the sync point finds them complete.
    if (auto barrier = LuaBarrierSystem::Instance) barrier->AddFeedback({this, &LuaPointCloudProcessor::luaSyncPoint});
}

bool LuaPointCloudProcessor::CheckPointCollision(int testPosX, int testPosY, float testRadius) {
    // When the question cannot be answered, here or after an error in the script, the answer is
    // that there is a collision.
    if (!luaFillParamFunc) return true;
    int wanted = 0;
    try {
        luaFillParamFunc();
        wanted = processParamTable->GetInt(1);
    } catch (const Error& error) {
        LogInfo(Format("{}: {}", type().name, error.what()));
        return true;
    }
    const LuaArray points = ArrayOf(positionsTable), radii = ArrayOf(radiusTable);
    for (int point = 1, count = Cut(wanted, {points.capacity(), radii.capacity()}); point <= count; ++point) {
        const int64_t radius = radii.Long(point);
        // Here the second four digits of the radius count, as a full width: 40000 gives 4 and a
        // half of 2. Areas get 0 and never collide.
        const float half = radius < AreaMark ? GridPair(radius).y / 2 : 0;
        const Vector2 gap = GridPair(points.Long(point)) - Vector2(float(testPosX), float(testPosY));
        // Compares squares, not circles, and mere touching does not count. A point at (10, 10)
        // with half 2 is hit from (12, 11) with radius 0.5, since 2 < 2.5.
        if (half > 0.001f && std::max(std::fabs(gap.x), std::fabs(gap.y)) < half + testRadius) return true;
    }
    return false;
}
