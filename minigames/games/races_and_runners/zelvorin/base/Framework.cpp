/*
 * Shortens big numbers for display, and passes the frame update on to registered objects that are
 * no components.
 */
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

DESCRIBE(ZelvorinEnter::UpdataMgr, engine::Component) { STATICS(Instance) }

namespace ZelvorinEnter {

// Two decimals below 10, one from there on: 1234 becomes "1.23k".
static std::string Shortened(float x, const char* unit) { return Fill(x >= 10 ? "{0:N1}{1}" : "{0:N2}{1}", x, unit); }

// Widened before the minus, since the smallest int has no positive counterpart in an int.
std::string Common::ConvertIntToString(int n) { return n < 0 ? "-" + ConvertLongToString(-int64_t(n)) : ConvertLongToString(n); }

std::string Common::ConvertLongToString(int64_t n) {
    constexpr std::pair<double, const char*> Units[] = {{1e18, "ab"}, {1e15, "aa"}, {1e12, "t"}, {1e9, "b"}, {1e6, "m"}, {1e3, "k"}};
    if (n < 0) return "负数";
    // Largest unit first, so the first that fits is the right one.
    for (auto [size, name] : Units)
        if (double(n) >= size) return Shortened(float(double(n) / size), name);
    return std::to_string(n);
}

int Common::GetHeightestLevelNumber(int gradeType) { return gradeType >= 1 && gradeType <= 4 ? gradeType : 0; }

void UpdataMgr::Rigist(IUpdate* u) {
    // The first to register in a level creates the component.
    if (!Instance) CreateObject("UpdataMgr", LevelRoot())->AddComponent<UpdataMgr>();
    Instance->lists.Add(u);
}

void UpdataMgr::Remove(IUpdate* u) {
    if (Instance) Instance->lists.Remove(u);
}

void UpdataMgr::Update() {
    for (int i = 0; i < lists.count(); ++i) lists[i]->Update();  // also those that join meanwhile
}

}
