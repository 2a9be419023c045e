#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"
#include "engine/ui/canvas-pass.h"
#include "engine/ui/controls/controls.h"

namespace engine {

DESCRIBE(RenderMode) { VALUES(Overlay, Camera, World) }
DESCRIBE(Canvas, Component) {
    NEEDS(RectTransform)
    PROPERTIES(renderMode, worldCamera, planeDistance)
    FIELDS(referencePixelsPerUnit, overrideSorting, sortingLayer, sortingOrder, extraVertexChannels)
    VIEWS(scaleFactor, isRoot, renderOrder)
    METHODS(rootCanvas, eventCamera, pixelRect, Of, UpdateNow)
}
DESCRIBE(CanvasScaler::ScaleMode) { VALUES(ConstantPixelSize, ScaleWithScreen) }
DESCRIBE(CanvasScaler::MatchMode) { VALUES(MatchWidthOrHeight, Expand, Shrink) }
DESCRIBE(CanvasScaler, Component) { PROPERTIES(scaleMode, referenceResolution, matchMode, match, scaleFactor, referencePixelsPerUnit) }
DESCRIBE(CanvasGroup, Component) {
    FIELDS(alpha, blocksRaycasts, ignoreParentGroups)
    PROPERTIES(interactable)
}
DESCRIBE(Mask, Component) { FIELDS(showMaskGraphic) }
DESCRIBE(RectMask, Component) {
    NEEDS(RectTransform)
    FIELDS(padding)
}

// ---- canvases ------------------------------------------------------------------------------------------------------------------

void Canvas::renderMode(RenderMode v) {
    renderMode_ = v;
    Fit();
}
void Canvas::worldCamera(Ref<Camera> v) {
    worldCamera_ = v;
    Fit();
}
void Canvas::planeDistance(float v) {
    if (!Usable("a canvas's distance", v)) return;
    planeDistance_ = v;
    Fit();
}
static void DrawLettersAnew(const Canvas& canvas) {  // they are drawn as large as they are seen
    for (auto& text : canvas.GetComponentsInChildren<Text>()) text->SetVerticesDirty();
}
void Canvas::scaleFactor(float v) {
    if (!Usable("a canvas's scale", v) || v <= 0) return;
    scaleFactor_ = v;
    Fit();
    DrawLettersAnew(*this);
}
float Canvas::scaleFactor() const { return isRoot() ? scaleFactor_ : Of(transform->parent())->scaleFactor(); }

Ref<Canvas> Canvas::Of(Ref<Transform> t) { return t ? t->object->GetComponentInParent<Canvas>() : Ref<Canvas>(); }
bool Canvas::isRoot() const { return !transform->parent() || !Of(transform->parent()); }
Ref<Canvas> Canvas::rootCanvas() {
    Ref<Canvas> root(this);
    while (auto above = Of(root->transform->parent())) root = above;
    return root;
}
Ref<Canvas> Canvas::sortingCanvas() {
    Ref<Canvas> c(this);
    for (auto above = c; above && !c->overrideSorting; above = Of(above->transform->parent())) c = above;
    return c;
}
int Canvas::renderOrder() const { return CanvasPass::BackToFront().IndexOf(Ref(const_cast<Canvas*>(this))); }
Ref<Camera> Canvas::eventCamera() {
    auto root = rootCanvas();
    if (root->renderMode_ == RenderMode::Overlay || (root->renderMode_ == RenderMode::Camera && !root->worldCamera_)) return {};
    return root->worldCamera_ ? root->worldCamera_ : Camera::main();
}
Rect Canvas::pixelRect() {
    auto camera = eventCamera();
    return camera ? camera->pixelRect() : Rect{0, 0, float(Screen::width), float(Screen::height)};
}

void Canvas::OnEnable() {
    CanvasPass::canvases.push_back(Ref(this));
    CanvasPass::placeAgain = true;
    Fit();
}
void Canvas::OnDisable() {
    CanvasPass::canvases.Remove(Ref(this));
    CanvasPass::placeAgain = true;
}
void Canvas::OnDestroy() { CanvasPass::placeAgain = true; }  // one that was off has hidden all below it
void Canvas::UpdateNow() { CanvasPass::Run(); }

void Canvas::Fit() {
    if (!object || !object->scene() || !isRoot() || renderMode_ == RenderMode::World) return;
    Vector2 pixels = pixelRect().size();
    const float before = scaleFactor_;
    auto scaler = GetComponent<CanvasScaler>();
    if (scaler && scaler->enabled()) {
        scaleFactor_ = scaler->Scale(pixels);
        referencePixelsPerUnit = scaler->referencePixelsPerUnit();
    }
    if (scaleFactor_ != before) DrawLettersAnew(*this);
    if (auto camera = eventCamera()) {
        float height =
            2 * (camera->orthographic ? camera->orthographicSize : planeDistance_ * std::tan(camera->fieldOfView * DegToRad / 2));
        if (camera->aspect() < camera->leastAspect) height *= camera->leastAspect / camera->aspect();
        auto& eye = *camera->transform;
        Place(eye.position() + eye.forward() * planeDistance_, eye.rotation(), height / pixels.y * scaleFactor_, pixels);
    } else {
        Place(pixels / 2, Quaternion::identity, scaleFactor_, pixels);
    }
}
void Canvas::Place(Vector3 position, Quaternion rotation, float scale, Vector2 pixels) {
    auto rect = As<RectTransform>(transform);
    if (!rect) return;
    Vector3 above = rect->parent() ? rect->parent()->worldScale() : Vector3::one, local{scale / above.x, scale / above.y, scale / above.z};
    auto differs = [](Vector3 a, Vector3 b) { return a.x != b.x || a.y != b.y || a.z != b.z; };
    if (differs(rect->localScale(), local)) rect->localScale(local);
    if (differs(rect->position(), position) || !(rect->rotation() == rotation)) rect->SetPlace(position, rotation);
    rect->pivot({0.5f, 0.5f});
    rect->SetSizeKeepingAnchors(0, pixels.x / scaleFactor_);
    rect->SetSizeKeepingAnchors(1, pixels.y / scaleFactor_);
}

// ---- scalers -------------------------------------------------------------------------------------------------------------------

void CanvasScaler::scaleMode(ScaleMode v) {
    scaleMode_ = v;
    Apply();
}
void CanvasScaler::referenceResolution(Vector2 v) {
    if (!Usable("a canvas's resolution", v)) return;
    referenceResolution_ = v;
    Apply();
}
void CanvasScaler::matchMode(MatchMode v) {
    matchMode_ = v;
    Apply();
}
void CanvasScaler::match(float v) {
    if (!Usable("a canvas's match", v)) return;
    match_ = v;
    Apply();
}
void CanvasScaler::scaleFactor(float v) {
    if (!Usable("a canvas's scale", v)) return;
    scaleFactor_ = v;
    Apply();
}
void CanvasScaler::referencePixelsPerUnit(float v) {
    referencePixelsPerUnit_ = v;
    Apply();
}
void CanvasScaler::Apply() {
    if (object && object->active())
        if (auto canvas = GetComponent<Canvas>()) canvas->Fit();
}
float CanvasScaler::Scale(Vector2 screen) const {
    if (scaleMode_ == ScaleMode::ConstantPixelSize) return std::max(scaleFactor_, 0.01f);
    float x = screen.x / std::max(referenceResolution_.x, 1.f), y = screen.y / std::max(referenceResolution_.y, 1.f);
    if (matchMode_ == MatchMode::Expand) return std::min(x, y);
    if (matchMode_ == MatchMode::Shrink) return std::max(x, y);
    return match_ <= 0 ? x : match_ >= 1 ? y : std::pow(x, 1 - match_) * std::pow(y, match_);
}

// ---- groups and masks ----------------------------------------------------------------------------------------------------------

bool CanvasGroup::InteractableAt(Ref<Transform> t) {
    for (; t; t = t->parent()) {
        auto g = t->object->GetComponent<CanvasGroup>();
        if (!g || !g->enabled()) continue;
        if (!g->interactable_) return false;
        if (g->ignoreParentGroups) break;
    }
    return true;
}

void CanvasGroup::interactable(bool v) {
    if (v == interactable_) return;
    interactable_ = v;
    if (object && activeAndEnabled()) RefreshControls();
}
void CanvasGroup::RefreshControls() {
    for (auto& c : GetComponentsInChildren<Selectable>())
        if (c && c->activeAndEnabled()) c->Refresh(false);
}
void CanvasGroup::Awake() { CanvasPass::placeAgain = true; }
void CanvasGroup::OnEnable() {
    if (!interactable_) RefreshControls();
}
void CanvasGroup::OnDisable() {
    if (interactable_) return;
    interactable_ = true;  // for now: one that is being destroyed is still found
    RefreshControls();
    interactable_ = false;
}
void RectMask::Awake() { CanvasPass::placeAgain = true; }
void Mask::OnEnable() { CanvasPass::placeAgain = true; }
void Mask::OnDisable() { CanvasPass::placeAgain = true; }
bool Mask::IsRaycastLocationValid(Vector2 point, Ref<Camera> camera) {
    return !activeAndEnabled() || UiGeometry::ContainsScreenPoint(As<RectTransform>(transform), point, camera);
}
bool RectMask::IsRaycastLocationValid(Vector2 point, Ref<Camera> camera) {
    Vector2 local;
    if (!activeAndEnabled()) return true;
    return UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform), point, camera, local) && inside().Contains(local);
}
Rect RectMask::inside() const {
    auto rect = As<RectTransform>(transform);
    if (!rect) return {};
    Rect r = rect->rect();
    return {r.x + padding.x, r.y + padding.w, r.width - padding.x - padding.z, r.height - padding.y - padding.w};
}

}
