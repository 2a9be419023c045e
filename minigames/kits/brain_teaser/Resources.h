#pragma once
#include "engine/data/bundle.h"
#include "engine/data/json.h"
#include "engine/device/sound.h"
#include "engine/draw/sprite.h"

// Files, bundles and assets of the brain-teaser framework. The framework and its fork each have a Resources with its Differences.
namespace brainteaser {
using namespace engine;

struct Differences {
    std::string assetFolder;             // before an asset's name in the index: "Assets/Game/Prefab"
    std::vector<std::string> languages;  // their marks, by number
    int firstLanguage = 0;
    bool findsFiles = true;  // the fork's file layer finds none
    bool usesBundles = false;
    bool keepsAbsent = false;     // a folder's assets come with places for those that failed
    bool carriesLanguage = true;  // a newer package takes over the language that was chosen
    std::function<std::string()> updateFolder, packageFolder, expansionFolder;
    std::vector<std::string> developmentFolders;  // below the app's data; searched without bundles

    // The copy's timers, for the checks that run while there is work.
    void (*addTimer)(float interval, const Callback<void()>& callback) = nullptr;
    void (*removeTimer)(const Callback<void()>& callback) = nullptr;
    void (*afterUnloading)() = nullptr;
    std::optional<std::string> (*packaged)(const std::string& path) = nullptr;  // reads a file of the app's own package
};

// ---- the records on disk -----------------------------------------------------------------------------------------------------------

struct AppInfo {  // "appinfo.json"
    std::string appVersion = "1.0", assetTotalHash;
    int curLevel = 0;  // bundles of a higher level are held back
    int curLanguage = 1;
    std::string updateNotice;
    bool isReleaseOk = false;  // the package's files lie in the update folder
    int64_t assetFileSize = 2097152;

    void CopyFrom(const AppInfo& other);
};
struct AssetResource {
    std::string ResourceName, ResourcePath;
};
struct AssetInfo {
    std::string bundleName;
    List<AssetResource> resources;
    std::string hash;
    List<std::string> depends;
    int64_t fileSize = 0;
    int level = 0;
};
struct AssetTotalInfo {  // "assetinfo.json"
    List<AssetInfo> allAssetBundles, allLuaAsset, configAsset, needReleaseAsset;
};

// ---- files -------------------------------------------------------------------------------------------------------------------------

// Finds files by their name in a list of folders.
class FileUtils {
public:
    bool IsUseObb = false;

    explicit FileUtils(const Differences& copy) : copy_(copy) {}
    void AddSearchPath(const std::string& path, bool front);
    List<std::string>& SearchPathArray() { return folders_; }
    std::string FullPathForFilename(const std::string& name);  // "" when no folder has it
    bool IsFileExit(const std::string& name) { return !FullPathForFilename(name).empty(); }
    static bool IsDirectoryExit(const std::string& folder);
    void PurgeCachedEntries() { found_.clear(); }
    std::optional<std::string> GetDataFromFile(const std::string& path);  // by its name or its full path
    void Copy(const std::string& from, const std::string& to) const;      // from the app's package or folder, into the latter
    static void ClearFolder(const std::string& folder);                   // which itself stays; links are not followed
    static void SetAside(const std::string& folder);                      // renames it, if it is there, and empties it

private:
    const Differences& copy_;
    List<std::string> folders_;
    std::map<std::string, std::string> found_;
};

// ---- bundles -----------------------------------------------------------------------------------------------------------------------

class AssetBundleManager;

// A bundle that is open or on its way. It closes when nothing counts on it any more.
class AssetBundleInfo {
public:
    const std::string abName;

    AssetBundleInfo(AssetBundleManager& owner, std::string name) : abName(std::move(name)), owner_(owner) {}
    void LoadBundle(const std::string& path, bool preload);
    bool IsUnused() const { return requests_.empty() && !uses_ && !references_ && !opening_; }
    void AddUse() { ++uses_; }  // by an object of the scene
    void SubUse() { --uses_; }
    void Retain() { ++references_; }  // by a loaded asset, a bundle that needs it, a preload
    void Release() { --references_; }
    void AddDependency(const std::shared_ptr<AssetBundleInfo>& other);
    void CancelAsyncAndLoadAB();  // waits for it
    Ref<Object> LoadAsset(const std::string& name, const Class& as);
    void Preload(const std::string& name);
    void PreloadAll();
    bool IsPreloadDone();
    void Dispose();
    AssetBundleManager& owner() const { return owner_; }

private:
    bool IsPreloadBundle();  // still opening
    void CheckWaitPreloadList();

