#include "minigames/games/races_and_runners/zelvorin/level/Environment.h"
#include "engine/animation/tween.h"
#include "engine/ui/input.h"

DESCRIBE(ZelvorinEnter::MaterialInfo) { FIELDS(albedo, emissionColor) }
DESCRIBE(ZelvorinEnter::LightInfo) { FIELDS(lightColor, lightIntensity) }
DESCRIBE(ZelvorinEnter::EnvSet) { FIELDS(fogColor, skyBoxMaterialInfo, lightComponentInfo, jumpBoardMaterialInfo) }
DESCRIBE(ZelvorinEnter::EnvironmentMgr, engine::Component) {
    FIELDS(listEnvSet, skyBoxMaterial, jumpBoardMaterial, bigJumpMaterial, accelerateMaterial, mainLight, offsetSpeed)
    STATE(currentEnvIndex)
    STATICS(Instance)
    METHODS(SetEnvironment, SetNextEnvironment)
}
DESCRIBE(ZelvorinEnter::XXXInfo) { FIELDS(_AtmosphereThickness, _SkyTint, _GroundColor, _Exposure) }
DESCRIBE(ZelvorinEnter::Set) {
    FIELDS(lightColor, intensity, shadowStrength, ambientColor, fogColor, fogStart, fogEnd, skyMatiral, springUpMatiral, pointColor)
    FIELDS(pointIntensity)
}
DESCRIBE(ZelvorinEnter::TestEnvironment, engine::Component) {
    FIELDS(light, pointLight, listEnvSet, skyBoxMaterial, springUpMat, durat)
    STATE(isLoop, currentEnvIndex, loopCD)
    STATICS(Instance)
    METHODS(InitSetEnvironment, SetTweenEnvironment, StartLoopEnvironment, EndLoopEnvironment, LoopEnvironment)
}

namespace ZelvorinEnter {
using R = RenderSettings;

// Moves a value there, at once or in so many seconds. It ends with its owner.
template<class T> static void BlendTo(Component* owner, T& value, T end, float seconds) {
    if (seconds <= 0) value = end;
    else Tweens::Value([&value] { return value; }, [&value](T v) { value = v; }, end, seconds, Ref<Object>(owner));
}
static void BlendTo(Component* owner, Ref<Material> material, const char* property, Color end, float seconds) {
    if (!material) return;
    auto set = [material, property](Color c) { *property ? material->SetColor(property, c) : material->color(c); };
    if (seconds <= 0) set(end);
    else Tweens::Value([=] { return *property ? material->GetColor(property) : material->color(); }, set, end, seconds, Ref<Object>(owner));
}

void EnvironmentMgr::SetEnvironment(int iEnvIndex, float duration) {
    if (!mainLight) mainLight = Light::Sun();
    const EnvSet& set = listEnvSet[iEnvIndex];
    ++currentEnvIndex;
    BlendTo(this, R::fogColor, set.fogColor, duration);
    BlendTo(this, skyBoxMaterial, "", set.skyBoxMaterialInfo.albedo, duration);
    BlendTo(this, skyBoxMaterial, "_GroundColor", set.skyBoxMaterialInfo.emissionColor, duration);
    if (mainLight) {
        BlendTo(this, mainLight->color, set.lightComponentInfo.lightColor, duration);
        BlendTo(this, mainLight->intensity, set.lightComponentInfo.lightIntensity, duration);
    }
    BlendTo(this, jumpBoardMaterial, "", set.jumpBoardMaterialInfo.albedo, duration);
    BlendTo(this, jumpBoardMaterial, "_EmissionColor", set.jumpBoardMaterialInfo.emissionColor, duration);
}

void EnvironmentMgr::Update() {
    bigJumpoffset_Y += Time::frameTime();
    accelerateOffset_Y += Time::frameTime() * offsetSpeed;
    if (bigJumpMaterial) bigJumpMaterial->mainTextureOffset({0, -bigJumpoffset_Y});
    if (accelerateMaterial) accelerateMaterial->mainTextureOffset({0, -accelerateOffset_Y});
    if (Input::KeyDown(Key::L)) SetNextEnvironment();
}

void TestEnvironment::SetTweenEnvironment(int iEnvIndex, float duration) {
    ++currentEnvIndex;
    Blend(iEnvIndex, duration);
}

void TestEnvironment::Blend(int iEnvIndex, float duration) {
    if (!light) light = Light::Sun();
    const Set& set = listEnvSet[iEnvIndex];
    if (light) {
        BlendTo(this, light->color, set.lightColor, duration);
        BlendTo(this, light->intensity, set.intensity, duration);
        BlendTo(this, light->shadowStrength, set.shadowStrength, duration);
    }
    BlendTo(this, R::ambientLight, set.ambientColor, duration);
    BlendTo(this, R::fogColor, set.fogColor, duration);
    BlendTo(this, R::fogStartDistance, set.fogStart, duration);
    BlendTo(this, R::fogEndDistance, set.fogEnd, duration);
    BlendTo(this, skyBoxMaterial, "", set.skyMatiral._SkyTint, duration);
    BlendTo(this, skyBoxMaterial, "_GroundColor", set.skyMatiral._GroundColor, duration);
    if (skyBoxMaterial) {
        skyBoxMaterial->SetFloat("_AtmosphereThickness", set.skyMatiral._AtmosphereThickness);
        skyBoxMaterial->SetFloat("_Exposure", set.skyMatiral._Exposure);
        R::skybox = skyBoxMaterial;
    }
    BlendTo(this, springUpMat, "", set.springUpMatiral.albedo, duration);
    BlendTo(this, springUpMat, "_EmissionColor", set.springUpMatiral.emissionColor, duration);
    if (pointLight) {
        BlendTo(this, pointLight->color, set.pointColor, duration);
        BlendTo(this, pointLight->intensity, set.pointIntensity, duration);
    }
}

void TestEnvironment::LoopEnvironment() {
    if (!isLoop || listEnvSet.empty() || Time::gameTime() < loopCD) return;
    SetTweenEnvironment(currentEnvIndex % listEnvSet.count(), 5);
    loopCD = Time::gameTime() + durat;
}

void TestEnvironment::Update() {
    if (Input::KeyDown(Key::B)) {
        isLoop = true;
        loopCD = 0;
        durat = 5;
    }
}

}
