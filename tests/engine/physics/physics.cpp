#include "engine/core/engine.h"
#include "engine/draw/assets/mesh.h"
#include "engine/math/random.h"
#include "engine/physics/box-cast.h"
#include "engine/physics/character.h"
#include "engine/physics/ragdoll.h"
#include "engine/physics/wheel.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

List<std::string> heard;

// Writes down what its object hears: "Ball +Floor" a contact's beginning, "-" its end, "(" and ")" the same of triggers.
struct Ears : Component {
    Collision last;
    float speedAfter = 0, broke = 0;
    int stays = 0;
    Vector3 seenAt;
    std::function<void(Ref<SceneObject>)> then;
    std::function<void()> late;

    void Hear(const char* sign, Ref<SceneObject> other) {
        heard.push_back(name() + " " + sign + other->name());
        if (then) then(other);
    }
    void OnCollisionEnter(const Collision& c) override {
        last = c;
        if (auto b = GetComponent<RigidBody>()) speedAfter = b->velocity().y;
        Hear("+", c.object);
    }
    void OnCollisionStay(const Collision&) override { ++stays; }
    void OnCollisionExit(const Collision& c) override { Hear("-", c.object); }
    void OnTriggerEnter(Ref<Collider> c) override { Hear("(", c->object); }
    void OnTriggerExit(Ref<Collider> c) override { Hear(")", c->object); }
    void LateUpdate() override {
        seenAt = transform->position();
        if (late) late();
    }
    void OnJointBreak(float force) override { broke = force; }
};

}
DESCRIBE(Ears, Component) {}

struct PhysicsTest : testing::Test {
    int errors = LoggedErrors();  // a test adds those that it expects
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 0.02});
        heard.clear();
    }
    void TearDown() override {
        EXPECT_EQ(LoggedErrors(), errors);
        Stop();
        EXPECT_THAT(LiveObjects(), IsEmpty());
    }
    static Ref<SceneObject> Box(const char* name, Vector3 at, Vector3 size, Ref<Transform> parent = {}) {
        auto o = CreateObject(name, parent);
        o->transform->localPosition(at);
        o->AddComponent<BoxCollider>()->size(size);
        return o;
    }
    static Ref<SceneObject> Ball(const char* name, Vector3 at, float radius = 0.5f) {
        auto o = CreateObject(name);
        o->transform->position(at);
        o->AddComponent<SphereCollider>()->radius(radius);
        o->AddComponent<RigidBody>();
        o->AddComponent<Ears>();
        return o;
    }
    static Ref<RigidBody> Body(Ref<SceneObject> o) { return o->NeedComponent<RigidBody>(); }
    static void Pin(Ref<SceneObject> o, Ref<RigidBody> to, Vector3 anchor, JointDrive drive) {
        auto joint = o->AddComponent<ConfigurableJoint>();
        joint->xMotion(JointMotion::Locked);
        joint->yMotion(JointMotion::Locked);
        joint->zMotion(JointMotion::Locked);
        joint->anchor(anchor);
        joint->connectedBody(to);
        joint->angularXDrive(drive);
        joint->angularYZDrive(drive);
    }
};

TEST_F(PhysicsTest, AFallEndsAtRest) {
    auto floor = Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto ball = Ball("Ball", {0, 5.5f, 0});
    auto box = Box("Box", {3, 3, 0}, {1, 1, 1});
    Body(box);
    auto ears = ball->GetComponent<Ears>();
    RunFor(0.5);
    EXPECT_NEAR(ball->transform->position().y, 5.5f - 9.81f / 2 * 0.25f, 0.06f);
    RunFor(3.5);
    EXPECT_THAT(heard, ElementsAre("Ball +Floor"));
    EXPECT_NEAR(ears->last.relativeVelocity.y, 9.9f, 0.2f);  // the floor comes up, as the ball sees it
    EXPECT_EQ(ears->last.contacts[0].normal, Vector3::up);
    EXPECT_NEAR(ears->last.impulse.y, 9.9f, 0.4f);
    EXPECT_NEAR(ears->speedAfter, 0, 0.1f);
    EXPECT_GT(ears->stays, 50);
    EXPECT_NEAR(ball->transform->position().y, 0.5f, 0.01f);
    EXPECT_NEAR(box->transform->position().y, 0.5f, 0.01f);
    EXPECT_EQ(Body(ball)->velocity().lengthSquared(), 0);
    EXPECT_EQ(Body(box)->velocity().lengthSquared(), 0);

    DestroyNow(floor);  // what slept on it falls; no exit is told
    RunFor(0.5);
    EXPECT_LT(ball->transform->position().y, -0.5f);
    EXPECT_THAT(heard, ElementsAre("Ball +Floor"));
}

TEST_F(PhysicsTest, ForcesByMode) {
    Physics::gravity({});
    struct {
        ForceMode mode;
        int calls;
        float speed;
    } cases[] = {{ForceMode::Force, 3, 3 * 10 / 4.f * 0.02f},
                 {ForceMode::Acceleration, 1, 10 * 0.02f},
                 {ForceMode::Impulse, 1, 10 / 4.f},
                 {ForceMode::VelocityChange, 1, 10}};
    for (auto& c : cases) {
        auto b = Body(Ball("Ball", {}));
        b->mass(4);
        for (int i = 0; i < c.calls; ++i) b->AddForce({10, 0, 0}, c.mode);  // all of them count, in one step
        RunFor(0.1);
        EXPECT_NEAR(b->velocity().x, c.speed, 0.001f) << int(c.mode);
        b->drag(10);
        float v = b->velocity().x;
        RunFor(0.02);
        EXPECT_NEAR(b->velocity().x, v / 1.2f, 0.001f);
        b->isKinematic(true);
        b->isKinematic(false);  // a stop
        EXPECT_EQ(b->velocity(), Vector3::zero);
        DestroyNow(b->object);
    }
}

TEST_F(PhysicsTest, GravityByHandAddsToTheWorlds) {
    Physics::gravity({0, -12, 0});
    auto b = Body(Ball("Ball", {}));
    b->mass(3);
    b->AddForce({0, 28, 0}, ForceMode::VelocityChange);
    while (b->velocity().y > 0) {
        b->AddForce({0, -10, 0}, ForceMode::Acceleration);
        Frame();
    }
    EXPECT_NEAR(b->position().y, 28 * 28 / (2 * 22.f), 0.3f);
}

TEST_F(PhysicsTest, TriggersAreHeardOnColliderAndBody) {
    Physics::gravity({});
    auto gate = Box("Gate", {0, 0, 0}, {1, 1, 1});
    gate->GetComponent<Collider>()->isTrigger(true);
    gate->AddComponent<Ears>();
    Box("Wall", {0, 0, 0}, {3, 3, 3});  // stands in it and has no body: silence
    auto cart = CreateObject("Cart");
    cart->transform->position({5, 0, 0});
    cart->AddComponent<Ears>();
    Body(cart)->isKinematic(true);
    auto wheel = Box("Wheel", {}, {1, 1, 1}, cart->transform);
    wheel->AddComponent<Ears>();
    RunFor(0.1);
    EXPECT_THAT(heard, IsEmpty());
    cart->transform->position({0.9f, 0, 0});
    RunFor(0.1);
    EXPECT_THAT(heard, ElementsAre("Gate (Wheel", "Wheel (Gate", "Cart (Gate"));
    heard.clear();
    wheel->GetComponent<Collider>()->enabled(false);  // no word when switched off inside
    RunFor(0.1);
    wheel->GetComponent<Collider>()->enabled(true);  // but it starts afresh
    RunFor(0.1);
    EXPECT_THAT(heard, ElementsAre("Gate (Wheel", "Wheel (Gate", "Cart (Gate"));
    heard.clear();
    cart->transform->position({1.1f, 0, 0});
    RunFor(0.1);
    EXPECT_THAT(heard, ElementsAre("Gate )Wheel", "Wheel )Gate", "Cart )Gate"));
}

TEST_F(PhysicsTest, HandlersMayEndWhatLaterEventsAreAbout) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20})->AddComponent<Ears>();
    auto a = Ball("A", {0, 0.5f, 0}), b = Ball("B", {2, 0.5f, 0});
    a->GetComponent<Ears>()->then = [&](auto) { b->SetActive(false); };
    RunFor(0.1);
    EXPECT_THAT(heard, ElementsAre("Floor +A", "A +Floor"));
}

