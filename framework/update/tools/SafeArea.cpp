#include "framework/update/tools/SafeArea.h"

#include "engine/core/engine.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(UISafeArea, Component) {
    FIELDS(refreshInUpdate, ConformX, ConformY, Logging)
    METHODS(Refresh)
}
DESCRIBE(CanvasWidth, Component) {
    STATICS(width, height, safeHeight, offset, scaleWidth, scaleHeight, isResolve)
    METHODS(Resolve)
}

void UISafeArea::Awake() {
    Panel = As<RectTransform>(transform);
    if (Panel) return Refresh();
    LogError("Cannot apply safe area - no RectTransform found on " + name());
    Destroy(object);
}

void UISafeArea::Update() { if (refreshInUpdate) Refresh(); }

void UISafeArea::Refresh() {
    auto area = Screen::safeArea();
    if (!Panel || (area == LastSafeArea && Screen::width == LastWidth && Screen::height == LastHeight)) return;
    LastWidth = Screen::width, LastHeight = Screen::height;
    ApplySafeArea(area);
}

void UISafeArea::ApplySafeArea(Rect r) {
    LastSafeArea = r;
    float width = float(Screen::width), height = float(Screen::height);
    if (!ConformX) r.x = 0, r.width = width;
    if (!ConformY) r.y = 0, r.height = height;
    if (width > 0 && height > 0) {
        Vector2 low(r.x / width, r.y / height), high((r.x + r.width) / width, (r.y + r.height) / height);
        if (low.x >= 0 && low.y >= 0 && high.x >= 0 && high.y >= 0) Panel->anchorMin(low), Panel->anchorMax(high);
    }
    if (Logging) LogInfo(Format("New safe area applied to {}: x={}, y={}, w={}, h={} on full extents w={}, h={}", name(), r.x, r.y, r.width, r.height, width, height));
}

void CanvasWidth::Resolve() {
    int w = Screen::width, h = Screen::height;
    if (isResolve || w <= 0 || h <= 0) return;
    isResolve = true;
    auto safe = Screen::safeArea();
    width = h / w <= 1 ? float(w * 1280 / h) : 720;
    height = width * float(h) / float(w);
    scaleWidth = (safe.x + safe.width) / float(w);
    scaleHeight = (safe.y + safe.height) / float(h);
    safeHeight = scaleHeight * height;
    offset = (height - safeHeight) / 2;
}
static const AtStage ended(Stage::Stopped, [] {
    CanvasWidth::width = 720, CanvasWidth::height = 1280, CanvasWidth::safeHeight = 1200, CanvasWidth::offset = 0;
    CanvasWidth::scaleWidth = CanvasWidth::scaleHeight = 1, CanvasWidth::isResolve = false;
});
