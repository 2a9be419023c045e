#include "minigames/games/casual/pindleso/LevelEnter.h"
#include "tests/minigames/games/GameTest.h"

using PindlesoTest = GameTest;

TEST_F(PindlesoTest, TakingAllSlidesBackRestoresTheBoardWithItsBlocks) {
    using enum PindlesoEnter::LevelEnter::Dir;
    tq::NativeHost host("Pindleso", 2);
    auto board = FindComponent<PindlesoEnter::LevelEnter>();
    auto before = board->maps;
    for (auto dir : {Up, Right, Right, Down}) board->Move(dir);
    EXPECT_EQ(std::ranges::count(board->maps, 3), 0);
    for (auto dir : {Up, Left, Left, Down}) board->Move(dir);
    EXPECT_EQ(board->maps, before);
}
