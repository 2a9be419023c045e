#pragma once
#include "minigames/games/climb_roll_run/fesmar/Breakables.h"

// The tower's pieces without a twin, and the goal.
namespace Fesmar {

// A plate that the ankles slide down. Only the left one reports.
class Iron : public Piece {
public:
    bool rightFlag = false;

    Iron() { type = TriggerType::Iron; }
    void Start() override { rightFlag = transform->position().x > 0; }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;

private:
    bool Feels(Ref<Collider> other) const { return !rightFlag && other->object->tag == AnkleTag; }
};

// Makes the figure let go.
class Thorn : public Piece {
public:
    bool enterFlag = false;  // it has just pricked

    Thorn() { type = TriggerType::Thorn; }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void DelayTest() { enterFlag = false; }

private:
    void Prick(Ref<Collider> other);
};

// A ring that swallows the figure: the only way to lose.
class Torus : public Piece {
public:
    Torus() { type = TriggerType::Torus; }
    void OnTriggerEnter(Ref<Collider> other) override;
};

// A board across the shaft: it breaks, and knocks the figure down.
class Wood : public Piece {
public:
    Wood() { type = TriggerType::Wood; }
    void OnTriggerEnter(Ref<Collider> other) override;
    void Break();
};

// Rails that carry a figure, once it comes down on them, forward to the next tower.
class ParallelBars : public Piece {
public:
    Ref<Transform> endTrans, players;
    bool startFlag = false, moveFlag = true, enterFlag = false;  // the ride has begun; it isn't over; they have been boarded

    ParallelBars() { type = TriggerType::ParallelBars; }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void Update() override;

private:
    bool FromAbove(Ref<Collider> other);
};

// Goes up and down.
class Move : public Component {
public:
    float speed = 4;
    Vector2 area;  // the lowest and the highest local y
    bool upFlag = true;

    void Update() override;
};

// The goal: sides, their steps, and each step's block, which becomes an EndScore.
class End : public Component {
public:
    void Start() override;
};

// A block of the goal: catching it wins.
class EndScore : public Piece {
public:
    EndScore() { type = TriggerType::Score; }
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
