/*
 * Declares components that change how an object looks or moves: curves over time, a blast, a
 * circle, a ragdoll and a switch. The curve classes share one timer and differ in Apply and in
 * when they begin: those for alpha and scale start over at each enabling, those for light and
 * rotation show their value once at Start. Each reads its object's first value in Awake, which
 * must come before the first Apply. In the other classes, setters store a value and carry it out
 * at once.
 */
#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/lighting.h"
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"

// What effects in templates are made of. None takes part in a result.
namespace race {
using namespace engine;

// Drives something along a curve, whose times are shares of the duration.
class FXCurve : public Component {
public:
    Curve curve;
    // Both duration and timer are in seconds. The timer can pass the duration by one step before
    // Advance brings it back.
    float duration = 1, timer = 0, curValue = 0;
    bool loop = false;
    bool mutiplier = true;  // of what its object had at first

    void Update() override { Advance(Time::frameTime()); }

protected:
    bool Advance(float seconds);  // true: it stands at the end
    void Show();
    void Restart();
    // Gets the raw value of the curve; each subclass decides whether to multiply it by the
    // original.
    virtual void Apply(float v) = 0;
};

class FXAlphaCurve : public FXCurve {
public:
    // With ignoreTimeScale the fade goes on while the game's time is slowed or stopped.
    bool ignoreTimeScale = false, destroyWhenComplete = false;
    // Stays 1 if there is neither a group nor an image.
    float originValue = 1;
    Ref<CanvasGroup> canvasGrounp;
    Ref<Image> image;

    void Awake() override;
    void OnEnable() override { Restart(); }
    void Update() override;

private:
    void Apply(float v) override;
};

class FXIntensityCurve : public FXCurve {
public:
    float originValue = 1;
    Ref<Light> light;

    void Awake() override;
    // Puts the curve's first value on the light before time has been added, and leaves the timer
    // alone.
    void Start() override { Show(); }

private:
    void Apply(float v) override;
};

class FXRotationCurve : public FXCurve {
public:
    bool x = false, y = false, z = false;
    Vector3 originValue;

    void Awake() override { originValue = transform->localEulerAngles(); }
    void Start() override { Show(); }

private:
    // The value is an angle in degrees that replaces the original on the chosen axes. The other
    // axes are set back to their angle from Awake each time.
    void Apply(float v) override { transform->localEulerAngles({x ? v : originValue.x, y ? v : originValue.y, z ? v : originValue.z}); }
};

class FXScaleCurve : public FXCurve {
public:
    Vector3 originValue;

    void Awake() override { originValue = transform->localScale(); }
    void OnEnable() override { Restart(); }

private:
    // With an original scale of (2, 2, 2), a curve value of 0.5 gives 1 on each axis; without
    // mutiplier it gives 0.5.
    void Apply(float v) override { transform->localScale((mutiplier ? originValue : Vector3::one) * v); }
};

// Pushes the bodies around it.
class FXExplosion : public Component {
public:
    // All bits set: every layer is hit.
    int layerMask = -1;
    bool explodeOnStart = false;
    Vector3 offset;
    float radius = 5;
    // The least and the greatest force, not a direction.
    Vector2 forceRange{500, 1000};
    float upward = 1;

    void Start() override {
        if (explodeOnStart) Explode();
    }
    void Explode();
};

// Lays a line around its object, on the ground.
class FXLineRendererCircle : public Component {
public:
    // More vertices make it rounder. Writing the field directly doesn't redraw the line; the
    // setters and OnEnable do.
    int vertexCount = 40;
    float lineWidth = 0.2f, radius = 2;
    Ref<LineRenderer> lineRenderer;

    int VertexCount() const { return vertexCount; }
    void VertexCount(int v) {
        vertexCount = v;
        Rebuild();
    }
    float LineWitdh() const { return lineWidth; }
    void LineWitdh(float v) {
        lineWidth = v;
        Rebuild();
    }
    float Radius() const { return radius; }
    void Radius(float v) {
        radius = v;
        Rebuild();
    }
    void OnEnable() override { Rebuild(); }

private:
    void Rebuild();
};

// Lets a character go limp and lose what it carries, or stand up again.
class FXRagdoll : public Component {
public:
    Ref<Animator> animator;
    List<Ref<RigidBody>> rigidbodies;
    List<Ref<SceneObject>> detachableObjects;
    Ref<Transform> rigRoot;
    // These hold what was last set. Only the setters pass it on to the bodies.
    bool isKinematic = false, isTrigger = false, enableRagdoll = false;
    std::string layerName;
    CollisionDetectionMode collisionDetecionMode = CollisionDetectionMode::Discrete;

    bool IsKinematic() const { return isKinematic; }
    void IsKinematic(bool v);
    bool IsTrigger() const { return isTrigger; }
    void IsTrigger(bool v);
    const std::string& LayerName() const { return layerName; }
    void LayerName(const std::string& v);
    CollisionDetectionMode CollisionDetecionMode() const { return collisionDetecionMode; }
    void CollisionDetecionMode(CollisionDetectionMode v);
    bool EnableRagdoll() const { return enableRagdoll; }
    void EnableRagdoll(bool v);
    void FindObjects();
    void RemoveAll();

private:
    void Detach();
};

class FXCharacter : public Component {
public:
    Ref<Animator> animator;
};

// Switches objects and effects on and off together, by hand or after a time.
class FXUtils : public Component {
public:
    bool enablePlaybackControl = false;  // for the editor
    List<Ref<SceneObject>> gameObjects;
    List<Ref<ParticleSystem>> particleSystems;
    // Must match how the listed things stand at first, since IsPlaying(v) does nothing when v
    // equals it. For enableAutoEnable to show anything, this has to be false by then.
    bool isPlaying = true;
    bool enableAutoDestroy = false, enableAutoEnable = false;
    float autoDestroyTime = 0, autoDestroyDelay = 0, autoDestroyTimer = 0, autoEnableTime = 0, autoEnableTimer = 0;

    bool IsPlaying() const { return isPlaying; }
    void IsPlaying(bool v);
    void Destroy();
    void PlayOnce();
    void Update() override;
};

}
