#include "engine/physics/navigation.h"
#include "engine/core/engine.h"
#include "engine/physics/character.h"
#include "engine/physics/graphs.h"
#include "engine/physics/physics.h"
#include <gmock/gmock.h>
#include <random>

using namespace engine;

struct NavigationTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        Box({0, -0.5f, 0}, {20, 1, 20});  // the floor, and a wall across it that is open at one end
        Box({-1, 1, 0}, {18, 2, 1});
    }
    void TearDown() override { Stop(); }
    static Ref<SceneObject> Box(Vector3 at, Vector3 size) {
        auto o = CreateObject("box");
        o->transform->position(at);
        o->transform->localScale(size);
        o->AddComponent<BoxCollider>();
        return o;
    }
};

TEST_F(NavigationTest, WalksRoundAWall) {
    List<Vector3> way;
    ASSERT_TRUE(Navigation::FindPath({0, 0, -5}, {0, 0, 5}, way));
    EXPECT_GT(way.size(), 1u);
    EXPECT_FALSE(Navigation::FindPath({0, 0, -5}, {0, 0, 50}, way));  // off the floor
    Vector3 nearest;
    EXPECT_TRUE(Navigation::SamplePosition({5, 0.4f, 5}, 1, nearest));
    EXPECT_NEAR(nearest.y, 0, 1e-3f);

    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    agent->transform->position({0, 0, -5});
    agent->speed = 5;
    agent->SetDestination({0, 0, 5});
    EXPECT_TRUE(agent->isOnNavMesh());
    float widest = 0;
    for (int i = 0; i < 80; ++i) {
        Frame();
        Vector3 p = agent->transform->position();
        widest = std::max(widest, p.x);
        EXPECT_FALSE(std::abs(p.z) < 0.5f && p.x < 8) << "through the wall";
        if (i == 10) agent->isStopped(true);
        if (i == 20) agent->isStopped(false);
    }
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {0, 0, 5}), 0.1f);
    EXPECT_GT(widest, 8);

    auto door = Box({9, 1, 0}, {2, 2, 1});  // now nobody passes
    EXPECT_FALSE(agent->HasPathTo({0, 0, -5}));
    agent->SetDestination({0, 0, -5});
    RunFor(1);
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {0, 0, 1}), 0.1f);  // it comes up to the wall
    agent->SetDestination({0, 0, -6});
    RunFor(0.5);
    EXPECT_EQ(agent->destination(), agent->transform->position());  // and has nowhere better to go
    door->transform->position({9, 5, 0});
    for (int i = 0; i < 80; ++i) {
        agent->SetDestination({0, 0, -5});
        Frame();
    }
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {0, 0, -5}), 0.1f);
}

// Over blocks and slopes: the same ground is come upon from different heights.
TEST_F(NavigationTest, TheSameQuestionGetsTheSameAnswerWhateverWasAskedBefore) {
    std::mt19937 chance(3);
    auto number = [&](float from, float to) { return from + (to - from) * float(chance() % 1000) / 1000; };
    List<Ref<SceneObject>> boxes;
    for (int i = 0; i < 30; ++i) {
        auto box = Box({number(-9, 9), i % 2 ? 1 : 0.f, number(-9, 9)}, i % 2 ? Vector3(1.5f, 2, 1.5f) : Vector3(4, 0.5f, 4));
        if (i % 2 == 0) box->transform->eulerAngles({number(-25, 25), number(0, 90), 0});
        boxes.Add(box);
    }
    std::vector<std::pair<Vector3, Vector3>> questions(8);
    for (auto& [from, to] : questions) {
        from = {number(-9, 9), 0, number(-9, 9)};
        to = {number(-9, 9), 0, number(-9, 9)};
    }
    auto answers = [&] {
        std::map<float, List<Vector3>> ways;
        for (auto& [from, to] : questions) Navigation::FindPath(from, to, ways[from.x]);
        return ways;
    };
    const auto first = answers();
    Navigation::radius = 0.2f;
    answers();
    Navigation::radius = 0.3f;  // all is forgotten again
    std::ranges::reverse(questions);
    EXPECT_EQ(answers(), first);
    for (int i = 0; i < 10; ++i) {  // boxes go away and come back
        const auto box = boxes[i]->transform;
        const Vector3 place = box->position();
        for (float aside : {1.f, 2.f, 0.f}) {
            box->position(place + Vector3::right * aside);
            Physics::SyncTransforms();
            answers();
        }
    }
    EXPECT_EQ(answers(), first);
}

