#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/aim_duel_arena/hastervin/Fighters.h"

namespace Hastervin {

// What is seen of the aim: the first stretch of the way, angle and power above the player, and a second line to compare with.
// That is the exact way on the first levels, later the way of the last shot.
class Parabola : public Component {
public:
    Ref<TextMesh> angleText, forceText;  // below one holder
    Ref<LineRenderer> line, lastLine;
    Vector2 m_pos;                           // of the last point
    float m_time = 0.1f, addFloat = 0.015f;  // seconds along the way; between two points
    int pointCount = 10;
    Vector2 lastStart, lastVec;  // of the last shot

    void Start() override;
    void Show();
    void Hide();
    bool isShown() const { return line->object->activeSelf(); }
    void HideLast() { lastLine->object->SetActive(false); }
    void updatefather(Vector2 start, Vector2 vec, bool exact);
    void ShowLast();
    void ShowExact(Vector2 start, Vector2 vec);
    void UpdateLast(Vector2 start, Vector2 vec) {
        lastStart = start;
        lastVec = vec;
    }
    void CalculateAngle(float angle, Vector2 start, Vector2 end, int power);

private:
    void Trace(Ref<LineRenderer> on, Vector2 start, Vector2 vec);
    void ShowLabels(bool on) { angleText->transform->parent()->object->SetActive(on); }
};

// The finger draws back from anywhere on the screen, as on a slingshot, and lets go.
class TouchControl : public Component {
public:
    Ref<Player> _player;
    Ref<Camera> _camera;
    Ref<Parabola> _parabola;
    bool m_isDragging = false;
    Vector2 m_StartPosition, m_EndPositioin;    // of the finger, in the world
    float distance = 0;                         // drawn, at most maxDistance
    Vector2 lixiangliang, fangxiang;            // the shot, none while it is too short; its direction
    float minDistance = 0.5f, maxDistance = 3;  // maxDistance: full power
    Vector3 startPosition;                      // where the aim line begins
    float exactGravity = 2, YThanTarget = 2;    // of the exact shot: the weapons' gravity, and how far it falls
    Vector3 exactVel;

    void Awake() override;
    void Update() override;
    Value Init(List<Value>);
    void OnDragStart();
    void OnDrag();
    void OnDragEnd();
    void ExactShoot();

private:
    Vector2 InWorld(Vector2 finger) const;
    Vector2 start_;  // where the draw began, on the screen
};

}
