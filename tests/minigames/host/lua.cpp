#include "engine/math/random.h"
#include "minigames/host/base/LuaBase.h"
#include "tests/minigames/EngineTest.h"
#include <fstream>

using namespace tq;
using namespace tq::MiniGameBase;

namespace {
class Puzzle : public GameEntry, public tq::Singleton<Puzzle> {
public:
    std::string read;
    void Open(int level, Loader l, Messager m) override {
        GameEntry::Open(level, l, m);
        NetGetter.Try(gameType, [this](std::string s) { read = s; });
        LoadTemplate("puzzle.prefab", [this](Ref<Template> t) { BuildLevel(t); });
    }
    void Solve() {
        NetSetter(gameType, R"({"level":2})", {});
        Report(true);
    }
};
}
DESCRIBE(Puzzle, GameEntry) {
    VIEWS(Instance)
    STATE(read)
    METHODS(Solve)
}

using LuaTest = EngineTest;

TEST_F(LuaTest, AScriptIsTheHost) {
    Lua().globals().Set("level", ParseTemplate(R"({"name": "Puzzle"})", "test"));
    EXPECT_EQ(Script(R"lua(
        local game, store, heard, late, inside = CS.Puzzle.Instance, {}, {}, {}, {}
        local function note(what) heard[#heard + 1] = what end
        local function open(id)
            game:Open(id, function(path, reply) late[#late + 1] = function() reply(level) end end, function(name, values)
                note(name .. (values and ":" .. tostring(values[1]) .. "," .. values[2] or ""))
                local act = inside[name]
                inside[name] = nil
                if act then act() end
            end)
        end
        game:SetupNetAPI(function(key, value, reply) store[key] = value reply "0" end, function(key, reply) reply(store[key]) end)

        open(1)       note(game:State())
        late[1]()     note(game:State())
        game:Pause()  note(game:State())
        game:Resume() note(game:State())

        inside.Finish = function() game:Close() end
        inside.Close = function() game:Close() open(2) end
        game:Solve()
        late[1]()     note(game:State())           -- the first level again, too late
        late[2]()     note(game:State())
        note(game.read)

        inside.Finish = function() game:Reset() end
        game:Fail()
        late[3]()     note(game:State())
        game:Close()  note(game:State())
        return table.concat(heard, " ")
    )lua"),
              "1 2 3 2 Finish:true,51 Close 1 2 {\"level\":2} Finish:false,51 2 Close 0");
    EXPECT_THAT(Scene::active()->roots(), IsEmpty());
}

TEST_F(LuaTest, ATableIsAGameOnAContainer) {
    std::ifstream file("tests/minigames/host/catch.lua");
    auto game = LuaGame::From(*Lua().Run(std::string(std::istreambuf_iterator<char>(file), {}), "catch.lua")[0].If<LuaTable>());
    auto ball = ParseTemplate(R"({"name": "ball"})", "test");
    Loader loader = [&](std::string, Callback<void(Ref<Object>)> reply) { reply(ball); };
    Messager messager = [](std::string name, Value values) { heard.push_back(name + (values ? values.text() : "")); };
    auto height = [] { return Find("ball")->transform->position().y; };

    game->Open(7, loader, messager);
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    Frames(5);
    game->Pause();
    Frames(5);
    EXPECT_NEAR(height(), 5, 1e-3);
    game->Resume();
    Frames(4);
    game->table.Set("caught", true);
    Frames(3);
    EXPECT_EQ(game->State(), GAME_STATE::FINISH);
    EXPECT_TRUE(game->finished());
    game->Reset();
    EXPECT_FALSE(game->finished());
    Frames(15);
    Time::timeScale(3);
    game->Close();
    game->Close();
    EXPECT_EQ(Time::timeScale(), 1);
    Frame();
    EXPECT_THAT(heard, ElementsAre("Finish[true, 7]", "Finish[false, 7]", "Close"));
    EXPECT_FALSE(Find("ball"));
    EXPECT_EQ(game->table.Get("ballsGone").number(), 2);

    Callback<void(Ref<Object>)> late;
    game->Open(
        8, [&](std::string, Callback<void(Ref<Object>)> reply) { late = reply; }, messager);
    game->Close();
    late(ball);
    EXPECT_EQ(game->State(), GAME_STATE::NONE);

    for (std::string body : {"", "error 'broken'"}) {  // however its own Close goes
        heard.clear();
        game->Open(
            9, [](std::string, Callback<void(Ref<Object>)>) {}, messager);
        game->table.Set("Close", Lua().Run("return function() CS.Time.timeScale = 0 " + body + " end", "test")[0]);
        EXPECT_EQ(Guarded("closing", [&] { game->Close(); }), body.empty());
        EXPECT_EQ(Time::timeScale(), 1);
        EXPECT_THAT(heard, ElementsAre("Close"));
    }
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("broken")));

    heard.clear();  // what a closed level still says doesn't reach the next one's host
    game->table.Set("Close", Lua().Run("return function() end", "test")[0]);
    game->table.Set("Open", Lua().Run(R"(return function(self, level, load, tell)
        if self.told then self.told("Finish", {true, 51}) end
        self.told = tell
    end)",
                                      "test")[0]);
    for (int level : {10, 11}) {
        game->Open(
            level, [](std::string, Callback<void(Ref<Object>)>) {}, messager);
        game->Close();
    }
    EXPECT_THAT(heard, ElementsAre("Close", "Close"));

    game->table.Set("Pause", {});
    EXPECT_THAT([&] { game->Pause(); }, testing::ThrowsMessage<Error>(testing::StrEq("no such function Pause")));
}