TEST_F(NavigationTest, EachOfACrowdGetsItsWay) {
    List<Ref<NavAgent>> crowd;
    for (int i = 0; i < 15; ++i) {
        auto agent = CreateObject("walker")->AddComponent<NavAgent>();
        agent->transform->position({float(i) - 9, 0, -5});
        agent->speed = 10;
        crowd.Add(agent);
    }
    for (int i = 0; i < 70; ++i) {
        for (auto& agent : crowd) agent->SetDestination({0, 0, 4 + float(i % 2) * 0.01f});  // anew in every frame
        Frame();
    }
    for (auto& agent : crowd) EXPECT_LT(Vector3::Distance(agent->transform->position(), {0, 0, 4}), 0.1f);

    RunFor(0.5);
    // Each has found its last way, and may search again.
    for (auto& agent : crowd) agent->SetDestination({0, 0, 9});  // where nothing is in the way, all set off at once
    Frame();
    for (auto& agent : crowd) EXPECT_GT(agent->transform->position().z, 4.5f);
}

TEST_F(NavigationTest, ADeckIsNotReachedFromBelowNorACharacterStoodOn) {
    Box({5, 2.9f, -5}, {4, 0.2f, 4});
    List<Vector3> way;
    EXPECT_FALSE(Navigation::FindPath({5, 0, -5}, {5, 3, -5}, way));

    CreateObject("hero")->AddComponent<CharacterController>()->transform->position({-5, 1, -5});
    ASSERT_TRUE(Navigation::FindPath({-8, 0, -5}, {-5, 0, -5}, way));
    EXPECT_LT(Vector3::Distance(way.Last(), {-5, 0, -5}), 0.01f);
}

TEST_F(NavigationTest, TheNearestGroundIsFoundSoonHoweverFarOneMayLook) {
    Vector3 nearest;
    ASSERT_TRUE(Navigation::SamplePosition({20, 0, 5}, 1e9f, nearest));
    EXPECT_LT(Vector3::Distance(nearest, {10, 0, 5}), 0.6f);
    Navigation::cellSize = 0;
    EXPECT_FALSE(Navigation::SamplePosition({0, 0, 5}, 1, nearest));
}

TEST_F(NavigationTest, AnAgentIsNotInItsOwnWayAndKeepsItsHeight) {
    auto agent = Box({0, 1.1f, -5}, {1, 2, 1})->AddComponent<NavAgent>();
    agent->baseOffset = 1.1f;
    agent->angularSpeed = 90;
    EXPECT_TRUE(agent->isOnNavMesh());
    agent->SetDestination({6, 1.6f, -5});
    RunFor(0.5);
    EXPECT_NEAR(agent->transform->eulerAngles().y, 45, 10);
    RunFor(3);
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {6, 1.1f, -5}), 0.01f);
    agent->transform->position({5, 1.1f, -5});  // somebody pushes it
    EXPECT_EQ(agent->destination(), agent->transform->position());
}

TEST_F(NavigationTest, AnAgentMindsADoorThatShutsAndWhereItIsPut) {
    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    auto z = [&] { return agent->transform->position().z; };
    agent->speed = 5;
    agent->transform->position({9, 0, -5});
    agent->SetDestination({9, 0, 5});
    Frame();
    auto door = Box({9, 1, 0}, {2, 2, 0.4f});
    RunFor(3);
    EXPECT_LT(z(), -0.2f);
    door->transform->position({9, 5, 0});
    RunFor(3, [&] { return z() > 0; });
    ASSERT_GT(z(), 0);
    agent->transform->position({0, 0, -5});  // round the wall again
    RunFor(1.5);
    EXPECT_LT(z(), -0.5f);
    RunFor(3, [&] { return z() > -0.3f; });
    door->transform->position({9, 1, 0});  // it shuts on the agent
    RunFor(0.5);
    EXPECT_GT(std::abs(z()), 0.4f);
}

TEST_F(NavigationTest, AnAgentThatIsPutElsewhereWhileItSearchesSetsOutFromThere) {
    Box({500, -0.5f, 0}, {60, 1, 60});
    Box({500, 1, 0}, {50, 2, 1});
    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    agent->transform->position({500, 0, -10});
    agent->SetDestination({500, 0, 10});
    Frame();
    EXPECT_EQ(agent->transform->position().z, -10);  // the search takes several frames
    agent->transform->position({500, 0, 5});
    RunFor(4);
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {500, 0, 10}), 0.1f);
}

