#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "engine/ui/package/stage.h"
#include "minigames/games/aim_and_shoot/kulvane/Tables.h"

// What stands in a battle: the hero, enemies and props.
namespace Kulvane::ZrGame {

class BattleAIBehaviour;
class BattleManagerBehaviour;

// Any placed object. It may follow a list of routines.
class BattleObjectBehaviour : public Component {
public:
    Ref<BattleManagerBehaviour> BattleMgr;  // hears of its end

    void ToConfigAI(const std::string& json, bool isRepeat);
    void Pause();  // its routines alone
    void Resume();

protected:
    Ref<BattleAIBehaviour> ai() const;
};

// A figure that acts and can be hit: the hero or an enemy. Its colliders are the children that a bullet meets, "Head" among them.
class BattleRoleBehaviour : public BattleObjectBehaviour {
public:
    Ref<Transform> Weapon;  // the hero's

    void InitUI(int curHp, int maxHp);  // the bar above its head
    void OnHitEvent(bool bHead, int damage);
    void OnDie(bool bHead);
    void PlayAni(const std::string& name, bool isNow);
    void SetRotation(Quaternion rotation);  // the bar stays upright
    void SetUIVisible(bool visible);
    void PlayHit();  // the hero shoots

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    void Leave() { object->SetActive(false); }
    Ref<package::Panel> Bar() const;

    bool dead_ = false, shooting_ = false;
    int hp_ = 0, maxHp_ = 0;
    float shot_ = 0;  // seconds since the shot began
    Ref<Animator> animator_;
    Ref<SceneObject> head_;  // holds the bar
    Ref<package::ProgressBar> hpBar_;
    List<Ref<package::Panel>> numbers_;  // fly up with the damage
};

// Brings an object into view, and lets its routines run a second later.
class BattleBornBehaviour : public Component {
public:
    void InitShowData(float delay, ShowType how);
    void PlayBorn();  // hides it until then
    void OnDestroy() override;

private:
    void Born();
    void Show();
    void LetRun();
    float delay_ = 0;
    ShowType how_ = ShowType::Show;
};

// Runs the hero and the camera on to the next stand. No level asks for it.
class BattlePassLevelBehaviour : public Component {
public:
    void Init(const Ref<BattleRoleBehaviour>& hero, const Ref<Transform>& camera, float speed, const Callback<void()>& done);
    void StartPass(const List<Vector3>& points);
    void StopPassLevel() { step_ = Step::Idle; }
    void AddMoveTogether(const Ref<Transform>& other);  // keeps its place before the camera
    void UpdateCameraPosition(Vector3 position);
    void Update() override;
    void OnDestroy() override { done_ = {}; }

private:
    enum class Step { ToStand, Running, ClosingIn, Idle };
    void StartLeg(Vector3 from, Vector3 to);

    List<Vector3> points_;
    int index_ = -1;
    float speed_ = 0, elapsed_ = 0, duration_ = 0;
    Ref<BattleRoleBehaviour> hero_;
    Ref<Transform> camera_;
    Vector3 from_, to_;
    Callback<void()> done_;
    std::map<Ref<Transform>, Vector3> together_;
    Step step_ = Step::Idle;
};

// A prop that breaks in stages, and in the end into the pieces of its last one.
class BrokenBehaviour : public BattleObjectBehaviour {
public:
    int breakLv = 0;  // the stage that is shown
    bool isBroken = false;
    float ExplosionForce = 1, ExplosionRadius = 0.4f, UpwardsModifier = 0;
    std::string hitEffectName, explosionEffectName;
    List<Ref<Transform>> transformList;  // the stages

    bool OnHit(Vector3 point, int level);  // whether it still stands
    bool CheckCanThrough(int level) const { return breakLv + level >= transformList.count(); }
    void Awake() override;
    void Update() override;

private:
    void ShowStage();
    std::map<int, List<Ref<Collider>>> pieces_;  // of each stage
};

// A thing to pick up: it jumps, and is gone when it lands. Nothing drops one.
class BattleRewardBehaviour : public Component {
public:
    void InitJumpData(float jumpHeight, const Callback<void(Vector3)>& done);
    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    Callback<void(Vector3)> done_;
};

// Plays an animation and tells of its end and its events. Nothing plays through it.
class AnimatorExBehaviour : public Component {
public:
    using TriggerCall = Callback<void(std::string animation, std::string event)>;

    bool Play(const std::string& name, const Callback<void()>& done);
    std::string GetCurrentAniName() const;
    void AddTriggerCall(const TriggerCall& call) {
        RemoveTriggerCall(call);
        triggers_.Add(call);
    }
    void RemoveTriggerCall(const TriggerCall& call) { triggers_.Remove(call); }
    void OnAnimationEvent(std::string event) { triggers_(GetCurrentAniName(), event); }
    void Awake() override { animator_ = GetComponent<Animator>(); }
    void Update() override;

private:
    Ref<Animator> animator_;
    std::string name_;
    Event<std::string, std::string> triggers_;
    Callback<void()> done_;
};

}
