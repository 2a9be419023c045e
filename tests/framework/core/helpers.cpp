// The scripts' helpers, used from scripts.
#include "engine/data/bundle.h"
#include "engine/device/app.h"
#include "engine/device/java.h"
#include "engine/draw/screen.h"
#include "framework/core/Config.h"
#include "framework/core/Singleton.h"
#include "tests/framework/core/scripts.h"
#include "tests/peer.h"

struct Lonely : Dravo::Script::Singleton<Lonely> {};
DESCRIBE(Lonely, Component) {}

using HelpersTest = ScriptsTest;

TEST_F(HelpersTest, Switches) {
    Run(R"lua(
        local Config = CS.Dravo.Base.Config
        Config.AddConfigs{a = " TRUE ", b = "1", c = false}
        Config.AddConfigs{a = "false"}
        Config.AddConfigs(nil)
        assert(Config.IsTrue "a" and not Config.IsTrue "b" and Config.IsTrue("b", true) and not Config.IsTrue("c", true))
        Config.SetConfig("a", "false")
        Config.userData.b = true
        Config.userData = Config.userData
        assert(Config.userData.a == "false" and Config.IsTrue "b")
        Config.HookResKey, Config.EnableJumpOut = "key", true
    )lua");
    using Dravo::Base::Config;
    EXPECT_TRUE(Config::EnableJumpOut.exchange(false));
    EXPECT_EQ(Config::HookResKey(), "key");
    Config::HookResKey("");
}

TEST_F(HelpersTest, ASingletonIsFoundAndNeverComesBack) {
    auto placed = CreateObject("placed")->AddComponent<Lonely>();
    EXPECT_EQ(Lonely::Instance(), placed);
    DestroyNow(placed);
    CreateObject("another")->AddComponent<Lonely>();
    EXPECT_FALSE(Lonely::Instance());
}

TEST_F(HelpersTest, TheStateOutlivesItsOneComponent) {
    using Dravo::Script::LuaEnvironment;
    auto first = CreateObject("first")->AddComponent<LuaEnvironment>(), second = CreateObject("second")->AddComponent<LuaEnvironment>();
    Frame();
    EXPECT_FALSE(second);
    EXPECT_THAT(warnings, ElementsAre("已经存在LuaEnvironment组件，节点名:first"));
    DestroyNow(first);
    Run("assert(Script.LuaEnvironment.isDestroyed and Script.LuaEnvironment.GetInstance() == nil)");
}

