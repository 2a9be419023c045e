#include "minigames/games/races_and_runners/zelvorin/shop/Feedback.h"
#include "engine/draw/assets/mesh.h"
#include "engine/math/random.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"

DESCRIBE(ZelvorinEnter::MaskDynamicMgr, engine::Component) {
    FIELDS(maskGo, eventMaskGo)
    STATE(effectTimer)
    STATICS(Instance)
    METHODS(ShowMaskEffect, WaitTimer, SetEventMaskActive)
    METHOD(SetEventMaskActive, [](engine::Ref<ZelvorinEnter::MaskDynamicMgr> self, float interval) { self->BlockFor(interval); })
}
DESCRIBE(ZelvorinEnter::VedioButtonAnimation, engine::Component) {}
DESCRIBE(ZelvorinEnter::PointerFeedback, engine::Component) { FIELDS(tweenTarget, hover, pressed, duration) }
DESCRIBE(ZelvorinEnter::UIButtonScale, ZelvorinEnter::PointerFeedback) {}
DESCRIBE(ZelvorinEnter::UIButtonOffset, ZelvorinEnter::PointerFeedback) {}
DESCRIBE(ZelvorinEnter::UIButtonRotation, ZelvorinEnter::PointerFeedback) {}
DESCRIBE(ZelvorinEnter::UIButtonActivate, engine::Component) { FIELDS(target, state) }
DESCRIBE(ZelvorinEnter::Glinting, engine::Component) {
    FIELDS(color, minBrightness, maxBrightness, rate, _autoStart)
    METHODS(StartGlinting, StopGlinting, UpdateGlint)
}
DESCRIBE(ZelvorinEnter::AnimationList) { FIELDS(animations) }
DESCRIBE(ZelvorinEnter::IntrigueAnimationCtr, engine::Component) {
    FIELDS(intervalTime, aniList)
    METHODS(OpenRandomPlayAni)
}
DESCRIBE(ZelvorinEnter::RealParticleSystem, engine::Component) { FIELDS(mParticle) }
DESCRIBE(ZelvorinEnter::ParticaleAnimator, engine::Component) { STATE(particle) }
DESCRIBE(ZelvorinEnter::MaterialMovement, engine::Component) { FIELDS(arrowBallMaterial, offset_Y) }
DESCRIBE(ZelvorinEnter::MaterialOffsetAnimation, engine::Component) {
    FIELDS(material, offsetXspeed, offsetYspeed)
    STATE(x, y)
}
DESCRIBE(ZelvorinEnter::Rotation, engine::Component) { FIELDS(rotatingSpeed) }
DESCRIBE(ZelvorinEnter::RoadControl, engine::Component) {
    FIELDS(roadCenter)
    STATE(curRotateTime, totalRotateTime)
    STATICS(Instance)
    METHODS(RoadRotate, UpdateRoadAngle)
}
DESCRIBE(ZelvorinEnter::BelsinMergeMesh, engine::Component) { METHODS(MergeMesh) }
DESCRIBE(ZelvorinEnter::ReplaceMaterial, engine::Component) {
    FIELDS(mt)
    METHODS(XXXReplaceMaterial)
}

