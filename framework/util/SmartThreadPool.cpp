/*
 * Runs queued jobs on a set of worker threads, or passes them to the main thread where their
 * target demands it. m_JobSyncRoot guards the queue and the pool of job holders. Stop raises the
 * abort flag, empties the queue, wakes the workers and joins them.
 */
#include "framework/util/SmartThreadPool.h"
#include "engine/data/jobs.h"
#include "engine/math/usable.h"

using namespace engine;

DESCRIBE(Dravo::Common::SmartThreadPool) {
    METHODS(QueueUserWorkItem, Abort)
    METHOD(New, [](int threadCount) { return std::make_shared<Dravo::Common::SmartThreadPool>(threadCount); })
}

namespace Dravo::Common {

SmartThreadPool::SmartThreadPool(int threadCount) : m_JobWorkerPool({}, [](JobWorker& worker) { worker = {}; }) {
    // The threads start in the body, once the members that Work uses exist.
    for (int i = 0; i < Bounded(threadCount, 256); ++i) m_Threads.emplace_back([this] { Work(); });
}

void SmartThreadPool::QueueUserWorkItem(const WaitCallback& callBack, const Value& state) {
    REPLACEABLE(QueueUserWorkItem, callBack, state);
    {
        std::lock_guard lock(m_JobSyncRoot);
        // After an abort, new jobs are dropped silently.
        if (*m_Abort) return;
        auto worker = m_JobWorkerPool.Get();
        *worker = {callBack, state};
        m_JobQueue.push_back(std::move(worker));
    }
    wake.notify_one();
}

void SmartThreadPool::JobWorker::Run() const {
    Guarded("a job of the thread pool", [&] { job(parameter); });
}

void SmartThreadPool::Work() {
    for (;;) {
        std::unique_lock lock(m_JobSyncRoot);
        wake.wait(lock, [&] { return *m_Abort || !m_JobQueue.empty(); });
        if (*m_Abort) return;
        // The job is moved out before its holder goes back to the pool for reuse.
        JobWorker next = std::move(*m_JobQueue.front());
        m_JobWorkerPool.Release(std::move(m_JobQueue.front()));
        m_JobQueue.pop_front();
        if (next.job && next.job.target->MainThreadOnly()) {  // handed over under the lock, so that they keep their order
            // The flag is read again when the job's turn comes, so an abort also stops jobs
            // already posted.
            MainThread::Post([next = std::move(next), aborted = m_Abort] {
                if (!*aborted) next.Run();
            });
            continue;
        }
        // Released first, so that other workers can go on and the job itself may queue more.
        lock.unlock();
        next.Run();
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
    std::lock_guard lock(joining);
    // A second caller waits for the lock, then finds an empty list, so no thread is joined twice.
    for (auto& thread : std::exchange(m_Threads, {})) thread.join();
}

}
