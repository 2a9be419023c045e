#pragma once

#include "engine/data/bundle.h"
#include "framework/net/http/WWW.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Dravo::Base {
using namespace engine;

class EncryptResourceLoader;
struct FetchedBytes;

// What somebody waits for in a bundle, and whom to give it.
struct LoadConfig {
    static constexpr int ALL = 0, SINGLE = 1, LEVEL = 2;
    static const Value LEVEL_OBJ;  // what a scene bundle gives: there is nothing to load in it

    Callback<void(Value)> callback;
    int loadType = ALL;

    std::shared_ptr<AssetRequest> Load(const Ref<Bundle>& abundle, const std::string& aName) const;
    Value GetAsset(const std::shared_ptr<AssetRequest>& abr) const;
    void Call(const Value& o) const { callback.Try(o); }
};

// Why a content host's file hasn't arrived. Only the second and third let one doubt the list that names it.
enum class FetchFailure { NoConnection, NotFound, WrongBytes, NoStorage };

// All that the bundle manager knows of one bundle. It stays in the manager's table when the bundle is unloaded, and is used
// again by the next request.
class LoadedAssetBundle : public std::enable_shared_from_this<LoadedAssetBundle> {
public:
    SharedRef<EncryptResourceLoader> m_WWW;   // the resource worker reads or decrypts it
    SharedRef<WWW> m_cWWW;                    // its bytes come from a content host
    std::shared_ptr<FetchedBytes> m_Fetched;  // … and, once there, are checked and stored on another thread
    CachedAssetBundle m_cachedAssetBundle;
    int retryTime = 1;
    uint32_t m_bgId = 0;  // the background download that fetches it
    bool m_IsLoadingAssetBundleManifest = false;
    int m_ReferencedCount = 1;
    Ref<Bundle> m_AssetBundle;
    SharedRef<BundleRequest> m_AssetBundleRequest;
    SharedRef<AssetRequest> m_LoadAssetRequest;  // one for the life of the bundle
    std::string m_AssetName;
    FetchFailure failure = FetchFailure::NoConnection;  // of the last fetch, for the next one
    bool loading = false;                               // among the loads in flight

    LoadedAssetBundle(CachedAssetBundle key, bool isLoadingAssetBundleManifest)
        : m_cachedAssetBundle(std::move(key)), m_IsLoadingAssetBundleManifest(isLoadingAssetBundleManifest) {}

    const std::string& name() const { return m_cachedAssetBundle.name; }
    bool IsMem() const;
    bool IsResValid() const;   // loaded, or being made of its bytes
    bool IsIdle() const;       // neither loaded nor on its way
    bool MissOperate() const;  // wanted, yet nobody fetches it
    bool IsDispose() const;

    std::string AssetName();                   // of its first asset
    bool LoadAsset(const LoadConfig& config);  // true once the asset is there
    void ClearLoadState();
    void Dispose();  // unloads the bundle with its assets
};

}
