// Whole roads to a win and to each fall are in tests/touches/.
#include "minigames/games/climb_roll_run/quobbel/PlayerController.h"
#include "tests/minigames/games/GameTest.h"

using QuobbelTest = GameTest;

TEST_F(QuobbelTest, BetweenTwoGatesOnlyOneCounts) {
    tq::NativeHost host("Quobbel", 1);
    host.RunFor(0.1);
    auto runner = FindComponent<Quobbel::PlayerController>();
    runner->transform->position(Find("Gates")->transform->position());
    host.RunFor(0.1);
    EXPECT_THAT(runner->playerWeith, testing::AnyOf(30, 70));
}

TEST_F(QuobbelTest, TheCameraKeepsInFrontOfWhatBlocksIt) {
    tq::NativeHost host("Quobbel", 1);
    host.RunFor(0.1);
    auto camera = FindComponent<Quobbel::CameraController>();
    auto wall = CreateObject("Wall", host.entry->gameObj->transform);
    wall->layer = LayerByName("L12");
    wall->transform->position(camera->transform->TransformPoint({0, 0, 4}));
    wall->AddComponent<SphereCollider>();
    camera->blockingLayers = LayerMask({"L12"});
    host.RunFor(1);
    EXPECT_NEAR(camera->distance, 9, 0.05);  // 14, less 4, the wall's radius and half of the camera's
}

TEST_F(QuobbelTest, OfTwoListedObjectsWithOneNameTheLaterHolds) {
    auto list = CreateObject("List")->AddComponent<Quobbel::LoadBehaviour>();
    list->loadList = {CreateObject("Twin"), CreateObject("Twin")};
    EXPECT_EQ(list->dic().at("Twin"), list->loadList[1]);
}
