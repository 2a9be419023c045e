#pragma once
#include "framework/platform/services/JavaFacade.h"

// The client library of the cloud service for push messages, analytics and remote configuration. It may answer on any thread.
class CloudService {
public:
    enum class Dependencies { Available, Disabled, Missing, Outdated };
    enum class Ending { Completed, Cancelled, Faulted };
    enum class FetchStatus { Success, Failure, Pending };
    enum class FailureReason { Invalid, Throttled, Error };
    struct FetchInfo {
        FetchStatus LastFetchStatus = FetchStatus::Pending;
        FailureReason LastFetchFailureReason = FailureReason::Invalid;
        int64_t ThrottledEndTime = 0;  // milliseconds since 1970
    };
    struct Settings {
        int64_t FetchTimeoutInMilliseconds = 0, MinimumFetchIntervalInMilliseconds = 0;
    };
    static inline std::shared_ptr<CloudService> current;

    virtual ~CloudService() = default;
    virtual void CheckDependencies(std::function<void(Dependencies)> done) = 0;  // and mends them where it can
    virtual void LogInDetail() = 0;
    virtual void CollectCrashReports() = 0;
    virtual void LogEvent(const std::string& name, const std::string& parameter, std::variant<int, double> value) = 0;

    virtual void Fetch(double cacheSeconds, std::function<void(Ending)> done) = 0;
    virtual void Activate() = 0;  // what was fetched
    virtual std::map<std::string, std::string> values() = 0;
    virtual double defaultCacheSeconds() = 0;
    virtual FetchInfo info() = 0;
    virtual Settings settings() = 0;
};

namespace com::firebase::sdk {

// That service's Java side.
struct FirebaseAndroid {
    using Text = std::optional<std::string>;
    static inline Zenqa::JavaFacade java{"com.zenqa.Firebase.FirebaseProxy"};

    static void Init() { java.Init("InitSdk"); }
    static void LogEvent(const Text& key, const Text& value) { java.Call("", "LogEvent", key, value); }
    static std::string GetToken() { return java.Call<std::string>("", "GetToken"); }
};

// All of that service, for scripts.
struct Firebase : FirebaseAndroid {
    struct Task {
        bool IsCompleted = false;
    };

    static void GetToken() { FirebaseAndroid::GetToken(); }  // it comes through the relay below
    static engine::List<std::string> RemoteKeys();
    static double RemoteDefaultCacheExpiration() { return CloudService::current->defaultCacheSeconds(); }
    static CloudService::FetchInfo RemoteInfo() { return CloudService::current->info(); }
    static CloudService::Settings RemoteSettings() { return CloudService::current->settings(); }
    static std::string GetRemoteValue(const std::string& key) { return CloudService::current->values()[key]; }

    // Only success calls back, on the main thread.
    static void CheckDependenciesAsync(engine::Callback<void()> callback);
    static std::shared_ptr<Task> FetchDataAsync(engine::Callback<void()> completedCallback);
};

}

namespace Dravo::Script {

// Passes push tokens and messages to the scripts' handlers.
struct FirebaseLuaBridge {
    using Text = std::optional<std::string>;
    using OnTokenReceivedHandler = engine::Callback<void(Text)>;
    using OnMessageReceivedHandler = engine::Callback<void(Text, Text, Text, Text, Text)>;
    static inline engine::Event<Text> HandleTokenReceived;
    static inline engine::Event<Text, Text, Text, Text, Text> HandleMessageReceived;
    static inline engine::Event<> HandleStart;

    static void RegisterTokenHandler(OnTokenReceivedHandler handler);
    static void RegisterMessageHandler(OnMessageReceivedHandler handler);
    static void OnTokenReceived(Text token);
    static void OnMessageReceived(Text title, Text body, Text from, Text link, Text data);
    static void Start();
};

}
