#pragma once
#include "engine/draw/assets/material.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/line_drawing/meridole/MeridoleEnter.h"

// Hints and effects: nothing here decides a level.
namespace Meridole {

// Says what to do, in the first levels and until the attackers come.
class Guide : public Part {
public:
    float targetScale = 1;

    void Start() override { CallLater("DelaySet", 0.01f); }
    void Update() override;
    void DelaySet();

private:
    bool Wanted() const { return root->levelId <= 3; }
};

// A hint that goes with the first stroke.
class location : public Part {
public:
    void Update() override;
};

// The two views of a result.
class Panel : public Component {
public:
    Ref<SceneObject> Vic, Fal;

    void Victory() { Show(true); }
    void Failed() { Show(false); }

private:
    void Show(bool won);
};

// Grows for 91 frames from nothing.
class ScaleAnim : public Component {
public:
    float enlargetime = 0;

    void Start() override;
    void Update() override;
};

// The two fountains of a won level, which are its children.
class firework : public Part {
public:
    void FixedUpdate() override;

private:
    int steps_ = 0;  // since the countdown's end
};

// Splashes where a drop meets a wall.
class Watereffect : public Component {
public:
    bool onshow = false;  // touches one
    float ftime = 0;      // frames since the last splash

    void Update() override;
    void OnCollisionEnter(const Collision& hit) override;
    void OnCollisionExit(const Collision& hit) override;
};

// Lets the camera see the same width on tall screens.
class Adaptive : public Component {
public:
    void Start() override;
};

// Blurs a camera's picture.
class Blur : public Component {
public:
    int iterations = 3;
    float blurSpread = 0.6f;
    Ref<Material> material;  // takes each point from four places around it, "_Offset" pixels away

    void Start() override;
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};

}
