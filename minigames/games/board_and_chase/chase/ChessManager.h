#pragma once
#include "minigames/games/board_and_chase/chase/TrafficLight.h"

namespace RoTrovadin {

// A point with an arrow in its highlight, and the markers of a traffic light.
class MovePoint : public Chase::MovePoint {
public:
    Ref<RectTransform> jiantou;  // the arrow

    void DoMoveY();
    void ShowLight(bool red);

private:
    void Highlight(bool on) override;
};

// Runs the turns of thief, grandmas and lights after each move of the police, and decides the result.
class ChessManager : public Chase::Referee {
public:
    List<Ref<ObstacleController>> lightList;
    Ref<Sprite> hideTheif, normalBox;  // a box with the thief, and without

    void Start() override;
    void Update() override;
    void OnDisable() override { quence.Kill(); }
    void ChangeSprite();
    void TehifMove();
    void GrandMaMove();
    bool isInLight(Ref<BaseController> controller) const;  // held by a red one
    void CheckInLight(Ref<BaseController> controller) { MarkLights(controller, true); }
    void CheckLeaveLight(Ref<BaseController> controller) { MarkLights(controller, false); }
    void ReSetPoint();  // takes the thief's view back

private:
    void MarkLights(Ref<BaseController> controller, bool taken);
    bool Trapped();
    void End(bool won);
    void ShowBox(Ref<AIController> box, bool withThief) override;
    void OnEscape();
    void AfterEscape();

    Tween quence;  // the escape
};

// A police piece that changes its picture, pulses while it is selected and stops at red lights.
class PlayerController : public Chase::PlayerController {
public:
    enum Picture { Normal, Chosen, Stopped };
    bool isMouseChoose = false;  // the finger is on it
    bool isRed = false;

    void Start() override;
    void move(Ref<Chase::MovePoint> point) override;
    void OfferMoves() override;
    void DoScale();
    void CancelScale();
    void ChangeImage(int index);

private:
    void Press() override;
    void Drag() override;
    void Release() override;
    void ShowChosen() override;
    void Cheer();

    Tween tween;  // the pulse
};

// Places the police, and knows when they must pass.
class PoliceManager : public Chase::PoliceManager {
public:
    Vector3 scale;  // of a piece at rest

    void MovePolice(Ref<Chase::MovePoint> point) override;
    void ChangeSprite();
};

}
