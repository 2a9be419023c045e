#include "minigames/games/grow_fight_demolish/eblorn/Mechanism.h"
#include "minigames/games/grow_fight_demolish/eblorn/Presentation.h"
#include "minigames/games/grow_fight_demolish/eblorn/Props.h"
#include "tests/minigames/games/GameTest.h"

using EblornTest = GameTest;

TEST_F(EblornTest, ASwingingDoorEndsAtItsGoalAndStaysThere) {
    tq::NativeHost host("Eblorn", 2);
    RunFor(0.1);
    auto lock = FindComponent<Eblorn::Lock>();
    for (int i = 0; i < 10; ++i) {
        lock->Move(false);
        Frame();
    }
    RunFor(1);
    EXPECT_EQ(lock->moveGo->position(), lock->oriPoint);
    Time::timeScale(10);  // 5 degrees a frame
    lock->Move(true);
    RunFor(0.5);
    EXPECT_FALSE(lock->rotating);
}

TEST_F(EblornTest, WhatNoLevelUses) {
    tq::NativeHost host("Eblorn", 2);
    RunFor(0.1);
    EXPECT_NEAR(Eblorn::PlayerCtrl::Instance->limbs[0]->RayCheckBoundary({-1.2f, 9, 0}).y, 4.3, 0.01);

    auto slider = Find("Beat")->GetComponent<Eblorn::SliderWay>();
    slider->enabled(false);
    slider->AutoMove(2);
    auto supply = FindComponent<Eblorn::PropLoop>();
    supply->loop = true;
    supply->loopTime = 2;
    RunFor(5);
    EXPECT_EQ(slider->moveCount, 1);
    EXPECT_EQ(FindAllComponents<Eblorn::Weapon>().count(), 3);

    auto sounds = Eblorn::AudioManager::Instance;
    sounds->PlayEffectAC("Boom", true);
    sounds->StopEffectAC("Boom");
    EXPECT_FALSE(sounds->acDict["Boom"]->isPlaying());

    Eblorn::UIManager::Instance->btnRestart->onClick();
    RunFor(0.1);
    EXPECT_FALSE(slider);
    for (int i = 0; i < 2; ++i) Eblorn::UIManager::Instance->btnReturn->onClick();
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(EblornTest, ADoorWithTwoButtonsNeedsBothAndGoesBack) {
    tq::NativeHost host("Eblorn", 1);
    auto gate = FindComponent<Eblorn::Mechanism>();
    auto first = gate->mbts[0];
    auto second = Instantiate(first->transform->parent()->object, gate->transform)->GetComponentInChildren<Eblorn::MButton>();
    second->mechanism = gate;
    second->putWay = Eblorn::PutWay::Press;
    gate->mbts.Add(second);
    for (auto [button, down, place] :
         {std::tuple(first, true, gate->oriPoint), {second, true, gate->point2}, {second, false, gate->oriPoint}}) {
        button->PutDown(down);
        RunFor(1.1);
        EXPECT_EQ(gate->moveGo->position(), place);
    }
}

TEST_F(EblornTest, BulletsAndSawsKillEnemies) {
    tq::NativeHost host("Eblorn", 3);
    RunFor(0.1);
    auto enemy = Find("Enemy"), ball = Find("Ball(Clone)");
    auto falling = Instantiate(enemy, Find("Saw")->transform->position() + Vector3::up * 2, {}, enemy->transform->parent());
    falling->AddComponent<RigidBody>();
    ball->transform->position(enemy->transform->position() + Vector3::up * 2);
    RunFor(1.5);
    EXPECT_FALSE(enemy || ball);
    EXPECT_FALSE(falling);
}

TEST_F(EblornTest, AFallenPropIsReplacedByItsOwnKind) {
    tq::NativeHost host("Eblorn", 2);
    RunFor(0.1);
    for (std::string prop : {"Key(Clone)", "Sword(Clone)", "Key(Clone)"}) {
        auto fallen = Find(prop)->GetComponent<Eblorn::Prop>();
        fallen->followParent = nullptr;  // off its board
        fallen->transform->position({3, -1.5f, 0});
        RunFor(1);
        EXPECT_FALSE(fallen);
        EXPECT_TRUE(Find("Key(Clone)") && Find("Sword(Clone)"));
        EXPECT_EQ(FindAllComponents<Eblorn::Prop>().count(), 2);
    }
}

// There is only one, so it clears the gap or can be taken again.
TEST_F(EblornTest, NoDropOfTheBombSpoilsTheLevel) {
    for (float x : {1.8f, 2.8f, 3.1f, 3.25f}) {
        tq::NativeHost host("Eblorn", 3);
        RunFor(0.1);
        auto enemy = Find("Enemy"), wood = Find("Wood"), bomb = Find("Bomb(Clone)");
        bomb->transform->position({x, 7.8f, 0});
        RunFor(3);
        EXPECT_TRUE(bomb || !(enemy || wood)) << x;
    }
}

TEST_F(EblornTest, AnUprightWinchStopsAtItsLimits) {
    tq::NativeHost host("Eblorn", 3);
    auto reel = Find("Winch")->GetComponentInChildren<Eblorn::Reel>();
    const Vector3 start = reel->moveGo->position();
    reel->moveAxis = Eblorn::Reel::MoveAxis::Y;
    reel->LULimit.y = start.y + 0.3f;
    reel->RDLimit.y = start.y - 0.2f;
    reel->limb = FindComponent<Eblorn::LimbsTrigger>();
    for (auto [behind, limit] : {std::pair(10.f, reel->LULimit.y), {-10.f, reel->RDLimit.y}}) {
        for (int i = 0; i < 60; ++i) {
            Frame();
            reel->center->Rotate({0, 0, behind});
        }
        EXPECT_EQ(reel->moveGo->position(), Vector3(start.x, limit, start.z));
    }
}

TEST_F(EblornTest, ALimbThatIsLetGoBeforeItsHoldFalls) {
    tq::NativeHost host("Eblorn", 1);
    host.Touches("0.5 drag HandL to world -1 5 0 in 0.15");
    host.RunFor(2);
    EXPECT_LT(Find("HandL")->transform->position().y, 4.5f);
}
