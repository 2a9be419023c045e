#include "framework/battle/cards/CardUtility.h"
#include "framework/battle/Authoring.h"

using namespace engine;

DESCRIBE(Dravo::Battle::CardUtility) {
    using Materials = Self::Materials;
    using Dravo::Battle::MaterialsByLayer;
    METHODS(GetMaxMinSortingOrder, SetupSortingOrderOffset, SetupSortingOrderOffsetForCombiner, SetupSortingLayerID,
            SetupSortingLayerIDForCombiner, SetupShadowStencil, SetupMaterialStencil, ClearStencil, SetupLayer, SetupLayerForSpriteMesh,
            SetLayerActive, SetLayerActiveForSpriteMesh, ChengeRenderQueue, ChangeMaterial, InstantiateMaterial, OpenRealTimeShadow,
            InstantiateShadow)
    OVERLOAD(SetupStencil, void(const Materials&, int, int, int))
    OVERLOAD(SetupStencil, void(const Ref<Renderer>&, int, int, Materials&))
    OVERLOAD(SetupStencil, void(const Self::Renderers&, int, int, Materials&))
    OVERLOAD(AddMaterial, void(int, const Ref<Material>&, MaterialsByLayer&))
    OVERLOAD(AddMaterial, void(int, const Materials&, MaterialsByLayer&))
}
DESCRIBE(Dravo::Battle::SkinnedSpriteReflection) {
    METHODS(GetSharedMaterial, SetSharedMaterial, GetSortingOrder, SetSortingOrder, GetSortingLayerID, SetSortingLayerID, GetColor,
            SetColor, GetCombined, SetCombined)
}
DESCRIBE(Dravo::Battle::SpriteCombinerReflection) { METHODS(GetSortingOrder, SetSortingOrder, GetSortingLayerID, SetSortingLayerID) }
DESCRIBE(Dravo::Battle::MaterialAsset, DataAsset) {
    FIELDS(m_MaterialList)
    STATE(m_MaterialMaps)
    METHODS(OnEnable, AddMatetialList, GetMatetialCount, GetMatetialByIndex, GetMatetialByName)
}
DESCRIBE(SkinnedMeshRendererHelper::OrderConfig) {
    FIELDS(mr, order)
    METHODS(ChangeOrder)
}
DESCRIBE(SkinnedMeshRendererHelper, Component) {
    FIELDS(list, select, Edit, SeqOrder)
    METHODS(FindAllMeshRenderer, ChangeRenderer, SeqSorter)
}

