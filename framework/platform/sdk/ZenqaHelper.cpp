/*
 * Queues tasks from any thread under a lock and runs them in Update, in batches. It accepts them
 * only between CreateObject and OnDisable.
 */
#include "framework/platform/sdk/ZenqaHelper.h"

#include "engine/core/scene.h"

DESCRIBE(Zenqa::ZenqaHelper, engine::Component) {
    METHODS(CreateObject)
    METHOD(RunOnGameThread, [](engine::Callback<void()> task) {
        if (task) Self::RunOnGameThread(task);
    })
}

namespace Zenqa {
using namespace engine;

void ZenqaHelper::CreateObject() {
    if (instance_) return;
    const auto helper = engine::CreateObject("ZenqaHelper")->AddComponent<ZenqaHelper>();
    std::lock_guard hold(lock);
    instance_ = helper.get();
}

void ZenqaHelper::RunOnGameThread(Task task) {
    if (!task) return;
    std::lock_guard hold(lock);
    if (!instance_) return;
    tasks_.push_back(std::move(task));
    hasTasks_.store(true, std::memory_order_relaxed);
}

void ZenqaHelper::Awake() { KeepAcrossScenes(object); }

void ZenqaHelper::Update() {
    if (!hasTasks_.load(std::memory_order_relaxed)) return;
    {
        std::lock_guard hold(lock);
        // The lock covers just the swap, so a task may call RunOnGameThread itself without a
        // deadlock; what it queues waits for the next Update.
        localTasks_.swap(tasks_);
        hasTasks_ = false;
    }
    for (auto& task : localTasks_) {
        try {
            task();
        } catch (const std::exception& e) {
            LogWarning(Format("Failed to invoke callback: {}", e.what()));
        }
    }
    localTasks_.clear();
}

void ZenqaHelper::OnDisable() {
    std::lock_guard hold(lock);
    // Another helper's end must not clear the queue of the registered one.
    if (instance_ != this) return;
    instance_ = nullptr;
    tasks_.clear();
}

}
