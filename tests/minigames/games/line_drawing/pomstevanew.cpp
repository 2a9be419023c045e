// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/line_drawing/pomstevanew/DrawLine.h"
#include "engine/draw/screen.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/line_drawing/pomstevanew/PlayerCtrl.h"
#include "minigames/games/line_drawing/pomstevanew/PomstevaNewEnter.h"
#include "tests/minigames/games/GameTest.h"

using namespace PomstevaNew;
using PomstevaNewTest = GameTest;

// Each is drawn twice, let go the first time and brought to the enemy the second, while another finger meddles and this one rests.
TEST_F(PomstevaNewTest, OddStrokesHarmNothing) {
    List<Vector2> scribble;
    for (int i = 0; i < 5000; ++i) scribble.Add({540 + 300 * std::cos(float(i) * 0.013f), 480 + 120 * std::sin(float(i) * 0.029f)});
    const std::pair<const char*, List<Vector2>> strokes[] = {
        {"a single point", {{540, 473}}},
        {"off the screen and back", {{540, 473}, {-300, 400}, {400, -100}, {1250, 400}, {540, 500}}},
        {"across itself", {{540, 473}, {700, 600}, {700, 473}, {540, 600}, {540, 473}, {540, 473}}},
        {"5,000 points", scribble}};
    for (auto& [what, places] : strokes) {
        SCOPED_TRACE(what);
        tq::NativeHost host("PomstevaNew", 1);
        host.RunFor(0.1);
        const auto panel = FindComponent<DrawLine>();
        const auto line = FindComponent<LineByMesh>();
        for (bool toEnemy : {false, true}) {
            PointerEvent finger;
            panel->OnBeginDrag(finger);
            for (auto& place : places) {
                finger.position = place;
                panel->OnDrag(finger);
            }
            host.RunFor(0.5);
            if (toEnemy) {
                finger.current.object = FindComponent<EnemyCtrl>()->object;
                panel->OnDrag(finger);
            }
            panel->OnEndDrag(finger);
            EXPECT_EQ(line->points.count(), toEnemy ? places.count() + 3 : 0);
        }
        while (host.results.empty() && host.time() < 120) host.Frame();
        EXPECT_THAT(host.results, ElementsAre("Finish [false, 1]"));
    }
}

TEST_F(PomstevaNewTest, GatesReckon) {
    struct Row {
        const char *gate, *label;
        int before, after, inView;
    };
    for (auto& [name, label, before, after, inView] : {Row{"add", "+20", 45, 65, 50},
                                                       {"sub", "−35", 65, 30, 30},
                                                       {"sub", "-5", 5, 0, 0},
                                                       {"mul", "×3", 10, 30, 30},
                                                       {"mul", "x0", 10, 0, 10},  // they go on, and lose the fight
                                                       {"mul", "×1000", 999'999'998, 999'999'999, 50},
                                                       {"div", "÷3", 10, 3, 3},
                                                       {"div", "÷0", 10, 0, 0},
                                                       {"add", "+many", 5, 5, 5},
                                                       {"door", "+5", 5, 5, 5}}) {
        SCOPED_TRACE(Format("{} {} at {}", name, label, before));
        tq::NativeHost host("PomstevaNew", 1);
        host.RunFor(0.1);
        const auto herd = FindComponent<PlayerCtrl>();
        herd->AddPlayerCount(before - 1);
        const auto gate = Find("add")->GetComponent<Collider2D>();
        gate->object->name(name);
        gate->GetComponentInChildren<Text>()->text(label);
        herd->OnTriggerEnter2D(gate);
        herd->OnTriggerExit2D(gate);
        EXPECT_EQ(herd->playerCount, after);
        EXPECT_EQ(herd->transform->childCount(), inView);
        host.RunFor(1.5);
        EXPECT_THAT(host.results, testing::SizeIs(inView ? 0 : 1));
    }
}

