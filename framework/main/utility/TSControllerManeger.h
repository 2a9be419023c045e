#pragma once
#include "engine/core/describe.h"

namespace Dravo::Script {
using namespace engine;

// Shares the time scale between the game, which sets the playing speed, and timeline clips that slow time down for their length.
class TSControllerManeger : public std::enable_shared_from_this<TSControllerManeger> {
public:
    float originTimeScale = 1;       // the game's own speed
    bool hasSaveOnce = false;        // a clip's scale is in force …
    double playableEndTime = 0;      // … until then, on its timeline's clock
    float originTrackTimeScale = 1;  // the game's speed when it began

    static std::shared_ptr<TSControllerManeger> Instance();
    void SetTimeScaleByGame(float timeScale);
    float GetTimeScale();
    float GetOriginTimeScale();
    void ResetTimeScale();
    void SetTimeScaleByTimelineTrack(float offsetTimeScale, double endTime);
    bool TimeScaleIsEquals();
    void ResetSaveTimeScale();
    void ResetTimeScaleTrack(double endTime, float offset);
};

// Can these heroes fill a line-up that meets all conditions, and who goes? Conditions come first, then heroes.
class HeroLineupResolve : public std::enable_shared_from_this<HeroLineupResolve> {
public:
    struct Hero {
        int id = 0;
        uint32_t cflag = 0;  // a bit for each condition that it meets
    };
    struct Condition {
        int qualifyType = 0, qualifyNumber = 0;  // the type: 1 faction, 2 class, 3 least stars
    };
    List<Hero> heroList;
    List<Condition> condList;                       // at most 32
    uint32_t FinalConditionMask = 0, finalCon = 0;  // all of them; those still open in the last attempt

    void AddCondition(int type, int num);
    void AddHero(int id, int faction, int classes, int star);
    Value Resolve(int n);  // a list of ids; none: it can't be done
    List<int> GetFinalConditionResult();

private:
    struct Search {
        std::vector<bool> selected;
        List<int> result;
        std::map<std::pair<uint32_t, int>, uint32_t> failed;  // by open conditions and places: the `finalCon` that was left
    };
    bool Recursive(Search& search, uint32_t open, int places);
};

}
