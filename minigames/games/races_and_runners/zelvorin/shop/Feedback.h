#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

// Small things that make controls and scenery move. Templates put them wherever they like.
namespace ZelvorinEnter {

// ---- the screen ------------------------------------------------------------------------------------------------------------------------

// A curtain between two screens, and a clear sheet that keeps fingers off.
class MaskDynamicMgr : public WithInstance<MaskDynamicMgr> {
public:
    Ref<SceneObject> maskGo, eventMaskGo;
    float effectTimer = 0;  // the curtain's clip

    float ShowMaskEffect();  // gives the time until the screen is covered
    float WaitTimer() const { return effectTimer * 0.5f; }
    void SetEventMaskActive(bool on) { eventMaskGo->SetActive((held_ = on) || blocks_); }
    void BlockFor(float interval) { StartRoutine(Block(interval)); }  // several may overlap
    void Start() override;

private:
    Routine ShowEffect();
    Routine Block(float seconds);
    bool held_ = false;
    int blocks_ = 0;
};

// Nudges a button that plays an advert, every three seconds.
class VedioButtonAnimation : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;
};

// Moves a control while a pointer is on it.
class PointerFeedback : public Component {
public:
    Ref<Transform> tweenTarget;  // else its own
    Vector3 hover, pressed;
    float duration = 0.2f;

    void Start() override;
    void OnDisable() override;
    void OnPointerEnter(PointerEvent&) override { Go(hover); }
    void OnPointerDown(PointerEvent&) override { Go(pressed); }
    void OnPointerUp(PointerEvent&) override { GoBack(); }
    void OnPointerExit(PointerEvent&) override { GoBack(); }

protected:
    virtual Tween Towards(Vector3 change) = 0;
    virtual Tween Back() = 0;
    virtual void Remember() = 0;

private:
    void Go(Vector3 change);
    void GoBack();

    bool mStarted = false;
    Tween tween_;
};
class UIButtonScale : public PointerFeedback {
public:
    UIButtonScale() {
        hover = Vector3::one * 1.1f;
        pressed = Vector3::one * 1.05f;
    }

protected:
    Tween Towards(Vector3 v) override { return Tweens::ScaleTo(tweenTarget, v, duration); }
    Tween Back() override { return Towards(mScale); }
    void Remember() override { mScale = tweenTarget->localScale(); }

private:
    Vector3 mScale;
};
class UIButtonOffset : public PointerFeedback {
public:
    UIButtonOffset() { pressed = {2, -2, 0}; }

protected:
    Tween Towards(Vector3 v) override { return Tweens::LocalMoveTo(tweenTarget, mPos + v, duration); }
    Tween Back() override { return Towards({}); }
    void Remember() override { mPos = tweenTarget->localPosition(); }

private:
    Vector3 mPos;
};
class UIButtonRotation : public PointerFeedback {
protected:
    Tween Towards(Vector3 v) override { return Tweens::LocalRotateTo(tweenTarget, mRot * Quaternion::Euler(v), duration); }
    Tween Back() override { return Towards({}); }
    void Remember() override { mRot = tweenTarget->localRotation(); }

private:
    Quaternion mRot;
};

// A click switches an object on or off.
class UIButtonActivate : public Component {
public:
    Ref<SceneObject> target;
    bool state = true;
    void OnPointerClick(PointerEvent&) override;
};

// ---- the scenery -----------------------------------------------------------------------------------------------------------------------

// Lets a material glow and fade.
class Glinting : public Component {
public:
    Color color{1, 0, 1, 1};
    float minBrightness = 0, maxBrightness = 0.5f;
    float rate = 1;  // sweeps a second
    bool _autoStart = false;

    void StartGlinting();
    void StopGlinting();
    void UpdateGlint();  // ends it after a tenth of a second, if someone calls this each frame
    void Awake() override;
    void Start() override;

private:
    Routine Blink();

    Ref<Material> _material;
    RoutineHandle _glinting;
    float glintingTime = 0.1f;
    bool isGlint = false;
};

struct AnimationList {
    List<Ref<Animation>> animations;
};
// Plays a clip on one of several groups, and again whenever it is told to.
class IntrigueAnimationCtr : public Component {
public:
    float intervalTime = 0;
    List<AnimationList> aniList;

    void OpenRandomPlayAni() { isStart = true; }
    void Start() override;
    void Update() override;

private:
    bool isStart = false;
    float curTime = 0;
};

// Particles that go on while the game's time stands still.
class RealParticleSystem : public Component {
public:
    Ref<ParticleSystem> mParticle;  // else its own
    void Awake() override;
    void Update() override;
};
class ParticaleAnimator : public Component {  // the same by the clock
public:
    Ref<ParticleSystem> particle;
    void Awake() override { particle = GetComponent<ParticleSystem>(); }
    void Start() override { lastTime = Time::realTime(); }
    void Update() override;

private:
    double lastTime = 0;
};

// Arrows that run along a strip.
class MaterialMovement : public Component {
public:
    Ref<Material> arrowBallMaterial;
    float offset_Y = 0;
    void Update() override;
};
class MaterialOffsetAnimation : public Component {
public:
    Ref<Material> material;
    float offsetXspeed = 0, offsetYspeed = 0, x = 0, y = 0;
    void OnEnable() override { x = y = 0; }
    void Update() override;
};

class Rotation : public Component {
public:
    float rotatingSpeed = 180;  // degrees a second
    void Start() override;
    void Update() override { transform->Rotate({0, rotatingSpeed * Time::frameTime(), 0}); }
};

// Turns a piece of road when it is asked to.
class RoadControl : public WithInstance<RoadControl> {
public:
    Ref<Transform> roadCenter;  // else its own
    float curRotateTime = 0, totalRotateTime = 0;

    void RoadRotate(float angle, float rotateTime);
    void UpdateRoadAngle();
    void Start() override;
    void Update() override { UpdateRoadAngle(); }

private:
    Quaternion startQuaternion, targetQuaternion;
};

// Makes one mesh of all that lie below it.
class BelsinMergeMesh : public Component {
public:
    void MergeMesh();
    void Start() override { MergeMesh(); }
};

// For developers: O shows another material.
class ReplaceMaterial : public Component {
public:
    Ref<Material> mt;
    void XXXReplaceMaterial();
    void Update() override;
};

}
