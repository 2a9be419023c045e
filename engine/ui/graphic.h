#pragma once
#include "engine/draw/output/canvas-batch.h"
#include "engine/draw/assets/font.h"
#include "engine/draw/sprite.h"
#include "engine/ui/canvas.h"

// What is to be seen on a canvas: pictures and texts, and how their meshes are built.
namespace engine {

struct UiVertex {
    Vector3 position, normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color32 color;
    Vector4 uv0, uv1, uv2, uv3;
};

// A mesh in the making.
class VertexBuilder {
public:
    List<UiVertex> vertices;
    List<int> triangles;
    int bare = 0;  // vertices before the effects, which may copy them

    void Clear() {
        vertices.clear();
        triangles.clear();
    }
    int VertexCount() const { return vertices.count(); }
    int IndexCount() const { return triangles.count(); }
    void AddVertex(const UiVertex& v) { vertices.push_back(v); }
    void AddVertex(Vector3 position, Color32 color, Vector4 uv);
    void AddTriangle(int a, int b, int c) { triangles.insert(triangles.end(), {a, b, c}); }
    void JoinQuad(int first);  // four vertices from there into the triangles (0, 1, 2) and (2, 3, 0)
    void AddQuad(const List<UiVertex>& four);
    void AddQuad(Rect box, Rect uv, Color32 color);
    UiVertex GetVertex(int i) const { return vertices[i]; }
    void SetVertex(const UiVertex& v, int i) { vertices[i] = v; }
    void GetTriangleStream(List<UiVertex>& stream) const;  // three vertices a triangle: six a quad
    void AddTriangleStream(const List<UiVertex>& stream);
};

// Anything drawn on a canvas. Catches the pointer over its whole rectangle, also where it is transparent or empty.
class Graphic : public Component {
public:
    bool raycastTarget = true;
    bool maskable = true;

    Color color() const { return color_; }
    void color(Color v);
    float alpha() const { return color_.a; }
    void alpha(float v);
    Ref<Material> material() const { return material_; }  // none: the shared default
    void material(Ref<Material> v);
    virtual Ref<Texture> mainTexture() { return Texture::White(); }

    Ref<RectTransform> rectTransform() const;
    Ref<Canvas> canvas();                 // the nearest one
    int depth() const { return depth_; }  // place in its canvas's drawing order; -1 until the canvas has placed it
    Rect PixelAdjustedRect() const;
    virtual void SetNativeSize() {}
    virtual Vector2 PreferredSize() { return {}; }

    // Fades what is shown and leaves `color` alone.
    void CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale);
    void CrossFadeColor(Color color, float seconds, bool ignoreTimeScale, bool withAlpha = true);
    float renderedAlpha() const { return fade_.a; }

    // The mesh is rebuilt at the next canvas update after something became dirty, never at once.
    virtual void OnPopulateMesh(VertexBuilder& builder);  // here: the plain rectangle
    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty();
    virtual void SetLayoutDirty();
    virtual void SetAllDirty();
    virtual void OnFieldSet() { Graphic::SetVerticesDirty(); }  // a script has changed one of its members, perhaps in SetVerticesDirty
    void OnDidApplyAnimationProperties() { OnFieldSet(); }      // a clip has
    virtual Ref<Material> GetModifiedMaterial(Ref<Material> base) { return base; }
    VertexBuilder BuildMesh();  // OnPopulateMesh and the effects of the object

    bool Raycast(Vector2 screenPoint, Ref<Camera> eventCamera);  // asks all filters of the object and its ancestors

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;

protected:
    virtual bool Outdated() { return false; }  // the mesh no longer fits its texture

private:
    friend struct CanvasPass;
    enum : uint8_t { Vertices = 1, MaterialOnly = 2 };
    Color color_, fade_;
    Ref<Material> material_, shown_;  // as set, and as modified for drawing
    int depth_ = -1;
    int masks_ = 0;             // twice the number above it, one more with its own; they bear on `shown_`
    uint8_t dirty_ = 0;         // what the next canvas update rebuilds
    uint32_t version_ = 0;      // grows when it does
    List<CanvasVertex> shape_;  // as last built
    List<uint32_t> triangles_;
    struct Fade {
        Color from, to;
        float length = 0, passed = 0;
        bool unscaled = false;
    } fading_;
    bool StepFade();  // false: done
};

