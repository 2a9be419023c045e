#pragma once
#include "minigames/games/races_and_runners/zelvorin/base/Tables.h"

// What outlives a level, and the app: progress, upgrades and money. All of it lies in the engine's preferences.
namespace ZelvorinEnter {

// ---- how it is written -----------------------------------------------------------------------------------------------------------------

constexpr Date EarliestDate{.year = 1};
Date StoredTime(std::string_view key, const Date& otherwise = EarliestDate);  // to the second
Date StoredTimeOrNow(std::string_view key);                                   // where there is none, now is stored
void StoreTime(std::string_view key, const Date& time);
double SecondsSince(const Date& time);  // below 0 when the clock was set back
bool IsBeforeToday(const Date& time);   // by the calendar

// Numbers with a value each, in the order in which they came: "4:1, 1;4, 1;". The one before the colon was chosen last.
struct StoredMarks {
    int chosen = 0;
    List<std::pair<int, int>> entries;

    int* Find(int id);
    bool Add(int id, int value);         // false: it is there
    void Read(const std::string& text);  // adds to what is there; what is no number is left out
    std::string Text(const char* entry = "{0}, {1};", bool withChosen = true) const;
};

// ---- progress --------------------------------------------------------------------------------------------------------------------------

class GameMgr : public Singleton<GameMgr> {
public:
    static constexpr const char *Key_curLevel = "Key_curLevel", *Key_HeightestLevel = "Key_Zelvoring_HeightestLevel";
    static constexpr const char *Key_curRank = "Key_Zelvoring_curRank", *Key_CurGameType = "Key_Zelvoring_CurGameType";
    bool isPlaying = false;  // a run is on, and not paused
    Event<> onStartGame;
    int curLevel = 1;

    int HeightestLevel() const;
    int CurRank() const;  // the best floor of this level
    bool IsOpenTest() const { return _isOpenTest; }
    int CurGameType() { return _curGameType = 1; }
    void CurGameType(int v);
    void LoadingDta(int index, bool isOpenTest);  // true: the host's level is played, else the one that was reached
    void StartPlayerGame();
    void AddCurLevel();  // nothing for a level that was won before
    void SetCurRank(int curRank);
    void SetCurLevel(int level);
    bool JudgePassCurLevel() const { return curLevel >= _heightestLevel; }
    int ReturnInfoId() const { return _curGameType ? curLevel : 0; }  // the row of the stage table

private:
    int _heightestLevel = 1, _curRank = 1, _curGameType = 1;
    bool _isOpenTest = false;
};

// Game time of the run: pauses don't count. 0 only waits for the end of one.
Wait Played(double seconds);

// Counters and moments. The stored ones are read and written each time.
class GameNodeMgr : public Singleton<GameNodeMgr> {
public:
    static constexpr const char *GoldEaringDayValue = "Key_Zelvoring_GoldEaringDayValue", *EnterMapTimesKey = "Key_Zelvoring_EnterMapTimes";
    static constexpr const char *DieWithMonster = "Key_Zelvoring_DieWithMonster", *FirstLevelKey = "Key_Zelvoring_FirstLevel";
    static constexpr const char *SignInFreeSkinTime = "Key_Zelvoring_NewSignInFreeSkinTime", *FirstEnter = "Key_Zelvoring_FirstEnterGame";
    static constexpr const char* FreeSkinShowTimes = "Key_Zelvoring_NewFreeSkinShowTimes";
    static constexpr int intitalTime = 180;  // seconds between two offers of a skin
    int FailureNumber = 0, VictoryNumber = 0, ResultNumber_Buff = 0, PlayGameTimes = 0;
    std::optional<Date> OnTrialTime;  // the last offer

