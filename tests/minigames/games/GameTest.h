#pragma once
#include "engine/ui/pointer.h"
#include "minigames/host/NativeHost.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

// The engine with the real content, as the player sets it up for one level. No error may be logged that a test doesn't take.
class GameTest : public testing::Test {
protected:
    static constexpr const char *Won = "Finish [true, 51]", *Lost = "Finish [false, 51]";
    std::vector<std::string> errors;

    void SetUp() override {
        LogToOutput(false);
        AddAssetSource(content_);
        Restart();
    }
    static void Restart(int seed = 1) {  // with a new storage, and new entry objects
        Stop();
        Start({.headless = true, .seed = seed, .frameSeconds = 1 / 60.});
        tq::StandInForMainGame();
    }
    void TearDown() override {
        Stop();
        RemoveAssetSource(content_);
        RemoveLogListener(listener_);
        EXPECT_THAT(errors, IsEmpty());
    }

private:
    std::shared_ptr<AssetSource> content_ = FolderSource("content");
    int listener_ = AddLogListener([this](LogLevel level, std::string_view text) {
        if (level == LogLevel::Error) errors.emplace_back(text);
    });
};
