#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/package/stage.h"

// How the battle's camera moves by itself.
namespace Kulvane::ZrGame {
using namespace engine;
using package::ValueTween;

enum class BattleCameraActionType { Position, Angles, Scale, Field, Shake };
enum class BattlePositionType { RelativeTarget, RelativeWorld };

// One change of the camera, and how far it has come.
struct BattleCameraActionItem {
    BattleCameraActionType actionType = BattleCameraActionType::Position;
    Vector4 startValue, endValue;  // a place, angles, or the field of view in x
    float delay = 0, duration = 0;
    Ease easeType = Ease::Linear;
    float amplitude = 0;  // of a shake

    // For scripts alone.
    BattlePositionType relativeType = BattlePositionType::RelativeTarget;
    std::string uuid;
    bool bFocusForAround = false;
    void InitUUId();

    ValueTween tweener;
    float progress = 0;
    Vector4 curValue;
    Vector3 offset;  // what a shake has added to the camera's place
};

// Plays actions on its camera, all of a list at once. A new list ends the one before where it is.
class BattleCameraBehaviour : public Component {
public:
    using Actions = List<SharedRef<BattleCameraActionItem>>;

    void PlayAction(const Actions& actions, const Ref<Transform>& targetTrans = {});  // the target has no use yet
    void StopAction(bool isComplete);
    void Awake() override { camera_ = GetComponent<Camera>(); }
    void OnDestroy() override { StopAction(false); }

private:
    void Step(BattleCameraActionItem& item);
    void ApplyByActionItem(const BattleCameraActionItem& item);
    void MoveShake(BattleCameraActionItem& item, Vector3 offset);
    Ref<Camera> camera_;
    Actions actions_;
};

// Jitters about the place where it was switched on, until its shake is used up.
class CameraShake : public Component {
public:
    float Shake = 0;  // what is left of it
    float shakeAmount = 0.07f, decreaseFactor = 0.55f;

    void OnEnable() override { originalPos_ = transform->localPosition(); }
    void Update() override;

private:
    Vector3 originalPos_;
};

}