TEST_F(PhysicsTest, LayersAndPairsThatPassThrough) {
    auto floor = Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    floor->layer = 3;
    auto a = Ball("A", {0, 0.5f, 0}), b = Ball("B", {2, 0.5f, 0}), c = Ball("C", {4, 0.5f, 0});
    RunFor(1);  // they sleep
    Physics::IgnoreCollision(a->GetComponent<Collider>(), floor->GetComponent<Collider>());
    b->layer = 4;
    Physics::IgnoreLayerCollision(3, 4);
    EXPECT_TRUE(Physics::GetIgnoreLayerCollision(4, 3));
    RunFor(0.5);
    EXPECT_LT(a->transform->position().y, 0);
    EXPECT_LT(b->transform->position().y, 0);
    EXPECT_NEAR(c->transform->position().y, 0.5f, 0.01f);
    EXPECT_TRUE(Physics::Raycast({0, 5, 5}, Vector3::down, 10, 1 << 3));  // queries don't care
    Physics::IgnoreLayerCollision(0, 5);
    RunFor(1);
    floor->layer = 5;  // under a ball that sleeps
    RunFor(0.5);
    EXPECT_LT(c->transform->position().y, 0);
}

TEST_F(PhysicsTest, RaysHitWhatIsThereNow) {
    auto box = Box("Box", {0, 0, 5}, {2, 2, 2});
    box->transform->localScale({1, 1, 2});
    auto hit = Physics::Raycast({0.3f, 0.2f, 0}, {0, 0, 7});
    EXPECT_EQ(hit.collider, box->GetComponent<Collider>());
    EXPECT_NEAR(hit.distance, 3, 1e-4f);
    EXPECT_LT(Vector3::Distance(hit.point, {0.3f, 0.2f, 3}), 1e-3f);
    EXPECT_LT(Vector3::Distance(hit.normal, Vector3::back), 1e-3f);
    EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3::forward, 2.9f));
    EXPECT_FALSE(Physics::Raycast({0, 0, 5}, Vector3::forward));  // it holds the start
    box->layer = 9;
    EXPECT_FALSE(Physics::Raycast({}, Vector3::forward, Infinity, ~(1 << 9)));
    box->GetComponent<Collider>()->isTrigger(true);
    EXPECT_TRUE(Physics::Raycast({}, Vector3::forward));
    EXPECT_FALSE(Physics::Raycast({}, Vector3::forward, Infinity, -1, Triggers::Ignore));
    box->transform->position({5, 0, 5});
    EXPECT_FALSE(Physics::Raycast({}, Vector3::forward));
    box->transform->position({0, 0, 8});
    box->GetComponent<Collider>()->enabled(false);
    EXPECT_EQ(Physics::Raycast({}, Vector3::forward), RaycastHit());

    auto ball = Ball("Ball", {0, 0, 6}, 1);
    EXPECT_NEAR(Physics::Raycast({0.6f, 0, 0}, Vector3::forward).distance, 5.2f, 1e-3f);
    EXPECT_NEAR(Physics::SphereCast({1.6f, 0, 0}, 1, Vector3::forward).distance, 4.8f, 1e-3f);
    EXPECT_NEAR(BoxCast({1.9f, 0, 0}, Vector3::one, Quaternion::Euler(0, 45, 0), Vector3::forward, 9).distance, 5.072f, 2e-3f);
    EXPECT_FALSE(BoxCast({1.9f, 0, 0}, Vector3::one, Quaternion::identity, Vector3::forward, 4.5f));
    auto capsule = CreateObject("Capsule")->AddComponent<CapsuleCollider>();
    capsule->radius(0.5f);
    capsule->height(4);
    capsule->transform->position({0, 10, 3});
    EXPECT_NEAR(Physics::Raycast({0, 0, 3}, Vector3::up).distance, 8, 1e-3f);
    EXPECT_NEAR(Physics::Raycast({0, 11, 0}, {0, 0, 1}).distance, 2.5f, 1e-3f);
    EXPECT_THAT(Physics::RaycastAll({0, 0, 3}, Vector3::up), testing::SizeIs(1));
    EXPECT_THAT(Physics::OverlapSphere({0, 0, 4}, 1.01f), ElementsAre(ball->GetComponent<Collider>()));
    EXPECT_THAT(Physics::OverlapSphere({0, 0, 4}, 0.99f), IsEmpty());
    EXPECT_THAT(Physics::OverlapBox({0, 1.4f, 6}, {0.5f, 0.5f, 0.5f}), ElementsAre(ball->GetComponent<Collider>()));
    EXPECT_EQ(ball->GetComponent<Collider>()->ClosestPoint({0, 3, 6}), Vector3(0, 1, 6));
}

TEST_F(PhysicsTest, ARayFindsTheNearestOfMany) {
    List<Ref<Collider>> all;
    auto somewhere = [] { return Random::InsideUnitSphere() * 10; };
    for (int i = 0; i < 200; ++i) {
        all.Add(Box("Box", somewhere(), Vector3::one)->GetComponent<Collider>());
        if (i % 2) all.Last()->transform->rotation(Random::Rotation());
    }
    int hits = 0;
    for (int i = 0; i < 500; ++i) {
        const Vector3 from = somewhere(), ways[] = {somewhere(), Vector3::up, Vector3::left, {0, -1, 1}};
        const float distance = i % 5 ? Infinity : 8;
        RaycastHit nearest;
        for (auto& c : all)
            if (auto hit = c->Raycast({from, ways[i % 4]}, distance); hit && (!nearest || hit.distance < nearest.distance)) nearest = hit;
        auto found = Physics::Raycast(from, ways[i % 4], distance);
        EXPECT_EQ(found.collider, nearest.collider) << i;
        hits += bool(found);
    }
    EXPECT_GT(hits, 50);
}

// A floor with a hole whose corners move, handed over again each time.
TEST_F(PhysicsTest, MeshesAreHollowAndTakenAsTheyAre) {
    auto mesh = New<Mesh>();
    auto ring = [&](float hole) {
        List<Vector3> v;
        for (float r : {10.f, hole})
            for (auto c : {Vector3(-1, 0, -1), Vector3(-1, 0, 1), Vector3(1, 0, 1), Vector3(1, 0, -1)}) v.push_back(c * r);
        mesh->vertices(v);
    };
    ring(0.2f);
    mesh->triangles({0, 1, 4, 1, 5, 4, 1, 2, 5, 2, 6, 5, 2, 3, 6, 3, 7, 6, 3, 0, 7, 0, 4, 7});
    auto floor = CreateObject("Floor")->AddComponent<MeshCollider>();
    floor->sharedMesh(mesh);
    auto ball = Ball("Ball", {0, 1, 0}), other = Ball("Other", {5, 1, 0});
    RunFor(2);
    EXPECT_NEAR(ball->transform->position().y, 0.45f, 0.06f);
    EXPECT_NEAR(other->transform->position().y, 0.5f, 0.02f);
    EXPECT_NEAR(Physics::Raycast({3, 2, 0}, Vector3::down).distance, 2, 1e-4f);
    EXPECT_FALSE(Physics::Raycast({3, -2, 0}, Vector3::up, 2.5f));          // seen from behind it isn't there
    EXPECT_FALSE(Physics::SphereCast({5, 0.3f, -2}, 0.4f, {-1, 0, 0}, 4));  // sunk into it, it doesn't meet it again
    ring(2);
    floor->sharedMesh(mesh);
    RunFor(1);
    EXPECT_LT(ball->transform->position().y, -1);
    EXPECT_NEAR(other->transform->position().y, 0.5f, 0.02f);
    mesh->vertices({{0, 0, 0}, {0, 0, 1}, {1, 0, 0}});  // before its new triangles come
    floor->sharedMesh(mesh);
    EXPECT_FALSE(Physics::Raycast({3, 2, 0}, Vector3::down, 2.5f));
}

