#pragma once

#include "engine/core/callback.h"
#include "engine/device/java.h"
#include "framework/assets/package/PackageKeys.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

namespace Dravo::Base {
using namespace engine;
using namespace Dravo::Common;

struct ResourceOrder;

// The bytes of one bundle, wanted from the resource worker. It belongs to the main thread: the worker gets an order of its own,
// whose result shows here once it is complete. So a request can be changed or dropped at any time.
class EncryptResourceLoader : public std::enable_shared_from_this<EncryptResourceLoader> {
public:
    bool isEncry;
    std::string assetBundleName;
    std::string assetBundlePath;
    std::string assetBundleCachePath;  // where scripts want a copy of the file
    bool isSingleEncrypt;              // inverted bytes instead of encryption

    EncryptResourceLoader(std::string assetBundleName, std::string assetBundlePath, bool isEncry, bool isSingleEncrypt)
        : isEncry(isEncry),
          assetBundleName(std::move(assetBundleName)),
          assetBundlePath(std::move(assetBundlePath)),
          isSingleEncrypt(isSingleEncrypt) {}

    bool isDone() const;                       // without bytes when the file couldn't be read
    void isDone(bool done);                    // scripts may do the worker's work
    std::optional<std::string> error() const;  // why it can't be decrypted; it is never done then
    void error(const std::optional<std::string>& text);
    const std::string& bytes() const;  // before it is queued: what has been fetched already; once done: the bundle
    void bytes(std::string fetched);
    std::string TakeBytes();  // the bundle, without a copy
    void Dispose();

private:
    friend class EncryptResourceWorker;
    std::shared_ptr<ResourceOrder> NewOrder();
    std::string given;
    std::shared_ptr<ResourceOrder> order;
};

// Files inside the app's package, by their path in it. Any thread.
class AndroidAssetLoader {
public:
    static void SetupAssetManager(const JavaObject& assetManager, const std::string& dataPath);  // until then there are none
    static void SetupFromActivity(const std::string& who);         // with its asset manager; a failure is a warning of `who`
    static int GetStreamAssetLength(const std::string& filename);  // −1: there is none
    static int GetStreamAssetContent(const std::string& filename, char* buffer, int count);
};

// One thread that reads, unscrambles and decrypts bundles, in the order of the requests.
class EncryptResourceWorker : public std::enable_shared_from_this<EncryptResourceWorker> {
public:
    using DecryptorCallback = std::function<std::string(std::string_view content, const std::string& assetBundleName)>;

    // Every `bitX`th byte of the package's files is inverted; 0: none is.
    EncryptResourceWorker(int bitX, std::shared_ptr<const ABPathKey> ins);
    ~EncryptResourceWorker() { Close(); }

    static void Decryptor(DecryptorCallback decryptor) { ms_Decryptor = std::move(decryptor); }  // before the first request
    void RequestLoad(const std::shared_ptr<EncryptResourceLoader>& node);
    void Close();  // the request in work is finished, the waiting ones are dropped
    int step() const { return m_intBitX; }

private:
    void ResourceLoad();
    void Work(ResourceOrder& order) const;
    std::string StoredPath(const ResourceOrder& order) const;
    static void Copy_Streamingasset(const ResourceOrder& node, const std::string& assetBundlePath);

    static DecryptorCallback ms_Decryptor;

    const bool m_BitX;
    const int m_intBitX;
    const std::string m_StreamingAssetsPath;  // the package's files
    const std::string m_StreamingABPath;      // its bundles
    const std::shared_ptr<const ABPathKey> ins;

    std::mutex lock;
    std::condition_variable wake;
    std::deque<std::shared_ptr<ResourceOrder>> m_QueueToLoad;
    bool m_Abort = false;
    std::thread thread;
};

}
