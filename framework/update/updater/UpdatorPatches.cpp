// Zip patches: the changed files of a range of versions. Unpacked on a thread of their own; then the app starts anew.
#include "engine/core/clock.h"
#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/device/java.h"
#include "framework/update/local/I18N.h"
#include "framework/update/updater/AssetsUpdator.h"

#include <fstream>
#include <regex>
#include <set>

namespace Dravo::GameUpdate {
using namespace Base;

struct AssetsUpdator::Unpacker {
    struct ZipData {
        std::string Data;
        std::shared_ptr<hashCheck> files;                    // what the version's list says of them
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
            ++unpackedZip;
        }
    }

    void Unpack(ZipData& job) {
        auto archive = ZipReader::Of(std::move(job.Data));
        for (auto& entry : archive.entries()) {
            if (entry.isFolder()) continue;
            auto path = PathBelow(folder, entry.name);
            if (!path) {
                LogWarning("a patch names a file outside of its folder: " + entry.name);
                continue;
            }
            std::filesystem::create_directories(path->parent_path());
            auto fresh = path->string() + ".new";
            int64_t size = 0;
            uint32_t crc = 0;
            {
                std::ofstream file(fresh, std::ios::binary);
                archive.Read(entry, [&](std::string_view piece) {
                    file.write(piece.data(), std::streamsize(piece.size()));
                    size += int64_t(piece.size());
                    crc = Crc32(piece, crc);
                });
                if (!file.flush()) throw Error("cannot write " + fresh);
            }
            std::filesystem::rename(fresh, *path);

            // Only what is really here, and as it should be, counts as stored.
            auto known = job.files ? job.files->GetEntry(entry.name) : hashCheck::Entry();
            bool sizeIsRight = known.size() < 3 || known[2].empty() || known[2] == std::to_string(size);
            bool crcIsRight = known.size() < 4 || known[3].empty() || known[3] == std::to_string(crc);
            if (!known.empty() && sizeIsRight && crcIsRight) persistent->Update(entry.name, known);
        }
    }

    const std::string folder;
    const std::shared_ptr<hashCheck> persistent;
    std::mutex lock;
    std::condition_variable wake;
    std::deque<ZipData> m_QueueToUnpack;
    bool stop = false;
    std::thread thread;                                      // the last, as it uses the others
};

Routine AssetsUpdator::HandlePatchsFromServer(std::string patchUrl, int64_t minVersion, int64_t maxVersion) {
    // Which versions add files that no later one has.
    std::map<int64_t, Json> lists;
    std::set<std::string> files;
    IsUpdateDll(true);
    for (int64_t version = maxVersion; version > minVersion; --version) {
        auto url = GetUrlByPlatform(patchUrl, version);
        CurrStatus(Status::RequestingPatchInfo);
        auto request = Ask(url);
        while (!request.done()) co_await NextFrame();
        Json list;
        std::string error = request->ok() ? "" : request->networkError ? request->error : Format("status {}", request->status);
        if (error.empty()) try {
            list = Json::Parse(request->bytes, url);
        } catch (const std::exception& e) {
            error = e.what();
        }
        if (!error.empty()) {
            RaiseError(ErrCode::ERequestPatchList, url + error);
            continue;
        }
        size_t before = files.size();
        for (auto& [name, value] : list["list"].members()) files.insert(name);
        if (lists.empty() || files.size() > before) lists[version] = std::move(list);
    }

    if (!hashPersistent) hashPersistent = std::make_shared<hashCheck>();
    m_ThreadUnpack = std::make_shared<Unpacker>(PersistentPath(), hashPersistent);
    auto unpacker = m_ThreadUnpack;
    int size = 0;
    for (auto& [version, list] : lists) {
        size = int(list["total_size"].integer());
        auto contents = hashCheck::Parse(list.Write());
        for (auto& patch : list["patch_list"].items()) {
            std::smatch name;
            auto address = patch.text();
            if (std::regex_search(address, name, std::regex(R"((\d+/[^/]*)\.zip$)"))) StartDownloadApk(name[1].str());
            CurrStatus(Status::DownloadingPatch);
            auto url = GetUrlByPlatform(address, version);
            for (int tries = DOWNLOAD_RETRY_TIMES;;) {
                Log(Format("Downloading patch from [{}]", url));
                OnProgress(0, size ? size : 100);
                auto request = Ask(url);
                while (!request.done()) {
                    if (request.progress() > 0) size ? OnProgress(int(request.received()), size) : OnProgress(int(request.progress() * 100), 100);
                    co_await RealSeconds(0.1);
                }
                if (request->ok()) {
                    Log(Format("Download url[{}] success!", url));
                    unpacker->UnpackResToPersistentDataPath({request->bytes, contents});
                    break;
                }
                if (--tries < 0) {
                    RaiseError(ErrCode::EDownloadPatch, Format("Retry download path from [{}] failed", url));
                    co_return;
                }
                Log(Format("Retry downloading patch from [{}]", url));
                co_await RealSeconds(DOWNLOAD_RETRY_INTERVAL);
            }
        }
        while (!unpacker->Idle()) co_await NextFrame();
        if (unpacker->failed) {
            RaiseError(ErrCode::EDownloadPatch, Format("a patch of version {} can't be unpacked", version));
            co_return;
        }
    }
    OnProgress(size ? size : 100, size ? size : 100);
    CurrStatus(Status::WaitingForExtraction);
    Log("Updator:PatchZipFinish");
    if (unpacker->unpackedZip > 0) {                         // else the app would start anew for ever
        Java::Activity().Call("toastMessage", I18NManager::GetText("reboot_app"));
        Java::Activity().Call("reboot");
    }
    co_await OnUpdateCompleted();
}

}
