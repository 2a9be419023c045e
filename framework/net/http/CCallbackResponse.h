#pragma once
#include "engine/core/describe.h"
#include "framework/net/http/IRequest.h"

#include <chrono>
#include <mutex>

namespace Dravo::Base {
using namespace engine;

// Collects one answer in memory and hands it to `callback` on the main thread. Serves one request.
class CCallbackResponse : public HTTP_Response_Handler, public std::enable_shared_from_this<CCallbackResponse> {
public:
    using Completion = Callback<void(std::shared_ptr<CCallbackResponse>, bool success)>;

    CCallbackResponse();

    EMHTTP_METHOD cMethod = EMHTTP_METHOD_WWW;
    Completion callback;                                     // called once at most, then forgotten
    Completion err_callback;                                 // carried along for its creator
    std::string url;
    std::weak_ptr<IRequest> pRequest;                        // which holds this one while it runs
    Value param;                                             // the creator's own
    std::string mContentType;                                // whose charset `text` goes by; left to the user to set, as many servers name a wrong one

    std::string data() const;
    std::string text();                                      // as UTF-8
    std::string error() const;                               // "" for none
    std::string GetText() const;
    std::string GetTextEncoder() const;                      // the charset's name
    double timeSinceStartup() const;
    int id() const { return _id; }
    std::string ToString() const { return GetDesc(); }

    void OnResponse(std::string_view pContent, uint32_t dwLen, const std::string& url) override;
    void OnError(uint32_t dwError, const std::string& err, const std::string& url) override;
    void OnLocation(const std::string&, const std::string&) override {}
    int OnDataStream(std::string_view pData, float fProgress, const std::string& url) override;
    EMHTTP_METHOD GetCurrentHttpMethod() const override { return cMethod; }
    std::string GetDesc() const override;
    void ReceiveDownloadLength(int64_t byteLength, const std::string& contentType, const std::string& url) override;
    void Init(std::shared_ptr<IRequest> request) override;
    void CompleteTask() override;

private:
    void OnCallback(bool success);

    static inline int _gid = 0;
    const int _id;
    const std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();

    mutable std::mutex m_lock;                               // the request may still write while its creator reads
    int64_t m_totalByteLength = 0, m_nowLength = 0;
    std::string _dataS, _text, _error;
};

}
