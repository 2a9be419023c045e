#include "minigames/kits/brain_teaser/original/assets/Resources.h"
#include "engine/data/text.h"
#include "minigames/kits/brain_teaser/original/assets/Pools.h"
#include "minigames/kits/brain_teaser/original/tools/Timers.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LanguageType) { VALUES(None, zh_cn, en_us, es_es, pt_pt, ja_jp, zh_tw, hi_in) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LocalizationItem) { FIELDS(key, zh_cn, zh_tw, en_us, es_es, pt_pt, ja_jp, hi_in) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::Localization, engine::DataAsset) {
    FIELDS(configs)
    METHODS(GetCount, GetByIndex, ClearInstance)
    OVERLOAD(GetByKey, std::string(const std::string&))
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::TMPFontManager::TMPLanguageItem) { FIELDS(languageType, fontMats) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::TMPFontManager::TMPFontGroup) { FIELDS(key, languageItems) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::TMPFontManager, engine::DataAsset) {
    FIELDS(_fontList)
    VIEWS(Instance)
}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

// The shared managers' callbacks take no argument, and mind none.
static GameTimers::TimerCallback Timed(const Callback<void()>& callback) {
    GameTimers::TimerCallback timed;
    timed.target = callback.target;
    return timed;
}
static const brainteaser::Differences copy{
    .assetFolder = PathConst::AB_DIR_WITH_ASSETS,
    .languages = {"None", "zh_cn", "en_us", "es_es", "pt_pt", "ja_jp", "zh_tw", "hi_in"},
    .firstLanguage = int(LanguageType::zh_cn),
    .updateFolder = [] { return (std::filesystem::path(PathUtil::DataPath()) / "update").string(); },
    .packageFolder = [] { return PathUtil::AppContentPath() + "dezororevo/halcyra/pkg"; },
    .developmentFolders = {"DezoroRevo/Halcyra/RunResource"},
    .addTimer = [](float interval, const Callback<void()>& callback) { GameTimers::Add(interval, 0, Timed(callback)); },
    .removeTimer = [](const Callback<void()>& callback) { GameTimers::Remove(Timed(callback)); },
    .afterUnloading = [] { PrefabPoolManager::Instance()->ClearNow(); },  // what is parked has lost its meshes and pictures
    .packaged = ApkReader::ReadAll,
};
brainteaser::FileUtils FileUtils(copy);
brainteaser::AssetBundleManager AssetBundleManager(copy, FileUtils);
ResourceFront ResourceLoad(copy, FileUtils, AssetBundleManager);

static const AtStage stopped(Stage::Stopped, [] {
    AssetBundleManager.ResetAll();
    AssetBundleManager.StopCheckUnused();  // else the next start would take it for running
    FileUtils.PurgeCachedEntries();
    FileUtils.SearchPathArray().clear();
    ResourceLoad.ClearLocalAppInfo();
    Localization::ClearInstance();
});

void ResourceFront::InitResourceLoad() {
    CheckUnusedUpdate();
    brainteaser::ResourceLoad::InitResourceLoad();
}

Ref<SceneObject> ResourceFront::LoadPrefab(const std::string& name) {
    if (auto parked = PrefabPoolManager::Instance()->Get(name)) return parked;
    const std::string key = Key(name);
    if (EnableAssetBundle && key.empty()) return {};
    auto made = key.empty() ? Ref<SceneObject>() : bundles_.LoadSceneObject(key);
    if (made) made->NeedComponent<PrefabInfo>()->prefabName = name;
    else LogError("LoadPrefab error ! name = " + name + "，资源不存在或者有问题");
    return made;
}

// ---- texts -------------------------------------------------------------------------------------------------------------------------

static Ref<Localization> texts;

Ref<Localization> Localization::Loaded() {
    if (!texts) texts = Load<Localization>("dezororevo/halcyra/texts.asset");
    if (!texts) texts = New<Localization>();
    return texts;
}
void Localization::ClearInstance() { texts = nullptr; }

void Localization::OnLoad() {
    for (int i = 0; i < configs.count(); ++i)
        if (!places_.emplace(configs[size_t(i)].key, i).second)
            LogError(Fill("already has key: {0} at line {1}", configs[size_t(i)].key, i));
}

std::string Localization::GetByKey(const std::string& key) {
    const auto all = Loaded();
    const auto found = all->places_.find(key);
    if (found == all->places_.end()) return "";
    const auto& row = all->configs[size_t(found->second)];
    switch (LanguageType(ResourceLoad.CurLang())) {
    case LanguageType::None: return row.zh_cn.empty() ? row.en_us : row.zh_cn;
    case LanguageType::zh_cn: return row.zh_cn;
    case LanguageType::en_us: return row.en_us;
    case LanguageType::es_es: return row.es_es;
    case LanguageType::pt_pt: return row.pt_pt;
    case LanguageType::ja_jp: return row.ja_jp;
    case LanguageType::zh_tw: return row.zh_tw;
    case LanguageType::hi_in: return row.hi_in;
    }
    return "";
}

const TMPFontManager::TMPLanguageItem* TMPFontManager::TMPFontGroup::Find(LanguageType language) const {
    auto found = std::ranges::find(languageItems, language, &TMPLanguageItem::languageType);
    return found == languageItems.end() ? nullptr : &*found;
}
Ref<TMPFontManager> TMPFontManager::Instance() {
    static Ref<TMPFontManager> fonts;
    constexpr auto file = "dezororevo/halcyra/fonts.asset";
    if (!fonts) fonts = ReadFile(file) ? Load<TMPFontManager>(file) : New<TMPFontManager>();
    return fonts;
}

}
