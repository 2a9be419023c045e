#pragma once

#include "engine/core/list.h"

#include <atomic>
#include <cstdint>
#include <string>

// The steps of the start, each with its time. They are kept and only shown together, by PrintAll, so that measuring costs
// nothing. Log, Reset and PrintAll belong to the main thread.
class LogHelpBase {
public:
    static LogHelpBase& Instance();
    void Log(const std::string& title);
    void Reset();                              // the next interval begins now
    void PrintAll();                           // newest first, also into a file of its own

    static std::atomic<bool> bPrintT;          // whether the three below print at all
    static void LogMessage(const std::string& message);
    static void LogError(const std::string& message);
    static void LogErrorFormat(const std::string& message, const engine::List<std::string>& ps);
    static int64_t mTimeSinceStartMiliSecond();

    static std::string clipboard();
    static void clipboard(const std::string& text);

private:
    engine::List<std::string> cache;
    int64_t last = 0;
};
