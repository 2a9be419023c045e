#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace Dravo::Base {

struct Task;

enum class TASK_STATE { Ready, Downloading, Finished, Canceling, Canceled, Error };

// Takes what a download brings. All three are called on a download thread; one task is only ever served by one thread.
class DownloadHandler {
public:
    virtual ~DownloadHandler() = default;
    virtual void OnDataStream(Task& task, const char* data, int length) = 0;
    virtual void OnFinished(Task& task) = 0;
    virtual void OnError(Task& task, int errorcode, const std::string& errordesc) = 0;
};

// One file, or a part of it, to fetch.
struct Task {
    uint32_t ID = 0;
    std::string Url;
    std::string Path;      // kept for the caller
    int64_t Size = 0;      // length of the answer's body, once its head has been read
    int64_t Length = 0;    // how much of it has arrived
    int64_t StartPos = 0;  // the first byte wanted
    int64_t EndPos = -1;   // the last one; below `StartPos`: to the end of the file
    DownloadHandler* Handler = nullptr;
    std::atomic<TASK_STATE> State = TASK_STATE::Ready;

    // Unless it has been canceled between the queue and here.
    void Begin() {
        TASK_STATE ready = TASK_STATE::Ready;
        State.compare_exchange_strong(ready, TASK_STATE::Downloading);
    }
};

}