TEST_F(LuaTest, ScriptsReplaceWhatContainersDo) {
    Script(R"lua(
        local base, o = CS.tq.MiniGameBase, CS.SceneObject.New("o", nil)
        local coms = base.GameObjectComs
        CS.SceneObject.New("child", o.transform)
        assert(coms.AddCom(o, base.LuaContainer, "child") == coms.RegisterCom(o, base.LuaContainer, "child"))
        assert(not coms.AddCom(o, base.LuaContainer, "none") and not coms.GetLuaContainer(o) and not pcall(coms.AddCom, o, nil))
        native.replace(base.LuaContainer, "Update", function(self) updated = self.name end)
        native.replace(coms, "GetLuaContainer", function(go) asked = go.name end)
        coms.GetLuaContainer(o)
    )lua");
    Frame();
    EXPECT_EQ(Script("return updated .. asked"), "childo");
}

TEST_F(LuaTest, TheManagerBorrowsAStateOrMakesOne) {
    auto manager = LuaEnvManager::Instance();
    manager->Create(&Lua());
    manager->SafeDoString(R"lua(
        runs, game = 0, {score = {add = function(a, b) return a + b end}}
        package.preload["it's"] = function() runs = runs + 1 end
    )lua");
    manager->LoadScript("it's");
    manager->LoadScript("it's");
    manager->ReloadScript("it's");
    EXPECT_EQ(manager->SafeDoString("return runs, true").text(), "[2, true]");
    manager->SafeDoString("package.loaded.once = 'served'");
    manager->ReloadScript("once");
    EXPECT_EQ(manager->SafeDoString("return require 'once'").text(), "[served]");  // a module that can't be found again stays
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("'once' not found")));
    EXPECT_EQ(LuaCallHelp::Call("game.score.add", {2, 3})[0].number(), 5);
    EXPECT_THROW(LuaCallHelp::Call("game.none"), Error);
    EXPECT_FALSE(manager->SafeDoString("error 'broken'"));
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("broken")));

    LoadMgr::Instance()->Create([](std::string path, Callback<void(Ref<Object>)>) { heard.push_back(path); });
    manager->SetCustomLuaEnv(nullptr);
    manager->Create(nullptr);
    EXPECT_THAT(heard, ElementsAre("tq_common_game_ctrl"));  // asked for, but found nowhere
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("tq_common_game_ctrl")));
    // A script of that state ends it, and runs on.
    EXPECT_EQ(manager->SafeDoString("CS.tq.MiniGameBase.LuaEnvManager.Dispose() return runs == nil").text(), "[true]");
    Frame();
    EXPECT_FALSE(manager);
    EXPECT_EQ(Script("return runs"), "2");  // the borrowed one is as it was
}

TEST_F(LuaTest, ScriptsHearEvents) {
    EXPECT_EQ(Script(R"lua(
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
    )lua"),
              "sink7a f7a f7b false");
}

TEST_F(LuaTest, ScriptsLoadAndFillLists) {
    Lua().globals().Set("level", ParseTemplate(R"({"name": "row"})", "test"));
    EXPECT_EQ(Script(R"lua(
        local load, heard, list = CS.tq.MiniGameBase.LoadMgr.Instance, {}
        load:Create(function(path, reply) reply(path == "row.prefab" and level or nil) end)
        load:LoadPrefab("row.prefab", function(o) list = o.transform end)
        load:LoadPrefab("none", function(o) heard[#heard + 1] = tostring(o) end)
        load:LoadPrefab("row.prefab", function(o)
            CS.tq.Swindolet.PoolTool.TransformChildLoop(list, {"a", "b"}, function(child, item, i) heard[#heard + 1] = item .. i end, o)
        end)
        return table.concat(heard, " ") .. list.childCount
    )lua"),
              "nil a0 b12");
}

TEST_F(LuaTest, ScriptsHaveTheClockAndTheGenerator) {
    const double usual = Time::driven();
    Time::Drive(5 * 86400);  // the app may be days old
    Frame();
    Time::Drive(usual);
    Script("CS.Time.timeScale = 2  began = CS.Time.gameTime");
    Guest::Enter();  // only the guest's own time begins anew, long after 0
    const float entered = Time::gameTime();
    EXPECT_TRUE(entered > 10 && entered < 1000);
    Frames(4);
    Guest::Leave();
    EXPECT_NEAR(Time::gameTime() - entered, 0.8f, 1e-5f);
    EXPECT_EQ(Script("return ('%.2f %.2f'):format(CS.Time.gameTime - began, CS.Time.frameTime)"), "0.80 0.20");
    EXPECT_EQ(Script("return pcall(function() CS.Time.gameTime = 0 end)"), "false");
    Random::Seed(7);
    int whole = Random::Range(0, 1000), part = int(Random::Range(0.f, 1.f) * 1000);
    EXPECT_EQ(Script("CS.Random.Seed(7) return CS.Random.RangeInt(0, 1000) .. ' ' .. math.floor(CS.Random.Range(0, 1) * 1000)"),
              Format("{} {}", whole, part));
}
