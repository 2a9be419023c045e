// When each entry of a report plays, as its episodes predict.
#include "engine/core/clock.h"
#include "framework/battle/player/BattlePlayer.h"

namespace Dravo::Battle {

void BattlePlayer::SetNeedSaveTimeDataDic(bool value) {
    REPLACEABLE(SetNeedSaveTimeDataDic, value);
    needSaveTimeDataDic = value;
}

void BattlePlayer::ExecuteBattleDuration() {
    REPLACEABLE(ExecuteBattleDuration);
    List<BattleReportTimeData> records;
    double time = 0;
    for (auto& episode : Episodes(prelude)) time += episode->GetDuration();
    for (auto& episode : Episodes(episodes)) {
        const double start = std::nearbyint(time * 100) / 100, duration = episode->GetDuration();
        time += duration;
        if (duration > 0) records.Add({episode->reportIndex, start, time});
    }
    for (auto& episode : Episodes(postlude)) time += episode->GetDuration();
    reportTimeDataDic[battleStageType] = std::move(records);
    battlePredictTimes[battleStageType] = time;
}

double BattlePlayer::GetBattlePredictTime(int stageType) {
    REPLACEABLE(GetBattlePredictTime, stageType);
    return battlePredictTimes.contains(stageType) ? battlePredictTimes[stageType] : 0;
}

double BattlePlayer::GetTimeByTargetReportIndex(int stageType, int reportIndex) {
    REPLACEABLE(GetTimeByTargetReportIndex, stageType, reportIndex);
    if (!reportTimeDataDic.contains(stageType)) return 0;
    const auto& records = reportTimeDataDic[stageType];
    for (auto& record : records)
        if (record.reportIndex == reportIndex) return record.startTime;
    return !records.empty() && records.Last().reportIndex < reportIndex ? records.Last().startTime : 0;
}

int BattlePlayer::GetReportIndexByTime(int stageType, double targetTime) {
    REPLACEABLE(GetReportIndexByTime, stageType, targetTime);
    if (!reportTimeDataDic.contains(stageType)) return 0;
    for (auto& record : reportTimeDataDic[stageType])
        if (record.startTime <= targetTime && targetTime < record.endTime) return record.reportIndex;
    return 0;
}

void BattlePlayer::WriteRealTimeData(Text res, double duration, double start, double end, Text typeName, int reportIndex) {
    REPLACEABLE(WriteRealTimeData, res, duration, start, end, typeName, reportIndex);
    realTimeDataOutPut += Format("{}\t{}\t{}\t{}\t{}\t{}\n", res, duration, start, end, typeName, reportIndex);
}

void BattlePlayer::ClearMultipleBattleDatas() {
    REPLACEABLE(ClearMultipleBattleDatas);
    battlePredictTimes.clear();
    reportTimeDataDic.clear();
}

double BattlePlayer::GetBttaleTime() {
    REPLACEABLE(GetBttaleTime);
    return Time::appTime() - startTime;
}

}
