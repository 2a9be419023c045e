#include "engine/core/begins-anew.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/pointer.h"
#include "engine/ui/touch-gestures.h"

// The first finger, or the mouse, on the colliders of the scene. UI in front is no obstacle: who minds asks IsPointerOverUI.
namespace engine {

DESCRIBE(PhysicsRaycaster, Raycaster) { FIELDS(eventMask) }
DESCRIBE(PhysicsRaycaster2D, PhysicsRaycaster) {}

struct ColliderHit {
    Ref<SceneObject> object, body;
    float distance = Infinity;
    Vector3 point, normal;
};

static ColliderHit Hit3D(Camera& camera, Vector2 position, int mask) {
    ColliderHit h;
    if (!camera.pixelRect().Contains(position)) return h;
    if (auto hit = Physics::Raycast(camera.ScreenPointToRay(position), camera.farClipPlane, mask & camera.cullingMask); hit.collider) {
        h = {hit.collider->object, {}, hit.distance, hit.point, hit.normal};
        if (auto body = hit.collider->attachedBody()) h.body = body->object;
    }
    return h;
}
static ColliderHit Hit2D(Camera& camera, Vector2 position, int mask) {  // flat colliders lie where z is 0
    ColliderHit h;
    if (!camera.pixelRect().Contains(position)) return h;
    Ray ray = camera.ScreenPointToRay(position);
    float distance = 0;
    if (!Plane(Vector3::forward, {}).Raycast(ray, distance) || distance > camera.farClipPlane) return h;
    Vector3 point = ray.GetPoint(distance);
    if (auto collider = Physics2D::OverlapPoint(point, mask & camera.cullingMask)) {
        h = {collider->object, {}, distance, point, Vector3::back};
        if (auto body = collider->attachedBody()) h.body = body->object;
    }
    return h;
}

// ---- as targets of pointer events ------------------------------------------------------------------------------------------------

Ref<Camera> PhysicsRaycaster::eventCamera() { return GetComponent<Camera>(); }
static void Add(Raycaster& by, ColliderHit h, PointerEvent& event, List<RaycastResult>& results) {
    if (!h.object) return;
    RaycastResult r;
    r.object = h.object;
    r.module = Ref(&by);
    r.distance = h.distance;
    r.index = float(results.size());
    r.worldPosition = h.point;
    r.worldNormal = h.normal;
    r.screenPosition = event.position;
    results.push_back(r);
}
void PhysicsRaycaster::Raycast(PointerEvent& event, List<RaycastResult>& results) {
    if (auto camera = eventCamera()) Add(*this, Hit3D(*camera, event.position, eventMask), event, results);
}
void PhysicsRaycaster2D::Raycast(PointerEvent& event, List<RaycastResult>& results) {
    if (auto camera = eventCamera()) Add(*this, Hit2D(*camera, event.position, eventMask), event, results);
}

// ---- the mouse hooks -----------------------------------------------------------------------------------------------------------

static Ref<SceneObject> under, pressed;
static Vector2 lastPosition;

static bool Hears(const Ref<SceneObject>& o) {
    if (!o) return false;
    for (auto& c : o->components())
        for (auto h : {Hook::OnMouseDown, Hook::OnMouseUp, Hook::OnMouseUpAsButton, Hook::OnMouseDrag, Hook::OnMouseEnter,
                       Hook::OnMouseExit, Hook::OnMouseOver})
            if (c && c->Has(h)) return true;
    return false;
}
static ColliderHit Under(Vector2 position) {
    auto cameras = Camera::allCameras();
    for (size_t i = cameras.size(); i--;) {  // the last one drawn lies in front
        auto& c = cameras[i];
        if (c->targetTexture || !c->eventMask) continue;
        ColliderHit solid = Hit3D(*c, position, c->eventMask), flat = Hit2D(*c, position, c->eventMask);
        auto& hit = flat.distance < solid.distance ? flat : solid;
        if (hit.object) return hit;
    }
    return {};
}
static void Tell(const Ref<SceneObject>& o, Hook hook, void (Component::*call)()) {
    if (!o) return;
    for (auto& c : List<Ref<Component>>(o->components()))
        if (c && c->activeAndEnabled() && c->Has(hook))
            Guarded(Format("{} of \"{}\" under the pointer", c->type().name, c->name()), [&] { (c.get()->*call)(); });
}

static void TellGestures(Vector2 position, const Ref<SceneObject>& touched) {
    constexpr float tapSlack = 5;  // pixels that a tapping finger may slip
    static Vector2 start;
    static bool dragging;
    auto tell = [&](const TouchGestures::Touched& event) { Guarded("a touch gesture", [&] { event(position, touched); }); };
    if (Input::ButtonDown()) {
        start = position;
        dragging = false;
        tell(TouchGestures::OnStart);
    }
    dragging |= Vector2::Distance(position, start) > tapSlack;
    if (Input::ButtonHeld() && dragging) tell(TouchGestures::OnDrag);
    if (Input::ButtonUp()) tell(TouchGestures::OnEnd);
}

static const AtStage pointer(Stage::Pointer, [] {
    if (Guest::held()) return;
    for (auto* r : {&under, &pressed})
        if (!*r) *r = nullptr;  // what is gone may be forgotten
    bool present = Input::ButtonHeld() || Input::ButtonUp() || !Input::mouseIsFinger;
    if (!present && !under) return;
    Vector2 position = Input::pointerPosition();
    const ColliderHit hit = present ? Under(position) : ColliderHit();
    auto now = !Hears(hit.object) && Hears(hit.body) ? hit.body : hit.object;
    if (now != under) {
        Tell(std::exchange(under, now), Hook::OnMouseExit, &Component::OnMouseExit);
        Tell(now, Hook::OnMouseEnter, &Component::OnMouseEnter);
    }
    Tell(now, Hook::OnMouseOver, &Component::OnMouseOver);
    if (Input::ButtonDown()) Tell(pressed = now, Hook::OnMouseDown, &Component::OnMouseDown);
    else if (Input::ButtonHeld() && !(position == lastPosition)) Tell(pressed, Hook::OnMouseDrag, &Component::OnMouseDrag);
    if (Input::ButtonUp()) {
        auto released = std::exchange(pressed, {});
        Tell(released, Hook::OnMouseUp, &Component::OnMouseUp);
        if (released && released == now) Tell(released, Hook::OnMouseUpAsButton, &Component::OnMouseUpAsButton);
    }
    lastPosition = position;
    TellGestures(position, hit.object);
});
static const BeginsAnew pointers(under, pressed, TouchGestures::OnStart, TouchGestures::OnDrag, TouchGestures::OnEnd);

}
