#pragma once
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "minigames/games/line_drawing/meridole/MeridoleEnter.h"

namespace Meridole {

// The layers of what the finger meets, and of what it draws.
namespace Layer {
constexpr int Ground = 12, NoDrawing = 13, Around = 15;  // over the last a blocked stroke can go on, but draws nothing
constexpr int Wall = 16;                                 // strokes pass through each other
}

// Turns the finger's way over the ground into walls. A stroke is made of boxes and stands still until the finger lifts; then it is
// one body, which can be pushed over the ground.
class DrawLines : public Part {
public:
    Ref<Camera> m_maincamera;
    Ref<Transform> m_Line;   // its children are the strokes
    Ref<Template> m_target;  // a box; its first child is the solid part, as long as its y axis is
    int nClick = 0;          // strokes begun
    int checkCount = 0;      // points of this one that lie on an attacker
    int ntime = 0;           // frames of the cross's blinking
    bool onDraw = false;     // this press has made its stroke
    bool bOnsound = false;
    Vector3 lastPos;  // the end of the stroke
    Vector3 MovePos;  // where on the screen it was blocked

    void Start() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    bool CheckPosition(Vector3 pos) const;  // an attacker stands there

protected:
    virtual void Press();
    virtual void Harden(Ref<Transform> /*stroke*/) {}  // each one, at each release
    virtual void MakeBody(Ref<SceneObject> stroke);
    Ref<RigidBody> Sliding(Ref<SceneObject> stroke, float mass);
    void PlayDrawing();

private:
    RaycastHit Pointed(int layer) const;
    void Release();
    void Draw();
    void AddBox(Vector3 at, float yaw, Vector3 size, float ahead);
    void Block(Vector3 at);
    void crossblink();
    static void StopDrawing();

    Ref<Transform> cross;     // marks where the stroke is blocked
    std::optional<float> ry;  // the heading of the last box, also of an earlier stroke
};

}
