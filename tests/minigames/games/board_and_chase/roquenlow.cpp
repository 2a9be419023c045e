#include "minigames/games/board_and_chase/roquenlow/PropController.h"
#include "minigames/host/language/TinyLang.h"
#include "tests/minigames/games/GameTest.h"

using RoQuenlowTest = GameTest;
using namespace RoQuenlow;

TEST_F(RoQuenlowTest, OnlyATurningFingerInsideTheWindowWins) {
    const std::tuple<Vector3, const char*, bool> cases[] = {{{3, 2, 40}, "1 tap 0.5 0.3", true},
                                                            {{357, 2, 40}, "1 tap 0.5 0.3", false},
                                                            {{3, 6, 0}, "1 tap 0.5 0.3", false},
                                                            {{3, 2, 40}, "1 tap 0.2 0.3", false},
                                                            {{3, 2, 40}, "1 tap HintButton", false}};
    for (auto& [angles, touches, wins] : cases) {
        tq::NativeHost host("RoQuenlow", 1);
        FindComponent<PropController>()->blackNode->localEulerAngles(angles);
        host.Touches(touches);
        host.RunFor(3.5);
        EXPECT_EQ(host.won, wins) << angles.x << ' ' << angles.y << ' ' << touches;
    }
}

TEST_F(RoQuenlowTest, WhatNoLevelUses) {
    tq::NativeHost host("RoQuenlow", 1);
    auto entry = RoQuenlowEnter::Instance();
    TinyStaticData::TinyLang::ParserLangText(R"(7,a\tb\u00e9\x41\.\)");
    EXPECT_EQ(entry->GetLang(7), "a\tbéA.\\");

    entry->allPrefabs.AddPrefab(entry->allPrefabs.GetPrefab("Level2"));
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("放入的预制体的名字必须不同,重名预制体名为：Level2"));

    List<bool> told;
    GameManager::Instance()->OnGameOver = [&](bool won) { told.Add(won); };
    GameManager::Instance()->GameOver(false);
    GameManager::Instance()->GameOver(true);
    entry->Suspend();
    EXPECT_THAT(told, ElementsAre(false));
    EXPECT_THAT(host.results, ElementsAre(Lost, Won));
}
