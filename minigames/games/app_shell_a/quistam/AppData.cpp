#include "minigames/games/app_shell_a/quistam/AppData.h"
#include "engine/data/codec.h"
#include "engine/device/app.h"
#include "minigames/games/app_shell_a/quistam/Player.h"

DESCRIBE(QuistamEnter::GuideId) { VALUES(None, BuyTankBtn, SynthesisTank, StartBtn) }
DESCRIBE(QuistamEnter::SceneBuildInfo) { FIELDS(sceneInfos) }
DESCRIBE(QuistamEnter::AppData) {
    FIELDS(nickName, deviceID, headId, volume, isEffectOn, isMusicOn, airIds, tankIds, curMaxTankLevel, curTank, averageProfit, playerLevel)
    FIELDS(curLevelExp, quickRate, curQuickTime, tankProfitRate, ProfitRateTime, airdropCount, coinRatesDic, growth1, growth2, coinCount)
    FIELDS(diamonds, reliveCoin, curTime, outTime, outSpanTime, maxOutSpanTime, beginSwitchTime, endSwitchTime, switchTime, totalTime)
    FIELDS(curEveryDayCoinTime, attributeTeach, CurrentPoint, MaxPoint, _index, isKillTeach, isDrumTeach, teachNum, passNum, GunLock,
           isLock)
    FIELDS(adLock, tableLock, skinID, nowPlayerID, dressDanceCd, completeGuids, maskGot, maskIndex, bossKill, savePeople, headNum, killNum)
    FIELDS(lockNum, takeDice, takeHarm, adNum, loginNum, daliyNum, isGot, freeBtnBool, tableNum, Multiple, DiceNum, DiceStartIndex)
    FIELDS(NowProgressNum, TotalProgressNum, MultiplyNum, diceNum, Hammer, KeyNum, isGetKey, SceneList, LockInfo, LockSceneIndex)
    FIELDS(rankIndex, collectNum, successNum, curMinTankLevel, curTankExp, isStartTeach, gailv, index2, scenesId, myTime, yesDay,
           nowDayHave)
    ALIAS(isShock, isVibration)
    METHODS(Init, SaveData, TimInterval)
    GETTER(Instance, &Self::Shared)
}

namespace QuistamEnter {

DynamicData& DynamicData::Instance() {
    static DynamicData one;
    static const AtStage stopped(Stage::Stopped, [] { one = {}; });
    return one;
}

AppData::AppData() {
    for (int gun = 1; gun <= 50; ++gun) coinRatesDic[gun] = 0;
}

// The prices have a record of their own. An older one of either may lack entries.
void AppData::Loaded() {
    if (const auto rates = tq::StoredRecord<std::map<int, int>>(shella::SavedText("QuistamEnter.CoinRatesData")))
        for (auto& [gun, bought] : *rates) coinRatesDic[gun] = bought;
    maskGot.resize(Tasks);
    curTank = std::max(curTank, 1);
    Init();
}

void AppData::Init() {
    if (deviceID == "-1") deviceID = Device::id();
    if (nickName == "-1") nickName = "玩家_" + Guid().substr(0, 5);
    if (headId == -1) headId = Random::Range(0, 15);
    MeasureAway();
}

void AppData::MeasureAway() {
    const uint64_t unpaid = outSpanTime;
    outSpanTime = std::max(TimInterval(), unpaid);
    outTime = 0;
}

void AppData::SaveData() {
    if (auto player = Player::instance) _index = player->_index;
    outTime = shella::Utils::GetDateTime();
}

uint64_t AppData::TimInterval() {
    curTime = beginSwitchTime = shella::Utils::GetDateTime();
    if (!outTime) return outSpanTime;
    outSpanTime = curTime > outTime ? curTime - outTime : 0;  // the clock may have been set back
    totalTime -= float(outSpanTime);
    curEveryDayCoinTime += float(outSpanTime);
    return outSpanTime;
}

int AppData::TaskCount(int task) const {
    const int counts[] = {bossKill, savePeople, headNum, killNum, lockNum, takeDice, takeHarm, adNum};
    return counts[task];
}

}
