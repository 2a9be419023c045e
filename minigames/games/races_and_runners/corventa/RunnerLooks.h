#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/corventa/Kit.h"

// What is seen and heard of a runner.
namespace Corventa {

// The player's effects: water and snow, nitro, corners, more speed.
class PlayerEffectController : public Component {
public:
    List<Ref<SceneObject>> waterUpParticle, waterDownParticle, snowUpParticle, snowDownParticle;  // riding on it, sinking in
    Ref<Transform> upDownParticle, upArrow, upRainbow, turnParticle, nosTran;

    void Awake() override;
    void OnPlayWaterParticle(bool isUpWater) { Show(isUpWater ? waterUpParticle : waterDownParticle, true); }
    void OnStopWaterParticle();
    void OnPlaySnowParticle(bool isUpSnow) { Show(isUpSnow ? snowUpParticle : snowDownParticle, true); }
    void OnStopSnowEffect();
    void OnUpdateSpeed(bool isUp);
    void OnPlayNosEffect();
    void OnStopNosEffect();
    void OnPlayTurnEffect();
    void OnStopTurnEffect();

private:
    static void Show(const List<Ref<SceneObject>>& set, bool on);
};

// The vehicle blinks while obstacles let it through.
class PlayerFadeOut : public Component {
public:
    Ref<Shader> normalShader, fadeOutShader;
    float fadeOutValue = 0.5f;    // the lowest alpha
    float deltaFadeOutValue = 2;  // its change in a second
    List<Ref<Material>> materials;
    bool isCanFadeout = false, isAdd = false;  // it blinks; the alpha rises
    float curAlpha = 1;

    void FixedUpdate() override;
    void FadeOut();
    void FadeOutEnd();
    void GetMaterials();

private:
    void Paint();
};

class PlayerAnimator : public Component {
public:
    Ref<Animator> animator;

    void Awake() override { animator = GetComponentInChildren<Animator>(); }
    void OnStartGame() { OnRuning(); }
    void OnRuning() { Become("Running"); }
    void OnDriving() { Become("Driving"); }
    void OnGameEnd();  // nobody runs on the spot

private:
    void Become(const std::string& state);
};

class PlayerAudioManager : public Component {
public:
    Ref<AudioSource> collectableAudio, nosAudio, obstacleAudio;

    void PlayCollectableAudio() { collectableAudio->Play(); }
    void PlayNosAudio() { nosAudio->Play(); }
    void PlayObstacleAudio() { obstacleAudio->Play(); }
};

}
