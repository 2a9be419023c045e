// What scripts do with bundles.
#include "engine/lua/lua.h"
#include "host.h"

namespace {

class BundleScripts : public Packed {
protected:
    // The script waits by `await(condition)`.
    void Run(const std::string& script) {
        Publish({host.address()});
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        LuaState lua;
        lua.globals().Set("out", out.string());
        lua.globals().Set("scripts", Hosted(out / "host", "luascript.zip").string());
        lua.Run(R"(
            Base, M = CS.Dravo.Base, CS.Dravo.Base.AssetBundleManager
            function await(condition) while not condition() do coroutine.yield() end end
            step = coroutine.wrap(function() )" +
                    script + "\n done = true end)",
                "test");
        EXPECT_TRUE(app.Until(30, [&] { return bool(lua.Run("if not done then step() end return done", "step")[0]); }));
    }

    ContentHost host{out / "host"};
};

}

TEST_F(BundleScripts, LoadWatchAndReplace) {
    Run(R"(
        local tried, panel = {}
        M.OnTryLoad = function(name) tried[#tried + 1] = name end
        local sizes = M.hashRemote
        assert(M.GetResSize("ui/panel.prefab") == sizes:GetSize("ui/panel.prefab") + sizes:GetSize("ui/button.prefab"))
        assert(M.GetResSize("luascript") == sizes:GetSize("luascript.zip") and sizes:GetSize("luascript.zip") > 0)
        M.LoadAssetAsync("ui/panel.prefab", nil, nil, function(asset) panel = asset end)
        assert(#M.m_abCallbackDic["ui/panel.prefab"] == 1 and #M.CheckLoadDependencies("ui/panel.prefab") == 2)
        await(function() return panel end)
        assert(panel.name == "Panel" and table.concat(tried, " ") == "ui/panel.prefab ui/button.prefab")
        assert(M.m_DependencyToOwnerDic["ui/button.prefab"][1] == "ui/panel.prefab" and M.GetLoadState("ui/button.prefab"):IsMem())
        assert(M.GetHashCheck("ui/panel.prefab") == M.hashCaching and M.HttpDownloadingPath:match("/NewCaching/$"))
        assert(M.GetResUrl("unknown") == nil and M.ReadLocalFile("/nowhere") == nil)

        local finished
        Base.BgDownloadMgr.RegisterDownloadFinishHandler(function(name) finished = name end)
        Base.BgDownloadMgr.Instance:Request("texts/hello.txt")
        await(function() return finished == "texts/hello.txt" end)
        assert(M.IsLocalFile(finished))

        local loader, made = Base.BaseLoadGameObject_Loader.New()
        loader:LoadResource("ui/button.prefab", nil, function(object) made = object end, nil, "mine", true)
        await(function() return made end)
        assert(Base.IOSystem_Loader.Instance.IOSystemCache["ui/button.prefab"].cacheTagName.mine == 1)
        loader:Dispose()

        local left = {}                                                        -- a list for each
        for i = 1, 2 do
            M.LoadAssetBundleLoadAllAssetsAsync("ui/button.prefab", function(all)
                left[i] = #all
                all:RemoveAt(1)
            end)
        end
        await(function() return left[2] end)
        assert(left[2] == 1)

        native.replace(Base.LoadedAssetBundle, "Dispose", function(self)       -- as the native one: it can be loaded again
            self.m_AssetBundle:Unload(true)
            self.m_AssetBundle, self.m_AssetBundleRequest, M.abBundleDic[self.m_cachedAssetBundle.name] = nil, nil, nil
            self:ClearLoadState()
            self.m_ReferencedCount, self.m_bgId, self.m_LoadAssetRequest = 0, 0, nil
        end)
        made = nil
        Base.AssetLoader.LoadAssetAsync("texts/hello.txt", "", function(asset) made = asset end)
        await(function() return made end)
        M.GetLoadState("texts/hello.txt"):Dispose()
        made = nil
        Base.AssetLoader.LoadAssetAsync("texts/hello.txt", "", function(asset) made = asset end)
        await(function() return made end)

        native.replace(M, "RemapVariantName", function(name) return "texts/hello.txt" end)
        CS.Dravo.Script.IOSystem.LoadAssetAsync("anything", nil, function(asset) made = asset.text end)
        await(function() return made == "hello" end)

        native.replace(M, "LoadLevelAsync", function() end)
        Base.AssetLoader.LoadLevelAsync("level", "", false, function() made = "no level" end)
        await(function() return made == "no level" end)
    )");
}

TEST_F(BundleScripts, ReadListsAndDescriptions) {
    Run(R"(
        local info = Base.UpdateInfo.FromJson('{"version": 3}')
        Base.UpdateInfo.SetInfoByKv("update_urls", {"a", "b"}, info)
        assert(info.PatchUrl == nil and info.Update_Urls[2] == "b")

        local list = Base.hashCheck.New()
        list:Update("a", {"1", "h"})
        list.key2mark, list.mark2list = {k = {"A"}}, {A = {"a"}}
        assert(list:GetHash("a") == "h" and list.acc == nil and Base.hashCheck.ChooseMark(list, "other").list.a == nil)

        local live = list.list
        list.list.b, list.key2mark.z = {"1"}, {}
        live.b:Add "hash"
        list.key2mark.z:Add "B"
        list:Update("c", {"2"})
        assert(list:GetHash "b" == "hash" and live.c[1] == "2" and #live == 2 and M.ToJson(list.key2mark, 0) == '{"k":["A"],"z":["B"]}')
        live.c, list.key2mark.k, list.mark2list = nil, nil, nil
        list.list = live
        assert(list:ToJson() == '{"isDirty":true,"list":{"b":["1","hash"]},"key2mark":{"z":["B"]},"mark2list":null,"acc":null}')

        list.acc = {"a"}
        list.acc:Add "b"
        list.acc[1] = "c"
        assert(list:ToJson():match '"acc":%["c","b"%]' and #list.acc == 2)
        assert(M.ToJson(list, 0) == list:ToJson() and M.ToObj(M.ToJson(list, 1), Base.hashCheck):GetHash "b" == "hash")

        local heard
        M.trackEvent:Add(function(ev, json) heard = M.ToObj(json) end)
        M.TrackEvent("mine", {nested = {x = {1, 2}}}, 1)
        assert(heard.nested.x[2] == 2 and M.ToJson({"a"}, 0) == '["a"]' and M.ToJson({5, n = {}}, 0) == '{"1":5,"n":{}}')
        local parsed = M.ToObj '{"hero": {"gold": 1}, "items": [[{"n": 1}], []]}'
        parsed.hero.gold, parsed.items[1][1].n = 2, 3
        parsed.items[3] = parsed.hero
        parsed.hero.gold = 4
        assert(M.ToJson(parsed, 0) == '{"hero":{"gold":4},"items":[[{"n":3}],[],{"gold":4}]}')
        parsed.hero.all = parsed
        assert(not pcall(M.ToJson, parsed))
        assert(M.ToJson(M.ToObj "[18446744073709551615]", 0) == "[18446744073709551615]")
        local place, sum = CS.Vector3.New(1, 2, 3), 0                  -- what was saved does all that the table did
        local wave = M.ToObj(M.ToJson {5, 6, at = place, rows = {1, 2, 3}, none = {}})
        for _, n in ipairs(wave) do sum = sum + n end
        wave.rows[2] = nil
        for _, n in pairs(wave.rows) do sum = sum + n end
        for i in pairs(wave.rows) do wave.rows[i] = nil end
        list.acc = wave.none
        assert(#wave == 2 and sum == 15 and CS.Vector3.New(wave.at) == place and #wave.rows == 0 and #list.acc == 0)
        local bag = M.ToObj '{"1": 1, "101": 2, "none": []}'
        bag["101"], bag[205] = bag[101] + 1, 1
        bag["205"] = nil
        table.insert(bag, 5)
        assert(M.ToJson(bag, 0) == '{"1":1,"101":3,"2":5,"none":[]}')
        local first = M.ToObj "{}"                                     -- what a new player has
        first["1"] = 5
        assert(first[1] == 5 and M.ToJson(first, 0) == '{"1":5}')
        first = M.ToObj "{}"                                           -- or an empty list of a script
        table.insert(first, 5)
        assert(first["1"] == 5 and M.ToJson(first, 0) == "[5]")
        local function copied(t)
            local copy = {}
            for k, v in pairs(t) do copy[k] = type(v) == "table" and copied(v) or v end
            return setmetatable(copy, getmetatable(t))
        end
        local blank = M.ToObj '{"stars": {}}'
        local one, two = copied(blank), copied(blank)
        one.stars["1"], two.stars["1"] = 3, nil
        table.insert(two.stars, 3)
        assert(M.ToJson({one, two}, 0) == '[{"stars":{"1":3}},{"stars":[3]}]')
        M.TrackEvent("bare", nil, 0)
        assert(heard == nil)
        native.replace(M, "TrackEvent", function(...) heard = {...} end)
        M.TrackEvent("bare", nil, 1)
        assert(heard[1] == "bare" and heard[2] == nil and heard[3] == 1)
    )");
}

TEST_F(BundleScripts, FetchAgainInTheirOwnWay) {
    Run(R"(
        M.sAssetEncrptSets = {"script"}
        assert(M.IsEncryptType "luascript" and not M.IsEncryptType "texts/hello.txt")
        local right, come = M.ReadLocalFile(scripts), 0
        local function publish(bytes)
            local file = io.open(scripts, "wb")
            file:write(bytes)
            file:close()
        end
        publish "Please log in"
        native.replace(M, "ReWWW", function(entry)
            publish(right)
            entry.m_cWWW = M.makeWWWPure(M.GetResUrlOffset(M.GetEncryAssetBundleName(entry.m_cachedAssetBundle.name)), 9)
        end)
        for _, name in ipairs {"luascript", "texts/hello.txt"} do
            Base.AssetLoader.LoadAssetAsync(name, "", function() come = come + 1 end)
        end
        Base.BgDownloadMgr.Instance:Dispose()
        await(function() return come == 2 end)
    )");
}

TEST_F(BundleScripts, UseTheResourceWorker) {
    Run(R"(
        local function load(worker, name, path, isEncry, copy)
            local request = Base.EncryptResourceLoader.New(name, path, isEncry, false)
            request.assetBundleCachePath = copy
            worker:RequestLoad(request)
            await(function() return request.isDone or request.error end)
            return request
        end
        local shared, own = M.m_EncryptResourceWorker, Base.EncryptResourceWorker.New(3)
        assert(load(shared, "luascript", scripts, true).bytes:match("^BNDL"))
        assert(load(shared, "luascript", "/nowhere", true).error)
        assert(load(shared, "plain", "/nowhere", false).bytes == "")

        M.SaveFile(M.BaseInternalPath .. "seven", "\0\0\0\0\0\0\0")
        CS.Dravo.Base.Config.SetConfig("p_copy_streamingasset_out", "true")
        M.m_abBaseOffset, M.m_abNameMod = 1, 1
        assert(load(own, "seven", M.BaseInternalPath .. "seven", false, out .. "/copy").bytes == "\255\0\0\255\0\0\255")
        assert(M.ReadLocalFile(out .. "/copy") == "\0\0\255\0\0")
        assert(load(own, "copy", out .. "/copy", false).bytes == "\0\0\255\0\0")           -- not the package's
        CS.Dravo.Base.Config.SetConfig("p_copy_streamingasset_out", "false")
        own:Close()
    )");
}
