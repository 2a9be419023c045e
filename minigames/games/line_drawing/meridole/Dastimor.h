#pragma once
#include "minigames/games/line_drawing/meridole/DrawLines.h"
#include "minigames/games/line_drawing/meridole/GameDetermine.h"
#include "minigames/games/line_drawing/meridole/MonsterMove.h"

// Dastimor: what the lighter copy of Meridole does otherwise. It shields a single figure on level ground.
namespace Dastimor {
using namespace engine;

// The entry of the copy.
class DastimorEnter : public Meridole::Entry, public tq::Singleton<DastimorEnter> {
public:
    DastimorEnter() : Entry("dastimor", 48) {}
};

// A level's root. It leaves gravity and light alone, and reports a loss at once.
class DastimorLevelEnter : public Meridole::MeridoleLevelEnter {
public:
    void GameFail() override;

private:
    void Furnish(Ref<Transform> player) override;
};

// Always at full volume.
class SoundManager : public Meridole::SoundManager {
    float Volume(float asked) const override { return asked; }
};

// All walls weigh the same, and become solid only when the finger lifts.
class DrawLines : public Meridole::DrawLines {
    void Press() override;
    void Harden(Ref<Transform> stroke) override;
    void MakeBody(Ref<SceneObject> stroke) override;
};

// An attacker. Nothing shows when it hits something.
class MonsterMove : public Meridole::MonsterMove {
public:
    static void Rotate(Ref<Transform> transform, float fhorizontal, float fvertical, float fRotateSpeed);  // by that share

private:
    void SetOff() override { Run(true); }
    void Hit() override {}
};

// The referee, on the figure itself.
class GameDetermine : public Meridole::GameDetermine {
    void Start() override;
    void Lose() override;
};

// Counts whole seconds, and is always shown.
class CountDown : public Meridole::CountDown {
public:
    void Timer();

private:
    void Begin() override { CallEvery("Timer", 1, 1); }
    void Show(bool) override {}
};

// A hand that shows how to draw, until somebody does.
class Hand : public Meridole::Part {
public:
    Ref<SceneObject> line;

    void Start() override;
    void Update() override;
};

}
