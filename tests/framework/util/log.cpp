#include "framework/util/log/LogDebug.h"
#include "engine/core/engine.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include "tests/peer.h"
#include <sys/resource.h>

using namespace Dravo::Base;
namespace fs = std::filesystem;

namespace {

struct LogFiles : testing::Test {
    std::shared_ptr<LogDebug> log;

    void SetUp() override {
        Start({.headless = true, .frameSeconds = 0.02});
        LogToOutput(false);
        log = LogDebug::Instance();
        log->EnableLogFile(true);
        log->CHECK_LOG_INTERVAL_TIME(1);
    }
    void TearDown() override {
        LogDebug::Listen(false);
        log->Destroy();
        LogToOutput(true);
        Stop();
    }

    std::vector<fs::path> Files() const {
        std::vector<fs::path> files;
        std::error_code error;
        for (auto& entry : fs::directory_iterator(log->GetLogFileRootPath(), error)) files.push_back(entry.path());
        std::sort(files.begin(), files.end());
        return files;
    }
    std::string Written() const {
        std::string all;
        for (auto& file : Files()) all += log->ReadAllText2(file.string());
        return all;
    }
    template<class F> static bool Soon(F&& done) {
        for (int i = 0; i < 5000; ++i, std::this_thread::sleep_for(std::chrono::milliseconds(1))) if (done()) return true;
        return false;
    }
    std::shared_ptr<LogDebug::FileInfo> Read(const std::string& path, bool zip = true) {
        std::shared_ptr<LogDebug::FileInfo> result;
        log->ReadFile(path, [&](std::shared_ptr<LogDebug::FileInfo> info) { result = info; }, zip);
        Soon([&] { Frame(); return bool(result); });
        return result;
    }
};

}

struct LogThreads : LogFiles {};
TEST_F(LogThreads, EightLoseNothing) {
    LogDebug::Listen(true), LogDebug::Listen(true);            // once however often it is asked
    std::vector<std::thread> threads;
    for (int t = 0; t < 8; ++t) threads.emplace_back([t] { for (int i = 0; i < 370; ++i) engine::LogInfo(Format("thread {} line {}", t, i)); });
    for (auto& thread : threads) thread.join();
    ASSERT_TRUE(Soon([&] { return Split(Written(), "\n").size() == 8 * 370 * 2 + 1; }));
    int next[8] = {};
    for (auto& line : Split(Written(), "\n")) {
        int t, i;
        if (std::sscanf(line.c_str(), "Logthread %d line %d", &t, &i) == 2) { EXPECT_EQ(i, next[t]++); }
    }
    for (int count : next) EXPECT_EQ(count, 370);
}

