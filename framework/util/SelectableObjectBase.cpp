/*
 * Answers a touch with a short swelling of the object and reports it afterwards. OnTouched starts
 * the routine ObjectTouched, OnDisable cuts it short, and both rely on the scale that Awake
 * stored.
 */
#include "framework/util/SelectableObjectBase.h"
#include "framework/core/Routines.h"

using namespace engine;

DESCRIBE(Dravo::Common::EnumFlagAttribute) {}
DESCRIBE(ReadOnlyAttribute) {}
DESCRIBE(AABB, Component) {}
DESCRIBE(com::quillon::BaseComponent, Component) {}
DESCRIBE(Dravo::Common::AnimEvent, Component) {
    FIELDS(animEvent)
    METHODS(SenAnimEvent)
}
DESCRIBE(Dravo::Common::SelectableObjectBase, Component) {
    FIELDS(onTouch, onTouchedDown)
    STATE(_originScale, _currentCoroutine)
    PROPERTIES(ObjectId)
    METHODS(OnTouched)
    ROUTINES(ObjectTouched)
}

namespace Dravo::Common {

void AnimEvent::SenAnimEvent(const std::string& msg) {
    REPLACEABLE(SenAnimEvent, msg);
    animEvent(msg);
}

void SelectableObjectBase::Awake() {
    REPLACEABLE(Awake);
    _originScale = transform->localScale();
}

void SelectableObjectBase::OnDisable() {
    REPLACEABLE(OnDisable);
    if (!Running(_currentCoroutine)) return;
    // Stopping midway would leave the object swollen, so its scale is put back below; onTouch
    // isn't called for this touch.
    StopRoutine(std::exchange(_currentCoroutine, nullptr));
    transform->localScale(_originScale);
}

void SelectableObjectBase::OnTouched() {
    REPLACEABLE(OnTouched);
    onTouchedDown.Try(_objectId);
    // Without a listener for the end there is no pulse either.
    if (!onTouch) return;
    // A new touch replaces the running pulse, so quick touches report onTouch once, after the
    // last.
    if (_currentCoroutine) StopRoutine(_currentCoroutine);
    _currentCoroutine = StartRoutine(ObjectTouched(0.2f, _originScale.x * 1.2f));
}

Routine SelectableObjectBase::ObjectTouched(float fTime, float scale) {
    REPLACEABLE_ROUTINE(ObjectTouched, fTime, scale);
    LogInfo(Format("0SelectableObject ObjectTouched:{}", _objectId));
    Vector3 target(scale, scale, scale);
    // Grows for half the time and shrinks for the other. With 0.2 s, both 0.05 and 0.15 are
    // halfway between the two scales.
    for (float passed = Time::frameTime(); passed <= fTime; passed += Time::frameTime()) {
        if (passed <= fTime / 2) transform->localScale(Vector3::Lerp(_originScale, target, passed * 2 / fTime));
        else transform->localScale(Vector3::Lerp(target, _originScale, (passed - fTime / 2) * 2 / fTime));
        co_await NextFrame();
    }
    // The last frame rarely falls exactly on the end, so the scale is set outright.
    transform->localScale(_originScale);
    LogInfo(Format("SelectableObject ObjectTouched:{}", _objectId));
    onTouch.Try(_objectId);
}

}
