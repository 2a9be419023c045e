// Whole roads to a win and a loss are in tests/touches/.
#include "engine/ui/input.h"
#include "minigames/games/block_and_path/vunuvrisk/Bucket.h"
#include "minigames/games/block_and_path/vunuvrisk/LevelView.h"
#include "tests/minigames/games/GameTest.h"

using namespace VuNuvrisk;

class VuNuvriskTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void SetUp() override {
        GameTest::SetUp();
        host.emplace("VuNuvrisk", 2);  // six balls
        host->RunFor(0.5);
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    static List<Ref<BallTrigger>>& Balls() { return BallFac::Instance()->ballList; }
    static Ref<FunctionDoor> Door(const std::string& name) { return Find(name + "/Gap")->GetComponent<FunctionDoor>(); }
    static void Send(Ref<Component> into, int ball) { into->OnTriggerEnter(Balls()[ball]->sphereCollider); }
};

TEST_F(VuNuvriskTest, EachFingerTurnsTheMazeAndSoDoesAMouse) {
    auto maze = MazeRotateCtrl::Instance();
    host->Touches("0.6 drag 0.8 0.583 to 0.5 0.752\n0.6 second drag 0.2 0.583 to 0.5 0.414");
    host->RunFor(1);
    EXPECT_NEAR(maze->m_localEluer.z, 180, 3);
    for (int step = 0; step <= 9; ++step) {  // a quarter back
        const float angle = float(90 - 10 * step) * DegToRad;
        Input::FeedMouse(Vector2(540, 1120) + Vector2(std::cos(angle), std::sin(angle)) * 300);
        if (step == 0) Input::FeedButton(0, true);
        host->Frame();
    }
    Input::FeedButton(0, false);
    host->Frame();
    Input::FeedMouse({540, 1420});  // nothing held
    host->Frame();
    EXPECT_NEAR(maze->m_localEluer.z, 90, 4);
}

TEST_F(VuNuvriskTest, DoorsCountTheirBalls) {
    auto treble = Door("Treble"), half = Door("Half"), minus = Door("Minus");
    Send(treble, 0);
    EXPECT_EQ(Balls().count(), 8);
    Send(treble, 0);
    Send(treble, 7);  // born here
    EXPECT_EQ(Balls().count(), 8);
    Send(half, 0);
    EXPECT_EQ(Balls().count(), 7);
    for (int again = 0; again < 3; ++again) Send(half, 0);  // the second may pass, as often as it likes
    EXPECT_EQ(Balls().count(), 7);
    for (int left = 3; left > 0; --left) {
        Send(minus, 0);
        EXPECT_EQ(minus->numTxt->text, Format("-{}", left));
    }
    for (int more = 0; more < 2; ++more) Send(minus, 0);  // it is gone after the first
    EXPECT_EQ(Balls().count(), 3);
    EXPECT_FALSE(minus->meshRenderer->enabled());
    half->doorType = EnumDoorType::kAdd;
    Send(half, 1);
    EXPECT_EQ(BallFac::Instance()->totalBallNum, 3);
}

TEST_F(VuNuvriskTest, ADoorThatTakesTheLastBallOutsideEndsTheLevel) {
    auto bucket = FindComponent<FillTrigger>();
    Send(bucket, 0);
    Send(bucket, 1);
    for (int taken = 0; taken < 4; ++taken) Send(Door("Minus"), 2);
    host->RunFor(2.2);
    EXPECT_THAT(host->results, ElementsAre(Lost));
    host->entry->Reset();  // the same level, and a result of its own
    host->RunFor(0.5);
    EXPECT_EQ(Balls().count(), 6);
    EXPECT_EQ(FindComponent<LevelView>()->numTxt->text(), "6");
    FindComponent<LevelView>()->OnBackBtn();
    EXPECT_THAT(host->results, ElementsAre(Lost, Lost));
}

TEST_F(VuNuvriskTest, ADoorThatTakesAllBallsEndsTheLevel) {
    auto minus = Door("Minus");
    minus->m_reduceNum = 6;
    while (!Balls().empty()) Send(minus, 0);
    host->RunFor(1.8);
    EXPECT_THAT(host->results, IsEmpty());  // the smoke is watched first
    EXPECT_TRUE(Find("Bucket/Smoke(Clone)"));
    host->RunFor(0.4);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}

TEST_F(VuNuvriskTest, TheDrainTakesTheOldestBallButNotFromTheScreensCount) {
    auto bucket = FindComponent<FillTrigger>();
    auto drain = FindComponent<DestroyTrigger>();
    bucket->fillNum = 2;
    auto oldest = Balls()[0];
    for (int ball = 0; ball < 3; ++ball) {
        Send(drain, ball);
        Send(bucket, ball);
    }
    EXPECT_FALSE(oldest->object->active());
    EXPECT_EQ(Balls().count(), 5);
    EXPECT_EQ(bucket->m_ballList.count(), 2);
    EXPECT_EQ(bucket->m_count, 3);
    EXPECT_EQ(BallFac::Instance()->totalBallNum, 6);
}

TEST_F(VuNuvriskTest, WhatNoLevelAsksForWorksToo) {
    auto gray = CreateObject("Gray", host->entry->gameObj->transform)->AddComponent<NbGray>();
    gray->grayImg = gray->object->AddComponent<Image>();
    gray->SetBtnGray(false);
    EXPECT_FALSE(gray->isGray || gray->object->activeSelf());
    EXPECT_TRUE(ColorCtrl::Instance()->colorList.Contains(ColorCtrl::Instance()->GetRandomColor()));
    SaveData::Instance()->AddLevel();
    EXPECT_EQ(SaveData::Instance()->Level, 3);
    host->entry->Suspend();
    EXPECT_EQ(host->entry->State(), tq::GAME_STATE::SUSPEND);
}
