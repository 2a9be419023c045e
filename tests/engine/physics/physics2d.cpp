#include "engine/core/engine.h"
#include "engine/draw/sprite.h"
#include "engine/physics/joint2d.h"
#include <gmock/gmock.h>
#include <random>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

List<std::string> heard;

// Writes down what its object hears: "Ball +Floor" a contact's beginning, "-" its end, "(" and ")" the same of triggers.
struct Ears2D : Component {
    Collision2D last;
    std::string broke;
    std::function<void()> late;
    void Hear(const char* sign, Ref<SceneObject> other) { heard.push_back(name() + " " + sign + other->name()); }
    void OnCollisionEnter2D(const Collision2D& c) override {
        last = c;
        Hear("+", c.object);
    }
    void OnCollisionExit2D(const Collision2D& c) override { Hear("-", c.object); }
    void OnTriggerEnter2D(Ref<Collider2D> c) override { Hear("(", c->object); }
    void OnTriggerExit2D(Ref<Collider2D> c) override { Hear(")", c->object); }
    void OnJointBreak2D(Ref<Joint2D> j) override { broke = j->name(); }
    void LateUpdate() override {
        if (late) late();
    }
};

}
DESCRIBE(Ears2D, Component) {}

struct Physics2DTest : testing::Test {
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
    static Ref<SceneObject> Box(const char* name, Vector3 at, Vector2 size, Ref<Transform> parent = {}) {
        auto o = CreateObject(name, parent);
        o->transform->localPosition(at);
        o->AddComponent<BoxCollider2D>()->size(size);
        return o;
    }
    static Ref<SceneObject> Ball(const char* name, Vector3 at, float radius = 0.5f) {
        auto o = CreateObject(name);
        o->transform->position(at);
        o->AddComponent<CircleCollider2D>()->radius(radius);
        o->AddComponent<RigidBody2D>();
        o->AddComponent<Ears2D>();
        return o;
    }
    static Ref<RigidBody2D> Body(Ref<SceneObject> o) { return o->NeedComponent<RigidBody2D>(); }
};

TEST_F(Physics2DTest, AFallEndsAtRest) {
    auto floor = Box("Floor", {0, -0.5f}, {20, 1});
    auto ball = Ball("Ball", {0, 5.5f, 7});
    RunFor(4);
    auto& hit = ball->GetComponent<Ears2D>()->last;
    EXPECT_THAT(heard, ElementsAre("Ball +Floor"));
    EXPECT_NEAR(hit.relativeVelocity.y, 9.9f, 0.2f);  // before the floor answered
    EXPECT_EQ(hit.contacts[0].normal, Vector2::up);
    EXPECT_NEAR(ball->transform->position().y, 0.5f, 0.02f);
    EXPECT_EQ(ball->transform->position().z, 7);
    EXPECT_EQ(Body(ball)->velocity().lengthSquared(), 0);
    floor->GetComponent<Collider2D>()->enabled(false);  // what slept on it falls; no exit is told
    RunFor(0.5);
    EXPECT_LT(ball->transform->position().y, -0.5f);
    EXPECT_THAT(heard, ElementsAre("Ball +Floor"));
}

TEST_F(Physics2DTest, FlushBoxesAreOneFloor) {
    for (int i = 0; i < 30; ++i) Box("Tile", {float(i), -0.5f}, {1, 1});
    auto box = Box("Box", {0, 0.5f}, {1, 1});
    box->AddComponent<Ears2D>();
    Body(box)->freezeRotation(true);
    for (int i = 0; i < 250; ++i) {
        Body(box)->velocity({5, Body(box)->velocity().y});
        Frame();
        EXPECT_GT(box->GetComponent<Ears2D>()->last.contacts[0].normal.y, 0.9f);
    }
    EXPECT_GT(box->transform->position().x, 24);
}