TEST_F(HelpersTest, TextsAndLists) {
    Run(R"lua(
        for _, name in ipairs{"BKDRHash", "Md5", "SHA1", "GetStringByteLen", "GetCharArray"} do fails("not nil", Utility[name], nil) end
        fails("not nil", Utility.LimitString, 3, nil)
        fails("SHA1加密出错：", Utility.SHA1, "a", "morse")
        assert(Utility.ChangeString(nil, 2) == nil)
        local bits = Utility.IntToBiteArray(5)
        assert(bits[0] == 1 and bits[1] == 0 and bits[2] == 1 and Utility.IntToBiteArray(-1)[31] == 1)
        assert(Utility.CreateInstance(CS.Vector3, 2)[2].x == 0 and #Utility.CreateInstance("float", 3) == 3)
        assert(#Utility.CreateInstance("object", 3) == 3)
        local organs = Utility.CreateInstance(CS.OrganComponentData, 2)
        organs[1].componentType = "Heart"
        assert(organs[2].componentType == "Unknown")

        local list = CS.Dravo.Base.hashCheck.Parse('{"list": {"a": ["7"]}}', "", "", "")
        local bytes = CS.BinaryFormat.Serialize(list)
        assert(CS.BinaryFormat.Deserialize(bytes, 0, #bytes):GetVer "a" == "7")

        local lineup = Script.HeroLineupResolve.New()          -- what scripts make is known to its replacements
        native.replace(Script.HeroLineupResolve, "Resolve", function(self) return self end)
        assert(lineup:Resolve(1) == lineup)
    )lua");
}

TEST_F(HelpersTest, TheDeviceAndItsJavaSide) {
    const auto activity = Java::Activity().className();
    for (auto [country, region] : {std::pair{"US", 2}, {"VN", 3}, {"CN", 1}, {"DE", 1}}) {
        Java::Describe(activity, "getCountryZipCode", JavaValue(country));
        EXPECT_EQ(Lua().Run("return Utility.GetRegion()", "=test")[0].number(), region) << country;
    }
    Java::Describe("com.zenqa.sdk.ZenqaPlatformSDK", "sum",
                   Java::Answer([](auto&, const JavaArguments& a) { return a[0].As<int32_t>() + a[1].As<int32_t>(); }));
    Screen::SetDevice(1440, 2560);
    Java::Describe("android.graphics.Rect", "height", JavaValue(1600));  // the rest lies behind the keyboard
    Run(R"lua(
        for answer, area in pairs{["1.1.1.5"] = 0, ["1.1.1.9"] = 1, ["1.1.1.10"] = -1} do
            native.replace(Utility, "getIP", function() return answer end)
            assert(Utility.GetAreaScope() == area)
        end
        assert(Utility.CallSDKFunc("sum", {2, 3}) == 5 and Utility.GetPluginInstance():CallStatic("sum", {1, 1}) == 2)
        assert(Utility.GetActivity():Call("getCountryZipCode", {}) == "DE")
        Utility.CopyTextToClipboard "copied"
        assert(Utility.GetTextFromClipboard() == "copied")
        assert(Utility.GetKeyboardHeight() == 720 and Utility.GetTimezoneStr():match "^GMT[+-]%d%d:%d%d$")
        Utility.New():OpenFacebook("app", "page")
        Utility.Toast "hello"
        local memory = CS.Dravo.Base.meminfo
        assert(memory.getMemInfo(false) and memory.getAvailableMem() > 0 and memory.minf.memtotal > memory.minf.memavailable)

        assert(Utility.GetAppProperty("key", "default", "", 0) == "default" and Utility.GetAppProperty("key", 0.5, "", 0) == 0.5)
        hear(Utility.GetApplicationIntProperty("key", 7, "metaData", 128))
        hear(Utility.GetApplicationProperty("key", "none", "nothing", 128))
        Utility.CallEngineFunc("dance", {})

        Utility.OnBeginSample = hear
        Utility.BeginSample(Utility.AppendProfilerString "draw")
        Utility.BeginSample(500)
    )lua");
    EXPECT_EQ(Heard(), "2 7;3 none;draw;Unknown;");
    EXPECT_THAT(warnings, ElementsAre("不支持获取此数据类型", HasSubstr("no field nothing"), HasSubstr("no method dance")));
    Run("Utility.QuitGame()");
    EXPECT_TRUE(quitting());
}

TEST_F(HelpersTest, ThePackagesReaderIsSetUpOnce) {
    TemporaryFolder package;
    package.Write("scripts", WriteBundle({{{"a.txt", "text"}}, {}}));
    App::packagePath(package.path);
    Set("path", App::packagePath() + "/scripts");
    const auto activity = Java::Activity().className();
    const auto manager = Java::Activity().Call<JavaObject>("getAssets");
    Java::Describe(activity, "getAssets", JavaValue());
    Run("assert(Utility.LoadStreamingAssets(path, 'scripts') == nil and Utility.initAndroidAssetLoader)");
    EXPECT_THAT(warnings, testing::IsSupersetOf({HasSubstr("LoadStreamingAssets::"), HasSubstr("LoadStreamingAssets bundle at path["),
                                                 HasSubstr("LoadStreamingAssets2 bundle at path[")}));
    Java::Describe(activity, "getAssets", JavaValue(manager));
    Run(R"lua(
        assert(Utility.LoadStreamingAssets(path, "scripts") == nil)                -- the step that failed counts as done
        Utility.initAndroidAssetLoader = false
        Utility.LoadStreamingAssets(path, "scripts"):Unload(true)
    )lua");
}

TEST_F(HelpersTest, ArchivesEntryByEntry) {
    TemporaryFolder folder;
    folder.Write("in/a.txt", "first");
    folder.Write("in/sub/b.txt", "second");
    Set("root", folder.path);
    Run(R"lua(
        local zip = CS.ZipWriter.New(root .. "/all.zip", 9, "word")
        Utility.CompressFile(root, zip, "", "in/a.txt", 1, 3)
        Utility.CompressFolder(root .. "/in/sub", zip, #root + 4, 1, 3)
        zip:Close()
        fails("can't be added", Utility.CompressFile, root, zip, "", "in/a.txt", 1, 3)
        assert(Utility.DecompressFile(CS.ZipReader.New(root .. "/all.zip"), "", root .. "/out", "word"))
        hear(Utility.ReadTextFile(root .. "/out/in/a.txt"), Utility.ReadAllBytes(root .. "/out/sub/b.txt"))
    )lua");
    EXPECT_EQ(Heard(), "first second;");
}

TEST_F(HelpersTest, AClipsTimeScaleHandsTheGamesBack) {
    Run(R"lua(
        local scale = Script.TSControllerManeger.Instance
        scale:SetTimeScaleByGame(2)
        scale:SetTimeScaleByTimelineTrack(0.5, 2.999)
        scale:SetTimeScaleByGame(3)
        scale:ResetTimeScaleTrack(3.1, 0.5)
        hear(scale:GetTimeScale())
        scale:ResetTimeScaleTrack(3, 0.5)
        hear(scale:GetTimeScale())
    )lua");
    EXPECT_EQ(Heard(), "1;3;");
}

TEST_F(HelpersTest, ScriptsCountTimeByTheEnginesClock) {
    Run("time, ticks = os.time(), CS.Dravo.Base.UtilityTool.GetTickCount()  for _ = 1, 3e6 do os.time() end  -- which hastens nothing");
    RunFor(5);
    Run(R"lua(
        local passed = os.time() - time
        assert(passed >= 4 and passed <= 6 and os.time(os.date "*t") == os.time() and os.date("!%F", 0) == "1970-01-01")
        assert(math.abs(CS.Dravo.Base.UtilityTool.GetTickCount() - ticks - 5000) < 50)
        time = os.time()
        while os.time() < time + 2 do end  -- ends
    )lua");
    RunFor(0.1f);
    Run("assert(os.time() >= time + 2)");
}

TEST_F(HelpersTest, SceneObjects) {
    Make(R"({"name": "Both", "Button": {}, "children": [{"name": "Child", "children": [{"name": "Leaf"}]}]})");
    Run(R"lua(
        Both:GetComponent(CS.Button).onClick:Add(function() hear "click" end)
        for kind = -1, 4 do Utility.ExecuteUIEvents(Both, kind) end
        Utility.ExecuteUIEvents(Both.transform:Find "Child".object, -1)            -- not passed upwards
        Utility.SetLayer(Both, 13)
        assert(CS.Dravo.Base.UtilityTool.CopyPathTo(Both.transform:Find "Child/Leaf") == "Both(Clone)/Child/Leaf")
        assert(Both.transform:Find "Child/Leaf".object.layer == 13)
    )lua");
    EXPECT_EQ(Heard(), "click;");
}

TEST_F(HelpersTest, SpecialButtonsArePressedAndReleased) {
    Make(R"({"name": "Press", "Dravo.UI.PressButton": {}})");
    Make(R"({"name": "State", "Dravo.UI.StateButton": {}})");
    Run(R"lua(
        local press, state = Press:GetComponent(CS.Dravo.UI.PressButton), State:GetComponent(CS.Dravo.UI.StateButton)
        press.onPress:Add(function() hear("press", kind) end)
        press.onExit:Add(function() hear("exit", kind) end)
        state.onClick:Add(function() hear("state", kind) end)
        for i = -1, 5 do
            kind = i
            Utility.ExecuteUIEvents(Press, kind)
            Utility.ExecuteUIEvents(State, kind)
        end
    )lua");
    EXPECT_EQ(Heard(), "press -1;state -1;press 2;exit 3;state 4;");
}
