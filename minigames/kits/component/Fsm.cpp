#include "minigames/kits/component/Fsm.h"
#include "engine/data/deep-copy.h"

DESCRIBE(trelm::TrelmFsmTransition) { FIELDS(condition, from, to) }
DESCRIBE(trelm::TrelmFsmState) { FIELDS(name, guid, postion, transitionList) }
DESCRIBE(trelm::TrelmFsmSo, engine::DataAsset) {
    FIELDS(label, curIndex, defaultIndex, conditinlist, stateList, onIndexChange)
    METHODS(OnIndexChange, AddState, RemoveState, AddCondition, RemoveCondition, GetFsmByGuid)
}
DESCRIBE(trelm::TrelmFsmWrapper) { FIELDS(disk, debug, so) }

namespace trelm {

bool TrelmFsmState::AddTransition(const TrelmFsmState& next, const std::string& condition) {
    auto same = std::ranges::find_if(transitionList, [&](auto& t) { return t.from == guid && t.to == next.guid; });
    (same == transitionList.end() ? transitionList.emplace_back() : *same) = {condition, guid, next.guid};
    return true;
}

void TrelmFsmSo::AddState(State state) {
    if (state && !stateList.Contains(state)) stateList.Add(state);
}

void TrelmFsmSo::AddCondition(const std::string& condition) {
    if (!conditinlist.Contains(condition)) conditinlist.Add(condition);
}

TrelmFsmSo::State TrelmFsmSo::GetFsmByGuid(const std::string& guid) const {
    auto found = std::ranges::find_if(stateList, [&](auto& state) { return state && state->guid == guid; });
    return found == stateList.end() ? nullptr : *found;
}

void TrelmFsmWrapper::Init(bool activate) {
    if (!so) return;
    if (std::exchange(disk, false)) {
        const auto stored = std::exchange(so, New<TrelmFsmSo>());
        so->label = stored->label;
        so->defaultIndex = stored->defaultIndex;
        so->conditinlist = stored->conditinlist;
        so->stateList = DeepCopy(stored->stateList);
        so->onIndexChange = stored->onIndexChange;
    }
    so->stateList.erase(std::remove(so->stateList.begin(), so->stateList.end(), nullptr), so->stateList.end());
    if (!so->stateList.empty()) Build();
    if (activate && trelmFsm) trelmFsm->Activate();
}

void TrelmFsmWrapper::Build() {
    auto& states = so->stateList;
    auto any = std::ranges::find(states, "any", &TrelmFsmState::name);
    trelmFsm = std::make_shared<TrelmFsm>(any == states.end() ? nullptr : *any, states[so->defaultIndex], TrelmFsm::Mode::Immediate);
    for (auto& state : states) {
        auto& configuration = trelmFsm->Configure(state).OnEntry([this] { onEnter(); }).OnExit([this] { onExit(); });
        for (auto& transition : state->transitionList) {
            auto next = so->GetFsmByGuid(transition.to);
            if (!next || next == state) throw Error(Format("\"{}\" leads from {} to no other state", transition.condition, state->name));
            configuration.Permit(transition.condition, next);
        }
    }
    if (debug) LogInfo(trelmFsm->GetGraphString());
    trelmFsm->onTransitionCompleted.Add([this](TrelmFsm::Transition transition) { OnTran(transition); });
    so->curIndex = so->defaultIndex;
    so->OnIndexChange();
}

void TrelmFsmWrapper::OnTran(const TrelmFsm::Transition& t) {
    if (debug) LogInfo(Format("{}- {} -> {}", t.source ? t.source->name : "", t.trigger, t.destination->name));
    for (int i = 0; i < so->stateList.count(); ++i)
        if (so->stateList[i] == trelmFsm->State()) {
            so->curIndex = i;
            so->OnIndexChange();
        }
    onTran(t);
}

}
