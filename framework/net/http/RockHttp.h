#pragma once
#include "framework/net/http/CCallbackResponse.h"
#include "framework/net/http/RunableTaskExecutor.h"

#include <map>

namespace Dravo::Base {

// One answer for each of several keys, whichever of its addresses gives it first. Every address is asked in two ways, and
// again and again until all keys have an answer and `callback` leaves `finish` as it is.
//
//     auto fetch = std::make_shared<RockHttp>();
//     fetch->callback = [](std::shared_ptr<RockHttp> done) { Use(done->Cache().at("update")->text()); };
//     fetch->SetUrls("update", addresses);
//     fetch->Start();
class RockHttp : public IRunnableTask, public std::enable_shared_from_this<RockHttp> {
public:
    using Answers = std::map<std::string, SharedRef<CCallbackResponse>>;

    int timeout = -1;  // seconds for each request, below 0: its kind's own
    bool finish = true;
    int failures = 0;  // requests so far that failed, or whose answer wasn't enough
    Callback<void(std::shared_ptr<RockHttp>)> callback;

    void SetUrls(const std::string& key, const List<std::string>& urls);
    void Start();
    const Answers& Cache() const { return _cache; }  // none where the answer is still to come
    bool CheckFinish();
    void Send(const std::shared_ptr<CCallbackResponse>& pHandler);
    Routine OnExcute() override;

private:
    friend struct engine::Description<RockHttp>;
    static Routine Run(std::shared_ptr<RockHttp> self);
    void Answered(const std::shared_ptr<CCallbackResponse>& handler, bool success);

    Answers _cache;
    List<std::shared_ptr<CCallbackResponse>> sendlist;  // the oldest first
};

}
