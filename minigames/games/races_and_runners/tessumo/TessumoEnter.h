#pragma once
#include "engine/draw/lighting.h"
#include "minigames/kits/race/Utilities.h"
#include "minigames/kits/small/Entries.h"

// Tessumo: a car race. The player draws the frame that holds axles and seat together, with a little ink.
namespace Tessumo {
using namespace engine;

// A level's cars: top speeds, the force that breaks a joint of the player's frame, and the ink, half a unit of stroke each.
struct CSVABData {
    int Level = 0, PlayerSpeed = 0, EnemySpeed = 0, BreakForce = 0, CarCount = 0;
};
class CSVDataLoader : public race::LevelTable<CSVDataLoader, CSVABData> {
public:
    using CSVABData = Tessumo::CSVABData;
};

class TessumoEnter : public kits::LoggingEntry, public tq::Singleton<TessumoEnter> {
public:
    int levelNum = 0;
    Color oriColor;  // the host's settings, which the session's end puts back
    AmbientMode oriAmbientMode = AmbientMode::Skybox;
    int oriDefaultSolverIterations = 0;
    List<bool> layerCollisons;  // of the pairs that pass through each other in a level

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // not once the race is won
    void Resume() override;
    void NextLevel();
    void Fail() override;
    void Tell(bool won) { Report(won, "", State()); }  // the result; the state stays as it was
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 50}; }
};

}
