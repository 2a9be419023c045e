#include "framework/net/http/CCallbackResponse.h"

#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "engine/data/jobs.h"
#include "engine/data/text.h"
#include "engine/net/web.h"
#include "framework/util/StringEx.h"
#include "framework/util/log/Analytics.h"

#include <unistd.h>

using namespace engine;

DESCRIBE(Dravo::Base::EMHTTP_METHOD) {
    VALUES(EMHTTP_METHOD_WWW, EMHTTP_METHOD_HTTPWEB, EHHTTP_METHOD_ENGINEWEB, EHHTTP_METHOD_ENGINEWEB_TIMEOUT, EMHTTP_MAX)
}
DESCRIBE(Dravo::Base::IRequest) { METHODS(Request, Release, GetProgress) }
DESCRIBE(Dravo::Base::HTTP_Response_Handler) {
    METHODS(OnResponse, OnError, OnLocation, OnDataStream, GetCurrentHttpMethod, GetDesc, ReceiveDownloadLength, Init, CompleteTask)
}
DESCRIBE(Dravo::Base::CCallbackResponse, Dravo::Base::HTTP_Response_Handler) {
    FIELDS(cMethod, callback, err_callback, url, param, mContentType)
    VIEWS(pRequest, m_totalByteLength, m_nowLength, data, text, _error, timeSinceStartup, id)
    engine::MakeProperty<Self>(c, "error", engine::Field::View, &Self::errorOrNone, &Self::errorOrNone, 0);
    METHODS(GetText, GetTextEncoder, OnCallback, ToString)
    METHOD(New, [] { return std::make_shared<Self>(); })
}

