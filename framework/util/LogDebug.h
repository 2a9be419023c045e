#pragma once
#include <string>
#include <string_view>

namespace Dravo::Base {

class LogDebug {
public:
    // "Net Debug 2024-05-06.07-08-09-10 :message"
    static void LogError(std::string_view message, std::string_view tag = "LogDebug");
    static void LogWarning(std::string_view message, std::string_view tag = "LogDebug");
    static std::string ReadAllText2(const std::string& filePath);    // also one that is being written; throws Error
};

}
