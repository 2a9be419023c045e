#pragma once
#include "engine/core/engine.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/core/LuaManager.h"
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

// A driven clock all but stands until the bundles are there, and the frames meanwhile are always as many: so a touch finds the
// same on any machine.
inline void WaitForBundles() {
    const double frameSeconds = Time::driven();
    if (frameSeconds <= 0) return;
    Time::Drive(1e-6);
    for (int i = 0; i < 5000 && !quitting() && !Dravo::Base::AssetBundleManager::IsIdle(); ++i) {
        do std::this_thread::sleep_for(std::chrono::microseconds(200));
        while (BundlesAreRead());
        Frame();
    }
    Time::Drive(frameSeconds);
}

inline LuaTable Scripts() { return Dravo::Script::LuaManager::Instance->luaEnv->globals(); }

// The app after its start-up: its menu, or a level that its scripts play.
class Sitting {
public:
    // Returns when `open`, or a finger, has made the scripts play this game, or they never will.
    void Open(const std::string& game, int seed, const Callback<void()>& open, tq::Finger finger = {}) {
        // Physics steps fall between frames in a pattern of six: each level begins at the same place in it, a little behind the
        // step, so that what loading adds changes nothing.
        if (const double frameSeconds = Time::driven(); frameSeconds > 0) {
            Time::Drive(Time::fixedStep() * (1.1 - Time::stepShare()));
            engine::Frame();
            Time::Drive(frameSeconds);
        }
        const double latest = Time::unscaledTime() + 30;
        const auto errors = LoggedErrors();
        began_ = Time::unscaledTime();
        auto await = [&](auto holds) {
            while (!holds() && !quitting() && LoggedErrors() == errors && Time::unscaledTime() < latest) Frame(finger);
            if (!holds() && !quitting()) throw Error(game + " doesn't open in the app");
            return !quitting();
        };
        if (!await([] { return Scripts().Get<LuaFunction>("OpenLevel"); })) return;
        *heard_ = {.level = true};
        const Callback<void(std::string, Value)> listener = [heard = heard_](std::string message, Value values) {
            if (message != "Finish") return;
            if (heard->results.empty()) heard->first = Time::unscaledTime();
            heard->results.Add(values ? message + " " + values.text() : message);
        };
        Scripts().Set("HearLevel", listener);
        Random::Seed(seed);  // whatever came before has drawn
        open();
        await([entry = tq::MiniGames::Entry(game)] { return entry->open() && entry->State() != tq::GAME_STATE::LOADING; });
        began_ = Time::unscaledTime();
    }
    void Frame(tq::Finger& finger) {
        finger.Move(time());
        engine::Frame();
        WaitForBundles();
    }

    double time() const { return Time::unscaledTime() - began_; }
    const List<std::string>& results() const { return heard_->results; }
    double resultTime() const { return heard_->first - began_; }
    bool Over(const tq::Finger& finger) const {
        constexpr double LongestWait = 60, Afterglow = 3;  // for a result, and after it or the last touch
        if (heard_->level && results().empty()) return time() >= finger.end() + LongestWait;
        return time() >= std::max(finger.end(), resultTime()) + Afterglow;
    }

private:
    struct Heard {
        bool level = false;
        List<std::string> results;  // the "Finish" messages
        double first = 0;           // when
    };
    const std::shared_ptr<Heard> heard_ = std::make_shared<Heard>();  // the scripts outlive us
    double began_ = Time::unscaledTime();
};
