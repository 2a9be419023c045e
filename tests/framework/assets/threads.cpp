// The download queue, the background downloader and the checksum thread.
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/BgDownloadMgr.h"
#include "framework/assets/download/HttpDownload.h"
#include "host.h"
#include "tests/name-server.h"

#include <random>

namespace {

using DownloadThreads = Packed;

// Keeps what each task brings, and how it has ended.
class Receiver : public DownloadHandler {
public:
    void OnDataStream(Task& task, const char* data, int length) override {
        std::lock_guard hold(lock);
        pieces[task.ID].append(data, size_t(length));
        changed.notify_all();
    }
    void OnFinished(Task& task) override { End(task, Format("from {}", task.StartPos)); }
    void OnError(Task& task, int code, const std::string& text) override { End(task, Format("{} {}", code, text)); }

    std::string EndOf(uint32_t id) { return Await(ends, id); }
    std::string BytesOf(uint32_t id) { return Await(pieces, id); }
    bool Heard(uint32_t id) {
        std::lock_guard hold(lock);
        return pieces.contains(id) || ends.contains(id);
    }

private:
    void End(const Task& task, const std::string& how) {
        std::lock_guard hold(lock);
        ends[task.ID] += how;
        changed.notify_all();
    }
    std::string Await(std::map<uint32_t, std::string>& all, uint32_t id) {
        std::unique_lock hold(lock);
        return changed.wait_for(hold, std::chrono::seconds(60), [&] { return all.contains(id); }) ? all[id] : "nothing";
    }

    std::mutex lock;
    std::condition_variable changed;
    std::map<uint32_t, std::string> pieces, ends;
};

}

