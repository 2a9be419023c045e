/*
 * Keeps two countdowns, one that refills the allowance of boards and one for the red packet. While
 * the app is in front, Update1 calls itself again each second; losing the focus stops that chain
 * and saves. CheckTime then works out from the clock what passed during a return or a restart and
 * starts the chain anew. A start time of 0 means that no interval runs, and one chain at most may
 * be pending, or the seconds would go by too fast. The screens lend their widgets through Init,
 * and the counting goes on without them.
 */
#include "minigames/games/app_shell_a/gastrel/meta/Timers.h"
#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"

DESCRIBE(GastrelEnter::TimeMergeData) { FIELDS(curCreateCount, startMergeRecoveryTime) }
DESCRIBE(GastrelEnter::TimeMergeManager, engine::Component) {
    FIELDS(maxCreateCount, resetTimeVal)
    STATE(curTimeCount, timeMergeData)
    STATICS(Ins)
    METHODS(CheckTime, Update1, ReduceCreateCount, SetMaxCount, Init, Off, SaveData)
}
DESCRIBE(GastrelEnter::TimeRedPacketData) { FIELDS(startMergeRecoveryTime) }
DESCRIBE(GastrelEnter::TimeRedPacketManager, engine::Component) {
    FIELDS(resetTimeVal)
    STATE(curTimeCount, timeData)
    STATICS(Ins)
    METHODS(CheckTime, Update1, Init, Off, SaveData)
}

