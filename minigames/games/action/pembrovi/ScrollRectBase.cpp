#include "minigames/games/action/pembrovi/ScrollRectBase.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::Common::ScrollRectBase, ScrollRect) {
    FIELDS(UseWhole, _usegrag, DragDisableForce, bUseScrollEvent, SpeedCritical, Whole_PerOne, Whole_Count, AllWidth)
    STATE(BeginDrag, Drag, EndDrag, OnClick, EndDragItem, ValueChanged, scrollpercent, _dragging, _sendfinish, bUpdateEnd, speed,
          currentPage, scrollendpos, mPageAniFinish, mLocks, bGotoStart, mGotoValue, mGotoTemp)
    VIEWS(UseDrag, bDragging, bSendFinish)
    METHODS(OnEnableWhole, OnDisableWhole, RemoveAllListeners, OnValueChanged, SetLocks, GetNextUnlock, SetWhole, SetPage,
            UpdateScrollEndPos, GetPage, Goto)
    METHOD(OnBeginDragInternal, [](Ref<Self> self, SharedRef<PointerEvent> eventData) { self->OnBeginDragInternal(*eventData); })
    METHOD(OnDragInternal, [](Ref<Self> self, SharedRef<PointerEvent> eventData) { self->OnDragInternal(*eventData); })
    METHOD(OnEndDragInternal, [](Ref<Self> self, SharedRef<PointerEvent> eventData) { self->OnEndDragInternal(*eventData); })
    METHOD(OnBeginDragWhole, [](Ref<Self> self, SharedRef<PointerEvent> eventData) { self->OnBeginDragWhole(*eventData); })
    METHOD(OnDragWhole, [](Ref<Self> self, SharedRef<PointerEvent> eventData) { self->OnDragWhole(*eventData); })
    METHOD(OnEndDragWhole, [](Ref<Self> self, SharedRef<PointerEvent> eventData) { self->OnEndDragWhole(*eventData); })
}
DESCRIBE(DezoroRevo::Pembrovi::Common::MainUIScrollRectInsideCtrl, Component) {
    FIELDS(anotherScrollRect, thisIsUpAndDown)
    STATE(thisScrollRect, Event_OnClick, bFirstDrag)
}
DESCRIBE(DezoroRevo::Pembrovi::Common::EventSystemCtrl, Component) {
    STATICS(Instance)
    STATE(mEventSystem, defaultDragThreshold, bEnable)
    METHODS(SetDragEnable)
}

