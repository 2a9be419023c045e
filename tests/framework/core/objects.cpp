#include "engine/core/engine.h"
#include "framework/core/ObjectManager.h"
#include <gmock/gmock.h>
#include <random>

using namespace engine;
using namespace Dravo::Script;
using testing::ElementsAre;

struct ObjectsTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        ObjectManager::Create();
    }
    void TearDown() override {
        if (ObjectManager::Instance) ObjectManager::Instance->Destroy();
    }
    static void Frames(int count, float seconds) {
        while (count--) ObjectManager::Instance->Update(seconds);
    }
};

TEST_F(ObjectsTest, TimersKeepTheirObjectsClock) {
    auto o = New<BaseObject>();
    std::vector<float> fired;
    int id = o->AddTimer(0.5f, [&](float elapsed) {
        fired.push_back(elapsed);
        return fired.size() < 3 ? 0.f : -1.f;
    });
    Frames(1, 0.26f);
    EXPECT_THAT(fired, ElementsAre());
    Frames(3, 0.26f);
    EXPECT_THAT(fired, ElementsAre(testing::FloatNear(0.52f, 1e-5f), testing::FloatNear(0.26f, 1e-5f), testing::FloatNear(0.26f, 1e-5f)));
    o->RemoveTimer(id);
    Frames(2, 1);  // the timer is dropped, then the object leaves
    const auto clock = o->m_LastTime;
    Frames(2, 1);
    EXPECT_EQ(o->m_LastTime, clock);
    EXPECT_EQ(ObjectManager::Instance->RunCount(), 0);
    EXPECT_EQ(o->AddTimer(1, nullptr), 0);
    o->ClearAllUpdateTimers();
    EXPECT_THROW(o->AddTimer(1, [](float) { return 1.f; }), Error);
}

TEST_F(ObjectsTest, TimersKeepTheirPaceForDays) {
    auto o = New<BaseObject>();
    o->StartFrameUpdate();
    o->Update(160 * 3600);  // as after an absence
    int fired = 0;
    o->AddTimer(1, [&](float) {
        ++fired;
        return 1.f;
    });
    Frames(60 * 60 + 5, 1 / 60.f);
    EXPECT_EQ(fired, 60);
}

TEST_F(ObjectsTest, ThoseWhoWaitAgainAndAgainKeepStep) {
    auto o = New<BaseObject>();
    int steps[5] = {};
    std::function<void(int)> next = [&](int i) {
        o->AddTimer(0, [&, i](float) {
            ++steps[i];
            next(i);
            return -1.f;
        });
    };
    for (int i = 0; i < 5; ++i) next(i);
    Frames(30, 0.1f);
    EXPECT_THAT(steps, testing::Each(30));
}

TEST_F(ObjectsTest, OneObjectsEndLeavesTheOthersTimers) {
    auto panel = New<BaseObject>(), next = New<BaseObject>();
    int fired = 0;
    panel->AddTimer(0, [&](float) {
        panel->ClearAllUpdateTimers();
        next->AddTimer(0.1f, [&](float) {
            ++fired;
            return -1.f;
        });
        return -1.f;
    });
    Frames(3, 0.2f);
    EXPECT_EQ(fired, 1);

    // taking the frame function away doesn't stop the clock under the timers
    auto o = New<BaseObject>();
    o->SetUpdateTimer([](float) {});
    o->AddTimer(0.5f, [&](float) {
        ++fired;
        return -1.f;
    });
    o->SetUpdateTimer(nullptr);
    Frames(4, 0.2f);
    EXPECT_EQ(fired, 2);
}

TEST_F(ObjectsTest, AFailingTimerFailsOnce) {
    auto good = New<BaseObject>(), bad = New<BaseObject>();
    int runs = 0;
    good->SetUpdateTimer([&](float) { ++runs; });
    bad->AddTimer(0, [](float) -> float { throw Error("once"); });  // registered last, so it runs first
    EXPECT_THROW(Frames(1, 1), Error);
    EXPECT_EQ(runs, 0);
    Frames(2, 1);
    EXPECT_EQ(runs, 2);
}

// Callbacks that add, cancel, clear, dispose and replace whatever they like: each timer fires exactly when it is due.
TEST_F(ObjectsTest, AnythingMayHappenInsideCallbacks) {
    std::mt19937 random(7);
    auto roll = [&](int n) { return int(random() % uint32_t(n)); };
    struct Known {
        Ref<BaseObject> owner;
        double due, last;
        int pass;
    };
    std::map<int, Known> timers;  // by id; what is here must fire
    std::vector<Ref<BaseObject>> objects;
    int pass = 0, fired = 0, depth = 0;

    auto forget = [&](const Ref<BaseObject>& owner) { std::erase_if(timers, [&](auto& t) { return t.second.owner == owner; }); };
    std::function<void()> act;
    auto add = [&](const Ref<BaseObject>& o) {
        if (!o->m_TimerQueue || o->m_IsDestroyed || timers.size() > 50) return;
        auto id = std::make_shared<int>();
        const float cycle = float(roll(4)) / 4;
        *id = o->AddTimer(cycle, [&, id](float elapsed) {
            auto t = timers.find(*id);
            EXPECT_NE(t, timers.end()) << "a cancelled timer fired";
            if (t == timers.end()) return -1.f;
            auto owner = t->second.owner;
            const double now = owner->m_LastTime;
            EXPECT_GE(now, t->second.due);
            EXPECT_EQ(elapsed, now - t->second.last);
            ++fired;
            if (++depth < 3) act();
            --depth;
            const float next = float(roll(5) - 1) / 4;
            if (t = timers.find(*id); t == timers.end()) return next;  // cancelled meanwhile, whatever it answers
            if (next < 0) timers.erase(t);
            else {
                t->second.due = now + next;
                t->second.last = now;
                t->second.pass = pass;
            }
            return next;
        });
        timers[*id] = {o, o->m_LastTime + cycle, o->m_LastTime, pass};
    };
    act = [&] {
        auto o = objects[size_t(roll(int(objects.size())))];
        switch (roll(8)) {
        case 0:
        case 1:
        case 2: return add(o);
        case 3:
            if (timers.empty()) return;
            if (auto t = std::next(timers.begin(), roll(int(timers.size()))); t->second.owner->m_TimerQueue) {
                t->second.owner->RemoveTimer(t->first);
                timers.erase(t);
            }
            return;
        case 4: o->ClearAllUpdateTimers(); return forget(o);
        case 5:
            if (!o->m_IsUpdating) {
                o->Dispose();
                forget(o);
            }
            return;
        case 6:
            return o->SetUpdateTimer(roll(2) ? Callback<void(float)>([&](float) {
                if (++depth < 3) act();
                --depth;
            })
                                             : nullptr);
        case 7:
            if (!o->m_IsUpdating) {
                o->Dispose();
                forget(o);
                *std::find(objects.begin(), objects.end(), o) = New<BaseObject>();
            }
            return;
        }
    };
    for (int i = 0; i < 8; ++i) objects.push_back(New<BaseObject>());
    for (pass = 1; pass < 3000; ++pass) {
        act();
        std::map<int, float> before;
        for (auto& [id, t] : timers) before[id] = t.owner->m_LastTime;
        ++pass;
        Frames(1, 0.25f);
        for (auto& [id, t] : timers)
            if (before.contains(id) && t.pass < pass) {
                EXPECT_GT(t.due, t.owner->m_LastTime) << "a due timer was left out";
            }
    }
    EXPECT_GT(fired, 300);
}
