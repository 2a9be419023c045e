#pragma once
#include "engine/draw/assets/material.h"
#include "engine/core/scene.h"

namespace engine {

enum class LightType { Spot, Directional, Point };
enum class LightShadows { None, Hard, Soft };

class Light : public Component {
public:
    LightType lightType = LightType::Directional;
    Color color;
    float intensity = 1, range = 10, spotAngle = 30;
    LightShadows shadows = LightShadows::Soft;  // only the sun casts any
    float shadowStrength = 1;
    int shadowResolution = -1;  // −1: as the quality settings say
    struct BakingOutput {
        bool baked = false;
        int bakeType = 0, mixedLightingMode = 0, probeOcclusionLight = 0, occlusionMaskChannel = 0;
    } bakingOutput;  // stored only

    void OnEnable() override;
    void OnDisable() override;
    static const List<Ref<Light>>& Active();  // all that are switched on, oldest first
    static Ref<Light> Sun();                  // the first directional one of them
    static bool WantsDark();                  // one was put out, by itself, and what it stands on is still there
};

// Light that was worked out in advance, for the renderers that name one of these: its color replaces the ambient light.
struct Lightmap {
    Ref<Texture> color, direction, shadowMask;  // the others are only stored
};
struct Lightmaps {
    List<Lightmap> maps;
    bool directional = false;
    static Lightmaps current;
};

enum class AmbientMode { Skybox, Trilight, Flat = 3, Custom };
enum class FogMode { Linear = 1, Exponential, ExponentialSquared };

// Stored values: each reads back exactly, and none changes another.
struct RenderSettings {
    static AmbientMode ambientMode;
    static Color ambientLight, ambientEquatorColor, ambientGroundColor;  // ambientLight is also the sky's colour
    static float ambientIntensity;
    static bool fog;
    static FogMode fogMode;
    static Color fogColor;
    static float fogDensity, fogStartDistance, fogEndDistance;
    static Ref<Material> skybox;
    static Ref<Light> sun;
    static float reflectionIntensity;
    static int defaultReflectionMode, defaultReflectionResolution, reflectionBounces;
    static Ref<Texture> customReflection;
    static Color subtractiveShadowColor;
    static float haloStrength, flareStrength, flareFadeSpeed;
};

enum class ShadowQuality { Disable, HardOnly, All };
enum class ShadowResolution { Low, Medium, High, VeryHigh };

struct QualitySettings {
    static int level, antiAliasing, vSyncCount, pixelLightCount, shadowCascades, shadowmaskMode;
    static float shadowDistance;
    static ShadowQuality shadows;
    static ShadowResolution shadowResolution;
};

}