TEST_F(PomstevaNewTest, EveryGateOnTheWayCounts) {
    for (auto [level, way, most] : {std::tuple(3, "add in 0.4 to mul in 0.5", (1 + 7) * 2),
                                    {3, "mul in 0.4 to add in 0.45", 1 * 2 + 7},
                                    {1, "world -3.6 -2.38 0 in 0.5 to world -0.8 -2.38 0 in 0.5 to mul in 0.4", (1 + 5) * 2}}) {  // its rim
        SCOPED_TRACE(way);
        tq::NativeHost host("PomstevaNew", level);
        host.Touches(Format("0.1 drag Herd to {} to enmey", way));
        int seen = 0;
        while (host.results.empty() && host.time() < 20) {
            host.Frame();
            seen = std::max(seen, FindComponent<PlayerCtrl>()->playerCount);
        }
        EXPECT_EQ(seen, most);
    }
}

// Eight figures stand there, whatever their label says.
TEST_F(PomstevaNewTest, EveryFightEnds) {
    for (auto [pigs, monsters, won] : {std::tuple(9, 8, true), {8, 8, false}, {5, 8, false}, {5, 3, false}, {20, 30, false}}) {
        SCOPED_TRACE(Format("{} against {}", pigs, monsters));
        tq::NativeHost host("PomstevaNew", 1);
        host.RunFor(0.1);
        FindComponent<EnemyCtrl>()->enemyCount = monsters;
        const auto herd = FindComponent<PlayerCtrl>();
        herd->AddPlayerCount(pigs - 1);
        herd->PlayerMove({{0, -487}, {0, -480}, {0, -480}});
        host.RunFor(4);
        EXPECT_THAT(host.results, ElementsAre(won ? "Finish [true, 1]" : "Finish [false, 1]"));
    }
}

TEST_F(PomstevaNewTest, WhatNoLevelUses) {
    Screen::SetResolution(1080, 1619);
    tq::NativeHost host("PomstevaNew", 1);
    host.RunFor(0.1);
    EXPECT_EQ(FindComponent<DrawLine>()->GetComponentInParent<CanvasScaler>()->match(), 1);

    const auto bar = CreateObject("Bar", host.entry->gameObj->transform);
    bar->AddComponent<LineRenderer>();
    bar->AddComponent<RigidBody2D>();
    bar->AddComponent<PolygonCollider2D>();
    const auto line = bar->AddComponent<LineByRenderer>();
    const auto panel = CreateObject("Panel", host.entry->gameObj->transform)->AddComponent<DrawLine>();
    panel->lineType = DrawLine::LineType::Render;
    host.RunFor(0.1);
    EXPECT_EQ(panel->curline, line);
    for (Vector3 p : {Vector3(20, 0), {22, 0}, {22, 2}}) line->AddPoint(p);
    EXPECT_THAT(line->GetColliderPath(line->points), ElementsAre(Vector2(22.5f, 2), Vector2(22.5f, 0), Vector2(20, -0.5f),
                                                                 Vector2(20, 0.5f), Vector2(21.5f, 0), Vector2(21.5f, 2)));
    line->StartGame();
    host.RunFor(0.5);
    EXPECT_LT(bar->transform->position().y, -0.5f);

    const auto pools = GameObjectPoolManager::Instance();
    const auto cubes = pools->CreatGameObjectPool<CubePool>("Cubes");
    EXPECT_EQ(pools->CreatGameObjectPool<BaseGameObjectPool>("Cubes"), cubes);
    cubes->prefab(bar);
    const auto cube = pools->GetGameObject("Cubes", Vector3::one, 9);
    host.RunFor(2.9);
    EXPECT_TRUE(cube->active());
    host.RunFor(0.2);
    EXPECT_FALSE(cube->active());
    EXPECT_EQ(cubes->Get(Vector3::zero, 1), cube);

    const auto buttons = host.entry->gameObj->GetComponentsInChildren<Button>(true);
    ASSERT_EQ(buttons.count(), 8);
    buttons[5]->onClick();
    EXPECT_THAT(host.results, ElementsAre("Finish [true, 1]"));
}
