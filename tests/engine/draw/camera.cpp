#include "engine/animation/animator.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

struct CameraTest : testing::Test {
    Ref<Camera> camera;
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .width = 1080, .height = 1920, .frameSeconds = 1 / 60.});
        camera = CreateObject("Camera")->AddComponent<Camera>();
        camera->object->tag = "MainCamera";
        camera->transform->position({0, 0, -12});
    }
    void TearDown() override { Stop(); }
};

static void ExpectNear(Vector3 a, Vector3 b, float by = 0.01f) {
    EXPECT_LT(Vector3::Distance(a, b), by) << a.x << " " << a.y << " " << a.z << " is not " << b.x << " " << b.y << " " << b.z;
}

TEST_F(CameraTest, PointsFallWhereTheyAreSeen) {
    ExpectNear(camera->WorldToScreenPoint({0, 0, 0}), {540, 960, 12});
    float half = 12 * std::tan(30 * DegToRad);  // the visible half height 12 units away
    ExpectNear(camera->WorldToViewportPoint({0, half, 0}), {0.5f, 1, 12});
    ExpectNear(camera->WorldToViewportPoint({half * 9 / 16, 0, 0}), {1, 0.5f, 12});
    ExpectNear(camera->WorldToViewportPoint({0, half, -24}), {0.5f, 0, -12});  // behind: mirrored, as the division gives it

    camera->fieldOfView = 90;  // counts at once
    ExpectNear(camera->WorldToViewportPoint({0, 12, 0}), {0.5f, 1, 12});
    camera->orthographic = true;
    ExpectNear(camera->WorldToScreenPoint({0, -5, 3}), {540, 0, 15});
    Screen::SetResolution(1000, 1000);
    ExpectNear(camera->WorldToScreenPoint({5, 0, 3}), {1000, 500, 15});
    camera->rect = {0.5f, 0, 0.5f, 1};
    EXPECT_EQ(camera->aspect(), 0.5f);
    ExpectNear(camera->WorldToScreenPoint({0, 0, 3}), {750, 500, 15});
    ExpectNear(camera->ScreenToWorldPoint({750, 500, 15}), {0, 0, 3});
    camera->rect.width = 0;
    EXPECT_FALSE(camera->pixelRect().Contains({750, 500}));
    camera->rect = {0.02f, -0.02f, 1, 1};  // a shake moves only the picture
    ExpectNear(camera->WorldToScreenPoint({5, 0, 3}), {1000, 500, 15});
}

TEST_F(CameraTest, EveryDepthLeadsBackToTheWorld) {
    camera->transform->position({3, 2, -7});
    camera->transform->eulerAngles({20, 130, 5});
    for (bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        for (float depth : {-217.f, -1.f, 0.5f, 30.f}) {
            Vector3 screen{200, 1500, depth};
            ExpectNear(camera->WorldToScreenPoint(camera->ScreenToWorldPoint(screen)), screen, 0.5f);
        }
        Ray ray = camera->ScreenPointToRay({200, 1500, 0});
        ExpectNear(camera->WorldToScreenPoint(ray.GetPoint(10)), {200, 1500, camera->WorldToScreenPoint(ray.GetPoint(10)).z}, 0.5f);
        EXPECT_NEAR(camera->WorldToScreenPoint(ray.origin).z, camera->nearClipPlane, 0.001f);
    }
    camera->orthographic = false;
    ExpectNear(camera->ScreenToWorldPoint({200, 1500, 0}), {3, 2, -7});
}

TEST_F(CameraTest, PlanesFaceInwards) {
    auto planes = camera->FrustumPlanes();
    ASSERT_EQ(planes.count(), 6);
    for (auto& p : planes) EXPECT_GT(p.GetDistanceToPoint({0, 0, 0}), 0);
    const Vector3 outside[] = {{-50, 0, 0}, {50, 0, 0},     {0, -50, 0},
                               {0, 50, 0},  {0, 0, -11.9f}, {0, 0, 990}};  // left, right, bottom, top, near, far
    for (int i = 0; i < 6; ++i)
        for (int k = 0; k < 6; ++k) EXPECT_EQ(planes[size_t(k)].GetDistanceToPoint(outside[i]) < 0, i == k) << i << " " << k;
}

TEST_F(CameraTest, TheMainOneIsLookedUpAfresh) {
    auto other = CreateObject("Other")->AddComponent<Camera>();
    other->object->tag = "MainCamera";
    EXPECT_EQ(Camera::main(), camera);
    camera->enabled(false);
    EXPECT_EQ(Camera::main(), other);
    other->object->SetActive(false);
    EXPECT_FALSE(Camera::main());
    DestroyNow(other->object);
    EXPECT_TRUE(other->WorldToScreenPoint({1, 2, 3}) == Vector3::zero);
}

namespace {
struct Watcher : Component {
    std::string heard;
    void OnBecameVisible() override { heard += "+"; }
    void OnBecameInvisible() override { heard += "-"; }
};
struct Listener : Component {
    std::set<std::string> heard;
    void OnWillRenderObject() override { heard.insert("will be drawn"); }
    void OnRenderObject() override { heard.insert("all is drawn"); }
    void OnAnimatorMove() override { heard.insert("moved"); }
    void OnParticleCollision(Ref<SceneObject> other) override { heard.insert("hit " + other->name()); }
    void OnParticleTrigger() override { heard.insert("triggered"); }
};
}
DESCRIBE(Watcher, Component) {}
DESCRIBE(Listener, Component) {}

TEST_F(CameraTest, ObjectsHearWhenTheyComeIntoView) {
    auto box = CreateObject("Box");
    box->AddComponent<MeshFilter>()->sharedMesh = Mesh::Shape("box");
    auto renderer = box->AddComponent<MeshRenderer>();
    auto watcher = box->AddComponent<Watcher>();
    auto After = [&](auto change) {
        change();
        Frame();
        return watcher->heard;
    };
    EXPECT_EQ(After([] {}), "+");
    EXPECT_EQ(After([] {}), "+");
    EXPECT_EQ(After([&] { box->transform->position({0, 100, 0}); }), "+-");
    EXPECT_EQ(After([&] { box->transform->position({0, 0, 0}); }), "+-+");
    EXPECT_EQ(After([&] { camera->cullingMask = ~1; }), "+-+-");
    EXPECT_EQ(After([&] { camera->cullingMask = -1; }), "+-+-+");
    EXPECT_EQ(After([&] { renderer->enabled(false); }), "+-+-+-");
}

TEST_F(CameraTest, DrawingAnimatorsAndParticlesTellThoseBesideThem) {
    auto Heard = [&](Vector3 at, bool trigger) {
        auto wall = CreateObject("Wall");
        wall->transform->position(at + Vector3(0, 0, 3.1f));
        wall->AddComponent<BoxCollider>()->isTrigger(trigger);
        auto particles = CreateObject("Source")->AddComponent<ParticleSystem>();
        particles->transform->position(at);
        particles->spread = 0;
        particles->object->AddComponent<Animator>()->controller(New<AnimatorController>());
        auto listener = particles->object->AddComponent<Listener>();
        RunFor(1);
        Destroy(wall);
        Destroy(particles->object);
        return listener->heard;
    };
    EXPECT_THAT(Heard({}, false), ElementsAre("all is drawn", "hit Wall", "moved", "will be drawn"));
    EXPECT_THAT(Heard({0, 0, -1000}, true), ElementsAre("all is drawn", "moved", "triggered"));  // behind the camera
}
