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
