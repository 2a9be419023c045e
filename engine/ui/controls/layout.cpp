#include "engine/ui/controls/layout.h"
#include "engine/ui/graphic.h"

namespace engine {

DESCRIBE(LayoutElement, Component) { FIELDS(ignoreLayout, minSize, preferredSize, flexibleSize) }
DESCRIBE(LayoutGroup, Component) {
    NEEDS(RectTransform)
    FIELDS(padding, childAlignment)
}
DESCRIBE(LinearLayoutGroup, LayoutGroup) { FIELDS(spacing, controlWidth, controlHeight, expandWidth, expandHeight, reversed) }
DESCRIBE(HorizontalLayoutGroup, LinearLayoutGroup) {}
DESCRIBE(VerticalLayoutGroup, LinearLayoutGroup) {}
DESCRIBE(GridLayoutGroup, LayoutGroup) { FIELDS(cellSize, spacing, columns, rows) }
DESCRIBE(ContentSizeFitter, Component) { FIELDS(horizontal, vertical) }
DESCRIBE(AspectRatioFitter, Component) {
    NEEDS(RectTransform)
    FIELDS(ratio)
}

// ---- what must be arranged -------------------------------------------------------------------------------------------------------

static List<Ref<RectTransform>> marked, arrangers;  // arrangers: whose object has a group or fitter that is on
static bool arranging = false;

static bool Arranges(const Ref<Transform>& t) {
    for (auto& c : t->object->components())
        if (c && c->enabled() && (c->type().Is(classOf<LayoutGroup>) || c->type().Is(classOf<ContentSizeFitter>))) return true;
    return false;
}
void MarkLayout(Ref<RectTransform> rect) {
    if (arranging || arrangers.empty() || !rect) return;
    Ref<RectTransform> top = Arranges(rect) ? rect : Ref<RectTransform>();  // groups within groups: the outermost one settles all
    for (auto t = As<RectTransform>(rect->parent()); t && Arranges(t); t = As<RectTransform>(t->parent())) top = t;
    if (top && !marked.Contains(top)) marked.push_back(top);
}
void MarkAllLayouts() {
    for (auto& r : List<Ref<RectTransform>>(arrangers)) MarkLayout(r);
}
static void Arranger(Component& c, bool on) {
    auto rect = As<RectTransform>(c.transform);
    if (on) arrangers.push_back(rect);
    else arrangers.Remove(rect);
    MarkLayout(rect);
}
void LayoutGroup::OnEnable() { Arranger(*this, true); }
void LayoutGroup::OnDisable() { Arranger(*this, false); }
void LayoutGroup::OnRectChanged() { MarkLayout(As<RectTransform>(transform)); }
void ContentSizeFitter::OnEnable() { Arranger(*this, true); }
void ContentSizeFitter::OnDisable() { Arranger(*this, false); }

static void Rebuild(const Ref<RectTransform>& rect) {  // children first: the parent places what they have become
    if (!rect->object->active()) return;
    for (auto& c : List<Ref<Transform>>(rect->children()))
        if (auto r = As<RectTransform>(c)) Rebuild(r);
    if (auto f = rect->GetComponent<ContentSizeFitter>(); f && f->enabled()) f->Apply();
    if (auto g = rect->GetComponent<LayoutGroup>(); g && g->enabled()) g->Arrange();
}
void RebuildLayoutNow(Ref<RectTransform> rect) {
    if (!rect) return;
    bool outer = std::exchange(arranging, true);
    for (int i = 0; i < 2; ++i) Guarded("a layout", [&] { Rebuild(rect); });  // a size given from above may change what is wished below
    arranging = outer;
}
void RebuildMarkedLayouts() {
    for (auto& r : std::exchange(marked, {})) RebuildLayoutNow(r);
}

Vector2 PreferredSize(Ref<RectTransform> rect) {
    Vector2 size;
    auto e = rect->GetComponent<LayoutElement>();
    if (auto g = rect->GetComponent<LayoutGroup>(); g && g->enabled()) size = g->Preferred();
    else if (auto graphic = rect->GetComponent<Graphic>()) size = graphic->PreferredSize();
    if (!e || !e->enabled()) return size;
    for (int i = 0; i < 2; ++i) {
        if (e->preferredSize[i] >= 0) size[i] = e->preferredSize[i];
        size[i] = std::max(size[i], e->minSize[i]);
    }
    return size;
}

void ContentSizeFitter::Apply() {
    auto rect = As<RectTransform>(transform);
    if (horizontal) rect->SetSizeKeepingAnchors(0, PreferredSize(rect).x);
    if (vertical) rect->SetSizeKeepingAnchors(1, PreferredSize(rect).y);  // a text's height depends on its width
}

void AspectRatioFitter::LateUpdate() {
    auto rect = As<RectTransform>(transform), parent = As<RectTransform>(transform->parent());
    if (!parent || !(ratio > 0)) return;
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
        if (!r || !r->object->activeSelf()) continue;
        auto e = r->GetComponent<LayoutElement>();
        if (!e || !e->enabled() || !e->ignoreLayout) all.push_back(r);
    }
    return all;
}
void LayoutGroup::Place(Ref<RectTransform> child, Vector2 corner, Vector2 size) {
    child->anchorMin({0, 1});
    child->anchorMax({0, 1});
    child->sizeDelta(size);
    Vector2 pivot = child->pivot();
    child->anchoredPosition({corner.x + size.x * pivot.x, -corner.y - size.y * (1 - pivot.y)});
}