TEST_F(PhysicsTest, OneBodyOfManyPieces) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto table = CreateObject("Table");
    table->transform->position({0, 3, 0});
    table->AddComponent<Ears>();
    Body(table);
    for (float x : {-1.f, 1.f}) Box("Leg", {x, 0, 0}, {0.2f, 2, 1}, table->transform);
    Box("Top", {0, 1, 0}, {3, 0.2f, 1}, table->transform);
    RunFor(3);
    EXPECT_NEAR(table->transform->position().y, 1, 0.02f);
    EXPECT_THAT(heard, ElementsAre("Table +Floor", "Table +Floor"));  // one for each leg
    EXPECT_EQ(Physics::Raycast({0, 5, 0}, Vector3::down).object, table);
    EXPECT_EQ(Physics::Raycast({0, 5, 0}, Vector3::down).collider->name(), "Top");
    DestroyNow(table->transform->child(0)->object);  // it tips over
    RunFor(2);
    EXPECT_GT(std::fabs(DeltaAngle(table->transform->eulerAngles().z, 0)), 20);
}

TEST_F(PhysicsTest, BodiesFollowTheirParentsAndAreCarried) {
    Physics::gravity({});
    auto sled = CreateObject("Sled");
    auto rider = Ball("Rider", {0, 1, 0});
    rider->transform->SetParent(sled->transform);
    Body(rider)->velocity({1, 0, 0});
    for (int i = 0; i < 50; ++i) {
        sled->transform->Translate({0, 0, 0.1f});
        Frame();
    }
    EXPECT_LT(Vector3::Distance(rider->transform->position(), {1, 1, 5}), 0.03f);
    Body(rider)->constraints(~Freeze::PositionY);
    RunFor(0.5);
    EXPECT_LT(Vector3::Distance(rider->transform->position(), {1, 1, 5}), 0.03f);

    auto pusher = Box("Pusher", {1, 1, 3}, {1, 1, 1});
    Body(pusher)->isKinematic(true);
    Body(rider)->constraints(Freeze::None);
    for (int i = 0; i < 50; ++i) {
        Body(pusher)->MovePosition({1, 1, 3 + i * 0.1f});
        Frame();
    }
    EXPECT_GT(rider->transform->position().z, 8.5f);
}

TEST_F(PhysicsTest, JointsHoldBreakAndLetGo) {
    auto anchor = Ball("Anchor", {0, 10, 0});
    Body(anchor)->isKinematic(true);
    auto load = Ball("Load", {0, 8, 0});
    auto weld = load->AddComponent<FixedJoint>();
    weld->connectedBody(Body(anchor));
    RunFor(1);
    EXPECT_NEAR(load->transform->position().y, 8, 0.05f);
    RunFor(3);
    EXPECT_TRUE(Body(load)->IsSleeping());
    for (int i = 1; i <= 50; ++i) {
        Body(anchor)->MovePosition({i * 0.02f, 10, 0});
        Frame();
    }
    RunFor(1);
    EXPECT_NEAR(load->transform->position().x, 1, 0.05f);
    weld->breakForce(30);
    RunFor(0.5);
    EXPECT_TRUE(weld);
    Body(load)->AddForce({0, -50, 0});
    RunFor(0.1);
    EXPECT_FALSE(weld);
    EXPECT_GT(load->GetComponent<Ears>()->broke, 30);
    RunFor(0.5);
    EXPECT_LT(load->transform->position().y, 7.5f);

    auto hanging = Ball("Hanging", {5, 8, 0})->AddComponent<FixedJoint>();  // by the world itself
    RunFor(0.5);
    EXPECT_NEAR(hanging->transform->position().y, 8, 0.05f);
    hanging->connectedBody(Body(anchor));
    RunFor(0.2);
    DestroyNow(anchor);
    RunFor(0.5);
    EXPECT_LT(hanging->transform->position().y, 7.5f);
}

TEST_F(PhysicsTest, AFigureKeepsItsShapeWhenItIsScaled) {
    Physics::gravity({});
    auto figure = CreateObject("Figure");
    auto chest = Box("Chest", {}, {1, 1, 1}, figure->transform), arm = Box("Arm", {1, 0, 0}, {1, 0.2f, 0.2f}, figure->transform);
    Body(chest)->constraints(Freeze::All);
    Pin(arm, Body(chest), {-0.5f, 0, 0}, {});
    figure->transform->localScale({});  // it pops up
    for (float scale : {1.f, 2.f, 0.f, 0.5f}) {
        RunFor(0.1);
        figure->transform->localScale(Vector3::one * scale);
        RunFor(0.5);
        EXPECT_LT(Vector3::Distance(arm->transform->localPosition(), {1, 0, 0}), 0.02f) << scale;
    }
}

TEST_F(PhysicsTest, AJointsMotorTurnsToItsTarget) {
    Physics::gravity({});
    for (float spring : {25.f, 5000.f}) {
        auto arm = Box("Arm", {}, {0.3f, 1, 0.3f});
        Pin(arm, {}, {}, {spring, 2});
        RunFor(1);  // it sleeps
        arm->GetComponent<ConfigurableJoint>()->targetRotation(Quaternion::Euler(0, 0, 60));
        RunFor(3);
        EXPECT_LT(Quaternion::Angle(arm->transform->rotation(), Quaternion::Euler(0, 0, 60)), 1) << spring;
        DestroyNow(arm);
    }
}

TEST_F(PhysicsTest, SettingsComeBack) {
    auto before = Settings::Save();
    Physics::gravity({0, -22, 0});
    Physics::IgnoreLayerCollision(12, 14);
    Physics::defaultContactOffset(0.001f);
    before.Restore();
    EXPECT_EQ(Physics::gravity().y, -9.81f);
    EXPECT_FALSE(Physics::GetIgnoreLayerCollision(14, 12));
    EXPECT_EQ(Physics::defaultContactOffset(), 0.01f);
}

TEST_F(PhysicsTest, ARagdollFollowsItsBonesUntilItDies) {
    auto bones = CreateObject("Bones"), hips = CreateObject("Hips", bones->transform), arm = CreateObject("Arm", hips->transform);
    hips->transform->position({0, 5, 0});
    arm->transform->position({1, 5, 0});
    auto doll = CreateObject("Doll"), body = Ball("Hips", {0, 5, 0}, 0.3f), hand = Ball("Arm", {1, 5, 0}, 0.3f);
    body->transform->SetParent(doll->transform);
    hand->transform->SetParent(body->transform);
    auto joint = hand->AddComponent<ConfigurableJoint>();
    joint->anchor({-0.5f, 0, 0});
    joint->xMotion(JointMotion::Locked);
    joint->yMotion(JointMotion::Locked);
    joint->zMotion(JointMotion::Locked);
    joint->connectedBody(Body(body));
    doll->SetActive(false);
    auto ragdoll = doll->AddComponent<RagdollController>();
    ragdoll->targetRoot = bones->transform;
    doll->SetActive(true);
    RunFor(0.5);
    EXPECT_EQ(body->transform->position(), Vector3(0, 5, 0));  // disabled: it hangs
    ragdoll->mode(RagdollController::Mode::Active);
    hips->transform->Rotate({0, 0, 45});
    RunFor(5);
    EXPECT_LT(Vector3::Distance(body->transform->position(), {0, 5, 0}), 0.02f);
    EXPECT_LT(Vector3::Distance(hand->transform->position(), {0.707f, 5.707f, 0}), 0.03f);
    ragdoll->state = RagdollController::State::Dead;
    RunFor(0.5);
    EXPECT_LT(body->transform->position().y, 4.2f);
    EXPECT_LT(Vector3::Distance(hips->transform->position(), body->transform->position()), 0.1f);  // what is seen falls with it
    ragdoll->mappingWeight = 0;
    Frame();
    EXPECT_EQ(arm->transform->localPosition(), Vector3(1, 0, 0));  // the animation's own pose has stayed
}

