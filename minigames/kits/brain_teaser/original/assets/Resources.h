#pragma once
#include "engine/data/text.h"
#include "framework/ui/render/OutlineTextMeshWrapper.h"
#include "minigames/kits/brain_teaser/original/assets/Files.h"

// The framework's files, bundles and assets, and its texts in the player's language.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;
using brainteaser::AppInfo, brainteaser::AssetInfo, brainteaser::AssetTotalInfo;

enum class LanguageType { None, zh_cn, en_us, es_es, pt_pt, ja_jp, zh_tw, hi_in };

namespace PathConst {
constexpr auto AB_DIR_WITH_ASSETS = "Assets/DezoroRevo/Halcyra/Resource/Resources", AB_DIR_NAME = "ResAssetbundle",
               APP_INFO_FILE_NAME = "appinfo.json", ASSET_INFO_FILE_NAME = "assetinfo.json", GAME_CONFIG_FILE_NAME = "gameconfig.json";
}

class ResourceFront : public brainteaser::ResourceLoad {
public:
    using ResourceLoad::ResourceLoad;
    static std::string GetLocalDataPath() { return (std::filesystem::path(PathUtil::DataPath()) / "local").string(); }
    void InitResourceLoad() override;                               // drops an update that belongs to another package first
    Ref<SceneObject> LoadPrefab(const std::string& name) override;  // a parked copy, if there is one
    Ref<SceneObject> LoadPrefabWithTime(const std::string& /*name*/, float /*delayTime*/) { return {}; }  // it never loads any
    // Its bundle stays open.
    Ref<Dravo::Render::ShaderVariantCollection> LoadSVC(const std::string& name) {
        return As<Dravo::Render::ShaderVariantCollection>(LoadApart(name, false, classOf<Dravo::Render::ShaderVariantCollection>));
    }
    void ShowAssetBundleLoadCount() {}
};
extern brainteaser::FileUtils FileUtils;
extern brainteaser::AssetBundleManager AssetBundleManager;
extern ResourceFront ResourceLoad;

struct LocalizationItem {
    std::string key, zh_cn, zh_tw, en_us, es_es, pt_pt, ja_jp, hi_in;
};

// The texts by key, from content. An unknown key gives "".
class Localization : public DataAsset {
public:
    List<LocalizationItem> configs;

    static int GetCount() { return Loaded()->configs.count(); }
    static const LocalizationItem& GetByIndex(int index) { return Loaded()->configs[size_t(index)]; }
    static std::string GetByKey(const std::string& key);
    template<class... A> static std::string GetByKey(const std::string& key, const A&... a) { return Fill(GetByKey(key), a...); }
    static void ClearInstance();  // the next call loads it anew

    void OnLoad() override;

private:
    static Ref<Localization> Loaded();
    std::map<std::string, int> places_;  // in configs
};

// Which materials write a group of texts in each language, from content.
class TMPFontManager : public DataAsset {
public:
    struct TMPLanguageItem {
        LanguageType languageType = LanguageType::None;
        List<Ref<Material>> fontMats;
    };
    struct TMPFontGroup {
        std::string key;
        List<TMPLanguageItem> languageItems;

        const TMPLanguageItem* Find(LanguageType language) const;  // the first of that language, or none
    };
    List<TMPFontGroup> _fontList;

    static Ref<TMPFontManager> Instance();
};

}
