// Touch files, and what the hosts do for a game by its file.
#include "engine/device/app.h"
#include "engine/device/sound.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "framework/main/MainLoop.h"
#include "minigames/host/NativeHost.h"
#include "tests/minigames/EngineTest.h"

using namespace tq;

namespace {

// A game with all the oddities: it saves through fields, greets, and tells its result second.
struct OddEntry : GameEntry {
    static inline float bgmVolume = 0, effectVolume = 0.5f;
    static inline std::string hint;
    int showLevel = 0;
    std::string GetServerDataStr;
    Callback<void(std::string)> SendDataCallBack;
    Callback<void()> GetDataCallBack;

    void Open(int level, Loader l, Messager m) override {
        GameEntry::Open(level, l, m);
        Send("Opened", {true, GetServerDataStr});
        Plays();
    }
    void Reset() override { GetDataCallBack(); }
    void Win() { Report(true); }
    List<Value> FinishValues(bool won) const override { return {1, won, 0}; }
};

struct OneFile : AssetSource {
    std::string text;
    std::optional<std::string> Read(const std::string& path) override {
        return path == "games/Odd.json" ? std::optional(text) : std::nullopt;
    }
    std::vector<std::string> Files(const std::string&) override { return {"games/Odd.json"}; }
};

struct HostTest : EngineTest {
    std::shared_ptr<OneFile> content = std::make_shared<OneFile>();
    HostTest() { AddAssetSource(content); }
    ~HostTest() override { RemoveAssetSource(content); }

    // What the game sees in each frame of a tenth of a second: each finger's place in hundredths, "v" as it lands, "^" as it lifts.
    static std::string Seen(const std::string& touches, int frames, const std::function<void(int)>& beforeFrame = {}) {
        Finger finger(touches, "t");
        std::string seen;
        for (int i = 0; i < frames; ++i) {
            if (beforeFrame) beforeFrame(i);
            finger.Move(i / 10.);
            Frame();
            for (auto& t : Input::touches())
                seen +=
                    Format("{}{},{} ",
                           t.phase == TouchPhase::Began   ? "v"
                           : t.phase == TouchPhase::Ended ? "^"
                                                          : "",
                           RoundToInt(t.position.x * 100 / float(Screen::width)), RoundToInt(t.position.y * 100 / float(Screen::height)));
            seen += "|";
        }
        return seen;
    }
};

}
DESCRIBE(OddEntry, GameEntry) {
    STATICS(bgmVolume, effectVolume, hint)
    STATE(showLevel, GetServerDataStr, SendDataCallBack, GetDataCallBack)
}

TEST_F(HostTest, AGameGetsWhatItExpectsOfItsHost) {
    content->text = R"({"entry": "OddEntry", "levels": [4], "set": {"hint": "Tap", "OddEntry.bgmVolume": 0.7}, "texts": {"30": "Level"}})";
    NativeHost host("Odd", 4, {.store = {{"25", "old"}}});
    auto odd = As<OddEntry>(host.entry);
    EXPECT_EQ(Format("{} {} {} {}", odd->bgmVolume, odd->effectVolume, odd->hint, odd->showLevel), "0.7 0.5 Tap 4");
    EXPECT_EQ(MiniGames::Text(30), "Level");
    odd->SendDataCallBack("new");
    odd->Reset();
    EXPECT_EQ(host.store->at("25"), "new");
    host.Touches("0 await Nobody");
    host.RunFor(0.1);
    EXPECT_FALSE(host.finger.done());
    odd->Fail();
    host.Frame();
    EXPECT_TRUE(host.finger.done());  // nobody will come any more
    EXPECT_THAT(host.messages, ElementsAre(HasSubstr("old"), HasSubstr("new"), "Finish [1, false, 0]"));
    EXPECT_THAT(host.results, ElementsAre("Finish [1, false, 0]"));
    EXPECT_FALSE(host.won);

    content->text = R"({"entry": "NotBuilt", "levels": [1]})";
    EXPECT_THAT(MiniGames::Names(), IsEmpty());
    content->text = "{\"entry\": \"OddEntry\",\n\"level\": [1]}";
    EXPECT_THAT(MiniGames::Names(), IsEmpty());
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("games/Odd.json:2: ")));
}

TEST_F(HostTest, ALevelOpensWhenItsStoreHasAnswered) {
    content->text = R"({"entry": "OddEntry", "levels": [4]})";
    List<Callback<void(std::string)>> answers;
    List<std::string> opened;
    auto prepare = [&](std::string attempt) {
        MiniGames::Prepare(
            "Odd", 4, {}, [&](std::string, auto reply) { answers.Add(reply); }, [&, attempt] { opened.Add(attempt); });
    };
    prepare("left");
    prepare("second");
    EXPECT_THAT(opened, IsEmpty());
    answers[1]("new");
    answers[0]("old");
    answers[1]("again");
    EXPECT_THAT(opened, ElementsAre("second"));
    EXPECT_EQ(As<OddEntry>(MiniGames::Entry("Odd"))->GetServerDataStr, "new");

    prepare("left for another game");
    content->text = R"({"entry": "tq.GameEntry", "levels": [4]})";  // which asks no store
    prepare("another game");
    answers[2]("late");
    EXPECT_THAT(opened, ElementsAre("second", "another game"));
}

