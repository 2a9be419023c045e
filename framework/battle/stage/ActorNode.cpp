#include "framework/battle/stage/ActorNode.h"
#include "engine/draw/particles.h"
#include "framework/battle/effects/SkillEffectConfig.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/Role.h"
#include "framework/battle/stage/BattleActorManager.h"

DESCRIBE(Dravo::Battle::ActorNodeBase::Flag) {
    VALUES(UseRayBackground, ManualBound)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::ActorNodeBase::ActorNodeResetting) {
    VALUES(HideBg)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::ActorNodeBase, engine::Component) {
    FIELDS(flags, card, order, bounds, vb, ib, backgroundCard, isSimpleShadow)
    STATE(resetFlag, role)
    VIEWS(manualBound)
    METHODS(AttackTrigger, EnableSimpleShadow, AttachActor, InitAnimatior, DettachActor, Reset, Clear, PlayShowUIEffect, MarkResetting,
            SetBackground)
}
DESCRIBE(Dravo::Battle::BattleActorNode, Dravo::Battle::ActorNodeBase) {
    FIELDS(manager, Hud, Frame, torward, bubbleStyle, scaleAttenuation, Position, row, area)
    METHODS(SetScale, NotifyDead, NotifyRevive, Intersect, sign, PointInTriangle)
}

namespace Dravo::Battle {

void ActorNodeBase::Trigger(const Ref<Card>& card, const std::string& animStr, bool loop, const std::string& loopStr) {
    if (!card || !card->animator) return;
    card->animator->SetBool(loopStr, loop);
    card->animator->SetTrigger(animStr);
}

void ActorNodeBase::RestAnimator(const Ref<Card>& card) {
    if (!card || !card->animator) return;
    card->animator->SetBool("Show", false);
    card->animator->SetBool("Stone", false);
    card->animator->speed = 1;
}

void ActorNodeBase::Release(Ref<Card>& card) {
    if (card) {
        card->object->SetActive(true);
        card->transform->localPosition({});
        card->transform->localScale(Vector3::one);
        card->Released();
    }
    card = nullptr;
}

bool ActorNodeBase::manualBound() const {
    REPLACEABLE(manualBound);
    return int(flags) & int(Flag::ManualBound);
}

void ActorNodeBase::AttackTrigger(const std::string& animStr, bool loop, const std::string& loopStr) {
    REPLACEABLE(AttackTrigger, animStr, loop, loopStr);
    Trigger(card, animStr, loop, loopStr);
}

void ActorNodeBase::EnableSimpleShadow(bool enable) {
    REPLACEABLE(EnableSimpleShadow, enable);
    isSimpleShadow = enable;
}

void ActorNodeBase::AttachActor(const Ref<SceneObject>& actor, bool needLoadEffect, bool useMeshSimplify, float deformation) {
    REPLACEABLE(AttachActor, actor, needLoadEffect, useMeshSimplify, deformation);
    card = actor->NeedComponent<Card>();
    if (isSimpleShadow) card->EnableSimpleShadow(true);
    card->SetupTransform(transform, order, deformation);
    if (needLoadEffect) card->LoadStandEffect();
}

void ActorNodeBase::InitAnimatior() {
    REPLACEABLE(InitAnimatior);
    RestAnimator(card);
}

void ActorNodeBase::DettachActor() {
    REPLACEABLE(DettachActor);
    Release(card);
}

void ActorNodeBase::Reset() {
    REPLACEABLE(Reset);
    if (card) card->Reset();
    resetFlag = 0;
}

void ActorNodeBase::Clear() { REPLACEABLE(Clear); }

void ActorNodeBase::PlayShowUIEffect(const Ref<SceneObject>& effect) {
    REPLACEABLE(PlayShowUIEffect, effect);
    if (auto config = effect->GetComponent<SkillEffectConfig>()) {
        config->Initialize(0, this);
        config->Tweak(this);
    }
    if (auto particles = effect->GetComponent<ParticleSystem>()) particles->Play();
}

void ActorNodeBase::MarkResetting(ActorNodeResetting flag) {
    REPLACEABLE(MarkResetting, flag);
    resetFlag |= int(flag);
    if (flag != ActorNodeResetting::HideBg) LogInfo(Format("unsupported ActorNodeResetting type:{}", flag));
}

void ActorNodeBase::SetBackground(const Ref<SceneObject>& bg) {
    REPLACEABLE(SetBackground, bg);
    if (!bg) return;
    backgroundCard = bg->NeedComponent<Card>();
    bg->transform->SetParent(transform);
    bg->transform->localPosition({});
}

// ---- in a battle ---------------------------------------------------------------------------------------------------------------

void BattleActorNode::AttachActor(const Ref<SceneObject>& actor, bool needLoadEffect, bool useMeshSimplify, float deformation) {
    REPLACEABLE(AttachActor, actor, needLoadEffect, useMeshSimplify, deformation);
    ActorNodeBase::AttachActor(actor, needLoadEffect, useMeshSimplify, deformation);
    card->EnableShadow(true);
    if (Hud) {
        Hud->actorNode = this;
        Hud->UpdateHudPosition();
    }
    card->SetSimplifyMesh(useMeshSimplify);
}

void BattleActorNode::DettachActor() {
    REPLACEABLE(DettachActor);
    ActorNodeBase::DettachActor();
}

void BattleActorNode::Clear() { REPLACEABLE(Clear); }

void BattleActorNode::SetScale(float scale) {
    REPLACEABLE(SetScale, scale);
    const Vector3 size = Vector3::one * ((scale - 1) * scaleAttenuation + 1);
    transform->localScale(size);
    if (Hud) Hud->SetScale(size);
}

void BattleActorNode::NotifyDead() {
    REPLACEABLE(NotifyDead);
    if (card) card->object->SetActive(false);
    MarkResetting(ActorNodeResetting::HideBg);
}

void BattleActorNode::NotifyRevive() {
    REPLACEABLE(NotifyRevive);
    if (card) {
        card->object->SetActive(true);
        card->LoadStandEffect();
    }  // which its death has ended
}

bool BattleActorNode::Intersect(Vector2 point) {
    REPLACEABLE(Intersect, point);
    return false;
}

float BattleActorNode::sign(Vector2 p1, Vector2 p2, Vector2 p3) {
    REPLACEABLE_STATIC(sign, p1, p2, p3);
    return (p1.x - p3.x) * (p2.y - p3.y) - (p2.x - p3.x) * (p1.y - p3.y);
}

bool BattleActorNode::PointInTriangle(Vector2 pt, Vector2 v1, Vector2 v2, Vector2 v3) {
    REPLACEABLE_STATIC(PointInTriangle, pt, v1, v2, v3);
    const auto [least, most] = std::minmax({sign(pt, v1, v2), sign(pt, v2, v3), sign(pt, v3, v1)});
    return !(least < 0 && most > 0);
}

Vector3 BattleActorNode::rowPoint() const { return (row ? row : transform)->position(); }
Vector3 BattleActorNode::areaPoint() const { return (area ? area : transform)->position(); }
Vector3 BattleActorNode::centerPoint() const { return (manager && manager->center ? manager->center : transform)->position(); }

}