// Sizes of the children and the room for them; axis 0 across, 1 down.
Vector2 LinearLayoutGroup::Preferred() {
    Vector2 all;
    int count = 0;
    for (auto& c : Children()) {
        Vector2 wish = PreferredSize(c), size{controlWidth ? wish.x : c->rect().width, controlHeight ? wish.y : c->rect().height};
        all[axis_] += size[axis_] + (count++ ? spacing : 0);
        all[!axis_] = std::max(all[!axis_], size[!axis_]);
    }
    return all + Vector2(padding.x + padding.z, padding.y + padding.w);
}
void LinearLayoutGroup::Arrange() {
    auto children = Children();
    if (children.empty()) return;
    if (reversed) std::reverse(children.begin(), children.end());
    Rect own = As<RectTransform>(transform)->rect();
    Vector2 margins{padding.x + padding.z, padding.y + padding.w}, room = own.size() - margins, used = Preferred() - margins;
    bool control[] = {controlWidth, controlHeight}, expand[] = {expandWidth, expandHeight};
    float align[] = {childAlignment % 3 / 2.f, childAlignment / 3 / 2.f};
    float left = room[axis_] - used[axis_], flexible = 0;
    for (auto& c : children)
        if (auto e = c->GetComponent<LayoutElement>()) flexible += std::max(0.f, e->flexibleSize[axis_]);
    float at = left > 0 && !expand[axis_] && flexible <= 0 ? left * align[axis_] : 0;
    for (auto& c : children) {
        Vector2 wish = PreferredSize(c), size{control[0] ? wish.x : c->rect().width, control[1] ? wish.y : c->rect().height}, corner;
        float share = 0;
        if (left > 0 && flexible > 0) {
            auto e = c->GetComponent<LayoutElement>();
            share = e ? left * std::max(0.f, e->flexibleSize[axis_]) / flexible : 0;
        } else if (left > 0 && expand[axis_]) share = left / float(children.size());
        float cell = size[axis_] + share;
        if (control[axis_]) size[axis_] = cell;
        if (control[!axis_] && (expand[!axis_] || size[!axis_] > room[!axis_])) size[!axis_] = room[!axis_];
        corner[axis_] = at + (cell - size[axis_]) * align[axis_];
        corner[!axis_] = (room[!axis_] - size[!axis_]) * align[!axis_];
        Place(c, corner + Vector2(padding.x, padding.y), size);
        at += cell + spacing;
    }
}

int GridLayoutGroup::Columns(int count) const {
    if (columns > 0) return columns;
    if (rows > 0) return std::max(1, (count + rows - 1) / rows);
    float room = As<RectTransform>(transform)->rect().width - padding.x - padding.z;
    return std::max(1, FloorToInt((room + spacing.x + 0.001f) / std::max(cellSize.x + spacing.x, 0.001f)));
}
Vector2 GridLayoutGroup::Preferred() {
    int count = Children().count(), across = std::min(Columns(count), std::max(count, 1)), down = (count + across - 1) / across;
    return {padding.x + padding.z + float(across) * (cellSize.x + spacing.x) - spacing.x,
            padding.y + padding.w + float(std::max(down, 1)) * (cellSize.y + spacing.y) - spacing.y};
}
void GridLayoutGroup::Arrange() {
    auto children = Children();
    int across = Columns(children.count());
    Rect own = As<RectTransform>(transform)->rect();
    Vector2 spare = own.size() - Preferred();
    Vector2 begin{padding.x + spare.x * (childAlignment % 3 / 2.f), padding.y + spare.y * (childAlignment / 3 / 2.f)};
    for (int i = 0; i < children.count(); ++i)
        Place(children[i], begin + (cellSize + spacing) * Vector2(float(i % across), float(i / across)), cellSize);
}

}
