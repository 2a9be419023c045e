#include "framework/battle/episodes/HudEpisodes.h"
#include "framework/battle/hud/BattleFloatText.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/hud/TalkingBubbles.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/ActorNode.h"

DESCRIBE(Dravo::Battle::EpisodeHud, Dravo::Battle::Episode) { FIELDS(from, caster, deltaHP, deltaMP, deltaSP, dmg) }
DESCRIBE(Dravo::Battle::EpisodeNegativeHud, Dravo::Battle::Episode) { FIELDS(from, caster, negativeHp) }
DESCRIBE(Dravo::Battle::EpisodeHp, Dravo::Battle::Episode) { FIELDS(caster, hp) }
DESCRIBE(Dravo::Battle::EpisodeMaxHp, Dravo::Battle::Episode) { FIELDS(caster, maxhp) }
DESCRIBE(Dravo::Battle::EpisodeHudAlpha, Dravo::Battle::Episode) { FIELDS(targets, value, isInverse) }
DESCRIBE(Dravo::Battle::EpisodeBuffHud::BuffOperation) { VALUES(Default, Add, Remove) }
DESCRIBE(Dravo::Battle::EpisodeBuffHud, Dravo::Battle::Episode) {
    FIELDS(caster, buffId, icon, operation)
    METHODS(AddBuff, RemoveBuff)
}
DESCRIBE(Dravo::Battle::EpisodeBuffArrayHud::BuffOperation) { VALUES(Default, Add, Remove) }
DESCRIBE(Dravo::Battle::EpisodeBuffArrayHud, Dravo::Battle::Episode) {
    FIELDS(caster, buffId, buffLevel, icon, operation)
    METHODS(AddBuff, RemoveBuff)
}
DESCRIBE(Dravo::Battle::EpisodeRoleProp, Dravo::Battle::Episode) { FIELDS(casterID, propId, prop1, prop2, prop3) }
DESCRIBE(Dravo::Battle::EpisodeWeaponHub, Dravo::Battle::Episode) { FIELDS(caster, value, masterId) }
DESCRIBE(Dravo::Battle::EpisodeFloatText, Dravo::Battle::Episode) { FIELDS(caster, style, text, colors, delay, offset) }
DESCRIBE(Dravo::Battle::EpisodeMultiSegmentFloatText::SegmentInfo) { FIELDS(caster, style, multiStyle, text, delay, offset) }
DESCRIBE(Dravo::Battle::EpisodeMultiSegmentFloatText, Dravo::Battle::Episode) {
    FIELDS(mutiSegmentInfo, curSegmentIdx, floatTextUUID)
    METHODS(AppendSegment)
}
DESCRIBE(Dravo::Battle::EpisodeTalkingBubble, Dravo::Battle::Episode) { FIELDS(caster, text, soundID) }

