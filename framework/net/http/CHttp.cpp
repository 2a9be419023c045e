#include "framework/net/http/CHttp.h"

#include "framework/net/http/CEngineWebRequest.h"
#include "framework/net/http/CHTTPWebRequest.h"
#include "framework/net/http/CWWWRequest.h"

using namespace engine;

DESCRIBE(Dravo::Base::CHttp) {
    METHODS(Create, Release, Request)
    GETTER(Instance, [] { return Self::Instance().shared_from_this(); })
}

namespace Dravo::Base {

CHttp& CHttp::Instance() {
    static const auto instance = std::make_shared<CHttp>();
    static bool asking = false;  // a new executor asks for this object
    if (!instance->m_executor && !std::exchange(asking, true)) {
        RunableTaskExecutor::instance();
        asking = false;
    }
    return *instance;
}

bool CHttp::Create(Ref<IRunnableTaskExecutor> executor) {
    REPLACEABLE(Create, executor);
    if (!executor || !executor.get()) {  // a script may give any object
        LogError("CHttp Create failed! coroutinePoolExcutor == null.");
        return false;
    }
    m_executor = executor;
    m_executor->SetMaxConcurrent(99);
    return true;
}

void CHttp::Release() {
    REPLACEABLE(Release);
    m_executor = nullptr;
}

static std::shared_ptr<IRequest> OfKind(int requestType, const Ref<IRunnableTaskExecutor>& executor) {
    switch (requestType) {
    case EMHTTP_METHOD_WWW: return std::make_shared<CWWWRequest>(executor);
    case EMHTTP_METHOD_HTTPWEB: return std::make_shared<CHTTPWebRequest>();
    case EHHTTP_METHOD_ENGINEWEB: return std::make_shared<CEngineWebRequest>(executor);
    case EHHTTP_METHOD_ENGINEWEB_TIMEOUT: return std::make_shared<CEngineWebRequestReadTimout>(executor);
    default: return nullptr;
    }
}

bool CHttp::Request(int requestType, const std::string& szUrl, std::shared_ptr<HTTP_Response_Handler> pHandler, int timeout) {
    REPLACEABLE(Request, requestType, szUrl, pHandler, timeout);
    auto refuse = [](const std::string& why) {
        LogError(why);
        return false;
    };
    auto request = OfKind(requestType, m_executor);
    if (!request) return refuse("CHttp Request failed! UnKnow requestType.");
    if (szUrl.empty()) return refuse("CHttp Request failed! Incorrect szUrl.");
    if (!pHandler) return refuse("CHttp Request failed! pHandler== null.");
    pHandler->Init(request);
    if (request->Request(EMHTTP_METHOD(requestType), szUrl, std::move(pHandler), timeout)) return true;
    request->Release();
    return refuse("pRequest.Request Fail : szUrl=" + szUrl);
}

}
