#pragma once
#include "minigames/host/base/BinaryHeap.h"
#include "minigames/host/base/ObjectPool.h"
#include "minigames/host/base/Singletons.h"

namespace tq::MiniGameBase {

// A call that is due once, so many times, or (−1) until it is cancelled.
class TimeItem : public IPoolable {
public:
    float mDelayTime = 0, mSortScore = 0;                      // the second is when it is due, on its clock
    bool mIsEnable = true, mIsCache = false;                   // mIsCache: lies in the pool
    int mRepeatCount = 0, mCallbackTick = 0, mHeapIndex = 0;
    Callback<void()> mCallback;

    static std::shared_ptr<TimeItem> Acquire(Callback<void()> callback, float delayTime, int repeatCount);
    void Set(Callback<void()> callback, float delayTime, int repeatCount);
    void OnTimeTick();
    bool NeedRepeat() const { return mRepeatCount != 0; }
    void Cancel() { if (std::exchange(mIsEnable, false)) mCallback = {}; }
    float DelayTime() const { return mDelayTime; }
    void Recycle() { Cancel(); }                               // goes back to the pool once nobody holds it
    const Callback<void()>& callback() const { return mCallback; }
    float SortScore() const { return mSortScore; }
    void SortScore(float v) { mSortScore = v; }
    int HeapIndex() const { return mHeapIndex; }
    void HeapIndex(int v) { mHeapIndex = v; }
    bool isEnable() const { return mIsEnable; }
    bool IsRecycled() const { return mIsCache; }
    void IsRecycled(bool v) { mIsCache = v; }
    float Ticks() const { return float(mCallbackTick); }
    void RebuildHeap(BinaryHeap<TimeItem>& heap) { heap.RebuildAtIndex(mHeapIndex); }

    void Init() override { mIsCache = false, mIsEnable = true, mCallbackTick = 0, mHeapIndex = 0; }
    void Reset() override { mIsCache = true, mCallback = {}; }
};

// Runs delayed and repeated calls, on the game's clock and on the real one.
class Timer : public MonoSingleton<Timer> {
public:
    using Item = std::shared_ptr<TimeItem>;
    BinaryHeap<TimeItem> m_UnScaleTimeHeap{128, BinaryHeapSortMode::kMin}, m_ScaleTimeHeap{128, BinaryHeapSortMode::kMin};
    float m_CurrentUnScaleTime = -1, m_CurrentScaleTime = -1;

    void ResetMgr() { m_UnScaleTimeHeap.Clear(), m_ScaleTimeHeap.Clear(); }
    void StartMgr();
    Item Post2Scale(Callback<void()> callback, float delay, int repeat = 1);
    void Post2Scale(const Item& item) { Post(m_ScaleTimeHeap, m_CurrentScaleTime, item); }
    Item Post2Really(Callback<void()> callback, float delay, int repeat = 1);
    void Post2Really(const Item& item) { Post(m_UnScaleTimeHeap, m_CurrentUnScaleTime, item); }
    Item Post2ReallyAt(Callback<void()> callback, int64_t wallMilliseconds);           // whole seconds from now, the rest dropped
    float currentScaleTime() const { return m_CurrentScaleTime; }
    float currentUnScaleTime() const { return m_CurrentUnScaleTime; }
    void Dump() {}

    void OnSingletonInit() override { ResetMgr(), StartMgr(); }
    void Update() override;

private:
    static void Post(BinaryHeap<TimeItem>& heap, float now, const Item& item);
    static void Run(BinaryHeap<TimeItem>& heap, float now);
};

}
