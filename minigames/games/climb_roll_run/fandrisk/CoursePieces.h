#pragma once
#include "engine/device/sound.h"
#include "engine/physics/physics.h"
#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"

// What courses are built from. All triggers hear the ball only.
namespace Fandrisk {

// Sounds when the ball hits it.
class Obstacle : public BaseEntity {
public:
    Ref<AudioSource> audioSource;
    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void PlayCollideSound();
};

// Swings from the start of the run on.
class Hammer : public Obstacle {
public:
    void Awake() override;
    void OnDestroy() override;
    void OnStartGame();
};

class Trampoline : public Obstacle {
public:
    float mTrampolineElastic = 10;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Costs a life.
class DeadArea : public BaseEntity {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// A checkpoint.
class Resurgence : public BaseEntity {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The finish.
class StartEnd : public BaseEntity {
public:
    bool hasTrigger = false;
    void OnTriggerEnter(Ref<Collider> other) override;
};

class Terrain : public BaseEntity {};

// A long pipe made of copies of its child "pipe".
class PipeShort : public BaseEntity {
public:
    int NodeNum = 1;
    Ref<SceneObject> tempObj;
    List<Ref<SceneObject>> pipeList;
    void Awake() override;
    void OnDestroy() override;
    void SplicePipe();
    void ClearClonePipe();
};

// Where the next piece joins.
class PointComponent : public Component {
public:
    Vector3 mStartPoint, mEndPoint;  // in its own space
    Vector3 GetEndPos() const { return mEndPoint; }
    Vector3 GetEndPos(Ref<Transform> target) const { return target->InverseTransformPoint(transform->TransformPoint(mEndPoint)); }
    Vector3 GetStartPos(Ref<Transform> target) const { return target->InverseTransformPoint(transform->TransformPoint(mStartPoint)); }
};

// Makes one mesh and one collider of all pipes and terrain below it, so that the ball rolls over no seams.
class CombineMesh : public Component {
public:
    void Start() override;
};

}
