#pragma once
#include "minigames/kits/small/Entries.h"

// FaNuw: waves of monsters walk at a castle, whose crossbow, soldiers, grenades and flame bottles hold them off.
namespace tqFaNuwEnter {
using namespace engine;

// The game's entry object. One template holds all levels; which one is played stands in GlobalValue::levelPlaying.
class FaNuwEnter : public kits::LoggingEntry, public tq::Singleton<FaNuwEnter> {
public:
    bool manyFingers() const override { return true; }  // one moves, the other aims
    bool hasPauseScreen() const override { return true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Pause() override;
    void Resume() override;
    void Finish() { Report(true, "Finish"); }  // the level is won

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return {won, 0}; }
};

}
