#include "minigames/games/casual/kembelvastro/KemBelvastroEnter.h"
#include "minigames/games/casual/kembelvastro/Props.h"
#include "tests/minigames/games/GameTest.h"

using KemBelvastroTest = GameTest;
using namespace KemBelvastro;

TEST_F(KemBelvastroTest, AWallInterruptsTheStrokeUntilTheFingerComesBack) {
    tq::NativeHost host("KemBelvastro", 1);
    auto Draw = [&](const std::string& way) {
        host.Touches("0.1 drag world -0.5 -1.5 0 to " + way);
        host.RunFor(1.5);
        return MainManager::Instance->Line->_points;
    };
    for (auto& p : Draw("world 2.2 -1.5 0 in 1")) EXPECT_LT(p.x, 0.95f);  // the right post begins at 0.9
}

TEST_F(KemBelvastroTest, TheMenusThatNothingOpensWork) {
    tq::NativeHost host("KemBelvastro", 1);
    host.RunFor(0.1);
    auto main = MainManager::Instance;
    auto menus = Instantiate(ParseTemplate(R"({"use": "dezororevo/common/screen", "children": [
        {"name": "Start", "KemBelvastro.Script.UI.StartUI": {}},
        {"name": "Won", "active": false, "KemBelvastro.Script.UI.SucceedUI": {}},
        {"name": "Lost", "active": false, "KemBelvastro.Script.UI.FailedUI": {}},
        {"name": "Choose", "KemBelvastro.Script.UI.ChooseLevelUI": {"levelRoot": "@Rows", "levelItem": "@Item"}, "children": [
            {"name": "Rows", "children": [{"use": "dezororevo/common/button", "name": "Item"}]}]}]})",
                                           "test"),
                             main->transform);
    auto Menu = [&](const char* name) { return menus->transform->Find(name)->object; };

    auto rows = Menu("Choose/Rows")->transform;
    ASSERT_EQ(rows->childCount(), 3);
    EXPECT_EQ(rows->child(2)->child(0)->GetComponent<Text>()->text(), "3");
    Menu("Choose")->GetComponent<ChooseLevelUI>()->BackToStart();
    Menu("Start")->GetComponent<StartUI>()->StartGame();
    EXPECT_FALSE(Menu("Choose")->active() || Menu("Start")->active());

    Menu("Won")->SetActive(true);
    EXPECT_TRUE(std::exchange(main->LevelIsOver, false));
    Menu("Won")->GetComponent<SucceedUI>()->NextLevel();
    Menu("Lost")->SetActive(true);
    EXPECT_TRUE(main->LevelIsOver);
    Menu("Lost")->GetComponent<FailedUI>()->TryAgain();
    host.RunFor(0.1);
    EXPECT_FALSE(main);  // the level was loaded again
    EXPECT_TRUE(MainManager::Instance->MainUI->object->active());
}
