#include "framework/platform/services/PushService.h"

#include "engine/core/engine.h"
#include "engine/data/text.h"
#include "framework/platform/KeptCallback.h"

DESCRIBE(CloudService::Dependencies) { VALUES(Available, Disabled, Missing, Outdated) }
DESCRIBE(CloudService::Ending) { VALUES(Completed, Cancelled, Faulted) }
DESCRIBE(CloudService::FetchStatus) { VALUES(Success, Failure, Pending) }
DESCRIBE(CloudService::FailureReason) { VALUES(Invalid, Throttled, Error) }
DESCRIBE(CloudService::FetchInfo) { FIELDS(LastFetchStatus, LastFetchFailureReason, ThrottledEndTime) }
DESCRIBE(CloudService::Settings) { FIELDS(FetchTimeoutInMilliseconds, MinimumFetchIntervalInMilliseconds) }
DESCRIBE(com::firebase::sdk::FirebaseAndroid) { METHODS(Init, LogEvent, GetToken) }
DESCRIBE(com::firebase::sdk::Firebase::Task) { FIELDS(IsCompleted) }
DESCRIBE(com::firebase::sdk::Firebase, com::firebase::sdk::FirebaseAndroid) {
    VIEWS(RemoteKeys, RemoteDefaultCacheExpiration, RemoteInfo, RemoteSettings)
    METHODS(GetToken, GetRemoteValue, CheckDependenciesAsync, FetchDataAsync)
}
DESCRIBE(Dravo::Script::FirebaseLuaBridge) {
    STATICS(HandleTokenReceived, HandleMessageReceived, HandleStart)
    METHODS(RegisterTokenHandler, RegisterMessageHandler, OnTokenReceived, OnMessageReceived, Start)
}

namespace com::firebase::sdk {
using namespace engine;

static const AtStage pushEnds(Stage::Stopped, [] {
    using Relay = Dravo::Script::FirebaseLuaBridge;
    FirebaseAndroid::java.Forget();
    Relay::HandleTokenReceived.Clear();
    Relay::HandleMessageReceived.Clear();
    Relay::HandleStart.Clear();
});

List<std::string> Firebase::RemoteKeys() {
    List<std::string> keys;
    for (auto& [key, value] : CloudService::current->values()) keys.Add(key);
    return keys;
}

void Firebase::CheckDependenciesAsync(Callback<void()> callback) {
    auto checked = [callback](CloudService::Dependencies status) {
        LogWarning("CheckDependenciesAsync ContinueWithOnMainThread:ended");
        if (status != CloudService::Dependencies::Available)
            return LogError(Format("Not all dependencies could be resolved: {}", EnumName(status)));
        CloudService::current->CollectCrashReports();
        callback.Try();
    };
    try {
        CloudService::current->CheckDependencies(Zenqa::ToMainThread<CloudService::Dependencies>(checked));
        CloudService::current->LogInDetail();
        LogWarning("CheckDependenciesAsync:started");
    } catch (const std::exception& e) {
        LogError(Format("CheckDependenciesAsync Exception:{}", e.what()));
    }
}

static bool FetchSucceeded(const CloudService::FetchInfo& info) {
    if (info.LastFetchStatus == CloudService::FetchStatus::Success) return true;
    if (info.LastFetchStatus == CloudService::FetchStatus::Pending) LogError("The latest fetch is still pending");
    else if (info.LastFetchFailureReason == CloudService::FailureReason::Error) LogError("The fetch failed for an unknown reason");
    else if (info.LastFetchFailureReason == CloudService::FailureReason::Throttled)
        LogError("Fetching is throttled until " + Date::Local(info.ThrottledEndTime).Text());
    return false;
}

std::shared_ptr<Firebase::Task> Firebase::FetchDataAsync(Callback<void()> completedCallback) {
    LogInfo("Fetching data");
    const auto task = std::make_shared<Task>();
    auto fetched = [=](CloudService::Ending ending) {
        task->IsCompleted = true;
        LogInfo(Format("Fetch: {}", EnumName(ending)));
        CloudService::current->Activate();
        const auto info = RemoteInfo();
        LogInfo(Format("Last fetch status: {}; activation started", EnumName(info.LastFetchStatus)));
        if (FetchSucceeded(info)) completedCallback.Try();
    };
    CloudService::current->Fetch(0, Zenqa::ToMainThread<CloudService::Ending>(fetched));
    return task;
}

}

namespace Dravo::Script {

void FirebaseLuaBridge::RegisterTokenHandler(OnTokenReceivedHandler handler) {
    REPLACEABLE_STATIC(RegisterTokenHandler, handler);
    HandleTokenReceived.Add(handler);
}
void FirebaseLuaBridge::RegisterMessageHandler(OnMessageReceivedHandler handler) {
    REPLACEABLE_STATIC(RegisterMessageHandler, handler);
    HandleMessageReceived.Add(handler);
}
void FirebaseLuaBridge::OnTokenReceived(Text token) {
    REPLACEABLE_STATIC(OnTokenReceived, token);
    HandleTokenReceived(token);
}
void FirebaseLuaBridge::OnMessageReceived(Text title, Text body, Text from, Text link, Text data) {
    REPLACEABLE_STATIC(OnMessageReceived, title, body, from, link, data);
    HandleMessageReceived(title, body, from, link, data);
}
void FirebaseLuaBridge::Start() {
    REPLACEABLE_STATIC(Start);
    HandleStart();
}

}