TEST_F(PhysicsTest, ARagdollTakesItsPoseHoweverItLayWhenItWasShown) {
    auto bones = CreateObject("Bones"), hips = CreateObject("Hips", bones->transform), arm = CreateObject("Arm", hips->transform);
    arm->transform->position({0.5f, 0, 0});
    auto doll = CreateObject("Doll"), body = Box("Hips", {}, {0.4f, 0.4f, 0.4f}, doll->transform),
         hand = Box("Arm", {0.5f, 0, 0}, {0.8f, 0.2f, 0.2f}, body->transform);
    hand->GetComponent<BoxCollider>()->center({0.5f, 0, 0});
    Pin(hand, Body(body), {}, {});
    doll->SetActive(false);
    auto ragdoll = doll->AddComponent<RagdollController>();
    ragdoll->targetRoot = bones->transform;
    ragdoll->mappingWeight = 0;
    for (float angle : {60.f, 0.f, -30.f}) {
        doll->SetActive(true);
        arm->transform->localRotation(Quaternion::Euler(0, 0, angle));
        ragdoll->mode(RagdollController::Mode::Active);
        RunFor(3);
        EXPECT_LT(Quaternion::Angle(hand->transform->rotation(), arm->transform->rotation()), 1) << angle;
        doll->SetActive(false);
    }
}

TEST_F(PhysicsTest, ACharacterWalksSlidesAndClimbsStairs) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    Box("Stair", {2, 0.1f, 0}, {1, 0.2f, 4});
    Box("Wall", {5, 1, 0}, {1, 4, 20});
    auto gate = Box("Gate", {1, 1, 0}, {0.1f, 2, 4});
    gate->GetComponent<Collider>()->isTrigger(true);
    gate->AddComponent<Ears>();
    auto hero = CreateObject("Hero");
    hero->transform->position({0, 1.1f, 0});
    auto legs = hero->AddComponent<CharacterController>();
    float highest = 0;
    for (int i = 0; i < 120; ++i) {
        legs->Move({0.05f, -0.1f, 0.02f});
        Frame();
        EXPECT_TRUE(legs->isGrounded() || i <= 5) << i;
        highest = std::max(highest, hero->transform->position().y);
    }
    EXPECT_NEAR(highest, 1.2f, 0.05f);
    EXPECT_NEAR(hero->transform->position().x, 4, 0.05f);    // at the wall
    EXPECT_NEAR(hero->transform->position().z, 2.4f, 0.1f);  // and along it
    EXPECT_NEAR(hero->transform->position().y, 1, 0.05f);
    EXPECT_THAT(heard, ElementsAre("Gate (Hero", "Gate )Hero"));
    EXPECT_EQ(Physics::Raycast({4, 5, 2.4f}, Vector3::down).object, hero);
}

TEST_F(PhysicsTest, ACharacterRidesALift) {
    auto lift = Body(Box("Lift", {0, -0.5f, 0}, {4, 1, 4}));
    lift->isKinematic(true);
    auto rider = CreateObject("Rider")->AddComponent<CharacterController>();
    rider->transform->position({0, 1.05f, 0});
    for (int i = 0; i < 100; ++i) {
        lift->MovePosition({0, float(i) * 0.06f - 0.5f, 0});
        Frame();
        rider->SimpleMove({});
        EXPECT_NEAR(rider->transform->position().y - lift->position().y, 1.5f, 0.06f) << i;
        EXPECT_TRUE(rider->isGrounded() || i < 10) << i;
    }
}

TEST_F(PhysicsTest, ACharacterWalksOverHillsAndIsNotCaughtInTheirCreases) {
    auto mesh = New<Mesh>();
    List<Vector3> v;
    List<int> t;
    for (int i = 0; i < 41 * 41; ++i) {
        const float x = float(i % 41 - 20), z = float(i / 41 - 20);
        v.Add({x, 2 * std::sin(x / 5) * std::cos(z / 6), z});
        if (x < 20 && z < 20) t.AddRange({i, i + 41, i + 1, i + 1, i + 41, i + 42});
    }
    mesh->vertices(v);
    mesh->triangles(t);
    CreateObject("Hills")->AddComponent<MeshCollider>()->sharedMesh(mesh);
    for (float z : {-6.25f, -3.25f, -0.5f, 7.375f}) {
        auto hero = CreateObject("Hero")->AddComponent<CharacterController>();
        hero->transform->position({-12, 1, z});
        for (int i = 0; i < 300; ++i) {
            hero->SimpleMove({4, 0, 0});
            Frame();
        }
        EXPECT_GT(hero->transform->position().x, 10) << z;
        DestroyNow(hero->object);
    }
}

TEST_F(PhysicsTest, WhoClimbsACreaseStaysOnTheGround) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    for (float side : {-40.f, 40.f}) {
        const auto slope = Quaternion::Euler(0, side, 0) * Quaternion::Euler(0, 0, 30);
        Box("Slope", slope * Vector3(10, -0.5f, 0), {20, 1, 40})->transform->rotation(slope);
    }
    auto hero = CreateObject("Hero")->AddComponent<CharacterController>();
    hero->transform->position({-3, 1, 0.1f});
    for (int i = 0; i < 150; ++i) {
        hero->SimpleMove({4, 0, 0});
        Frame();
        ASSERT_TRUE(hero->isGrounded() || i < 5) << i;
    }
    EXPECT_GT(hero->transform->position().y, 4);
}

// A floor of many triangles is as smooth as a box.
TEST_F(PhysicsTest, SeamsOfAMeshStopNobody) {
    auto mesh = New<Mesh>();
    List<Vector3> v;
    List<int> t;
    for (int i = 0; i <= 40; ++i) v.AddRange({Vector3(float(i) * 0.5f, 0, -2), Vector3(float(i) * 0.5f, 0, 2)});
    for (int i = 0; i < 80; i += 2) t.AddRange({i, i + 1, i + 2, i + 1, i + 3, i + 2});
    mesh->vertices(v);
    mesh->triangles(t);
    CreateObject("Floor")->AddComponent<MeshCollider>()->sharedMesh(mesh);
    auto ball = Ball("Ball", {1, 0.5f, 0}), box = Box("Box", {1, 0.25f, 1.5f}, {0.5f, 0.5f, 0.5f});
    box->GetComponent<Collider>()->material({0, 0});
    Body(ball)->maxAngularVelocity(50);
    Body(ball)->angularDrag(0);
    Body(ball)->velocity({8, 0, 0});
    Body(ball)->angularVelocity({0, 0, -16});
    Body(box)->velocity({8, 0, 0});
    float highest = 0, boxHighest = 0;
    for (int i = 0; i < 90; ++i) {
        Frame();
        highest = std::max(highest, ball->transform->position().y);
        boxHighest = std::max(boxHighest, box->transform->position().y);
    }
    EXPECT_LT(highest, 0.51f);
    EXPECT_LT(boxHighest, 0.26f);
    EXPECT_GT(Body(ball)->velocity().x, 7.8f);
    EXPECT_GT(Body(box)->velocity().x, 7.8f);

    auto table = New<Mesh>();  // a real edge is still there
    table->vertices({{-2, 10, -2}, {-2, 10, 2}, {0, 10, -2}, {0, 10, 2}, {0, 8, -2}, {0, 8, 2}});
    table->triangles({0, 1, 2, 1, 3, 2, 2, 3, 4, 3, 5, 4});
    CreateObject("Table")->AddComponent<MeshCollider>()->sharedMesh(table);
    auto other = Ball("Other", {0.2f, 10.7f, 0});
    float nearest = 9;
    for (int i = 0; i < 60; ++i) {
        Frame();
        Vector3 p = other->transform->position();
        nearest = std::min(nearest, Vector3::Distance(p, Bounds{{-1, 9, 0}, {2, 2, 4}}.ClosestPoint(p)));
    }
    EXPECT_GT(nearest, 0.45f);
    EXPECT_LT(other->transform->position().y, 10);
}

