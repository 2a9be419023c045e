#include "framework/battle/player/BattleLayout.h"
#include "engine/data/text.h"
#include "engine/math/random.h"

DESCRIBE(Dravo::Battle::BattleRandom) {
    FIELDS(core, state)
    METHOD(New, [](int seed) { return std::make_shared<Self>(seed); })
    METHODS(Initialize, Dispose, SavePlayState, LoadPlayState)
    OVERLOAD(Range, int(int, int))
    OVERLOAD(Range, float(float, float))
}
DESCRIBE(Dravo::Battle::BattleLayoutDirectory, engine::DataAsset) {
    FIELDS(directory, names, bossNames, defaultName)
    METHODS(SelectBattleLayout, SelectBattleBossLayout, GetValidBattleLayout, Count)
    OVERLOAD(Evaluate, int(const std::string&, int, int, int, int, Self::Scores&, Self::Scores&))
    OVERLOAD(Evaluate, int(const std::string&, int, int, int, Self::Scores&))
    OVERLOAD(Evaluate, int(const std::string&, int, int, Self::Scores&))
}
DESCRIBE(Dravo::Battle::BattleLayoutDescriptor, engine::Component) {
    FIELDS(nodeMap, descriptor)
    METHODS(GetMaxSlot)
}
DESCRIBE(Dravo::Battle::BattleBackgroundDirectory, engine::DataAsset) {
    FIELDS(names)
    METHODS(SelectBackround)
}

namespace Dravo::Battle {

BattleRandom::BattleRandom(int seed) : core(std::make_shared<Common::RandomCore>(uint32_t(seed))), state(core->state()) {}

void BattleRandom::Initialize(int seed) {
    REPLACEABLE(Initialize, seed);
    core->SetSeed(uint32_t(seed));
}
void BattleRandom::Dispose() { REPLACEABLE(Dispose); }
void BattleRandom::SavePlayState() {
    REPLACEABLE(SavePlayState);
    state = core->state();
}
void BattleRandom::LoadPlayState() {
    REPLACEABLE(LoadPlayState);
    core->state(state);
}
int BattleRandom::Range(int min, int max) {
    REPLACEABLE(Range, min, max);
    return Common::Random::RangedRandom(core, min, max);
}
float BattleRandom::Range(float min, float max) {
    REPLACEABLE(Range, min, max);
    return Common::Random::RangedRandom(core, min, max);
}

// ---- choosing a layout ---------------------------------------------------------------------------------------------------------

constexpr int noLayout = INT32_MAX, tooFewSlots = 10000, rowLength = 3;

// The pairs of a side's descriptor, letters in lower case; none when one lacks its digit.
static std::optional<List<std::pair<char, int>>> SlotsOf(const std::string& descriptor) {
    const std::string text = Lower(descriptor);
    List<std::pair<char, int>> slots;
    for (size_t i = 0; i < text.size(); i += 2) {
        if (i + 1 == text.size()) return {};
        if (text[i] != 'f' && text[i] != 'b' && text[i] != 's') continue;
        if (!std::isdigit(uint8_t(text[i + 1]))) return {};
        slots.Add({text[i], text[i + 1] - '0'});
    }
    return slots;
}

// Those with the lowest score, if that is no worse than `worst`.
static List<std::string> BestNames(List<std::string> names, int worst, const std::function<int(const std::string&)>& scoreOf) {
    List<std::string> best;
    for (auto& name : names) {
        const int score = scoreOf(name);
        if (score < worst) {
            best.clear();
            worst = score;
        }
        if (score == worst) best.Add(name);
    }
    return best;
}

std::string BattleLayoutDirectory::Draw(const List<std::string>& best, const SharedRef<BattleRandom>& random) const {
    return best.empty() ? defaultName : Format("{}/{}.prefab", directory, best[random ? random->Range(0, best.count()) : 0]);
}

std::string BattleLayoutDirectory::SelectBattleLayout(const Occupancy& layout, SharedRef<BattleRandom> random) {
    REPLACEABLE(SelectBattleLayout, layout, random);
    return Draw(GetValidBattleLayout(layout), random);
}

std::string BattleLayoutDirectory::SelectBattleBossLayout(const Occupancy& layout, int bossLayoutID, SharedRef<BattleRandom> random) {
    REPLACEABLE(SelectBattleBossLayout, layout, bossLayoutID, random);
    const int front = Count(layout, 0, rowLength), back = Count(layout, rowLength, rowLength);
    Scores cache;
    return Draw(BestNames(bossNames, noLayout - 1, [&](auto& boss) { return Evaluate(boss, bossLayoutID, front, back, cache); }), random);
}

List<std::string> BattleLayoutDirectory::GetValidBattleLayout(const Occupancy& layout) {
    REPLACEABLE(GetValidBattleLayout, layout);
    auto row = [&](int i) { return Count(layout, i * rowLength, rowLength); };
    Scores lower, upper;
    return BestNames(names, noLayout, [&](auto& candidate) { return Evaluate(candidate, row(0), row(1), row(2), row(3), lower, upper); });
}

int BattleLayoutDirectory::Count(const Occupancy& layout, int startIndex, int length) {
    REPLACEABLE(Count, layout, startIndex, length);
    int occupied = 0;
    for (int i = 0; i < length; ++i) occupied += layout[startIndex + i];
    return occupied;
}

int BattleLayoutDirectory::Evaluate(const std::string& candidate, int lowerFront, int lowerBack, int upperFront, int upperBack,
                                    Scores& lower, Scores& upper) {
    REPLACEABLE(Evaluate, candidate, lowerFront, lowerBack, upperFront, upperBack, lower, upper);
    const auto parts = Split(candidate, "_");
    if (parts.count() != 4) return noLayout;
    const int64_t sum = int64_t(Evaluate(parts[1], lowerFront, lowerBack, lower)) + Evaluate(parts[2], upperFront, upperBack, upper);
    return int(std::min<int64_t>(sum, noLayout));
}

int BattleLayoutDirectory::Evaluate(const std::string& bossName, int bossLayoutID, int front, int back, Scores& cache) {
    REPLACEABLE(Evaluate, bossName, bossLayoutID, front, back, cache);
    const auto parts = Split(bossName, "_");
    return parts.count() == 4 && ToInteger(parts[2]) == bossLayoutID ? Evaluate(parts[1], front, back, cache) : noLayout;
}

int BattleLayoutDirectory::Evaluate(const std::string& descriptor, int front, int back, Scores& cache) {
    REPLACEABLE(Evaluate, descriptor, front, back, cache);
    if (cache.contains(descriptor)) return cache[descriptor];
    const auto slots = SlotsOf(descriptor);
    if (!slots) return noLayout;
    int empty = 0;
    for (const auto& [row, offered] : *slots) {
        const int needed = row == 'f' ? front : row == 'b' ? back : front + back;
        if (offered < needed || (row == 's' && front > 0 && back > 0)) return cache[descriptor] = tooFewSlots;
        empty += offered - needed;
    }
    return cache[descriptor] = empty;
}

int BattleLayoutDescriptor::GetMaxSlot() {
    REPLACEABLE(GetMaxSlot);
    const auto slots = SlotsOf(descriptor);
    if (!slots) return 1;
    int sum = 0;
    for (const auto& [row, offered] : *slots) sum += offered;
    return sum;
}

std::string BattleBackgroundDirectory::SelectBackround() {
    REPLACEABLE(SelectBackround);
    if (names.empty()) throw Error("there is no background to choose from");
    return names[Random::Range(0, names.count())];
}

}
