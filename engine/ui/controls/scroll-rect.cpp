#include "engine/core/clock.h"
#include "engine/math/usable.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/controls/layout.h"

namespace engine {

DESCRIBE(ScrollRect::Movement) { VALUES(Unrestricted, Elastic, Clamped) }
DESCRIBE(ScrollRect, Component) {
    NEEDS(RectTransform)
    FIELDS(content, viewport, horizontal, vertical, movement, elasticity, inertia, decelerationRate, scrollSensitivity)
    FIELDS(horizontalScrollbar, verticalScrollbar, onValueChanged)
    VIEWS(normalizedPosition, horizontalNormalizedPosition, verticalNormalizedPosition, velocity)
    METHODS(StopMovement, SetContentAnchoredPosition, OnBeginDrag, OnDrag, OnEndDrag, OnScroll)
}

Ref<RectTransform> ScrollRect::View() const { return viewport ? viewport : As<RectTransform>(transform); }

// The content in the view's space. One smaller than the view counts as large as it, so that it stays where its pivot puts it.
Rect ScrollRect::ContentBounds() const {
    auto view = View();
    Bounds b = UiGeometry::RelativeBounds(view, content);
    Rect r{b.min().x, b.min().y, b.size.x, b.size.y}, v = view->rect();
    Vector2 pivot = content->pivot();
    if (r.width < v.width) {
        r.x -= (v.width - r.width) * pivot.x;
        r.width = v.width;
    }
    if (r.height < v.height) {
        r.y -= (v.height - r.height) * pivot.y;
        r.height = v.height;
    }
    return r;
}
// By their own measures: those in the view's space shake when the view moves.
Vector2 ScrollRect::Room() const {
    return content ? content->rect().size() * Vector2(content->localScale()) - View()->rect().size() : Vector2();
}
Vector2 ScrollRect::Overrun(Vector2 shift) const {
    Vector2 back;
    if (movement == Movement::Unrestricted) return back;
    Rect c = ContentBounds(), v = View()->rect();
    for (int i = 0; i < 2; ++i) {
        if (!(i ? vertical : horizontal)) continue;
        float low = v.min()[i] - c.min()[i] - shift[i], high = v.max()[i] - c.max()[i] - shift[i];
        back[i] = low < -0.001f ? low : high > 0.001f ? high : 0;
    }
    return back;
}

Vector2 ScrollRect::normalizedPosition() const {
    Vector2 n;
    if (!content) return n;
    Rect c = ContentBounds(), v = View()->rect();
    for (int i = 0; i < 2; ++i) {
        float hidden = c.size()[i] - v.size()[i];
        n[i] = hidden > 0.001f ? (v.min()[i] - c.min()[i]) / hidden : v.min()[i] > c.min()[i] + 0.001f;
    }
    return n;
}
void ScrollRect::normalizedPosition(Vector2 v) {
    SetNormalized(0, v.x);
    SetNormalized(1, v.y);
}
void ScrollRect::SetNormalized(int axis, float n) {
    if (!content) return;
    RebuildMarkedLayouts();  // a chat scrolls to the line that it has just added
    Rect c = ContentBounds(), v = View()->rect();
    float hidden = c.size()[axis] - v.size()[axis], move = v.min()[axis] - n * hidden - c.min()[axis];
    velocity_[axis] = 0;
    if (std::fabs(move) < 0.001f) return;
    Vector2 p = content->anchoredPosition();
    p[axis] += move;
    content->anchoredPosition(p);
}

void ScrollRect::SetContentAnchoredPosition(Vector2 p) {
    Vector2 now = content->anchoredPosition();
    if (!horizontal) p.x = now.x;
    if (!vertical) p.y = now.y;
    if (movement == Movement::Clamped) p += Overrun(p - now);
    if (p.x != now.x || p.y != now.y) content->anchoredPosition(p);
}

void ScrollRect::OnEnable() {
    told_ = {NAN, NAN};
    if (content) told_ = last_ = content->anchoredPosition();
    toldRoom_ = Room();
    if (horizontalScrollbar) horizontalScrollbar->onValueChanged.Add({this, &ScrollRect::OnHorizontalBar});
    if (verticalScrollbar) verticalScrollbar->onValueChanged.Add({this, &ScrollRect::OnVerticalBar});
}
void ScrollRect::OnDisable() {
    if (horizontalScrollbar) horizontalScrollbar->onValueChanged.Remove({this, &ScrollRect::OnHorizontalBar});
    if (verticalScrollbar) verticalScrollbar->onValueChanged.Remove({this, &ScrollRect::OnVerticalBar});
    dragging_ = false;
    velocity_ = {};
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

bool ScrollRect::HeldByAnother(const PointerEvent& e) const { return dragging_ && !holder_.expired() && !Follows(e); }
void ScrollRect::OnInitializePotentialDrag(PointerEvent& e) {
    if (HeldByAnother(e)) return;
    constexpr float Crawl = 100;  // units a second: who taps a slower list means what lies there
    if (velocity_.length() > Crawl) e.eligibleForClick = false;
    velocity_ = {};
}
void ScrollRect::OnBeginDrag(PointerEvent& e) {
    if (e.button != PointerButton::Left || HeldByAnother(e)) return;
    finger_ = e.pointerId;
    holder_ = e.weak_from_this();
    if (!content || !activeAndEnabled()) return;
    // Its item no longer looks pressed, but hears of the release only when the finger lifts.
    if (auto item = e.pointerPress ? e.pointerPress->GetComponent<Selectable>() : nullptr) item->Selectable::OnPointerUp(e);
    UiGeometry::ScreenToLocalPoint(View(), e.position - e.delta, e.pressCamera(), begin_);  // a quick finger is already far from it
    start_ = content->anchoredPosition();
    dragging_ = true;
}
void ScrollRect::OnDrag(PointerEvent& e) {
    Vector2 local;
    if (!dragging_ || !Follows(e) || !content || !UiGeometry::ScreenToLocalPoint(View(), e.position, e.pressCamera(), local)) return;
    Vector2 to = start_ + local - begin_, back = Overrun(to - content->anchoredPosition()), room = View()->rect().size();
    to += back;
    constexpr float Stiffness = 0.55f;  // beyond the end the content lags more and more behind the finger
    if (movement == Movement::Elastic)
        for (int i = 0; i < 2; ++i)
            if (back[i] != 0) to[i] -= (1 - 1 / (std::fabs(back[i]) * Stiffness / room[i] + 1)) * room[i] * Sign(back[i]);
    SetContentAnchoredPosition(to);
}
void ScrollRect::OnEndDrag(PointerEvent& e) {
    if (!Follows(e)) return;
    if (dragging_ && content && content->anchoredPosition() != last_) {  // it went on until it was lifted
        const Vector2 before = velocity_;
        ScrollRect::LateUpdate();
        if (Vector2::Dot(before, velocity_) > Vector2::Dot(velocity_, velocity_)) velocity_ = before;  // which took less than a frame
    }
    dragging_ = false;
}
void ScrollRect::OnScroll(PointerEvent& e) {
    if (!content) return;
    Vector2 by{0, -e.scrollDelta.y * scrollSensitivity};
    if (!vertical) by = {-by.y, 0};
    SetContentAnchoredPosition(content->anchoredPosition() + by);
}

// ---- by itself -----------------------------------------------------------------------------------------------------------------

void ScrollRect::LateUpdate() {
    if (!content) return;
    const bool byPointer = std::weak_ptr<PointerEvent>().owner_before(holder_);  // else a caller's own event, which never lasts
    if (byPointer && holder_.expired()) dragging_ = false;
    float step = Time::unscaledFrameTime();
    Vector2 now = content->anchoredPosition();
    if (step > 0 && dragging_ && inertia) {
        Vector2 speed = (now - last_) / step;
        velocity_ = Vector2::Lerp(velocity_, speed, 1 - std::exp(-20 * step));  // soon none under a finger that rests
    }
    Vector2 back = Overrun({});
    if (step > 0 && !dragging_ && (back.x != 0 || back.y != 0 || velocity_.x != 0 || velocity_.y != 0)) {
        Vector2 to = now;
        for (int i = 0; i < 2; ++i) {
            if (movement == Movement::Elastic && back[i] != 0) {
                to[i] = SmoothDamp(now[i], now[i] + back[i], velocity_[i], elasticity, step);
                if (std::fabs(velocity_[i]) < 1) {
                    velocity_[i] = 0;
                    to[i] = now[i] + back[i];
                }
            } else if (inertia) {
                velocity_[i] *= std::pow(decelerationRate, step);
                if (std::fabs(velocity_[i]) < 1) velocity_[i] = 0;
                to[i] += velocity_[i] * step;
                if (movement == Movement::Clamped && Overrun(to - now)[i] != 0) velocity_[i] = 0;  // at its end
            } else velocity_[i] = 0;
        }
        if (Within(LargestUsable, to)) SetContentAnchoredPosition(to);
        else velocity_ = {};
    }
    last_ = content->anchoredPosition();
    Tell();
}
void ScrollRect::Tell() {
    Vector2 n = normalizedPosition();
    Rect c = ContentBounds(), v = View()->rect();
    if (horizontalScrollbar) {
        horizontalScrollbar->size(c.width > 0 ? v.width / c.width : 1);
        horizontalScrollbar->SetWithoutNotify(n.x);
    }
    if (verticalScrollbar) {
        verticalScrollbar->size(c.height > 0 ? v.height / c.height : 1);
        verticalScrollbar->SetWithoutNotify(n.y);
    }
    bool first = std::isnan(told_.x);  // the content came after it was switched on
    const Vector2 room = Room();       // the share also changes with the length of the list
    if (last_.x == told_.x && last_.y == told_.y && room == toldRoom_) return;
    told_ = last_;
    toldRoom_ = room;
    if (!first) onValueChanged.Invoke(n);
}

}