namespace Dravo::Battle {

static Ref<BattleHud> HudOf(const Ref<Role>& role) { return role ? role->hud() : nullptr; }

// ---- bars ----------------------------------------------------------------------------------------------------------------------

void EpisodeHud::Play(bool main) {
    REPLACEABLE(Play, main);
    const BattlePlayer::Interruption over(player);
    const auto hud = HudOf(Actor(caster));
    if (!hud) return;
    if (deltaHP && !player->infinityBattleFlag) hud->AnimateHp(deltaHP, from, caster, dmg);
    if (!over && deltaMP) hud->AnimateMp(deltaMP);
    if (!over && deltaSP) hud->AnimateSp(deltaSP);
}

void EpisodeNegativeHud::Play(bool main) {
    REPLACEABLE(Play, main);
    if (const auto hud = HudOf(Actor(caster)); hud && (hud->negativeHp != 0 || negativeHp != 0)) hud->AnimateNegativeHp(negativeHp);
}

void EpisodeHp::Play(bool main) {
    REPLACEABLE(Play, main);
    if (const auto hud = HudOf(Actor(caster))) hud->ModifyHp(caster, hp);
}

void EpisodeMaxHp::Play(bool main) {
    REPLACEABLE(Play, main);
    if (const auto hud = HudOf(Actor(caster))) hud->ModifyMaxHp(caster, maxhp);
}

void EpisodeHudAlpha::Play(bool main) {
    REPLACEABLE(Play, main);
    player->hub->hudManager->SetAlpha(isInverse ? value : 1);
    for (const uint32_t id : ActorIds(targets)) {
        const auto role = Actor(id);
        if (const auto hud = !role || role->hud() ? HudOf(role) : HudOf(role->master)) hud->SetAlpha(isInverse ? 1 : value);
    }
}

// ---- buff icons ----------------------------------------------------------------------------------------------------------------

static void ReportBuff(const char* change, uint32_t actor, int buff) {
    BattleEvent::Raise(BattleEvent::OnBattleLuaCallBack, Format("{}#{}#{}", change, actor, buff), nullptr);
}

void EpisodeBuffHud::Play(bool main) {
    REPLACEABLE(Play, main);
    if (operation == BuffOperation::Add) AddBuff();
    else if (operation == BuffOperation::Remove) RemoveBuff();
}
void EpisodeBuffHud::AddBuff() {
    REPLACEABLE(AddBuff);
    if (const auto role = Actor(caster); HudOf(role)) role->hud()->AddBuff(role, buffId, icon);
    ReportBuff("addBuff", caster, buffId);
}
void EpisodeBuffHud::RemoveBuff() {
    REPLACEABLE(RemoveBuff);
    if (const auto role = Actor(caster); HudOf(role)) role->hud()->RemoveBuff(role->id, buffId);
    ReportBuff("removeBuff", caster, buffId);
}

void EpisodeBuffArrayHud::Play(bool main) {
    REPLACEABLE(Play, main);
    if (operation == BuffOperation::Add) AddBuff();
    else if (operation == BuffOperation::Remove) RemoveBuff();
}
void EpisodeBuffArrayHud::AddBuff() {
    REPLACEABLE(AddBuff);
    if (const auto role = Actor(caster); HudOf(role)) role->hud()->AddBuffArray(role, buffId, icon);
    ReportBuff("addBuff", caster, buffId);
}
void EpisodeBuffArrayHud::RemoveBuff() {
    REPLACEABLE(RemoveBuff);
    if (const auto role = Actor(caster); HudOf(role)) role->hud()->RemoveBuffArray(role->id, buffId, icon);
    ReportBuff("removeBuff", caster, buffId);
}

// ---- news for scripts ----------------------------------------------------------------------------------------------------------

void EpisodeRoleProp::Play(bool main) {
    REPLACEABLE(Play, main);
    if (Actor(casterID)) player->RolePropChanged(casterID, propId, prop1, prop2, prop3);
    else LogError(Format("RoleProp actor can't find, caster = {}", casterID));
}

void EpisodeWeaponHub::Play(bool main) {
    REPLACEABLE(Play, main);
    if (player->GetWeapon(caster)) player->FireWeaponPowerChanged(value, caster);
    else LogError(Format("Weapon actor can't find, caster = {}", caster));
}

// ---- texts ---------------------------------------------------------------------------------------------------------------------

void EpisodeFloatText::Play(bool main) {
    REPLACEABLE(Play, main);
    if (const auto role = Actor(caster); role && role->node)
        player->hub->textManager->FloatText(style, text, role->node, delay, false, offset, role, colors);
}

void EpisodeMultiSegmentFloatText::AppendSegment(const SegmentInfo& info, int segment) {
    REPLACEABLE(AppendSegment, info, segment);
    CheckSegment(segment);
    if (segment >= mutiSegmentInfo.count()) mutiSegmentInfo.resize(segment + 1);
    mutiSegmentInfo[segment] = info;
}

void EpisodeMultiSegmentFloatText::Play(bool main) {
    REPLACEABLE(Play, main);
    if (++curSegmentIdx < 0 || curSegmentIdx >= mutiSegmentInfo.count())
        return LogWarning(Format("多段伤害统计数不一致:{},total:{}", curSegmentIdx, mutiSegmentInfo.count()));
    const SegmentInfo info = mutiSegmentInfo[curSegmentIdx];
    const auto role = Actor(info.caster);
    if (!role || !role->node || info.style.empty()) return;
    const auto texts = player->hub->textManager;
    const auto shown = floatTextUUID == -1 ? nullptr : texts->FindFloatText(floatTextUUID);
    if (!shown && floatTextUUID != -1) LogError(Format("can not find floattext:{}", floatTextUUID));
    floatTextUUID = texts->FloatText(info.style, info.text, role->node->transform, info.delay, false, info.offset, role, shown,
                                     info.multiStyle, curSegmentIdx, "");
}

void EpisodeMultiSegmentFloatText::Clear() {
    REPLACEABLE(Clear);
    Episode::Clear();
}

void EpisodeTalkingBubble::Play(bool main) {
    REPLACEABLE(Play, main);
    const auto role = Actor(caster);
    if (!role || !role->node || !player->hub || !player->hub->bubbleManager) return;
    player->hub->bubbleManager->Show(role->node, text);
    if (soundID) BattleEvent::Raise(BattleEvent::OnBubbleShow, soundID);
}

}
