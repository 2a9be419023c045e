#include "framework/net/http/HTTPReq.h"

#include "engine/data/bundle.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/draw/assets/texture.h"
#include "framework/core/Routines.h"
#include "framework/net/http/WWW.h"

using namespace engine;

DESCRIBE(Dravo::Script::HTTPReq, Component) {
    STATE(downSpriteDic, downRawImageDic)
    METHODS(RequestRecord, RequestRecord_Raw, RequestRecord_Timeout, RequestFriendsRecords, HttpPostJson, DownLoadImage, DownLoadRawImage)
    ROUTINES(Req, Req_Raw, Req_Timeout, ReqPost, PostJson, DownSprite, DownRawImage)
    using Done = Callback<void()>;
    OVERLOAD(StartEngineRoutine, RoutineHandle(std::shared_ptr<SceneLoad>, Done))
    OVERLOAD(StartEngineRoutine, RoutineHandle(std::shared_ptr<AssetRequest>, Done))
    OVERLOAD(StartEngineRoutine, RoutineHandle(std::shared_ptr<BundleRequest>, Done))
    using S = Ref<Self>;
    METHOD(CorotineHandler,
           [](S self, std::shared_ptr<SceneLoad> o, Done f) { return std::make_shared<Routine>(self->CorotineHandler(o, f)); })
    METHOD(CorotineHandler,
           [](S self, std::shared_ptr<AssetRequest> o, Done f) { return std::make_shared<Routine>(self->CorotineHandler(o, f)); })
    METHOD(CorotineHandler,
           [](S self, std::shared_ptr<BundleRequest> o, Done f) { return std::make_shared<Routine>(self->CorotineHandler(o, f)); })
}

