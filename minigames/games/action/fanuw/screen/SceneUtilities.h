#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/sprite.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/fanuw/GameManager.h"

// The camera, taps on the scene, and small helpers of the templates.
namespace tqFaNuwEnter {

// The player drags the view sideways, within limits.
class CameraController : public Component {
public:
    float limitLeft = -6, limitRight = 1000, moveSpeed = 2, distanceScale = 1;
    float beginX = 0, beginCamreaPosX = 0;  // finger and camera when the drag began
    bool isDragging = false, allowWorking = false;
    Vector3 target{-1, 0, 0};

    float CameraHalfWidth() const;
    void Start() override { StartRoutine(Begin()); }
    void Update() override;

private:
    float Limited(float x) const { return Clamp(x, limitLeft + CameraHalfWidth(), limitRight - CameraHalfWidth()); }
    Routine Begin();
};

// Shows the same width of the field on every screen.
class FixedCamera : public Component {
public:
    float fixedWidth = 0, orthographicSize = 3.8f;
    void Start() override;
};

// Tells what lies under a tap.
class GetTouchListener : public Component {
public:
    void Update() override;

private:
    void Tap(Vector2 finger);
};

namespace AnimationHelper {
float getAnimationLength(Ref<Animator> animator, const std::string& animName);  // 0: no such clip
float getCurrentStateTime(Ref<Animator> animator, int layer = 0);
}

enum class UPDATE_TYPE { Once, Always, OnEnable };

// Draws what stands lower on the field in front.
class SortingOrderLayer : public Component {
public:
    UPDATE_TYPE updateType = UPDATE_TYPE::Once;
    int offsetOrder = 0;
    float step = 0.05f, yOffset = -0.5f;
    Ref<SpriteRenderer> spriteRenderer;

    void OnEnable() override;
    void OnDisable() override { CancelCalls(); }
    void Sort();
};

class AutoDestroy : public Component {
public:
    bool onlyDisactive = false;
    float destroyAfterTime = 3;

    void Init(float delay) { destroyAfterTime = delay; }
    void OnEnable() override { StartRoutine(End()); }

private:
    Routine End();
};

// Smoke that goes where its source goes, but doesn't turn with it.
class SmokeFollowParent : public Component {
public:
    Ref<Transform> parent;
    void Start() override;
    void Update() override;
};

// Was to show how another scene loads. It does nothing.
class FlashScene : public Component {
public:
    std::string sceneLoad = "scene name";
    float delay = 2;
    Ref<SceneObject> LoadingObj;
    Ref<Slider> slider;
    Ref<Text> progressText;
};

class RotateAround : public Component, public IListener {
public:
    enum class Type { Clk, CClk };
    Type rotateType = Type::Clk;
    float speed = 0.5f;  // degrees a frame
    bool isStop = false;

    void Update() override;
    void IOnStopMovingOn() override;
    void IOnStopMovingOff() override { isStop = false; }
};

// An effect of the pool that lasts as long as its clip, each time in another size.
class AnimDisableAuto : public Component {
public:
    Ref<Animator> anim;
    std::string clipName = "clipTrigger";
    Vector2 minScale{0.5f, 0.5f}, maxScale{1, 1};
    List<Ref<Sprite>> RandomSprite;
    Ref<SpriteRenderer> SpriteRandom;
    Vector3 oriSize;

    void Awake() override { oriSize = transform->localScale(); }
    void OnEnable() override;
    void Disable() { object->SetActive(false); }
};

class AutoDisableParticleSystemHelper : public Component {
public:
    bool OnlyDeactivate = true;
    void OnEnable() override { CallEvery("Check", 0.5f, 0.5f); }
    void OnDisable() override { CancelCalls(); }
    void Check();
};

// A bent line.
class BezierCollider2D : public Component {
public:
    Vector2 firstPoint, secondPoint, handlerFirstPoint, handlerSecondPoint;
    int pointsQuantity = 0;

    List<Vector2> calculate2DPoints() const;
    static Vector3 CalculateBezierPoint(float t, Vector3 p0, Vector3 handlerP0, Vector3 handlerP1, Vector3 p1);
};

// For developers: the time of a frame, at the upper left.
class FPSDisplay : public Component {
public:
    float deltaTime = 0;
    bool showInfor = true;
    Vector2 resolution{1280, 720};
    int setFPS = 60;

    void Start() override;
    void Update() override;

private:
    Ref<Text> text_;
};

}
