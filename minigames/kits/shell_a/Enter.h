#pragma once
#include "minigames/kits/shell_a/Copy.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

namespace shella {

// Stands on the root of a game's level template, and hears the level's number before anything starts.
class LevelEnter : public Component {
public:
    // Of the actions it keeps "Close" and "Reset". False: there is no such level.
    virtual bool Init(int levelId, const kits::ActionTable& btnNames) = 0;
};

// The entry of a game on this shell: loads its template and hands over the level. Each result that the game tells is sent.
//
//     class TorvenikEnter : public shella::Enter, public tq::Singleton<TorvenikEnter> { FinishValues …; EndPlay …; };
class Enter : public kits::LoggingEntry {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true, copy().wonLine); }

protected:
    Enter() { tellsEach = true; }
    Copy& copy() const { return Copy::Of(*this); }
    void TearDown() override;
};

}
