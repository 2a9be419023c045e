#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/games/arena_battles/mandrove/Tables.h"
#include "minigames/kits/small/Instances.h"

namespace Mandrove {

class RobotBehaviour;

enum class AllyState { Default, Organize, Die };  // free, in a leader's ring, falling

// What a fallen archer of the computer leaves: whose ring reaches it first gets a new archer.
class CrateBehaviour : public Component {
public:
    AllyState mAllyState = AllyState::Default;

    void Awake() override { mAllyState = AllyState::Die; }
};

// An archer's poses. Its clip of the fall tells when it has ended.
class AnimationBehaviour : public Component, public IPoolItem {
public:
    void Start() override { PlayRun(); }
    void Update() override;
    void PlayRun() { Play("Run"); }
    void PlayDieAnim(Callback<void()> completion);
    void PlayFail() { Play("Fail"); }
    void OnPlayDieAnimCompleteEvent() { fallen_.Try(); }

    void OnSpawnFromPool() override { PlayRun(); }
    void OnRecoverToPool() override { Play(""); }

private:
    void Play(const std::string& pose);
    Callback<void()> fallen_;
};

// An archer. In a ring it picks up what it touches, and falls when that is another leader's.
class AllyBehaviour : public Component, public IPoolItem {
public:
    Ref<Renderer> meshRenderer, skinnedMeshRenderer, skinnedMeshRenderer1;  // what takes the leader's colours; any may be absent
    Ref<Collider> collider;
    Ref<SceneObject> mTrail;     // of a leader who is faster for a while
    Ref<RobotBehaviour> mRobot;  // the leader; none for a free archer
    AllyState mAllyState = AllyState::Default;
    int mKillCount = 0;  // it has felled somebody: further contacts don't count

    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override { Touch(other); }
    void OnTriggerStay(Ref<Collider> other) override { Touch(other); }
    void OnSpawnFromPool() override;
    void OnRecoverToPool() override;

    Ref<RigidBody> Rigidbody() const { return object->NeedComponent<RigidBody>(); }
    void UpdateAllyData(int index, int level);
    void DowithTrail(bool show) { mTrail->SetActive(show); }
    void Die(Ref<AllyBehaviour> other);  // in an exchange of shots

private:
    void Touch(Ref<Collider> other);
    void Fight(Ref<AllyBehaviour> other);
    void Recruit(Ref<AllyBehaviour> other);
    bool Fell(Ref<AllyBehaviour> other);
    void Fall(Ref<AllyBehaviour> other);
    void PaintPlain();
};

// Lets a free archer stroll about.
class AllyMoveBehaviour : public Component {
public:
    float mCurMoveSpeed = 0;

    void Update() override;
    void SetAble(bool able) { enabled(able); }
    void GameStart();
    void GameOver();

private:
    void NewDirection();

    Vector3 mRandomMoveDir, mLastPos;
    float _randomMoveTime = 0, _randomTime = 0;  // spent on this way, and when to choose another
    float mStuckTime = 0;
};

// The arrows. They only show what has been decided, and stay until the archer that they were shot at is gone.
class ArrowBehaviour : public kits::WithInstance<ArrowBehaviour> {
public:
    float mSpeed = 0;  // units a second

    void ShootArrow(int allyId, Vector3 start, Vector3 end, Color color);
    Vector3 GetBezierPoint(float t, Vector3 start, Vector3 control, Vector3 end) const;
    void RecycleArrow(int allyId);

private:
    std::map<int, List<Ref<SceneObject>>> _dictionary;  // by the archers that they were shot at
};

// A step that ends at the arena's walls, for something that wide.
Vector3 WithinWalls(Vector3 place, Vector3 step, float radius);
Quaternion Facing(Vector3 direction);  // about the vertical axis only

}
