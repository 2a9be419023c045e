#pragma once
#include "engine/draw/lighting.h"
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

// The look of the world: sky, fog, light, and the pads that glow.
namespace ZelvorinEnter {

struct MaterialInfo {
    Color albedo, emissionColor;
};
struct LightInfo {
    Color lightColor;
    float lightIntensity = 1;
};
struct EnvSet {
    Color fogColor;
    MaterialInfo skyBoxMaterialInfo;  // above, and at the horizon
    LightInfo lightComponentInfo;
    MaterialInfo jumpBoardMaterialInfo;
};

// Blends from one set to the next whenever the main window opens, and when the arena's boss is dead. Lets the pads' pictures run.
class EnvironmentMgr : public WithInstance<EnvironmentMgr> {
public:
    List<EnvSet> listEnvSet;
    Ref<Material> skyBoxMaterial, jumpBoardMaterial, bigJumpMaterial, accelerateMaterial;
    Ref<Light> mainLight;
    int currentEnvIndex = 0;  // sets so far
    float offsetSpeed = 10;

    void SetEnvironment(int iEnvIndex, float duration);
    void SetNextEnvironment() { SetEnvironment(listEnvSet.empty() ? 0 : currentEnvIndex % listEnvSet.count(), 1); }
    void Start() override { SetNextEnvironment(); }
    void Update() override;

private:
    float bigJumpoffset_Y = 0, accelerateOffset_Y = 0;
};

struct XXXInfo {  // a procedural sky
    float _AtmosphereThickness = 1;
    Color _SkyTint, _GroundColor;
    float _Exposure = 1;
};
struct Set {
    Color lightColor;
    float intensity = 1, shadowStrength = 1;
    Color ambientColor, fogColor;
    float fogStart = 40, fogEnd = 160;
    XXXInfo skyMatiral;
    MaterialInfo springUpMatiral;
    Color pointColor;
    float pointIntensity = 0;
};

// Gives the level its first look; could change it on a timer, which nothing runs.
class TestEnvironment : public WithInstance<TestEnvironment> {
public:
    Ref<Light> light, pointLight;
    List<Set> listEnvSet;
    Ref<Material> skyBoxMaterial, springUpMat;
    bool isLoop = false;
    int currentEnvIndex = 0;
    float loopCD = 0, durat = 10;

    void InitSetEnvironment() { Blend(0, 0); }
    void SetTweenEnvironment(int iEnvIndex, float duration);
    void StartLoopEnvironment() {
        currentEnvIndex = 0;
        isLoop = true;
    }
    void EndLoopEnvironment() { isLoop = false; }
    void LoopEnvironment();
    void Update() override;

private:
    void Blend(int iEnvIndex, float duration);
};

}
