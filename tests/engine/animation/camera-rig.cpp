#include "engine/animation/camera-rig.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
struct Placing : Component {
    void LateUpdate() override { transform->position(Vector3::up); }
};
}
DESCRIBE(Placing, Component) {}

struct CameraRigTest : testing::Test {
    Ref<CameraBrain> brain;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 0.1});
        brain = CreateObject("Camera")->AddComponent<CameraBrain>();
    }
    void TearDown() override { Stop(); }
    static Ref<VirtualCamera> Shot(Vector3 at) {
        auto shot = CreateObject("Shot")->AddComponent<VirtualCamera>();
        shot->transform->position(at);
        return shot;
    }
    Vector3 at() const { return brain->transform->position(); }
};

TEST_F(CameraRigTest, BlendsToTheLatestAndBack) {
    brain->defaultBlend = {0.4f, Curve::Linear(0, 0, 1, 1)};
    Shot({2, 0, 0});
    Frame();
    EXPECT_EQ(at(), Vector3(2, 0, 0));
    auto close = Shot({6, 0, 0});
    close->fieldOfView = 20;
    Frame();
    EXPECT_EQ(at(), Vector3(3, 0, 0));
    EXPECT_FLOAT_EQ(brain->GetComponent<Camera>()->fieldOfView, 50);
    RunFor(0.5);
    EXPECT_EQ(at(), Vector3(6, 0, 0));
    DestroyNow(close->object);
    RunFor(0.2);
    EXPECT_EQ(at(), Vector3(4, 0, 0));
}

TEST_F(CameraRigTest, FramesAGroup) {
    auto group = Shot({})->group = CreateObject("Group")->AddComponent<CameraTargetGroup>();
    for (float x : {10.f, 20.f, 500.f}) {
        auto actor = CreateObject("Actor")->transform;
        actor->position({x, 0, 0});
        group->AddMember(actor, x < 100 ? 1 : 0, 1);
    }
    Frame();
    auto camera = brain->GetComponent<Camera>();
    EXPECT_NEAR(camera->WorldToViewportPoint({9, 0, 0}).x, 0.025f, 0.025f);
    EXPECT_NEAR(camera->WorldToViewportPoint({21, 0, 0}).x, 0.975f, 0.025f);
}

TEST_F(CameraRigTest, AnImpulseShakesAndLeavesNoTrace) {
    CreateObject("Bomb")->AddComponent<CameraImpulseSource>()->Generate();
    Frame();
    EXPECT_GT(at().length(), 0.01f);
    RunFor(1);
    EXPECT_EQ(at(), Vector3::zero);

    brain->object->AddComponent<Placing>();
    CreateObject("Bomb")->AddComponent<CameraImpulseSource>()->Generate();
    for (int i = 0; i < 4; ++i) {
        Frame();
        EXPECT_GT((at() - Vector3::up).length(), 0.01f) << i;
    }
}