    AssetBundleManager& owner_;
    Ref<Bundle> bundle_;
    std::shared_ptr<BundleRequest> opening_;
    std::map<std::string, Ref<Object>> loaded_;
    List<std::shared_ptr<AssetRequest>> requests_;
    List<std::string> waiting_;  // to be loaded once it is open
    std::vector<std::shared_ptr<AssetBundleInfo>> needs_;
    int references_ = 0, uses_ = 0;
};
using BundleRef = std::shared_ptr<AssetBundleInfo>;

// Ties bundles to an object of the scene: they may close when it is gone.
class ABListener : public Component {
public:
    void AddListener(const BundleRef& bundle);
    void OnDestroy() override;

private:
    std::vector<BundleRef> bundles_;
};

// Callers that wait for assets.
struct LoadAsyncTask {
    std::string name;
    Callback<void()> doneCall;
    std::vector<BundleRef> bundles;
    bool isStop = false;  // its loads go on, but nobody is told
};
// Looks every 0.1 s, while there are any, whose assets have all come.
class Preloader {
public:
    explicit Preloader(const Differences& copy) : copy_(copy) {}
    void StopPreloadTaskByName(const std::string& name);
    void StartPreload();
    void UpdatePreload();
    void StopPreload();

protected:
    void Add(LoadAsyncTask task);
    const Differences& copy_;

private:
    std::vector<LoadAsyncTask> tasks_, done_;  // done_: about to be told
    bool preloading_ = false;
    const Callback<void()> update_ = [this] { UpdatePreload(); };
};

// Makes assets ready that lie in the app's package and need no bundle.
class ResourceManager : public Preloader {
public:
    using Preloader::Preloader;
    void Preload(const List<std::string>& names, const std::string& name, const Callback<void()>& done);
};

// Knows from "assetinfo.json" which bundle holds which asset. An asset's key is a template of `fullPaths` with its name for the "?".
class AssetBundleManager : public Preloader {
public:
    std::map<std::string, int> TestUse;  // how often each file was opened

    AssetBundleManager(const Differences& copy, FileUtils& files) : Preloader(copy), files_(files) {}

    AssetTotalInfo GetLocalAssetInfo();  // empty when it is missing or damaged
    bool AddFullPath(const std::string& path, bool front);
    std::string FindFullName(const std::string& name);  // the key, or ""
    static std::string PathNormalize(const std::string& path);
    bool IsExistResource(const std::string& key) const { return index_ && index_->files.contains(key); }
    List<std::string> GetAllFileInDir(const std::string& folder);

    BundleRef CreateAssetBundleInfo(const std::string& bundle, bool preload);
    BundleRef LoadAssetBundleInfo(const std::string& bundle, bool preload);  // with those that it names, but not theirs
    static void BindSceneObject(const Ref<SceneObject>& object, const BundleRef& bundle);
    Ref<SceneObject> LoadSceneObject(const std::string& key);
    Ref<Object> LoadAssetWithBinding(const Ref<SceneObject>& owner, const std::string& key, const Class& as);
    Ref<Object> LoadAssetAndRetainAB(const std::string& key, const Class& as);
    void ReleaseAB(const std::string& key);
    Ref<Bundle> GetUiPkgAssetBundle(const std::string& bundle);  // for screens; it stays open until ResetAll

    void CheckAssetBundleInfo(const std::string& bundle);  // closes it a second later if nothing counts on it
    void CheckAllUnused();
    void AddDontUnloadBundleName(const std::string& bundle) { kept_.insert(bundle); }
    void OnCheckUnusedEvent();
    void StopCheckUnused();
    void ResetAll();  // closes what this copy has opened
    void LogAllLoadAB() const;

    void Preload(const List<std::string>& keys, bool wholeBundles, const std::string& name, const Callback<void()>& done);

private:
    struct FileItem {
        std::string path, bundle;
    };
    struct Index {
        std::map<std::string, AssetInfo> bundles;
        std::map<std::string, FileItem> files;                 // by key
        std::map<std::string, List<std::string>> directories;  // keys by folder
    };
    const Index& InitConfig();
    std::string Fitting(const std::string& name, const std::function<bool(const std::string&)>& known) const;
    const FileItem* Find(const std::string& key) const;

    FileUtils& files_;
    std::optional<Index> index_;  // read when first needed
    std::map<std::string, BundleRef> open_;
    List<Ref<Bundle>> screens_;
    List<std::string> fullPaths_;
    std::deque<std::string> toCheck_;
    std::set<std::string> kept_;
    bool checking_ = false;
    const Callback<void()> check_ = [this] { OnCheckUnusedEvent(); };
};

// ---- the front ---------------------------------------------------------------------------------------------------------------------

// Through this the framework and its game get at files and assets. Without bundles there are no assets.
class ResourceLoad {
public:
    bool EnableAssetBundle;

