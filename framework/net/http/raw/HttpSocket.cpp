#include "framework/net/http/raw/HttpSocket.h"

#include "engine/core/describe.h"
#include "engine/data/jobs.h"

#include <algorithm>

DESCRIBE(Dravo::Base::WEB_REQ_CODE) {
    VALUES(NotSupportRedirection, Exception, ThreadStop, HttpError, TaskCanceled, SystemError, ConnectFailure, HeadError, NotSupportGzip,
           NotSupportChunk, Success)
}
DESCRIBE(Dravo::Base::WEB_REQ_CODE_DESC) { METHODS(GetCodeDesc) }

namespace Dravo::Base {

std::string WEB_REQ_CODE_DESC::GetCodeDesc(int code) {
    REPLACEABLE_STATIC(GetCodeDesc, code);
    static const char* texts[] = {"操作成功", "不支持分块模式", "不支持GZip模式", "头部数据解析失败",
                                  "连接失败", "系统错误",       "任务取消",       "HTTP返回了错误状态码",
                                  "线程中止", "异常",           "不支持跳转"};
    return code <= 0 && code >= NotSupportRedirection ? texts[-code] : "";
}

std::shared_ptr<Socket> WebRequest::socket() const {
    std::lock_guard lock(guard);
    if (!m_socket) throw SocketError(ENOTCONN);
    return m_socket;
}

void WebRequest::Record(int code, std::string text) {
    std::lock_guard lock(guard);
    m_nErrorCode = code;
    m_strError = std::move(text);
}

void WebRequest::Record(const SocketError& error) { Record(error.code > 0 ? error.code : int(Exception), error.what()); }

int WebRequest::GetErrorCode() const {
    std::lock_guard lock(guard);
    return m_nErrorCode;
}

std::string WebRequest::GetErrorDesc() const {
    std::lock_guard lock(guard);
    return m_strError;
}

// Looking the name up can't be ended, so a job does it, which Close leaves behind.
std::shared_ptr<Socket> WebRequest::Open(const WebAddress& uri) {
    struct Lookup {
        std::shared_ptr<Socket> socket;
        std::optional<SocketError> failure;
    };
    auto lookup = std::make_shared<Lookup>();
    Jobs::Run([self = shared_from_this(), lookup, uri] {
        Lookup found;
        try {
            found.socket = self->Create(uri);
        } catch (const SocketError& e) {
            found.failure = e;
        }
        std::lock_guard lock(self->guard);
        *lookup = found;
        self->changed.notify_all();
    });
    std::unique_lock lock(guard);
    changed.wait(lock, [&] { return closed || lookup->socket || lookup->failure; });
    if (closed) throw SocketError(ECANCELED);
    if (lookup->failure) throw SocketError(*lookup->failure);
    return m_socket = lookup->socket;
}

static auto Sending(const char* data, int size) {
    return [=](Socket& socket, size_t& moved) { return socket.Send(data, size_t(size), moved); };
}

static auto Receiving(char* buffer, int size) {
    return [=](Socket& socket, size_t& moved) { return socket.Receive(buffer, size_t(size), moved); };
}

// ---- blocking ------------------------------------------------------------------------------------------------------------------

bool WebRequest::Connect(const WebAddress& uri) {
    auto opened = Open(uri);
    RunSocketStep([&] { return opened->Connect(); }, float(m_nTimeout));
    return true;
}

int WebRequest::RunNow(const Move& move) {
    size_t moved = 0;
    auto open = socket();
    RunSocketStep([&] { return move(*open, moved); }, float(m_nTimeout));
    return int(moved);
}

int WebRequest::SendData(const char* data, int offset, int size) { return RunNow(Sending(data + offset, size)); }
int WebRequest::RecvData(char* buffer, int offset, int size) { return RunNow(Receiving(buffer + offset, size)); }

// ---- with completions ----------------------------------------------------------------------------------------------------------

void WebRequest::Begin(SocketStep step, Completion callback, std::function<void(const SocketError*)> finish) {
    m_asyncObject.Callback = std::move(callback);
    RunSocketStepLater(std::move(step), float(m_nTimeout), [self = shared_from_this(), finish](const SocketError* error) {
        finish(error);
        auto result = self->m_asyncObject;  // the callback begins the next operation, or closes
        result.Callback(result);
    });
}

bool WebRequest::Connect(const WebAddress& uri, Completion callback) {
    try {
        m_asyncObject = {uri, {}, 0};
        Begin([opened = Open(uri)] { return opened->Connect(); }, std::move(callback),
              [this](const SocketError* error) {
                  if (error) RecordConnect(*error);
              });
        return true;
    } catch (const SocketError& e) {
        Record(e);
        return false;
    }
}

bool WebRequest::RunLater(Move move, Completion callback) {
    try {
        auto moved = std::make_shared<size_t>(0);
        Begin([=, open = socket()] { return move(*open, *moved); }, std::move(callback),
              [=, this](const SocketError* error) {
                  if (error) Record(*error);
                  m_asyncObject.RetLength = error ? 0 : int(*moved);
              });
        return true;
    } catch (const SocketError& e) {
        Record(e);
        return false;
    }
}

bool WebRequest::SendData(const char* data, int offset, int size, Completion callback) {
    return RunLater(Sending(data + offset, size), std::move(callback));
}

bool WebRequest::RecvData(char* buffer, int offset, int size, Completion callback) {
    return RunLater(Receiving(buffer + offset, size), std::move(callback));
}

void WebRequest::Close() {
    std::shared_ptr<Socket> open;
    {
        std::lock_guard lock(guard);
        open.swap(m_socket);
        closed = true;
        m_nErrorCode = 0;
        m_strError.clear();
    }
    changed.notify_all();
    if (open) open->Shutdown();
}

// IPv4 first: IPv6 is often there but dead, and each file would wait for it anew. Some networks have nothing but IPv6, so it comes next.
static std::vector<SocketAddress> AddressesOf(const WebAddress& uri) {
    auto all = Resolve(uri.host, uri.port);
    const auto six = std::stable_partition(all.begin(), all.end(), [](auto& address) { return !address.v6(); });
    if (six != all.begin() && six != all.end()) std::rotate(all.begin() + 1, six, six + 1);
    return all;
}

std::shared_ptr<Socket> HttpSocket::Create(const WebAddress& uri) { return std::make_shared<Socket>(AddressesOf(uri)); }
std::shared_ptr<Socket> HttpsSocket::Create(const WebAddress& uri) { return std::make_shared<TlsSocket>(AddressesOf(uri), uri.host); }

void HttpsSocket::RecordConnect(const SocketError& error) {
    if (dynamic_cast<const TlsError*>(&error)) Record(error);
    else Record(ConnectFailure, WEB_REQ_CODE_DESC::GetCodeDesc(ConnectFailure));
}

}
