#pragma once
#include "engine/core/scene.h"
#include "engine/draw/sprite.h"

namespace NibbowenEnter {
using namespace engine;

class Ball;

// The dotted line that shows where a shot will go, by way of one wall at most. A triple shot has three lines; 0 is the middle one.
class DrawLine : public Component {
public:
    static constexpr int Lines = 3;
    Ref<SpriteRenderer> pointer;                           // a dot
    List<Ref<Ball>> BallOnLine = List<Ref<Ball>>(Lines);   // the bubble that each line ends on
    List<bool> touchTheBorder = List<bool>(Lines);         // by way of a wall
    List<Vector2> collidingPoints = List<Vector2>(Lines);  // the first thing that it meets

    void Show(bool on, Vector2 at);
    void Draw(Vector2 at);  // aims, without the dots

private:
    void Aim(int index, Vector2 at);
    int Place(int dot, Vector2 from, Vector2 to, float gap, int most, Color color);

    Vector2 ends_[Lines];  // of the part behind the wall
    List<Ref<SpriteRenderer>> pointers_;
};

// A dot may carry it, but is moved by its line.
class LinePoint : public Component {
public:
    Vector2 startPoint, nextPoint;
    float speed = 1.25f, timeToLerp = 5, timeLerped = 0;
    Ref<SceneObject> light;
    Ref<DrawLine> drawLine;
};

// The button beside the launcher that swaps the two front bubbles.
class ButtonMy : public Component {
public:
    void OnMouseDown() override;
};

}
