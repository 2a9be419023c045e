#include "engine/core/begins-anew.h"
#include "engine/data/bundle.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/package/ChannelCfg.h"
#include "framework/main/utility/Utility.h"

namespace Dravo::Script {
using namespace Base;

std::string Utility::m_StreamingAssetsPath;
int Utility::m_StreamingPathLength = 0;
bool Utility::initAndroidAssetLoader = false;
static const BeginsAnew package(Utility::m_StreamingAssetsPath, Utility::m_StreamingPathLength, Utility::initAndroidAssetLoader);

static const std::string fileAddress = "file:///";

std::string Utility::GetAssetPath(const std::string& assetBundleName) {
    REPLACEABLE_STATIC(GetAssetPath, assetBundleName);
    if (!AssetBundleManager::hashCaching()) AssetBundleManager::InitHashCachingCheck();
    const auto cached = BgDownloadFileMgr::GetCurNewCachingDataPath(assetBundleName);
    if (FileIsExist(cached)) return cached.find(fileAddress) != std::string::npos ? cached : fileAddress + cached;
    return BaseLoader::GetStreamingAssetsPath() + assetBundleName;
}

void Utility::LoadStreamingAssets(const std::string& assetBundlePath, Ref<Bundle>& assetBundle, const std::string& assetBundleName) {
    REPLACEABLE_STATIC(LoadStreamingAssets, assetBundlePath, assetBundle, assetBundleName);
    const auto prefix = BaseLoader::GetStreamingAssetsPath();
    const auto garbled = ABPathKey::Instance();
    std::string path = assetBundlePath;
    assetBundle = nullptr;
    if (path.starts_with(prefix) && garbled)
        if (auto name = garbled->Get(path.substr(prefix.size()))) path = prefix + *name;

    // A channel may hide its bundles behind so many other bytes; the file then opens in place.
    const int baseOffset = AssetLoadCfg::LoadChannelCfg::TryGetResKeyInt("abBaseOffset"),
              nameMod = AssetLoadCfg::LoadChannelCfg::TryGetResKeyInt("abNameMod");
    if (baseOffset >= 1 && nameMod >= 1) try {
            assetBundle = Bundle::LoadFile(path, 0, size_t(AssetBundleManager::GetABOffset(baseOffset, nameMod, assetBundleName)));
            return;
        } catch (const std::exception& e) {
            LogError(Fill("LoadStreamingAssets bundle at path[{0}] error! {1}", path, e.what()));
        }

    if (!initAndroidAssetLoader) {
        if (m_StreamingAssetsPath.empty()) {
            m_StreamingAssetsPath = App::packagePath();
            m_StreamingPathLength = int(m_StreamingAssetsPath.size()) + 1;
        }
        AndroidAssetLoader::SetupFromActivity("LoadStreamingAssets");
        initAndroidAssetLoader = true;
    }

    // Else it is scrambled, and loaded from memory.
    std::string content;
    try {
        if (path.starts_with(m_StreamingAssetsPath)) {
            auto file = path.substr(std::min(path.size(), size_t(m_StreamingPathLength)));
            if (garbled) file = garbled->Get(file).value_or(file);
            const int length = AndroidAssetLoader::GetStreamAssetLength(file);
            if (length < 0) throw Error("no such file");
            content.resize(size_t(length));
            if (AndroidAssetLoader::GetStreamAssetContent(file, content.data(), length) != length) throw Error("can't be read");
        } else {
            auto bytes = ReadAllBytes(path);
            if (!bytes) throw Error("no such file");
            content = std::move(*bytes);
        }
    } catch (const std::exception& e) {
        LogError(Fill("LoadStreamingAssets bundle at path[{0}] error! {1}", path, e.what()));
    }
    try {
        if (content.empty()) throw Error("nothing to load");
        ResKey::CalContent(content, content.size(), AssetLoadCfg::LoadChannelCfg::TryGetResKeyInt("worker"));
        assetBundle = Bundle::LoadMemory(std::move(content));
    } catch (const std::exception& e) {
        LogError(Fill("LoadStreamingAssets2 bundle at path[{0}] error! {1}", path, e.what()));
    }
}

static bool IsStreaming(const std::string& path) { return path.find(BaseLoader::GetStreamingAssetsPath()) != std::string::npos; }
static std::string FileOf(const std::string& path) { return path.starts_with(fileAddress) ? path.substr(fileAddress.size()) : path; }

Ref<Object> Utility::LoadAssetFile(const std::string& assetBundleName, const std::string& assetName, const Class* type,
                                   std::string& assetPath, Ref<Bundle>& assetBundle) {
    REPLACEABLE_STATIC(LoadAssetFile, assetBundleName, assetName, type, assetPath, assetBundle);
    assetPath = GetAssetPath(assetBundleName);
    if (IsStreaming(assetPath)) LoadStreamingAssets(assetPath, assetBundle, assetBundleName);
    else assetBundle = Bundle::LoadFile(FileOf(assetPath));
    if (!assetBundle) {
        LogError("Load File failed:" + assetPath);
        return {};
    }
    return assetBundle->Load(assetName, type ? *type : classOf<Object>);
}

// Waits for the bundle, wherever it lies.
static Routine LoadBundle(std::string name, std::function<void(const std::string& path, const Ref<Bundle>& bundle)> then) {
    const std::string path = Utility::GetAssetPath(name);
    Ref<Bundle> bundle;
    if (IsStreaming(path)) {
        Utility::LoadStreamingAssets(path, bundle, name);
    } else {
        auto request = Bundle::LoadFileAsync(FileOf(path));
        co_await Until([&] { return request->done(); });
        bundle = request->bundle();
    }
    then(path, bundle);
}

Utility::Task Utility::LoadAssetFileAsync(const std::string& assetBundleName, const std::string& assetName, const AssetLoaded& callback) {
    REPLACEABLE_STATIC(LoadAssetFileAsync, assetBundleName, assetName, callback);
    return std::make_shared<Routine>(LoadBundle(
        assetBundleName, [=](auto& path, auto& bundle) { callback.Try(bundle ? bundle->Load(assetName) : nullptr, path, bundle); }));
}

Utility::Task Utility::LoadAllAssetAsync(const std::string& assetBundleName, const AssetsLoaded& callback, const std::string& assetType) {
    REPLACEABLE_STATIC(LoadAllAssetAsync, assetBundleName, callback, assetType);
    return std::make_shared<Routine>(LoadBundle(
        assetBundleName, [=](auto& path, auto& bundle) { callback.Try(bundle ? Value(bundle->LoadAll()) : Value(), path, bundle); }));
}

// Bundles are simulated on the makers' machines only.
Ref<Object> Utility::LoadSimulate(const std::string& assetBundleName, const std::string& assetName, const Class* type,
                                  std::string& assetPath, Ref<Bundle>& assetBundle) {
    REPLACEABLE_STATIC(LoadSimulate, assetBundleName, assetName, type, assetPath, assetBundle);
    assetPath.clear();
    assetBundle = nullptr;
    return {};
}
Ref<Object> Utility::LoadSimulateAllAssets(const std::string& assetBundleName, const std::string& assetType, std::string& assetPath,
                                           Ref<Bundle>& assetBundle) {
    REPLACEABLE_STATIC(LoadSimulateAllAssets, assetBundleName, assetType, assetPath, assetBundle);
    assetPath.clear();
    assetBundle = nullptr;
    return {};
}

List<std::string> Utility::IsLocalFile(const LuaTable& luaTable) {
    REPLACEABLE_STATIC(IsLocalFile, luaTable);
    List<std::string> local;
    std::set<std::string> known;
    luaTable.Each([&](const Value& key, const Value& value) {
        auto* name = value.If<std::string>();
        if (key.If<int>() && name && AssetBundleManager::IsLocalFile(*name) && known.insert(*name).second) local.Add(*name);
    });
    return local;
}

}
