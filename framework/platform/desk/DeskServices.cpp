// The location service, and the libraries of the crash, push and ad services. Nothing leaves the machine.
#include "engine/core/engine.h"
#include "framework/platform/desk/Later.h"
#include "framework/platform/services/CrashReporter.h"
#include "framework/platform/services/GPS.h"
#include "framework/platform/services/PushService.h"
#include "framework/platform/services/RewardedAds.h"

namespace desk {
using namespace engine;
namespace {

// Finds itself on the prime meridian after half a second.
struct Location : LocationService {
    std::optional<double> readyAt;

    bool isEnabledByUser() override { return true; }
    void Start(float, float) override { readyAt = Time::realTime() + 0.5; }
    void Stop() override { readyAt.reset(); }
    Status status() override { return !readyAt ? Status::Stopped : Time::realTime() < *readyAt ? Status::Initializing : Status::Running; }
    Vector2 lastFix() override { return {51.48f, 0}; }
};

// Reports to nobody.
struct Crashes : CrashAgent {
    std::string serviceName() override { return "none"; }
    void Init(const std::string&) override {}
    void CaptureUnhandledExceptions() override {}
    void Log(LogLevel, const std::string&) override {}
    void SetScene(int) override {}
};

// Its remote configuration is empty.
struct Cloud : CloudService {
    FetchInfo last;

    void CheckDependencies(std::function<void(Dependencies)> done) override {
        Later([done] { done(Dependencies::Available); });
    }
    void LogInDetail() override {}
    void CollectCrashReports() override {}
    void LogEvent(const std::string&, const std::string&, std::variant<int, double>) override {}
    void Fetch(double, std::function<void(Ending)> done) override {
        last.LastFetchStatus = FetchStatus::Success;
        Later([done] { done(Ending::Completed); });
    }
    void Activate() override {}
    std::map<std::string, std::string> values() override { return {}; }
    double defaultCacheSeconds() override { return 0; }
    FetchInfo info() override { return last; }
    Settings settings() override { return {}; }
};

// Shows nothing for a second, earns nothing, and can be shown once.
struct BlankAd : AdLibrary::RewardedAd, std::enable_shared_from_this<BlankAd> {
    using Report = AdLibrary::Report;
    std::function<void(Report)> tell;
    bool shown = false;

    void Show(std::function<void()> rewarded) override {
        const auto ad = shared_from_this();
        if (std::exchange(shown, true)) return Later([ad] { ad->tell({Report::FailedToShow, ad, "it has been shown"}); });
        Later([ad] {
            ad->tell({Report::Opened, ad});
            ad->tell({Report::Paid, ad, "USD"});
        });
        Later(
            [ad, rewarded] {
                rewarded();
                ad->tell({Report::Closed, ad});
            },
            1.3);
    }
};

struct Ads : AdLibrary {
    void Initialize(std::function<void(Adapters)> done) override {
        Later([done] { done({{"Desk", true}}); });
    }
    void LoadRewarded(const std::string&, std::function<void(Ad, Failure)> loaded, std::function<void(Report)> later) override {
        const auto ad = std::make_shared<BlankAd>();
        ad->tell = later;
        Later([loaded, ad] { loaded(ad, {}); });
    }
    void OpenInspector(std::function<void(Failure)> closed) override {
        Later([closed] { closed("a desk has no ad inspector"); });
    }
};

const AtStage servicesStart(Stage::Started, [] {
    LocationService::current = std::make_shared<Location>();
    CrashAgent::current = std::make_shared<Crashes>();
    CloudService::current = std::make_shared<Cloud>();
    AdLibrary::current = std::make_shared<Ads>();
});

}
}
