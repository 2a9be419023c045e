#pragma once
// How the framework's HTTP requests and those who wait for them talk to each other.
#include <cstdint>
#include <memory>
#include <string>

namespace Dravo::Base {

enum EMHTTP_METHOD {
    EMHTTP_METHOD_WWW,                // the whole answer at the end
    EMHTTP_METHOD_HTTPWEB,            // HTTP/1.0, reporting from a worker thread
    EHHTTP_METHOD_ENGINEWEB,          // piece by piece, limited as a whole
    EHHTTP_METHOD_ENGINEWEB_TIMEOUT,  // piece by piece, limited only between two of them
    EMHTTP_MAX
};

class HTTP_Response_Handler;

// One request, used once. Held by whoever works on it until it is released.
class IRequest {
public:
    virtual ~IRequest() = default;
    // False: it could not be started, and the handler knows why. `timeout` in seconds; below 0: the kind's own.
    virtual bool Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                         int timeout) = 0;
    virtual void Release() = 0;  // completes the handler, once
    virtual float GetProgress() const = 0;
};

// How much of an answer is there; 0 while its length is unknown.
inline float Fraction(int64_t received, int64_t length) { return length < 1 ? 0 : float(received) / float(length); }

// Init comes first; then, as far as the request gets: the length, pieces or progress, and OnResponse or OnError; at last,
// and always, CompleteTask. All on one thread at a time, which need not be the main one.
class HTTP_Response_Handler {
public:
    bool released = false;  // by its creator, before the request had an answer; set before CompleteTask

    virtual ~HTTP_Response_Handler() = default;
    virtual void OnResponse(const std::string& pContent, uint32_t dwLen, const std::string& url) = 0;  // no content: it came in pieces
    virtual void OnError(uint32_t dwError, const std::string& err, const std::string& url) = 0;
    virtual void OnLocation(const std::string& new_url, const std::string& url) = 0;
    // The first `dwLen` bytes; without data only the progress.
    virtual int OnDataStream(const std::optional<std::string>& pData, uint32_t dwLen, float fProgress, const std::string& url) = 0;
    virtual EMHTTP_METHOD GetCurrentHttpMethod() const = 0;
    virtual std::string GetDesc() const = 0;
    virtual void ReceiveDownloadLength(int64_t byteLength, const std::string& contentType, const std::string& url) = 0;
    virtual void Init(std::shared_ptr<IRequest> request) = 0;
    virtual void CompleteTask() = 0;
};

}
