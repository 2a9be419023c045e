#pragma once
#include "engine/net/web.h"
#include "framework/net/http/IRequest.h"

#include <atomic>
#include <mutex>

namespace Dravo::Base {
using namespace engine;

// Reports piece by piece from a worker thread, whatever the frames do.
class CHTTPWebRequest : public IRequest, public std::enable_shared_from_this<CHTTPWebRequest> {
public:
    static constexpr int REQUESTTIMEOUT = 30'000;  // ms without a byte

    bool Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                 int timeout) override;
    void Release() override;
    float GetProgress() const override;

private:
    void Head(const WebReply& reply);
    bool Data(std::string_view piece);
    void Done(const WebReply& reply, bool ownLimit);
    void Fail(uint32_t code, const std::string& text);
    void Complete(bool released = false);

    std::recursive_mutex m_attached;                    // held from the test for a handler to the end of the report
    std::shared_ptr<HTTP_Response_Handler> m_pHandler;  // none: released
    std::string m_strFileUrl;
    std::string _data;       // the latest piece
    bool m_reading = false;  // the head has come
    std::atomic<int64_t> m_totalByteLength = 0, m_downloadedLenth = 0;
    engine::WebRequest m_request;  // only its creator's thread touches it
};

}
