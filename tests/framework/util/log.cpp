#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "framework/assets/AssetLoader.h"
#include "framework/util/log/LogDebug.h"
#include "framework/util/log/LogHelpBase.h"
#include "tests/framework/services.h"
#include "tests/peer.h"

#include <sys/stat.h>

using namespace Dravo::Base;
using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

struct LogThreads : ServiceTest {
    std::shared_ptr<LogDebug> log = LogDebug::Instance();
    const std::string folder = log->GetLogFileRootPath();

    LogThreads() {
        log->EnableLogFile(true);
        log->CHECK_LOG_INTERVAL_TIME(1);
        fs::create_directories(folder);
    }
    ~LogThreads() override {
        LogDebug::Listen(false);
        LogDebug::MAX_SIZE(5 << 20);
        log->Destroy();
    }

    std::vector<fs::path> Files() const {
        std::vector<fs::path> files;
        for (auto& entry : fs::directory_iterator(folder))
            if (entry.is_regular_file()) files.push_back(entry.path());
        std::sort(files.begin(), files.end());
        return files;
    }
    std::string Written() const {
        std::string all;
        for (auto& file : Files()) all += log->ReadAllText2(file.string());
        return all;
    }
    std::shared_ptr<LogDebug::FileInfo> Read(const std::string& path, bool zip = true) {
        std::shared_ptr<LogDebug::FileInfo> result;
        log->ReadFile(
            path, [&](std::shared_ptr<LogDebug::FileInfo> info) { result = info; }, zip);
        Wait([&] { return bool(result); });
        return result;
    }
};
using LogFiles = LogThreads;
using LogLines = ServiceTest;

}

TEST_F(LogThreads, TheProgramMayEndWhileTheyWrite) {
    auto end = [&] {
        for (int i = 0; i < 3000; ++i) log->PushLog("the last words", "", LogType::Log);
        std::exit(0);
    };
    EXPECT_EXIT(end(), testing::ExitedWithCode(0), "");
}

TEST_F(LogThreads, EightLoseNothing) {
    constexpr int each = 3000 / 8;  // together they could fill the queue
    LogDebug::Listen(true);
    LogDebug::Listen(true);  // once however often it is asked
    std::vector<std::thread> threads;
    for (int t = 0; t < 8; ++t)
        threads.emplace_back([t] {
            for (int i = 0; i < each; ++i) engine::LogInfo(Format("thread {} line {}", t, i));
        });
    for (auto& thread : threads) thread.join();
    ASSERT_TRUE(Soon([&] { return Split(Written(), "\n").size() == 8 * each * 2 + 1; }));
    int next[8] = {};
    for (auto& line : Split(Written(), "\n")) {
        int t, i;
        if (std::sscanf(line.c_str(), "Logthread %d line %d", &t, &i) == 2) {
            EXPECT_EQ(i, next[t]++);
        }
    }
    EXPECT_THAT(next, testing::Each(each));
}

TEST_F(LogThreads, AFullQueueDropsWhatComes) {
    // The file is a pipe that nobody reads yet: the writer is stuck in its first entry.
    ASSERT_EQ(mkfifo(log->GetLogFilePath().c_str(), 0600), 0);
    const std::string first(1 << 20, 'x');
    log->HandleLog(first, "", LogType::Log);
    std::ifstream pipe(log->GetLogFilePath());
    log->MAX_CACHED_COUNT(3);
    log->MAX_CACHED_COUNT(0);
    for (int i = 0; i < 5; ++i) log->HandleLog(std::to_string(i), "", LogType::Warning);

    auto arrives = [&](const std::string& expected) {
        std::string got(expected.size(), 0);
        pipe.read(got.data(), std::ssize(got));
        return got == expected;
    };
    EXPECT_TRUE(arrives("Log" + first + "\n\nWarning0\n\nWarning1\n\nWarning2\n\n"));
    log->HandleLog("room again", "", LogType::Log);
    EXPECT_TRUE(arrives("Logroom again\n\n"));
}

