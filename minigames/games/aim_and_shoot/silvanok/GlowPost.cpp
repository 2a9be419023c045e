#include "minigames/games/aim_and_shoot/silvanok/GlowPost.h"
#include "engine/core/engine.h"

using namespace engine;

DESCRIBE(Silvanok::GlowRenderer, Component) { FIELDS(color, scale) }
DESCRIBE(Silvanok::GlowPost, Component) {
    FIELDS(samplingIteration, glowStrength, glowWidth, glowAdd, useEngineDepthMode, postRenderColor, blur, add)
}

namespace Silvanok {

void GlowRenderer::OnEnable() {
    if (auto post = FindComponent<GlowPost>()) post->renderers.Add(Ref(this));
}
void GlowRenderer::OnDisable() {
    if (auto post = FindComponent<GlowPost>()) post->renderers.Remove(Ref(this));
}

void GlowPost::Init() {
    cam = GetComponent<Camera>();
    if (useEngineDepthMode) cam->depthTextureMode |= 1;
    blurMat = Material::Create(blur);
    addMat = Material::Create(add);
    colorTexture = RenderTexture::GetTemporary(cam->pixelWidth(), cam->pixelHeight());
    drawObjsCmd = CommandList::Create("绘制发光物体");
    AddGlowCommand();
    AddBlendGlowCommand();
}

void GlowPost::AddGlowCommand() {
    const std::string between = "_TempImage";
    const Ref<Texture> glow = colorTexture;
    blurCmd = CommandList::Create("模糊处理");
    blurCmd->GetTemporaryTarget(between, cam->pixelWidth(), cam->pixelHeight());
    for (int i = 0; i < samplingIteration; ++i) {
        float offset = 1 + float(i) * glowAdd;
        blurCmd->SetGlobalVector("_Dir", {0, offset, 0, 0});
        blurCmd->Blit(glow, between, blurMat);
        blurCmd->SetGlobalVector("_Dir", {offset, 0, 0, 0});
        blurCmd->Blit(between, glow, blurMat);
    }
    blurCmd->SetGlobalTexture("_AddTex", glow);
    blurCmd->AttachTo(cam);
}

void GlowPost::AddBlendGlowCommand() {
    blendCmd = CommandList::Create("叠加颜色");
    blendCmd->Blit(CommandList::CameraTarget(), CommandList::CameraTarget(), addMat);
    blendCmd->AttachTo(cam);
}

void GlowPost::SetProperties() {
    blurMat->SetInt("_SamplingIteration", samplingIteration);
    blurMat->SetFloat("_Width", glowWidth);
    blurMat->SetFloat("_Strength", glowStrength);
}

void GlowPost::DrawObjects() {
    drawObjsCmd->Release();
    drawObjsCmd->SetRenderTarget(Ref<Texture>(colorTexture));
    drawObjsCmd->ClearRenderTarget(true, true, Color::clear);
    for (auto& glowing : renderers) {
        if (!glowing || !glowing->activeAndEnabled()) continue;
        auto& material = glowing->colorMaterial;
        if (!material) material = Material::Create(postRenderColor);
        material->SetFloat("_Scale", glowing->scale);
        material->color(glowing->color);
        drawObjsCmd->DrawRenderer(glowing->meshRenderer, material, 0, 0);
    }
    drawObjsCmd->Execute();
}

void GlowPost::CleanUp() {
    blendCmd->Release();
    blurCmd->Release();
    RenderTexture::ReleaseTemporary(colorTexture);
    if (cam) CommandList::RemoveAll(*cam);
}

}
