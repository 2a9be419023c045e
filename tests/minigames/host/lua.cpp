#include "framework/core/LuaEnvironment.h"
#include "minigames/host/base/EventMessager.h"
#include "minigames/host/base/LuaBase.h"
#include "minigames/host/language/TinyLang.h"
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"
#include <gmock/gmock.h>

using namespace tq;
using namespace tq::MiniGameBase;

namespace {
class Puzzle : public GameEntry, public tq::Singleton<Puzzle> {
public:
    std::string read;
    void Open(int level, Loader l, Messager m) override {
        GameEntry::Open(level, l, m);
        ReadStore([this](auto& s) { read = s; });
        LoadTemplate("puzzle.prefab", [this](Ref<Template> t) { BuildLevel(t); });
    }
    void Solve() {
        WriteStore(R"({"level":2})");
        Finish(true);
    }
};
}
DESCRIBE(Puzzle, GameEntry) { VIEWS(Instance) STATE(read) METHODS(Solve) }

struct LuaTest : testing::Test {
    LuaState* lua = nullptr;
    void SetUp() override {
        LogToOutput(false);
        engine::Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        lua = Dravo::Script::LuaEnvironment::LuaEnv();
    }
    void TearDown() override { engine::Stop(); }
    std::string Run(const std::string& code) {
        auto results = lua->Run(code, "test");
        return results.empty() ? "" : results[0].text();
    }
};

