/*
 * Keeps a hero on show outside a battle and drives the tools around it. The node sways in Update
 * and passes triggers, resets and detaching on to a summoned card too, while a routine asks for
 * the stand effect shortly before a show effect ends. Beside it, one component binds a timeline's
 * tracks to a node and reports its start and end, and another writes hand-set shadow values to
 * materials and a config.
 */
#include "framework/battle/cards/UIActorNode.h"
#include "engine/core/clock.h"
#include "engine/device/sound.h"
#include "framework/battle/effects/SkillEffectConfig.h"
#include "framework/battle/stage/LightController.h"
#include "framework/battle/timeline/CardTracks.h"
#include "framework/battle/timeline/MovementTracks.h"
#include "framework/battle/timeline/ParticleTracks.h"

using namespace engine;

DESCRIBE(Dravo::Battle::UIActorNode, Dravo::Battle::ActorNodeBase) {
    FIELDS(maxAngleX, maxAngleY, maxAngleZ, speed, angleY_offset, allowRotate, Backgrounds, summonCard, showEndOffset)
    PROPERTIES(angleY_Rotate)
    METHODS(AttachSummonActor, DettachSummon, SetBackgroundActive, SetBackgroudActive, SetMaskScale, SetMaskEnable, SetEffectEnable,
            RealesTexure)
}
DESCRIBE(Dravo::Battle::UIActorNodeConfig, DataAsset) {
    FIELDS(m_size, m_defaultAngle, m_mainLightColor, m_subLightColor, m_mainLightRota, m_subLightRota, m_shadowAlpha, m_shadowLength,
           m_shadowAngle, m_ambientColor, uiobject, defaultobject)
}
DESCRIBE(UIAssistant, Component) {
    FIELDS(director, node, audioSource, onEvent)
    METHODS(Play, Stop, IsPlaying, RegisterHandler, Bind)
}
DESCRIBE(UIHeroHelper, Component) {
    FIELDS(controller, lightGroupIndex, uiActorObj, node, config, bodyEffect, obj, objCard, ShadowAngle, ShadowLength, ShadowAlpha,
           tempValue_angle, tempValue_length, tempValue_alpha, meshRender, targetMat)
    METHODS(PlayAnimator, ChangeShadow, SaveData, ChangeMat, ResumeOriginMaterial)
}

