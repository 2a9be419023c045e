#ifndef ENGINE_CORE_COMPONENT_H
#define ENGINE_CORE_COMPONENT_H
#include "engine/core/describe.h"
#include "engine/math/math.h"
#include "engine/core/routine.h"

namespace engine {

class SceneObject;
class Transform;
class Collider;
class Collider2D;
class Joint2D;
class RenderTexture;
struct Collision;
struct Collision2D;
struct ControllerHit;
struct PointerEvent;

// Every hook that a component can override. The first eleven can also be called by name, others where a class has them among its
// METHODS. A class's mask has room for 64.
// clang-format off
#define ENGINE_HOOKS(HOOK) \
    HOOK(Awake) HOOK(OnEnable) HOOK(Start) HOOK(FixedUpdate) HOOK(Update) HOOK(LateUpdate) HOOK(OnDisable) HOOK(OnDestroy) \
    HOOK(OnApplicationPause) HOOK(OnApplicationFocus) HOOK(OnApplicationQuit) HOOK(OnTriggerEnter) HOOK(OnTriggerStay) \
    HOOK(OnTriggerExit) HOOK(OnCollisionEnter) HOOK(OnCollisionStay) HOOK(OnCollisionExit) HOOK(OnTriggerEnter2D) \
    HOOK(OnTriggerStay2D) HOOK(OnTriggerExit2D) HOOK(OnCollisionEnter2D) HOOK(OnCollisionStay2D) HOOK(OnCollisionExit2D) \
    HOOK(OnControllerHit) HOOK(OnJointBreak) HOOK(OnJointBreak2D) HOOK(OnParticleCollision) HOOK(OnParticlesStopped) \
    HOOK(OnMouseDown) HOOK(OnMouseUp) HOOK(OnMouseUpAsButton) HOOK(OnMouseDrag) HOOK(OnMouseEnter) HOOK(OnMouseExit) \
    HOOK(OnMouseOver) HOOK(OnPointerDown) HOOK(OnPointerUp) HOOK(OnPointerClick) HOOK(OnPointerEnter) HOOK(OnPointerExit) \
    HOOK(OnInitializePotentialDrag) HOOK(OnBeginDrag) HOOK(OnDrag) HOOK(OnEndDrag) HOOK(OnDrop) HOOK(OnScroll) HOOK(OnSelect) \
    HOOK(OnDeselect) HOOK(OnUpdateSelected) HOOK(OnSubmit) HOOK(OnBecameVisible) HOOK(OnBecameInvisible) HOOK(OnPreRender) \
    HOOK(OnPostRender) HOOK(OnRenderImage) HOOK(OnRectChanged) HOOK(OnAnimatorIK) HOOK(OnAnimatorMove) HOOK(OnParticleTrigger) \
    HOOK(OnWillRenderObject) HOOK(OnRenderObject) HOOK(OnRenderOpaqueImage)
// clang-format on

#define ENGINE_HOOK_NUMBER(h) h,
enum class Hook { ENGINE_HOOKS(ENGINE_HOOK_NUMBER) };
#undef ENGINE_HOOK_NUMBER

// A piece of behaviour on a scene object. Awake and OnEnable run inside the call that made the object; Start comes before
// the first frame or physics step, so that the maker can set values in between.
class Component : public Object {
public:
    Component();

    Ref<SceneObject> object;  // that it sits on; stays readable when both are gone
    Ref<Transform> transform;

    const std::string& name() const override;  // the object's
    void name(std::string v) override;
    bool dying() const override;
    bool enabled() const { return enabled_; }
    void enabled(bool v);
    bool activeAndEnabled() const;

    // The same calls as the object's own.
    template<class T> Ref<T> GetComponent() const;
    template<class T> Ref<T> GetComponentInChildren(bool inactiveToo = false) const;
    template<class T> Ref<T> GetComponentInParent() const;
    template<class T> List<Ref<T>> GetComponents() const;
    template<class T> List<Ref<T>> GetComponentsInChildren(bool inactiveToo = false) const;

    // A routine runs at once up to its first wait, then a piece a frame. It ends when this object is switched off or gone;
    // switching off only the component doesn't end it.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();

