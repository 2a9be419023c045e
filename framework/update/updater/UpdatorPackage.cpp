// Replacing an outdated package of the app.
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/device/java.h"
#include "framework/main/utility/Utility.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/update/updater/AssetsUpdator.h"
#include "framework/update/updater/FileDownload.h"

#include <fstream>
#include <regex>

namespace Dravo::GameUpdate {
namespace fs = std::filesystem;

// ---- names and files -------------------------------------------------------------------------------------------------------

// "" for one that no file could have.
static std::string LastElement(const std::string& url) {
    auto name = url.substr(url.find_last_of("/\\") + 1);
    return name.size() < 256 ? name : "";
}

static std::string PackageName(const std::string& url) { return url.ends_with(".apk") ? LastElement(url) : ""; }

static std::string VersionIn(const std::string& url) {
    auto name = LastElement(url);
    std::smatch found;
    return std::regex_match(name, found, std::regex(R"(.+?(\d+[\d.]+)\.(apk|ipa))")) ? found[1].str() : "";
}

static bool IsPackage(std::string_view name) { return name.ends_with(".apk"); }
static bool IsPart(std::string_view name) { return name.size() > 2 && IsPackage(name.substr(0, name.size() - 2)); }  // "game.apk07"
static bool IsUnfinished(std::string_view name) { return name.find("-apk") != name.npos && name.ends_with(".new"); }

static void DeleteAll(const std::string& folder, bool (*matches)(std::string_view name), const std::string& message) {
    std::error_code ignored;
    for (auto& entry : fs::directory_iterator(folder, ignored)) {
        if (!matches(entry.path().filename().string())) continue;
        AssetsUpdator::Log(message + entry.path().string());
        fs::remove(entry.path(), ignored);
    }
}
static void DeletePackages(const std::string& folder) { DeleteAll(folder, IsPackage, "delete exist apk "); }

static bool Save(const std::string& path, const std::string& bytes) {
    return Guarded(path, [&] { AssetsSync::SaveFile(path, bytes); });
}

static std::string Md5Of(std::string_view bytes) { return Hex(Md5(bytes)); }

static Routine Watch(const WebRequest& request, AssetsUpdator::UpdateProgress progress) {
    while (!request.done()) {
        if (request.progress() > 0) progress.Try(int(request.progress() * 100), 100);
        co_await RealSeconds(0.1);
    }
    if (request->ok()) progress.Try(100, 100);
}

// ---- the step --------------------------------------------------------------------------------------------------------------

Routine AssetsUpdator::UpdateApk(Dictionary serverUpdateInfo, std::string basePersistentPath) {
    shouldInstallApk = false;
    DeleteAll(basePersistentPath, IsUnfinished, "delete unfinished apk ");  // what a killed app left
    auto url = TextOf(serverUpdateInfo, "downdload_url"), version = VersionIn(url);
    bool newer = false;
    if (!version.empty()) Guarded("downdload_url", [&] { newer = Script::Utility::VersionIsHigher(version, App::version()); });
    if (!newer) Log("Updator:downdload_url");
    if (enableLuaApk) co_return;  // scripts see to the packages
    if (!newer) {
        DeletePackages(basePersistentPath);  // installed, or withdrawn
        DeleteAll(basePersistentPath, IsPart, "delete exist apk-part ");
        co_return;
    }

    std::error_code ignored;
    fs::remove_all(basePersistentPath + "dlls", ignored);
    StartDownloadApk(version);
    url = Replace(url, "$CHANNEL_ID", ChannelStr);
    cachefullfileName.clear();
    auto md5 = ValueOf(serverUpdateInfo, "md5");
    if (auto* parts = md5.If<Dictionary>(); parts && !parts->empty()) co_await DownloadSplit(url, basePersistentPath, *parts);
    else co_await DownloadApk(url, [](int now, int all) { OnDownload(now, all); });
    shouldInstallApk = true;
    if (cachefullfileName.empty()) RaiseError(ErrCode::EShowAppStoreUI, "the new package could not be downloaded");
}

// ---- in one piece ----------------------------------------------------------------------------------------------------------

static bool SavePackage(FileDownload& download) {
    DeletePackages(PersistentPath());
    AssetsUpdator::Log("Save Apk: " + download.path);
    return download.Save();
}

Routine AssetsUpdator::DownloadApk(std::string url, UpdateProgress downloadProgress) {
    const auto name = PackageName(url);
    while (!name.empty()) {
        FileDownload download(UrlStr(url), PersistentPath() + name);
        co_await Watch(download.request, downloadProgress);
        if (download.request->ok() && SavePackage(download)) {
            cachefullfileName = download.path;
            ShowGoToInstall(true);
        }
        if (download.request->ok() || !download.hasRoom() || ++downloadTryTimes > MaxTry) co_return;
        co_await RealSeconds(3);
        LogError(url + WhyNot(*download.request));
    }
}

Routine AssetsUpdator::DownloadApk(std::string url, UpdateProgress downloadProgress, std::string saveName, Downloaded callback) {
    FileDownload download(UrlStr(url), saveName);
    co_await Watch(download.request, downloadProgress);
    if (!download.request->ok()) {
        co_await RealSeconds(2);
        LogError(url + WhyNot(*download.request));
    }
    callback.Try(download.request->ok() && SavePackage(download) ? 0 : 1, 0);
}

void AssetsUpdator::DownloadApk_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress,
                                      const std::string& saveName, Downloaded callback) {
    owner->StartRoutine(DownloadApk(url, downloadProgress, saveName, callback));
}

