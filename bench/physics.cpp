// Heap: 1,000 boxes fall in a heap, in 3D and in 2D: the layer with its scene objects and contact events beside the bare libraries.
// Both sides go through the same steps in turns; the smallest time of each step counts.
#include "bench/measure.h"
#include "engine/core/engine.h"
#include "engine/physics/physics2d.h"
#include <box2d/box2d.h>
#include <btBulletDynamicsCommon.h>

using namespace engine;

// Three benchmarks weigh the engine's physics: Heap steps it beside Bullet or Box2D, MoveAndCast
// compares two orders of moves and rays, and Standing adds rays to a large scene at rest. Heap
// drives its two sides through Side and times them step by step, while the other two hand a pair
// of lambdas to Compare. Each scene is built after Start and ends with Stop, which Heap leaves to
// the lifetime of Ours. The counter below is shared by the listeners and is not reset between
// rounds, so the reported figure is a running total.
static int contacts = 0;

namespace benches {
// The handlers do next to nothing, so what they add to a step is the cost of delivering the
// events, which the bare sides do not have.
struct Listener : Component {
    void OnCollisionEnter(const Collision&) override { ++contacts; }
    void OnCollisionExit(const Collision&) override { ++contacts; }
    void OnCollisionEnter2D(const Collision2D&) override { ++contacts; }
    void OnCollisionExit2D(const Collision2D&) override { ++contacts; }
};
}
DESCRIBE(benches::Listener, Component) {}

// 250 steps of 0.02 s make 5 simulated seconds.
static constexpr int boxes = 1000, steps = 250;
static constexpr float step = 0.02f;

// Ten layers of 10 by 10; the shift by i % 7 keeps a box from standing exactly above the one
// below. Box 123 gets x = 3 * 1.1 - 5 + 4 * 0.05 = -1.5, y = 1 + 1 * 1.2 = 2.2 and z = 2 * 1.1 - 5
// = -2.8.
static Vector3 Place3D(int i) {
    return {float(i % 10) * 1.1f - 5 + float(i % 7) * 0.05f, 1 + float(i / 100) * 1.2f, float(i / 10 % 10) * 1.1f - 5};
}
// 25 rows of 40: box 85 gets x = 5 * 1.1 - 22 + 1 * 0.05 = -16.45 and y = 1 + 2 * 1.2 = 3.4.
static Vector2 Place2D(int i) { return {float(i % 40) * 1.1f - 22 + float(i % 7) * 0.05f, 1 + float(i / 40) * 1.2f}; }

// Heap deletes the bare side through this type, so the destructor has to stay virtual.
struct Side {
    virtual ~Side() = default;
    virtual void Step() = 0;
};

struct Ours : Side {
    bool flat;
    explicit Ours(bool flat) : flat(flat) {
        LogToOutput(false);
        Options o;
        o.headless = true;
        o.frameSeconds = step;
        Start(o);
        auto make = [&](Vector3 at, Vector3 size, bool moves) {
            auto b = CreateObject("Box");
            b->transform->position(at);
            if (flat) b->AddComponent<BoxCollider2D>()->size(size);
            else b->AddComponent<BoxCollider>()->size(size);
            // The floor stops here with a collider but no body or listener, the counterpart of
            // mass 0 in Bullet and of b2_staticBody in Box2D.
            if (!moves) return;
            if (flat) b->AddComponent<RigidBody2D>();
            else b->AddComponent<RigidBody>();
            b->AddComponent<benches::Listener>();
        };
        // Centred at -5 and 10 high, the floor has its top at y = 0; the lowest boxes start half a
        // unit above it.
        make({0, -5, 0}, {100, 10, 100}, false);
        for (int i = 0; i < boxes; ++i) make(flat ? Vector3(Place2D(i)) : Place3D(i), Vector3::one, true);
    }
    ~Ours() override { Stop(); }
    void Step() override { flat ? Physics2D::Simulate(step) : Physics::Simulate(step); }
};

struct Bullet : Side {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    // The world keeps pointers to the four members above, so they must be declared first and
    // thereby outlive it.
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    // Bullet takes half sizes: 50, 5, 50 is the same floor of 100 by 10 by 100.
    btBoxShape ground{btVector3(50, 5, 50)}, box{btVector3(0.5f, 0.5f, 0.5f)};
    std::vector<std::unique_ptr<btRigidBody>> bodies;

