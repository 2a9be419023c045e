// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "minigames/games/line_drawing/meridole/Dastimor.h"
#include "minigames/games/line_drawing/meridole/Guide.h"
#include "tests/minigames/games/GameTest.h"

namespace {

struct MeridoleTest : GameTest {
    static void Touch(TouchPhase phase, Vector2 at, int finger = 0) {
        Input::FeedTouch(finger, phase, {at.x * float(Screen::width), at.y * float(Screen::height)});
    }
    // The finger is at one of these places in each frame.
    static void Stroke(tq::NativeHost& host, const List<Vector2>& places) {
        for (int i = 0; i < places.count(); ++i) {
            Touch(i ? TouchPhase::Moved : TouchPhase::Began, places[i]);
            host.Frame();
        }
        Touch(TouchPhase::Ended, places.Last());
        host.Frame();
    }
};

}

TEST_F(MeridoleTest, OddStrokesHarmNothing) {
    using Act = std::function<void(tq::NativeHost&)>;
    const Vector2 left{0.3f, 0.5f}, right{0.7f, 0.5f}, above{0.5f, 0.6f};
    const struct {
        const char* name;
        Act act;
    } cases[] = {
        {"a mere tap", [&](auto& host) { Stroke(host, {left}); }},
        {"off the screen and back",
         [&](auto& host) {
             Stroke(host, {left, {-0.5f, 0.5f}, {0.5f, 3}, right});
         }},
        {"across itself",
         [&](auto& host) {
             Stroke(host, {left, right, above, {0.5f, 0.5f}, left, right});
         }},
        {"5,000 points",
         [&](auto& host) {
             List<Vector2> places;
             for (int i = 0; i <= 5000; ++i) places.Add({0.5f + 0.42f * std::sin(0.05f * float(i)), 0.5f + 0.00005f * float(i)});
             Stroke(host, places);
         }},
        {"a second finger",
         [&](auto& host) {
             Touch(TouchPhase::Began, left);
             host.Frame();
             Touch(TouchPhase::Began, above, 1);
             host.Frame();
             Touch(TouchPhase::Moved, right);
             Touch(TouchPhase::Moved, {0.5f, 0.7f}, 1);
             host.Frame();
             Touch(TouchPhase::Ended, right);
             host.Frame();
             Touch(TouchPhase::Ended, above, 1);
             host.Frame();
         }},
        {"a pause",
         [&](auto& host) {
             Touch(TouchPhase::Began, left);
             host.Frame();
             host.entry->Pause();
             host.RunFor(1);
             host.entry->Resume();
             Stroke(host, {left, right});
         }},
    };
    for (const char* game : {"Meridole", "Dastimor"})
        for (auto& [name, act] : cases) {
            SCOPED_TRACE(std::string(game) + ": " + name);
            tq::NativeHost host(game, 1);
            host.RunFor(0.2);
            act(host);
            host.RunFor(1);
            EXPECT_EQ(FindComponent<Meridole::DrawLines>()->m_Line->childCount(), 1);
            EXPECT_TRUE(FindComponent<Meridole::MeridoleLevelEnter>()->canMove());
        }
}

TEST_F(MeridoleTest, ABlockedStrokeGoesOnWhereItWasBlocked) {
    tq::NativeHost host("Meridole", 1);
    host.RunFor(0.2);
    auto root = FindComponent<Meridole::MeridoleLevelEnter>();
    const struct {
        Vector2 at;
        bool blocked, draws;
    } steps[] = {
        {{0.5f, 0.5f}, false, true},    {{0.15f, 0.5f}, false, true}, {{0.15f, 0.42f}, true, false},  // the hedge
        {{0.5f, 0.5f}, true, false},                                                                  // too far from there
        {{0.15f, 0.435f}, false, true},
    };
    for (auto& [at, blocked, draws] : steps) {
        Touch(at == steps[0].at ? TouchPhase::Began : TouchPhase::Moved, at);
        host.RunFor(0.05);
        EXPECT_EQ(root->CantDraw, blocked) << at.x << ", " << at.y;
        EXPECT_EQ(root->isdown, draws) << at.x << ", " << at.y;
    }
}

TEST_F(MeridoleTest, TheVariantsOfAllLevels) {
    std::string variants;
    for (int level = 1; level <= 96; ++level) variants += std::to_string(Meridole::GameData::newlevel(level));
    EXPECT_EQ(variants, "223022203323222222" + std::string(62, '0') + "2232222323322232");
}

TEST_F(MeridoleTest, WhatNoLevelUses) {
    tq::NativeHost host("Meridole", 1);
    host.RunFor(0.2);
    auto couple = FindComponent<Meridole::GameDetermine>();
    couple->transform->position({1, 0, 1});
    couple->Playerlct();
    EXPECT_EQ(couple->transform->position(), Vector3(0, 0, -2.1f));

    Dastimor::MonsterMove::Rotate(couple->transform, 1, 0, 1);
    EXPECT_EQ(couple->transform->forward(), Vector3::right);

    auto panel = couple->object->AddComponent<Meridole::Panel>();
    panel->Vic = CreateObject("won", couple->transform);
    panel->Fal = CreateObject("lost", couple->transform);
    panel->Victory();
    panel->Failed();
    EXPECT_FALSE(panel->Vic->activeSelf());
    EXPECT_TRUE(panel->Fal->activeSelf());

    auto blur = FindComponent<Meridole::Adaptive>()->object->AddComponent<Meridole::Blur>();
    host.Frame();
    EXPECT_FALSE(blur->enabled());  // nothing to blur with
    blur->material = Material::Plain(Color::white, "Blur");
    auto picture = RenderTexture::GetTemporary(8, 8);
    blur->OnRenderImage(picture, picture);
    EXPECT_FLOAT_EQ(blur->material->GetFloat("_Offset"), 1.7f);
    RenderTexture::ReleaseTemporary(picture);
}