// ---- in parts --------------------------------------------------------------------------------------------------------------

static WebRequest AskForPart(const std::string& url, int partIndex, bool isTail) {
    int64_t start = int64_t(partIndex) * AssetsUpdator::_6M;
    auto range = isTail ? Format("bytes={}-", start) : Format("bytes={}-{}", start, start + AssetsUpdator::_6M - 1);
    const size_t limit = isTail ? WebCall().limit : AssetsUpdator::_6M;
    return WebRequest({.url = AssetsUpdator::UrlStr(url), .headers = {{"Range", range}}, .idle = 30, .limit = limit});
}

// Failed requests are repeated for ever, wrong contents only so often: they cost the player's data.
Routine AssetsUpdator::DownloadApk_md5(std::string url, UpdateProgress downloadProgress, std::string saveName, std::string suffix,
                                       std::string md5Value, int partIndex, bool isTail, Downloaded callback) {
    bool saved = false;
    for (int wrong = 0, wholes = 0; wrong < MaxTry;) {
        auto request = AskForPart(url, partIndex, isTail);
        co_await Watch(request, downloadProgress);
        if (request.received() > _6M && (!isTail || (partIndex > 0 && request->status == 200))) {
            LogError(url + " comes only as a whole");
            if (++wholes == 3) break;  // its host knows no ranges; others answer only the first request for a file so
            co_await RealSeconds(1.6);
            continue;
        }
        auto md5 = Md5Of(request->bytes);
        if (!request->ok()) {
            co_await RealSeconds(2);
            LogError(url + WhyNot(*request));
        } else if (md5 == md5Value) {
            saved = Save(saveName + suffix, request->bytes);
            break;
        } else {
            ++wrong;
        }
        if (md5 == md5Value) continue;
        co_await RealSeconds(1.6);
        Log(md5 + " != " + md5Value);
    }
    callback.Try(saved ? 0 : 1, partIndex);
}

void AssetsUpdator::DownloadApk_Md5_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress,
                                          const std::string& saveName, const std::string& suffix, const std::string& md5Value,
                                          int partIndex, bool isTail, Downloaded callback) {
    owner->StartRoutine(DownloadApk_md5(url, downloadProgress, saveName, suffix, md5Value, partIndex, isTail, callback));
}

void AssetsUpdator::AppendFile(std::ostream& streamWriter, const std::string& appendFilePath) {
    auto bytes = FileBytes(appendFilePath);
    streamWriter.write(bytes.data(), std::streamsize(bytes.size()));
}

