#include "minigames/games/app_shell_a/quistam/AppData.h"
#include "engine/data/codec.h"
#include "engine/device/app.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/kits/shell_a/SavedData.h"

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
    ALIAS("isShock", isVibration)
    METHODS(SaveData, TimInterval)
}

namespace QuistamEnter {

template<class T> static T& UntilTheEngineStops() {
    static std::unique_ptr<T> one;
    static const AtStage stopped(Stage::Stopped, [] { one = nullptr; });
    if (!one) one = std::make_unique<T>();
    return *one;
}
AppData& AppData::Instance() { return UntilTheEngineStops<AppData>(); }
DynamicData& DynamicData::Instance() { return UntilTheEngineStops<DynamicData>(); }

AppData::AppData() : nickName("玩家_" + Guid().substr(0, 5)), deviceID(Device::id()), headId(Random::Range(0, 15)) {
    for (int gun = 1; gun <= 50; ++gun) coinRatesDic[gun] = 0;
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
