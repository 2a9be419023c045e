#include "framework/ui/widgets/GRaycaster.h"

#include "engine/core/begins-anew.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dravo::UI::GRaycaster::BlockingObjects) { VALUES(None, TwoD, ThreeD, All) }
DESCRIBE(Dravo::UI::GRaycaster, UiRaycaster) {
    STATICS(BlockAll)
    FIELDS(m_BlockingObjects, m_BlockingMask)
    ALIAS(blockingObjects, m_BlockingObjects)
    ALIAS(m_IgnoreReversedGraphics, ignoreReversedGraphics)
    ALIAS(m_Canvas, knownCanvas)
    ALIAS(m_RaycastResults, hits)
    METHODS(AddShaderChannel, DeductShaderChannel)
    auto readOnly = [&c](const char* name, auto get) { AddProperty(c, name, Field::View, MakeMethod<Self>(name, get), nullptr); };
    readOnly("canvas", &Self::canvas);
    readOnly("eventCamera", &Self::eventCamera);
    readOnly("sortOrderPriority", &Self::sortOrderPriority);
    readOnly("renderOrderPriority", &Self::renderOrderPriority);
    OVERLOAD(Raycast, void(PointerEvent&, List<RaycastResult>&))
    OVERLOAD(Raycast, void(Ref<Canvas>, Ref<Camera>, Vector2, const List<Ref<Graphic>>&, List<Ref<Graphic>>&))
}
DESCRIBE(Dravo::UI::IrregularImage, Image) {
    STATE(polygon, referenceRes, invScale)
    METHODS(IsRaycastLocationValid, IsPointInPolygon)
}

namespace Dravo::UI {

bool GRaycaster::BlockAll = false;
static const BeginsAnew blocking(GRaycaster::BlockAll);

void GRaycaster::Raycast(PointerEvent& eventData, List<RaycastResult>& resultAppendList) {
    REPLACEABLE(Raycast, eventData, resultAppendList);
    if (!BlockAll) UiRaycaster::Raycast(eventData, resultAppendList);
}
void GRaycaster::Raycast(Ref<Canvas> canvas, Ref<Camera> eventCamera, Vector2 pointerPosition, const List<Ref<Graphic>>& foundGraphics,
                         List<Ref<Graphic>>& results) {
    REPLACEABLE_STATIC(Raycast, canvas, eventCamera, pointerPosition, foundGraphics, results);
    Hits(foundGraphics, eventCamera, pointerPosition, results);
}
void GRaycaster::AddShaderChannel(int value) {
    REPLACEABLE(AddShaderChannel, value);
    if (canvas()) canvas()->extraVertexChannels |= value;
}
void GRaycaster::DeductShaderChannel(int value) {
    REPLACEABLE(DeductShaderChannel, value);
    if (canvas()) canvas()->extraVertexChannels ^= value;
}

void IrregularImage::Start() {
    REPLACEABLE(Start);
    Image::Start();
    polygon = GetComponent<PolygonCollider2D>();
    auto root = Find("UIRoot/Canvas");
    auto scaler = root ? root->GetComponent<CanvasScaler>() : Ref<CanvasScaler>();
    referenceRes = scaler ? scaler->referenceResolution() : Vector2(float(Screen::width), float(Screen::height));
    if (scaler) invScale = 1 / scaler->referencePixelsPerUnit();
}
bool IrregularImage::IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) {
    REPLACEABLE(IsRaycastLocationValid, screenPoint, eventCamera);
    if (!polygon) return false;
    Vector2 screen{float(Screen::width), float(Screen::height)}, part{screenPoint.x / screen.x, screenPoint.y / screen.y};
    auto rect = rectTransform();
    return IsPointInPolygon((referenceRes * part - referenceRes * rect->pivot() - rect->anchoredPosition()) * invScale, polygon->points());
}
// Inside when a line from the point to the right crosses the outline an odd number of times.
bool IrregularImage::IsPointInPolygon(Vector2 pt, const List<Vector2>& pts) {
    REPLACEABLE(IsPointInPolygon, pt, pts);
    bool inside = false;
    for (int i = 0, n = pts.count(); i < n; ++i) {
        Vector2 a = pts[i], b = pts[(i + 1) % n];
        if (a.y == b.y || pt.y < std::min(a.y, b.y) || pt.y >= std::max(a.y, b.y)) continue;
        if (a.x + (pt.y - a.y) * (b.x - a.x) / (b.y - a.y) > pt.x) inside = !inside;
    }
    return inside;
}

}
