// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/app_shell_b/harvonet/BossItemView.h"
#include "engine/data/preferences.h"
#include "engine/physics/joint.h"
#include "minigames/games/app_shell_b/harvonet/CameraMgr.h"
#include "minigames/games/app_shell_b/harvonet/EnemyMgr.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/games/app_shell_b/harvonet/WeaponMgr.h"
#include "minigames/games/app_shell_b/harvonet/Windows.h"
#include "tests/minigames/games/GameTest.h"

using HarvonetTest = GameTest;
using namespace HarvonetEnter;

static Ref<PlayerItemView> Fighter() { return PlayerMgr::Instance()->ItemView(); }
static List<Ref<WeaponItemView>> In(WeaponState state) {
    auto all = FindAllComponents<WeaponItemView>();
    std::erase_if(all, [&](auto& weapon) { return weapon->State != state; });
    return all;
}
static void PickUp(tq::NativeHost& host, int count) {
    for (auto& weapon : In(WeaponState::WaitPick))
        if (count-- > 0) shell.SendMsg(SendType::AddToPlayer, weapon->transform->Find("sword-1")->object);
    host.RunFor(3);
}

TEST_F(HarvonetTest, TheRingIsSpreadByItsSizeAndABlastThrowsAllOfIt) {
    tq::NativeHost host("Harvonet", 3);
    host.Touches("0.5 tap 0.5 0.3");
    host.RunFor(1);
    struct Case {
        int add;
        float radius, step;
    };
    for (auto [add, radius, step] : {Case{1, 1.02f, 15}, {24, 1.5f, 14.4f}, {11, 1.72f, 10}}) {
        PickUp(host, add);
        const auto ring = In(WeaponState::FollowPlayer);
        const Vector3 first = WeaponMgr::Instance()->WeaponRoot->transform->child(0)->localPosition();
        EXPECT_NEAR(first.length(), radius, 0.001f) << ring.count();
        EXPECT_NEAR(std::atan2(first.x, first.z) * RadToDeg, step, 0.01f) << ring.count();
    }
    const auto thrown = In(WeaponState::FollowPlayer);
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::UseSkill);
    EXPECT_EQ(WeaponMgr::Instance()->RingCount(), 0);
    host.RunFor(0.3);
    EXPECT_EQ(Fighter()->State, PlayerState::UseSkill);
    host.RunFor(0.3);
    EXPECT_EQ(Fighter()->State, PlayerState::Idle);
    EXPECT_EQ(thrown.count(), 36);
    for (auto& weapon : thrown) EXPECT_GT(Vector3::Distance(weapon->transform->position(), Fighter()->transform->position()), 10);
    host.RunFor(4);
    EXPECT_THAT(thrown, testing::Each(Ref<WeaponItemView>()));
}

TEST_F(HarvonetTest, ItsLabelsWriteLargeNumbersOut) {
    auto label = Instantiate(ParseTemplate(R"({"HarvonetEnter.AnimText": {}})", "test"))->GetComponent<tessaly::AnimText>();
    label->SetTarget(1250);
    EXPECT_EQ(label->text(), "1250");
}

TEST_F(HarvonetTest, WhoPressesDuringABlastWalksAfterIt) {
    tq::NativeHost host("Harvonet", 3);
    host.Touches("0.5 tap 0.5 0.3\n4.1 drag 0.5 0.3 by 0 0.1 in 0.1 hold 2");
    host.RunFor(1);
    PickUp(host, 1);
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::UseSkill);
    const float before = Fighter()->transform->position().z;
    host.RunFor(0.3);
    EXPECT_EQ(Fighter()->transform->position().z, before);
    host.RunFor(1);
    EXPECT_GT(Fighter()->transform->position().z, before + 2);
}

TEST_F(HarvonetTest, ATremblingFingerTurnsNobody) {
    const std::pair<const char*, float> cases[] = {{"-200 0", -90}, {"0 -8", 0}, {"-200 0 by pixels 195 0", -90}};
    for (auto [way, heading] : cases) {
        tq::NativeHost host("Harvonet", 3);
        host.Touches(Format("0.5 drag 0.5 0.3 by pixels {} in 0.2 hold 1", way));
        host.RunFor(1);
        EXPECT_NEAR(PressProxy::targetAngle, heading, 1) << way;
        host.RunFor(1);  // the finger is lifted
    }
}

TEST_F(HarvonetTest, WhoTurnsAsideWalksAlongAWall) {
    tq::NativeHost host("Harvonet", 3);
    host.Touches("0.5 drag 0.3 0.3 by pixels 200 0 in 0.1 hold 2");
    host.RunFor(1);
    const Vector3 start(-0.8f, Fighter()->transform->position().y, FindComponent<WallProxy>()->transform->position().z - 0.9f);
    Fighter()->transform->position(start);
    host.RunFor(0.2);
    EXPECT_GT(Fighter()->transform->position().x, start.x + 0.5f);
}