namespace DezoroRevo::Pembrovi::Common {

// ---- pages -----------------------------------------------------------------------------------------------------------------------

void ScrollRectBase::UseDrag(bool v) {
    _usegrag = v;
    if (!v) _dragging = false;
}
void ScrollRectBase::bDragging(bool v) {
    _dragging = v;
    if (v) _sendfinish = false;
}

void ScrollRectBase::Awake() {
    ScrollRect::Awake();
    onValueChanged.Clear();
    onValueChanged.Add({this, &ScrollRectBase::OnValueChanged});
}
void ScrollRectBase::OnValueChanged(Vector2 value) {
    scrollpercent = value.x;
    ValueChanged.Try(value);
}

void ScrollRectBase::Update() {
    if (UseWhole) TurnPages();
    if (bGotoStart) Glide();
}

void ScrollRectBase::TurnPages() {
    constexpr float Speed = 7, NearlyThere = 2;  // in units of the content
    if (_dragging || _sendfinish) return;
    auto turn = [&](float now, float length) {
        const float next = Lerp(now, scrollendpos, Time::frameTime() * Speed);
        const bool there = std::fabs(next - scrollendpos) * length < NearlyThere;
        bUpdateEnd |= there;
        return there ? scrollendpos : next;
    };
    if (horizontal) horizontalNormalizedPosition(turn(horizontalNormalizedPosition(), content->sizeDelta().x));
    if (vertical) verticalNormalizedPosition(turn(verticalNormalizedPosition(), content->sizeDelta().y));
    if (!bUpdateEnd) return;
    _sendfinish = true;
    mPageAniFinish.Try();
}

int ScrollRectBase::GetPage() const {
    const double page = double(scrollpercent) * Whole_Count;
    return page > 0 ? int(std::min(page, std::max(Whole_Count - 1., 0.))) : 0;
}

int ScrollRectBase::GetNextUnlock(int startIndex, bool left) const {
    const int64_t step = left ? -1 : 1;
    if (mLocks.empty()) return int(std::clamp<int64_t>(startIndex + step, INT32_MIN, INT32_MAX));
    for (int64_t i = startIndex + step; i >= 0 && i < mLocks.count(); i += step)
        if (!mLocks[size_t(i)]) return int(i);
    return startIndex;
}

void ScrollRectBase::SetWhole(Ref<GridLayoutGroup> grid, int count) {
    UseWhole = true;
    Whole_PerOne = horizontal ? grid->cellSize().x : grid->cellSize().y;
    Whole_Count = count;
    AllWidth = Whole_PerOne * (float(count) - 1);
    content->sizeDelta({AllWidth, 0});
}
void ScrollRectBase::UpdateScrollEndPos() { scrollendpos = AllWidth != 0 ? Whole_PerOne * float(currentPage) / AllWidth : 0; }

void ScrollRectBase::SetPage(int page, bool animate, Callback<void()> onFinish) {
    mPageAniFinish = onFinish;
    currentPage = page;
    UpdateScrollEndPos();
    if (animate) {
        _sendfinish = bUpdateEnd = false;
        return;
    }
    if (horizontal) horizontalNormalizedPosition(scrollendpos);
    if (vertical) verticalNormalizedPosition(scrollendpos);
}

// ---- drags -----------------------------------------------------------------------------------------------------------------------

void ScrollRectBase::OnBeginDrag(PointerEvent& event) {
    if (bUseScrollEvent && UseDrag()) OnBeginDragInternal(event);
}
void ScrollRectBase::OnDrag(PointerEvent& event) {
    if (bUseScrollEvent && UseDrag()) OnDragInternal(event);
}
void ScrollRectBase::OnEndDrag(PointerEvent& event) {
    if (bUseScrollEvent && UseDrag()) OnEndDragInternal(event);
}
void ScrollRectBase::OnBeginDragInternal(PointerEvent& eventData) {
    ScrollRect::OnBeginDrag(eventData);
    if (UseWhole) OnBeginDragWhole(eventData);
    BeginDrag.Try(eventData.Shared());
}
void ScrollRectBase::OnDragInternal(PointerEvent& eventData) {
    ScrollRect::OnDrag(eventData);
    if (UseWhole) OnDragWhole(eventData);
    Drag.Try(eventData.Shared());
}
void ScrollRectBase::OnEndDragInternal(PointerEvent& eventData) {
    ScrollRect::OnEndDrag(eventData);
    if (UseWhole) OnEndDragWhole(eventData);
    EndDrag.Try(eventData.Shared());
}

void ScrollRectBase::OnBeginDragWhole(PointerEvent&) { bDragging(true); }
void ScrollRectBase::OnEndDragWhole(PointerEvent&) {
    if (std::fabs(speed) >= SpeedCritical) currentPage = InPages(GetNextUnlock(currentPage, speed > 0));
    else if (const int page = GetPage(); mLocks.empty() || (page < mLocks.count() && !mLocks[size_t(page)])) currentPage = page;
    UpdateScrollEndPos();
    bUpdateEnd = _dragging = false;
    speed = 0;
    EndDragItem.Try(currentPage);
}

// ---- gliding to a place ----------------------------------------------------------------------------------------------------------

float ScrollRectBase::ContentPlace() const { return horizontal ? content->anchoredPosition().x : content->anchoredPosition().y; }
void ScrollRectBase::ContentPlace(float v) {
    const Vector2 now = content->anchoredPosition();
    content->anchoredPosition(horizontal ? Vector2(v, now.y) : Vector2(now.x, v));
    mGotoTemp = v;
}
void ScrollRectBase::Goto(float value, bool animate) {
    if (!animate) return ContentPlace(value);
    mGotoValue = value;
    mGotoTemp = ContentPlace();
    bGotoStart = true;
}
void ScrollRectBase::Glide() {
    constexpr float NearlyThere = 3, Share = 0.2f;
    if (std::fabs(mGotoTemp - mGotoValue) < NearlyThere) bGotoStart = false;
    ContentPlace(Lerp(ContentPlace(), mGotoValue, Share));
}

// ---- two scroll views, and all drags ---------------------------------------------------------------------------------------------

void MainUIScrollRectInsideCtrl::OnBeginDrag(PointerEvent&) {
    if (anotherScrollRect) anotherScrollRect->enabled(false);
}
void MainUIScrollRectInsideCtrl::OnDrag(PointerEvent& event) {
    if (!anotherScrollRect) return;
    if (bFirstDrag) {
        const bool sideways = std::fabs(event.delta.x) > std::fabs(event.delta.y);
        thisScrollRect->enabled(sideways != thisIsUpAndDown);
        anotherScrollRect->enabled(sideways == thisIsUpAndDown);
        Chosen()->OnBeginDragInternal(event);
        bFirstDrag = false;
    }
    Chosen()->OnDragInternal(event);
}
void MainUIScrollRectInsideCtrl::OnEndDrag(PointerEvent& event) {
    if (!anotherScrollRect) return;
    Chosen()->OnEndDragInternal(event);
    thisScrollRect->enabled(true);
    anotherScrollRect->enabled(true);
    bFirstDrag = true;
}

void EventSystemCtrl::Start() {
    mEventSystem = EventSystem::current();
    Instance = this;
    defaultDragThreshold = mEventSystem->dragThreshold;
}
// The event system is the host's: it gets its threshold back.
void EventSystemCtrl::OnDestroy() {
    if (mEventSystem) SetDragEnable(true);
    if (Instance.object() == this) Instance = nullptr;
}
void EventSystemCtrl::SetDragEnable(bool value) {
    if (std::exchange(bEnable, value) != value) mEventSystem->dragThreshold = value ? defaultDragThreshold : INT32_MAX;
}

}
