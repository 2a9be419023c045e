// Where a bundle lies, under which name and address.
#include "framework/assets/AssetBundleManager.h"

#include "framework/assets/AssetLoader.h"
#include "framework/core/Config.h"

#include <filesystem>
#include <mutex>

namespace Dravo::Base {

namespace {

// Download threads ask for lists and folders too.
std::mutex lock;
std::shared_ptr<hashCheck> remote, streamingAssets, streamingAssetsFiles2, persistent, caching;
std::string m_BaseDownloadingURL, m_BaseDownloadingPath, m_BaseInternalPath;

template<class T> T Get(const T& value) {
    std::lock_guard hold(lock);
    return value;
}
template<class T> void Set(T& value, T to) {
    std::lock_guard hold(lock);
    value.swap(to);                            // the old one goes after the lock
}

std::string WithoutScheme(const std::string& url) { return url.starts_with("file://") ? url.substr(7) : url; }

std::string ReplaceAll(std::string text, const std::string& what, const std::string& by) {
    for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += by.size()) text.replace(at, what.size(), by);
    return text;
}

}

// ---- lists and folders ----------------------------------------------------------------------------------------------

std::shared_ptr<hashCheck> AssetBundleManager::hashRemote() { return Get(remote); }
void AssetBundleManager::hashRemote(std::shared_ptr<hashCheck> list) { Set(remote, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashStreamingAssets() { return Get(streamingAssets); }
void AssetBundleManager::hashStreamingAssets(std::shared_ptr<hashCheck> list) { Set(streamingAssets, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashStreamingAssetsFiles2() { return Get(streamingAssetsFiles2); }
void AssetBundleManager::hashStreamingAssetsFiles2(std::shared_ptr<hashCheck> list) { Set(streamingAssetsFiles2, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashPersistent() { return Get(persistent); }
void AssetBundleManager::hashPersistent(std::shared_ptr<hashCheck> list) { Set(persistent, std::move(list)); }
std::shared_ptr<hashCheck> AssetBundleManager::hashCaching() { return Get(caching); }
void AssetBundleManager::hashCaching(std::shared_ptr<hashCheck> list) { Set(caching, std::move(list)); }

std::string AssetBundleManager::BaseDownloadingURL() { return Get(m_BaseDownloadingURL); }
std::string AssetBundleManager::BaseDownloadingPath() { return Get(m_BaseDownloadingPath); }
void AssetBundleManager::BaseDownloadingURL(const std::string& url) {
    Set(m_BaseDownloadingURL, url);
    Set(m_BaseDownloadingPath, WithoutScheme(url));
}
std::string AssetBundleManager::BaseInternalPath() { return Get(m_BaseInternalPath); }
void AssetBundleManager::BaseInternalPath(const std::string& path) { Set(m_BaseInternalPath, path); }
std::string AssetBundleManager::HttpDownloadingPath() { return WithoutScheme(BaseLoader::GetPersistentRelativeUrl()) + "/NewCaching/"; }
std::string AssetBundleManager::PersistentCachingPath() { return WithoutScheme(BaseLoader::GetPersistentRelativeUrl()) + "/Caching/"; }

// ---- stored names ---------------------------------------------------------------------------------------------------

void AssetBundleManager::SetEncryptSets() {
    const List<std::string> sets = {"luascript"};
    if (sAssetEncrptSets != sets) sAssetEncrptSets = sets;   // threads may be reading it already
}

bool AssetBundleManager::IsEncryptType(const std::string& fileName) {
    return std::any_of(sAssetEncrptSets.begin(), sAssetEncrptSets.end(), [&](const std::string& ending) { return fileName.ends_with(ending); });
}

std::string AssetBundleManager::GetEncryPath(const std::string& path, bool isManifest, const std::string& fileName) {
    return !isManifest && !path.ends_with(".zip") && IsEncryptType(fileName) ? path + ".zip" : path;
}

std::string AssetBundleManager::GetEncryAssetBundleName(const std::string& fileName) {
    return IsEncryptType(fileName) ? fileName + ".zip" : fileName;
}

bool AssetBundleManager::IsSingleEncrypt(const std::string& abName) {
    if (!Config::IsTrue("p_use_single_encryp")) return false;
    const std::string name = GetEncryAssetBundleName(abName);
    auto table = ABPathKey::Instance();
    const std::string stored = table ? table->Get(name).value_or(name) : name;
    if (stored == name) return false;
    if (!Is_RWing) LogWarning("load p_use_single: " + stored);
    return true;
}

int AssetBundleManager::GetABOffset(int baseOffset, int nameMod, const std::string& abName) {
    int length = 0;                            // in UTF-16 units
    for (unsigned char byte : abName) length += (byte & 0xc0) != 0x80 ? 1 + (byte >= 0xf0) : 0;
    return baseOffset + (nameMod == 0 ? length : length % nameMod);
}

bool AssetBundleManager::GetMixedRealABPath(const std::string& assetBundlePath, std::string& mixedABPath) {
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
    if (!IsSafeFileName(name)) return "";
    const std::string stored = GetEncryPath(BaseDownloadingPath() + name, isManifest, name);
    return std::filesystem::exists(stored) ? stored : GetEncryPath(BaseInternalPath() + name, isManifest, name);
}

std::string AssetBundleManager::LocalPath(const std::string& name, bool) {
    auto list = GetHashCheck(name);
    if (list && list->pathFunc) return list->pathFunc(name);
    LogWarning("LocalPath pathFunc not found");
    return "";
}

// ---- content hosts --------------------------------------------------------------------------------------------------

static std::string Address(const std::string& url, const std::string& name) {
    auto list = AssetBundleManager::hashRemote();
    return ReplaceAll(url, "$file_ver", list ? list->GetVer(name) : "current") + name;
}

std::string AssetBundleManager::GetResUrl(const std::string& name) {
    auto list = hashRemote();
    if (list && list->GetEntry(name).empty()) return "";
    return resource_url.empty() ? name : Address(resource_url, name);
}

std::string AssetBundleManager::GetResUrlOffset(const std::string& name) {
    auto list = hashRemote();
    if (resource_urls.empty() || (list && list->GetEntry(name).empty())) return GetResUrl(name);
    return Address(resource_urls[(DNS_IND + cacheRetryTimesDic[name]) % resource_urls.size()], name);
}

void AssetBundleManager::RetryTimes(const std::string& name) { ++cacheRetryTimesDic[name]; }

// The bundles' hosts differ as the first two addresses of the update description do.
void AssetBundleManager::InitResUrls(const std::string& res_url, const List<std::string>& args) {
    resource_url = res_url;
    resource_urls = {res_url};
    if (args.count() < 2) return;
    URL_LENGTH = args.count();
    std::string first, second;
    auto folder = [](const std::string& url) { return url.substr(0, url.rfind('/')); };
    const int at = UtilityTool::GetDiffStr(folder(args[0]), folder(args[1]), first, second);
    if (first.empty() || second.empty() || at < 0 || res_url.size() < size_t(at)) return;

    const std::string head = res_url.substr(0, at), tail = res_url.substr(at);
    auto with = [&](const std::string& host, const std::string& other) {
        return tail.starts_with(other) ? head + host + tail.substr(other.size()) : res_url;
    };
    resource_urls = {with(first, second), with(second, first)};
    resource_url = resource_urls[DNS_IND % 2];
    LogInfo("resource_urls:" + ToJson(resource_urls));
}

void AssetBundleManager::NEXT_DNS() {
    if (DNS_LIST.empty()) return;
    DNS_IND = (DNS_IND + 1) % DNS_LIST.count();
    if (DNS_IND < resource_urls.count()) resource_url = resource_urls[DNS_IND];
    LogInfo(Format("NEXT_DNS:{},resource_url:{}", DNS_IND, resource_url));
}

int AssetBundleManager::GetTimeout(int i) {
    const int timeout = time_list[i % time_list.count()];
    LogWarning(Format("GetTimeout:{} time_list.Length:{} timeout:{}", i, time_list.count(), timeout));
    return timeout;
}

// ---- where a bundle comes from --------------------------------------------------------------------------------------

// The first source whose file is the one that the content host has.
std::shared_ptr<hashCheck> AssetBundleManager::GetHashCheck(const std::string& assetBundleName) {
    if (s_IsLocalRWing) return hashStreamingAssets();
    auto remote = hashRemote();
    if (!remote) return nullptr;
    const std::string file = GetEncryAssetBundleName(assetBundleName);
    const int64_t wanted = remote->GetCheckSum(file);
    if (wanted == 0) return nullptr;
    for (const auto& list : {hashCaching(), hashStreamingAssets(), hashPersistent(), remote})
        if (list && list->GetCheckSum(file) == wanted) return list;
    return nullptr;
}

bool AssetBundleManager::IsRemote(const std::string& name) {
    auto remote = hashRemote();
    return !isLocal && !s_IsLocalRWing && remote && GetHashCheck(name) == remote;
}

bool AssetBundleManager::IsInRemote(const std::string& name) {
    auto remote = hashRemote();
    return remote && !remote->GetEntry(GetEncryPath(name, false, name)).empty();
}

bool AssetBundleManager::IsLocalFile(const std::string& assetbundleName) {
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
    auto remote = hashRemote(), cached = hashCaching();
    const std::string file = GetEncryAssetBundleName(name);
    const int64_t wanted = remote ? remote->GetCheckSum(file) : 0;
    return wanted != 0 && cached && cached->GetCheckSum(file) == wanted;
}

// The engine's own cache. Each path is looked for once.
bool AssetBundleManager::IsInCaching(const std::string& name) {
    auto remote = hashRemote();
    if (!remote) return false;
    const std::string path = PersistentCachingPath() + name.substr(0, name.find('.')) + "/" + (*remote)[name] + "/__data";
    auto [known, isNew] = checkCachPathExistDic.try_emplace(path);
    if (isNew) known->second = std::filesystem::exists(path);
    return known->second;
}

}
