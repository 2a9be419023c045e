#pragma once
#include "engine/core/scene.h"

namespace Dravo::Common {
using namespace engine;

// Pulses when it is touched, and then tells its number.
class SelectableObjectBase : public Component {
public:
    Callback<void(int)> onTouch;        // when the pulse is over
    Callback<void(int)> onTouchedDown;  // at once
    int ObjectId() const { return _objectId; }
    void ObjectId(int id) { _objectId = id; }

    void OnTouched();
    Routine ObjectTouched(float fTime, float scale);

    void Awake() override;
    void OnDisable() override;

    Vector3 _originScale{1, 1, 1};
    RoutineHandle _currentCoroutine;

private:
    int _objectId = 0;
};

// Passes the events of animation clips on.
class AnimEvent : public Component {
public:
    Event<std::string> animEvent;
    void SenAnimEvent(const std::string& msg);
};

}

// Content names these; they do nothing.
namespace Dravo::Common {
struct EnumFlagAttribute {};
}
struct ReadOnlyAttribute {};
class AABB : public engine::Component {};
namespace com::quillon {
class BaseComponent : public engine::Component {};
}
