#include "minigames/games/races_and_runners/corventa/RunnerLooks.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"

using namespace engine;

DESCRIBE(Corventa::PlayerEffectController, Component) {
    FIELDS(waterUpParticle, waterDownParticle, snowUpParticle, snowDownParticle)
    STATE(upDownParticle, upArrow, upRainbow, turnParticle, nosTran)
    METHODS(OnPlayWaterParticle, OnStopWaterParticle, OnPlaySnowParticle, OnStopSnowEffect, OnUpdateSpeed, OnPlayNosEffect, OnStopNosEffect,
            OnPlayTurnEffect, OnStopTurnEffect)
}
DESCRIBE(Corventa::PlayerFadeOut, Component) {
    FIELDS(normalShader, fadeOutShader, fadeOutValue, deltaFadeOutValue)
    STATE(materials, isCanFadeout, isAdd, curAlpha)
    METHODS(FadeOut, FadeOutEnd, GetMaterials)
}
DESCRIBE(Corventa::PlayerAnimator, Component) {
    STATE(animator)
    METHODS(OnStartGame, OnRuning, OnDriving)
}
DESCRIBE(Corventa::PlayerAudioManager, Component) {
    FIELDS(collectableAudio, nosAudio, obstacleAudio)
    METHODS(PlayCollectableAudio, PlayNosAudio, PlayObstacleAudio)
}

namespace Corventa {

// ---- effects -------------------------------------------------------------------------------------------------------------------

void PlayerEffectController::Awake() {
    upDownParticle = transform->Find("UpDown Particles");
    upArrow = upDownParticle->Find("FX_Direction_Arrows_02 Upgrade");
    upRainbow = upDownParticle->Find("FX_RainbowGlow_01");
    turnParticle = transform->Find("Turn Drift Particles");
    nosTran = transform->Find("NosParticles");
    OnStopWaterParticle();
    OnStopSnowEffect();
}

void PlayerEffectController::Show(const List<Ref<SceneObject>>& set, bool on) {
    for (auto& effect : set) {
        effect->SetActive(on);
        if (on) effect->GetComponent<ParticleSystem>()->Play();
    }
}
void PlayerEffectController::OnStopWaterParticle() {
    Show(waterUpParticle, false);
    Show(waterDownParticle, false);
}
void PlayerEffectController::OnStopSnowEffect() {
    Show(snowUpParticle, false);
    Show(snowDownParticle, false);
}

static void PlayBelow(const Ref<Transform>& root) {
    for (auto& effect : root->GetComponentsInChildren<ParticleSystem>()) effect->Play();
}
void PlayerEffectController::OnUpdateSpeed(bool isUp) {
    if (!isUp) return;
    upArrow->GetComponent<ParticleSystem>()->Play();
    PlayBelow(upRainbow);
}
void PlayerEffectController::OnPlayNosEffect() {
    nosTran->object->SetActive(true);
    PlayBelow(nosTran);
}
void PlayerEffectController::OnStopNosEffect() { nosTran->object->SetActive(false); }
void PlayerEffectController::OnPlayTurnEffect() { turnParticle->GetComponent<ParticleSystem>()->Play(); }
void PlayerEffectController::OnStopTurnEffect() { turnParticle->GetComponent<ParticleSystem>()->Stop(); }

// ---- blinking ------------------------------------------------------------------------------------------------------------------

void PlayerFadeOut::FadeOut() {
    isCanFadeout = true;
    GetMaterials();
    curAlpha = 1;
    isAdd = false;
}
void PlayerFadeOut::GetMaterials() {
    if (!isCanFadeout) return;
    materials = {};
    const Vector3 ahead = Camera::main()->transform->forward();
    for (auto& part : transform->Find("Vehicle")->GetComponentsInChildren<MeshRenderer>(true))  // hidden parts too: they may come back
        for (auto& material : part->materials()) {
            material->shader(fadeOutShader);
            material->SetFloat("_ZWrite", 1);  // one part still hides another: the nearer ones are drawn first
            material->renderQueue(2750 + int(Vector3::Dot(part->bounds().center - transform->position(), ahead) * 50));
            materials.Add(material);
        }
}
void PlayerFadeOut::FixedUpdate() {
    if (!isCanFadeout) return;
    if (curAlpha <= fadeOutValue) isAdd = true;
    else if (curAlpha >= 1) isAdd = false;
    curAlpha += (isAdd ? 1 : -1) * deltaFadeOutValue * Time::fixedStep();
    Paint();
}
void PlayerFadeOut::FadeOutEnd() {
    if (!isCanFadeout) return;
    curAlpha = 1;
    Paint();
    for (auto& material : materials) {
        material->shader(normalShader);
        material->renderQueue(-1);
    }
    isCanFadeout = false;
}
void PlayerFadeOut::Paint() {
    for (auto& material : materials) {
        Color c = material->color();
        material->color({c.r, c.g, c.b, curAlpha});
    }
}

// ---- the figure ----------------------------------------------------------------------------------------------------------------

void PlayerAnimator::Become(const std::string& state) {
    if (!animator->CurrentState().IsName(state)) animator->SetTrigger(state);
}
void PlayerAnimator::OnGameEnd() {
    if (animator->CurrentState().IsName("Running")) animator->SetTrigger("Idle");
}

}
