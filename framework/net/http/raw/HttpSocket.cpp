#include "framework/net/http/raw/HttpSocket.h"

#include "engine/core/describe.h"

DESCRIBE(Dravo::Base::WEB_REQ_CODE) {
    VALUES(NotSupportRedirection, Exception, ThreadStop, HttpError, TaskCanceled, SystemError, ConnectFailure, HeadError, NotSupportGzip, NotSupportChunk, Success)
}
DESCRIBE(Dravo::Base::WEB_REQ_CODE_DESC) { METHODS(GetCodeDesc) }

namespace Dravo::Base {

std::string WEB_REQ_CODE_DESC::GetCodeDesc(int code) {
    static const char* texts[] = {"操作成功", "不支持分块模式", "不支持GZip模式", "头部数据解析失败", "连接失败",    "系统错误",
                                  "任务取消", "HTTP返回了错误状态码", "线程中止",     "异常",             "不支持跳转"};
    return code <= 0 && code >= NotSupportRedirection ? texts[-code] : "";
}

std::shared_ptr<Socket> WebRequest::socket() const {
    std::lock_guard lock(swap);
    if (!m_socket) throw SocketError(ENOTCONN);
    return m_socket;
}

void WebRequest::Record(int code, std::string text) {
    std::lock_guard lock(swap);
    m_nErrorCode = code;
    m_strError = std::move(text);
}

void WebRequest::Record(const SocketError& error) { Record(error.code > 0 ? error.code : int(Exception), error.what()); }

bool WebRequest::Connect(const WebAddress& uri) {
    auto opened = Open(uri);
    {
        std::lock_guard lock(swap);
        m_socket = opened;
    }
    RunSocketStep([&] { return opened->Connect(); }, static_cast<float>(m_nTimeout));
    return true;
}

int WebRequest::SendData(const char* data, int offset, int size) {
    size_t sent = 0;
    auto open = socket();
    RunSocketStep([&] { return open->Send(data + offset, static_cast<size_t>(size), sent); }, static_cast<float>(m_nTimeout));
    return static_cast<int>(sent);
}

int WebRequest::RecvData(char* buffer, int offset, int size) {
    size_t got = 0;
    auto open = socket();
    RunSocketStep([&] { return open->Receive(buffer + offset, static_cast<size_t>(size), got); }, static_cast<float>(m_nTimeout));
    return static_cast<int>(got);
}

bool WebRequest::Begin(SocketStep step, Completion callback, std::function<void(const SocketError*)> finish) {
    m_asyncObject.Callback = std::move(callback);
    RunSocketStepLater(std::move(step), static_cast<float>(m_nTimeout), [self = shared_from_this(), finish](const SocketError* error) {
        finish(error);
        auto result = self->m_asyncObject;   // the callback begins the next operation, or closes
        result.Callback(result);
    });
    return true;
}

bool WebRequest::Connect(const WebAddress& uri, Completion callback) {
    try {
        auto opened = Open(uri);
        {
            std::lock_guard lock(swap);
            m_socket = opened;
        }
        m_asyncObject = {uri, {}, 0};
        return Begin([opened] { return opened->Connect(); }, std::move(callback), [this](const SocketError* error) {
            if (error) RecordConnect(*error);
        });
    } catch (const SocketError& e) {
        Record(e);
        return false;
    }
}

bool WebRequest::SendData(const char* data, int offset, int size, Completion callback) {
    try {
        auto sent = std::make_shared<size_t>(0);
        return Begin([=, open = socket()] { return open->Send(data + offset, static_cast<size_t>(size), *sent); }, std::move(callback),
                     [=, this](const SocketError* error) {
                         if (error) Record(*error);
                         m_asyncObject.RetLength = error ? 0 : static_cast<int>(*sent);
                     });
    } catch (const SocketError& e) {
        Record(e);
        return false;
    }
}

bool WebRequest::RecvData(char* buffer, int offset, int size, Completion callback) {
    try {
        auto got = std::make_shared<size_t>(0);
        return Begin([=, open = socket()] { return open->Receive(buffer + offset, static_cast<size_t>(size), *got); }, std::move(callback),
                     [=, this](const SocketError* error) {
                         if (error) Record(*error);
                         m_asyncObject.RetLength = error ? 0 : static_cast<int>(*got);
                     });
    } catch (const SocketError& e) {
        Record(e);
        return false;
    }
}

void WebRequest::Close() {
    std::shared_ptr<Socket> open;
    {
        std::lock_guard lock(swap);
        open.swap(m_socket);
        m_nErrorCode = 0;
        m_strError.clear();
    }
    if (open) open->Shutdown();
}

std::shared_ptr<Socket> HttpSocket::Open(const WebAddress& uri) {
    return std::make_shared<Socket>(Resolve(uri.host, uri.port, Family::V4));
}

std::shared_ptr<Socket> HttpsSocket::Open(const WebAddress& uri) {
    return std::make_shared<TlsSocket>(Resolve(uri.host, uri.port), uri.host);
}

void HttpsSocket::RecordConnect(const SocketError& error) {
    if (std::string_view(error.what()).starts_with("TLS")) Record(error);
    else Record(ConnectFailure, WEB_REQ_CODE_DESC::GetCodeDesc(ConnectFailure));
}

}
