#include "engine/data/jobs.h"
#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "engine/data/timers.h"
#include "engine/device/app.h"
#include "tests/peer.h"
#include <csignal>
#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

using namespace engine;

namespace {

struct Engine {
    explicit Engine(std::filesystem::path storage = {}) { Start({.headless = true, .storage = std::move(storage), .frameSeconds = 0.01}); }
    ~Engine() { Stop(); }
};

}

TEST(JobThreads, ComeBackToTheMainThread) {
    Engine engine;
    std::promise<void> release;
    Jobs::Run([done = release.get_future().share()] { done.wait(); });  // one that never ends by itself
    std::vector<int> order;
    std::promise<void> posted;
    Jobs::Run(
        [&] {
            EXPECT_FALSE(OnMainThread());
            for (int i = 0; i < 3; ++i) MainThread::Post([&order, i] { order.push_back(i); });
            posted.set_value();
            throw Error("expected");
        },
        [&] {
            EXPECT_TRUE(OnMainThread());
            order.push_back(100);
        });
    posted.get_future().wait();
    EXPECT_TRUE(order.empty());
    Frame();
    std::erase(order, 100);  // may have come by then
    EXPECT_EQ(order, std::vector{0});
    Frame();
    Frame();
    std::erase(order, 100);
    EXPECT_EQ(order, (std::vector{0, 1, 2}));

    int finished = 0;
    for (int i = 0; i < 50; ++i) Jobs::Run([] {}, [&] { ++finished; });
    while (finished < 50) Frame();
    release.set_value();
}

TEST(JobThreads, OfAnEndedRunStayAway) {
    std::promise<void> release, passed;
    bool came = false;
    {
        Engine engine;
        const auto asset = New<TextAsset>();  // whose references only the main thread may count
        Jobs::Run(
            [&] {
                release.get_future().wait();
                MainThread::Post([&] { came = true; });
            },
            [&, asset] { came = true; });
        MainThread::Post([&] { came = true; });
    }
    Engine engine;
    release.set_value();
    Jobs::Run([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); }, [&] { passed.set_value(); });
    for (auto done = passed.get_future(); done.wait_for(std::chrono::seconds(0)) != std::future_status::ready;) Frame();
    EXPECT_FALSE(came);
    Frame();
    EXPECT_TRUE(LiveObjects().empty());
}

TEST(JobThreads, BeginAfterThoseThatTheyNeed) {
    std::vector<int> first(1000), second(1000), sums(1000);
    auto fill = [](std::vector<int>& numbers) {
        return Jobs::ParallelFor(1000, 64, [&numbers](int begin, int end) {
            for (int i = begin; i < end; ++i) numbers[i] += i;
        });
    };
    std::promise<void> release;
    const auto held = Jobs::Run([&] { release.get_future().wait(); });
    const auto sum = Jobs::ParallelFor(
        1000, 7,
        [&](int begin, int end) {
            for (int i = begin; i < end; ++i) sums[i] = first[i] + second[i];
        },
        0, Jobs::Combine({fill(first), fill(second), held, {}}));
    EXPECT_FALSE(sum.finished());
    release.set_value();
    sum.Wait();
    for (int i = 0; i < 1000; ++i) ASSERT_EQ(sums[i], 2 * i);
}

TEST(Timers, FireInTheirTimeUnlessTheyAreEnded) {
    Engine engine;
    std::string fired;
    auto note = [&](const char* what) { return Callback<void()>([&fired, what] { fired += what; }); };
    const auto owner = CreateObject("Owner");
    const auto tick = note("t");
    Timers::After(0, [&] {
        Timers::After(0, note("1"));
        throw Error("expected");
    });
    Timers::Cancel(Timers::After(0.01, note("canceled")));
    Timers::After(0.05, note("key"), {.key = "battle"});
    Timers::After(0.05, note("orphan"), {.owner = owner});
    const auto game = Timers::After(0.05, note("g"));
    Timers::After(0.05, note("r"), {.realTime = true});
    Timers::After(NAN, note("n"));
    Frame();
    EXPECT_EQ(fired, "n");
    Timers::CancelKey("battle");
    DestroyNow(owner);
    Time::timeScale(0);
    RunFor(0.1);
    EXPECT_EQ(fired, "n1r");
    EXPECT_TRUE(Timers::Running(game));

    Time::timeScale(1);
    Timers::Every(0.01, 0, tick);
    Timers::Every(0.03, 2, tick);  // in place of the endless one
    RunFor(1);
    EXPECT_EQ(fired, "n1rtgt");
    EXPECT_FALSE(Timers::Running(game));
}

