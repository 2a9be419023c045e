/*
 * Carries out the effects: values driven along curves, explosions, circles of line, ragdolls and
 * timed switching. A curve's Update calls Advance, which moves the timer and calls Show, and Show
 * evaluates the curve and hands the value to the subclass's Apply. The ragdoll's setters each
 * store a value and pass it to the listed bodies, and EnableRagdoll combines them with the
 * animator and the carried things. FXUtils sends both its timers through the same switch that
 * callers use.
 */
#include "minigames/kits/race/Effects.h"
#include "engine/animation/camera-rig.h"
#include "engine/physics/joint.h"
#include "minigames/kits/race/Utilities.h"

using namespace engine;

DESCRIBE(race::FXCurve, Component) {
    FIELDS(curve, duration, loop, mutiplier)
    STATE(timer, curValue)
}
DESCRIBE(race::FXAlphaCurve, race::FXCurve) {
    FIELDS(ignoreTimeScale, destroyWhenComplete)
    STATE(originValue, canvasGrounp, image)
}
DESCRIBE(race::FXIntensityCurve, race::FXCurve) { STATE(originValue, light) }
DESCRIBE(race::FXRotationCurve, race::FXCurve) {
    FIELDS(x, y, z)
    STATE(originValue)
}
DESCRIBE(race::FXScaleCurve, race::FXCurve) { STATE(originValue) }
DESCRIBE(race::FXExplosion, Component) {
    FIELDS(layerMask, explodeOnStart, offset, radius, forceRange, upward)
    METHODS(Explode)
}
DESCRIBE(race::FXLineRendererCircle, Component) {
    FIELDS(vertexCount, lineWidth, radius)
    STATE(lineRenderer)
    VIEWS(VertexCount, LineWitdh, Radius)
}
DESCRIBE(race::FXRagdoll, Component) {
    FIELDS(animator, rigidbodies, detachableObjects, rigRoot, isKinematic, isTrigger, layerName, collisionDetecionMode, enableRagdoll)
    VIEWS(IsKinematic, IsTrigger, LayerName, CollisionDetecionMode, EnableRagdoll)
    METHODS(FindObjects, RemoveAll)
}
DESCRIBE(race::FXCharacter, Component) { FIELDS(animator) }
DESCRIBE(race::FXUtils, Component) {
    FIELDS(enablePlaybackControl, gameObjects, particleSystems, isPlaying, enableAutoDestroy, enableAutoEnable, autoDestroyTime,
           autoDestroyDelay, autoEnableTime)
    STATE(autoDestroyTimer, autoEnableTimer)
    VIEWS(IsPlaying)
    METHODS(Destroy, PlayOnce)
}