TEST_F(HarvonetTest, AReplayTakesBackAFall) {
    tq::NativeHost host("Harvonet", 2);
    host.Touches("0.5 drag 0.5 0.3 by -0.1 0 in 0.1 hold 1.2");
    host.RunFor(2.2);
    EXPECT_TRUE(LevelMgr::Instance()->IsOver());
    host.entry->Reset();
    host.RunFor(3);
    EXPECT_THAT(host.results, IsEmpty());
    EXPECT_FALSE(LevelMgr::Instance()->IsOver());
    EXPECT_EQ(shell.states.curState, GameState::Main);
    EXPECT_EQ(Preferences::GetInt("LogLevel"), 2);
}

TEST_F(HarvonetTest, ABlastThrowsEnemiesNeitherOffTheRoadNorThroughAWall) {
    tq::NativeHost host("Harvonet", 2);
    host.Touches("0.5 tap 0.5 0.3");
    host.RunFor(1);
    auto& enemies = EnemyMgr::Instance()->ItemViewList;
    for (int other : {2, 1}) shell.SendMsg(SendType::EnemyGetBeat, "Sword", enemies[other]->object);
    const auto enemy = enemies[0]->transform;
    struct Case {
        Vector3 fighter, enemy, thrown;
    };
    for (auto [fighter, before, thrown] : {Case{{0, 0, 9}, {2, 0, 9}, {4, 0, 9}},
                                           {{2, 0, 9}, {4, 0, 9}, {4.5f, 0, 9}},
                                           {{-2.5f, 0, 14}, {-2.5f, 0, 16}, {-2.5f, 0, 16.4f}}}) {
        Fighter()->transform->position(fighter);
        enemy->position(before);
        shell.SendMsg(SendType::Blast);
        host.RunFor(1.49);
        EXPECT_LT(Vector3::Distance(enemy->position(), thrown), 0.3f) << enemy->position().x << " " << enemy->position().z;
        host.RunFor(0.1);
    }
}

// What no level calls.
TEST_F(HarvonetTest, WhatTheGameKeepsForLaterWorks) {
    tq::NativeHost host("Harvonet", 1);
    host.Touches("0.5 tap 0.5 0.3");
    host.RunFor(1);
    auto& camera = *CameraMgr::Instance();
    const float near = LevelMgr::Instance()->mainCamera->transform->position().y;
    camera.ToFast(1);
    EXPECT_GT(LevelMgr::Instance()->mainCamera->transform->position().y, near);
    camera.MoveToPos(Fighter()->cameraStartPos, 0.5f);
    const auto follower = CreateObject("Follower", shell.pool.PoolTrans());
    follower->AddComponent<CameraMovement>();
    host.RunFor(1);
    Fighter()->transform->position({2, 0, 1});
    host.RunFor(5);
    EXPECT_NEAR(LevelMgr::Instance()->mainCamera->transform->position().y, near, 0.001f);
    EXPECT_NEAR(follower->transform->position().x, 2, 0.01f);

    Fighter()->AddSkillValue(20);
    EXPECT_TRUE(Fighter()->IsCanUseSkill);
    PickUp(host, 2);
    const auto enemy = EnemyMgr::Instance()->ItemViewList[0];
    shell.SendMsg(SendType::ShootEnemy, enemy->object);
    shell.SendMsg(SendType::ShootEnemy, enemy->object);  // there is one shot
    EXPECT_EQ(In(WeaponState::Shoot).count(), 1);
    host.RunFor(1);
    EXPECT_FALSE(enemy);
    EXPECT_EQ(WeaponMgr::Instance()->RingCount(), 1);

    const auto other = EnemyMgr::Instance()->ItemViewList[0];
    const auto hips = other->transform->Find("man/Hips");
    const Vector3 before = hips->position();
    other->SetDoll(true);
    host.RunFor(0.2);
    EXPECT_GT(Vector3::Distance(hips->position(), before), 1);

    shell.SendMsg(SendType::LevelUp);
    EXPECT_EQ(LevelMgr::Instance()->LogLevel(), 2);
    EXPECT_EQ(FindAllComponents<LevelInfo>().count(), 1);
    const auto window = shell.windows.OpenWindow<MainWindow>();
    EXPECT_FALSE(BattleWindow::Instance()->hasOpen);
    window->OnBtnStartClick();
    EXPECT_TRUE(BattleWindow::Instance()->hasOpen);
    window->OnBtnCloseClick();
    EXPECT_THAT(host.results, ElementsAre("Finish [false, 0]"));
}
