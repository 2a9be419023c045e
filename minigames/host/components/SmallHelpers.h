#pragma once
#include "engine/core/scene.h"
#include "engine/draw/assets/material.h"

namespace tq::MiniGameBase {
using namespace engine;

struct DezoroRevoTagObject {
    Ref<engine::Object> Object;
    std::string Tag;
};

// Gives objects their tags, then goes.
class DezoroRevoTag : public Component {
public:
    List<DezoroRevoTagObject> mObjects;

    void Awake() override;
};

// Smooths the edges of what its camera draws.
class FXAA : public Component {
public:
    Ref<Material> material;  // none: the picture stays as it is
    float Sharpness = 4, Threshold = 0.2f;

    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};

struct Log {
    static void Debug(const std::string& message);  // with the time since the step before
    static void Warning(const std::string& message) { LogWarning(message); }
    static void Error(const std::string& message) { LogError(message); }
};

}
