// The component framework's copy for games that are written in Lua.
#include "engine/draw/assets/material.h"
#include "minigames/host/luagames/ombrikel/BulletSystem.h"
#include "minigames/kits/component/lua/Effects.h"
#include "minigames/kits/component/lua/LuaData.h"
#include "minigames/kits/component/lua/LuaMonoEvents.h"
#include "tests/minigames/EngineTest.h"

using namespace DezoroRevo::lib_Belmoran;

namespace {

class LuaComponents : public EngineTest {
protected:
    Ref<SceneObject> root;
    std::shared_ptr<AssetSource> content = FolderSource("content");

    void TearDown() override {
        RemoveAssetSource(content);
        EngineTest::TearDown();
    }
    void SetUp() override {
        EngineTest::SetUp();
        AddAssetSource(content);
        Script(R"(
            Library = CS.DezoroRevo.lib_Belmoran
            said = ''
            Top = {_DefineList = {{name = 'speed', type = Library.LuaData.SingleType}, {name = 'way', type = CS.Vector3}}}
            function Top.OnMouseDown(self) said = said .. 'down ' .. self.speed .. ' ' end
            function Top.OnMouseUp(self) said = said .. 'up ' end
            function Top.OnEnable() said = said .. 'enabled ' end
            function create(object)
                local mono = object:GetComponent(Library.LuaMono)
                mono.luaComp = setmetatable({}, {__index = Top})
                mono.luaData:InitLua(mono.luaComp)
                for _, event in ipairs(object:GetComponents(Library.LuaMonoEvent)) do event:Bind(mono) end
                mono.luaBehaviour.enabled = true
                mono.luaBehaviour:BindLuaTable(mono.luaComp)
            end
        )");
        root = Build(R"json({"name": "Root", "DezoroRevo.lib_Belmoran.TrelmGameEntry": {},
            "DezoroRevo.lib_Belmoran.Sorvil.TrelmGame": {"TrelmGamePath": {"DezoroRevo.lib_Belmoran.TrelmGamePath": {"gameName": "Tops"}}},
            "children": [
                {"name": "Managers", "DezoroRevo.lib_Belmoran.ConfigMgr": {}, "DezoroRevo.lib_Belmoran.Sorvil.TrelmPoolMgr": {
                    "poolRefer": {"DezoroRevo.lib_Belmoran.Sorvil.TrelmReferSo": {"data": [{"key": "bullet", "sceneObject": "dezororevo/common/bullet.prefab"}]}}}},
                {"name": "Top", "DezoroRevo.lib_Belmoran.LuaMono": {"luaName": "old", "luaName2": "Top"},
                 "DezoroRevo.lib_Belmoran.MonoFunc.LuaMonoEvent_Mouse": {},
                 "DezoroRevo.lib_Belmoran.LuaData": {"SerializedValues": [
                    {"key": "speed", "jsonStr": "1"}, {"key": "way", "jsonStr": "(1, 2.5, -3)"}, {"key": "unknown", "jsonStr": "4"},
                    {"key": "speed", "jsonStr": "2.5"}]}}]})json");
        As<Sorvil::TrelmGame>(root->GetComponent<Sorvil::TrelmGame>())->createLuaComponentDel =
            Lua().globals().Get<Callback<void(Ref<SceneObject>)>>(std::string("create"));
        Frames(4);
    }
    Ref<LuaMono> Top() { return root->transform->Find("Top")->GetComponent<LuaMono>(); }
};

