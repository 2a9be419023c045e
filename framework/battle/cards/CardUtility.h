#pragma once
#include "framework/battle/cards/Card.h"

namespace Dravo::Battle {

// How groups of renderers are sorted, shown and given materials. Skinned sprites are renderers too.
class CardUtility {
public:
    using Renderers = List<Ref<Renderer>>;
    using Materials = List<Ref<Material>>;

    // Widens min and max to cover them. The answers stand apart, as scripts pass no value for an out number.
    static void GetMaxMinSortingOrder(const Renderers& renderers, int min, int max, int& least, int& most);
    static void SetupSortingOrderOffset(const Renderers& renderers, int offset);
    static void SetupSortingOrderOffsetForCombiner(const List<Ref<Component>>& combiners, int offset);
    static void SetupSortingLayerID(const Renderers& renderers, int layerID);
    static void SetupSortingLayerIDForCombiner(const List<Ref<Component>>& combiners, int layerID);

    // These four are for scripts to replace.
    static void SetupStencil(const Renderers& renderers, int stencilID, int mask, Materials& materials);
    static void SetupStencil(const Ref<Renderer>& renderer, int stencilID, int mask, Materials& materials);
    static void SetupStencil(const Materials& materials, int stencilID, int compareFunction, int readMask);
    static void SetupShadowStencil(const Materials& materials, int stencilID);
    static void SetupMaterialStencil(const Ref<Material>& mat, int value, int readValue, int writeValue, int compValue, int OpValue);
    static void ClearStencil(const Materials& materials);

    static void SetupLayer(const List<Ref<Component>>& components, int mask);  // shows just those on its layers
    static void SetupLayerForSpriteMesh(const List<Ref<SkinnedSprite>>& sprites, int mask);
    static void SetLayerActive(const List<Ref<Component>>& components, int mask, bool enable);  // leaves the others alone
    static void SetLayerActiveForSpriteMesh(const List<Ref<SkinnedSprite>>& sprites, int mask, bool enable);

    static void ChengeRenderQueue(Materials& materials, int value);
    static void ChangeMaterial(const Renderers& renderers, const Ref<Material>& material);
    static void InstantiateMaterial(const Renderers& renderers, MaterialsByLayer& materials);  // the sprites of a layer share one
    static void AddMaterial(int layer, const Ref<Material>& mat, MaterialsByLayer& materials);
    static void AddMaterial(int layer, const Materials& mats, MaterialsByLayer& materials);
    static void OpenRealTimeShadow(const Renderers& renderers, bool enable);
    static void InstantiateShadow(const Renderers& renderers, Materials& materials);
};

inline bool OnLayers(const Component& component, int mask) { return mask >> (component.object->layer & 31) & 1; }

// The numbers that materials know comparisons and operations by.
namespace Stencil {
constexpr int Disabled = 0, Equal = 3, Always = 8;
constexpr int Keep = 0, Zero = 1, Replace = 2;
}

// Skinned sprites and their combiners, for callers that hold them as plain objects.
struct SkinnedSpriteReflection {
    static Ref<Material> GetSharedMaterial(const Ref<Object>& obj);
    static void SetSharedMaterial(const Ref<Object>& obj, const Ref<Material>& material);
    static int GetSortingOrder(const Ref<Object>& obj);
    static void SetSortingOrder(const Ref<Object>& obj, int order);
    static int GetSortingLayerID(const Ref<Object>& obj);
    static void SetSortingLayerID(const Ref<Object>& obj, int layerID);
    static Color GetColor(const Ref<Object>& obj);
    static void SetColor(const Ref<Object>& obj, Color color);
    static bool GetCombined(const Ref<Object>& obj);
    static void SetCombined(const Ref<Object>& obj, bool combined);
};
struct SpriteCombinerReflection {
    static int GetSortingOrder(const Ref<Object>& obj);
    static void SetSortingOrder(const Ref<Object>& obj, int order);
    static int GetSortingLayerID(const Ref<Object>& obj);
    static void SetSortingLayerID(const Ref<Object>& obj, int layerID);
};

// Materials by name.
class MaterialAsset : public DataAsset {
public:
    List<Ref<Material>> m_MaterialList;
    std::map<std::string, Ref<Material>> m_MaterialMaps;  // as the list was at the last OnEnable

    void OnLoad() override { OnEnable(); }
    void OnEnable();
    void AddMatetialList(const List<Ref<Material>>& list);
    int GetMatetialCount();
    Ref<Material> GetMatetialByIndex(int index);
    Ref<Material> GetMatetialByName(const std::string& name);
};

}

// For authors: lists and rewrites the sorting orders of a character.
class SkinnedMeshRendererHelper : public engine::Component {
public:
    struct OrderConfig {
        engine::Ref<engine::Renderer> mr;
        int order = 0;

        void ChangeOrder();
    };
    engine::List<OrderConfig> list;
    engine::Ref<engine::Renderer> select;
    OrderConfig Edit;
    int SeqOrder = 200;

    void FindAllMeshRenderer();
    void ChangeRenderer();
    void SeqSorter();
};
