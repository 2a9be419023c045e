#include "framework/util/SmartThreadPool.h"
#include "engine/data/jobs.h"

using namespace engine;

DESCRIBE(Dravo::Common::SmartThreadPool) {
    METHODS(QueueUserWorkItem, Abort)
    METHOD(New, [](int threadCount) { return std::make_shared<Dravo::Common::SmartThreadPool>(threadCount); })
}

namespace Dravo::Common {

SmartThreadPool::SmartThreadPool(int threadCount) : m_JobWorkerPool([](JobWorker& worker) { worker = {}; }, [](JobWorker& worker) { worker = {}; }) {
    for (int i = 0; i < threadCount; ++i) m_Threads.emplace_back([this] { Work(); });
}

void SmartThreadPool::QueueUserWorkItem(const WaitCallback& callBack, const Value& state) {
    REPLACEABLE(QueueUserWorkItem, callBack, state);
    {
        std::lock_guard lock(m_JobSyncRoot);
        auto worker = m_JobWorkerPool.Get();
        *worker = {callBack, state};
        m_JobQueue.push_back(std::move(worker));
    }
    wake.notify_one();
}

void SmartThreadPool::Work() {
    for (;;) {
        JobWorker job;
        {
            std::unique_lock lock(m_JobSyncRoot);
            wake.wait(lock, [&] { return *m_Abort || !m_JobQueue.empty(); });
            if (*m_Abort) return;
            auto worker = std::move(m_JobQueue.front());
            m_JobQueue.pop_front();
            job = *worker;
            m_JobWorkerPool.Release(std::move(worker));
        }
        auto run = [](const JobWorker& job) { Guarded("a job of the thread pool", [&] { job.job(job.parameter); }); };
        if (job.job.target && job.job.target->MainThreadOnly()) MainThread::Post([job = std::move(job), run, abort = m_Abort] { if (!*abort) run(job); });
        else run(job);
    }
}

void SmartThreadPool::Abort() {
    REPLACEABLE(Abort);
    Stop();
}
void SmartThreadPool::Stop() {
    {
        std::lock_guard lock(m_JobSyncRoot);
        *m_Abort = true;
        m_JobQueue.clear();
    }
    wake.notify_all();
    for (auto& thread : m_Threads) if (thread.joinable()) thread.join();
}

}
