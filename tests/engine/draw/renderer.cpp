#include "engine/core/engine.h"
#include "engine/draw/lighting.h"
#include "engine/draw/lines.h"
#include "engine/draw/output/draw-list.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include <gmock/gmock.h>

using namespace engine;

struct RendererTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
    }
    void TearDown() override { Stop(); }
};

static Ref<MeshRenderer> Box(Ref<Material> material) {
    auto o = CreateObject("Box");
    o->AddComponent<MeshFilter>()->sharedMesh = Mesh::Shape("box");
    auto r = o->AddComponent<MeshRenderer>();
    r->sharedMaterial(material);
    return r;
}

TEST_F(RendererTest, BoundsFollowAtOnce) {
    auto r = Box({});
    r->object->SetActive(false);  // never drawn, not even active
    r->transform->localScale({1, 4, 1});
    r->transform->position({0, 3, 0});
    EXPECT_TRUE(r->bounds().size == Vector3(1, 4, 1) && r->bounds().center == Vector3(0, 3, 0));
    r->transform->eulerAngles({0, 0, 90});
    EXPECT_TRUE(r->bounds().size == Vector3(4, 1, 1));
}

TEST_F(RendererTest, OneIsTintedAlone) {
    auto red = Material::Plain(Color::red);
    red->name("Body");
    auto a = Box(red), b = Box(red);
    a->material()->color(Color::blue);
    EXPECT_EQ(b->sharedMaterial()->color(), Color::red);
    EXPECT_EQ(a->sharedMaterial(), a->material());  // once copied, the shared one is the copy
    EXPECT_TRUE(a->sharedMaterial()->name().starts_with("Body"));
    a->sharedMaterial()->color(Color::green);
    EXPECT_EQ(red->color(), Color::red);
    auto mesh = a->GetComponent<MeshFilter>()->mesh();
    auto copy = Instantiate(a);  // a copy must not share them either
    a->sharedMaterial()->color(Color::white);
    EXPECT_EQ(copy->sharedMaterial()->color(), Color::green);
    EXPECT_NE(copy->GetComponent<MeshFilter>()->sharedMesh, mesh);
    EXPECT_TRUE(CreateObject("Effect")->AddComponent<ParticleSystem>()->material()->shader()->blends());
    EXPECT_EQ(Instantiate(b)->sharedMaterial(), red);
}

TEST_F(RendererTest, ShapesFaceOutwards) {
    for (auto name : {"box", "sphere", "capsule", "cylinder"}) {
        auto m = Mesh::Shape(name);
        auto t = m->triangles();
        for (size_t i = 0; i < t.size(); i += 3) {
            Vector3 a = m->vertices()[size_t(t[i])], b = m->vertices()[size_t(t[i + 1])], c = m->vertices()[size_t(t[i + 2])];
            ASSERT_GT(Vector3::Dot(Vector3::Cross(b - a, c - a), a + b + c), -1e-6f) << name << " " << i;
            ASSERT_GT(Vector3::Dot(m->normals()[size_t(t[i])], a), 0) << name << " " << i;
        }
        EXPECT_TRUE(m->bounds().size == Vector3(1, name[0] == 'c' ? 2 : 1, 1)) << name;
    }
}

TEST_F(RendererTest, MeshesJoin) {
    auto box = Mesh::Shape("box"), all = New<Mesh>();
    CombineInstance left{box, 0, Matrix4::TRS({-2, 0, 0}, {}, Vector3::one)}, right{box, 0, Matrix4::TRS({2, 0, 0}, {}, {1, 3, 1})};
    int before = all->version();
    all->CombineMeshes({left, right}, false);
    EXPECT_EQ(all->subMeshCount(), 2);
    EXPECT_EQ(all->vertexCount(), 2 * box->vertexCount());
    EXPECT_TRUE(all->bounds().size == Vector3(5, 3, 1));
    EXPECT_NE(all->version(), before);
    EXPECT_THROW(all->SetTriangles({0, 1, 99999}, 0), Error);
}