// level.lua with its real panel; only the stack of screens is the test's.
TEST_F(HostTest, TheLuaHostServesTheSameGame) {
    CreateObject("App")->AddComponent<Dravo::Script::MainLoop>()->object->AddComponent<EventSystem>();
    content->text = R"({"entry": "OddEntry", "levels": [4, 5]})";
    const auto files = FolderSource("content");
    AddAssetSource(files);
    const auto panel = Instantiate(Load<Template>("menu/panel.prefab"));
    RemoveAssetSource(files);
    Lua().globals().Set("panel", panel);
    for (std::string name : {"texts", "level"})
        Script("package.preload." + name + " = function() " + *files->Read("luascript/" + name + ".lua") + " end");
    Script(R"lua(
        game = {show = function(_, fill) back, update = fill(panel) end, close = function() left = true end, heard = function(f) return f end}
        require "level".Play("Odd", 4)
        function shown()
            update()
            local box = panel.transform:Find("Choice/Box")
            return not left and box.parent.object.activeSelf and box:Find("Head/Title").object:GetComponent(CS.Text).text
        end
        function sighs() return panel.transform:Find("Choice/Box/Sigh").object.activeSelf end
        function press(name) panel.transform:Find("Choice/Box/Buttons/" .. name).object:GetComponent(CS.Button).onClick() end
    )lua");
    const auto odd = As<OddEntry>(MiniGames::Entry("Odd"));
    odd->SendDataCallBack("saved");
    odd->GetServerDataStr.clear();
    odd->Fail();
    odd->Close();  // by itself: the result must stay
    RunFor(2.1);
    EXPECT_EQ(Script("return shown()"), "Lost");
    EXPECT_EQ(Script("return sighs()"), "true");

    Script("press 'Again'");
    EXPECT_EQ(odd->State(), GAME_STATE::PLAYING);
    CreateObject("Horn")->AddComponent<AudioSource>()->PlayOnce(AudioClip::Beep("a tune of its own", 440, 1));
    odd->Fail();
    RunFor(2.1);
    EXPECT_EQ(Script("return shown()"), "Lost");
    EXPECT_EQ(Script("return sighs()"), "false");

    Script("press 'Again'");
    odd->GetDataCallBack();
    odd->Win();
    Script("back()");  // too soon: nobody has seen what it would close
    RunFor(2.1);
    EXPECT_EQ(Script("return shown()"), "Won");

    Script("press 'Onward'");
    EXPECT_EQ(odd->showLevel, 5);
    EXPECT_EQ(odd->GetServerDataStr, "saved");

    App::Focus(false);
    RunFor(2.1);
    EXPECT_EQ(Script("return shown()"), "Pause");
    App::Focus(true);
    Script("press 'Onward'");
    EXPECT_EQ(Script("return shown()"), "false");

    odd->WinIsSure();
    App::Focus(false);
    EXPECT_TRUE(Guest::held());  // before a finger that is down ends
    RunFor(0.6);
    EXPECT_EQ(Script("return shown()"), "Pause");
    App::Focus(true);
    Script("press 'Again'");  // a win that is still being celebrated stays
    RunFor(2.1);
    EXPECT_EQ(Script("return shown()"), "Won");
    Script("press 'Again'");
    EXPECT_EQ(Script("return shown()"), "false");
    odd->Close();  // without a result: back to the menu
    EXPECT_EQ(Script("return left"), "true");
}

TEST_F(HostTest, AFingerDoesWhatItsFileSays) {
    const std::pair<const char*, const char*> cases[] = {
        {"0 0.1 0.2 down\n0.2 0.3 0.2 move # so\n0.3 0.3 0.2 up", "v10,20 |10,20 |30,20 |^30,20 ||||"},
        {"0 tap 0.5 0.5 times 2 every 0.4", "v50,50 |50,50 |^50,50 ||v50,50 |50,50 |^50,50 |"},
        {"0 drag 0 0 to 0.2 0 by pixels 0 768 in 0.4 hold 0.1", "v0,0 |10,0 |20,0 |20,20 |20,40 |20,40 |^20,40 |"},
        {"0 tap 0 0 hold 0.2\n0.1 second drag 1 1 by -0.2 0 in 0.1\n+0.3 0.5 0 down",
         "v0,0 |0,0 v100,100 |0,0 80,100 |^0,0 ^80,100 ||v50,0 |50,0 |"},
    };
    for (auto& [touches, seen] : cases) {
        EXPECT_EQ(Seen(touches, 7), seen);
        Input::Reset();
    }
}

TEST_F(HostTest, AFingerFindsAndFollowsObjects) {
    auto world = Build(R"({"name": "World", "children": [{"name": "Camera", "at": [0, 0, -9], "Camera": {"orthographic": true}},
        {"name": "Coin", "at": [99, 0, 0]}, {"name": "Coin"}, {"name": "Big door", "active": false}]})");
    auto door = world->transform->Find("Big door");
    auto script = [&](int frame) {
        if (frame == 2) door->object->SetActive(true);
        if (frame == 4) door->position({0, 2, 0});
    };
    EXPECT_EQ(Seen("0 await \"World/Big door\"\n0.1 drag Coin to \"Big door\" in 0.2\n+0 tap Coin#1", 7, script),
              "|||v50,50 |50,60 |50,70 |^50,70 |");
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("t:3: Coin#1 is not on the screen"));
}

TEST_F(HostTest, BadLinesAreRefusedWithTheirNumber) {
    for (std::string line : {"2 0.5 1.2 down", "0.5 tap 0.5 0.5", "1.5 tap 0 0", "2 tap", "2 drag 0 0", "2 drag 0 0 to 1", "2 0 0 jump",
                             "nan tap 0 0", "2 tap 0 0 now", "2 tap 0 0 hold 1 times 2 every 0.5", "seed", "expect"})
        EXPECT_THAT([&] { Finger("1 drag 0 0 to 1 1 in 1\n" + line, "t"); }, testing::ThrowsMessage<Error>(testing::StartsWith("t:2: ")))
            << line;
}
