#include "engine/core/engine.h"
#include <gmock/gmock.h>

using namespace engine;

namespace {

int frames = 0, ended = 0;

struct Mortal : Component {
    std::function<void(Mortal&)> onDisable, onDestroy;
    void Update() override { ++frames; }
    void OnDisable() override {
        EXPECT_FALSE(activeAndEnabled());
        if (onDisable) onDisable(*this);
    }
    void OnDestroy() override {
        ++ended;
        if (onDestroy) onDestroy(*this);
    }
};

struct Ends : testing::Test {
    const int errors = LoggedErrors();
    Ends() {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        frames = ended = 0;
    }
    ~Ends() {
        Stop();
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
};

}
DESCRIBE(Mortal, Component) {}

TEST_F(Ends, WhatLastHooksDoEndsWithTheObject) {
    static Ref<Transform> pool;
    static Ref<SceneObject> visitor;
    const std::function<void(Mortal&)> deeds[] = {
        [](Mortal& m) { m.transform->child(0)->SetParent(pool); },
        [](Mortal& m) { m.transform->child(0)->SetParent({}); },
        [](Mortal& m) { m.object->AddComponent<Mortal>(); },
        [](Mortal& m) { m.transform->child(0)->GetComponent<Mortal>()->enabled(true); },
        [](Mortal& m) { CreateObject("debris", m.transform)->AddComponent<Mortal>(); },
        [](Mortal& m) { visitor->transform->SetParent(m.transform); },
        [](Mortal& m) {
            m.transform->child(0)->SetParent(pool);
            DestroyNow(pool->object);
        },
    };
    for (auto& deed : deeds)
        for (auto when : {&Mortal::onDisable, &Mortal::onDestroy}) {
            pool = CreateObject("pool")->transform;
            visitor = CreateObject("visitor");
            auto mortal = CreateObject("mortal")->AddComponent<Mortal>();
            auto child = CreateObject("child", mortal->transform);
            child->AddComponent<Mortal>()->enabled(false);
            mortal.get()->*when = deed;
            Frame();
            DestroyNow(mortal->object);
            frames = 0;
            RunFor(11);  // until their memory is free
            const auto place = testing::Message() << &deed - deeds;
            EXPECT_EQ(frames, 0) << place;
            EXPECT_FALSE(child) << place;
            EXPECT_FALSE(Find("debris") || FindComponent<Mortal>(true)) << place;
            if (pool) {
                pool->object->SetActive(false);
                DestroyNow(Instantiate(pool->object));
                DestroyNow(pool->object);
            }
            Destroy(visitor);
        }
    pool = nullptr;
    visitor = nullptr;
    EXPECT_EQ(LoggedErrors(), errors);
}

TEST_F(Ends, AScenesLastObjectsLeaveNothing) {
    auto successor = [](Mortal&) { CreateObject("heir")->AddComponent<Mortal>()->onDestroy = [](Mortal&) { CreateObject("wreath"); }; };
    auto first = CreateObject("first")->AddComponent<Mortal>(), kept = CreateObject("kept")->AddComponent<Mortal>();
    KeepAcrossScenes(kept->object);
    first->onDestroy = kept->onDestroy = successor;
    UnloadSceneAsync(Scene::active());
    RunFor(11);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(frames, 11 * 60 + 1);  // the kept one and, once, the first
    EXPECT_EQ(Scene::all().count(), 1);
    Stop();
    EXPECT_EQ(ended, 4);
    EXPECT_THROW(CreateObject("late"), Error);
    EXPECT_EQ(LoggedErrors(), errors);

    Start({.headless = true, .frameSeconds = 1 / 60.});
    EXPECT_FALSE(Scene::active());
    static std::function<void(Mortal&)> phoenix = [](Mortal&) { CreateObject("phoenix")->AddComponent<Mortal>()->onDestroy = phoenix; };
    phoenix(*CreateObject("ash")->AddComponent<Mortal>());
    Stop();
    EXPECT_EQ(LoggedErrors(), errors + 2);  // that it doesn't end, and the last attempt
}

TEST_F(Ends, ALooseComponentIsDestroyedToo) {
    auto loose = New<Mortal>();
    Destroy(loose);
    Frame();
    EXPECT_FALSE(loose);
    EXPECT_EQ(LoggedErrors(), errors);
}
