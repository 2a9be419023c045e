#pragma once
#include "minigames/kits/shell_a/SavedData.h"

namespace TorvenikEnter {
using namespace engine;

enum class LanguageType { Chinese, English };
enum class TryType { No, Hero, Weapon, Effect };

// The player's progress and settings, which outlive the app.
struct AppData : shella::SavedData<AppData>, shella::Switches {
    static constexpr const char* Key = "TorvenikEnter.AppData";

    bool first = false, firstMain = true;
    LanguageType languageType = LanguageType::Chinese;
    std::string id = shella::Utils::PlayerId(), nickName, avatarUrl;
    double moneyNum = 0;
    int atk = 1;
    float maxbloodVolume = 2;  // the hero's hearts
    bool firstGame = false;
    int atkLv = 0, hpLv = 0, offLineLv = 0;  // the three upgrades
    std::string beginSwitchTime;             // when the app was left last
    uint64_t switchTime = 0;                 // seconds away since the last offline reward
    int lv_Id = 1;                           // the level within its world
    int killNum = 0, totaldamage = 0;
    std::string myTime = "myTime";  // the day when the sign-in was last moved on
    int yesDay = 0, yesDayAll = 0;  // today in its cycle, and how often it has moved
    List<bool> dayHaveOk = List<bool>(6, false);
    bool signInBool = false, maxBool = false;  // the latter: the first cycle is over
    int nowPlayerId = 0, tailId = 0, weaponId = 0;
    List<bool> lockPlayerBool = List<bool>(6, true), unLockTailBool = List<bool>(6, true), unLockWeaponBool = List<bool>(5, true);  // owned
    List<bool> unLockScenesBool{true, false, false, false};
    List<int> scenesLevelAll{60, 60, 60, 60}, scenesLevelOK{60, 60, 60, 60};  // levels of each world, and those cleared
    List<int> grasslandBoss{10, 20}, snowBoss{10, 20}, OfficeBoss{10, 20};
    int teaching = 1;          // 1 to 3: a tutorial level
    bool teachingBool = true;  // the tutorial is over
    bool haveInterBool = false;
    TryType tryType = TryType::No;  // what an advert lends for a level
    int tryId = 0, adNum = 0;
    bool useTryBool = false, fourBool = false;
    float rewardNum = 0;  // per cent of the next reward
    int stopClickNum = 0, stopClickIn = 2;

    void Loaded();
    bool English() const;  // set, or Chinese isn't read here
    bool WorldComplete(int world) const { return scenesLevelOK[world] >= scenesLevelAll[world]; }
};

}
