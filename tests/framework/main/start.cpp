// The main scene from its start: scripts out of a packed bundle, and what they then hear in each frame.
#include "engine/data/bundle.h"
#include "engine/data/codec.h"
#include "engine/ui/graphic.h"
#include "engine/ui/input.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/main/GameSchemeMgr.h"
#include "framework/main/LuaManager.h"
#include "framework/main/MainLoop.h"
#include "framework/main/utility/Utility.h"
#include "tests/framework/assets/host.h"
#include <gmock/gmock.h>

using namespace Dravo::Script;
using testing::HasSubstr;

// An app whose main scene starts with what the test has put into `content`.
struct StartTest : testing::Test {
    TemporaryFolder temporary;
    const fs::path root = temporary.path, content = root / "content";
    std::optional<RunningApp> app;
    Ref<MainLoop> loop;
    Ref<LuaManager> scripts;

    std::mutex lock;
    std::string complaints;  // warnings and errors, of any thread
    const int listener = AddLogListener([this](LogLevel level, std::string_view text) {
        std::lock_guard hold(lock);
        if (level != LogLevel::Info) complaints += std::string(text) + "\n";
    });
    ~StartTest() {
        app.reset();
        RemoveLogListener(listener);
    }

    void Begin(const std::string& init) {
        Pack(init);
        Launch();
    }
    void Pack(const std::string& init) {
        LogToOutput(false);
        WriteFile(content / "luascript/init.lua", init);
        PackContent({.content = content, .out = root / "out"});
    }
    void Launch() {
        app.emplace(root / "out/package", root / "storage");
        auto scene = CreateObject("Main");
        loop = scene->AddComponent<MainLoop>();
        scene->AddComponent<LuaEnvironment>();
        scene->AddComponent<GameSchemeMgr>();
        scripts = scene->AddComponent<LuaManager>();
    }
    Value global(const char* name) { return scripts->luaEnv ? scripts->luaEnv->globals().Get(name) : Value(); }
    bool Comes(const char* name) {
        return app->Until(60, [&] { return bool(global(name)); });
    }
    bool Logs(const char* text) {
        return app->Until(60, [&] {
            std::lock_guard hold(lock);
            return complaints.find(text) != complaints.npos;
        });
    }
    bool NativeObjectsRun() {
        auto object = New<BaseObject>();
        int runs = 0;
        object->SetUpdateTimer([&](float) { ++runs; });
        Frame();
        Frame();
        object->Dispose();
        return runs == 2;
    }
};

static const char init[] = R"lua(
assert(table.new and require "compiled" == "from bytecode")    -- the first is the init chunk's work
assert(require "tools.helper" == 5)
package.loaded["tools.helper"] = nil
servedOnce = not pcall(require, "tools.helper")

updates, passed, back = 0, 0, ""
function Update(dt) updates = updates + 1; passed = passed + dt; if updates == 3 then error "the third frame" end end
function FixedUpdate(step) fixedStep = step end
function LateUpdate() late = true end
function ClickBackBtn(double) back = back .. tostring(double) .. " " end

local timer = CS.Dravo.Script.BaseObject.New()
timer:AddTimer(0.05, function(elapsed) timerAfter = elapsed; return -1 end)
)lua";