namespace Dravo::Base {

static int _gid = 0;  // the next one's number
static const BeginsAnew numbers(_gid);

CCallbackResponse::CCallbackResponse() : _id(_gid++), _start(Time::wallMilliseconds()) {}

int64_t CCallbackResponse::m_totalByteLength() const {
    std::lock_guard lock(m_lock);
    return totalLength;
}

int64_t CCallbackResponse::m_nowLength() const {
    std::lock_guard lock(m_lock);
    return nowLength;
}

void CCallbackResponse::m_totalByteLength(int64_t length) {
    std::lock_guard lock(m_lock);
    totalLength = length;
}

void CCallbackResponse::m_nowLength(int64_t length) {
    std::lock_guard lock(m_lock);
    nowLength = length;
}

void CCallbackResponse::_error(const std::string& text) {
    std::lock_guard lock(m_lock);
    failure = text;
}

std::string CCallbackResponse::data() const {
    std::lock_guard lock(m_lock);
    return _dataS;
}

std::string CCallbackResponse::error() const {
    std::lock_guard lock(m_lock);
    return failure;
}

std::optional<std::string> CCallbackResponse::errorOrNone() const {
    auto text = error();
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

std::string CCallbackResponse::text() const {
    size_t length;
    {
        std::lock_guard lock(m_lock);
        length = _dataS.size();
    }
    if (std::exchange(_textOf, length) != length) _text = GetText();  // the body may still be arriving
    return _text;
}

std::string CCallbackResponse::GetText() const {
    REPLACEABLE(GetText);
    return FromEncoding(data(), GetTextEncoder()).value_or("");
}

std::string CCallbackResponse::GetTextEncoder() const {
    REPLACEABLE(GetTextEncoder);
    auto lower = Lower(mContentType);
    size_t at = lower.find("charset");
    if (at != lower.npos) at = lower.find('=', at);
    if (at == lower.npos) return "utf-8";
    auto value = std::string_view(mContentType).substr(at + 1);
    value = Trim(value.substr(0, value.find(';')));
    while (value.starts_with('"') || value.starts_with('\'')) value.remove_prefix(1);
    while (value.ends_with('"') || value.ends_with('\'')) value.remove_suffix(1);
    std::string name(Trim(value));
    if (FromEncoding("", name)) return name;
    LogWarning(Format("Unsupported encoding '{}': {}", name, "no such encoding"));
    return "utf-8";
}

double CCallbackResponse::timeSinceStartup() const { return double(Time::wallMilliseconds() - _start) / 1000; }

std::string CCallbackResponse::GetDesc() const {
    REPLACEABLE(GetDesc);
    return Format("{:.2f},id:{},{},{}", timeSinceStartup(), _id, EnumText(cMethod), url);
}

void CCallbackResponse::Init(std::shared_ptr<IRequest> args) {
    REPLACEABLE(Init, args);
    Analytics::TrackEvent("RockHttp", {{"url", url}, {"num", _id}, {"method", EnumText(cMethod)}});
    if (args) request = args;
}

void CCallbackResponse::ReceiveDownloadLength(int64_t byteLength, const std::string& contentType, const std::string& url) {
    REPLACEABLE(ReceiveDownloadLength, byteLength, contentType, url);
    std::lock_guard lock(m_lock);
    totalLength = byteLength;
}

void CCallbackResponse::OnLocation(const std::string& new_url, const std::string& url) { REPLACEABLE(OnLocation, new_url, url); }

int CCallbackResponse::OnDataStream(const std::optional<std::string>& pData, uint32_t dwLen, float fProgress, const std::string& url) {
    REPLACEABLE(OnDataStream, pData, dwLen, fProgress, url);
    std::lock_guard lock(m_lock);
    auto piece = pData ? std::string_view(*pData).substr(0, dwLen) : std::string_view();
    if (!failure.empty()) return 0;
    if (_dataS.size() + piece.size() > WebCall().limit) {
        _dataS = std::string();
        failure = "0|the answer is too large";
        throw Error(failure);
    }
    _dataS += piece;
    nowLength = !pData || pData->empty() ? int64_t(double(totalLength) * fProgress) : nowLength + std::ssize(piece);
    return 1;
}

void CCallbackResponse::OnResponse(const std::string& pContent, uint32_t dwLen, const std::string& url) {
    REPLACEABLE(OnResponse, pContent, dwLen, url);
    std::unique_lock lock(m_lock);
    if (!failure.empty()) {
        auto now = nowLength, total = totalLength;
        lock.unlock();
        return StringEx::PrintThread("OnResponse out when _error", int64_t(gettid()), GetDesc(), now, total);
    }
    auto whole = std::string_view(pContent).substr(0, dwLen);
    if (whole.size() <= _dataS.size()) return;  // it came in pieces
    _dataS += whole.substr(_dataS.size());
    nowLength = dwLen;
}

void CCallbackResponse::OnError(uint32_t dwError, const std::string& err, const std::string& url) {
    REPLACEABLE(OnError, dwError, err, url);
    auto text = Format("{}|{}", dwError, err);
    {
        std::lock_guard lock(m_lock);
        failure = text;
    }
    StringEx::PrintError(text);
}

void CCallbackResponse::CompleteTask() {
    REPLACEABLE(CompleteTask);
    {
        std::lock_guard lock(m_lock);
        const bool whole = totalLength > 0 && nowLength >= totalLength;
        if (released && !whole && failure.empty()) failure = "0|released";
    }
    OnCallback(shared_from_this(), error().empty());
}

void CCallbackResponse::OnCallback(std::shared_ptr<CCallbackResponse> cCallback, bool success) {
    REPLACEABLE(OnCallback, cCallback, success);
    if (!cCallback) throw Error("OnCallback needs the handler to report");
    MainThread::Post([self = shared_from_this(), cCallback, success]() mutable {
        if (!self->callback) return;
        auto error = self->error();
        if (!error.empty()) {
            StringEx::PrintError("OnCallbackErr", error);
            success = false;
        }
        Analytics::TrackEvent("RockHttpEnd", {{"mark", success ? 0 : 1},
                                              {"url", cCallback->url},
                                              {"num", self->_id},
                                              {"timeSinceStartup", self->timeSinceStartup()},
                                              {"method", EnumText(cCallback->cMethod)},
                                              {"err", error}});
        self->callback(self, success);
        self->callback = {};
    });
}

}
