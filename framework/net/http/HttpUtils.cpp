#include "framework/net/http/HttpUtils.h"

#include "engine/data/text.h"
#include "framework/core/Routines.h"
#include "framework/net/http/WWW.h"

#include <chrono>
#include <set>
#include <thread>

using namespace engine;

DESCRIBE(Dravo::Script::HttpUtils, Component) {
    VIEWS(Instance)
    METHODS(Get, Post, ReqPostBytes)
    ROUTINES(InternalSend)
}

namespace Dravo::Script {

void HttpUtils::Get(const std::string& url, int timeout, Answer callback) {
    REPLACEABLE(Get, url, timeout, callback);
    if (url.empty()) return;
    StartRoutine(InternalSend({.url = url, .timeout = static_cast<float>(timeout)}, std::move(callback)));
}

void HttpUtils::Post(const std::string& url, int timeout, const List<std::string>& body, Answer callback) {
    REPLACEABLE(Post, url, timeout, body, callback);
    if (url.empty() || body.empty() || body.size() % 2) return;
    WebFields fields;
    std::set<std::string> names;
    for (size_t i = 0; i < body.size(); i += 2) {
        if (!names.insert(body[i]).second) throw Error("a field is given twice: " + body[i]);
        fields.emplace_back(body[i], body[i + 1]);
    }
    auto call = PostForm(url, fields);
    call.timeout = static_cast<float>(timeout);
    StartRoutine(InternalSend(std::move(call), std::move(callback)));
}

Routine HttpUtils::InternalSend(WebCall call, Answer callback) {
    REPLACEABLE_ROUTINE(InternalSend, call, callback);
    auto url = call.url;
    WebRequest request(std::move(call));
    while (!request.done()) co_await NextFrame();
    callback.Try(url, request->networkError, request->httpError(), Base::EngineError(*request), request->status, ValidUtf8(request->bytes));
}

void HttpUtils::ReqPostBytes(const std::string& uri, const std::string& data, Callback<void(bool)> callback) {
    REPLACEABLE(ReqPostBytes, uri, data, callback);
    // It lives until the answer has come, in its own last callback.
    auto request = std::make_shared<WebRequest>();
    *request = WebRequest({.url = uri, .method = "POST", .body = data, .timeout = 3, .onDone = [request](const WebReply&) {}});
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(3);  // its own limit begins only with its turn
    while (!request->done() && request->uploadProgress() < 1) {
        if (std::chrono::steady_clock::now() > end) request->Abort();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    bool sent = request->uploadProgress() >= 1 || !(*request)->networkError;
    callback.Try(sent);
    if (!sent) LogError(Format("ReqPostBytes error:{} {} bytes {}", uri, data.size(), (*request)->error));
}

}
