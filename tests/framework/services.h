#pragma once
// A running engine for tests of what works beside the main thread, and the lines that it logs.
#include "engine/core/engine.h"

#include <gmock/gmock.h>
#include <mutex>
#include <thread>

class ServiceTest : public testing::Test {
protected:
    explicit ServiceTest(double frameSeconds = 0.02) {
        engine::LogToOutput(false);
        engine::Start({.headless = true, .frameSeconds = frameSeconds});
        listener = engine::AddLogListener([this](engine::LogLevel level, std::string_view text) {
            std::lock_guard lock(guard);
            lines += engine::Format("{} {}\n", std::array{"info", "warning", "error", "error"}[size_t(level)], text);
        });
    }
    ~ServiceTest() override {
        engine::RemoveLogListener(listener);
        engine::Stop();
    }

    // Since the last call: "error some text\n" for each entry.
    std::string TakeLog() {
        std::lock_guard lock(guard);
        return std::exchange(lines, {});
    }

    // Both give other threads and programs a minute of real time; the first lets the engine's clock stand.
    static bool Soon(const std::function<bool()>& until) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        for (; std::chrono::steady_clock::now() < end; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            if (until()) return true;
        return false;
    }
    static bool Wait(const std::function<bool()>& until) {
        return Soon([&] {
            if (until()) return true;
            engine::Frame();
            return false;
        });
    }

private:
    std::mutex guard;
    std::string lines;
    int listener;
};
