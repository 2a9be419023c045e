// What scripts do with these classes.
#include "engine/lua/lua.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/util/log/LogDebug.h"
#include "tests/framework/services.h"

using namespace engine;

using Scripts = ServiceTest;

TEST_F(Scripts, ReadNoneWhereThereIsNone) {
    LuaState lua;
    lua.Run(R"lua(
        local Base, Script = CS.Dravo.Base, CS.Dravo.Script
        local loader, servers = Base.BaseLoadGameObject_Loader.New(), Script.ServerInfo.Instance
        for i, read in ipairs{
            function() return select(2, Base.AssetBundleManager.GetLoadedAssetBundle("none", false)) end,
            function() return loader.loadingAssetBundleName end,
            function() return loader.goAssetBundleName end,
            function() return Base.CCallbackResponse.New().error end,
            function() return select(2, servers:ParseIpPort "") end,
            function() return CS.Dravo.GameUpdate.AssetsUpdator.UrlConfig end,
        } do
            assert(read() == nil, i)
        end
        Base.AssetBundleManager.sAssetEncrptSets:Add "mine"
        assert(Base.AssetBundleManager.IsEncryptType "of/mine")
        Base.AssetBundleManager.SetEncryptSets()
    )lua",
            "none");
}

TEST_F(Scripts, UseTheServices) {
    LuaState lua;
    Dravo::Base::GameObjectPool::Initialize();
    auto cache = std::make_shared<Dravo::Base::IOCache>();
    cache->abName = "box";
    cache->cacheTagName["ObjectPool"] = 1;
    cache->assetObj = ParseTemplate(R"({"name": "box"})", "test");
    Dravo::Base::IOSystem_Loader::Instance().IOSystemCache["box"] = cache;

    lua.Run(R"(
        local Common, Base = CS.Dravo.Common, CS.Dravo.Base
        done = {}

        local core = Common.RandomCore.New(12345)
        local state = core.state
        local first = core:Get()
        core.state = state
        assert(core:Get() == first and core:GetSeed() ~= 12345)
        assert(Common.Random.RangedRandom(core, 3, 4) == 3)
        local half = Common.Random.RangedRandom(core, 0.25, 0.75)
        assert(half >= 0.25 and half <= 0.75)
        assert(not pcall(Common.Random.Random01, nil))

        local comparer = Common.IntArrayComparer.New()
        assert(comparer:GetHashCode({}) == 17 and comparer:GetHashCode({1}) == 392)
        assert(comparer:Equals({1, 2}, {1, 2}) and not comparer:Equals({1, 2}, {1, 2, 3}))
        assert(comparer:Equals(nil, nil) and not comparer:Equals(nil, {}))

        local key, iv = ('k'):rep(32), ('v'):rep(16)
        assert(Common.Aes.Decryptor(Common.Aes.Encryptor('a\0b', key, iv), key, iv) == 'a\0b')
        assert(Common.AlgorithmUtils.HashUtf8MD5('') == 'd41d8cd98f00b204e9800998ecf8427e')
        local bytes, size = Common.FileEd.ReadAllBytes('/no such file')
        assert(bytes == nil and size == 0)

        local Vector2 = CS.Vector2
        local crossed, at = CS.Vector2Extension.Intersects(Vector2.New(0, 0), Vector2.New(2, 2), Vector2.New(0, 2), Vector2.New(2, 0))
        assert(crossed and at.x == 1)
        assert(CS.Common.MathUtil.IsInConvex(Vector2.New(0.5, 0.5), {Vector2.New(0, 0), Vector2.New(1, 0), Vector2.New(1, 1), Vector2.New(0, 1)}))
        assert(Base.StringEx.Format('{0:D2}:{1:F1}', {7, 2.25}) == '07:2.3')
        assert(Base.StringEx.Append('a', nil) == 'a' and Base.StringEx.Append('a', 'b', 'c') == 'abc')
        native.replace(Base.StringEx, 'GetLogStr', function(args) done.printed = #args return '' end)
        Base.StringEx.print('whom it is asked of')
        assert(done.printed == 0)
        assert(Base.StringEx.GetEncode('\255') == nil and CS.LogHelpBase.mTimeSinceStartMiliSecond >= 0)

        local threads = Common.SmartThreadPool.New(2)
        threads:QueueUserWorkItem(function(value) done.job = value; threads:Abort() end, 7)

        local log = Base.LogDebug.Instance
        log.EnableLogFile, log.MAX_CACHED_COUNT, Base.LogDebug.MAX_FILE_COUNT = true, 100, 60
        log:ReadFile(log:GetLogFileRootPath() .. 'none.log', function(info) done.read = info.errCode end)
        Base.LogDebug.LogWarning('slow', 'Config')

        Base.GameObjectPool.GetAsync('box', '', function(object, cached)
            done.pooled = object.name
            Base.GameObjectPool.Release(object)
        end)
        assert(Base.GameObjectPool.GetABNameViaObj(nil) == nil)
        assert(Base.CachedGameObjectPool.cachedTypeMap.character.maxCachedCount == 40)
        Base.GameObjectPool.GetPrefabPool():SetActive(CS.PoolType.BuffFx, true)
        native.replace(Base.GameObjectPool, 'GetABNameViaObj', function(object) return 'replaced' end)
        assert(Base.GameObjectPool.GetABNameViaObj(nil) == 'replaced')
    )",
            "services");

    auto done = lua.globals().Get<LuaTable>("done");
    Wait([&] {
        Dravo::Base::IOSystem_Loader::Instance().InitCheckLoader();
        return done.Get("job") && done.Get("read") && done.Get("pooled");
    });
    EXPECT_EQ(done.Get("job").number(), 7);
    EXPECT_EQ(done.Get("read").number(), 1901);
    EXPECT_EQ(done.Get("pooled").text(), "box(Clone)");
    Dravo::Base::LogDebug::Instance()->Destroy();
    Dravo::Base::LogDebug::MAX_FILE_COUNT(50);
    Dravo::Base::IOSystem_Loader::Instance().IOSystemCache.clear();
}
