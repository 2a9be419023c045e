#pragma once
#include "engine/draw/renderer.h"
#include "minigames/kits/shell_a/Copy.h"

// Images that stay behind a figure as it slides.
namespace shella {

// Keeps images of what it stands on for a moment, ever fainter. Every copy carries it.
class GhostEffect : public Component {
public:
    Ref<Material> m_GhostMaterial;

    void CreateGhostEffectObject(Color color, float alpha, float fadeoutTime);
    void OnEnable() override;
    void Update() override;

private:
    struct Part {
        Ref<Mesh> mesh;
        Matrix4 matrix;
    };
    struct GhostObject {
        List<Part> meshInfoList;
        Color color;
        float originAlpha = 0, totalTime = 0, remainingTime = 0;
    };
    List<GhostObject> m_GhostShadowList;
};

// Leaves them while the game's figure slides.
class Ghost : public Component {
public:
    int createTime = 2;  // frames from one to the next
    float alpha = 0.5f, fadeoutTime = 0.2f;

    void Update() override;

protected:
    virtual bool Slides() const = 0;

private:
    int time = 0;
};

}