namespace ZelvorinEnter {

// ---- the screen ------------------------------------------------------------------------------------------------------------------------

void MaskDynamicMgr::Start() {
    maskGo->SetActive(false);
    eventMaskGo->SetActive(false);
    if (auto animator = maskGo->GetComponent<Animator>()) effectTimer = animator->ClipLength("heart_mask");
}
float MaskDynamicMgr::ShowMaskEffect() {
    StartRoutine(ShowEffect());
    return WaitTimer();
}
Routine MaskDynamicMgr::ShowEffect() {
    maskGo->SetActive(true);
    co_await Seconds(effectTimer);
    maskGo->SetActive(false);
}
Routine MaskDynamicMgr::Block(float seconds) {
    ++blocks_;
    eventMaskGo->SetActive(true);
    co_await Seconds(seconds);
    --blocks_;
    SetEventMaskActive(held_);
}

void VedioButtonAnimation::OnEnable() {
    auto nudge = Tweens::Sequence();
    auto scale = [&](float to, float seconds) { nudge.Append(Tweens::ScaleTo(transform, to, seconds)); };
    auto turn = [&](float to, float seconds) { nudge.Append(Tweens::LocalRotateTo(transform, Vector3(0, 0, to), seconds)); };
    scale(1, 0.5f);
    scale(1.3f, 0.2f);
    turn(5, 0.05f);
    for (float to : {-5.f, 5.f, -5.f, 5.f, -5.f}) turn(to, 0.1f);
    turn(0, 0.05f);
    scale(1, 0.2f);
    scale(1, 1.5f);
    nudge.SetLoops(-1).SetTarget(this);
}
void VedioButtonAnimation::OnDisable() { Tweens::KillTarget(Ref(this)); }

void PointerFeedback::Start() {
    if (std::exchange(mStarted, true)) return;
    if (!tweenTarget) tweenTarget = transform;
    Remember();
}
void PointerFeedback::Go(Vector3 change) {
    if (!mStarted) return;
    tween_.Kill();
    tween_ = Towards(change).SetEase(Ease::Linear);
}
void PointerFeedback::GoBack() {
    if (!mStarted) return;
    tween_.Kill();
    tween_ = Back().SetEase(Ease::Linear);
}
void PointerFeedback::OnDisable() {
    if (tween_ == Tween()) return;  // nobody has touched it
    tween_.Kill();
    Back().Complete();
}

void UIButtonActivate::OnPointerClick(PointerEvent&) {
    if (target) target->SetActive(state);
}

// ---- the scenery -----------------------------------------------------------------------------------------------------------------------

// What is out of its range gets a usable value, with a word to the designer.
void Glinting::Awake() {
    if (minBrightness < 0 || minBrightness > 1) {
        minBrightness = 0;
        LogError("最低亮度超出取值范围[0, 1]，已重置为0。");
    }
    if (maxBrightness < 0 || maxBrightness > 1) {
        maxBrightness = 1;
        LogError("最高亮度超出取值范围[0, 1]，已重置为1。");
    }
    if (maxBrightness <= minBrightness) {
        minBrightness = 0;
        maxBrightness = 1;
        LogError("最低亮度[MinBrightness]必须低于最高亮度[MaxBrightness]，已分别重置为0/1！");
    }
    if (rate < 0.2f || rate > 30) {
        rate = 1;
        LogError("闪烁频率超出取值范围[0.2, 30.0]，已重置为1.0。");
    }
}
void Glinting::Start() {
    if (auto renderer = GetComponent<Renderer>()) _material = renderer->material();
    if (_autoStart) StartGlinting();
}
void Glinting::StartGlinting() {
    if (!_material) return;
    _material->EnableKeyword("_EMISSION");
    StopRoutine(_glinting);
    _glinting = StartRoutine(Blink());
    isGlint = true;
    glintingTime = 0.1f;
}
void Glinting::StopGlinting() {
    if (_material) _material->DisableKeyword("_EMISSION");
    StopRoutine(_glinting);
    isGlint = false;
}
void Glinting::UpdateGlint() {
    if (isGlint && (glintingTime -= Time::frameTime()) <= 0) StopGlinting();
}
Routine Glinting::Blink() {
    float hue = 0, saturation = 0, value = 0;
    color.ToHSV(hue, saturation, value);
    value = minBrightness;
    for (bool rising = true;; co_await NextFrame()) {
        const float step = (maxBrightness - minBrightness) * Time::frameTime() * rate;
        value += rising ? step : -step;
        rising = rising ? value <= maxBrightness : value <= minBrightness;
        _material->SetColor("_EmissionColor", Color::FromHSV(hue, saturation, std::max(value, 0.f)));
    }
}

void IntrigueAnimationCtr::Start() {
    isStart = true;
    curTime = intervalTime;
}
void IntrigueAnimationCtr::Update() {
    if (!isStart || (curTime += Time::frameTime()) < intervalTime) return;
    curTime = 0;
    if (aniList.empty()) return;
    for (auto& animation : aniList[Random::Range(0, aniList.count())].animations) animation->Play("Intrigue_001");
    isStart = false;
}

void RealParticleSystem::Awake() {
    if (!mParticle) mParticle = GetComponent<ParticleSystem>();
}
void RealParticleSystem::Update() { mParticle->Simulate(Time::unscaledFrameTime(), true, false); }
void ParticaleAnimator::Update() {
    const double now = Time::realTime();
    particle->Simulate(float(now - std::exchange(lastTime, now)), true, false);
}

void MaterialMovement::Update() {
    offset_Y += Time::frameTime();
    arrowBallMaterial->mainTextureOffset({0, -offset_Y});
}
void MaterialOffsetAnimation::Update() {
    x += offsetXspeed * Time::frameTime();
    y += offsetYspeed * Time::frameTime();
    material->SetTextureOffset("_MainTex", {x, y});
}

void Rotation::Start() { transform->localEulerAngles({0, float(Random::Range(45, 180)), 0}); }

void RoadControl::Start() {
    if (!roadCenter) roadCenter = transform;
}
void RoadControl::RoadRotate(float angle, float rotateTime) {
    curRotateTime = 0;
    totalRotateTime = rotateTime;
    startQuaternion = roadCenter->rotation();
    targetQuaternion = Quaternion::AngleAxis(angle, roadCenter->up()) * startQuaternion;
}
void RoadControl::UpdateRoadAngle() {
    if (curRotateTime >= totalRotateTime) return;
    curRotateTime += Time::frameTime();
    roadCenter->rotation(Quaternion::Slerp(startQuaternion, targetQuaternion, std::min(1.f, curRotateTime / totalRotateTime)));
}

void BelsinMergeMesh::MergeMesh() {
    List<CombineInstance> parts;
    for (auto& filter : GetComponentsInChildren<MeshFilter>())
        if (filter->sharedMesh) parts.Add({filter->sharedMesh, 0, filter->transform->localToWorld()});
    auto merged = New<Mesh>();
    merged->CombineMeshes(parts);
    object->NeedComponent<MeshFilter>()->mesh(merged);
}

void ReplaceMaterial::XXXReplaceMaterial() {
    if (auto renderer = GetComponent<Renderer>()) renderer->material(mt);
}
void ReplaceMaterial::Update() {
    if (Input::KeyDown(Key::O)) XXXReplaceMaterial();
}

}
