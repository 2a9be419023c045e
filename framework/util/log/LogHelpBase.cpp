/*
 * Keeps timed lines in memory and prints messages that start with the milliseconds since the clock
 * was first asked. The first call of mTimeSinceStartMiliSecond sets the zero point that the other
 * times count from. Log measures its interval against `last`, which Reset moves to the present,
 * and adds a line to the cache. PrintAll joins the cached lines, sends them to the log as one
 * warning, writes them to a folder of their own and then thins out older dumps.
 */
#include "framework/util/log/LogHelpBase.h"

#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/util/BundleFolders.h"
#include "framework/util/StringEx.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace engine;
namespace fs = std::filesystem;

std::atomic<bool> LogHelpBase::bPrintT = true;
static const BeginsAnew printing(LogHelpBase::bPrintT);

namespace {

constexpr size_t MostLines = 10000;
constexpr size_t KeptDumps = 10;
constexpr const char* DumpName = "Fightlog.txt";

std::string NowText() { return Date::Utc(Time::wallMilliseconds()).Text("yyyy-MM-dd.HH-mm-ss-ff"); }

std::atomic<int64_t> startTick = 0;  // 0: nobody has asked for the time yet
const AtStage forget(Stage::Stopped, [] {
    // The instance is overwritten in place, so references to it stay valid while its lines are
    // dropped.
    startTick = LogHelpBase::last = 0;
    LogHelpBase::Instance() = LogHelpBase();
});

std::string WithTime(const Value& message) {
    return Format("{}-{}", LogHelpBase::mTimeSinceStartMiliSecond(), message ? message.text() : "null");
}

// Each dump has a folder named by its time, all digits. Only folders with nothing else in them are ours to remove.
void RemoveOldDumps(const fs::path& root) {
    std::vector<fs::path> dumps;
    for (const auto& folder : fs::directory_iterator(root)) {
        const std::string name = folder.path().filename().string();
        if (!folder.is_directory() || !std::all_of(name.begin(), name.end(), [](unsigned char c) { return std::isdigit(c); })) continue;
        const std::vector<fs::path> files(fs::directory_iterator(folder.path()), {});
        // The folder must hold the dump and no other entry, so an empty one is not counted either.
        if (files == std::vector{folder.path() / DumpName}) dumps.push_back(folder.path());
    }
    // Text order is order of age as long as the names have equally many digits.
    std::sort(dumps.begin(), dumps.end());
    // With 12 dumps, 0 and 1 go and ten stay. The sum on the left avoids size() - KeptDumps, which
    // would wrap around below ten.
    for (size_t i = 0; i + KeptDumps < dumps.size(); ++i) fs::remove_all(dumps[i]);
}

}

LogHelpBase& LogHelpBase::Instance() {
    // A shared_ptr has to own the instance, because the Instance getter for scripts calls
    // shared_from_this.
    static const auto instance = std::make_shared<LogHelpBase>();
    return *instance;
}

int64_t LogHelpBase::mTimeSinceStartMiliSecond() {
    int64_t now = Time::wallMilliseconds(), none = 0;
    // The exchange succeeds just for the caller that finds 0, so threads that ask at the same time
    // agree on one zero point.
    if (startTick.compare_exchange_strong(none, now)) LogInfo("mStartTick:" + NowText());
    return now - startTick;
}

void LogHelpBase::Log(const std::string& title) {
    REPLACEABLE(Log, title);
    const int64_t now = mTimeSinceStartMiliSecond();
    // The check comes before the append, so a full list levels off at 10001 lines.
    if (cache.size() > MostLines) cache.RemoveAt(0);
    // In seconds: `last` 1500 and now 4000 give 2.5. With `last` still 0, the interval is the time
    // since the start.
    const float interval = float(now - last) / 1000;
    cache.push_back(Format("LogHelp:{}==now:{} lastItvl:{} since_start:{}", title, NowText(), interval, float(now) / 1000));
    last = now;
}

void LogHelpBase::Reset() {
    REPLACEABLE(Reset);
    last = mTimeSinceStartMiliSecond();
}

void LogHelpBase::PrintAll() {
    REPLACEABLE(PrintAll);
    std::string text;
    // Runs from the last index down to 0, and the line at 0 gets no line break after it.
    for (size_t i = cache.size(); i--;) text += cache[i] + (i ? "\n" : "");
    // Logged before the file is tried, so the lines are out even if writing throws.
    LogWarning(text);
    Guarded("PrintAll", [&] {
        const fs::path root = Dravo::Base::BundleFolders::GetBasePersistentUrl().substr(7);  // without "file://"
        const fs::path folder = root / std::to_string(Date::Utc(Time::wallMilliseconds()).ticks());
        fs::create_directories(folder);
        // Flushed before the test, since a full disk may show only when the buffer is written.
        if (!(std::ofstream(folder / DumpName) << text << std::flush)) throw Error("cannot write " + (folder / DumpName).string());
        RemoveOldDumps(root);
    });
}

void LogHelpBase::LogMessage(const Value& message) {
    REPLACEABLE_STATIC(LogMessage, message);
    // With the switch off the clock is not asked either, so a silent call cannot set its zero
    // point.
    if (bPrintT) LogInfo(WithTime(message));
}

void LogHelpBase::LogError(const Value& message) {
    REPLACEABLE_STATIC(LogError, message);
    // The qualifier is needed: a plain LogError would find this method again and recurse.
    if (bPrintT) engine::LogError(WithTime(message));
}

void LogHelpBase::LogErrorFormat(const Value& message, const List<Value>& ps) {
    REPLACEABLE_STATIC(LogErrorFormat, message, ps);
    if (!bPrintT) return;
    // The time is put before the pattern is filled in. It adds no braces, so the placeholders stay
    // as they were.
    engine::LogError(Dravo::Base::StringEx::Format(WithTime(message), ps));
}

std::string LogHelpBase::clipboard() { return Device::clipboard(); }
void LogHelpBase::clipboard(const std::string& text) { Device::clipboard(text); }

DESCRIBE(LogHelpBase) {
    VIEWS(mTimeSinceStartMiliSecond, clipboard)
    METHODS(Log, Reset, PrintAll, LogMessage, LogError, LogErrorFormat)
    GETTER(Instance, [] { return Self::Instance().shared_from_this(); })
    GETTER(startTick, [] { return startTick ? Value(Date::Utc(startTick)) : Value(); })
    STATE(cache)
    STATICS(last)
    MakeProperty<Self>(
        c, "bPrintT", 0, +[] { return Self::bPrintT.load(); }, +[](bool on) { Self::bPrintT = on; }, 0);
}
