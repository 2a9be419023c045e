#include "framework/main/utility/TSControllerManeger.h"
#include "engine/core/begins-anew.h"

DESCRIBE(Dravo::Script::TSControllerManeger) {
    VIEWS(Instance)
    STATE(originTimeScale, hasSaveOnce, playableEndTime, originTrackTimeScale)
    METHODS(SetTimeScaleByGame, GetTimeScale, GetOriginTimeScale, ResetTimeScale, SetTimeScaleByTimelineTrack, TimeScaleIsEquals,
            ResetSaveTimeScale, ResetTimeScaleTrack)
}
DESCRIBE(Dravo::Script::HeroLineupResolve::Hero) { FIELDS(id, cflag) }
DESCRIBE(Dravo::Script::HeroLineupResolve::Condition) { FIELDS(qualifyType, qualifyNumber) }
DESCRIBE(Dravo::Script::HeroLineupResolve) {
    FIELDS(heroList, condList, FinalConditionMask, finalCon)
    METHODS(AddCondition, AddHero, Resolve, GetFinalConditionResult)
}

namespace Dravo::Script {

// ---- the time scale --------------------------------------------------------------------------------------------------------------------

static std::shared_ptr<TSControllerManeger> instance;
static const BeginsAnew theController(instance);

std::shared_ptr<TSControllerManeger> TSControllerManeger::Instance() {
    if (!instance) instance = std::make_shared<TSControllerManeger>();
    return instance;
}

void TSControllerManeger::SetTimeScaleByGame(float timeScale) {
    REPLACEABLE(SetTimeScaleByGame, timeScale);
    if (!hasSaveOnce) Time::timeScale(timeScale);
    originTimeScale = timeScale;
}
float TSControllerManeger::GetTimeScale() {
    REPLACEABLE(GetTimeScale);
    return Time::timeScale();
}
float TSControllerManeger::GetOriginTimeScale() {
    REPLACEABLE(GetOriginTimeScale);
    return originTimeScale;
}
void TSControllerManeger::ResetTimeScale() {
    REPLACEABLE(ResetTimeScale);
    originTrackTimeScale = originTimeScale = 1;
    Time::timeScale(1);
    hasSaveOnce = false;
}
void TSControllerManeger::SetTimeScaleByTimelineTrack(float offsetTimeScale, double endTime) {
    REPLACEABLE(SetTimeScaleByTimelineTrack, offsetTimeScale, endTime);
    originTrackTimeScale = originTimeScale;
    Time::timeScale(originTimeScale * offsetTimeScale);
    playableEndTime = endTime;
    hasSaveOnce = true;
}
bool TSControllerManeger::TimeScaleIsEquals() {
    REPLACEABLE(TimeScaleIsEquals);
    LogOrdinaryError(Format("--------->{}         {}", Time::timeScale(), originTrackTimeScale));
    return Time::timeScale() == originTrackTimeScale;
}
void TSControllerManeger::ResetSaveTimeScale() {
    REPLACEABLE(ResetSaveTimeScale);
    hasSaveOnce = false;
    Time::timeScale(originTimeScale);
    playableEndTime = 0;
    originTrackTimeScale = 1;
}
void TSControllerManeger::ResetTimeScaleTrack(double endTime, float offset) {
    REPLACEABLE(ResetTimeScaleTrack, endTime, offset);
    if (Time::timeScale() == originTrackTimeScale * offset && playableEndTime > 0 && playableEndTime > endTime - 0.002f)
        ResetSaveTimeScale();
}

// ---- line-ups -----------------------------------------------------------------------------------------------------------------------

void HeroLineupResolve::AddCondition(int type, int num) {
    REPLACEABLE(AddCondition, type, num);
    condList.Add({type, num});
}

void HeroLineupResolve::AddHero(int id, int faction, int classes, int star) {
    REPLACEABLE(AddHero, id, faction, classes, star);
    uint32_t met = 0;
    for (int i = 0; i < std::min(condList.count(), 32); ++i) {
        const auto [type, number] = condList[i];
        if ((type == 1 && faction == number) || (type == 2 && classes == number) || (type == 3 && star >= number)) met |= 1u << i;
    }
    heroList.Add({id, met});
}

Value HeroLineupResolve::Resolve(int n) {
    REPLACEABLE(Resolve, n);
    const int conditions = std::min(condList.count(), 32);
    FinalConditionMask = finalCon = conditions == 32 ? ~0u : (1u << conditions) - 1;
    Search search{std::vector<bool>(heroList.size())};
    if (!Recursive(search, FinalConditionMask, n)) return {};
    for (size_t i = 0; i < heroList.size() && search.result.count() < n; ++i)
        if (!search.selected[i]) search.result.Add(heroList[i].id);
    return search.result;
}

// The first hero who meets an open condition and leaves the rest solvable. What failed once with the same open conditions and
// places fails again, since nobody selected so far meets an open one; without that memory 100 heroes would freeze the game.
bool HeroLineupResolve::Recursive(Search& search, uint32_t open, int places) {
    auto& [selected, result, failed] = search;
    if (open == 0) return true;
    if (places <= 0) return false;
    if (auto known = failed.find({open, places}); known != failed.end()) {
        finalCon = known->second;
        return false;
    }
    for (size_t i = 0; i < heroList.size(); ++i) {
        if (selected[i] || !(heroList[i].cflag & open)) continue;
        finalCon = open & ~heroList[i].cflag;
        selected[i] = true;
        if (Recursive(search, finalCon, places - 1)) {
            result.Add(heroList[i].id);
            return true;
        }
        selected[i] = false;
    }
    failed[{open, places}] = finalCon;
    return false;
}

List<int> HeroLineupResolve::GetFinalConditionResult() {
    REPLACEABLE(GetFinalConditionResult);
    List<int> open;
    for (int i = 0; i < 32; ++i)
        if (finalCon >> i & 1) open.Add(i);
    return open;
}

}
