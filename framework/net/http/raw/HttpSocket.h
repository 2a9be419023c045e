#pragma once
// What the raw HTTP client talks through: one connection to a web server, plain or with TLS, blocking or with completions.
#include "engine/net/socket.h"
#include "engine/net/web.h"
#include "framework/net/http/raw/WebReqCode.h"

#include <condition_variable>

namespace Dravo::Base {
using namespace engine;

struct WebRequestAsyncObject {
    WebAddress Uri;
    std::function<void(const WebRequestAsyncObject&)> Callback;
    int RetLength = 0;  // what the last send or receive moved
};

// Serves one request and has one operation in progress at most. Blocking operations throw; the others record what went
// wrong and call back exactly once, on the sockets' thread, unless they return false.
class WebRequest : public std::enable_shared_from_this<WebRequest> {
public:
    using Completion = std::function<void(const WebRequestAsyncObject&)>;
    virtual ~WebRequest() = default;

    bool Connect(const WebAddress& uri);
    int SendData(const char* data, int offset, int size);
    int RecvData(char* buffer, int offset, int size);  // 0: the peer has closed

    bool Connect(const WebAddress& uri, Completion callback);
    bool SendData(const char* data, int offset, int size, Completion callback);
    bool RecvData(char* buffer, int offset, int size, Completion callback);

    void Close();  // also ends an operation in progress, from any thread
    void SetTimeout(int seconds) { m_nTimeout = seconds; }
    int GetErrorCode() const;  // errno, or one of WEB_REQ_CODE; Close forgets it
    std::string GetErrorDesc() const;

protected:
    virtual std::shared_ptr<Socket> Create(const WebAddress& uri) = 0;
    virtual void RecordConnect(const SocketError& error) { Record(error); }
    void Record(const SocketError& error);
    void Record(int code, std::string text);

private:
    using Move = std::function<SocketWait(Socket& socket, size_t& moved)>;  // a send or a receive
    std::shared_ptr<Socket> Open(const WebAddress& uri);
    std::shared_ptr<Socket> socket() const;
    int RunNow(const Move& move);
    bool RunLater(Move move, Completion callback);
    void Begin(SocketStep step, Completion callback, std::function<void(const SocketError*)> finish);

    int m_nTimeout = 5;
    WebRequestAsyncObject m_asyncObject;

    mutable std::mutex guard;  // around what Close changes
    std::condition_variable changed;
    std::shared_ptr<Socket> m_socket;
    bool closed = false;
    int m_nErrorCode = 0;
    std::string m_strError;
};

class HttpSocket : public WebRequest {
    std::shared_ptr<Socket> Create(const WebAddress& uri) override;
};

// Accepts a server only with a valid certificate for its name.
class HttpsSocket : public WebRequest {
    std::shared_ptr<Socket> Create(const WebAddress& uri) override;
    void RecordConnect(const SocketError& error) override;
};

}