namespace Dravo::Script {
using Base::WWW, Base::EngineError;

void HTTPReq::RequestRecord(const std::string& url, Text callback) {
    REPLACEABLE(RequestRecord, url, callback);
    StartRoutine(Req(url, std::move(callback)));
}

void HTTPReq::RequestRecord_Raw(const std::string& url, Bytes callback) {
    REPLACEABLE(RequestRecord_Raw, url, callback);
    StartRoutine(Req_Raw(url, std::move(callback)));
}

void HTTPReq::RequestRecord_Timeout(const std::string& url, int timeout, Answer callback) {
    REPLACEABLE(RequestRecord_Timeout, url, timeout, callback);
    StartRoutine(Req_Timeout(url, timeout, std::move(callback)));
}

void HTTPReq::RequestFriendsRecords(const std::string& url, const List<std::string>& roleids, Text callback) {
    REPLACEABLE(RequestFriendsRecords, url, roleids, callback);
    StartRoutine(ReqPost(url, roleids, std::move(callback)));
}

void HTTPReq::HttpPostJson(const std::string& url, const std::string& jsonData, Answer callback) {
    REPLACEABLE(HttpPostJson, url, jsonData, callback);
    StartRoutine(PostJson(url, jsonData, std::move(callback)));
}

void HTTPReq::DownLoadImage(const std::string& url, Callback<void(Ref<Sprite>)> callback) {
    REPLACEABLE(DownLoadImage, url, callback);
    StartRoutine(DownSprite(url, std::move(callback)));
}

void HTTPReq::DownLoadRawImage(const std::string& url, Callback<void(Ref<Texture>)> callback) {
    REPLACEABLE(DownLoadRawImage, url, callback);
    StartRoutine(DownRawImage(url, std::move(callback)));
}

Routine HTTPReq::Req(std::string url, Text callback) {
    REPLACEABLE_ROUTINE(Req, url, callback);
    const auto www = std::make_shared<WWW>(url, WWW::TIME_OUT);
    while (!www->isDone()) co_await NextFrame();
    if (auto error = www->error(); !error.empty()) LogInfo(url + error);
    callback.Try(ValidUtf8(www->bytes()));
}

Routine HTTPReq::Req_Raw(std::string url, Bytes callback) {
    REPLACEABLE_ROUTINE(Req_Raw, url, callback);
    const auto www = std::make_shared<WWW>(url, WWW::TIME_OUT);
    while (!www->isDone()) co_await NextFrame();
    auto error = www->error();
    if (!error.empty()) LogError(url + error);
    callback.Try(www->bytes(), !error.empty());
}

constexpr float Patience = 30;  // seconds with a silent server

Routine HTTPReq::Req_Timeout(std::string url, int timeout, Answer callback) {
    REPLACEABLE_ROUTINE(Req_Timeout, url, timeout, callback);
    WebRequest request({.url = url, .timeout = static_cast<float>(timeout)});
    while (!request.done()) co_await NextFrame();
    callback.Try(ValidUtf8(request->bytes), EngineError(*request), request->bytes);
}

Routine HTTPReq::ReqPost(std::string url, List<std::string> roleids, Text callback) {
    REPLACEABLE_ROUTINE(ReqPost, url, roleids, callback);
    Json ids = Json::list();
    for (auto& id : roleids) ids.Add(id);
    WebRequest request(
        {.url = url, .method = "POST", .body = ids.Write(), .headers = {{"Content-Type", "application/json"}}, .idle = Patience});
    while (!request.done()) co_await NextFrame();
    if (auto error = EngineError(*request)) LogInfo(url + *error);
    callback.Try(ValidUtf8(request->bytes));
}

Routine HTTPReq::PostJson(std::string url, std::string jsonData, Answer callback) {
    REPLACEABLE_ROUTINE(PostJson, url, jsonData, callback);
    WebRequest request({.url = url,
                        .method = "POST",
                        .body = jsonData,
                        .headers = {{"Content-Type", "application/json;charset=utf-8"}},
                        .idle = Patience});
    while (!request.done()) co_await NextFrame();
    callback.Try(ValidUtf8(request->bytes), EngineError(*request), request->bytes);
}

constexpr size_t MostBytes = 16 << 20;  // of a picture

static Ref<Texture> Picture(const std::string& url, const std::string& bytes) {
    auto texture = Texture::Create(2, 2);
    return Base::LoadPicture(*texture, url, bytes) ? texture : Ref<Texture>();
}

template<class T> static Ref<T> Known(const std::map<std::string, Ref<T>>& pictures, const std::string& url) {
    auto found = pictures.find(url);
    return found == pictures.end() ? Ref<T>() : found->second;
}

Routine HTTPReq::DownSprite(std::string url, Callback<void(Ref<Sprite>)> callback) {
    REPLACEABLE_ROUTINE(DownSprite, url, callback);
    auto sprite = Known(downSpriteDic, url);
    if (!sprite) {
        const auto www = std::make_shared<WWW>(WebCall{.url = url, .timeout = WWW::TIME_OUT, .limit = MostBytes});
        while (!www->isDone()) co_await NextFrame();
        auto texture = www->error().empty() ? Picture(url, www->bytes()) : Ref<Texture>();  // a hotspot may answer with a page
        if (!texture) co_return;
        sprite = Known(downSpriteDic, url);  // another request may have been faster
        const Rect whole(0, 0, float(texture->width()), float(texture->height()));
        if (!sprite) downSpriteDic[url] = sprite = Sprite::Create(texture, whole, {0.5f, 0.5f});
    }
    callback.Try(sprite);
}

Routine HTTPReq::DownRawImage(std::string url, Callback<void(Ref<Texture>)> callback) {
    REPLACEABLE_ROUTINE(DownRawImage, url, callback);
    auto texture = Known(downRawImageDic, url);
    if (!texture) {
        WebRequest request({.url = url, .idle = Patience, .limit = MostBytes});
        while (!request.done()) co_await NextFrame();
        auto picture = request->ok() ? Picture(url, request->bytes) : Ref<Texture>();
        if (!picture) {
            LogInfo("DownRawImage Error:" + EngineError(*request).value_or("not a picture"));
            co_return;
        }
        texture = Known(downRawImageDic, url);
        if (!texture) downRawImageDic[url] = texture = picture;
    }
    callback.Try(texture);
}

static Routine CallAfter(std::function<bool()> done, Callback<void()> callback) {
    while (!done()) co_await NextFrame();
    try {
        callback.Try();
    } catch (const std::exception& e) {
        LogError(std::string("CorotineHandler exception:") + e.what());
    }
}

Routine HTTPReq::CorotineHandler(std::shared_ptr<SceneLoad> asyOperation, Callback<void()> callback) {
    REPLACEABLE_ROUTINE(CorotineHandler, asyOperation, callback);
    const auto done = [asyOperation] { return !asyOperation || asyOperation->done; };
    co_await CallAfter(done, callback);
}
RoutineHandle HTTPReq::StartEngineRoutine(std::shared_ptr<SceneLoad> asyOperation, Callback<void()> callback) {
    REPLACEABLE(StartEngineRoutine, asyOperation, callback);
    return StartRoutine(CorotineHandler(asyOperation, callback));
}

Routine HTTPReq::CorotineHandler(std::shared_ptr<AssetRequest> asyOperation, Callback<void()> callback) {
    REPLACEABLE_ROUTINE(CorotineHandler, asyOperation, callback);
    const auto done = [asyOperation] { return !asyOperation || asyOperation->done; };
    co_await CallAfter(done, callback);
}
RoutineHandle HTTPReq::StartEngineRoutine(std::shared_ptr<AssetRequest> asyOperation, Callback<void()> callback) {
    REPLACEABLE(StartEngineRoutine, asyOperation, callback);
    return StartRoutine(CorotineHandler(asyOperation, callback));
}

Routine HTTPReq::CorotineHandler(std::shared_ptr<BundleRequest> asyOperation, Callback<void()> callback) {
    REPLACEABLE_ROUTINE(CorotineHandler, asyOperation, callback);
    const auto done = [asyOperation] { return !asyOperation || asyOperation->done(); };
    co_await CallAfter(done, callback);
}
RoutineHandle HTTPReq::StartEngineRoutine(std::shared_ptr<BundleRequest> asyOperation, Callback<void()> callback) {
    REPLACEABLE(StartEngineRoutine, asyOperation, callback);
    return StartRoutine(CorotineHandler(asyOperation, callback));
}

}
