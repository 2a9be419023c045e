#include "minigames/kits/brain_teaser/Resources.h"
#include "engine/data/archive.h"
#include "engine/data/builtin.h"
#include "engine/data/codec.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/update/updater/AssetsSync.h"

DESCRIBE(brainteaser::AppInfo) {
    FIELDS(appVersion, assetTotalHash, curLevel, curLanguage, updateNotice, isReleaseOk, assetFileSize)
    METHODS(CopyFrom)
}
DESCRIBE(brainteaser::AssetResource) { FIELDS(ResourceName, ResourcePath) }
DESCRIBE(brainteaser::AssetInfo) { FIELDS(bundleName, resources, hash, depends, fileSize, level) }
DESCRIBE(brainteaser::AssetTotalInfo) { FIELDS(allAssetBundles, allLuaAsset, configAsset, needReleaseAsset) }
DESCRIBE(brainteaser::ABListener, engine::Component) {}

namespace brainteaser {
namespace fs = std::filesystem;

// A damaged file counts as missing.
template<class T> static std::optional<T> ReadRecord(const std::optional<std::string>& bytes, const std::string& name) {
    std::optional<T> record;
    if (bytes) Guarded(name, [&] { record = FromJson<T>(Json::Parse(*bytes, name)); });
    return record;
}

void AppInfo::CopyFrom(const AppInfo& other) {
    appVersion = other.appVersion;
    assetTotalHash = other.assetTotalHash;
    curLevel = other.curLevel;
    curLanguage = other.curLanguage;
}

// ---- files -------------------------------------------------------------------------------------------------------------------------

// From the root, or an address into a package: "jar:file:///game.apk!/assets/name".
static bool IsRooted(const std::string& path) { return path.starts_with('/') || path.find("://") != path.npos; }

void FileUtils::AddSearchPath(const std::string& path, bool front) {
    folders_.insert(front ? folders_.begin() : folders_.end(), path);
    PurgeCachedEntries();
}

std::string FileUtils::FullPathForFilename(const std::string& asked) {
    const std::string name = Replace(asked, "\\", "/");
    if (!copy_.findsFiles || name.empty() || IsRooted(name)) return "";
    if (auto known = found_.find(name); known != found_.end()) return known->second;
    for (auto& folder : folders_) {
        const auto path = PathBelow(folder, name);
        if (!path || !FileSize(path->string())) continue;
        if (&folder == &folders_.front()) found_[name] = path->string();  // to the others' files an update may be added
        return path->string();
    }
    return "";
}

bool FileUtils::IsDirectoryExit(const std::string& folder) { return fs::is_directory(folder); }

std::optional<std::string> FileUtils::GetDataFromFile(const std::string& path) {
    const std::string full = IsRooted(path) && copy_.findsFiles ? path : FullPathForFilename(path);
    if (full.empty() || !FileSize(full)) return {};
    return FileBytes(full);
}

void FileUtils::Copy(const std::string& from, const std::string& to) const {
    if (from.empty() || to.empty()) return LogInfo("Source path or destination path can not null when copy");
    if (from == to) return LogInfo(Fill("Source path and destination path can not same when copy : {0}", from));
    const std::string home = App::persistentPath();
    const bool own = from.starts_with(home);
    if (own && !FileSize(from)) return LogInfo(Fill("Source file not exists persistentDataPath : {0}", from));
    const auto bytes = own ? FileBytes(from) : copy_.packaged ? copy_.packaged(from) : std::nullopt;
    if (bytes) ResourceLoad::SaveFile(*bytes, to.find(home) == to.npos ? home + "/" + to : to);
}

void FileUtils::ClearFolder(const std::string& folder) {
    std::error_code failed;
    for (fs::directory_iterator entry(folder, failed), end; !failed && entry != end; entry.increment(failed)) {
        fs::remove_all(entry->path(), failed);  // of a link only itself
        if (failed) break;
    }
    if (failed && fs::exists(folder)) LogInfo(folder + "  delete error  :" + failed.message());
}

void FileUtils::SetAside(const std::string& folder) {
    if (!IsDirectoryExit(folder)) return;
    const std::string old = folder + Guid();
    fs::rename(folder, old);
    ClearFolder(old);
    LogInfo("tempDir " + old);
}

// ---- one bundle --------------------------------------------------------------------------------------------------------------------

void AssetBundleInfo::LoadBundle(const std::string& path, bool preload) {
    ++owner_.TestUse[path];
    if (preload) opening_ = Bundle::LoadFileAsync(path);
    else bundle_ = Bundle::LoadFile(path);
}
void AssetBundleInfo::AddDependency(const std::shared_ptr<AssetBundleInfo>& other) {
    if (!other) return;
    other->Retain();
    needs_.push_back(other);
}

void AssetBundleInfo::CancelAsyncAndLoadAB() {
    if (opening_) bundle_ = std::exchange(opening_, nullptr)->bundle();
    for (auto& other : needs_)
        if (other->opening_) other->CancelAsyncAndLoadAB();
    CheckWaitPreloadList();
}
void AssetBundleInfo::CheckWaitPreloadList() {
    for (auto& name : std::exchange(waiting_, {})) Preload(name);
}

static void WarnOfClosedBundle() { LogWarning("尚未加载assetbundle"); }

Ref<Object> AssetBundleInfo::LoadAsset(const std::string& name, const Class& as) {
    if (auto known = loaded_.find(name); known != loaded_.end() && known->second)
        return known->second->type().Is(as) ? known->second : Ref<Object>();
    if (!bundle_) {
        WarnOfClosedBundle();
        return Ref<Object>();
    }
    auto asset = bundle_->Load(name, as);
    if (!asset) {
        LogWarning("不存在的资源 :" + name);
        return asset;
    }
    return loaded_[name] = asset;
}
void AssetBundleInfo::Preload(const std::string& name) {
    if (loaded_.contains(name)) return;
    if (opening_) waiting_.Add(name);
    else if (bundle_) requests_.Add(bundle_->LoadAsync(name));
    else WarnOfClosedBundle();
}
void AssetBundleInfo::PreloadAll() {
    if (opening_) return;
    if (bundle_) requests_.Add(bundle_->LoadAllAsync());
    else WarnOfClosedBundle();
}

bool AssetBundleInfo::IsPreloadBundle() {
    if (!opening_) return false;
    if (!opening_->done()) return true;
    bundle_ = std::exchange(opening_, nullptr)->bundle();
    CheckWaitPreloadList();
    return false;
}
bool AssetBundleInfo::IsPreloadDone() {
    for (auto& other : needs_)
        if (other->IsPreloadBundle()) return false;
    if (IsPreloadBundle() || !std::ranges::all_of(requests_, [](auto& request) { return request->done; })) return false;
    requests_.clear();
    return true;
}

void AssetBundleInfo::Dispose() {
    if (opening_) bundle_ = std::exchange(opening_, nullptr)->bundle();
    if (bundle_) bundle_->Unload(true);
    for (auto& other : std::exchange(needs_, {})) {
        other->Release();
        owner_.CheckAssetBundleInfo(other->abName);
    }
}

void ABListener::AddListener(const BundleRef& bundle) {
    bundle->AddUse();
    bundles_.push_back(bundle);
}
void ABListener::OnDestroy() {
    for (auto& bundle : std::exchange(bundles_, {})) {
        bundle->SubUse();
        bundle->owner().CheckAssetBundleInfo(bundle->abName);
    }
}

// ---- the index ---------------------------------------------------------------------------------------------------------------------

AssetTotalInfo AssetBundleManager::GetLocalAssetInfo() {
    constexpr auto file = "assetinfo.json";
    return ReadRecord<AssetTotalInfo>(files_.GetDataFromFile(file), file).value_or(AssetTotalInfo());
}

std::string AssetBundleManager::PathNormalize(const std::string& path) { return Replace(Lower(path), "\\", "/"); }

bool AssetBundleManager::AddFullPath(const std::string& asked, bool front) {
    const std::string path = Lower(asked);
    if (fullPaths_.Contains(path)) return false;
    fullPaths_.insert(front ? fullPaths_.begin() : fullPaths_.end(), path);
    return true;
}

const AssetBundleManager::Index& AssetBundleManager::InitConfig() {
    if (index_) return *index_;
    index_.emplace();
    for (auto& bundle : GetLocalAssetInfo().allAssetBundles) {
        for (auto& [name, path] : bundle.resources) {
            const std::string key = name.ends_with(".lua") ? name.substr(0, name.size() - 4) : name;
            if (!index_->files.try_emplace(key, FileItem{path, bundle.bundleName}).second) LogInfo("repeat filename " + key);
            const std::string place = Replace(path, "\\", "/");
            index_->directories[place.substr(0, place.find_last_of('/') == place.npos ? 0 : place.find_last_of('/'))].Add(key);
        }
        index_->bundles.try_emplace(bundle.bundleName, bundle);  // of two with one name the first
    }
    return *index_;
}

std::string AssetBundleManager::Fitting(const std::string& name, const std::function<bool(const std::string&)>& known) const {
    for (auto& path : fullPaths_)
        if (auto full = Replace(path, "?", name); known(full)) return full;
    return "";
}
std::string AssetBundleManager::FindFullName(const std::string& name) {
    auto& index = InitConfig();
    if (name.empty() || name.starts_with("assets/")) return name;
    return Fitting(PathNormalize(name), [&](auto& key) { return index.files.contains(key); });
}
List<std::string> AssetBundleManager::GetAllFileInDir(const std::string& folder) {
    auto& directories = InitConfig().directories;
    auto found = directories.find(Fitting(Lower(folder), [&](auto& path) { return directories.contains(path); }));
    return found == directories.end() ? List<std::string>() : found->second;
}
const AssetBundleManager::FileItem* AssetBundleManager::Find(const std::string& key) const {
    if (!index_) return nullptr;
    auto found = index_->files.find(key);
    return found == index_->files.end() ? nullptr : &found->second;
}

// ---- opening and loading -----------------------------------------------------------------------------------------------------------

BundleRef AssetBundleManager::CreateAssetBundleInfo(const std::string& bundle, bool preload) {
    if (auto known = open_.find(bundle); known != open_.end()) return known->second;
    const std::string path = files_.FullPathForFilename(bundle);
    if (path.empty()) return {};
    auto info = std::make_shared<AssetBundleInfo>(*this, bundle);
    info->LoadBundle(path, preload);
    return open_[bundle] = info;
}
BundleRef AssetBundleManager::LoadAssetBundleInfo(const std::string& bundle, bool preload) {
    auto& bundles = InitConfig().bundles;
    auto described = bundles.find(bundle);
    if (described == bundles.end()) return {};
    const bool fresh = !open_.contains(bundle);
    auto info = CreateAssetBundleInfo(bundle, preload);
    if (!info) return {};
    if (fresh)
        for (auto& other : described->second.depends) info->AddDependency(CreateAssetBundleInfo(other, preload));
    if (!preload) info->CancelAsyncAndLoadAB();
    return info;
}

void AssetBundleManager::BindSceneObject(const Ref<SceneObject>& object, const BundleRef& bundle) {
    object->NeedComponent<ABListener>()->AddListener(bundle);
}
Ref<SceneObject> AssetBundleManager::LoadSceneObject(const std::string& key) {
    auto* item = Find(key);
    auto bundle = item ? LoadAssetBundleInfo(item->bundle, false) : BundleRef();
    auto made = bundle ? As<SceneObject>(bundle->LoadAsset(item->path, classOf<SceneObject>)) : Ref<SceneObject>();
    if (!made) return {};
    auto copy = Instantiate(made);
    BindSceneObject(copy, bundle);
    return copy;
}
Ref<Object> AssetBundleManager::LoadAssetWithBinding(const Ref<SceneObject>& owner, const std::string& key, const Class& as) {
    auto* item = Find(key);
    auto bundle = item ? LoadAssetBundleInfo(item->bundle, false) : BundleRef();
    auto asset = bundle ? bundle->LoadAsset(item->path, as) : Ref<Object>();
    if (asset) BindSceneObject(owner, bundle);
    return asset;
}
Ref<Object> AssetBundleManager::LoadAssetAndRetainAB(const std::string& key, const Class& as) {
    auto* item = Find(key);
    auto bundle = item ? LoadAssetBundleInfo(item->bundle, false) : BundleRef();
    if (!bundle) return {};
    bundle->Retain();
    return bundle->LoadAsset(item->path, as);
}
void AssetBundleManager::ReleaseAB(const std::string& key) {
    auto* item = Find(key);
    auto bundle = item ? open_.find(item->bundle) : open_.end();  // one that was closed by force has nothing to release
    if (bundle == open_.end()) return;
    bundle->second->Release();
    CheckAssetBundleInfo(bundle->first);
}
Ref<Bundle> AssetBundleManager::GetUiPkgAssetBundle(const std::string& bundle) {
    InitConfig();
    const std::string path = files_.FullPathForFilename(bundle);
    if (path.empty()) return {};
    ++TestUse[path];
    auto opened = Bundle::LoadFile(path);
    if (opened) screens_.Add(opened);
    return opened;
}

// ---- closing -----------------------------------------------------------------------------------------------------------------------

void AssetBundleManager::CheckAssetBundleInfo(const std::string& bundle) {
    if (kept_.contains(bundle)) return;
    toCheck_.push_back(bundle);
    if (!std::exchange(checking_, true)) copy_.addTimer(1, check_);
}
void AssetBundleManager::OnCheckUnusedEvent() {
    while (!toCheck_.empty()) {  // closing one may add those that it needed
        const std::string name = std::exchange(toCheck_.front(), {});
        toCheck_.pop_front();
        auto found = open_.find(name);
        if (found == open_.end() || !found->second->IsUnused()) continue;
        const auto bundle = found->second;
        bundle->Dispose();
        open_.erase(name);
        LogInfo(Fill("check \"{0}\" is unused , and remove it", name));
    }
    StopCheckUnused();
}
void AssetBundleManager::StopCheckUnused() {
    copy_.removeTimer(check_);
    checking_ = false;
}
void AssetBundleManager::CheckAllUnused() {
    for (auto& [name, bundle] : open_)
        if (bundle->IsUnused()) CheckAssetBundleInfo(name);
}
void AssetBundleManager::ResetAll() {
    for (auto& [name, bundle] : std::exchange(open_, {})) bundle->Dispose();
    for (auto& bundle : std::exchange(screens_, {}))
        if (bundle) bundle->Unload(true);
    index_.reset();
}
void AssetBundleManager::LogAllLoadAB() const {
    for (auto& [name, bundle] : open_) LogInfo(name + " 加载中");
    LogInfo(Format("总个数 {}", open_.size()));
}

// ---- preloading --------------------------------------------------------------------------------------------------------------------

void Preloader::Add(LoadAsyncTask task) {
    tasks_.push_back(std::move(task));
    StartPreload();
}
void Preloader::StopPreloadTaskByName(const std::string& name) {
    for (auto* tasks : {&tasks_, &done_})
        for (auto& task : *tasks) task.isStop |= task.name == name;
}
void Preloader::StartPreload() {
    if (!std::exchange(preloading_, true)) copy_.addTimer(0.1f, update_);
}
void Preloader::UpdatePreload() {
    for (size_t i = tasks_.size(); i-- > 0;) {  // the last one first
        if (!std::ranges::all_of(tasks_[i].bundles, [](auto& bundle) { return bundle->IsPreloadDone(); })) continue;
        done_.push_back(std::move(tasks_[i]));
        tasks_.erase(tasks_.begin() + int(i));
    }
    for (auto& task : done_) {
        for (auto& bundle : task.bundles) bundle->Release();
        if (!task.isStop) Guarded("preload " + task.name, [&] { task.doneCall.Try(); });
    }
    done_.clear();
    if (tasks_.empty()) StopPreload();
}
void Preloader::StopPreload() {
    copy_.removeTimer(update_);
    preloading_ = false;
}

// They are made at once, on the main thread, and stay as long as somebody wants them or memory isn't cleared.
void ResourceManager::Preload(const List<std::string>& names, const std::string& name, const Callback<void()>& done) {
    for (auto& each : names) LoadBuiltIn<Object>(each);
    Add({name, done, {}});
}
void AssetBundleManager::Preload(const List<std::string>& keys, bool wholeBundles, const std::string& name, const Callback<void()>& done) {
    LoadAsyncTask task{name, done, {}};
    for (auto& key : keys) {
        auto* item = Find(key);
        auto bundle = item ? LoadAssetBundleInfo(item->bundle, true) : BundleRef();
        if (!bundle) continue;
        if (wholeBundles) bundle->PreloadAll();
        else bundle->Preload(item->path);
        bundle->Retain();
        task.bundles.push_back(bundle);
    }
    Add(std::move(task));
}

// ---- the front ---------------------------------------------------------------------------------------------------------------------

constexpr auto AppInfoFile = "appinfo.json";

ResourceLoad::ResourceLoad(const Differences& copy, FileUtils& files, AssetBundleManager& bundles, ResourceManager* builtIn)
    : EnableAssetBundle(copy.usesBundles),
      copy_(copy),
      files_(files),
      bundles_(bundles),
      builtIn_(builtIn),
      language_(copy.firstLanguage) {}

void ResourceLoad::CurLang(int language) {
    language_ = language;
    mark_ = language >= 0 && language < int(copy_.languages.size()) ? copy_.languages[size_t(language)] : "";
    if (auto& info = GetLocalAppInfo(); info.curLanguage != language) {
        info.curLanguage = language;
        SaveLocalAppInfo(info);
    }
}

AppInfo& ResourceLoad::GetLocalAppInfo() {
    if (!appInfo_) appInfo_ = ReadRecord<AppInfo>(files_.GetDataFromFile(AppInfoFile), AppInfoFile);
    if (!appInfo_) appInfo_.emplace().curLevel = 10;
    return *appInfo_;
}
bool ResourceLoad::SaveLocalAppInfo(AppInfo info) try {
    if (GetUpdateResPath().empty()) throw Error("there is no update folder");
    SaveJson(ToJson(info), GetUpdateResPath() + "/" + AppInfoFile);
    return true;
} catch (const std::exception& error) {
    LogWarning(std::string("save config error ") + error.what());
    ClearLocalAppInfo();
    return false;
}
bool ResourceLoad::UpdateResourceLevel(int level) {
    AppInfo info = GetLocalAppInfo();
    info.curLevel = level;
    if (!SaveLocalAppInfo(info)) return false;
    appInfo_ = info;
    return true;
}

void ResourceLoad::InitSearchPaths() {
    bundles_.AddFullPath(copy_.assetFolder + "/?", false);
    files_.AddSearchPath(GetUpdateResPath(), true);
    const std::string expansion = GetObbResPath();
    files_.IsUseObb = !expansion.empty();
    if (files_.IsUseObb) {
        LogInfo("obbPath " + expansion);
        files_.AddSearchPath(expansion, false);
    }
    if (EnableAssetBundle) files_.AddSearchPath(GetPackageResPath(), false);
    else
        for (auto& folder : copy_.developmentFolders) files_.AddSearchPath(App::dataPath() + "/" + folder, false);
}

void ResourceLoad::CheckUnusedUpdate() {
    auto read = [&](const std::string& folder) {
        return ReadRecord<AppInfo>(files_.GetDataFromFile(folder + "/" + AppInfoFile), folder + "/" + AppInfoFile);
    };
    auto package = read(GetPackageResPath());
    if (!package) return;
    if (auto update = read(GetUpdateResPath())) {
        if (update->appVersion == package->appVersion && update->isReleaseOk) return;
        if (copy_.carriesLanguage) package->curLanguage = update->curLanguage;
    }
    LogInfo("删除更新目录");
    FileUtils::SetAside(GetUpdateResPath());
    SaveLocalAppInfo(*package);
}

void ResourceLoad::InitResourceLoad() {
    InitSearchPaths();
    CurLang(GetLocalAppInfo().curLanguage);
}
void ResourceLoad::MakePath() {
    if (auto folder = GetUpdateResPath(); !folder.empty()) fs::create_directories(folder);
}

void ResourceLoad::SaveFile(std::string_view bytes, const std::string& path) {
    const fs::path fresh = path + ".new";
    if (fresh.has_parent_path()) fs::create_directories(fresh.parent_path());
    std::ofstream file(fresh, std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    file.close();
    if (!file) {
        std::error_code ignored;
        fs::remove(fresh, ignored);  // what did fit would keep the device full
        throw Error("cannot write " + path);
    }
    fs::rename(fresh, path);
}

void ResourceLoad::SaveJson(const Json& json, const std::string& path) { Dravo::GameUpdate::AssetsSync::SaveFile(path, json.Write()); }

Ref<SceneObject> ResourceLoad::LoadPrefab(const std::string& name) try {
    const std::string key = Key(name);
    return key.empty() ? Ref<SceneObject>() : bundles_.LoadSceneObject(key);
} catch (const std::exception&) {
    LogError("LoadPrefab error ! name = " + name + "，资源不存在或者有问题");
    return {};
}

Ref<Object> ResourceLoad::Load(const std::string& name, const Class& as) {
    const std::string key = Key(name);
    auto asset = key.empty() ? Ref<Object>() : bundles_.LoadAssetAndRetainAB(key, as);
    if (!asset) return {};
    auto& loaded = loaded_[asset->instanceId()];
    if (!loaded.count++) loaded.key = key;
    return asset;
}
void ResourceLoad::UnloadResource(const Ref<Object>& asset) {
    auto loaded = asset && EnableAssetBundle ? loaded_.find(asset->instanceId()) : loaded_.end();
    if (loaded == loaded_.end()) return;
    bundles_.ReleaseAB(loaded->second.key);
    if (--loaded->second.count == 0) loaded_.erase(loaded);
}
Ref<Object> ResourceLoad::LoadApart(const std::string& name, bool releaseAtOnce, const Class& as) {
    const std::string key = Key(name);
    auto asset = key.empty() ? Ref<Object>() : bundles_.LoadAssetAndRetainAB(key, as);
    if (asset && releaseAtOnce) bundles_.ReleaseAB(key);
    return asset;
}

void ResourceLoad::PreloadResource(const List<std::string>& names, bool wholeBundles, const std::string& name,
                                   const Callback<void()>& done) {
    if (!EnableAssetBundle) {
        if (builtIn_) builtIn_->Preload(names, name, done);
        return;
    }
    List<std::string> keys;
    for (auto& each : names)
        if (auto key = Key(each); !key.empty()) keys.Add(key);
    if (keys.empty()) done.Try();
    else bundles_.Preload(keys, wholeBundles, name, done);
}
void ResourceLoad::StopPreloadByName(const std::string& name) {
    if (EnableAssetBundle) bundles_.StopPreloadTaskByName(name);
    else if (builtIn_) builtIn_->StopPreloadTaskByName(name);
}
void ResourceLoad::UnloadAllResource() {
    if (EnableAssetBundle) {
        bundles_.ResetAll();
        loaded_.clear();
    }
    files_.PurgeCachedEntries();
    if (copy_.afterUnloading) copy_.afterUnloading();
}

}
