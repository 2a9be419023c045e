#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/component_games/voskitteron/VoSkitteronEnter.h"

namespace DezoroRevo::VoSkitteron {

// Follows the worm's head, and zooms at the level's two ends.
class CameraMgr : public trelm::CameraMgr {
public:
    Vector3 offset;
    Ref<Transform> target;
    float orthoSize = 0;  // as the scene has it

    void SetTarget(Ref<Transform> t) { target = std::move(t); }
    void CamAnim();   // out from close by
    void CamAnim2();  // and back
    void Start() override;
    void LateUpdate() override;

private:
    void ZoomTo(float size);
    Tween _tween, _tween2;
};

// The backdrop shrinks into place while the camera draws back.
class BgMgr : public TrelmMonoSingleton {
public:
    Vector3 initScaler;

    void BgAnim();
    void BgAnim2();
    void Start() override { initScaler = transform->localScale(); }

private:
    void ScaleTo(float size);
    Tween _tween;
};

// A picture far away: it follows the camera part of the way, and repeats without end.
class ScrollBackground : public Component {
public:
    Vector2 parallaxEffectMult;
    Ref<Transform> camTran;
    float textureUnitSizeX = 0, textureUnitSizeY = 0;
    bool effectX = true, effectY = true;

    void Start() override;
    void LateUpdate() override;

private:
    Vector3 lastCamPos;
};

}
