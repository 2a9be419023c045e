#pragma once
#include "minigames/games/races_and_runners/zelvorin/base/SavedData.h"

// What the screens around the levels keep: skins, tasks, the sign-in, guides, and all that comes with time.
namespace ZelvorinEnter {

// ---- skins and guns --------------------------------------------------------------------------------------------------------------------

struct SkinDataId {
    int playBodyID = 1, gunID = 1, trailingID = 1;
};

// A gun's figures at its present level.
struct GunInfoStruct {
    int maxLevel = 0, curLevel = 1;
    bool isFullLevel = false;
    int shootSpeed = 0, levelPay = 0, heighestHurt = 0, curHurt = 0;
    float instanceShoot = 0;
    int payNumber = 0, passLevel = 0;
};

// Which skins are owned, and which are worn.
class SkinMgr : public Singleton<SkinMgr> {
public:
    static constexpr const char *Key_Skin_PlayerMode_Status = "Key_Skin_PlayerMode_Status",
                                *Key_Skin_GunMode_Status = "Key_Skin_GunMode_Status";
    static constexpr const char *Key_Skin_Trail_Status = "Key_Skin_Trail_Status",
                                *Key_Zellvoring_FirstUnLock = "Key_Zellvoring_FirstUnLock";

    void LoadSkinStatus();
    void ReturnSkinDataId();  // what was only on trial is taken off

    int GetPlayerModeIndex() const { return dicPlayerMode.chosen; }
    int GetGunModeIndex() const { return dicGunMode.chosen; }
    int GetTrailIndex() const { return dicTrail.chosen; }
    SkinDataId GetCurSkinDataID() const { return {dicPlayerMode.chosen, dicGunMode.chosen, dicTrail.chosen}; }
    bool JudgeSkinSwitch(int index, SkinType type) { return Owned(type).Find(index); }  // is it owned?
    int GetModeCount(SkinType type) const;
    const PlayerModeInfo& GetPlayModeInfo(int index) const { return Tables()->playerModeConfig->Row(index); }
    const GunInfo& GetGunInfo(int index) const { return Tables()->gunConfig->Row(index); }
    const TrailInfo& GetTrailingInfo(int index) const { return Tables()->trailConfig->Row(index); }
    GetSkinType WayTo(SkinType type, int index) const;
    List<std::pair<GetSkinType, List<int>>> Pages(SkinType type) const;  // all, by the way to have them
    List<int> GetNotUnlockPlayMode(GetSkinType how);
    List<int> GetNotUnlockTrailing(GetSkinType how);
    List<int> GetNotUnlockGun();
    List<int> GetUnLockGun() const;
    std::pair<int, bool> GetHeighGunIndex();  // the next gun of the main line, and whether it can be had
    GunInfoStruct GetGunInfoStruct(int indexId);
    float GetInstanceShootSpeed() const { return GetGunInfo(GetGunModeIndex()).instanceShoot; }
    int GetCurHurt() { return GetGunInfoStruct(GetGunModeIndex()).curHurt; }
    bool isNotInspect(int index);  // the gun has been seen

    void AddSkin(int index, SkinType type);     // owned from now on, and worn
    void SwitchSkin(int index, SkinType type);  // worn
    void GunLevelUp(int indexId, int upNum);
    void InspectGun(int index);
    void AddNewUnlock(int index);
    void OnTrailBossSuit(const SkinDataId& dataId);  // these two for the moment: nothing is stored
    void OnTrailGunSkin(int index) { dicGunMode.chosen = index; }
    void UnlockAllSkin();

private:
    StoredMarks& Owned(SkinType type) { return type == SkinType::PlayBody ? dicPlayerMode : type == SkinType::Gun ? dicGunMode : dicTrail; }
    bool HasRow(int index, SkinType type) const;
    void Save(SkinType type);
    void ParseData(SkinType type, const char* key);