TEST_F(Physics2DTest, ForcesWaitForTheStepAndImpulsesDont) {
    auto b = Body(Ball("Ball", {}));
    b->gravityScale(0);
    b->mass(2);
    b->AddForce({10, 0});
    b->AddForce({10, 0});
    EXPECT_EQ(b->velocity(), Vector2::zero);
    RunFor(0.1);
    EXPECT_NEAR(b->velocity().x, 20 / 2.f * 0.02f, 1e-4f);
    b->AddForce({4, 0}, ForceMode::Impulse);
    EXPECT_NEAR(b->velocity().x, 2.2f, 1e-4f);
    b->drag(200);  // calms down instead of swinging
    RunFor(0.02);
    EXPECT_NEAR(b->velocity().x, 2.2f / 5, 1e-3f);
    b->drag(0);
    b->velocity({1, 1});
    b->constraints(Freeze::PositionY);
    RunFor(1);
    EXPECT_NEAR(b->transform->position().y, 0, 0.01f);
    EXPECT_GT(b->transform->position().x, 0.9f);
    b->bodyType(BodyType2D::Static);
    b->AddForce({4, 0}, ForceMode::Impulse);
    EXPECT_EQ(b->velocity(), Vector2::zero);
}

TEST_F(Physics2DTest, TriggersNeedNoFreeBody) {
    auto gate = Box("Gate", {0, 0}, {1, 1});
    gate->GetComponent<Collider2D>()->isTrigger(true);
    gate->AddComponent<Ears2D>();
    Box("Wall", {0, 0}, {0.5f, 3});  // has no body: silence
    auto cart = CreateObject("Cart");
    cart->transform->position({5, 0, 0});
    cart->AddComponent<Ears2D>();
    Body(cart)->bodyType(BodyType2D::Kinematic);
    auto wheel = Box("Wheel", {}, {1, 1}, cart->transform);
    wheel->GetComponent<Collider2D>()->isTrigger(true);
    RunFor(0.1);
    EXPECT_THAT(heard, IsEmpty());
    cart->transform->position({0.99f, 0, 0});
    RunFor(0.1);
    EXPECT_THAT(heard, ElementsAre("Gate (Wheel", "Cart (Gate"));
    heard.clear();
    cart->transform->position({1.01f, 0, 0});
    RunFor(0.1);
    EXPECT_THAT(heard, ElementsAre("Gate )Wheel", "Cart )Gate"));
}

TEST_F(Physics2DTest, QueriesSeeWhatIsThereNow) {
    auto box = Box("Box", {5, 0}, {2, 2});
    auto c = box->GetComponent<Collider2D>();
    auto hit = Physics2D::Raycast({}, {3, 0});
    EXPECT_EQ(hit.collider, c);
    EXPECT_NEAR(hit.distance, 4, 1e-4f);
    EXPECT_EQ(hit.normal, Vector2::left);
    EXPECT_EQ(Physics2D::Raycast({5.5f, 0}, {}).collider, c);      // a tap: no direction at all
    EXPECT_EQ(Physics2D::Raycast({5.5f, 0}, {1, 0}).distance, 0);  // from inside
    EXPECT_FALSE(Physics2D::Raycast({}, {1, 0}, -1));
    EXPECT_FALSE(Physics2D::Raycast({}, {1, 0}, 3.99f));
    EXPECT_FALSE(Physics2D::Raycast({}, {1, 0}, Infinity, 2));
    auto ball = Ball("Ball", {2, 0});
    ball->GetComponent<Collider2D>()->isTrigger(true);
    auto all = Physics2D::RaycastAll({}, {1, 0});
    ASSERT_EQ(all.size(), 2u);  // the nearest first, triggers too
    EXPECT_EQ(all[0].object, ball);
    EXPECT_THAT(Physics2D::OverlapCircleAll({3, 0}, 1.01f), ElementsAre(c, ball->GetComponent<Collider2D>()));
    EXPECT_THAT(Physics2D::OverlapCircleAll({3, 0}, 0.99f), ElementsAre(ball->GetComponent<Collider2D>()));
    EXPECT_EQ(Physics2D::OverlapBox({3.2f, 1.8f}, {2, 2}, 45), nullptr);
    EXPECT_EQ(Physics2D::OverlapBox({3.5f, 0.5f}, {2, 2}, 45), c);
    auto swept = Physics2D::BoxCastAll({0, 3}, {1, 1}, 0, {1, -1});
    ASSERT_EQ(swept.size(), 2u);
    EXPECT_NEAR(swept[1].distance, 3.5f * std::sqrt(2.f), 0.02f);
    EXPECT_EQ(c->ClosestPoint({0, 5}), Vector2(4, 1));
    EXPECT_EQ(c->ClosestPoint({4.5f, 0}), Vector2(4.5f, 0));
    box->transform->localScale({-2, 1, 1});
    EXPECT_EQ(c->bounds().size, Vector3(4, 2, 0));
    c->enabled(false);
    EXPECT_FALSE(Physics2D::OverlapPoint({5, 0}));
    EXPECT_EQ(c->bounds().max(), Vector3(7, 1, 0));
    auto cable = CreateObject("Cable")->AddComponent<EdgeCollider2D>();
    cable->points({{0, 20}, {4, 20}});
    cable->edgeRadius(0.5f);
    EXPECT_NEAR(Physics2D::Raycast({2, 25}, Vector2::down).distance, 4.5f, 0.01f);
    EXPECT_EQ(Physics2D::Raycast({4.3f, 25}, Vector2::down, 6).collider, cable);
    EXPECT_TRUE(cable->OverlapPoint({2, 20.4f}));
}

