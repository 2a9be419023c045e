#pragma once
#include "engine/core/engine.h"
#include "engine/data/jobs.h"

namespace tqombrikel {
using namespace engine;
using JobHandle = Jobs::Handle;

// The crowd battle's jobs in flight: started in a frame, completed after its updates or a later frame's.
class JobHandleManger {
public:
    class IJobProxy {
    public:
        virtual ~IJobProxy() = default;
        virtual JobHandle CreateJobHandle() = 0;
        virtual void OnJobCompleted() = 0;
    };

    static JobHandleManger& Instance();
    void ExecuteJob(IJobProxy* proxy);   // nothing while it is registered
    void RemoveJob(IJobProxy* proxy);    // waits for it and drops what it found
    void CompleteJob(IJobProxy* proxy);  // waits for it and hands over what it found
    void OnLateUpdate();                 // completes what has finished
    bool Holds(const IJobProxy* proxy) const;
    bool working() const;  // some job hasn't finished

private:
    struct Job {
        IJobProxy* proxy;
        JobHandle handle;
    };
    std::vector<Job> mAllJobs;
};

// One job of a component, which must dispose of it in OnDestroy. What it finds while the component is switched off is dropped.
class JobProxy final : public JobHandleManger::IJobProxy {
public:
    JobProxy(Component& owner, std::function<JobHandle()> start, std::function<void()> takeResults)
        : owner_(owner), start_(std::move(start)), OnCompleteJobAction(std::move(takeResults)) {}

    void CreateJob() { JobHandleManger::Instance().ExecuteJob(this); }
    void OnCompleteJob() { JobHandleManger::Instance().CompleteJob(this); }
    void DisposeData() { JobHandleManger::Instance().RemoveJob(this); }
    bool inFlight() const { return JobHandleManger::Instance().Holds(this); }

private:
    JobHandle CreateJobHandle() override { return start_(); }
    void OnJobCompleted() override;

    Component& owner_;
    std::function<JobHandle()> start_;
    std::function<void()> OnCompleteJobAction;
};

}
