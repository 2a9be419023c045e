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
    void ExecuteJob(IJobProxy* proxy);             // nothing while it is registered
    void RemoveJob(IJobProxy* proxy);              // waits for it and drops what it found
    void CompleteJob(IJobProxy* proxy);            // waits for it and hands over what it found
    bool InFlight(const IJobProxy* proxy) const;
    bool Finished(const IJobProxy* proxy) const;   // also when it isn't registered
    void OnLateUpdate();                           // hands over what has finished

private:
    bool Take(IJobProxy* proxy);
    std::vector<std::pair<IJobProxy*, JobHandle>> mAllJobs;
};

}
