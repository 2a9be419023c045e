#include "framework/net/http/CWWWRequest.h"

#include "framework/net/http/WWW.h"

#include <tuple>

DESCRIBE(Dravo::Base::CWWWRequest, Dravo::Base::IRequest) {
    METHODS(CanCancel, OnCanceled)
    METHOD(OnExcute, &Dravo::Base::SharedTask<Self>)
}

namespace Dravo::Base {

bool CWWWRequest::Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                          int timeout) {
    REPLACEABLE(Request, RequestType, strFileUrl, handler, timeout);
    if (!handler || m_pHandler) return false;
    if (timeout > 0) m_timeout = timeout;
    m_strFileUrl = strFileUrl;
    m_pHandler = std::move(handler);
    if (!m_CoroutinePoolExcutor) {
        m_pHandler->OnError(0, "there is no task executor", m_strFileUrl);
        return false;
    }
    m_CoroutinePoolExcutor->AddTask(*this);
    return true;
}

Routine CWWWRequest::OnExcute() {
    REPLACEABLE_TASK();
    return Run(shared_from_this());
}

Routine CWWWRequest::Run(std::shared_ptr<CWWWRequest> self) {
    auto [url, handler, www] = std::tie(self->m_strFileUrl, self->m_pHandler, self->m_pWww);
    if (handler) www = std::make_shared<WWW>(url, self->m_timeout);
    while (handler && !www->isDone()) {
        handler->OnDataStream({}, 0, www->progress(), url);
        co_await NextFrame();
    }
    if (!handler) co_return;  // released meanwhile
    if (auto error = www->error(); error.empty()) {
        auto body = www->bytes();
        handler->ReceiveDownloadLength(std::ssize(body), www->header("Content-Type"), url);
        self->m_answered = bool(handler);
        if (handler) handler->OnResponse(body, static_cast<uint32_t>(body.size()), url);
    } else {
        LogError(Format("WWWRequest OnExcute Error:{};Url= {}", error, url));
        self->m_answered = true;
        handler->OnError(6, error, url);
    }
    self->Release();
}

bool CWWWRequest::CanCancel() const {
    REPLACEABLE(CanCancel);
    return true;
}
void CWWWRequest::OnCanceled() { REPLACEABLE(OnCanceled); }

void CWWWRequest::Release() {
    REPLACEABLE(Release);
    if (auto handler = std::exchange(m_pHandler, nullptr)) {
        handler->released = !m_answered;
        handler->CompleteTask();
    }
    m_pWww.reset();
    m_CoroutinePoolExcutor = nullptr;
}

float CWWWRequest::GetProgress() const {
    REPLACEABLE(GetProgress);
    return m_pWww ? m_pWww->progress() : 0;
}

}
