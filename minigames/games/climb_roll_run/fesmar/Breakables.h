#pragma once
#include "minigames/games/climb_roll_run/fesmar/Player.h"

// The tower's pieces that stand in pairs. Only the left one notices the figure, and breaks its twin along with itself.
namespace Fesmar {

constexpr float DebrisLife = 5;  // seconds
float Roll(int least, int most);

// Whatever reports to the figure.
class Piece : public Component {
public:
    TriggerType type = TriggerType::None;

protected:
    void Report(List<Value> details = {}) const;
};

// One of a pair.
class Twin : public Piece {
public:
    bool rightFlag = false;
    Ref<Transform> rightTrans;  // of a left one; without any it breaks alone

    void Start() override;
    void BreakRight();

protected:
    bool Caught(Ref<Collider> by) const { return !rightFlag && by->object->tag == CatcherTag; }
    void BreakTwin();
    Vector3 Away(Ref<Collider> catcher, Vector3 towards) const;  // from where the catcher touches
    void LeaveWall() { transform->SetParent(transform->parent()->parent()); }

private:
    virtual void BreakUnder(Ref<Collider> catcher) = 0;
};

// Holds the figure, and crumbles a little where it does. Its first child is the unbroken mesh.
class Wall : public Twin {
public:
    bool sliderFlag = false;                                    // its group moves, and carries the figure along
    Ref<SceneObject> wallBreak;                                 // the mesh in fragments
    bool breakAllFlag = false;                                  // all of it has crumbled
    float boxLength = 0.3f, boxWidth = 0.2f, boxHeight = 0.6f;  // half of what crumbles, along x, y and z

    Wall() { type = TriggerType::Wall; }
    void OnTriggerEnter(Ref<Collider> other) override;
    void InitBreakWall();
    void WallBreak(Vector3 pos, Vector3 direction);
    void BreakOne(Ref<SceneObject> fragment, Vector3 direction, float delay);
    void BreakAll();
    void DelayRemoveBreak(float delay, Ref<SceneObject> obj) { Destroy(obj, delay); }
    void DelayTest(float delay, Callback<void()> action) { After(delay, this, std::move(action)); }

private:
    void BreakUnder(Ref<Collider> catcher) override;
};

// Shatters when it is caught, and the tower above drops into the gap.
class Ice : public Twin {
public:
    Ice() { type = TriggerType::Ice; }
    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void IceBreak(Vector3 pos);

private:
    void BreakUnder(Ref<Collider> catcher) override { IceBreak(catcher->transform->position()); }
};

// The same, but it flies off.
class Ball : public Twin {
public:
    Ball() { type = TriggerType::Ball; }
    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void BallFly(Vector3 direction);
    void RemoveSelf() { Destroy(object); }

private:
    void BreakUnder(Ref<Collider> catcher) override { BallFly(Away(catcher, Root()->player->position())); }
};

}
