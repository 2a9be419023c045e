#include "framework/battle/timeline/CardTracks.h"
#include "engine/draw/particles.h"
#include "framework/battle/Authoring.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(GraynessBehaviour) { FIELDS(curve, flashed) }
DESCRIBE_CLIP(GraynessClip)
DESCRIBE(GraynessTrack, TimelineTrack) {}
DESCRIBE(SpriteColorBehaviour) { FIELDS(sourceColor, destColor, curve, mask) }
DESCRIBE_CLIP(SpriteColorClip)
DESCRIBE(SpriteColorTrack, TimelineTrack) { FIELDS(bindingStamp, mask, segment) }
DESCRIBE(SpriteSelfLightBehaviour) { FIELDS(lightness, curve) }
DESCRIBE_CLIP(SpriteSelfLightClip)
DESCRIBE(SpriteSelfLightTrack, TimelineTrack) { FIELDS(bindingStamp, mask, segment) }
DESCRIBE(CardDissolveBehaviour) { FIELDS(dissolve, autoReset) }
DESCRIBE_CLIP(CardDissolveClip)
DESCRIBE(CardDissolveTrack, TimelineTrack) {}
DESCRIBE(ShrinkBehaviour::ShrinkType) { VALUES(custom, attack, suffer) }
DESCRIBE(ShrinkBehaviour) { FIELDS(shrink, animation) }
DESCRIBE_CLIP(ShrinkClip)
DESCRIBE(ShrinkTrack, TimelineTrack) {}
DESCRIBE(PlayableColorBehaviour) { FIELDS(sourceColor, destColor, curve) }
DESCRIBE(PlayableColorAsset, ClipAsset) {
    ALIAS(template, template_)
    FIELDS(card)
}

void CardCurveBehaviour::Show(float share) {
    if (auto card = CardOn(node)) Write(*card, curve.Evaluate(share));
}

void CardCurveBehaviour::ClipPause(const FrameInfo& info) {
    if (info.played()) Show(1);
}

void GraynessBehaviour::ProcessFrame(const FrameInfo& info, const Ref<Object>& bound) {
    if (!node) node = As<BattleActorNode>(bound);
    CardCurveBehaviour::ProcessFrame(info, bound);
}

void SpriteColorBehaviour::Write(Card& card, float value) { card.SetSpriteColor(Color::Lerp(sourceColor, destColor, value), mask); }

void CardDissolveBehaviour::ClipPlay(const FrameInfo&) {
    if (auto card = CardOn(node)) card->MarkResetting(CardResetting::CardDisslove);
}

void CardDissolveBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>&) {
    if (auto card = CardOn(node)) card->SetDissolve(dissolve.Evaluate(progress()));
}

void CardDissolveBehaviour::GraphStop() {
    if (auto card = CardOn(node); card && autoReset) card->SetDissolve(0);
}

void ShrinkBehaviour::GraphStart() {
    static const Curve attack{{{0, 1},
                               {0.078125f, 0.8925696f},
                               {0.15625f, 1},
                               {0.234375f, 0.8925696f},
                               {0.3125f, 1},
                               {0.6875f, 1},
                               {0.734375f, 0.862918f},
                               {1, 1}}};
    static const Curve suffer{{{0, 1}, {0.12820514f, 0.77472f}, {0.33333334f, 1.08878f}, {0.5641026f, 0.85357f}, {1, 1}}};
    if (Approximately(float(duration), 0)) throw Error("A TransformTween cannot have a duration of zero.");
    if (shrink != ShrinkType::custom) animation = shrink == ShrinkType::attack ? attack : suffer;
}

void ShrinkBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>& bound) {
    if (!node) node = As<BattleActorNode>(bound);
    if (node) node->SetScale(animation.Evaluate(progress()));
}

void ShrinkBehaviour::ClipPause(const FrameInfo& info) {
    if (info.played()) GraphStop();
}

void ShrinkBehaviour::GraphStop() {
    if (node) node->SetScale(1);
}

std::unique_ptr<ClipBehaviour> PlayableColorAsset::CreateBehaviour(TimelineDirector& director) {
    auto made = std::make_unique<PlayableColorBehaviour>(template_);
    made->go = director.Resolve<SceneObject>(card);
    return made;
}

void PlayableColorBehaviour::GraphStart() {
    if (go) card = go->GetComponent<Card>();
    if (!card || !authoringPreview) return;
    card->Initialize();
    for (auto& particles : card->GetComponentsInChildren<ParticleSystem>())
        if (particles->sharedMaterial()) psMat.Add(particles->sharedMaterial());
}

void PlayableColorBehaviour::PrepareFrame(const FrameInfo&) {
    if (!card) return;
    const Color color = Color::Lerp(sourceColor, destColor, curve.Evaluate(progress()));
    card->SetSpriteColor(color, AllLayers);
    FadeParticles(color.a);
}

void PlayableColorBehaviour::FadeParticles(float alpha) {
    for (auto& material : psMat) {
        const char* property = material->Has("_TintColor") && !material->Has("_Color") ? "_TintColor" : "_Color";
        Color color = material->GetColor(property);
        color.a = alpha;
        material->SetColor(property, color);
    }
}
