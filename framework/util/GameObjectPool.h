#pragma once

#include "engine/core/scene.h"

#include <string>

namespace Dravo::Base {
using namespace engine;

// Of a pool, and of settings that are loaded.
enum class LoadState { NONE, LOADING, LOADED, LOADFAILED, STOP };

class GameObjectPool : public Component {
public:
    // Lines for the log that end in the scripts' present traceback; off the main thread in none.
    static Callback<std::string()> PrintTraceBack;           // set by the script host
    static std::string PrintError(const std::string& str);   // gives the whole line
    static void PrintWarning(const std::string& str);
    static void PrintLog(const std::string& str);
};

}
