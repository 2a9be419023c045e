#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/assets/material.h"
#include "minigames/games/component_games/jessmor/JessmorEnter.h"

namespace DezoroRevo::Jessmor {

// Lets what is bright glow. Its material's passes: 0 picks the bright, 1 halves, 2 doubles, 3 lays it over the picture.
class FastBloom : public Component {
public:
    bool SetBloomIterations = false;  // else they follow from the screen's size
    int BloomIterations = 5;
    float BloomDiffusion = 1;
    Color BloomColor;
    float BloomAmount = 1, BloomThreshold = 1, BloomSoftness = 0;
    Ref<Material> material;

    int Levels() const;
    void SetValues() const;
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};

// Darkens corners. Its material's passes: 0 finds them, 1 blurs, 2 lays it over the picture.
class FastSSAO : public Component {
public:
    float Intensity = 1, BlurAmount = 1, Radius = 1, Area = 1;
    bool FastMode = false;
    Ref<Material> material;

    void Awake() override;
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};

// Moves the camera from part to part, and spares a slow device the image effects.
class CameraMgr : public TrelmMonoSingleton {
public:
    Ref<Camera> mainCam, uiCam;
    int fpsSsao1 = 45, fpsSsao2 = 55, fpsBloom1 = 40, fpsBloom2 = 50;  // off below the first, on above the second

    Routine TranToLevel(Vector3 part, float duration);
    Routine TranToStart(Vector3 start, float duration);  // these two look straight down
    Routine TranToEnd(Vector3 end, float duration);
    void TranToLevel2(Vector3 part, float duration);  // at a level's beginning, with a zoom
    void KillTween() { t1.Kill(), t2.Kill(); }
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
