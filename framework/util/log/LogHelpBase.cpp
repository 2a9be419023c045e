#include "framework/util/log/LogHelpBase.h"

#include "engine/core/engine.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/util/StringEx.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace engine;
namespace fs = std::filesystem;

std::atomic<bool> LogHelpBase::bPrintT = true;

namespace {

constexpr size_t MostLines = 10000;
constexpr size_t KeptDumps = 10;
constexpr const char* DumpName = "Fightlog.txt";

std::string NowText() { return Date::Utc(Time::wallMilliseconds()).Text("yyyy-MM-dd.HH-mm-ss-ff"); }

std::atomic<int64_t> startTick = 0;                            // 0: nobody has asked for the time yet
const AtStage forget(Stage::Stopped, [] { startTick = 0; });

// Each dump has a folder named by its time, all digits. Only folders with nothing else in them are ours to remove.
void RemoveOldDumps(const fs::path& root) {
    std::vector<fs::path> dumps;
    for (const auto& folder : fs::directory_iterator(root)) {
        const std::string name = folder.path().filename().string();
        if (!folder.is_directory() || !std::all_of(name.begin(), name.end(), [](unsigned char c) { return std::isdigit(c); })) continue;
        const auto files = fs::directory_iterator(folder.path());
        if (std::all_of(begin(files), end(files), [](const auto& file) { return file.path().filename() == DumpName; })) dumps.push_back(folder.path());
    }
    std::sort(dumps.begin(), dumps.end());
    for (size_t i = 0; i + KeptDumps < dumps.size(); ++i) fs::remove_all(dumps[i]);
}

}

LogHelpBase& LogHelpBase::Instance() {
    static const auto instance = std::make_shared<LogHelpBase>();
    return *instance;
}

int64_t LogHelpBase::mTimeSinceStartMiliSecond() {
    int64_t now = Time::wallMilliseconds(), none = 0;
    if (startTick.compare_exchange_strong(none, now)) LogInfo("mStartTick:" + NowText());
    return now - startTick;
}

void LogHelpBase::Log(const std::string& title) {
    REPLACEABLE(Log, title);
    const int64_t now = mTimeSinceStartMiliSecond();
    if (cache.size() > MostLines) cache.RemoveAt(0);
    cache.Add(Format("LogHelp:{}==now:{} lastItvl:{} since_start:{}", title, NowText(), float(now - last) / 1000, float(now) / 1000));
    last = now;
}

void LogHelpBase::Reset() {
    REPLACEABLE(Reset);
    last = mTimeSinceStartMiliSecond();
}

void LogHelpBase::PrintAll() {
    REPLACEABLE(PrintAll);
    std::string text;
    for (size_t i = cache.size(); i--;) text += cache[i] + (i ? "\n" : "");
    LogWarning(text);
    Guarded("PrintAll", [&] {
        const fs::path root = Dravo::Base::BaseLoader::GetBasePersistentUrl().substr(7);       // without "file://"
        const fs::path folder = root / std::to_string(Date::Utc(Time::wallMilliseconds()).ticks());
        fs::create_directories(folder);
        std::ofstream(folder / DumpName) << text;
        RemoveOldDumps(root);
    });
}

void LogHelpBase::LogMessage(const std::string& message) {
    REPLACEABLE_STATIC(LogMessage, message);
    if (bPrintT) LogInfo(Format("{}-{}", mTimeSinceStartMiliSecond(), message));
}
void LogHelpBase::LogError(const std::string& message) {
    REPLACEABLE_STATIC(LogError, message);
    if (bPrintT) engine::LogError(Format("{}-{}", mTimeSinceStartMiliSecond(), message));
}
void LogHelpBase::LogErrorFormat(const std::string& message, const List<Value>& ps) {
    REPLACEABLE_STATIC(LogErrorFormat, message, ps);
    if (!bPrintT) return;
    engine::LogError(Dravo::Base::StringEx::Format(Format("{}-{}", mTimeSinceStartMiliSecond(), message), ps));
}

std::string LogHelpBase::clipboard() { return Device::clipboard(); }
void LogHelpBase::clipboard(const std::string& text) { Device::clipboard(text); }

DESCRIBE(LogHelpBase) {
    using C = LogHelpBase;
    METHODS(Log, Reset, PrintAll, LogMessage, LogError, LogErrorFormat)
    auto get = +[] { return C::bPrintT.load(); };
    auto set = +[](bool on) { C::bPrintT = on; };
    engine::MakeProperty<Self>(c, "bPrintT", 0, get, set, 0);
    auto instance = +[] { return C::Instance().shared_from_this(); };
    engine::MakeProperty<Self>(c, "Instance", 0, instance, instance, 0);
    engine::MakeProperty<Self>(c, "clipboard", 0, static_cast<std::string (*)()>(&C::clipboard), static_cast<void (*)(const std::string&)>(&C::clipboard), 0);
}
