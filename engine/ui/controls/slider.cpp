#include "engine/ui/controls/controls.h"

namespace engine {

DESCRIBE(Slider::Direction) { VALUES(LeftToRight, RightToLeft, BottomToTop, TopToBottom) }
DESCRIBE(Slider, Selectable) {
    FIELDS(fillRect, handleRect, direction, onValueChanged)
    PROPERTIES(minValue, maxValue, wholeNumbers)
    PROPERTY(value, SetWithoutNotify)
    VIEWS(normalizedValue)
    METHODS(SetWithoutNotify)
}
DESCRIBE(Scrollbar, Selectable) {
    FIELDS(handleRect, vertical, onValueChanged)
    PROPERTIES(size)
    PROPERTY(value, SetWithoutNotify)
    METHODS(SetWithoutNotify)
}

static float Number(float v) { return std::isnan(v) ? 0 : v; }  // a bar's share may be 0 of 0

static void Stretch(const Ref<RectTransform>& rect, int axis, float from, float to) {
    if (!rect) return;
    Vector2 min = rect->anchorMin(), max = rect->anchorMax();
    min[axis] = from;
    max[axis] = to;
    rect->anchorMin(min);
    rect->anchorMax(max);
}
// Where the finger is along the bar that the part moves in, 0 to 1.
static float PartOfBar(const Ref<RectTransform>& part, int axis, const PointerEvent& e, float otherwise) {
    auto bar = part ? As<RectTransform>(part->parent()) : Ref<RectTransform>();
    Vector2 local;
    if (!bar || !UiGeometry::ScreenToLocalPoint(bar, e.position, e.pressCamera(), local)) return otherwise;
    Rect r = bar->rect();
    return r.size()[axis] > 0 ? Clamp01((local - r.min())[axis] / r.size()[axis]) : otherwise;
}

void Slider::minValue(float v) {
    min_ = Number(v);
    Set(value_, InScene());
    Show();
}
void Slider::maxValue(float v) {
    max_ = Number(v);
    Set(value_, InScene());
    Show();
}
void Slider::wholeNumbers(bool v) {
    whole_ = v;
    Set(value_, InScene());
}
float Slider::normalizedValue() const { return min_ == max_ ? 0 : Clamp01(Number((value_ - min_) / (max_ - min_))); }
void Slider::OnFieldSet() {
    Selectable::OnFieldSet();
    Show();
}
void Slider::OnEnable() {
    Selectable::OnEnable();
    Set(value_, false);
    Show();
}

void Slider::Set(float v, bool notify) {
    v = Number(v);
    if (InScene()) v = Clamp(v, min_, max_);  // while it is being made the range may come after the value
    if (whole_) v = std::round(v);
    if (v == value_) return;
    value_ = v;
    Show();
    if (notify) onValueChanged.Invoke(v);
}
void Slider::Show() {
    if (!InScene()) return;
    int axis = direction >= Direction::BottomToTop;
    bool reversed = direction == Direction::RightToLeft || direction == Direction::TopToBottom;
    float n = normalizedValue(), at = reversed ? 1 - n : n;
    auto picture = fillRect ? fillRect->GetComponent<Image>() : Ref<Image>();
    if (picture && picture->imageType() == Image::Type::Filled) picture->fillAmount(n);
    else Stretch(fillRect, axis, reversed ? at : 0, reversed ? 1 : at);
    Stretch(handleRect, axis, at, at);
}
void Slider::Follow(PointerEvent& e) {
    if (!activeAndEnabled() || !IsInteractable() || e.button != PointerButton::Left) return;
    bool reversed = direction == Direction::RightToLeft || direction == Direction::TopToBottom;
    float now = reversed ? 1 - normalizedValue() : normalizedValue();
    float at = PartOfBar(handleRect ? handleRect : fillRect, direction >= Direction::BottomToTop, e, now);
    normalizedValue(reversed ? 1 - at : at);
}
void Slider::OnPointerDown(PointerEvent& e) {
    Selectable::OnPointerDown(e);
    e.dragsAtOnce = true;
    Follow(e);
}
void Slider::OnDrag(PointerEvent& e) { Follow(e); }

void Scrollbar::OnFieldSet() {
    Selectable::OnFieldSet();
    Show();
}
void Scrollbar::OnEnable() {
    Selectable::OnEnable();
    Show();
}
void Scrollbar::size(float v) {
    size_ = Clamp01(Number(v));
    Show();
}
void Scrollbar::SetWithoutNotify(float v) {
    value_ = Clamp01(Number(v));
    Show();
}
void Scrollbar::value(float v) {
    if (Clamp01(Number(v)) == value_) return;
    SetWithoutNotify(v);
    onValueChanged.Invoke(value_);
}
void Scrollbar::Show() {
    float begin = value_ * (1 - size_);
    if (object && object->scene()) Stretch(handleRect, vertical, begin, begin + size_);
}
void Scrollbar::OnPointerDown(PointerEvent& e) {
    Selectable::OnPointerDown(e);
    if (!IsInteractable()) return;
    e.dragsAtOnce = true;
    grip_ = PartOfBar(handleRect, vertical, e, value_) - value_ * (1 - size_);
    if (grip_ >= 0 && grip_ <= size_) return onValueChanged.Invoke(value_);  // a flying list stops
    grip_ = size_ / 2;                                                       // the handle's middle comes to the finger
    OnDrag(e);
}
void Scrollbar::OnDrag(PointerEvent& e) {
    if (!IsInteractable() || size_ >= 1) return;
    value((PartOfBar(handleRect, vertical, e, value_) - grip_) / (1 - size_));
}

}