TEST_F(StartTest, ScriptsRunOnceAndHearEachFrame) {
    WriteFile(content / "luascript/tools.helper.lua", "return 5");
    WriteFile(content / "luascript/compiled.lua",
              LuaState().Run("return string.dump(function() return 'from bytecode' end)", "=test")[0].text());
    Begin(init);

    auto screen = ParseTemplate(
        R"({"name": "StartupCanvas", "Canvas": {}, "children": [{"name": "Tips", "children": [{"name": "content", "children": [
        {"name": "progressBg", "RectTransform": {}, "children": [{"name": "progressFill", "RectTransform": {}}]}, {"name": "percent", "Text": {}}]}]}]})",
        "test");
    Instantiate(screen)->name("StartupCanvas");
    EXPECT_EQ(scripts->GetDecryptorPercent(), -1);

    ASSERT_TRUE(Comes("late"));
    EXPECT_GE(scripts->GetDecryptorPercent(), 0);
    EXPECT_LE(scripts->GetDecryptorPercent(), 0.2f);
    EXPECT_THAT(Find("StartupCanvas/Tips/content/percent")->GetComponent<Text>()->text(), HasSubstr("%"));
    EXPECT_EQ(global("servedOnce").text(), "true");

    const double before = Time::realTime();
    ASSERT_TRUE(app->Until(60, [&] { return global("updates").number() > 3 && global("timerAfter") && global("fixedStep").number() > 0; }));
    const double after = Time::realTime();
    Frame();
    EXPECT_GE(global("passed").number(), (after - before) * 0.999);  // no time is lost, and the error ended one pass only
    EXPECT_EQ(global("fixedStep").number(), double(Time::fixedStep()));

    Time::Drive(0.1);
    for (int i = 0; i < 2; ++i) {
        Input::FeedKey(Key::Escape, true);
        Frame();
        Input::FeedKey(Key::Escape, false);
        Frame();
    }
    EXPECT_EQ(global("back").text(), "false true ");

    // Without the scripts' host the native objects go on.
    DestroyNow(scripts);
    EXPECT_TRUE(NativeObjectsRun());
    auto object = New<BaseObject>();
    object->StartFrameUpdate();
    DestroyNow(loop);
    EXPECT_TRUE(object->m_IsDestroyed);
    EXPECT_THROW(object->SetUpdateTimer([](float) {}), Error);
}

TEST_F(StartTest, ADamagedScriptBundleStopsTheBar) {
    Pack("started = true");
    for (auto& file : fs::recursive_directory_iterator(root / "out"))  // the content host's too
        if (file.path().filename().string().starts_with("luascript")) WriteFile(file, std::string(file.file_size(), 'x'));
    Launch();
    ASSERT_TRUE(Logs("decrypt asset bundle luascript error!"));
    Time::Drive(0.1);
    RunFor(6);
    EXPECT_EQ(scripts->GetDecryptorPercent(), 0.2f);
    EXPECT_FALSE(scripts->luaEnv);
    EXPECT_TRUE(NativeObjectsRun());

    auto dialog = CreateObject("Dialog");
    dialog->transform->SetParent(CreateObject("ConfirmRoot")->transform, false);
    dialog->SetActive(false);
    EXPECT_TRUE(app->Until(60, [&] {  // the player is told
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return dialog->activeSelf();
    }));
    scripts->m_ScriptTextBytes["init"] = "started = true";
    EXPECT_TRUE(Comes("started"));
    EXPECT_FALSE(dialog->activeSelf());
}

TEST_F(StartTest, ALoaderWithoutScriptsIsWaitedFor) {
    Begin("error 'not this one'");
    LuaEnvironment::LuaEnv()->Run(R"lua(
        native.replace(CS.Dravo.Base.AssetLoader, "LoadAssetBundleLoadAllAssetsAsync", function(_, callback) answer = callback end)
    )lua",
                                  "=test");
    ASSERT_TRUE(app->Until(60, [] { return bool(LuaEnvironment::LuaEnv()->globals().Get("answer")); }));
    LuaEnvironment::LuaEnv()->Run("answer(nil)", "=test");
    EXPECT_TRUE(Logs("文本加载失败\n文本资源错误\n"));
    Frame();
    EXPECT_FALSE(scripts->luaEnv);
    scripts->m_ScriptTextBytes["init"] = "started = answer ~= nil";  // in the state that was made earlier
    EXPECT_TRUE(Comes("started") && global("started").number());
}

TEST_F(StartTest, AnInitThatFailsIsNeverCalled) {
    Begin("function Update() called = true end error 'no start'");
    ASSERT_TRUE(Logs("no start"));
    EXPECT_TRUE(NativeObjectsRun());
    EXPECT_FALSE(global("called"));
}