    Bullet() {
        world.setGravity({0, -9.81f, 0});
        auto make = [&](btCollisionShape& shape, float mass, Vector3 at) {
            btVector3 inertia(0, 0, 0);
            // Mass 0 makes a static body in Bullet, and its inertia stays zero.
            if (mass > 0) shape.calculateLocalInertia(mass, inertia);
            btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, &shape, inertia);
            info.m_startWorldTransform.setOrigin({at.x, at.y, at.z});
            info.m_friction = 0.6f;
            // Sleeping bodies cost far less, so with other limits the two sides would do different
            // amounts of work.
            info.m_linearSleepingThreshold = 0.1f;
            info.m_angularSleepingThreshold = 0.2f;  // as ours
            bodies.push_back(std::make_unique<btRigidBody>(info));
            world.addRigidBody(bodies.back().get());
        };
        make(ground, 0, {0, -5, 0});
        for (int i = 0; i < boxes; ++i) make(box, 1, Place3D(i));
    }
    ~Bullet() override {
        // Members are destroyed in reverse order, so the bodies go before the world; they must
        // leave it first or it would keep dangling pointers.
        for (auto& b : bodies) world.removeRigidBody(b.get());
    }
    // With 0 substeps Bullet takes a single step of exactly this length instead of cutting the
    // time into its own fixed steps.
    void Step() override { world.stepSimulation(step, 0); }
};

struct Box2D : Side {
    b2World world{{0, -9.81f}};
    Box2D() {
        auto make = [&](b2BodyType type, float w, float h, Vector2 at) {
            b2BodyDef d;
            d.type = type;
            d.position = {at.x, at.y};
            d.angularDamping = 0.05f;
            b2PolygonShape shape;
            shape.SetAsBox(w, h);
            b2FixtureDef f;
            f.shape = &shape;
            f.density = 1;
            f.friction = 0.4f;
            // CreateFixture clones the shape, so the local one may end with this call.
            world.CreateBody(&d)->CreateFixture(&f);
        };
        make(b2_staticBody, 50, 5, {0, -5});
        for (int i = 0; i < boxes; ++i) make(b2_dynamicBody, 0.5f, 0.5f, Place2D(i));
    }
    void Step() override { world.Step(step, 8, 3); }
};

static void Heap(benchmark::State& state, bool flat) {
    // One entry per side and step, the minimum over the rounds. Each round builds the same heap
    // anew, so step 40 may count from one round and step 41 from another, and a disturbance spoils
    // a single sample instead of a whole run.
    std::vector<double> best[2];
    for (auto& b : best) b.assign(steps, 1e9);
    for (auto _ : state)
        for (int round = 0; round < 6; ++round) {
            Ours ours(flat);
            std::unique_ptr<Side> bare = flat ? std::unique_ptr<Side>(new Box2D) : std::unique_ptr<Side>(new Bullet);
            Side* sides[] = {&ours, bare.get()};
            for (int i = 0; i < steps; ++i)
                for (int s : {0, 1}) best[s][size_t(i)] = std::min(best[s][size_t(i)], TimeOf([&] { sides[s]->Step(); }));
        }
    double sum[2] = {};
    for (int s : {0, 1})
        for (double t : best[s]) sum[s] += t;
    Report(state, sum[0] / steps, sum[1] / steps);
    state.counters["contacts"] = contacts;
}
BENCHMARK_CAPTURE(Heap, in_3D, false)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Heap, in_2D, true)->Iterations(1)->Unit(benchmark::kMillisecond);

