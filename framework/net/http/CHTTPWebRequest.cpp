#include "framework/net/http/CHTTPWebRequest.h"

#include "framework/net/http/WWW.h"

DESCRIBE(Dravo::Base::CHTTPWebRequest, Dravo::Base::IRequest) {}

namespace Dravo::Base {

bool CHTTPWebRequest::Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                              int timeout) {
    REPLACEABLE(Request, RequestType, strFileUrl, handler, timeout);
    if (!handler || m_pHandler) return false;
    m_strFileUrl = strFileUrl;
    m_pHandler = std::move(handler);
    auto address = ParseAddress(strFileUrl);
    if (address.host.empty() && address.scheme != "file") {
        LogError(Format("CHTTPWebRequest BeginGetResponse Fail:m_strFileUrl={}", strFileUrl));
        Fail(0, "not an address");
        return false;
    }
    float limit = REQUESTTIMEOUT / 1000.f;
    bool ownLimit = timeout > 0 && static_cast<float>(timeout) < limit;
    if (ownLimit) limit = static_cast<float>(timeout);
    auto self = shared_from_this();
    m_request = engine::WebRequest({
        .url = strFileUrl,
        .headers = {{"Accept-Encoding", "identity"}},
        .idle = limit,
        .http10 = true,
        .compressed = false,
        .onHead = [self](const WebReply& reply) { self->Head(reply); },
        .onData = [self](std::string_view piece) { return self->Data(piece); },
        .onDone = [self, ownLimit](const WebReply& reply) { self->Done(reply, ownLimit); },
    });
    return true;
}

void CHTTPWebRequest::Head(const WebReply& reply) {
    std::lock_guard lock(m_attached);
    if (!m_pHandler) return;
    if (reply.status == 200 || reply.status == 0) {  // 0: a file
        m_reading = true;
        m_totalByteLength = reply.length;
        m_pHandler->ReceiveDownloadLength(reply.length, reply.header("Content-Type"), m_strFileUrl);
        return;
    }
    if (auto error = EngineError(reply)) {
        LogError(Format("CHTTPWebRequest AsyncCallback Fail:{}, m_strFileUrl={}", *error, m_strFileUrl));
        return Fail(0, *error);
    }
    auto description = WWW::GetStatusCodeName(reply.status), name = description;
    std::erase_if(name, [](unsigned char c) { return !std::isalnum(c); });
    Fail(0, (name.empty() ? std::to_string(reply.status) : name) + ":" + description);
}

bool CHTTPWebRequest::Data(std::string_view piece) {
    std::lock_guard lock(m_attached);
    if (!m_pHandler) return false;
    m_downloadedLenth += static_cast<int64_t>(piece.size());
    try {
        _data = piece;
        m_pHandler->OnDataStream(_data, uint32_t(piece.size()), 0, m_strFileUrl);
        return true;
    } catch (const std::exception& e) {
        LogError(Format("CHTTPWebRequest ReceivedData Fail:{}, m_strFileUrl={}", e.what(), m_strFileUrl));
        Fail(0, std::string("ReceivedData OnDataStream fail:") + e.what());
        return false;
    }
}

void CHTTPWebRequest::Done(const WebReply& reply, bool ownLimit) {
    std::lock_guard lock(m_attached);
    if (!m_pHandler) return;
    if (reply.timedOut && !ownLimit) return Fail(6, Format("RequestTimeout:{}", REQUESTTIMEOUT));
    if (reply.networkError) {
        LogError(
            Format("CHTTPWebRequest {} Fail:{}, m_strFileUrl={}", m_reading ? "ReceivedData" : "AsyncCallback", reply.error, m_strFileUrl));
        return Fail(0, (m_reading ? "ReceivedData EndRead fail:" : "") + reply.error);
    }
    m_pHandler->OnResponse({}, static_cast<uint32_t>(m_downloadedLenth), m_strFileUrl);
    Complete();
}

void CHTTPWebRequest::Fail(uint32_t code, const std::string& text) {
    m_pHandler->OnError(code, text, m_strFileUrl);
    Complete();
}

void CHTTPWebRequest::Complete(bool released) {
    std::shared_ptr<HTTP_Response_Handler> handler;
    {
        std::lock_guard lock(m_attached);
        handler.swap(m_pHandler);
    }
    if (!handler) return;
    handler->released = released;
    handler->CompleteTask();
}

void CHTTPWebRequest::Release() {
    REPLACEABLE(Release);
    Complete(true);
    m_request.Abort();  // never under the lock, which the worker may be waiting for
}

float CHTTPWebRequest::GetProgress() const {
    REPLACEABLE(GetProgress);
    return Fraction(m_downloadedLenth, m_totalByteLength);
}

}
