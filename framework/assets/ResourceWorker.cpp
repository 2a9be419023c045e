/*
 * Gets bundles ready on a thread of their own: reads or maps the file, undoes the inversion of
 * package files, then decrypts. RequestLoad turns a loader into an order, a private copy of its
 * fields, and queues it under the lock. The thread takes orders from the front and works on them
 * with the lock released. An order's bytes and error are written before its state changes, and the
 * loader looks at them after that, so the two threads share no other lock for the result. The
 * package's files can also be asked for directly, once the activity's asset manager has been set
 * up.
 */
#include "framework/assets/ResourceWorker.h"

#include "engine/core/begins-anew.h"
#include "engine/data/archive.h"
#include "engine/device/app.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/core/Config.h"

#include <chrono>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Dravo::Base {

// ---- the package's files --------------------------------------------------------------------------------------------

static std::atomic<bool> packageOpen = false;
static const BeginsAnew thePackage(packageOpen);

// Off the phone the package is a folder, which needs neither the manager nor the archive's path to be read.
void AndroidAssetLoader::SetupAssetManager(const JavaObject& assetManager, const std::string& /*dataPath*/) {
    if (!assetManager) throw Error("the activity has no asset manager");
    packageOpen = true;
}

void AndroidAssetLoader::SetupFromActivity(const std::string& who) try {
    SetupAssetManager(Java::Activity().Call<JavaObject>("getAssets"), App::dataPath());
} catch (const std::exception& e) {
    LogWarning(who + "::" + e.what());
}

int AndroidAssetLoader::GetStreamAssetLength(const std::string& filename) {
    if (!packageOpen) return -1;
    const auto length = FileSize(BaseLoader::GetStreamAssetRelativePath() + "/" + filename);
    return length ? int(*length) : -1;
}

// Gives the number of bytes copied, which is less than `count` for a shorter file, and −1 when
// there is no package or the file can't be read. A negative count copies nothing. No terminating
// zero is written.
int AndroidAssetLoader::GetStreamAssetContent(const std::string& filename, char* buffer, int count) {
    if (!packageOpen) return -1;
    try {
        return int(FileBytes(BaseLoader::GetStreamAssetRelativePath() + "/" + filename).copy(buffer, size_t(std::max(count, 0))));
    } catch (const Error&) {
        return -1;
    }
}

// ---- requests -------------------------------------------------------------------------------------------------------

// From its queueing on only the worker touches it, until `state` has changed.
struct ResourceOrder {
    enum State { Waiting, Done, Failed };
    const std::string assetBundleName, assetBundlePath, assetBundleCachePath;
    const bool isEncry, isSingleEncrypt;
    std::string bytes;
    std::string error = {};
    // Goes from Waiting to Done or Failed. The store is atomic and comes last, so whoever sees the
    // new state also sees the finished bytes and error.
    std::atomic<State> state = Waiting;
};

bool EncryptResourceLoader::isDone() const { return order && order->state == ResourceOrder::Done; }
// While an order waits, and after it has failed, this is `given`, which NewOrder has emptied. The
// reference into a finished order lasts no longer than that order.
const std::string& EncryptResourceLoader::bytes() const { return isDone() ? order->bytes : given; }
// The order stays done afterwards, so a second call gives an empty string.
std::string EncryptResourceLoader::TakeBytes() { return isDone() ? std::exchange(order->bytes, {}) : ""; }

std::optional<std::string> EncryptResourceLoader::error() const {
    return order && order->state == ResourceOrder::Failed ? std::optional(order->error) : std::nullopt;
}

// Copies the fields, so later changes to the loader don't reach the worker, and moves the fetched
// bytes out. An earlier order is let go of: the worker may still finish it, but its result no
// longer shows here.
std::shared_ptr<ResourceOrder> EncryptResourceLoader::NewOrder() {
    return order = std::make_shared<ResourceOrder>(assetBundleName, assetBundlePath, assetBundleCachePath, isEncry, isSingleEncrypt,
                                                   std::exchange(given, {}));
}
void EncryptResourceLoader::isDone(bool done) {
    // Setting done twice must not make a new order, which would lose the bytes of the first.
    // Setting false on a waiting request leaves it waiting.
    if (done == isDone()) return;
    // What scripts have put into `bytes` before becomes the result, as NewOrder moves it into the
    // order.
    if (done) NewOrder()->state = ResourceOrder::Done;
    else order = nullptr;
}
void EncryptResourceLoader::error(const std::optional<std::string>& text) {
    if (!text && !error()) return;
    NewOrder()->error = text.value_or("");
    // The text is in place before the state, since error() reads it as soon as the state is
    // Failed.
    if (text) order->state = ResourceOrder::Failed;
    else order = nullptr;
}

void EncryptResourceLoader::bytes(std::string fetched) { (isDone() ? order->bytes : given) = std::move(fetched); }

void EncryptResourceLoader::Dispose() {
    REPLACEABLE(Dispose);
    // An order in work outlives this, because the worker holds a pointer of its own.
    order = nullptr;
    given.clear();
    assetBundlePath.clear();
}

