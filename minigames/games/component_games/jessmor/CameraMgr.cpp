#include "minigames/games/component_games/jessmor/CameraMgr.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "minigames/kits/component/DelegateMgr.h"

DESCRIBE(DezoroRevo::Jessmor::FastBloom, engine::Component) {
    FIELDS(SetBloomIterations, BloomIterations, BloomDiffusion, BloomColor, BloomAmount, BloomThreshold, BloomSoftness, material)
}
DESCRIBE(DezoroRevo::Jessmor::FastSSAO, engine::Component) { FIELDS(Intensity, BlurAmount, Radius, Area, FastMode, material) }
DESCRIBE(DezoroRevo::Jessmor::CameraMgr, trelm::TrelmMonoSingleton) {
    FIELDS(mainCam, uiCam, fpsSsao1, fpsSsao2, fpsBloom1, fpsBloom2)
    METHODS(TranToLevel2, KillTween, Shake)
}

namespace DezoroRevo::Jessmor {

// ---- the camera ------------------------------------------------------------------------------------------------------------------

constexpr Vector3 OverPart{0, 10, -7.5f};
constexpr float PitchOverPart = 50, StraightDown = 90;

void CameraMgr::Awake() {
    hub()->mainCam(mainCam);
    hub()->uiCam = uiCam;
    initFieldOfView = mainCam->fieldOfView;
    WhenGameInited([this] { GetMgr<DelegateMgr>()->Sub<int>(this, {this, &CameraMgr::OnFrameRate}); });
}

void CameraMgr::OnFrameRate(int fps) {
    auto follow = [&](Ref<Component> effect, int offBelow, int onAbove, std::string name) {
        if (!effect || (effect->enabled() ? fps >= offBelow : fps <= onAbove)) return;
        effect->enabled(!effect->enabled());
        LogInfo(name + (effect->enabled() ? " on" : " off"));
    };
    follow(mainCam->GetComponent<FastSSAO>(), fpsSsao1, fpsSsao2, "fast ssao");
    follow(mainCam->GetComponent<FastBloom>(), fpsBloom1, fpsBloom2, "fastBloom");
}

Wait CameraMgr::MoveTo(Vector3 position, float pitch, float duration) {
    KillTween();
    t1 = Tweens::LocalMoveTo(mainCam->transform, position, duration);
    t2 = Tweens::LocalRotateTo(mainCam->transform, Quaternion::Euler({pitch, 0, 0}), duration);
    return Seconds(duration);
}

Routine CameraMgr::TranToLevel(Vector3 part, float duration) { co_await MoveTo(part + OverPart, PitchOverPart, duration); }
Routine CameraMgr::TranToStart(Vector3 start, float duration) { co_await MoveTo(start + Vector3::up * 3.5f, StraightDown, duration); }
Routine CameraMgr::TranToEnd(Vector3 end, float duration) { co_await MoveTo(end + Vector3::up * 10, StraightDown, duration); }

void CameraMgr::TranToLevel2(Vector3 part, float duration) {
    const Vector3 targetPos = part + OverPart;
    MoveTo(targetPos, PitchOverPart, std::abs(transform->position().y - targetPos.y) > 7 ? 0 : duration);
    const float wider = Screen::aspect() / 0.5625f;
    for (auto& camera : {mainCam, uiCam}) {
        if (!camera) continue;
        camera->fieldOfView = 30 / wider;
        Tweens::FieldOfViewTo(camera, initFieldOfView / wider, 1);
    }
}

void CameraMgr::Shake(float shakeDuration, float shakeAmount, float decreaseFactor) {
    StartRoutine(Shaking(shakeDuration, shakeAmount, decreaseFactor));
}

Routine CameraMgr::Shaking(float left, float amount, float decreaseFactor) {
    const auto root = mainCam->transform->parent();
    const Vector3 centre = root->localPosition();
    for (; left > 0; left -= Time::frameTime() * decreaseFactor) {
        root->localPosition(centre + Random::InsideUnitSphere() * amount);
        co_await NextFrame();
    }
    root->localPosition(centre);
}

// ---- image effects ---------------------------------------------------------------------------------------------------------------

static Ref<RenderTexture> ScreenHalved(int times) {
    return RenderTexture::GetTemporary(std::max(Screen::width >> times, 1), std::max(Screen::height >> times, 1));
}

int FastBloom::Levels() const {
    if (SetBloomIterations) return Clamp(BloomIterations, 1, 16);
    return Clamp(FloorToInt(std::log2(float(std::max({Screen::width / 2, Screen::height / 2, 1}))) - 1), 1, 9);
}

void FastBloom::SetValues() const {
    const Color light = BloomColor.linear();
    const float luminance = light.r * 0.2126f + light.g * 0.7152f + light.b * 0.0722f;
    const float threshold = Color(BloomThreshold, 0, 0).linear().r, knee = threshold * BloomSoftness;
    material->SetFloat("_BlurAmount", Lerp(0.05f, 0.95f, BloomDiffusion));
    material->SetColor("_BloomColor", (luminance > 0 ? light * (1 / luminance) : Color::white) * BloomAmount);
    material->SetVector("_BloomData", {threshold, threshold - knee, 2 * knee, 1 / (4 * knee + 0.0001f)});
    material->EnableKeyword("_USE_RGBM");  // the layer's textures have 8 bits
}

void FastBloom::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (BloomDiffusion == 0 && BloomAmount == 0) return Blit(from, to);
    SetValues();
    List<Ref<RenderTexture>> down, up;
    for (int i = 0; i < Levels(); ++i) {
        down.Add(ScreenHalved(i + 1)), up.Add(ScreenHalved(i + 1));
        Blit(i ? down[i - 1] : from, down[i], material, i ? 1 : 0);
    }
    material->SetTexture("_BloomTex", down.Last());
    for (int i = down.count() - 2; i >= 0; --i) {
        Blit(down[i], up[i], material, 2);
        material->SetTexture("_BloomTex", up[i]);
    }
    Blit(from, to, material, 3);
    for (int i = 0; i < down.count(); ++i) RenderTexture::ReleaseTemporary(down[i]), RenderTexture::ReleaseTemporary(up[i]);
}

void FastSSAO::Awake() { GetComponent<Camera>()->depthTextureMode |= 1; }

void FastSSAO::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    material->SetFloat("_Intensity", Intensity);
    material->SetFloat("_BlurAmount", BlurAmount);
    material->SetFloat("_Radius", Radius * 0.5f);
    material->SetFloat("_Area", Area + 0.1f);
    FastMode ? material->EnableKeyword("FAST") : material->DisableKeyword("FAST");
    const auto whole = ScreenHalved(0), half = ScreenHalved(1), quarter = ScreenHalved(2);
    Blit(from, whole, material, 0);
    Blit(whole, half, material, 1);
    Blit(half, quarter, material, 1);
    material->SetTexture("_BlurTex", quarter);
    Blit(from, to, material, 2);
    for (auto& texture : {half, whole, quarter}) RenderTexture::ReleaseTemporary(texture);
}

}
