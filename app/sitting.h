#pragma once
#include "engine/core/engine.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/main/LuaManager.h"
#include "minigames/host/Finger.h"
#include "minigames/host/Games.h"
#include <thread>

using namespace engine;

// Whether other threads still read a bundle that is to be loaded.
inline bool BundlesAreRead() {
    return std::ranges::any_of(Dravo::Base::AssetBundleManager::m_BundleToLoading, [](auto& entry) {
        if (entry->m_cWWW) return false;  // from a content host, which takes its time
        if (auto& request = entry->m_AssetBundleRequest) return !request->done();
        return entry->m_WWW && !entry->m_WWW->isDone() && !entry->m_WWW->error();
    });
}

// One frame of another length, on a driven clock.
inline void FrameOf(double seconds) {
    const double usual = Time::driven();
    const int frames = Time::drivenFrames();
    Time::Drive(seconds);
    Frame();
    Time::Drive(usual, frames);
}

// One that couldn't be fetched is tried again after some seconds of this same clock.
inline bool BundlesAreDue() {
    using Bundles = Dravo::Base::AssetBundleManager;
    return std::ranges::any_of(Bundles::m_BundleToLoading, [](auto& entry) { return !Bundles::ExpireTimeDic.contains(entry->name()); });
}

// A driven clock stands until the bundles are there: so a touch finds the same on any machine.
inline void WaitForBundles() {
    if (Time::driven() <= 0) return;
    for (int i = 0; i < 5000 && !quitting() && BundlesAreDue(); ++i) {
        do std::this_thread::sleep_for(std::chrono::microseconds(200));
        while (BundlesAreRead());
        FrameOf(std::numeric_limits<double>::min());  // adds up to nothing
    }
}

inline LuaTable Scripts() { return Dravo::Script::LuaManager::Instance->luaEnv->globals(); }

// The app after its start-up: its menu, or a level that its scripts play.
class Sitting {
public:
    // While somebody else pauses the level, the finger that plays may rest with it, as it does until a level is complete.
    explicit Sitting(bool restsInPauses = false) : rests_(restsInPauses) {}

    // Returns when `open`, or a finger, has made the scripts play this game, or they never will.
    void Open(const std::string& game, int seed, const Callback<void()>& open, tq::Finger finger = {}) {
        const double latest = Time::unscaledTime() + 30;
        const auto errors = LoggedErrors();
        heard_->time = 0;
        auto await = [&](auto holds, const char* why = "") {
            while (!holds() && !quitting() && LoggedErrors() == errors && Time::unscaledTime() < latest) Frame(finger);
            if (!holds() && !quitting()) throw Error(game + " doesn't open in the app" + why);
            return !quitting();
        };
        if (!await([] { return Scripts().Get<LuaFunction>("OpenLevel"); }, ": no script sets OpenLevel(name, level)")) return;
        *heard_ = {.level = true, .time = time()};
        const Callback<void(std::string, List<Value>)> listener = [heard = heard_](std::string message, List<Value> values) {
            if (message != "Finish") return;
            if (heard->results.empty()) heard->first = heard->time;
            heard->results.Add(values.empty() ? message : message + " " + Value(values).text());
        };
        Scripts().Set("HearLevel", listener);
        Random::Seed(seed);  // whatever came before has drawn
        open();
        await([entry = tq::MiniGames::Entry(game)] { return entry->open() && !Input::guestLoads(); });
        heard_->time = 0;
    }
    // The same level begins anew. False: it doesn't.
    bool Again(tq::GameEntry& entry) {
        constexpr double Longest = 5;
        tq::Finger none;
        auto plays = [&] { return entry.open() && !entry.finished() && !Input::guestLoads(); };
        for (const double latest = Time::unscaledTime() + Longest; !plays() && !quitting(); Frame(none))
            if (Time::unscaledTime() > latest) return false;
        *heard_ = {.level = true};
        return true;
    }
    void Frame(tq::Finger& finger) {
        const bool rests = Guest::held() && (rests_ || Input::guestLoads());
        finger.awaits = results().empty();
        if (!rests) finger.Move(time());
        const double before = Time::unscaledTime();
        engine::Frame();
        if (!rests) heard_->time += float(Time::unscaledTime() - before);  // as in tq::NativeHost
        WaitForBundles();
    }

    double time() const { return heard_->time; }
    const List<std::string>& results() const { return heard_->results; }
    double resultTime() const { return heard_->first; }
    bool Over(const tq::Finger& finger) const {
        constexpr double LongestWait = 60, Afterglow = 3;  // for a result, and after it or the last touch
        if (heard_->level && results().empty()) return time() >= finger.end() + LongestWait;
        return time() >= std::max(finger.end(), resultTime()) + Afterglow;
    }

private:
    struct Heard {
        bool level = false;
        double time = 0;            // since it plays, without rests
        List<std::string> results;  // the "Finish" messages
        double first = 0;           // when the first came
    };
    const bool rests_;
    const std::shared_ptr<Heard> heard_ = std::make_shared<Heard>();  // the scripts outlive us
};
