#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/lines.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/rope_and_water/lumbrisk/LumbriskEnter.h"
#include "minigames/kits/small/BezierUtils.h"

namespace Lumbrisk {

// The level's number and two buttons.
class LevelView : public Component {
public:
    Ref<Button> backBtn, restartBtn;
    Ref<Text> levelTxt;

    void Awake() override;
    void UpdateLevel();
    void OnBackBtn();
    void OnRestartBtn();
};

// Shows a stroke to draw: a hand goes along a curve through a few points, draws a line behind it, and begins again.
class TutorCtrl : public Component {
public:
    List<Ref<Transform>> points;
    float speed = 5;
    float time = 0;  // counts the points that lie behind it
    Ref<SceneObject> handObj;
    Ref<Transform> handNode;  // moves with it
    Ref<LineRenderer> lineRenderer;

    void Start() override { Begin(); }
    void Update() override;
    void OnDestroy() override { m_tween.Kill(); }
    Vector3 Position(float t) const;

private:
    void Begin();

    float m_length = 0;    // of the line
    bool m_isEnd = false;  // it waits to begin again
    Tween m_tween;
};

struct BezierUtils : kits::BezierUtils {};

// Moves something along a curve with one control point, a step at each call.
class BezierMove : public Component {
public:
    int _segmentNum = 75;
    float _speed = 10;

    void Init(Vector3 startPos, Vector3 controlPos, Vector3 endPos, Ref<Transform> moveTarget, float moveSpeed, int segmentNum);
    void Move(Callback<void()> moveComplete);

private:
    List<Vector3> _allposArry;
    int _index = 0;  // where it goes now
    Ref<Transform> _moveTargte;
    bool _isMoveComplete = false;
};

}
