#include "minigames/games/board_and_chase/roquenlow/PropController.h"
#include "minigames/games/board_and_chase/roquenlow/UIManager.h"
#include "engine/draw/screen.h"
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

TEST_F(RoQuenlowTest, LaterLevelsWaitLongerForTheHint) {
    for (auto [level, countdown] : {std::pair(16, "14s"), std::pair(17, "29s")}) {
        tq::NativeHost host("RoQuenlow", 1);
        RoQuenlowEnter::Instance()->Reset();  // a panel that has not started yet
        RoQuenlowEnter::Instance()->levelId = level;
        host.RunFor(0.5);
        EXPECT_EQ(UIManager::Instance()->timeText->text(), countdown);
    }
}

TEST_F(RoQuenlowTest, WhatNoLevelUses) {
    tq::NativeHost host("RoQuenlow", 1);
    auto entry = RoQuenlowEnter::Instance();
    TinyStaticData::TinyLang::ParserLangText("7,a\\tb\\u00e9\\x41\\.\\\n8,\"\"\"Go\"\", he says\"");
    EXPECT_EQ(entry->GetLang(7), "a\tbéA.\\");
    EXPECT_EQ(entry->GetLang(8), "\"Go\", he says");

    entry->allPrefabs.AddPrefab(entry->allPrefabs.GetPrefab("Level2"));
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("放入的预制体的名字必须不同,重名预制体名为：Level2"));

    using Shape = GlommetToolKit::DeviceDPIType;
    for (auto [height, shape] : {std::pair(1440, Shape::iPad),
                                 {1728, Shape::Normal},
                                 {2160, Shape::AndroidNarrow},
                                 {2340, Shape::iPhoneX},
                                 {2400, Shape::SuperNarrow},
                                 {1920, Shape::Normal}}) {
        Screen::height = height;
        EXPECT_EQ(GlommetToolKit::CurrentDeviceDpi(), shape) << height;
    }

    List<bool> told;
    GameManager::Instance()->OnGameOver = [&](bool won) { told.Add(won); };
    GameManager::Instance()->GameOver(false);
    GameManager::Instance()->GameOver(true);
    entry->Suspend();
    EXPECT_THAT(told, ElementsAre(false));
    EXPECT_THAT(host.results, ElementsAre(Lost, Won));
}