TEST_F(StartTest, TablesReachScriptsAndAFailedLanguageLeavesTheOldOne) {
    const fs::path made = root / "made";
    fs::create_directories(made);
    ASSERT_EQ(std::system(("python3 tests/framework/main/tables.py " + made.string() + " little utf8 raw 0 4").c_str()), 0);
    for (auto [bundle, set] : {std::pair{"gamescp", "GameScheme.dsr"}, {"english", "en.dsr"}})
        for (auto [from, to] : {std::pair{"set.dsr", set}, {"rows.bin", "rows.bin"}, {"empty.bin", "empty.bin"}})
            WriteFile(content / Format("{}.bundle/{}.bytes", bundle, to), FileText(made / from));
    Begin(R"lua(
        local schemes = CS.Dravo.Script.GameSchemeMgr.Instance
        assert(ExportGameSchemeToLua == nil)
        function Rows(export)
            local t = {}
            return export(0, t) and #t[0][2]
        end
        schemes:Init(function()
            assert(Rows(ExportGameSchemeToLua) == 4 and not ExportGameSchemeToLua(0, "no table") and not ExportGameSchemeToLua(9, {}))
            assert(schemes.GameSchemeDataCenter:GetLastError() ~= "" and schemes.langDataCenter == nil)
            schemes:InitLangScheme("english", "en.dsr", function()
                schemes:InitLangScheme("gamescp", "missing.dsr", function() wrong = true end)
                schemes:Init(function() wrong = true end)
                opened = true
            end)
        end)
    )lua");
    EXPECT_TRUE(Comes("opened") && Logs("打开missing.dsr 失败，"));
    scripts->luaEnv->Run("assert(Rows(ExportGameSchemeToLua_Lang) == 4 and not wrong)", "=test");
}

TEST_F(StartTest, AComponentLoadsItsOwnScript) {
    WriteFile(content / "ui/foo.bundle/foo.lua", R"lua(
        local Foo = {}
        function Foo:New() return setmetatable({}, {__index = self}) end
        function Foo:Awake(given) story = given[1].name; error "which ends nothing else" end
        function Foo:Setup(texts) story = story .. " " .. texts[2] end
        function Foo:Start() story = story .. " started" end
        function Foo:OnDestroy() story = story .. " ended" end
        return Foo
    )lua");
    WriteFile(content / "ui/table.bundle/table.prefab",
              R"({"UI.UGUIExtend.ScrollRectItem": {"names": ["main"], "monos": ["ui/table.bundle/main.lua"]}})");
    WriteFile(content / "ui/table.bundle/main.lua", "story = 'from the table'");
    Begin(R"lua(
        local Script = CS.Dravo.Script
        Script.MainLoop.Instance:StartRoutine(Script.Utility.LoadAllAssetAsync("nothing", function(assets, path, bundle)
            ready = assets == nil and bundle == nil and path:find "nothing$" or nil
        end))
    )lua");
    ASSERT_TRUE(Comes("ready"));
    auto object = Instantiate(ParseTemplate(R"({"name": "Foo", "Dravo.Script.LuaBehaviour": {
        "lScriptAssetBundleName": "ui/foo", "luaInitFncName": "Setup", "strParams": ["a", "b"]}})",
                                            "test"));
    Frame();
    DestroyNow(object);
    EXPECT_EQ(global("story").text(), "Foo(Clone) b started ended");

    auto fromTable = [](const char* bundle, const char* name) {
        Instantiate(ParseTemplate(
            Format(R"({"Dravo.Script.LuaBehaviour": {"prefabDatabase": "{}", "doTextAssetName": "{}"}})", bundle, name), "test"));
    };
    fromTable("ui/table", "main");
    EXPECT_EQ(global("story").text(), "from the table");
    fromTable("ui/table", "other");
    EXPECT_TRUE(Logs("OnDatabaseLoadComplete 初始化接口需要为TextAsset"));
    fromTable("ui/none", "main");
    EXPECT_TRUE(Logs("OnDatabaseLoadComplete failed:"));
}