TEST_F(LuaComponents, AnInstanceGetsItsValuesAndEvents) {
    auto top = Top();
    ASSERT_TRUE(top->luaComp);
    EXPECT_EQ(top->luaName, "Top");
    EXPECT_EQ(top->luaComp.Get<Vector3>(std::string("way")), Vector3(1, 2.5f, -3));
    EXPECT_FALSE(top->luaComp.Get(std::string("unknown")));
    auto mouse = top->GetComponent<MonoFunc::LuaMonoEvent_Mouse>();
    mouse->OnMouseDown();
    mouse->OnMouseDrag();  // the script has no function for it
    mouse->OnMouseUp();
    EXPECT_EQ(Script("return said"), "enabled down 2.5 up ");

    Script("said = ''");
    DestroyNow(Instantiate(top->object));
    EXPECT_EQ(Script("return said"), "enabled ");  // one that is made while the game runs hears it once, too

    auto second = top->object->AddComponent<LuaMono>();
    second->luaName = "Top";
    EXPECT_FALSE(LuaMono::Instance(top, LuaMono::Scope::Object, "Top"));  // the other's, which has none yet
    EXPECT_EQ(LuaMono::Instance(top->object, LuaMono::Scope::Object, "Top"), top->luaComp);
    EXPECT_EQ(LuaMono::Instances(root, LuaMono::Scope::Children, "Top").count(), 2);
}

TEST_F(LuaComponents, NothingStopsOrLingersUnasked) {
    auto hub = As<Sorvil::TrelmGame>(root->GetComponent<Sorvil::TrelmGame>());
    hub->createLuaComponentDel = {};
    Top()->Init();
    EXPECT_TRUE(Top()->luaBehaviour->enabled());  // it runs already
    Top()->forceValidate = Top()->isStaticType = true;
    Top()->Init();
    EXPECT_FALSE(Top()->luaBehaviour->enabled() || Top()->luaBehaviour->isStaticType);
    for (int i = 0; i < 2; ++i) EXPECT_THROW(library.AddMgrByName({}, "none"), Error);  // the name stays free
    EXPECT_TRUE(library.IsInited);
    Script("Library.Sorvil.TrelmGame.Instance.object:AddComponent(Library.Sorvil.FpsMgr)");
    Time::targetFrameRate(45);
    hub->SetInstanceAsNull();
    DestroyNow(root);
    EXPECT_EQ(Time::targetFrameRate(), 45);
    EXPECT_FALSE(library.IsInited);  // the next hub starts anew
}

TEST_F(LuaComponents, ScriptsMayLeaveOutWhatHasADefault) {
    Script(R"lua(
        local hub = Library.Sorvil.TrelmGame.Instance
        local pools = hub:GetMgr "TrelmPoolMgr"
        local bullet = pools:spawnObject "bullet"
        pools:releaseObject(bullet)
        pools:spawnObject "bullet"
        assert(pools:spawnObject "bullet" == bullet)
        pools:warmPool("more", bullet)
        assert(pools:spawnObject "more")
        assert(Library.TrelmGamePath.GameNameStatic == "Tops" and Library.TrelmGamePath.instance == hub.TrelmGamePath)
        assert(bullet:AddComponent(Library.TrelmLevel).levelPrefix == "level")
        assert(bullet:AddComponent(Library.Sorvil.FpsMgr):lastFps(5) == 40)
        assert(bullet:AddComponent(Library.TrelmVfxMgr):PlayVfxForAWhile("bullet", 1, CS.Vector3.New(1, 2, 3)) == nil)
        local refers = pools.poolRefer
        refers:OnAfterDeserialize()
        assert(refers:Get "bullet")
        local refer, got = CS.trelm.TrelmReferObject.New(), {}
        refer.Refer = hub
        refer:InitRefer(function(asset) got[1] = asset end)
        hub:StartRoutine(refer:InitReferAsync(function(asset) got[2] = asset end))
        assert(got[1] == hub and got[2] == hub and refer.isLoaded and refer:GetRefer() == hub)
    )lua");
}