class Image : public Graphic, public RaycastFilter {
public:
    enum class Type { Simple, Sliced, Tiled, Filled };
    enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

    Ref<Sprite> sprite() const { return sprite_; }  // none: a plain rectangle in `color`
    void sprite(Ref<Sprite> v);
    Ref<Sprite> overrideSprite() const { return override_ ? override_ : sprite_; }  // shown instead while set
    void overrideSprite(Ref<Sprite> v);
    Type imageType() const { return type_; }
    void imageType(Type v);
    bool preserveAspect() const { return preserveAspect_; }
    void preserveAspect(bool v);
    bool fillCenter() const { return fillCenter_; }  // of a sliced one
    void fillCenter(bool v);
    float pixelsPerUnitMultiplier() const { return multiplier_; }
    void pixelsPerUnitMultiplier(float v);

    float fillAmount() const { return fillAmount_; }  // kept within 0 and 1
    void fillAmount(float v);
    FillMethod fillMethod() const { return fillMethod_; }
    void fillMethod(FillMethod v);
    // Horizontal: 0 left, 1 right. Vertical: 0 bottom, 1 top. Radial90: corners from the lower left, clockwise.
    // Radial180 and 360: 0 bottom, 1 right, 2 top, 3 left (of 180: bottom, left, top, right).
    int fillOrigin() const { return fillOrigin_; }
    void fillOrigin(int v);
    bool fillClockwise() const { return fillClockwise_; }
    void fillClockwise(bool v);

    float pixelsPerUnit();  // of the sprite on this canvas
    void SetNativeSize() override;
    Vector2 PreferredSize() override;
    Ref<Texture> mainTexture() override;
    void OnPopulateMesh(VertexBuilder& builder) override;
    bool IsRaycastLocationValid(Vector2, Ref<Camera>) override { return true; }

private:
    template<class T> void Set(T& field, T v) {
        if (!(field == v)) {
            field = v;
            SetVerticesDirty();
        }
    }
    Rect DrawingRect();
    void Slice(VertexBuilder& b, bool tiled);
    void Fill(VertexBuilder& b);

    Ref<Sprite> sprite_, override_;
    Type type_ = Type::Simple;
    bool preserveAspect_ = false, fillCenter_ = true, fillClockwise_ = true;
    float multiplier_ = 1, fillAmount_ = 1;
    FillMethod fillMethod_ = FillMethod::Radial360;
    int fillOrigin_ = 0;
};

// A whole texture, or a part of it.
class RawImage : public Graphic {
public:
    Ref<Texture> texture() const { return texture_; }
    void texture(Ref<Texture> v);
    Rect uvRect() const { return uvRect_; }
    void uvRect(Rect v);
    void SetNativeSize() override;
    Ref<Texture> mainTexture() override;
    void OnPopulateMesh(VertexBuilder& builder) override;

private:
    Ref<Texture> texture_;
    Rect uvRect_{0, 0, 1, 1};
};

// ---- text --------------------------------------------------------------------------------------------------------------------

enum class HorizontalWrap { Wrap, Overflow };
enum class VerticalWrap { Truncate, Overflow };

// Lays a text out into vertices: four a glyph (top left, top right, bottom right, bottom left) and a closing quad of four.
class TextGenerator {
public:
    struct Settings {
        TextStyle style;
        Vector2 pivot;
        HorizontalWrap horizontal = HorizontalWrap::Wrap;
        VerticalWrap vertical = VerticalWrap::Truncate;
        float scale = 1;         // pixels a canvas unit: the vertices are in pixels
        bool emptyQuads = true;  // spaces and line ends take a quad of no size
        bool showsEnd = false;   // where lines are cut, the first ones are
    };
    bool Populate(const std::string& text, const Settings& settings);
    const List<UiVertex>& vertices() const { return vertices_; }
    const TextLayout& layout() const { return layout_; }

private:
    List<UiVertex> vertices_;
    TextLayout layout_;
};

class Text : public Graphic {
public:
    bool showsEnd = false;  // of what doesn't fit: somebody types there

