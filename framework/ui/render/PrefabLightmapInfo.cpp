/*
 * Joins lightmaps baked for a template to the scene's list, sets float values on a renderer's
 * material, and renders a camera into textures kept by name. On enable and on scene load,
 * InitPrefabLightmap leads to ApplyLightmapData, which saves the scene's lightmaps, finds a place
 * for the baked ones and passes these places on through ApplyRendererInfo. RemoveLightmapData puts
 * the saved lightmaps back. The saved copy is static and shared by the components, while
 * hasApplyLightmapData belongs to one component. The texture tool works apart from this, on a map
 * held by a shared instance.
 */
#include "framework/ui/render/PrefabLightmapInfo.h"

#include "engine/core/begins-anew.h"
#include "engine/data/text.h"

using namespace engine;

DESCRIBE(PrefabLightmapInfo::RendererInfo) { FIELDS(renderer, lightmapIndex, lightmapOffsetScale) }
DESCRIBE(PrefabLightmapInfo::LightmapDataBaked) { FIELDS(lightmapColor, lightmapDir, shadowMask, runtimeLightmapIdx) }
DESCRIBE(PrefabLightmapInfo::LightBakingOutputBaked) { FIELDS(light, lightmapBaketype, mixedLightingMode) }
DESCRIBE(PrefabLightmapInfo, Component) {
    FIELDS(rendererSet, lightmapBakingSet, lightBakingSet, lightingSettingsObj, lightingDataPath)
    STATE(hasApplyLightmapData)
    STATICS(prefabBakeVersion)
    METHODS(InitPrefabLightmap, ApplyLightmapData, RemoveLightmapData, ApplyRendererInfo)
}
// SetValue is listed once for a material and once for a block; both lambdas end in the one member
// function, which takes either as ShaderValues.
DESCRIBE(CustomMaterialProperty::FloatValue) {
    FIELDS(propertyName, value)
    METHOD(SetValue, [](const Self& self, const Ref<Material>& material) { self.SetValue(*material); })
    METHOD(SetValue, [](const Self& self, PropertyBlock& block) { self.SetValue(block); })
}
DESCRIBE(MaterialPropertyHelper, Component) {
    FIELDS(propertySet)
    METHODS(SetFloatValue)
}
DESCRIBE(RenderObjectTool) {
    VIEWS(Instance)
    METHODS(RenderGameObject, ReleaseRenderTexture)
}

// The scene's own lightmaps, while templates have added theirs.
static std::optional<Lightmaps> orgSceneLightmapDatas;
static const BeginsAnew theLightmaps(orgSceneLightmapDatas);

void PrefabLightmapInfo::OnEnable() {
    InitPrefabLightmap();
    Scene::onLoaded.Add({this, &PrefabLightmapInfo::OnSceneLoaded});
}

void PrefabLightmapInfo::OnDisable() {
    RemoveLightmapData();
    Scene::onLoaded.Remove({this, &PrefabLightmapInfo::OnSceneLoaded});
}

void PrefabLightmapInfo::InitPrefabLightmap() {
    LogWarning(Fill("PrefabLightmapInfo enabled:{0},hasApplyLightmapData:{1}", enabled(), hasApplyLightmapData));
    enabled() ? ApplyLightmapData() : RemoveLightmapData();
}

// Does nothing when already applied, so enabling and a scene load may both call it. The flag is
// set at the very end; after an early return a later call tries again.
void PrefabLightmapInfo::ApplyLightmapData() {
    if (hasApplyLightmapData) return;
    if (rendererSet.empty()) return LogWarning("未生成烘焙数据，请点击 [烘焙 Prefab] 进行烘焙");
    auto& scene = Lightmaps::current;
    // Taken by the first template alone: for a later one the current list already holds added
    // maps.
    if (!orgSceneLightmapDatas) orgSceneLightmapDatas = scene;

    // The additions go into a copy. scene.maps stays as it was during the loop, and still is if
    // the method returns early.
    auto maps = scene.maps;
    bool directional = true;
    for (auto& baked : lightmapBakingSet) {
        // The test of map.color keeps an entry without a colour map from matching a scene slot
        // that has none either; it goes to the error branch instead.
        auto same = std::ranges::find_if(scene.maps, [&](auto& map) { return map.color && map.color == baked.lightmapColor; });
        if (same != scene.maps.end()) {
            baked.runtimeLightmapIdx = int(same - scene.maps.begin());
        } else if (!baked.lightmapColor) {
            LogError("PrefabLightmapInfo lightmapColor is null");
            continue;
        } else {
            LogWarning("PrefabLightmapInfo lightmapColor:" + baked.lightmapColor->name());
            // The count before Add is the index of the new map. With 3 maps in the scene, a baked
            // map already in slot 1 gets 1, and a new one gets 3.
            baked.runtimeLightmapIdx = maps.count();
            maps.Add({baked.lightmapColor, baked.lightmapDir, baked.shadowMask});
        }
        // One usable entry without a direction map turns this off for the whole scene. Entries
        // without a colour map have no say, as they have left the loop by now.
        directional = directional && baked.lightmapDir;
    }
    if (maps.empty()) return LogError("PrefabLightmapInfo lightmaps is empty, baked lightmap is empty");
    if (scene.maps.empty()) LogWarning("PrefabLightmapInfo lightmaps is empty");
    scene.maps = std::move(maps);
    scene.directional = directional;
    // Must follow the loop and the swap above: the indexes handed out here point into the new
    // list.
    ApplyRendererInfo(rendererSet, lightmapBakingSet, lightBakingSet);
    hasApplyLightmapData = true;
}

