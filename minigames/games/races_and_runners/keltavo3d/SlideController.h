#pragma once
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/races_and_runners/keltavo3d/Managers.h"

// How the crowd moves: along the path, sideways by the finger, and through the air.
namespace Keltavo3D {

// How far the crowd may stray from the middle of its path.
class PosLimit : public Component {
public:
    Vector3 startPos;
    float offsetX_Negative = 0, offsetX_Positive = 0;

    float MinPos() const { return startPos.x + offsetX_Negative; }
    float MaxPos() const { return startPos.x + offsetX_Positive; }
    float StartPos() const { return startPos.x; }
    void Set(float left, float right) {
        offsetX_Negative = left;
        offsetX_Positive = right;
    }
    void SetHalf(float half) { Set(-half, half); }
    void Start() override { startPos = transform->localPosition(); }
    void LateUpdate() override;
};
constexpr float AloneHalf = 3.12f, PairHalf = 2.45f;  // the limits of one runner, and of two abreast

// The root of a track. It steers the crowd with the speed of the finger; its child "Follow" carries the crowd along the path.
class SlideController : public Component {
public:
    bool _down = false;
    Vector3 _downPos;  // trails the finger, so that a resting one steers no more
    float speed = 1, lerpSpeed = 20;
    Ref<SceneObject> target;  // the crowd
    Ref<PosLimit> tmpPosLimit;
    bool isSlide = false;  // the run has begun
    Ref<Camera> mainCamera;

    void Awake() override;
    void Start() override;
    void Update() override;
    Ref<TweenAnimation> Path() const { return transform->Find("Follow")->GetComponent<TweenAnimation>(); }

private:
    void Steer(float by);
};

// Marks the path. Switched off when the run is over.
class SplineController : public Component {};

// Throws the crowd into the air, once.
class JumpController : public Waiting {
public:
    Ref<BoxCollider> myBoxCollider;

    void Start() override { myBoxCollider = GetComponent<BoxCollider>(); }
    void OnCollisionEnter(const Collision& collision) override;
};

// Stays as far from its target as it was at first.
class CameraCtrl : public Component {
public:
    Ref<Transform> target;
    Vector3 offset;

    void Start() override { offset = target->position() - transform->position(); }
    void LateUpdate() override { transform->position(target->position() - offset); }
};

// The two lights of the stage at the end, which swing once the crowd is there.
class StagePlay : public Component {
public:
    Ref<Transform> lightLeft, lightRight;
    Vector3 lightLeftRotation, lightRightRotation;  // until then

    void Start() override;
    void LightShake() { CallEvery("StageLightComeBack", 0, 1); }
    void StopLightShake() { CancelCalls("StageLightComeBack"); }
    void StageLightComeBack();
};

}
