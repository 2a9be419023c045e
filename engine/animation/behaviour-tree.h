#pragma once
#include <memory>

namespace engine {

// The leaf of a behaviour tree that is at work: the method that it calls says how it ends. The layer has no trees of its own;
// whoever runs one names each task here for the time of its call.
struct BehaviourTask {
    enum class Status { Running, Succeeded, Failed };
    Status status = Status::Running;

    void Succeed() { status = Status::Succeeded; }
    void Fail() { status = Status::Failed; }

    static std::shared_ptr<BehaviourTask> current;  // none outside of a tree
};

}