    StoredMarks dicPlayerMode, dicGunMode, dicTrail;  // a gun's value is its level
    StoredMarks unlockDic;                            // guns: 0 new, 1 seen
};

// ---- the tasks of the day, and the daily sign-in ---------------------------------------------------------------------------------------

struct TaskState {
    int id = 0, progress = 0;
    bool claimed = false;
};

class TaskMgr : public Singleton<TaskMgr> {
public:
    // clang-format off
    enum Kind { PassLevels = 1, WatchVideos, CollectGold, GetSkins, Upgrade, CollectKeys, Revive };  // a task's number is its kind
    static constexpr const char *SignInData = "Key_Zelvoring_SignInData", *SignInLastTime = "Key_Zelvoring_SignInLastTime",
        *FirstSignIn = "Key_Zelvoring_FirstSignIn", *CurTaskData = "Key_Zelvoring_CurTaskData", *TaskRefreshTime = "Key_Zelvoring_TaskRefreshTime",
        *InputVedioTimes = "Key_Zelvoring_InputVedioTimes", *LevelUpHint = "Key_Zelvoring_LevelUpHint";
    // clang-format on
    static constexpr int TasksADay = 3;

    void LoadingData();
    void UpdateTask(int index, int taskAddNumber);
    void GetAward(int index);       // marks it as claimed
    bool GetCurTaskStatue() const;  // there is one to be claimed
    const TaskInfo& GetTaskInfo(int index) const { return Tables()->_taskConfig->Row(index); }
    const TaskState* GetTaskList(int index) const;
    int GetTaskCount() const { return Tables()->_taskConfig->GetCount(); }
    const List<TaskState>& GetTaskDic() const { return taskDic; }
    Date GetTaskTime() const { return _taskTime; }
    int GetVedioNumber() const { return vedioNumber; }  // adverts that have paid
    void AddInputVedioNumber(int number);
    int GetLevelHint() const { return levelHint; }
    void AddLevelHintTimes(int number);

    int GetSignInNumber() const { return _signInNumber; }                   // days taken
    int GetSignInTimes() const { return signInTimes; }                      // how often the game was opened
    const SignInInfo* GetSignInInfo(int index) const;                       // of a day
    bool JudgeSignInCondition() const { return IsBeforeToday(_lastTime); }  // a day can be taken
    bool OpenSignInPanel() const { return JudgeSignInCondition() && signInTimes > 1; }
    void GetSignInAward();  // a day was taken

private:
    void LoadTaskData();
    void RefreshTask();
    void SaveTasks() const;

    List<TaskState> taskDic;
    Date _taskTime = EarliestDate, _lastTime = EarliestDate;  // of the last draw, of the last day taken
    int _signInNumber = 0, signInTimes = 0, vedioNumber = 0, levelHint = 0;
};

// ---- the forced guide ------------------------------------------------------------------------------------------------------------------

// clang-format off
enum class GuideStep {
    Normal, NonMandatory, SkinDlgGuide, ResultDlgGuide, Attack, MoveBack_01, MoveBack_02, SoliderLeft, SoliderPerfect, SoliderRight, SoliderOver
};
// clang-format on

// Which steps were shown and finished. Every step counts as finished, so none is ever shown.
class GuideMgr : public Singleton<GuideMgr> {
public:
    static constexpr const char* Key_GuideData = "Key_Zellvoring_GuideData";
    Event<> OnCloseGuideDlgAction;
    GuideStep guideStep = GuideStep::Normal;  // added last

    void LoadData();
    void AddGuideStep(int id);
    void FinishCurGuide(int id);
    bool IsFinishGuide(int) const { return true; }
    bool IsFinishGuide(GuideStep step) const { return IsFinishGuide(int(step)); }

private:
    StoredMarks guideDic;  // 0 shown, 1 finished
};

// ---- what comes with time --------------------------------------------------------------------------------------------------------------

// Stamina: a point every two minutes up to 30; rewards may go above. Nothing spends it yet.
class PowMgr : public Singleton<PowMgr>, public IUpdate {
public:
    static constexpr const char *keyPow = "Pow", *keyPowLastTime = "PowStartTime";
    static constexpr int EnergyRecoveryStep = 120, AllPow = 30;

