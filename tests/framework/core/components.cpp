// Components that scripts stand behind.
#include "engine/core/engine.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/core/components/ActionInfoList.h"
#include "framework/core/utility/EngineObjectExtention.h"
#include "framework/core/components/GameLuaBehaviour.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/core/components/PosASyn.h"
#include "framework/core/UtilityManager.h"
#include <gmock/gmock.h>

using namespace engine;
using Dravo::Script::LuaEnvironment;
using testing::ElementsAre;
using testing::HasSubstr;

struct Panel : Component {
    Ref<SceneObject> Bar_Fill_go;
    Ref<Image> close;
};
DESCRIBE(Panel, Component) { FIELDS(Bar_Fill_go, close) }
static const EmbbedUI marks(classOf<Panel>, {{"Bar_Fill_go", ""}, {"close", "Frame/Close"}});

struct ComponentsTest : testing::Test {
    List<std::string> warnings;
    int listener = 0;
    void SetUp() override {
        LogToOutput(false);
        listener = AddLogListener([&](LogLevel level, std::string_view text) { if (level != LogLevel::Info) warnings.Add(std::string(text)); });
        Options options;
        options.headless = true;
        options.frameSeconds = 1 / 60.;
        Start(options);
        LuaEnvironment::LuaEnv()->Run("heard = ''  function hear(...) heard = heard .. table.concat({...}, ' ') .. ';' end", "=test");
    }
    void TearDown() override {
        Stop();
        RemoveLogListener(listener);
        auto left = LiveObjects();
        left.erase("Font");                                    // the default one stays for the next run
        EXPECT_THAT(left, testing::IsEmpty());
    }
    void Run(const char* code) { LuaEnvironment::LuaEnv()->Run(code, "=test"); }
    std::string Heard() {
        auto text = LuaEnvironment::LuaEnv()->globals().Get("heard").text();
        Run("heard = ''");
        return text;
    }
    Ref<SceneObject> Make(const char* text) { return Instantiate(ParseTemplate(text, "test")); }
};

TEST_F(ComponentsTest, StaticModeCallsTheSharedFunctions) {
    Run(R"lua(
        for _, event in ipairs{"OnEnable", "Start", "Update", "OnDisable", "OnDestroy"} do
            _G["Tq_Perfect_Base_" .. event] = function(c) hear(event, c.name) end
        end
        Main = {view = {Open = function(c) hear("Open", c.TextObjDic.title.text, c.longObjDic.price.value, #c.TextObjDicAry.rows) end}}
    )lua");
    auto object = Make(R"({"name": "P", "children": [{"name": "T", "Text": {"text": "Shop"}}], "GameLuaBehaviour": {
        "AwakeStartLuaSrcName": "Main", "isLuaHaveLifeCycle": true, "isUpdate": true, "longObj": [{"name": "price", "value": 12}],
        "TextObj": [{"name": "title", "value": "/P/T"}], "TextObjAry": [{"name": "rows", "value": ["/P/T", "/P/T"]}]}})");
    auto c = object->GetComponent<GameLuaBehaviour>();
    Frame();
    c->CallLuaFunction("view.Open");
    c->CallLuaFunction("view.Close");
    DestroyNow(object);
    EXPECT_EQ(Heard(), "OnEnable P(Clone);Start P(Clone);Update P(Clone);Open Shop 12 2;OnDisable P(Clone);OnDestroy P(Clone);");
    EXPECT_THAT(warnings, ElementsAre("luaTable未实现函数:view.Close"));
    EXPECT_FALSE(c->TextObjDic);                               // nothing of the scripts is kept
}

TEST_F(ComponentsTest, AnInstanceHearsItsOwnEvents) {
    auto object = Make(R"({"GameLuaBehaviour": {"isStaticType": false, "isLuaHaveLifeCycle": true, "isUpdate": true,
        "TextObj": [{"name": "a"}, {"name": "a"}], "SliderObj": [{"name": "s"}]}})");
    EXPECT_THAT(warnings, ElementsAre(HasSubstr("two references for scripts are called a")));
    LuaEnvironment::LuaEnv()->globals().Set("c", object->GetComponent<GameLuaBehaviour>());
    Run(R"lua(
        assert(c.imageObjDic and c.TextObjDic and c.SliderObjDic == nil)           -- what comes after the fault is missing
        local class = {}
        function class:OnEnable(component) assert(component == c); hear("enabled", self.name) end
        function class:Update() hear "update" end
        c:BindLuaTable(setmetatable({name = "one"}, {__index = class}))
        c:BindLuaTable(setmetatable({name = "two"}, {__index = class}))
        assert(c:GetBindLuaTable().name == "two")
    )lua");
    Frame();
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(Heard(), "enabled one;update;enabled two;");
}

