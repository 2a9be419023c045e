#pragma once
#include "engine/draw/assets/material.h"

// Beside a camera; each steps over its finished picture. The drawing knows no programs for effects: of a material it shows colour and
// grey, and the rest of what they set is for those who read it back.
namespace trelm {
using namespace engine;

class ImageEffect : public Component {
public:
    Ref<Material> material;  // without one the picture stays

    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

protected:
    virtual void Configure() {}  // before each picture
};

// Lets what is bright glow. Its material's passes: 0 picks the bright, 1 halves, 2 doubles, 3 lays it over the picture.
class FastBloom : public ImageEffect {
public:
    bool SetBloomIterations = false;  // else they follow from the screen's size
    int BloomIterations = 5;
    float BloomDiffusion = 1;
    Color BloomColor;
    float BloomAmount = 1, BloomThreshold = 1, BloomSoftness = 0;

    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
    int Iterations(int width, int height) const;
};

// Darkens corners. Its material's passes: 0 finds them, 1 blurs, 2 lays it over the picture.
class FastSSAO : public ImageEffect {
public:
    float Intensity = 1, BlurAmount = 1, Radius = 1, Area = 1;
    bool FastMode = false;

    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};

}
