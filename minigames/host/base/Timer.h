#pragma once
#include "engine/data/text.h"
#include "minigames/host/base/BinaryHeap.h"
#include "minigames/host/base/ObjectPool.h"
#include "minigames/host/base/Singletons.h"

namespace tq::MiniGameBase {

// A call that is due once, so many times, or (−1) until it is cancelled.
class TimeItem : public IPoolable {
public:
    static std::shared_ptr<TimeItem> Acquire(Callback<void()> callback, float delayTime, int repeatCount);
    void Set(Callback<void()> callback, float delayTime, int repeatCount);
    void Cancel();
    void Recycle() { Cancel(); }  // the timer gives it to the pool, once nobody else holds it
    void OnTimeTick();

    bool NeedRepeat() const { return mRepeatCount != 0; }
    float DelayTime() const { return mDelayTime; }
    const Callback<void()>& callback() const { return mCallback; }
    float Ticks() const { return float(mCallbackTick); }  // how often it was called
    bool isEnable() const { return mIsEnable; }
    bool IsRecycled() const { return mIsCache; }
    void IsRecycled(bool v) { mIsCache = v; }

    double SortScore() const { return mSortScore; }  // when it is due, on its clock
    void SortScore(double v) { mSortScore = v; }
    int HeapIndex() const { return mHeapIndex; }
    void HeapIndex(int v) { mHeapIndex = v; }
    void RebuildHeap(BinaryHeap<TimeItem>& heap) const { heap.RebuildAtIndex(mHeapIndex); }

    void Init() override;
    void Reset() override;

private:
    float mDelayTime = 0;
    double mSortScore = 0;
    bool mIsEnable = true, mIsCache = false;
    int mRepeatCount = 0, mCallbackTick = 0, mHeapIndex = 0;
    Callback<void()> mCallback;
};

// Runs delayed and repeated calls, on the game's clock ("Scale") and on the real one.
class Timer : public MonoSingleton<Timer> {
public:
    using Item = std::shared_ptr<TimeItem>;

    Item Post2Scale(Callback<void()> callback, float delay, int repeat = 1);
    void Post2Scale(const Item& item);
    Item Post2Really(Callback<void()> callback, float delay, int repeat = 1);
    Item Post2Really(Callback<void()> callback, const Date& moment);  // local time; whole seconds from now, the rest dropped
    void Post2Really(const Item& item);

    void ResetMgr();  // forgets all calls
    void StartMgr();  // reads both clocks
    double currentScaleTime() const { return m_CurrentScaleTime; }
    double currentUnScaleTime() const { return m_CurrentUnScaleTime; }
    void Dump() {}

    void OnSingletonInit() override;
    void Update() override;
    void OnDestroy() override;

private:
    BinaryHeap<TimeItem> m_UnScaleTimeHeap{128, BinaryHeapSortMode::kMin}, m_ScaleTimeHeap{128, BinaryHeapSortMode::kMin};
    double m_CurrentUnScaleTime = -1, m_CurrentScaleTime = -1;
};

}