TEST(Preferences, OutliveARunAndABrokenFile) {
    auto folder = std::filesystem::temp_directory_path() / ("preferences-" + std::to_string(getpid()));
    {
        Engine engine(folder);
        Preferences::SetInt("level", -7);
        Preferences::SetFloat("volume", 0.1f);
        Preferences::SetFloat("whole", 3);
        Preferences::SetText("name", "纸\n\"");
        Preferences::SetInt("gone", 1);
        Preferences::SetText("bytes", "\xff\xfe");
        Preferences::SetFloat("best", INFINITY);
        EXPECT_EQ(Preferences::GetInt("volume", 5), 5);
        App::Pause(true);  // it may never come back
        const std::string file = (folder / "preferences.json").string(), before = FileBytes(file);

        std::signal(SIGXFSZ, SIG_IGN);
        rlimit room;
        getrlimit(RLIMIT_FSIZE, &room);
        const rlimit full{10, room.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        Preferences::SetInt("late", 1);
        Preferences::Flush();
        setrlimit(RLIMIT_FSIZE, &room);
        EXPECT_EQ(FileBytes(file), before) << "full storage";
        Preferences::Flush();
        Preferences::Delete("gone");  // the last change, before a plain end
    }
    {
        Engine engine(folder);
        EXPECT_EQ(Preferences::GetInt("level"), -7);
        EXPECT_EQ(Preferences::GetFloat("volume"), 0.1f);
        EXPECT_EQ(Preferences::GetFloat("whole"), 3);
        EXPECT_EQ(Preferences::GetText("name"), "纸\n\"");
        EXPECT_EQ(Preferences::GetText("bytes"), "\xff\xfe");
        EXPECT_EQ(Preferences::GetFloat("best"), INFINITY);
        EXPECT_EQ(Preferences::GetInt("late"), 1);
        EXPECT_FALSE(Preferences::Has("gone"));
    }
    // Broken, and other programs'.
    for (std::string other : {R"({"level": )", R"({"window": {"width": 800}, "level": 5})", R"({"sound": true})", "[5]"}) {
        std::ofstream(folder / "preferences.json") << other;
        Engine engine(folder);
        EXPECT_FALSE(Preferences::Has("level"));
        EXPECT_EQ(FileBytes((folder / "preferences.json.broken").string()), other);
    }
    std::filesystem::remove_all(folder);
}

TEST(PreferencesThread, BringsWholeFramesToDiskAndHoldsUpNone) {
    const TemporaryFolder folder;
    const std::string file = folder.path + "/preferences.json";
    auto read = [](const std::string& path) {
        std::ifstream in(path, std::ios::binary);
        return Json::Parse(std::string(std::istreambuf_iterator<char>(in), {}), path);
    };
    auto buy = [](int number) {
        Preferences::SetInt("paid", number);
        Preferences::SetInt("bought", number);
    };
    Engine engine(folder.path);

    // A pipe is as slow as its reader, and then can't be flushed.
    ASSERT_EQ(mkfifo((file + ".tmp").c_str(), 0600), 0);
    buy(1);
    Preferences::FlushSoon();
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_EQ(read(file + ".tmp")["bought"].integer(), 1);
    std::filesystem::remove(file + ".tmp");
    while (!std::filesystem::exists(file)) Frame();

    const auto others = Jobs::Run([] {
        for (int i = 0; i < 1000; ++i) Preferences::SetInt("other", i);
    });
    for (int i = 2, last = 1; last < 100; ++i) {
        buy(i);
        Preferences::FlushSoon();
        Frame();
        const Json now = read(file);
        EXPECT_EQ(now["paid"].integer(), now["bought"].integer());
        EXPECT_GE(now["bought"].integer(), last);
        last = int(now["bought"].integer());
    }
    others.Wait();
}
