#pragma once
#include "engine/core/clock.h"
#include "engine/core/scene.h"

// Tiny components that the templates of several games name, in no namespace.

// Shows how a level ended.
class Panel : public engine::Component {
public:
    engine::Ref<engine::SceneObject> Vic, Fal;

    void Victory() { Show(true); }
    void Failed() { Show(false); }

private:
    void Show(bool won);
};

class SlowmoToggler : public engine::Component {
public:
    void Slowmo(bool slowmo) { engine::Time::timeScale(slowmo ? 0.25f : 1); }
};

// Stays at its parent's origin, unturned.
class DeadCollider : public engine::Component {
public:
    void Update() override;
};

class LoadExamples : public engine::Component {
public:
    void LoadExample(std::string level) { engine::LoadScene(level); }
};

// Only marks its object.
class Ball : public engine::Component {};
