#pragma once
#include "minigames/games/component_games/tromvikel/TromvikelEnter.h"

namespace engine {
class Canvas;
class Text;
}

// What lies between the player and the road: the finger, the texts and the camera.
namespace DezoroRevo::Tromvikel {

// Measures sideways drags on the sheet that it lies on. Of two fingers the one counts that has begun its drag last.
class InputMgr : public TrelmMonoSingleton {
public:
    Vector2 beginPos, lastFramePos;  // in pixels
    float offset = 0;                // the last step to the side, until the finger rests
    bool isTouching = false;
    Ref<Canvas> _Canvas;

    float Force() const { return offset; }
    void InputCheck(Vector2 point);
    void Clear();
    bool isPressed() const { return pressed_; }  // here, not on a button that lies above
    void OnPointerDown(PointerEvent&) override { pressed_ = true; }
    void OnPointerUp(PointerEvent&) override { pressed_ = false; }
    void OnBeginDrag(PointerEvent& e) override;
    void OnDrag(PointerEvent& e) override;
    void OnEndDrag(PointerEvent& e) override;
    void Update() override;
    void OnEnable() override { Forget(); }
    void OnDisable() override { Forget(); }

private:
    void Forget();
    int finger_ = 0;
    bool pressed_ = false;
    int still_ = 0;  // frames since the last step
};

// The level's label and, on the first level, a finger that shows the way until the player's own comes.
class UIMgr : public TrelmMonoSingleton {
public:
    Ref<Text> level, compele_tex;
    Ref<Canvas> uiCanvas;
    Ref<SceneObject> guide;
    Ref<Transform> finger, startPos, endPos;
    bool isShowGuide = false;
    float timer = 0, time = 2;  // seconds that it has moved; of one way
    float TimeValue = 0;        // 0 to 1 between the ends

    void Init();
    void ShowGuide() { SetGuide(true); }
    void HideGuide() { SetGuide(false); }
    void ShowWinTex();
    void ChangePosition(Ref<Transform> what, Vector3 from, Vector3 to, float blend) { what->position(Vector3::Lerp(from, to, blend)); }
    void Update() override;

private:
    void SetGuide(bool on);
};

namespace UI {

// Follows the ball from above and behind.
class CameraMgr : public TrelmMonoSingleton {
public:
    Ref<Camera> camMain, startCam;
    Ref<Transform> tran2D;
    Curve lookupCurve;
    Ref<Transform> target;
    bool isRunning = false, isWinning = false;
    Vector3 dis_Player, offset{0, 20, -15}, winOffset{0, 25, -35}, winOffsetComplete;

    void LateUpdate() override;
};

}
}