TEST_F(Physics2DTest, APointInABoxIsFoundWherever) {
    auto box = Box("Box", {0, 0}, {0.9f, 0.9f});
    for (int x = -9; x <= 9; ++x)
        for (int y = -9; y <= 9; ++y) {
            const Vector3 middle(float(x) / 2, float(y), 0);
            box->transform->position(middle);
            EXPECT_TRUE(Physics2D::OverlapPoint(middle)) << middle.x << " " << middle.y;
        }
}

TEST_F(Physics2DTest, AnOutlineIsThatOfTheSpriteUntilItIsWritten) {
    auto star = CreateObject("Star");
    star->AddComponent<SpriteRenderer>()->sprite = Sprite::Create(Texture::Create(200, 100), {0, 0, 200, 100}, {0.5f, 0.5f});
    auto outline = star->AddComponent<PolygonCollider2D>();
    EXPECT_TRUE(outline->OverlapPoint({-0.9f, 0.4f}));
    outline->points({{0, 0}, {1, 0}, {0, 1}});
    EXPECT_FALSE(outline->OverlapPoint({-0.9f, 0.4f}));
}

TEST_F(Physics2DTest, OutlinesMayBeHollow) {
    auto cup = CreateObject("Cup");
    List<Vector2> u = {{-2, 0}, {2, 0}, {2, 3}, {1.5f, 3}, {1.5f, 0.5f}, {-1.5f, 0.5f}, {-1.5f, 3}, {-2, 3}};
    cup->AddComponent<PolygonCollider2D>()->points(u);
    EXPECT_EQ(cup->GetComponent<PolygonCollider2D>()->points(), u);
    auto ball = Ball("Ball", {0, 2});
    Body(cup)->mass(10);
    Box("Floor", {0, -0.5f}, {20, 1});
    RunFor(2);
    EXPECT_NEAR(ball->transform->position().y, 1, 0.05f);
    EXPECT_TRUE(Physics2D::OverlapPoint({1.75f, 2}));
    EXPECT_FALSE(Physics2D::OverlapPoint({0, 2}));
    EXPECT_NEAR(Body(cup)->worldCenterOfMass().x, 0, 1e-3f);
    EXPECT_NEAR(Body(cup)->worldCenterOfMass().y, (2 * 0.25f + 2.5f * 1.75f) / 4.5f, 0.02f);

    auto line = CreateObject("Line");
    line->AddComponent<EdgeCollider2D>()->points({{5, 1}, {7, 1}, {9, 2}});
    auto above = Ball("Above", {6, 3}), below = Ball("Below", {6, 0.5f});
    Body(below)->gravityScale(-1);
    RunFor(1);
    EXPECT_GT(above->transform->position().y, 1.45f);
    EXPECT_LT(below->transform->position().y, 0.55f);
}

