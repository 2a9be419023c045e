#pragma once

#include "framework/net/http/raw/DownloadTask.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace Dravo::Base {

class HttpDownload;
class HttpRequest;
class HttpRequestA;

// The threads that serve a download queue.
class IHttpThread {
public:
    virtual ~IHttpThread() = default;
    virtual void Start(HttpDownload& mgr) = 0;
    virtual void Stop() = 0;  // ends the transfers and waits for the threads
    virtual bool IsRunning() const = 0;
    virtual void SetEvent() = 0;  // there is work
};

// Wakes one waiting thread for each Set; a Set that finds nobody waiting is kept, but only one.
class AutoResetEvent {
public:
    void Set();
    void Wait();

private:
    std::mutex lock;
    std::condition_variable wake;
    bool signalled = true;
};

// Five threads with one blocking request each.
class HttpThread : public IHttpThread {
public:
    static constexpr int m_threadNum = 5;
    ~HttpThread() override { Stop(); }
    void Start(HttpDownload& mgr) override;
    void Stop() override;
    bool IsRunning() const override;
    void SetEvent() override { m_autoResetEvent.Set(); }

private:
    void Run(HttpDownload& mgr, int number);
    bool Do(Task& task, int number, std::vector<char>& buffer, std::vector<char>& bufferCache);
    void Transfer(Task& task, HttpRequest& request, std::vector<char>& buffer);

    AutoResetEvent m_autoResetEvent;
    std::vector<std::thread> m_threadLst;
    std::atomic<bool> m_Stop = false;
    std::mutex requests;                     // around `current`
    HttpRequest* current[m_threadNum] = {};  // so that Stop can close the connections that the threads wait for
};

// One thread with five requests that report back by themselves.
class HttpThreadA : public IHttpThread {
public:
    static constexpr int m_nAsyncNum = 5;
    ~HttpThreadA() override { Stop(); }
    void Start(HttpDownload& mgr) override;
    void Stop() override;
    bool IsRunning() const override { return m_thread.joinable(); }
    void SetEvent() override { Signal(0); }
    bool IsStoped() const { return m_Stop; }

private:
    void Run(HttpDownload& mgr);
    void Signal(int event);  // 0: there is work; else that request is free

    std::thread m_thread;
    std::atomic<bool> m_Stop = false;
    std::mutex lock;
    std::condition_variable wake;
    bool signalled[m_nAsyncNum + 1] = {true};
};

// The queue. Tasks are handed out in the order in which they came.
class HttpDownload {
public:
    explicit HttpDownload(bool bAsync);
    ~HttpDownload() { Dispose(); }

    std::shared_ptr<Task> ReqTask(const std::string& url, const std::string& path, DownloadHandler& handler, int64_t startPos,
                                  int64_t endPos);
    uint32_t Request(const std::string& url, const std::string& path, DownloadHandler& handler, int64_t startPos, int64_t endPos);
    uint32_t Request(const std::shared_ptr<Task>& task);
    std::shared_ptr<Task> GetTask();  // the oldest waiting one
    void CancelRequest(uint32_t id);
    void RemoveTask(uint32_t id);
    void Dispose() { m_ThreadMgr->Stop(); }

private:
    void Queue(const std::shared_ptr<Task>& task);
    static void PrintReq(const char* mark, const std::string& url);

    std::mutex m_dictLocker;
    std::map<uint32_t, std::shared_ptr<Task>> m_task;  // by id, which grows from task to task
    std::deque<uint32_t> m_lst;
    std::atomic<uint32_t> m_ID = 0;
    std::unique_ptr<IHttpThread> m_ThreadMgr;
};

// The framework's one queue, made on first use.
class DownloadMgr {
public:
    static std::shared_ptr<HttpDownload> Instance();
    static void Dispose();  // the next use makes a new one
};

}
