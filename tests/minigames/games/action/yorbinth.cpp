// Whole roads to a win and to losses are in tests/touches/.
#include "engine/ui/input.h"
#include "minigames/games/action/yorbinth/EnemyBossBase.h"
#include "minigames/games/action/yorbinth/GamePanel.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/games/action/yorbinth/Props.h"
#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "tests/minigames/games/GameTest.h"

using namespace Yorbinth;
using testing::HasSubstr;

class YorbinthTest : public GameTest {
protected:
    static Ref<EnemyBase> Enemy(const char* name) { return Find(name)->GetComponent<EnemyBase>(); }
    static void Swipe(tq::NativeHost& host, Vector2 by) {
        const Vector2 from{540, 900};
        Input::FeedTouch(0, TouchPhase::Began, from);
        host.Frame();
        Input::FeedTouch(0, TouchPhase::Moved, from + by);
        host.Frame();
        Input::FeedTouch(0, TouchPhase::Ended, from + by);
        host.Frame();
    }
};

TEST_F(YorbinthTest, AThrowIsAsStrongAsItsSwipe) {
    const struct {
        Vector2 swipe, speed;
    } cases[] = {{{0, 0}, {0, 3}}, {{0, 160}, {0, 8}}, {{400, 400}, {9.19f, 9.19f}}, {{-10, 0}, {-3, 0}}};
    for (auto& c : cases) {
        tq::NativeHost host("Yorbinth", 2);
        host.RunFor(0.5);
        Swipe(host, c.swipe);
        const Vector3 speed = GameManager::Instance->weaponCtrl->rig->velocity();
        EXPECT_NEAR(speed.x, c.speed.x, 0.1f);
        EXPECT_NEAR(speed.y, c.speed.y, 0.1f);
    }
}

TEST_F(YorbinthTest, TheLessonThrowsOnlyAlongItsArrow) {
    const struct {
        Vector2 swipe;
        bool thrown;
    } cases[] = {{{-150, 200}, true}, {{-120, 200}, false}, {{0, 0}, false}};
    for (auto& c : cases) {
        tq::NativeHost host("Yorbinth", 1);
        host.RunFor(0.5);
        Swipe(host, c.swipe);
        const Vector2 speed = GameManager::Instance->weaponCtrl->rig->velocity();
        EXPECT_NEAR(Vector2::Distance(speed, c.thrown ? Vector2(-7.8f, 10.4f) : Vector2::zero), 0, 0.2f) << c.swipe.x << " " << c.swipe.y;
    }
}

TEST_F(YorbinthTest, WhoPressesBeforePlayBeginsThrows) {
    tq::NativeHost host("Yorbinth", 2);
    host.Touches("0.05 drag 0.5 0.5 by -0.25 0 in 0.4");
    host.RunFor(1);
    EXPECT_FALSE(GameManager::Instance->playerController->isHoldWeapon);
}

TEST_F(YorbinthTest, TheLessonStaysAfterAPressBeforePlayBegins) {
    tq::NativeHost host("Yorbinth", 1);
    host.Touches("0.22 drag 0.5 0.3 by pixels 0 200 in 0.2");
    host.RunFor(1);
    EXPECT_TRUE(GameManager::Instance->gamePanel->qzArrow->object->active());
    EXPECT_EQ(GameManager::Instance->gamePanel->guidePanel->step, 0);
}

TEST_F(YorbinthTest, AFingerThatComesDownOnTheScreensPartsStillThrows) {
    tq::NativeHost host("Yorbinth", 2);
    host.RunFor(0.4);
    Find("Number")->GetComponent<Text>()->raycastTarget = true;
    host.Touches("0.5 drag Number by 0.1 0 in 0.2");
    host.RunFor(0.5);
    EXPECT_FALSE(GameManager::Instance->playerController->isHoldWeapon);
}

TEST_F(YorbinthTest, AShieldStopsAThrowFromTheFront) {
    tq::NativeHost host("Yorbinth", 17);
    host.RunFor(0.5);
    GameManager::Instance->weaponCtrl->Shoot({13, 0});
    host.RunFor(0.6);
    EXPECT_FALSE(Enemy("Bearer")->isDead);
}

