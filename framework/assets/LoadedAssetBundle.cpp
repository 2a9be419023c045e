/*
 * Keeps the state of one bundle from its download or bundle request to its disposal, and reads
 * assets out of it. The load type in a LoadConfig decides what is requested and in which form the
 * result is handed over. LoadAsset starts the request and is called again until it returns true;
 * GetAsset then takes the value from the finished request. The state queries derive their answers
 * from the same few pointers and the reference count, which Dispose resets together.
 */
#include "framework/assets/LoadedAssetBundle.h"

#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/net/http/WWW.h"

namespace Dravo::Base {

// ---- LoadConfig -----------------------------------------------------------------------------------------------------

const Value LoadConfig::LEVEL_OBJ = std::string("level");

// A level gets no request at all; GetAsset answers for it without one.
std::shared_ptr<AssetRequest> LoadConfig::Load(const Ref<Bundle>& abundle, const std::string& aName) const {
    if (loadType == SINGLE) return abundle->LoadAsync(aName);
    return loadType == ALL ? abundle->LoadAllAsync() : nullptr;
}

Value LoadConfig::GetAsset(const std::shared_ptr<AssetRequest>& abr) const {
    // Comes before the check of the request, which would otherwise turn every level into an empty
    // value.
    if (loadType == LEVEL) return LEVEL_OBJ;
    if (!abr || !abr->done) return {};
    if (loadType == ALL) return abr->assets;
    // A finished request that found nothing gives an empty value, where ALL gives an empty list.
    return loadType == SINGLE && !abr->assets.empty() ? Value(abr->assets[0]) : Value();
}

// ---- LoadedAssetBundle ----------------------------------------------------------------------------------------------

bool LoadedAssetBundle::IsMem() const {
    REPLACEABLE(IsMem);
    return bool(m_AssetBundle);
}
bool LoadedAssetBundle::IsResValid() const {
    REPLACEABLE(IsResValid);
    return m_AssetBundle || m_AssetBundleRequest;
}
bool LoadedAssetBundle::MissOperate() const {
    REPLACEABLE(MissOperate);
    // Somebody still holds the entry, but nothing is loaded and nothing is on its way.
    return m_ReferencedCount >= 1 && IsIdle();
}
bool LoadedAssetBundle::IsDispose() const {
    REPLACEABLE(IsDispose);
    // Goes by the count alone, so it can be true before Dispose has released anything.
    return m_ReferencedCount == 0;
}

bool LoadedAssetBundle::IsIdle() const {
    REPLACEABLE(IsIdle);
    if (m_AssetBundle || m_bgId || m_cWWW || m_LoadAssetRequest) return false;
    // Fetched bytes still have to become a bundle, so they count as work; a fetch that ended with
    // none, and without a bundle request, doesn't.
    if (m_WWW && (!m_WWW->isDone() || !m_WWW->bytes().empty() || m_AssetBundleRequest)) return false;
    // A request that finished without a bundle has failed and leaves the entry idle, though
    // IsResValid stays true until it is cleared.
    return !m_AssetBundleRequest || (m_AssetBundleRequest->done() && !m_AssetBundleRequest->bundle());
}

std::string LoadedAssetBundle::AssetName() {
    REPLACEABLE(AssetName);
    // The first name is kept once the bundle is there; until then the name stays empty and
    // LoadAsset returns false.
    if (m_AssetBundle && m_AssetName.empty() && !m_AssetBundle->assetNames().empty()) m_AssetName = m_AssetBundle->assetNames()[0];
    return m_AssetName;
}

bool LoadedAssetBundle::LoadAsset(const LoadConfig& config) {
    REPLACEABLE(LoadAsset, config);
    if (AssetName().empty()) return false;
    // One destroyed asset discards the whole request, so the next line reads them again.
    if (m_LoadAssetRequest && m_LoadAssetRequest->assets.Contains(nullptr)) m_LoadAssetRequest = nullptr;  // one was destroyed meanwhile
    if (m_AssetBundle && !m_LoadAssetRequest) m_LoadAssetRequest = config.Load(m_AssetBundle, AssetName());
    return m_LoadAssetRequest && m_LoadAssetRequest->done;
}

void LoadedAssetBundle::ClearLoadState() {
    REPLACEABLE(ClearLoadState);
    m_WWW = nullptr;
    m_cWWW = nullptr;
    m_Fetched = nullptr;
    // One still running is kept, since its bundle has yet to come out of it.
    if (m_AssetBundleRequest && m_AssetBundleRequest->done()) m_AssetBundleRequest = nullptr;
}

void LoadedAssetBundle::Dispose() {
    REPLACEABLE(Dispose);
    // A finished request may hold a bundle that nobody has taken over; it is fetched here so that
    // it gets unloaded, too.
    if (!m_AssetBundle && m_AssetBundleRequest && m_AssetBundleRequest->done()) m_AssetBundle = m_AssetBundleRequest->bundle();
    if (m_AssetBundle) m_AssetBundle->Unload(true);
    m_AssetBundle = nullptr;
    m_AssetBundleRequest = nullptr;
    AssetBundleManager::abBundleDic.erase(name());
    ClearLoadState();
    m_ReferencedCount = 0;
    m_bgId = 0;
    m_LoadAssetRequest = nullptr;
    m_AssetName.clear();  // the next version may begin with another asset
}

}

DESCRIBE(Dravo::Base::LoadConfig) {
    FIELDS(callback, loadType)
    CONSTANTS(ALL, SINGLE, LEVEL, LEVEL_OBJ)
    METHODS(Load, GetAsset, Call)
}
DESCRIBE(Dravo::Base::LoadedAssetBundle) {
    using namespace Dravo::Base;
    using Key = const CachedAssetBundle&;
    // Each overload fills in the one source that the bundle comes from, which IsIdle then takes
    // into account.
    METHOD(New, [](Key key, bool isManifest) { return std::make_shared<Self>(key, isManifest); })
    METHOD(New, [](std::shared_ptr<EncryptResourceLoader> request, Key key, bool isManifest) {
        auto entry = std::make_shared<Self>(key, isManifest);
        entry->m_WWW = request;
        return entry;
    })
    METHOD(New, [](std::shared_ptr<WWW> request, Key key, bool isManifest) {
        auto entry = std::make_shared<Self>(key, isManifest);
        entry->m_cWWW = request;
        // Set here and for a download id; the other overloads leave `retryTime` at its default.
        entry->retryTime = 5;
        return entry;
    })
    METHOD(New, [](uint32_t download, Key key, bool isManifest) {
        auto entry = std::make_shared<Self>(key, isManifest);
        entry->m_bgId = download;
        entry->retryTime = 5;
        return entry;
    })
    METHOD(New, [](std::shared_ptr<BundleRequest> request, Key key, bool isManifest) {
        auto entry = std::make_shared<Self>(key, isManifest);
        entry->m_AssetBundleRequest = request;
        return entry;
    })
    FIELDS(m_WWW, m_cWWW, m_cachedAssetBundle, retryTime, m_bgId, m_IsLoadingAssetBundleManifest, m_ReferencedCount, m_AssetBundle,
           m_AssetBundleRequest, m_LoadAssetRequest, m_AssetName)
    METHODS(IsMem, IsResValid, IsIdle, MissOperate, IsDispose, AssetName, LoadAsset, ClearLoadState, Dispose)
}
