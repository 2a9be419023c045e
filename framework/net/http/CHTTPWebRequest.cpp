#include "framework/net/http/CHTTPWebRequest.h"

#include "framework/net/http/WWW.h"

namespace Dravo::Base {

bool CHTTPWebRequest::Request(EMHTTP_METHOD, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler, int timeout) {
    m_strFileUrl = strFileUrl;
    m_pHandler = std::move(handler);
    auto address = ParseAddress(strFileUrl);
    if (address.host.empty() && address.scheme != "file") {
        LogError(Format("CHTTPWebRequest BeginGetResponse Fail:m_strFileUrl={}", strFileUrl));
        m_pHandler->OnError(0, "not an address", strFileUrl);
        Release();
        return false;
    }
    float limit = REQUESTTIMEOUT / 1000.f;
    bool ownLimit = timeout > 0 && static_cast<float>(timeout) < limit;
    if (ownLimit) limit = static_cast<float>(timeout);
    auto self = shared_from_this();
    m_request = engine::WebRequest({.url = strFileUrl,
                            .headers = {{"Accept-Encoding", "identity"}},
                            .idle = limit,
                            .http10 = true,
                            .compressed = false,
                            .onHead = [self](const WebReply& reply) { self->Head(reply); },
                            .onData = [self](std::string_view piece) { return self->Data(piece); },
                            .onDone = [self, ownLimit](const WebReply& reply) { self->Done(reply, ownLimit); }});
    return true;
}

void CHTTPWebRequest::Head(const WebReply& reply) {
    std::lock_guard lock(m_attached);
    if (!m_pHandler) return;
    if (reply.status == 200 || reply.status == 0) {                          // 0: a file
        m_totalByteLength = reply.length;
        m_pHandler->ReceiveDownloadLength(reply.length, reply.header("Content-Type"), m_strFileUrl);
        return;
    }
    auto description = WWW::GetStatusCodeName(reply.status), name = description;
    std::erase_if(name, [](char c) { return !std::isalnum(static_cast<unsigned char>(c)); });
    m_pHandler->OnError(0, (name.empty() ? std::to_string(reply.status) : name) + ":" + description, m_strFileUrl);
    Complete();
}

bool CHTTPWebRequest::Data(std::string_view piece) {
    std::lock_guard lock(m_attached);
    if (!m_pHandler) return false;
    m_downloadedLenth += static_cast<int64_t>(piece.size());
    try {
        m_pHandler->OnDataStream(piece, 0, m_strFileUrl);
        return true;
    } catch (const std::exception& e) {
        LogError(Format("CHTTPWebRequest ReceivedData Fail:{}, m_strFileUrl={}", e.what(), m_strFileUrl));
        m_pHandler->OnError(0, std::string("ReceivedData OnDataStream fail:") + e.what(), m_strFileUrl);
        Complete();
        return false;
    }
}

void CHTTPWebRequest::Done(const WebReply& reply, bool ownLimit) {
    std::lock_guard lock(m_attached);
    if (!m_pHandler) return;
    if (reply.timedOut && !ownLimit) {
        m_pHandler->OnError(6, Format("RequestTimeout:{}", REQUESTTIMEOUT), m_strFileUrl);
    } else if (reply.networkError) {
        LogError(Format("CHTTPWebRequest AsyncCallback Fail:{}, m_strFileUrl={}", reply.error, m_strFileUrl));
        m_pHandler->OnError(0, reply.error, m_strFileUrl);
    } else {
        m_pHandler->OnResponse({}, static_cast<uint32_t>(m_downloadedLenth), m_strFileUrl);
    }
    Complete();
}

void CHTTPWebRequest::Complete() {
    std::shared_ptr<HTTP_Response_Handler> handler;
    {
        std::lock_guard lock(m_attached);
        handler.swap(m_pHandler);
    }
    if (handler) handler->CompleteTask();
}

void CHTTPWebRequest::Release() {
    Complete();
    m_request.Abort();                                       // never under the lock, which the worker may be waiting for
}

float CHTTPWebRequest::GetProgress() const {
    return m_totalByteLength < 1 ? 0 : static_cast<float>(m_downloadedLenth) / static_cast<float>(m_totalByteLength);
}

}
