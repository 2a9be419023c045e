#include "engine/draw/screen.h"
#include "framework/world/crowd/LuaArrAccess.h"
#include "tests/framework/world/world.h"

TEST_F(WorldTest, SystemsRunInTheOrderOfTheirConstraints) {
    Run(R"lua(
        for _, name in ipairs {"RenderMeshSystem", "LuaEntityCulling", "SpriteMeshSytem", "GpuAnimatorSystem", "LuaEntityTransformUpdate",
                               "LuaEntityMovementSystem", "LuaPointCloudProcessor"} do system(name) end
        same(system "LuaEntityCulling", CS.LuaEntityCulling.Instance)
        assert(not system "Camera" and not system "SystemBase")
    )lua");
    auto Order = [] {
        std::string names;
        for (auto& system : World::Instance->systemBases) names += std::string(system->type().name) + " ";
        return names;
    };
    const std::string order =
        "GpuAnimatorSystem LuaPointCloudProcessor LuaEntityMovementSystem LuaEntityCulling LuaEntityTransformUpdate "
        "SpriteMeshSytem RenderMeshSystem ";
    EXPECT_EQ(Order(), order);
    Run("world:AddSystem(CS.RenderMeshSystem.New())");
    EXPECT_EQ(Order(), order + "RenderMeshSystem ");
    EXPECT_THAT(warnings, ElementsAre("Circular dependency detected in system group!"));
}

