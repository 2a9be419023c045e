#include "framework/net/http/CEngineWebRequest.h"

#include "engine/core/clock.h"
#include "framework/net/http/WWW.h"

#include <atomic>

DESCRIBE(Dravo::Base::EngineWebRequestReceiveArgs) { FIELDS(data, length) }
DESCRIBE(Dravo::Base::CEngineWebRequest, Dravo::Base::IRequest) {
    METHODS(CanCancel, OnCanceled, ReceiveByteData)
    METHOD(OnExcute, &Dravo::Base::SharedTask<Self>)
}
DESCRIBE(Dravo::Base::CEngineWebRequestReadTimout, Dravo::Base::CEngineWebRequest) {}

namespace Dravo::Base {

bool EngineWebDownloadHandler::ReceiveData(std::string_view data) {
    if (data.empty()) {
        LogError("CEngineWebRequest ReceivedData null ");
        return false;
    }
    if (ReceiveDataEvent) ReceiveDataEvent({std::string(data), static_cast<int>(data.size())});
    return true;
}

struct CEngineWebRequest::Head {
    std::atomic<bool> known = false;
    int64_t length = -1;
    std::string type;
};

bool CEngineWebRequest::Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                                int timeout) {
    REPLACEABLE(Request, RequestType, strFileUrl, handler, timeout);
    if (!handler || m_pHandler) return false;
    m_strFileUrl = strFileUrl;
    m_pHandler = std::move(handler);
    if (!m_pExecutor) {
        m_pHandler->OnError(0, "there is no task executor", m_strFileUrl);
        return false;
    }
    m_pDownloadHandler.ReceiveDataEvent = [this](auto& args) { ReceiveByteData({}, args); };
    m_pDownloadHandler.ReceiveDownloadLengthEvent = [this](int64_t length) { ReceiveDownloadLength(length); };
    m_nTimeoutMiliSec = timeout < 0 ? DefaultTimeout() : timeout * 1000;
    m_head = std::make_shared<Head>();
    m_pWebRequest = engine::WebRequest({
        .url = strFileUrl,
        .headers = {{"Range", "bytes=0-"}},
        .timeout = LimitsWhole() ? static_cast<float>(m_nTimeoutMiliSec) / 1000 : 0,
        .onHead =
            [head = m_head](const WebReply& reply) {
                head->length = reply.length;
                head->type = reply.header("Content-Type");
                head->known = true;
            },
    });
    m_nTimer = Time::unscaledTime();
    m_pExecutor->AddTask(*this);
    return true;
}

Routine CEngineWebRequest::OnExcute() {
    REPLACEABLE_TASK();
    return Run(shared_from_this());
}

Routine CEngineWebRequest::Run(std::shared_ptr<CEngineWebRequest> self) {
    auto& request = self->m_pWebRequest;
    while (self->m_pHandler) {
        bool done = request.done();  // before the last piece is taken
        self->TakeArrived();
        if (done) break;
        if (request.waits()) self->m_nTimer = Time::unscaledTime();
        if ((Time::unscaledTime() - self->m_nTimer) * 1000 > self->m_nTimeoutMiliSec) {
            request.Abort();  // its status can be read from now on
            auto text = self->TimeoutText();
            if (!self->m_pHandler) co_return;
            self->m_answered = true;
            if (self->GetProgress() < 1) self->m_pHandler->OnError(6, text, self->m_strFileUrl);
            else self->m_pHandler->OnResponse({}, static_cast<uint32_t>(self->m_downloadedLenth), self->m_strFileUrl);
            self->Release();
            co_return;
        }
        co_await NextFrame();
    }
    if (!self->m_pHandler) co_return;  // released meanwhile
    self->m_answered = true;
    if (request->ok()) {
        self->m_pDownloadHandler.CompleteContent();
        self->m_pHandler->OnResponse({}, static_cast<uint32_t>(self->m_downloadedLenth), self->m_strFileUrl);
    } else {
        LogError(Format("CEngineWebRequest request error! ---errorMsg:{};---responseCode:{};---url:{}.", *EngineError(*request),
                        request->status, self->m_strFileUrl));
        self->m_pHandler->OnError(static_cast<uint32_t>(request->status), self->FailureText(), self->m_strFileUrl);
    }
    self->Release();
}