namespace race {

// ---- curves ---------------------------------------------------------------------------------------------------------------------

void FXCurve::Show() {
    // The curve is read at the share of the duration that has passed: 0.5 seconds of 2 reads it at
    // 0.25. A duration of zero reads its end and avoids the division.
    curValue = curve.Evaluate(duration > 0 ? timer / duration : 1);
    Apply(curValue);
}
void FXCurve::Restart() {
    timer = 0;
    Show();
}
bool FXCurve::Advance(float seconds) {
    // The end is tested before the step is added, so the timer may overshoot for one call. With a
    // duration of 1 and steps of 0.4 it goes 0.4, 0.8, 1.2; the fourth call sets it to 1 and
    // returns true, or with loop sets it to 0 and returns false.
    bool ended = timer >= duration;
    timer = !ended ? timer + seconds : loop ? 0 : duration;
    Show();
    return ended && !loop;
}

void FXAlphaCurve::Awake() {
    canvasGrounp = GetComponent<CanvasGroup>();
    image = GetComponent<Image>();
    if (canvasGrounp) originValue = canvasGrounp->alpha;
    // Read last, so on an object with both components the image's alpha is the one kept.
    if (image) originValue = image->color().a;
}
void FXAlphaCurve::Update() {
    // A looping curve never gets here with true, so destroyWhenComplete has no effect on it.
    if (Advance(ignoreTimeScale ? Time::unscaledFrameTime() : Time::frameTime()) && destroyWhenComplete) Destroy(object);
}
void FXAlphaCurve::Apply(float v) {
    if (mutiplier) v *= originValue;
    if (canvasGrounp) canvasGrounp->alpha = v;
    if (image) image->alpha(v);
}

void FXIntensityCurve::Awake() {
    light = GetComponent<Light>();
    if (light) originValue = light->intensity;
}
void FXIntensityCurve::Apply(float v) {
    if (light) light->intensity = mutiplier ? v * originValue : v;
}

// ---- bodies ---------------------------------------------------------------------------------------------------------------------

void FXExplosion::Explode() {
    // The offset is in the object's own space, so it turns and scales with the object.
    Vector3 centre = transform->TransformPoint(offset);
    // The force is drawn anew from forceRange for each collider that has a body. The camera shakes
    // only if an impulse source sits on the same object.
    for (auto& c : Physics::OverlapSphere(centre, radius, layerMask))
        if (auto body = c->attachedBody()) body->AddExplosionForce(VectorUtils::Random(forceRange), centre, radius, upward);
    if (auto shake = GetComponent<CameraImpulseSource>()) shake->Generate();
}

void FXLineRendererCircle::Rebuild() {
    if (!lineRenderer) lineRenderer = GetComponent<LineRenderer>();
    if (!lineRenderer) return;
    lineRenderer->loop = true;
    // Points are in the object's own space, so the circle moves with it.
    lineRenderer->useWorldSpace = false;
    lineRenderer->widthMultiplier = lineWidth;
    lineRenderer->positionCount(Clamp(vertexCount, 0, 10'000));
    for (int i = 0; i < lineRenderer->positionCount(); ++i) {
        // With 40 vertices they stand 9 degrees apart; number 10 of them, at radius 2, lies at (0,
        // 0, 2). The last point isn't a copy of the first, since loop closes the gap. A count of
        // zero never reaches the division.
        float a = i * 2 * Pi / vertexCount;
        lineRenderer->SetPosition(i, {radius * std::cos(a), 0, radius * std::sin(a)});
    }
}

void FXRagdoll::IsKinematic(bool v) {
    isKinematic = v;
    for (auto& r : rigidbodies) r->isKinematic(v);
}
void FXRagdoll::IsTrigger(bool v) {
    isTrigger = v;
    for (auto& r : rigidbodies)
        if (auto c = r->GetComponent<Collider>()) c->isTrigger(v);
}
void FXRagdoll::LayerName(const std::string& v) {
    layerName = v;
    // A name that gives a negative layer is stored, but the bodies keep the layers they have.
    if (int layer = LayerByName(v); layer >= 0)
        for (auto& r : rigidbodies) r->object->layer = layer;
}
void FXRagdoll::CollisionDetecionMode(CollisionDetectionMode v) {
    collisionDetecionMode = v;
    for (auto& r : rigidbodies) r->collisionDetectionMode(v);
}
void FXRagdoll::EnableRagdoll(bool v) {
    enableRagdoll = v;
    // Limp means the reverse of animated: bodies follow physics, their colliders are solid and the
    // animator no longer sets the pose. This overwrites whatever IsKinematic and IsTrigger were
    // set to before.
    IsKinematic(!v);
    IsTrigger(!v);
    if (animator) animator->enabled(!v);
    if (v) Detach();
    else
        for (auto& o : detachableObjects) o->SetActive(true);
}
// A copy of each thing falls, and the thing itself is hidden. One that is hidden already: all are.
void FXRagdoll::Detach() {
    for (auto& o : detachableObjects) {
        // This also keeps a second EnableRagdoll(true) from dropping more copies.
        if (!o->activeSelf()) return;
        auto copy = Instantiate(o);
        // The copy must not switch or destroy itself by the timers it took over from the original.
        if (auto effects = copy->GetComponent<FXUtils>()) Destroy(effects);
        if (auto body = copy->GetComponent<RigidBody>()) body->isKinematic(false);
        copy->transform->SetPlace(o->transform->position(), o->transform->rotation());
        // Hidden only after copying, so that the copy is made from an active object.
        o->SetActive(false);
    }
}
void FXRagdoll::FindObjects() {
    // Without a rigRoot the list stays as it was set by hand, and an animator already set is kept.
    if (rigRoot) rigidbodies = rigRoot->GetComponentsInChildren<RigidBody>();
    if (!animator) animator = GetComponent<Animator>();
}
void FXRagdoll::RemoveAll() {
    // Runs over a copy of the list, so changes to the member can't disturb the loop. The joint
    // goes before the body it is fixed to.
    for (auto& r : List<Ref<RigidBody>>(rigidbodies)) {
        auto o = r->object;
        if (auto c = o->GetComponent<Collider>()) DestroyNow(c);
        if (auto j = o->GetComponent<Joint>()) DestroyNow(j);
        DestroyNow(r);
    }
}

// ---- switching ------------------------------------------------------------------------------------------------------------------

void FXUtils::IsPlaying(bool v) {
    // Nothing is touched unless the value changes, so objects switched by other code in the
    // meantime stay as they are.
    if (v == isPlaying) return;
    isPlaying = v;
    for (auto& o : gameObjects) o->SetActive(v);
    for (auto& p : particleSystems) p->emission(v);
}
void FXUtils::Destroy() {
    IsPlaying(false);
    // Qualified, because the method's own name hides the engine's function. Everything is switched
    // off at once and the object follows after the delay.
    engine::Destroy(object, autoDestroyDelay);
}
void FXUtils::PlayOnce() {
    for (auto& p : particleSystems) p->Play();
}
void FXUtils::Update() {
    // The timer only grows while the flag is set and the time is above zero; clearing the flag
    // makes it fire once. With a time of 2 and a delay of 1, the effects stop after about 2
    // seconds and the object goes after about 3.
    if (enableAutoDestroy && autoDestroyTime > 0 && (autoDestroyTimer += Time::frameTime()) >= autoDestroyTime) {
        Destroy();
        enableAutoDestroy = false;
    }
    if (enableAutoEnable && autoEnableTime > 0 && (autoEnableTimer += Time::frameTime()) >= autoEnableTime) {
        IsPlaying(true);
        enableAutoEnable = false;
    }
}

}
