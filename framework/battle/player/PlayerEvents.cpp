// What timelines send to the player, and what it tells the scripts.
#include "framework/battle/cards/Card.h"
#include "framework/battle/episodes/EpisodeAction.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleActorManager.h"
#include "framework/battle/stage/BattleOutsideSkillManager.h"
#include "framework/battle/timeline/BattleTracksBinding.h"

namespace Dravo::Battle {

void BattlePlayer::InitializeInternalHandler() {
    REPLACEABLE(InitializeInternalHandler);
    using Self = BattlePlayer;
    static constexpr std::pair<const char*, void (Self::*)(Text, Ref<Episode>, Ref<Object>)> handlers[] = {
        {"OnHit", &Self::OnHitHandler},
        {"OnDie", &Self::OnDieHandler},
        {"OnNext", &Self::OnNextHandler},
        {"OnRevive", &Self::OnRevive},
        {"OnSummoned", &Self::OnSummoned},
        {"OnChangeBody", &Self::OnChangeBody},
        {"OnHideBody", &Self::OnHideBody},
        {"OnLuaCallback", &Self::OnLuaCallbackHandler},
        {"OnShowSkillInfo", &Self::OnShowSkillInfo},
        {"OnStartDie", &Self::OnStartDie},
        {"OnSummonBorn", &Self::OnSummonBorn}};
    internalHandlers.clear();
    for (auto [eventName, handler] : handlers) internalHandlers[eventName] = {this, handler};
    Role::Init();
}

void BattlePlayer::OnEventEpisode(Text eventName, Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnEventEpisode, eventName, param, ep, bindObject);
    if (const auto found = internalHandlers.find(eventName); found != internalHandlers.end() && !deaf)
        InternalHandler(found->second).Try(param, ep, bindObject);
}

void BattlePlayer::OnHitHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnHitHandler, param, ep, bindObject);
    if (const auto action = As<EpisodeAction>(ep)) action->OnHit(SegmentIn(param));
}

void BattlePlayer::OnRevive(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnRevive, param, ep, bindObject);
    if (const auto action = As<EpisodeAction>(ep)) action->OnRevive(SegmentIn(param));
}

void BattlePlayer::OnNextHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnNextHandler, param, ep, bindObject);
    if (As<EpisodeAction>(ep) && ep == playingAction) canPlayNext = true;
}

void BattlePlayer::OnStartDie(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnStartDie, param, ep, bindObject);
    const auto action = As<EpisodeAction>(ep);
    const auto role = action && !infinityBattleFlag ? action->GetRole(true) : nullptr;
    if (role) role->NotifyStartDead();
    if (role && role->card()) role->card()->UnloadStandEffect();
}

void BattlePlayer::OnDieHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnDieHandler, param, ep, bindObject);
    if (const auto action = As<EpisodeAction>(ep); action && !infinityBattleFlag) action->OnDie();
}

void BattlePlayer::OnSummonBorn(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnSummonBorn, param, ep, bindObject);
    const auto action = As<EpisodeAction>(ep);
    const auto role = action ? action->GetRole(true) : nullptr;
    if (role && std::ranges::any_of(weapons, [&](auto& unit) { return unit.second->master && unit.second->master->id == action->caster; }))
        hub->weaponManager->WeaponBorn(role->position, param);
}

void BattlePlayer::OnShowSkillInfo(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnShowSkillInfo, param, ep, bindObject);
    if (const auto action = As<EpisodeAction>(ep); action && hub && hub->outsideManager)
        hub->outsideManager->ShowSkillInfo(action->caster, param);
}

// "param#caster#target,target"
void BattlePlayer::OnLuaCallbackHandler(Text param, Ref<Episode> ep, Ref<Object> bindObject) {
    REPLACEABLE(OnLuaCallbackHandler, param, ep, bindObject);
    std::string text = param;
    if (const auto action = As<EpisodeAction>(ep); action && action->role) {
        text += Format("#{}", action->role->id);
        if (!action->targets.empty()) {
            text += '#';
            for (int i = 0; i < action->targets[0].count(); ++i) text += Format(i ? ",{}" : "{}", action->targets[0][i]);
        }
    }
    BattleEvent::Raise(BattleEvent::OnBattleLuaCallBack, text, bindObject);
}

void BattlePlayer::OnSummoned(Text param, Ref<Episode> ep, Ref<Object> bindObject) { REPLACEABLE(OnSummoned, param, ep, bindObject); }
void BattlePlayer::OnChangeBody(Text param, Ref<Episode> ep, Ref<Object> bindObject) { REPLACEABLE(OnChangeBody, param, ep, bindObject); }
void BattlePlayer::OnHideBody(Text param, Ref<Episode> ep, Ref<Object> bindObject) { REPLACEABLE(OnHideBody, param, ep, bindObject); }

// ---- to the scripts ------------------------------------------------------------------------------------------------------------

void BattlePlayer::FireWeaponPowerChanged(int value, uint32_t sid) {
    REPLACEABLE(FireWeaponPowerChanged, value, sid);
    BattleEvent::Raise(BattleEvent::OnWeaponPowerChange, Format("{}#{}", value, sid));
}

void BattlePlayer::RolePropChanged(uint32_t caster, double propId, double prop1, double prop2, double prop3) {
    REPLACEABLE(RolePropChanged, caster, propId, prop1, prop2, prop3);
    BattleEvent::Raise(BattleEvent::OnBattleRolePropChanged, caster, propId, prop1, prop2, prop3);
}

void BattlePlayer::RoleLoaded(Ref<Role> role) {
    REPLACEABLE(RoleLoaded, role);
    BattleEvent::Raise(BattleEvent::OnBattleRoleLoaded, role);
}

#define BATTLE_DEFINE_PAIR(add, remove, event)                                        \
    void BattlePlayer::add(const decltype(BattleEvent::event)::Handler& handler) {    \
        REPLACEABLE(add, handler);                                                    \
        BattleEvent::event.Add(handler);                                              \
    }                                                                                 \
    void BattlePlayer::remove(const decltype(BattleEvent::event)::Handler& handler) { \
        REPLACEABLE(remove, handler);                                                 \
        BattleEvent::event.Remove(handler);                                           \
    }
BATTLE_REGISTRATIONS(BATTLE_DEFINE_PAIR)

void BattlePlayer::RegisterRequireBubbleTextHandler(const decltype(BattleEvent::OnRequireBubbleText)& handler) {
    REPLACEABLE(RegisterRequireBubbleTextHandler, handler);
    Combine(BattleEvent::OnRequireBubbleText, handler);
}
void BattlePlayer::UnRegisterRequireBubbleTextHandler(const decltype(BattleEvent::OnRequireBubbleText)& handler) {
    REPLACEABLE(UnRegisterRequireBubbleTextHandler, handler);
    Separate(BattleEvent::OnRequireBubbleText, handler);
}

}
