#pragma once
#include "minigames/games/action/pembrovi/LevelEnter.h"
#include "minigames/kits/small/Entries.h"

namespace DezoroRevo::Pembrovi {

// Eat smaller fish and grow, until the level's target is reached or a bigger one has eaten you.
class PembroviEnter : public kits::LoggingEntry, public tq::Singleton<PembroviEnter> {
public:
    Ref<LevelEnter> _levelEnter;  // the standing level: opened again, it starts anew without loading

    PembroviEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Close() override;
    void Win();

protected:
    void EndPlay() override;
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 51}; }

private:
    void BeginLevel();
};

}
