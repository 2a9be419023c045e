#pragma once

#include "engine/core/callback.h"
#include "framework/assets/package/PackageKeys.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

namespace Dravo::Base {
using namespace engine;
using namespace Dravo::Common;

// The bytes of one bundle, wanted from the resource worker. The main thread fills it in before it is queued and reads the
// result once `isDone` or `error` says so; a request that nobody wants any more is simply let go.
class EncryptResourceLoader {
public:
    const std::string assetBundleName;
    const std::string assetBundlePath;
    const bool isEncry;
    const bool isSingleEncrypt;                // inverted bytes instead of encryption
    std::string assetBundleCachePath;          // where scripts want a copy of the file
    std::string bytes;                         // before: what has been fetched already; after: the bundle

    EncryptResourceLoader(std::string assetBundleName, std::string assetBundlePath, bool isEncry, bool isSingleEncrypt)
        : assetBundleName(std::move(assetBundleName)), assetBundlePath(std::move(assetBundlePath)), isEncry(isEncry),
          isSingleEncrypt(isSingleEncrypt) {}

    bool isDone() const { return state.load(std::memory_order_acquire) == State::Done; }
    std::string error() const { return state.load(std::memory_order_acquire) == State::Failed ? failure : ""; }
    void Finish() { state.store(State::Done, std::memory_order_release); }
    void Fail(const std::string& text) { failure = text.empty() ? "unknown error" : text, state.store(State::Failed, std::memory_order_release); }

private:
    enum class State { Waiting, Done, Failed };
    std::atomic<State> state = State::Waiting;
    std::string failure;
};

// Files inside the app's package, by their path in it. Any thread.
class AndroidAssetLoader {
public:
    static int GetStreamAssetLength(const std::string& filename);              // −1: there is none
    static int GetStreamAssetContent(const std::string& filename, char* buffer, int count);
};

// One thread that reads, unscrambles and decrypts bundles, in the order of the requests.
class EncryptResourceWorker {
public:
    using DecryptorCallback = std::function<std::string(std::string_view content, const std::string& assetBundleName)>;

    // Every `bitX`th byte of the package's files is inverted; 0: none is.
    EncryptResourceWorker(int bitX, std::shared_ptr<const ABPathKey> ins);
    ~EncryptResourceWorker() { Close(); }

    static void Decryptor(DecryptorCallback decryptor) { ms_Decryptor = std::move(decryptor); }      // before the first request
    void RequestLoad(std::shared_ptr<EncryptResourceLoader> node);
    void Close();                              // the request in work is finished, the waiting ones are dropped
    int step() const { return m_intBitX; }

private:
    void ResourceLoad();
    void Work(EncryptResourceLoader& node);
    std::string StoredPath(const EncryptResourceLoader& node) const;
    void Copy_Streamingasset(const EncryptResourceLoader& node, const std::string& assetBundlePath) const;

    static DecryptorCallback ms_Decryptor;

    const int m_intBitX;
    const std::string m_StreamingAssetsPath;   // the package's files
    const std::string m_StreamingABPath;       // its bundles
    const std::shared_ptr<const ABPathKey> ins;

    std::mutex lock;
    std::condition_variable wake;
    std::deque<std::shared_ptr<EncryptResourceLoader>> m_QueueToLoad;
    bool m_Abort = false;
    std::thread thread;
};

}
