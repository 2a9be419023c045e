#pragma once
#include "engine/core/engine.h"
#include "minigames/kits/shell_a/SavedData.h"

namespace QuistamEnter {
using namespace engine;

enum class GuideId { None, BuyTankBtn, SynthesisTank, StartBtn };

struct SceneBuildInfo {
    List<int> sceneInfos;
};

// The player's progress and settings. A stored record is read at the start, but the game itself writes none: what is earned lasts as
// long as the app runs.
struct AppData : shella::SavedData<AppData>, shella::Switches {
    static constexpr const char* Key = "QuistamEnter.AppData";
    static constexpr int Tasks = 8;

    std::string nickName = "-1", deviceID = "-1";  // until they are drawn
    int headId = -1;
    int rankIndex = 999, collectNum = 0, successNum = 0;

    // The board of guns, which pay while they stand there. A gun is known by its level.
    List<int> airIds{1, -2, -2, -2, -2, -2, -2, -2, -2, -2, -2, -2};  // in each slot
    List<int> tankIds{1};                                             // levels reached so far
    int curMaxTankLevel = 1, curMinTankLevel = 1, curTank = 1;        // the highest, the lowest, and the gun in hand
    int64_t averageProfit = 1;                                        // coins a second
    int playerLevel = 1;
    double curLevelExp = 0, curTankExp = 0;
    float quickRate = 1, curQuickTime = 0;   // guns pay faster for so many seconds
    int tankProfitRate = 1;                  // and more,
    float ProfitRateTime = 0;                // for so many
    int airdropCount = 0;                    // gifts still to come
    List<int> waitingGuns;                   // bought or won, and still without a slot
    std::map<int, int> coinRatesDic;         // how often a gun was bought
    float growth1 = 1.09f, growth2 = 1.22f;  // by which its price then grows: the first gun, the others
    double coinCount = 0, diamonds = 0, reliveCoin = 0;
    uint64_t curTime = 0, outTime = 0;               // seconds: the last look at the clock, and when the app was left
    uint64_t outSpanTime = 0, maxOutSpanTime = 600;  // how long it was away, and how much of that pays
    uint64_t beginSwitchTime = 0, endSwitchTime = 0, switchTime = 0;
    float totalTime = 86400, curEveryDayCoinTime = 0;
    bool attributeTeach = false;  // a new gun's panel has been closed once

    // Levels
    int CurrentPoint = 0, MaxPoint = 0;
    int _index = 0;                               // checkpoints passed in this level
    bool isKillTeach = true, isDrumTeach = true;  // taught already
    bool isStartTeach = true;
    int teachNum = 0, passNum = 0;
    int gailv = 3, index2 = 1, scenesId = 0;

    // Guns and costumes by their row: 1 is owned. A costume that isn't has its price there.
    List<int> GunLock, isLock, adLock, tableLock;  // adLock: adverts watched for it. tableLock: costumes that only the wheel gives
    int skinID = 0, nowPlayerID = 0;
    float dressDanceCd = 7;

    List<GuideId> completeGuids{GuideId::None};
    List<int> maskGot = List<int>(Tasks, 0), maskIndex;  // rewards taken, and the tasks that are listed
    int bossKill = 0, savePeople = 0, headNum = 0, killNum = 0, lockNum = 0, takeDice = 0, takeHarm = 0, adNum = 0;

    int loginNum = 0, daliyNum = 0;  // today in the sign-in, and videos watched today
    bool isGot = false;
    std::string myTime = "myTime";
    int yesDay = 0;
    bool nowDayHave = false;
    bool freeBtnBool = false;        // the wheel's free spin is used up
    int tableNum = 0, Multiple = 0;  // its counted spins, and how often its chests have doubled
    int drawnSlot = -1;              // of a spin that hasn't paid yet: it goes on when the wheel is seen again
    bool drawnCounts = false;        // and may fill a chest

    // The dice board
    int DiceNum = 8, DiceStartIndex = 0, NowProgressNum = 0, TotalProgressNum = 25, MultiplyNum = 1, diceNum = 0;

    // The base: steps done for each piece, which floors are open, and which of their locks
    int Hammer = 0, KeyNum = 0;
    bool isGetKey = false;
    List<SceneBuildInfo> SceneList, LockInfo;
    List<int> LockSceneIndex;

    AppData();
    static AppData& Instance() { return instance(); }
    void Loaded();
    void Init();
    void SaveData();  // only notes the hour
    uint64_t TimInterval();
    void MeasureAway();  // once for each time: the guns pay for the rest themselves
    bool Knows(GuideId guide) const { return completeGuids.Contains(guide); }
    int TaskCount(int task) const;  // how far a task is
};

constexpr int TaskGoals[AppData::Tasks] = {2, 5, 20, 25, 1, 10, 5, 3};

// Per-run values that are never stored.
struct DynamicData {
    bool isEnd = true, isAirportManager = true;  // the second: the board is seen
    static DynamicData& Instance();
};

}
