// Replacing an outdated package of the app.
#include "engine/core/clock.h"
#include "engine/core/engine.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/device/java.h"
#include "framework/core/utility/Utility.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/update/updater/AssetsUpdator.h"

#include <fstream>
#include <regex>

namespace Dravo::GameUpdate {
using namespace Base;

static std::string Match(const std::string& text, const char* pattern) {
    std::smatch found;
    return std::regex_search(text, found, std::regex(pattern)) ? found[1].str() : "";
}
static std::string PackageName(const std::string& url) { return Match(url, R"(([^/\\]+\.apk)$)"); }

// Packages, or their parts behind the name: "game.apk" and "game.apk07".
static void DeletePackages(const std::string& folder, bool parts) {
    std::error_code ignored;
    for (auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
        auto name = entry.path().filename().string();
        size_t at = name.find(".apk");
        if (at == name.npos || name.size() - at - 4 != (parts ? 2u : 0u)) continue;
        LogInfo((parts ? "delete exist apk-part " : "delete exist apk ") + entry.path().string());
        std::filesystem::remove(entry.path(), ignored);
    }
}

// What a killed app left of a package or a part.
static void DeleteUnfinished(const std::string& folder) {
    std::error_code ignored;
    for (auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
        auto name = entry.path().filename().string();
        if (name.find("-apk") != name.npos && name.ends_with(".new")) std::filesystem::remove(entry.path(), ignored);
    }
}

static std::string Slice(const std::string& path, int64_t start, int64_t length) {
    std::ifstream file(path, std::ios::binary);
    file.seekg(start);
    std::string bytes(size_t(length), 0);
    file.read(bytes.data(), length);
    bytes.resize(size_t(std::max<int64_t>(file.gcount(), 0)));
    return bytes;
}

Routine AssetsUpdator::UpdateApk() {
    shouldInstallApk = false;
    DeleteUnfinished(PersistentPath());
    auto url = TextOf(UpdateConfig, "downdload_url"), version = Match(url, R"([^/\\]+?(\d+[\d.]+)\.(?:apk|ipa)$)");
    bool newer = false;
    if (!version.empty()) Guarded("downdload_url", [&] { newer = Script::Utility::VersionIsHigher(version, App::version()); });
    if (!newer) {
        Log("Updator:downdload_url");
        co_return;
    }
    if (enableLuaApk) co_return;

    auto folder = PersistentPath();
    std::error_code ignored;
    std::filesystem::remove_all(folder + "dlls", ignored);
    StartDownloadApk(version);
    url = Replace(url, "$CHANNEL_ID", ChannelStr);
    bool saved = false;
    if (auto* parts = UpdateConfig.contains("md5") ? UpdateConfig["md5"].If<Dictionary>() : nullptr; parts && !parts->empty()) {
        co_await DownloadSplit(url, folder, saved);
    } else {
        cachefullfileName.clear();
        co_await DownloadApk(url, [](int now, int all) { OnDownload(now, all); });
        saved = !cachefullfileName.empty();
    }
    shouldInstallApk = true;                                 // an outdated app must not enter
    if (!saved) RaiseError(ErrCode::EShowAppStoreUI, "the new package could not be downloaded");
}

// ---- in one piece ----------------------------------------------------------------------------------------------------------

// The answer's bytes, or none; what went wrong is in the log.
static Routine Fetch(std::string url, std::string range, AssetsUpdator::UpdateProgress progress, std::optional<std::string>& bytes) {
    WebCall call{.url = url};
    if (!range.empty()) call.headers = {{"Range", range}};
    engine::WebRequest request(std::move(call));
    while (!request.done()) {
        if (request.progress() > 0) progress.Try(int(request.progress() * 100), 100);
        co_await RealSeconds(0.1);
    }
    if (request->ok()) bytes = request->bytes;
    else LogError(url + (request->networkError ? request->error : Format("status {}", request->status)));
}

static bool Save(const std::string& path, const std::string& bytes) {
    LogInfo("Save Apk: " + path);
    return Guarded(path, [&] { AssetsSync::SaveFile(path, bytes); });
}

Routine AssetsUpdator::DownloadApk(std::string url, UpdateProgress downloadProgress) {
    std::optional<std::string> bytes;
    while (true) {
        co_await Fetch(url, "", downloadProgress, bytes);
        if (bytes || ++downloadTryTimes > MaxTry) break;
        co_await RealSeconds(3);
    }
    auto name = PackageName(url), folder = PersistentPath();
    if (!bytes || name.empty()) co_return;
    DeletePackages(folder, false);
    if (!Save(folder + name, *bytes)) co_return;
    cachefullfileName = folder + name;
    ShowGoToInstall(true);
}

static Routine DownloadTo(std::string url, AssetsUpdator::UpdateProgress progress, std::string saveName, AssetsUpdator::Downloaded callback) {
    std::optional<std::string> bytes;
    co_await Fetch(url, "", progress, bytes);
    bool saved = false;
    if (bytes) {
        DeletePackages(PersistentPath(), false);
        saved = Save(saveName, *bytes);
    } else {
        co_await RealSeconds(2);
    }
    callback.Try(saved ? 0 : 1, 0);
}

void AssetsUpdator::DownloadApk_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress, const std::string& saveName,
                                      Downloaded callback) {
    owner->StartRoutine(DownloadTo(url, std::move(downloadProgress), saveName, std::move(callback)));
}

