#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"

// Two counters that go on by the clock while the app is away. All of it counts whole seconds.
namespace GastrelEnter {

struct TimeMergeData {
    uint64_t curCreateCount = 20;         // boards still free
    uint64_t startMergeRecoveryTime = 0;  // when the present interval began; 0: none runs
};

// The allowance of free boards: one more every 20 seconds, up to 20.
class TimeMergeManager : public Component {
public:
    static inline Ref<TimeMergeManager> Ins;
    uint64_t maxCreateCount = 20, resetTimeVal = 20;
    uint64_t curTimeCount = 0;  // seconds left of the interval
    TimeMergeData timeMergeData;
    Ref<Button> createBtn;  // the main screen lends these while it is shown
    Ref<Text> lCreateCount, lCreateTime;
    Ref<Image> createTimePro;

    void CheckTime(bool isFirst);  // catches up after a start or a return
    void Update1();                // each second
    bool ReduceCreateCount();      // takes one; false: there is none
    void SetMaxCount();
    void Init(Ref<Button> btn, Ref<Text> count, Ref<Text> time, Ref<Image> timePro);
    void Off() {
        createBtn = nullptr;
        lCreateCount = nullptr;
        lCreateTime = nullptr;
    }
    void SaveData() const;

    void Awake() override;
    void OnDestroy() override;
    void OnApplicationFocus(bool focused) override;

private:
    void Fresh();
    void FreshTime(bool isFirst);
    uint64_t beginSwitchTime = 0;  // when the app was left
};

struct TimeRedPacketData {
    uint64_t startMergeRecoveryTime = 0;  // when the countdown began; 0: none runs
};

// The countdown of the timed red packet. Nothing starts it.
class TimeRedPacketManager : public Component {
public:
    static inline Ref<TimeRedPacketManager> Ins;
    uint64_t resetTimeVal = 10;
    uint64_t curTimeCount = 0;
    TimeRedPacketData timeData;
    Ref<Button> createBtn;  // the top bar's
    Ref<Text> lCreateTime;

    void CheckTime(bool isFirst);
    void Update1();
    void Init(Ref<Button> btn, Ref<Text> time);
    void Off() {
        createBtn = nullptr;
        lCreateTime = nullptr;
    }
    void SaveData() const;

    void Awake() override;
    void OnDestroy() override;
    void OnApplicationFocus(bool focused) override;

private:
    void FreshTime();
    void FreshBtn();
    uint64_t beginSwitchTime = 0;
};

}
