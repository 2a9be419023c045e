#include "framework/assets/ResourceWorker.h"

#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/core/Config.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <optional>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Dravo::Base {

int AndroidAssetLoader::GetStreamAssetLength(const std::string& filename) {
    std::error_code missing;
    const auto length = std::filesystem::file_size(BaseLoader::GetStreamAssetRelativePath() + "/" + filename, missing);
    return missing ? -1 : int(length);
}

int AndroidAssetLoader::GetStreamAssetContent(const std::string& filename, char* buffer, int count) {
    std::ifstream file(BaseLoader::GetStreamAssetRelativePath() + "/" + filename, std::ios::binary);
    return int(file.read(buffer, count).gcount());
}

namespace {

class Stopwatch {
public:
    int64_t milliseconds() const { return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start).count(); }
private:
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};

// The bytes of a file where the system has them already: deciphering needs no copy of what it reads.
class MappedFile {
public:
    explicit MappedFile(const std::string& path) {
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        if (file < 0) throw Error("no such file");
        struct stat status{};
        fstat(file, &status);
        size = size_t(status.st_size);
        if (size) start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE | MAP_POPULATE, file, 0);
        close(file);
        if (start == MAP_FAILED) throw Error("can't be read");
    }
    ~MappedFile() { if (size) munmap(start, size); }
    MappedFile(const MappedFile&) = delete;
    operator std::string_view() const { return {static_cast<const char*>(start), size}; }

private:
    void* start = nullptr;
    size_t size = 0;
};

}

EncryptResourceWorker::DecryptorCallback EncryptResourceWorker::ms_Decryptor = DecryptBundle;

EncryptResourceWorker::EncryptResourceWorker(int bitX, std::shared_ptr<const ABPathKey> ins)
    : m_intBitX(bitX), m_StreamingAssetsPath(BaseLoader::GetStreamAssetRelativePath()), m_StreamingABPath(BaseLoader::GetStreamingAssetsPath()),
      ins(std::move(ins)) {
    LogInfo(Format("EncryptResourceWorker:{},{}", bitX > 0 ? "True" : "False", bitX));
    thread = std::thread([this] { ResourceLoad(); });
}

void EncryptResourceWorker::RequestLoad(std::shared_ptr<EncryptResourceLoader> node) {
    { std::lock_guard hold(lock); m_QueueToLoad.push_back(std::move(node)); }
    wake.notify_one();
}

void EncryptResourceWorker::Close() {
    { std::lock_guard hold(lock); m_Abort = true, m_QueueToLoad.clear(); }
    wake.notify_one();
    if (thread.joinable()) thread.join();
}

void EncryptResourceWorker::ResourceLoad() {
    for (std::unique_lock hold(lock);;) {
        wake.wait(hold, [&] { return m_Abort || !m_QueueToLoad.empty(); });
        if (m_Abort) return;
        auto node = std::move(m_QueueToLoad.front());
        m_QueueToLoad.pop_front();
        hold.unlock();
        Work(*node);
        node = nullptr;
        hold.lock();
    }
}

