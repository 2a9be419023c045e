#include "framework/battle/effects/ParticleConfig.h"

DESCRIBE(Dravo::Battle::ParticleConfig::EffectTypeFlag) {
    VALUES(Source, SourceRow, SourceArea, Flying, Dest, DestRow, DestArea, Center, CenterFliped, Body)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::ParticleConfig::StretchMode) { VALUES(Stretch_Default, Stretch_XYZ, Stretch_X, Stretch_Y, Stretch_Z, Stretch_None) }
DESCRIBE(Dravo::Battle::ParticleConfig, engine::Component) {
    FIELDS(bodyEffect, sourceEffect, sourceRowEffect, sourceAreaEffect, flyingEffect, flipFlying, destEffect, destRowEffect, destAreaEffect,
           centerEffect, centerFlipedEffect, cloneFlag, visibleFlag, sourcePoint, destPoint, stretch, overrideSourcePoint,
           overrideDestPoint, forceDestGround, oriPos, oriQuat, oriScale, oriWorld2LocalMat)
    METHODS(Reset, Initialize, Tweak, CombineVisibleFlag, ResetVisible, ResetEffect, ResetFlyingEffect, ResetTransform, ActiveEffect,
            UpdateEffect, GetShifaPosClamped, GetShoujiPosClamped, GetRowPosClamped, GetAreaPosClamped, GetCenterPosClamped,
            FlipCenterEffect)
    OVERLOAD(StretchFlyingEffect, void(engine::Vector3, engine::Vector3))
    OVERLOAD(StretchFlyingEffect, void(Self::Node, Self::Node))
}

