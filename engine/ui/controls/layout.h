#pragma once
#include "engine/draw/assets/font.h"
#include "engine/ui/canvas.h"

// Rows, columns and grids that place their children, and rectangles that follow their content.
namespace engine {

// Whatever has a say in a layout. Its settings count at the canvas update, or at once through RebuildLayoutNow.
class LayoutPart : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

protected:
    template<class T> void Set(T& field, T v) {
        if (!(field == v)) {
            field = v;
            Changed();
        }
    }

private:
    void Changed();
};

// What an object wants inside a layout group. Values below 0 say nothing.
class LayoutElement : public LayoutPart {
public:
    bool ignoreLayout() const { return ignoreLayout_; }
    void ignoreLayout(bool v) { Set(ignoreLayout_, v); }
    Vector2 minSize() const { return minSize_; }
    void minSize(Vector2 v) { Set(minSize_, v); }
    Vector2 preferredSize() const { return preferredSize_; }
    void preferredSize(Vector2 v) { Set(preferredSize_, v); }
    Vector2 flexibleSize() const { return flexibleSize_; }
    void flexibleSize(Vector2 v) { Set(flexibleSize_, v); }

private:
    bool ignoreLayout_ = false;
    Vector2 minSize_{-1, -1}, preferredSize_{-1, -1}, flexibleSize_{-1, -1};
};

// Places the active children of its object.
class LayoutGroup : public LayoutPart {
public:
    Vector4 padding() const { return padding_; }  // left, top, right, bottom
    void padding(Vector4 v) { Set(padding_, v); }
    TextAnchor childAlignment() const { return childAlignment_; }
    void childAlignment(TextAnchor v) { Set(childAlignment_, v); }

    virtual Vector2 Preferred(bool least = false) = 0;  // the size that holds all children; least: once they have given what they can
    virtual void Arrange() = 0;

protected:
    List<Ref<RectTransform>> Children();
    static void Place(Ref<RectTransform> child, Vector2 corner, Vector2 size);  // from the parent's upper left corner, y down
    Vector2 Margins() const { return {padding_.x + padding_.z, padding_.y + padding_.w}; }
    float Align(int axis) const { return float(axis ? int(childAlignment_) / 3 : int(childAlignment_) % 3) / 2; }

private:
    Vector4 padding_;
    TextAnchor childAlignment_ = TextAnchor::UpperLeft;
};

// One row or one column.
class LinearLayoutGroup : public LayoutGroup {
public:
    float spacing() const { return spacing_; }
    void spacing(float v) { Set(spacing_, v); }
    bool controlWidth() const { return control_[0]; }  // sizes the children as they wish, instead of leaving them
    void controlWidth(bool v) { Set(control_[0], v); }
    bool controlHeight() const { return control_[1]; }
    void controlHeight(bool v) { Set(control_[1], v); }
    bool expandWidth() const { return expand_[0]; }  // and shares out the room that is left
    void expandWidth(bool v) { Set(expand_[0], v); }
    bool expandHeight() const { return expand_[1]; }
    void expandHeight(bool v) { Set(expand_[1], v); }
    bool reversed() const { return reversed_; }
    void reversed(bool v) { Set(reversed_, v); }

    Vector2 Preferred(bool least = false) override;
    void Arrange() override;

protected:
    explicit LinearLayoutGroup(int axis) : axis_(axis) {}

private:
    Vector2 SizeOf(const Ref<RectTransform>& child, bool least = false) const;
    Vector2 Around(const List<Vector2>& sizes) const;
    int axis_;
    float spacing_ = 0;
    bool control_[2] = {}, expand_[2] = {}, reversed_ = false;  // across, down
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
    Vector2 cellSize() const { return cellSize_; }
    void cellSize(Vector2 v) { Set(cellSize_, v); }
    Vector2 spacing() const { return spacing_; }
    void spacing(Vector2 v) { Set(spacing_, v); }
    int columns() const { return columns_; }  // 0: as many as fit
    void columns(int v) { Set(columns_, v); }
    int rows() const { return rows_; }  // when set, the columns follow from it
    void rows(int v) { Set(rows_, v); }

    Vector2 Preferred(bool least = false) override;
    void Arrange() override;

private:
    int Columns(int count) const;
    Vector2 cellSize_{100, 100}, spacing_;
    int columns_ = 0, rows_ = 0;
};

// Makes its own rectangle as large as its text, picture or layout wishes.
class ContentSizeFitter : public LayoutPart {
public:
    bool horizontal() const { return horizontal_; }
    void horizontal(bool v) { Set(horizontal_, v); }
    bool vertical() const { return vertical_; }
    void vertical(bool v) { Set(vertical_, v); }
    void Apply();

private:
    bool horizontal_ = false, vertical_ = false;
};

// Gives its rectangle the shape of a picture, just large enough to cover its parent.
class AspectRatioFitter : public Component {
public:
    float ratio = 1;  // height by width
    void LateUpdate() override;
};

// What its layout element, group, text or picture asks for; least: and can't do without.
Vector2 PreferredSize(Ref<RectTransform> rect, bool least = false);
void RebuildLayoutNow(Ref<RectTransform> rect);

// The next canvas update arranges what depends on this rectangle.
void MarkLayout(Ref<RectTransform> rect);
void RebuildMarkedLayouts();

}
