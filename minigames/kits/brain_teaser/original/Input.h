#pragma once
#include "engine/ui/pointer.h"
#include "minigames/kits/brain_teaser/original/Manager.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// Tells what the fingers do, apart for those that began on the scene and on the UI; and how two of them pinch or turn.
class InputManager : public BaseManager<InputManager> {
public:
    struct ClickStatus {
        bool IsDown = false, IsMove = false, IsOverUI = false;  // where it began
        Vector2 Position, Delta;                                // pixels; delta in this frame
    };
    using ClickEvent = Event<int, ClickStatus>;  // the finger's number
    static constexpr int MAX_SUPPORT_FINGERID = 10;

    Event<float> onRotateEvent;  // whole degrees
    Event<float> onWheelEvent;   // how much farther the two are apart, in pixels
    ClickEvent onDown, onUp, onDrag, onDownScene, onUpScene, onDragScene, onDownUI, onUpUI, onDragUI;
    std::array<ClickStatus, MAX_SUPPORT_FINGERID + 1> ClickMap;

    void SetInputEnabled(bool on);  // with the UI's
    bool GetInputEnabled() const { return touchEnabled_; }
    static bool IsOverGUI() { return IsPointerOverUI(); }
    static Ref<SceneObject> DetectHit(Vector2 screenPoint);  // the flat collider there

    void Update() override;
    void OnDisable() override { LiftAll(); }
    void OnDestroy() override;

private:
    void Gesture() const;
    void LiftAll();  // nobody will hear of it
    bool touchEnabled_ = true;
    Ref<EventSystem> events_;
};

}