TEST_F(LuaComponents, ValuesAsText) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"int", "-7", "-7"},
        {"float", "0.1", "0.1"},
        {"bool", "True", "true"},
        {"string", "{a, b}", "{a, b}"},
        {"Vector2Int", "(3, 4)", "(3, 4)"},
        {"Color", "RGBA(1.000, 0.500, 0.000, 1.000)", "RGBA(1, 0.5, 0, 1)"},
        {"Color32", "RGBA(255, 0, 7, 255)", "RGBA(255, 0, 7, 255)"},
        {"int[]", R"({"obj": [1, 2]})", R"({"obj":[1,2]})"},
    };
    for (auto& [type, text, again] : cases) EXPECT_EQ(LuaData::ValueToJson(LuaData::JsonToValue(text, type)), again) << type;
    for (auto [type, text] :
         {std::pair("int", "many"), {"int", "1.5"}, {"Vector3", "(1, 2)"}, {"Color32", "RGBA(256, 0, 0, 0)"}, {"Top", "1"}}) {
        EXPECT_THROW(LuaData::JsonToValue(text, type), Error) << type << text;
        EXPECT_EQ(Errors().size(), 1u);
    }
}

TEST_F(LuaComponents, ATableFillsAScriptsTable) {
    Script(R"(
        local tables = Library.Sorvil.TrelmGame.GetMgrByName('ConfigMgr')
        rows = tables:ConvertCSVtoDataTable('note\r\nsize,speed,on,list,odd\r\nint,float,bool,int[],date\r\n1,2.5,TRUE,1|2,x\r\ntoo,few\r\nx,1,true,,\r\n')
        row = {}
        tables:SetLuaValue(rows, 1, row)
        function bad(index) return pcall(tables.SetLuaValue, tables, rows, index, {}) end
    )");
    EXPECT_EQ(Script("return row.size .. ' ' .. row.speed .. ' ' .. tostring(row.on) .. ' ' .. row.list .. ' ' .. tostring(row.odd)"),
              "1 2.5 true 1|2 nil");
    EXPECT_EQ(Script("return tostring(bad(2)) .. tostring(bad(3))"), "falsefalse");  // no number; no such row
}

TEST_F(LuaComponents, BulletsGoBackToTheirPool) {
    auto bullet = library.PoolObject("bullet", {1, 2, 3}, {});
    ASSERT_TRUE(bullet);
    tqombrikel::BulletSystem::ReturnObject(bullet, true);
    library.PoolObject("bullet", {}, {});
    EXPECT_EQ(library.PoolObject("bullet", {}, {}), bullet);  // the second of two comes between
    auto stranger = CreateObject("stranger");
    tqombrikel::BulletSystem::ReturnObject(stranger, true);
    Frame();
    EXPECT_FALSE(stranger);

    Script(R"(
        local Game = Library.Sorvil.TrelmGame
        Game.WarmPool('eyes', CS.SceneObject.New('eye', nil):AddComponent(CS.Camera), 1)
        eye = Game.PoolObject('eyes')
        eye.fieldOfView = 20                               -- it is the camera
        Game.ReturnObject(eye)
        again = Game.PoolObject('eyes') == eye
    )");
    EXPECT_EQ(Script("return tostring(again)"), "true");

    DestroyNow(root);
    Frame();
    EXPECT_FALSE(library.IsInited);
    auto late = CreateObject("late");
    tqombrikel::BulletSystem::ReturnObject(late, true);
    Frame();
    EXPECT_FALSE(late);
}

TEST_F(LuaComponents, EffectsTellTheirMaterials) {
    FastBloom bloom;
    EXPECT_EQ(bloom.Iterations(1920, 1080), 8);
    EXPECT_EQ(bloom.Iterations(640, 480), 7);

    auto scroller = CreateObject("Scroller")->AddComponent<UvScroller>();
    scroller->targetMaterial = Material::Plain(Color::white);
    scroller->speedX = 0.5f;
    Frames(10);
    EXPECT_NEAR(scroller->targetMaterial->mainTextureOffset().x, 0.5f, 0.06f);
    scroller->enabled(false);
    EXPECT_EQ(scroller->targetMaterial->mainTextureOffset(), Vector2());
}
}
