#include "engine/animation/animator.h"
#include "engine/core/engine.h"
#include "engine/data/json.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include <fstream>
#include <gmock/gmock.h>

using namespace engine;

struct SharedContent : testing::Test {
    std::string complaints;
    int listener = AddLogListener([this](LogLevel level, std::string_view text) { complaints += level >= LogLevel::Warning ? text : ""; });

    SharedContent() {
        Start({.headless = true, .frameSeconds = 1 / 60.});
        AddAssetSource(FolderSource("content"));
    }
    ~SharedContent() override {
        Stop();
        RemoveLogListener(listener);
        EXPECT_EQ(complaints, "");
    }
    // Each pass, with and without its switches.
    static void Draw(const Ref<Shader>& shader) {
        ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
        auto material = Material::Create(shader);
        for (int i = 0; i < 2; ++i) {
            Blit(Texture::White(), RenderTexture::Create(8, 8), material);
            material->keywords = {"_USE_RGBM", "FAST", "OUTLINE_USE_DEPTH", "OUTLINE_USE_NORMALS"};
        }
        ShowPictures(Pictures::None);
    }
    static void Play(int seconds) {
        for (int i = 0; i < seconds * 60; ++i) Frame();
    }
};

TEST_F(SharedContent, EveryPieceLoadsAndIsListed) {
    std::ifstream page("docs/shared-content.md");
    const std::string listed{std::istreambuf_iterator<char>(page), {}};
    for (auto& file : std::filesystem::recursive_directory_iterator("content/dezororevo/common")) {
        if (file.is_directory()) continue;
        const auto path = file.path().lexically_relative("content");
        if (path.extension() == ".prefab") Instantiate(Load<Template>(path));
        else if (path.extension() == ".sound") Load<AudioClip>(path);
        else if (path.extension() == ".shader") Draw(Load<Shader>(path));
        EXPECT_TRUE(listed.find(path.stem().string()) != listed.npos) << path;
    }
    Play(1);
}

TEST_F(SharedContent, ARagdollFallsInOnePieceAndAPuppetStands) {
    auto room = Instantiate(Load<Template>("gallery/showroom/figures.prefab"))->transform;
    Play(4);
    auto head = room->Find("Ragdoll/Hips/Chest/Head");
    EXPECT_NEAR(head->position().y, 0.3f, 0.3f);
    EXPECT_NEAR(head->localPosition().length(), 0.46f, 0.03f);
    EXPECT_NEAR(room->Find("Puppet/Figure/Hips/Chest/Head")->position().y, 1.24f, 0.1f);
}

TEST_F(SharedContent, AGameStretchesAClipAndGivesItEvents) {
    auto clip = AnimationClip::From(
        Json::Parse(R"({"use": "dezororevo/common/clips/fall.anim", "length": 7, "events": [[5, "Land"]]})", "test"), "test");
    auto figure = Instantiate(Load<Template>("dezororevo/common/figure.prefab"));
    auto HipsAt = [&](float seconds) {
        clip->Sample(figure, seconds);
        return figure->transform->Find("Hips")->position().y;
    };
    EXPECT_GT(HipsAt(1), 0.7f);
    EXPECT_LT(HipsAt(7), 0.3f);
    EXPECT_EQ(clip->events.count(), 1);
    EXPECT_TRUE(Load<AnimationClip>("dezororevo/common/clips/fall.anim")->events.empty());
}

TEST_F(SharedContent, TheStageIsAsWideOnATallScreen) {
    Instantiate(Load<Template>("dezororevo/common/stage.prefab"));
    Vector3 usual = Camera::main()->WorldToScreenPoint({3, 0, 0});
    Screen::SetResolution(1080, 2340);
    EXPECT_LT(Vector3::Distance(Camera::main()->WorldToScreenPoint({3, 0, 0}), usual + Vector3(0, 210, 0)), 0.1f);
}
