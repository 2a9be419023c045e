#pragma once
#include "minigames/games/casual/kembelvastro/MainManager.h"
#include "minigames/kits/small/Entries.h"

namespace KemBelvastro {

// The entry of the game in which one drawn line becomes a body that carries, blocks or shelters.
class tqKemBelvastroEnter : public kits::LoggingEntry, public tq::Singleton<tqKemBelvastroEnter> {
public:
    tqKemBelvastroEnter() { levelId = 1; }

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish() { Report(true, "Finish"); }

protected:
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return {won, 0}; }
};

// The root of a level: counts down once the line is released.
class Level : public Component {
public:
    Ref<Template> Main;  // of the main manager
    LevelStruct _levelStruct;
    int levelId = 0;
    Callback<void()> ResetCallBack;  // loads the level again

    void Start() override;
    void OnDestroy() override;
    void ResetLevel();
    void Tick();

private:
    void LevelStart(Value) { CallEvery("Tick", 0, 1); }
};

}

// Where content and scripts look for the classes.
namespace KemBelvastro::Script {
using KemBelvastro::tqKemBelvastroEnter;
namespace Level {
using KemBelvastro::Level, KemBelvastro::LevelData, KemBelvastro::LevelStruct;
}
}