// Along a cut. Rounding puts them a little off the line.
TEST_F(Physics2DTest, AnOutlineMayHaveCornersOnAStraightLine) {
    std::mt19937 chance(1);
    auto share = [&] { return float(chance() % 1000) / 1000; };
    auto piece = CreateObject("Piece")->AddComponent<PolygonCollider2D>();
    for (int i = 0; i < 500; ++i) {
        const float turn = 6 * share();
        List<Vector2> outline;
        for (int corner = 0; corner < 3; ++corner) {
            auto at = [&](int corner) { return Vector2(std::cos(turn + 2.1f * float(corner)), std::sin(turn + 2.1f * float(corner))); };
            const float first = share(), second = Lerp(first, 1.f, share());
            for (float along : {0.f, first, second}) outline.push_back(Vector2::Lerp(at(corner), at((corner + 1) % 3), along));
        }
        piece->points(outline);
        EXPECT_TRUE(piece->OverlapPoint({0, 0}) && !piece->OverlapPoint({1.1f, 0}));
    }
}

TEST_F(Physics2DTest, WhatRestsFeelsWhatIsPutThere) {
    Box("Floor", {0, -0.5f}, {20, 1});
    for (std::string way : {"made", "moved", "shown"}) {
        SCOPED_TRACE(way);
        auto sleeper = Box("Sleeper", {0, 0.5f}, {1, 1});
        auto spike = way == "made" ? Ref<SceneObject>() : Box("Spike", {way == "moved" ? 5 : 0.8f, 0.5f}, {1, 1});
        if (way == "shown") spike->SetActive(false);
        sleeper->AddComponent<Ears2D>();
        Body(sleeper);
        RunFor(2);
        EXPECT_TRUE(Body(sleeper)->IsSleeping());
        if (way == "made") spike = Box("Spike", {0.8f, 0.5f}, {1, 1});
        spike->transform->position({0.8f, 0.5f});
        spike->SetActive(true);
        RunFor(0.1);
        EXPECT_EQ(heard.Last(), "Sleeper +Spike");
        DestroyNow(sleeper);
        DestroyNow(spike);
        heard.clear();
    }
}

TEST_F(Physics2DTest, ThingsThatMoveToALayerFallThrough) {
    Box("Floor", {0, -0.5f}, {20, 1});
    auto a = Ball("A", {0, 0.5f}), b = Ball("B", {3, 0.5f});
    Physics2D::IgnoreLayerCollision(0, 16);
    RunFor(1);
    a->layer = 16;
    RunFor(0.5);
    EXPECT_LT(a->transform->position().y, 0);
    EXPECT_NEAR(b->transform->position().y, 0.5f, 0.02f);
    EXPECT_FALSE(Physics::GetIgnoreLayerCollision(0, 16));  // the two worlds are apart
}

