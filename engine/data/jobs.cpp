#include "engine/data/jobs.h"
#include "engine/core/engine.h"
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace engine {

DESCRIBE(Jobs::Handle) {
    VIEWS(finished)
    METHODS(Wait)
}

namespace {

// What has come back for the main thread. It is never destroyed: a worker may outlive the end of main.
struct Arrivals {
    std::mutex mutex;
    std::deque<std::function<void()>> posted;     // one a frame
    std::vector<std::function<void()>> finished;  // all at once
    std::vector<std::function<void()>> late;      // from work of a run that has ended: only destroyed, as objects may hang on them
    int run = 1;                                  // counts the engine's runs
};
Arrivals& arrivals = *new Arrivals;
thread_local int runOfWork = 0;  // in which the work at hand was started; 0: this is none

int CurrentRun() {
    std::lock_guard lock(arrivals.mutex);
    return runOfWork ? runOfWork : arrivals.run;
}
void Arrive(auto& at, std::function<void()> action) {
    std::lock_guard lock(arrivals.mutex);
    if (runOfWork && runOfWork != arrivals.run) arrivals.late.push_back(std::move(action));
    else at.push_back(std::move(action));
}

void Deliver() {
    std::vector<std::function<void()>> now, late;
    {
        std::lock_guard lock(arrivals.mutex);
        now.swap(arrivals.finished);
        late.swap(arrivals.late);
        if (!arrivals.posted.empty()) {
            now.push_back(std::move(arrivals.posted.front()));
            arrivals.posted.pop_front();
        }
    }
    for (auto& action : now) Guarded("an action for the main thread", action);
}
void Forget() {
    std::deque<std::function<void()>> posted;  // destroyed without the lock: they may hold anything
    std::vector<std::function<void()>> finished, late;
    std::lock_guard lock(arrivals.mutex);
    posted.swap(arrivals.posted);
    finished.swap(arrivals.finished);
    late.swap(arrivals.late);
    ++arrivals.run;
}
const AtStage deliver(Stage::Updated, Deliver), forget(Stage::Stopped, Forget);

struct Workers {
    std::mutex mutex;
    std::condition_variable wake;
    std::deque<std::function<void()>> queue;
    size_t idle = 0, helpers = 0;

    // Each gets a thread at once, as it may wait for anything.
    void Add(std::function<void()> item) {
        std::lock_guard lock(mutex);
        queue.push_front(std::move(item));
        Wake();
    }
    // A loop only needs processors: beyond their number its helpers wait for each other.
    void Help(std::function<void()> loop) {
        static const size_t processors = std::max(1u, std::thread::hardware_concurrency());
        std::lock_guard lock(mutex);
        queue.push_back([this, loop = std::move(loop)]() mutable {
            std::exchange(loop, nullptr)();
            std::lock_guard lock(mutex);
            --helpers;
        });
        if (++helpers <= processors) Wake();
    }
    void Wake() {
        if (queue.size() <= idle) wake.notify_one();
        else std::thread([this] { Work(); }).detach();
    }
    void Work() {
        std::unique_lock lock(mutex);
        for (;;) {
            if (queue.empty()) {
                ++idle;
                bool woken = wake.wait_for(lock, std::chrono::seconds(10), [&] { return !queue.empty(); });
                --idle;
                if (!woken) return;
            }
            auto item = std::move(queue.front());
            queue.pop_front();
            lock.unlock();
            item();
            item = nullptr;
            lock.lock();
        }
    }
};
Workers& workers = *new Workers;

}

void MainThread::Post(std::function<void()> action) { Arrive(arrivals.posted, std::move(action)); }

// ---- jobs ----------------------------------------------------------------------------------------------------------------------

// Whoever calls `Work` takes the pieces that nobody has taken yet.
struct Jobs::Handle::State {
    const int count, batch;
    const std::function<void(int, int)> piece;
    const std::vector<Handle> after;
    const int run = CurrentRun();
    std::atomic<int64_t> next = 0;
    std::atomic<int> done = 0;
    std::mutex mutex = {};
    std::condition_variable all = {};

    void Work() {
        for (const Handle& earlier : after) earlier.Wait();
        const int outer = std::exchange(runOfWork, run);
        for (int64_t begin; (begin = next.fetch_add(batch)) < count;) {
            const int size = int(std::min<int64_t>(batch, count - begin));
            Guarded("a job", [&] { piece(int(begin), int(begin) + size); });
            if (done.fetch_add(size) + size < count) continue;
            std::lock_guard lock(mutex);
            all.notify_all();
        }
        runOfWork = outer;
    }
};

bool Jobs::Handle::finished() const {
    return !state || (state->done >= state->count && std::ranges::all_of(state->after, &Handle::finished));
}

void Jobs::Handle::Wait() const {
    if (finished()) return;
    state->Work();
    std::unique_lock lock(state->mutex);
    state->all.wait(lock, [&] { return finished(); });
}

Jobs::Handle Jobs::ParallelFor(int count, int batch, std::function<void(int, int)> piece, int workerCount, Handle after) {
    batch = std::max(batch, 1);
    auto earlier = after.finished() ? std::vector<Handle>() : std::vector{after};
    const Handle loop{std::make_shared<Handle::State>(count, batch, std::move(piece), std::move(earlier))};
    const int pieces = count > 0 ? (count - 1) / batch + 1 : 0;
    if (workerCount <= 0) workerCount = int(std::max(1u, std::thread::hardware_concurrency()));
    for (int i = std::min(pieces, workerCount); i > 0; --i) workers.Help([state = loop.state] { state->Work(); });
    return loop;
}

Jobs::Handle Jobs::Combine(std::vector<Handle> all) { return {std::make_shared<Handle::State>(0, 1, nullptr, std::move(all))}; }

Jobs::Handle Jobs::Run(std::function<void()> work, std::function<void()> then) {
    const Handle job{std::make_shared<Handle::State>(1, 1, [work = std::move(work), then = std::move(then)](int, int) mutable {
        Guarded("a job", std::exchange(work, nullptr));
        if (then) Arrive(arrivals.finished, std::exchange(then, nullptr));
    })};
    workers.Add([state = job.state] { state->Work(); });
    return job;
}

void StopSignal::Give() const {
    std::lock_guard lock(state_->mutex);
    state_->given = true;
    state_->wake.notify_all();
}

bool StopSignal::GivenWithin(std::chrono::milliseconds time) const {
    std::unique_lock lock(state_->mutex);
    return state_->wake.wait_for(lock, time, [&] { return state_->given; });
}

}