// ---- the worker -----------------------------------------------------------------------------------------------------

namespace {

class Stopwatch {
public:
    // Dividing one duration by another gives a plain number, rounded down: 1999 µs are 1.
    int64_t milliseconds() const { return (std::chrono::steady_clock::now() - start) / std::chrono::milliseconds(1); }

private:
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};

// The bytes of a file where the system has them already: deciphering needs no copy of what it reads.
class MappedFile {
public:
    explicit MappedFile(const std::string& path) {
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        if (file < 0) throw Error("no such file");
        struct stat status {};
        fstat(file, &status);
        size = size_t(status.st_size);
        // mmap refuses a length of 0, so an empty file stays unmapped, with a null start and size
        // 0. MAP_POPULATE reads the pages here instead of during the decryption.
        if (size) start = mmap(nullptr, size, PROT_READ, MAP_PRIVATE | MAP_POPULATE, file, 0);
        // The mapping stays valid without the descriptor.
        close(file);
        // The destructor doesn't run after a throwing constructor, so the failed mapping is never
        // passed to munmap.
        if (start == MAP_FAILED) throw Error("can't be read");
    }
    ~MappedFile() {
        if (size) munmap(start, size);
    }
    MappedFile(const MappedFile&) = delete;
    operator std::string_view() const { return {static_cast<const char*>(start), size}; }

private:
    void* start = nullptr;
    size_t size = 0;
};

}

EncryptResourceWorker::DecryptorCallback EncryptResourceWorker::ms_Decryptor = DecryptBundle;

EncryptResourceWorker::EncryptResourceWorker(int bitX, std::shared_ptr<const ABPathKey> ins)
    : m_BitX(bitX > 0),
      m_intBitX(bitX),
      m_StreamingAssetsPath(BaseLoader::GetStreamAssetRelativePath()),
      m_StreamingABPath(BaseLoader::GetStreamingAssetsPath()),
      ins(std::move(ins)) {
    LogInfo(Format("EncryptResourceWorker:{},{}", m_BitX ? "True" : "False", m_intBitX));
    AndroidAssetLoader::SetupFromActivity("EncryptResourceWorker");
    // Comes last, as the thread uses the queue, the lock and the paths at once.
    thread = std::thread([this] { ResourceLoad(); });
}

void EncryptResourceWorker::RequestLoad(const std::shared_ptr<EncryptResourceLoader>& node) {
    REPLACEABLE(RequestLoad, node);
    if (!node) return;
    // Made before the lock is taken, on the caller's thread, since it changes the loader.
    // Requesting the same loader twice queues two orders, and the loader shows the result of the
    // later one.
    auto order = node->NewOrder();
    std::lock_guard hold(lock);
    m_QueueToLoad.push_back(std::move(order));
    wake.notify_one();
}

void EncryptResourceWorker::Close() {
    {
        std::lock_guard hold(lock);
        m_Abort = true;
        m_QueueToLoad.clear();
    }
    wake.notify_one();
    // Joined without the lock, which the worker needs to see m_Abort. The test lets the destructor
    // call Close again. Dropped orders stay Waiting, so their loaders are neither done nor failed.
    if (thread.joinable()) thread.join();
}

void EncryptResourceWorker::ResourceLoad() {
    for (std::unique_lock hold(lock);;) {
        wake.wait(hold, [&] { return m_Abort || !m_QueueToLoad.empty(); });
        if (m_Abort) return;
        auto order = std::move(m_QueueToLoad.front());
        m_QueueToLoad.pop_front();
        // Requests can be queued while a bundle is in work.
        hold.unlock();
        Work(*order);
        // Frees the order before the lock is taken again, in case the loader has dropped it and
        // its bytes go with it.
        order = nullptr;
        hold.lock();
    }
}

