#pragma once

#include "engine/core/scene.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/util/BundleFolders.h"

#include <memory>
#include <string>

namespace Dravo::Base {
using namespace engine;

// Starts the bundle manager.
class BaseLoader : public BundleFolders {
public:
    float loadTimeThreshold = 0.01f;  // handed on to the bundle manager
    bool bPrintAB = false;

    Routine Initialize();  // one attempt
    Routine LoadLevel(std::string assetBundleName, std::string levelName, bool isAdditive);
    void Start() override;
};

// How everybody loads bundles. Each load is given back by one UnloadAssetBundle, whether or not its callback came.
class AssetLoader : public BaseLoader {
public:
    static Ref<AssetLoader> ms_Instance;
    static bool isReady;                                         // the manifest is there
    static Callback<void(std::string, std::string)> trackEvent;  // name of the event, its fields as JSON
    int m_BackgroundLoadingPriority = 2;

    static bool IsReady();
    static bool PrintAB();

    // The bundle's first asset, whatever name is asked for; all of them; a scene of it, the first without a name.
    static void LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const AssetCallback& callback);
    static void LoadAssetBundleLoadAllAssetsAsync(const std::string& assetBundleName, const AssetCallback& callback);
    static void LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName, bool isAdditive,
                               const Callback<void()>& completeCallback);
    Routine LoadLevelProxy(std::string assetBundleName, std::string levelName, bool isAdditive, Callback<void()> completeCallback);
    static void UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects);

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    Routine StartUp();
};

// Something that the bundle manager moves on once a frame.
class AssetBundleLoadOperation : public std::enable_shared_from_this<AssetBundleLoadOperation> {
public:
    virtual ~AssetBundleLoadOperation() = default;
    virtual float progress() const { return 0; }
    virtual bool Update() = 0;  // false: needs no further call
    virtual bool IsDone() = 0;
};

class AssetBundleLoadLevelOperation : public AssetBundleLoadOperation {
public:
    AssetBundleLoadLevelOperation(std::string assetBundleName, std::string levelName, bool isAdditive)
        : m_AssetBundleName(std::move(assetBundleName)), m_LevelName(std::move(levelName)), m_IsAdditive(isAdditive) {}
    float progress() const override { return m_Request ? m_Request->progress : 0; }
    bool Update() override;
    bool IsDone() override;
    // What hasn't come yet must not replace a scene that was asked for later: it ends with that one instead.
    void GiveWay(const AssetBundleLoadLevelOperation& later) {
        if (!m_IsAdditive && !later.m_IsAdditive && later.m_Request) m_Request = later.m_Request;
    }

private:
    std::string m_AssetBundleName, m_LevelName;
    bool m_IsAdditive;
    std::string m_DownloadingError;
    std::shared_ptr<SceneLoad> m_Request;
};

// Where no bundles are read there is nothing to wait for.
class AssetBundleLoadLevelSimulationOperation : public AssetBundleLoadOperation {
public:
    float progress() const override { return 1; }
    bool Update() override { return false; }
    bool IsDone() override { return true; }
};

}