TEST_F(NavigationTest, AnAgentTakesALift) {
    Box({7, 1.5f, -5}, {6, 3, 10});
    auto lift = Box({2, -0.1f, -5}, {4, 0.2f, 4})->transform;
    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    agent->transform->position({-5, 0, -5});
    agent->SetDestination({8, 3, -5});
    RunFor(3.5);
    agent->transform->SetParent(lift);
    while (lift->position().y < 2.9f) {
        lift->position(lift->position() + Vector3::up * 0.1f);
        Frame();
    }
    RunFor(5);
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {8, 3, -5}), 0.1f);
}

TEST_F(NavigationTest, AnAgentGoesUpToWhatStandsAtItsGoal) {
    auto tower = Box({0, 0, -5}, Vector3::one);
    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    for (Vector3 size : {Vector3(1, 1, 1), {1, 4, 1}, {4, 4, 4}}) {
        tower->transform->localScale(size);
        agent->transform->position({-8, 0, -5});
        agent->SetDestination(tower->transform->position());
        RunFor(5);
        EXPECT_NEAR(agent->transform->position().x, -size.x / 2 - 0.5f, 0.1f);
    }
}

TEST_F(NavigationTest, TilesMayLieALittleApart) {
    for (int i = 0; i < 11; ++i) Box({float(i) * 1.05f + 51.22f, -0.5f, 0}, {1, 1, 4});
    List<Vector3> way;
    EXPECT_TRUE(Navigation::FindPath({51, 0, 0}, {61, 0, 0}, way));
}

TEST_F(NavigationTest, ACrackInTheFloorStopsNobodyWhoCannotArrive) {
    for (int i = 0; i < 4; ++i) Box({float(i) * 2 + 51.25f, -0.5f, 0}, {1.85f, 1, 4});
    List<Ref<NavAgent>> crowd;
    for (int i = 0; i < 20; ++i) {
        auto agent = CreateObject("walker")->AddComponent<NavAgent>();
        agent->speed = 1;
        agent->transform->position({50.5f + float(i) / 20, 0, 0});
        agent->SetDestination({80, 0, 0});
        crowd.Add(agent);
    }
    RunFor(9);
    for (auto& agent : crowd) EXPECT_GT(agent->transform->position().x, 57);
}

TEST_F(NavigationTest, WhoFollowsDoesNotStopNowAndThen) {
    auto agent = CreateObject("dog")->AddComponent<NavAgent>();
    agent->transform->position({-9, 0, -5});
    agent->stoppingDistance = 1;
    agent->speed = 3;
    for (int i = 0; i < 70; ++i) {
        Vector3 before = agent->transform->position();
        agent->SetDestination({float(i) * 0.2f - 7, 0, -5});
        Frame();
        ASSERT_GT(Vector3::Distance(agent->transform->position(), before), 0.15f);
    }
}

TEST_F(NavigationTest, AnAgentGoesOverAHill) {
    for (float side : {-1.f, 1.f}) Box({4.8f * side, 0, -5}, {10, 0.2f, 4})->transform->eulerAngles({0, 0, -15 * side});
    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    agent->transform->position({-9.9f, 0, -5});
    agent->SetDestination({9.9f, 0, -5});
    float highest = 0;
    for (int i = 0; i < 120; ++i) {
        Frame();
        Vector3 at = agent->transform->position();
        EXPECT_NEAR(Physics::Raycast(at + Vector3::up * 3, Vector3::down).distance, 3, 0.01f) << at.x;
        highest = std::max(highest, at.y);
    }
    EXPECT_GT(highest, 1);
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {9.9f, 0, -5}), 0.2f);
}

TEST_F(NavigationTest, AGoalOnAnIslandIsGivenUpSoon) {
    Box({0, -0.5f, 60}, {80, 1, 80});
    Box({60, -0.5f, 60}, {4, 1, 4});
    auto time = [](Vector3 from, Vector3 to) {
        List<Vector3> way;
        auto start = std::clock();
        EXPECT_FALSE(Navigation::FindPath(from, to, way));
        return std::clock() - start;
    };
    Box({200, -0.5f, 60}, {80, 1, 80});
    const auto island = time({0, 0, 60}, {60, 0, 60}), all = time({0, 0, 60}, {200, 0, 60});
    EXPECT_LT(10 * island, all);                           // between two large floors all is searched
    EXPECT_LT(100 * time({0, 0, 60}, {130, 0, 60}), all);  // where there is no floor nothing is
}

