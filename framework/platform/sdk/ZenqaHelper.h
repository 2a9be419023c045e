#pragma once
#include "engine/core/component.h"

#include <atomic>
#include <mutex>

namespace Zenqa {

// Carries the SDK's results from Java's threads to the main one: each frame all that have come, in their order.
class ZenqaHelper : public engine::Component {
public:
    using Task = std::function<void()>;

    static void CreateObject();              // unless there is one
    static void RunOnGameThread(Task task);  // from any thread; without a helper the task is dropped

    void Awake() override;
    void Update() override;
    void OnDisable() override;

private:
    static inline std::mutex lock;  // over the next two
    static inline ZenqaHelper* instance_ = nullptr;
    static inline std::vector<Task> tasks_;
    static inline std::atomic<bool> hasTasks_ = false;
    std::vector<Task> localTasks_;
};

}