void CEngineWebRequest::TakeArrived() {
    auto arrived = m_pWebRequest.Take();  // first, so that no piece overtakes the head
    if (m_head && m_head->known) {
        m_pDownloadHandler.ReceiveContentLength(m_head->length);
        m_head.reset();
    }
    for (size_t at = 0; at < arrived.size() && m_pHandler; at += EngineWebDownloadHandler::BUFFER_SIZE)
        m_pDownloadHandler.ReceiveData(std::string_view(arrived).substr(at, EngineWebDownloadHandler::BUFFER_SIZE));
}

void CEngineWebRequest::ReceiveDownloadLength(int64_t length) {
    REPLACEABLE(ReceiveDownloadLength, length);
    m_totalByteLength = length;
    if (!LimitsWhole()) m_nTimer = Time::unscaledTime();
    if (m_pHandler) m_pHandler->ReceiveDownloadLength(length, m_head->type, m_strFileUrl);
}

void CEngineWebRequest::ReceiveByteData(const Value& sender, const EngineWebRequestReceiveArgs& args) {
    REPLACEABLE(ReceiveByteData, sender, args);
    m_downloadedLenth += args.length;
    m_nTimer = Time::unscaledTime();
    try {
        if (m_pHandler) m_pHandler->OnDataStream(args.data, uint32_t(args.length), GetProgress(), m_strFileUrl);
    } catch (const std::exception& e) {
        LogError(Format("{} ReceivedDataStream Fail:{}, m_strFileUrl={}", Name(), e.what(), m_strFileUrl));
    }
}

std::string CEngineWebRequest::ErrorText() const { return EngineError(*m_pWebRequest).value_or(""); }

std::string CEngineWebRequest::TimeoutText() const {
    LogError(Format("CEngineWebRequest request timeout! ---url:{}.", m_strFileUrl));
    return Format("RequestTimeout:{}", REQUESTTIMEOUT);
}
std::string CEngineWebRequestReadTimout::TimeoutText() const {
    LogError(Format("CEngineWebRequestReadTimout request timeout! ---url:{}.timeout:{}", m_strFileUrl, m_nTimeoutMiliSec));
    return Format("CEngineWebRequestReadTimout:{}:{}:", m_nTimeoutMiliSec, m_pWebRequest->status);  // the request itself had no error
}

std::string CEngineWebRequest::FailureText() const {
    return Format("{}:{}:{}", m_nTimeoutMiliSec / 1000, m_pWebRequest->status, ErrorText());
}
std::string CEngineWebRequestReadTimout::FailureText() const {
    return Format("CEngineWebRequest request error:{}:{}:{}", m_nTimeoutMiliSec, m_pWebRequest->status, ErrorText());
}

bool CEngineWebRequest::CanCancel() const {
    REPLACEABLE(CanCancel);
    return false;
}
void CEngineWebRequest::OnCanceled() { REPLACEABLE(OnCanceled); }

void CEngineWebRequest::Release() {
    REPLACEABLE(Release);
    m_pWebRequest.Abort();
    m_totalByteLength = m_downloadedLenth = 0;
    if (auto handler = std::exchange(m_pHandler, nullptr)) {
        handler->released = !m_answered;
        handler->CompleteTask();
    }
}

float CEngineWebRequest::GetProgress() const {
    REPLACEABLE(GetProgress);
    return Progress();
}
float CEngineWebRequestReadTimout::GetProgress() const {
    REPLACEABLE(GetProgress);
    return Progress();
}

}
