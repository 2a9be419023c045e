// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/renderer.h"
#include "minigames/games/climb_roll_run/fandrisk/BallPhysics.h"
#include "minigames/games/climb_roll_run/fandrisk/CoursePieces.h"
#include "tests/minigames/games/GameTest.h"

using namespace Fandrisk;

struct FandriskTest : GameTest {
    static Ref<BallPhysics> Ball() { return BallBehaviour::Physics(); }
    static void RollTo(Vector3 place) {
        Ball()->transform->position(place);
        RunFor(0.2);
    }
    static void Swipe(Vector2 step) {  // pixels a frame
        for (int i = 0; i < 10; ++i) {
            Input::FeedTouch(0,
                             i == 0  ? TouchPhase::Began
                             : i < 9 ? TouchPhase::Moved
                                     : TouchPhase::Ended,
                             Vector2(540, 400) + step * float(i));
            Frame();
        }
    }
    const Vector3 checkpoint{0, 0.5f, 7}, finish{6, 0.5f, 50.5f}, abyss{0, -6, 0};  // of level 1
};

TEST_F(FandriskTest, TheBallRevivesAtItsCheckpointUntilAReset) {
    tq::NativeHost host("Fandrisk", 1);
    host.entry->Reset();  // before its first frame
    RunFor(0.5);
    RollTo(checkpoint);
    RollTo(abyss);
    EXPECT_NEAR(Vector3::Distance(Ball()->transform->position(), checkpoint), 0, 0.05f);
    EXPECT_TRUE(host.entry->gameObj->transform->Find("UI/Level/hpBg")->child(0)->Find("imgDie")->object->active());

    host.entry->Reset();
    RunFor(0.5);
    RollTo(abyss);
    EXPECT_EQ(Ball()->beginPos, Vector3(0, 0.5f, 0));
    EXPECT_NEAR(Vector3::Distance(Ball()->transform->position(), Ball()->beginPos), 0, 0.05f);
    EXPECT_THAT(host.messages, IsEmpty());
    RollTo(abyss);
    RollTo(finish);  // too late
    EXPECT_THAT(host.messages, ElementsAre(Lost));
}

TEST_F(FandriskTest, AtTopSpeedASwipePushesOnlySideways) {
    tq::NativeHost host("Fandrisk", 1);
    RunFor(1);
    auto body = Ball()->mRigidbody;
    auto gain = [&](float speed, Vector2 step) {
        Ball()->transform->position({0, 0.5f, 0});
        body->velocity({0, 0, speed});
        body->angularVelocity({2 * speed, 0, 0});
        Swipe(step);
        return body->velocity() - Vector3(0, 0, speed);
    };
    EXPECT_GT(gain(5, {0, 20}).z, 3);
    EXPECT_NEAR(gain(24, {0, 20}).z, 0, 0.3f);
    EXPECT_GT(gain(24, {20, 0}).x, 3);
}

TEST_F(FandriskTest, EachWinShowsTheBannerAndTheHostMayResetInside) {
    auto game = FandriskEnter::Instance();
    int wins = 0;
    game->Open(1, tq::NativeHost::LoadAtOnce, [&](std::string message, Value) {
        if (message == "Finish" && ++wins == 3) game->Reset();
    });
    auto banner = game->gameObj->transform->Find("UI/Win")->object;
    for (int run = 1; run <= 3; ++run) {
        game->Reset();
        RunFor(0.5);
        RollTo(finish);
        EXPECT_EQ(wins, run);
        EXPECT_EQ(banner->active(), run < 3);
        RunFor(4);
        EXPECT_FALSE(banner->active());
    }
    EXPECT_EQ(GameManager::Instance->State(), GameState::Idle);
    game->Close();
}

TEST_F(FandriskTest, TheBallCanHoverOverTheFinish) {
    tq::NativeHost host("Fandrisk", 1);
    RunFor(0.5);
    Ball()->OnLevelEnd(GameManager::Instance->levelGo->transform->Find("Finish"));
    for (auto [seconds, height] : {std::pair{1.4, 0.65f}, {1, 0.75f}}) {
        RunFor(seconds);
        EXPECT_NEAR(Vector3::Distance(Ball()->transform->position(), {6, height, 50}), 0, 0.02f);
    }
}

TEST_F(FandriskTest, PipesAreRepeatedAndBecomeOneGround) {
    auto pipes = ParseTemplate(R"({"name": "Pipes", "Fandrisk.CombineMesh": {}, "Fandrisk.PipeShort": {"NodeNum": 3}, "children": [
        {"name": "pipe", "at": [0, 0, 5], "Fandrisk.PointComponent": {"mEndPoint": [0, 0, 2]}, "MeshFilter": {}, "MeshRenderer": {"sharedMaterials": ["color:red"]}},
        {"name": "Sign", "MeshFilter": {"sharedMesh": "shape:box"}, "MeshRenderer": {"sharedMaterials": ["color:blue"]}}]})",
                               "test");
    auto mesh = Mesh::Shape("box")->Copy();
    mesh->name("Short PIPE");
    pipes->transform->Find("pipe")->GetComponent<MeshFilter>()->sharedMesh = mesh;
    auto built = Instantiate(pipes);
    RunFor(0.1);
    EXPECT_EQ(built->GetComponent<MeshFilter>()->sharedMesh->subMeshCount(), 3);
    EXPECT_TRUE(built->transform->Find("Sign")->object->active());
    for (float z : {0.f, 5.f, 6.f, 7.f, 9.f})
        EXPECT_EQ(Physics::CheckSphere({0, 0.6f, z}, 0.2f, LayerDefine::LAYERMASK_GROUND), int(z) % 2 == 1) << z;
}
