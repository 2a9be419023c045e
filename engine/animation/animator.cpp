#include "engine/animation/animator.h"
#include "engine/animation/reach.h"
#include "engine/core/players.h"
#include "engine/data/text.h"

DESCRIBE(engine::AnimatorController, engine::Asset) {}
DESCRIBE(engine::StateBehaviour, engine::Object) {}
DESCRIBE(engine::IKGoal) { VALUES(LeftFoot, RightFoot, LeftHand, RightHand) }
DESCRIBE(engine::AnimatorState) {
    FIELDS(name, hash, nameHash, normalizedTime, length, loop)
    METHODS(IsName)
}
DESCRIBE(engine::Animator, engine::Component) {
    FIELDS(speed, applyRootMotion, unscaled, leftFoot, rightFoot, leftHand, rightHand)
    PROPERTIES(controller)
    VIEWS(layerCount)
    METHODS(SetTrigger, ResetTrigger, SetBool, SetInteger, SetFloat, GetBool, GetInteger, GetFloat, Parameters, CurrentState, NextState,
            IsInTransition, HasState, Clips, CurrentClips, ClipLength, ReplaceClip, LayerWeight, SetLayerWeight, Advance, Rebind, Hash)
    OVERLOAD(Play, void(const std::string&, int, float))
    METHODS(CrossFade, CrossFadeSeconds, SetNormalizedTime, SetStateSpeed, StateSpeed, SetIKPosition, SetIKPositionWeight)
}
DESCRIBE(engine::Animation, engine::Component) {
    FIELDS(clip, clips, playOnEnable, animateOffScreen, unscaled)
    METHODS(Play, CrossFade, PlayQueued, CrossFadeQueued, Stop, Rewind, IsPlaying, AddClip)
}

