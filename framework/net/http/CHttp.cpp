#include "framework/net/http/CHttp.h"

#include "framework/net/http/CCallbackResponse.h"
#include "framework/net/http/CEngineWebRequest.h"
#include "framework/net/http/CHTTPWebRequest.h"
#include "framework/net/http/CWWWRequest.h"

using namespace engine;

DESCRIBE(Dravo::Base::CHttp) {
    METHOD(Request, [](int requestType, const std::string& szUrl, std::shared_ptr<Dravo::Base::CCallbackResponse> pHandler, int timeout) {
        return Dravo::Base::CHttp::Instance().Request(requestType, szUrl, std::move(pHandler), timeout);
    })
}

namespace Dravo::Base {

CHttp& CHttp::Instance() {
    static CHttp instance;
    static bool asking = false;                              // a new executor asks for this object
    if (!instance.m_executor && !std::exchange(asking, true)) {
        RunableTaskExecutor::instance();
        asking = false;
    }
    return instance;
}

bool CHttp::Create(Ref<IRunnableTaskExecutor> executor) {
    if (!executor) {
        LogError("CHttp Create failed! coroutinePoolExcutor == null.");
        return false;
    }
    m_executor = executor;
    m_executor->SetMaxConcurrent(99);
    return true;
}

bool CHttp::Request(int requestType, const std::string& szUrl, std::shared_ptr<HTTP_Response_Handler> pHandler, int timeout) {
    std::shared_ptr<IRequest> request;
    switch (requestType) {
    case EMHTTP_METHOD_WWW: request = std::make_shared<CWWWRequest>(m_executor); break;
    case EMHTTP_METHOD_HTTPWEB: request = std::make_shared<CHTTPWebRequest>(); break;
    case EHHTTP_METHOD_ENGINEWEB: request = std::make_shared<CEngineWebRequest>(m_executor); break;
    case EHHTTP_METHOD_ENGINEWEB_TIMEOUT: request = std::make_shared<CEngineWebRequestReadTimout>(m_executor); break;
    default: LogError("CHttp Request failed! UnKnow requestType."); return false;
    }
    if (szUrl.empty()) return LogError("CHttp Request failed! Incorrect szUrl."), false;
    if (!pHandler) return LogError("CHttp Request failed! pHandler== null."), false;
    pHandler->Init(request);
    if (request->Request(EMHTTP_METHOD(requestType), szUrl, std::move(pHandler), timeout)) return true;
    request->Release();
    LogError("pRequest.Request Fail : szUrl=" + szUrl);
    return false;
}

}
