#include "minigames/kits/brain_teaser/original/tools/Requests.h"
#include "engine/data/text.h"
#include "minigames/kits/brain_teaser/original/tools/Utilities.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {

std::string HttpData::UrlEncode(const std::string& text) {
    std::string out;
    for (unsigned char c : text) out += Fill("%{0:x2}", int(c));
    return out;
}
void HttpData::AddGetData(const std::string& key, const std::string& value) {
    query_ += (query_.empty() ? "?" : "&") + key + "=" + UrlEncode(value);
}
bool HttpData::CheckRetryUrl() {
    if (--left_ >= 0) return true;
    left_ = retries_;
    return ++url_ < urls_.size();
}

std::string HTTPResponse::GetResponseText() const { return ValidUtf8(data); }

bool IsWebAddress(const std::string& url) {
    const auto address = ParseAddress(url);
    return (address.scheme == "http" || address.scheme == "https") && !address.host.empty();
}

std::string StatusName(int status) {
    static const std::map<int, const char*> names = {
        {201, "Created"},     {202, "Accepted"},           {204, "NoContent"},           {206, "PartialContent"},
        {304, "NotModified"}, {400, "BadRequest"},         {401, "Unauthorized"},        {403, "Forbidden"},
        {404, "NotFound"},    {408, "RequestTimeout"},     {500, "InternalServerError"}, {501, "NotImplemented"},
        {502, "BadGateway"},  {503, "ServiceUnavailable"}, {504, "GatewayTimeout"}};
    const auto known = names.find(status);
    return known == names.end() ? std::to_string(status) : known->second;
}

void HTTPRequest::Start() {
    Send();
    if (!polling_)
        polling_ = Timers::Every(0, 0, [self = shared_from_this()] { self->Poll(); }, {.key = {}, .realTime = true, .owner = {}});
}
void HTTPRequest::Clear() {
    request_ = {};
    Timers::Cancel(std::exchange(polling_, 0));
}

void HTTPRequest::Send() {
    request_ = {};
    if (!IsWebAddress(data_.GetCurUrl())) return;  // files aren't for servers to name
    WebCall call{.url = data_.GetCurUrl(), .idle = float(std::max(data_.timeout / 1000, 1))};
    if (data_.method == EHttpMethod::Post) {
        call.method = "POST";
        call.body = data_.body();
        call.headers = {{"Content-Type", data_.contentType}};
        if (data_.isEncrypt) call.body = ParseUtil::AESEncrypt(call.body);
    } else {
        call.url += data_.GetSB();
    }
    request_ = WebRequest(std::move(call));
}

static std::string Failure(const WebRequest& request) {
    if (!request) return "error: no web address";
    if (request->timedOut) return "error: time out";
    if (request->networkError) return "error: " + request->error;
    return request->status == 200 ? "" : "error: StatusCode : " + StatusName(request->status);
}

void HTTPRequest::Poll() {
    if (request_) {
        if (progress_) progress_(request_.received());
        if (!request_ || !request_.done()) return;  // progress_ may have cleared it
    }
    HTTPResponse response{.data = {}, .error = Failure(request_), .Url = data_.GetCurUrl()};
    if (!response.error.empty() && data_.CheckRetryUrl()) return Send();
    if (response.error.empty()) response.data = request_.Take();
    const auto done = std::exchange(done_, nullptr);
    Clear();
    if (done) done(response);
}

}