TEST_F(ComponentsTest, AModuleMakesTheInstance) {
    Run(R"lua(
        package.preload["it's a game"] = function()
            local Game = {}
            function Game:New() return setmetatable({}, {__index = self}) end
            function Game:Awake(c) hear("Awake", c.luaData.speed, c.luaData.me.name) end
            function Game:OnEnable() hear "OnEnable" end
            function Game:Start() error "no start" end
            return Game
        end
    )lua");
    List<std::string> events;
    Dravo::Base::AssetBundleManager::trackEvent.Add([&](std::string event, std::string json) { events.Add(event + json); });
    Make(R"({"name": "G", "GameLuaBehaviour_3": {"AwakeStartLuaSrcName": "it's a game", "isLuaHaveLifeCycle": true,
        "doubleObj": [{"name": "speed", "value": 1.5}], "data": [{"key": "me", "gameObject": "/G"}]}})");
    Frame();
    Dravo::Base::AssetBundleManager::trackEvent.Clear();
    EXPECT_EQ(Heard(), "Awake 1.5 G(Clone);OnEnable;");
    EXPECT_THAT(events, ElementsAre(testing::AllOf(HasSubstr("StandAlongGameError"), HasSubstr("no start"), HasSubstr("it's a game"))));
}

TEST_F(ComponentsTest, MeshFramesDropWhatIsLeftOver) {
    auto list = CreateObject("L")->AddComponent<ActionInfoList>();
    list->playingFrames = List<Ref<Object>>(size_t(10));
    struct { float space, perFrame; int index, next; } cases[] = {{0.25f, 0.1f, 0, 2}, {0.35f, 0.1f, 8, 0}, {0.05f, 0.1f, 3, 3}, {5, 0, 3, 3}, {0.25f, 0.1f, 12, 12}};
    for (auto c : cases) {
        const int before = c.index;
        EXPECT_EQ(list->UpdateFrameIndex(c.space, c.index, c.perFrame), before);
        EXPECT_EQ(c.index, c.next);
    }
}

TEST_F(ComponentsTest, MarkedMembersAndMoves) {
    auto object = Make(R"({"name": "P", "Panel": {}, "children": [{"name": "Bar", "children": [{"name": "Fill"}]}, {"name": "Frame", "children": [{"name": "Close", "Image": {}}]}]})");
    auto panel = object->GetComponent<Panel>();
    EmbbedUI::MakeEmbbedUI(panel, object->transform);
    EXPECT_EQ(panel->Bar_Fill_go, object->transform->Find("Bar/Fill")->object);
    EXPECT_TRUE(panel->close);

    auto move = object->AddComponent<Dravo::Script::SimpleMove>();
    int arrived = 0;
    move->MoveTo({1, 9, 0}, 5, [&] { arrived += 100; });
    move->MoveTo({2, 9, 0}, 0.5f, [&] { ++arrived; });
    RunFor(1);
    EXPECT_EQ(arrived, 1);
    EXPECT_EQ(object->transform->position(), Vector3(2, 0, 0));                // without a curve it ends at the height of its start
}

TEST_F(ComponentsTest, UtilityManagerIsOneAndSwitchesClasses) {
    auto first = CreateObject("first")->AddComponent<UtilityManager>(), second = CreateObject("second")->AddComponent<UtilityManager>();
    Frame();
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    EXPECT_EQ(UtilityManager::instance, first);
    EXPECT_THAT(warnings, ElementsAre("已经存在UtilityManager组件，节点名:first"));
    auto part = CreateObject("part")->AddComponent<OrganBaseComponent>();
    first->AddComponent(part);
    first->EnableComponentType(&classOf<OrganBaseComponent>, true);
    EXPECT_FALSE(part->enabled());
    EXPECT_FALSE(first->OnEnabledComponent(part, true));
    first->DisableComponentType(&classOf<OrganBaseComponent>, true);
    EXPECT_TRUE(part->enabled());
    Time::targetFrameRate(-1);
    first->OnApplicationPause(true);
    EXPECT_EQ(Time::targetFrameRate(), 2);
    first->OnApplicationPause(false);
    EXPECT_EQ(Time::targetFrameRate(), 30);
}

TEST_F(ComponentsTest, ClicksWithinTheIntervalAreIgnored) {
    using Dravo::Script::EngineObjectExtention;
    auto button = CreateObject("b")->AddComponent<Button>();
    int clicks = 0;
    Callback<void()> action = [&] { ++clicks; };
    EngineObjectExtention::AddIntervalListener(button, action, 0.5f);
    EXPECT_THROW(EngineObjectExtention::AddIntervalListener(button, action, 0.5f), Error);
    for (double wait : {0., 0.3, 0.3}) RunFor(wait), button->onClick();
    EXPECT_EQ(clicks, 2);
    EngineObjectExtention::RemoveIntervalListener(button, action);
    button->onClick();
    EXPECT_EQ(clicks, 2);
}
