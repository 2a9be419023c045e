#pragma once
#include "engine/core/callback.h"

#include <memory>
#include <mutex>
#include <string>

namespace com::an::logcat {

// Hands over the lines of the phone's own log, which the maker's Java side captures on a thread of its own.
class LogcatManager {
public:
    using Listener = engine::Callback<void(std::string)>;  // called on that thread

    static std::shared_ptr<LogcatManager> Instance();
    static bool isEnable();  // not switched off, and the Java side has it
    void Start();
    void Destroy();

    void AddListener(const Listener& listener);
    void RemoveListener(const Listener& listener);

    // Without patterns every line is handed over, else those that hold one.
    void AddPattern(const std::string& p);
    void RemovePattern(const std::string& p);
    void ClearPattern();
    void LogCallback(const std::string& line);

private:
    std::mutex lock;
    engine::List<std::string> patternList;
    engine::Event<std::string> logMessageReceivedThreaded;
};

}
