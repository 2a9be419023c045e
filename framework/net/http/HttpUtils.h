#pragma once
#include "engine/net/web.h"
#include "framework/core/Singleton.h"

namespace Dravo::Script {

// Web requests whose callback learns everything about the answer.
class HttpUtils : public Singleton<HttpUtils> {
public:
    using Answer = Callback<void(const std::string& url, bool networkError, bool httpError, const std::optional<std::string>& error,
                                 int status, const std::string& text)>;

    void Get(const std::string& url, int timeout, Answer callback);
    void Post(const std::string& url, int timeout, const List<std::string>& body, Answer callback);  // name, value, name, value …
    // Returns when the body is sent; the answer is dropped.
    void ReqPostBytes(const std::string& uri, const std::string& data, Callback<void(bool sent)> callback);
    Routine InternalSend(WebCall call, Answer callback);
};

}