    // Calls a described method without arguments after so many game seconds. Ends with the object, not when it is switched off.
    void CallLater(std::string_view method, float seconds);
    void CallEvery(std::string_view method, float first, float interval);
    void CancelCalls(std::string_view method = {});  // all of them without a name
    bool CallPending(std::string_view method = {}) const;

    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationPause(bool /*paused*/) {}
    virtual void OnApplicationFocus(bool /*focused*/) {}
    virtual void OnApplicationQuit() {}
    virtual void OnTriggerEnter(Ref<Collider>) {}
    virtual void OnTriggerStay(Ref<Collider>) {}
    virtual void OnTriggerExit(Ref<Collider>) {}
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionStay(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}
    virtual void OnTriggerEnter2D(Ref<Collider2D>) {}
    virtual void OnTriggerStay2D(Ref<Collider2D>) {}
    virtual void OnTriggerExit2D(Ref<Collider2D>) {}
    virtual void OnCollisionEnter2D(const Collision2D&) {}
    virtual void OnCollisionStay2D(const Collision2D&) {}
    virtual void OnCollisionExit2D(const Collision2D&) {}
    virtual void OnControllerHit(const ControllerHit&) {}
    virtual void OnJointBreak(float /*force*/) {}
    virtual void OnJointBreak2D(Ref<Joint2D>) {}
    virtual void OnParticleCollision(Ref<SceneObject>) {}  // a particle of the system beside it has hit this,
    virtual void OnParticleTrigger() {}                    // or flown into a trigger
    virtual void OnParticlesStopped() {}
    virtual void OnMouseDown() {}
    virtual void OnMouseUp() {}
    virtual void OnMouseUpAsButton() {}
    virtual void OnMouseDrag() {}
    virtual void OnMouseEnter() {}
    virtual void OnMouseExit() {}
    virtual void OnMouseOver() {}
    virtual void OnPointerDown(PointerEvent&) {}
    virtual void OnPointerUp(PointerEvent&) {}
    virtual void OnPointerClick(PointerEvent&) {}
    virtual void OnPointerEnter(PointerEvent&) {}
    virtual void OnPointerExit(PointerEvent&) {}
    virtual void OnInitializePotentialDrag(PointerEvent&) {}  // pressed; a drag may follow
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent&) {}
    virtual void OnEndDrag(PointerEvent&) {}
    virtual void OnDrop(PointerEvent&) {}
    virtual void OnScroll(PointerEvent&) {}
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    virtual void OnUpdateSelected() {}  // every frame while it is the selected object
    virtual void OnSubmit() {}
    virtual void OnBecameVisible() {}
    virtual void OnBecameInvisible() {}
    virtual void OnPreRender() {}
    virtual void OnPostRender() {}
    // A step over the picture of the camera beside it, or over what that has drawn before anything see-through.
    virtual void OnRenderImage(Ref<RenderTexture> /*from*/, Ref<RenderTexture> /*to*/) {}
    virtual void OnRenderOpaqueImage(Ref<RenderTexture> /*from*/, Ref<RenderTexture> /*to*/) {}
    virtual void OnRectChanged() {}
    virtual void OnAnimatorMove() {}             // the animator beside it has moved on
    virtual void OnAnimatorIK(int /*layer*/) {}  // for the layers with `ikPass`, after their pose
    virtual void OnWillRenderObject() {}         // a camera is about to draw the renderer beside it
    virtual void OnRenderObject() {}             // a camera has drawn all there is

    bool Has(Hook hook) const { return type().hooks >> int(hook) & 1; }
    // Layer classes that keep more than described members take it over from the component that they were copied from.
    virtual void CopiedFrom(const Component&) {}
    virtual void OnHidden() {}  // the object has been switched off, after all its OnDisable: also for who was off before

private:
    friend struct Internals;
    bool enabled_ = true;
    bool awake_ = false, on_ = false, started_ = false;  // on: OnEnable has run, OnDisable not yet
    bool runs_ = false;                                  // on and started: takes part in the frames
    uint8_t listed_ = 0;                                 // in the lists of the frame's passes
    int calls_ = 0;                                      // by name that wait for it
};

// Who overrides a hook has a member of its name and type. A private or overloaded one can't be asked for them, and counts.
template<class M, class C, class H> constexpr bool IsNoOverride(M C::*, H Component::*) {
    return std::is_same_v<C, Component> || !std::is_same_v<M, H>;
}
#define ENGINE_OVERRIDES(h) \
    if constexpr (!requires { requires IsNoOverride(&T::h, &Component::h); }) mask |= uint64_t(1) << int(Hook::h);
template<class T> constexpr uint64_t HooksOf() {
    uint64_t mask = 0;
    ENGINE_HOOKS(ENGINE_OVERRIDES)
    return mask;
}

}

#endif
