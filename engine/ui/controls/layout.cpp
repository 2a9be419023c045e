#include "engine/ui/controls/layout.h"
#include "engine/animation/tween-span.h"
#include "engine/math/usable.h"
#include "engine/ui/graphic.h"

namespace engine {

DESCRIBE(LayoutPart, Component) { NEEDS(RectTransform) }
DESCRIBE(LayoutElement, LayoutPart) { PROPERTIES(ignoreLayout, minSize, preferredSize, flexibleSize) }
DESCRIBE(LayoutGroup, LayoutPart) { PROPERTIES(padding, childAlignment) }
DESCRIBE(LinearLayoutGroup, LayoutGroup) { PROPERTIES(spacing, controlWidth, controlHeight, expandWidth, expandHeight, reversed) }
DESCRIBE(HorizontalLayoutGroup, LinearLayoutGroup) {}
DESCRIBE(VerticalLayoutGroup, LinearLayoutGroup) {}
DESCRIBE(GridLayoutGroup, LayoutGroup) { PROPERTIES(cellSize, spacing, columns, rows) }
DESCRIBE(ContentSizeFitter, LayoutPart) { PROPERTIES(horizontal, vertical) }
DESCRIBE(AspectRatioFitter, Component) {
    NEEDS(RectTransform)
    FIELDS(ratio)
}

// ---- what must be arranged -------------------------------------------------------------------------------------------------------

namespace {
int arrangers = 0;  // groups and fitters that are on
List<Ref<RectTransform>> marked;
Transform* arranging = nullptr;  // with all below it
bool resized;                    // something, while it was arranged
}

static bool Arranges(const Component& c) { return c.type().Is(classOf<LayoutGroup>) || c.type().Is(classOf<ContentSizeFitter>); }
static bool Arranges(const Ref<Transform>& t) {
    return std::ranges::any_of(t->object->components(), [](auto& c) { return c && c->enabled() && Arranges(*c); });
}
void MarkLayout(Ref<RectTransform> rect) {
    if (!arrangers || !rect || (arranging && rect->IsChildOf(Ref(arranging)))) return;
    Ref<RectTransform> top = Arranges(rect) ? rect : Ref<RectTransform>();  // groups within groups: the outermost one settles all
    for (auto t = As<RectTransform>(rect->parent()); t && Arranges(t); t = As<RectTransform>(t->parent())) top = t;
    if (top && !marked.Contains(top)) marked.push_back(top);
}
void LayoutPart::OnEnable() {
    arrangers += Arranges(*this);
    Changed();
}
void LayoutPart::OnDisable() {
    arrangers -= Arranges(*this);
    Changed();
}
void LayoutPart::Changed() {
    if (object && object->active()) MarkLayout(As<RectTransform>(transform));
}

static void Rebuild(const Ref<RectTransform>& rect) {  // children first: the parent places what they have become
    if (!rect->object->active()) return;
    for (auto& c : List<Ref<Transform>>(rect->children()))
        if (auto r = As<RectTransform>(c)) Rebuild(r);
    if (auto f = rect->GetComponent<ContentSizeFitter>(); f && f->enabled()) f->Apply();
    if (auto g = rect->GetComponent<LayoutGroup>(); g && g->enabled()) g->Arrange();
}
void RebuildLayoutNow(Ref<RectTransform> rect) {
    if (!rect) return;
    const auto coming = Tweens::AtHome();
    Transform* outer = std::exchange(arranging, rect.get());
    resized = true;
    for (int i = 0; i < 10 && std::exchange(resized, false); ++i)  // a size given from above may change what is wished below
        Guarded("a layout", [&] { Rebuild(rect); });
    arranging = outer;
    resized = outer;  // its listener has asked for this one: it may have more to settle
}
void RebuildMarkedLayouts() {
    for (auto& r : std::exchange(marked, {})) RebuildLayoutNow(r);
}

Vector2 PreferredSize(Ref<RectTransform> rect, bool least) {
    Vector2 size;
    auto e = rect->GetComponent<LayoutElement>();
    if (auto g = rect->GetComponent<LayoutGroup>(); g && g->enabled()) size = g->Preferred(least);
    else if (auto graphic = rect->GetComponent<Graphic>(); graphic && !least) size = graphic->PreferredSize();
    if (!e || !e->enabled()) return size;
    for (int i = 0; i < 2; ++i) {
        if (!least && e->preferredSize()[i] >= 0) size[i] = e->preferredSize()[i];
        size[i] = std::max(size[i], e->minSize()[i]);
    }
    return size;
}

void ContentSizeFitter::Apply() {
    auto rect = As<RectTransform>(transform);
    const Vector2 before = rect->rect().size();
    if (horizontal_) rect->SetSizeKeepingAnchors(0, PreferredSize(rect).x);
    if (vertical_) rect->SetSizeKeepingAnchors(1, PreferredSize(rect).y);  // a text's height depends on its width
    if (before != rect->rect().size()) resized = true;
}

void AspectRatioFitter::LateUpdate() {
    auto rect = As<RectTransform>(transform), parent = As<RectTransform>(transform->parent());
    if (!parent || !(ratio > 0 && Within(LargestUsable, ratio))) return;
    float width = std::max(parent->rect().width, parent->rect().height / ratio);
    if (rect->rect().size() == Vector2(width, width * ratio)) return;
    rect->SetSizeKeepingAnchors(0, width);
    rect->SetSizeKeepingAnchors(1, width * ratio);
}

// ---- groups --------------------------------------------------------------------------------------------------------------------

List<Ref<RectTransform>> LayoutGroup::Children() {
    List<Ref<RectTransform>> all;
    for (auto& t : transform->children()) {
        auto r = As<RectTransform>(t);
        if (!r || !r->object->activeSelf() || r->object->dying()) continue;
        auto e = r->GetComponent<LayoutElement>();
        if (!e || !e->enabled() || !e->ignoreLayout()) all.push_back(r);
    }
    return all;
}
void LayoutGroup::Place(Ref<RectTransform> child, Vector2 corner, Vector2 size) {
    if (size != child->rect().size()) resized = true;
    child->anchorMin({0, 1});
    child->anchorMax({0, 1});
    child->sizeDelta(size);
    Vector2 pivot = child->pivot();
    child->anchoredPosition({corner.x + size.x * pivot.x, -corner.y - size.y * (1 - pivot.y)});
}

Vector2 LinearLayoutGroup::SizeOf(const Ref<RectTransform>& child, bool least) const {
    const Vector2 own = child->rect().size();
    if (!control_[0] && !control_[1]) return own;
    const Vector2 wish = PreferredSize(child, least);
    return {control_[0] ? wish.x : own.x, control_[1] ? wish.y : own.y};
}
Vector2 LinearLayoutGroup::Around(const List<Vector2>& sizes) const {
    Vector2 all;
    all[axis_] = spacing_ * float(std::max(sizes.count() - 1, 0));
    for (Vector2 size : sizes) {
        all[axis_] += size[axis_];
        all[!axis_] = std::max(all[!axis_], size[!axis_]);
    }
    return all + Margins();
}
Vector2 LinearLayoutGroup::Preferred(bool least) {
    List<Vector2> sizes;
    for (auto& c : Children()) sizes.push_back(SizeOf(c, least));
    return Around(sizes);
}
void LinearLayoutGroup::Arrange() {
    auto children = Children();
    if (children.empty()) return;
    if (reversed_) std::reverse(children.begin(), children.end());
    List<Vector2> sizes;
    for (auto& c : children) sizes.push_back(SizeOf(c));
    const Vector2 own = As<RectTransform>(transform)->rect().size(), room = own - Margins();
    const float left = own[axis_] - Around(sizes)[axis_];  // axis 0 across, 1 down
    auto Flexible = [&](const Ref<RectTransform>& c) {
        auto e = c->GetComponent<LayoutElement>();
        return e && e->enabled() ? std::max(0.f, e->flexibleSize()[axis_]) : 0;
    };
    const bool allGive = Flexible(As<RectTransform>(transform)) > 0;
    float flexible = 0;
    List<float> parts;  // who takes how much of the room that is left; or, where room is missing, gives how much of his own
    for (int i = 0; i < children.count(); ++i) {
        float part = Flexible(children[i]);
        if (left < 0 && (part > 0 || allGive)) part = std::max(0.f, sizes[i][axis_] - SizeOf(children[i], true)[axis_]);
        parts.push_back(part);
        flexible += part;
    }
    float at = left > 0 && !expand_[axis_] && flexible <= 0 ? left * Align(axis_) : 0;
    for (int i = 0; i < children.count(); ++i) {
        Vector2 size = sizes[i], corner;
        float share = 0;
        if (flexible > 0) share = std::max(left / flexible, -1.f) * parts[i];
        else if (left > 0 && expand_[axis_]) share = left / float(children.size());
        float cell = size[axis_] + share;
        if (control_[axis_]) size[axis_] = cell;
        if (control_[!axis_] && (expand_[!axis_] || size[!axis_] > room[!axis_])) size[!axis_] = room[!axis_];
        corner[axis_] = at + (cell - size[axis_]) * Align(axis_);
        corner[!axis_] = (room[!axis_] - size[!axis_]) * Align(!axis_);
        Place(children[i], corner + Vector2(padding().x, padding().y), size);
        at += cell + spacing_;
    }
}

int GridLayoutGroup::Columns(int count) const {
    if (columns_ > 0) return columns_;
    if (rows_ > 0) return std::max(1, (count + rows_ - 1) / rows_);
    float room = As<RectTransform>(transform)->rect().width - Margins().x;
    return std::max(1, FloorToInt((room + spacing_.x + 0.001f) / std::max(cellSize_.x + spacing_.x, 0.001f)));
}
Vector2 GridLayoutGroup::Preferred(bool) {
    int count = Children().count(), across = std::min(Columns(count), std::max(count, 1)), down = (count + across - 1) / across;
    return Margins() + Vector2(float(across), float(std::max(down, 1))) * (cellSize_ + spacing_) - spacing_;
}
void GridLayoutGroup::Arrange() {
    auto children = Children();
    int across = Columns(children.count());
    Vector2 spare = As<RectTransform>(transform)->rect().size() - Preferred();
    Vector2 begin{padding().x + spare.x * Align(0), padding().y + spare.y * Align(1)};
    for (int i = 0; i < children.count(); ++i)
        Place(children[i], begin + (cellSize_ + spacing_) * Vector2(float(i % across), float(i / across)), cellSize_);
}

}