TEST_F(LogThreads, AFullDiskStopsOnlyTheLog) {
    fs::create_symlink("/dev/full", log->GetLogFilePath());
    EXPECT_FALSE(log->WriteFile({{"lost", "", LogType::Log}}));
    for (int i = 0; i < 50; ++i) {
        Frame();  // a new name each time
        log->HandleLog("lost", "", LogType::Log);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), fs::directory_iterator()), 1);  // the link alone
    fs::remove(*fs::directory_iterator(folder));                                            // there is room again
    EXPECT_TRUE(Soon([&] {
        log->HandleLog("again", "", LogType::Log);
        return Written().find("Logagain\n\n") != std::string::npos;
    }));
    EXPECT_EQ(TakeLog(), "");  // it would feed its own queue
}

TEST_F(LogThreads, DestroyWakesTheWriter) {
    log->CHECK_LOG_INTERVAL_TIME(3'600'000);
    log->EnableLogFile(false);
    log->HandleLog("off", "", LogType::Log);
    log->EnableLogFile(true);
    log->HandleLog("on", "", LogType::Log);
    ASSERT_TRUE(Soon([&] { return Written() == "Logon\n\n"; }));
    log->Destroy();
    EXPECT_NE(LogDebug::Instance(), log);
    LogDebug::Instance()->Destroy();
}

TEST_F(LogFiles, FormatAndNewFiles) {
    EXPECT_FALSE(log->GetCurrentLogFilePath());
    log->WriteFile({{"纸", "", LogType::Log}, {"bad", "at x", LogType::Exception}, {"", "", LogType(9)}});
    const std::string first = "\xef\xbb\xbfLog纸\n\nExceptionbad\nat x\n9\n\n";
    EXPECT_EQ(log->GetCurrentLogFilePath(), folder + Date::Now().Text("yyyy-MM-dd.HH-mm-ss-ff") + ".log");
    EXPECT_EQ(LogDebug::GetBinaryBytes(Files()[0]), first);

    LogDebug::MAX_SIZE(std::ssize(first));  // reached, but not passed
    for (size_t files : {1, 2}) {
        Frame();
        log->WriteFile({{"more", "", LogType::Error}});
        EXPECT_EQ(Files().size(), files);
    }
}

TEST_F(LogFiles, TheLeastRecentlyReadGo) {
    auto name = [&](int i) { return folder + std::to_string(i) + ".log"; };
    for (int i = 0; i < 57; ++i) {
        std::ofstream(name(i)) << i;
        timespec times[2] = {{1'000'000 + i * 37 % 57, 0}, {0, UTIME_OMIT}};
        utimensat(AT_FDCWD, name(i).c_str(), times, 0);
    }
    log->DeleteOldLogFiles();
    EXPECT_TRUE(Soon([&] { return Files().size() == 30; }));
    log->DeleteOldLogFiles();  // these are too few
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    for (int i = 0; i < 57; ++i) EXPECT_EQ(fs::exists(name(i)), i * 37 % 57 >= 27) << i;
}

TEST_F(LogFiles, ALongRunDeletesThemToo) {
    for (int i = 0; i < 57; ++i) std::ofstream(folder + std::to_string(i) + ".log") << i;
    LogDebug::MAX_SIZE(0);
    for (int i = 0; i < 2; ++i) log->WriteFile({{"an error in each frame", "", LogType::Error}});
    EXPECT_TRUE(Soon([&] { return Files().size() <= 31; }));
}

TEST_F(LogThreads, ReadFilesForScripts) {
    std::string path = folder + "a.log";
    fs::create_directories(folder + "sub");
    std::ofstream(path) << "\xef\xbb\xbf"
                           "hello";
    EXPECT_EQ(Gunzip(Read(path)->content, 100),
              "\xef\xbb\xbf"
              "hello");
    EXPECT_EQ(Read(path, false)->size, 8);

    auto missing = Read(folder + "b.log");
    EXPECT_EQ(missing->errCode, 1901);
    EXPECT_EQ(missing->errorDes, "can not find file:b.log");
    EXPECT_EQ(missing->content, std::string(1, '\0'));
    EXPECT_EQ(Read(folder + "sub")->errCode, 1901);
    auto unreadable = Read("/proc/self/mem");  // it opens, but can't be read
    EXPECT_EQ(unreadable->errCode, 1);
    EXPECT_EQ(unreadable->size, 0);
    EXPECT_NE(unreadable->errorDes, "");

    int calls = 0;
    log->ReadFile(path, [&](auto) {
        ++calls;
        throw Error("expected");
    });
    log->ReadFile(path, [&](auto) {
        ++calls;
        log->Destroy();
    });
    EXPECT_TRUE(Wait([&] { return calls == 2; }));
}

