#include "minigames/host/luagames/ombrikel/JobHandleManger.h"

namespace tqombrikel {

JobHandleManger& JobHandleManger::Instance() {
    static JobHandleManger instance;
    return instance;
}

bool JobHandleManger::Holds(const IJobProxy* proxy) const { return std::ranges::count(mAllJobs, proxy, &Job::proxy) > 0; }

bool JobHandleManger::working() const {
    return std::ranges::any_of(mAllJobs, [](const Job& job) { return !job.handle.finished(); });
}

void JobHandleManger::ExecuteJob(IJobProxy* proxy) {
    if (!Holds(proxy)) mAllJobs.push_back({proxy, proxy->CreateJobHandle()});
}

void JobHandleManger::RemoveJob(IJobProxy* proxy) {
    auto job = std::ranges::find(mAllJobs, proxy, &Job::proxy);
    if (job == mAllJobs.end()) return;
    job->handle.Wait();
    mAllJobs.erase(job);
}

void JobHandleManger::CompleteJob(IJobProxy* proxy) {
    if (!Holds(proxy)) return;  // what was completed before it may have removed it
    RemoveJob(proxy);
    proxy->OnJobCompleted();
}

// On a driven clock each job is done within its frame: what happens must not depend on the machine.
void JobHandleManger::OnLateUpdate() {
    std::vector<IJobProxy*> removeList;
    for (auto& job : mAllJobs)
        if (job.handle.finished() || Time::driven() > 0) removeList.push_back(job.proxy);
    for (auto* proxy : removeList) CompleteJob(proxy);
}

void JobProxy::OnJobCompleted() {
    if (owner_.activeAndEnabled()) OnCompleteJobAction();
}

}