void EncryptResourceWorker::Work(EncryptResourceLoader& node) {
    const std::string path = StoredPath(node);
    std::optional<MappedFile> file;
    std::string failure = "no bytes";
    if (node.bytes.empty()) {
        Stopwatch watch;
        if (node.isEncry) LogWarning("loadtextstart");
        try {
            file.emplace(path);
        } catch (const std::exception& error) {
            failure = error.what();
            LogError(Format("Loading asset bundle at path[{}] error! {}", path, failure));
        }
        if (node.isEncry) LogWarning(Format("loadtextfinish2:{} ms", watch.milliseconds()));
    }
    const bool scrambled = file && m_intBitX > 0 && path.starts_with(m_StreamingAssetsPath);
    std::string copy;
    if (file && (scrambled || !node.isEncry || node.isSingleEncrypt)) {
        copy = std::string_view(*file);
        if (scrambled) ResKey::CalContent(copy, copy.size(), m_intBitX);
    }

    if (!node.isEncry) {
        if (file) node.bytes = std::move(copy);
        Copy_Streamingasset(node, path);
        return node.Finish();
    }
    LogInfo("isEncry node:" + node.assetBundlePath);
    Copy_Streamingasset(node, path);           // what was fetched, as it lies on the content host
    if (!file) copy = std::move(node.bytes);
    Stopwatch watch;
    LogWarning("loadtextract");
    try {
        const std::string_view content = copy.empty() && file ? std::string_view(*file) : copy;
        if (content.empty()) throw Error(failure);
        if (node.isSingleEncrypt) {
            ResKey::CalContent(copy, copy.size(), ins ? ins->singleEcryptWorker : 1);
            node.bytes = std::move(copy);
        } else node.bytes = ms_Decryptor(content, node.assetBundleName);
    } catch (const std::exception& error) {
        LogError(Format("decrypt asset bundle {} error! {} |{} |{} |", node.assetBundleName, path, m_StreamingAssetsPath, error.what()));
        node.bytes.clear();
        return node.Fail(error.what());
    }
    node.Finish();
    LogWarning(Format("loadtextractfinish{} ms", watch.milliseconds()));
}

// The package may keep a file under another name, in the folder of its bundles or outside of it.
std::string EncryptResourceWorker::StoredPath(const EncryptResourceLoader& node) const {
    const std::string& path = node.assetBundlePath;
    if (!ins || !path.starts_with(m_StreamingABPath)) return path;
    std::string stored = ins->Get(path.substr(m_StreamingABPath.size())).value_or("");
    if (stored.empty()) stored = ins->Get(node.assetBundleName).value_or("");
    if (stored.empty()) return path;
    const std::string inFolder = m_StreamingABPath + stored;
    return std::filesystem::exists(inFolder) ? inFolder : m_StreamingAssetsPath + "/" + stored;
}

void EncryptResourceWorker::Copy_Streamingasset(const EncryptResourceLoader& node, const std::string& assetBundlePath) const {
    if (node.assetBundleCachePath.empty() || node.bytes.empty() || !Config::IsTrue("p_copy_streamingasset_out")) return;
    try {
        std::string_view copied = node.bytes;
        const int baseOffset = AssetBundleManager::m_abBaseOffset, nameMod = AssetBundleManager::m_abNameMod;
        if (baseOffset >= 1 && nameMod >= 1 && !AssetBundleManager::IsEncryptType(node.assetBundleName)) {
            const size_t offset = AssetBundleManager::GetABOffset(baseOffset, nameMod, node.assetBundleName);
            if (copied.size() < 2 * offset) throw Error("shorter than its head and tail");
            copied = copied.substr(offset, copied.size() - 2 * offset);
        }
        std::filesystem::create_directories(std::filesystem::path(node.assetBundleCachePath).parent_path());
        std::ofstream file(node.assetBundleCachePath, std::ios::binary);
        if (!file.write(copied.data(), copied.size()).flush()) throw Error("can't be written");
        auto files2 = AssetBundleManager::hashStreamingAssetsFiles2();
        auto caching = AssetBundleManager::hashCaching();
        if (files2 && caching) caching->Update(node.assetBundleName, files2->GetEntry(node.assetBundleName));
    } catch (const std::exception& error) {
        LogError(Format("Loading asset bundle WriteAllBytes at path[, {}, {}] error! , {}", node.assetBundleCachePath, assetBundlePath, error.what()));
    }
}

}

DESCRIBE(Dravo::Base::EncryptResourceLoader) {
    METHOD(New, [](const std::string& name, const std::string& path, bool isEncry, bool isSingleEncrypt) {
        return std::make_shared<Self>(name, path, isEncry, isSingleEncrypt);
    })
    FIELDS(assetBundleCachePath, bytes)
    PROPERTIES(isDone, error)
}
DESCRIBE(Dravo::Base::EncryptResourceWorker) { METHODS(RequestLoad) }