namespace Dravo::Battle {

void CardUtility::GetMaxMinSortingOrder(const Renderers& renderers, int min, int max, int& least, int& most) {
    least = min;
    most = max;
    REPLACEABLE_STATIC(GetMaxMinSortingOrder, renderers, min, max, least, most);
    for (auto& renderer : renderers) {
        least = std::min(least, renderer->sortingOrder);
        most = std::max(most, renderer->sortingOrder);
    }
}

void CardUtility::SetupSortingOrderOffset(const Renderers& renderers, int offset) {
    REPLACEABLE_STATIC(SetupSortingOrderOffset, renderers, offset);
    for (auto& renderer : renderers) renderer->sortingOrder += offset;
}

void CardUtility::SetupSortingOrderOffsetForCombiner(const List<Ref<Component>>& combiners, int offset) {
    REPLACEABLE_STATIC(SetupSortingOrderOffsetForCombiner, combiners, offset);
    for (auto& combiner : combiners) As<SpriteCombiner>(combiner)->sortingOrder += offset;
}

void CardUtility::SetupSortingLayerID(const Renderers& renderers, int layerID) {
    REPLACEABLE_STATIC(SetupSortingLayerID, renderers, layerID);
    for (auto& renderer : renderers) renderer->sortingLayerID(layerID);
}

void CardUtility::SetupSortingLayerIDForCombiner(const List<Ref<Component>>& combiners, int layerID) {
    REPLACEABLE_STATIC(SetupSortingLayerIDForCombiner, combiners, layerID);
    for (auto& combiner : combiners) As<SpriteCombiner>(combiner)->sortingLayerID = layerID;
}

void CardUtility::SetupStencil(const Renderers& renderers, int stencilID, int mask, Materials& materials) {
    REPLACEABLE_STATIC(SetupStencil, renderers, stencilID, mask, materials);
}

void CardUtility::SetupStencil(const Ref<Renderer>& renderer, int stencilID, int mask, Materials& materials) {
    REPLACEABLE_STATIC(SetupStencil, renderer, stencilID, mask, materials);
}

void CardUtility::SetupStencil(const Materials& materials, int stencilID, int compareFunction, int readMask) {
    REPLACEABLE_STATIC(SetupStencil, materials, stencilID, compareFunction, readMask);
}

void CardUtility::SetupShadowStencil(const Materials& materials, int stencilID) {
    REPLACEABLE_STATIC(SetupShadowStencil, materials, stencilID);
}

void CardUtility::SetupMaterialStencil(const Ref<Material>& mat, int value, int readValue, int writeValue, int compValue, int OpValue) {
    REPLACEABLE_STATIC(SetupMaterialStencil, mat, value, readValue, writeValue, compValue, OpValue);
    if (!mat) return;
    mat->SetInt("_Stencil", value);
    mat->SetInt("_StencilReadMask", readValue);
    mat->SetInt("_StencilWriteMask", writeValue);
    mat->SetInt("_StencilComp", compValue);
    mat->SetInt("_StencilOp", OpValue);
}

void CardUtility::ClearStencil(const Materials& materials) {
    REPLACEABLE_STATIC(ClearStencil, materials);
    for (auto& material : Materials(materials)) SetupMaterialStencil(material, 1, 0, 0, Stencil::Disabled, Stencil::Keep);
}

// By value: the hooks of what is switched may change the caller's list.
template<class T, class F> static void ShowEach(List<Ref<T>> parts, F shown) {
    for (auto& part : parts) part->object->SetActive(shown(*part));
}

void CardUtility::SetupLayer(const List<Ref<Component>>& components, int mask) {
    REPLACEABLE_STATIC(SetupLayer, components, mask);
    ShowEach(components, [&](Component& c) { return OnLayers(c, mask); });
}

void CardUtility::SetupLayerForSpriteMesh(const List<Ref<SkinnedSprite>>& sprites, int mask) {
    REPLACEABLE_STATIC(SetupLayerForSpriteMesh, sprites, mask);
    ShowEach(sprites, [&](SkinnedSprite& s) { return OnLayers(s, mask) && !s.combined; });
}

void CardUtility::SetLayerActive(const List<Ref<Component>>& components, int mask, bool enable) {
    REPLACEABLE_STATIC(SetLayerActive, components, mask, enable);
    ShowEach(components, [&](Component& c) { return OnLayers(c, mask) ? enable : c.object->activeSelf(); });
}

void CardUtility::SetLayerActiveForSpriteMesh(const List<Ref<SkinnedSprite>>& sprites, int mask, bool enable) {
    REPLACEABLE_STATIC(SetLayerActiveForSpriteMesh, sprites, mask, enable);
    ShowEach(sprites, [&](SkinnedSprite& s) { return OnLayers(s, mask) ? enable && !s.combined : s.object->activeSelf(); });
}

void CardUtility::ChengeRenderQueue(Materials& materials, int value) {
    REPLACEABLE_STATIC(ChengeRenderQueue, materials, value);
    for (auto& material : materials)
        if (material) material->renderQueue(value);
}

void CardUtility::ChangeMaterial(const Renderers& renderers, const Ref<Material>& material) {
    REPLACEABLE_STATIC(ChangeMaterial, renderers, material);
    for (auto& renderer : renderers) renderer->material(material);
}

void CardUtility::InstantiateMaterial(const Renderers& renderers, MaterialsByLayer& materials) {
    REPLACEABLE_STATIC(InstantiateMaterial, renderers, materials);
    std::map<int, Ref<Material>> temp;  // the sprites' copy for each layer
    for (auto& renderer : Renderers(renderers)) {
        const int layer = renderer->object->layer;
        const auto shared = renderer->sharedMaterial();
        if (As<SkinnedSprite>(renderer)) {
            if (!temp[layer] && shared) AddMaterial(layer, temp[layer] = shared->Copy(), materials);
            renderer->sharedMaterial(temp[layer]);
        } else if (!authoringPreview) AddMaterial(layer, renderer->materials(), materials);
        else if (shared) AddMaterial(layer, shared, materials);
    }
}

void CardUtility::AddMaterial(int layer, const Ref<Material>& mat, MaterialsByLayer& materials) {
    REPLACEABLE_STATIC(AddMaterial, layer, mat, materials);
    materials[layer].Add(mat);
}

void CardUtility::AddMaterial(int layer, const Materials& mats, MaterialsByLayer& materials) {
    REPLACEABLE_STATIC(AddMaterial, layer, mats, materials);
    materials[layer].AddRange(mats);
}

void CardUtility::OpenRealTimeShadow(const Renderers& renderers, bool enable) {
    REPLACEABLE_STATIC(OpenRealTimeShadow, renderers, enable);
    for (auto& renderer : renderers) renderer->receiveShadows = renderer->castShadows = enable;
}

void CardUtility::InstantiateShadow(const Renderers& renderers, Materials& materials) {
    REPLACEABLE_STATIC(InstantiateShadow, renderers, materials);
    Guarded("InstantiateShadow", [&] {
        for (auto& renderer : renderers)
            for (auto& material : renderer->materials())
                if (material->name().find("Shadow") != std::string::npos) materials.Add(material);
    });
}

using AnyObject = const Ref<Object>&;
Ref<Material> SkinnedSpriteReflection::GetSharedMaterial(AnyObject obj) { return As<SkinnedSprite>(obj)->sharedMaterial(); }
void SkinnedSpriteReflection::SetSharedMaterial(AnyObject obj, const Ref<Material>& m) { As<SkinnedSprite>(obj)->sharedMaterial(m); }
int SkinnedSpriteReflection::GetSortingOrder(AnyObject obj) { return As<SkinnedSprite>(obj)->sortingOrder; }
void SkinnedSpriteReflection::SetSortingOrder(AnyObject obj, int order) { As<SkinnedSprite>(obj)->sortingOrder = order; }
int SkinnedSpriteReflection::GetSortingLayerID(AnyObject obj) { return As<SkinnedSprite>(obj)->sortingLayerID(); }
void SkinnedSpriteReflection::SetSortingLayerID(AnyObject obj, int layerID) { As<SkinnedSprite>(obj)->sortingLayerID(layerID); }
Color SkinnedSpriteReflection::GetColor(AnyObject obj) { return As<SkinnedSprite>(obj)->color; }
void SkinnedSpriteReflection::SetColor(AnyObject obj, Color color) { As<SkinnedSprite>(obj)->color = color; }
bool SkinnedSpriteReflection::GetCombined(AnyObject obj) { return As<SkinnedSprite>(obj)->combined; }
void SkinnedSpriteReflection::SetCombined(AnyObject obj, bool combined) { As<SkinnedSprite>(obj)->combined = combined; }
int SpriteCombinerReflection::GetSortingOrder(AnyObject obj) { return As<SpriteCombiner>(obj)->sortingOrder; }
void SpriteCombinerReflection::SetSortingOrder(AnyObject obj, int order) { As<SpriteCombiner>(obj)->sortingOrder = order; }
int SpriteCombinerReflection::GetSortingLayerID(AnyObject obj) { return As<SpriteCombiner>(obj)->sortingLayerID; }
void SpriteCombinerReflection::SetSortingLayerID(AnyObject obj, int layerID) { As<SpriteCombiner>(obj)->sortingLayerID = layerID; }

void MaterialAsset::OnEnable() {
    REPLACEABLE(OnEnable);
    m_MaterialMaps.clear();
    for (auto& material : m_MaterialList) {
        if (!material) LogError(Format("[{}]MaterialAsset中有Material为空！", name()));
        else if (!m_MaterialMaps.try_emplace(material->name(), material).second)
            LogError(Format("[{}]MaterialAsset中已存在名叫[{}]的Material！", name(), material->name()));
    }
}

void MaterialAsset::AddMatetialList(const List<Ref<Material>>& list) {
    REPLACEABLE(AddMatetialList, list);
    m_MaterialList.AddRange(list);
}

int MaterialAsset::GetMatetialCount() {
    REPLACEABLE(GetMatetialCount);
    return m_MaterialList.count();
}

Ref<Material> MaterialAsset::GetMatetialByIndex(int index) {
    REPLACEABLE(GetMatetialByIndex, index);
    return m_MaterialList[index];
}

Ref<Material> MaterialAsset::GetMatetialByName(const std::string& name) {
    REPLACEABLE(GetMatetialByName, name);
    return m_MaterialMaps.contains(name) ? m_MaterialMaps[name] : nullptr;
}

}

void SkinnedMeshRendererHelper::OrderConfig::ChangeOrder() {
    if (!mr || mr->sortingOrder == order) return;
    LogInfo(Format("Change order in:{} new:{} ,old:{}", mr->name(), order, mr->sortingOrder));
    mr->sortingOrder = order;
}

void SkinnedMeshRendererHelper::FindAllMeshRenderer() {
    list.clear();
    for (auto& renderer : GetComponentsInChildren<Renderer>(true)) list.Add({renderer, renderer->sortingOrder});
}

void SkinnedMeshRendererHelper::ChangeRenderer() {
    if (select) Edit = {select, select->sortingOrder};
}

void SkinnedMeshRendererHelper::SeqSorter() {
    for (auto& renderer : GetComponentsInChildren<Renderer>(true)) renderer->sortingOrder = SeqOrder;
}