// An impact is heard once and with its full speed, wherever within a step it falls and however fast it is.
TEST_F(PhysicsTest, NoImpactIsMissed) {
    Physics::gravity({});
    Physics::defaultContactOffset(0.001f);
    Box("Wall", {5, 0, 0}, {0.05f, 20, 20});
    struct {
        float speed;
        CollisionDetectionMode mode;
        bool twoPieces;
    } cases[] = {{2, CollisionDetectionMode::Discrete, false},
                 {90, CollisionDetectionMode::Continuous, false},
                 {90, CollisionDetectionMode::ContinuousDynamic, true}};
    for (auto& c : cases)
        for (float shift = 0; shift < 1; shift += 0.05f) {
            heard.clear();
            auto ball = Ball("Ball", {4 - c.speed * 0.02f * (2 + shift), 0, 0});
            if (c.twoPieces) Box("Tail", {-0.5f, 0, 0}, {1, 0.3f, 0.3f}, ball->transform);
            ball->GetComponent<Collider>()->material({0, 1});
            Body(ball)->collisionDetectionMode(c.mode);
            Body(ball)->velocity({c.speed, 0, 0});
            RunFor(0.5);
            EXPECT_THAT(heard, ElementsAre("Ball +Wall", "Ball -Wall")) << c.speed << " " << shift;
            EXPECT_NEAR(ball->GetComponent<Ears>()->last.relativeVelocity.x, -c.speed, 0.01f);
            EXPECT_NEAR(Body(ball)->velocity().x, -c.speed, 0.01f * c.speed);
            DestroyNow(ball);
        }
}

TEST_F(PhysicsTest, OnlyWhatStandsStillSleeps) {
    auto drifting = Body(Ball("Drifting", {0, 10, 0}));
    drifting->useGravity(false);
    drifting->velocity({0.2f, 0, 0});
    auto shelf = Box("Shelf", {0, -0.5f, 0}, {2, 1, 2});
    Body(shelf)->isKinematic(true);
    auto ball = Ball("Ball", {0, 0.5f, 0});
    RunFor(3);
    EXPECT_NEAR(drifting->position().x, 0.6f, 0.01f);
    EXPECT_TRUE(Body(ball)->IsSleeping());
    shelf->transform->position({50, 0, 0});
    RunFor(0.5);
    EXPECT_LT(ball->transform->position().y, 0);

    auto slope = Box("Slope", {0, 20, 0}, {10, 1, 10}), crate = Box("Crate", {0, 1, 0}, {1, 1, 1}, slope->transform);
    slope->transform->eulerAngles({0, 0, -20});
    slope->GetComponent<Collider>()->material({1, 0});
    crate->AddComponent<RigidBody>();
    RunFor(3);
    const Vector3 there = crate->transform->position();
    EXPECT_TRUE(Body(crate)->IsSleeping());
    slope->GetComponent<Collider>()->material({0, 0});
    crate->GetComponent<Collider>()->material({0, 0});
    RunFor(0.5);
    EXPECT_GT(crate->transform->position().x, there.x + 0.1f);
}

// Far out, where rounding is coarse, and beside a trigger whose handler changes the body.
TEST_F(PhysicsTest, AContactLastsWhateverIsBuiltAnew) {
    Box("Floor", {3000, -0.5f, 3000}, {40, 1, 40})->GetComponent<Collider>()->material({0, 0});
    auto gate = Box("Gate", {3003, 0, 3000}, {0.1f, 5, 5});
    gate->GetComponent<Collider>()->isTrigger(true);
    auto sled = CreateObject("Sled");
    sled->transform->SetPlace({3000, 0.5f, 3000}, Quaternion::Euler(0, 33, 0));
    Box("Runner", {0.3f, 0, 0.1f}, {1, 1, 1}, sled->transform);
    Body(sled)->velocity({3, 0, 0});
    sled->AddComponent<Ears>()->then = [&](auto other) {
        if (other == gate) {
            Body(sled)->mass(5);
            Body(sled)->AddForce({1, 0, 0});
        }
    };
    RunFor(2);
    EXPECT_THAT(heard, ElementsAre("Sled +Floor", "Sled (Gate", "Sled )Gate"));
}

TEST_F(PhysicsTest, WhatAHandlerDestroysMeetsNothingMore) {
    for (auto name : {"Gate", "Trap"}) Box(name, {}, {1, 1, 1})->GetComponent<Collider>()->isTrigger(true);
    auto ball = Ball("Ball", {});
    ball->GetComponent<Ears>()->then = [&](auto) { Destroy(ball); };
    Frame();
    EXPECT_THAT(heard, ElementsAre("Ball (Gate"));
}

TEST_F(PhysicsTest, ABodyAddedInPlayTakesItsMeshAlong) {
    auto wedge = New<Mesh>();  // flat on top, with an edge below
    wedge->vertices({{-1, 0, -1}, {-1, 0, 1}, {1, 0, -1}, {1, 0, 1}, {0, -1, -1}, {0, -1, 1}});
    wedge->triangles({0, 1, 2, 1, 3, 2, 0, 4, 1, 1, 4, 5, 2, 3, 4, 3, 5, 4});
    auto floor = CreateObject("Floor"), crate = CreateObject("Crate");
    floor->transform->localScale({20, 1, 20});
    crate->transform->SetPlace({0, 3, 0}, Quaternion::Euler(0, 0, 180));
    for (auto& o : {floor, crate}) {
        o->AddComponent<MeshFilter>()->sharedMesh = wedge;
        o->AddComponent<MeshCollider>();
    }
    ASSERT_EQ(Physics::Raycast({0.5f, 9, 0}, Vector3::down).object, crate);
    Body(crate);
    RunFor(2);
    EXPECT_NEAR(crate->transform->position().y, 0, 0.03f);
}

TEST_F(PhysicsTest, FrozenAxesHoldExactly) {
    Box("Slope", {0, -1, 0}, {30, 1, 30})->transform->eulerAngles({20, 0, 10});
    auto plank = Box("Plank", {0, 3, 1}, {2, 0.3f, 1});
    plank->transform->eulerAngles({30, 40, 0});
    float depth = plank->transform->forward().z;
    Body(plank)->constraints(Freeze::PositionZ | Freeze::RotationX | Freeze::RotationY);
    for (int i = 0; i < 150; ++i) {
        Body(plank)->AddTorque({0, 0, 3});
        Frame();
    }
    EXPECT_EQ(plank->transform->position().z, 1);
    EXPECT_NEAR(plank->transform->forward().z, depth, 1e-4f);
}

TEST_F(PhysicsTest, AChildBodyGoesItsOwnWayWhicheverIsOlder) {
    Physics::gravity({});
    auto child = Ball("Child", {0, 5, 0}), parent = Ball("Parent", {});
    Frame();
    child->transform->SetParent(parent->transform);
    Body(parent)->velocity({1, 0, 0});
    RunFor(1);
    EXPECT_LT(Vector3::Distance(child->transform->position(), {0, 5, 0}), 1e-3f);
}

// Bones that were animated get their colliders and fall: the joints stay at the elbows, and the figure comes to rest.
TEST_F(PhysicsTest, APlainRagdollHoldsTogether) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    List<Ref<SceneObject>> bones;
    for (int i = 0; i < 4; ++i) {
        auto bone = Box("Bone", i ? Vector3(1, 0, 0) : Vector3(0, 2, 0), {0.9f, 0.3f, 0.3f}, i ? bones.Last()->transform : nullptr);
        bone->GetComponent<BoxCollider>()->center({0.5f, 0, 0});
        bone->GetComponent<Collider>()->enabled(false);
        Body(bone)->isKinematic(true);
        if (i) {
            auto joint = bone->AddComponent<ConfigurableJoint>();
            joint->xMotion(JointMotion::Locked);
            joint->yMotion(JointMotion::Locked);
            joint->zMotion(JointMotion::Locked);
            joint->connectedBody(Body(bones.Last()));
        }
        bones.Add(bone);
    }
    RunFor(0.1);
    for (auto& bone : bones) {
        bone->GetComponent<Collider>()->enabled(true);
        Body(bone)->isKinematic(false);
    }
    Body(bones[0])->AddForce({0, 5, 4}, ForceMode::Impulse);
    RunFor(5);
    for (int i = 1; i < 4; ++i) EXPECT_LT(Vector3::Distance(bones[i]->transform->localPosition(), {1, 0, 0}), 0.02f);
    EXPECT_LT(bones[0]->transform->position().y, 0.3f);
    EXPECT_EQ(Body(bones[0])->velocity().lengthSquared(), 0);
}