namespace Dravo::Battle {

float UIActorNode::angleY_Rotate() const {
    REPLACEABLE(angleY_Rotate);
    return AngleY_Rotate;
}

void UIActorNode::angleY_Rotate(float value) {
    REPLACEABLE(angleY_Rotate, value);
    AngleY_Rotate = value;
}

void UIActorNode::Update() {
    REPLACEABLE(Update);
    if (!card || !allowRotate) return;
    // The axes share one sine, so they peak together. At the default speed of Pi / 2 a full sway
    // takes 4 seconds: with maxAngleX 10, X is 10 at 1 second, 0 at 2 and -10 at 3.
    const Vector3 sway = Vector3(maxAngleX, maxAngleY, maxAngleZ) * float(std::sin(Time::appTime() * speed));
    // The fixed turns shift Y alone: an offset of 180 and a chosen 30 centre the sway on 210.
    transform->localEulerAngles(sway + Vector3::up * (angleY_offset + angleY_Rotate()));
}

void UIActorNode::AttackTrigger(const std::string& animStr, bool loop, const std::string& loopStr) {
    REPLACEABLE(AttackTrigger, animStr, loop, loopStr);
    ActorNodeBase::AttackTrigger(animStr, loop, loopStr);
    Trigger(summonCard, animStr, loop, loopStr);
}

void UIActorNode::AttachActor(const Ref<SceneObject>& actor, bool needLoadEffect, bool useMeshSimplify, float deformation) {
    REPLACEABLE(AttachActor, actor, needLoadEffect, useMeshSimplify, deformation);
    ActorNodeBase::AttachActor(actor, needLoadEffect, useMeshSimplify, 1);
}

void UIActorNode::AttachSummonActor(const Ref<SceneObject>& actor, bool needLoadEffect) {
    REPLACEABLE(AttachSummonActor, actor, needLoadEffect);
    summonCard = actor->NeedComponent<Card>();
    summonCard->SetupTransform(transform, order, 1);
    if (needLoadEffect) summonCard->LoadStandEffect();
}

void UIActorNode::InitAnimatior() {
    REPLACEABLE(InitAnimatior);
    ActorNodeBase::InitAnimatior();
    RestAnimator(summonCard);
}

void UIActorNode::DettachActor() {
    REPLACEABLE(DettachActor);
    // Must come first: a PlayStandEffect still waiting could otherwise ask a card attached later
    // for its stand effect.
    StopAllRoutines();
    ActorNodeBase::DettachActor();
    DettachSummon();
}

void UIActorNode::DettachSummon() {
    REPLACEABLE(DettachSummon);
    Release(summonCard);
}

void UIActorNode::Reset() {
    REPLACEABLE(Reset);
    ActorNodeBase::Reset();
    if (summonCard) summonCard->Reset();
}

void UIActorNode::Clear() { REPLACEABLE(Clear); }

void UIActorNode::PlayShowUIEffect(const Ref<SceneObject>& effect) {
    REPLACEABLE(PlayShowUIEffect, effect);
    ActorNodeBase::PlayShowUIEffect(effect);
    if (auto director = effect->GetComponent<TimelineDirector>()) StartRoutine(PlayStandEffect(director));
}

// Holds its own Ref, as a reference to the caller's local would dangle once PlayShowUIEffect
// returns. With a duration of 3 and showEndOffset 0.1 it waits until the time passes 2.9 or
// playing stops.
Routine UIActorNode::PlayStandEffect(Ref<TimelineDirector> director) {
    director->Play();
    if (!director->asset()) co_return;
    // A long frame may take it past the end, where its time is 0 again.
    while (director && director->IsPlaying() && director->duration() - director->time() > showEndOffset) co_await NextFrame();
    if (director && card) card->LoadStandEffect();
}

void UIActorNode::SetBackgroundActive(int index) {
    REPLACEABLE(SetBackgroundActive, index);
    // Leaves the others as they are: to switch from 0 to 2, pass -1 and then 2, or both stay
    // shown.
    if (index >= 0) return Backgrounds[index]->SetActive(true);
    for (int i = 0; i < Backgrounds.count(); ++i) Backgrounds[i]->SetActive(false);
}

void UIActorNode::SetBackgroudActive(bool enable) {
    REPLACEABLE(SetBackgroudActive, enable);
    allowRotate = enable;
    // Update writes no more angles once allowRotate is false, so without this the node would
    // freeze in mid-sway.
    if (!enable) transform->rotation({});
}

void UIActorNode::SetMaskScale(Vector2 scale) {
    REPLACEABLE(SetMaskScale, scale);
    LogError("UIActorNode.SetMaskScale() function is abandoned！");
}

void UIActorNode::SetMaskEnable(bool enable) {
    REPLACEABLE(SetMaskEnable, enable);
    LogError("UIActorNode.SetMaskEnable() function is abandoned！");
}

void UIActorNode::SetEffectEnable(bool enable) {
    REPLACEABLE(SetEffectEnable, enable);
    LogError("UIActorNode.SetEffectEnable() function is abandoned！");
}

void UIActorNode::RealesTexure() { REPLACEABLE(RealesTexure); }

}

template<class... T> static bool IsOneOf(const Ref<TimelineTrack>& track) { return ((&track->type() == &classOf<T>) || ...); }

