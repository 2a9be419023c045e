#include "framework/assets/AssetLoader.h"
#include "engine/core/begins-anew.h"

#include "framework/core/Routines.h"

namespace Dravo::Base {

Ref<AssetLoader> AssetLoader::ms_Instance;
bool AssetLoader::isReady = false;
Callback<void(std::string, std::string)> AssetLoader::trackEvent;
static const BeginsAnew tracking(AssetLoader::trackEvent);

// ---- start ----------------------------------------------------------------------------------------------------------

void BaseLoader::Start() {
    REPLACEABLE(Start);
    StartRoutine(Initialize());
}

Routine BaseLoader::Initialize() {
    REPLACEABLE_ROUTINE(Initialize);
    KeepAcrossScenes(object);
    AssetBundleManager::BaseDownloadingURL(GetBasePersistentUrl());
    AssetBundleManager::BaseInternalPath(GetStreamingAssetsPath());
    AssetBundleManager::loadTimeThreshold = loadTimeThreshold;
    co_await AssetBundleManager::Initialize(GetPlatformFolderForAssetBundles());
}

void AssetLoader::Awake() {
    REPLACEABLE(Awake);
    isReady = false;
    ms_Instance = Ref(this);
}
void AssetLoader::Start() {
    REPLACEABLE(Start);
    StartRoutine(StartUp());
}
void AssetLoader::OnDestroy() {
    REPLACEABLE(OnDestroy);
    ms_Instance = nullptr;
    isReady = false;
}

bool AssetLoader::IsReady() {
    REPLACEABLE_STATIC(IsReady);
    return isReady;
}
bool AssetLoader::PrintAB() {
    REPLACEABLE_STATIC(PrintAB);
    return ms_Instance && ms_Instance->bPrintAB;
}

Routine AssetLoader::StartUp() {
    const float start = Time::appTime();
    int attempts = 0;
    while (!isReady) {
        co_await Initialize();
        ++attempts;
        isReady = bool(AssetBundleManager::m_AssetBundleManifest);
        if (isReady) break;
        AssetBundleManager::NEXT_DNS();
        co_await Seconds(1);
    }
    const float now = Time::appTime();
    Guarded("trackEvent", [&] {
        trackEvent.Try("abm_initialize_end", Format(R"({"since_start_time":{},"consume":{},"loop_times":{}})", now, now - start, attempts));
    });
    LogWarning(Format("cost time,manifest加载完成{}", Time::realTime()));
}

// ---- loads ----------------------------------------------------------------------------------------------------------

void AssetLoader::LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const AssetCallback& callback) {
    REPLACEABLE_STATIC(LoadAssetAsync, assetBundleName, assetName, callback);
    AssetBundleManager::LoadAssetAsync(assetBundleName, assetName, &classOf<Object>, callback);
}
void AssetLoader::LoadAssetBundleLoadAllAssetsAsync(const std::string& assetBundleName, const AssetCallback& callback) {
    REPLACEABLE_STATIC(LoadAssetBundleLoadAllAssetsAsync, assetBundleName, callback);
    AssetBundleManager::LoadAssetBundleLoadAllAssetsAsync(assetBundleName, callback);
}
void AssetLoader::UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects) {
    REPLACEABLE_STATIC(UnloadAssetBundle, assetBundleName, unloadAllLoadedObjects);
    AssetBundleManager::UnloadAssetBundle(assetBundleName, unloadAllLoadedObjects);
}

void AssetLoader::LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName, bool isAdditive,
                                 const Callback<void()>& completeCallback) {
    REPLACEABLE_STATIC(LoadLevelAsync, assetBundleName, levelName, isAdditive, completeCallback);
    if (ms_Instance) ms_Instance->StartRoutine(ms_Instance->LoadLevelProxy(assetBundleName, levelName, isAdditive, completeCallback));
}

Routine AssetLoader::LoadLevelProxy(std::string assetBundleName, std::string levelName, bool isAdditive,
                                    Callback<void()> completeCallback) {
    REPLACEABLE_ROUTINE(LoadLevelProxy, assetBundleName, levelName, isAdditive, completeCallback);
    co_await LoadLevel(assetBundleName, levelName, isAdditive);
    completeCallback.Try();
}

Routine BaseLoader::LoadLevel(std::string assetBundleName, std::string levelName, bool isAdditive) {
    REPLACEABLE_ROUTINE(LoadLevel, assetBundleName, levelName, isAdditive);
    auto operation = AssetBundleManager::LoadLevelAsync(assetBundleName, levelName, isAdditive);
    while (operation && !operation->IsDone()) co_await NextFrame();  // scripts may have replaced the call
}

bool AssetBundleLoadLevelOperation::Update() {
    REPLACEABLE(Update);
    if (m_Request) return false;
    auto entry = AssetBundleManager::GetLoadedAssetBundle(m_AssetBundleName, m_DownloadingError, true);
    if (!entry) {
        const auto dropped = [](const std::string& name) {
            const auto state = AssetBundleManager::GetLoadState(name);
            return state && state->IsDispose() && state->IsIdle();
        };
        if (!AssetBundleManager::GetLoadState(m_AssetBundleName) ||  // unloaded while nobody wanted it
            std::ranges::any_of(AssetBundleManager::CheckLoadDependencies(m_AssetBundleName), dropped))
            m_DownloadingError = m_AssetBundleName + " was given back before it came";
        return m_DownloadingError.empty();
    }
    const auto& scenes = entry->m_AssetBundle->scenePaths();
    if (m_LevelName.empty() && !scenes.empty()) m_LevelName = std::filesystem::path(scenes[0]).stem().string();
    m_Request = LoadSceneAsync(m_LevelName, m_IsAdditive);
    return false;
}

bool AssetBundleLoadLevelOperation::IsDone() {
    REPLACEABLE(IsDone);
    if (m_Request) return m_Request->done;
    if (!m_DownloadingError.empty()) LogError(m_DownloadingError);
    return !m_DownloadingError.empty();
}

}

DESCRIBE(Dravo::Base::BaseLoader, Dravo::Base::BundleFolders) {
    FIELDS(loadTimeThreshold, bPrintAB)
    ROUTINES(Initialize, LoadLevel)
}
DESCRIBE(Dravo::Base::AssetLoader, Dravo::Base::BaseLoader) {
    FIELDS(m_BackgroundLoadingPriority)
    STATICS(ms_Instance, isReady, trackEvent)
    METHODS(IsReady, PrintAB, LoadAssetAsync, LoadAssetBundleLoadAllAssetsAsync, LoadLevelAsync, UnloadAssetBundle)
    ROUTINES(LoadLevelProxy)
}
DESCRIBE(Dravo::Base::AssetBundleLoadLevelOperation) {
    VIEWS(progress)
    METHODS(Update, IsDone)
}