TEST_F(LogFiles, GzipReadsOursAndWeItsOwn) {
    std::string path = folder + "a.log";
    std::ofstream(path) << "hello";
    EXPECT_TRUE(LogDebug::CompressFile(path, path + ".gz"));
    ASSERT_EQ(std::system(Format("gzip -dc {}.gz | gzip > {}.theirs", path, path).c_str()), 0);
    EXPECT_TRUE(LogDebug::Decompress(path + ".theirs", path + ".2"));
    EXPECT_EQ(log->ReadAllText2(path + ".2"), "hello");
    EXPECT_FALSE(LogDebug::Decompress(path, path + ".3"));
    EXPECT_THROW(LogDebug::Compress(folder + "none"), Error);
}

TEST_F(LogFiles, AnFtpServerTakesThem) {
    Peer server({"/usr/bin/python3", "tests/framework/util/log-server.py", "ftp", folder});
    std::string url = Format("ftp://127.0.0.1:{}/today.log", server.Number()), file = folder + "mine";
    std::ofstream(file) << std::string(300'000, 'x');
    log->SendFileToFtp(file, url, "log", "secret");
    EXPECT_EQ(fs::file_size(folder + "today.log"), 300'000u);
    EXPECT_THAT([&] { log->SendFileToFtp(file, url, "log", "wrong-secret"); },
                testing::ThrowsMessage<Error>(testing::Not(HasSubstr("secret"))));
}

TEST_F(LogFiles, AWebServerTakesThem) {
    Peer server({"/usr/bin/python3", "tests/framework/util/log-server.py", "http"});
    std::string url = Format("http://127.0.0.1:{}/", server.Number()), data("a\0\r\n--\xff", 7);
    List<std::string> answers;
    auto keep = [&](WebReply reply) { answers.Add(reply.bytes); };
    Guest::Enter();
    LogDebug::EngineWebReqPostBytes(url, "a.gz", data, 0, keep);
    LogDebug::EngineWebReqPostBytesWithFiled(url, "b.gz", "", 0, keep, "log");
    Guest::Hold(true);  // who was there when they were sent
    ASSERT_TRUE(Wait([&] { return answers.size() == 2; }));
    Guest::Leave();
    EXPECT_THAT(answers,
                testing::UnorderedElementsAre("file a.gz application/octet-stream " + Hex(data), "log b.gz application/octet-stream "));
}

TEST_F(LogLines, TagsAndStopwatches) {
    std::string now = Date::Now().Text("yyyy-MM-dd.HH-mm-ss-ff");
    LogDebug::LogError("lost", "Net Debug");
    LogDebug::LogWarning("slow");
    LogDebug::StopwatchTime("load", true);
    RunFor(0.1);
    LogDebug::StopwatchTime("load", false);
    LogDebug::StopwatchTime("none", false);
    EXPECT_THAT(Split(TakeLog(), "\n"),
                testing::ElementsAre("error Net Debug " + now + " :lost", "warning LogDebug " + now + " :slow",
                                     testing::AnyOf("info load: 99", "info load: 100"), "error No key exists; key: none", ""));
}

TEST_F(LogLines, StepsAreDumpedNewestFirst) {
    const fs::path root = BaseLoader::GetBasePersistentUrl().substr(7);
    fs::create_directories(root / "1");  // somebody else's
    Time::Drive(0.5);
    auto& steps = LogHelpBase::Instance();
    steps.Log("first");
    RunFor(1.5);
    steps.Log("second");
    LogHelpBase::LogError({});
    EXPECT_THAT(TakeLog(), testing::EndsWith("\nerror 1500-null\n"));
    for (int i = 0; i < 12; ++i) {
        Frame();
        steps.PrintAll();
    }
    auto dump = LogDebug::GetBinaryBytes(root / std::to_string(Date::Utc(Time::wallMilliseconds()).ticks()) / "Fightlog.txt");
    EXPECT_THAT(dump.value_or(""), testing::MatchesRegex("LogHelp:second==now:[-0-9.]+ lastItvl:1.5 since_start:1.5\n"
                                                         "LogHelp:first==now:[-0-9.]+ lastItvl:0 since_start:0"));
    EXPECT_EQ(CountEntries(root.c_str()), 10 + 1);
    EXPECT_TRUE(fs::exists(root / "1"));
}