void UIAssistant::Bind(const Ref<TimelineDirector>& player, const Ref<TimelineAsset>& timeline) {
    for (auto& track : timeline->tracks) {
        if (IsOneOf<AnimationSpeedTrack, AnimationTrack, AnimationTriggerTrack>(track))
            player->SetBinding(track, node && node->card ? node->card->animator : nullptr);
        else if (IsOneOf<AudioTrack>(track)) player->SetBinding(track, audioSource);
        else if (IsOneOf<CardDissolveTrack, GraynessTrack, ShrinkTrack, SpriteColorTrack, TransformAnimationTrack>(track))
            player->SetBinding(track, node);
        else if (IsOneOf<ParticleAttackTrack>(track)) {
            player->SetBinding(track, player->transform);
            // Source and dest are stored on the track itself, not among the player's bindings, so
            // targets from an earlier use would stay if dest weren't cleared.
            As<ParticleAttackTrack>(track)->source = node;
            As<ParticleAttackTrack>(track)->dest.clear();
        }
    }
}

void UIAssistant::Play(const Ref<TimelineAsset>& timeline) {
    // The old watcher ends here without its "PlayEnd". Left running, it would take the new
    // timeline for its own and send a second one when that ends.
    StopRoutine(routine);
    director->asset(timeline);
    Bind(director, timeline);
    routine = StartRoutine(Watch());
}

// Handlers hear "PlayBegin" before the director is told to play. "PlayEnd" comes only if neither
// Stop nor a newer Play has ended this routine.
Routine UIAssistant::Watch() {
    onEvent("PlayBegin");
    director->Play();
    while (director->IsPlaying()) co_await NextFrame();
    onEvent("PlayEnd");
}

void UIAssistant::Stop() {
    // With the watcher gone, a stopped timeline sends no "PlayEnd". A director that has already
    // finished keeps its asset.
    StopRoutine(routine);
    if (director->IsPlaying()) director->asset(nullptr);
}

void UIHeroHelper::Start() {
    if (uiActorObj && (!obj || !objCard)) {
        obj = uiActorObj->object;
        objCard = uiActorObj;
    }
}

void UIHeroHelper::PlayAnimator() {
    bodyEffect->transform->SetParent(node->transform, false);
    node->AttachActor(uiActorObj->object, true, false, 1);
}

void UIHeroHelper::ChangeShadow() {
    if (!uiActorObj) return;
    if (!obj || !objCard || !meshRender) {
        obj = uiActorObj->object;
        objCard = uiActorObj;
        meshRender = obj->GetComponentInChildren<SkinnedMeshRenderer>();
    }
    // Stores the wanted value and tells whether it differs from the last. From the initial -1, a
    // ShadowAngle of 0 gives true on the first call and false on the second.
    auto changed = [](float& written, float wanted) { return std::exchange(written, wanted) != wanted; };
    // Worked out once, before the loop: asked for each material, the first would use up the change
    // and the rest would keep the old look.
    const bool angle = changed(tempValue_angle, ShadowAngle), length = changed(tempValue_length, ShadowLength),
               alpha = changed(tempValue_alpha, ShadowAlpha);
    for (auto& material : meshRender->materials()) {
        if (material->name().find("Shadow") == std::string::npos) continue;
        if (angle) material->SetFloat("_Shadow_Rotated", ShadowAngle);
        if (length) material->SetFloat("_Shadow_Length", ShadowLength);
        if (alpha) material->SetColor("_Shadow_Color", {0, 0, 0, ShadowAlpha});
    }
}

// Shadow values come from this component's fields, so they are stored even if ChangeShadow hasn't
// applied them yet. The config's size, default angle and ambient colour stay as they were.
void UIHeroHelper::SaveData() {
    const auto group = controller->lightGroup[lightGroupIndex];
    config->m_mainLightColor = group->mainLight->color;
    config->m_mainLightRota = group->mainLight->transform->rotation();
    config->m_subLightColor = group->subLight->color;
    config->m_subLightRota = group->subLight->transform->rotation();
    config->m_shadowAlpha = ShadowAlpha;
    config->m_shadowLength = ShadowLength;
    config->m_shadowAngle = ShadowAngle;
}
