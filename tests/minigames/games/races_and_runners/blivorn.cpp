#include "minigames/games/races_and_runners/blivorn/EnemyControl.h"
#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"
#include "tests/minigames/games/GameTest.h"

using namespace Blivorn;

struct BlivornTest : GameTest {
    std::optional<tq::NativeHost> host;

    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    Ref<PlayerControl> Open(int level) {
        host.emplace("Blivorn", level);
        host->Touches("0.1 tap 0.5 0.3");
        host->RunFor(0.5);
        return GameManagerBlivorn::instance->player;
    }
};

TEST_F(BlivornTest, OfTwoRacersTheOneWithTheSmallerBallFallsAndIsSafeForAWhile) {
    for (bool playerIsBigger : {true, false}) {
        auto player = Open(1);
        auto rivals = GameManagerBlivorn::instance->enemyCon;
        for (int i = 0; i < 3; ++i) {
            rivals[i]->Speed = 0;
            rivals[i]->transform->position({4, 0, 2 + 5.f * i});
        }
        host->RunFor(3);  // nobody falls at the start
        auto rival = rivals[0];
        auto meet = [&] {
            player->CollectNum(playerIsBigger ? 8 : 4);
            rival->CollectNum(6);
            player->transform->position({-3, 0, 3});
            rival->transform->position({-3, 0, 4.5f});
            host->RunFor(0.1);
        };
        meet();
        EXPECT_EQ(player->state == PlayerState::beHitDown, !playerIsBigger);
        EXPECT_EQ(rival->state == PlayerState::beHitDown, playerIsBigger);
        EXPECT_EQ(playerIsBigger ? rival->collectNum : player->collectNum, 0);
        host->RunFor(2);
        EXPECT_NE(player->state, PlayerState::beHitDown);  // up again
        if (playerIsBigger) continue;
        meet();
        EXPECT_GT(player->collectNum, 3);
    }
}

TEST_F(BlivornTest, ARivalWhoIsHitAsHeGetsUpGetsUpAgain) {
    Open(1);
    auto rival = GameManagerBlivorn::instance->enemyCon[0];
    host->RunFor(1);
    for (int twice = 0; twice < 2; ++twice) {
        rival->BeHit(false);
        for (int frames = 0; rival->Cd_BeHit && frames < 200; ++frames) Frame();
        EXPECT_FALSE(rival->Cd_BeHit);
    }
}

TEST_F(BlivornTest, WhoTurnsBackOnASlopeSlidesDown) {
    auto player = Open(2);
    player->transform->position({-1.3f, 0, 47});
    player->CollectNum(10);
    host->Touches("0.5 0.5 0.3 down\n0.6 0.5 0.4 move\n1.4 0.5 0.2 move\n1.5 0.5 0.4 move");
    host->RunFor(0.9);
    EXPECT_EQ(player->state, PlayerState::shangPo);
    float top = player->transform->position().z;
    host->RunFor(0.2);
    EXPECT_LT(player->transform->position().z, top - 1);  // though the finger points up again
}
