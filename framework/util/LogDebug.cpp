/*
 * Stamps log lines with a tag and the local time before handing them to the engine's log, and
 * reads whole files into strings.
 */
#include "framework/util/LogDebug.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"

#include <ctime>
#include <fstream>

namespace Dravo::Base {
using namespace engine;

static std::string Tagged(std::string_view message, std::string_view tag) {
    int64_t now = Time::wallMilliseconds();
    std::time_t seconds = now / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d.%H-%M-%S", &local);
    // The milliseconds are cut down to hundredths: 1234567 % 1000 is 567, and / 10 gives 56.
    return Format("{} {}-{:02d} :{}", tag, text, now % 1000 / 10, message);
}

void LogDebug::LogError(std::string_view message, std::string_view tag) { engine::LogError(Tagged(message, tag)); }
void LogDebug::LogWarning(std::string_view message, std::string_view tag) { engine::LogWarning(Tagged(message, tag)); }

std::string LogDebug::ReadAllText2(const std::string& filePath) {
    std::ifstream file(filePath, std::ios::binary);
    if (!file) throw Error("cannot read " + filePath);
    std::string text(std::istreambuf_iterator<char>(file), {});
    // A leading UTF-8 byte order mark takes three bytes and is dropped, so callers see just the
    // text.
    return text.starts_with("\xef\xbb\xbf") ? text.substr(3) : text;
}

}