    const std::string& text() const { return text_; }  // letter for letter as it was set, markup included
    void text(const std::string& v);
    Ref<Font> font() const { return font_; }  // none: the default one
    void font(Ref<Font> v);
    float fontSize() const { return size_; }
    void fontSize(float v);
    FontStyle fontStyle() const { return style_; }
    void fontStyle(FontStyle v);
    TextAnchor alignment() const { return alignment_; }
    void alignment(TextAnchor v);
    float lineSpacing() const { return lineSpacing_; }
    void lineSpacing(float v);
    bool richText() const { return richText_; }
    void richText(bool v);
    HorizontalWrap horizontalOverflow() const { return horizontal_; }
    void horizontalOverflow(HorizontalWrap v);
    VerticalWrap verticalOverflow() const { return vertical_; }
    void verticalOverflow(VerticalWrap v);

    float preferredWidth();   // without line breaks of its own
    float preferredHeight();  // at the present width; an empty text has one line's height
    float pixelsPerUnit();
    TextGenerator::Settings GenerationSettings(Vector2 size);
    static const TextLayout& lastLayout();  // of the text whose mesh has just been built

    Vector2 PreferredSize() override { return {preferredWidth(), preferredHeight()}; }
    Ref<Texture> mainTexture() override;
    void OnPopulateMesh(VertexBuilder& builder) override;

protected:
    bool Outdated() override;
    bool emptyQuads = true;  // off for texts that count only visible letters
    virtual const std::string& shownText() const { return text_; }

private:
    template<class T> void Set(T& field, const T& v) {
        if (!(field == v)) {
            field = v;
            SetVerticesDirty();
            SetLayoutDirty();
        }
    }
    Vector2 Measure(float width);
    Ref<Font> UsedFont() const { return font_ ? font_ : Font::Default(); }
    TextStyle Style(Vector2 area) const;
    struct Measured {
        std::string text;
        std::tuple<Ref<Font>, float, FontStyle, float, bool, float> looks;
        Vector2 size;
    } measured_[2];  // the last answers, as layouts ask again and again
    std::string text_;
    Ref<Font> font_;
    int letters_ = 0;  // which filling of the font's texture the mesh names
    float size_ = 14, lineSpacing_ = 1;
    FontStyle style_ = FontStyle::Normal;
    TextAnchor alignment_ = TextAnchor::UpperLeft;
    bool richText_ = true;
    HorizontalWrap horizontal_ = HorizontalWrap::Wrap;
    VerticalWrap vertical_ = VerticalWrap::Truncate;
};

// ---- effects -----------------------------------------------------------------------------------------------------------------

// Changes the mesh of the graphic on its object; several work in the order of the components.
class MeshEffect : public Component {
public:
    virtual void ModifyMesh(VertexBuilder& builder) = 0;
    Ref<Graphic> graphic();
    void OnEnable() override { Changed(); }
    void OnDisable() override { Changed(); }

protected:
    void Changed();  // the mesh is built again
};

class Shadow : public MeshEffect {
public:
    Color effectColor() const { return color_; }
    void effectColor(Color v);
    Vector2 effectDistance() const { return distance_; }
    void effectDistance(Vector2 v);
    bool useGraphicAlpha = true;
    void ModifyMesh(VertexBuilder& builder) override;

protected:
    void AddCopy(const List<UiVertex>& original, List<UiVertex>& into, Vector2 shift) const;

private:
    Color color_{0, 0, 0, 0.5f};
    Vector2 distance_{1, -1};
};

class Outline : public Shadow {
public:
    void ModifyMesh(VertexBuilder& builder) override;
};

// ---- masks and materials -------------------------------------------------------------------------------------------------------

// One material for each base and stencil setting, counted by those who use it.
class StencilMaterials {
public:
    enum class Compare { Never = 1, Less, Equal, LessEqual, Greater, NotEqual = CanvasBatch::OutsideMasks, GreaterEqual, Always };
    static Ref<Material> Add(Ref<Material> base, int reference, int operation, Compare compare, int colorMask, int readMask, int writeMask);
    static void Remove(Ref<Material> material);
};

}
