#pragma once
#include "minigames/kits/small/Entries.h"

// A figure rides along the line that the player draws for it, hanging from a handle, past obstacles to its goal.
// Three games have these rules and classes, each with levels and a country of its own.
namespace Cressaly {
using namespace engine;

// What the three entries have in common.
class Entry : public kits::WorldEntry {
public:
    std::string PathOf(const std::string& asset) const { return Format("dezororevo/{}/{}.prefab", folder_, asset); }
    std::string Caption(int level) const;

protected:
    explicit Entry(const char* folder, int levelWord = 0) : folder_(folder), levelWord_(levelWord) {}
    List<std::string> Paths() const override;
    void Furnish(const Assets& assets) override;

private:
    const char* folder_;  // of this game's assets
    int levelWord_;       // the number of the main game's text in its caption; 0: "Level"
};

class CressalyEnter : public Entry, public tq::Singleton<CressalyEnter> {
public:
    CressalyEnter() : Entry("cressaly") {}
};

}

namespace PexCressaly {

class CressalyEnter : public Cressaly::Entry, public tq::Singleton<CressalyEnter> {
public:
    CressalyEnter() : Entry("pexcressaly", 3014) {}
};

}

namespace VuVantorius {

class VuVantoriusEnter : public Cressaly::Entry, public tq::Singleton<VuVantoriusEnter> {
public:
    VuVantoriusEnter() : Entry("vuvantorius", 7706) {}
};

}
