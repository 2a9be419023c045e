#include "minigames/host/base/Timer.h"

DESCRIBE(tq::MiniGameBase::TimeItem) {
    VIEWS(isEnable, IsRecycled, Ticks, SortScore, HeapIndex, callback)
    METHODS(Acquire, Set, Cancel, Recycle, NeedRepeat, DelayTime)
}
DESCRIBE(tq::MiniGameBase::Timer, engine::Component) {
    VIEWS(Instance, IsApplicationQuit, currentScaleTime, currentUnScaleTime)
    METHODS(StartUp, Dispose, ResetMgr, StartMgr, Dump)
    OVERLOAD(Post2Scale, Self::Item(Callback<void()>, float, int))
    OVERLOAD(Post2Scale, void(const Self::Item&))
    OVERLOAD(Post2Really, Self::Item(Callback<void()>, float, int))
    OVERLOAD(Post2Really, void(const Self::Item&))
    OVERLOAD(Post2Really, Self::Item(Callback<void()>, const Date&))
    METHOD(Post2Scale, [](Ref<Self> timer, Callback<void()> callback, float delay) { return timer->Post2Scale(callback, delay); })
    METHOD(Post2Really, [](Ref<Self> timer, Callback<void()> callback, float delay) { return timer->Post2Really(callback, delay); })
}

namespace tq::MiniGameBase {

// ---- one call --------------------------------------------------------------------------------------------------------------------

std::shared_ptr<TimeItem> TimeItem::Acquire(Callback<void()> callback, float delayTime, int repeatCount) {
    auto item = ObjectPool::Acquire<TimeItem>();
    item->Set(std::move(callback), delayTime, repeatCount);
    return item;
}

void TimeItem::Set(Callback<void()> callback, float delayTime, int repeatCount) {
    mCallback = std::move(callback);
    mDelayTime = delayTime;
    mRepeatCount = repeatCount;
    mCallbackTick = 0;
}

void TimeItem::Cancel() {
    if (std::exchange(mIsEnable, false)) mCallback = {};
}

void TimeItem::OnTimeTick() {
    if (mCallback) {
        ++mCallbackTick;
        Guarded("a timer", Callback(mCallback));  // a copy: it may cancel this very item
    }
    if (mRepeatCount >= 1) --mRepeatCount;
}

void TimeItem::Init() {
    mIsCache = false;
    mIsEnable = true;
    mCallbackTick = mHeapIndex = 0;
}

void TimeItem::Reset() {
    mIsCache = true;
    mCallback = {};
}

// ---- all calls of one clock ------------------------------------------------------------------------------------------------------

static void Post(BinaryHeap<TimeItem>& heap, double now, const Timer::Item& item) {
    if (item) item->SortScore(now + std::max(0.f, item->DelayTime()));  // a negative delay would be due again at once, for ever
    heap.Insert(item);
}

static void RunDue(BinaryHeap<TimeItem>& heap, double now) {
    while (auto item = heap.Top()) {
        if (item->isEnable() && item->SortScore() >= now) break;
        heap.Pop();
        if (item->isEnable()) item->OnTimeTick();
        if (item->isEnable() && item->NeedRepeat()) Post(heap, now, item);
        else if (item.use_count() == 1) ObjectPool::Release(item);  // who still holds it may cancel it, and must not stop another's
        else item->Reset();                                         // its call may hold its holder
    }
}

// ---- the timer -------------------------------------------------------------------------------------------------------------------

void Timer::Post2Scale(const Item& item) { Post(m_ScaleTimeHeap, m_CurrentScaleTime, item); }
void Timer::Post2Really(const Item& item) { Post(m_UnScaleTimeHeap, m_CurrentUnScaleTime, item); }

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

Timer::Item Timer::Post2Really(Callback<void()> callback, const Date& moment) {
    int64_t seconds = (moment.localMilliseconds() - Time::wallMilliseconds()) / 1000;
    if (seconds < 0) LogWarning("Timer Set Pass Time...");
    return Post2Really(std::move(callback), std::max(float(seconds), 0.f));
}

void Timer::ResetMgr() {
    m_UnScaleTimeHeap.Clear();
    m_ScaleTimeHeap.Clear();
}

void Timer::StartMgr() {
    m_CurrentUnScaleTime = Time::playTime();
    m_CurrentScaleTime = Time::appTime();
}

void Timer::OnSingletonInit() {
    ResetMgr();
    StartMgr();
}

void Timer::Update() {
    StartMgr();
    RunDue(m_UnScaleTimeHeap, m_CurrentUnScaleTime);
    RunDue(m_ScaleTimeHeap, m_CurrentScaleTime);
}

void Timer::OnDestroy() {
    ResetMgr();  // a waiting call may hold this timer
    MonoSingleton::OnDestroy();
}

}
