// Whole roads to a win and a loss are in tests/touches/.
#include "engine/ui/input.h"
#include "minigames/games/line_drawing/hollivard/Animals.h"
#include "minigames/games/line_drawing/hollivard/DrawColliderLine.h"
#include "tests/minigames/games/GameTest.h"

using namespace Hollivard;

class HollivardTest : public GameTest {
protected:
    using Stroke = std::vector<Vector2>;  // places on the field

    const Stroke between{{-2.6f, -0.9f}, {-1.4f, -1.3f}, {-0.3f, 0}, {0.4f, 1.4f}, {1.6f, 1.5f}, {2.6f, 0.3f}};  // wins level 1
    std::optional<tq::NativeHost> host;
    Ref<Rope> rope;

    void SetUp() override {
        GameTest::SetUp();
        host.emplace("Hollivard", 1);
        host->RunFor(0.1);
        rope = FindComponent<Rope>();
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    int segments() const { return rope->transform->childCount(); }

    void Draw(
        const Stroke& stroke, const std::function<void()>& midway = [] {}) {
        auto touch = [&](TouchPhase phase, Vector2 at) {
            Input::FeedTouch(1, phase, Camera::main()->WorldToScreenPoint(at));
            host->Frame();
        };
        host->RunFor(0.2);  // a press waits until a new run is seen
        touch(TouchPhase::Began, stroke[0]);
        for (size_t i = 0; i < stroke.size(); ++i) {
            if (i == stroke.size() / 2) midway();
            touch(TouchPhase::Moved, stroke[i]);
        }
        touch(TouchPhase::Ended, stroke.back());
    }
};

TEST_F(HollivardTest, OddStrokesHarmNothing) {
    Stroke endless;
    for (int i = 0; i < 5000; ++i) endless.push_back({2.5f * std::sin(float(i) * 0.1f), 2.8f + 0.3f * std::cos(float(i) * 0.07f)});
    struct {
        const char* what;
        Stroke stroke;
        bool makesARope;
        std::function<void()> midway = [] {};
    } cases[] = {
        {"a mere tap", {{-1, -3}}, true},
        {"beside the field", {{0, 5}, {1, 5}}, false},
        {"off the screen and back", {{-2, -3}, {-9, -3}, {-9, 40}, {1, -3}}, true},
        {"across itself", {{-2, -3}, {1, -3}, {1, -4}, {-1, -4}, {-1, -2.6f}, {2, -2.6f}}, true},
        {"5000 points", endless, false},
        {"a second finger", between, true,
         [&] {
             Input::FeedTouch(2, TouchPhase::Began, {500, 500});
         }},
        {"a pause", between, true,
         [&] {
             host->entry->Pause();
             host->RunFor(1);
             host->entry->Resume();
         }},
        {"a new start", between, true, [&] { host->entry->Reset(); }},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        Draw(c.stroke, c.midway);
        EXPECT_EQ(segments() > 0, c.makesARope);
        host->RunFor(0.5);
        for (auto& segment : rope->transform->children()) EXPECT_LT(segment->position().length(), 10);
        host->entry->Reset();
        EXPECT_EQ(segments(), 0);
        Input::FeedTouch(2, TouchPhase::Ended, {500, 500});
        host->Frame();
    }
    EXPECT_THAT(host->results, IsEmpty());
    Draw(between);
    host->RunFor(6);
    EXPECT_THAT(host->results, ElementsAre("Finish [true, 100]"));
}

TEST_F(HollivardTest, ALassoRoundAHedgePartsToo) {
    host.emplace("Hollivard", 3);
    host->RunFor(0.1);
    Stroke stroke{{-2.6f, 0.3f}};
    auto round = [&](Vector2 middle, float from, float to) {
        for (float a = from; a <= to; a += 20) stroke.push_back(middle + Vector2(std::cos(a * DegToRad), std::sin(a * DegToRad)) * 1.15f);
    };
    round({-1.5f, 1.9f}, -90, 210);  // the tiger, against the clock
    stroke.insert(stroke.end(), {{-2.7f, 0.6f}, {-2.78f, -0.6f}});
    round({-1.7f, -1.3f}, 170, 350);
    stroke.insert(stroke.end(), {{-0.1f, -0.5f}, {0.8f, -0.25f}, {2.6f, -0.2f}});
    Draw(stroke);
    host->RunFor(6);
    EXPECT_THAT(host->results, ElementsAre("Finish [true, 100]"));
}

TEST_F(HollivardTest, SegmentsFillAStretchAndBendWithIt) {
    rope->overlapFactor = 0.5f / rope->SegmentsPrefabs[0]->bounds().size.y - 1;  // a step of 0.5
    rope->nodes = {{1, 1, 0}, {1, 2.25f, 0}};
    for (auto [mode, count] :
         {std::pair(Rope::LineOverflowMode::Round, 2), {Rope::LineOverflowMode::Shrink, 2}, {Rope::LineOverflowMode::Extend, 3}}) {
        rope->OverflowMode = mode;
        auto centres = CreateRope::calcuteRope(rope);
        EXPECT_EQ(centres.count(), count);
        EXPECT_EQ(centres.Last(), Vector3(1, 0.75f + 0.5f * float(count), 0));
    }

    for (auto* tag : {"b", "c"}) {
        auto another = Instantiate(rope->SegmentsPrefabs[0]);
        another->object->tag = tag;
        rope->SegmentsPrefabs.Add(another);
    }
    auto towards = [](float degrees) { return Quaternion::Euler(0, 0, degrees) * Vector3(1, 0, 0); };
    rope->nodes = {{}, towards(170), towards(170) + towards(-170)};
    rope->OverflowMode = Rope::LineOverflowMode::Round;
    rope->useBendLimit = true;
    rope->bendLimit = 30;
    CreateRope::UpdateRope(rope);
    std::vector<std::string> tags;
    for (auto& segment : rope->transform->children()) tags.push_back(segment->object->tag);
    EXPECT_THAT(tags, ElementsAre("b", "c", rope->SegmentsPrefabs[0]->object->tag, "b"));
    EXPECT_NEAR(rope->transform->child(2)->GetComponent<HingeJoint2D>()->limits().x, -10, 0.01f);
    EXPECT_NEAR(rope->transform->child(3)->GetComponent<HingeJoint2D>()->limits().y, 30, 0.01f);

    rope->SegmentsMode = Rope::SegmentSelectionMode::Random;
    rope->WithPhysics = false;
    CreateRope::UpdateRope(rope);
    EXPECT_EQ(segments(), 4);
    EXPECT_FALSE(rope->GetComponentInChildren<HingeJoint2D>());
}

TEST_F(HollivardTest, ABattleThatWasGivenUpIsNotJudgedAndCanBeFoughtAgain) {
    auto wolf = FindComponent<AttackAnimal>();
    Draw({{-2.6f, -1.4f}, {2.6f, -1.4f}});
    host->RunFor(2);
    EXPECT_GT(wolf->transform->position().y, wolf->StartPos.y + 0.3f);
    host->entry->Fail();
    host->RunFor(5);
    EXPECT_THAT(host->results, ElementsAre(Lost));
    host->entry->Reset();
    EXPECT_EQ(Vector2(wolf->transform->position()), wolf->StartPos);
    Draw(between);
    host->RunFor(6);
    EXPECT_THAT(host->results, ElementsAre(Lost, "Finish [true, 100]"));
    CreateRope::DestroyChildren(rope);
    host->RunFor(0.1);
    EXPECT_FALSE(wolf->IsAttacking());  // it is over
}
