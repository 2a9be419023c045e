#pragma once
#include "engine/ui/controls/controls.h"
#include "engine/ui/controls/layout.h"

// Scrolling for views with pages. The game's own screen has none.
namespace DezoroRevo::Pembrovi::Common {
using namespace engine;

// A scroll view that can come to rest on whole pages, of which some may be locked.
class ScrollRectBase : public ScrollRect {
public:
    using PointerCallback = Callback<void(std::shared_ptr<PointerEvent>)>;

    PointerCallback BeginDrag, Drag, EndDrag;
    Callback<void()> OnClick;
    Callback<void(int)> EndDragItem;  // the page that a drag has chosen
    Callback<void(Vector2)> ValueChanged;
    float scrollpercent = 0;        // how far it is scrolled to the right, 0 to 1
    bool UseWhole = false;          // rests on pages
    bool _usegrag = true;           // takes drags,
    bool DragDisableForce = false;  // unless this says no
    bool bUseScrollEvent = true;
    float SpeedCritical = 20;  // a finger as fast as this, in pixels an event, turns the page
    float Whole_PerOne = 0;    // a page's width
    int Whole_Count = 0;
    float AllWidth = 0;
    bool _dragging = false;
    bool _sendfinish = false;  // it rests on its page
    bool bUpdateEnd = false;
    float speed = 0;  // of the finger, along x
    int currentPage = 0;
    float scrollendpos = 0;  // where the page lies, 0 to 1
    Callback<void()> mPageAniFinish;
    List<bool> mLocks;
    bool bGotoStart = false;  // glides
    float mGotoValue = 0, mGotoTemp = 0;

    bool UseDrag() const { return !DragDisableForce && _usegrag; }
    void UseDrag(bool v);
    bool bDragging() const { return _dragging; }
    void bDragging(bool v);
    bool bSendFinish() const { return _sendfinish; }
    void bSendFinish(bool v) { _sendfinish = v; }

    void Awake() override;
    void OnEnable() override {}
    void OnDisable() override {}
    void OnEnableWhole() {}
    void OnDisableWhole() {}
    void Update() override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnPointerClick(PointerEvent&) override { OnClick.Try(); }

    void RemoveAllListeners() { onValueChanged.Clear(); }
    void OnBeginDragInternal(PointerEvent& eventData);
    void OnDragInternal(PointerEvent& eventData);
    void OnEndDragInternal(PointerEvent& eventData);
    void OnBeginDragWhole(PointerEvent& eventData);
    void OnDragWhole(PointerEvent& eventData) { speed = eventData.delta.x; }
    void OnEndDragWhole(PointerEvent& eventData);
    void OnValueChanged(Vector2 value);

    void SetLocks(List<bool> locks) { mLocks = std::move(locks); }
    int GetNextUnlock(int startIndex, bool left) const;  // the start itself where no other is open
    void SetWhole(Ref<GridLayoutGroup> grid, int count);
    void SetPage(int page, bool animate, Callback<void()> onFinish);
    void UpdateScrollEndPos();
    int GetPage() const;  // by where it is scrolled
    void Goto(float value, bool animate);

private:
    void TurnPages();
    void Glide();
    int InPages(int page) const { return std::max(std::min(page, Whole_Count - 1), 0); }
    float ContentPlace() const;
    void ContentPlace(float v);
};

// On a scroll view inside another that goes the other way: each drag goes to one of them, by its first direction.
class MainUIScrollRectInsideCtrl : public Component {
public:
    Ref<ScrollRectBase> anotherScrollRect, thisScrollRect;
    bool thisIsUpAndDown = true;
    Callback<void()> Event_OnClick;
    bool bFirstDrag = true;

    void Awake() override { thisScrollRect = GetComponent<ScrollRectBase>(); }
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnPointerClick(PointerEvent&) override { Event_OnClick.Try(); }

private:
    Ref<ScrollRectBase> Chosen() const { return thisScrollRect->enabled() ? thisScrollRect : anotherScrollRect; }
};

// Switches all dragging of the interface off and on.
class EventSystemCtrl : public Component {
public:
    static inline Ref<EventSystemCtrl> Instance;
    Ref<EventSystem> mEventSystem;
    int defaultDragThreshold = 0;
    bool bEnable = true;

    void Start() override;
    void OnDestroy() override;
    void SetDragEnable(bool value);
};

}
