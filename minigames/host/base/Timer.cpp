#include "minigames/host/base/Timer.h"

DESCRIBE(tq::MiniGameBase::TimeItem) { METHODS(Cancel, Recycle, NeedRepeat, Ticks) }
DESCRIBE(tq::MiniGameBase::Timer, engine::Component) {
    VIEWS(Instance, currentScaleTime, currentUnScaleTime)
    METHODS(ResetMgr, StartMgr)
    METHOD(Post2Scale, [](engine::Ref<Self> t, engine::Callback<void()> f, float delay) { return t->Post2Scale(f, delay); })
    METHOD(Post2Scale, [](engine::Ref<Self> t, engine::Callback<void()> f, float delay, int repeat) { return t->Post2Scale(f, delay, repeat); })
    METHOD(Post2Really, [](engine::Ref<Self> t, engine::Callback<void()> f, float delay) { return t->Post2Really(f, delay); })
    METHOD(Post2Really, [](engine::Ref<Self> t, engine::Callback<void()> f, float delay, int repeat) { return t->Post2Really(f, delay, repeat); })
}

namespace tq::MiniGameBase {

std::shared_ptr<TimeItem> TimeItem::Acquire(Callback<void()> callback, float delayTime, int repeatCount) {
    auto item = ObjectPool::Acquire<TimeItem>();
    item->Set(std::move(callback), delayTime, repeatCount);
    return item;
}
void TimeItem::Set(Callback<void()> callback, float delayTime, int repeatCount) {
    mCallback = std::move(callback), mDelayTime = delayTime, mRepeatCount = repeatCount, mCallbackTick = 0;
}
void TimeItem::OnTimeTick() {
    if (auto f = mCallback) {                                  // a copy: it may cancel this very item
        ++mCallbackTick;
        Guarded("a timer", [&] { f(); });
    }
    if (mRepeatCount >= 1) --mRepeatCount;
}

void Timer::StartMgr() { m_CurrentUnScaleTime = Time::unscaledTime(), m_CurrentScaleTime = Time::gameTime(); }

Timer::Item Timer::Post2Scale(Callback<void()> callback, float delay, int repeat) {
    auto item = TimeItem::Acquire(std::move(callback), delay, repeat);
    Post2Scale(item);
    return item;
}
Timer::Item Timer::Post2Really(Callback<void()> callback, float delay, int repeat) {
    auto item = TimeItem::Acquire(std::move(callback), delay, repeat);
    Post2Really(item);
    return item;
}
Timer::Item Timer::Post2ReallyAt(Callback<void()> callback, int64_t moment) {
    int64_t ahead = moment - Time::wallMilliseconds();
    if (ahead <= -1000) {
        LogWarning("Timer Set Pass Time...");
        ahead = 0;
    }
    return Post2Really(std::move(callback), float(ahead / 1000));
}

// A negative delay would be due again at once, for ever.
void Timer::Post(BinaryHeap<TimeItem>& heap, float now, const Item& item) {
    item->SortScore(now + std::max(item->DelayTime(), 0.f));
    heap.Insert(item);
}

void Timer::Run(BinaryHeap<TimeItem>& heap, float now) {
    while (auto item = heap.Top()) {
        if (item->isEnable() && item->SortScore() >= now) break;
        heap.Pop();
        if (item->isEnable()) item->OnTimeTick();
        if (item->isEnable() && item->NeedRepeat()) Post(heap, now, item);
        else if (item.use_count() == 1) ObjectPool::Release(item);         // who still holds it may cancel it, and must not stop another's
    }
}

void Timer::Update() {
    StartMgr();
    Run(m_UnScaleTimeHeap, m_CurrentUnScaleTime);
    Run(m_ScaleTimeHeap, m_CurrentScaleTime);
}

}
