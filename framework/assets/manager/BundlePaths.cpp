// Where a bundle lies, under which name and address.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/archive.h"
#include "engine/data/text.h"
#include "framework/assets/AssetLoader.h"
#include "framework/core/Config.h"

#include <mutex>

namespace Dravo::Base {

namespace {

// Download threads ask for lists and folders too.
std::mutex lock;
std::shared_ptr<hashCheck> remote, streamingAssets, streamingAssetsFiles2, persistent, caching;
std::string m_BaseDownloadingURL, m_BaseDownloadingPath, m_BaseInternalPath;
Json encryptSets = Json::list().Add(ABPathKey::luaStr);

template<class T> T Get(const T& value) {
    std::lock_guard hold(lock);
    return value;
}
template<class T> void Set(T& value, T to) {
    std::lock_guard hold(lock);
    std::swap(value, to);  // the old one goes after the lock
}

std::string WithoutScheme(const std::string& url) { return url.starts_with("file://") ? url.substr(7) : url; }

}

// ---- lists and folders ----------------------------------------------------------------------------------------------

std::shared_ptr<hashCheck> AssetBundleManager::hashRemote() { return Get(remote); }
void AssetBundleManager::hashRemote(std::shared_ptr<hashCheck> list) { Set(remote, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashStreamingAssets() { return Get(streamingAssets); }
void AssetBundleManager::hashStreamingAssets(std::shared_ptr<hashCheck> list) {
    if (auto old = hashStreamingAssets()) old->hasOwnNames = false;
    if (list) list->hasOwnNames = true;
    Set(streamingAssets, std::move(list));
}
std::shared_ptr<hashCheck> AssetBundleManager::hashStreamingAssetsFiles2() { return Get(streamingAssetsFiles2); }
void AssetBundleManager::hashStreamingAssetsFiles2(std::shared_ptr<hashCheck> list) { Set(streamingAssetsFiles2, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashPersistent() { return Get(persistent); }
void AssetBundleManager::hashPersistent(std::shared_ptr<hashCheck> list) { Set(persistent, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashCaching() { return Get(caching); }
void AssetBundleManager::hashCaching(std::shared_ptr<hashCheck> list) { Set(caching, std::move(list)); }

List<std::shared_ptr<hashCheck>> AssetBundleManager::mCacheList() {
    std::lock_guard hold(lock);
    return {caching, streamingAssets, persistent, remote};
}

std::string AssetBundleManager::BaseDownloadingURL() {
    REPLACEABLE_STATIC(BaseDownloadingURL);
    return Get(m_BaseDownloadingURL);
}
std::string AssetBundleManager::BaseDownloadingPath() {
    REPLACEABLE_STATIC(BaseDownloadingPath);
    return Get(m_BaseDownloadingPath);
}
void AssetBundleManager::BaseDownloadingURL(const std::string& url) {
    REPLACEABLE_STATIC(BaseDownloadingURL, url);
    Set(m_BaseDownloadingURL, url);
    Set(m_BaseDownloadingPath, WithoutScheme(url));
}
std::string AssetBundleManager::BaseInternalPath() {
    REPLACEABLE_STATIC(BaseInternalPath);
    return Get(m_BaseInternalPath);
}
void AssetBundleManager::BaseInternalPath(const std::string& path) {
    REPLACEABLE_STATIC(BaseInternalPath, path);
    Set(m_BaseInternalPath, path);
}
std::string AssetBundleManager::HttpDownloadingPath() {
    REPLACEABLE_STATIC(HttpDownloadingPath);
    return WithoutScheme(BaseLoader::GetPersistentRelativeUrl()) + "/NewCaching/";
}
std::string AssetBundleManager::PersistentCachingPath() {
    REPLACEABLE_STATIC(PersistentCachingPath);
    return WithoutScheme(BaseLoader::GetPersistentRelativeUrl()) + "/Caching/";
}

// ---- stored names ---------------------------------------------------------------------------------------------------

SharedRef<ListView<std::string>> AssetBundleManager::sAssetEncrptSets() {
    return ListView<std::string>::OfJson([](const auto& use) {
        std::lock_guard hold(lock);
        use(encryptSets);
    });
}
void AssetBundleManager::sAssetEncrptSets(const SharedRef<ListView<std::string>>& endings) {
    Set(encryptSets, endings ? engine::ToJson(endings) : Json::list());
}
void AssetBundleManager::SetEncryptSets() {
    REPLACEABLE_STATIC(SetEncryptSets);
    Set(encryptSets, Json::list().Add(ABPathKey::luaStr));
}

bool AssetBundleManager::IsEncryptType(const std::string& fileName) {
    REPLACEABLE_STATIC(IsEncryptType, fileName);
    std::lock_guard hold(lock);
    return std::ranges::any_of(encryptSets.items(), [&](const Json& ending) { return fileName.ends_with(ending.text()); });
}

std::string AssetBundleManager::GetEncryPath(const std::string& path, bool isManifest, const std::string& fileName) {
    REPLACEABLE_STATIC(GetEncryPath, path, isManifest, fileName);
    return !isManifest && !path.ends_with(".zip") && IsEncryptType(fileName) ? path + ".zip" : path;
}

std::string AssetBundleManager::GetEncryAssetBundleName(const std::string& fileName) {
    REPLACEABLE_STATIC(GetEncryAssetBundleName, fileName);
    return IsEncryptType(fileName) ? fileName + ".zip" : fileName;
}

bool AssetBundleManager::IsSingleEncrypt(const std::string& abName) {
    REPLACEABLE_STATIC(IsSingleEncrypt, abName);
    if (!Config::IsTrue("p_use_single_encryp")) return false;
    const std::string name = GetEncryAssetBundleName(abName);
    auto table = ABPathKey::Instance();
    const std::string stored = table ? table->Get(name).value_or(name) : name;
    if (stored == name) return false;
    if (!Is_RWing) LogWarning("load p_use_single: " + stored);
    return true;
}

int AssetBundleManager::GetABOffset(int baseOffset, int nameMod, const std::string& abName) {
    REPLACEABLE_STATIC(GetABOffset, baseOffset, nameMod, abName);
    const auto length = int(ToUtf16(abName).size());
    return baseOffset + (nameMod == 0 ? length : length % nameMod);
}

int AssetBundleManager::PackageOffset(const std::string& abName) {
    const int baseOffset = m_abBaseOffset, nameMod = m_abNameMod;
    return baseOffset >= 1 && nameMod >= 1 ? GetABOffset(baseOffset, nameMod, abName) : 0;
}

bool AssetBundleManager::GetMixedRealABPath(const std::string& assetBundlePath, std::string& mixedABPath) {
    REPLACEABLE_STATIC(GetMixedRealABPath, assetBundlePath, mixedABPath);
    mixedABPath = assetBundlePath;
    const std::string root = BaseLoader::GetStreamingAssetsPath();
    auto table = ABPathKey::Instance();
    if (!table || !assetBundlePath.starts_with(root)) return false;
    const std::string stored = table->Get(assetBundlePath.substr(root.size())).value_or("");
    if (stored.empty()) return false;
    mixedABPath = root + stored;
    return true;
}

// ---- local files ----------------------------------------------------------------------------------------------------

std::string AssetBundleManager::LocalPathNoVer(const std::string& name, bool isManifest) {
    REPLACEABLE_STATIC(LocalPathNoVer, name, isManifest);
    if (!IsSafeFileName(name)) return "";
    const std::string stored = GetEncryPath(BaseDownloadingPath() + name, isManifest, name);
    return FileSize(stored) ? stored : GetEncryPath(BaseInternalPath() + name, isManifest, name);
}

std::string AssetBundleManager::LocalPath(const std::string& name, bool isManifest) {
    REPLACEABLE_STATIC(LocalPath, name, isManifest);
    auto list = GetHashCheck(name);
    if (list && list->pathFunc) return list->pathFunc(name);
    LogWarning("LocalPath pathFunc not found");
    return "";
}

// ---- content hosts --------------------------------------------------------------------------------------------------

static std::string Address(const std::string& url, const std::string& name) {
    auto list = AssetBundleManager::hashRemote();
    return Replace(url, "$file_ver", list ? list->GetVer(name) : "current") + name;
}

std::optional<std::string> AssetBundleManager::GetResUrl(const std::string& name) {
    REPLACEABLE_STATIC(GetResUrl, name);
    auto list = hashRemote();
    if (list && list->GetEntry(name).empty()) return std::nullopt;
    return resource_url.empty() ? name : Address(resource_url, name);
}

std::optional<std::string> AssetBundleManager::GetResUrlOffset(const std::string& name) {
    REPLACEABLE_STATIC(GetResUrlOffset, name);
    auto list = hashRemote();
    if (resource_urls.empty() || (list && list->GetEntry(name).empty())) return GetResUrl(name);
    return Address(resource_urls[(DNS_IND + cacheRetryTimesDic[name]) % resource_urls.size()], name);
}

void AssetBundleManager::RetryTimes(const std::string& name) {
    REPLACEABLE_STATIC(RetryTimes, name);
    ++cacheRetryTimesDic[name];
}

// The bundles' hosts differ as the first two addresses of the update description do.
void AssetBundleManager::InitResUrls(const std::string& res_url, const List<std::string>& args) {
    REPLACEABLE_STATIC(InitResUrls, res_url, args);
    resource_url = res_url;
    resource_urls = {res_url};
    if (args.count() < 2) return;
    URL_LENGTH = args.count();
    std::string first, second;
    auto folder = [](const std::string& url) { return url.substr(0, url.rfind('/')); };
    const std::string one = folder(args[0]), two = folder(args[1]);
    UtilityTool::GetDiffStr(one, two, first, second);  // whose result is -1 for short addresses
    auto at = size_t(std::ranges::mismatch(one, two).in1 - one.begin());
    if (at == std::min(one.size(), two.size())) at = 0;  // one begins with the other
    if (first.empty() || second.empty() || res_url.size() < at) return;

    const std::string head = res_url.substr(0, at), tail = res_url.substr(at);
    auto with = [&](const std::string& host, const std::string& other) {
        return tail.starts_with(other) ? head + host + tail.substr(other.size()) : res_url;
    };
    resource_urls = {with(first, second), with(second, first)};
    resource_url = resource_urls[DNS_IND % 2];
    LogInfo("resource_urls:" + ToJson(resource_urls));
}

void AssetBundleManager::NEXT_DNS() {
    REPLACEABLE_STATIC(NEXT_DNS);
    if (DNS_LIST.empty()) return;
    DNS_IND = (DNS_IND + 1) % DNS_LIST.count();
    if (DNS_IND < resource_urls.count()) resource_url = resource_urls[DNS_IND];
    LogInfo(Format("NEXT_DNS:{},resource_url:{}", DNS_IND, resource_url));
}

int AssetBundleManager::GetTimeout(int i) {
    REPLACEABLE_STATIC(GetTimeout, i);
    const int timeout = time_list[i % std::max(time_list.count(), 1)];
    LogWarning(Format("GetTimeout:{} time_list.Length:{} timeout:{}", i, time_list.count(), timeout));
    return timeout;
}

// ---- where a bundle comes from --------------------------------------------------------------------------------------

// The first source whose file is the one that the content host has.
std::shared_ptr<hashCheck> AssetBundleManager::GetHashCheck(const std::string& assetBundleName) {
    REPLACEABLE_STATIC(GetHashCheck, assetBundleName);
    if (s_IsLocalRWing) return hashStreamingAssets();
    auto remote = hashRemote();
    if (!remote) return nullptr;
    const std::string file = GetEncryAssetBundleName(assetBundleName);
    const int64_t wanted = remote->GetCheckSum(file);
    if (wanted == 0) return nullptr;
    for (const auto& list : mCacheList())
        if (list && list->GetCheckSum(file) == wanted) return list;
    return nullptr;
}

bool AssetBundleManager::IsRemote(const std::string& name) {
    REPLACEABLE_STATIC(IsRemote, name);
    auto remote = hashRemote();
    return !isLocal && !s_IsLocalRWing && remote && GetHashCheck(name) == remote;
}

bool AssetBundleManager::IsInRemote(const std::string& name) {
    REPLACEABLE_STATIC(IsInRemote, name);
    auto remote = hashRemote();
    return remote && !remote->GetEntry(GetEncryPath(name, false, name)).empty();
}

bool AssetBundleManager::IsLocalFile(const std::string& assetbundleName) {
    REPLACEABLE_STATIC(IsLocalFile, assetbundleName);
    if (assetbundleName.empty()) {
        LogWarning("IsLocalFile assetbundleName is Null");
        return false;
    }
    auto remote = hashRemote();
    if (remote == hashStreamingAssets()) return true;
    auto source = GetHashCheck(assetbundleName);
    return source && source != remote;
}

bool AssetBundleManager::IsNewCaching(const std::string& name) {
    REPLACEABLE_STATIC(IsNewCaching, name);
    auto remote = hashRemote(), cached = hashCaching();
    const std::string file = GetEncryAssetBundleName(name);
    const int64_t wanted = remote ? remote->GetCheckSum(file) : 0;
    return wanted != 0 && cached && cached->GetCheckSum(file) == wanted;
}

// The engine's own cache. Each path is looked for once.
bool AssetBundleManager::IsInCaching(const std::string& name) {
    REPLACEABLE_STATIC(IsInCaching, name);
    auto remote = hashRemote();
    if (!remote) return false;
    const std::string path = PersistentCachingPath() + name.substr(0, name.find('.')) + "/" + (*remote)[name] + "/__data";
    auto [known, isNew] = checkCachPathExistDic.try_emplace(path);
    if (isNew) known->second = FileSize(path).has_value();
    return known->second;
}

}
