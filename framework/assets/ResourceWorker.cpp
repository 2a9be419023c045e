#include "framework/assets/ResourceWorker.h"

#include "engine/device/app.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/BundleCipher.h"
#include "framework/core/Config.h"

#include <chrono>
#include <filesystem>
#include <fstream>

namespace Dravo::Base {

// ---- files of the package -------------------------------------------------------------------------------------------

int AndroidAssetLoader::GetStreamAssetLength(const std::string& filename) {
    std::error_code missing;
    const auto length = std::filesystem::file_size(App::packagePath() + "/" + filename, missing);
    return missing ? -1 : int(length);
}

int AndroidAssetLoader::GetStreamAssetContent(const std::string& filename, char* buffer, int count) {
    std::ifstream file(App::packagePath() + "/" + filename, std::ios::binary);
    return int(file.read(buffer, count).gcount());
}

// ---- the worker -----------------------------------------------------------------------------------------------------

namespace {

class Stopwatch {
public:
    int64_t milliseconds() const { return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start).count(); }
private:
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};

std::string ReadWholeFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) throw Error("no such file");
    std::string bytes(size_t(file.tellg()), '\0');
    file.seekg(0);
    if (!file.read(bytes.data(), bytes.size())) throw Error("can't be read");
    return bytes;
}

}

EncryptResourceWorker::DecryptorCallback EncryptResourceWorker::ms_Decryptor = [](std::string content, const std::string& name) {
    return DecryptBundle(content, name);
};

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
    std::string path = node.assetBundlePath;
    std::string content, failure;
    if (node.bytes.empty()) {
        Stopwatch watch;
        if (node.isEncry) LogWarning("loadtextstart");
        try {
            content = Read(node, path);
        } catch (const std::exception& error) {
            failure = error.what();
            LogError(Format("Loading asset bundle at path[{}] error! {}", path, failure));
        }
        if (node.isEncry) LogWarning(Format("loadtextfinish2:{} ms", watch.milliseconds()));
    } else if (!node.isEncry) content = std::move(node.bytes);

    if (!node.isEncry) {
        node.bytes = std::move(content);
        Copy_Streamingasset(node, path);
        return node.Finish();
    }

    LogInfo("isEncry node:" + node.assetBundlePath);
    Copy_Streamingasset(node, path);           // what was fetched, as it lies on the content host
    if (!node.bytes.empty()) content = std::move(node.bytes);
    Stopwatch watch;
    LogWarning("loadtextract");
    try {
        if (content.empty()) throw Error(failure.empty() ? "no bytes" : failure);
        if (node.isSingleEncrypt) {
            ResKey::CalContent(content, content.size(), ins ? ins->singleEcryptWorker : 1);
            node.bytes = std::move(content);
        } else node.bytes = ms_Decryptor(std::move(content), node.assetBundleName);
    } catch (const std::exception& error) {
        LogError(Format("decrypt asset bundle {} error! {} |{} |{} |", node.assetBundleName, path, m_StreamingAssetsPath, error.what()));
        node.bytes.clear();
        return node.Fail(error.what());
    }
    node.Finish();
    LogWarning(Format("loadtextractfinish{} ms", watch.milliseconds()));
}

// Files of the package may be stored under other names, and scrambled.
std::string EncryptResourceWorker::Read(const EncryptResourceLoader& node, std::string& path) const {
    if (!path.starts_with(m_StreamingAssetsPath)) return ReadWholeFile(path);
    const size_t root = m_StreamingAssetsPath.size() + 1;
    if (ins && path.starts_with(m_StreamingABPath)) {
        if (auto stored = ins->Get(path.substr(m_StreamingABPath.size()))) path = m_StreamingABPath + *stored;
    }
    std::string filename = path.substr(std::min(root, path.size()));
    int length = AndroidAssetLoader::GetStreamAssetLength(filename);
    if (length < 0 && ins) {
        filename = ins->Get(node.assetBundleName).value_or(filename);
        length = AndroidAssetLoader::GetStreamAssetLength(filename);
    }
    if (length < 0) throw Error("no such file");
    std::string content(length, '\0');
    if (AndroidAssetLoader::GetStreamAssetContent(filename, content.data(), length) != length) throw Error("can't be read");
    ResKey::CalContent(content, content.size(), m_intBitX);
    return content;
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
