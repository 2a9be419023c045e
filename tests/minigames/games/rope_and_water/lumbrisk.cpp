// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/rope_and_water/lumbrisk/Containers.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelView.h"
#include "minigames/games/rope_and_water/lumbrisk/RopeController.h"
#include "tests/minigames/games/GameTest.h"

using namespace Lumbrisk;

class LumbriskTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    void Play(int level, const std::string& touches) {
        host.emplace("Lumbrisk", level);
        host->Touches(touches);
    }
    bool Reaches(int stage) {
        for (double end = host->time() + 15; host->time() < end; host->Frame())
            if (auto level = LevelCtrl::Instance(); level && level->LevelIndex() == stage && level->isCanDraw) return true;
        return false;
    }
    static int Balls() { return BallFac::Instance()->ballList.count(); }
    static float Eye() { return GameMgr::Instance()->mainCamera->transform->position().y; }
};

TEST_F(LumbriskTest, ARestartKeepsTheStageUntilTheLevelHasEnded) {
    Play(3, "1 drag world -6.6 4.4 0 to world 3.4 0.2 0 in 1.2");
    ASSERT_TRUE(Reaches(0) && Reaches(1));
    const int reached = LevelCtrl::Instance()->recordBallNum;
    EXPECT_GT(reached, 0);
    for (int again = 0; again < 2; ++again) {
        host->entry->Reset();
        host->entry->Reset();  // while it is being built
        host->RunFor(2.5);
        EXPECT_EQ(LevelCtrl::Instance()->LevelIndex(), 1);
        EXPECT_EQ(Balls(), reached);
        EXPECT_FLOAT_EQ(Eye(), -20);
    }
    FindComponent<LevelView>()->OnBackBtn();
    EXPECT_THAT(host->results, ElementsAre(Lost));
    host->entry->Reset();
    host->RunFor(0.5);
    EXPECT_EQ(LevelCtrl::Instance()->LevelIndex(), 0);
    EXPECT_EQ(Balls(), 12);
    EXPECT_FLOAT_EQ(Eye(), 0);
}

TEST_F(LumbriskTest, ARestartAfterALoopBurstsTheBigBallsAgain) {
    Play(2,
         "1 drag world -5.4 3.4 0 to world -5.4 7.3 0 to world 0.2 6.6 0 to world 4.5 7.9 0 to world 5.7 5 0 to world 2 1 0 to world -5.2 "
         "3.2 0 in 2");
    host->RunFor(0.5);
    Find("Ring 1")->transform->position({0.2f, 6.6f, 0});  // a loop isn't tied to rings
    ASSERT_TRUE(Reaches(1));
    FindComponent<LevelView>()->OnRestartBtn();
    host->RunFor(0.3);
    EXPECT_EQ(Balls(), 0);
    EXPECT_EQ(LevelCtrl::Instance()->LevelIndex(), 0);
    EXPECT_TRUE(Reaches(1));
    EXPECT_EQ(Balls(), 15);
}

TEST_F(LumbriskTest, TwoRoundsOfTheFingerAreALoopToo) {
    const std::string round =
        " to world -5.4 7.3 0 to world 0.2 6.6 0 to world 4.5 7.9 0 to world 5.7 5 0 to world 2 1 0 to world -5.2 3.2 0";
    Play(2, "1 drag world -5.4 3.4 0" + round + round + " in 4");
    EXPECT_TRUE(Reaches(1));
}

TEST_F(LumbriskTest, ARopeThatBeginsBesideARingIsTiedToIt) {
    for (std::string begin : {"-7.2 4.2 0 to \"Ring 1\"", "-6 1.6 0"}) {
        Play(1, "1 drag world " + begin + " to \"Ring 2\" in 1");
        host->RunFor(10);
        EXPECT_THAT(host->results, ElementsAre(Won)) << begin;
    }
}

TEST_F(LumbriskTest, ARopeMayEndAtTheRingBesideWhichItBegan) {
    Play(1, "1 drag world -7.2 4.2 0 to world 0 1 0 to world 0 6 0 to \"Ring 1\" in 1");
    host->RunFor(2.5);
    EXPECT_GT(FindComponent<RopeController>()->mTouchPosList.count(), 20);
}

TEST_F(LumbriskTest, AHeapOnALooseBarLosesSoon) {
    Play(1, "1 drag world -7 5 0 to world 4 -10 0 in 1");
    host->RunFor(12);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}