// 1,600 runners among 1,000 boxes each move and then cast a ray, beside all moving first.
static void MoveAndCast(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .frameSeconds = step});
    auto box = [](Vector3 at, Vector3 size) {
        auto o = CreateObject("Box");
        o->transform->position(at);
        o->AddComponent<BoxCollider>()->size(size);
        return o;
    };
    box({0, -0.5f, 0}, {400, 1, 400});
    for (int i = 0; i < boxes; ++i) box({float(i % 40) * 3 - 60, 5, float(i / 40) * 3}, Vector3::one);
    List<Ref<Transform>> runners;
    // 40 by 40 runners, 2 apart; at height 0.5 with half a size of 0.4 they hover 0.1 above the
    // floor, within reach of a ray of length 1.
    for (int i = 0; i < 1600; ++i) {
        auto o = box({float(i % 40) * 2, 0.5f, float(i / 40) * -2}, Vector3::one * 0.8f);
        // A kinematic body is not pulled down by gravity and goes where its transform is put.
        o->AddComponent<RigidBody>()->isKinematic(true);
        runners.Add(o->transform);
    }
    auto move = [](auto& t) { t->Translate({0.01f, 0, 0}); };
    auto cast = [](auto& t) { benchmark::DoNotOptimize(Physics::Raycast(t->position(), Vector3::down, 1)); };
    // Both lambdas make the same 1,600 moves and 1,600 casts, so the difference is the price of
    // alternating: work that a move leaves for the next ray can come up for each runner in the
    // first, but for the whole group at once in the second.
    Compare(
        state,
        [&] {
            for (auto& t : runners) {
                move(t);
                cast(t);
            }
        },
        [&] {
            for (auto& t : runners) move(t);
            for (auto& t : runners) cast(t);
        });
    Stop();
}
BENCHMARK(MoveAndCast)->Iterations(50)->Unit(benchmark::kMillisecond);

// A ball rolls on a floor of 10,000 standing boxes, and 20 long slanting rays look for them in each step, as a finger's do.
static void Standing(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .frameSeconds = step});
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    // By default Bullet recomputes the bounds of every object in each step; switched off, resting
    // ones are skipped, which matters with 10,000 of them.
    world.setForceUpdateAllAabbs(false);
    btBoxShape box(btVector3(0.5f, 0.5f, 0.5f));
    btSphereShape ball(0.5f);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    auto make = [&](btCollisionShape& shape, Vector3 at, bool moves) {
        auto o = CreateObject("Thing");
        o->transform->position(at);
        if (moves) {
            o->AddComponent<SphereCollider>()->radius(0.5f);
            o->AddComponent<RigidBody>()->velocity({1, 0, 0});
        } else o->AddComponent<BoxCollider>()->size(Vector3::one);
        // The bool serves as the mass, 1 or 0, and 0 makes the box static. The inertia fits the
        // ball: 0.4 * 1 * 0.5 * 0.5 = 0.1.
        bodies.push_back(std::make_unique<btRigidBody>(moves, nullptr, &shape, btVector3(0.1f, 0.1f, 0.1f)));
        // There is no motion state to supply a place, so it is set here, before the world takes
        // the body in and computes its bounds.
        bodies.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), {at.x, at.y, at.z}));
        if (moves) bodies.back()->setLinearVelocity({1, 0, 0});
        world.addRigidBody(bodies.back().get());
    };
    for (int i = 0; i < 100 * 100; ++i) make(box, {float(i % 100) - 50, -0.5f, float(i / 100) - 50}, false);
    make(ball, {0, 0.5f, 0}, true);
    const Vector3 eye{0, 60, -80};
    // The targets run from x = -20 to 18 at floor height. The middle ray meets the floor after
    // about 125 units and goes on far beyond it, so its bounds span much of the scene.
    auto aim = [](int i) { return Vector3(float(i) * 2 - 20, 0, 30); };
    Compare(
        state,
        [&] {
            Physics::Simulate(step);
            for (int i = 0; i < 20; ++i) benchmark::DoNotOptimize(Physics::Raycast(eye, aim(i) - eye, 1500));
        },
        [&] {
            world.stepSimulation(step, 0);
            for (int i = 0; i < 20; ++i) {
                // Bullet wants two end points where the engine takes a direction and a length.
                Vector3 end = eye + (aim(i) - eye).normalized() * 1500;
                btVector3 from(eye.x, eye.y, eye.z), to(end.x, end.y, end.z);
                btCollisionWorld::ClosestRayResultCallback hit(from, to);
                world.rayTest(from, to, hit);
                benchmark::DoNotOptimize(hit);
            }
        });
    Stop();
    for (auto& b : bodies) world.removeRigidBody(b.get());
}
BENCHMARK(Standing)->Iterations(50)->Unit(benchmark::kMillisecond);
