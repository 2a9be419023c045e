#pragma once
#include "engine/animation/animator.h"
#include "engine/core/engine.h"

namespace tqFaTormelixEnter {
using namespace engine;

class SphereController;

// A ball: in the cannon, in flight, or in a chain. Linked balls form a segment, of which only the head moves by itself; the
// others keep their distance behind it. `speed`, `direction` and `pushing` are the head's.
class Sphere : public Component {
public:
    enum class Type { Sphere1, Sphere2, Sphere3, Sphere4, Sphere5, Pusher, MultiColor, Bomb, Trace, Color, Hidden, Black };
    enum class Status { Preparing, Joining, Moving, Flying, Exploding, Destroyed };

    static constexpr float RADIUS = 0.26f, FLYING_SPEED = 16, REVERSE_SPEED = 7, BACKWARD_SPEED = 2.5f, PUSH_SPEED = 3.5f,
                           REPLACE_SPEED = 3.4f, JOIN_TIME = 0.06f;
    static constexpr float Spacing = 2 * RADIUS, OpenGap = 2 * Spacing;  // between neighbours; with room for one more

    Vector3 rotateAxis, velocity;  // of its spin; of gliding into the chain
    float beginJointTime = 0;
    bool pushing = false;  // runs ahead to open a gap for a joining ball
    bool needBackwarding = false;
    bool isFallingHole = false;
    Ref<Sphere> touchedPusher;  // in flight
    float speedBeforeBackwarding = 0;
    Ref<SceneObject> shadow, iceCover;
    Status status = Status::Moving;
    Type type = Type::Sphere1;
    float speed = 0;
    Ref<SceneObject> trail;  // switched on by a shot
    int pathIndex = 0;       // the track's point that it passed last
    Vector3 flyingDirection;
    Ref<Sphere> jointLeader, jointFollower;  // it joins between them
    Ref<SphereController> controller;        // its track
    bool willExplode = false;                // false: the burst only breaks its ice
    int colorIndex = 0;                      // what a colour changer paints
    Type hiddenType = Type::Sphere1;         // a hidden ball's real colour
    int iceLayer = 0;
    Event<Ref<Sphere>> onDestroyed;
    Ref<Sphere> leader, follower;  // the neighbours in its segment
    int direction = 1;             // -1: away from the hole

    float way = 0;  // along the track from its first point; where the chain really is

    bool IsMoving() const { return status == Status::Moving; }
    Ref<Sphere> Head();
    void Link(Ref<Sphere> behind);
    void CopyMovement(const Sphere& from);
    void Follow();  // keeps its distance to the leader
    void Place();   // shows it where `way` says

    void Init(Ref<SphereController> track);
    List<Ref<Sphere>> GetTheSames();
    List<Ref<Sphere>> GetTheSamesOfMultiColor();
    List<Ref<Sphere>> GetAroundSpheres(int radius);
    float GetDistanceToBegin() const;
    float GetDistanceToEnd() const;

    void Fly();
    void OnEndFlying();
    void Join();  // moves on into its gap
    void Become(Type newType);
    void Reveal();  // a hidden ball's colour
    void SetIce(int layers);
    void BreakIce();
    void ShowOn(Ref<Template> effect, float seconds);  // it follows the ball
    void Explode();
    void MyDestroy();  // leaves the chain at once, and the screen a little later

    void Awake() override;
    void Update() override;

protected:
    virtual void Turn(Vector3 step);  // as it rolls

private:
    void MoveInFlight();
    void Touch(Ref<Sphere> ball);
    void StartJoining(Ref<Sphere> ball);
    void FindNeighbours();
    void PushLeader();
    void EndJoining();

    Ref<Transform> body_;
    float slack_ = 0;    // still to close up to the leader
    Vector3 aside_;      // from its place in the chain, while it settles
    Vector3 flownFrom_;  // where the last step in flight began
    bool flies_ = false;
    Ref<Sphere> touched_;  // passed in flight, so as not to touch it again
};

// The cart at the end of each wave, which pushes it on.
class Pusher : public Sphere {
protected:
    void Turn(Vector3 step) override;

private:
    int shown_ = 1;  // the direction that its wheels turn in
    List<Ref<Animator>> wheels_;
};

// Runs along the track once, to show it.
class Trace : public Sphere {
public:
    void Update() override;
};

}

namespace tqFaTormelixEnterGremvalo {
using namespace engine;

struct Utils {
    using Type = tqFaTormelixEnter::Sphere::Type;
    static inline Event<int> onBoosterNumberChanged;

    static bool IsNormalBall(Type type) { return type >= Type::Sphere1 && type <= Type::Sphere5; }
    static bool IsSpecialBall(Type type);  // never taken out of the cannon because its colour is gone
    static int GetBoosterNumber(int boosterID);
    static void SetBoosterNumber(int boosterID, int value);
    static void ChangeBoosterNumber(int boosterID, int value) { SetBoosterNumber(boosterID, GetBoosterNumber(boosterID) + value); }
};

}
