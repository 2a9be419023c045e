#pragma once
#include "engine/data/json.h"
#include "engine/data/timers.h"
#include "engine/net/web.h"

// The framework's few requests to web servers.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

enum class EHttpMethod { Get, Post };

// What to ask for, and of whom: each address is tried a few times, then the next one.
class HttpData {
public:
    int timeout = 5000;  // milliseconds without an answer, or a byte of it
    std::string contentType = "application/json;charset=UTF-8";
    bool isEncrypt = true;  // what is posted
    EHttpMethod method = EHttpMethod::Get;

    explicit HttpData(const std::string& url) : urls_{url} {}
    void retryCount(int times) { retries_ = left_ = times; }  // for each address, after its first attempt
    void AddCandidateUrl(const std::string& url) { urls_.push_back(url); }
    void AddPostData(const std::string& key, const Json& value) { posted_.Set(key, value); }
    void AddGetData(const std::string& key, const std::string& value);
    std::string body() const { return posted_.size() ? posted_.Write() : ""; }
    const std::string& GetSB() const { return query_; }
    const std::string& GetCurUrl() const { return urls_[std::min(url_, urls_.size() - 1)]; }
    bool CheckRetryUrl();                                   // moves on after a failure; false: that was the last attempt
    static std::string UrlEncode(const std::string& text);  // every byte of it

private:
    std::vector<std::string> urls_;
    size_t url_ = 0;
    int retries_ = 2, left_ = 2;
    Json posted_ = Json::object();
    std::string query_;
};

struct HTTPResponse {
    std::string data;   // as it came
    std::string error;  // "": it succeeded
    std::string Url;    // that answered

    std::string GetResponseText() const;
};

// One request. It lives until it has told its outcome, once and on the main thread, or is cleared. Only a status of 200 is a success.
class HTTPRequest : public std::enable_shared_from_this<HTTPRequest> {
public:
    using DoneCall = std::function<void(const HTTPResponse&)>;

    HTTPRequest(HttpData data, DoneCall done) : data_(std::move(data)), done_(std::move(done)) {}
    void SetDownloadEvent(std::function<void(int64_t bytes)> progress) { progress_ = std::move(progress); }
    void Start();
    void Clear();  // nobody is told

private:
    void Send();
    void Poll();

    HttpData data_;
    DoneCall done_;
    std::function<void(int64_t)> progress_;
    WebRequest request_;
    Timers::Handle polling_ = 0;
};

bool IsWebAddress(const std::string& url);  // http or https, with a host
std::string StatusName(int status);         // "NotFound"

}