TEST_F(Physics2DTest, JointsHoldBreakAndLetGo) {
    auto post = Ball("Post", {0, 5});
    Body(post)->bodyType(BodyType2D::Static);
    List<Ref<SceneObject>> chain;
    for (int i = 0; i < 5; ++i) {
        chain.push_back(Ball("Link", {0, 4.f - i}, 0.2f));
        auto pin = chain.Last()->AddComponent<HingeJoint2D>();
        pin->connectedBody(Body(i ? chain[i - 1] : post));
        pin->anchor({0, 0.5f});
    }
    RunFor(1);
    EXPECT_NEAR(chain[4]->transform->position().y, 0, 0.02f);
    auto pin = chain[0]->GetComponent<HingeJoint2D>();
    EXPECT_NEAR(pin->reactionForce().length(), 5 * 9.81f, 1);
    pin->breakForce = 1;
    RunFor(0.1);
    EXPECT_FALSE(pin);
    EXPECT_EQ(chain[0]->GetComponent<Ears2D>()->broke, "Link");

    auto spring = Ball("Stone", {5, 3})->AddComponent<SpringJoint2D>();  // a sling: drawn while kinematic, then let go
    spring->connectedAnchor({5, 5});
    spring->distance(0.1f);
    spring->frequency(2);
    Body(spring->object)->isKinematic(true);
    RunFor(0.2);
    EXPECT_NEAR(spring->transform->position().y, 3, 1e-4f);
    Body(spring->object)->isKinematic(false);
    RunFor(0.1);
    EXPECT_GT(Body(spring->object)->velocity().y, 10);

    for (std::string end : {"off", "gone", "lowered"}) {
        auto load = Ball("Load", {8, 2}), hook = Ball("Hook", {8, 4});
        Body(hook)->bodyType(BodyType2D::Static);
        load->AddComponent<DistanceJoint2D>()->connectedBody(Body(hook));
        RunFor(2);
        EXPECT_NEAR(load->transform->position().y, 2, 0.02f);
        EXPECT_TRUE(Body(load)->IsSleeping());
        if (end == "off") Body(hook)->simulated(false);
        if (end == "gone") DestroyNow(hook);
        if (end == "lowered") hook->transform->position({8, 2.5f});
        RunFor(0.5);
        EXPECT_LT(load->transform->position().y, 1);
        DestroyNow(load);
    }
}

TEST_F(Physics2DTest, ARayThroughTheMiddleOfACircleHitsIt) {
    auto ball = Ball("Ball", {}, 0.37f);
    for (float x = 1; x < 9; x += 0.173f) {
        ball->transform->position({x, 0.3f});
        EXPECT_NEAR(Physics2D::Raycast({0.1f, 0.3f}, {1, 0}).distance, x - 0.47f, 1e-3f);
    }
}

// Both impacts fall into one step, at whose end it touches neither wall.
TEST_F(Physics2DTest, AWorldInPixelsIsAsFast) {
    auto stone = Ball("Stone", {0, 0}, 20);
    Body(stone)->gravityScale(100);
    RunFor(1);
    EXPECT_NEAR(stone->transform->position().y, -981 / 2., 20);
    Box("Floor", {0, -2000}, {400, 40});
    RunFor(2);
    EXPECT_NEAR(stone->transform->position().y, -1960, 1);
}

TEST_F(Physics2DTest, AFastBounceInACornerIsHeardWhereItHappened) {
    Box("Floor", {0, -0.5f}, {20, 1});
    Box("Wall", {-0.5f, 0}, {1, 20});
    auto ball = Ball("Ball", {0.9f, 0.4f}, 0.1f);
    ball->GetComponent<Collider2D>()->material({0, 1});
    Body(ball)->gravityScale(0);
    Body(ball)->velocity({-60, -60});
    Frame();
    EXPECT_THAT(heard, ElementsAre("Ball +Floor", "Ball +Wall"));
    EXPECT_LT(Vector2::Distance(ball->GetComponent<Ears2D>()->last.contacts[0].point, {0, 0.6f}), 0.05f);
}

TEST_F(Physics2DTest, WhatIsOnlyMovedAboutMeetsTriggersToo) {
    Box("Gate", {0, 0}, {1, 1})->GetComponent<Collider2D>()->isTrigger(true);
    auto fish = Box("Fish", {3, 0}, {1, 1});
    fish->AddComponent<Ears2D>();
    for (int i = 0; i < 30; ++i) {
        fish->transform->Translate({-0.2f, 0, 0});
        Frame();
    }
    EXPECT_THAT(heard, ElementsAre("Fish (Gate", "Fish )Gate"));
}

