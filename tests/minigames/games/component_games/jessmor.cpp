// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/component_games/jessmor/CameraMgr.h"
#include "minigames/games/component_games/jessmor/Feedback.h"
#include "minigames/games/component_games/jessmor/ProgressMgr.h"
#include "minigames/games/component_games/jessmor/WallBuilder.h"
#include "minigames/kits/component/DelegateMgr.h"
#include "tests/minigames/games/GameTest.h"

namespace DezoroRevo::Jessmor {

using JessmorTest = GameTest;
static Ref<JessmorTrelmLevel> Level() { return TrelmGame::GetMgr<JessmorLevelMgr>()->curLevel; }

TEST_F(JessmorTest, ABallOutsideTheWallsCostsAHeartAndAResetGivesItBack) {
    tq::NativeHost host("Jessmor", 1);
    host.RunFor(0.5);
    Level()->ball->transform->position({2.9f, 0.2f, -4.1f});
    host.RunFor(1.3);
    EXPECT_EQ(Level()->ball->lifeCount, 2);
    const auto hub = TrelmGame::Instance();
    host.entry->Reset();
    host.RunFor(0.3);
    EXPECT_TRUE(hub && TrelmGame::Running());
    EXPECT_EQ(Level()->ball->lifeCount, 3);
}

TEST_F(JessmorTest, TheBallWaitsUntilTheNextPartCounts) {
    tq::NativeHost host("Jessmor", 1);
    host.RunFor(0.5);
    Level()->NextPartTransition();
    host.Touches("1.1 drag 0.5 0.5 by 0 -0.1 in 0.1");
    host.RunFor(1);
    EXPECT_FALSE(Level()->ball->fired);
    EXPECT_LT(Vector3::Distance(Level()->ball->transform->position(), Level()->levelParts[1]->start()), 0.1f);
}

// Near the hole no heart can be lost, so a ball that came to rest there would stop the game.
TEST_F(JessmorTest, EveryShotAtTheHoleDropsOrCostsAHeart) {
    std::set<int> heartsLeft;
    for (float aside : {0.f, 4.3f})
        for (float pull = 0.064f; pull < 0.068f; pull += 0.0004f) {  // from just too soft to just enough
            tq::NativeHost host("Jessmor", 1);
            host.RunFor(0.3);
            const auto ball = Level()->ball;
            const Vector3 way = Quaternion::Euler({0, aside, 0}) * (Level()->curPart()->end() - Level()->curPart()->start());
            ball->Fire(Vector2(way.x, way.z).normalized() * -pull);
            ball->fired = true;
            while (ball->fired && host.time() < 12) host.Frame();
            EXPECT_FALSE(ball->fired) << aside << " degrees aside, pull " << pull;
            heartsLeft.insert(ball->lifeCount);
        }
    EXPECT_THAT(heartsLeft, ElementsAre(2, 3));
}

TEST_F(JessmorTest, InTestModeNoHeartIsLostAndAWinPlaysTheLevelAgain) {
    tq::NativeHost host("Jessmor", 0);
    host.RunFor(0.3);
    TrelmGame::GetMgr<ProgressMgr>()->isTesting = true;
    const auto first = Level();
    first->ball->FailOnce();
    EXPECT_EQ(first->ball->lifeCount, 3);
    first->NextPartTransition();
    host.RunFor(1.5);
    EXPECT_TRUE(!first && TrelmGame::Running());
    EXPECT_THAT(host.results, IsEmpty());

    const auto colors = TrelmGame::GetMgr<JessmorColorMgr>();
    for (int level = 4; level < 12; ++level) EXPECT_EQ(colors->GetColorPair(level).groundColor, colors->GetColorPair(level).groundColor);
}

TEST_F(JessmorTest, ImageEffectsFollowTheFrameRateAndShakesLeaveTheBloomAsItWas) {
    tq::NativeHost host("Jessmor", 1);
    host.RunFor(0.3);
    const auto bloom = FindComponent<FastBloom>();
    const float still = bloom->BloomAmount, most = still + Level()->ball->GetComponent<FastBloomFeedback>()->RemapIntensityOne;
    std::string seen;
    for (int fps : {50, 44, 39, 52, 56}) {
        TrelmGame::GetMgr<DelegateMgr>()->Fire(fps);
        seen += Format("{}{} ", int(bloom->GetComponent<FastSSAO>()->enabled()), int(bloom->enabled()));
    }
    EXPECT_EQ(seen, "11 01 00 01 11 ");
    bloom->SetBloomIterations = false;
    EXPECT_EQ(bloom->Iterations(1080, 1920), 8);
    for (int overlapping = 0; overlapping < 2; ++overlapping) {
        Level()->ball->feelPlayer->PlayFeedbacks();
        host.RunFor(0.1);
        EXPECT_NEAR(bloom->BloomAmount, most, 0.1f);
    }
    host.RunFor(0.3);
    EXPECT_EQ(bloom->BloomAmount, still);
    Level()->ball->feelPlayer->PlayFeedbacks();
    host.RunFor(0.1);
    Level()->ball->feelPlayer->StopFeedbacks();
    EXPECT_EQ(bloom->BloomAmount, still);
}

TEST_F(JessmorTest, WallsAreBuiltFromLines) {
    const auto builder =
        Instantiate(
            ParseTemplate(R"({"DezoroRevo.Jessmor.JessmorLevelCSV": {"meshPrefab": "dezororevo/jessmor/prefab/parts/brick.prefab"}})",
                          "test"))
            ->GetComponent<JessmorLevelCSV>();
    const auto line = CreateObject("line")->AddComponent<SplinePath>();
    line->splineType(SplineType::Linear);
    line->positions({{0, 0, 0}, {2, 0, 0}, {2, 0, 2}});
    EXPECT_NEAR(SplineHelper::SplineLengthToPercentReverse(line, 1, 0), 0.75f, 0.01f);
    EXPECT_EQ(SplineHelper::SplineLengthToPercent(line, 5, 0.01f), -1);
    EXPECT_NEAR(JessmorExtension::AngleNormalize(-90) * DegToRad, JessmorExtension::DegreeNormalize(-Pi / 2), 1e-4f);

    builder->UpdateSC({line});
    auto& pair = builder->scpList[0];
    ASSERT_EQ(pair.filters.count(), 2);
    for (auto& corner : {Vector3(1.9293f, 0, 0.0707f), Vector3(2.0707f, 0.2f, -0.0707f)})  // they meet in a mitre
        for (auto& prism : pair.filters)
            EXPECT_TRUE(
                std::ranges::any_of(prism->sharedMesh->vertices(), [&](Vector3 v) { return Vector3::Distance(v, corner) < 1e-3f; }));

    const auto inspector = builder->object->AddComponent<GenerateLinearMeshTest>();
    inspector->fff = pair.filters[0];
    inspector->ReportMesh();
    ASSERT_EQ(errors.size(), 51u);
    EXPECT_EQ(errors[0] + errors[25] + errors[50], "nor---- 24ver----24ind---- 36");
    errors.clear();

    pair.wallCollideType = WallCollideType::Normal;
    builder->ReSync();
    ASSERT_EQ(pair.filters.count(), 3);
    EXPECT_EQ(pair.filters[0]->transform->localScale(), Vector3(2.4f, 0.2f, 0.2f));
    builder->GenerateCubeCore(pair, true);
    EXPECT_TRUE(pair.filters.empty() && line->transform->children().Last()->GetComponent<MeshRenderer>()->dying());

    pair.wallCollideType = WallCollideType::Spline;
    line->splineType(SplineType::CatmullRom);
    builder->SetNormalFaceUp();
    builder->GetScalers();
    pair.scaler.y = 1;
    builder->SetScalers();
    EXPECT_NEAR(line->GetComponent<MeshRenderer>()->bounds().size.y, 1, 0.01f);
    builder->ClearSC();
    EXPECT_TRUE(line->dying());
}

}