TEST_F(LumbriskTest, OnceTheBucketIsFullADoorThatTakesTheLastBallChangesNothing) {
    Play(1, "");
    host->RunFor(0.5);
    GameMgr::Instance()->curLevelTargetNum = 1;
    auto& balls = BallFac::Instance()->ballList;
    FindComponent<FillTrigger>()->OnTriggerEnter2D(balls[0]->circleCollider2D);
    auto door = FindComponent<FunctionDoor>();
    door->doorType = EnumDoorType::kAdd;
    door->OnTriggerEnter2D(balls[0]->circleCollider2D);
    EXPECT_EQ(balls.count(), 11);
    door->doorType = EnumDoorType::kReduce;
    door->m_reduceNum = 11;
    while (!balls.empty()) door->OnTriggerEnter2D(balls[0]->circleCollider2D);
    EXPECT_FALSE(door->GetComponent<Collider2D>()->enabled());
    host->RunFor(2.2);
    EXPECT_THAT(host->results, ElementsAre(Won));
}

TEST_F(LumbriskTest, ALineIsThinnedAndItsCornersAreCut) {
    List<PathFrame> line;
    for (Vector3 p : {Vector3(0, 0, 0), {1, 0, 0}, {2, 0, 0}, {3, 2, 0}, {5, 2, 0}, {5, -1, 1}}) line.Add({.position = p});
    const auto thin = Decimate(line, 0.01f);
    ASSERT_EQ(thin.count(), 5);  // without the second
    EXPECT_EQ(thin[1].position, Vector3(2, 0, 0));

    for (uint32_t levels = 1; levels <= 3; ++levels) {
        List<Vector3> cut;
        for (auto& frame : line) cut.Add(frame.position);
        for (uint32_t k = 0; k < levels; ++k) {
            List<Vector3> next;
            for (int i = 0; i + 1 < cut.count(); ++i)
                next.AddRange({Vector3::Lerp(cut[i], cut[i + 1], 0.25f), Vector3::Lerp(cut[i], cut[i + 1], 0.75f)});
            cut = next;
        }
        cut[0] = line[0].position;
        cut.Last() = line.Last().position;
        const auto smooth = Chaikin(line, levels);
        ASSERT_EQ(smooth.count(), cut.count());
        for (int i = 0; i < cut.count(); ++i) EXPECT_EQ(smooth[i].position, cut[i]) << i;
    }
}

TEST_F(LumbriskTest, WhatNoLevelAsksForWorksToo) {
    Play(1, "1 drag \"Ring 1\" to \"Ring 2\" in 0.5");
    host->RunFor(0.2);
    auto ring = FindComponent<AnchorCircleCtrl>();
    auto thickness = [&] { return ring->GetComponent<CircleCollider2D>()->radius(); };
    const float before = thickness();
    ring->SetSelectStatus();
    EXPECT_LT(thickness(), before);
    ring->SetSelectStatus();  // its stroke was thrown away: it is as easy to hit as before
    EXPECT_EQ(thickness(), before);

    auto mover = ring->object->AddComponent<BezierMove>();
    auto moved = CreateObject("Moved", ring->transform);
    bool arrived = false;
    mover->Init({1, 0, 0}, {1, 1, 0}, {2, 1, 0}, moved->transform, 60, 75);
    for (int step = 0; step < 500 && !arrived; ++step) mover->Move([&] { arrived = true; });
    EXPECT_TRUE(arrived);
    EXPECT_LT(Vector3::Distance(moved->transform->position(), {2, 1, 0}), 0.2);

    auto rope = FindComponent<RopeController>();
    auto follower = CreateObject("Follower", rope->transform);
    rope->m_collisionList.Add(follower);
    host->RunFor(1.5);
    EXPECT_EQ(follower->transform->parent(), rope->mRopeRenderer->transform);
}

TEST_F(LumbriskTest, ARestartSetsUpNoLevelThatDoesntExist) {
    Play(9999, "");
    host->entry->Reset();
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("no such level: 9999"));
    host->entry->Fail();
    host->entry->Reset();  // loads it anew
    host->RunFor(0.3);
    EXPECT_EQ(host->entry->State(), tq::GAME_STATE::LOADING);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("no such level: 9999"));
}