TEST_F(LuaTest, AScriptIsTheHost) {
    auto level = ParseTemplate(R"({"name": "Puzzle"})", "test");
    lua->globals().Set("load", Callback<Ref<Object>(std::string)>([&](std::string path) { return path == "puzzle.prefab" ? Ref<Object>(level) : Ref<Object>(); }));
    EXPECT_EQ(Run(R"lua(
        local store, heard, late = {}, {}, {}
        local game = CS.Puzzle.Instance
        game:SetupNetAPI(function(key, value, reply) store[key] = value reply("0") end, function(key, reply) reply(store[key]) end)
        local function open(level)
            game:Open(level, function(path, reply) late[#late + 1] = function() reply(load(path)) end end, function(name, values)
                heard[#heard + 1] = name .. (values and tostring(values[1]) .. values[2] or "")
                if name == "Finish" then game:Close() open(level + 1) end        -- from inside the message
            end)
        end
        open(1)
        heard[#heard + 1] = tonumber(game:State())
        late[1]()
        heard[#heard + 1] = tonumber(game:State())
        game:Pause()
        game:Resume()
        game:Solve()
        late[1]()                                                                  -- again, too late
        heard[#heard + 1] = tonumber(game:State())
        heard[#heard + 1] = game.read
        late[2]()
        game:Reset()
        late[3]()
        heard[#heard + 1] = tonumber(game:State())
        game:Close()
        return table.concat(heard, " ")
    )lua"), "1 2 Finishtrue51 Close 1 {\"level\":2} 2 Close");
    EXPECT_FALSE(Find("Puzzle(Clone)"));
}

TEST_F(LuaTest, ATableIsAGame) {
    auto made = lua->Run("return {Open = function(self, level, loader, messager) self.level = level messager('Opened', {true}) end, State = function() return 2 end}", "test");
    auto game = LuaGame::From(*made[0].If<LuaTable>());
    std::string heard;
    game->Open(7, [](std::string, Callback<void(Ref<Object>)>) {}, [&](std::string name, Value) { heard = name; });
    EXPECT_EQ(heard, "Opened");
    EXPECT_EQ(game->table.Get("level").number(), 7);
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    try {
        game->Close();
        FAIL();
    } catch (const Error& e) {
        EXPECT_STREQ(e.what(), "no such function Close");
    }
}

// A mini-game written in Lua: its table lives on a scene object.
TEST_F(LuaTest, AContainerRunsAScript) {
    auto manager = LuaEnvManager::Instance();
    manager->SetCustomLuaEnv(lua);
    manager->SafeDoString(R"lua(
        counter = {frames = 0, OnEnable = function() end, OnDisable = function() error("dropped") end, FixedUpdate = function() end, LateUpdate = function() end}
        function counter:Update() self.frames = self.frames + 1 end
        function counter:OnDestroy() self.gone = true end
        game = {score = {add = function(a, b) return a + b end}}
    )lua");
    auto o = CreateObject("counter");
    GameObjectComs::AddOrGetLuaContainer(o)->Bind(*lua->globals().Get("counter").If<LuaTable>());
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(Run("return counter.frames"), "3");
    DestroyNow(o);
    EXPECT_EQ(Run("return counter.gone"), "true");
    EXPECT_EQ(LuaCallHelp::Call("game.score.add", {2, 3})[0].number(), 5);
    EXPECT_THROW(LuaCallHelp::Call("game.none"), Error);
    EXPECT_TRUE(manager->SafeDoString("error('no')").empty());
    LuaEnvManager::Dispose();
    Frame();
    EXPECT_EQ(Run("return 1 + 1"), "2");           // a borrowed state stays usable
}

TEST_F(LuaTest, CollidersComeInTheScriptsOwnList) {
    for (int i = 0; i < 6; ++i) CreateObject("unit")->AddComponent<SphereCollider>();
    EXPECT_EQ(Run(R"lua(
        local find = CS.tqombrikel.LuaApiHelper.SetOverlapSphereNonAlloc
        local list, few = CS.Dravo.Script.Utility.CreateInstance(CS.Collider, 8), {false, false, false, false}
        return find(0, 0, 0, 1, list, -1) .. list[6].name .. tostring(list[7]) .. find(0, 0, 0, 1, few, -1) .. few[4].name .. #few
    )lua"), "6unitnil4unit4");
}

TEST_F(LuaTest, ScriptsHearEvents) {
    EXPECT_EQ(Run(R"lua(
        local events, heard = CS.tq.MiniGameBase.EventMessager, {}
        local sink = {OnExcute = function(self, code, context) heard[#heard + 1] = self.name .. code .. context end, name = "sink"}
        local function f(key, param) heard[#heard + 1] = "f" .. key .. param end
        events.RegisterEvent(7, sink)
        events.RegisterEvent(7, sink)                                              -- is there already
        events.Instance:Register(7, f)
        events.SendEvent(7, "a")
        events.UnRegisterEvent(7, sink)
        events.Instance:Send(7, "b")
        events.Instance:UnRegister(7, f)
        heard[#heard + 1] = tostring(events.SendEvent(7, "c"))
        return table.concat(heard, " ")
    )lua"), "sink7a f7a f7b false");
}

TEST_F(LuaTest, ScriptsLoadAndFillLists) {
    lua->globals().Set("level", ParseTemplate(R"({"name": "row"})", "test"));
    EXPECT_EQ(Run(R"lua(
        local load, heard, list = CS.tq.MiniGameBase.LoadMgr.Instance, {}
        load:Create(function(path, reply) reply(path == "row.prefab" and level or nil) end)
        load:LoadPrefab("row.prefab", function(o) list = o.transform end)
        load:LoadPrefab("none", function(o) heard[#heard + 1] = tostring(o) end)
        load:LoadPrefab("row.prefab", function(o)
            CS.tq.Swindolet.PoolTool.TransformChildLoop(list, {"a", "b"}, function(child, item, i) heard[#heard + 1] = item .. i end, o)
        end)
        return table.concat(heard, " ") .. list.childCount
    )lua"), "nil a0 b12");
}

TEST_F(LuaTest, LanguageTablesOfTheGames) {
    using TinyStaticData::TinyLang;
    EXPECT_EQ(TinyLang::Get(5), "");
    Run(R"lua(
        local texts = {}
        Tiny_Data_Mid = {Lang = {ParserText = function(text) texts = {} for id, t in text:gmatch("(%d+),(%a+)") do texts[tonumber(id)] = t end end,
                                 GetLang = function(_, id) return texts[id] or "" end}}
    )lua");
    TinyLang::Init();
    auto early = Instantiate(ParseTemplate(R"({"name": "t", "Text": {}, "TinyLocalizationText": {"id": 5}})", "test"))->GetComponent<Text>();
    Frame();
    EXPECT_EQ(early->text(), "");
    TinyLang::ParserLangText("5,Level");
    Frame();
    EXPECT_EQ(early->text(), "Level");
    // The next game's texts may start before its table is there.
    auto next = Instantiate(ParseTemplate(R"({"name": "t", "Text": {}, "TinyLocalizationText": {"id": 6}})", "test"))->GetComponent<Text>();
    Frame();
    early->text("changed by the game");
    TinyLang::ParserLangText("6,Points");
    EXPECT_EQ(next->text(), "Points");
    EXPECT_EQ(early->text(), "changed by the game");
}
