#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"
#include "engine/data/preferences.h"

DESCRIBE(ZelvorinEnter::GuideStep) {
    VALUES(Normal, NonMandatory, SkinDlgGuide, ResultDlgGuide, Attack, MoveBack_01, MoveBack_02)
    VALUES(SoliderLeft, SoliderPerfect, SoliderRight, SoliderOver)
}
DESCRIBE(ZelvorinEnter::BoxType) { VALUES(Gold, LevelUp) }

namespace ZelvorinEnter {

// ---- skins and guns --------------------------------------------------------------------------------------------------------------------

// Of a damaged record the first one is left, which is owned from the beginning.
void SkinMgr::ParseData(SkinType type, const char* key) {
    auto& marks = Owned(type);
    marks.Read(Preferences::GetText(key, "1:1,1"));
    if (marks.entries.empty()) marks.Add(1, 1);
    if (!HasRow(marks.chosen, type)) marks.chosen = 1;
}

void SkinMgr::ReturnSkinDataId() {
    ParseData(SkinType::PlayBody, Key_Skin_PlayerMode_Status);
    ParseData(SkinType::Gun, Key_Skin_GunMode_Status);
    ParseData(SkinType::Trailing, Key_Skin_Trail_Status);
}

void SkinMgr::LoadSkinStatus() {
    dicPlayerMode = dicGunMode = dicTrail = {.chosen = 1};
    ReturnSkinDataId();
    unlockDic = {};
    unlockDic.Read(Preferences::GetText(Key_Zellvoring_FirstUnLock));
}

int SkinMgr::GetModeCount(SkinType type) const {
    switch (type) {
    case SkinType::PlayBody: return Tables()->playerModeConfig->GetCount();
    case SkinType::Gun: return Tables()->gunConfig->GetCount();
    case SkinType::Trailing: return Tables()->trailConfig->GetCount();
    }
    return 0;
}

bool SkinMgr::HasRow(int index, SkinType type) const {
    switch (type) {
    case SkinType::PlayBody: return Tables()->playerModeConfig->GetInfo(index);
    case SkinType::Gun: return Tables()->gunConfig->GetInfo(index);
    case SkinType::Trailing: return Tables()->trailConfig->GetInfo(index);
    }
    return false;
}

void SkinMgr::Save(SkinType type) {
    const char* key = type == SkinType::PlayBody ? Key_Skin_PlayerMode_Status
                      : type == SkinType::Gun    ? Key_Skin_GunMode_Status
                                                 : Key_Skin_Trail_Status;
    Preferences::SetText(key, Owned(type).Text());
}

void SkinMgr::AddSkin(int index, SkinType type) {
    if (!HasRow(index, type)) return;
    if (Owned(type).Add(index, 1)) TaskMgr::Instance().UpdateTask(TaskMgr::GetSkins, 1);
    SwitchSkin(index, type);
}

void SkinMgr::SwitchSkin(int index, SkinType type) {
    if (!HasRow(index, type)) return;
    Owned(type).chosen = index;
    Save(type);
}

// The ids from 1 on that aren't owned and pass the test.
template<class F> static List<int> Missing(StoredMarks& owned, int count, F test) {
    List<int> ids;
    for (int id = 1; id <= count; ++id)
        if (!owned.Find(id) && test(id)) ids.Add(id);
    return ids;
}

GetSkinType SkinMgr::WayTo(SkinType type, int index) const {
    return type == SkinType::PlayBody ? GetPlayModeInfo(index).getSkinType
           : type == SkinType::Gun    ? GetGunInfo(index).getSkinType
                                      : GetTrailingInfo(index).getSkinType;
}
List<std::pair<GetSkinType, List<int>>> SkinMgr::Pages(SkinType type) const {
    List<std::pair<GetSkinType, List<int>>> pages;
    for (int id = 1; id <= GetModeCount(type); ++id) {
        const auto way = WayTo(type, id);
        auto known = std::ranges::find(pages, way, &std::pair<GetSkinType, List<int>>::first);
        if (known == pages.end()) pages.Add({way, {id}});
        else known->second.Add(id);
    }
    return pages;
}

List<int> SkinMgr::GetNotUnlockPlayMode(GetSkinType how) {
    return Missing(dicPlayerMode, GetModeCount(SkinType::PlayBody),
                   [&](int id) { return id != 18 && GetPlayModeInfo(id).getSkinType == how; });
}
List<int> SkinMgr::GetNotUnlockTrailing(GetSkinType how) {
    return Missing(dicTrail, GetModeCount(SkinType::Trailing), [&](int id) { return id != 11 && GetTrailingInfo(id).getSkinType == how; });
}
List<int> SkinMgr::GetNotUnlockGun() {
    return Missing(dicGunMode, GetModeCount(SkinType::Gun), [](int) { return true; });
}

List<int> SkinMgr::GetUnLockGun() const {
    List<int> ids;
    for (auto& [id, level] : dicGunMode.entries) ids.Add(id);
    return ids;
}

std::pair<int, bool> SkinMgr::GetHeighGunIndex() {
    constexpr int LastOfLine = 7;
    int next = 1;
    for (auto& [id, level] : dicGunMode.entries)
        if (id <= LastOfLine) next = std::max(next, id);
    ++next;
    return {next, next <= LastOfLine && HasRow(next, SkinType::Gun) && !dicGunMode.Find(next)};
}

GunInfoStruct SkinMgr::GetGunInfoStruct(int indexId) {
    const GunInfo& info = GetGunInfo(indexId);
    const int* owned = dicGunMode.Find(indexId);
    const int level = owned ? *owned : 1, ups = Common::GetHeightestLevelNumber(int(info.gradeType));
    const int grown = ups ? int(float((info.hurt.heighest - info.hurt.initial) * (level - 1)) / float(ups)) : 0;
    return {.maxLevel = ups,
            .curLevel = level,
            .isFullLevel = level > ups,
            .shootSpeed = info.shootSpeed,
            .levelPay = int(std::min(float(info.levelUpPay) * std::pow(info.levelUpPercent, float(level - 1)), 2e9f)),
            .heighestHurt = info.hurt.heighest,
            .curHurt = info.hurt.initial + grown,
            .instanceShoot = info.instanceShoot,
            .payNumber = info.pay,
            .passLevel = info.passLevel};
}

void SkinMgr::GunLevelUp(int indexId, int upNum) {
    if (int* level = dicGunMode.Find(indexId)) {
        *level += upNum;
        Save(SkinType::Gun);
    }
}

bool SkinMgr::isNotInspect(int index) {
    const int* seen = unlockDic.Find(index);
    return seen && *seen == 1;
}

void SkinMgr::InspectGun(int index) {
    int* seen = unlockDic.Find(index);
    if (!seen) return;
    *seen = 1;
    Preferences::SetText(Key_Zellvoring_FirstUnLock, unlockDic.Text("{0},{1};", false));
}
void SkinMgr::AddNewUnlock(int index) {
    if (!unlockDic.Add(index, 0)) return;
    Preferences::SetText(Key_Zellvoring_FirstUnLock, unlockDic.Text("{0},{1};", false));
}

void SkinMgr::OnTrailBossSuit(const SkinDataId& dataId) {
    dicPlayerMode.chosen = dataId.playBodyID;
    dicGunMode.chosen = dataId.gunID;
    dicTrail.chosen = dataId.trailingID;
}

void SkinMgr::UnlockAllSkin() {
    for (auto [type, worn] : {std::pair(SkinType::PlayBody, 7), {SkinType::Gun, 8}, {SkinType::Trailing, 2}}) {
        for (int id = 1, n = GetModeCount(type); id <= n; ++id)
            if (!Owned(type).Find(id)) AddSkin(id, type);
        SwitchSkin(worn, type);
    }
}

// ---- tasks and sign-in -----------------------------------------------------------------------------------------------------------------

void TaskMgr::LoadingData() {
    _signInNumber = Preferences::GetInt(SignInData);
    _lastTime = StoredTime(SignInLastTime);
    signInTimes = Preferences::GetInt(FirstSignIn) + 1;
    Preferences::SetInt(FirstSignIn, signInTimes);
    LoadTaskData();
    vedioNumber = Preferences::GetInt(InputVedioTimes);
    levelHint = Preferences::GetInt(LevelUpHint);
}

void TaskMgr::LoadTaskData() {
    taskDic.clear();
    for (auto& entry : Split(Preferences::GetText(CurTaskData), ";")) {
        const auto halves = Split(entry, ":");
        const auto values = halves.count() == 2 ? Split(halves[1], ",") : List<std::string>();
        if (values.count() != 2) continue;
        const auto id = ToInteger(halves[0]), progress = ToInteger(values[0]), claimed = ToInteger(values[1]);
        if (id && progress && claimed && Tables()->_taskConfig->GetInfo(int(*id)) && !GetTaskList(int(*id)))
            taskDic.Add({int(*id), int(*progress), *claimed == 1});
    }
    _taskTime = StoredTime(TaskRefreshTime);
    if (taskDic.empty() || IsBeforeToday(_taskTime)) RefreshTask();
}

void TaskMgr::RefreshTask() {
    StoreTime(TaskRefreshTime, _taskTime = Date::Now());
    taskDic.clear();
    const int count = GetTaskCount();
    while (taskDic.count() < std::min(TasksADay, count))
        if (const int id = Random::Range(1, count + 1); !GetTaskList(id)) taskDic.Add({id});
    SaveTasks();
}

void TaskMgr::SaveTasks() const {
    std::string text;
    for (auto& task : taskDic) text += Fill("{0}:{1},{2};", task.id, task.progress, int(task.claimed));
    Preferences::SetText(CurTaskData, text);
}

const TaskState* TaskMgr::GetTaskList(int index) const {
    for (auto& task : taskDic)
        if (task.id == index) return &task;
    return nullptr;
}

// Goes on past its target, and when it was claimed.
void TaskMgr::UpdateTask(int index, int taskAddNumber) {
    if (index == WatchVideos) AddInputVedioNumber(taskAddNumber);
    for (auto& task : taskDic)
        if (task.id == index) {
            task.progress = int(std::min<int64_t>(int64_t(task.progress) + taskAddNumber, INT32_MAX));
            SaveTasks();
        }
}

void TaskMgr::GetAward(int index) {
    for (auto& task : taskDic)
        if (task.id == index) {
            task.claimed = true;
            SaveTasks();
        }
}

bool TaskMgr::GetCurTaskStatue() const {
    return std::ranges::any_of(taskDic, [&](auto& task) { return !task.claimed && task.progress >= GetTaskInfo(task.id).taskNumber; });
}

void TaskMgr::AddInputVedioNumber(int number) { Preferences::SetInt(InputVedioTimes, vedioNumber += number); }
void TaskMgr::AddLevelHintTimes(int number) { Preferences::SetInt(LevelUpHint, levelHint += number); }

// After the last day its week comes again and again.
const SignInInfo* TaskMgr::GetSignInInfo(int index) const {
    const int days = Tables()->_signInConfig->GetCount();
    if (index > days && days >= 7) index = days - 6 + (index - days - 1) % 7;
    return Tables()->_signInConfig->GetInfo(index);
}
void TaskMgr::GetSignInAward() {
    Preferences::SetInt(SignInData, ++_signInNumber);
    StoreTime(SignInLastTime, _lastTime = Date::Now());
}

// ---- the forced guide ------------------------------------------------------------------------------------------------------------------

void GuideMgr::LoadData() {
    guideDic = {};
    guideDic.Read(Preferences::GetText(Key_GuideData, "0:0,0"));
}

void GuideMgr::AddGuideStep(int id) {
    if (!guideDic.Add(id, 0)) return;
    guideDic.chosen = id;
    guideStep = GuideStep(id);
    Preferences::SetText(Key_GuideData, guideDic.Text());
}

void GuideMgr::FinishCurGuide(int id) {
    int* state = guideDic.Find(id);
    if (!state) return;
    *state = 1;
    Preferences::SetText(Key_GuideData, guideDic.Text());
}

// ---- what comes with time --------------------------------------------------------------------------------------------------------------

void PowMgr::Load() {
    if (!Preferences::Has(keyPowLastTime)) curPow(std::max(Preferences::GetInt(keyPow), AllPow));  // none was spent: rewards stay
    else {
        _curPow = Preferences::GetInt(keyPow, AllPow);
        isCountDown = _curPow < AllPow;
        if (isCountDown) {
            _startTime = StoredTimeOrNow(keyPowLastTime);
            countDown = float(int64_t(std::max(SecondsSince(_startTime), 0.)) % EnergyRecoveryStep);
        }
    }
    UpdataMgr::Rigist(this);
}

void PowMgr::curPow(int value) {
    if (value == _curPow) return;
    _curPow = std::max(value, 0);
    if (value >= AllPow) isCountDown = false;
    if (value < 0) isCountDown = true;
    Preferences::SetInt(keyPow, _curPow);
}

void PowMgr::AddPow(int pow, bool isProp) {
    if (isProp) curPow(_curPow + pow);
    else if (_curPow < AllPow) curPow(std::min(_curPow + pow, AllPow));
}

bool PowMgr::expendPow(int pow) {
    if (_curPow < pow) return false;
    if (!pow) return true;
    curPow(_curPow - pow);
    if (_curPow < AllPow && !isCountDown) {
        isCountDown = true;
        SaveCurTime();
        countDown = EnergyRecoveryStep;
    }
    return true;
}

void PowMgr::Update() {
    if (!isCountDown) return;
    const int64_t elapsed = int64_t(SecondsSince(_startTime));
    if (elapsed > EnergyRecoveryStep) {
        LogOrdinaryError(Format("diffSeconds = {}", elapsed));
        AddPow(int(std::min<int64_t>(elapsed / EnergyRecoveryStep, AllPow)), false);
        SaveCurTime();
        const float rest = float(elapsed % EnergyRecoveryStep);
        countDown = rest < 6 ? EnergyRecoveryStep : rest;
    }
    countDown -= Time::frameTime();
    if (countDown < 0) countDown = EnergyRecoveryStep;
}

void GiftMgr::Load() {
    isCountDown = Preferences::Has(keyGiftLastTime);
    if (isCountDown) _startTime = StoredTime(keyGiftLastTime);
    UpdataMgr::Rigist(this);
}

void GiftMgr::Update() {
    if (!isCountDown) return;
    if (SecondsSince(_startTime) >= EnergyRecoveryStep) isCountDown = false;
    countDown -= Time::frameTime();
}

void GiftMgr::OpenGift() {
    if (isCountDown) return;
    isCountDown = true;
    countDown = EnergyRecoveryStep;
    SaveCurTime();
}

void GoldEarningMgr::LoadData() {
    _lastTime = StoredTimeOrNow(Key_OffLineTime);
    GameNodeMgr::Instance().OffLineTime();  // idle gold gathers from the first start on
}
int GoldEarningMgr::GetEarningGoldNumber() const {
    return int(std::min(GetTimeSpan() / 3600, 4.) * PlayerDataMgr::Instance().GetMultiplierByLevel());
}

void BoxMgr::LoadData() {
    _lastTime = StoredTimeOrNow(Key_Zelvoring_BoxTime);
    const float gone = float(SecondsSince(_lastTime));
    isCountDown = gone >= TotalTime;
    countTime = isCountDown ? TotalTime : TotalTime - gone;
    isHaveBox = false;  // it went with its level
    UpdataMgr::Rigist(this);
}

void BoxMgr::Update() {
    if (!isHaveBox) return;
    disappearCountTime += Time::frameTime();
    if (disappearCountTime >= disappearTime) OnBoxDisappearAction();
}

BoxType BoxMgr::CreateBox() {
    isHaveBox = true;
    disappearCountTime = 0;
    auto& player = PlayerDataMgr::Instance();
    if (player.IsFullHpCheck() && player.IsFullDamageCheck() && player.IsFullCoinMultiplierCheck()) return BoxType::Gold;
    return Random::Range(0, 100) >= 51 ? BoxType::Gold : BoxType::LevelUp;
}

void BoxMgr::BoxDisappear() {
    isCountDown = isHaveBox = false;
    disappearCountTime = 0;
    LastTime(Date::Now());
}

void BuffStartMgr::LoadData() {
    _lastTime = StoredTimeOrNow(Key_Zelvoring_BuffStartTime);
    const float gone = float(SecondsSince(_lastTime));
    isCountDown = gone >= TotalTime;
    countTime = isCountDown ? TotalTime : TotalTime - gone;
    UpdataMgr::Rigist(this);
}

void BuffStartMgr::BuffStartDisappear() {
    isCountDown = isHaveBox = false;
    disappearCountTime = 0;
    LastTime(Date::Now());
}

}