TEST_F(StartTest, APauseLacksNoPicture) {
    WriteFile(content / "texts/icon.txt", "icon");
    Begin(R"lua(
        function Ask() CS.Dravo.Base.IOSystem_Loader.Instance:LoadAssetAsync("texts/icon.txt", "", function(a) come = (come or 0) + 1 end, "menu") end
        Ask()
    )lua");
    ASSERT_TRUE(Comes("come"));
    Time::timeScale(0);
    scripts->luaEnv->Run("Ask()", "=test");
    Frame();
    EXPECT_EQ(global("come").number(), 2);
}

TEST_F(StartTest, TreesReachTheScriptsOneFunction) {
    Begin(R"lua(
        local bridge = CS.SceneObject.New("bridge"):AddComponent(CS.Dravo.Script.LuaMgr)
        bridge:L "before"
        function __LuaCall(text) command = text end
        bridge:Init()
        bridge:L("a", "b")
        assert(CS.Dravo.Script.LuaMgr.luaEnv and CS.Dravo.Script.LuaMgr.luaEnv == CS.Dravo.Script.LuaManager.Instance.luaEnv)
    )lua");
    ASSERT_TRUE(Comes("command"));
    EXPECT_EQ(global("command").text(), "a#b");
}

// Only what the content host's list names, whole and right, and what nobody else is writing.
TEST_F(StartTest, AnArchiveFillsTheBundleCache) {
    using Dravo::Script::Utility;
    Begin("ready = true");
    ASSERT_TRUE(Comes("ready"));
    const std::string bytes = WriteBundle({{{"good.txt", "from the cache"}}, {}});
    const hashCheck::Entry entry = {"1", Hex(Md5(bytes)), std::to_string(bytes.size()), std::to_string(Crc32(bytes)), "0"};
    auto remote = std::make_shared<hashCheck>(), packed = std::make_shared<hashCheck>();
    for (std::string name : {"good", "damaged", "old", "absent", "busy", "unknown"}) {
        if (name != "unknown") remote->Update(name, entry);
        packed->Update(name, name == "old" ? hashCheck::Entry{"1", "0", "1", "5"} : entry);
        if (name != "absent") WriteFile(root / "pack" / name, name == "damaged" ? std::string(bytes.size(), 'x') : bytes);
    }
    WriteFile(root / "pack/files.txt", packed->ToJson());
    AssetBundleManager::hashRemote(remote);
    const std::string zip = root / "pack.zip", folder = root / "unpacked", busy = BgDownloadFileMgr::GetNewCachingDataPath("busy");
    Utility::CreateZip(zip, "", root / "pack", 6, 1, 3);

    auto borrowed = FSMgr::Instance().Get(busy);
    std::string answer;
    auto answered = [&](std::string ok, std::string url) { answer = Format("{} {} {}", ok, url, fs::exists(zip)); };
    Utility::DecompressFileAndUpdateNewCachingAsync(zip, folder, answered, "address", true, true, true, "");
    EXPECT_TRUE(app->Until(60, [&] { return !answer.empty() && !fs::exists(zip) && !fs::exists(folder); }));
    EXPECT_EQ(answer, "true address true");
    EXPECT_EQ(FileText(busy), "");
    FSMgr::Instance().Return(busy, borrowed);
    EXPECT_FALSE(fs::exists(BgDownloadFileMgr::GetNewCachingDataPath("damaged")));
    for (auto name : {"old", "absent"}) EXPECT_FALSE(fs::exists(root / "storage/NewCaching" / name)) << name;
    EXPECT_THAT(AssetBundleManager::hashCaching()->GetNames(), testing::ElementsAre("good"));

    std::string path;
    Ref<Bundle> bundle;
    EXPECT_EQ(As<TextAsset>(Utility::LoadAssetFile("good", "good", nullptr, path, bundle))->text, "from the cache");
    EXPECT_THAT(path, testing::StartsWith("file:///"));
}
