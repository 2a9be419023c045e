#include "framework/net/http/raw/HttpRequest.h"

#include "engine/data/text.h"

#include <cstring>

namespace Dravo::Base {

static int64_t Number(std::string_view text) {
    auto number = ToInteger(text);
    if (!number || *number < 0) throw Error(Format("no number: {}", Trim(text)));
    return *number;
}

bool HttpUtil::IsNullOrWhiteSpace(std::string_view str) { return Trim(str).empty(); }

std::string HttpUtil::BuildHeaders(const std::string& uri, const Task& task, const std::string& cookies) {
    auto escaped = EscapeAddress(uri);
    auto address = ParseAddress(escaped);
    std::string head = "GET " + address.path +
                       " HTTP/1.1\r\n"
                       "Accept: text/html, application/xhtml+xml, */*\r\n"
                       "Referer: " +
                       escaped +
                       "\r\n"
                       "Accept-Language: zh-CN\r\n"
                       "User-Agent: Mozilla/5.0 (compatible; MSIE 9.0; Windows NT 6.1; WOW64; Trident/5.0)\r\n"
                       "Accept-Encoding:  deflate\r\n"
                       "Host: " +
                       address.host +
                       "\r\n"
                       "Connection: Keep-Alive\r\n"
                       "Cache-Control: no-cache\r\n" +
                       cookies;
    head += "Range:bytes=" + std::to_string(task.StartPos) + "-";
    if (task.EndPos >= task.StartPos) head += std::to_string(task.EndPos);
    return head + "\r\n\r\n";
}

void HttpUtil::SetThisHeaders(std::string_view headText, HttpHeader& httpHeader) {
    if (IsNullOrWhiteSpace(headText)) throw Error("'WithHeadersText' cannot be empty.");
    auto lower = Lower(headText);
    std::string_view rest;
    auto begins = [&](std::string_view name) {
        rest = headText.substr(std::min(name.size(), headText.size()));
        return lower.starts_with(name);
    };
    if (begins("http")) {
        if (auto words = Split(headText, " "); words.size() >= 2) httpHeader.ResponseStatusCode = Number(words[1]);
    } else if (begins("set-cookie:")) {
        httpHeader.Cookies += headText;
    } else if (begins("location:")) {
        httpHeader.Location = Trim(rest);
    } else if (begins("content-encoding:")) {
        if (lower.find("gzip") != lower.npos) httpHeader.IsGzip = true;
    } else if (begins("content-type:")) {
        for (auto& part : Split(rest, ";")) {
            if (Lower(part).find("charset=") != part.npos) httpHeader.Charset = Trim(part).substr(8);
            else if (part.find('/') != part.npos) httpHeader.ContentType = Trim(part);
        }
    } else if (begins("content-length:")) {
        httpHeader.ContentLength = Number(rest);
    } else if (begins("transfer-encoding:")) {
        if (Lower(Trim(rest)).ends_with("chunked")) httpHeader.IsChunk = true;
    }
}

bool HeadScan::Scan(char* buffer, int& length, HttpHeader& header) {
    int line = 0;  // where the current one begins
    for (bool done = false; offset < length && !done;) {
        char c = buffer[offset++];
        if (c == '\n') {
            std::string_view text(buffer + line, static_cast<size_t>(offset - line));
            if (!HttpUtil::IsNullOrWhiteSpace(text)) HttpUtil::SetThisHeaders(text, header);
            line = offset;
            done = ++lineEnds == 2;
        } else if (c != '\r') {
            lineEnds = 0;
        }
    }
    length -= line;
    offset = length;
    std::memmove(buffer, buffer + line, static_cast<size_t>(length));
    return lineEnds == 2;
}

int HeadScan::Result(const HttpHeader& header) {
    if (header.ResponseStatusCode != 200 && header.ResponseStatusCode != 206) return HttpError;
    if (header.IsGzip) return NotSupportGzip;
    if (header.IsChunk) return NotSupportChunk;
    if (!header.Location.empty()) return NotSupportRedirection;
    return Success;
}

static std::shared_ptr<WebRequest> Transport(const std::string& scheme, int timeout) {
    std::shared_ptr<WebRequest> made;
    if (scheme == "http") made = std::make_shared<HttpSocket>();
    else if (scheme == "https") made = std::make_shared<HttpsSocket>();
    else return nullptr;
    made->SetTimeout(timeout);
    return made;
}

int HttpRequest::HttpDownload(Task& task, char* buffer, int bufferSize) {
    task.Begin();
    m_task = &task;
    m_cache = buffer;
    m_nCacheSize = bufferSize;
    m_nCacheLength = 0;
    auto uri = ParseAddress(task.Url);
    {
        std::lock_guard lock(opening);
        if (m_bClosed) return TaskCanceled;
        m_webRequest = Transport(uri.scheme, Timeout);
    }
    if (!m_webRequest) return SystemError;
    if (!m_webRequest->Connect(uri)) return ConnectFailure;
    SendHead();
    return ParseHead() ? HeadScan::Result(HttpHeaders) : int(HeadError);
}

void HttpRequest::SendHead() {
    auto head = HttpUtil::BuildHeaders(m_task->Url, *m_task, HttpHeaders.Cookies);
    for (int sent = 0, size = static_cast<int>(head.size()); sent < size;) sent += m_webRequest->SendData(head.data(), sent, size - sent);
}

bool HttpRequest::ParseHead() {
    HeadScan scan;
    while (m_nCacheLength < m_nCacheSize) {
        int got = m_webRequest->RecvData(m_cache, m_nCacheLength, m_nCacheSize - m_nCacheLength);
        if (got == 0) return false;
        m_nCacheLength += got;
        if (scan.Scan(m_cache, m_nCacheLength, HttpHeaders)) return true;
    }
    return false;
}

int HttpRequest::ReadData(char* buffer, int offset, int size) {
    if (m_nCacheLength == 0) return m_webRequest->RecvData(buffer, offset, size);
    int count = std::min(size, m_nCacheLength);
    std::memcpy(buffer + offset, m_cache, static_cast<size_t>(count));
    m_nCacheLength -= count;
    std::memmove(m_cache, m_cache + count, static_cast<size_t>(m_nCacheLength));
    return count;
}

void HttpRequest::Close() {
    std::lock_guard lock(opening);
    m_bClosed = true;
    if (m_webRequest) m_webRequest->Close();
}

HttpRequestA::HttpRequestA(std::function<void()> free, std::function<bool()> stopped)
    : m_cache(10240, 0), m_event(std::move(free)), m_httpThreadA(std::move(stopped)) {}

HttpRequestA::~HttpRequestA() {
    {
        std::lock_guard lock(m_chain);
        if (m_webRequest) m_webRequest->Close();  // the operation in progress fails, and its step reports that
    }
    m_bRunning.wait(true);
    std::lock_guard lock(m_chain);
}

// Each step of a download runs as the completion of the one before.
WebRequest::Completion HttpRequestA::Then(void (HttpRequestA::*step)(int), int number) {
    return [this, step, number](const WebRequestAsyncObject& done) {
        std::lock_guard lock(m_chain);
        try {
            if (GoOn(number)) (this->*step)(done.RetLength);
        } catch (const std::exception& e) {
            if (m_task) OnError(SystemError, e.what(), 0);
        }
    };
}

bool HttpRequestA::GoOn(int step) {
    int code = m_httpThreadA() ? ThreadStop : m_task->State == TASK_STATE::Canceling ? TaskCanceled : Success;
    if (code != Success) Fail(code, step);
    else if (m_webRequest->GetErrorCode() != 0) FailInTransport();
    else return true;
    return false;
}

void HttpRequestA::AsyncHttpDownload(Task& task) {
    std::lock_guard lock(m_chain);
    task.Begin();
    m_task = &task;
    m_bRunning = true;
    m_nCacheLength = m_nCacheOffset = 0;
    m_scan = {};
    m_bHeadDone = false;
    HttpHeaders = {};  // one server's cookies and refusals are no business of the next
    auto uri = ParseAddress(task.Url);
    m_webRequest = Transport(uri.scheme, Timeout);
    if (!m_webRequest) Fail(SystemError, 0);
    else if (!m_webRequest->Connect(uri, Then(&HttpRequestA::ConnectCallback, 1))) Fail(ConnectFailure, 0);
}

void HttpRequestA::ConnectCallback(int) {
    auto head = HttpUtil::BuildHeaders(m_task->Url, *m_task, HttpHeaders.Cookies);
    if (head.size() > m_cache.size()) return OnError(SystemError, "the address is too long", 0);
    std::copy(head.begin(), head.end(), m_cache.begin());
    m_nCacheLength = static_cast<int>(head.size());
    Send();
}

void HttpRequestA::Send() {
    if (!m_webRequest->SendData(m_cache.data(), m_nCacheOffset, m_nCacheLength - m_nCacheOffset, Then(&HttpRequestA::SendCallback, 2)))
        FailInTransport();
}

void HttpRequestA::SendCallback(int sent) {
    m_nCacheOffset += sent;
    if (m_nCacheOffset < m_nCacheLength) return Send();
    m_nCacheLength = m_nCacheOffset = 0;
    Receive();
}

void HttpRequestA::Receive() {
    int room = static_cast<int>(m_cache.size()) - m_nCacheLength;
    if (room == 0) return Fail(HeadError, GetResponseCode());
    if (!m_webRequest->RecvData(m_cache.data(), m_nCacheLength, room, Then(&HttpRequestA::RecvCallback, 3))) FailInTransport();
}

void HttpRequestA::RecvCallback(int received) {
    if (received == 0) return Fail(m_bHeadDone ? Exception : HeadError, GetResponseCode());  // the server has closed too early
    m_nCacheLength += received;
    if (!m_bHeadDone) {
        m_bHeadDone = m_scan.Scan(m_cache.data(), m_nCacheLength, HttpHeaders);
        if (!m_bHeadDone) return Receive();
        if (int code = HeadScan::Result(HttpHeaders)) return Fail(code, GetResponseCode());
    }
    m_task->Size = GetContentLength();
    if (GetResponseCode() == 200) m_task->StartPos = 0;  // a server without ranges sends the whole file
    if (m_nCacheLength > 0 && !OnDataStream(m_cache.data(), m_nCacheLength)) return;
    if (m_task->Length >= m_task->Size) OnFinished();
    else Receive();
}

bool HttpRequestA::OnDataStream(const char* buffer, int len) {
    m_task->Length += len;
    m_nCacheLength = 0;
    try {
        m_task->Handler->OnDataStream(*m_task, buffer, len);
        return true;
    } catch (const std::exception& e) {
        OnError(SystemError, e.what(), 0);
        return false;
    }
}

void HttpRequestA::OnFinished() {
    m_task->State = TASK_STATE::Finished;
    Guarded("download", [&] { m_task->Handler->OnFinished(*m_task); });
    Close();
}

void HttpRequestA::Fail(int code, int64_t errorID) { OnError(code, WEB_REQ_CODE_DESC::GetCodeDesc(code), errorID); }
void HttpRequestA::FailInTransport() { OnError(m_webRequest->GetErrorCode(), m_webRequest->GetErrorDesc(), 0); }

void HttpRequestA::OnError(int code, const std::string& desc, int64_t errorID) {
    m_task->State = code == TaskCanceled ? TASK_STATE::Canceled : TASK_STATE::Error;
    Guarded("download", [&] { m_task->Handler->OnError(*m_task, code, desc + "@" + std::to_string(errorID)); });
    Close();
}

void HttpRequestA::Close() {
    if (m_webRequest) m_webRequest->Close();
    m_webRequest = nullptr;
    m_task = nullptr;
    m_bRunning = false;
    m_bRunning.notify_all();
    m_event();
}

}
