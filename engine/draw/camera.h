#pragma once
#include "engine/core/scene.h"
#include "engine/draw/assets/material.h"

namespace engine {

enum class ClearFlags { Skybox = 1, SolidColor, Depth, Nothing };

// Sees the world from its transform, along +z. Conversions use the camera as it is this instant and need no picture.
// Screen points are pixels from the lower left corner; their z is the distance along the camera's forward axis, negative behind it.
class Camera : public Component {
public:
    bool orthographic = false;
    float fieldOfView = 60;      // vertical, in degrees
    float orthographicSize = 5;  // half the visible height
    float leastAspect = 0;       // on a narrower screen it sees more above and below, and not less across
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    float depth = 0;       // lower ones draw first
    int cullingMask = -1;  // a bit for each layer
    int eventMask = -1;
    ClearFlags clearFlags = ClearFlags::Skybox;
    Color backgroundColor{0.2f, 0.3f, 0.45f, 0};
    Rect rect{0, 0, 1, 1};  // its part of the screen, or of the target texture
    Ref<RenderTexture> targetTexture;
    int depthTextureMode = 0;
    bool fog = true;                  // where the scene has any
    bool useOcclusionCulling = true;  // only kept

    static Ref<Camera> main();              // the first enabled one tagged "MainCamera"
    static List<Ref<Camera>> allCameras();  // enabled ones, in drawing order

    Vector3 WorldToScreenPoint(Vector3 world) const;
    Vector3 ScreenToWorldPoint(Vector3 screen) const;   // the exact inverse, for every depth
    Vector3 WorldToViewportPoint(Vector3 world) const;  // (0, 0) to (1, 1), not clamped
    Vector3 ViewportToWorldPoint(Vector3 viewport) const;
    Vector3 ScreenToViewportPoint(Vector3 screen) const;
    Vector3 ViewportToScreenPoint(Vector3 viewport) const;
    Ray ScreenPointToRay(Vector3 screen) const;  // from the near plane away from the camera
    Ray ViewportPointToRay(Vector3 viewport) const;

    Rect pixelRect() const;  // that part; the whole for one as large, as in a shake, which moves only the picture
    int pixelWidth() const { return RoundToInt(pixelRect().width); }
    int pixelHeight() const { return RoundToInt(pixelRect().height); }
    float aspect() const;
    void aspect(float v) { aspect_ = v; }  // stays until reset
    void ResetAspect() { aspect_ = 0; }

    Matrix4 projectionMatrix() const;
    void projectionMatrix(const Matrix4& m) {
        projection_ = m;
        ownProjection_ = true;
    }  // holds until reset
    void ResetProjectionMatrix() { ownProjection_ = false; }
    Matrix4 worldToCameraMatrix() const;
    List<Plane> FrustumPlanes() const;  // left, right, bottom, top, near, far; they face inwards
    bool Sees(const Bounds& bounds) const;

    void Render();                                        // one picture into the target, now
    static Event<Ref<Camera>> beforeRender, afterRender;  // each time, also when nothing is drawn

    void OnEnable() override;
    void OnDisable() override;
    void CopiedFrom(const Component& other) override;

private:
    friend struct ShadowBox;
    float aspect_ = 0;
    bool ownProjection_ = false;
    Matrix4 projection_;
    mutable Vector3 shadowHalf_;  // half the size of its last shadow box
};

bool Inside(const List<Plane>& planes, const Bounds& bounds);  // touches or lies within

// The sky of one camera, before the scene's.
class Skybox : public Component {
public:
    Ref<Material> material;
};

}
