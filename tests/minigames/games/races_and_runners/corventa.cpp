// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/camera.h"
#include "framework/core/LuaEnvironment.h"
#include "minigames/games/races_and_runners/corventa/AIPlayer.h"
#include "minigames/games/races_and_runners/corventa/Screens.h"
#include "minigames/games/races_and_runners/corventa/TrackPieces.h"
#include "tests/minigames/games/GameTest.h"

using namespace Corventa;

struct CorventaTest : GameTest {
    static Ref<GameManager> Game() { return GameManager::Instance; }
    static Ref<Player> Runner() { return Game()->runner->GetComponent<Player>(); }
    static Ref<Player> Rival() { return Game()->aiRunner->GetComponent<Player>(); }
    static Part PartOf(int id) { return StaticPool::Get<PartStatic>()->GetByKey(id); }
    static void StartRace(tq::NativeHost& host) {
        host.Touches(Format("{} tap 0.5 0.3", host.time() + 0.1));
        host.RunFor(2);
        ASSERT_EQ(Game()->State(), GameState::Playing);
    }
    static void Drag(float pixels, double seconds) {
        Input::FeedTouch(0, TouchPhase::Began, {540, 600});
        Frame();
        Input::FeedTouch(0, TouchPhase::Moved, {540 + pixels, 600});
        RunFor(seconds);
        Input::FeedTouch(0, TouchPhase::Ended, {540 + pixels, 600});
        Frame();
    }
};

TEST_F(CorventaTest, TheRivalComesToTheFinishByItself) {
    for (int level : {1, 2, 3})
        for (int seed : {1, 2}) {
            Restart(seed);
            tq::NativeHost host("Corventa", level);
            StartRace(host);
            Runner()->enabled(false);
            while (!host.over() && host.time() < 60) host.Frame();
            EXPECT_THAT(host.results, ElementsAre(Lost)) << "level " << level << " seed " << seed;
        }
}

TEST_F(CorventaTest, PartsReplaceTheWorseAndFallOffByPriority) {
    tq::NativeHost host("Corventa", 1);
    const int wood = 21, steel = 22, carbon = 23, engine = 31, body = 41, frame = 11, skis = 64;
    PlayerCollectableData parts;
    for (auto [wheel, isFront, front, back] : {std::tuple(wood, true, wood, 0),
                                               {steel, false, wood, steel},
                                               {wood, true, wood, steel},
                                               {carbon, true, carbon, steel},
                                               {wood, false, carbon, wood},
                                               {carbon, false, carbon, carbon},
                                               {wood, true, wood, carbon}}) {
        EXPECT_EQ(parts.UpdateData(PartOf(wheel)), isFront);
        EXPECT_EQ(parts.wheels[0]->Id(), front);
        EXPECT_EQ(parts.wheels.count() > 1 ? parts.wheels[1]->Id() : 0, back);
    }
    for (int id : {engine, body, frame, skis}) parts.UpdateData(PartOf(id));
    EXPECT_EQ(parts.CalculateActualSpeed(), 1 + 3 + 2 + 2 + 1 + 2);
    for (int i = 0; i < 20; ++i) {
        auto left = parts;
        auto fallen = left.OnDropPart();
        EXPECT_THAT(fallen.count(), testing::AllOf(testing::Ge(3), testing::Le(5)));
        EXPECT_EQ(fallen[0]->Id(), body);
        EXPECT_EQ(fallen[1]->Id(), engine);
        EXPECT_EQ(left.GetAll().count(), 5 - fallen.count());
        EXPECT_TRUE(left.CheckIsUpWater());
    }
    parts.ClearAll();
    parts.UpdateData(PartOf(skis));
    EXPECT_THAT(parts.OnDropPart(), IsEmpty());
}

TEST_F(CorventaTest, AScriptGivesARunnerParts) {
    constexpr const char* script = R"lua(
        local C = CS.Corventa
        local game = C.GameManager.Instance
        local runner = game.Runner:GetComponent(C.Player)
        runner:OnTriggerCollectable(game.levelGo.transform:Find("Pickup").object:GetComponent(C.Collectable))
        local parts = runner.playerCollectable.CollectableData
        return game.State == C.GameState.Playing, game.LevelStaticItem.AiSpeed, parts.frame.Model, #parts:GetAll(), C.EventDefine.Win
    )lua";
    tq::NativeHost host("Corventa", 1);
    StartRace(host);
    EXPECT_EQ(Value(Dravo::Script::LuaEnvironment::LuaEnv()->Run(script, "=test")).text(), "[true, 95, Frame1, 1, 101]");
}

