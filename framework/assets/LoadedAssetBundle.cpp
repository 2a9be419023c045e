#include "framework/assets/LoadedAssetBundle.h"

#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/net/http/WWW.h"

namespace Dravo::Base {

// ---- LoadConfig -----------------------------------------------------------------------------------------------------

const Value LoadConfig::LEVEL_OBJ = std::string("level");

std::shared_ptr<AssetRequest> LoadConfig::Load(const Ref<Bundle>& abundle, const std::string& aName) const {
    if (loadType == SINGLE) return abundle->LoadAsync(aName);
    return loadType == ALL ? abundle->LoadAllAsync() : nullptr;
}

Value LoadConfig::GetAsset(const std::shared_ptr<AssetRequest>& abr) const {
    if (loadType == LEVEL) return LEVEL_OBJ;
    if (!abr || !abr->done) return {};
    if (loadType == ALL) return abr->assets;
    return loadType == SINGLE && !abr->assets.empty() ? Value(abr->assets[0]) : Value();
}

// ---- LoadedAssetBundle ----------------------------------------------------------------------------------------------

bool LoadedAssetBundle::IsIdle() const {
    if (m_AssetBundle || m_bgId || m_cWWW || m_LoadAssetRequest) return false;
    if (m_WWW && (!m_WWW->isDone() || !m_WWW->bytes.empty() || m_AssetBundleRequest)) return false;
    return !m_AssetBundleRequest || (m_AssetBundleRequest->done() && !m_AssetBundleRequest->bundle());
}

const std::string& LoadedAssetBundle::AssetName() {
    if (m_AssetBundle && m_AssetName.empty() && !m_AssetBundle->assetNames().empty()) m_AssetName = m_AssetBundle->assetNames()[0];
    return m_AssetName;
}

bool LoadedAssetBundle::LoadAsset(const LoadConfig& config) {
    if (AssetName().empty()) return false;
    if (m_LoadAssetRequest && m_LoadAssetRequest->assets.Contains(nullptr)) m_LoadAssetRequest = nullptr;        // one was destroyed meanwhile
    if (m_AssetBundle && !m_LoadAssetRequest) m_LoadAssetRequest = config.Load(m_AssetBundle, AssetName());
    return m_LoadAssetRequest && m_LoadAssetRequest->done;
}

// The resource worker may still be at a request: it is let go, never written to.
void LoadedAssetBundle::ClearLoadState() {
    m_WWW = nullptr;
    m_cWWW = nullptr;
    m_Fetched = nullptr;
    if (m_AssetBundleRequest && m_AssetBundleRequest->done()) m_AssetBundleRequest = nullptr;
}

void LoadedAssetBundle::Dispose() {
    if (!m_AssetBundle && m_AssetBundleRequest && m_AssetBundleRequest->done()) m_AssetBundle = m_AssetBundleRequest->bundle();
    if (m_AssetBundle) m_AssetBundle->Unload(true);
    m_AssetBundle = nullptr;
    m_AssetBundleRequest = nullptr;
    AssetBundleManager::abBundleDic.erase(name());
    ClearLoadState();
    m_ReferencedCount = 0;
    m_bgId = 0;
    m_LoadAssetRequest = nullptr;
}

}

DESCRIBE(Dravo::Base::CachedAssetBundle) { FIELDS(name, hash) }
DESCRIBE(Dravo::Base::LoadedAssetBundle) {
    FIELDS(m_cachedAssetBundle, retryTime, m_bgId, m_IsLoadingAssetBundleManifest, m_ReferencedCount, m_AssetBundle, m_AssetName)
    METHODS(IsMem, IsResValid, IsIdle, MissOperate, IsDispose, AssetName, ClearLoadState, Dispose)
}
