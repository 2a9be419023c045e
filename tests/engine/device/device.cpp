#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "engine/device/haptics.h"
#include "engine/device/java.h"
#include "engine/device/video.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

static std::string got;
struct Inbox : Component {
    void Receive(std::string text) { got = text; }
    void OnApplicationPause(bool paused) override { got += paused ? "pause " : "go on "; }
    void OnApplicationFocus(bool focused) override { got += focused ? "focus " : "away "; }
    void OnApplicationQuit() override { got += "quit"; }
};
DESCRIBE(Inbox, Component) { METHODS(Receive) }

struct DeviceTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
    }
    void TearDown() override { Stop(); }
};

TEST_F(DeviceTest, JavaAnswersAsItWasDescribed) {
    Java::Calls();  // from here on they are noted
    EXPECT_THROW(JavaClass("maker.Kit"), JavaError);
    Java::Describe("maker.Kit", "name", JavaValue("kit"));
    Java::Describe("maker.Kit", "twice", [](auto&, const JavaArguments& a) -> JavaValue { return a[0].As<int64_t>() * 2; });
    Java::Describe("maker.Kit", "nothing", JavaValue());
    Java::DescribeField("maker.Kit", "CANCEL", int32_t(3));
    JavaClass kit("maker.Kit");
    EXPECT_EQ(kit.CallStatic<std::string>("name"), "kit");
    EXPECT_EQ(kit.CallStatic<int64_t>("twice", int64_t(1) << 40), int64_t(1) << 41);
    EXPECT_EQ(kit.CallStatic<std::string>("nothing"), "");
    EXPECT_FALSE(kit.CallStatic<JavaObject>("nothing"));
    EXPECT_EQ(kit.Static<int32_t>("CANCEL"), 3);
    EXPECT_THROW(kit.CallStatic<int32_t>("twice", int64_t(1)), JavaError);  // a long is no int
    EXPECT_THROW(kit.CallStatic("unknown"), JavaError);
    auto object = JavaObject::New("maker.Kit", 5);
    object.Set("size", 7);
    EXPECT_EQ(object.Get<int>("size"), 7);
    EXPECT_THROW(JavaObject().Call("name"), JavaError);

    auto proxy = std::make_shared<JavaProxy>("maker.Listener");
    proxy->methods["done"] = [](const JavaArguments& a) -> JavaValue { return a[0].As<std::string>() + "!"; };
    Java::Describe("maker.Kit", "listen",
                   [](auto&, const JavaArguments& a) { return a[0].As<std::shared_ptr<JavaProxy>>()->Invoke("done", {JavaValue("ok")}); });
    EXPECT_EQ(kit.CallStatic<std::string>("listen", proxy), "ok!");
    std::vector<std::string> methods;
    for (auto& c : Java::Calls()) methods.push_back(c.method);
    EXPECT_THAT(methods, ElementsAre("name", "twice", "nothing", "nothing", "twice", "unknown", "new", "listen"));
    for (int64_t i = 0; i < 1000; ++i) kit.CallStatic("twice", i);
    const auto latest = Java::Calls();
    ASSERT_EQ(latest.size(), Java::mostNotedCalls);
    EXPECT_EQ(latest.back().arguments[0].As<int64_t>(), 999);

    CreateObject("Inbox")->AddComponent<Inbox>();
    Java::SendMessage("Inbox", "Receive", "hello");
    EXPECT_EQ(got, "");
    Frame();
    EXPECT_EQ(got, "hello");
}

TEST_F(DeviceTest, KnowsChineseAsEachSystemWritesIt) {
    Stop();
    Start({.headless = false, .storage = {}, .frameSeconds = 0.1});  // else it is English
    for (auto [name, language] : {std::pair("zh_CN", Language::ChineseSimplified),
                                  {"zh_TW", Language::ChineseTraditional},
                                  {"zh-Hans_HK", Language::ChineseSimplified},  // on iPhones
                                  {"zh-Hant_HK", Language::ChineseTraditional}}) {
        setenv("SDL_PREFERRED_LOCALES", name, 1);
        EXPECT_EQ(Device::language(), language) << name;
    }
}

TEST_F(DeviceTest, ComponentsHearOfTheApp) {
    CreateObject("Inbox")->AddComponent<Inbox>();
    got = "";
    App::Focus(false);  // as a window that is minimised
    App::Pause(true);
    App::Pause(false);
    Stop();
    EXPECT_EQ(got, "away pause go on focus quit");
}

TEST_F(DeviceTest, AFilmPlaysAgainAfterItsEnd) {
    auto film = CreateObject("Film")->AddComponent<VideoPlayer>();
    film->length = 0.3f;
    int starts = 0;
    film->started.Add([&](auto) { ++starts; });
    RunFor(0.5);
    EXPECT_FALSE(film->isPlaying());
    EXPECT_EQ(starts, 1);
    film->Play();
    RunFor(0.1);
    EXPECT_TRUE(film->isPlaying());
    EXPECT_NEAR(film->time(), 0.1, 0.01);

    film->Stop();
    StartRoutine([](auto film) -> Routine {
        co_await NextFrame();
        film->Play();
    }(film));
    starts = 0;
    Frame();
    EXPECT_EQ(starts, 1);  // before what is to be typed shows whole
}

TEST_F(DeviceTest, TellsWhereItIs) {
    EXPECT_TRUE(std::filesystem::is_directory(App::persistentPath()));
    EXPECT_FALSE(App::persistentPath().ends_with('/'));
    EXPECT_EQ(Device::id().size(), 32u);
    EXPECT_EQ(Device::id(), Device::id());
    EXPECT_EQ(int(Language::Ukrainian), 38);
    EXPECT_EQ(int(Language::ChineseSimplified), 40);
    int stopped = 0;
    Haptics::OnStopped([&] { ++stopped; });
    Haptics::PlayPreset(HapticPreset::Success);
    Haptics::PlayPreset(HapticPreset::None);
    EXPECT_EQ(Haptics::Played(), 1);
    EXPECT_EQ(stopped, 1);
}
