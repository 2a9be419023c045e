/*
 * Gathers timed steps in memory for one joint printout, and writes single messages at once while
 * bPrintT is on. Log measures each step from `last`, which both it and Reset move forward.
 * PrintAll joins the cached lines, logs them, saves them in a new folder and then thins out the
 * older folders. Times count from the first call of mTimeSinceStartMiliSecond.
 */
#include "framework/util/LogHelpBase.h"

#include "engine/core/describe.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/util/StringEx.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>

using namespace engine;
namespace fs = std::filesystem;

std::atomic<bool> LogHelpBase::bPrintT = true;

namespace {

constexpr size_t MostLines = 10000;
constexpr size_t KeptDumps = 10;
constexpr const char* DumpName = "Fightlog.txt";

// 2026-01-01.08-30-05-25, UTC
std::string NowText() {
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    // A count ending in 4259 ms becomes 425 after / 10, and % 100 leaves 25.
    const auto hundredths = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count() / 10 % 100;
    std::tm parts;
    char text[64];
    std::strftime(text, sizeof text, "%Y-%m-%d.%H-%M-%S", gmtime_r(&seconds, &parts));
    return Format("{}-{:02d}", text, hundredths);
}

// Each dump has a folder named by its time, all digits. Only folders with nothing else in them are ours to remove.
void RemoveOldDumps(const fs::path& root) {
    std::vector<fs::path> dumps;
    for (const auto& folder : fs::directory_iterator(root)) {
        const std::string name = folder.path().filename().string();
        if (!folder.is_directory() || !std::all_of(name.begin(), name.end(), [](unsigned char c) { return std::isdigit(c); })) continue;
        const auto files = fs::directory_iterator(folder.path());
        // An empty folder passes this test too, so it counts as a dump and may be removed.
        if (std::all_of(begin(files), end(files), [](const auto& file) { return file.path().filename() == DumpName; })) dumps.push_back(folder.path());
    }
    // Tick counts have equally many digits, so sorting them as text puts the oldest first.
    std::sort(dumps.begin(), dumps.end());
    // Adding KeptDumps on the left avoids an unsigned underflow when there are fewer than ten.
    // With 12 dumps, indexes 0 and 1 go.
    for (size_t i = 0; i + KeptDumps < dumps.size(); ++i) fs::remove_all(dumps[i]);
}

}

LogHelpBase& LogHelpBase::Instance() {
    static LogHelpBase instance;
    return instance;
}

int64_t LogHelpBase::mTimeSinceStartMiliSecond() {
    // Set once, by the first caller, even if several threads arrive together. The steady clock
    // keeps intervals right when the system time is changed.
    static const auto startTick = [] {
        LogInfo("mStartTick:" + NowText());
        return std::chrono::steady_clock::now();
    }();
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - startTick).count();
}

void LogHelpBase::Log(const std::string& title) {
    const int64_t now = mTimeSinceStartMiliSecond();
    // The oldest line gives way, which bounds the cache; PrintAll doesn't empty it, so a second
    // call repeats earlier steps.
    if (cache.size() > MostLines) cache.RemoveAt(0);
    cache.Add(Format("LogHelp:{}==now:{} lastItvl:{} since_start:{}", title, NowText(), float(now - last) / 1000, float(now) / 1000));
    last = now;
}

void LogHelpBase::Reset() { last = mTimeSinceStartMiliSecond(); }

void LogHelpBase::PrintAll() {
    std::string text;
    // The test reads i before lowering it, so the loop ends after index 0 and an empty cache is
    // skipped.
    for (size_t i = cache.size(); i--;) text += cache[i] + (i ? "\n" : "");
    // Logged before the disk is touched, so a failure there can't hold the text back.
    LogWarning(text);
    Guarded("PrintAll", [&] {
        constexpr int64_t TicksUntil1970 = 621355968000000000;         // ticks of 100 ns, counted from the year 1
        using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10000000>>;
        const int64_t ticks = TicksUntil1970 + std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
        const fs::path root = Dravo::Base::BaseLoader::GetBasePersistentUrl().substr(7);       // without "file://"
        const fs::path folder = root / std::to_string(ticks);
        fs::create_directories(folder);
        // The temporary stream closes at the end of this statement, so the file is complete before
        // old dumps are counted.
        std::ofstream(folder / DumpName) << text;
        RemoveOldDumps(root);
    });
}

void LogHelpBase::LogMessage(const std::string& message) {
    if (bPrintT) LogInfo(Format("{}-{}", mTimeSinceStartMiliSecond(), message));
}
void LogHelpBase::LogError(const std::string& message) {
    if (bPrintT) engine::LogError(Format("{}-{}", mTimeSinceStartMiliSecond(), message));
}
void LogHelpBase::LogErrorFormat(const std::string& message, const List<std::string>& ps) {
    if (!bPrintT) return;
    List<Value> values;
    for (const std::string& p : ps) values.Add(p);
    // The message goes in as an argument of the inner Format, so its own placeholders survive for
    // StringEx::Format to fill.
    engine::LogError(Dravo::Base::StringEx::Format(Format("{}-{}", mTimeSinceStartMiliSecond(), message), values));
}

std::string LogHelpBase::clipboard() { return Device::clipboard(); }
void LogHelpBase::clipboard(const std::string& text) { Device::clipboard(text); }

DESCRIBE(LogHelpBase) {
    using C = LogHelpBase;
    METHODS(Log, Reset, PrintAll, LogMessage, LogError, LogErrorFormat)
    auto get = +[] { return C::bPrintT.load(); };
    auto set = +[](bool on) { C::bPrintT = on; };
    engine::MakeProperty<Self>(c, "bPrintT", 0, get, set, 0);
    // The casts choose between the two overloads of clipboard; the bare name would be ambiguous.
    engine::MakeProperty<Self>(c, "clipboard", 0, static_cast<std::string (*)()>(&C::clipboard), static_cast<void (*)(const std::string&)>(&C::clipboard), 0);
}
