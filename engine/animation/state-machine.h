#pragma once
#include "engine/core/callback.h"
#include <deque>
#include <map>

namespace engine {

// States and the triggers that lead from one to the next. One transition: exit actions, the state changes, onTransitioned, entry
// actions, onTransitionCompleted. A trigger fired inside of it waits until it is over, unless the machine is an immediate one.
//
//     StateMachine<Door, Push> door(Door::Shut);
//     door.Configure(Door::Shut).Permit(Push::Handle, Door::Open).OnExit([…] { … });
//     if (door.CanFire(Push::Handle)) door.Fire(Push::Handle);
template<class S, class T> class StateMachine {
public:
    enum class Mode { Queued, Immediate };
    struct Transition {
        S source;
        T trigger;
        S destination;
    };

    class Configuration {
    public:
        Configuration& Permit(T trigger, S next) {
            to_[trigger] = next;
            return *this;
        }
        Configuration& OnEntry(Callback<void()> f) {
            entry_.push_back(std::move(f));
            return *this;
        }
        Configuration& OnExit(Callback<void()> f) {
            exit_.push_back(std::move(f));
            return *this;
        }
        Configuration& OnActivate(Callback<void()> f) {
            activate_.push_back(std::move(f));
            return *this;
        }

    private:
        friend class StateMachine;
        std::map<T, S> to_;
        std::vector<Callback<void()>> entry_, exit_, activate_;
    };

    Event<Transition> onTransitioned, onTransitionCompleted;

    explicit StateMachine(S initial, Mode mode = Mode::Queued) : mode(mode), state_(initial) {}
    S State() const { return state_; }
    Configuration& Configure(S state) { return states_[state]; }
    bool CanFire(T trigger) const {
        auto i = states_.find(state_);
        return i != states_.end() && i->second.to_.contains(trigger);
    }
    void Activate() { Run(states_[state_].activate_); }  // without its entry actions
    void Fire(T trigger) {                               // throws Error when it isn't permitted
        if (mode == Mode::Immediate) return Go(trigger);
        waiting_.push_back(trigger);
        if (std::exchange(busy_, true)) return;
        struct Done {
            StateMachine& m;
            ~Done() {
                m.busy_ = false;
                m.waiting_.clear();
            }
        } done{*this};
        while (!waiting_.empty()) {
            T next = waiting_.front();
            waiting_.pop_front();
            Go(next);
        }
    }

    // The machine as a graph; `name` turns states and triggers into texts.
    std::string ToDot(const auto& name) const {
        std::string dot = "digraph {\n";
        for (auto& [from, c] : states_)
            for (auto& [trigger, to] : c.to_) dot += Format("\"{}\" -> \"{}\" [label=\"{}\"];\n", name(from), name(to), name(trigger));
        return dot + "}";
    }

protected:
    Mode mode;
    void SetState(S state) { state_ = state; }  // no action runs

private:
    void Go(T trigger) {
        if (!CanFire(trigger)) throw Error("this state machine has no such transition now");
        Transition t{state_, trigger, states_[state_].to_[trigger]};
        Run(states_[t.source].exit_);
        state_ = t.destination;
        onTransitioned(t);
        Run(states_[t.destination].entry_);
        onTransitionCompleted(t);
    }
    void Run(std::vector<Callback<void()>> actions) {
        for (auto& f : actions) f();
    }

    S state_;
    std::map<S, Configuration> states_;
    std::deque<T> waiting_;
    bool busy_ = false;
};

}