TEST_F(YorbinthTest, ASawKillsAlsoWhoHoldsOnToHisWeapon) {
    tq::NativeHost host("Yorbinth", 17);
    host.RunFor(0.5);
    Swipe(host, {0, 300});
    GameManager::Instance->weaponCtrl->transform->position(Find("Gear")->transform->position());
    Input::FeedTouch(0, TouchPhase::Began, {540, 900});
    host.RunFor(0.2);
    EXPECT_TRUE(GameManager::Instance->playerController->playerDie);
}

TEST_F(YorbinthTest, ABossLevelIsWonByItsBossAlone) {
    tq::NativeHost host("PexYorbinthNew", 2);
    host.RunFor(0.5);
    auto game = GameManager::Instance;
    Enemy("Worker")->EnemyDead({}, {}, 0);
    host.RunFor(0.2);
    EXPECT_FALSE(game->isEnd);
    EXPECT_EQ(game->gamePanel->currentNum, 2) << "nothing of the boss's health is gone";

    auto boss = FindComponent<EnemyBossStateMachine>();
    for (int blow = 1; blow <= 3; ++blow) {
        boss->GetHurt({}, {}, 0);
        boss->GetHurt({}, {}, 0);  // the gate is closed
        EXPECT_EQ(boss->healtlh, 3 - blow);
        if (blow < 3) host.RunFor(8);
    }
    EXPECT_TRUE(game->isEnd);
}

TEST_F(YorbinthTest, ABossIsNotHurtAtItsSword) {  // which reaches out of its shield
    tq::NativeHost host("Yorbinth", 9);
    host.RunFor(0.5);
    Collision hit;
    hit.object = FindComponent<EnemySword>()->object;
    hit.contacts.resize(1);
    GameManager::Instance->weaponCtrl->OnCollisionEnter(hit);
    EXPECT_EQ(FindComponent<EnemyBossStateMachine>()->healtlh, 3);
}

TEST_F(YorbinthTest, EnemiesDieOfAirBoxesAndFarFromHome) {
    tq::NativeHost host("Yorbinth", 2);
    host.RunFor(0.5);
    Entry::settings->gamePlay = true;
    auto box = CreateObject("airBox", GameManager::Instance->transform);
    box->AddComponent<AirBox>();
    box->AddComponent<BoxCollider>();
    auto struck = Enemy("Swordsman"), far = Enemy("Thrower");
    box->transform->position(struck->transform->position() + Vector3(0, 1, 0));
    far->transform->position(far->transform->position() + Vector3(0, 15.5f, 0));
    host.RunFor(1.5);
    EXPECT_TRUE(struck->isDead);
    EXPECT_TRUE(far->isDead);
    EXPECT_EQ(GameManager::Instance->currentEnemyNum, 2);
}

TEST_F(YorbinthTest, EachEditionHasSettingsOfItsOwn) {
    PexYorbinth::YorbinthEnter::own.tips1 = "Swipe!";
    tq::NativeHost host("Yorbinth", 2);
    EXPECT_NE(Entry::settings->tips1, "Swipe!");
    EXPECT_TRUE(FindClass("PexYorbinth.EnemyType"));
}

TEST_F(YorbinthTest, MisusedEventsAreNamed) {
    const auto fails = [](auto f) {
        try {
            f();
        } catch (const Error& e) {
            return std::string(e.what());
        }
        return std::string();
    };
    auto& events = Events();
    EventCenter::CallBack<> plain([] {});
    EventCenter::CallBack<Vector2> throws([](Vector2) {});
    events.Broadcast(MyEventType::GameOver);  // nobody listens: no error
    events.AddListener(MyEventType::ShootWeapon, throws);
    EXPECT_THAT(fails([&] { events.AddListener(MyEventType::ShootWeapon, plain); }), HasSubstr("尝试为事件ShootWeapon添加不同类型的委托"));
    EXPECT_EQ(fails([&] { events.Broadcast(MyEventType::ShootWeapon); }), "广播事件错误：事件ShootWeapon对应委托具有不同的类型");
    events.RemoveListener(MyEventType::ShootWeapon, throws);
    EXPECT_EQ(fails([&] { events.RemoveListener(MyEventType::ShootWeapon, throws); }), "移除监听错误：没有事件码ShootWeapon");
}