namespace Dravo::Battle {

static const std::string CenterFlipedName = "centerFlipedEffect";

std::array<std::pair<Ref<SceneObject>, ParticleConfig::EffectTypeFlag>, 10> ParticleConfig::Slots() const {
    using enum EffectTypeFlag;
    return {{{sourceEffect, Source},
             {sourceRowEffect, SourceRow},
             {sourceAreaEffect, SourceArea},
             {flyingEffect, Flying},
             {destEffect, Dest},
             {destRowEffect, DestRow},
             {destAreaEffect, DestArea},
             {centerEffect, Center},
             {centerFlipedEffect, CenterFliped},
             {bodyEffect, Body}}};
}

void ParticleConfig::Awake() {
    REPLACEABLE(Awake);
    if (flyingEffect) {
        const auto& t = *flyingEffect->transform;
        oriPos = t.localPosition();
        oriQuat = t.localRotation();
        oriScale = t.localScale();
        oriWorld2LocalMat = t.worldToLocal();
    }
    for (auto& [effect, flag] : Slots()) CombineVisibleFlag(effect, flag);
    if (centerFlipedEffect) effectTransformSet[CenterFlipedName] = TransformInfo::Of(*centerFlipedEffect->transform);
}

void ParticleConfig::Update() {
    REPLACEABLE(Update);
    if (bodyTrans && bodyEffect) bodyEffect->transform->SetPlace(bodyTrans->position(), bodyTrans->rotation());
}

void ParticleConfig::Reset() {
    REPLACEABLE(Reset);
    for (auto& [effect, flag] : Slots()) ResetVisible(effect, flag);
    for (auto& [effect, flag] : Slots())
        if (flag != EffectTypeFlag::Flying) ResetEffect(effect);
    ResetTransform(CenterFlipedName, centerFlipedEffect);
    ResetFlyingEffect(flyingEffect);
}

void ParticleConfig::Initialize(bool isMain, Node node) {
    REPLACEABLE(Initialize, isMain, node);
    if (isMain) return;
    for (auto& [effect, flag] : Slots()) ActiveEffect(effect, int(flag));
}

void ParticleConfig::Tweak(Node source, Node dest) {
    REPLACEABLE(Tweak, source, dest);
    const Vector3 start = GetShifaPosClamped(source), center = GetCenterPosClamped(source);
    const Vector3 end = destAreaEffect ? GetAreaPosClamped(dest) : GetShoujiPosClamped(dest);
    UpdateEffect(sourceEffect, start);
    UpdateEffect(sourceRowEffect, GetRowPosClamped(source));
    UpdateEffect(sourceAreaEffect, GetAreaPosClamped(source));
    UpdateEffect(destEffect, end);
    UpdateEffect(destRowEffect, GetRowPosClamped(dest));
    UpdateEffect(destAreaEffect, GetAreaPosClamped(dest));
    UpdateEffect(centerEffect, center);
    if (bodyEffect) bodyTrans = source && source->card ? source->card->transform : nullptr;
    FlipCenterEffect(source, dest, center);
    StretchFlyingEffect(start, end);
}

void ParticleConfig::FlipCenterEffect(Node source, Node dest, Vector3 center) {
    REPLACEABLE(FlipCenterEffect, source, dest, center);
    if (!centerFlipedEffect || !centerFlipedEffect->activeSelf()) return;
    const bool fromAbove = source && dest && source->transform->position().y > dest->transform->position().y;
    centerFlipedEffect->transform->position(center);
    centerFlipedEffect->transform->localEulerAngles({0, 0, fromAbove ? 180.f : 0});
}

void ParticleConfig::StretchFlyingEffect(Vector3 shifaPos, Vector3 shoujiPos) {
    REPLACEABLE(StretchFlyingEffect, shifaPos, shoujiPos);
    if (!flyingEffect) return;
    static const List<Vector3> axes{{0, 1, 0}, {1, 1, 1}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};  // by StretchMode
    Flight flight{sourcePoint, destPoint, oriQuat, oriScale, oriWorld2LocalMat};
    if (stretch != StretchMode::Stretch_None) flight.stretched = axes[int(stretch)];
    if (flipFlying) flight.flipAxis = Vector3::forward;
    flight.Below(flyingEffect->transform->parent());
    const auto [position, rotation, scale] = flight.Span(shifaPos, shoujiPos - shifaPos, name());
    flyingEffect->transform->SetPlace(position, rotation);
    flyingEffect->transform->localScale(scale);
}

void ParticleConfig::StretchFlyingEffect(Node source, Node dest) {
    REPLACEABLE(StretchFlyingEffect, source, dest);
    StretchFlyingEffect(GetShifaPosClamped(source), GetShoujiPosClamped(dest));
}

void ParticleConfig::CombineVisibleFlag(Effect obj, EffectTypeFlag flag) {
    REPLACEABLE(CombineVisibleFlag, obj, flag);
    if (obj) visibleFlag |= int(flag);
}

void ParticleConfig::ResetVisible(Effect obj, EffectTypeFlag flag) {
    REPLACEABLE(ResetVisible, obj, flag);
    if (obj) obj->SetActive(int(flag) & visibleFlag);
}

void ParticleConfig::ResetEffect(Effect go) {
    REPLACEABLE(ResetEffect, go);
    if (go) go->transform->localPosition({});
}

void ParticleConfig::ResetFlyingEffect(Effect go) {
    REPLACEABLE(ResetFlyingEffect, go);
    if (go) TransformInfo{oriPos, oriQuat, oriScale}.ApplyTo(*go->transform);
}

void ParticleConfig::ResetTransform(const std::string& effectName, Effect go) {
    REPLACEABLE(ResetTransform, effectName, go);
    if (go && effectTransformSet.contains(effectName)) effectTransformSet[effectName].ApplyTo(*go->transform);
}

void ParticleConfig::ActiveEffect(Effect go, int flag) {
    REPLACEABLE(ActiveEffect, go, flag);
    if (go && !(flag & cloneFlag)) go->SetActive(false);
}

void ParticleConfig::UpdateEffect(Effect go, Vector3 pos) {
    REPLACEABLE(UpdateEffect, go, pos);
    if (go) go->transform->position(pos);
}

Vector3 ParticleConfig::GetShifaPosClamped(Node node) {
    REPLACEABLE(GetShifaPosClamped, node);
    if (!node) return {};
    return node->card && !overrideSourcePoint ? node->card->GetAvatarCard()->GetShifaPoint(nullptr) : node->transform->position();
}

Vector3 ParticleConfig::GetShoujiPosClamped(Node node) {
    REPLACEABLE(GetShoujiPosClamped, node);
    if (!node || !node->card) return {};
    return overrideDestPoint || forceDestGround ? node->transform->position() : node->card->GetAvatarCard()->GetShoujiPoint(nullptr);
}

Vector3 ParticleConfig::GetRowPosClamped(Node node) {
    REPLACEABLE(GetRowPosClamped, node);
    return node ? node->rowPoint() : Vector3();
}

Vector3 ParticleConfig::GetAreaPosClamped(Node node) {
    REPLACEABLE(GetAreaPosClamped, node);
    return node ? node->areaPoint() : Vector3();
}

Vector3 ParticleConfig::GetCenterPosClamped(Node node) {
    REPLACEABLE(GetCenterPosClamped, node);
    return node ? node->centerPoint() : Vector3();
}

void ParticleConfig::DebugEffectPos(const std::string& tag, Effect effect, const std::string& pos) {
    REPLACEABLE(DebugEffectPos, tag, effect, pos);
    if (!effect) return;
    const Vector3 real = effect->transform->position();
    LogOrdinaryError(Format("{}{}\tpos:{}, realPos:({:.1f}, {:.1f}, {:.1f})", tag, effect->name(), pos, real.x, real.y, real.z));
}

}
