#pragma once
#include "engine/draw/output/commands.h"

namespace Silvanok {
using namespace engine;

// Makes its mesh glow.
class GlowRenderer : public Component {
public:
    Color color{1, 0, 0, 1};
    float scale = 1;
    Ref<MeshRenderer> meshRenderer;
    Ref<Material> colorMaterial;  // of its silhouette

    void Awake() override { meshRenderer = GetComponent<MeshRenderer>(); }
    void OnEnable() override;
    void OnDisable() override;
};

// On a camera: blurs the silhouettes of what glows, and adds them to the next picture.
class GlowPost : public Component {
public:
    int samplingIteration = 3;
    float glowStrength = 1, glowWidth = 3, glowAdd = 1;
    bool useEngineDepthMode = true;
    Ref<Shader> postRenderColor, blur, add;  // of the silhouettes, their blur, and what lays it over the picture
    List<Ref<GlowRenderer>> renderers;
    Ref<Material> blurMat, addMat;
    Ref<Camera> cam;
    Ref<CommandList> blurCmd, blendCmd, drawObjsCmd;
    Ref<RenderTexture> colorTexture;

    void OnEnable() override { Init(); }
    void Update() override { SetProperties(); }
    void OnPostRender() override { DrawObjects(); }
    void OnDisable() override { CleanUp(); }

private:
    void Init();
    void AddGlowCommand();
    void AddBlendGlowCommand();
    void SetProperties();
    void DrawObjects();
    void CleanUp();
};

}