    // Without `builtIn` nothing is preloaded while bundles are off.
    ResourceLoad(const Differences& copy, FileUtils& files, AssetBundleManager& bundles, ResourceManager* builtIn = nullptr);
    virtual ~ResourceLoad() = default;

    int CurLang() const { return language_; }
    void CurLang(int language);
    const std::string& GetLanguageMark() const { return mark_; }  // "" until a language is set

    AppInfo& GetLocalAppInfo();
    bool SaveLocalAppInfo(AppInfo info);
    void ClearLocalAppInfo() { appInfo_.reset(); }
    int GetResourceLevel() { return GetLocalAppInfo().curLevel; }
    bool CheckIsInBasicLevel() { return GetResourceLevel() < 2; }
    bool UpdateResourceLevel(int level);

    std::string GetUpdateResPath() const { return copy_.updateFolder ? copy_.updateFolder() : ""; }
    std::string GetPackageResPath() const { return copy_.packageFolder ? copy_.packageFolder() : ""; }
    std::string GetObbResPath() const { return copy_.expansionFolder ? copy_.expansionFolder() : ""; }
    void InitSearchPaths();
    void CheckUnusedUpdate();  // drops the update folder when the package is another one
    virtual void InitResourceLoad();
    void MakePath();
    static void SaveFile(std::string_view bytes, const std::string& path);  // whole or not at all; throws Error
    static void SaveJson(const Json& json, const std::string& path);        // the same, also when the battery dies

    virtual Ref<SceneObject> LoadPrefab(const std::string& name);
    template<class T> Ref<T> LoadResource(const std::string& name) { return As<T>(Load(name, classOf<T>)); }
    Ref<Material> LoadMaterial(const std::string& name) { return LoadResource<Material>(name); }
    Ref<Shader> LoadShader(const std::string& name) { return LoadResource<Shader>(name); }
    Ref<AudioClip> LoadAudioClip(const std::string& name) { return LoadResource<AudioClip>(name); }
    Ref<Texture> LoadTexture(const std::string& name) { return LoadResource<Texture>(name); }
    Ref<Sprite> LoadSprite(const std::string& name) { return LoadResource<Sprite>(name); }
    Ref<Sprite> LoadSpriteAtlasForUiPkg(const std::string& name) { return LoadResource<Sprite>(name); }
    // These two hold their bundle until it is released by hand, or let it go at once.
    Ref<TextAsset> LoadTextAsset(const std::string& name, bool releaseAtOnce) {
        return As<TextAsset>(LoadApart(name, releaseAtOnce, classOf<TextAsset>));
    }
    Ref<DataAsset> LoadScriptableObject(const std::string& name, bool releaseAtOnce) {
        return As<DataAsset>(LoadApart(name, releaseAtOnce, classOf<DataAsset>));
    }
    template<class T> Ref<T> LoadResourceWithBinding(const Ref<SceneObject>& owner, const std::string& name) {
        const std::string key = Key(name);
        return key.empty() ? Ref<T>() : As<T>(bundles_.LoadAssetWithBinding(owner, key, classOf<T>));
    }
    template<class T> List<Ref<T>> LoadAllAssetInDir(const std::string& folder) {
        List<Ref<T>> all;
        if (EnableAssetBundle)
            for (auto& key : bundles_.GetAllFileInDir(folder))
                if (auto asset = LoadResource<T>(key); asset || copy_.keepsAbsent) all.Add(asset);
        return all;
    }
    void UnloadResource(const Ref<Object>& asset);  // one for each load
    template<class T> void UnloadAllAsset(const List<Ref<T>>& assets) {
        for (auto& asset : assets) UnloadResource(asset);
    }

    void PreloadResource(const List<std::string>& names, bool wholeBundles, const std::string& name, const Callback<void()>& done);
    void StopPreloadByName(const std::string& name);
    void AddDontUnload(const std::string& bundle) { bundles_.AddDontUnloadBundleName(bundle); }
    void CheckAllAssetBundle() { bundles_.CheckAllUnused(); }
    void UnloadAllResource();

protected:
    std::string Key(const std::string& name) { return EnableAssetBundle ? bundles_.FindFullName(name) : ""; }
    Ref<Object> LoadApart(const std::string& name, bool releaseAtOnce, const Class& as);
    const Differences& copy_;
    FileUtils& files_;
    AssetBundleManager& bundles_;

private:
    ResourceManager* builtIn_;
    struct Loaded {
        std::string key;
        int count = 0;
    };
    Ref<Object> Load(const std::string& name, const Class& as);

    std::map<int, Loaded> loaded_;  // by the asset's instance id
    std::optional<AppInfo> appInfo_;
    int language_;
    std::string mark_;
};

}
