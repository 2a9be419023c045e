#pragma once
#include "app/sitting.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"

// The part of the screen that an element covers.
inline float ShareOfScreen(const SceneObject& object) {
    auto rect = As<RectTransform>(object.transform);
    auto canvas = Canvas::Of(object.transform);
    if (!rect || !canvas) return 1;
    List<Vector3> corners;
    rect->WorldCorners(corners);
    const Vector2 low = UiGeometry::WorldToScreenPoint(canvas->eventCamera(), corners[0]);
    const Vector2 high = UiGeometry::WorldToScreenPoint(canvas->eventCamera(), corners[2]);
    return std::abs((high.x - low.x) * (high.y - low.y)) / float(Screen::width * Screen::height);
}

// Logs an error for each of a level's buttons that lies below the app's own. A pad for the whole hand may.
inline void FindButtonsBelow(const std::string& button) {
    constexpr float Pad = 0.2f, Step = 0.2f;
    auto ours = tq::ObjectsCalled(button);
    if (ours.empty()) return LogError("there is no " + button);
    List<Vector3> corners;
    As<RectTransform>(ours[0])->WorldCorners(corners);
    std::set<std::string> found;
    for (float x = 0; x <= 1; x += Step)
        for (float y = 0; y <= 1; y += Step) {
            PointerEvent event;
            event.position = {Lerp(corners[0].x, corners[2].x, x), Lerp(corners[0].y, corners[2].y, y)};
            List<RaycastResult> hits;
            EventSystem::current()->RaycastAll(event, hits);
            std::erase_if(hits, [](auto& hit) { return !hit.object->mark().guests(); });
            if (hits.empty()) continue;
            for (auto hook : {PointerHook::Click, PointerHook::Down})
                if (auto handler = HandlerOf(hits[0].object, hook); handler && ShareOfScreen(*handler) < Pad) found.insert(handler->name());
        }
    for (auto& name : found) LogError(Format("{} lies below {} on {} × {}", name, button, Screen::width, Screen::height));
}
