// Whole roads to a win and a loss are in tests/touches/.
#include "engine/animation/animator.h"
#include "minigames/games/climb_roll_run/zorrimund/Player.h"
#include "minigames/games/climb_roll_run/zorrimund/TrackPieces.h"
#include "minigames/games/climb_roll_run/zorrimund/ZorrimundEnter.h"
#include "tests/minigames/games/GameTest.h"

using ZorrimundTest = GameTest;

TEST_F(ZorrimundTest, GatesKeepTheSquadWithinItsLimits) {
    using enum Zorrimund::ColliderType;
    tq::NativeHost host("Zorrimund", 1);
    host.RunFor(0.1);
    auto squad = FindComponent<Zorrimund::Player>();
    for (int i = 0; i < 6; ++i)
        for (auto gate : {PEOPLE, FIRERATE, DISTANCE}) squad->ColliderOver({gate, 1000});
    EXPECT_EQ(squad->transform->childCount(), 5);
    EXPECT_EQ(squad->shotSpeed, 0.1f);
    EXPECT_EQ(squad->bulletDistance, 40);
    host.RunFor(0.1);
    EXPECT_TRUE(squad->transform->child(4)->GetComponentInChildren<Animator>()->CurrentState().IsName("run"));
}

TEST_F(ZorrimundTest, NextLevelOpensTheNextOne) {
    tq::NativeHost host("Zorrimund", 1);
    kits::RunAction(Zorrimund::ZorrimundEnter::Instance()->btnLables, "NextLevel");
    EXPECT_EQ(Zorrimund::ZorrimundLevelEnter::Ins()->levelId, 2);
}

TEST_F(ZorrimundTest, WhatNoLevelUses) {
    tq::NativeHost host("Zorrimund", 1);
    auto root = Zorrimund::ZorrimundLevelEnter::Ins();
    EXPECT_TRUE(root->InitPeople()->GetComponent<Zorrimund::Gun>());
    root->DelayClose();
    EXPECT_THAT(host.messages, ElementsAre("Close"));
}
