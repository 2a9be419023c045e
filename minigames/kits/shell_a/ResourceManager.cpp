#include "minigames/kits/shell_a/ResourceManager.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/net/web.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/util/BundleFolders.h"
#include "generated/shell-a.h"
#include <fstream>

DESCRIBE(shella::ResourceManager, engine::Component) {
    FIELDS(syncLoadAssets, delayLoadTime)
    STATE(loadPercent)
    METHODS(LoadSprite, GetAssetLoadProgress, SaveDataToPersistent, GetDataFromPersistentOrStream)
}

namespace shella {

constexpr int RegisteredInAFrame = 10;

void FileUtility::Encypt(std::string& bytes) {
    for (char& byte : bytes) byte = char(byte ^ SHELL_A_FILE_KEY);
}

// ---- what has been loaded --------------------------------------------------------------------------------------------------------

Ref<Object> ResourceManager::GetResource(const Class& c, const std::string& name) const {
    const auto ofClass = resourceDic.find(&c);
    if (ofClass == resourceDic.end()) return {};
    const auto found = ofClass->second.find(name);
    return found == ofClass->second.end() ? nullptr : found->second;
}

float ResourceManager::GetAssetLoadProgress(const std::string& bundle) const {
    const auto found = loadProgresses.find(bundle);
    return found == loadProgresses.end() ? 0 : found->second / 2;
}

void ResourceManager::OnDestroy() {
    for (auto& bundle : bundles_) bundle->Unload(false);
}

// ---- files and pictures ----------------------------------------------------------------------------------------------------------

std::string ResourceManager::GetStreamUrl(const std::string& file) const {
    return Dravo::Base::FileAddress(App::packagePath() + "/" + Lower(Copy::Of(*this).space) + "/" + file);
}

Routine ResourceManager::GetRequestData(std::string url, Callback<void(std::string)> callback) {
    WebRequest request({.url = url});
    while (!request.done()) co_await NextFrame();
    if (request->ok()) callback.Try(request->bytes);
}

void ResourceManager::SaveDataToPersistent(const std::string& file, const std::string& data) {
    const std::string path = App::persistentPath() + "/" + file;
    Guarded("saving", [&] { Dravo::GameUpdate::AssetsSync::SaveFile(path, data); });  // whole, or the old one stays
}

void ResourceManager::GetDataFromPersistentOrStream(const std::string& file, Callback<void(std::string)> callback) {
    const std::string saved = App::persistentPath() + "/" + file;
    if (std::ifstream in(saved, std::ios::binary); in) callback.Try({std::istreambuf_iterator<char>(in), {}});
    else StartRoutine(GetRequestData(GetStreamUrl(file), callback));
}

void ResourceManager::LoadSprite(const std::string& url, Callback<void(Ref<Sprite>)> callback) {
    if (url.empty()) return;
    if (auto known = GetResource<Sprite>(url)) callback.Try(known);
    else StartRoutine(DownloaderImage(url, callback));
}

Routine ResourceManager::DownloaderImage(std::string url, Callback<void(Ref<Sprite>)> callback) {
    WebRequest request({.url = url});
    while (!request.done()) co_await NextFrame();
    Ref<Sprite> sprite;
    auto texture = New<Texture>();
    const std::string& file = request->bytes;
    if (!request->ok()) LogWarning(Format("{}: {}", url, request->error.empty() ? Format("status {}", request->status) : request->error));
    else if (!texture->LoadImage({reinterpret_cast<const uint8_t*>(file.data()), file.size()})) LogWarning(url + " is no picture");
    else sprite = Sprite::Create(texture, Rect{0, 0, float(texture->width()), float(texture->height())}, {0.5f, 0.5f});
    if (sprite && callback) resourceDic[&classOf<Sprite>][url] = sprite;
    callback.Try(sprite);
}

// ---- bundles ---------------------------------------------------------------------------------------------------------------------

Routine ResourceManager::Open(std::string file, Opened opened) {
    const bool scrambled = Copy::Of(*this).scrambledBundles;
    WebRequest request({.url = GetStreamUrl(scrambled ? file + ".u" : file)});
    while (!request.done()) co_await NextFrame();
    if (!request->ok()) co_return;
    std::string bytes = request->bytes;
    if (scrambled) FileUtility::Encypt(bytes);
    auto loading = Bundle::LoadMemoryAsync(std::move(bytes));
    while (!loading->done()) co_await NextFrame();
    *opened = loading->bundle();
    if (*opened) bundles_.Add(*opened);
}

Routine ResourceManager::LoadResource() {
    auto opened = std::make_shared<Ref<Bundle>>();
    co_await Open("Android", opened);
    auto manifest = *opened ? As<BundleManifest>((*opened)->Load("AssetBundleManifest")) : nullptr;
    if (!manifest) co_return;
    if (!Copy::Of(*this).scrambledBundles) co_await LoadPlainBundles(manifest->All());
    else
        for (auto& name : manifest->All()) {
            for (auto& needed : manifest->Dependencies(name)) StartRoutine(LoadAssetBundle(needed));
            StartRoutine(LoadAssetBundle(name));
        }
}

Routine ResourceManager::LoadAssetBundle(std::string name) {
    if (!loadProgresses.emplace(name, 0.f).second) co_return;  // another one needs it too
    auto opened = std::make_shared<Ref<Bundle>>();
    co_await Open(name, opened);
    if (!*opened) co_return;
    const auto assets = (*opened)->LoadAll();
    loadProgresses[name] = 1;
    if (name.find("dependent") == std::string::npos)
        for (int i = 0; i < assets.count(); ++i) {
            if (i && i % RegisteredInAFrame == 0) co_await NextFrame();
            ParseObj(assets[i]);
            loadProgresses[name] += 1.f / float(assets.count());
        }
    co_await NextFrame();
    loadProgresses[name] = 2;
}

Routine ResourceManager::LoadPlainBundles(List<std::string> names) {
    for (int i = 0; i < names.count(); ++i) {
        auto opened = std::make_shared<Ref<Bundle>>();
        co_await Open(names[i], opened);
        if (*opened && syncLoadAssets.Contains(names[i]))
            for (auto& asset : (*opened)->LoadAll()) ParseObj(asset);
        else if (*opened) StartRoutine(LoadLater(*opened));
        loadPercent = float(i + 1) / float(names.count());
    }
}

Routine ResourceManager::LoadLater(Ref<Bundle> bundle) {
    while (loadPercent < 1) co_await NextFrame();
    co_await Seconds(delayLoadTime);
    for (auto& asset : bundle->LoadAll()) ParseObj(asset);
}

}
