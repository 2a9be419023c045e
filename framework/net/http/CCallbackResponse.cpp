#include "framework/net/http/CCallbackResponse.h"

#include "engine/data/jobs.h"
#include "engine/data/text.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/util/StringEx.h"

#include <unistd.h>

using namespace engine;

DESCRIBE(Dravo::Base::EMHTTP_METHOD) {
    VALUES(EMHTTP_METHOD_WWW, EMHTTP_METHOD_HTTPWEB, EHHTTP_METHOD_ENGINEWEB, EHHTTP_METHOD_ENGINEWEB_TIMEOUT, EMHTTP_MAX)
}
DESCRIBE(Dravo::Base::CCallbackResponse) {
    FIELDS(cMethod, callback, err_callback, url, param, mContentType)
    VIEWS(error, timeSinceStartup, id)
    METHODS(data, text, GetText, GetTextEncoder, GetDesc, ToString)
    METHOD(New, [] { return std::make_shared<Dravo::Base::CCallbackResponse>(); })
}

namespace Dravo::Base {

CCallbackResponse::CCallbackResponse() : _id(_gid++) {}

std::string CCallbackResponse::data() const {
    std::lock_guard lock(m_lock);
    return _dataS;
}
std::string CCallbackResponse::error() const {
    std::lock_guard lock(m_lock);
    return _error;
}
std::string CCallbackResponse::text() {
    if (_text.empty()) _text = GetText();
    return _text;
}
std::string CCallbackResponse::GetText() const { return FromEncoding(data(), GetTextEncoder()).value_or(""); }

std::string CCallbackResponse::GetTextEncoder() const {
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

double CCallbackResponse::timeSinceStartup() const { return std::chrono::duration<double>(std::chrono::steady_clock::now() - _start).count(); }

std::string CCallbackResponse::GetDesc() const {
    return Format("{:.2f},id:{},{},{}", timeSinceStartup(), _id, EnumName(cMethod), url);
}

void CCallbackResponse::Init(std::shared_ptr<IRequest> request) {
    AssetBundleManager::TrackEvent("RockHttp", {{"url", url}, {"num", _id}, {"method", std::string(EnumName(cMethod))}});
    if (request) pRequest = std::move(request);
}

void CCallbackResponse::ReceiveDownloadLength(int64_t byteLength, const std::string&, const std::string&) {
    std::lock_guard lock(m_lock);
    m_totalByteLength = byteLength;
}

int CCallbackResponse::OnDataStream(std::string_view pData, float fProgress, const std::string&) {
    std::lock_guard lock(m_lock);
    _dataS += pData;
    if (pData.empty()) m_nowLength = static_cast<int64_t>(static_cast<float>(m_totalByteLength) * fProgress);
    else m_nowLength += static_cast<int64_t>(pData.size());
    return 1;
}

void CCallbackResponse::OnResponse(std::string_view pContent, uint32_t dwLen, const std::string&) {
    std::unique_lock lock(m_lock);
    if (!_error.empty()) {
        auto now = m_nowLength, total = m_totalByteLength;
        lock.unlock();
        return StringEx::PrintThread("OnResponse out when _error", int64_t(gettid()), GetDesc(), now, total);
    }
    auto whole = pContent.substr(0, dwLen);
    if (whole.size() <= _dataS.size()) return;               // it came in pieces
    _dataS += whole.substr(_dataS.size());
    m_nowLength = dwLen;
}

void CCallbackResponse::OnError(uint32_t dwError, const std::string& err, const std::string&) {
    auto text = Format("{}|{}", dwError, err);
    {
        std::lock_guard lock(m_lock);
        _error = text;
    }
    StringEx::PrintError(text);
}

void CCallbackResponse::CompleteTask() { OnCallback(error().empty()); }

void CCallbackResponse::OnCallback(bool success) {
    MainThread::Post([self = shared_from_this(), success]() mutable {
        if (!self->callback) return;
        auto error = self->error();
        if (!error.empty()) {
            StringEx::PrintError("OnCallbackErr", error);
            success = false;
        }
        AssetBundleManager::TrackEvent("RockHttpEnd", {{"mark", success ? 0 : 1}, {"url", self->url}, {"num", self->_id},
                                                       {"timeSinceStartup", self->timeSinceStartup()},
                                                       {"method", std::string(EnumName(self->cMethod))}, {"err", error}});
        self->callback(self, success);
        self->callback = {};
    });
}

}
