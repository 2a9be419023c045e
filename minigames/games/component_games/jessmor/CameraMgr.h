#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/component_games/jessmor/JessmorEnter.h"
#include "minigames/kits/component/ImageEffects.h"
#include "minigames/kits/component/shell/Managers.h"

namespace DezoroRevo::Jessmor {

// Needs its camera's depths.
class FastSSAO : public trelm::FastSSAO {
public:
    void Awake() override;
};

// Moves the camera from part to part, and spares a slow device the image effects.
class CameraMgr : public trelm::CameraMgr {
public:
    int fpsSsao1 = 45, fpsSsao2 = 55, fpsBloom1 = 40, fpsBloom2 = 50;  // off below the first, on above the second

    Routine TranToLevel(Vector3 part, float duration);
    Routine TranToStart(Vector3 start, float duration);  // these two look straight down
    Routine TranToEnd(Vector3 end, float duration);
    void TranToLevel2(Vector3 part, float duration);  // at a level's beginning, with a zoom
    void KillTween() {
        t1.Kill();
        t2.Kill();
    }
    void Shake(float shakeDuration, float shakeAmount, float decreaseFactor);
    void Awake() override;

private:
    void OnFrameRate(int fps);
    Wait MoveTo(Vector3 position, float pitch, float duration);
    Routine Shaking(float left, float amount, float decreaseFactor);

    float initFieldOfView = 60;
    Tween t1, t2;  // its move, its turn
};

}
