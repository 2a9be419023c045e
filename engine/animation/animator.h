#pragma once
#include "engine/animation/clip.h"

namespace engine {

class Animator;
struct AnimatorState;

// Follows one state of a controller: Enter before its first Update, Exit also when it is left early.
class StateBehaviour : public Object {
public:
    virtual void Enter(Ref<Animator>, const AnimatorState&, int /*layer*/) {}
    virtual void Update(Ref<Animator>, const AnimatorState&, int /*layer*/) {}
    virtual void Exit(Ref<Animator>, const AnimatorState&, int /*layer*/) {}
};

// Which clips an animator plays, and when it goes from one to the next. Content, the short form first:
//
//     {"states": {"idle": {}, "jump": {"clip": "jump", "next": "idle"}}, "any": {"Shoot": "aim"}}
//
// The first state is where it starts. "clip" is a clip written out, its length alone, a name in "clips", or a path; "next"
// follows at the end of the clip. "when" of a state, and "any" for all of them, list conditions and where they lead: a state
// or {"to": "aim", "exit": 0.8, "blend": 0.1}. A condition is "Shoot", a trigger or bool, "!IsDead", "Speed > 0.5", or several
// joined by "&". "parameters" gives defaults. More layers follow in "layers", each with states of its own, and "ikPass" if wanted.
// "behaviours" of a state are written like components, {"Name.Class": {fields}}; or a list of such, or of bare class names.
class AnimatorController : public Asset {
public:
    struct Condition {
        std::string parameter;
        char test = 0;  // 0 set, '!' not set, '<', '>', '='
        float value = 0;
    };
    struct Transition {
        List<Condition> conditions;
        int to = -1;
        float exit = -1, blend = 0;  // exit: share of the clip, −1 any time
    };
    struct State {
        std::string name;
        Ref<AnimationClip> clip;
        float speed = 1;
        std::string speedParameter;  // a float that multiplies the speed
        List<Transition> transitions;
        List<Ref<StateBehaviour>> behaviours;  // each animator runs its own
    };
    struct Layer {
        std::string name;
        List<State> states;
        List<Transition> any;
        bool ikPass = false;  // OnAnimatorIK follows its pose
    };

    List<Layer> layers;
    std::map<std::string, float> parameters;  // with their defaults
    List<Ref<AnimationClip>> clips;           // each once, in order

    static Ref<AnimatorController> From(const Json& json, const std::string& file);
};

struct AnimatorState {
    std::string name, layer;
    int hash = 0, nameHash = 0;  // of "Layer.State", of the name alone
    float normalizedTime = 0;    // in runs of the clip: 2.25 is a quarter into the third
    float length = 0;            // seconds; 1 for a state without a clip
    bool loop = false;
    bool IsName(const std::string& n) const { return name == n || layer + "." + name == n; }
};

enum class IKGoal { LeftFoot, RightFoot, LeftHand, RightHand };

// Plays a controller's states. All of it works without a window and without curves: what counts are names, lengths and
// events. A clip that is missing ends at once; a state that is missing is a warning.
class Animator : public Component {
public:
    float speed = 1;  // 0 holds the pose
    bool applyRootMotion = false;
    bool unscaled = false;                                    // plays in real time
    Ref<Transform> leftFoot, rightFoot, leftHand, rightHand;  // what reaches for the IK goals, by the two joints above it

    Ref<AnimatorController> controller() const;
    void controller(Ref<AnimatorController> c);  // starts anew, the parameters stay

    // Without a time, a state that is current already goes on; with one (a share of the length) it starts there.
    // Without a layer it is the first that has the state. On a hidden object nothing happens.
    void Play(const std::string& state, int layer = -1, float time = NAN);
    void Play(int hash, int layer = -1, float time = NAN);
    void CrossFade(const std::string& state, float share, int layer = -1, float time = NAN);  // share of the present state's length
    void CrossFadeSeconds(const std::string& state, float seconds, int layer = -1, float time = NAN);

    // Parameters keep any value, also one that the controller does not know.
    void SetTrigger(const std::string& name);  // until a transition takes it, or the object is hidden
    void ResetTrigger(const std::string& name);
    void SetBool(const std::string& name, bool v);
    void SetInteger(const std::string& name, int v);
    void SetFloat(const std::string& name, float v);
    bool GetBool(const std::string& name) const;
    int GetInteger(const std::string& name) const;
    float GetFloat(const std::string& name) const;
    List<std::string> Parameters() const;

    AnimatorState CurrentState(int layer = 0) const;  // during a cross-fade still the old one
    AnimatorState NextState(int layer = 0) const;     // none: an empty name
    bool IsInTransition(int layer = 0) const;
    bool HasState(int layer, const std::string& name) const;
    List<Ref<AnimationClip>> Clips() const;  // the controller's, in order
    List<Ref<AnimationClip>> CurrentClips(int layer = 0) const;
    float ClipLength(const std::string& clip) const;                      // 0 when there is none
    void ReplaceClip(const std::string& state, Ref<AnimationClip> clip);  // for this animator alone
    int layerCount() const;
    float LayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);
    void SetNormalizedTime(int layer, float time);              // of the current state
    void SetStateSpeed(const std::string& state, float speed);  // for this animator alone
    float StateSpeed(const std::string& state) const;

