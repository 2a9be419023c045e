#pragma once
#include "engine/animation/animator.h"
#include "minigames/kits/brain_teaser/original/Manager.h"
#include <deque>

// Components for a game's own objects.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// Items in parallel lines, which scroll along this object's x axis.
class ScrollBehaviour : public Component {
public:
    Callback<void(int index, Ref<Transform> item, bool shown)> itemRenderer;  // fills an item; -1 and false: it is no longer needed
    float spaceDis = 0.1f, visibleDis = 0.5f;                                 // from item to item, and of a line at once
    List<Vector3> lines;                                                      // where each begins
    Vector3 touchSize = Vector3::one;                                         // of an item's collider
    float moveSpeed = 0.1f;                                                   // these two are for the game's own scrolling
    bool scrollable = true;

    int numItems() const { return items_; }
    void numItems(int v) {
        items_ = std::clamp(v, 0, 10'000);
        RefreshItems();
    }
    void RefreshItems();
    void SetScrollPer(float distance);
    void UpdateNewPos();
    Ref<Transform> GetItemTrans(int index) const;

    void Awake() override { start_ = transform->localPosition(); }

private:
    int PerLine() const { return lines.empty() ? 0 : (items_ + lines.count() - 1) / lines.count(); }
    Ref<Transform> NewItem();

    int items_ = 0;
    std::deque<List<Ref<Transform>>> made_;  // of each line; stays in place when the renderer adds more of them
    Vector3 start_;
    float furthest_ = 0, scrolled_ = 0;
};

// Tells when the listed states of an animator end, and passes on the events of their clips.
class AnimatorHelper : public Component {
public:
    List<std::string> stateNameList;  // of the first layer
    bool m_isCheckDoneLoop = false;   // tells of every round, not only of the first
    Callback<void(std::string state)> _doneCall;
    Callback<void(std::string state, std::string text)> _eventCall;

    std::string GetCurrentAniName() const { return Listed(animator_->CurrentState().hash); }
    void SetBool(const std::string& name, bool v) { animator_->SetBool(name, v); }
    void Play(const std::string& state, int layer, float time);
    void ForceCrossFade(const std::string& state, float share, int layer, float time);
    void ForceUpdateOnce() { animator_->Advance(0); }
    void OnTriggerEvent(const std::string& text) { _eventCall.Try(GetCurrentAniName(), text); }

    void Awake() override;
    void Update() override;

private:
    int HashOf(const std::string& state) const;
    std::string Listed(int hash) const;  // "": it isn't
    void Watch(int hash) {
        watched_ = hash;
        time_ = 0;
    }

    Ref<Animator> animator_;
    int watched_ = 0;
    float time_ = 0;  // of that state in the last frame
};

// Plays one state, forwards or backwards, by the animator's parameter "speed".
class SingleInAnimator : public Component {
public:
    void AddDoneCall(const Callback<void()>& call) {
        done_.Remove(call);
        done_.Add(call);
    }  // each frame from the end on
    void RemoveDoneCall(const Callback<void()>& call) { done_.Remove(call); }
    void Play(const std::string& state, bool reverse);
    void PlayToEnd(const std::string& state);

    void Awake() override { animator_ = GetComponent<Animator>(); }
    void Update() override;

private:
    Ref<Animator> animator_;
    std::string state_;
    bool reverse_ = false;
    Event<> done_;
};

// Effects that a game lists by the names of events. Nothing shows them yet.
class AnimatorEffectByEvent : public Component {
public:
    struct EffectItem {
        std::string eventName, resPath;
        float delayDestroy = 0;
        Vector3 offsetPos, offsetAngle;
    };
    std::map<std::string, EffectItem> _effectDic;

    void AddEventEffect(const EffectItem& effect) { _effectDic[effect.eventName] = effect; }
    void OnEffectEventCall(const std::string& /*event*/) {}
};
class StateSMB : public StateBehaviour {
public:
    std::string stateName;  // the event that its state brings
    void Enter(Ref<Animator> animator, const AnimatorState&, int) override;
};

// Keeps its distance to another object, and the difference of their angles.
class FollowBehaviour : public Component {
public:
    Ref<Transform> _followTrans;

    void SetFollowTrans(const Ref<Transform>& target);
    void SetIsFollow(bool on) { follows_ = on; }
    void Awake() override;
    void LateUpdate() override;

private:
    bool follows_ = false;
    Vector3 offset_, angle_;
};

class LookAtBehaviour : public Component {
public:
    Ref<Transform> m_target;

    void SetLookTarget(const Ref<Transform>& target) { m_target = target; }
    void Update() override { transform->LookAt(m_target->position()); }
};

// Knows the place that its object was made at.
class TransformHelper : public Component {
public:
    Vector3 GetInitScale() const { return scale_; }
    Vector3 GetInitPos() const { return place_; }
    Quaternion GetInitQua() const { return rotation_; }
    void TweenToInit(float seconds);  // at once, whatever is given
    void Awake() override;

private:
    Vector3 scale_, place_;
    Quaternion rotation_;
};

class PhysicController : public Component {
public:
    void EnablePhysics() { Set(true); }
    void DisablePhysics() { Set(false); }

private:
    void Set(bool on);  // gravity and mesh colliders, of all that is active below
};

class DontDestroy : public Component {
public:
    void Start() override { KeepAcrossScenes(object); }
};

class LuaBehaviour : public Component {};  // templates may carry it; there are no scripts to run

}