TEST_F(RendererTest, BonesAndBlendShapesBendAMesh) {
    auto mesh = New<Mesh>();
    mesh->vertices({{0, 0, 0}, {0, 1, 0}, {0, 2, 0}});
    mesh->triangles({0, 1, 2});
    mesh->blendShapes = {{"long", {{}, {}, {0, 1, 0}}}};
    auto body = CreateObject("Body")->AddComponent<SkinnedMeshRenderer>();
    body->sharedMesh = mesh;
    body->SetBlendShapeWeight(0, -100);  // below 0 it bends the other way
    body->transform->position({5, 0, 0});
    body->transform->localScale({1, 3, 1});
    auto baked = New<Mesh>();
    body->BakeMesh(baked);
    EXPECT_TRUE(baked->vertices()[2] == Vector3(0, 3, 0));  // without the place, with the scale

    auto bone = CreateObject("Bone");  // holds the upper two
    bone->transform->position({5, 1, 0});
    bone->transform->eulerAngles({0, 0, 90});
    mesh->boneWeights = {{.bone0 = 0, .weight0 = 1}, {.bone0 = 1, .weight0 = 1}, {.bone0 = 1, .weight0 = 1}};
    mesh->bindposes = {Matrix4(), Matrix4::TRS({0, -1, 0}, {}, Vector3::one)};
    body->bones = {body->transform, bone->transform};
    body->SetBlendShapeWeight(0, 0);
    body->BakeMesh(baked);
    EXPECT_TRUE(baked->vertices()[1] == Vector3(0, 1, 0));
    EXPECT_TRUE(baked->vertices()[2] == Vector3(-1, 1, 0));
}

namespace {
struct EndListener : Component {
    int ends = 0;
    void OnParticlesStopped() override { ++ends; }
};
}
DESCRIBE(EndListener, Component) {}

TEST_F(RendererTest, AnEffectRefusesAnEndlessTime) {
    auto effect = CreateObject("Effect")->AddComponent<ParticleSystem>();
    int errors = LoggedErrors();
    effect->time(Infinity);
    effect->Simulate(1e30f, true, false);
    EXPECT_EQ(LoggedErrors(), errors + 2);
    EXPECT_EQ(effect->particleCount(), 0);
}

TEST_F(RendererTest, ParticlesOutliveTheirEmission) {
    auto effect = CreateObject("Effect")->AddComponent<ParticleSystem>();
    effect->rateOverTime = 100;
    effect->startLifetime = 1;
    RunFor(1);
    const int all = effect->particleCount();
    effect->emission(false);
    EXPECT_NEAR(effect->particleCount(), all, 2);
    RunFor(0.5);
    EXPECT_NEAR(effect->particleCount(), all / 2, 3);
    effect->emission(true);
    EXPECT_NEAR(effect->particleCount(), all / 2, 3);  // what wasn't born stays so
    RunFor(0.25);
    EXPECT_NEAR(effect->particleCount(), all / 2, 3);
    effect->rateOverTime = 0;
    RunFor(0.25);
    EXPECT_NEAR(effect->particleCount(), all / 4, 3);  // those of the last quarter live on
    RunFor(1);
    EXPECT_EQ(effect->particleCount(), 0);
    effect->Stop();
    effect->Play();
    RunFor(0.5);
    EXPECT_EQ(effect->particleCount(), 0);  // the rates of the round before don't come again
    effect->rateOverDistance = 10;
    effect->startSpeed = 0;
    effect->transform->localScale(Vector3::one / 2);
    for (int i = 0; i <= 20; ++i) {
        effect->transform->position({i * 0.1f, 0, 0});
        Frame();
    }
    DrawList seen(*CreateObject("Eye")->AddComponent<Camera>());
    effect->Draw(seen);
    EXPECT_LT(seen.vertices[0].position.x, 0.5f);  // a trail
    EXPECT_LT(effect->bounds().min().x, 0);        // that is seen when its source has left the picture
    effect->transform->position({0, 50, 0});       // put there, as from a pool
    Frame();
    EXPECT_NEAR(effect->particleCount(), 20, 1);
}

TEST_F(RendererTest, AClearedEffectPlaysFromItsBurstOn) {
    auto effect = CreateObject("Effect")->AddComponent<ParticleSystem>();
    effect->duration = 0.5f;
    effect->loop = false;
    effect->rateOverTime = 0;
    effect->burst = 5;
    for (double before : {0., 1.}) {  // then only its particles are left
        effect->object->SetActive(false);
        effect->object->SetActive(true);
        RunFor(before);
        effect->Clear();
        EXPECT_EQ(effect->particleCount(), 0);
        effect->Play();
        RunFor(0.1);
        EXPECT_EQ(effect->particleCount(), 5) << before;
    }
}

