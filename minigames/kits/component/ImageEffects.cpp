#include "minigames/kits/component/ImageEffects.h"
#include "engine/draw/output/picture.h"

DESCRIBE(trelm::ImageEffect, engine::Component) { FIELDS(material) }
DESCRIBE(trelm::Bloom, trelm::ImageEffect) {
    FIELDS(SetBloomIterations, BloomIterations, BloomDiffusion, BloomColor, BloomAmount, BloomThreshold, BloomSoftness)
}
DESCRIBE(trelm::FastBloom, trelm::Bloom) {}
DESCRIBE(trelm::FastBloom_Opaque, trelm::Bloom) {}
DESCRIBE(trelm::Occlusion, trelm::ImageEffect) { FIELDS(Intensity, BlurAmount, Radius, Area, FastMode) }
DESCRIBE(trelm::FastSSAO, trelm::Occlusion) {}
DESCRIBE(trelm::FastSSAOO_Transparent, trelm::Occlusion) {}

namespace trelm {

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

void ImageEffect::Change(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (!material) return;
    Configure();
    Blit(from, to, material);
}

// ---- bloom -----------------------------------------------------------------------------------------------------------------------

int Bloom::Iterations(int width, int height) const {
    return SetBloomIterations ? Clamp(BloomIterations, 1, 16)  // no picture can be halved more often
                              : Clamp(FloorToInt(std::log2(float(std::max({width / 2, height / 2, 1}))) - 1), 1, 9);
}

void Bloom::Change(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (BloomDiffusion == 0 && BloomAmount == 0) return Blit(from, to);
    if (!material) return;
    Color color = BloomColor.linear();
    const float luminance = color.r * 0.2126f + color.g * 0.7152f + color.b * 0.0722f;
    color = luminance > 0 ? color * (1 / luminance) : Color::white;
    const float threshold = Color(BloomThreshold, 0, 0).linear().r, knee = threshold * BloomSoftness;
    material->SetFloat("_BlurAmount", Lerp(0.05f, 0.95f, BloomDiffusion));
    material->SetColor("_BloomColor", color * BloomAmount);
    material->SetVector("_BloomData", {threshold, threshold - knee, 2 * knee, 1 / (4 * knee + 0.0001f)});
    material->EnableKeyword("_USE_RGBM");  // the layer's textures have 8 bits

    Temporary pictures;
    List<Ref<RenderTexture>> down, up;
    int width = from->width(), height = from->height();
    for (int i = Iterations(width, height); i > 0; --i) {
        width /= 2;
        height /= 2;
        down.Add(pictures.Get(width, height));
        up.Add(pictures.Get(width, height));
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

void Occlusion::Change(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (!material) return;
    material->SetFloat("_Intensity", Intensity);
    material->SetFloat("_BlurAmount", BlurAmount);
    material->SetFloat("_Radius", Radius * 0.5f);
    material->SetFloat("_Area", Area + 0.1f);
    FastMode ? material->EnableKeyword("FAST") : material->DisableKeyword("FAST");
    Temporary pictures;
    const int width = from->width(), height = from->height();
    const auto full = pictures.Get(width, height), half = pictures.Get(width / 2, height / 2),
               quarter = pictures.Get(width / 4, height / 4);
    Blit(from, full, material, 0);
    Blit(full, half, material, 1);
    Blit(half, quarter, material, 1);
    material->SetTexture("_BlurTex", quarter);
    Blit(from, to, material, 2);
}

}
