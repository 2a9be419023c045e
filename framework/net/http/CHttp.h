#pragma once
#include "framework/net/http/IRequest.h"
#include "framework/net/http/RunableTaskExecutor.h"

namespace Dravo::Base {

// Starts requests of every kind.
class CHttp : public std::enable_shared_from_this<CHttp> {
public:
    static CHttp& Instance();  // sees to it that there is an executor

    bool Create(Ref<IRunnableTaskExecutor> executor);  // on which the kinds that need frames run
    void Release();
    bool Request(int requestType, const std::string& szUrl, std::shared_ptr<HTTP_Response_Handler> pHandler, int timeout);

private:
    Ref<IRunnableTaskExecutor> m_executor;
};

}
