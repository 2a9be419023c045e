#pragma once
#include "engine/data/json.h"

namespace tqFaTormelixEnter {
using namespace engine;

// The game's stored values: numbers, truths and texts. On disk their names are digests and the values are enciphered.
struct ProtectedPreferences {
    static Json Get(const std::string& name, Json otherwise);  // also for a damaged one
    static void Set(const std::string& name, const Json& value);
    static void Save();
};

}
