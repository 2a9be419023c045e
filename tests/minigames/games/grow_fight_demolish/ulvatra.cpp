// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/grow_fight_demolish/ulvatra/CSVReader.h"
#include "minigames/games/grow_fight_demolish/ulvatra/LevelController.h"
#include "minigames/games/grow_fight_demolish/ulvatra/Pool.h"
#include "minigames/games/grow_fight_demolish/ulvatra/UIHUDView.h"
#include "tests/minigames/games/GameTest.h"

using namespace Ulvatra;
using UlvatraTest = GameTest;

TEST_F(UlvatraTest, ReadsRowsOfCells) {
    const std::pair<const char*, const char*> cases[] = {{"", ""},
                                                         {"\n", ""},
                                                         {"  ", "[  ]/"},
                                                         {"\na", "[]/[a]/"},
                                                         {"a,", "[a][]/"},
                                                         {"a\"", "[a\"]/"},
                                                         {"\"a,\nb", "[a,\nb]/"},
                                                         {"x\"a,\"\"b\"", "[xa,\"b]/"},
                                                         {" a, b\r\n\n\u3000 c\n\n", "[ a][ b]/[c]/"}};
    for (auto [text, expected] : cases) {
        std::string cells;
        for (auto& row : CSVReader::ParseCSV(text)) {
            for (auto& cell : row) cells += "[" + cell + "]";
            cells += "/";
        }
        EXPECT_EQ(cells, expected) << text;
    }
}

TEST_F(UlvatraTest, ALimbStaysAtAGoalThatIsSetInEveryFrame) {
    tq::NativeHost host("Ulvatra", 1);
    host.RunFor(3);
    auto limbs = FindComponent<PlayerController>()->ikCtrl;
    const Vector3 goal{-0.5f, 2.5f, 0};
    for (int frame = 0; frame < 4; ++frame) {
        limbs->SetIKPosition(EffectorKind::LeftHand, goal);
        host.Frame();
        EXPECT_LT(Vector3::Distance(limbs->GetIKPosition(EffectorKind::LeftHand), goal), 0.05f);
    }
}

TEST_F(UlvatraTest, AnEnemyLeftAliveStrikesAndTheFightBeginsAnew) {
    tq::NativeHost host("Ulvatra", 1);
    host.RunFor(3);
    Global::Dispatch(EventName::HideUIInput);
    host.RunFor(3);
    EXPECT_THAT(host.results, ElementsAre(Lost));
    FindComponent<UIHUDView>()->OnRestartClicked();
    EXPECT_FALSE(host.entry->finished());
    host.RunFor(3);
    EXPECT_TRUE(UlvatraRoot::instance()->waitForInput);
    EXPECT_THAT(FindAllComponents<LevelController>(true), testing::SizeIs(1));
    Global::Dispatch(EventName::MainMenu);
    EXPECT_THAT(host.results, ElementsAre(Lost, Won));
}

TEST_F(UlvatraTest, AListenerOfAnotherFormEndsADispatch) {
    tq::NativeHost host("Ulvatra", 1);
    auto replay = UlvatraRoot::instance()->object->AddComponent<ReplayController>();  // before the root has started
    replay->OnEnable();
    EXPECT_EQ(Global::eventManager()->GetEventListenerCount(EventName::WaitForInput), 1);
    EXPECT_THAT(Global::eventManager()->ToString(), testing::HasSubstr("WaitForInput: \n    UlvatraRoot"));
    host.RunFor(1.4);
    EXPECT_FALSE(UlvatraRoot::instance()->waitForInput);
    replay->Disable();
    Global::Dispatch(EventName::WaitForInput, FindComponent<Character>());
    EXPECT_TRUE(UlvatraRoot::instance()->waitForInput);
}

TEST_F(UlvatraTest, APoolHandsOutWhatCameBackLast) {
    auto pool = PoolBuilder::Build<std::shared_ptr<int>>(DefaultPoolPolicy<int>());
    pool.Resize(3);
    auto item = pool.Spawn();
    EXPECT_EQ(pool.size(), 2);
    pool.Unspawn(item);
    EXPECT_EQ(pool.Spawn(), item);
    EXPECT_THROW(pool.Unspawn(nullptr), Error);
    pool.Free();
    EXPECT_EQ(pool.size(), 0);
}
