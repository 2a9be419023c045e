#pragma once
#include "engine/core/routine.h"

#include <thread>

// Off the phone, the stand-ins of this folder take the place of the maker's Java SDK and of the outside services' libraries.
namespace desk {

// Runs `report` on another thread, as a phone would. The moment is the engine's clock's, so that a seed gives the same run again.
inline void Later(std::function<void()> report, double seconds = 0.3) {
    const engine::Guest::Aside ofApp;  // a phone answers in a mini-game's pause, too
    engine::StartRoutine([](std::function<void()> report, double seconds) -> engine::Routine {
        co_await engine::RealSeconds(seconds);
        std::thread([&] { engine::Guarded("a stand-in", report); }).join();
    }(std::move(report), seconds));
}

}
