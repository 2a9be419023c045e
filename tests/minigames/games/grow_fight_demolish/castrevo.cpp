#include "minigames/games/grow_fight_demolish/castrevo/BuilderBroken.h"
#include "minigames/games/grow_fight_demolish/castrevo/CSVManager.h"
#include "tests/minigames/games/GameTest.h"

using CastrevoTest = GameTest;
using Castrevo::CSVManager;

TEST_F(CastrevoTest, AFloorTakesThoseAboveWithItAndTheWinIsToldInAPause) {
    tq::NativeHost host("Castrevo", 1);
    host.RunFor(0.1);
    auto level = Castrevo::Root()->levelBehaviour;
    level->ShowBreakable(true);
    host.RunFor(0.5);
    auto floor = level->Build_Debris->transform->Find("Tower/Floor 3")->GetComponentsInChildren<Castrevo::Debris>();
    auto builder = floor[0]->builder;
    auto breakOff = [&](int i) { floor[i]->StartRoutine(floor[i]->DelayBreak({})); };
    for (int i : {0, 2, 6}) breakOff(i);
    host.RunFor(2);
    EXPECT_EQ(builder->completeNumber, 3);
    breakOff(8);
    host.entry->Pause();
    host.RunFor(8);
    EXPECT_GE(builder->completeNumber, 5 * 9 + 1);
    EXPECT_THAT(host.results, ElementsAre(Won));
}

TEST_F(CastrevoTest, CommaSeparatedFiles) {
    const std::pair<const char*, CSVManager::Row> lines[] = {{R"(a,"b,""c",d)", {"a", "b,\"c", "d"}},
                                                             {"", {"", ""}},
                                                             {"a,", {"a", ""}},
                                                             {R"(a,"b)", {"a", "b\r\n"}},
                                                             {R"(a"b,"")", {"a\"b", ""}}};
    for (auto& [line, fields] : lines) EXPECT_EQ(CSVManager::ParseLine(line), fields) << line;
    EXPECT_THROW(CSVManager::ParseLine(R"("a"b)"), Error);

    const List<CSVManager::Row> rows{{"绳子", "a,\"b"}, {"1", "", "2"}};
    auto file = std::filesystem::path(testing::TempDir()) / Format("castrevo-{}.csv", getpid());
    CSVManager::Write(file, "gbk", rows);
    EXPECT_EQ(CSVManager::Read(file, "gbk"), rows);
    CSVManager::Debug(rows);
    std::filesystem::remove(file);
    EXPECT_THROW(CSVManager::Read(file, "gbk"), Error);
}

TEST_F(CastrevoTest, TheBuildingIsLookedForInItsGroupWithEitherLineEnd) {
    for (auto [id, group] : {std::pair{2, "1_2"}, {4, "3_4"}, {5, "5_6"}, {6, "5_6"}, {7, "7_10"}}) {
        std::string last;
        tq::NativeHost host("Castrevo", 2, {.loader = [&](std::string path, Callback<void(Ref<Object>)> reply) {
                                if (last = path; !path.ends_with("minigame.prefab")) return;
                                tq::NativeHost::LoadAtOnce(path, [&](Ref<Object> root) {
                                    As<Template>(root)->GetComponent<Castrevo::LevelEnter>()->levelBuilderConfig->text =
                                        Format("head\r\n1,1,1,1,1,1\r\n\r\n2,{},1,1,1,1\r\n", id);
                                    reply(root);
                                });
                            }});
        EXPECT_EQ(last, Format("dezororevo/castrevo/prefab/levelcomponents/build{}.prefab", group));
    }
    EXPECT_EQ(Castrevo::CastrevoEnter::StringConvertFloat("12.25\r"), 12.25f);
}

TEST_F(CastrevoTest, WhatHidesTheHookIsSeenThroughAndALostPieceComesBack) {
    tq::NativeHost host("Castrevo", 2);
    host.Touches("0.6 tap 0.5 0.4");
    host.RunFor(2);
    auto camera = FindComponent<Castrevo::CameraFollow>();
    auto hook = FindComponent<Castrevo::HookController>();
    auto wall = Find("Wall")->GetComponent<MeshRenderer>();
    auto own = wall->sharedMaterial();
    wall->transform->position({0, 3, -2.2f});
    host.RunFor(0.1);
    EXPECT_EQ(wall->sharedMaterial(), camera->TransparentMaterial);

    (hook->buildDebris = wall->transform)->position({9, -3, 0});
    host.RunFor(0.1);
    EXPECT_EQ(wall->sharedMaterial(), own);
    EXPECT_EQ(wall->transform->position(), Vector3(9, 1, 0));
}

TEST_F(CastrevoTest, NoFlickTurnsTheHookOver) {
    tq::NativeHost host("Castrevo", 2);
    host.Touches("0.6 tap 0.5 0.4");
    host.RunFor(2);
    auto hook = FindComponent<Castrevo::HookController>();
    for (auto [flick, pitch] : {std::pair(2000.f, 271), {-2000.f, 89}}) {
        hook->OnPlayerMouseDown({});
        hook->OnPlayerMouseDowning({0, flick});
        EXPECT_NEAR(hook->transform->localEulerAngles().x, pitch, 0.01);
    }
}

TEST_F(CastrevoTest, BehindAClimbingHookTheCameraStaysOverTheCar) {
    tq::NativeHost host("Castrevo", 1);
    host.Touches("0.6 tap 0.5 0.4\n2 drag 0.5 0.4 to 0.5 0.7 in 0.4 hold 1");
    host.RunFor(3);
    EXPECT_GE(FindComponent<Castrevo::CameraFollow>()->transform->position().y, 2);
}
