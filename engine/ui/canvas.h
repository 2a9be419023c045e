#pragma once
#include "engine/core/scene.h"

// Rectangles and what holds them: canvases, scalers, groups, masks. All of it is exact without a window.
namespace engine {

class Camera;
class Canvas;
class Graphic;
struct CanvasPicture;

// The place of a UI object. Its size comes from its parent's rectangle: a part of it (the anchors) plus `sizeDelta`.
// `anchoredPosition` and the inherited `localPosition` are two views of one place: write one, read the other.
class RectTransform : public Transform {
public:
    Vector2 anchoredPosition() const;  // of the pivot, from the place that the anchors give it
    void anchoredPosition(Vector2 v);
    Vector2 sizeDelta() const { return sizeDelta_; }
    void sizeDelta(Vector2 v);
    Vector2 pivot() const { return pivot_; }  // 0 to 1; moving it keeps `anchoredPosition`, so the rectangle shifts
    void pivot(Vector2 v);
    Vector2 anchorMin() const { return anchorMin_; }
    void anchorMin(Vector2 v);
    Vector2 anchorMax() const { return anchorMax_; }
    void anchorMax(Vector2 v);
    Vector2 offsetMin() const;  // the lower left corner from the anchorMin point
    void offsetMin(Vector2 v);
    Vector2 offsetMax() const;  // the upper right corner from the anchorMax point
    void offsetMax(Vector2 v);

    Rect rect() const { return {-pivot_.x * size_.x, -pivot_.y * size_.y, size_.x, size_.y}; }  // around the pivot
    void SetSizeKeepingAnchors(int axis, float size);
    void WorldCorners(List<Vector3>& corners) const;  // bottom left, top left, top right, bottom right

    void CopiedFrom(const Component& original) override;

protected:
    void Placed(bool keepWorld) override;
    void ChildrenChanged() override;

private:
    Vector2 Anchor() const;  // where the anchors place the pivot, in the parent's space
    Vector2 ParentSize() const;
    void Fit();  // follows the parent's rectangle; the anchored position stays
    void Settle(Vector2 anchored, Rect before);
    template<class F> void Change(F&& change);

    Vector2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f}, pivot_{0.5f, 0.5f}, sizeDelta_{100, 100}, size_{100, 100};
    Vector2 anchor_;    // as it was when the place was last settled
    Vector2 anchored_;  // what was written, given back to the last bit while `settled_` holds
    Vector2 settled_;
};

// Between screen pixels, the world and rectangles. No camera: the canvas lies on the screen, one world unit a pixel.
class UiGeometry {
public:
    static bool ScreenToLocalPoint(Ref<RectTransform> rect, Vector2 screenPoint, Ref<Camera> camera, Vector2& local);
    static bool ScreenToWorldPoint(Ref<RectTransform> rect, Vector2 screenPoint, Ref<Camera> camera, Vector3& world);
    static bool ContainsScreenPoint(Ref<RectTransform> rect, Vector2 screenPoint, Ref<Camera> camera = {});
    static Vector2 WorldToScreenPoint(Ref<Camera> camera, Vector3 world);
    static Bounds RelativeBounds(Ref<Transform> root, Ref<RectTransform> rect);
};

// Says whether a point counts as a hit for its object and everything below. One refusal lets the touch through.
class RaycastFilter {
public:
    virtual ~RaycastFilter() = default;
    virtual bool IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) = 0;
};

enum class RenderMode { Overlay, Camera, World };

// The root of a screen. Siblings draw in their order, so the last one is in front and is hit first.
class Canvas : public Component {
public:
    RenderMode renderMode() const { return renderMode_; }
    void renderMode(RenderMode v);
    Ref<Camera> worldCamera() const { return worldCamera_; }
    void worldCamera(Ref<Camera> v);
    float planeDistance() const { return planeDistance_; }
    void planeDistance(float v);
    float scaleFactor() const;  // pixels a canvas unit
    void scaleFactor(float v);  // holds where no scaler chooses it
    float referencePixelsPerUnit = 100;

