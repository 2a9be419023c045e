// Update descriptions and file lists.
#include "engine/core/clock.h"
#include "engine/data/archive.h"
#include "engine/data/jobs.h"
#include "engine/data/preferences.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/core/Config.h"
#include "framework/core/FileEd.h"
#include "framework/main/utility/Utility.h"
#include "framework/net/http/RockHttp.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/update/updater/AssetsUpdator.h"
#include "framework/util/log/ObjEx.h"

namespace Dravo::GameUpdate {
using namespace Base;

namespace fs = std::filesystem;

// ---- files of the device ---------------------------------------------------------------------------------------------------

std::optional<std::string> AssetsUpdator::ReadLocalFile(const std::string& path) {
    try {
        if (fs::exists(path)) return FileBytes(path);
    } catch (const std::exception& e) {
        LogErrorFormat("Read [{0}] failed! error: {1}", path, e.what());
    }
    return std::nullopt;
}

std::string AssetsUpdator::GetJsonOrTxt(const std::string& key, std::string bytes) {
    if (key.find("_worker.bytes") == key.npos) return DecryptDescription(bytes, key);
    auto names = Common::ABPathKey::Instance();
    Common::ResKey::CalContent(bytes, bytes.size(), names ? names->singleEcryptWorker : 0);
    return FromEncoding(bytes, "UTF-16LE").value_or("");
}

// What lies enciphered on disk stays out of the log file, here and below.
std::string AssetsUpdator::Decryptor(const std::string& bytes, const std::string& fileName) {
    auto text = DecryptDescription(bytes, fileName);
    Log(Format("AssetsUpdator decryptor {} done. json:{} bytes", fileName, text.size()));
    return text;
}

std::string AssetsUpdator::IsGarble(const std::string& fileName) {
    auto names = Common::ABPathKey::Instance();
    if (!names) return fileName;
    auto other = names->Get(fileName).value_or("");
    Log((other.empty() ? "AssetsUpdator not find " : "AssetsUpdator find ") + fileName + " garble key");
    return other.empty() ? fileName : other;
}

std::optional<Dictionary> AssetsUpdator::ReadLocalUpdateInfo(const std::string& basePersistentPath) {
    auto path = basePersistentPath + AssetBundleManager::UPDATE_CONFIG;
    auto text = ReadLocalFile(path);
    if (!text) return std::nullopt;
    try {
        if (isGarbleUpdateJson) {
            text = GetJsonOrTxt(AssetBundleManager::UPDATE_CONFIG, *text);
            Log(Format("AssetsUptor ReadLocalUpdateInfo up.json makeup done. json:{} bytes", text->size()));
        }
        return ParseDictionary(*text);
    } catch (const std::exception& e) {
        LogErrorFormat("Read [{0}] failed! error: {1}", path, e.what());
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

// ---- asking the content hosts ----------------------------------------------------------------------------------------------

constexpr int FetchTimeOut = 20;  // seconds

static bool ServersScramble() { return Config::IsTrue("p_encryptUpdateAndServerInfo"); }

std::string PublishedText(const std::string& bytes) {
    return ValidUtf8(ServersScramble() ? *Common::AlgorithmUtils::XorEncrypt(bytes) : bytes);
}

// All addresses at once, again and again until `takes` is content with an answer.
static std::shared_ptr<RockHttp> AskAll(const std::string& key, const List<std::string>& urls,
                                        std::function<bool(CCallbackResponse&)> takes) {
    auto fetch = std::make_shared<RockHttp>();
    fetch->timeout = FetchTimeOut;
    fetch->callback = [takes](std::shared_ptr<RockHttp> done) {
        done->finish = std::ranges::any_of(done->Cache(), [&](auto& answer) { return takes(*answer.second); });
    };
    fetch->SetUrls(key, urls);
    fetch->Start();
    return fetch;
}

// The wait has no end, but a player whose requests only fail is told why nothing happens.
Routine AssetsUpdator::WaitForHosts(std::string what, std::function<bool()> answered) {
    bool told = false;
    for (double start = Time::realTime(); !answered(); co_await NextFrame()) {
        if (told || fetch->failures == 0 || Time::realTime() - start < FetchTimeOut) continue;
        told = true;
        RaiseError(ErrCode::ERequestRemoteAssetVersion, "no content host delivers " + what);
    }
    if (told) CurrStatus(currStatus);  // in place of the message
}

// ---- the remote description ------------------------------------------------------------------------------------------------

bool AssetsUpdator::FetchJson(const std::string& serverConfigUrl, const List<std::string>& serverConfigUrls) {
    TrackEvent("update_config_start");
    if (serverConfigUrl.empty()) return false;
    auto urls = serverConfigUrls.empty() ? List<std::string>{serverConfigUrl} : serverConfigUrls;
    if (ServersScramble())
        for (auto& url : urls) url = Replace(url, ".json", ".data");

    fetch = AskAll("update.json", urls, [](CCallbackResponse& answer) {
        remoteUpJsonStr = PublishedText(answer.data());
        try {
            auto description = ParseDictionary(remoteUpJsonStr);
            if (description) InitAfterGetConfig(*description, answer.url, remoteUpJsonStr);
            return description.has_value();
        } catch (const std::exception& e) {
            LogErrorFormat("update.json Read failed! error: [{0}]", e.what());
            return false;
        }
    });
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
    AssetBundleManager::serverUpdateJson = json.empty() ? AssetsSync::ToJson(serverUpdateInfo) : json;
    MainThread::Post([url, key = TextOf(ApkUpdateConfig, "res_key")] {
        TrackEvent("update_config_finish", {{"url", url}, {"res_key", key}, {"last_role_id", Preferences::GetFloat("last_role_id", -1)}});
    });
    local_config["remote_filesVer"] = GetFileVer(TextOf(serverUpdateInfo, "files_url"));
    local_config["use_inner_files"] = ValueOf(serverUpdateInfo, "use_inner_files", "false");
    UpdateConfig = std::move(serverUpdateInfo);
    hasUpdateConfig = true;
}

// ---- the file lists --------------------------------------------------------------------------------------------------------

static std::shared_ptr<hashCheck> ParseList(const std::string& text, const std::string& ch_res_key) {
    auto& package = AssetsUpdator::ApkUpdateConfig;
    return hashCheck::Parse(text, TextOf(package, "res_key"), ch_res_key, TextOf(package, "extend_res_key"));
}

Routine AssetsUpdator::PrepareHashCheck(std::string fileUrl) {
    hashRemote = hashStreamingAssets = hashPersistent = nullptr;
    iReportFilesFinish = 0;
    Script::Utility::SetZipDefaultCodePage(65001);  // UTF-8
    auto persistent = AssetsSync::Instance()->m_BaseDownloadingPath = PersistentPath();

    // What the package has.
    auto url = BaseLoader::GetStreamingAssetsPath() + files_key;
    Log("GetStreamingAssetsPath:" + url);
    auto request = WWWFromServer(url);
    while (!request.done()) co_await NextFrame();
    if (request->ok()) {
        Guarded(url, [&] {
            auto text = isGarbleFiles ? GetJsonOrTxt(files_key, request->bytes) : request->bytes;
            hashStreamingAssets = ParseList(text, TextOf(ApkUpdateConfig, "ch_res_key"));
        });
        Log(Fill("GetStreamingAssetsPath finish:{0}{1}", url, isGarbleFiles));
    } else {
        LogFormat("Download fileUrl list {0} failed!", url);
    }
    Log("Updator:hashStreamingAssets");

    // What the server has. A whole package may stand for it.
    bool whole = SaysTrue(local_config, "use_inner_files") && SaysTrue(local_config, "wholepackage");
    auto version = NumberOf(local_config, "remote_filesVer");
    bool current = version > 0 && version == NumberOf(local_config, "GetStreamingAssetsPath_filesVer");
    if (whole && current && Preferences::GetFloat("last_role_id", -1) == -1) {
        hashRemote = hashStreamingAssets;
        Log("Updator:remote hashStreamingAssets");
        iReportFilesFinish = 3;
    }
    if (Is_RWing && !hashRemote) hashRemote = hashStreamingAssets;
    if (!hashRemote && !fileUrl.empty()) {
        Log("PreFileTxt");
        if (Preferences::GetText("filesVer_new") == fileUrl) {
            Log("Updator:hashRemoteCache0");
            hashRemote = ParseList(ReadLocalFile(persistent + "localfiles.txt").value_or(""), "");
            iReportFilesFinish = hashRemote ? 2 : 0;
            Log("Updator:hashRemoteCache1");
        }
        DownloadFiles2Txt(fileUrl, "filesVer_new");
        double start = Time::realTime();
        co_await WaitForHosts("the file list", [&] { return hashRemote || (whole && Time::realTime() - start > 8); });
    }
    LogFormat("Updator:hashRemote {0}", hashRemote == hashStreamingAssets);

    ReadPersistentList();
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

// What storage has. Whatever the package calls its list, this one is written as "files.txt".
void AssetsUpdator::ReadPersistentList() {
    auto folder = AssetsSync::Instance()->m_BaseDownloadingPath = PersistentPath();
    std::error_code unknown;
    auto path = folder + (fs::exists(folder + files_key, unknown) ? files_key : "files.txt");
    Log("basePersistentPath:" + path);
    hashPersistent = hashCheck::Parse(ReadLocalFile(path).value_or(""));
    if (!hashPersistent) hashPersistent = hashCheck::Parse(ReadLocalFile(folder + "files.txtbackup").value_or(""));
    if (hashPersistent) {
        Log("hashPersistent:finish");
    } else {
        LogFormat("Download basePersistentPath filetxt {0} failed!", path);
        hashPersistent = std::make_shared<hashCheck>();
    }
    hashPersistent->isDirty(false);
    Log("Updator:hashPersistent");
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

// For the next start. Wherever the app is killed, the stored address never names another list than the one on disk.
static void KeepList(const std::string& text, const std::string& preference, const std::string& address) {
    Preferences::Delete(preference);
    Preferences::Flush();
    AssetsSync::SaveFile(PersistentPath() + "localfiles.txt", text);
    Preferences::SetText(preference, address);
    Preferences::Flush();
}

// The list in an archive; none, with the reason in the log.
static std::optional<std::string> Unzipped(const std::string& bytes) {
    auto folder = PersistentPath(), zip = folder + "files2.bytes";
    std::error_code ignored;
    try {
        fs::remove(folder + "files2.txt", ignored);  // an old one is no answer
        AssetsSync::SaveFile(zip, bytes);
        if (Script::Utility::DecompressFile(std::make_shared<ZipReader>(zip), zip, folder))
            return AssetsUpdator::ReadLocalFile(folder + "files2.txt");
        AssetsUpdator::LogErrorFormat(" 解压失败,路径= {0}", zip);
    } catch (const std::exception& e) {
        AssetsUpdator::LogErrorFormat(" 解压报错 {0}", e.what());
        fs::remove(zip, ignored);
    }
    return std::nullopt;
}

void AssetsUpdator::DownloadFiles2Txt(const std::string& currentPatchUrl, const std::string& filesVer) {
    if (hashRemote) return;
    TrackEvent("update_file_start");
    Log("www-" + currentPatchUrl);
    auto list = TextOf(UpdateConfig, "files_url");
    if (list.empty()) LogError("files_url can not found");
    auto hosts = TextsOf(UpdateConfig, "update_urls");
    if (hosts.empty()) hosts.Add(TextOf(UpdateConfig, "update_url"));
    List<std::string> zips, texts;
    for (auto& host : hosts) {
        zips.Add(WithHost(list, HostOf(host)));
        texts.Add(Replace(zips.Last(), "files2.bytes", "files2.txt"));
    }

    // The answer may come when this component has gone; then the list is only kept for the next start.
    auto take = [=, self = Ref(this)](const std::string& text, const std::string& ch_res_key, const std::string& url) {
        auto parsed = ParseList(text, ch_res_key);
        if (!parsed) {
            LogError("hashRemote parse error");
            return false;
        }
        Guarded("localfiles.txt", [&] { KeepList(text, filesVer, currentPatchUrl); });
        TrackEvent("update_file_finish", {{"finish_id", 1}, {"url", url}});
        if (self && !self->hashRemote) {
            self->hashRemote = parsed;
            self->iReportFilesFinish = 1;
        }
        return true;
    };
    auto takeText = [take](CCallbackResponse& answer) { return take(answer.text(), "", answer.url); };
    auto takeZip = [take, takeText, texts, failures = 0](CCallbackResponse& answer) mutable {
        if (failures > 5) {
            AskAll("files", texts, takeText);
            return true;
        }
        if (take(Unzipped(answer.data()).value_or(""), TextOf(ApkUpdateConfig, "ch_res_key"), answer.url)) return true;
        ++failures;
        return false;
    };
    fetch = SaysTrue(UpdateConfig, "use_file2_zip") ? AskAll("files", zips, takeZip) : AskAll("files", texts, takeText);
}

// What the package has as the server wants it needn't be stored, and what is gone from storage isn't listed.
void AssetsUpdator::CombineHashCheck(std::shared_ptr<hashCheck> remote, std::shared_ptr<hashCheck> persistent,
                                     std::shared_ptr<hashCheck> stream) {
    if (!remote || !persistent || !stream) return;
    auto folder = AssetsSync::Instance()->m_BaseDownloadingPath = PersistentPath();
    std::error_code ignored;
    for (auto& key : remote->GetNames()) {
        auto file = PathBelow(folder, key);
        if (!file) continue;
        auto packaged = stream->GetEntry(key);
        if (!packaged.empty() && remote->CheckSame(key, packaged)) {
            if (persistent->CheckSame(key, packaged)) fs::remove(*file, ignored);
            persistent->Update(key, packaged);
        } else if (!persistent->GetEntry(key).empty() && !fs::exists(*file, ignored)) {
            persistent->Remove(key);
        }
    }
    AssetsSync::Instance()->UpdateFileTxt(persistent);
}

}
