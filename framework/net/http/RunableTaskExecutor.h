#pragma once

#include "engine/core/scene.h"

#include <list>

namespace Dravo::Base {
using namespace engine;

// Work in pieces for the task executor.
class IRunnableTask {
public:
    virtual ~IRunnableTask() = default;
    virtual Routine OnExcute() = 0;
};

// The first line of an OnExcute that is no routine itself but makes one, which holds the task from the start.
#define REPLACEABLE_TASK()                                                                      \
    ENGINE_SLOT(std::shared_ptr<engine::Routine>, ENGINE_COMMA decltype(shared_from_this()), ); \
    if (auto self_ = shared_from_this(); slot_.filled())                                        \
    return RunReplacement(engine::CallReplacement<std::shared_ptr<engine::Routine>>(slot_, self_))
inline Routine RunReplacement(std::shared_ptr<Routine> other) {
    if (other) co_await std::move(*other);
}
template<class T> std::shared_ptr<Routine> SharedTask(const std::shared_ptr<T>& task) {
    return std::make_shared<Routine>(task->OnExcute());
}

class IRunnableTaskExecutor {
public:
    virtual ~IRunnableTaskExecutor() = default;
    virtual void AddTask(IRunnableTask& task) = 0;
    virtual void SetMaxConcurrent(int v) = 0;
};

// Moves the queued routines on in turn, each by one step, and only so many a frame. What a routine waits for isn't looked at.
class RunableTaskExecutor : public Component, public IRunnableTaskExecutor {
public:
    static Ref<RunableTaskExecutor> instance();  // made on first use
    static void Initialize();

    int mConcurrentCount = 10;  // steps a frame

    void AddTask(IRunnableTask& task) override;  // its first step comes in a later pass
    void SetMaxConcurrent(int v) override;
    void Awake() override;
    void Update() override;
    void OnDestroy() override { ieContainer.clear(); }  // the routines may hold this object

private:
    static Ref<RunableTaskExecutor> _instance;
    std::list<SteppedRoutine> ieContainer;
    std::list<SteppedRoutine>::iterator curNode = ieContainer.end();  // the next one
};

}
