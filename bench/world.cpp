// The most entities that the format holds: what the checks on a script's numbers cost, and what more cores bring.
#include "bench/measure.h"
#include "engine/core/engine.h"
#include "framework/world/crowd/LuaEntityCulling.h"
#include "framework/world/crowd/LuaEntityMovementSystem.h"
#include "framework/world/crowd/LuaEntityTransformUpdate.h"

// All walk, a quarter is in view, a third loaded, and every tenth follows the one before it.
static constexpr const char* Script = R"lua(
    CS.LuaArrAccessAPI.Init(true)
    CS.LuaArrAccessAPI.RegisterPinFunc(_G)
    local N, random = 99999, math.random
    tables = {}
    local function pin(name, size, value)
        tables[name], _G[name] = require "table.new"(size, 0), CS.LuaArrAccessAPI.CreateLuaShareAccess()
        for i = 1, size do tables[name][i] = value and value(i) or 0 end
        lua_safe_pin_bind(tables[name], _G[name])
        return _G[name]
    end
    pin("nodes", 8 * N, function(i)
        local part, place = (i - 1) % 8 + 1, random(1000e4) * 1e8 + random(1000e4)
        return ({1e5 + (i + 7) / 8, 3e4 + 2, -10, place, random(100) == 1 and -1 or 10, place, 20, place})[part]
    end)
    pin("valid", N, function(i) return 8 * i - 7 end) pin("indexer", N, function(i) return 1e5 + i end)
    pin("masks", N, function(i) return 65 + (i % 3 == 0 and 2 or 0) + (i % 10 == 0 and 1024 or 0) end)
    pin("parents", N, function(i) return 1e5 + i - 1 end) pin("ranges", N, function() return 2161 end)
    pin("positions", 3 * N) pin("scales", N, function() return 1 end) pin("radii", N, function() return 2 end)
    local world, fill = CS.World.Instance, function() end
    world:GetOrCreateSystem(CS.LuaEntityMovementSystem):PinLuaTable(nodes, valid, positions, masks, indexer, fill,
        pin("moving", 4, function(i) return ({N, 3, 1, 6})[i] end), pin("changed", N + 1))
    world:GetOrCreateSystem(CS.LuaEntityCulling):PinLuaTable(positions, scales, radii, ranges, masks, parents, indexer, fill,
        pin("toLoad", N + 1), pin("toUnload", N + 1), pin("inner", N + 1), pin("culling", 4, function(i) return ({N, 0, 3, 1})[i] end))
    transforms = CS.TransformArray.New()
    world:GetOrCreateSystem(CS.LuaEntityTransformUpdate):PinLuaTable(positions, masks, scales, nil, parents, indexer, transforms)
)lua";

// The plain loops do the same work on the same tables, and trust every number.
struct Crowd {
    static constexpr int Count = 99999, Turns = 100;
    using Bits = std::vector<uint64_t>;
    // A pointer, so that the Lua state can be made after Start and released before Stop.
    std::unique_ptr<LuaState> lua;

    Crowd() {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        Instantiate(ParseTemplate(
            R"({"World": {}, "tag": "MainCamera", "at": [500, 330, 500], "turn": [90, 0, 0], "Camera": {"fieldOfView": 90}})", "bench"));
        lua = std::make_unique<LuaState>();
        lua->Run(Script, "=bench");
        Frame();
    }
    ~Crowd() {
        // Left to itself, the member would be destroyed after this body, when the engine has
        // already stopped.
        lua = nullptr;
        Stop();
    }

    // Gives the numbers of a bound table in place, without a copy. Index 1 is the first element,
    // as in Lua.
    double* Numbers(const char* name) const {
        return reinterpret_cast<double*>(lua->globals().Get<Ref<LuaArrAccess>>(name)->GetArrayPtr());
    }
    // Entities count from 1, so entity 65 is bit 0 of word 1.
    static void Mark(Bits& bits, int entity) { bits[unsigned(entity - 1) / 64] |= uint64_t(1) << unsigned(entity - 1) % 64; }
    // Turns a reference into an entity's index, or 0 for none. 100123 names slot 123; if the
    // indexer holds 100123 there, the parts above 100,000 agree and the result is 123. With 200123
    // in the slot they differ, so the reference is out of date and gives 0.
    static int Resolve(const double* indexer, double number) {
        const int64_t reference = int64_t(number), slot = reference % 100000, entry = int64_t(indexer[slot]);
        return slot >= 1 && entry / 100000 == reference / 100000 ? int(entry % 100000) : 0;
    }
    // Writes the marked numbers in ascending order from index 2 and their count to index 1, which
    // is why the lists have room for one more than the entities. Clearing the lowest set bit each
    // time skips the empty places.
    void Gather(const Bits& bits, const char* name) const {
        double* list = Numbers(name);
        int count = 0;
        for (size_t i = 0; i < bits.size(); ++i)
            for (uint64_t left = bits[i]; left; left &= left - 1) list[++count + 1] = double(int(i) * 64 + std::countr_zero(left) + 1);
        list[1] = count;
    }

