#include "minigames/host/luagames/ombrikel/JobHandleManger.h"

namespace tqombrikel {

JobHandleManger& JobHandleManger::Instance() {
    static JobHandleManger instance;
    return instance;
}

bool JobHandleManger::InFlight(const IJobProxy* proxy) const {
    return std::any_of(mAllJobs.begin(), mAllJobs.end(), [&](auto& j) { return j.first == proxy; });
}
bool JobHandleManger::Finished(const IJobProxy* proxy) const {
    return std::none_of(mAllJobs.begin(), mAllJobs.end(), [&](auto& j) { return j.first == proxy && !j.second.finished(); });
}
void JobHandleManger::ExecuteJob(IJobProxy* proxy) {
    if (!InFlight(proxy)) mAllJobs.emplace_back(proxy, proxy->CreateJobHandle());
}

bool JobHandleManger::Take(IJobProxy* proxy) {
    auto i = std::find_if(mAllJobs.begin(), mAllJobs.end(), [&](auto& j) { return j.first == proxy; });
    if (i == mAllJobs.end()) return false;
    auto handle = i->second;
    mAllJobs.erase(i);
    handle.Wait();
    return true;
}
void JobHandleManger::RemoveJob(IJobProxy* proxy) { Take(proxy); }
void JobHandleManger::CompleteJob(IJobProxy* proxy) { if (Take(proxy)) proxy->OnJobCompleted(); }

void JobHandleManger::OnLateUpdate() {
    std::vector<IJobProxy*> finished;
    for (auto& [proxy, handle] : mAllJobs) if (handle.finished()) finished.push_back(proxy);
    for (auto* proxy : finished) if (InFlight(proxy)) CompleteJob(proxy);          // one may have removed the next
}

}
