#include "framework/net/http/WWW.h"

#include "engine/core/clock.h"
#include "engine/data/bundle.h"
#include "engine/data/text.h"
#include "engine/draw/assets/image-file.h"

#include <cmath>
#include <filesystem>
#include <span>
#include <sstream>

namespace Dravo::Base {

bool WWW::EnableWWW_Http = false;

constexpr int BundleTimeOut = 20;

bool InAnyCase::operator()(std::string_view a, std::string_view b) const { return Lower(a) < Lower(b); }

std::optional<std::string> EngineError(const WebReply& reply) {
    if (reply.ok()) return {};
    return reply.networkError ? reply.error : Format("HTTP/1.1 {} {}", reply.status, WWW::GetStatusCodeName(reply.status));
}

WWW::WWW(const std::string& url, int timeout) : WWW(WebCall{.url = url, .timeout = float(timeout)}) {}
WWW::WWW(WebCall call) : lastProcessTime(float(Time::realTime())), address(call.url), request(std::move(call)) {}

WWW::WWW(const std::string& url, const std::string& name, const std::string& hash, uint32_t crc)
    : lastProcessTime(float(Time::realTime())), address(url), cacheName(name), cacheHash(hash), crc(crc) {
    cached = BundleCache::Find(name, hash);
    request = engine::WebRequest(WebCall{.url = cached.empty() ? url : "file://" + cached, .timeout = BundleTimeOut});
}

std::shared_ptr<WWW> WWW::LoadFromCacheOrDownload(const std::string& url, const CachedAssetBundle& cachedBundle, uint32_t crc) {
    REPLACEABLE_STATIC(LoadFromCacheOrDownload, url, cachedBundle, crc);
    return std::make_shared<WWW>(url, cachedBundle.name, cachedBundle.hash, crc);
}

bool WWW::isDone() const { return request && request.done(); }
float WWW::progress() const { return request ? std::max(request.progress(), 0.f) : 0; }
float WWW::uploadProgress() const { return request ? std::max(request.uploadProgress(), 0.f) : 0; }
int64_t WWW::bytesDownloaded() const { return request ? request.received() : 0; }

bool WWW::WaitUntilDoneIfPossible() const {
    REPLACEABLE(WaitUntilDoneIfPossible);
    if (!request) return false;
    if (ParseAddress(address).scheme == "file") request.Wait();
    if (request.done()) return true;
    LogError(
        "You are trying to load data from a www stream which has not completed the download yet.\n"
        "You need to yield the download or wait until isDone returns true.");
    return false;
}

std::optional<std::string> WWW::errorOrNone() const {
    if (!isDone() || request->ok()) return {};
    return request->networkError ? request->error : Format("{} {}", request->status, GetStatusCodeName(request->status));
}

std::string WWW::error() const { return errorOrNone().value_or(""); }

static void AddHeader(Headers& headers, const std::string& name, const std::string& value) {
    auto [header, isNew] = headers.try_emplace(name, value);
    if (!isNew) header->second += "," + value;
}

SharedRef<Headers> WWW::responseHeaders() const {
    if (_responseHeaders) return _responseHeaders;
    auto headers = std::make_shared<Headers>();
    if (!isDone()) return headers;
    for (const auto& [name, value] : request->headers) AddHeader(*headers, name, value);
    if (!headers->empty()) (*headers)["STATUS"] = Format("HTTP/1.1 {} {}", request->status, GetStatusCodeName(request->status));
    return _responseHeaders = headers;
}

std::string WWW::bytes() const { return WaitUntilDoneIfPossible() && !request->networkError ? request->bytes : ""; }
std::string WWW::text() const { return ValidUtf8(bytes()); }

bool LoadPicture(Texture& texture, const std::string& url, const std::string& bytes) {
    constexpr int most = 4096 * 4096;  // a phone's photo has 12 million
    const std::span file(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    return (PixelsOf(file) <= most || ParseAddress(url).scheme.ends_with("file")) && texture.LoadImage(file);
}

Ref<Texture> WWW::CreateTextureFromDownloadedData(bool markNonReadable) const {
    REPLACEABLE(CreateTextureFromDownloadedData, markNonReadable);
    const bool done = WaitUntilDoneIfPossible();
    if (done && request->networkError) return {};
    Ref<Texture> texture = Texture::Create(2, 2);
    if (done) LoadPicture(*texture, address, request->bytes);
    return texture;
}

void WWW::LoadImageIntoTexture(const Ref<Texture>& texture) const {
    REPLACEABLE(LoadImageIntoTexture, texture);
    if (!WaitUntilDoneIfPossible()) return;
    if (request->networkError) LogError("Cannot load image: download failed");
    else LoadPicture(*texture, address, request->bytes);
}

Ref<Bundle> WWW::assetBundle() const {
    if (_assetBundle || !WaitUntilDoneIfPossible() || !request->ok()) return _assetBundle;
    _assetBundle = Bundle::LoadMemory(request->bytes, crc);
    if (!_assetBundle && !cached.empty()) std::filesystem::remove(cached);  // damaged: the next request fetches it anew
    else if (_assetBundle && !cacheName.empty() && cached.empty()) BundleCache::Store(cacheName, cacheHash, request->bytes);
    return _assetBundle;
}

void WWW::CheckTimeOut() {
    REPLACEABLE(CheckTimeOut);
    if (std::abs(progress() - lastProcess) < 1e-6f) return;
    lastProcess = progress();
    lastProcessTime = float(Time::realTime());
}

void WWW::Dispose() {
    REPLACEABLE(Dispose);
    request = {};
    address.clear();
}

std::string WWW::GetStatusCodeName(int statusCode) {
    REPLACEABLE_STATIC(GetStatusCodeName, statusCode);
    static const std::map<int, const char*> names = {{200, "OK"},
                                                     {201, "Created"},
                                                     {202, "Accepted"},
                                                     {203, "Non-Authoritative Information"},
                                                     {204, "No Content"},
                                                     {205, "Reset Content"},
                                                     {206, "Partial Content"},
                                                     {300, "Multiple Choices"},
                                                     {301, "Moved Permanently"},
                                                     {302, "Found"},
                                                     {303, "See Other"},
                                                     {304, "Not Modified"},
                                                     {305, "Use Proxy"},
                                                     {307, "Temporary Redirect"},
                                                     {400, "Bad Request"},
                                                     {401, "Unauthorized"},
                                                     {402, "Payment Required"},
                                                     {403, "Forbidden"},
                                                     {404, "Not Found"},
                                                     {405, "Method Not Allowed"},
                                                     {406, "Not Acceptable"},
                                                     {407, "Proxy Authentication Required"},
                                                     {408, "Request Time-out"},
                                                     {409, "Conflict"},
                                                     {410, "Gone"},
                                                     {411, "Length Required"},
                                                     {412, "Precondition Failed"},
                                                     {413, "Request Entity Too Large"},
                                                     {414, "Request-URI Too Large"},
                                                     {415, "Unsupported Media Type"},
                                                     {416, "Requested range not satisfiable"},
                                                     {417, "Expectation Failed"},
                                                     {500, "Internal Server Error"},
                                                     {501, "Not Implemented"},
                                                     {502, "Bad Gateway"},
                                                     {503, "Service Unavailable"},
                                                     {504, "Gateway Time-out"},
                                                     {505, "HTTP Version not supported"}};
    auto name = names.find(statusCode);
    return name == names.end() ? "" : name->second;
}

List<std::string> WWW::FlattenedHeadersFrom(const Headers& headers) {
    REPLACEABLE_STATIC(FlattenedHeadersFrom, headers);
    List<std::string> flat;
    for (const auto& [name, value] : headers) flat.AddRange({name, value});
    return flat;
}

Headers WWW::ParseHTTPHeaderString(const std::optional<std::string>& input) {
    REPLACEABLE_STATIC(ParseHTTPHeaderString, input);
    if (!input) throw Error("input was null to ParseHTTPHeaderString");
    Headers headers;
    std::istringstream lines(*input);
    bool first = true;
    for (std::string line; std::getline(lines, line); first = false) {
        if (line.ends_with('\r')) line.pop_back();
        if (first && line.starts_with("HTTP")) {
            headers["STATUS"] = line;
            continue;
        }
        const size_t colon = line.find(": ");
        if (colon != line.npos) AddHeader(headers, Upper(line.substr(0, colon)), line.substr(colon + 2));
    }
    return headers;
}

}

DESCRIBE(Dravo::Base::CachedAssetBundle) { FIELDS(name, hash) }
DESCRIBE(Dravo::Base::Headers) {}
DESCRIBE(Dravo::Base::WWW) {
    FIELDS(threadPriority, lastProcess, lastProcessTime)
    STATICS(EnableWWW_Http)
    CONSTANTS(TIME_OUT)
    VIEWS(keepWaiting, isDone, progress, uploadProgress, bytesDownloaded, url, responseHeaders)
    VIEWS(bytes, text, texture, textureNonReadable, assetBundle)
    engine::MakeProperty<Self>(c, "error", engine::Field::View, &Self::errorOrNone, &Self::errorOrNone, 0);
    METHODS(LoadImageIntoTexture, CheckTimeOut, Dispose, WaitUntilDoneIfPossible, CreateTextureFromDownloadedData)
    METHODS(LoadFromCacheOrDownload, GetStatusCodeName, FlattenedHeadersFrom, ParseHTTPHeaderString)
    METHOD(FlattenedHeadersFrom, [] { return engine::Value(); })  // nil for nil
    METHOD(New, [] { return std::make_shared<Self>(); })
    METHOD(New, [](const std::string& url, int timeout = Self::TIME_OUT) { return std::make_shared<Self>(url, timeout); })
    METHOD(New, [](const std::string& url, const std::string& name, const std::string& hash, uint32_t crc) {
        return std::make_shared<Self>(url, name, hash, crc);
    })
}
