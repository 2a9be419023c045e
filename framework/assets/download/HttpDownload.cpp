#include "framework/assets/download/HttpDownload.h"

#include "engine/core/log.h"
#include "framework/core/Config.h"
#include "framework/net/http/raw/HttpRequest.h"
#include "framework/util/StringEx.h"

#include <exception>

namespace Dravo::Base {

namespace {

constexpr size_t BufferSize = 102400;

void Fail(Task& task, int code, const std::string& text) {
    task.State = code == WEB_REQ_CODE::TaskCanceled ? TASK_STATE::Canceled : TASK_STATE::Error;
    task.Handler->OnError(task, code, text);
}

void Fail(Task& task, int code) { Fail(task, code, WEB_REQ_CODE_DESC::GetCodeDesc(code)); }

}

void AutoResetEvent::Set() {
    std::lock_guard hold(lock);
    signalled = true;
    wake.notify_one();
}

void AutoResetEvent::Wait() {
    std::unique_lock hold(lock);
    wake.wait(hold, [&] { return signalled; });
    signalled = false;
}

// ---- five blocking threads ------------------------------------------------------------------------------------------

void HttpThread::Start(HttpDownload& mgr) {
    m_Stop = false;
    if (!m_threadLst.empty()) return;
    for (int i = 0; i < m_threadNum; ++i) m_threadLst.emplace_back([this, &mgr, i] { Run(mgr, i); });
}

void HttpThread::Stop() {
    {
        std::lock_guard hold(requests);
        m_Stop = true;
        for (HttpRequest* request : current)
            if (request) request->Close();
    }
    m_autoResetEvent.Set();
    for (std::thread& thread : m_threadLst) thread.join();
    m_threadLst.clear();
}

bool HttpThread::IsRunning() const { return !m_threadLst.empty(); }

void HttpThread::Run(HttpDownload& mgr, int number) {
    std::vector<char> buffer(BufferSize), bufferCache(BufferSize);
    while (!m_Stop) {
        m_autoResetEvent.Wait();
        while (auto task = mgr.GetTask()) {
            // Several tasks may have come with one signal, or while all threads were busy.
            m_autoResetEvent.Set();
            try {
                Do(*task, number, buffer, bufferCache);
            } catch (const std::exception& error) {
                engine::LogError(
                    engine::Format("Run, task.Url:{}, task.Length:{}, task.ID:{} {}", task->Url, task->Length, task->ID, error.what()));
                engine::Guarded("OnError", [&] { Fail(*task, WEB_REQ_CODE::Exception, error.what()); });
            }
            if (m_Stop) break;
        }
    }
    m_autoResetEvent.Set();  // the next thread is to end as well
}

bool HttpThread::Do(Task& task, int number, std::vector<char>& buffer, std::vector<char>& bufferCache) {
    HttpRequest request;
    struct Current {
        HttpThread& group;
        int number;
        Current(HttpThread& group, int number, HttpRequest& request) : group(group), number(number) { Set(&request); }
        ~Current() { Set(nullptr); }
        void Set(HttpRequest* request) {
            std::lock_guard hold(group.requests);
            group.current[number] = request;
        }
    } current(*this, number, request);

    if (m_Stop) {
        Fail(task, WEB_REQ_CODE::ThreadStop);
        return false;
    }
    bool answered = true;
    try {
        const int result = request.HttpDownload(task, bufferCache.data(), int(bufferCache.size()));
        answered = result == WEB_REQ_CODE::Success;
        if (answered) Transfer(task, request, buffer);
        else if (result != WEB_REQ_CODE::HttpError) Fail(task, result);
        else Fail(task, result, WEB_REQ_CODE_DESC::GetCodeDesc(result) + ":" + std::to_string(request.GetResponseCode()));
    } catch (const std::exception& error) {
        Fail(task, m_Stop ? WEB_REQ_CODE::ThreadStop : WEB_REQ_CODE::Exception, error.what());
    }
    request.Close();
    return answered;
}

void HttpThread::Transfer(Task& task, HttpRequest& request, std::vector<char>& buffer) {
    task.Size = request.GetContentLength();
    if (request.GetResponseCode() == 200) task.StartPos = 0;  // a server without ranges sends the whole file
    while (task.Length < task.Size) {
        if (m_Stop) return Fail(task, WEB_REQ_CODE::ThreadStop);
        const int got = request.ReadData(buffer.data(), 0, int(buffer.size()));
        if (task.State == TASK_STATE::Canceling) return Fail(task, WEB_REQ_CODE::TaskCanceled);
        if (got <= 0) return Fail(task, m_Stop ? WEB_REQ_CODE::ThreadStop : WEB_REQ_CODE::Exception);
        task.Length += got;
        task.Handler->OnDataStream(task, buffer.data(), got);
    }
    task.State = TASK_STATE::Finished;
    task.Handler->OnFinished(task);
}

// ---- one thread for five requests -----------------------------------------------------------------------------------

void HttpThreadA::Start(HttpDownload& mgr) {
    m_Stop = false;
    if (!m_thread.joinable()) m_thread = std::thread([this, &mgr] { Run(mgr); });
}

void HttpThreadA::Stop() {
    m_Stop = true;
    SetEvent();
    if (m_thread.joinable()) m_thread.join();
}

void HttpThreadA::Signal(int event) {
    std::lock_guard hold(lock);
    signalled[event] = true;
    wake.notify_one();
}

void HttpThreadA::Run(HttpDownload& mgr) {
    std::shared_ptr<Task> tasks[m_nAsyncNum];
    std::vector<std::unique_ptr<HttpRequestA>> requests;  // each ends its transfer when it goes
    for (int i = 0; i < m_nAsyncNum; ++i)
        requests.push_back(std::make_unique<HttpRequestA>([this, i] { Signal(i + 1); }, [this] { return IsStoped(); }));

    while (!m_Stop) {
        {
            std::unique_lock hold(lock);
            wake.wait(hold, [&] { return std::find(std::begin(signalled), std::end(signalled), true) != std::end(signalled); });
            std::fill(std::begin(signalled), std::end(signalled), false);
        }
        for (int i = 0; i < m_nAsyncNum && !m_Stop; ++i) {
            if (requests[i]->IsRunning()) continue;
            tasks[i] = mgr.GetTask();
            if (!tasks[i]) break;
            requests[i]->AsyncHttpDownload(*tasks[i]);
        }
    }
}

// ---- the queue ------------------------------------------------------------------------------------------------------

HttpDownload::HttpDownload(bool bAsync) {
    if (bAsync) m_ThreadMgr = std::make_unique<HttpThreadA>();
    else m_ThreadMgr = std::make_unique<HttpThread>();
    m_ThreadMgr->Start(*this);
}

std::shared_ptr<Task> HttpDownload::ReqTask(const std::string& url, const std::string& path, DownloadHandler& handler, int64_t startPos,
                                            int64_t endPos) {
    auto task = std::make_shared<Task>();
    task->ID = ++m_ID;
    task->Url = url;
    task->Path = path;
    task->StartPos = startPos;
    task->EndPos = endPos;
    task->Handler = &handler;
    return task;
}

uint32_t HttpDownload::Request(const std::string& url, const std::string& path, DownloadHandler& handler, int64_t startPos,
                               int64_t endPos) {
    PrintReq("Request", url);
    auto task = ReqTask(url, path, handler, startPos, endPos);
    Queue(task);
    return task->ID;
}

uint32_t HttpDownload::Request(const std::shared_ptr<Task>& task) {
    PrintReq("RequestTask", task->Url);
    Queue(task);
    return task->ID;
}

void HttpDownload::Queue(const std::shared_ptr<Task>& task) {
    {
        std::lock_guard hold(m_dictLocker);
        m_task[task->ID] = task;
        m_lst.push_back(task->ID);
    }
    m_ThreadMgr->SetEvent();
}

std::shared_ptr<Task> HttpDownload::GetTask() {
    std::lock_guard hold(m_dictLocker);
    while (!m_lst.empty()) {
        auto task = m_task.extract(m_lst.front());
        m_lst.pop_front();
        if (task) return task.mapped();
    }
    return nullptr;
}

void HttpDownload::CancelRequest(uint32_t id) {
    std::lock_guard hold(m_dictLocker);
    auto task = m_task.find(id);
    if (task != m_task.end() && task->second->State <= TASK_STATE::Downloading) task->second->State = TASK_STATE::Canceling;
}

void HttpDownload::RemoveTask(uint32_t id) {
    std::lock_guard hold(m_dictLocker);
    m_task.erase(id);
}

void HttpDownload::PrintReq(const char* mark, const std::string& url) {
    if (Config::EnableHttpDownloadLog) StringEx::PrintError(mark, url);
}

namespace {

std::mutex instanceLock;
std::shared_ptr<HttpDownload> instance;

}

std::shared_ptr<HttpDownload> DownloadMgr::Instance() {
    std::lock_guard hold(instanceLock);
    if (!instance) instance = std::make_shared<HttpDownload>(false);
    return instance;
}

void DownloadMgr::Dispose() {
    std::unique_lock hold(instanceLock);
    auto ended = std::exchange(instance, nullptr);
    hold.unlock();
    if (ended) ended->Dispose();
}

}
