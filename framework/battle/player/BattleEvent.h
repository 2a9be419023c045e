#pragma once
#include "engine/core/scene.h"

namespace engine {
class TimelineAsset;
class TimelineDirector;
}

namespace Dravo::Battle {
using namespace engine;

class BattleActorNode;
class BattleHud;
class EpisodeAction;
class Role;

// All that a battle tells the scripts. Handlers outlive battles and players.
struct BattleEvent : std::enable_shared_from_this<BattleEvent> {
    static inline Event<> OnLoadingBegin, OnLoadingCompleted;
    static inline Event<float> OnLoadingProgressChanged;
    static inline Event<std::string> OnBattleBegin, OnBattleEnd, OnBattleSkip;  // the scripts' own
    static inline Event<std::string> OnBattleEvent;                             // "BattleBegin", "BattleEnd", "BattleSkip"
    static inline Event<int> OnRoundBegin, OnRoundEnd;
    static inline Event<Ref<TimelineDirector>, Ref<TimelineAsset>, Ref<EpisodeAction>> OnRoundActionBind;
    static inline Event<std::string> OnWeaponPowerChange;  // "value#id"
    static inline Callback<std::optional<std::string>(int bubbleId)> OnRequireBubbleText;
    static inline Event<int> OnBattleDialog, OnBattleNarration;  // the text's key
    static inline Event<int> OnBattleSuspend;
    static inline Event<Ref<BattleActorNode>> OnClickNodeHandler;
    static inline Event<int> OnClickBattleSuspend;
    static inline Event<int> OnBubbleShow;                                  // its sound
    static inline Event<int, double, double> OnBattleBossHpChange;          // change, HP, maximum
    static inline Event<double, uint32_t, uint32_t, int> OnBattleHpChange;  // damage, from, to, skill
    static inline Event<uint32_t> OnRoleDeadInfo;
    static inline Event<std::string, Ref<Object>> OnBattleLuaCallBack;
    static inline Event<uint32_t, int, int, bool> OnBattleBuffChangeCallback;  // role, buff, level, added
    static inline Event<Ref<BattleHud>> OnBattleMpMaxCallback;
    static inline Event<uint32_t, int> OnBattleAction;         // caster, skill
    static inline Event<uint32_t, uint32_t, int> OnBattleHit;  // caster, target, skill
    static inline Event<uint32_t, double, double, double, double> OnBattleRolePropChanged;
    static inline Event<Ref<Role>> OnBattleRoleLoaded;

    // A handler's error is logged; the other handlers and the battle go on.
    template<class... A> static void Raise(const Event<A...>& event, std::type_identity_t<A>... a) {
        void* arguments[] = {&a..., nullptr};
        if (event) CallEach(event, arguments);
    }

private:
    static void CallEach(AnyEvent event, void** arguments);
};

// Several functions as one callback: all are called, and the last one's answer counts.
void Combine(AnyCallback& all, const AnyCallback& one);
void Separate(AnyCallback& all, const AnyCallback& one);

}