    Date OffLineTime() const { return StoredTimeOrNow(GoldEaringDayValue); }  // since when idle gold gathers
    void OffLineTime(const Date& v) { StoreTime(GoldEaringDayValue, v); }
    Date LastSignInTime() const { return StoredTimeOrNow(SignInFreeSkinTime); }  // the first start of the game
    void LastSignInTime(const Date& v) { StoreTime(SignInFreeSkinTime, v); }
    int EnterMapTimes() const;
    void EnterMapTimes(int v);
    int DieWithMonsterNumber() const;
    void DieWithMonsterNumber(int v);
    int FirstLevel() const;
    void FirstLevel(int v);
    int FirstEnterGame() const;
    void FirstEnterGame(int v);
    int NewFreeSkinTimes() const;
    void NewFreeSkinTimes(int v);
    bool IsFullIntitalTime() const { return !OnTrialTime || SecondsSince(*OnTrialTime) >= intitalTime; }
};

// The three upgrades. Who levels up pays and minds the end of the table: see IsFull.
class PlayerDataMgr : public Singleton<PlayerDataMgr> {
public:
    static constexpr const char *Key_CurHpLevel = "Key_CurHpLevel", *Key_CurDamageLevel = "Key_CurDamageLevel";
    static constexpr const char* Key_CurCoinLevel = "Key_CurCoinLevel";
    int curHpLevel = 1, curDamageLevel = 1, curCoinLevel = 1;

    void LoadPlayerData();
    int CurHealthLevel() const { return curHpLevel; }
    int CurDamageLevel() const { return curDamageLevel; }
    int CurCoinLevel() const { return curCoinLevel; }

    float GetHpByLevel(int level) const { return HpRow(level).hp; }
    float GetCurHp() const { return GetHpByLevel(curHpLevel); }
    std::string GetCurHpMessage() const { return HpRow(curHpLevel).message; }
    int GetLevelUpHpNeedCoin() const { return HpRow(curHpLevel).spend; }
    bool IsFullHpCheck() const { return curHpLevel >= Tables()->healthValueConfig->GetCount(); }

    const DamageGrowthInfo& GetDamageGrowthInfo(int level) const { return Tables()->damageGrowthConfig->Row(level); }
    int GetCurDamage() const { return GetDamageGrowthInfo(curDamageLevel).damage; }
    std::string GetCurDamagePercent() const { return GetDamageGrowthInfo(curDamageLevel).message; }
    int GetLevelUpDamageNeedCoin() const { return GetDamageGrowthInfo(curDamageLevel).spend; }
    bool IsFullDamageCheck() const { return curDamageLevel >= Tables()->damageGrowthConfig->GetCount(); }

    int GetMultiplierByLevel() const { return CoinRow().coinIncome; }  // gold an hour
    std::string GetMultiplierPercent() const { return CoinRow().message; }
    int GetLevelUpCoinMultiplierNeedCoin() const { return CoinRow().spend; }
    bool IsFullCoinMultiplierCheck() const { return curCoinLevel >= Tables()->coinInComeGrowthConfig->GetCount(); }

    void LevelUpHealthLevel() {
        ++curHpLevel;
        SavaData();
    }
    void LevelUpDamageLevel() {
        ++curDamageLevel;
        SavaData();
    }
    void LevelUpCoinMultiplier() {
        ++curCoinLevel;
        SavaData();
    }
    void SavaData() const;

private:
    const HealthValueInfo& HpRow(int level) const {
        return Tables()->healthValueConfig->Row(std::min(level, Tables()->healthValueConfig->GetCount()));
    }
    const CoinIncomeGrowthInfo& CoinRow() const { return Tables()->coinInComeGrowthConfig->Row(curCoinLevel); }
};

// ---- money -----------------------------------------------------------------------------------------------------------------------------

enum class CurrencyType { Key, Gold };

class CurrencyMgr : public Singleton<CurrencyMgr> {
public:
    static constexpr const char *Key_Gold = "Key_Zelvoring_GoldNumber", *Key_Key = "Key_Zelvoring_KeyNumber";
    static constexpr int MostKeys = 3;
    Event<> OnRefreshCurrencyAction;

    void LoadingData();
    int GetGold() const { return _gold; }
    int GetKey() const { return _key; }
    void AddCurrency(CurrencyType type, int num);
    bool SpendCurrency(CurrencyType type, int num);  // false: there isn't so much

private:
    int _gold = 0, _key = 0;
};

class ExpendMgr : public Singleton<ExpendMgr> {
public:
    bool Buy(CurrencyType type, int num) { return CurrencyMgr::Instance().SpendCurrency(type, num); }
};

}
