#pragma once
#include "tests/minigames/games/GameTest.h"
#include <deque>

// What each game gets for free, by its file in content/games/. Ninety of them run it: game time is dear here.
class EveryGame : public GameTest, public testing::WithParamInterface<std::string> {
protected:
    const std::string game = GetParam();
    const bool thorough = std::getenv("THOROUGH");  // at full length, which CI affords in the optimised build
    List<int> levels;

    void SetUp() override {
        GameTest::SetUp();
        levels = tq::MiniGames::Levels(game);
    }
    // False: it is still loading after some seconds.
    static bool Loaded(tq::NativeHost& host) {
        while (host.entry->State() == tq::GAME_STATE::LOADING && host.time() < 5) host.Frame();
        return host.entry->State() != tq::GAME_STATE::LOADING;
    }
};

// A loader's answers that wait, as those from bundles do.
struct LateAnswers {
    std::deque<std::function<void()>> waiting;

    void Load(const std::string& path, const Callback<void(Ref<Object>)>& reply) {
        waiting.push_back([=] { tq::NativeHost::LoadAtOnce(path, reply); });
    }
    void GiveOne() {
        auto answer = std::move(waiting.front());
        waiting.pop_front();
        answer();
    }
    void GiveLast() {
        std::swap(waiting.front(), waiting.back());
        GiveOne();
    }
    void GiveAll() {
        for (auto& answer : std::exchange(waiting, {})) answer();
    }
};
