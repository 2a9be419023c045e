#include "framework/battle/timeline/BattleTracks.h"
#include "framework/battle/cards/CardUtility.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/main/utility/TSControllerManeger.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(EventBehaviour) { FIELDS(eventName, param, bindObject) }
DESCRIBE_CLIP(EventClip)
DESCRIBE(EventTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(EventAsset, DataAsset) { FIELDS(config) }
DESCRIBE(TimeScaleBehaviour) { FIELDS(timeScale, isCutDownOther) }
DESCRIBE_CLIP(TimeScaleClip)
DESCRIBE(TimeScaleTrack, TimelineTrack) {}
DESCRIBE(HudBehaviour) { FIELDS(alpha, isWhole) }
DESCRIBE_CLIP(HudClip)
DESCRIBE(HudTrack, TimelineTrack) {}
DESCRIBE(BlackMaskBehaviour) {
    FIELDS(isSkillEditor, curve, showAttacker, showDefender, showbackGround, includTarget, hideHud, showAttackerHud, showDefenderHud,
           curveMaxValue, maskFlag)
}
DESCRIBE_CLIP(BlackMaskClip)
DESCRIBE(BlackMaskTrack, TimelineTrack) {}

void EventTrack::Hand(Behaviour& clip, Bound) {
    if (bindEpisode) clip.bindEvent = bindEpisode;
}

void EventBehaviour::Send() {
    if (std::exchange(excuted, true)) return;  // first: a handler may stop the timeline
    if (auto player = bindEvent && bindEvent->player ? bindEvent->player : BattlePlayer::Instance)
        player->OnEventEpisode(eventName, param, bindEvent, bindObject);
}

void TimeScaleBehaviour::ClipPlay(const FrameInfo&) {
    const auto controller = Dravo::Script::TSControllerManeger::Instance();
    if (duration <= 0 || (!isCutDownOther && !controller->TimeScaleIsEquals())) duration = 0;
    else controller->SetTimeScaleByTimelineTrack(timeScale, time + duration);
}

void TimeScaleBehaviour::ClipPause(const FrameInfo&) {
    if (duration > 0) Dravo::Script::TSControllerManeger::Instance()->ResetTimeScaleTrack(time, timeScale);
}

static Ref<BattleHudManager> BarsOf(const Ref<BattlePlayer>& player) { return player && player->hub ? player->hub->hudManager : nullptr; }

void HudBehaviour::ClipPlay(const FrameInfo&) {
    if (auto bars = BarsOf(player); bars && isWhole) bars->alpha = 1;
}

void HudBehaviour::Fade(float to) {
    if (auto bars = BarsOf(player); bars && isWhole) bars->SetAlpha(to);
    else if (node && node->Hud) node->Hud->SetAlpha(to);
}

// ---- the mask ------------------------------------------------------------------------------------------------------------------

std::unique_ptr<TrackMixer> BlackMaskTrack::CreateMixer(TimelineDirector& director) {
    if (!player) player = director.GetComponent<BattlePlayer>();
    return SkillTrack::CreateMixer(director);
}

void BlackMaskBehaviour::Mark(const List<Ref<Material>>& materials) const {
    for (auto& material : materials) CardUtility::SetupMaterialStencil(material, maskFlag, 0, maskFlag, Stencil::Equal, Stencil::Replace);
}

void BlackMaskBehaviour::GraphStart() {
    if (!isSkillEditor) return;
    maskFlag = player->blackMaskFlag;
    ActorNodes lit;
    if (showAttacker) lit.Add(attacker);
    if (showDefender && defenderList) lit.AddRange(*defenderList);
    for (auto& actor : lit)
        if (auto card = CardOn(actor)) targetMat.AddRange(card->AllMaterials());
    Mark(targetMat);
}

void BlackMaskBehaviour::ClipPlay(const FrameInfo&) {
    if (!showbackGround || !player || !player->backgroundLoader->curActiveScene) return;
    for (auto& root : player->backgroundLoader->curActiveScene->roots())
        for (auto& renderer : root->GetComponentsInChildren<MeshRenderer>(true))
            if (includTarget.Contains(renderer->name()) && renderer->sharedMaterial()) return Mark(renderer->materials());
}

void BlackMaskBehaviour::SetMask(float share) {
    const float darkness = curve.Evaluate(share);
    if (player) player->SetMaskAlpha(darkness);
    const auto bars = BarsOf(player);
    if (!isSkillEditor || !hideHud || !attacker || !defenderList || !bars) return;
    const float hudAlpha = curveMaxValue != 0 ? (curveMaxValue - darkness) / curveMaxValue : 0;
    for (auto& bar : List<Ref<BattleHud>>(bars->huds)) {
        const bool stays = (showAttackerHud && bar->actorNode == attacker) || (showDefenderHud && defenderList->Contains(bar->actorNode));
        if (!stays) bar->SetAlpha(hudAlpha);
    }
}

void BlackMaskBehaviour::ClipPause(const FrameInfo& info) {
    if (info.played()) SetMask(1);
    for (auto& material : targetMat) CardUtility::SetupMaterialStencil(material, 1, 0, maskFlag, Stencil::Disabled, Stencil::Zero);
}
