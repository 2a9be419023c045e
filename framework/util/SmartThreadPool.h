#pragma once
#include "engine/core/describe.h"
#include "framework/util/ClassPool.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace Dravo::Common {
using namespace engine;

// A fixed number of threads that run jobs in the order of queueing. Jobs of scripts run on the main thread, one a frame, since
// only that one may enter them.
class SmartThreadPool : public std::enable_shared_from_this<SmartThreadPool> {
public:
    using WaitCallback = Callback<void(Value)>;

    explicit SmartThreadPool(int threadCount);
    ~SmartThreadPool() { Stop(); }
    void QueueUserWorkItem(const WaitCallback& callBack, const Value& state);
    void Abort();  // drops what waits, and waits for what runs; never from a job

private:
    struct JobWorker {
        WaitCallback job;
        Value parameter;
        void Run() const;
    };
    void Work();
    void Stop();

    std::mutex joining;  // several threads may abort at once
    std::vector<std::thread> m_Threads;
    std::deque<std::shared_ptr<JobWorker>> m_JobQueue;
    ClassPool<JobWorker> m_JobWorkerPool;
    std::mutex m_JobSyncRoot;
    std::condition_variable wake;
    std::shared_ptr<std::atomic<bool>> m_Abort = std::make_shared<std::atomic<bool>>(false);  // script jobs may outlive the pool
};

}
