// Zip patches: the changed files of a range of versions. Unpacked on a thread of their own; then the app starts anew.
#include "engine/data/archive.h"
#include "engine/device/java.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/update/updater/AssetsUpdator.h"
#include "framework/update/updater/FileDownload.h"
#include "framework/util/local/I18N.h"

#include <condition_variable>
#include <deque>
#include <fstream>
#include <regex>
#include <set>
#include <thread>

namespace Dravo::GameUpdate {
namespace fs = std::filesystem;

struct AssetsUpdator::Unpacker {
    struct ZipData {
        std::string path;                  // the archive, which goes once it is unpacked
        std::shared_ptr<hashCheck> files;  // what the version's list says of them
    };

    Unpacker(std::string folder, std::shared_ptr<hashCheck> persistent)
        : folder(std::move(folder)), persistent(std::move(persistent)), thread([this] { StartUnpackToPersistent(); }) {}
    ~Unpacker() {
        {
            std::lock_guard hold(lock);
            stop = true;
        }
        wake.notify_one();
        thread.join();
    }

    void UnpackResToPersistentDataPath(ZipData job) {
        ++totalZip;
        {
            std::lock_guard hold(lock);
            m_QueueToUnpack.push_back(std::move(job));
        }
        wake.notify_one();
    }
    bool Idle() const { return unpackedZip >= totalZip; }

    std::atomic<int> totalZip = 0, unpackedZip = 0;
    std::atomic<bool> failed = false;

private:
    void StartUnpackToPersistent() {
        while (true) {
            std::unique_lock hold(lock);
            wake.wait(hold, [&] { return stop || !m_QueueToUnpack.empty(); });
            if (stop) return;
            auto job = std::move(m_QueueToUnpack.front());
            m_QueueToUnpack.pop_front();
            hold.unlock();
            if (!Guarded("unpacking a patch", [&] { Unpack(job); })) failed = true;
            std::error_code gone;
            fs::remove(job.path, gone);
            ++unpackedZip;
        }
    }

    void Unpack(const ZipData& job) {
        ZipReader archive(job.path);
        for (auto& entry : archive.entries()) {
            if (stop) return;
            if (entry.isFolder()) continue;
            auto path = PathBelow(folder, entry.name);
            if (!path) {
                engine::LogWarning("a patch names a file outside of its folder: " + entry.name);
                continue;
            }
            Extract(archive, entry, *path);

            // Only what is really here, and as it should be, counts as stored. The archive has checked the file against its own word.
            const std::string name = Replace(entry.name, "\\", "/");
            auto listed = job.files ? job.files->GetEntry(name) : hashCheck::Entry();
            auto agrees = [&](size_t at, uint64_t value) {
                return at >= listed.size() || listed[at].empty() || listed[at] == std::to_string(value);
            };
            if (listed.empty()) continue;
            if (agrees(2, fs::file_size(*path)) && agrees(3, entry.crc)) persistent->Update(name, listed);
            else persistent->Remove(name);
        }
    }

    // Whole or not at all.
    static void Extract(ZipReader& archive, const ZipEntry& entry, const fs::path& path) {
        fs::create_directories(path.parent_path());
        auto fresh = AssetsSync::UnfinishedName(path);
        try {
            std::ofstream file(fresh, std::ios::binary);
            archive.Read(entry, [&](std::string_view piece) { file.write(piece.data(), std::ssize(piece)); });
            file.close();
            if (!file) throw Error("cannot write " + fresh);
            fs::rename(fresh, path);
        } catch (const std::exception&) {
            std::error_code ignored;
            fs::remove(fresh, ignored);
            throw;
        }
    }