    void Move(int level) const {
        double *nodes = Numbers("nodes"), *valid = Numbers("valid"), *indexer = Numbers("indexer"), *positions = Numbers("positions"),
               *masks = Numbers("masks");
        const float now = Time::gameTime(), step = Time::frameTime();
        // Two coordinates in one number, each in steps of 1/10000: 250000001234567 gives x =
        // 123.4567 and y = 250.
        auto Unpack = [](double packed) {
            return Vector2(float(int64_t(packed) % 100'000'000) / 10000, float(int64_t(packed) / 100'000'000) / 10000);
        };
        // 99999 / 64 + 1 = 1563 words, and the last entity falls into word 1562.
        Bits changed(Count / 64 + 1);
        for (int i = 1; i <= Count; ++i) {
            double* record = nodes + int(valid[i]);
            const int d = Resolve(indexer, record[0]);
            if (!d) continue;
            // The script's 30002 splits into f = 2, last = 3 and stop = 0. Nodes are pairs of a
            // time and a packed place, so node f lies at record + 2 * f and the one before it 2
            // lower.
            const int64_t header = int64_t(record[1]), f = header % 10000, last = header / 10000 % 10000, stop = header / 100'000'000;
            double *target = record + 2 * f, *from = target - 2, *to = target;
            const bool late = now > *target;
            // Past its target and with a node left, the entity heads for the next one. A target
            // time that is not positive cannot serve as the start of the new stretch, so the old
            // start stays: with the times -10, -1 and 20 it goes from -10 to 20.
            if (late && f < last) {
                from = *target > 0.00001 ? target : from;
                to += 2;
            }
            // Between the times -10 and 10, now = 2 gives 12 / 20 = 0.6 of the way. Below 0 and
            // from 1 on, the place stays at the start or the end.
            const double share = (now - *from) / (*to - *from);
            const Vector2 start = Unpack(from[1]), end = Unpack(to[1]),
                          at = start + (end - start) * (share < 0   ? 0
                                                        : share < 1 ? float(share)
                                                                    : 1);
            const int mask = int(masks[d]);
            const bool held = mask & StateMask::Held, waits = level == 6 && stop >= 1 && f == last && (end - at).length() <= float(stop);
            // Pushing both times on by a frame keeps the share, and with it the place, unchanged
            // while the entity waits.
            if (waits) {
                *from += step;
                *to += step;
            }
            // Listed are the records that passed their target or whose waiting no longer agrees
            // with the Held bit.
            if (late || waits != held) Mark(changed, i);
            // A held entity keeps its place and gets no Dirty bit, so nothing is passed on to its
            // followers.
            if (!held) {
                positions[3 * d - 2] = at.x;
                positions[3 * d - 1] = 0;
                positions[3 * d] = at.y;
                masks[d] = mask | StateMask::Dirty;
            }
        }
        Gather(changed, "changed");
    }