namespace engine {

struct AnimatorPass {
    static inline Players<Component> players;
    static float Passed(bool unscaled) { return unscaled ? Time::unscaledFrameTime() : Time::frameTime(); }
    static void Run() {
        players.Each([](Component& player) {
            if (auto* a = dynamic_cast<Animator*>(&player)) a->Advance(Passed(a->unscaled));
            else {
                auto& animation = static_cast<Animation&>(player);
                animation.Advance(Passed(animation.unscaled));
            }
        });
    }
};
static const AtStage animators(Stage::Animators, AnimatorPass::Run);

// ---- parameters --------------------------------------------------------------------------------------------------------------

float Animator::Number(const std::string& name) const {
    if (auto i = parameters_.find(name); i != parameters_.end()) return i->second.value;
    if (!controller_) return 0;
    auto i = controller_->parameters.find(name);
    return i == controller_->parameters.end() ? 0 : i->second;
}
void Animator::SetTrigger(const std::string& name) {
    if (object->active()) parameters_[name] = {1, true};
}
void Animator::ResetTrigger(const std::string& name) { parameters_[name] = {0, true}; }
void Animator::SetBool(const std::string& name, bool v) { parameters_[name] = {float(v)}; }
void Animator::SetInteger(const std::string& name, int v) { parameters_[name] = {float(v)}; }
void Animator::SetFloat(const std::string& name, float v) { parameters_[name] = {v}; }
bool Animator::GetBool(const std::string& name) const { return Number(name) != 0; }
int Animator::GetInteger(const std::string& name) const { return int(Number(name)); }
float Animator::GetFloat(const std::string& name) const { return Number(name); }
List<std::string> Animator::Parameters() const {
    std::set<std::string> names;
    for (auto& [name, value] : parameters_) names.insert(name);
    if (controller_)
        for (auto& [name, value] : controller_->parameters) names.insert(name);
    return List<std::string>(std::vector<std::string>(names.begin(), names.end()));
}

// ---- going from state to state -----------------------------------------------------------------------------------------------

Ref<AnimatorController> Animator::controller() const { return controller_; }
void Animator::controller(Ref<AnimatorController> c) {
    auto layers = std::exchange(layers_, {});  // first: a behaviour may do anything as its state is left
    if (c != controller_) behaviours_.clear();
    controller_ = std::move(c);
    for (int i = 0; i < layers.count(); ++i) {
        Leave(i, layers[i].now);
        Leave(i, layers[i].next);
    }
}

bool Animator::Ready() {
    if (!controller_) return false;
    if (layers_.empty() && !controller_->layers.empty()) {
        layers_.resize(controller_->layers.size());
        for (int i = 0; i < layers_.count(); ++i)
            if (!controller_->layers[i].states.empty()) Enter(i, 0, 0, 0);
    }
    return true;
}

// The layer and the place in it; a layer below 0 is the first that has such a state.
std::optional<std::pair<int, int>> Animator::Find(int layer, int hash) const {
    for (int l = 0; l < layerCount(); ++l) {
        if (layer >= 0 && l != layer) continue;
        auto& [layerName, states, any, ikPass] = controller_->layers[l];
        for (int i = 0; i < states.count(); ++i)
            if (Hash(states[i].name) == hash || Hash(layerName + "." + states[i].name) == hash) return std::pair(l, i);
    }
    return {};
}

// Made at the first entry; it keeps its values from one entry to the next.
Ref<StateBehaviour> Animator::Own(const Ref<StateBehaviour>& original) {
    auto& own = behaviours_[original];
    if (own) return own;
    own = static_cast<StateBehaviour*>(Make(const_cast<Class&>(original->type())));
    for (auto* c = &original->type(); c; c = c->base)
        for (auto& f : c->fields) {
            if (!f.copied() || f.get) continue;
            if (f.type->copy) f.type->copy(f.Address(own.get()), f.Address(original.get()));
            else std::memcpy(f.Address(own.get()), f.Address(original.get()), f.type->size);
        }
    return own;
}

bool Animator::Runs(int layer, int number) const {
    return layer < layers_.count() && (layers_[layer].now.number == number || layers_[layer].next.number == number);
}

void Animator::Enter(int layer, int state, float time, float fadeSeconds) {
    const int number = ++runs_;
    Run run{controller_, state, {time}, {}, number};
    for (auto& b : StateOf(layer, run).behaviours) run.behaviours.Add(Own(b));
    const auto entered = run.behaviours.empty() ? AnimatorState() : Describe(layer, run);
    auto behaviours = run.behaviours;
    auto& l = layers_[layer];
    if (fadeSeconds > 0) {
        l.from = l.next.state >= 0 && l.now.state == state ? 1 - l.ShareOfNext() : 0;
        if (l.next.state >= 0) {
            Leave(layer, l.now);
            layers_[layer].now = std::move(layers_[layer].next);
        }  // goes on from where the first fade led
        layers_[layer].next = std::move(run);
        layers_[layer].fade = fadeSeconds;
        layers_[layer].faded = 0;
    } else {
        auto now = std::exchange(l.now, std::move(run)), next = std::exchange(l.next, {});
        Leave(layer, now);
        Leave(layer, next);
    }
    for (auto& b : behaviours)
        if (Runs(layer, number)) Guarded("a state's behaviour", [&] { b->Enter(Ref(this), entered, layer); });
}
void Animator::Leave(int layer, Run& r) {
    const auto left = r.behaviours.empty() ? AnimatorState() : Describe(layer, r);
    r.state = -1;
    for (auto& b : std::exchange(r.behaviours, {})) Guarded("a state's behaviour", [&] { b->Exit(Ref(this), left, layer); });
}

void Animator::Go(int hash, const std::string& label, int inLayer, float time, float fade, bool fadeIsShare) {
    if (!object->active() || !Ready()) return;  // it starts anew when it is shown
    auto found = Find(inLayer, hash);
    if (!found) return LogWarning(Format("{}: no state is called {}", name(), label));
    auto [layer, state] = *found;
    auto& l = layers_[layer];
    if (fadeIsShare) fade *= CurrentState(layer).length;
    if (std::isfinite(time) || state != (l.next.state >= 0 ? l.next.state : l.now.state))
        Enter(layer, state, std::isfinite(time) ? time : 0, fade);
    else if (fade <= 0) l.faded = l.fade;  // on its way there already: at once, then
}
void Animator::Play(const std::string& state, int layer, float time) { Go(Hash(state), state, layer, time, 0, false); }
void Animator::Play(int hash, int layer, float time) { Go(hash, std::to_string(hash), layer, time, 0, false); }
void Animator::CrossFade(const std::string& state, float share, int layer, float time) { Go(Hash(state), state, layer, time, share, true); }
void Animator::CrossFadeSeconds(const std::string& state, float seconds, int layer, float time) {
    Go(Hash(state), state, layer, time, seconds, false);
}

bool Animator::Due(const AnimatorController::Transition& t, const Run& now, bool any) const {
    if (t.exit >= 0 && !Time::Due(t.exit, now.head.runs)) return false;
    bool byTrigger = false;
    for (auto& c : t.conditions) {
        float v = Number(c.parameter);
        bool holds = c.test == '!'   ? v == 0
                     : c.test == '<' ? v < c.value
                     : c.test == '>' ? v > c.value
                     : c.test == '=' ? v == c.value
                                     : v != 0;
        if (!holds) return false;
        auto i = parameters_.find(c.parameter);
        byTrigger |= i != parameters_.end() && i->second.trigger;
    }
    return !any || byTrigger || t.to != now.state;  // else a bool would start its state anew every frame
}

void Animator::TakeTransition(int layer) {
    auto& now = layers_[layer].now;
    if (now.state < 0 || layers_[layer].next.state >= 0) return;
    auto& l = controller_->layers[layer];
    for (auto* list : {&l.any, &l.states[now.state].transitions})
        for (auto& t : *list) {
            if (!Due(t, now, list == &l.any)) continue;
            for (auto& c : t.conditions)
                if (auto i = parameters_.find(c.parameter); i != parameters_.end() && i->second.trigger) i->second.value = 0;
            return Enter(layer, t.to, 0, t.blend);
        }
}

// ---- time --------------------------------------------------------------------------------------------------------------------

Ref<AnimationClip> Animator::ClipOf(const AnimatorController::State& s) const {
    auto i = replaced_.find(s.name);
    return i == replaced_.end() ? s.clip : i->second;
}

void Animator::Move(int layer, bool next, float seconds) {
    auto& l = layers_[layer];
    auto& run = next ? l.next : l.now;
    if (run.state < 0) return;
    const float share = l.ShareOfNext(seconds);
    const bool fades = !next && l.next.state >= 0;
    const auto following = fades ? ClipOf(StateOf(layer, l.next)) : nullptr;
    const bool ebbs = fades && layer > 0 && !following;  // gives way to the layers below
    const float weight = l.weight * (next ? share : ebbs ? 1 - share : 1);
    auto& state = StateOf(layer, run);
    auto clip = ClipOf(state);
    auto ownSpeed = stateSpeeds_.find(state.name);
    seconds *= (ownSpeed == stateSpeeds_.end() ? state.speed : ownSpeed->second) *
               (state.speedParameter.empty() ? 1 : Number(state.speedParameter));
    const auto events = run.head.Move(clip, seconds);
    auto behaviours = run.behaviours;
    const auto moved = behaviours.empty() ? AnimatorState() : Describe(layer, run);
    const int number = run.number;
    if (clip) clip->Blend(object, run.head.Seconds(*clip), weight, following);  // from here on the run may be gone
    Fire(object, events);
    for (auto& b : behaviours)
        if (Runs(layer, number)) Guarded("a state's behaviour", [&] { b->Update(Ref(this), moved, layer); });
}

struct Animator::Goals {
    struct Goal {
        Vector3 position;
        float weight = 0;
    };
    std::array<Goal, 4> all;
    Bends bends;
};
void Animator::SetIKPosition(IKGoal goal, Vector3 position) {
    if (goals_) goals_->all.at(size_t(goal)).position = position;
}
void Animator::SetIKPositionWeight(IKGoal goal, float weight) {
    if (goals_) goals_->all.at(size_t(goal)).weight = weight;
}

void Animator::ReachGoals(int layer) {
    if (!goals_) goals_ = std::make_shared<Goals>();
    goals_->all = {};
    object->Tell(Hook::OnAnimatorIK, [&](Component& c) { c.OnAnimatorIK(layer); });
    auto goal = goals_->all.begin();
    for (auto& end : {leftFoot, rightFoot, leftHand, rightHand}) {
        goals_->bends.Reach(end, goal->position, goal->weight);
        ++goal;
    }
}

// What a state reached in the last pass is seen by everybody for a frame before its transition at the end is taken.
void Animator::Advance(float seconds) {
    if (!Ready()) return;
    if (!std::isfinite(seconds *= speed)) seconds = 0;
    Ref<Animator> alive(this);
    auto playing = controller_;
    if (goals_) goals_->bends.TakeBack();
    for (int i = 0; alive && controller_ == playing && i < layers_.count(); ++i) {
        TakeTransition(i);
        if (i < layers_.count()) Move(i, false, seconds);
        if (i >= layers_.count() || layers_[i].next.state < 0) continue;
        Move(i, true, seconds);
        if (i >= layers_.count() || layers_[i].next.state < 0) continue;
        auto& l = layers_[i];
        if (l.faded += std::abs(seconds); !Time::Due(l.fade, l.faded)) continue;
        auto old = std::exchange(l.now, std::exchange(l.next, {}));
        Leave(i, old);
    }
    for (auto& [clip, at, share] : std::exchange(over_, {}))
        if (alive) clip->Blend(object, at, share);
    if (alive) object->Tell(Hook::OnAnimatorMove, [](Component& c) { c.OnAnimatorMove(); });
    for (int i = 0; alive && i < layerCount(); ++i)
        if (controller_->layers[i].ikPass) ReachGoals(i);
}

void Animator::PoseOver(Ref<AnimationClip> clip, float seconds, float share) {
    if (controller_ && activeAndEnabled()) over_.push_back({std::move(clip), seconds, share});
}

void Animator::Rebind() {
    parameters_.clear();
    controller(controller_);
    Ready();
}
int Animator::Hash(const std::string& name) {
    if (auto hash = ToInteger(name)) return int(*hash);  // scripts give it back where a name is expected
    uint32_t h = 2166136261;
    for (unsigned char c : name) h = (h ^ c) * 16777619;
    return int(h);
}

void Animator::OnEnable() {
    AnimatorPass::players.Add(this);  // first: a behaviour may hide the object as its state is entered
    Ready();
}
void Animator::OnDisable() {
    AnimatorPass::players.Remove(this);
    over_.clear();
}
void Animator::Forget() {
    for (auto& [name, parameter] : parameters_)
        if (parameter.trigger) parameter.value = 0;
    controller(controller_);
}
void Animator::OnDestroy() { controller(nullptr); }

// ---- questions ---------------------------------------------------------------------------------------------------------------

AnimatorState Animator::Describe(int layer, const Run& r) const {
    if (r.state < 0) return {};
    auto& s = StateOf(layer, r);
    auto clip = ClipOf(s);
    auto& l = r.of->layers[layer].name;
    return {s.name, l, Hash(l + "." + s.name), Hash(s.name), float(r.head.runs), clip ? clip->length : 1, clip && clip->loop};
}
AnimatorState Animator::CurrentState(int layer) const {
    const_cast<Animator*>(this)->Ready();
    return layer >= 0 && layer < layers_.count() ? Describe(layer, layers_[layer].now) : AnimatorState();
}
AnimatorState Animator::NextState(int layer) const {
    return layer >= 0 && layer < layers_.count() ? Describe(layer, layers_[layer].next) : AnimatorState();
}
bool Animator::IsInTransition(int layer) const { return layer >= 0 && layer < layers_.count() && layers_[layer].next.state >= 0; }
bool Animator::HasState(int layer, const std::string& name) const { return Find(layer, Hash(name)).has_value(); }
List<Ref<AnimationClip>> Animator::Clips() const { return controller_ ? controller_->clips : List<Ref<AnimationClip>>(); }
List<Ref<AnimationClip>> Animator::CurrentClips(int layer) const {
    List<Ref<AnimationClip>> clips;
    if (layer >= 0 && layer < layers_.count() && layers_[layer].now.state >= 0)
        if (auto c = ClipOf(StateOf(layer, layers_[layer].now))) clips.Add(c);
    return clips;
}
float Animator::ClipLength(const std::string& clip) const {
    for (auto& c : Clips())
        if (c->name() == clip) return c->length;
    return 0;
}
void Animator::ReplaceClip(const std::string& state, Ref<AnimationClip> clip) { replaced_[state] = clip; }
int Animator::layerCount() const { return controller_ ? controller_->layers.count() : 0; }
float Animator::LayerWeight(int layer) const { return layer >= 0 && layer < layers_.count() ? layers_[layer].weight : 0; }
void Animator::SetLayerWeight(int layer, float weight) {
    if (Ready() && layer >= 0 && layer < layers_.count() && std::isfinite(weight)) layers_[layer].weight = weight;
}
void Animator::SetNormalizedTime(int layer, float time) {
    if (Ready() && layer >= 0 && layer < layers_.count() && std::isfinite(time)) layers_[layer].now.head = {time};
}
void Animator::SetStateSpeed(const std::string& state, float speed) { stateSpeeds_[state] = std::isfinite(speed) ? speed : 0; }
float Animator::StateSpeed(const std::string& state) const {
    if (stateSpeeds_.contains(state)) return stateSpeeds_.at(state);
    auto found = Find(-1, Hash(state));
    return found ? controller_->layers[found->first].states[found->second].speed : 1;
}

// ---- clips by name -----------------------------------------------------------------------------------------------------------

Animation::Entry* Animation::Find(const std::string& name) {
    const std::string& wanted = name.empty() && clip ? clip->name() : name;
    for (auto& e : entries_)
        if (e.name == wanted && e.clip) return &e;
    auto fits = [&](const Ref<AnimationClip>& c) { return c && c->name() == wanted; };
    auto listed = std::find_if(clips.begin(), clips.end(), fits);
    if (!fits(clip) && listed == clips.end()) return nullptr;
    AddClip(fits(clip) ? clip : *listed, wanted);
    return Find(wanted);
}
void Animation::AddClip(Ref<AnimationClip> c, const std::string& name) {
    auto there = std::find_if(entries_.begin(), entries_.end(), [&](auto& e) { return e.name == name; });
    (there == entries_.end() ? entries_.emplace_back() : *there) = Entry{.name = name, .clip = c, .length = c ? c->length : 0};
}
Animation::Entry& Animation::Clip(const std::string& name) {
    if (auto* e = Find(name)) return *e;
    return missing_ = {};
}

void Animation::Begin(Entry& e, bool stopAll) {
    for (auto& other : entries_)
        if (&other != &e && (stopAll || other.layer == e.layer)) other.playing = false;
    if (!e.playing) e.head = {e.speed < 0 ? 1. : 0.};
    e.playing = true;
}
bool Animation::Play(const std::string& name) {
    queue_.clear();
    if (!object->active()) return false;
    auto* e = Find(name);
    if (e) Begin(*e, false);
    else LogWarning(Format("{}: no clip is called \"{}\"", this->name(), name));
    return e;
}
void Animation::CrossFade(const std::string& name, float, bool stopAll) {
    if (Play(name)) Begin(*Find(name), stopAll);
}
void Animation::PlayQueued(const std::string& name) {
    if (!queue_.empty() || Waits(name)) queue_.Add(name);
    else Play(name);
}
bool Animation::Waits(const std::string& name) {
    int layer = Clip(name).layer;
    return std::any_of(entries_.begin(), entries_.end(), [&](auto& e) { return e.playing && e.layer == layer; });
}
void Animation::CrossFadeQueued(const std::string& name, float) { PlayQueued(name); }
void Animation::Stop(const std::string& name) {
    if (name.empty()) queue_.clear();
    for (auto& e : entries_)
        if (name.empty() || e.name == name) {
            e.playing = false;
            e.head = {};
        }
}
void Animation::Rewind(const std::string& name) {
    for (auto& e : entries_)
        if (name.empty() || e.name == name) e.head = {};
}
bool Animation::IsPlaying(const std::string& name) const {
    return std::any_of(entries_.begin(), entries_.end(), [&](auto& e) { return e.playing && (name.empty() || e.name == name); });
}

void Animation::Advance(float seconds) {
    Ref<Animation> alive(this);
    for (size_t i = 0; alive && i < entries_.size(); ++i) {
        auto& e = entries_[i];
        if (!e.playing) continue;
        auto c = e.clip;
        const auto events = e.head.Move(c, seconds * e.speed);
        if (!c->loop && (e.speed < 0 ? e.head.runs <= 0 : e.head.runs >= 1)) e.playing = false;
        c->Sample(object, e.head.Seconds(*c));
        Fire(object, events);
    }
    if (alive && !queue_.empty() && !Waits(queue_[0])) {
        auto rest = queue_;
        std::string next = rest.Take(0);
        Play(next);
        queue_ = rest;
    }
}

void Animation::OnEnable() {
    AnimatorPass::players.Add(this);
    if (!std::exchange(shown_, true) && playOnEnable && !IsPlaying() && Find("")) {
        Stop();
        Play();
    }
}
void Animation::OnDisable() { AnimatorPass::players.Remove(this); }
void Animation::Forget() {
    shown_ = false;
    Stop();
}
void Animation::CopiedFrom(const Component& other) {
    for (auto& e : static_cast<const Animation&>(other).entries_) AddClip(e.clip, e.name);
}

}
