#pragma once
#include "engine/core/describe.h"
#include "framework/net/http/IRequest.h"

#include <mutex>

namespace Dravo::Base {
using namespace engine;

// Collects one answer in memory and hands it to `callback` on the main thread. Serves one request.
class CCallbackResponse : public HTTP_Response_Handler, public std::enable_shared_from_this<CCallbackResponse> {
public:
    using Completion = Callback<void(std::shared_ptr<CCallbackResponse>, bool success)>;

    CCallbackResponse();

    EMHTTP_METHOD cMethod = EMHTTP_METHOD_WWW;
    Completion callback;      // called once at most, then forgotten
    Completion err_callback;  // carried along for its creator
    std::string url;
    Value param;               // the creator's own
    std::string mContentType;  // for `text`; left to the user, as many servers name a wrong charset

    std::shared_ptr<IRequest> pRequest() const { return request.lock(); }  // while it runs
    int64_t m_totalByteLength() const;
    void m_totalByteLength(int64_t length);
    int64_t m_nowLength() const;
    void m_nowLength(int64_t length);
    std::string data() const;
    std::string text() const;   // as UTF-8
    std::string error() const;  // "" for none
    std::string _error() const { return error(); }
    void _error(const std::string& text);
    std::optional<std::string> errorOrNone() const;
    std::string GetText() const;
    std::string GetTextEncoder() const;  // the charset's name
    double timeSinceStartup() const;
    int id() const { return _id; }
    std::string ToString() const { return GetDesc(); }

    void OnResponse(const std::string& pContent, uint32_t dwLen, const std::string& url) override;
    void OnError(uint32_t dwError, const std::string& err, const std::string& url) override;
    void OnLocation(const std::string& new_url, const std::string& url) override;
    int OnDataStream(const std::optional<std::string>& pData, uint32_t dwLen, float fProgress, const std::string& url) override;
    EMHTTP_METHOD GetCurrentHttpMethod() const override { return cMethod; }
    std::string GetDesc() const override;
    void ReceiveDownloadLength(int64_t byteLength, const std::string& contentType, const std::string& url) override;
    void Init(std::shared_ptr<IRequest> args) override;
    void CompleteTask() override;
    void OnCallback(std::shared_ptr<CCallbackResponse> cCallback, bool success);

private:
    const int _id;
    const int64_t _start;             // ms
    std::weak_ptr<IRequest> request;  // it holds this one
    mutable std::string _text;
    mutable size_t _textOf = 0;  // so many bytes

    mutable std::mutex m_lock;  // the request may still write while its creator reads
    int64_t totalLength = 0, nowLength = 0;
    std::string _dataS, failure;
};

}
