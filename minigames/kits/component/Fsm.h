#pragma once
#include "engine/animation/state-machine.h"
#include "engine/core/asset.h"

namespace trelm {
using namespace engine;

// A state machine whose triggers can be tried.
template<class S, class T> class NFsm : public StateMachine<S, T> {
public:
    using StateMachine<S, T>::StateMachine;
    using Mode = typename StateMachine<S, T>::Mode;

    NFsm& ChangeFiringMode(Mode firing) {
        this->mode = firing;
        return *this;
    }
    bool TryFire(T trigger) {
        if (!this->CanFire(trigger)) return false;
        this->Fire(trigger);
        return true;
    }
    std::string GetGraphString() const {
        return this->ToDot([](auto& x) {
            if constexpr (requires { x->name; }) return x ? x->name : "";
            else return Format("{}", x);
        });
    }
};
using TextFsm = NFsm<std::string, std::string>;

// One with a state "any", whose triggers work wherever the machine is.
template<class S, class T> class TreFsm : public NFsm<S, T> {
public:
    using Mode = typename NFsm<S, T>::Mode;
    TreFsm(S anyState, S initialState, Mode firing) : NFsm<S, T>(initialState, firing), anyState(anyState), defaultMode(firing) {}

    void AddAnyTo(S state, T trigger) {
        if (!anyToSet.emplace(trigger, state).second) throw Error("this trigger leads from any state already");
        this->Configure(anyState).Permit(trigger, state);
    }
    auto& Any(S state, T trigger) {
        AddAnyTo(state, trigger);
        return this->Configure(state);
    }
    auto& OnActiveFireDefault(S state) {
        return this->Configure(state).OnActivate([this] { this->TryFire(T{}); });
    }
    // The state that is left runs no exit actions.
    void FireAny(T trigger, bool Immediate = true, bool canReEnter = false) {
        if (auto to = anyToSet.find(trigger); !canReEnter && to != anyToSet.end() && to->second == this->State()) return;
        if (Immediate) this->mode = Mode::Immediate;
        SetStateAsAny();
        this->TryFire(trigger);
        this->mode = defaultMode;
    }

protected:
    void SetStateAsAny() { this->SetState(anyState); }

private:
    S anyState;
    std::map<T, S> anyToSet;
    Mode defaultMode;
};
template<class S, class T> using NeFsm = TreFsm<S, T>;

// ---- a machine that content describes --------------------------------------------------------------------------------------------

struct TrelmFsmTransition {
    std::string condition, from, to;  // the trigger, and two states' guids
    bool operator==(const TrelmFsmTransition&) const = default;
};

struct TrelmFsmState {
    std::string name, guid;
    Vector2 postion;
    List<TrelmFsmTransition> transitionList;

    bool AddTransition(const TrelmFsmState& next, const std::string& condition);  // in the place of one to the same state
    bool RemoveTransition(const TrelmFsmState& next, const std::string& condition) {
        return transitionList.Remove({condition, guid, next.guid});
    }
};

class TrelmFsmSo : public DataAsset {
public:
    using State = std::shared_ptr<TrelmFsmState>;
    std::string label;
    int curIndex = 0, defaultIndex = 0;  // in stateList
    List<std::string> conditinlist;
    List<State> stateList;
    Event<> onIndexChange;

    void OnIndexChange() const { onIndexChange(); }
    void AddState(State state);
    bool RemoveState(State state) { return stateList.Remove(state); }
    void AddCondition(const std::string& condition);
    bool RemoveCondition(const std::string& condition) { return conditinlist.Remove(condition); }
    State GetFsmByGuid(const std::string& guid) const;
};

using TrelmFsm = TreFsm<TrelmFsmSo::State, std::string>;

// Builds the machine of an asset and keeps the asset's `curIndex` up to date. It must stay where it is after Init.
struct TrelmFsmWrapper {
    bool disk = false;  // work on a copy of the asset
    bool debug = false;
    Ref<TrelmFsmSo> so;
    std::shared_ptr<TrelmFsm> trelmFsm;
    Event<TrelmFsm::Transition> onTran;
    Event<> onEnter, onExit;

    void Init(bool activate = true);

private:
    void Build();
    void OnTran(const TrelmFsm::Transition& transition);
};

}