TEST_F(Physics2DTest, WhatSticksInABodyOrStandsOnItGoesAlong) {
    auto carrier = Box("Carrier", {}, {6, 1}), crate = Box("Crate", {0, 1}, {1, 1});
    Body(carrier)->isKinematic(true);
    Body(crate);
    auto arrow = Ball("Arrow", {0, 3}), spear = Ball("Spear", {2, 3});
    Body(arrow)->isKinematic(true);
    Body(spear)->simulated(false);
    for (auto& o : {arrow, spear}) o->transform->SetParent(crate->transform);
    for (int i = 1; i <= 100; ++i) {
        Body(carrier)->MovePosition({i * 0.02f, 0});
        Frame();
    }
    EXPECT_NEAR(crate->transform->position().x, 2, 0.2f);
    EXPECT_EQ(arrow->transform->localPosition(), Vector3(0, 2, 0));
    EXPECT_EQ(spear->transform->localPosition(), Vector3(2, 2, 0));
}

TEST_F(Physics2DTest, JointsWaitForAHiddenPartnerAndKeepTheirPlace) {
    auto post = Ball("Post", {0, 5}), wheel = Ball("Wheel", {3, 5}), stone = Ball("Stone", {-1, 5}, 0.1f);
    Body(post)->bodyType(BodyType2D::Static);
    auto axle = wheel->AddComponent<HingeJoint2D>();
    auto sling = stone->AddComponent<SpringJoint2D>();
    axle->connectedBody(Body(post));
    sling->connectedBody(Body(post));
    Body(stone)->isKinematic(true);
    post->SetActive(false);
    Physics2D::SyncTransforms();
    post->SetActive(true);
    axle->useMotor(true);
    for (int i = 0; i < 50; ++i) {
        axle->motorSpeed(2000);
        Frame();
    }
    EXPECT_LT(Vector2::Distance(wheel->transform->position(), {3, 5}), 0.01f);
    EXPECT_NEAR(axle->jointAngle(), 2000, 5);

    stone->transform->position({-4, 5, 0});  // drawn back from where it was tied
    Body(stone)->isKinematic(false);
    RunFor(0.1);
    EXPECT_GT(Body(stone)->velocity().x, 5);
}

TEST_F(Physics2DTest, AnOutlineInsideAnotherIsAHole) {
    Rect rects[] = {{0, 0, 12, 12}, {1, 1, 2, 2}, {4, 1, 2, 2}, {1, 4, 2, 2}, {4, 4, 7, 7}, {6, 6, 4, 4}, {7, 7, 1, 1}, {13, 0, 1, 5}};
    auto cheese = CreateObject("Cheese")->AddComponent<PolygonCollider2D>();
    for (auto& r : rects) cheese->SetPath(cheese->pathCount(), {r.min(), {r.xMax(), r.y}, r.max(), {r.x, r.yMax()}});
    for (float angle : {0.f, 30.f, 135.f}) {  // below a body, whose space the corners are turned into
        auto holder = CreateObject("Holder");
        Body(holder);
        cheese->transform->SetParent(holder->transform);
        cheese->transform->localEulerAngles({0, 0, angle});
        for (float x = 0.23f; x < 15; x += 0.5f)
            for (float y = 0.31f; y < 13; y += 0.5f) {
                bool filled = std::ranges::count_if(rects, [&](auto& r) { return r.Contains({x, y}); }) % 2;
                ASSERT_EQ(cheese->OverlapPoint(cheese->transform->TransformPoint({x, y})), filled) << x << " " << y << " " << angle;
            }
    }
}

TEST_F(Physics2DTest, AKinematicBodyArrivesHoweverFarItIsSent) {
    auto plate = Body(Box("Plate", {}, {4, 1}));
    plate->isKinematic(true);
    plate->MovePosition({1000, 0});
    plate->MoveRotation(170);
    RunFor(0.1);
    EXPECT_EQ(plate->position(), Vector2(1000, 0));
    EXPECT_NEAR(plate->rotation(), 170, 0.01f);
    EXPECT_EQ(plate->velocity(), Vector2());
}

