#pragma once
#include "engine/draw/renderer.h"
#include "minigames/kits/shell_a/Copy.h"

// Images that stay behind a figure as it slides.
namespace shella {

// Keeps images of what it stands on for a moment, ever fainter. Every copy carries it.
class GhostEffect : public Component {
public:
    Ref<Material> m_GhostMaterial;

    // The strengths are for a shader of the game's own. All that has no texture, or doesn't show it, becomes one mesh.
    void CreateGhostEffectObject(Color color, float fresnelStrength, float fresnelColorStrength, float alpha, float fadeoutTime,
                                 float mainTexStrength);
    void CleanUp() { m_GhostShadowList.clear(); }
    void OnEnable() override;
    void Update() override;

private:
    struct Part {
        Ref<Mesh> mesh;
        Matrix4 matrix;
        Ref<Material> material;
    };
    struct GhostObject {
        List<Part> meshInfoList;
        Color color;
        float fresnelStrength = 0, originFresnelColorStrength = 0, originAlpha = 0, originMainTexStrength = 0;
        float totalTime = 0, remainingTime = 0;
    };
    List<GhostObject> m_GhostShadowList;
    List<Ref<Mesh>> spare_;
};

// Leaves them while the game's figure slides.
class Ghost : public Component {
public:
    int createTime = 2;  // frames from one to the next
    float fresnelStrength = 0, fresnelColorStrength = 0, alpha = 0.5f, fadeoutTime = 0.2f, mainTexStrength = 0.5f;

    void Update() override;

protected:
    virtual bool Slides() const = 0;

private:
    int time = 0;
};

}