TEST_F(WorldTest, AFeedbackMayFailOrRemoveASystem) {
    Run(R"lua(
        local barrier, culling = CS.LuaBarrierSystem.Instance, system "LuaEntityCulling"
        barrier:AddFeedback(function() error "on purpose" end)
        barrier:AddFeedback(function() hear "removing" world:RemoveSystem(culling) end)
        barrier:AddFeedback(function() hear "last" end)
        frame() frame()
        assert(not CS.LuaEntityCulling.Instance and #world.systemBases == 0)
    )lua");
    EXPECT_EQ(Heard(), "removing;last;");
    EXPECT_THAT(warnings, ElementsAre(HasSubstr("on purpose")));
}

TEST_F(WorldTest, AnAccessorFollowsItsTableAndWritesOnlyNumbers) {
    Run(R"lua(
        pin("t", {32167, 9527.5, -2000000, "text", 2 ^ 40, 0 / 0})
        local t, a = T.t, A.t
        a:AutoDetectArch()
        assert(a:GetDouble(4) == 0 and a:GetInt(5) == 0 and a:GetDouble(5) == 2 ^ 40 and a:GetDoubleFast(6) == 0)
        a:SetInt(4, 5) a:SetDouble(1, 0 / 0)
        assert(t[4] == 5 and t[1] == 0)
        fails("unknown arch", a.AutoDetectArch, a)
        fails("index error 7 6", a.GetIntFast, a, 7)
        fails("index error -1 6", a.SetInt, a, -1, 0)
        for i = 7, 1000 do t[i] = i end
        same(a:GetInt(1000), 1000)

        pin("empty", {})
        fails("index error 0 0", A.empty.SetInt, A.empty, 0, 1)
        local unbound = CS.LuaJitArrAccess.New()
        lua_safe_pin_bind(5, unbound)
        assert(not unbound:IsValid() and unbound:GetInt(99) == 0)
        fails("doesn't fit", lua_safe_pin_bind, {}, CS.LuaArrAccess64.New())
        fails("LuaArrAccess expected", lua_safe_pin_bind, {}, camera)
    )lua");
    // As a virtual machine with whole numbers of its own stores them.
    auto access = Lua().globals().Get<LuaTable>("A").Get<Ref<LuaArrAccess>>("t");
    auto& slot = reinterpret_cast<uint64_t*>(access->GetArrayPtr())[2];
    slot = uint64_t(-14) << 47 | uint32_t(-7);
    EXPECT_EQ(access->GetInt(2), -7);
    EXPECT_EQ(access->GetDouble(2), -7);
    slot = 0;
    Run("T.t = nil");
    Lua().Tick();
    Lua().Collect();
    EXPECT_FALSE(access->IsValid());
}

TEST_F(WorldTest, AnEntityStandsAtItsLiveParent) {
    Run(R"lua(
        pin("indexer", {700002, -2 ^ 63}) pin("parents", {700001, 800001, 700002}) pin("positions", {1, 2, 3, 4, 5, 6, 7, 8, 9})
        for _, case in ipairs {{0, 4, 2}, {1, 4, 0}, {2, 7, 0}, {2 ^ 31 - 1, 0, 0}} do
            local position, parent = CS.LuaEntityUtil.GetHubPosition(case[1], A.parents, A.positions, A.indexer)
            same(position.x, case[2]) same(parent, case[3])
            same(CS.LuaEntityUtil.GetHubParentLuaIndex(case[1], A.parents, A.positions, A.indexer), parent)
        end
    )lua");
}

// Both in plain Lua, beside the systems.
static const char* const PlainCrowd = R"lua(
    local band, bor, floor, random = bit.band, bit.bor, math.floor, math.random
    local N, KEY = 3000, 100000
    local function resolve(m, reference)
        local entry = m.indexer[reference % KEY]
        return entry and floor(entry / KEY) == floor(reference / KEY) and entry % KEY ~= 0 and entry % KEY or nil
    end
    local function note(list, i) list[1] = list[1] + 1 list[list[1] + 1] = i end

    local function move(m, i, now, step, level)
        local nodes, r = m.nodes, m.valid[i]
        local d = resolve(m, nodes[r])
        if not d then return end
        local f, last, stop = nodes[r + 1] % 1e4, floor(nodes[r + 1] / 1e4) % 1e4, floor(nodes[r + 1] / 1e8)
        local a, b, flagged = f - 1, f, now > nodes[r + 2 * f]
        if flagged and f < last then a, b = nodes[r + 2 * f] <= 0.00001 and f - 1 or f, f + 1 end
        local function point(w) return nodes[r + 2 * w + 1] % 1e8 / 1e4, floor(nodes[r + 2 * w + 1] / 1e8) / 1e4 end
        local share = math.max(0, math.min(1, (now - nodes[r + 2 * a]) / (nodes[r + 2 * b] - nodes[r + 2 * a])))
        local ax, az = point(a)
        local bx, bz = point(b)
        local x, z, held = ax + (bx - ax) * share, az + (bz - az) * share, band(m.masks[d], 2 ^ 21) ~= 0
        local waits = level == 6 and f == last and stop >= 1 and math.sqrt((bx - x) ^ 2 + (bz - z) ^ 2) <= stop
        if waits then nodes[r + 2 * f], nodes[r + 2 * f - 2] = nodes[r + 2 * f] + step, nodes[r + 2 * f - 2] + step end
        if flagged or waits ~= held then note(m.changed, i) end
        if held then return end
        m.positions[3 * d - 2], m.positions[3 * d - 1], m.positions[3 * d], m.masks[d] = x, 0, z, bor(m.masks[d], 8)
    end

    local planes = camera:FrustumPlanes()
    local function outside(m, d, half)
        for k = 1, 4 do
            local n, p = planes[k].normal, m.positions
            local reach = n.x * p[3 * d - 2] + n.y * p[3 * d - 1] + n.z * p[3 * d] + planes[k].distance +
                          half * (math.abs(n.x) + math.abs(n.y) + math.abs(n.z))
            if math.abs(reach) < 0.001 then m.border[d] = true end
            if reach <= 0 then return true end
        end
    end
    local function cull(m, d, level, factor)
        local mask, range, r = m.masks[d], m.ranges[d], m.radii[d]
        if band(mask, 2 ^ 20) ~= 0 then return end
        local p = band(mask, 1024) ~= 0 and resolve(m, m.parents[d])
        if p and band(bor(mask, m.masks[p]), 8) ~= 0 then
            mask = bor(mask, 8)
            for k = 0, 2 do m.positions[3 * d - k] = m.positions[3 * p - k] end
        end
        local inRange, loaded = range % 10 <= level and level <= floor(range / 10) % 10, band(mask, 2) ~= 0
        if inRange and level < 3 then r = r / factor end
        if inRange ~= (band(mask, 64) ~= 0) then mask = bor(bit.bxor(mask, 64), 8) end
        m.masks[d] = mask
        if inRange and not outside(m, d, r + 3) then
            local low = floor(range / 100) % 10
            m.load[d] = band(mask, 7) == 1
            m.inner[d] = loaded and low >= range % 10 and (low <= level and level <= floor(range / 1000)) ~= (band(mask, 128) ~= 0)
        else
            m.unload[d] = loaded and outside(m, d, 1.3 * r + 6)
        end
    end

    -- Entities up to 2000 walk, those up to 2800 hang on these, the rest on those or on the one behind. Slots are the indices backwards; some are dead.
    function compare(level)
        local m = {nodes = {}, valid = {}, positions = {}, masks = {}, indexer = {}, radii = {}, ranges = {}, parents = {}}
        local function reference(d) return (random(20) == 1 and 8 or 7) * KEY + N + 1 - d end
        for d = 1, N do
            m.indexer[N + 1 - d], m.radii[d] = 7 * KEY + (random(30) == 1 and 0 or d), random() * 20
            m.ranges[d] = random(0, 4) + 10 * random(2, 6) + 100 * random(0, 4) + 1000 * random(2, 6)
            m.masks[d] = random(0, 15) + 64 * random(0, 3) + (d > 2000 and 1024 or 0) + (random(10) == 1 and 2 ^ random(20, 21) or 0)
            m.parents[d] = reference(d > 2800 and (d < N and random(3) > 1 and d + 1 or random(2001, 2800)) or random(2000))
            for k = 0, 2 do m.positions[3 * d - k] = k == 1 and 0 or random() * 250 end
        end
        for d = 1, 2000 do
            local r, last, time = #m.nodes + 1, random(2, 5), CS.Time.gameTime - random() * 4
            m.valid[d], m.nodes[r], m.nodes[r + 1] = r, reference(d), random(0, 1) * 60e8 + last * 1e4 + random(2, last)
            for w = 1, last do m.nodes[r + 2 * w], m.nodes[r + 2 * w + 1] = time + w, random(250e4) * 1e8 + random(250e4) end
        end
        for name, values in pairs(m) do pin(name, values) end
        for _, name in ipairs {"changed", "load", "unload", "inner"} do pin(name, {}, N + 1) end
        pin("moving", {2000, level, 1, 6}) pin("culling", {N, 0, level, 0.5})
        pinCulling() pinMovement()
        frame()

        m.changed, m.load, m.unload, m.inner, m.border = {0}, {}, {}, {}, {}
        for i = 1, 2000 do move(m, i, CS.Time.gameTime, CS.Time.frameTime, level) end
        for d = 1, 2800 do cull(m, d, level, 0.5) end
        for d = N, 2801, -1 do cull(m, d, level, 0.5) end
        same(listed(T.changed), listed(m.changed))
        for _, name in ipairs {"load", "unload", "inner"} do
            local ours, plain = {0}, {0}
            for k = 2, T[name][1] + 1 do if not m.border[T[name][k]] then note(ours, T[name][k]) end end
            for d = 1, N do if m[name][d] and not m.border[d] then note(plain, d) end end
            assert(plain[1] > 5, name)
            same(listed(ours), listed(plain))
        end
        same(table.concat(T.masks, " "), table.concat(m.masks, " "))
        for i = 1, 3 * N do near(T.positions[i], m.positions[i]) end
        for i = 1, #m.nodes do near(T.nodes[i], m.nodes[i]) end
    end
)lua";

