#include "engine/core/players.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"

namespace engine {

DESCRIBE(RaycastResult) {
    FIELDS(object, module, distance, index, depth, sortingLayer, sortingOrder, displayIndex, worldPosition, worldNormal, screenPosition)
}
DESCRIBE(Raycaster, Component) { METHODS(Raycast) }
DESCRIBE(UiRaycaster, Raycaster) { FIELDS(ignoreReversedGraphics) }

static Players<Raycaster> raycasters;

void Raycaster::OnEnable() { raycasters.Add(this); }
void Raycaster::OnDisable() { raycasters.Remove(this); }

// As it is seen: by the canvas, then by the place within it. Colliders lie behind the canvases before the same camera.
static auto PlaceOf(const RaycastResult& r, const List<Ref<Camera>>& cameras) {
    const auto camera = r.module->eventCamera();
    return std::tuple(!camera, cameras.IndexOf(camera), r.sortingLayer, r.sortingOrder, r.canvas, r.depth, -r.distance, -r.index);
}
void EventSystem::RaycastAll(PointerEvent& event, List<RaycastResult>& results) const {
    results.clear();
    if (!activeAndEnabled()) return;
    raycasters.Each([&](auto& r) { r.Raycast(event, results); });
    std::erase_if(results, [](auto& r) { return !r.object || !r.module; });
    const auto cameras = Camera::allCameras();
    std::ranges::stable_sort(results, [&](auto& a, auto& b) { return PlaceOf(a, cameras) > PlaceOf(b, cameras); });
}

// ---- canvases ------------------------------------------------------------------------------------------------------------------

Ref<Canvas> UiRaycaster::canvas() {
    if (!knownCanvas) knownCanvas = GetComponent<Canvas>();
    return knownCanvas;
}
Ref<Camera> UiRaycaster::eventCamera() { return canvas() ? canvas()->eventCamera() : Ref<Camera>(); }
static bool IsOverlay(const Ref<Canvas>& c) { return c && !c->eventCamera(); }
int UiRaycaster::sortOrderPriority() {
    return IsOverlay(canvas()) ? canvas()->sortingCanvas()->sortingOrder : Raycaster::sortOrderPriority();
}
int UiRaycaster::renderOrderPriority() {
    return IsOverlay(canvas()) ? canvas()->rootCanvas()->renderOrder() : Raycaster::renderOrderPriority();
}

void UiRaycaster::Hits(const List<Ref<Graphic>>& graphics, Ref<Camera> camera, Vector2 position, List<Ref<Graphic>>& results) {
    int first = results.count();
    for (int i = 0; i < graphics.count(); ++i) {  // a filter may be a script, and change the list
        Ref<Graphic> g = graphics[i];
        if (!g || g->depth() < 0 || !g->raycastTarget || !UiGeometry::ContainsScreenPoint(g->rectTransform(), position, camera)) continue;
        if (camera && camera->WorldToScreenPoint(g->transform->position()).z > camera->farClipPlane) continue;
        if (g->Raycast(position, camera)) results.push_back(g);
    }
    std::sort(results.begin() + first, results.end(), [](auto& a, auto& b) { return a->depth() > b->depth(); });
}

void UiRaycaster::Raycast(PointerEvent& event, List<RaycastResult>& results) {
    auto c = canvas();
    if (!c || !c->activeAndEnabled() || c->graphics().empty()) return;
    auto camera = eventCamera();
    if (!c->pixelRect().Contains(event.position)) return;
    Ray ray = camera ? camera->ScreenPointToRay(event.position) : Ray{};
    hits.clear();
    FindHits(camera, event.position);
    if (hits.empty()) return;
    auto sorting = c->sortingCanvas();
    const int order = sorting->renderOrder();
    for (auto& g : hits) {
        Vector3 forward = g->transform->forward();
        if (ignoreReversedGraphics && Vector3::Dot(camera ? camera->transform->forward() : Vector3::forward, forward) <= 0) continue;
        float distance = 0;
        if (camera) {
            distance = Vector3::Dot(forward, g->transform->position() - ray.origin) / Vector3::Dot(forward, ray.direction);
            if (!(distance >= 0)) continue;  // behind the camera
        }
        RaycastResult r;
        r.object = g->object;
        r.module = Ref<Raycaster>(this);
        r.distance = distance;
        r.index = float(results.size());
        r.canvas = order;
        r.depth = g->depth();
        r.sortingLayer = sorting->sortingLayer;
        r.sortingOrder = sorting->sortingOrder;
        r.worldPosition = ray.GetPoint(distance);
        r.worldNormal = -forward;
        r.screenPosition = event.position;
        results.push_back(r);
    }
}

}