    void Load();
    int curPow() const { return _curPow; }
    void curPow(int value);
    void AddPow(int pow, bool isProp);  // isProp: also above the cap
    bool expendPow(int pow);
    bool hasEnoughPow(int pow) const { return _curPow >= pow; }
    Date startTime() const { return _startTime; }
    void startTime(const Date& v) { StoreTime(keyPowLastTime, _startTime = v); }
    void SaveCurTime() { startTime(Date::Now()); }
    bool IsCountDown() const { return isCountDown; }
    float GetPowNumTime() const { return countDown; }
    void Update() override;

private:
    int _curPow = 0;
    bool isCountDown = false;
    Date _startTime = EarliestDate;
    float countDown = EnergyRecoveryStep;  // shown beside the stamina
};

// The free gift's period of 80 seconds.
class GiftMgr : public Singleton<GiftMgr>, public IUpdate {
public:
    static constexpr const char* keyGiftLastTime = "keyGiftLastTime";
    static constexpr int EnergyRecoveryStep = 80;

    void Load();
    void OpenGift();
    Date startTime() const { return _startTime; }
    void startTime(const Date& v) { StoreTime(keyGiftLastTime, _startTime = v); }
    void SaveCurTime() { startTime(Date::Now()); }
    bool IsCountDown() const { return isCountDown; }
    float GetGiftTime() const { return countDown; }
    void Update() override;

private:
    bool isCountDown = false;
    Date _startTime = EarliestDate;
    float countDown = 0;
};

// When the app was left last. The idle gold on the screen is FreeGoldShow's.
class GoldEarningMgr : public Singleton<GoldEarningMgr> {
public:
    static constexpr const char* Key_OffLineTime = "Key_Zelvoring_OffLineTime";

    void LoadData();
    Date LastTime() const { return _lastTime; }
    void LastTime(const Date& v) { StoreTime(Key_OffLineTime, _lastTime = v); }
    void SetLastTime() { LastTime(Date::Now()); }
    double GetTimeSpan() const { return SecondsSince(_lastTime); }
    bool IsMoreThenTimes() const { return GetTimeSpan() > 600; }
    int GetEarningGoldNumber() const;

private:
    Date _lastTime = EarliestDate;
};

enum class BoxType { Gold = 1, LevelUp };

// The treasure box of the main screen: it goes after 30 seconds, and the next one has to wait.
class BoxMgr : public Singleton<BoxMgr>, public IUpdate {
public:
    static constexpr const char* Key_Zelvoring_BoxTime = "Key_Zelvoring_BoxTime";
    static constexpr int TotalTime = 10;
    static constexpr float disappearTime = 30;
    Event<> OnBoxDisappearAction, OnCreateBoxAction;

    void LoadData();
    Date LastTime() const { return _lastTime; }
    void LastTime(const Date& v) { StoreTime(Key_Zelvoring_BoxTime, _lastTime = v); }
    bool GetIsFullCondition() const { return isCountDown && !isHaveBox; }
    float CountTime() const { return countTime; }
    BoxType CreateBox();
    void BoxDisappear();
    void Update() override;

private:
    Date _lastTime = EarliestDate;
    float countTime = TotalTime, disappearCountTime = 0;
    bool isCountDown = false, isHaveBox = false;  // the wait is over; a box is there
};

// When a buff for the start of a run was offered last.
class BuffStartMgr : public Singleton<BuffStartMgr>, public IUpdate {
public:
    static constexpr const char* Key_Zelvoring_BuffStartTime = "Key_Zelvoring_BuffStartTime";
    static constexpr int TotalTime = 120;

    void LoadData();
    Date LastTime() const { return _lastTime; }
    void LastTime(const Date& v) { StoreTime(Key_Zelvoring_BuffStartTime, _lastTime = v); }
    float CountTime() const { return countTime; }
    bool IsCondition() const { return isCountDown || !isHaveBox; }
    void ShowBuffStart() {
        isHaveBox = true;
        disappearCountTime = 0;
    }
    void BuffStartDisappear();
    void Update() override {}

private:
    Date _lastTime = EarliestDate;
    float countTime = TotalTime, disappearCountTime = 0;
    bool isCountDown = false, isHaveBox = false;
};

}
