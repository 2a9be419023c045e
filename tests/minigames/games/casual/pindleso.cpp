#include "minigames/games/casual/pindleso/LevelEnter.h"
#include "minigames/games/casual/pindleso/EventTriggerListener.h"
#include "minigames/games/casual/pindleso/PindlesoEnter.h"
#include "tests/minigames/games/GameTest.h"

using PindlesoTest = GameTest;

TEST_F(PindlesoTest, TakingAllSlidesBackRestoresTheBoardWithItsBlocks) {
    using enum PindlesoEnter::LevelEnter::Dir;
    tq::NativeHost host("Pindleso", 2);
    auto board = FindComponent<PindlesoEnter::LevelEnter>();
    auto before = board->maps;
    for (auto dir : {Up, Up, Left, Down, Right}) board->Move(dir);
    EXPECT_EQ(std::ranges::count(board->maps, 3), 0);
    for (auto dir : {Left, Up, Right, Down, Down}) board->Move(dir);
    EXPECT_EQ(board->maps, before);
}

TEST_F(PindlesoTest, ABlockBrokenBeforeTheFirstSlideReturnsWithItOnAShiftedBoard) {
    using enum PindlesoEnter::LevelEnter::Dir;
    std::string text = "3,2,1";
    for (int i = 3; i < 64; ++i) text += ",0";
    PindlesoEnter::MapSheet::GetDictionary()[19] = std::make_shared<PindlesoEnter::MapSheet>(PindlesoEnter::MapSheet{19, text});
    tq::NativeHost host("Pindleso", 19);
    auto board = FindComponent<PindlesoEnter::LevelEnter>();
    EXPECT_EQ(As<RectTransform>(board->transform->Find("Canvas/panel"))->anchoredPosition().x, -70);
    board->Move(Left);
    EXPECT_THAT(std::span(board->maps).first(3), ElementsAre(1, 2, 1));
    for (auto dir : {Right, Left}) board->Move(dir);
    EXPECT_THAT(std::span(board->maps).first(3), ElementsAre(3, 2, 1));
}

TEST_F(PindlesoTest, BadLevelsGiveOneErrorEachAndLeaveTheBoard) {
    tq::NativeHost host("Pindleso", 1);
    auto board = FindComponent<PindlesoEnter::LevelEnter>();
    auto before = board->maps;
    EXPECT_FALSE(board->Init(1, "1,2"));
    host.entry->Open(99, tq::NativeHost::LoadAtOnce, host.entry->messager);
    host.entry->Reset();
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::LOADING);
    EXPECT_EQ(board->maps, before);
    EXPECT_FALSE(PindlesoEnter::Deserializer::Deserialize(*PindlesoEnter::PindlesoEnter::Instance()->configSet));  // each id again
    EXPECT_EQ(std::exchange(errors, {}).size(), 3u);
}

TEST_F(PindlesoTest, TheRelayIsSilentWhereItIsSwitchedOff) {
    tq::NativeHost host("Pindleso", 1);
    auto relay = FindComponent<PindlesoEnter::EventTriggerListener>();
    std::string heard;
    relay->onDown = [&](std::shared_ptr<PointerEvent>) { heard += "down "; };
    relay->onClick = [&](Ref<SceneObject> go) { heard += go->name(); };
    relay->EnableAllEvent(false);
    relay->EnableClickEvent(true);
    host.Touches("0.1 tap 0.5 0.5");
    host.RunFor(0.5);
    EXPECT_EQ(heard, "bg");
}

TEST_F(PindlesoTest, TwoThumbsSwipeEachInItsOwnDirection) {
    tq::NativeHost host("Pindleso", 1);
    auto board = FindComponent<PindlesoEnter::LevelEnter>();
    host.Touches("0.1 drag 0.5 0.3 to 0.5 0.6 in 1.5\n0.6 second drag 0.6 0.9 to 0.9 0.9 in 0.5");
    host.RunFor(2);
    EXPECT_EQ(board->iPlayerX, 7);  // up, then right
    EXPECT_EQ(board->iPlayerY, 0);
}