TEST_F(LogFiles, FormatLimitAndNewFiles) {
    log->HandleLog("纸", "", LogType::Log);
    log->HandleLog("bad", "at x", LogType::Exception);
    ASSERT_TRUE(Soon([&] { return Written() == "Log纸\n\nExceptionbad\nat x\n"; }));
    std::ifstream raw(Files()[0]);
    EXPECT_EQ(raw.get(), 0xef);
    EXPECT_EQ(Files()[0], log->GetCurrentLogFilePath());

    // The writer sleeps now, so that the queue fills.
    log->CHECK_LOG_INTERVAL_TIME(1000);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    log->MAX_CACHED_COUNT(3), log->MAX_CACHED_COUNT(0);
    LogDebug::MAX_SIZE(20);
    for (int i = 0; i < 5; ++i) Frame();                       // file names have hundredths of a second
    for (int i = 0; i < 5; ++i) log->HandleLog(std::to_string(i), "", LogType::Warning);
    EXPECT_TRUE(Soon([&] { return Files().size() == 2; }));
    EXPECT_TRUE(Soon([&] { return log->ReadAllText2(Files()[1].string()) == "Warning0\n\nWarning1\n\nWarning2\n\n"; }));
    LogDebug::MAX_SIZE(5 << 20);
    log->EnableLogFile(false);
    log->HandleLog("off", "", LogType::Log);
    auto began = std::chrono::steady_clock::now();
    log->CHECK_LOG_INTERVAL_TIME(60'000);
    log->Destroy();
    EXPECT_LT(std::chrono::steady_clock::now() - began, std::chrono::seconds(5));
    EXPECT_NE(LogDebug::Instance(), log);
    LogDebug::Instance()->Destroy();
}

TEST_F(LogFiles, AFullDiskStopsOnlyTheLog) {
    fs::path root = fs::path(log->GetLogFileRootPath()).parent_path();
    fs::create_directories(root.parent_path());
    std::ofstream(root) << "in the way";
    log->HandleLog("lost", "", LogType::Log);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    fs::remove(root);
    log->HandleLog("kept", "", LogType::Log);
    EXPECT_TRUE(Soon([&] { return Written() == "Logkept\n\n"; }));

    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    auto before = std::signal(SIGXFSZ, SIG_IGN);
    rlimit full{1000, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    log->HandleLog(std::string(100'000, 'x'), "", LogType::Log);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, before);
    Frame();
    log->HandleLog("again", "", LogType::Log);
    EXPECT_TRUE(Soon([&] { return Written().ends_with("Logagain\n\n"); }));
}

TEST_F(LogFiles, TheLeastRecentlyReadFilesGo) {
    fs::create_directories(log->GetLogFileRootPath());
    auto name = [&](int i) { return log->GetLogFileRootPath() + std::to_string(i) + ".log"; };
    for (auto [from, to, left] : {std::tuple{0, 49, 49}, {49, 57, 30}}) {
        for (int i = from; i < to; ++i) {
            std::ofstream(name(i)) << i;
            timespec times[2] = {{1'000'000 + i * 37 % 57, 0}, {0, UTIME_OMIT}};
            utimensat(AT_FDCWD, name(i).c_str(), times, 0);
        }
        log->DeleteOldLogFiles();
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        EXPECT_TRUE(Soon([&] { return int(Files().size()) == left; }));
    }
    for (int i = 0; i < 57; ++i) EXPECT_EQ(fs::exists(name(i)), i * 37 % 57 >= 27) << i;
}

TEST_F(LogFiles, FilesForScripts) {
    std::string folder = log->GetLogFileRootPath(), path = folder + "a.log";
    fs::create_directories(folder + "sub");
    std::ofstream(path) << "\xef\xbb\xbf" "hello";
    EXPECT_EQ(Gunzip(Read(path)->content, 100), "\xef\xbb\xbf" "hello");
    EXPECT_EQ(Read(path, false)->size, 8);

    auto missing = Read(folder + "b.log");
    EXPECT_EQ(missing->errCode, 1901);
    EXPECT_EQ(missing->errorDes, "can not find file:b.log");
    EXPECT_EQ(missing->content, std::string(1, '\0'));
    auto unreadable = Read(folder + "sub");                    // a folder opens, but can't be read
    EXPECT_EQ(unreadable->errCode, 1);
    EXPECT_EQ(unreadable->size, 0);
    EXPECT_NE(unreadable->errorDes, "");

    int calls = 0;
    LogDebug::ReadCallback count = [&](std::shared_ptr<LogDebug::FileInfo>) { ++calls; };
    LogDebug::ReadCallback fails = [&](std::shared_ptr<LogDebug::FileInfo>) { ++calls; throw Error("expected"); };
    log->ReadFile(path, fails), log->ReadFile(path, count);
    EXPECT_TRUE(Soon([&] { Frame(); return calls == 2; }));

    EXPECT_TRUE(LogDebug::CompressFile(path, path + ".gz"));
    EXPECT_TRUE(LogDebug::Decompress(path + ".gz", path + ".2"));
    EXPECT_EQ(log->ReadAllText2(path + ".2"), "hello");
    EXPECT_FALSE(LogDebug::Decompress(path, path + ".3"));
    EXPECT_THROW(LogDebug::Compress(folder + "none"), Error);
}

TEST_F(LogFiles, AnFtpServerTakesThem) {
    std::string folder = (StartedWith().storage / "server").string(), script = R"(
import sys, logging
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer
logging.disable(logging.CRITICAL)
users = DummyAuthorizer()
users.add_user('log', 'secret', sys.argv[1], perm='elradfmw')
FTPHandler.authorizer = users
server = FTPServer(('127.0.0.1', 0), FTPHandler)
print(server.address[1], flush=True)
server.serve_forever())";
    fs::create_directories(folder);
    Peer server({"/usr/bin/python3", "-c", script, folder});
    std::string url = Format("ftp://127.0.0.1:{}/today.log", server.Number()), file = folder + "/mine";
    std::ofstream(file) << std::string(300'000, 'x');
    log->SendFileToFtp(file, url, "log", "secret");
    EXPECT_EQ(fs::file_size(folder + "/today.log"), 300'000u);
    try {
        log->SendFileToFtp(file, url, "log", "wrong-secret");
        ADD_FAILURE();
    } catch (const Error& e) {
        EXPECT_EQ(std::string(e.what()).find("secret"), std::string::npos);
    }
}

TEST_F(LogFiles, TaggedLinesAndStopwatches) {
    std::vector<std::string> lines;
    int listener = AddLogListener([&](LogLevel level, std::string_view text) { lines.push_back(std::to_string(int(level)) + std::string(text)); });
    std::string now = Date::Now().Text("yyyy-MM-dd.HH-mm-ss-ff");
    LogDebug::LogError("lost", "Net Debug");
    LogDebug::LogWarning("slow");
    LogDebug::StopwatchTime("load", true);
    for (int i = 0; i < 5; ++i) Frame();
    LogDebug::StopwatchTime("load", false);
    LogDebug::StopwatchTime("none", false);
    RemoveLogListener(listener);
    EXPECT_EQ(lines, (std::vector<std::string>{"2Net Debug " + now + " :lost", "1LogDebug " + now + " :slow", "0load: 100", "2No key exists; key: none"}));
}