    void Cull(int level, float factor) const {
        using namespace StateMask;
        using Four = float __attribute__((vector_size(16)));
        double *positions = Numbers("positions"), *masks = Numbers("masks"), *radii = Numbers("radii"), *ranges = Numbers("ranges"),
               *parents = Numbers("parents"), *indexer = Numbers("indexer");
        Four x{}, y{}, z{}, w{}, reach{};
        const auto planes = Camera::main()->FrustumPlanes();
        for (int i = 0; i < 4; ++i) {
            const Vector3 n = planes[i].normal;
            x[i] = n.x;
            y[i] = n.y;
            z[i] = n.z;
            w[i] = planes[i].distance;
            // A cube with half size h reaches h * (|x| + |y| + |z|) along a plane's normal, so
            // this sum is worked out once per plane.
            reach[i] = std::fabs(n.x) + std::fabs(n.y) + std::fabs(n.z);
        }
        Bits load(Count / 64 + 1), unload = load, inner = load;
        for (int d = 1; d <= Count; ++d) {
            int mask = int(masks[d]);
            if (mask & Ignored) continue;
            double* at = positions + 3 * d - 2;
            // An attached entity takes its parent's place if either is dirty, and becomes dirty
            // itself so that its own followers notice. Parents with lower numbers have had their
            // turn by now: in the script, entity 10 follows 9.
            if (const int p = mask & Attached ? Resolve(indexer, parents[d]) : 0; p && (mask | int(masks[p])) & Dirty) {
                masks[d] = mask |= Dirty;
                std::copy_n(positions + 3 * p - 2, 3, at);
            }
            // The script's 2161 reads from the right: shown from level 1 up to 6, inner from level
            // 1 up to 2.
            const int range = int(ranges[d]), low = range / 100 % 10;
            const bool inRange = range % 10 <= level && level <= range / 10 % 10;
            // The bit is flipped only on a change, so an entity that stays as it is does not
            // become dirty.
            if (inRange != bool(mask & Shown)) masks[d] = mask = (mask ^ Shown) | Dirty;
            const float radius = inRange && level < 3 ? float(radii[d]) / factor : float(radii[d]);
            auto Outside = [&](float half) {
                // Tests four planes at once. At -5 from a plane with normal (1, 0, 0), half a size
                // of 3 gives -2, so the cube is outside. A true lane has all its bits set, so
                // joining the two halves yields nonzero if the cube is behind any plane.
                const auto behind =
                    std::bit_cast<std::array<uint64_t, 2>>(x * float(at[0]) + y * float(at[1]) + z * float(at[2]) + w + reach * half <= 0);
                return behind[0] | behind[1];
            };
            if (inRange && !Outside(radius + 3)) {
                // Compares the low three bits as a whole, so an entity with a further one of them
                // set is not asked for again.
                if ((mask & 7) == Wanted) Mark(load, d);
                if (mask & Loaded && low >= range % 10 && (low <= level && level <= range / 1000) != bool(mask & InnerLod)) Mark(inner, d);
            } else if (mask & Loaded && Outside(1.3f * radius + 6)) {
                Mark(unload, d);
            }
        }
        Gather(load, "toLoad");
        Gather(unload, "toUnload");
        Gather(inner, "inner");
    }
};

// Keeps the least time of the plain loop, of one worker and of eight, in this order, each tried
// 100 times per iteration. The system is called directly, so no other part of a frame is counted.
template<class System> static void OnWorkers(benchmark::State& state, auto plain) {
    double least[3] = {1e9, 1e9, 1e9};
    auto Ours = [](int workers) {
        World::workerCount = workers;
        System::Instance->ScheduleUpdate({});
    };
    for (auto _ : state)
        for (int i = 0; i < 3; ++i)
            for (int turn = 0; turn < Crowd::Turns; ++turn)
                least[i] = std::min(least[i], TimeOf([&] { i ? Ours(i == 1 ? 1 : 8) : plain(); }));
    Report(state, least[1], least[0]);
    state.counters["eight workers, times as fast"] = least[1] / least[2];
}

static void Moving(benchmark::State& state) {
    const Crowd crowd;
    // The level is read from the culling system at each call instead of being fixed here.
    OnWorkers<LuaEntityMovementSystem>(state, [&] { crowd.Move(LuaEntityCulling::Instance->viewLodLevel); });
}
BENCHMARK(Moving)->Iterations(5);

static void Culling(benchmark::State& state) {
    const Crowd crowd;
    OnWorkers<LuaEntityCulling>(
        state, [&] { crowd.Cull(LuaEntityCulling::Instance->viewLodLevel, LuaEntityCulling::Instance->luaViewScaleFactor); });
}
BENCHMARK(Culling)->Iterations(5);

static void Placing(benchmark::State& state) {
    constexpr int Count = 10000;
    const Crowd crowd;
    auto& transforms = LuaEntityTransformUpdate::Instance->transformAccessArray->transforms;
    for (int i = 0; i < Count; ++i) transforms.Add(CreateObject("unit")->transform);
    // The plain loop writes places drawn beforehand, so drawing them costs it nothing.
    std::vector<Vector3> places(Count);
    for (auto& place : places) place = Random::InsideUnitSphere();
    double* masks = crowd.Numbers("masks");
    auto Drawn = [&] {  // as after a frame
        for (auto& transform : transforms) transform->localToWorld();
        // Set again before either side runs, so that each starts from entities that are loaded,
        // shown and due for an update. Index 0 is not part of the table.
        std::fill_n(masks + 1, Count, StateMask::Loaded | StateMask::Shown | StateMask::Dirty);
    };
    double ours = 1e9, bare = 1e9;
    for (auto _ : state) {
        Drawn();
        ours = std::min(ours, TimeOf([] { LuaEntityTransformUpdate::Instance->ScheduleUpdate({}); }));
        Drawn();
        bare = std::min(bare, TimeOf([&] {
                            for (int i = 0; i < Count; ++i) {
                                // The scales in the script are 1 as well, so the loop writes the
                                // same scale along with each place.
                                transforms[i]->localScale(Vector3::one);
                                transforms[i]->localPosition(places[i]);
                            }
                        }));
    }
    Report(state, ours, bare);
}
BENCHMARK(Placing)->Iterations(500);