TEST_F(Physics2DTest, AFigureThatTurnsRoundStaysUpright) {
    Physics2D::gravity({});
    auto figure = Body(Box("Figure", {}, {1, 2}));
    figure->transform->eulerAngles({0, 180, 0});
    EXPECT_NEAR(figure->rotation(), 0, 0.01f);
    figure->AddRelativeForce({0, 5}, ForceMode::Impulse);
    EXPECT_EQ(figure->velocity(), Vector2(0, 5));
    figure->rotation(30);
    EXPECT_NEAR(figure->rotation(), 30, 0.01f);
    EXPECT_LT(Vector3::Angle(figure->transform->up(), Quaternion::Euler(0, 0, 30) * Vector3::up), 0.1f);

    Physics2D::gravity({0, -10});
    auto hanging = Body(Box("Hanging", {5, 0}, {1, 2}));
    hanging->object->AddComponent<HingeJoint2D>()->anchor({0.5f, 1});
    RunFor(0.1);
    float high = hanging->position().y;
    hanging->transform->Rotate({0, 180, 0});
    Frame();
    EXPECT_NEAR(hanging->position().y, high, 0.05f);
}

TEST_F(Physics2DTest, AFigureKeepsItsShapeWhenItIsScaled) {
    Physics2D::gravity({});
    auto figure = CreateObject("Figure");
    auto chest = Box("Chest", {}, {1, 1}, figure->transform), arm = Box("Arm", {0.5f, 1}, {0.2f, 1}, figure->transform),
         kite = Box("Kite", {3, 0}, {1, 1}, figure->transform);
    Body(chest)->constraints(Freeze::All);
    arm->transform->localRotation(Quaternion::Euler(0, 0, -30));
    auto shoulder = arm->AddComponent<HingeJoint2D>();
    shoulder->anchor({0, -0.5f});
    shoulder->connectedBody(Body(chest));
    shoulder->limits({-5, 60});
    shoulder->useLimits(true);
    kite->AddComponent<DistanceJoint2D>()->connectedBody(Body(chest));
    RunFor(0.1);
    for (Vector3 scale : {Vector3(2, 2, 2), Vector3(), Vector3(-1, 1, 1), Vector3(0.5f, 0.5f, 0.5f)}) {
        SCOPED_TRACE(Format("scaled by {}, {}", scale.x, scale.y));
        figure->transform->localScale(scale);
        RunFor(0.5);
        EXPECT_LT(Vector3::Distance(arm->transform->localPosition(), {0.5f, 1, 0}), 0.02f);
        EXPECT_LT(Vector3::Distance(kite->transform->localPosition(), {3, 0, 0}), 0.02f);
        EXPECT_NEAR(shoulder->jointAngle(), 0, 0.5f);
    }
}

TEST_F(Physics2DTest, AHangingFigureMayPopUpSlowly) {
    auto figure = CreateObject("Figure");
    auto above = Body(Box("Hook", {}, {1, 1}, figure->transform));
    above->bodyType(BodyType2D::Kinematic);
    for (float i : {1.f, 2.f, 3.f}) {
        auto link = Box("Link", {0, -i, 0}, {0.2f, 0.8f}, figure->transform)->AddComponent<HingeJoint2D>();
        link->anchor({0, 0.5f});
        link->connectedBody(std::exchange(above, link->GetComponent<RigidBody2D>()));
    }
    for (int i = 0; i <= 50; ++i) {
        figure->transform->localScale(Vector3::one * float(i) / 50);
        Frame();
    }
    RunFor(1);
    EXPECT_NEAR(above->transform->localPosition().y, -3, 0.02f);
}

TEST_F(Physics2DTest, AFrozenBodyStaysWhereItIsPut) {
    for (Freeze axes : {Freeze::PositionX, Freeze::Position}) {
        auto ball = Body(Ball("Ball", {0, 5}));
        ball->gravityScale(0);
        ball->constraints(axes);
        RunFor(0.1);
        ball->transform->position({3, 8, 0});
        RunFor(0.1);
        EXPECT_EQ(ball->position(), Vector2(3, 8));
        ball->MovePosition({5, 5});
        RunFor(0.1);
        EXPECT_EQ(ball->position(), Vector2(5, 5));
    }
}