// Whether the package is here already: downloaded, but not yet installed. A part a frame, like the next one.
static Routine CheckPackage(std::string package, const Dictionary& parts, bool& whole) {
    std::error_code missing;
    auto left = int64_t(fs::file_size(package, missing));
    std::ifstream file(package, std::ios::binary);
    whole = !missing;
    for (auto part = parts.begin(); whole && part != parts.end(); ++part) {
        bool isTail = std::next(part) == parts.end();
        std::string bytes(size_t(isTail ? left : AssetsUpdator::_6M), 0);
        left -= std::ssize(bytes);
        whole = file.read(bytes.data(), std::ssize(bytes)) && Md5Of(bytes) == part->second.text();
        co_await NextFrame();
    }
}

static Routine JoinParts(std::string package, const Dictionary& parts, bool& whole) {
    auto fresh = AssetsSync::UnfinishedName(package);
    std::ofstream joined(fresh, std::ios::binary);
    for (auto& part : parts) {
        if (!Guarded(package + part.first, [&] { AssetsUpdator::AppendFile(joined, package + part.first); }))
            joined.setstate(joined.failbit);
        co_await NextFrame();
    }
    joined.close();
    std::error_code error;
    if (joined) fs::rename(fresh, package, error);
    whole = joined && !error;
    if (whole) co_return;
    AssetsUpdator::LogError("cannot write " + package);
    fs::remove(fresh, error);
}

// `parts`: the MD5 by the suffix of each.
Routine AssetsUpdator::DownloadSplit(std::string url, std::string folder, Dictionary parts) {
    for (auto& [suffix, md5] : parts) {
        if (suffix.find_first_of("/\\") == suffix.npos && suffix.find("..") == suffix.npos) continue;
        LogError("not the name of a part: " + suffix);
        co_return;
    }
    auto name = PackageName(url), package = folder + name;
    if (name.empty()) co_return;

    bool whole = false;
    co_await CheckPackage(package, parts, whole);
    if (!whole) {
        DeletePackages(folder);
        const int count = int(parts.size()), totalM = 6 * count;
        for (int index = 0; auto& [suffix, md5] : parts) {
            auto stored = ReadLocalFile(package + suffix);
            if (stored && Md5Of(*stored) == md5.text()) {
                Log(suffix + " exist!!!");
            } else {
                std::error_code ignored;
                fs::remove(package + suffix, ignored);
                bool saved = false;
                auto progress = [=](int value, int total) {
                    OnDownload(((total ? value * 6 / total : 0) + 6 * index) * 100 / totalM, 100);
                };
                auto done = [&](int result, int) { saved = result == 0; };
                co_await DownloadApk_md5(url, progress, package, suffix, md5.text(), index, index + 1 == count, done);
                if (!saved) co_return;
            }
            ++index;
        }
        co_await JoinParts(package, parts, whole);
        if (!whole) co_return;
    }
    DeleteAll(folder, IsPart, "delete exist apk-part ");
    cachefullfileName = package;
    ShowGoToInstall(true);
}

// ---- installing ------------------------------------------------------------------------------------------------------------

void AssetsUpdator::ShowGoToInstall(bool show) {
    if (!mConfirmUI) mConfirmUI = Find("ConfirmRoot");
    if (mConfirmUI && mConfirmUI->transform->childCount() > 1) mConfirmUI->transform->child(1)->object->SetActive(show);
}

bool AssetsUpdator::InstallApk(const std::string& apkPath) {
    if (apkPath.empty()) return false;
    Log("install apk:" + apkPath);
    Java::Activity().Call("installApk", apkPath);
    return true;
}

void AssetsUpdator::CallInstall() {
    Log("CallInstall");
    InstallApk(cachefullfileName);
}

void AssetsUpdator::SkipUpdateJumpAppStore() {
    shouldInstallApk = false;
    ShowGoToInstall(false);
    if (std::exchange(endedForInstall, false)) StartRoutine(OnUpdateCompleted());
}

void AssetsUpdator::ForceUpdateJumpAppStore() { Log("Force update android"); }

}
