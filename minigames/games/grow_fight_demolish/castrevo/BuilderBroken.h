#pragma once
#include "minigames/games/grow_fight_demolish/castrevo/HookController.h"
#include <deque>

namespace Castrevo {

class Builder;
class Debris;

constexpr int DebrisLayer = 13;

void MakeSolid(Ref<SceneObject> piece, bool convex);  // for bodies and for the rope, as far as it isn't yet

// The breakable building: one body of many pieces. The rope and grinding contacts break them off.
class BuilderBroken : public Component {
public:
    Ref<Builder> builder;
    float breakInterTime = 0;                                                             // seconds between two batches of the queue
    float destroyForceRope = 0.2f, destroyForceGround = 0.5f, destroyForceDebris = 0.1f;  // the impulses that do harm
    float minDestroyForceGround = 0;                                                      // the ground's falls back to this
    std::string planeName = "Plane";
    std::map<Ref<Debris>, float> hadAddForce;  // the rope's impulse on each piece so far
    std::deque<Ref<Debris>> willBreakDebris;
    List<Ref<Debris>> childrenDebris;  // those that can be ground off
    Ref<RigidBody> myRigidbody;
    Ref<HookController> hookController;

    int fragmentNumber() const { return int(hadAddForce.size()); }
    void Start() override;
    void Update() override;
    void OnDestroy() override {
        hadAddForce.clear();
        willBreakDebris.clear();
    }  // the pieces refer back to it
    void OnCollisionStay(const Collision& c) override;
    void OnRopeCollider(Ref<RopeSolver> solver, const List<RopeContact>& contacts);
    void RegisterWillBreakDebris(Ref<Debris> piece) { willBreakDebris.push_back(piece); }

private:
    bool Strained(float stretch) const;  // the car has pulled long enough, and the rope is tauter than this
    void LetSink() { myRigidbody->constraints(~Freeze::PositionY); }
    float currentbreakTime = 0, time = 0;
};

// Counts the broken pieces; more than half of them win.
class Builder : public Component {
public:
    Ref<BuilderBroken> builderBroken;
    int completeNumber = 0;
    float audioInterTime = 0;  // since the last crash was heard

    void Update() override;

private:
    Routine GoSuccess();
};

// A piece. It is queued and then breaks off, or breaks at once when most of its neighbours have gone.
class Debris : public Component {
public:
    enum Cause { ByRope = 1, ByGround, ByHook, ByItself, ByFragment };
    Ref<Builder> builder;
    bool calculateNearList = true;  // it counts as a neighbour
    List<Ref<Debris>> nearList;
    bool hadRegisterBreak = false, hadBreak = false;
    bool DelayBreaking = false;  // it went with its neighbours
    std::string dieType;
    Vector3 force;

    void Update() override;
    void Break(Vector3 push, Cause breakType);
    void CompleteBreak();
    Routine DelayBreak(Vector3 push);

private:
    int counted_ = 0;  // broken pieces of the building when it last looked at its neighbours
};

// A group of pieces. It goes as a whole when half of them, or most groups beside it, have gone.
class BigDebris : public Component {
public:
    List<Ref<BigDebris>> nearDebris;
    List<Ref<Debris>> SelfDebris;
    bool hadInit = false, hadBreak = false;

    void Init();
    void Update() override;
    void BigDebrisBreak();
};

}