TEST_F(Physics2DTest, AJointIsMeasuredAnewForANewPartner) {
    Physics2D::gravity({});
    auto arm = Body(Ball("Arm", {})), first = Body(Ball("Post", {2, 0})), second = Body(Ball("Post", {-2, 0}));
    first->bodyType(BodyType2D::Static);
    second->bodyType(BodyType2D::Static);
    second->rotation(90);
    auto hinge = arm->object->AddComponent<HingeJoint2D>();
    hinge->connectedBody(first);
    hinge->useLimits(true);
    hinge->limits({-10, 10});
    RunFor(0.1);
    hinge->connectedBody(second);
    RunFor(0.5);
    EXPECT_NEAR(arm->rotation(), 0, 0.1f);
    arm->object->SetActive(false);
    arm->rotation(60);
    arm->object->SetActive(true);
    RunFor(0.5);
    EXPECT_NEAR(arm->rotation(), 10, 2.1f);  // shown again, it is still the same hinge

    auto stone = Body(Ball("Stone", {4, 5}));
    auto rod = stone->object->AddComponent<DistanceJoint2D>();
    RunFor(0.1);  // tied to the middle of the world
    rod->connectedBody(first);
    RunFor(0.5);
    EXPECT_EQ(stone->position(), Vector2(4, 5));
}

TEST_F(Physics2DTest, ALateWriteLeavesABodyOnItsWay) {
    Physics2D::gravity({});
    Time::Drive(1 / 60.);
    auto ball = Ball("Ball", {});
    Body(ball)->velocity({10, 0});
    ball->GetComponent<Ears2D>()->late = [&] { Body(ball)->gravityScale(1 - Body(ball)->gravityScale()); };
    RunFor(2);
    EXPECT_NEAR(ball->transform->position().x, 20, 0.4f);
}

TEST_F(Physics2DTest, HidingStopsABody) {
    auto ball = Ball("Ball", {});
    Body(ball)->velocity({10, 0});
    Frame();
    ball->SetActive(false);
    ball->SetActive(true);
    Body(ball)->AddForce({0, 10}, ForceMode::Impulse);
    EXPECT_EQ(Body(ball)->velocity(), Vector2(0, 10));
}

TEST_F(Physics2DTest, NumbersThatAreNotFiniteAreRefused) {
    Box("Floor", {0, -0.5f}, {20, 1});
    auto ball = Ball("Ball", {0, 0.5f}), wall = Box("Wall", {5, 0}, {1, 1});
    auto b = Body(ball);
    auto hinge = ball->AddComponent<HingeJoint2D>();
    std::function<void(float)> ways[] = {
        [&](float v) {
            b->velocity({v, 0});
        },
        [&](float v) { b->angularVelocity(v); },
        [&](float v) {
            b->position({v, 0});
        },
        [&](float v) { b->rotation(v); },
        [&](float v) { b->mass(v); },
        [&](float v) { b->drag(v); },
        [&](float v) { b->gravityScale(v); },
        [&](float v) {
            b->AddForce({v, 0});
        },
        [&](float v) {
            b->MovePosition({v, 0});
        },
        [&](float v) {
            hinge->limits({v, v});
        },
        [&](float v) {
            hinge->anchor({v, 0});
        },
        [&](float v) {
            ball->transform->position({v, 0});
        },
        [&](float v) {
            wall->GetComponent<BoxCollider2D>()->size({v, 1});
        },
        [&](float v) {
            wall->transform->localScale({v, 1, 1});
        },
        [&](float v) {
            Physics2D::Raycast({v, 0}, {1, 0});
        },
        [&](float v) { Physics2D::Simulate(v); },
    };
    for (auto& way : ways)
        for (float v : {NAN, Infinity, 1e30f}) {
            way(v);
            RunFor(0.1);
            EXPECT_GT(LoggedErrors(), errors) << &way - ways << " " << v;
            errors = LoggedErrors();
            ASSERT_LT(Vector2::Distance(b->position(), {0, 0.5f}), 0.02f) << &way - ways << " " << v;
        }
}
