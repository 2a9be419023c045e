#include "engine/draw/camera.h"
#include "engine/draw/output/draw-list.h"
#include "engine/draw/screen.h"

namespace engine {

DESCRIBE(ClearFlags) { VALUES(Skybox, SolidColor, Depth, Nothing) }
DESCRIBE(Camera, Component) {
    FIELDS(orthographic, fieldOfView, orthographicSize, leastAspect, nearClipPlane, farClipPlane, depth, cullingMask, eventMask, clearFlags)
    FIELDS(backgroundColor, fog, rect, targetTexture, depthTextureMode, useOcclusionCulling)
    VIEWS(main, allCameras, pixelWidth, pixelHeight, aspect, projectionMatrix, worldToCameraMatrix)
    METHODS(WorldToScreenPoint, ScreenToWorldPoint, WorldToViewportPoint, ViewportToWorldPoint, ScreenToViewportPoint,
            ViewportToScreenPoint)
    METHODS(ScreenPointToRay, ViewportPointToRay, ResetAspect, ResetProjectionMatrix, FrustumPlanes, Sees, Render)
}
DESCRIBE(Skybox, Component) { FIELDS(material) }

Event<Ref<Camera>> Camera::beforeRender, Camera::afterRender;
static List<Ref<Camera>> cameras;  // switched on, oldest first

void Camera::OnEnable() { cameras.push_back(Ref<Camera>(this)); }
void Camera::OnDisable() { cameras.Remove(Ref<Camera>(this)); }

void Camera::CopiedFrom(const Component& other) {
    auto& c = static_cast<const Camera&>(other);
    aspect_ = c.aspect_;
    ownProjection_ = c.ownProjection_;
    projection_ = c.projection_;
}

Ref<Camera> Camera::main() {
    for (auto& c : cameras)
        if (c->object->tag == "MainCamera") return c;
    return {};
}

List<Ref<Camera>> Camera::allCameras() {
    auto all = cameras;
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a->depth < b->depth; });
    return all;
}

Rect Camera::pixelRect() const {
    const float width = float(targetTexture ? targetTexture->width() : Screen::width),
                height = float(targetTexture ? targetTexture->height() : Screen::height);
    if (rect.width >= 1 && rect.height >= 1) return {0, 0, width, height};
    return {rect.x * width, rect.y * height, std::max(1.f, rect.width * width), std::max(1.f, rect.height * height)};
}
float Camera::aspect() const { return aspect_ > 0 ? aspect_ : pixelRect().width / pixelRect().height; }

Matrix4 Camera::projectionMatrix() const {
    if (ownProjection_) return projection_;
    Matrix4 m = orthographic ? Matrix4::Orthographic(orthographicSize, aspect(), nearClipPlane, farClipPlane)
                             : Matrix4::Perspective(fieldOfView, aspect(), nearClipPlane, farClipPlane);
    if (aspect() < leastAspect) {
        m.m[0] *= aspect() / leastAspect;
        m.m[5] *= aspect() / leastAspect;
    }
    return m;
}

Matrix4 Camera::worldToCameraMatrix() const {  // a scale on the way down to the camera doesn't change what it sees
    return Matrix4::TRS(transform->position(), transform->rotation(), Vector3::one).inverse();
}

// Games keep the first main camera for good and may ask it when it is gone.
static bool Gone(const Camera& camera) {
    if (!camera.destroyed()) return false;
    LogWarning("a destroyed camera was asked for a point");
    return true;
}

Vector3 Camera::WorldToViewportPoint(Vector3 world) const {
    if (Gone(*this)) return {};
    Vector3 p = transform->rotation().inverse() * (world - transform->position());
    Vector4 clip = projectionMatrix() * Vector4(p, 1);
    float w = clip.w != 0 ? clip.w : 1e-7f;
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, p.z};
}

// Which camera-space x and y the projection sends to this point at the given depth: two equations in two unknowns.
Vector3 Camera::ViewportToWorldPoint(Vector3 v) const {
    if (Gone(*this)) return {};
    Matrix4 p = projectionMatrix();
    float x = v.x * 2 - 1, y = v.y * 2 - 1;
    auto at = [&](int row, int column) { return p.m[column * 4 + row]; };
    float w = at(3, 2) * v.z + at(3, 3);
    float a = at(0, 0) - x * at(3, 0), b = at(0, 1) - x * at(3, 1), e = x * w - at(0, 2) * v.z - at(0, 3);
    float c = at(1, 0) - y * at(3, 0), d = at(1, 1) - y * at(3, 1), f = y * w - at(1, 2) * v.z - at(1, 3);
    float determinant = a * d - b * c;
    if (determinant == 0) return transform->position();
    return transform->position() + transform->rotation() * Vector3((e * d - b * f) / determinant, (a * f - e * c) / determinant, v.z);
}

Vector3 Camera::ScreenToViewportPoint(Vector3 s) const {
    const Rect part = pixelRect();
    return {(s.x - part.x) / part.width, (s.y - part.y) / part.height, s.z};
}
Vector3 Camera::ViewportToScreenPoint(Vector3 v) const {
    const Rect part = pixelRect();
    return {part.x + v.x * part.width, part.y + v.y * part.height, v.z};
}
Vector3 Camera::WorldToScreenPoint(Vector3 world) const { return ViewportToScreenPoint(WorldToViewportPoint(world)); }
Vector3 Camera::ScreenToWorldPoint(Vector3 screen) const { return ViewportToWorldPoint(ScreenToViewportPoint(screen)); }
Ray Camera::ScreenPointToRay(Vector3 screen) const { return ViewportPointToRay(ScreenToViewportPoint(screen)); }

Ray Camera::ViewportPointToRay(Vector3 v) const {
    Vector3 near = ViewportToWorldPoint({v.x, v.y, nearClipPlane});
    Vector3 beyond = ViewportToWorldPoint({v.x, v.y, nearClipPlane + 1});
    return {near, (beyond - near).normalized()};
}

List<Plane> Camera::FrustumPlanes() const {
    Matrix4 m = projectionMatrix() * worldToCameraMatrix();
    auto row = [&](int r) { return Vector4(m.m[r], m.m[4 + r], m.m[8 + r], m.m[12 + r]); };
    List<Plane> planes;
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {1.f, -1.f}) {
            Vector4 p = row(3) + row(axis) * side;  // inside means −w ≤ x ≤ w, and so on
            Vector3 n{p.x, p.y, p.z};
            float length = n.length();
            Plane plane;
            plane.normal = n / length;
            plane.distance = p.w / length;
            planes.push_back(plane);
        }
    return planes;
}

bool Camera::Sees(const Bounds& bounds) const { return Inside(FrustumPlanes(), bounds); }

bool Inside(const List<Plane>& planes, const Bounds& b) {
    for (auto& p : planes) {
        Vector3 n = p.normal;
        float reach = (std::fabs(n.x) * b.size.x + std::fabs(n.y) * b.size.y + std::fabs(n.z) * b.size.z) / 2;
        if (p.GetDistanceToPoint(b.center) + reach < 0) return false;
    }
    return true;
}

}
