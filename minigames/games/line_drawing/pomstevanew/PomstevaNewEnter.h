#pragma once
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/starter/LevelEnter.h"

// PomstevaNew: the player draws a line for a herd of pigs. Gates on the way add to their number or take from it, and at its end
// they fight the monsters.
namespace PomstevaNew {
using namespace engine;

struct GameDataDemo {
    int64_t gold = 0, score = 0;
};

// The game's entry object. It loads what all levels share, and then the level.
class PomstevaNewEnter : public kits::LoggingEntry, public tq::Singleton<PomstevaNewEnter> {
public:
    kits::ActionTable btnLables;               // for the developers' panel
    std::shared_ptr<GameDataDemo> originData;  // the game stores nothing yet

    PomstevaNewEnter() { levelId = -1; }
    bool isFail() const { return open() && finished(); }  // the level has its result, be it a loss or a win

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Success() { Report(true, "Success"); }

private:
    List<Value> FinishValues(bool won) const override { return {won, levelId}; }
};

// The root of what all levels share, with the developers' panel, which the content keeps hidden.
class PomstevaNewLevelEnter : public starter::LevelEnter {
public:
    void Chongzhi() { DestroyNow(object); }
};

// Shows "Level" and the number that ends the name of its level's template.
class TitleMng : public Component {
public:
    Ref<Text> titleText;
    void OnEnable() override;
};

}
