#pragma once

#include "engine/core/describe.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

// The steps of the start, each with its time. They are kept and only shown together, by PrintAll, so that measuring costs
// nothing. Log, Reset and PrintAll belong to the main thread.
class LogHelpBase : public std::enable_shared_from_this<LogHelpBase> {
public:
    static LogHelpBase& Instance();
    void Log(const std::string& title);
    void Reset();     // the next interval begins now
    void PrintAll();  // newest first, also into a file of its own

    static std::atomic<bool> bPrintT;  // whether the three below print at all
    static void LogMessage(const engine::Value& message);
    static void LogError(const engine::Value& message);
    static void LogErrorFormat(const engine::Value& message, const engine::List<engine::Value>& ps);
    static int64_t mTimeSinceStartMiliSecond();

    static std::string clipboard();
    static void clipboard(const std::string& text);

    engine::List<std::string> cache;  // the oldest first
    static inline int64_t last = 0;   // when the last step was noted
};