TEST_F(CorventaTest, TheRivalKeepsTheRaceClose) {
    tq::NativeHost host("Corventa", 2);
    StartRace(host);
    auto gap = [&](float runner, float rival) {  // along the first leg
        Runner()->transform->position({-7, 0, runner});
        Rival()->transform->position({7, 0, rival});
        Frame();
        return Rival()->CalSpeed();
    };
    Runner()->canMove = Rival()->canMove = false;
    EXPECT_NEAR(gap(70, 10), 1.25f * Runner()->CalSpeed(), 0.01f);
    EXPECT_TRUE(Rival()->playerCollectable->CheckIsHaveBody());
    EXPECT_FLOAT_EQ(gap(26, 10), std::max(Runner()->CalSpeed(), Rival()->RealSpeed()));  // keeps level
    gap(15, 10);
    EXPECT_FLOAT_EQ(gap(10, 30), Rival()->RealSpeed());
    EXPECT_NEAR(gap(5, 110), 0.6f * Rival()->RealSpeed(), 0.01f);
    EXPECT_FLOAT_EQ(gap(30, 20), Rival()->RealSpeed());
}

TEST_F(CorventaTest, TheRivalLooksForNothingWhileItSpins) {
    tq::NativeHost host("Corventa", 1);
    StartRace(host);
    Rival()->transform->position({2.5f, 0, 60});
    Rival()->playerCollectable->OnTriggerCollectable(PartOf(11));
    Rival()->OnTriggerObstacle();
    Rival()->aiPlayer->OnTriggerCollectable();  // it steers to nothing
    RunFor(0.3);
    EXPECT_FALSE(Rival()->CanMove() || Rival()->aiPlayer->targetCollectable);
    RunFor(0.5);
    EXPECT_TRUE(Rival()->CanMove());
}

TEST_F(CorventaTest, WhoIsHitOnFootLoses) {
    tq::NativeHost host("Corventa", 1);
    StartRace(host);
    Runner()->OnTriggerObstacle();
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(CorventaTest, AWallStopsSteeringOneWayOnly) {
    tq::NativeHost host("Corventa", 1);
    StartRace(host);
    Runner()->playerCollectable->OnTriggerCollectable(PartOf(11));
    auto steer = [&](float pixels) {
        Runner()->transform->position({-6.7f, 0, 10});
        RunFor(0.1);
        Drag(pixels, 0.4);
        return Runner()->transform->position().x + 6.7f;
    };
    EXPECT_NEAR(steer(-150), 0, 0.1f);
    EXPECT_GT(steer(150), 2);
}

TEST_F(CorventaTest, WaterCarriesSkisAndSinksTheRest) {
    for (bool skis : {true, false}) {
        tq::NativeHost host("Corventa", 2);
        StartRace(host);
        if (skis) Runner()->playerCollectable->OnTriggerCollectable(PartOf(64));
        Runner()->transform->position({6.8f, 0, 116});
        RunFor(1.5);
        EXPECT_NEAR(Runner()->transform->position().y, skis ? 0 : -1.6f, 0.1f);
        RunFor(2.5);
        EXPECT_GT(Runner()->transform->position().z, 171);
        EXPECT_NEAR(Runner()->transform->position().y, 0, 0.1f);
        EXPECT_FALSE(Runner()->IsUpWater());
    }
}

TEST_F(CorventaTest, ABoxStandsUntilARunnerPushesIt) {
    tq::NativeHost host("Corventa", 2);
    StartRace(host);
    auto box = Game()->levelGo->GetComponentInChildren<PushBox>();
    box->beginPos = {-2.5f, 1.2f, 25};
    Frame();
    box->_rigidbody->velocity({0, 0, 5});
    RunFor(0.5);
    EXPECT_EQ(box->transform->position(), box->beginPos);
    RunFor(3);
    EXPECT_GT(box->transform->position().z, 30);
    EXPECT_GT(Runner()->transform->position().z, 28);
}

TEST_F(CorventaTest, TheResetButtonLaysTheTrackAnew) {
    tq::NativeHost host("Corventa", 2);
    StartRace(host);
    const float length = Game()->CurLevel()->totalDistance, view = Game()->gameCamera->fieldOfView;
    for (int i = 0; i < 2; ++i) {
        Runner()->OnTriggerNox();
        Runner()->OnTurnAround(TurnAroundType::Left);
        host.RunFor(0.5);
        EXPECT_NE(Game()->gameCamera->fieldOfView, view);
        Game()->levelView->OnClickReset();
        host.RunFor(0.2);
        EXPECT_EQ(Game()->State(), GameState::Idle);
        EXPECT_EQ(Runner()->transform->position(), Game()->CurLevel()->playPos);
        StartRace(host);
        EXPECT_EQ(Game()->CurLevel()->totalDistance, length);
        EXPECT_EQ(Game()->gameCamera->fieldOfView, view);
    }
}