// ---- in parts --------------------------------------------------------------------------------------------------------------

// Failed requests are repeated for ever, wrong contents only so often: they cost the player's data.
static Routine DownloadPart(std::string url, AssetsUpdator::UpdateProgress progress, std::string path, std::string md5Value, int partIndex, bool isTail,
                            bool& saved) {
    int64_t start = int64_t(partIndex) * AssetsUpdator::_6M;
    auto range = Format("bytes={}-", start) + (isTail ? "" : std::to_string(start + AssetsUpdator::_6M - 1));
    for (int wrong = 0; wrong < AssetsUpdator::MaxTry;) {
        std::optional<std::string> bytes;
        co_await Fetch(url, range, progress, bytes);
        auto md5 = Hex(Md5(bytes.value_or("")));
        if (bytes && md5 == md5Value) {
            saved = Save(path, *bytes);
            co_return;
        }
        if (bytes) ++wrong;
        else co_await RealSeconds(2);
        co_await RealSeconds(1.6);
        LogInfo(md5 + " != " + md5Value);
    }
}

static Routine DownloadPartTask(std::string url, AssetsUpdator::UpdateProgress progress, std::string path, std::string md5Value, int partIndex, bool isTail,
                                AssetsUpdator::Downloaded callback) {
    bool saved = false;
    co_await DownloadPart(url, progress, path, md5Value, partIndex, isTail, saved);
    callback.Try(saved ? 0 : 1, partIndex);
}

void AssetsUpdator::DownloadApk_Md5_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress, const std::string& saveName,
                                          const std::string& suffix, const std::string& md5Value, int partIndex, bool isTail, Downloaded callback) {
    owner->StartRoutine(DownloadPartTask(url, std::move(downloadProgress), saveName + suffix, md5Value, partIndex, isTail, std::move(callback)));
}

Routine AssetsUpdator::DownloadSplit(std::string url, std::string folder, bool& saved) {
    std::vector<std::pair<std::string, std::string>> parts;  // suffix and MD5, in order
    for (auto& [suffix, md5] : *UpdateConfig["md5"].If<Dictionary>()) {
        if (suffix.find_first_of("/\\") != suffix.npos || suffix.find("..") != suffix.npos) {
            LogError("not the name of a part: " + suffix);
            co_return;
        }
        parts.emplace_back(suffix, md5.text());
    }
    auto name = PackageName(url), package = folder + name;
    if (name.empty()) co_return;
    int count = int(parts.size()), totalM = 6 * count;
    auto isPart = [](const std::string& bytes, const std::string& md5) { return Hex(Md5(bytes)) == md5; };

    // It may be here already: downloaded, but not yet installed.
    std::error_code none;
    int64_t size = std::filesystem::exists(package) ? int64_t(std::filesystem::file_size(package, none)) : 0;
    bool whole = size > int64_t(count - 1) * _6M;
    for (int i = 0; i < count && whole; ++i) {
        int64_t start = int64_t(i) * _6M;
        whole = isPart(Slice(package, start, i + 1 < count ? _6M : size - start), parts[size_t(i)].second);
        co_await NextFrame();
    }
    if (!whole) {
        DeletePackages(folder, false);
        for (int i = 0; i < count; ++i) {
            auto& [suffix, md5] = parts[size_t(i)];
            auto path = package + suffix;
            if (isPart(ReadLocalFile(path), md5)) {
                LogInfo(suffix + " exist!!!");
                continue;
            }
            bool good = false;
            co_await DownloadPart(url, [=](int value, int total) { OnDownload(((total ? value * 6 / total : 0) + 6 * i) * 100 / totalM, 100); },
                                  path, md5, i, i + 1 == count, good);
            if (!good) co_return;
        }
        auto fresh = AssetsSync::UnfinishedName(package);
        std::ofstream joined(fresh, std::ios::binary);
        for (auto& [suffix, md5] : parts) {
            auto bytes = ReadLocalFile(package + suffix);
            joined.write(bytes.data(), std::streamsize(bytes.size()));
            co_await NextFrame();
        }
        joined.close();
        std::error_code failed;
        if (joined) std::filesystem::rename(fresh, package, failed);
        if (!joined || failed) {
            LogError("cannot write " + package);
            std::filesystem::remove(fresh, none);
            co_return;
        }
        DeletePackages(folder, true);
    }
    cachefullfileName = package;
    ShowGoToInstall(true);
    saved = true;
}

// ---- installing ------------------------------------------------------------------------------------------------------------

void AssetsUpdator::ShowGoToInstall(bool show) {
    if (!mConfirmUI) mConfirmUI = Find("ConfirmRoot");
    if (mConfirmUI && mConfirmUI->transform->childCount() > 1) mConfirmUI->transform->child(1)->object->SetActive(show);
}

bool AssetsUpdator::InstallApk(const std::string& apkPath) {
    if (apkPath.empty()) return false;
    LogInfo("install apk:" + apkPath);
    Java::Activity().Call("installApk", apkPath);
    return true;
}

void AssetsUpdator::CallInstall() {
    LogInfo("CallInstall");
    InstallApk(cachefullfileName);
}

void AssetsUpdator::SkipUpdateJumpAppStore() {
    shouldInstallApk = false;
    ShowGoToInstall(false);
    if (std::exchange(endedForInstall, false)) StartRoutine(OnUpdateCompleted());
}

void AssetsUpdator::ForceUpdateJumpAppStore() { LogInfo("Force update android"); }

}
