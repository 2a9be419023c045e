#include "framework/battle/player/BattleEvent.h"
#include "engine/core/engine.h"

DESCRIBE(Dravo::Battle::BattleEvent) {
    STATICS(OnLoadingBegin, OnLoadingCompleted, OnLoadingProgressChanged, OnBattleBegin, OnBattleEnd, OnBattleSkip, OnBattleEvent,
            OnRoundBegin, OnRoundEnd, OnRoundActionBind, OnWeaponPowerChange, OnRequireBubbleText, OnBattleDialog, OnBattleNarration,
            OnBattleSuspend, OnClickNodeHandler, OnClickBattleSuspend, OnBubbleShow, OnBattleBossHpChange, OnBattleHpChange, OnRoleDeadInfo,
            OnBattleLuaCallBack, OnBattleBuffChangeCallback, OnBattleMpMaxCallback, OnBattleAction, OnBattleHit, OnBattleRolePropChanged,
            OnBattleRoleLoaded)
}

namespace Dravo::Battle {

static const AtStage forgetBattleHandlers(Stage::Stopping, [] {
    for (auto& field : classOf<BattleEvent>.Ready().fields)
        if (field.type->kind == Kind::Event) static_cast<AnyEvent*>(field.Address(nullptr))->Clear();
    BattleEvent::OnRequireBubbleText = nullptr;
});

void BattleEvent::CallEach(AnyEvent event, void** arguments) {
    for (auto& handler : event.handlers) Guarded("a handler of the battle", [&] { handler.Call(arguments, nullptr); });
}

namespace {
// It never changes: whoever adds or removes one makes another.
struct Combined final : CallTarget {
    List<AnyCallback> parts;
    bool MainThreadOnly() const override { return true; }
    void Invoke(void** arguments, void* result) override {
        for (auto& part : parts) part.Call(arguments, result);
    }
};

List<AnyCallback> PartsOf(const AnyCallback& callback) {
    if (auto* several = dynamic_cast<Combined*>(callback.target.get())) return several->parts;
    return callback.target ? List<AnyCallback>{callback} : List<AnyCallback>();
}

void Rebuild(AnyCallback& callback, const List<AnyCallback>& parts) {
    const auto several = std::make_shared<Combined>();
    several->parts = parts;
    callback.target = parts.empty() ? nullptr : parts.count() == 1 ? parts[0].target : several;
}
}

void Combine(AnyCallback& all, const AnyCallback& one) {
    auto parts = PartsOf(all);
    parts.AddRange(PartsOf(one));
    Rebuild(all, parts);
}

void Separate(AnyCallback& all, const AnyCallback& one) {
    auto parts = PartsOf(all);
    const auto last = std::find_if(parts.rbegin(), parts.rend(), [&](auto& part) { return part.Equals(one); });
    if (last != parts.rend()) parts.erase(last.base() - 1);
    Rebuild(all, parts);
}

}
