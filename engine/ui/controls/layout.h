#pragma once
#include "engine/ui/canvas.h"

// Rows, columns and grids that place their children, and rectangles that follow their content.
namespace engine {

// What an object wants inside a layout group. Values below 0 say nothing.
class LayoutElement : public Component {
public:
    bool ignoreLayout = false;
    Vector2 minSize{-1, -1}, preferredSize{-1, -1}, flexibleSize{-1, -1};
};

// Places the active children of its object. Runs at the canvas update, or at once through RebuildLayoutNow.
class LayoutGroup : public Component {
public:
    Vector4 padding;         // left, top, right, bottom
    int childAlignment = 0;  // 0 upper left, 1 upper centre … 8 lower right

    virtual Vector2 Preferred() = 0;  // the size that holds all children
    virtual void Arrange() = 0;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;

protected:
    List<Ref<RectTransform>> Children();
    static void Place(Ref<RectTransform> child, Vector2 corner, Vector2 size);  // from the parent's upper left corner, y down
};

// One row or one column.
class LinearLayoutGroup : public LayoutGroup {
public:
    float spacing = 0;
    bool controlWidth = false, controlHeight = false;  // sizes the children as they wish, instead of leaving them
    bool expandWidth = false, expandHeight = false;    // and shares out the room that is left
    bool reversed = false;

    Vector2 Preferred() override;
    void Arrange() override;

protected:
    explicit LinearLayoutGroup(int axis) : axis_(axis) {}

private:
    int axis_;
};
class HorizontalLayoutGroup : public LinearLayoutGroup {
public:
    HorizontalLayoutGroup() : LinearLayoutGroup(0) {}
};
class VerticalLayoutGroup : public LinearLayoutGroup {
public:
    VerticalLayoutGroup() : LinearLayoutGroup(1) {}
};

class GridLayoutGroup : public LayoutGroup {
public:
    Vector2 cellSize{100, 100}, spacing;
    int columns = 0;  // 0: as many as fit
    int rows = 0;     // when set, the columns follow from it

    Vector2 Preferred() override;
    void Arrange() override;

private:
    int Columns(int count) const;
};

// Makes its own rectangle as large as its text, picture or layout wishes.
class ContentSizeFitter : public Component {
public:
    bool horizontal = false, vertical = false;
    void OnEnable() override;
    void OnDisable() override;
    void Apply();
};

// Gives its rectangle the shape of a picture, just large enough to cover its parent.
class AspectRatioFitter : public Component {
public:
    float ratio = 1;  // height by width
    void LateUpdate() override;
};

Vector2 PreferredSize(Ref<RectTransform> rect);  // what its layout element, group, text or picture asks for
void RebuildLayoutNow(Ref<RectTransform> rect);

// The next canvas update arranges what depends on this rectangle.
void MarkLayout(Ref<RectTransform> rect);
void MarkAllLayouts();
void RebuildMarkedLayouts();

}