TEST_F(NavigationTest, GroundThatWasLookedAtAheadIsForgottenWhereItChanges) {
    CreateObject("Ahead")->AddComponent<NavMeshBuilder>()->transform->position({0, 0, -5});
    RunFor(6);
    List<Vector3> way;
    EXPECT_TRUE(Navigation::FindPath({0, 0, -5}, {0, 0, 5}, way));
    auto gate = Box({9, 1, 0}, {2, 2, 1});
    RunFor(1);
    EXPECT_FALSE(Navigation::FindPath({0, 0, -5}, {0, 0, 5}, way));
    DestroyNow(gate);
    RunFor(1);
    EXPECT_TRUE(Navigation::FindPath({0, 0, -5}, {0, 0, 5}, way));
}

TEST_F(NavigationTest, ALargeThingThatMovesElsewhereHoldsNobodyUp) {
    Box({500, -0.5f, 0}, {60, 1, 60});
    Box({500, 1, 0}, {50, 2, 1});
    auto above = Box({500, 30, 0}, {10, 3, 10});
    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    agent->transform->position({500, 0, -10});
    agent->speed = 12;
    agent->SetDestination({500, 0, 10});
    for (int i = 0; i < 80; ++i) {
        above->transform->position({500, float(30 + i % 2), 0});
        Frame();
    }
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {500, 0, 10}), 0.1f);
}

TEST_F(NavigationTest, AFenceWithoutAGapIsAnsweredWithAnError) {
    auto grid = CreateObject("Grid")->AddComponent<GridGraph>();
    grid->rows = 5;
    grid->maxNearestDistance = 3;
    auto node = [&](int x, int y) { return grid->GetNearest({float(x) - 7.5f, float(y) - 2}, false); };
    EXPECT_EQ(node(3, 2)->index, 35);
    EXPECT_FALSE(grid->GetNearest({0, -2000, 0}));
    for (int y = 0; y < 4; ++y) node(8, y)->walkable = false;

    auto wolf = CreateObject("Wolf");
    auto seeker = wolf->AddComponent<PathSeeker>();
    wolf->AddComponent<PathFollower>();
    List<Vector3> sheep{node(15, 0)->position, node(10, 0)->position};
    List<GraphPath> answers;
    auto ask = [&] {
        wolf->transform->position(node(5, 0)->position);
        seeker->StartMultiTargetPath(wolf->transform->position(), sheep, [&](const GraphPath& p) { answers.Add(p); });
    };
    ask();
    EXPECT_TRUE(answers.empty());
    RunFor(4);  // 13 cells through the gap, 3 a second
    EXPECT_NE(wolf->transform->position(), sheep[1]);
    RunFor(0.6);
    EXPECT_EQ(wolf->transform->position(), sheep[1]);

    node(8, 4)->walkable = false;
    ask();
    RunFor(1);
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_EQ(answers[0].target, 1);
    EXPECT_FALSE(answers[0].error);
    ASSERT_EQ(answers[0].ways.count(), 2);
    EXPECT_EQ(answers[0].ways[0].Last(), sheep[0]);  // the farther one, past the other
    EXPECT_EQ(answers[0].ways[1], answers[0].points);
    EXPECT_TRUE(answers[1].error);
    EXPECT_TRUE(answers[1].ways[0].empty());
    EXPECT_EQ(wolf->transform->position(), node(5, 0)->position);
}

TEST_F(NavigationTest, AFollowerGoesFromPointToPointRoundTheWall) {
    auto graph = CreateObject("Points")->AddComponent<PointGraph>();
    graph->root = graph->transform;
    for (Vector3 p : {Vector3(0, 1, -5), {9, 1, -2}, {9, 1, 2}, {-1, 1, 1}, {0, 1, 5}})
        CreateObject("Point", graph->root)->transform->position(p);
    auto hero = CreateObject("Hero")->AddComponent<PathFollower>();
    const Vector3 start(-1, 1, -2);  // the nearest point lies behind the wall
    hero->transform->position(start);
    hero->destination = CreateObject("Exit")->transform;
    hero->destination->position({-1, 1, 6});
    hero->canMove = false;
    RunFor(1);
    EXPECT_EQ(hero->transform->position(), start);
    hero->canMove = true;
    for (int i = 0; i < 120; ++i) {
        Frame();
        Vector3 p = hero->transform->position();
        EXPECT_FALSE(std::abs(p.z) < 0.5f && p.x < 8) << "through the wall";
    }
    EXPECT_EQ(hero->transform->position(), Vector3(-1, 1, 6));
}