void EncryptResourceWorker::Work(ResourceOrder& order) const {
    const std::string path = StoredPath(order);
    // Bytes that came with the request replace the reading, and the package's inversion isn't
    // undone on them.
    const bool fetched = !order.bytes.empty();
    std::optional<MappedFile> mapped;  // in place of `order.bytes`
    std::string failure = "no bytes";
    if (!fetched) {
        const Stopwatch watch;
        if (order.isEncry) LogWarning("loadtextstart");
        try {
            // The slash keeps out a folder whose name merely begins like the package's.
            const bool scrambled = m_BitX && path.starts_with(m_StreamingAssetsPath + "/");
            // A mapping is read-only. It suits the decryptor, which returns a new string, but not
            // the two inversions, which change the bytes in place.
            const bool onlyRead = order.isEncry && !order.isSingleEncrypt && !scrambled;
            // A path with a scheme can't be opened as a plain file, so FileBytes reads it.
            if (onlyRead && path.find("://") == path.npos) mapped.emplace(path);
            else order.bytes = FileBytes(path);
            if (scrambled) ResKey::CalContent(order.bytes, order.bytes.size(), m_intBitX);
        } catch (const std::exception& error) {
            failure = error.what();
            LogError(Format("Loading asset bundle at path[{}] error! {}", path, failure));
        }
        if (order.isEncry) LogWarning(Format("loadtextfinish2:{} ms", watch.milliseconds()));
    }
    if (!order.isEncry) {
        // Copied before the state changes, for from then on the main thread may take the bytes
        // away. A plain bundle is Done even if its file couldn't be read, and then has no bytes.
        Copy_Streamingasset(order, path);
        order.state = ResourceOrder::Done;
        return;
    }

    LogInfo("isEncry node:" + order.assetBundlePath);
    // Must precede the decryption, which overwrites `order.bytes`.
    if (fetched) Copy_Streamingasset(order, path);  // as it lies on the content host
    const Stopwatch watch;
    LogWarning("loadtextract");
    try {
        const std::string_view content = mapped ? std::string_view(*mapped) : order.bytes;
        if (content.empty()) throw Error(failure);
        // A package file can pass through here after the inversion above, each time with its own
        // step. Without keys the step is 1.
        if (order.isSingleEncrypt) ResKey::CalContent(order.bytes, order.bytes.size(), ins ? ins->singleEcryptWorker : 1);
        else order.bytes = ms_Decryptor(content, order.assetBundleName);
    } catch (const std::exception& error) {
        order.error = *error.what() ? error.what() : "unknown error";
        LogError(Format("decrypt asset bundle {} error! {} |{} |{} |", order.assetBundleName, path, m_StreamingAssetsPath, order.error));
        order.state = ResourceOrder::Failed;
        return;
    }
    order.state = ResourceOrder::Done;
    LogWarning(Format("loadtextractfinish{} ms", watch.milliseconds()));
}

// The package may keep a file under another name, in the folder of its bundles or outside of it.
std::string EncryptResourceWorker::StoredPath(const ResourceOrder& order) const {
    const std::string& path = order.assetBundlePath;
    if (!ins || !path.starts_with(m_StreamingABPath)) return path;
    // Asked first by the path within the bundle folder, then by the bundle's name; an empty entry
    // counts as none. If "x/y" is stored as "k", "k" is looked for in the bundle folder, and
    // failing that the path in the package's root is given without a look.
    std::string stored = ins->Get(path.substr(m_StreamingABPath.size())).value_or("");
    if (stored.empty()) stored = ins->Get(order.assetBundleName).value_or("");
    if (stored.empty()) return path;
    const std::string inFolder = m_StreamingABPath + stored;
    return FileSize(inFolder) ? inFolder : m_StreamingAssetsPath + "/" + stored;
}

void EncryptResourceWorker::Copy_Streamingasset(const ResourceOrder& node, const std::string& assetBundlePath) {
    using M = AssetBundleManager;
    if (node.assetBundleCachePath.empty() || node.bytes.empty() || !Config::IsTrue("p_copy_streamingasset_out")) return;
    try {
        const size_t offset = M::IsEncryptType(node.assetBundleName) ? 0 : M::PackageOffset(node.assetBundleName);
        // The sizes are unsigned, so the subtraction below would wrap round to a huge length.
        if (node.bytes.size() < 2 * offset) throw Error("shorter than its head and tail");
        // Cuts the offset off both ends: with 100 bytes and an offset of 16, the 68 bytes from
        // position 16 on are saved. Encrypted types have offset 0 and are saved whole.
        M::SaveFile(node.assetBundleCachePath, node.bytes.substr(offset, node.bytes.size() - 2 * offset), node.assetBundleName);
        auto files2 = M::hashStreamingAssetsFiles2(), caching = M::hashCaching();
        // Follows the saving, so that a file whose writing threw isn't listed as cached. A failure
        // here is logged, and the bundle is still delivered.
        if (files2 && caching) caching->Update(node.assetBundleName, files2->GetEntry(node.assetBundleName));
    } catch (const std::exception& error) {
        LogError(Format("Loading asset bundle WriteAllBytes at path[, {}, {}] error! , {}", node.assetBundleCachePath, assetBundlePath,
                        error.what()));
    }
}

}

DESCRIBE(Dravo::Base::EncryptResourceLoader) {
    // The cache path isn't among the arguments. Scripts set it before the request, as the order
    // copies it then.
    METHOD(New, [](const std::string& assetBundleName, const std::string& assetBundlePath, bool isEncry, bool isSingleEncrypt) {
        return std::make_shared<Self>(assetBundleName, assetBundlePath, isEncry, isSingleEncrypt);
    })
    FIELDS(isEncry, assetBundleName, assetBundlePath, assetBundleCachePath, isSingleEncrypt)
    VIEWS(isDone, error, bytes)
    METHODS(Dispose)
}
DESCRIBE(Dravo::Base::EncryptResourceWorker) {
    METHOD(New, [](int bitX) { return std::make_shared<Self>(bitX, Dravo::Common::ABPathKey::Instance()); })
    METHODS(RequestLoad, Close)
}
