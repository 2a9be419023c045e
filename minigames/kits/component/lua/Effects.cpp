#include "minigames/kits/component/lua/Effects.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"

#define EFFECT(Name, Base, ...) \
    DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::Name, Base) { __VA_OPT__(FIELDS(__VA_ARGS__)) }
#define IMAGE_EFFECT(Name, ...) EFFECT(Name, DezoroRevo::lib_Belmoran::ImageEffects::ImageEffect, __VA_ARGS__)
EFFECT(ImageEffect, engine::Component, material)
IMAGE_EFFECT(FastBloom, SetBloomIterations, BloomIterations, BloomDiffusion, BloomColor, BloomAmount, BloomThreshold, BloomSoftness)
EFFECT(FastBloom_Opaque, DezoroRevo::lib_Belmoran::ImageEffects::FastBloom)
IMAGE_EFFECT(FastSSAO, Intensity, BlurAmount, Radius, Area, FastMode)
EFFECT(FastSSAOO_Transparent, DezoroRevo::lib_Belmoran::ImageEffects::FastSSAO)
IMAGE_EFFECT(FXAA, Sharpness, Threshold)
EFFECT(SetCameraDepth, engine::Component, RenderDepth, depthTextureMode)
#undef IMAGE_EFFECT
#undef EFFECT
DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::FogImageEffect, DezoroRevo::lib_Belmoran::ImageEffects::ImageEffect) {
    FIELDS(useDistance, distanceGradient, near, far, distanceFogIntensity, useDistanceFogOnSky)
    FIELDS(useHeight, heightGradient, low, high, heightFogIntensity, useHeightFogOnSky, distanceHeightBlend)
    METHODS(UpdateShader)
}
DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::OutlineImageEffect, DezoroRevo::lib_Belmoran::ImageEffects::ImageEffect) {
    FIELDS(edgeColor, edgeNormalColor, iScaleWithResolusion, thickness, useDepth, useNormals)
    FIELDS(minDepthThreshold, maxDepthThreshold, minNormalsThreshold, maxNormalsThreshold)
    STATE(thickness2)
    METHODS(UpdateShader)
}
DESCRIBE(DezoroRevo::lib_Belmoran::UvScroller, engine::Component) {
    FIELDS(targetMaterial, speedX, speedY)
    STATE(offset, initOffset)
}
DESCRIBE(DezoroRevo::lib_Belmoran::Helper::AnimStateSync) {
    FIELDS(animState, Speed, NormalizedTime, Time, Duration, IsActive, IsStopped, IsPlaying, paraFloat1, paraFloat2, paraFloat3)
    METHODS(SyncFrom, SyncTo)
}
DESCRIBE(DezoroRevo::lib_Belmoran::Helper::SyncParameterMono, engine::Component) {
    FIELDS(autoUpdate, autoLateUpdate)
    STATE(sync)
}
DESCRIBE(DezoroRevo::lib_Belmoran::Helper::ClipWithRootMotion) { FIELDS(clip, localPosition, localEulerAngles) }
DESCRIBE(DezoroRevo::lib_Belmoran::Helper::TrelmClipTransition, engine::Component) {
    FIELDS(clipDict)
    METHODS(GetByName)
}
DESCRIBE(DezoroRevo::lib_Belmoran::Helper::TrelmITransition, engine::Component) { FIELDS(transition) }
DESCRIBE(DezoroRevo::lib_Belmoran::Helper::TrelmListRefer, engine::Component) { FIELDS(refers) }

namespace DezoroRevo::lib_Belmoran {
namespace ImageEffects {

static void SetKeyword(Material& material, const char* keyword, bool on) {
    on ? material.EnableKeyword(keyword) : material.DisableKeyword(keyword);
}

// Pictures that go back to where they came from at the scope's end.
class Temporary {
public:
    Ref<RenderTexture> Get(int width, int height) {
        return all_.emplace_back(RenderTexture::GetTemporary(std::max(1, width), std::max(1, height)));
    }
    ~Temporary() {
        for (auto& picture : all_) RenderTexture::ReleaseTemporary(picture);
    }

private:
    List<Ref<RenderTexture>> all_;
};

void ImageEffect::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (!material) return;
    Configure();
    Blit(from, to, material);
}

// ---- bloom -----------------------------------------------------------------------------------------------------------------------

int FastBloom::Iterations(int width, int height) const {
    return SetBloomIterations ? Clamp(BloomIterations, 1, 16)  // no picture can be halved more often
                              : Clamp(FloorToInt(std::log2(float(std::max(width / 2, height / 2))) - 1), 1, 9);
}

void FastBloom::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (BloomDiffusion == 0 && BloomAmount == 0) return Blit(from, to);
    if (!material) return;
    Color color = BloomColor.linear();
    const float luminance = color.r * 0.2126f + color.g * 0.7152f + color.b * 0.0722f;
    color = luminance > 0 ? color * (1 / luminance) : Color::white;
    const float threshold = Color(BloomThreshold, 0, 0).linear().r, knee = threshold * BloomSoftness;
    material->SetFloat("_BlurAmount", Lerp(0.05f, 0.95f, BloomDiffusion));
    material->SetColor("_BloomColor", color * BloomAmount);
    material->SetVector("_BloomData", {threshold, threshold - knee, 2 * knee, 1 / (4 * knee + 0.0001f)});
    material->DisableKeyword("_USE_RGBM");

