#pragma once
#include "engine/animation/state-view.h"
#include "engine/math/gradient.h"
#include "minigames/kits/component/ImageEffects.h"
#include "minigames/kits/component/lua/Library.h"

// Components that scripted games put on their objects and tune from Lua.
namespace DezoroRevo::lib_Belmoran {

namespace ImageEffects {

class FogImageEffect : public AfterOpaque<ImageEffect> {
public:
    bool useDistance = true;
    Gradient distanceGradient;
    float near = 0, far = 100, distanceFogIntensity = 1;
    bool useDistanceFogOnSky = false, useHeight = false;
    Gradient heightGradient;
    float low = 0, high = 10, heightFogIntensity = 1;
    bool useHeightFogOnSky = false;
    float distanceHeightBlend = 0.5f;

    void UpdateShader();  // after a change
    void Start() override { UpdateShader(); }
};

class OutlineImageEffect : public AfterOpaque<ImageEffect> {
public:
    Color edgeColor, edgeNormalColor;
    bool iScaleWithResolusion = true;
    float thickness = 1, thickness2 = 1;  // as given, and for this screen
    bool useDepth = true, useNormals = false;
    float minDepthThreshold = 0, maxDepthThreshold = 0.25f, minNormalsThreshold = 0, maxNormalsThreshold = 0.25f;

    void UpdateShader();  // after a change
    void Start() override { UpdateShader(); }
};

class FXAA : public AfterAll<ImageEffect> {
public:
    float Sharpness = 4, Threshold = 0.2f;

protected:
    void Configure() override;
};

class SetCameraDepth : public Component {
public:
    bool RenderDepth = true;
    int depthTextureMode = 0;  // otherwise

    void OnEnable() override;
};

}

// Lets a material's texture slide by. Whoever else uses the material sees it too, until this is switched off.
class UvScroller : public Component {
public:
    Ref<Material> targetMaterial;
    float speedX = 0, speedY = 0;  // textures a second
    Vector2 offset, initOffset;

    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    bool started = false;
};

namespace Helper {

// An animation's state in plain fields: a script reads what SyncFrom has fetched, and SyncTo carries out its changes.
class AnimStateSync {
public:
    Ref<AnimationStateView> animState;
    float Speed = 0, NormalizedTime = 0, Time = 0, Duration = 0;
    bool IsActive = false, IsStopped = false, IsPlaying = false;
    float paraFloat1 = 0, paraFloat2 = 0, paraFloat3 = 0;

    void SyncFrom();
    void SyncTo();
};

class SyncParameterMono : public Component {
public:
    SharedRef<AnimStateSync> sync;
    bool autoUpdate = false, autoLateUpdate = true;

    void Update() override;
    void LateUpdate() override;
};

struct ClipWithRootMotion {
    ClipTransition clip;
    Vector3 localPosition, localEulerAngles;
};
class TrelmClipTransition : public Component {
public:
    UDictionary<std::string, SharedRef<ClipWithRootMotion>> clipDict;
    SharedRef<ClipWithRootMotion> GetByName(const std::string& clipName) const;
};
class TrelmITransition : public Component {
public:
    ClipTransition transition;
};
class TrelmListRefer : public Component {
public:
    List<Ref<Object>> refers;
};

}

}
