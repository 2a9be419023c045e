// Update descriptions and file lists.
#include "engine/core/clock.h"
#include "engine/data/archive.h"
#include "engine/data/jobs.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/core/Config.h"
#include "framework/core/utility/Utility.h"
#include "framework/net/http/RockHttp.h"
#include "framework/update/tools/ObjEx.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/update/updater/AssetsUpdator.h"

#include <fstream>

namespace Dravo::GameUpdate {
using namespace Base;

constexpr int FetchTimeOut = 20;               // seconds

std::string Unscramble(std::string bytes) {
    for (char& c : bytes) c = char(c ^ UPDATE_XOR_KEY);
    return bytes;
}

std::string AssetsUpdator::ReadLocalFile(const std::string& path) {
    if (!std::filesystem::exists(path)) return "";
    std::ifstream file(path, std::ios::binary);
    std::string text(std::istreambuf_iterator<char>(file), {});
    if (file.bad() || !file.is_open()) return LogError(Format("Read [{}] failed! error: {}", path, std::strerror(errno))), "";
    return text;
}

std::string AssetsUpdator::GetJsonOrTxt(const std::string& key, std::string bytes) {
    if (key.find("_worker.bytes") == key.npos) return DecryptDescription(bytes, key);
    auto names = Common::ABPathKey::Instance();
    Common::ResKey::CalContent(bytes, bytes.size(), names ? names->singleEcryptWorker : 0);
    return FromEncoding(bytes, "UTF-16LE").value_or("");
}

std::optional<Dictionary> AssetsUpdator::ReadLocalUpdateInfo(const std::string& basePersistentPath) {
    auto path = basePersistentPath + AssetBundleManager::UPDATE_CONFIG;
    auto text = ReadLocalFile(path);
    if (text.empty()) return std::nullopt;
    try {
        if (isGarbleUpdateJson) {
            text = GetJsonOrTxt(AssetBundleManager::UPDATE_CONFIG, text);
            Log(Format("AssetsUptor ReadLocalUpdateInfo up.json makeup done. json:{} bytes", text.size()));
        }
        return ParseDictionary(text);
    } catch (const std::exception& e) {
        LogError(Format("Read [{}] failed! error: {}", path, e.what()));
        return std::nullopt;
    }
}

// The number in ".../resource/1234/files2.txt".
int AssetsUpdator::GetFileVer(const std::string& files_url) {
    if (files_url.empty()) return 0;
    constexpr std::string_view before = "/resource/", after = "/files";
    size_t start = files_url.find(before), end = start == files_url.npos ? start : files_url.find(after, start + before.size());
    if (end == files_url.npos) return -1;
    auto number = ToInteger(files_url.substr(start + before.size(), end - start - before.size()));
    return number && *number == int(*number) ? int(*number) : -1;
}

// ---- the remote description ------------------------------------------------------------------------------------------------

bool AssetsUpdator::FetchJson(const std::string& serverConfigUrl, const List<std::string>& serverConfigUrls) {
    TrackEvent("update_config_start");
    if (serverConfigUrl.empty()) return false;
    auto urls = serverConfigUrls.empty() ? List<std::string>{serverConfigUrl} : serverConfigUrls;
    bool scrambled = Config::IsTrue("p_encryptUpdateAndServerInfo");
    if (scrambled) for (auto& url : urls) url = Replace(url, ".json", ".data");

    auto fetch = std::make_shared<RockHttp>();
    fetch->timeout = FetchTimeOut;
    fetch->callback = [scrambled](std::shared_ptr<RockHttp> done) {
        for (auto& [key, answer] : done->Cache()) {
            remoteUpJsonStr = scrambled ? ValidUtf8(Unscramble(answer->data())) : answer->text();
            try {
                if (auto description = ParseDictionary(remoteUpJsonStr); description && !description->empty())
                    return InitAfterGetConfig(*description, answer->url, remoteUpJsonStr);
            } catch (const std::exception& e) {
                LogError(Format("update.json Read failed! error: [{}]", e.what()));
            }
        }
        done->finish = false;                                // ask on
    };
    fetch->SetUrls("update.json", urls);
    fetch->Start();
    return true;
}

void AssetsUpdator::InitAfterGetConfig(Dictionary serverUpdateInfo, const std::string& url, const std::string& json) {
    Log("InitAfterGetConfig");
    bool zip = SaysTrue(serverUpdateInfo, "use_file2_zip");
    if (serverUpdateInfo.contains("files_url"))
        for (auto& key : {std::string("files_url"), rw_files_urlStr})
            if (serverUpdateInfo.contains(key))
                serverUpdateInfo[key] = Replace(TextOf(serverUpdateInfo, key), "files.txt", zip ? "files2.bytes" : "files2.txt");
    if (serverUpdateInfo.contains("rf_url")) {
        auto other = TextOf(serverUpdateInfo, "rf_url");
        serverUpdateInfo["files_url"] = zip ? Replace(other, ".txt", ".bytes") : other;
    }
    AssetBundleManager::serverUpdateJson = json.empty() ? engine::ToJson(serverUpdateInfo).Write() : json;
    MainThread::Post([url, key = TextOf(ApkUpdateConfig, "res_key")] {
        TrackEvent("update_config_finish", {{"url", url}, {"res_key", key}, {"last_role_id", Preferences::GetFloat("last_role_id", -1)}});
    });
    local_config["remote_filesVer"] = GetFileVer(TextOf(serverUpdateInfo, "files_url"));
    local_config["use_inner_files"] = TextOf(serverUpdateInfo, "use_inner_files", "false");
    UpdateConfig = std::move(serverUpdateInfo);
}

// ---- the file lists --------------------------------------------------------------------------------------------------------

static std::shared_ptr<hashCheck> ParseList(const std::string& text, const std::string& ch_res_key) {
    auto& package = AssetsUpdator::ApkUpdateConfig;
    return hashCheck::Parse(text, TextOf(package, "res_key"), ch_res_key, TextOf(package, "extend_res_key"));
}

Routine AssetsUpdator::PrepareHashCheck(std::string fileUrl) {
    hashRemote = hashStreamingAssets = hashPersistent = nullptr;
    iReportFilesFinish = 0;
    auto persistent = PersistentPath(), ch_res_key = TextOf(ApkUpdateConfig, "ch_res_key");
    AssetsSync::Instance().m_BaseDownloadingPath = persistent;

    // What the package has.
    auto url = BaseLoader::GetStreamingAssetsPath() + files_key;
    Log("GetStreamingAssetsPath:" + url);
    auto request = Ask(url);
    while (!request.done()) co_await NextFrame();
    if (request->ok()) {
        Guarded(url, [&] { hashStreamingAssets = ParseList(isGarbleFiles ? GetJsonOrTxt(files_key, request->bytes) : request->bytes, ch_res_key); });
        Log("GetStreamingAssetsPath finish:" + url + (isGarbleFiles ? "True" : "False"));
    } else {
        LogError(Format("Download fileUrl list {} failed!", url));
    }
    Log("Updator:hashStreamingAssets");

    // What the server has. A whole package may stand for it.
    bool whole = SaysTrue(local_config, "use_inner_files") && SaysTrue(local_config, "wholepackage");
    auto version = NumberOf(local_config, "remote_filesVer");
    if (whole && version > 0 && version == NumberOf(local_config, "GetStreamingAssetsPath_filesVer") && Preferences::GetFloat("last_role_id", -1) == -1) {
        hashRemote = hashStreamingAssets;
        Log("Updator:remote hashStreamingAssets");
        iReportFilesFinish = 3;
    }
    if (Is_RWing && !hashRemote) hashRemote = hashStreamingAssets;
    if (!hashRemote && !fileUrl.empty()) {
        Log("PreFileTxt");
        if (Preferences::GetText("filesVer_new") == fileUrl) {
            Log("Updator:hashRemoteCache0");
            hashRemote = ParseList(ReadLocalFile(persistent + "localfiles.txt"), "");
            iReportFilesFinish = hashRemote ? 2 : 0;
            Log("Updator:hashRemoteCache1");
        }
        if (!hashRemote) DownloadFiles2Txt(fileUrl, "filesVer_new");
        for (double start = Time::realTime(); !hashRemote && !(whole && Time::realTime() - start > 8);) co_await NextFrame();
    }
    Log(Format("Updator:hashRemote {}", hashRemote == hashStreamingAssets ? "True" : "False"));

    // What storage has.
    auto stored = std::filesystem::exists(persistent + files_key) ? files_key : "files.txt";
    Log("basePersistentPath:" + persistent + stored);
    for (auto& name : {stored, std::string("files.txtbackup")})
        if (!hashPersistent) hashPersistent = hashCheck::Parse(ReadLocalFile(persistent + name));
    if (hashPersistent) {
        Log("hashPersistent:finish");
    } else {
        Log(Format("Download basePersistentPath filetxt {} failed!", persistent + stored));
        hashPersistent = std::make_shared<hashCheck>();
    }
    hashPersistent->isDirty(false);
    Log("Updator:hashPersistent");
    if (!hashRemote && !Is_RWing) {
        hashRemote = hashStreamingAssets;
        TrackEvent("SkipRemoteHash");
        Log("Updator:SkipRemoteHash");
    }

    AssetBundleManager::hashRemote(hashRemote);
    AssetBundleManager::hashStreamingAssets(hashStreamingAssets);
    AssetBundleManager::hashPersistent(hashPersistent);
    ObjEx::Print("hashcr", hashRemote == hashStreamingAssets);
    AssetBundleManager::InitHashCachingCheck();
    SetHookResKey();
    if (hashRemote && iReportFilesFinish != 1) TrackEvent("update_file_finish", {{"finish_id", iReportFilesFinish}});
}

static std::string WithHost(const std::string& url, const std::string& host) {
    size_t start = url.find("://");
    if (start == url.npos || host.empty()) return url;
    start += 3;
    return url.substr(0, start) + host + url.substr(std::min(url.find('/', start), url.size()));
}
static std::string HostOf(const std::string& url) {
    size_t start = url.find("://");
    return start == url.npos ? "" : url.substr(start + 3, url.find('/', start + 3) - start - 3);
}

void AssetsUpdator::DownloadFiles2Txt(const std::string& currentPatchUrl, const std::string& filesVer) {
    if (hashRemote) return;
    TrackEvent("update_file_start");
    Log("www-" + currentPatchUrl);
    auto list = TextOf(UpdateConfig, "files_url");
    if (list.empty()) LogError("files_url can not found");
    auto hosts = TextsOf(UpdateConfig, "update_urls");
    if (hosts.empty() && UpdateConfig.contains("update_url")) hosts.Add(TextOf(UpdateConfig, "update_url"));
    List<std::string> zips, texts;
    for (auto& host : hosts) zips.Add(WithHost(list, HostOf(host)));
    if (zips.empty()) zips.Add(list);
    for (auto& zip : zips) texts.Add(Replace(zip, "files2.bytes", "files2.txt"));

    // The answer may come when this component has gone; then the list is only kept for the next start.
    auto take = [self = Ref(this), currentPatchUrl, filesVer, folder = PersistentPath()](const std::string& text, const std::string& ch_res_key, const std::string& url) {
        auto parsed = ParseList(text, ch_res_key);
        if (!parsed) return engine::LogError("hashRemote parse error"), false;
        Guarded("localfiles.txt", [&] {
            AssetsSync::SaveFile(folder + "localfiles.txt", text);
            Preferences::SetText(filesVer, currentPatchUrl);
        });
        TrackEvent("update_file_finish", {{"finish_id", 1}, {"url", url}});
        if (self && !self->hashRemote) self->hashRemote = parsed, self->iReportFilesFinish = 1;
        return true;
    };
    auto start = [](const List<std::string>& urls, std::function<bool(CCallbackResponse&)> takes) {
        auto fetch = std::make_shared<RockHttp>();
        fetch->timeout = FetchTimeOut;
        fetch->callback = [takes](std::shared_ptr<RockHttp> done) {
            for (auto& [key, answer] : done->Cache())
                if (takes(*answer)) return;
            done->finish = false;
        };
        fetch->SetUrls("files", urls);
        fetch->Start();
    };
    auto takeText = [take](CCallbackResponse& answer) { return take(answer.text(), "", answer.url); };
    if (!SaysTrue(UpdateConfig, "use_file2_zip")) return start(texts, takeText);

    auto failures = std::make_shared<int>(0);
    start(zips, [=, folder = PersistentPath(), ch_res_key = TextOf(ApkUpdateConfig, "ch_res_key")](CCallbackResponse& answer) {
        if (*failures > 5) return start(texts, takeText), true;
        auto zip = folder + "files2.bytes";
        try {
            std::error_code none;
            std::filesystem::remove(folder + "files2.txt", none);              // an old one is no answer
            AssetsSync::SaveFile(zip, answer.data());
            if (!Script::Utility::DecompressFile(std::make_shared<ZipReader>(zip), zip, folder)) LogError(Format(" 解压失败,路径= {}", zip));
            else if (take(ReadLocalFile(folder + "files2.txt"), ch_res_key, answer.url)) return true;
        } catch (const std::exception& e) {
            LogError(Format(" 解压报错 {}", e.what()));
            std::error_code ignored;
            std::filesystem::remove(zip, ignored);
        }
        ++*failures;
        return false;
    });
}

void AssetsUpdator::CombineHashCheck(hashCheck* remote, hashCheck& persistent, hashCheck* stream) {
    if (!remote || !stream) return;
    auto folder = AssetsSync::Instance().m_BaseDownloadingPath = PersistentPath();
    for (auto& key : remote->GetNames()) {
        auto file = PathBelow(folder, key);
        if (!file) continue;
        auto packaged = stream->GetEntry(key);
        if (!packaged.empty() && remote->CheckSame(key, packaged)) {
            std::error_code ignored;
            if (persistent.CheckSame(key, packaged)) std::filesystem::remove(*file, ignored);
            persistent.Update(key, packaged);
        } else if (!persistent.GetEntry(key).empty() && !std::filesystem::exists(*file)) {
            persistent.Remove(key);
        }
    }
    AssetsSync::Instance().UpdateFileTxt(&persistent);
}

}
