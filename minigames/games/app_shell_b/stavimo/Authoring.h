#pragma once
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

// What helps to build levels; no level that is played needs it.
namespace StavimoEnter {

// Turns the blocks of a floor at random and puts them on whole places.
class GroundRank : public Component {
public:
    void Rank();
};

// Piles up copies of the block "blockObj".
class blockCount : public Component {
public:
    int block_count = 0;
    float blockHight = 0.1f;

    void blockAdd();
};

// Reads settings: lines like "speed > 3" below headers like "[Easy]". A damaged text throws Error.
struct AIConfigurationReader {
    using Sections = std::map<std::string, std::map<std::string, std::string>>;
    static Sections Load(const std::string& aiConfigFile);  // of the app's own files
    static Sections BuildDic(const std::string& lines);
};

}

namespace DemoEnter {

struct GameDataDemo {
    int64_t gold = 0, score = 0;
};

}
