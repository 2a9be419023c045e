#pragma once
#include "engine/draw/particles.h"
#include "engine/draw/sprite.h"

// What moves behind a duel.
namespace kits {
using namespace engine;

// Flies to and fro and turns at its ends, with a trail of smoke behind it.
class Move : public Component {
public:
    float speed = 1;         // a frame
    Vector2 moveArea;        // the ends, in local x
    bool rightFlag = true;   // on the way to the right
    Ref<Transform> weiyan;   // the smoke
    Vector3 tempScale;       // at first
    bool isReverce = false;  // its picture looks to the left

    void Awake() override;
    void Update() override;

private:
    void PointSmoke();
};

// Lets a dashed line crawl along its length.
class TextureOffset : public Component {
public:
    float moveSpeed = 0.05f;  // a frame
    Ref<Material> mat;        // the line's

    void Awake() override;
    void Update() override;
};

}
