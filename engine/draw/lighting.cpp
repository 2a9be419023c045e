#include "engine/draw/lighting.h"
#include "engine/core/begins-anew.h"

namespace engine {

Lightmaps Lightmaps::current;
static const BeginsAnew noLightmaps(Lightmaps::current);

DESCRIBE(LightType) { VALUES(Spot, Directional, Point) }
DESCRIBE(LightShadows) { VALUES(None, Hard, Soft) }
DESCRIBE(AmbientMode) { VALUES(Skybox, Trilight, Flat, Custom) }
DESCRIBE(FogMode) { VALUES(Linear, Exponential, ExponentialSquared) }
DESCRIBE(ShadowQuality) { VALUES(Disable, HardOnly, All) }
DESCRIBE(ShadowResolution) { VALUES(Low, Medium, High, VeryHigh) }
DESCRIBE(Light, Component) {
    FIELDS(lightType)
    FIELDS(color, intensity, range, spotAngle, shadows, shadowStrength, shadowResolution)
}

static List<Ref<Light>> lights;
static List<Ref<Light>> putOut;  // each by itself, not with what it stands on
void Light::OnEnable() {
    lights.push_back(Ref<Light>(this));
    putOut.Remove(Ref<Light>(this));
}
void Light::OnDisable() {
    lights.Remove(Ref<Light>(this));
    std::erase_if(putOut, [](auto& l) { return !l; });
    if (!enabled() || !object->activeSelf()) putOut.push_back(Ref<Light>(this));
}
const List<Ref<Light>>& Light::Active() { return lights; }

bool Light::WantsDark() {
    return std::ranges::any_of(putOut, [](auto& l) {
        const auto above = l ? l->transform->parent() : nullptr;
        return l && (!above || above->object->active());
    });
}

Ref<Light> Light::Sun() {
    for (auto& l : lights)
        if (l->lightType == LightType::Directional) return l;
    return {};
}

// Both classes of settings hold plain values: one list of them serves the description and the snapshot.
#define RENDER_SETTINGS                                                                                                         \
    ambientMode, ambientLight, ambientEquatorColor, ambientGroundColor, ambientIntensity, fog, fogMode, fogColor, fogDensity,   \
        fogStartDistance, fogEndDistance, skybox, sun, reflectionIntensity, defaultReflectionMode, defaultReflectionResolution, \
        reflectionBounces, customReflection, subtractiveShadowColor, haloStrength, flareStrength, flareFadeSpeed
#define QUALITY_SETTINGS \
    level, antiAliasing, vSyncCount, pixelLightCount, shadowCascades, shadowmaskMode, shadowDistance, shadows, shadowResolution

DESCRIBE(RenderSettings) { STATICS(RENDER_SETTINGS) }
DESCRIBE(QualitySettings) { STATICS(QUALITY_SETTINGS) }

AmbientMode RenderSettings::ambientMode = AmbientMode::Flat;
Color RenderSettings::ambientLight{0.5f, 0.52f, 0.56f}, RenderSettings::ambientEquatorColor{0.4f, 0.42f, 0.45f},
    RenderSettings::ambientGroundColor{0.3f, 0.28f, 0.26f};
float RenderSettings::ambientIntensity = 1;
bool RenderSettings::fog = false;
FogMode RenderSettings::fogMode = FogMode::ExponentialSquared;
Color RenderSettings::fogColor{0.5f, 0.5f, 0.5f};
float RenderSettings::fogDensity = 0.01f, RenderSettings::fogStartDistance = 0, RenderSettings::fogEndDistance = 300;
Ref<Material> RenderSettings::skybox;
Ref<Light> RenderSettings::sun;
float RenderSettings::reflectionIntensity = 1;
int RenderSettings::defaultReflectionMode = 0, RenderSettings::defaultReflectionResolution = 128, RenderSettings::reflectionBounces = 1;
Ref<Texture> RenderSettings::customReflection;
Color RenderSettings::subtractiveShadowColor{0.42f, 0.48f, 0.63f};
float RenderSettings::haloStrength = 0.5f, RenderSettings::flareStrength = 1, RenderSettings::flareFadeSpeed = 3;

int QualitySettings::level = 2, QualitySettings::antiAliasing = 4, QualitySettings::vSyncCount = 1, QualitySettings::pixelLightCount = 4,
    QualitySettings::shadowCascades = 1, QualitySettings::shadowmaskMode = 0;
float QualitySettings::shadowDistance = 60;
ShadowQuality QualitySettings::shadows = ShadowQuality::All;
ShadowResolution QualitySettings::shadowResolution = ShadowResolution::Medium;

template<class S> static Setting::Restore SaveAll() {
    std::vector<std::pair<const Field*, std::shared_ptr<Value>>> saved;
    for (auto& f : classOf<S>.Ready().fields) saved.emplace_back(&f, std::make_shared<Value>(*f.type, f.Address(nullptr)));
    return [saved] {
        for (auto& [f, v] : saved)
            if (f->type->copy) f->type->copy(f->Address(nullptr), v->data());
            else std::memcpy(f->Address(nullptr), v->data(), f->type->size);
    };
}
static const Setting scene(SaveAll<RenderSettings>), quality(SaveAll<QualitySettings>);

}
