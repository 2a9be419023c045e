#pragma once
// A world with its barrier, and a camera that looks straight down on (100, 0, 100) from 100 above.
#include "engine/draw/camera.h"
#include "framework/world/World.h"
#include "tests/framework/core/scripts.h"

struct WorldTest : ScriptsTest {
    void SetUp() override {
        ScriptsTest::SetUp();
        Make(R"({"name": "Entities", "World": {}, "LuaBarrierSystem": {}, "TransformaccessMgr": {}})");
        Make(R"({"name": "Eye", "tag": "MainCamera", "at": [100, 100, 100], "turn": [90, 0, 0], "Camera": {"fieldOfView": 90}})");
        Set("frame", Callback<void()>([] { Frame(); }));
        Run(R"lua(
            world, camera, V = CS.World.Instance, CS.Camera.main, CS.Vector3.New
            CS.LuaArrAccessAPI.Init(true)
            CS.LuaArrAccessAPI.RegisterPinFunc()
            function system(name) return world:GetOrCreateSystem(CS[name]) end
            function near(a, b, by) assert(math.abs(a - b) <= (by or 0.001), a .. " is not " .. b) end
            function same(a, b) assert(a == b, tostring(a) .. " is not " .. tostring(b)) end
            function listed(t) return table.concat(t, " ", 2, t[1] + 1) end

            T, A = {}, {}                              -- tables and their accessors, by name
            function pin(name, values, size)
                T[name], A[name] = require "table.new"(size or #values, 0), A[name] or CS.LuaArrAccessAPI.CreateLuaShareAccess()
                for i = 1, size or #values do T[name][i] = values[i] or 0 end
                lua_safe_pin_bind(T[name], A[name])
            end
            function fill() end
            local function filling() fill() end
            function pinMovement()
                system "LuaEntityMovementSystem":PinLuaTable(A.nodes, A.valid, A.positions, A.masks, A.indexer, filling, A.moving, A.changed)
            end
            function pinCulling()
                system "LuaEntityCulling":PinLuaTable(A.positions, A.scales, A.radii, A.ranges, A.masks, A.parents, A.indexer, filling,
                                                      A.load, A.unload, A.inner, A.culling)
            end
            function pinPlacing(count)
                transforms = CS.TransformArray.New()
                for _ = 1, count do transforms:Add(CS.SceneObject.New("entity", nil).transform) end
                system "LuaEntityTransformUpdate":PinLuaTable(A.positions, A.masks, A.scales, A.offsets, A.parents, A.indexer, transforms)
            end
            function pinPoints(heard)
                system "LuaPointCloudProcessor":PinLuaTable(A.points, A.sizes, A.types, A.have, A.levels, A.spared, A.distances, A.view,
                                                            A.toLoad, A.toUnload, filling, heard)
            end
        )lua");
    }
};
using WorldThreadTest = WorldTest;