    // Inside OnAnimatorIK.
    void SetIKPosition(IKGoal goal, Vector3 position);
    void SetIKPositionWeight(IKGoal goal, float weight);

    void Advance(float seconds);                                         // moves on by so much; 0 applies what was set
    void PoseOver(Ref<AnimationClip> clip, float seconds, float share);  // over its states, in the next Advance alone
    void Rebind();                                                       // default states and parameters
    static int Hash(const std::string& name);                            // of a state or a "Layer.State"; parameters go by their names

    void OnEnable() override;
    void OnDisable() override;
    void OnHidden() override { Forget(); }
    void OnDestroy() override;

private:
    struct Parameter {
        float value = 0;
        bool trigger = false;
    };
    struct Run {
        Ref<AnimatorController> of;
        int state = -1;
        Playhead head;
        List<Ref<StateBehaviour>> behaviours;
        int number = 0;
    };
    struct Layer {
        Run now, next;
        float fade = 0, faded = 0, weight = 1;
        float from = 0;  // what `next` had of the pose as its fade began: more than nothing where one turns back on the way
        float ShareOfNext(float seconds = 0) const { return next.state < 0 ? 0 : Lerp(from, 1, (faded + std::abs(seconds)) / fade); }
    };
    const AnimatorController::State& StateOf(int layer, const Run& r) const { return r.of->layers[layer].states[r.state]; }
    Ref<AnimationClip> ClipOf(const AnimatorController::State& s) const;
    AnimatorState Describe(int layer, const Run& r) const;
    bool Ready();  // has a controller, and its layers run
    std::optional<std::pair<int, int>> Find(int layer, int hash) const;
    void Enter(int layer, int state, float time, float fadeSeconds);
    void Leave(int layer, Run& r);
    void Go(int hash, const std::string& label, int layer, float time, float fade, bool fadeIsShare);
    bool Due(const AnimatorController::Transition& t, const Run& now, bool any) const;
    void TakeTransition(int layer);
    void Move(int layer, bool next, float seconds);
    bool Runs(int layer, int number) const;  // has not been left
    Ref<StateBehaviour> Own(const Ref<StateBehaviour>& original);
    void Forget();  // its states and triggers
    void ReachGoals(int layer);
    float Number(const std::string& parameter) const;

    Ref<AnimatorController> controller_;
    List<Layer> layers_;
    std::map<std::string, Parameter> parameters_;
    std::map<std::string, Ref<AnimationClip>> replaced_;
    std::map<std::string, float> stateSpeeds_;
    std::map<Ref<StateBehaviour>, Ref<StateBehaviour>> behaviours_;  // the controller's, and this animator's copies
    int runs_ = 0;
    struct Over {
        Ref<AnimationClip> clip;
        float seconds, share;
    };
    List<Over> over_;
    struct Goals;
    std::shared_ptr<Goals> goals_;  // from the first IK pass on
};

// Plays clips by name, without states. False answers come as soon as a clip has ended, and for one that is missing.
class Animation : public Component {
public:
    Ref<AnimationClip> clip;  // the default one
    List<Ref<AnimationClip>> clips;
    bool playOnEnable = true;
    bool animateOffScreen = true;
    bool unscaled = false;  // plays in real time

    struct Entry {
        std::string name;
        Ref<AnimationClip> clip;
        float speed = 1, length = 0;
        int layer = 0;
        bool playing = false;
        Playhead head;
    };

    // Stops the others of its layer. On a hidden object nothing starts.
    bool Play(const std::string& name = "");
    void CrossFade(const std::string& name, float seconds = 0.3f, bool stopAll = false);  // the pose changes at once
    void PlayQueued(const std::string& name);  // when the present one ends; a later Play drops it
    void CrossFadeQueued(const std::string& name, float seconds = 0.3f);
    void Stop(const std::string& name = "");
    void Rewind(const std::string& name = "");
    bool IsPlaying(const std::string& name = "") const;
    Entry& Clip(const std::string& name);  // its speed and layer can be set; an unknown one has length 0
    void AddClip(Ref<AnimationClip> clip, const std::string& name);

    void OnEnable() override;
    void OnDisable() override;
    void OnHidden() override { Forget(); }
    void CopiedFrom(const Component& other) override;

private:
    friend struct AnimatorPass;
    Entry* Find(const std::string& name);
    void Begin(Entry& e, bool stopAll);
    bool Waits(const std::string& name);  // another clip of its layer still plays
    void Advance(float seconds);
    void Forget();
    std::deque<Entry> entries_;  // places stay, as callers keep them
    Entry missing_;
    List<std::string> queue_;
    bool shown_ = false;  // has been on since its object was last switched on
};

}
