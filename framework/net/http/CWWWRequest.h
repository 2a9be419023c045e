#pragma once
#include "framework/net/http/IRequest.h"
#include "framework/net/http/RunableTaskExecutor.h"

namespace Dravo::Base {

class WWW;

// The whole answer in one piece, looked for once a frame.
class CWWWRequest : public IRequest, public IRunnableTask, public std::enable_shared_from_this<CWWWRequest> {
public:
    explicit CWWWRequest(Ref<IRunnableTaskExecutor> executor) : m_CoroutinePoolExcutor(std::move(executor)) {}

    bool Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                 int timeout) override;
    void Release() override;
    float GetProgress() const override;
    Routine OnExcute() override;
    bool CanCancel() const;
    void OnCanceled();

private:
    static Routine Run(std::shared_ptr<CWWWRequest> self);

    std::string m_strFileUrl;
    std::shared_ptr<HTTP_Response_Handler> m_pHandler;
    std::shared_ptr<WWW> m_pWww;
    Ref<IRunnableTaskExecutor> m_CoroutinePoolExcutor;
    int m_timeout = 5;
    bool m_answered = false;  // or failed
};

}