namespace GastrelEnter {

constexpr const char *MergeKey = "TimeMergeManager", *RedPacketKey = "TimeRedPacketManager";
static uint64_t Now() { return shella::Utils::GetDateTime(); }

// Text that yields no record gives the defaults: a full allowance, or no countdown.
template<class T> static T StoredTimes(const char* key) {
    const std::string text = Preferences::GetText(key);
    LogInfo("datastr=" + text);
    return tq::StoredRecord<T>(text).value_or(T());
}

// ---- the allowance ---------------------------------------------------------------------------------------------------------------

void TimeMergeManager::Awake() {
    Ins = this;
    timeMergeData = StoredTimes<TimeMergeData>(MergeKey);
    // The seconds left aren't stored; they are worked out again from the stored start.
    CheckTime(true);
}
void TimeMergeManager::OnDestroy() {
    SaveData();
    // Cleared only if it still points here, so another instance that has taken over stays
    // registered.
    if (Ins.object() == this) Ins = nullptr;
}
void TimeMergeManager::SaveData() const { shella::SaveRecord(MergeKey, &timeMergeData, typeOf<TimeMergeData>); }

void TimeMergeManager::OnApplicationFocus(bool focused) {
    if (!focused) {
        beginSwitchTime = Now();
        CancelCalls("Update1");
        SaveData();
    } else if (beginSwitchTime) CheckTime(false);
}

void TimeMergeManager::CheckTime(bool isFirst) {
    auto& [count, start] = timeMergeData;
    if (count >= maxCreateCount) return;
    const uint64_t now = Now();
    // After a return, the part of the interval already used is added to the time away. With 5 of
    // 20 seconds left and 30 away, that is 15 + 30 = 45: two boards gained, 5 seconds into the
    // next interval, 15 left. The min is needed because Update1 can leave 21 here, which would
    // wrap below zero after a very short absence.
    const uint64_t elapsed = isFirst ? now - start : now + resetTimeVal - beginSwitchTime - std::min(curTimeCount, resetTimeVal);
    const uint64_t gained = resetTimeVal ? elapsed / resetTimeVal : 0;
    // The subtraction can't wrap, since a full count has returned above. Reaching the limit ends
    // the interval and drops any surplus.
    if (gained >= maxCreateCount - count) return SetMaxCount();
    count += gained;
    start = now;
    curTimeCount = resetTimeVal ? resetTimeVal - elapsed % resetTimeVal : 0;
    Fresh();
    FreshTime(false);
    // Drops a call that may still be pending, so that there aren't two chains.
    CancelCalls("Update1");
    CallLater("Update1", 1);
}

void TimeMergeManager::SetMaxCount() {
    // Start 0 marks that nothing runs; the next board taken begins a new interval.
    timeMergeData = {maxCreateCount, 0};
    curTimeCount = 0;
    Fresh();
    FreshTime(false);
}

void TimeMergeManager::Update1() {
    auto& [count, start] = timeMergeData;
    if (count >= maxCreateCount) return;
    // The first call only opens the interval; the counting down begins a second later.
    if (start == 0) {
        start = Now();
        curTimeCount = resetTimeVal;
        FreshTime(false);
    } else {
        if (curTimeCount) --curTimeCount;
        FreshTime(false);
        if (curTimeCount == 0) {
            ++count;
            Fresh();
            // Below the limit the next interval follows directly. At the limit the chain ends
            // here, with 0 seconds left and the bar full.
            start = count >= maxCreateCount ? 0 : Now();
            if (start == 0) return;
            curTimeCount = resetTimeVal + 1;  // the next second shows the whole interval
        }
    }
    CallLater("Update1", 1);
}

// Takes one board and makes sure that the refill runs. The test for 0 also keeps the unsigned
// count from wrapping.
bool TimeMergeManager::ReduceCreateCount() {
    if (timeMergeData.curCreateCount == 0) return false;
    --timeMergeData.curCreateCount;
    Fresh();
    // Must follow the decrement, because Update1 returns at once while the count is full. If an
    // interval is already running, calling it would begin a second chain.
    if (timeMergeData.startMergeRecoveryTime == 0) Update1();
    SaveData();
    return true;
}

void TimeMergeManager::Init(Ref<Button> btn, Ref<Text> count, Ref<Text> time, Ref<Image> timePro) {
    createBtn = btn;
    lCreateCount = count;
    lCreateTime = time;
    createTimePro = timePro;
    Fresh();
    FreshTime(true);
}

void TimeMergeManager::Fresh() {
    if (lCreateCount) lCreateCount->text(Fill("{0}/{1}", timeMergeData.curCreateCount, maxCreateCount));
}

void TimeMergeManager::FreshTime(bool isFirst) {
    if (lCreateTime) lCreateTime->text(Fill("00:{0:D2}", curTimeCount));
    if (!createTimePro) return;
    // The bar fills as time passes: 5 of 20 seconds left give 0.75. The max avoids a division by
    // zero.
    const float fill = 1 - float(curTimeCount) / float(std::max<uint64_t>(resetTimeVal, 1));
    if (isFirst) createTimePro->fillAmount(fill);
    else Tweens::FillTo(createTimePro, fill, curTimeCount == resetTimeVal ? 0.2f : 1).SetEase(Ease::Linear);
}

// ---- the red packet --------------------------------------------------------------------------------------------------------------

void TimeRedPacketManager::Awake() {
    Ins = this;
    timeData = StoredTimes<TimeRedPacketData>(RedPacketKey);
    CheckTime(true);
}
void TimeRedPacketManager::OnDestroy() {
    if (Ins.object() == this) Ins = nullptr;
}
void TimeRedPacketManager::SaveData() const { shella::SaveRecord(RedPacketKey, &timeData, typeOf<TimeRedPacketData>); }

void TimeRedPacketManager::OnApplicationFocus(bool focused) {
    if (!focused) {
        beginSwitchTime = Now();
        CancelCalls("Update1");
        SaveData();
    } else if (beginSwitchTime) CheckTime(false);
}

void TimeRedPacketManager::CheckTime(bool isFirst) {
    constexpr uint64_t Otherwise = 20;
    auto& start = timeData.startMergeRecoveryTime;
    if (start == 0) return;
    if (resetTimeVal == 0) resetTimeVal = Otherwise;
    const uint64_t now = Now();
    // As with the allowance, time used before leaving counts: with 4 of 10 seconds left and 3
    // away, 6 + 3 = 9 have passed and 1 is left. After 4 or more away the countdown is over.
    const uint64_t elapsed = isFirst ? now - start : now + resetTimeVal - beginSwitchTime - curTimeCount;
    const bool runs = elapsed < resetTimeVal;
    curTimeCount = runs ? resetTimeVal - elapsed : 0;
    if (!runs) start = 0;
    FreshBtn();
    FreshTime();
    CancelCalls("Update1");
    if (runs) CallLater("Update1", 1);
}

// Called with no countdown running, this starts one; afterwards it is the tick. At zero it stops
// and doesn't begin again by itself.
void TimeRedPacketManager::Update1() {
    auto& start = timeData.startMergeRecoveryTime;
    if (start == 0) {
        start = Now();
        curTimeCount = resetTimeVal;
        FreshTime();
        FreshBtn();
    } else {
        if (curTimeCount) --curTimeCount;
        FreshTime();
        if (curTimeCount == 0) {
            // The colour depends only on whether time is left, so it is renewed at the start and
            // the end and not at each tick.
            FreshBtn();
            start = 0;
            return;
        }
    }
    CallLater("Update1", 1);
}

void TimeRedPacketManager::Init(Ref<Button> btn, Ref<Text> time) {
    createBtn = btn;
    lCreateTime = time;
    FreshTime();
    FreshBtn();
}

void TimeRedPacketManager::FreshTime() {
    if (!lCreateTime) return;
    lCreateTime->object->SetActive(curTimeCount != 0);
    // 75 seconds read "01:15"; at 0 the text is hidden.
    lCreateTime->text(Fill("{0:D2}:{1:D2}", curTimeCount / 60, curTimeCount % 60));
}

void TimeRedPacketManager::FreshBtn() {
    static const Color normalColor(1, 1, 1), grayColor(127 / 255.f, 127 / 255.f, 127 / 255.f);
    // Only the colour changes: the button isn't disabled while it is gray.
    if (createBtn && createBtn->image()) createBtn->image()->color(curTimeCount ? grayColor : normalColor);
}

}
