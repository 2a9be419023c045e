#pragma once

#include "engine/core/describe.h"
#include "engine/net/web.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

namespace engine {
class Bundle;
class Texture;
}

namespace Dravo::Base {
using namespace engine;

// Which version of which bundle.
struct CachedAssetBundle {
    std::string name;
    std::string hash;
};

std::optional<std::string> EngineError(const WebReply& reply);  // also for an error status

// Players may choose what others are shown, and a few kB can unfold to hundreds of MB: what isn't a local file has a largest size.
// False: too large, or not a picture; unchanged.
bool LoadPicture(Texture& texture, const std::string& url, const std::string& bytes);

struct InAnyCase {
    bool operator()(std::string_view a, std::string_view b) const;
};
using Headers = std::map<std::string, std::string, InAnyCase>;

// A request to a web server or for a local file, as the framework and its scripts read it: sent at once, polled by its owner.
// Results read too early are empty, with an error in the log; local files are waited for.
class WWW : public std::enable_shared_from_this<WWW> {
public:
    static constexpr int TIME_OUT = 5;           // the usual time-out, for callers
    static bool EnableWWW_Http;                  // for scripts
    int threadPriority = 0;                      // stored only
    float lastProcess = 0, lastProcessTime = 0;  // the last progress that CheckTimeOut saw, and since when

    WWW() = default;  // none
    WWW(const std::string& url, int timeout);
    explicit WWW(WebCall call);
    // A bundle that stays in the engine's bundle cache; `crc` 0 takes any.
    WWW(const std::string& url, const std::string& name, const std::string& hash, uint32_t crc);
    static std::shared_ptr<WWW> LoadFromCacheOrDownload(const std::string& url, const CachedAssetBundle& cachedBundle, uint32_t crc);

    bool keepWaiting() const { return !isDone(); }
    bool isDone() const;
    float progress() const;
    float uploadProgress() const;
    int64_t bytesDownloaded() const;
    const std::string& url() const { return address; }
    std::string error() const;                       // "": none so far
    std::optional<std::string> errorOrNone() const;  // what scripts read as `error`, since "" is true for them
    SharedRef<Headers> responseHeaders() const;
    int status() const { return request->status; }  // 0 without an answer
    std::string header(std::string_view name) const { return request->header(name); }
    std::string bytes() const;
    std::string TakeBytes() { return isDone() ? request.Take() : ""; }  // without a copy; `bytes` is empty afterwards
    std::string text() const;
    Ref<Texture> texture() const { return CreateTextureFromDownloadedData(false); }
    Ref<Texture> textureNonReadable() const { return CreateTextureFromDownloadedData(true); }
    Ref<Texture> CreateTextureFromDownloadedData(bool markNonReadable) const;
    Ref<Bundle> assetBundle() const;
    void LoadImageIntoTexture(const Ref<Texture>& texture) const;
    void CheckTimeOut();
    void Abort() { request.Abort(); }  // done, with a network error
    void Dispose();
    bool WaitUntilDoneIfPossible() const;

    static std::string GetStatusCodeName(int statusCode);
    static List<std::string> FlattenedHeadersFrom(const Headers& headers);
    static Headers ParseHTTPHeaderString(const std::optional<std::string>& input);

private:
    std::string address;
    engine::WebRequest request;
    std::string cacheName, cacheHash;  // of a bundle that is to stay in the engine's cache
    std::string cached;                // the file in the cache that it is read from
    uint32_t crc = 0;
    mutable Ref<Bundle> _assetBundle;
    mutable SharedRef<Headers> _responseHeaders;
};

}
