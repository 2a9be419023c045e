#pragma once
#include "engine/data/json.h"

#include <memory>
#include <string>

// The built-in "game_config": which channel the build belongs to, and which services and features are on. Sub-packages replace
// some of its values once their parameters are known.
class GameConfig {
public:
    static std::shared_ptr<const GameConfig> Instance();

    bool TryGetBool(const std::string& key, bool defaultValue) const;  // throws Error for a text that says neither
    std::string TryGetString(const std::string& key, const std::string& defaultValue) const;

    engine::Json values;  // null when there is no such document

private:
    GameConfig();
    bool NotRepaceGameConfig = true;  // it may still be replaced
};
