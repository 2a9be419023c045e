#include "minigames/games/app_shell_a/torvenik/AppData.h"
#include "engine/draw/assets/phrases.h"

DESCRIBE(TorvenikEnter::LanguageType) { VALUES(Chinese, English) }
DESCRIBE(TorvenikEnter::TryType) { VALUES(No, Hero, Weapon, Effect) }
DESCRIBE(TorvenikEnter::AppData) {
    FIELDS(first, firstMain, languageType, id, nickName, avatarUrl, moneyNum, atk, maxbloodVolume, firstGame, atkLv, hpLv, offLineLv)
    FIELDS(beginSwitchTime, switchTime, volume, isEffectOn, isMusicOn, isVibration, lv_Id, killNum, totaldamage, myTime, yesDay, yesDayAll)
    FIELDS(dayHaveOk, signInBool, maxBool, nowPlayerId, lockPlayerBool, tailId, unLockTailBool, unLockScenesBool, scenesLevelAll)
    FIELDS(grasslandBoss, snowBoss, OfficeBoss, scenesLevelOK, unLockWeaponBool, weaponId, teaching, teachingBool, haveInterBool, tryType)
    FIELDS(tryId, adNum, useTryBool, fourBool, rewardNum, stopClickNum, stopClickIn)
    METHODS(SaveData)
    GETTER(instance, &Self::Shared)
}

namespace TorvenikEnter {

// An older record may lack entries, or name what there isn't.
void AppData::Loaded() {
    const AppData fresh;
    auto complete = [&](auto... lists) {
        (..., [&](auto list) {
            for (int i = (this->*list).count(); i < (fresh.*list).count(); ++i) (this->*list).Add((fresh.*list)[i]);
            (this->*list).resize((fresh.*list).size());
        }(lists));
    };
    complete(&AppData::dayHaveOk, &AppData::lockPlayerBool, &AppData::unLockTailBool, &AppData::unLockWeaponBool,
             &AppData::unLockScenesBool, &AppData::scenesLevelAll, &AppData::scenesLevelOK);
    auto known = [](int& index, const auto& list) {
        if (index < 0 || index >= list.count()) index = 0;
    };
    known(yesDay, dayHaveOk);
    known(nowPlayerId, lockPlayerBool);
    known(tailId, unLockTailBool);
    known(weaponId, unLockWeaponBool);
    if (tryType != TryType::No) known(tryId, tryType == TryType::Weapon ? unLockWeaponBool : lockPlayerBool);
    if (!(maxbloodVolume >= 1)) maxbloodVolume = fresh.maxbloodVolume;
}

bool AppData::English() const { return languageType != LanguageType::Chinese || !ChineseIsRead(); }

}
