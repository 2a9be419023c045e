#include "engine/data/jobs.h"
#include "engine/core/engine.h"
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace engine {

namespace {

// What has come back for the main thread. It is never destroyed: a worker may outlive the end of main.
struct Arrivals {
    std::mutex mutex;
    std::deque<std::function<void()>> posted;                  // one a frame
    std::vector<std::function<void()>> finished;               // all at once
    int run = 0;                                               // counts the engine's runs
};
Arrivals& arrivals = *new Arrivals;

void Deliver() {
    std::vector<std::function<void()>> now;
    {
        std::lock_guard lock(arrivals.mutex);
        now.swap(arrivals.finished);
        if (!arrivals.posted.empty()) {
            now.push_back(std::move(arrivals.posted.front()));
            arrivals.posted.pop_front();
        }
    }
    for (auto& action : now) Guarded("an action for the main thread", action);
}
void Forget() {
    std::deque<std::function<void()>> posted;                  // destroyed without the lock: they may hold anything
    std::vector<std::function<void()>> finished;
    std::lock_guard lock(arrivals.mutex);
    posted.swap(arrivals.posted);
    finished.swap(arrivals.finished);
    ++arrivals.run;
}
const AtStage deliver(Stage::Updated, Deliver), forget(Stage::Stopped, Forget);

struct Workers {
    std::mutex mutex;
    std::condition_variable wake;
    std::deque<std::function<void()>> queue;
    size_t idle = 0;

    void Add(std::function<void()> item) {
        std::lock_guard lock(mutex);
        queue.push_back(std::move(item));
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

void MainThread::Post(std::function<void()> action) {
    std::lock_guard lock(arrivals.mutex);
    arrivals.posted.push_back(std::move(action));
}

void Jobs::Run(std::function<void()> work, std::function<void()> then) {
    int run;
    {
        std::lock_guard lock(arrivals.mutex);
        run = arrivals.run;
    }
    workers.Add([work = std::move(work), then = std::move(then), run]() mutable {
        Guarded("a job", work);
        work = nullptr;
        if (!then) return;
        std::lock_guard lock(arrivals.mutex);
        if (run == arrivals.run) arrivals.finished.push_back(std::move(then));
    });
}

// ---- loops ---------------------------------------------------------------------------------------------------------------------

struct Jobs::Loop::State {
    const int count, batch;
    const std::function<void(int, int)> piece;
    State(int c, int b, std::function<void(int, int)> p) : count(c), batch(b), piece(std::move(p)) {}
    std::atomic<int> next{0}, done{0};
    std::mutex mutex;
    std::condition_variable all;

    void Work() {
        for (int begin; (begin = next.fetch_add(batch)) < count;) {
            int end = std::min(begin + batch, count);
            Guarded("a job", [&] { piece(begin, end); });
            if (done.fetch_add(end - begin) + end - begin < count) continue;
            std::lock_guard lock(mutex);
            all.notify_all();
        }
    }
};

bool Jobs::Loop::finished() const { return !state || state->done >= state->count; }
void Jobs::Loop::Wait() const {
    if (finished()) return;
    state->Work();
    std::unique_lock lock(state->mutex);
    state->all.wait(lock, [&] { return finished(); });
}

Jobs::Loop Jobs::ParallelFor(int count, int batch, std::function<void(int, int)> piece, int workerCount) {
    batch = std::max(batch, 1);
    Loop loop;
    loop.state = std::make_shared<Loop::State>(count, batch, std::move(piece));
    int pieces = count > 0 ? (count - 1) / batch + 1 : 0;
    if (workerCount <= 0) workerCount = int(std::max(1u, std::thread::hardware_concurrency()));
    for (int i = std::min(pieces, workerCount); i > 0; --i) workers.Add([state = loop.state] { state->Work(); });
    return loop;
}

}