    Temporary pictures;
    List<Ref<RenderTexture>> down, up;
    int width = Screen::width, height = Screen::height;
    for (int i = Iterations(width, height); i > 0; --i) {
        width /= 2, height /= 2;
        down.Add(pictures.Get(width, height)), up.Add(pictures.Get(width, height));
    }
    const int last = down.count() - 1;
    Blit(from, down[0], material, 0);
    for (int i = 0; i < last; ++i) Blit(down[i], down[i + 1], material, 1);
    for (int i = last - 1; i >= 0; --i) {
        material->SetTexture("_BloomTex", i == last - 1 ? down[last] : up[i + 1]);
        Blit(down[i], up[i], material, 2);
    }
    material->SetTexture("_BloomTex", last > 0 ? up[0] : down[0]);
    Blit(from, to, material, 3);
}

// ---- shadows in corners ----------------------------------------------------------------------------------------------------------

void FastSSAO::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (!material) return;
    material->SetFloat("_Intensity", Intensity);
    material->SetFloat("_BlurAmount", BlurAmount);
    material->SetFloat("_Radius", Radius * 0.5f);
    material->SetFloat("_Area", Area + 0.1f);
    SetKeyword(*material, "FAST", FastMode);
    Temporary pictures;
    const int width = Screen::width, height = Screen::height;
    const auto full = pictures.Get(width, height), half = pictures.Get(width / 2, height / 2),
               quarter = pictures.Get(width / 4, height / 4);
    Blit(from, full, material, 0);
    Blit(full, half, material, 1);
    Blit(half, quarter, material, 1);
    material->SetTexture("_BlurTex", quarter);
    Blit(from, to, material, 2);
}

// ---- fog, outlines, edges --------------------------------------------------------------------------------------------------------

static Ref<Texture> TableOf(const Gradient& gradient) {
    constexpr int width = 256;
    auto table = Texture::Create(width, 1);
    for (int i = 0; i < width; ++i) table->SetPixel(i, 0, gradient.Evaluate(float(i) / (width - 1)));
    table->Apply();
    return table;
}

void FogImageEffect::UpdateShader() {
    if (!material) return;
    material->SetTexture("_DistanceLUT", TableOf(distanceGradient));
    material->SetFloat("_Near", near);
    material->SetFloat("_Far", far);
    material->SetFloat("_UseDistanceFog", useDistance);
    material->SetFloat("_UseDistanceFogOnSky", useDistanceFogOnSky);
    material->SetFloat("_DistanceFogIntensity", distanceFogIntensity);
    material->SetTexture("_HeightLUT", TableOf(heightGradient));
    material->SetFloat("_LowWorldY", low);
    material->SetFloat("_HighWorldY", high);
    material->SetFloat("_UseHeightFog", useHeight);
    material->SetFloat("_UseHeightFogOnSky", useHeightFogOnSky);
    material->SetFloat("_HeightFogIntensity", heightFogIntensity);
    material->SetFloat("_DistanceHeightBlend", distanceHeightBlend);
}

void OutlineImageEffect::UpdateShader() {
    if (!material) return;
    SetKeyword(*material, "OUTLINE_USE_DEPTH", useDepth);
    SetKeyword(*material, "OUTLINE_USE_NORMALS", useNormals);
    material->SetColor("_EdgeColor", edgeColor);
    material->SetColor("_EdgeNormalColor", edgeNormalColor);
    thickness2 = std::max(1.f, thickness * float(Screen::height) / 1280);
    material->SetFloat("_Thickness", iScaleWithResolusion ? thickness2 : thickness);
    material->SetVector("_DepthThresholds", {minDepthThreshold * 0.001f, maxDepthThreshold * 0.001f, 0, 0});
    material->SetVector("_NormalsThresholds", {minNormalsThreshold, maxNormalsThreshold, 0, 0});
}

void FXAA::Configure() {
    material->SetFloat("_Sharpness", Sharpness);
    material->SetFloat("_Threshold", Threshold);
}

void SetCameraDepth::OnEnable() {
    constexpr int depth = 1;
    const auto camera = GetComponent<Camera>();
    camera->depthTextureMode = RenderDepth ? camera->depthTextureMode | depth : depthTextureMode;
}

}

// ---- textures that slide ---------------------------------------------------------------------------------------------------------

void UvScroller::Start() {
    offset = initOffset = targetMaterial->mainTextureOffset();
    started = true;
}
void UvScroller::Update() {
    offset += Vector2(speedX, speedY) * Time::frameTime();
    targetMaterial->mainTextureOffset(offset);
}
void UvScroller::OnDisable() {
    if (started && targetMaterial) targetMaterial->mainTextureOffset(initOffset);
}

// ---- animations ------------------------------------------------------------------------------------------------------------------

namespace Helper {

void AnimStateSync::SyncFrom() {
    if (!animState) return;
    Speed = animState->speed();
    IsActive = animState->isActive();
    IsStopped = animState->isStopped();
    IsPlaying = animState->isPlaying();
    NormalizedTime = animState->normalizedTime();
    Duration = animState->duration();
    Time = animState->time();
    if (!animState->parameters.empty()) paraFloat1 = animState->parameter().x;
    if (animState->parameters.count() > 1) paraFloat2 = animState->parameter().y;
}
void AnimStateSync::SyncTo() {
    if (!animState) return;
    animState->speed(Speed);
    if (!animState->parameters.empty()) animState->parameter({paraFloat1, paraFloat2});
}

void SyncParameterMono::Update() {
    if (autoUpdate && sync) sync->SyncFrom();
}
void SyncParameterMono::LateUpdate() {
    if (autoLateUpdate && sync) sync->SyncTo();
}

std::shared_ptr<ClipWithRootMotion> TrelmClipTransition::GetByName(const std::string& clipName) const {
    const auto found = clipDict.find(clipName);
    return found == clipDict.end() ? nullptr : std::make_shared<ClipWithRootMotion>(found->second);
}

}

}
