#pragma once
// The background downloader's own small HTTP client: a GET with a byte range, over a raw socket.
#include "framework/net/http/raw/DownloadTask.h"
#include "framework/net/http/raw/HttpSocket.h"

namespace Dravo::Base {

// What the head of an answer said.
struct HttpHeader {
    int64_t ResponseStatusCode = 0;
    std::string Location;
    bool IsGzip = false;
    std::string ContentType, Charset;
    int64_t ContentLength = 0;
    bool IsChunk = false;
    std::string Cookies;  // the whole lines
};

struct HttpUtil {
    static std::string BuildHeaders(const std::string& uri, const Task& task, const std::string& cookies);
    static void SetThisHeaders(std::string_view headText, HttpHeader& httpHeader);  // one line; throws Error for a blank one
    static bool IsNullOrWhiteSpace(std::string_view str);
};

// Scans the head of an answer out of a buffer that is filled piece by piece.
struct HeadScan {
    int offset = 0;    // how far it is scanned; as `length` once more bytes are wanted
    int lineEnds = 0;  // in a row

    // True when the head has ended: the buffer then begins with the body. Else it begins with the line that is incomplete.
    bool Scan(char* buffer, int& length, HttpHeader& header);
    static int Result(const HttpHeader& header);  // 0, or why the body can't be taken
};

// One download, blocking: a new object each time.
class HttpRequest {
public:
    HttpHeader HttpHeaders;
    int Timeout = 5;  // seconds, for each operation

    // Connects, asks and reads the answer's head into `buffer`, which stays in use until Close. 0: the body can be read; else
    // a WEB_REQ_CODE. Throws when the connection fails.
    int HttpDownload(Task& task, char* buffer, int bufferSize);
    int ReadData(char* buffer, int offset, int size);  // 0: the server has closed
    int GetResponseCode() const { return static_cast<int>(HttpHeaders.ResponseStatusCode); }
    int64_t GetContentLength() const { return HttpHeaders.ContentLength; }
    void Close();  // from any thread; what blocks here then ends at once

private:
    bool ParseHead();
    void SendHead();

    std::mutex opening;
    std::shared_ptr<WebRequest> m_webRequest;  // under `opening`, but for the thread that downloads
    bool m_bClosed = false;
    char* m_cache = nullptr;
    int m_nCacheSize = 0;
    int m_nCacheLength = 0;  // body bytes that came with the head
    Task* m_task = nullptr;
};

// One of several downloads that a thread keeps going at once. It reports to the task's handler, on the sockets' thread, and is
// used again after each download.
class HttpRequestA {
public:
    HttpHeader HttpHeaders;
    int Timeout = 5;

    // `free` is called whenever a download has ended; `stopped` says whether the owning thread is stopping.
    HttpRequestA(std::function<void()> free, std::function<bool()> stopped);
    ~HttpRequestA();  // ends a download in progress, which is reported

    void AsyncHttpDownload(Task& task);
    bool IsRunning() const { return m_bRunning; }
    int GetResponseCode() const { return static_cast<int>(HttpHeaders.ResponseStatusCode); }
    int64_t GetContentLength() const { return HttpHeaders.ContentLength; }

private:
    bool GoOn(int step);  // false: stopped, canceled or failed, and reported
    void ConnectCallback(int);
    void Send();
    void SendCallback(int sent);
    void Receive();
    void RecvCallback(int received);
    bool OnDataStream(const char* buffer, int len);
    void OnFinished();
    void Fail(int code, int64_t errorID);
    void FailInTransport();
    void OnError(int code, const std::string& desc, int64_t errorID);
    void Close();
    WebRequest::Completion Then(void (HttpRequestA::*step)(int), int number);

    std::recursive_mutex m_chain;                // held by each step, so that none outlives this
    std::string m_cache;                         // the request's head, the answer's head, then each piece of the body
    int m_nCacheLength = 0, m_nCacheOffset = 0;  // while sending: the head's length, and how much of it is out
    HeadScan m_scan;
    bool m_bHeadDone = false;
    std::atomic<bool> m_bRunning = false;
    std::shared_ptr<WebRequest> m_webRequest;
    Task* m_task = nullptr;
    std::function<void()> m_event;
    std::function<bool()> m_httpThreadA;
};

}
