#include "framework/ui/widgets/SafeArea.h"

#include "engine/core/begins-anew.h"
#include "engine/device/app.h"

using namespace engine;

DESCRIBE(UISafeArea::SimDevice) { VALUES(None, iPhoneX, iPhoneXsMax, Pixel3XL_LSL, Pixel3XL_LSR) }
DESCRIBE(UISafeArea, Component) {
    STATICS(Sim)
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

void UISafeArea::Update() {
    if (refreshInUpdate) Refresh();
}

// As parts of the screen: upright, and on its side.
static const Rect NSA_iPhoneX[] = {{0, 0.04187192f, 1, 0.9039409f}, {0.054187194f, 0.056f, 0.89162564f, 0.944f}};
static const Rect NSA_iPhoneXsMax[] = {{0, 0.03794643f, 1, 0.9129464f}, {0.04910714f, 0.050724637f, 0.90178573f, 0.9492754f}};
static const Rect NSA_Pixel3XL_LSL[] = {{0, 0, 1, 0.94222975f}, {0, 0, 0.94222975f, 1}};
static const Rect NSA_Pixel3XL_LSR[] = {{0, 0, 1, 0.94222975f}, {0.05777027f, 0, 0.94222975f, 1}};

Rect UISafeArea::GetSafeArea() {
    static const std::map<SimDevice, const Rect*> phones = {{SimDevice::iPhoneX, NSA_iPhoneX},
                                                            {SimDevice::iPhoneXsMax, NSA_iPhoneXsMax},
                                                            {SimDevice::Pixel3XL_LSL, NSA_Pixel3XL_LSL},
                                                            {SimDevice::Pixel3XL_LSR, NSA_Pixel3XL_LSR}};
    bool onPhone = App::platform() == Platform::Android || App::platform() == Platform::IPhone;
    if (onPhone || !phones.contains(Sim)) return Screen::safeArea();
    float width = float(Screen::width), height = float(Screen::height);
    auto part = phones.at(Sim)[width < height ? 0 : 1];
    return {part.x * width, part.y * height, part.width * width, part.height * height};
}

void UISafeArea::Refresh() {
    auto area = GetSafeArea();
    std::pair size(Screen::width, Screen::height);
    if (!Panel || (area == LastSafeArea && size == LastScreenSize && Screen::orientation == LastOrientation)) return;
    LastScreenSize = size;
    LastOrientation = Screen::orientation;
    ApplySafeArea(area);
}

void UISafeArea::ApplySafeArea(Rect r) {
    LastSafeArea = r;
    float width = float(Screen::width), height = float(Screen::height);
    if (!ConformX) r = {0, r.y, width, r.height};
    if (!ConformY) r = {r.x, 0, r.width, height};
    if (width > 0 && height > 0 && std::min({r.x, r.y, r.xMax(), r.yMax()}) >= 0) {
        Panel->anchorMin({r.x / width, r.y / height});
        Panel->anchorMax({r.xMax() / width, r.yMax() / height});
    }
    if (Logging)
        LogInfo(Format("New safe area applied to {}: x={}, y={}, w={}, h={} on full extents w={}, h={}", name(), r.x, r.y, r.width,
                       r.height, width, height));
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

static const BeginsAnew canvas(UISafeArea::Sim, CanvasWidth::width, CanvasWidth::height, CanvasWidth::safeHeight, CanvasWidth::offset,
                               CanvasWidth::scaleWidth, CanvasWidth::scaleHeight, CanvasWidth::isResolve);
