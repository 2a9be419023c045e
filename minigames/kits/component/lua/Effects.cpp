#include "minigames/kits/component/lua/Effects.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"

DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::FXAA, trelm::ImageEffect) { FIELDS(Sharpness, Threshold) }
DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::SetCameraDepth, engine::Component) { FIELDS(RenderDepth, depthTextureMode) }
DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::FogImageEffect, trelm::ImageEffect) {
    FIELDS(useDistance, distanceGradient, near, far, distanceFogIntensity, useDistanceFogOnSky)
    FIELDS(useHeight, heightGradient, low, high, heightFogIntensity, useHeightFogOnSky, distanceHeightBlend)
    METHODS(UpdateShader)
}
DESCRIBE(DezoroRevo::lib_Belmoran::ImageEffects::OutlineImageEffect, trelm::ImageEffect) {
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

SharedRef<ClipWithRootMotion> TrelmClipTransition::GetByName(const std::string& clipName) const {
    const auto found = clipDict.find(clipName);
    return found == clipDict.end() ? nullptr : found->second;
}

}

}
