#include "engine/physics/rope.h"
#include "engine/core/engine.h"
#include "engine/draw/renderer.h"
#include <gmock/gmock.h>

using namespace engine;

struct RopeTest : testing::Test {
    Ref<SceneObject> level;
    Ref<Rope> rope;
    void SetUp() override { Start({.headless = true, .frameSeconds = 0.02}); }
    void TearDown() override { Stop(); }

    // A rope through these points, tied at its start, among other things.
    void Make(const std::string& points, const std::string& others, float gravity = -9.81f) {
        if (level) DestroyNow(level);
        level = Instantiate(ParseTemplate(R"({"RopeSolver": {}, "children": [)" + others + R"(,
            {"RopeCursor": {}, "RopeTubeRenderer": {}, "RopeAttachment": {"target": "@.."}, "Rope": {"blueprint": {"points": )" +
                                              points + "}}}]}",
                                          "test"));
        level->GetComponent<RopeSolver>()->gravity.y = gravity;
        rope = level->GetComponentInChildren<Rope>();
    }
    Ref<RopeAttachment> TieEnd(Ref<Transform> target) {
        auto a = rope->object->AddComponent<RopeAttachment>();
        a->target = target;
        a->particleGroup = -1;
        return a;
    }
    void WindIn(float length, float speed) {
        while (rope->restLength() > length) {
            rope->GetComponent<RopeCursor>()->ChangeLength(rope->restLength() - speed * 0.02f);
            Frame();
        }
    }
    float Stretch() const { return rope->currentLength() / rope->restLength(); }
    Vector3 End() const { return rope->particles().back().position; }
    bool Encloses(Vector2 point) const {
        float turn = 0;
        auto& all = rope->particles();
        for (size_t i = 0; i < all.size(); ++i)
            turn += Vector2::SignedAngle(Vector2(all[i].position) - point, Vector2(all[(i + 1) % all.size()].position) - point);
        return std::fabs(turn) > 180;
    }
};

TEST_F(RopeTest, UnloadedItSettlesAtItsLength) {
    Make("[[0, 0, 0], [5, 0, 0]]", "{}");
    rope->transform->localScale({});  // as it pops up
    rope->transform->position({3, 6, 0});
    Frame();
    EXPECT_LT(Vector3::Distance(End(), {8, 6, 0}), 0.1);
    Make("[[0, 0, 0], [5, 0, 0]]", "{}");
    rope->transform->localScale(Vector3::one * 2);  // only now it is placed
    rope->transform->position({3, 6, 0});
    RunFor(20);
    EXPECT_NEAR(Stretch(), 1, 0.004);
    EXPECT_LT(Vector3::Distance(End(), {3, -4, 0}), 0.1);
    level->SetActive(false);
    level->transform->position({20, 0, 0});  // a pool shows it elsewhere
    level->SetActive(true);
    rope->GetComponent<RopeTubeRenderer>()->LateUpdate();  // a picture may come before the next step
    EXPECT_GT(rope->GetComponent<MeshRenderer>()->bounds().min().x, 22);
    Frame();
    EXPECT_LT(Vector3::Distance(End(), {23, -4, 0}), 0.1);
    rope->GetComponent<RopeCursor>()->ChangeLength(14);
    RunFor(10);
    EXPECT_NEAR(rope->restLength(), 14, 1e-3);
    EXPECT_NEAR(Stretch(), 1, 0.004);
    EXPECT_NEAR(rope->GetComponent<MeshRenderer>()->bounds().min().y, -8, 0.2);
}

TEST_F(RopeTest, AnAttachmentTiesOnlyTheNextRopeAbove) {
    const std::string ends = R"("RopeAttachment": {"target": "@.."}, "Rope": {"blueprint": {"points": [[0, 0, 0], [4, 0, 0]]}})";
    level = Instantiate(ParseTemplate(R"({"RopeSolver": {}, "children": [{)" + ends + R"(, "children": [{)" + ends + "}]}]}", "test"));
    for (auto& r : level->GetComponentsInChildren<Rope>()) EXPECT_EQ(r->Holds().size(), 1u);
}

TEST_F(RopeTest, ShortenedRoundAPostItStretchesAndDoesNotPassThrough) {
    for (std::string post :
         {R"("CapsuleCollider": {"radius": 0.5, "height": 9, "direction": 2})", R"("BoxCollider": {"size": [0.06, 0.06, 9]})",
          R"("box": "red", "scale": [1, 1, 9], "MeshCollider": {"convex": true})", R"("CircleCollider2D": {"radius": 1})",
          R"("BoxCollider2D": {"size": [2, 0.2]})"})
        for (float speed : {2.f, 30.f}) {
            SCOPED_TRACE(Format("{} at {}", post, speed));
            Make("[[0, 0, 0], [4, 3, 0], [3, 9, 0], [-3, 9, 0], [-4, 3, 0], [0, 0, 0]]",
                 R"({"name": "Post", "at": [0, 5, 0], "RopeCollider": {}, )" + post + "}", 0);
            TieEnd(level->transform);
            float pressed = 0;
            level->GetComponent<RopeSolver>()->onCollision.Add([&](Ref<RopeSolver>, const List<RopeContact>& contacts) {
                pressed = 0;
                for (auto& c : contacts)
                    if (c.distance < 0.01f && c.collider->name() == "Post") pressed += c.normalImpulse * c.normal.y;
            });
            WindIn(8, speed);
            RunFor(2);
            EXPECT_GT(Stretch(), 1.15);
            EXPECT_TRUE(Encloses({0, 5}));
            float both = 2 * rope->stiffness * (Stretch() - 1) * 0.02f;
            EXPECT_NEAR(pressed, both, 0.2 * both);
        }
}

TEST_F(RopeTest, ALoopGathersLooseBodiesButNotThoseThatItMayNotPush) {
    for (std::string ball :
         {R"("RigidBody2D": {"gravityScale": 0, "drag": 1}, "CircleCollider2D": {"radius": 1})",
          R"("RigidBody": {"useGravity": false, "drag": 1, "constraints": "PositionZ"}, "SphereCollider": {"radius": 1})"})
        for (bool firm : {false, true}) {
            SCOPED_TRACE(Format("{}, firm: {}", ball, firm));
            Make("[[0, 0, 0], [8, 3, 0], [7, 12, 0], [-7, 12, 0], [-8, 3, 0], [0, 0, 0]]",
                 R"({"RopeCollider": {}, "each": [[-4, 8, 0], [4, 7, 0]], )" + ball + "}", 0);
            rope->pins.Add({rope->blueprint()->activeParticleCount() - 1, level->transform});
            auto balls = level->GetComponentsInChildren<RopeBody>();
            ASSERT_EQ(balls.count(), 2);
            for (auto& b : balls) b->kinematicForParticles = firm;
            WindIn(14, 30);
            RunFor(2);
            for (auto& b : balls) EXPECT_TRUE(Encloses(b->transform->position()));
            if (firm) EXPECT_EQ(balls[0]->transform->position(), Vector3(-4, 8, 0));
            else EXPECT_LT(Stretch(), 1.02);
        }
}

TEST_F(RopeTest, ItPassesThroughWhatTakesNoPart) {
    for (std::string post : {R"("RigidBody2D": {"simulated": false, "bodyType": "Static"}, "CircleCollider2D": {"radius": 1})",
                             R"("RigidBody": {"detectCollisions": false, "isKinematic": true}, "SphereCollider": {"radius": 1})"}) {
        Make("[[0, 0, 0], [10, 0, 0]]", R"({"RopeCollider": {}, "each": [[0.5, -5, 0]], )" + post + "}");
        RunFor(20);
        EXPECT_LT(Vector3::Distance(End(), {0, -10, 0}), 0.1f) << post;
    }
}

TEST_F(RopeTest, APinThatIsPulledTooStronglyLetsGo) {
    Make("[[0, 0, 0], [4, 0, 0]]", R"({"name": "Hook", "at": [4, 0, 0]})");
    rope->pins.Add({rope->blueprint()->activeParticleCount() - 1, level->transform->Find("Hook"), {}, 500});
    RunFor(2);
    EXPECT_EQ(End(), Vector3(4, 0, 0));
    WindIn(3.5f, 1);
    RunFor(3);
    EXPECT_TRUE(rope->pins.empty());
    EXPECT_LT(End().y, -3);
}

TEST_F(RopeTest, ItCarriesABodyUntilItTears) {
    Make("[[0, 0, 0], [0, -2, 0]]",
         R"({"name": "Load", "at": [0, -4, 0], "RigidBody": {"mass": 5, "drag": 2}, "SphereCollider": {}, "RopeCollider": {}})");
    auto load = level->GetComponentInChildren<RigidBody>();
    auto tie = TieEnd(load->transform);
    tie->attachmentType = RopeAttachmentType::Dynamic;
    tie->snap = true;
    rope->stiffness = 110;  // the load and half of the rope weigh 55
    RunFor(8);
    EXPECT_NEAR(load->position().y, -3, 0.05);
    EXPECT_LT(load->velocity().length(), 0.02);

    rope->Tear(999);
    RunFor(1);
    EXPECT_EQ(rope->elementCount(), 10);
    rope->RebuildConstraintsFromElements();
    RunFor(1);
    EXPECT_EQ(rope->elementCount(), 9);
    EXPECT_LT(load->position().y, -5);
    EXPECT_LT(rope->currentLength(), 2);
}

TEST_F(RopeTest, ItShrinksByItsScaleRestsOnTheGroundAndStopsWhenSwitchedOff) {
    Make("[[0, 0, 0], [8, 0, 0]]", R"({"at": [0, -1.5, 0], "BoxCollider": {"size": [40, 1, 40]}, "RopeCollider": {}})");
    rope->stretchingScale = 0.5f;
    RunFor(6);
    EXPECT_NEAR(rope->currentLength(), 4, 0.02);
    EXPECT_NEAR(End().y, -0.9, 0.01);
    EXPECT_LT(rope->particles().back().velocity.length(), 0.05);

    rope->AddForce({0, 20, 0}, ForceMode::Impulse);
    RunFor(0.1);
    EXPECT_GT(End().y, -0.6);
    rope->enabled(false);
    Vector3 stopped = End();
    RunFor(1);
    EXPECT_EQ(End(), stopped);
    rope->blueprint(nullptr);
    Frame();
    EXPECT_EQ(rope->GetComponent<MeshFilter>()->sharedMesh->vertexCount(), 0);
}

TEST_F(RopeTest, PinchedBetweenTwoThingsItPressesOnNeitherWithMoreThanItsPull) {
    Make("[[0, 0, 0], [4, 0, 0]]", R"({"SphereCollider": {}, "RopeCollider": {}, "each": [[2, 0.45, 0], [2, -0.45, 0]]})", 0);
    TieEnd(level->transform);
    rope->stretchingScale = 0.9f;
    float most = 0;
    level->GetComponent<RopeSolver>()->onCollision.Add([&](Ref<RopeSolver>, const List<RopeContact>& contacts) {
        for (auto& c : contacts) most = std::max(most, c.normalImpulse);
    });
    RunFor(1);
    EXPECT_GT(most, 0);
    EXPECT_LT(most, 5 * rope->stiffness * (Stretch() - 0.9f) * 0.02f);
}