TEST_F(RendererTest, EffectsEndOnTime) {
    auto parent = CreateObject("Effect");
    auto listener = parent->AddComponent<EndListener>();
    auto effect = parent->AddComponent<ParticleSystem>();
    auto child = CreateObject("Sparks", parent->transform)->AddComponent<ParticleSystem>();
    effect->duration = 1;
    effect->startLifetime = 0.5f;
    effect->loop = false;
    effect->stopAction = StopAction::Callback;
    child->duration = 1;
    child->startLifetime = 2;
    child->loop = false;
    parent->SetActive(false);
    parent->SetActive(true);  // starts it anew, with these values
    RunFor(1.2);
    EXPECT_TRUE(effect->isPlaying());  // emission is over, particles are left
    RunFor(0.5);
    EXPECT_FALSE(effect->isPlaying());
    EXPECT_TRUE(effect->IsAlive());  // the child's
    EXPECT_EQ(listener->ends, 0);
    RunFor(1.5);
    EXPECT_FALSE(effect->IsAlive());
    EXPECT_EQ(listener->ends, 1);

    effect->Play();
    RunFor(0.3);
    Time::timeScale(0);
    for (int i = 0; i < 200; ++i) Frame();
    EXPECT_TRUE(effect->isPlaying());
    for (int i = 0; i < 20; ++i) effect->Simulate(0.1f, true, false);  // by hand, in real time: the own clock stands still
    Time::timeScale(1);
    EXPECT_FALSE(effect->IsAlive(false));
    effect->Simulate(0, true, true);
    RunFor(5);
    EXPECT_FLOAT_EQ(effect->time(), 0);
    effect->Play();
    RunFor(0.2);
    EXPECT_GT(effect->particleCount(), 0);
    effect->Stop();
    effect->Clear();
    EXPECT_FALSE(effect->IsAlive());

    effect->startDelay = 0.1f;
    effect->duration = 0.05f;
    effect->burst = 5;
    effect->rateOverTime = 20;
    effect->Simulate(0.3f);
    EXPECT_EQ(effect->particleCount(), 6);  // of one round

    constexpr double Days = 5 * 86400;
    effect->loop = true;
    effect->Play();
    effect->time(Days);
    Frame();
    EXPECT_NEAR(effect->time(), Days + 1 / 60., 1e-6);
}

TEST_F(RendererTest, TrailsFadeAndLinesKeepTheirPoints) {
    auto trail = CreateObject("Trail")->AddComponent<TrailRenderer>();
    trail->time = 0.5f;
    for (int i = 0; i < 30; ++i) {
        trail->transform->position({float(i), 0, 0});
        Frame();
    }
    EXPECT_GT(trail->positionCount(), 10);
    trail->autodestruct = true;
    RunFor(0.4);
    EXPECT_GT(trail->positionCount(), 0);
    RunFor(0.2);
    EXPECT_FALSE(trail);

    auto line = CreateObject("Line")->AddComponent<LineRenderer>();
    line->positionCount(1);
    line->SetPosition(0, {1, 2, 3});
    line->positionCount(3);
    List<Vector3> out(2);
    EXPECT_EQ(line->GetPositions(out), 2);
    EXPECT_TRUE(out[0] == Vector3(1, 2, 3));
}

TEST_F(RendererTest, SettingsComeBack) {
    RenderSettings::fogColor = {0.1f, 0.2f, 0.3f};
    RenderSettings::fogDensity = 0.123f;
    QualitySettings::shadowDistance = 7;
    auto saved = Settings::Save();
    RenderSettings::fog = true;
    RenderSettings::fogColor = Color::red;
    RenderSettings::fogDensity = 1;
    QualitySettings::shadowDistance = 1;
    RenderSettings::sun = CreateObject("Sun")->AddComponent<Light>();
    saved.Restore();
    EXPECT_EQ(RenderSettings::fogColor, Color(0.1f, 0.2f, 0.3f));
    EXPECT_EQ(RenderSettings::fogDensity, 0.123f);
    EXPECT_EQ(QualitySettings::shadowDistance, 7);
    EXPECT_FALSE(RenderSettings::fog || RenderSettings::sun);
}

TEST_F(RendererTest, ASkinnedMeshComesFromContent) {
    auto arm = Instantiate(ParseTemplate(R"({"name": "Arm", "children": [{"name": "Hand", "at": [0, 3, 0]}],
        "SkinnedMeshRenderer": {"bones": ["/Arm", "/Arm/Hand"], "sharedMesh": {
            "vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "subMeshes": [[0, 1, 2], []], "boneWeights": [[0, 1], [1, 1], [0, 0.5, 1, 0.5]],
            "bindposes": [{}, {"column3": [0, -1, 0, 1]}]}}})",
                                         "test"));
    auto pose = New<Mesh>();
    arm->GetComponent<SkinnedMeshRenderer>()->BakeMesh(pose);
    EXPECT_THAT(pose->vertices(), testing::ElementsAre(Vector3(0, 0, 0), Vector3(0, 3, 0), Vector3(1, 1, 0)));
    EXPECT_EQ(pose->subMeshCount(), 2);
    EXPECT_EQ(pose->normals()[0], Vector3::back);
    EXPECT_THROW(ParseTemplate(R"({"MeshFilter": {"sharedMesh": {"vertices": [[0, 0, 0]], "triangles": [0, 1, 2]}}})", "test"), Error);
}