TEST_F(DownloadThreads, OfBothKindsServeTheQueue) {
    const std::string bytes = Noise(300'000);
    for (const char* name : {"file", "whole", "slow"}) WriteFile(out / name, bytes);
    const Nginx host(out.string(), "location /whole { max_ranges 0; } location /slow { limit_rate 2k; }");
    for (bool bAsync : {false, true}) {
        SCOPED_TRACE(bAsync);
        Receiver got;
        HttpDownload queue(bAsync);
        auto ask = [&](const char* name, int64_t from, int64_t to = -1) { return queue.Request(host.Address(name), "", got, from, to); };

        std::vector<uint32_t> slow;
        for (int i = 0; i < 4; ++i) slow.push_back(ask("slow", 0));
        const auto canceled = queue.ReqTask(host.Address("slow"), "", got, 0, -1);
        got.BytesOf(queue.Request(canceled));
        for (uint32_t id : slow) got.BytesOf(id);  // five at once; the others wait
        const uint32_t removed = ask("file", 0), rest = ask("file", 1000), middle = ask("file", 10, 19), whole = ask("whole", 1000),
                       beyond = ask("file", 400'000), missing = ask("none", 0),
                       six = queue.Request(Format("http://six.test:{}/file", host.port), "", got, 0, -1);
        const uint32_t dead = queue.Request(Format("http://127.0.0.1:{}/", FreePort()), "", got, 0, -1);
        queue.RemoveTask(removed);
        EXPECT_FALSE(got.Heard(rest));
        canceled->State = TASK_STATE::Canceling;
        EXPECT_THAT(got.EndOf(canceled->ID), StartsWith("-6"));

        EXPECT_EQ(got.EndOf(rest), "from 1000");
        EXPECT_TRUE(got.BytesOf(rest) == bytes.substr(1000));
        EXPECT_EQ(got.EndOf(six), "from 0");
        EXPECT_EQ(got.EndOf(middle), "from 10");
        EXPECT_EQ(got.BytesOf(middle), bytes.substr(10, 10));
        EXPECT_EQ(got.EndOf(whole), "from 0");  // a server without ranges
        EXPECT_TRUE(got.BytesOf(whole) == bytes);
        EXPECT_THAT(got.EndOf(beyond), MatchesRegex("-7 .*416"));
        EXPECT_THAT(got.EndOf(missing), MatchesRegex("-7 .*404"));
        EXPECT_THAT(got.EndOf(dead), HasSubstr("refused"));
        queue.Dispose();
        for (uint32_t id : slow) EXPECT_THAT(got.EndOf(id), StartsWith("-8"));
        EXPECT_FALSE(got.Heard(removed));
    }
}

TEST_F(DownloadThreads, MakeTheBestOfWhatIsOnDisk) {
    struct Case {
        const char* name;
        std::function<std::string(const std::string& whole)> onDisk;
        const char* events;
    };
    const Case cases[] = {
        {"half.txt", [](auto& whole) { return whole.substr(0, 5000); }, "finish"},
        {"complete.txt", [](auto& whole) { return whole; }, "finish"},
        {"longer.txt", [](auto& whole) { return whole + "more"; }, "-7 finish"},
        {"foreign.txt", [](auto&) { return std::string("<html>"); }, "-11 finish"},
        {"no-ranges.txt", [](auto& whole) { return whole + "more"; }, "finish"},
    };
    for (const Case& c : cases) WriteFile(content / c.name, Noise(10'000));
    for (const char* name : {"closed.txt", "portal.txt"}) WriteFile(content / name, name);
    ContentHost host(out / "host",
                     "location ~ portal.txt { return 200 '<html>Log in'; } location ~ (/Android/.*no-ranges.txt)$ { max_ranges 0; alias " +
                         (out / "host").string() + "$1; }");
    Publish({host.address()});
    Logged logged;
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Until(30, [&] { return logged.Count("ThreadCheckSum Del:"); }));

    auto& downloads = BgDownloadMgr::Instance();
    const std::string begun = BgDownloadFileMgr::GetNewCachingDataPath("portal.txt");
    WriteFile(begun, "por");
    downloads.Request("portal.txt");
    EXPECT_TRUE(app.Until(30, [&] { return !downloads.GetTask("portal.txt"); }));
    EXPECT_EQ(FileText(begun), "por");  // a hotspot's page costs nothing of it

    std::string events;
    BgDownloadMgr::OnDownloadTaskFinish.Add([&](std::string) { events += "finish"; });
    BgDownloadMgr::OnDownloadTaskCancle.Add([&](std::string) { events += " refused"; });
    BgDownloadMgr::OnDownloadTaskError.Add([&](std::string name, std::string, int code, std::string) {
        events += Format("{} ", code);
        downloads.Request(name);
    });
    for (const Case& c : cases) {
        events.clear();
        const std::string whole = FileText(Hosted(out / "host", c.name)), path = BgDownloadFileMgr::GetNewCachingDataPath(c.name);
        WriteFile(path, c.onDisk(whole));
        downloads.Request(c.name);
        ASSERT_TRUE(app.Until(30, [&] { return events.ends_with("finish"); })) << c.name << events;
        downloads.Request(c.name);  // it is there now
        EXPECT_EQ(events, c.events + std::string(" refused")) << c.name;
        EXPECT_TRUE(FileText(path) == whole) << c.name;
    }
    events.clear();
    const auto closed = downloads.RequestObj("closed.txt", false);
    downloads.CloseFileStream(closed);  // by a script
    closed->Start();
    EXPECT_TRUE(app.Until(30, [&] { return events.ends_with("finish"); }));
    EXPECT_EQ(events, "-11 finish");
    EXPECT_EQ(logged.Count("BackgroundHttpFinish"), 0);
    EXPECT_TRUE(app.Until(30, [&] { return FileText(storage / "NewCaching/ncfiles.txt").find("no-ranges") != std::string::npos; }));
}

TEST_F(DownloadThreads, TheChecksumThreadKeepsOnlyGoodAndUnfinishedFiles) {
    const std::string names[] = {"good.txt", "short.txt", "damaged.txt", "unfinished.txt"};
    for (const std::string& name : names) WriteFile(content / name, name);
    ContentHost host(out / "host");
    Publish({host.address()});
    const auto list = hashCheck::Parse(FileText(out / "host/files2.txt"));
    auto path = [&](const std::string& name) { return storage / "NewCaching" / name / (*list)[name] / "__data"; };
    for (const std::string& name : names) {
        std::string bytes = FileText(Hosted(out / "host", name));
        if (name == "damaged.txt") bytes.back() ^= 1;
        else if (name != "good.txt") bytes.pop_back();
        WriteFile(path(name), bytes);
    }
    BgDownloadFileMgr::MarkUnfinished(path("unfinished.txt"), true);
    const fs::path old = storage / "NewCaching/good.txt" / std::string(32, '1'),
                   other = storage / "NewCaching/good.txt/another.txt" / std::string(32, '1') / "__data";
    for (const fs::path& file : {old / "__data", other}) WriteFile(file, "an old version, and a bundle whose name begins alike");

    Logged logged;
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Until(30, [&] { return logged.Count("ThreadCheckSum Del:"); }));
    EXPECT_EQ(logged.Count("ThreadCheckSum Del:2 "), 1);
    EXPECT_TRUE(fs::exists(path("good.txt")) && fs::exists(path("unfinished.txt")) && fs::exists(other));
    EXPECT_FALSE(fs::exists(old));
    EXPECT_THAT(hashCheck::Parse(FileText(storage / "NewCaching/ncfiles.txt"))->GetNames(), ElementsAre("Android", "good.txt"));
}

TEST_F(DownloadThreads, ABurstNeedsNoOpenFilesAndFewFrames) {
    constexpr int Count = 200;
    auto name = [](int i) { return Format("f/{}.txt", i); };
    for (int i = 0; i < Count; ++i) WriteFile(content / name(i), "x");
    ContentHost host(out / "host");
    Publish({host.address()});
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());

    auto openFiles = [] { return std::distance(fs::directory_iterator("/proc/self/fd"), fs::directory_iterator()); };
    const auto before = openFiles();
    std::vector<std::shared_ptr<DownloadData>> all;
    for (int i = 0; i < Count; ++i) all.push_back(BgDownloadMgr::Instance().RequestObj(name(i), false));
    EXPECT_LT(openFiles(), before + 10);

    int told = 0;
    BgDownloadMgr::OnDownloadTaskFinish.Add([&](std::string) { ++told; });
    for (auto& data : all) data->Start();
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!M::IsNewCaching(name(Count - 1)) && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    const int frame = Time::frameCount();
    EXPECT_TRUE(app.Until(20, [&] { return told == Count; }));
    EXPECT_LT(Time::frameCount(), frame + Count / 2);
}

TEST_F(DownloadThreads, EndThoughNoNameServerAnswers) {
    Receiver got;
    const SilentNameServer names;
    HttpDownload queue(false);
    const uint32_t task = queue.Request("http://host.test/file", "", got, 0, -1);
    while (!names.asked) std::this_thread::yield();
    queue.Dispose();
    EXPECT_TRUE(names.silent());
    EXPECT_THAT(got.EndOf(task), StartsWith("-8"));
}

// Five download threads, the checksum thread, cancels and retries, all at once.
TEST_F(DownloadThreads, MeetWithoutHarm) {
    constexpr int Count = 40;
    auto name = [](int i) { return Format("f/{:02d}.txt", i); };
    auto text = [](int i) { return std::string(size_t(1000 + i * 9000), char('a' + i % 26)); };
    for (int i = 0; i < Count; ++i) WriteFile(content / name(i), text(i));
    ContentHost host(out / "host", "limit_rate_after 100k; limit_rate 1m;");
    Publish({host.address()});
    const auto list = hashCheck::Parse(FileText(out / "host/files2.txt"));
    for (int i = 0; i < Count; i += 2) {  // work for the checksum thread, in the very files that are asked for
        std::string bytes = FileText(Hosted(out / "host", name(i)));
        if (i % 6 == 2) bytes.resize(bytes.size() / 2);
        if (i % 6 == 4) bytes.back() ^= 1;
        WriteFile(storage / "NewCaching" / name(i) / (*list)[name(i)] / "__data", bytes);
    }
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready(60));
    M::s_IsEnableHttpsocket2Rewww = false;  // retries go to the background, too

    std::map<int, std::string> arrived;
    for (int i = 0; i < Count; ++i)
        AssetLoader::LoadAssetAsync(name(i), "", [&, i](Value asset) { arrived[i] = As<TextAsset>(*asset.If<Ref<Object>>())->text; });
    std::mt19937 random(3);
    for (int turn = 0; turn < 60; ++turn) {
        const int i = int(random() % Count);
        if (turn % 3) BgDownloadMgr::Instance().CancleTask(name(i));
        else if (auto entry = M::GetLoadState(name(i)); !entry->IsMem()) M::ReWWW(entry, "a test");
        app.Until(0.02, [] { return false; });
    }
    ASSERT_TRUE(app.Until(120, [&] { return arrived.size() == Count; })) << arrived.size();
    for (int i = 0; i < Count; ++i) {
        EXPECT_EQ(arrived[i], text(i)) << name(i);
        EXPECT_TRUE(M::IsNewCaching(name(i))) << name(i);
        EXPECT_TRUE(fs::exists(BgDownloadFileMgr::GetNewCachingDataPath(name(i))));
    }
}
