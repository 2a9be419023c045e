#include "minigames/host/luagames/ombrikel/BulletSystem.h"
#include "minigames/host/luagames/ombrikel/LookAtTargetSystem.h"
#include <gmock/gmock.h>
#include <random>
#include <thread>

using namespace tqombrikel;

struct CrowdThreadTest : testing::Test {
    Ref<LookAtTargetSystem> targets;
    Ref<BulletSystem> bullets;

    void SetUp() override {
        LogToOutput(false);
        engine::Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        targets = CreateObject("targets")->AddComponent<LookAtTargetSystem>();
        bullets = CreateObject("bullets")->AddComponent<BulletSystem>();
    }
    void TearDown() override { engine::Stop(); }
    static Ref<Transform> At(Vector3 place) {
        auto t = CreateObject("unit")->transform;
        t->position(place);
        return t;
    }
    void Finish() { while (!targets->Ready()) std::this_thread::yield(); Frame(); }
};

TEST_F(CrowdThreadTest, FindsTheNearestInReach) {
    auto soldier = At({0, 0, 0}), far = At({9, 0, 0}), a = At({0, 0, 3}), b = At({3, 0, 0}), late = At({1, 0, 0});
    targets->RegisterSoldier(soldier, 3);
    targets->RegisterEnemy(far, 100);
    targets->RegisterEnemy(a, 1);
    targets->RegisterEnemy(b, 1);
    Frame(), Finish(), Finish();
    EXPECT_TRUE(targets->GetSoldierTarget(soldier) == b);      // of two equally near the later one; exactly in reach
    EXPECT_TRUE(targets->GetEnemyTarget(far) == soldier);
    EXPECT_FALSE(targets->GetEnemyTarget(a));

    targets->Update();                             // a job is in flight: b's place passes to another unit
    targets->UnregisterEnemey(b);
    targets->RegisterEnemy(late, 100);
    while (!targets->Ready()) std::this_thread::yield();
    JobHandleManger::Instance().OnLateUpdate();
    EXPECT_FALSE(targets->GetSoldierTarget(soldier));
    Finish(), Finish();
    EXPECT_TRUE(targets->GetSoldierTarget(soldier) == late);

    targets->enabled(false);                       // a job that ends meanwhile doesn't stop the next ones
    Finish();
    targets->enabled(true);
    targets->UnregisterEnemey(late);
    Finish(), Finish(), Finish();
    EXPECT_TRUE(targets->GetSoldierTarget(soldier) == a);
    targets->ClearAllEntity();
    EXPECT_FALSE(targets->GetSoldierTarget(soldier));
}

// Random calls, against the same rules in one plain loop.
TEST_F(CrowdThreadTest, AgreesWithAPlainSearch) {
    std::mt19937 random(1);
    struct Unit { Ref<Transform> t; float reach; };
    std::vector<Unit> sides[2];
    for (int round = 0; round < 60; ++round) {
        for (int n = 0; n < 20; ++n) {
            int side = int(random() % 2);
            auto& units = sides[side];
            if (units.size() < 100 && random() % 3) {
                units.push_back({At({float(random() % 1000), 0, float(random() % 1000)}), float(random() % 300)});
                side ? targets->RegisterSoldier(units.back().t, units.back().reach) : targets->RegisterEnemy(units.back().t, units.back().reach);
            } else if (!units.empty()) {
                size_t i = random() % units.size();
                side ? targets->UnregisterSoldier(units[i].t) : targets->UnregisterEnemey(units[i].t);
                units.erase(units.begin() + long(i));
            }
        }
        Finish(), Finish(), Finish();
        for (int side : {0, 1})
            for (auto& u : sides[side]) {
                auto target = side ? targets->GetSoldierTarget(u.t) : targets->GetEnemyTarget(u.t);
                float best = u.reach;
                bool any = false;
                for (auto& o : sides[1 - side]) if (float d = Vector3::Distance(u.t->position(), o.t->position()); d <= best) best = d, any = true;
                ASSERT_EQ(bool(target), any);
                if (any) { ASSERT_EQ(Vector3::Distance(u.t->position(), target->position()), best); }
            }
    }
}

TEST_F(CrowdThreadTest, BulletsFlyAndComeBack) {
    std::vector<Ref<SceneObject>> back;
    BulletSystem::ReturnObject = [&](Ref<SceneObject> o) { back.push_back(o); };
    auto straight = At({}), timed = At({});
    bullets->RegisterBullet(straight, 5, Vector3(0, 0, 2));
    bullets->RegisterBullet(timed, 1, Time::gameTime() + 0.25f);
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_NEAR(straight->position().z, 5, 1e-4f);
    EXPECT_THAT(back, testing::ElementsAre(timed->object));
    // Places are never lost, however many are fired.
    for (int i = 0; i < 40; ++i) {
        for (int k = 0; k < 30; ++k) bullets->RegisterBullet(At({}), 1, -1.5f);
        Frame(), Frame();
    }
    EXPECT_EQ(back.size(), 1201u);
    for (int k = 0; k < 999; ++k) bullets->RegisterBullet(At({}), 1, Vector3::up);
    EXPECT_THROW(bullets->RegisterBullet(At({}), 1, Vector3::up), Error);
    back.clear();
    bullets->ClearAllBullet(false);
    EXPECT_EQ(back.size(), 1000u);
}
