// Whole roads to a win and a loss are in tests/touches/.
#include "engine/ui/input.h"
#include "minigames/games/grow_fight_demolish/lunthave/Items.h"
#include "tests/minigames/games/GameTest.h"

using namespace Lunthave;

class LunthaveTest : public GameTest {
protected:
    static void Hatch(tq::NativeHost& host) {  // in a level without rivals
        Game()->data->spawnTime.clear();
        host.RunFor(1.5);
    }
};

TEST_F(LunthaveTest, NinePlanesSurroundThePlayerAfterEveryStep) {
    tq::NativeHost host("Lunthave", 1);
    Hatch(host);
    auto planes = FindComponent<ItemPlaneManager>();
    Vector2Int cell;
    for (Vector2Int step : {Vector2Int(0, 1), {1, 0}, {1, 1}, {-1, 1}, {0, -1}, {-1, 0}, {-1, -1}, {1, -1}}) {
        cell = cell + step;
        Game()->player->transform->position(Vector3(float(cell.x), 0, float(cell.y)) * 10);
        host.RunFor(0.1);
        ASSERT_EQ(planes->transform->childCount(), 9);
        for (int i = 0; i < 9; ++i) ASSERT_TRUE(planes->planeDict.contains({cell.x + i % 3 - 1, cell.y + i / 3 - 1}));
    }
}

TEST_F(LunthaveTest, ABasketFeedsWhoBreaksItAndAPenLetsItsLambsGo) {
    tq::NativeHost host("Lunthave", 1);
    Hatch(host);
    auto slot = FindComponent<ItemShow>()->transform;
    auto player = Game()->player;
    auto smash = [&](Ref<SceneObject> original) {
        auto container = Instantiate(original, slot);
        auto food = container->GetComponentInChildren<Food>();
        host.Frame();
        container->GetComponentInChildren<Obstacle>()->BeAttacked(99, true, player->Mouth());
        EXPECT_EQ(food->isBased, !food->isDynamic);
        host.RunFor(2);
        EXPECT_FALSE(container);
    };
    smash(ItemManager::Instance->list_Obs_S[0]);
    smash(ItemManager::Instance->list_Obs_M[0]);
    EXPECT_EQ(player->level, 20 + 4 * 2);
    EXPECT_EQ(UIGame::Instance->sliderArea->childCount(), 0);
}

TEST_F(LunthaveTest, PoisonThatTakesTheLastLevelLosesOnce) {
    tq::NativeHost host("Lunthave", 3);
    Hatch(host);
    for (int i = 0; i < 3; ++i) Instantiate(ItemManager::Instance->list_Poison[0], host.entry->gameObj->transform);
    host.RunFor(2);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(LunthaveTest, TheLastStageShowsAfterTheFightInWhichItWasReached) {
    tq::NativeHost host("Lunthave", 1);
    Hatch(host);
    auto player = Game()->player;
    ItemManager::Instance->CreateEnemy(0, true);
    host.RunFor(0.1);
    player->FinalFight(FindComponent<Enemy>());
    player->FinalLevelUp(1000);
    EXPECT_FALSE(player->levelGos[3]->activeSelf());
    player->FinalFightOver();
    EXPECT_TRUE(host.entry->winIsSure());
    host.RunFor(1);
    EXPECT_TRUE(player->levelGos[3]->activeSelf());
    EXPECT_THAT(host.results, ElementsAre(Won));
}

TEST_F(LunthaveTest, WhatNoLevelAsksForWorksToo) {
    tq::NativeHost host("Lunthave", 1);
    Hatch(host);
    auto ui = UIGame::Instance;
    auto bar = ui->GetSlider();
    bar->RetrunSlider();
    EXPECT_EQ(ui->GetSlider(), bar);
    EXPECT_NE(ui->GetSlider(), bar);
    EXPECT_EQ(ui->GetArrow()->transform->parent(), ui->arrowArea);

    Game()->player->ID = 4;
    Stock()->enemyPres_4 = std::exchange(Stock()->enemyPres_1, {});
    ItemManager::Instance->CreateEnemy(60, false);
    EXPECT_EQ(FindComponent<Enemy>()->object->name(), "Rival 2(Clone)");

    Game()->levelID = 13;
    Stock()->planeMats.Add(FindComponent<ItemPlane>()->GetComponent<MeshRenderer>()->material());
    auto plane = Instantiate(Stock()->itemPlanePre, FindComponent<ItemPlaneManager>()->transform);
    Game()->playerInput->enabled(false);
    Input::FeedKey(Key::Space, true);  // starts the game again
    host.Frame();
    EXPECT_EQ(plane->GetComponent<MeshRenderer>()->sharedMaterial(), Stock()->planeMats[1]);
    EXPECT_TRUE(Game()->playerInput->enabled());
}
