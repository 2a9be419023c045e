// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "minigames/games/component_games/voremulvo/Level.h"
#include "minigames/games/component_games/voremulvo/LittleMan.h"
#include "minigames/games/component_games/voremulvo/Props.h"
#include "minigames/games/component_games/voremulvo/UIMgr.h"
#include "tests/minigames/games/GameTest.h"

namespace DezoroRevo::VoRemulvo {

using VoRemulvoTest = GameTest;
static std::string State() { return TrelmGame::GetMgr<ProgressMgr>()->state(); }

TEST_F(VoRemulvoTest, FireThatTakesAllFiguresLosesTheLevel) {
    tq::NativeHost host("VoRemulvo", 3);
    host.RunFor(3);
    CurrentLevel()->GetComponentInChildren<VoRemulvoFireArea>()->BurnNode(CurrentPlayer()->highestPoint);
    host.RunFor(1.4);
    EXPECT_THAT(host.results, IsEmpty());
    host.RunFor(0.3);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

// The loss is on its way, whatever fills the box meanwhile; and a point comes only from a press after the pause.
TEST_F(VoRemulvoTest, TheLastPointLosesAndAPressRightAfterAPointPlacesNone) {
    tq::NativeHost host("VoRemulvo", 1);
    const auto left = [] { return CurrentPlayer()->usablePointNum; };
    host.Touches("0.7 tap world -0.87 -4 0 hold 0.3\n+0.05 tap world 0.87 -3 0 hold 0.7");
    host.RunFor(2.2);
    EXPECT_EQ(left(), CurrentPlayer()->pointNum - 1);
    CurrentPlayer()->usablePointNum = 0;
    CurrentLevel()->CheckGameResult();
    CurrentPlayer()->AddPointToBox(5);
    host.RunFor(1.2);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(VoRemulvoTest, AResetBringsBackWhatWasBlownUpAndNoOtherFollowsAtOnce) {
    tq::NativeHost host("VoRemulvo", 2);
    host.RunFor(0.5);
    auto rocks = [] { return TrelmGame::GetMgr<SceneGroundMgr>()->groundGroup->GetComponentsInChildren<VoRemulvoGround>().count(); };
    const int all = rocks();
    CurrentLevel()->GetComponentInChildren<VoRemulvoPropBomb>()->Boom();
    EXPECT_EQ(rocks(), all - 1);
    const auto first = CurrentLevel();
    host.entry->Reset();
    host.RunFor(0.3);
    const auto second = CurrentLevel();
    host.entry->Reset();  // too early
    host.RunFor(0.3);
    EXPECT_TRUE(!first && second && second == CurrentLevel());
    EXPECT_EQ(State(), "running");
    EXPECT_EQ(rocks(), all);
    host.entry->Reset();
    host.RunFor(0.3);
    EXPECT_FALSE(second);
}

TEST_F(VoRemulvoTest, TheGuideStaysWhileItsSpotIsInReach) {
    for (const bool aside : {false, true}) {
        tq::NativeHost host("VoRemulvo", 1);
        host.Touches(
            aside ? "0.7 drag world -0.87 -4 0 to world 2.6 -4 0 in 0.3 hold 0.3\n"
                    "+0.6 drag world 0.87 -3 0 to world 2.9 -2.4 0 in 0.3 hold 0.3\n"
                    "+0.6 tap world -0.87 -2 0"
                  : "0.7 tap world -0.87 -4 0 hold 0.3\n+0.5 tap world 0.87 -3 0 hold 0.3\n+0.5 drag world -0.87 -2 0 by 0.1 0 in 2");
        host.RunFor(3.6);
        EXPECT_EQ(TrelmGame::GetMgr<UIMgr>()->uiPlayerGuide->object->active(), !aside);
    }
}

TEST_F(VoRemulvoTest, GroundIsCutAlongItsOutlineFromARepeatedPicture) {
    MyJob job{10, 10, 2, 1, {{0, 0}, {10, 0}, {0, 10}}, {Color::red, Color::blue}};
    job.Execute();
    EXPECT_EQ(std::ranges::count_if(job.colors, [](auto& c) { return c.a > 0; }), 55);
    EXPECT_TRUE(job.colors[20] == Color::red && job.colors[31] == Color::blue && job.colors[99].a == 0);
}

TEST_F(VoRemulvoTest, ABarPressedAgainstRockIsDrawnFromPointToPoint) {
    tq::NativeHost host("VoRemulvo", 2);
    host.RunFor(0.5);
    const auto player = CurrentPlayer();
    const auto from = player->listPoint[0];
    const auto buried = Instantiate(player->point, from->transform->position() + Vector3(1, -3, 0), {}, player->pointPool);
    buried->GetComponent<RigidBody2D>()->bodyType(BodyType2D::Static);
    const auto bar = player->CreatNode(from, buried->GetComponent<VoRemulvoPoint>()).line;
    host.RunFor(1);
    EXPECT_LT(Vector3::Distance(bar->shapesLine->transform->TransformPoint(bar->shapesLine->end), buried->transform->position()), 0.01f);
}

// Open to scripts and content, but no level uses it.
TEST_F(VoRemulvoTest, RopesBreakFiguresFollowTheHighestBarAndAPingPongHandsOver) {
    tq::NativeHost host("VoRemulvo", 2);
    host.RunFor(0.5);
    const auto rope = CurrentLevel()->GetComponentInChildren<VoRemulvoRope>();
    EXPECT_EQ(rope->points.count(), 9);                   // 1.8 long
    EXPECT_EQ(rope->_lineRenderer->positionCount(), 11);  // the hook, and the end twice
    rope->RopeBreak(rope->points[4]->transform);
    host.RunFor(0.5);
    EXPECT_FALSE(rope->points[4]->active());

    const auto man = CurrentLevel()->littleMans[0];
    man->StopAllRoutines();
    man->Move(CurrentPlayer()->highestPoint);
    host.RunFor(1.2);
    EXPECT_EQ(man->transform->parent(), CurrentPlayer()->highestLine->transform);

    const auto swing = CreateObject("Swing")->AddComponent<CGameObjectPingPong>();
    const auto gift = CreateObject("Gift"), cup = CreateObject("Cup");
    swing->IsAttachGO = true;
    swing->OnCupExit = swing->object->AddComponent<TrelmFunc_OnCollideExit2D>();
    swing->AttachCol = gift->AddComponent<BoxCollider2D>();
    swing->AttachGO = gift;
    swing->ParentGo = cup;
    host.RunFor(0.1);
    Collision2D left;
    left.collider = swing->AttachCol;
    swing->OnCupExit->OnCollisionExit2D(left);
    EXPECT_EQ(gift->transform->parent(), cup->transform);
    for (auto& object : {swing->object, cup}) Destroy(object);
}

}
