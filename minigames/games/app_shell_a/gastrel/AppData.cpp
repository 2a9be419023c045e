#include "minigames/games/app_shell_a/gastrel/AppData.h"
#include "engine/math/random.h"

DESCRIBE(GastrelEnter::LanguageType) { VALUES(Chinese, English) }
DESCRIBE(GastrelEnter::AppData) {
    FIELDS(first, firstMain, languageType, systemLanguage, id, nickName, avatarUrl, moneyNum, redPacketNum, nowPlayerId, lockPlayerBool)
    FIELDS(nowDimianId, lockDimianBool, lv, atk, maxbloodVolume, volume, isEffectOn, isMusicOn, isVibration, lv_Id, lv_Id_Id, maxLv)
    FIELDS(isTutialDailyBonus, myTime, yesDay, dayHaveOk, signInBool, airIds, quickRate, des, curMaxTankLevel, curTankCount)
    FIELDS(behaviorPathList, automaticTime)
    METHODS(SaveData, GetMergeCreateLev)
    GETTER(instance, &Self::Shared)
    GETTER(Instance, &Self::Shared)
}

namespace GastrelEnter {

// An older or damaged record, or one that another game once kept under this key, may name what there isn't.
void AppData::Loaded() {
    const AppData fresh;
    auto complete = [](auto& list, auto& whole) {
        while (list.count() < whole.count()) list.Add(whole[list.count()]);
    };
    complete(airIds, fresh.airIds);
    for (auto owned : {&AppData::lockPlayerBool, &AppData::lockDimianBool, &AppData::dayHaveOk}) {
        complete(this->*owned, fresh.*owned);
        (this->*owned).resize((fresh.*owned).size());
    }
    if (nowPlayerId < 0 || nowPlayerId >= lockPlayerBool.count()) nowPlayerId = 0;
    if (nowDimianId < 0 || nowDimianId >= lockDimianBool.count()) nowDimianId = 0;
    if (yesDay < 0 || yesDay >= dayHaveOk.count()) yesDay = 0;
    if (airIds.count() > MostSlots) airIds.resize(MostSlots);
    curTankCount = Clamp(curTankCount, 0, std::max(curMaxTankLevel, 0));
    maxLv = 111;
}

int AppData::GetMergeCreateLev() const { return Random::Range(std::max(curMaxTankLevel - 7, 1), std::max(curMaxTankLevel - 4, 1) + 1); }

}