TEST_F(PhysicsTest, InterpolationIsForTheEyeOnly) {
    Physics::gravity({});
    Time::Drive(0.015);
    auto ball = Ball("Ball", {});
    auto tail = Box("Tail", {-1, 0, 0}, {1, 1, 1}, ball->transform)->GetComponent<Collider>();
    ball->GetComponent<Ears>()->late = [&] {
        ball->transform->Rotate({0, 0, 5});
        Body(ball)->mass(3 - Body(ball)->mass());
        tail->enabled(!tail->enabled());
        Body(ball)->AddForce({});
    };
    Body(ball)->velocity({1, 0, 0});
    RunFor(0.03);
    for (int i = 0; i < 8; ++i) {
        float seen = ball->GetComponent<Ears>()->seenAt.x;
        Frame();
        EXPECT_NEAR(ball->GetComponent<Ears>()->seenAt.x - seen, 0.015f, 1e-4f);
        EXPECT_NEAR(std::remainder(ball->transform->position().x, 0.02f), 0, 1e-5f);
    }
    EXPECT_NEAR(ball->transform->position().x, 0.14f, 1e-5f);
    Physics::autoSimulation = false;
    RunFor(0.03);
    for (int i = 0; i < 4; ++i) {
        Frame();
        EXPECT_EQ(ball->GetComponent<Ears>()->seenAt, ball->transform->position());
    }
}

TEST_F(PhysicsTest, ALateHookHoldsABodyWhereItWas) {
    Physics::gravity({});
    Time::Drive(1 / 60.);  // in one frame of six hardly anything has passed since the step
    auto ball = Ball("Ball", {});
    ball->GetComponent<Ears>()->late = [&] { ball->transform->SetPlace({}, {}); };
    Body(ball)->velocity({1, 0, 0});
    Body(ball)->angularVelocity({0, 1, 0});
    for (int i = 0; i < 12; ++i) {
        Frame();
        EXPECT_EQ(ball->transform->position(), Vector3::zero);
        EXPECT_EQ(ball->transform->forward(), Vector3::forward);
    }
}

TEST_F(PhysicsTest, AHeapOfBallsComesToRest) {
    Box("Floor", {0, -0.5f, 0}, {7, 1, 7});
    for (float s : {-3.f, 3.f}) {
        Box("Wall", {s, 5, 0}, {1, 12, 5});
        Box("Wall", {0, 5, s}, {7, 12, 1});
    }
    List<Ref<SceneObject>> balls;
    for (int i = 0; i < 60; ++i)
        balls.Add(Ball("Ball", {float(i % 4) - 1.5f + 0.01f * float(i % 7), 1 + float(i / 16) * 1.1f, float(i / 4 % 4) - 1.5f}, 0.45f));
    RunFor(20);
    EXPECT_TRUE(std::ranges::all_of(balls, [](auto& b) { return Body(b)->IsSleeping() && Body(b)->velocity() == Vector3::zero; }));
}

TEST_F(PhysicsTest, AVisitGoesTheSameWayWhateverRanBefore) {
    Time::Drive(1 / 60.);
    auto fall = [] {
        Guest::Enter();
        List<Ref<SceneObject>> all{Box("Floor", {0, -0.5f, 0}, {20, 1, 20})};
        for (int i = 0; i < 60; ++i) {
            const Vector3 at(0.1f * float(i % 7), 1 + 0.7f * float(i), 0.1f * float(i % 5));
            all.Add(i % 3 ? Ball("Ball", at) : Body(Box("Box", at, Vector3::one))->object);
        }
        RunFor(4);
        List<Vector3> places{{Time::stepShare(), 0, 0}};  // among the steps, too
        for (auto& o : all) {
            places.Add(o->transform->position());
            DestroyNow(o);
        }
        Guest::Leave();
        return places;
    };
    const auto first = fall();
    std::vector<std::string> elsewhere;  // holes in memory
    for (size_t i = 0; i < 20'000; ++i) elsewhere.emplace_back(100 + i * 37 % 900, ' ');
    for (size_t i = 0; i < elsewhere.size(); i += 1 + i % 3) elsewhere[i] = {};
    const auto chance = Random::Save();
    Random::Seed(5);
    Random::Restore(chance);  // for a moment
    RunFor(0.1);
    EXPECT_EQ(fall(), first);
}

// In order along a line, as a level lays them, or one after the other while they are pushed.
TEST_F(PhysicsTest, ManyThingsCostNoMoreThanTheirNumber) {
    auto row = [&](int count, auto each) {
        double least = Infinity;  // the first time its memory is new, and later another process may be in the way
        for (int i = 0; i < 4; ++i) {
            List<Ref<SceneObject>> all;
            for (int k = 0; k < count; ++k) all.Add(Box("Box", {float(k) * 2, 0, 0}, Vector3::one));
            const auto start = std::clock();
            each(all);
            least = std::min(least, double(std::clock() - start));
            for (auto& o : all) DestroyNow(o);
        }
        return least;
    };
    auto enter = [](auto&) { Physics::SyncTransforms(); };
    auto push = [](auto& all) {
        for (auto& o : all) Body(o)->AddForce({0, 1, 0}, ForceMode::Impulse);
    };
    const double fewEnter = row(500, enter), fewPushed = row(500, push);  // first: the memory that the many leave would speed them up
    EXPECT_LT(row(5000, enter), 40 * fewEnter);
    EXPECT_LT(row(5000, push), 40 * fewPushed);
}

TEST_F(PhysicsTest, ADrumStandsAndRolls) {
    Box("Floor", {0, -0.5f, 0}, {60, 1, 60});
    constexpr int around = 60, rings = 5;  // more corners than a moving shape keeps
    List<Vector3> corners;
    List<int> triangles;
    for (int i = 0; i < around * rings; ++i) {
        float angle = 2 * Pi * float(i) / around;
        corners.push_back({std::cos(angle), float(i / around) / 2 - 1, std::sin(angle)});
        int next = i % around == around - 1 ? i - around + 1 : i + 1;
        if (i >= around) triangles.AddRange({i, next, i - around, next, next - around, i - around});
    }
    auto mesh = New<Mesh>();
    mesh->vertices(corners);
    mesh->triangles(triangles);
    auto drum = [&](Vector3 at, float turn) {
        auto o = CreateObject("Drum");
        o->transform->SetPlace(at, Quaternion::Euler(0, 0, turn));
        o->AddComponent<MeshCollider>()->sharedMesh(mesh);
        return Body(o);
    };
    auto standing = drum({0, 1, 0}, 0), rolling = drum({5, 1, 0}, 90);
    rolling->velocity({0, 0, 3});
    rolling->angularVelocity({3, 0, 0});
    for (int i = 0; i < 100; ++i) {
        Frame();
        ASSERT_NEAR(rolling->position().y, 1, 0.03f);
    }
    EXPECT_NEAR(rolling->position().z, 6, 0.6f);
    EXPECT_LT(Vector3::Distance(standing->position(), {0, 1, 0}), 0.01f);
    EXPECT_TRUE(standing->IsSleeping());
}

TEST_F(PhysicsTest, ABodyThatIsLetGoStandsStill) {
    Physics::gravity({});
    auto ball = Ball("Ball", {});
    Body(ball)->isKinematic(true);
    for (int i = 1; i <= 10; ++i) {
        Body(ball)->MovePosition({0.2f * float(i), 0, 0});
        Frame();
    }
    Body(ball)->isKinematic(false);
    RunFor(0.2);
    EXPECT_EQ(ball->transform->position(), Vector3(2, 0, 0));
}

TEST_F(PhysicsTest, DrivesCarryALimbAsSpringsWould) {
    for (float spring : {100.f, 500.f, 5000.f, Infinity}) {
        List<Ref<SceneObject>> arm;
        for (float x : {0.15f, 0.45f, 0.75f}) {
            auto part = Box("Part", {x, 5, 0}, {0.28f, 0.12f, 0.12f});
            Pin(part, arm.empty() ? nullptr : Body(arm.Last()), {-0.15f, 0, 0}, {spring, 0});
            arm.Add(part);
        }
        RunFor(5);
        EXPECT_NEAR(Vector3::Angle(arm[0]->transform->right(), Vector3::right), 9.81f * 1.35f / spring * RadToDeg, 0.5f) << spring;
        for (auto& part : arm) DestroyNow(part);
    }
}

TEST_F(PhysicsTest, AFigureOnDrivesStandsOnItsFoot) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto top = Body(Box("Foot", {0, 0.05f, 0}, {0.6f, 0.1f, 0.6f}));
    for (int i = 0; i < 4; ++i) {
        auto part = Box("Part", {0, 0.35f + 0.5f * i, 0}, {0.2f, 0.48f, 0.2f});
        Pin(part, top, {0, -0.25f, 0}, {5000, 0});
        top = Body(part);
    }
    top->AddForce({0.5f, 0, 0}, ForceMode::Impulse);
    RunFor(5);
    EXPECT_LT(Vector3::Distance(top->position(), {0, 1.85f, 0}), 0.03f);
    EXPECT_LT(top->velocity().length(), 0.01f);
}