TEST_F(WorldThreadTest, MovementAndCullingAgreeWithPlainLua) {
    Run(PlainCrowd);
    for (int workers : {1, 8}) {
        World::workerCount = workers;
        Run("for _, level in ipairs {1, 3, 6} do compare(level) end");
        Time::Drive(5 * 86400);  // and in an app that is days old
        Frame();
        Time::Drive(1 / 60.);
    }
    Run(R"lua(
        pin("changed", {}, 10)
        frame()
        same(T.changed[1], 9)
        T.changed[1], T.moving[2] = 0, 7                -- a level at which nothing moves
        frame()
        same(T.changed[1], 0)
    )lua");
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(WorldTest, ObjectsArePlacedAndHudItemsKeepTheirSize) {
    Screen::SetResolution(1000, 2000);
    Run(R"lua(
        local SHOWN, HUD = 2 + 8 + 64, 2 + 8 + 64 + 16
        local function offset(flags, threshold, x, y, worldX, worldZ)
            return flags + threshold * 64 + x * 2 ^ 10 + y * 2 ^ 20 + worldX * 2 ^ 30 + worldZ * 2 ^ 40
        end
        -- At view level 2, with the factor 3. 200 units are seen at the ground: a pixel is a tenth of one.
        local cases = {
            {SHOWN, 0, V(100, 0, 100), 2},
            {SHOWN + 2 ^ 20, 0, V(0, 0, 0), 1},
            {HUD, offset(1, 3, 10, 20, 50, 70), V(99, 0, 102), 2 * 200 / 12.8},
            {HUD + 32, offset(16 + 32, 3, 10, 20, 50, 70), V(103, 0, 106), 6 * 200 / 1440},
            {HUD, offset(8, 1, 10, 20, 50, 70), V(105, 0, 93), 2 * 200 / 12.8},
            {HUD, offset(0, 6, 10, 20, 50, 70), V(105, 0, 107), 2 * 200 / 12.8},
            {HUD + 1024, offset(0, 1, 10, 20, 50, 70), V(115, 0, 121), 2 * 200 / 12.8},
            {SHOWN, 0, V(1000099, 999999, 1000099), 2, range = 54},
            {HUD, 0, V(999999, 999999, 999999), 1, range = 54}}
        for _, name in ipairs {"masks", "offsets", "scales", "ranges", "radii", "parents", "indexer"} do pin(name, {}, #cases) end
        pin("positions", {}, 3 * #cases) pin("culling", {#cases, 0, 2, 3})
        for i, case in ipairs(cases) do
            T.masks[i], T.offsets[i], T.scales[i], T.ranges[i], T.positions[3 * i - 2], T.positions[3 * i] = case[1], case[2], 2, case.range or 61, 100, 100
        end
        pinPlacing(#cases) pinCulling()
        frame()
        for i, case in ipairs(cases) do
            near((transforms:Get(i - 1).localPosition - case[3]).length, 0)
            near(transforms:Get(i - 1).localScale.y, case[4])
            same(bit.band(T.masks[i], 8), i == #cases and 8 or 0)
        end

        local item = transforms:Get(2)
        item.localScale = V(1, 1, 1)
        frame()
        same(item.localScale.x, 1)
        camera.transform.position = V(100, 200, 100)
        frame()
        near(item.localScale.x, 2 * cases[3][4])
        near(item.forward.y, -1)
    )lua");
    Make(R"({"name": "Hud", "Canvas": {}, "children": [{"name": "Items", "rect": [0, 0]}]})");
    Screen::SetResolution(1440, 2560);
    Run(R"lua(
        CS.LuaEntityTransformUpdate.Instance:HudCanvasToWorldSpace(camera, Hud.transform:Find "Items")
        frame()
        assert(CS.LuaEntityTransformUpdate.Instance.canvasHeight == 1280 and Hud.transform.sizeDelta == CS.Vector2.New(720, 1280))
    )lua");
    Screen::SetResolution(1440, 3200);
    Run("frame() near(CS.LuaEntityTransformUpdate.Instance.canvasHeight, 1600)");
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(WorldTest, AScriptedCrowdMarksWhoStandsTakesNewOrdersAndDies) {
    Run(R"lua(
        local crowd = dofile "content/luascript/crowd.lua".new(9, 3, {level = 1}, nil)
        local look = {template = CS.SceneObject.New("Soldier", nil), from = 1, to = 6}
        local function play() for _ = 1, 3 do frame() crowd:update() end end
        local unit = crowd:add(look, 90, 100)
        play()
        local mark = crowd:add(look, 0, 0, unit)
        play()
        same(crowd.visuals[mark].position.x, 90)

        local now = CS.Time.gameTime
        for _, x in ipairs {95, 105} do crowd:patrol(unit, {{now, x, 90}, {now + 1, x, 110}, {now + 2, x, 90}}) end
        play()
        same(crowd.walkers, 1) same(crowd.visuals[mark].position.x, 105)

        camera.transform.position = V(900, 100, 100)
        frame()
        crowd:unload(unit)                             -- which is listed already
        crowd:update()
        same(crowd.seen, 0)

        crowd.masks[unit], crowd.indexer[unit] = 1, crowd.indexer[unit] + 1e5          -- it has died, and another is born
        crowd:patrol(unit, {{now, 900, 90}, {now + 1, 900, 110}, {now + 2, 900, 90}})
        play()
        same(crowd.visuals[unit].position.x, 900) same(crowd.walkers, 1)
    )lua");
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(WorldThreadTest, PointsAreLoadedNearestFirstAndUnloadedFarAway) {
    Run(R"lua(
        local function pair(x, y) return y * 1e4 + x end
        for _, name in ipairs {"points", "sizes", "types", "have"} do pin(name, {}, 1000) end
        pin("levels", {0, 5 + 2 ^ 40}, 6) pin("spared", {0, 0, 0, 0, 4, 0}) pin("view", {1000, 2, 2000, 2000})
        pin("toLoad", {}, 1057) pin("toUnload", {}, 129)
        pin("distances", {0, pair(80, 10080), 0, 0, 0, 0, pair(21, 21), pair(40, 40), pair(60, 60), pair(80, 80), pair(100, 100), pair(120, 120)})
        pinPoints(function() hear "listed" end)
        local function lists() frame() return table.concat(T.toLoad, " ", 1, T.toLoad[1] == 0 and 1 or 3 + T.toLoad[3]) .. "/" .. listed(T.toUnload) end

        for _, case in ipairs {
            {pair(2010, 2000), 0, 0, "1 500 3 0 2 40/"},
            {pair(2010, 2000), 0, 4, "1 500 2 0 40/"},
            {pair(2000, 2025), 0, 0, "1 500 2 0 40/"},                 -- beyond two distances
            {pair(2061, 2000), 0, 0, "0/"},
            {pair(2081, 2000), 999, 1, "0/500"},
            {pair(2000, 2090), 0, 1, "0/"},
            {pair(3005, 2000), 1000, 0, "1 500 3 0 2 40/"},
            {1995e8 + pair(100, 100), 1e8 + pair(0, 3000), 0, "1 500 3 0 2 40/"},
            {1900e8 + pair(100, 100), 1e8 + pair(0, 3000), 1, "0/500"}} do
            T.types[500], T.points[500], T.sizes[500], T.have[500] = 1, case[1], case[2], case[3]
            same(lists(), case[4])
        end

        T.types[500] = 0
        for k = 1, 40 do T.types[k * 25 - 1], T.points[k * 25 - 1] = 1, pair(2000 + k * 7 % 10, 2000 + k * 3 % 11) end
        frame()
        local last = -1
        for k = 0, 15 do
            local point = T.points[T.toLoad[2 + 5 * k]]
            local distance = (point % 1e4 - 2000) ^ 2 + (math.floor(point / 1e4) - 2000) ^ 2
            assert(T.toLoad[1] == 16 and distance >= last and (k > 0 or distance == 1))
            last = distance
        end
        pin("toLoad", {}, 15)
        frame()
        same(T.toLoad[1], 2)

        local cloud = CS.LuaPointCloudProcessor.Instance
        T.points[1], T.sizes[1], T.points[2] = pair(10, 10), pair(0, 4), pair(50, 50)
        assert(cloud:CheckPointCollision(12, 10, 0.5) and not cloud:CheckPointCollision(13, 10, 0.5) and not cloud:CheckPointCollision(50, 50, 3))
        heard = ""
        frame()
        camera.orthographic = true
        frame() frame()
    )lua");
    EXPECT_EQ(Heard(), "listed;listed;");
    EXPECT_THAT(warnings, ElementsAre(HasSubstr("outside a pinned table")));
}

// The address sanitizer watches the tables; a forged value shows in a slot's type, or in the collection.
TEST_F(WorldThreadTest, NoContentOfATableDoesHarm) {
    Run(R"lua(
        local random, KEY = math.random, 100000
        local NAMES = {"nodes", "valid", "positions", "masks", "indexer", "moving", "changed", "scales", "radii", "ranges", "parents", "load",
                       "unload", "inner", "culling", "offsets", "points", "sizes", "types", "have", "levels", "spared", "distances", "view",
                       "toLoad", "toUnload"}
        local odd = {0 / 0, 1 / 0, -1 / 0, 1e300, -1, 2 ^ 31 - 1, -2 ^ 31, 2 ^ 53, -2 ^ 63, 0.5, "text", NAMES, true}
        local function any(name)
            local kind = random(10)
            if kind == 1 then return odd[random(#odd + 1)] end             -- or nil
            if name == "masks" then return random(0, 2047) end
            if name == "types" or name == "ranges" then return random(0, 70) end
            return kind == 2 and random(9) * 1e8 + random(2, 5) * 10001 or kind == 3 and random() * 1e12 or random(0, 400)
        end
        local function spoil(name)
            local size = random(6) == 1 and random(0, 12) or random(300, 900)
            pin(name, {}, size)
            for i = 1, size do T[name][i] = any(name) end
            if name == "moving" or name == "view" then T[name][2], T[name][3] = random(0, 7), 0 end
            if name == "culling" then T[name][3], T[name][4] = random(0, 7), random(0, 1) end
        end
        local function meddle()
            local name, how = NAMES[random(#NAMES)], random(5)
            if how == 1 then for i = 1, 1100 do (T[name] or {})[i] = any(name) end
            elseif how == 2 then T[name] = nil collectgarbage()
            elseif how == 3 then T[name] = require "table.new"(1000, 0) lua_safe_pin_bind(T[name], A[name]) T[name].key = 1
            elseif how == 4 then A[name]:OnGC()
            else error "on purpose" end
        end
        for _, name in ipairs(NAMES) do spoil(name) end
        pinMovement() pinCulling() pinPlacing(400) pinPoints(function() pcall(meddle) end)
        function fill() if random(8) == 1 then meddle() end end
        pressed = function() pcall(meddle) end

        function round()
            for _, name in ipairs(NAMES) do spoil(name) end
            CS.LuaPointCloudProcessor.Instance:CheckPointCollision(0, 0, 0)
        end
        function check()
            for name, t in pairs(T) do
                for _, v in pairs(t) do assert(type(v) == "number" or v == "text" or v == NAMES or v == true, name) end
            end
            collectgarbage()
        end
    )lua");
    Make(R"({"name": "Grow", "Button": {}})");
    Run("Grow:GetComponent(CS.Button).onClick:Add(pressed)");
    for (int round = 0; round < 150; ++round) {
        Run("round()");
        Lua().Tick();
        Frame();
        Run("Grow:GetComponent(CS.Button).onClick()");
        Frame();
        Run("check()");
    }
    EXPECT_THAT(warnings, testing::AllOf(testing::SizeIs(4), testing::Each(HasSubstr("outside a pinned table"))));
}
