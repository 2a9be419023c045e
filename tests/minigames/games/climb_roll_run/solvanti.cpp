// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/climb_roll_run/solvanti/SolvantiControllerCar.h"
#include "tests/minigames/games/GameTest.h"

using SolvantiTest = GameTest;

TEST_F(SolvantiTest, ALevelIsLookedForInItsGroup) {
    for (auto [level, group] : {std::pair{10, 1}, {11, 2}, {22, 2}, {23, 3}, {43, 3}, {44, 4}, {64, 4}}) {
        std::string last;
        tq::NativeHost host("Solvanti", level, {.loader = [&](std::string path, Callback<void(Ref<Object>)> reply) {
                                if (last = path; path.ends_with("sceneobj.prefab")) tq::NativeHost::LoadAtOnce(path, reply);
                            }});
        EXPECT_EQ(last, Format("dezororevo/solvanti/prefab/ablevel/l{}.prefab", group));
    }
}

TEST_F(SolvantiTest, ALevelThatItsGroupLacksIsAnError) {
    tq::NativeHost host("Solvanti", 7);
    host.Touches("0.6 drag 0.5 0.2 to 0.7 0.2");
    host.RunFor(2);
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::LOADING);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("no such level: 7"));
}

TEST_F(SolvantiTest, AFingerThatLeavesTheDragAreaSendsTheCarOff) {
    tq::NativeHost host("Solvanti", 1);
    host.Touches("1 drag 0.5 0.15 to 0.55 0.15 hold 1");
    host.RunFor(1.5);
    EXPECT_EQ(Solvanti::Driver()->EccState, Solvanti::EControllerCarState::UseCar);
    Solvanti::Hud()->BKimg->raycastTarget = false;
    host.RunFor(0.1);
    EXPECT_EQ(Solvanti::Driver()->EccState, Solvanti::EControllerCarState::Change);
}

TEST_F(SolvantiTest, AFailureStopsTheSlide) {
    tq::NativeHost host("Solvanti", 1);
    host.Touches("1 drag 0.5 0.15 to 0.55 0.15");
    host.RunFor(3.6);
    host.entry->Fail();
    host.RunFor(2);
    EXPECT_THAT(Solvanti::Stages()->levelTrans[1]->position().z, testing::AllOf(testing::Gt(1), testing::Lt(79)));
}

TEST_F(SolvantiTest, WhatNoLevelUses) {
    tq::NativeHost host("Solvanti", 1);
    host.RunFor(0.1);
    auto game = Solvanti::Game();
    Solvanti::Stages()->SetLevelCar(0, 0, game->Cars[1]);
    game->SubCars(game->Cars[0]);
    EXPECT_TRUE(game->SetControllerCar());
    EXPECT_EQ(Solvanti::Driver()->CurrentCar, Solvanti::Stages()->levels[0][0]);

    std::vector<bool> told;
    Solvanti::Entry()->OnGameOver = [&](bool won) { told.push_back(won); };
    Solvanti::Driver()->DelayGameEnd();
    host.RunFor(1.1);
    EXPECT_THAT(told, ElementsAre(false));
}
