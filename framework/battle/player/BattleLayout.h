#pragma once
#include "engine/core/asset.h"
#include "framework/util/RandomCore.h"

// Which stage a battle is fought on. A side is described by pairs of a letter and a digit: "F2B1" has two slots in front and
// one at the back, "S3" three in either row, but not in both.
namespace Dravo::Battle {
using namespace engine;

// Of each position, whether an actor stands there: 0-2 the lower side's front, 3-5 its back, 6-8 and 9-11 the upper side's.
using Occupancy = List<bool>;
constexpr int LayoutPositions = 12, FirstUpperPosition = 6;

// The battle's seeded numbers; a replay draws the same ones again.
class BattleRandom : public std::enable_shared_from_this<BattleRandom> {
public:
    SharedRef<Common::RandomCore> core;
    Common::RandomCore::State state;

    explicit BattleRandom(int seed);
    void Initialize(int seed);
    void Dispose();
    void SavePlayState();
    void LoadPlayState();
    int Range(int min, int max);  // never `max`, unless both are equal
    float Range(float min, float max);
};

// The stages to choose from, named "free_lower_upper_free", or "free_lower_id_free" for bosses. Those win that leave the
// fewest slots empty.
class BattleLayoutDirectory : public DataAsset {
public:
    using Scores = std::map<std::string, int>;  // by descriptor, for one side and one choice

    std::string directory;
    List<std::string> names, bossNames;
    std::string defaultName;

    std::string SelectBattleLayout(const Occupancy& layout, SharedRef<BattleRandom> random);
    std::string SelectBattleBossLayout(const Occupancy& layout, int bossLayoutID, SharedRef<BattleRandom> random);
    List<std::string> GetValidBattleLayout(const Occupancy& layout);
    int Count(const Occupancy& layout, int startIndex, int length);
    int Evaluate(const std::string& name, int lowerFront, int lowerBack, int upperFront, int upperBack, Scores& lower, Scores& upper);
    int Evaluate(const std::string& bossName, int bossLayoutID, int front, int back, Scores& cache);
    int Evaluate(const std::string& descriptor, int front, int back, Scores& cache);

private:
    std::string Draw(const List<std::string>& best, const SharedRef<BattleRandom>& random) const;
};

// On a stage's actor manager: which of its nodes stands at each position.
class BattleLayoutDescriptor : public Component {
public:
    List<int> nodeMap;
    std::string descriptor;

    int GetMaxSlot();
};

class BattleBackgroundDirectory : public DataAsset {
public:
    List<std::string> names;

    std::string SelectBackround();
};

}