    const std::string folder;
    const std::shared_ptr<hashCheck> persistent;
    std::mutex lock;
    std::condition_variable wake;
    std::deque<ZipData> m_QueueToUnpack;
    std::atomic<bool> stop = false;
    std::thread thread;  // the last, as it uses the others
};

// "…/120/res_a.zip" is "120/res_a".
static std::string PatchName(const std::string& address) {
    auto end = address.substr(address.size() - std::min<size_t>(address.size(), 300));  // the matcher recurses for each letter
    std::smatch found;
    return std::regex_search(end, found, std::regex(R"((\d+/[^/]*)\.zip$)")) ? found[1].str() : "";
}

// `size` is 0 where the list doesn't say.
Routine AssetsUpdator::DownloadPatch(std::string url, int size, std::string path, bool& saved) {
    for (int triesLeft = DOWNLOAD_RETRY_TIMES;; --triesLeft) {
        LogFormat("Downloading patch from [{0}]", url);
        OnProgress(0, size ? size : 100);
        FileDownload download(UrlStr(url), path);
        auto& request = download.request;
        while (!request.done()) {
            if (request.progress() > 0) OnProgress(size ? int(request.received()) : int(request.progress() * 100), size ? size : 100);
            co_await RealSeconds(0.1);
        }
        if (request->ok()) {
            LogFormat("Download url[{0}] success!", url);
            saved = download.Save();
        }
        if (saved || triesLeft == 0) co_return;
        LogFormat("Retry downloading patch from [{0}]", url);
        co_await RealSeconds(DOWNLOAD_RETRY_INTERVAL);
    }
}

Routine AssetsUpdator::HandlePatchsFromServer(std::string patchUrl, int64_t minVersion, int64_t maxVersion) {
    // Which versions add files that no later one has.
    std::map<int64_t, Json> lists;
    std::set<std::string> files;
    IsUpdateDll(true);
    for (int64_t version = maxVersion; version > minVersion; --version) {
        auto url = GetUrlByPlatform(patchUrl, version);
        CurrStatus(Status::RequestingPatchInfo);
        auto request = WWWFromServer(url);
        while (!request.done()) co_await NextFrame();
        try {
            if (!request->ok()) throw Error(WhyNot(*request));
            auto list = Json::Parse(request->bytes);
            size_t before = files.size();
            for (auto& file : list["list"].members()) files.insert(file.name);
            if (before == 0 || files.size() > before) lists[version] = std::move(list);
        } catch (const Error& e) {
            RaiseError(ErrCode::ERequestPatchList, url + e.what());
        }
    }

    // The bundle manager's own list, as each would overwrite the other's.
    AssetsSync::Instance()->m_BaseDownloadingPath = PersistentPath();
    hashPersistent = Base::AssetBundleManager::hashPersistent();
    if (!hashPersistent) {
        ReadPersistentList();
        Base::AssetBundleManager::hashPersistent(hashPersistent);
    }
    auto unpacker = m_ThreadUnpack = std::make_shared<Unpacker>(PersistentPath(), hashPersistent);
    int size = 0;
    for (auto& [version, list] : lists) {
        size = int(list["total_size"].integer());
        auto contents = hashCheck::Parse(list.Write());
        if (contents) Log(contents->ToJson());
        std::string failure;
        for (auto& patch : list["patch_list"].items()) {
            auto url = GetUrlByPlatform(patch.text(), version);
            StartDownloadApk(PatchName(url));
            CurrStatus(Status::DownloadingPatch);
            const auto path = Format("{}patch{}.zip", PersistentPath(), unpacker->totalZip.load());
            bool saved = false;
            co_await DownloadPatch(url, size, path, saved);
            if (!saved) {
                failure = Fill("Retry download path from [{0}] failed", url);
                break;
            }
            unpacker->UnpackResToPersistentDataPath({path, contents});
        }
        while (!unpacker->Idle()) co_await NextFrame();
        AssetsSync::Instance()->UpdateFileTxt(hashPersistent);  // nobody else may get to it before the app starts anew
        if (unpacker->failed) failure = Format("a patch of version {} can't be unpacked", version);
        if (!failure.empty()) {
            RaiseError(ErrCode::EDownloadPatch, failure);
            co_return;
        }
    }
    OnProgress(size ? size : 100, size ? size : 100);
    CurrStatus(Status::WaitingForExtraction);
    Log("Updator:PatchZipFinish");
    if (unpacker->unpackedZip > 0) {  // else the app would start anew for ever
        Java::Activity().Call("toastMessage", I18NManager::GetText("reboot_app"));
        Java::Activity().Call("reboot");
    }
    co_await OnUpdateCompleted();
}

}
