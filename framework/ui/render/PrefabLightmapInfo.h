#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lighting.h"
#include "engine/draw/renderer.h"

// Lightmaps that were baked for a template. While this is enabled they join the scene's, and the template's renderers use them.
class PrefabLightmapInfo : public engine::Component {
public:
    struct RendererInfo {
        engine::Ref<engine::Renderer> renderer;
        int lightmapIndex = 0;  // into lightmapBakingSet
        engine::Vector4 lightmapOffsetScale;
    };
    struct LightmapDataBaked {
        engine::Ref<engine::Texture> lightmapColor, lightmapDir, shadowMask;
        int runtimeLightmapIdx = -1;  // into the scene's
    };
    struct LightBakingOutputBaked {
        engine::Ref<engine::Light> light;
        int lightmapBaketype = 0, mixedLightingMode = 0;
    };

    engine::List<RendererInfo> rendererSet;
    engine::List<LightmapDataBaked> lightmapBakingSet;
    engine::List<LightBakingOutputBaked> lightBakingSet;
    bool hasApplyLightmapData = false;

    // What the baking tool keeps here.
    engine::Ref<engine::Object> lightingSettingsObj;
    std::string lightingDataPath;
    static inline int prefabBakeVersion = 1;

    void OnEnable() override;
    void OnDisable() override;
    void InitPrefabLightmap();
    void ApplyLightmapData();
    void RemoveLightmapData();
    static void ApplyRendererInfo(const engine::List<RendererInfo>& rendererInfoSet,
                                  const engine::List<LightmapDataBaked>& lightmapBakingSet,
                                  const engine::List<LightBakingOutputBaked>& lightsInfo);

private:
    void OnSceneLoaded(engine::Ref<engine::Scene>) { InitPrefabLightmap(); }
};

namespace CustomMaterialProperty {

struct FloatValue {
    std::string propertyName;
    float value = 0;
    void SetValue(engine::ShaderValues& values) const { values.SetFloat(propertyName, value); }  // a material or a block
};

}

// Gives the object's renderer some values of its own.
class MaterialPropertyHelper : public engine::Component {
public:
    engine::List<CustomMaterialProperty::FloatValue> propertySet;
    void SetFloatValue(const std::string& name, float value);  // applied when it is next enabled
    void OnEnable() override;
    void OnDisable() override;
};

struct RTTData {
    engine::Ref<engine::RenderTexture> renderTexture;
    void Destroy();  // gives it back
};

// Pictures of what a camera sees, by name.
class RenderObjectTool {
public:
    static std::shared_ptr<RenderObjectTool> Instance();
    // The object doesn't matter: the camera shows what it sees.
    engine::Ref<engine::RenderTexture> RenderGameObject(engine::Ref<engine::SceneObject> object, const std::string& rttName, int width,
                                                        int height, engine::Ref<engine::Camera> renderCamera);
    void ReleaseRenderTexture(const std::string& rttName);

private:
    std::map<std::string, RTTData> cachedRenderer;
};
