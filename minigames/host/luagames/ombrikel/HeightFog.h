#pragma once
#include "engine/draw/camera.h"

namespace tqombrikel {
using namespace engine;

enum class FogMode { Multiple, Additive };

// What the battlefield's shaders read, under these very names.
struct FogData {
    bool _FogEnabled = false;
    float _FogIntensity = 0;
    Color _FogStartColor, _FogEndColor;
    float _HeightFogIntensity = 1, _HeightFogStart = 0, _HeightFogEnd = 100, _HeightFogFalloff = 1;
    float _DistanceFogIntensity = 1, _DistanceFogStart = 0, _DistanceFogEnd = 120, _DistanceFogFalloff = 1;
    float _DirectionalIntensity = 1;
    Color _DirectionalColor{1, 0.8f, 0.8f, 1};
    float _DirectionalFalloff = 1;
    float _NoiseIntensity = 1, _NoiseMin = 0, _NoiseMax = 1, _NoiseScale = 10;
    Vector2 _NoiseSpeed{0.1f, 0.1f};
    float _NoiseDistanceEnd = 80;
    FogMode _FogMode = FogMode::Multiple;
};

// The same names as values, for scripts.
#define FOG_PARAMS                                                                                                                    \
    _FogEnabled, _FogIntensity, _FogStartColor, _FogEndColor, _HeightFogIntensity, _HeightFogStart, _HeightFogEnd, _HeightFogFalloff, \
        _DistanceFogIntensity, _DistanceFogStart, _DistanceFogEnd, _DistanceFogFalloff, _DirectionalIntensity, _DirectionalColor,     \
        _DirectionalFalloff, _NoiseIntensity, _NoiseMin, _NoiseMax, _NoiseScale, _NoiseSpeed, _NoiseDistanceEnd, _FogMode
struct FogShaderParams {
#define FOG_PARAM(NAME) static inline std::string NAME = #NAME;
    ENGINE_EACH(FOG_PARAM, FOG_PARAMS)
#undef FOG_PARAM
};

// Publishes the fog's settings after every camera's picture. They stay when it goes.
class EngineHeightFog : public Component {
public:
    static Ref<EngineHeightFog> Instance;
    FogData m_fogData;

    void EnableFog(bool enable);
    void Awake() override { Instance = Ref(this); }
    void OnEnable() override { Camera::afterRender.Add({this, &EngineHeightFog::Publish}); }
    void OnDisable() override { Camera::afterRender.Remove({this, &EngineHeightFog::Publish}); }

private:
    void Publish(Ref<Camera>);
};

// Sees to it that a camera draws a depth texture.
class EnableDepthBuffer : public Component {
public:
    Ref<Camera> m_camera;
    void Start() override;
};

}