// Translates in two steps: a renderer's lightmapIndex selects a baked entry, whose
// runtimeLightmapIdx is the slot in the scene. Index 0 with a runtimeLightmapIdx of 3 puts the
// renderer on scene map 3.
void PrefabLightmapInfo::ApplyRendererInfo(const List<RendererInfo>& rendererInfoSet, const List<LightmapDataBaked>& lightmapBakingSet,
                                           const List<LightBakingOutputBaked>& lightsInfo) {
    LogWarning("PrefabLightmapInfo ApplyRendererInfo lightmap");
    for (auto& info : rendererInfoSet) {
        if (!info.renderer) continue;
        if (info.lightmapIndex < 0 || info.lightmapIndex >= lightmapBakingSet.count()) {
            LogError(
                Format("{} lightmapIndex:{} 越界, max count;{}", info.renderer->name(), info.lightmapIndex, lightmapBakingSet.count()));
            continue;
        }
        auto& baked = lightmapBakingSet[size_t(info.lightmapIndex)];
        // Still -1 when the entry was given no place in the scene.
        if (baked.runtimeLightmapIdx < 0) continue;
        info.renderer->lightmapIndex = baked.runtimeLightmapIdx;
        info.renderer->lightmapId = baked.lightmapColor ? baked.lightmapColor->instanceId() : 0;
        info.renderer->lightmapScaleOffset = info.lightmapOffsetScale;
    }
    // Lights need no lightmap index, so they are set even where renderers above were skipped.
    for (auto& info : lightsInfo)
        if (info.light) info.light->bakingOutput = {true, info.lightmapBaketype, info.mixedLightingMode, 0, 0};
}

void PrefabLightmapInfo::RemoveLightmapData() {
    LogWarning(Fill("PrefabLightmapInfo remove lightmap:{0},hasApplyLightmapData:{1}", enabled(), hasApplyLightmapData));
    if (!hasApplyLightmapData || rendererSet.empty()) return;
    // The exchange empties the saved copy, so the next template to apply its maps saves the scene
    // afresh.
    if (orgSceneLightmapDatas) Lightmaps::current = *std::exchange(orgSceneLightmapDatas, std::nullopt);
    hasApplyLightmapData = false;
}

// ---- values and pictures ---------------------------------------------------------------------------------------------------

void MaterialPropertyHelper::OnEnable() {
    if (auto renderer = GetComponent<Renderer>(); renderer && renderer->sharedMaterial())
        for (auto& property : propertySet) property.SetValue(*renderer->material());
}

void MaterialPropertyHelper::OnDisable() {
    if (auto renderer = GetComponent<Renderer>()) renderer->SetPropertyBlock({});
}

// Changes the first entry of that name or appends one, so names added this way stay unique.
void MaterialPropertyHelper::SetFloatValue(const std::string& name, float value) {
    for (auto& property : propertySet)
        if (property.propertyName == name) {
            property.value = value;
            return;
        }
    propertySet.Add({name, value});
}

static const Color transparentBlack(0, 0, 0, 0);

void RTTData::Destroy() {
    // The exchange leaves null behind, which makes a second call harmless and lets the map entry
    // take a new texture.
    if (renderTexture) RenderTexture::ReleaseTemporary(std::exchange(renderTexture, nullptr));
}

std::shared_ptr<RenderObjectTool> RenderObjectTool::Instance() {
    static const auto instance = std::make_shared<RenderObjectTool>();
    static const AtStage lightmapsEnded(Stage::Stopped, [] { instance->cachedRenderer.clear(); });
    return instance;
}

// The texture stays in the map under rttName, and a later call with the same name and size draws
// over it. Whoever still shows the earlier picture then sees the new one.
Ref<RenderTexture> RenderObjectTool::RenderGameObject(Ref<SceneObject>, const std::string& rttName, int width, int height,
                                                      Ref<Camera> renderCamera) {
    if (!renderCamera) {
        LogError("摄像机不能设置为空");
        return nullptr;
    }
    auto& entry = cachedRenderer[rttName];
    // A texture of 256 by 256 asked for again at 512 by 512 is given back here and created anew
    // below.
    if (entry.renderTexture && (entry.renderTexture->width() != width || entry.renderTexture->height() != height)) entry.Destroy();
    if (!entry.renderTexture) {
        entry.renderTexture = RenderTexture::GetTemporary(width, height, 24);
        entry.renderTexture->name(rttName);
    }
    auto texture = entry.renderTexture;
    texture->Clear(transparentBlack);
    // The camera may have a target of its own, so that is put back after the one rendering.
    auto before = std::exchange(renderCamera->targetTexture, texture);
    renderCamera->Render();
    renderCamera->targetTexture = before;
    return texture;
}

void RenderObjectTool::ReleaseRenderTexture(const std::string& rttName) {
    // Uses find, not the index operator, which would add an empty entry for an unknown name.
    auto found = cachedRenderer.find(rttName);
    if (found == cachedRenderer.end()) return;
    found->second.Destroy();
    cachedRenderer.erase(found);
}
