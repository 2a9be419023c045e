#pragma once

#include "engine/core/describe.h"

#include <atomic>
#include <map>
#include <string>

namespace Dravo::Base {
using namespace engine;

// The framework's switches: a few fixed ones, and a table of named values that the update description and scripts fill.
// Any thread may ask.
class Config {
public:
    static std::atomic<bool> EnableMoveAttackBehaviour, EnableDimEffect, EnableCrazingBehaviour, EnableHttpDownloadLog, EnableJumpOut;

    static std::string HookResKey();  // a resource key that takes the place of the update description's own
    static void HookResKey(const std::string& key);

    static bool IsTrue(const std::string& key, bool defaultValue = false);
    static void AddConfigs(const std::map<std::string, Value>& configs);  // what is there already stays
    static void SetConfig(const std::string& key, const Value& value);
};

}