TEST_F(PhysicsTest, WhatTheSceneMovesPassesThroughNothing) {
    Time::Drive(1 / 60.);
    Box("Floor", {0, -0.5f, 0}, {100, 1, 100});
    Box("Wall", {3, 1, 20}, {0.5f, 2, 10});
    auto walker = Ball("Walker", {0, 0.5f, 20}), plate = Box("Plate", {-2, 1, 0}, {0.3f, 2, 4}),
         bare = Box("Bare", {-2, 1, 9}, {0.3f, 2, 4});
    Body(plate)->isKinematic(true);
    auto first = Ball("Ball", {0, 0.25f, 0}, 0.25f), second = Ball("Ball", {1, 0.25f, 0}, 0.25f),
         third = Ball("Ball", {0, 0.25f, 9}, 0.25f);
    for (auto& o : {first, second}) Body(o)->constraints(Freeze::PositionY | Freeze::PositionZ);  // one behind the other
    for (int i = 0; i < 75; ++i) {
        for (auto& o : {walker, plate, bare}) o->transform->Translate({8 * Time::frameTime(), 0, 0}, true);
        Frame();
    }
    RunFor(0.1);
    float front = plate->transform->position().x + 0.15f;
    EXPECT_NEAR(walker->transform->position().x, 2.25f, 0.03f);
    EXPECT_NEAR(first->transform->position().x, front + 0.25f, 0.1f);
    EXPECT_NEAR(second->transform->position().x, front + 0.75f, 0.15f);
    EXPECT_NEAR(third->transform->position().x, front + 0.25f, 0.03f);
}

TEST_F(PhysicsTest, WhatIsPutBelowItsFloorFallsOn) {
    Box("Floor", {0, -0.1f, 0}, {20, 0.2f, 20});
    auto ball = Ball("Ball", {0, 0.5f, 0}), box = Box("Box", {5, 0.5f, 0}, Vector3::one);
    Body(box);
    RunFor(0.5);
    for (auto& o : {ball, box}) o->transform->Translate({0, -2, 0}, true);
    RunFor(0.5);
    EXPECT_LT(ball->transform->position().y, -2);
    EXPECT_LT(box->transform->position().y, -2);
}

TEST_F(PhysicsTest, TwoThatTradePlacesStandThereAsBefore) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto lower = Box("Lower", {0, 0.5f, 0}, Vector3::one), upper = Box("Upper", {0, 1.5f, 0}, Vector3::one);
    Body(lower);
    Body(upper);
    RunFor(1);
    lower->transform->position({0, 1.5f, 0});
    upper->transform->position({0, 0.5f, 0});
    RunFor(1);
    EXPECT_NEAR(lower->transform->position().y, 1.5f, 0.01f);
    EXPECT_NEAR(upper->transform->position().y, 0.5f, 0.01f);

    auto slab = Box("Slab", {5, 0.5f, 0}, {3, 1, 3}), crate = Box("Crate", {5, 1.5f, 0}, Vector3::one);
    Body(crate);
    RunFor(1);
    slab->transform->position({5, 2.5f, 0});  // over it
    RunFor(1);
    EXPECT_NEAR(crate->transform->position().y, 0.5f, 0.01f);
}

TEST_F(PhysicsTest, AMeshHasItsMassWhereItsVolumeIs) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto pyramid = New<Mesh>();
    pyramid->vertices({{2, 0, -1}, {2, 0, 1}, {4, 0, -1}, {4, 0, 1}, {3, 2, 0}});
    pyramid->triangles({0, 2, 1, 1, 2, 3, 0, 1, 4, 1, 3, 4, 3, 2, 4, 2, 0, 4});
    auto piece = CreateObject("Piece");
    piece->AddComponent<MeshCollider>()->sharedMesh(pyramid);
    EXPECT_LT(Vector3::Distance(Body(piece)->worldCenterOfMass(), {3, 0.5f, 0}), 0.02f);
    RunFor(3);
    EXPECT_LT(Vector3::Angle(piece->transform->up(), Vector3::up), 1);
    EXPECT_NEAR(Physics::Raycast({3.5f, 5, 0}, Vector3::down).point.y, 1, 0.1f);
}

// With nearly the same corner three times, as cutting leaves them: its hull can't be shrunk to make room for a margin.
TEST_F(PhysicsTest, ASplinterThatWasCutOffIsSolid) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto mesh = New<Mesh>();
    mesh->vertices({{-5, -3.57110691f, 2.66900206f},
                    {-5, -1.85168719f, 1.23820126f},
                    {-5, -1.56101406f, 1.6467973f},
                    {-5, -1.85168695f, 1.2382009f},
                    {-2.6302402f, -1.36461234f, 0.479872704f},
                    {-5, -1.56101418f, 1.64679718f},
                    {-4.4213047f, -1.51305282f, 1.36183441f},
                    {-5, -1.56101394f, 1.64679694f},
                    {-2.63024044f, -1.36461258f, 0.479873002f}});
    mesh->triangles({0, 1, 2});
    auto splinter = CreateObject("Splinter");
    splinter->transform->position({0, 4, 0});
    splinter->AddComponent<MeshCollider>()->sharedMesh(mesh);
    Body(splinter)->constraints(Freeze::Rotation);
    RunFor(1);
    EXPECT_NEAR(splinter->transform->position().y, 3.57f, 0.03f);
}

TEST_F(PhysicsTest, FlushBoxesAreOneFloor) {
    auto early = Ball("Ball", {-1, 0.5f, 0});                                                   // either may be the first of a pair
    for (int i = 0; i < 30; ++i) Box("Tile", {0, -0.5f, 2.f * i}, {6, 1, i < 15 ? 2 : 1.97f});  // the second half with joints
    auto capsule = CreateObject("Capsule");
    capsule->transform->position({1, 1, 0});
    capsule->AddComponent<CapsuleCollider>()->height(2);
    Body(capsule)->constraints(Freeze::Rotation);
    auto resting = Ball("Ball", {2.4f, 0.5f, 1});              // right on a seam
    auto box = Box("Box", {-2.4f, 0.5f, 0.5015f}, {1, 1, 1});  // just on the next tile
    auto pyramid = New<Mesh>();
    pyramid->vertices({{2, 0, 3}, {2, 0, 4}, {3, 0, 3}, {3, 0, 4}, {2.5f, 1, 3.5f}});
    pyramid->triangles({0, 2, 1, 1, 2, 3, 0, 1, 4, 1, 3, 4, 3, 2, 4, 2, 0, 4});
    auto tent = CreateObject("Tent");
    tent->AddComponent<MeshCollider>()->sharedMesh(pyramid);
    for (auto& o : {box, tent}) Body(o)->constraints(Freeze::Rotation);
    auto edgeways = Box("Edgeways", {0, 2, 41}, {0.8f, 0.8f, 0.8f});  // falls on a joint
    edgeways->transform->rotation(Quaternion::Euler(45, 0, 0));
    Body(edgeways);
    auto post = Box("Post", {-1.5f, 10, 5}, {0.2f, 1, 0.2f}), pea = Ball("Pea", {1.5f, 8.83f, 7.03f}),  // fast onto seams
        dice = Box("Dice", {2.4f, 13.88f, 57}, {0.3f, 0.3f, 0.3f});
    Body(post);
    Body(dice);
    pea->transform->localScale({0.2f, 0.2f, 0.2f});
    RunFor(0.2);
    float hop = 0;
    for (int i = 0; i < 250; ++i) {
        for (auto& o : {early, capsule, box, tent}) Body(o)->velocity({0, Body(o)->velocity().y, 9.7f});
        Frame();
        hop = std::max({hop, std::fabs(early->transform->position().y - 0.5f), std::fabs(capsule->transform->position().y - 1),
                        std::fabs(tent->transform->position().y)});
    }
    EXPECT_LT(hop, 0.01f);
    EXPECT_NEAR(resting->transform->position().y, 0.5f, 0.01f);
    EXPECT_GT(box->transform->position().z, 48);
    EXPECT_NEAR(edgeways->transform->position().y, 0.4f, 0.01f);
    for (auto& o : {post, pea, dice}) EXPECT_GT(o->transform->position().y, 0.09f);
}

