#pragma once
#include "engine/draw/assets/material.h"

// Beside a camera; each is a step over its picture.
namespace trelm {
using namespace engine;

class ImageEffect : public Component {
public:
    Ref<Material> material;  // without one the picture stays

protected:
    virtual void Change(Ref<RenderTexture> from, Ref<RenderTexture> to);
    virtual void Configure() {}  // before each picture
};

// When an effect takes its step: once all is drawn, or before anything see-through is.
template<class Effect> class AfterAll : public Effect {
public:
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override { this->Change(from, to); }
};
template<class Effect> class AfterOpaque : public Effect {
public:
    void OnRenderOpaqueImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override { this->Change(from, to); }
};

// Lets what is bright glow. Its material's passes: 0 picks the bright, 1 halves, 2 doubles, 3 lays it over the picture.
class Bloom : public ImageEffect {
public:
    bool SetBloomIterations = false;  // else they follow from the picture's size
    int BloomIterations = 5;
    float BloomDiffusion = 1;
    Color BloomColor;
    float BloomAmount = 1, BloomThreshold = 1, BloomSoftness = 0;

    int Iterations(int width, int height) const;

protected:
    void Change(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};
class FastBloom : public AfterAll<Bloom> {};
class FastBloom_Opaque : public AfterOpaque<Bloom> {};

// Darkens corners. Its material's passes: 0 finds them, 1 blurs, 2 lays it over the picture.
class Occlusion : public ImageEffect {
public:
    float Intensity = 1, BlurAmount = 1, Radius = 1, Area = 1;
    bool FastMode = false;

protected:
    void Change(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};
class FastSSAO : public AfterOpaque<Occlusion> {};
class FastSSAOO_Transparent : public AfterAll<Occlusion> {};

}