    bool overrideSorting = false;            // a canvas below another: leaves its parent's order for its own
    int sortingLayer = 0, sortingOrder = 0;  // higher draws later and is hit first
    int extraVertexChannels = 0;             // bits, only kept

    bool isRoot() const;
    Ref<Canvas> rootCanvas();
    Ref<Canvas> sortingCanvas();                                      // whose layer and order hold here
    int renderOrder() const;                                          // among all canvases that sort by themselves, from the back
    Ref<Camera> eventCamera();                                        // none for an overlay
    Rect pixelRect();                                                 // the part of the screen that it fills
    const List<Ref<Graphic>>& graphics() const { return graphics_; }  // those for which this is the nearest canvas, back to front

    static Ref<Canvas> Of(Ref<Transform> transform);  // the nearest one, from the object itself upwards
    static void UpdateNow();                          // scaling, layout and meshes, which otherwise come after the late hooks

    void Awake() override { Fit(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Fit();  // the root rectangle follows the screen, or the camera

private:
    friend struct CanvasPass;
    void Place(Vector3 position, Quaternion rotation, float scale, Vector2 pixels);
    RenderMode renderMode_ = RenderMode::Overlay;
    Ref<Camera> worldCamera_;
    float planeDistance_ = 100, scaleFactor_ = 1;
    List<Ref<Graphic>> graphics_;
    std::shared_ptr<CanvasPicture> picture_;  // of one that sorts by itself
    int placed_ = 0;                          // its turn when all were placed
    bool lifted_ = false;                     // it had an order of its own then
};

// Chooses the root canvas's scale so that a screen laid out for one size fits another.
class CanvasScaler : public Component {
public:
    enum class ScaleMode { ConstantPixelSize, ScaleWithScreen };
    enum class MatchMode { MatchWidthOrHeight, Expand, Shrink };

    ScaleMode scaleMode() const { return scaleMode_; }
    void scaleMode(ScaleMode v);
    Vector2 referenceResolution() const { return referenceResolution_; }
    void referenceResolution(Vector2 v);
    MatchMode matchMode() const { return matchMode_; }
    void matchMode(MatchMode v);
    float match() const { return match_; }  // 0 width … 1 height
    void match(float v);
    float scaleFactor() const { return scaleFactor_; }  // for ConstantPixelSize
    void scaleFactor(float v);
    float referencePixelsPerUnit() const { return referencePixelsPerUnit_; }
    void referencePixelsPerUnit(float v);

    void OnEnable() override { Apply(); }
    void OnDisable() override { Apply(); }
    float Scale(Vector2 screen) const;

private:
    void Apply();  // the canvas follows at once
    ScaleMode scaleMode_ = ScaleMode::ScaleWithScreen;
    Vector2 referenceResolution_{720, 1280};
    MatchMode matchMode_ = MatchMode::MatchWidthOrHeight;
    float match_ = 0, scaleFactor_ = 1, referencePixelsPerUnit_ = 100;
};

// Fades a whole subtree, or takes it out of the pointer's reach.
class CanvasGroup : public Component, public RaycastFilter {
public:
    float alpha = 1;  // 0 is still hit
    bool interactable() const { return interactable_; }
    void interactable(bool v);   // off: every control below behaves as not interactable
    bool blocksRaycasts = true;  // off: touches go through, so that a drop target is found below a dragged item
    bool ignoreParentGroups = false;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    bool IsRaycastLocationValid(Vector2, Ref<Camera>) override { return blocksRaycasts; }
    static bool InteractableAt(Ref<Transform> transform);

private:
    void RefreshControls();
    bool interactable_ = true;
};

// ---- masks -------------------------------------------------------------------------------------------------------------------

// What lies below it shows only inside the shape of the graphic on the same object.
class Mask : public Component, public RaycastFilter {
public:
    bool showMaskGraphic = true;
    void OnEnable() override;  // the materials below it are chosen again
    void OnDisable() override;
    bool IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) override;
};

// The same with the plain rectangle, drawn in by `padding`.
class RectMask : public Component, public RaycastFilter {
public:
    Vector4 padding;  // left, top, right, bottom
    void Awake() override;
    bool IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) override;
    Rect inside() const;
};

}