TEST_F(PhysicsTest, TheCornerOfLowWallsIsNoStep) {
    for (int x = 0; x < 3; ++x)
        for (int z = 0; z < 3; ++z) Box("Tile", {float(x), x == 2 || z == 2 ? 0 : -0.5f, float(z)}, {1, 1, 1});
    auto post = Box("Post", {0.5f, 0.75f, 0.5f}, {0.5f, 1.5f, 0.5f});
    Body(post)->constraints(Freeze::Rotation);
    RunFor(1, [&] {
        Body(post)->velocity({5, Body(post)->velocity().y, 5});
        return false;
    });
    EXPECT_NEAR(post->transform->position().y, 0.75f, 0.01f);
}

TEST_F(PhysicsTest, ARampEndsInAFloorOfBoxes) {
    for (int i = 0; i < 20; ++i) Box("Tile", {i + 0.5f, -0.5f, 0}, {1, 1, 5});
    const auto slope = Quaternion::Euler(0, 0, -10);
    const Vector3 foot{10.1f, 0, 0};
    auto ramp = Box("Ramp", foot + slope * Vector3(-2.5f, -0.5f, 0), {6, 1, 5}),
         box = Box("Box", foot + slope * Vector3(-3, 1, 0), {2, 2, 2});
    for (auto& o : {ramp, box}) o->transform->rotation(slope);
    box->GetComponent<BoxCollider>()->material({.friction = 0});
    Body(box);
    float low = 0;
    RunFor(3, [&] {
        low = std::min(low, box->transform->TransformPoint({1, -1, 0}).y);
        return false;
    });
    EXPECT_GT(low, -0.02f);
    EXPECT_GT(box->transform->position().x, 12);
}

TEST_F(PhysicsTest, AFrozenBodyCarriesAnyWeight) {
    Body(Box("Shelf", {0, -0.25f, 0}, {4, 0.5f, 4}))->constraints(Freeze::All);
    auto ball = Ball("Ball", {0, 3, 0});
    Body(ball)->mass(100);
    RunFor(3);
    EXPECT_NEAR(ball->transform->position().y, 0.5f, 0.01f);
}

TEST_F(PhysicsTest, NothingCreepsOnAMeshThatIsHandedOverAgain) {
    auto mesh = New<Mesh>();
    mesh->vertices({{-20, 0, -20}, {-20, 0, 20}, {20, 0, 20}, {20, 0, -20}});
    mesh->triangles({0, 1, 2, 0, 2, 3});
    auto ground = CreateObject("Ground")->AddComponent<MeshCollider>();
    auto cube = Body(Box("Cube", {5, 0.5f, -3}, {1, 1, 1}));
    for (int i = 0; i < 500; ++i) {
        ground->sharedMesh(mesh);
        Frame();
    }
    EXPECT_LT(Vector3::Distance(cube->position(), {5, 0.5f, -3}), 0.02f);
    mesh->triangles({0, 1, 2});  // the half that it stands on is gone
    ground->sharedMesh(mesh);
    RunFor(0.5);
    EXPECT_LT(cube->position().y, -0.5f);
}

TEST_F(PhysicsTest, HidingStopsABody) {
    auto ball = Ball("Ball", {});
    Body(ball)->velocity({10, 0, 0});
    ball->SetActive(false);
    ball->SetActive(true);
    Body(ball)->AddForce({0, 10, 0}, ForceMode::Impulse);
    EXPECT_EQ(Body(ball)->velocity(), Vector3(0, 10, 0));
}

TEST_F(PhysicsTest, NumbersThatAreNotFiniteAreRefused) {
    Box("Floor", {0, -0.5f, 0}, {20, 1, 20});
    auto ball = Ball("Ball", {0, 0.5f, 0}), wall = Box("Wall", {5, 0, 0}, {1, 1, 1});
    auto b = Body(ball);
    auto hero = CreateObject("Hero")->AddComponent<CharacterController>();
    hero->transform->position({0, 1, 5});
    std::function<void(float)> ways[] = {
        [&](float v) {
            b->velocity({v, 0, 0});
        },
        [&](float v) {
            b->angularVelocity({v, 0, 0});
        },
        [&](float v) { b->mass(v); },
        [&](float v) { b->drag(v); },
        [&](float v) {
            b->AddForce({v, 0, 0});
        },
        [&](float v) {
            b->AddTorque({v, 0, 0});
        },
        [&](float v) {
            b->MovePosition({v, 0, 0});
        },
        [&](float v) {
            ball->transform->position({v, 0, 0});
        },
        [&](float v) {
            wall->GetComponent<BoxCollider>()->size({v, 1, 1});
        },
        [&](float v) {
            wall->transform->position({v, 0, 0});
        },
        [&](float v) {
            Physics::gravity({0, v, 0});
        },
        [&](float v) { Physics::Simulate(v); },
        [&](float v) {
            hero->Move({v, 0, 0});
        },
        [&](float) {
            b->mass(0);
            b->AddForce({1e8f, 0, 0}, ForceMode::Impulse);
            Frame();
            b->mass(1);
        },  // it runs away
    };
    for (auto& way : ways)
        for (float v : {NAN, Infinity, 1e30f}) {
            way(v);
            RunFor(0.1);
            EXPECT_GT(LoggedErrors(), errors) << &way - ways << " " << v;
            errors = LoggedErrors();
            ASSERT_LT(Vector3::Distance(b->position(), {0, 0.5f, 0}), 0.01f) << &way - ways << " " << v;
            ASSERT_EQ(hero->transform->position(), Vector3(0, 1, 5));
        }
}

TEST_F(PhysicsTest, ACarOnWheelsRestsDrivesSteersAndBrakes) {
    Box("Floor", {0, -0.5f, 0}, {400, 1, 400});
    auto car = Body(Box("Car", {0, 1.5f, 0}, {2, 0.5f, 4}));
    car->mass(1000);
    List<Ref<WheelCollider>> wheels;
    for (float z : {1.5f, -1.5f})
        for (float x : {-1.f, 1.f}) {
            wheels.Add(CreateObject("Wheel", car->transform)->AddComponent<WheelCollider>());
            wheels.Last()->transform->localPosition({x, 0, z});
        }
    RunFor(3);
    EXPECT_NEAR(car->position().y, 0.8f - 250 * 9.81f / 20000, 0.005f);
    Vector3 hub;
    Quaternion turn;
    wheels[0]->GetWorldPose(hub, turn);
    EXPECT_LT(Vector3::Distance(hub, {-1, 0.5f, 1.5f}), 0.01f);

    for (auto& w : wheels) w->motorTorque = 250;
    RunFor(3);
    EXPECT_LT(Vector3::Distance(car->velocity(), {0, 0, 6}), 0.1f);
    for (auto& w : wheels) w->motorTorque = 0;
    wheels[0]->steerAngle = wheels[1]->steerAngle = 15;
    RunFor(1);
    EXPECT_NEAR(car->angularVelocity().y, car->velocity().length() * std::tan(15 * DegToRad) / 3, 0.06f);
    for (auto& w : wheels) w->brakeTorque = 2000;
    RunFor(3);
    EXPECT_LT(car->velocity().length(), 0.01f);
    EXPECT_GT(car->transform->up().y, 0.999f);
    Physics::gravity({1, -9.5f, 2});  // as on a slope
    RunFor(3);
    EXPECT_LT(car->velocity().length(), 0.01f);
    Physics::gravity({0, -9.81f, 0});
    car->transform->localScale({0.5f, 0.5f, 0.5f});
    RunFor(3);
    wheels[0]->GetWorldPose(hub, turn);
    EXPECT_NEAR(hub.y, 0.25f, 0.01f);
}
