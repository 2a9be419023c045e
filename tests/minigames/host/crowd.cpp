#include "engine/draw/output/draw-list.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "minigames/host/luagames/ombrikel/BulletSystem.h"
#include "minigames/host/luagames/ombrikel/LookAtTargetSystem.h"
#include "minigames/host/luagames/ombrikel/Vegetation.h"
#include "tests/minigames/EngineTest.h"
#include <random>

using namespace tqombrikel;

struct CrowdThreadTest : EngineTest {
    Ref<LookAtTargetSystem> targets;
    Ref<BulletSystem> bullets;

    void SetUp() override {
        EngineTest::SetUp();
        targets = CreateObject("targets")->AddComponent<LookAtTargetSystem>();
        bullets = CreateObject("bullets")->AddComponent<BulletSystem>();
    }
    static Ref<Transform> At(Vector3 place) {
        auto t = CreateObject("unit")->transform;
        t->position(place);
        return t;
    }
};

TEST_F(CrowdThreadTest, FindsTheNearestInReach) {
    auto soldier = At({0, 0, 0}), far = At({9, 0, 0}), a = At({0, 0, 3}), b = At({3, 0, 0}), late = At({1, 0, 0});
    targets->RegisterSoldier(soldier, 3);
    targets->RegisterEnemy(far, 100);
    targets->RegisterEnemy(a, 1);
    targets->RegisterEnemy(b, 1);
    Frame();
    EXPECT_TRUE(targets->GetSoldierTarget(soldier) == b);  // of two equally near the later one; exactly in reach
    EXPECT_TRUE(targets->GetEnemyTarget(far) == soldier);
    EXPECT_FALSE(targets->GetEnemyTarget(a));

    targets->Update();  // a job is in flight: b's place passes to another unit
    targets->UnregisterEnemey(b);
    targets->RegisterEnemy(late, 100);
    JobHandleManger::Instance().OnLateUpdate();
    EXPECT_FALSE(targets->GetSoldierTarget(soldier));
    Frame();
    EXPECT_TRUE(targets->GetSoldierTarget(soldier) == late);

    targets->Update();  // a job that ends while it is switched off doesn't stop the next ones
    targets->enabled(false);
    Frame();
    targets->enabled(true);
    targets->UnregisterEnemey(late);
    Frame();
    EXPECT_TRUE(targets->GetSoldierTarget(soldier) == a);

    targets->Update();
    targets->ClearAllEntity();
    EXPECT_FALSE(targets->GetSoldierTarget(soldier));
    for (int i = 0; i < 256; ++i) targets->RegisterSoldier(At({}), 5);
    targets->RegisterSoldier(soldier, 5);  // finds no place
    targets->RegisterEnemy(a, 5);
    Frame();
    EXPECT_FALSE(targets->GetSoldierTarget(soldier));
    EXPECT_TRUE(targets->GetEnemyTarget(a));
}

TEST_F(CrowdThreadTest, AFrameDoesNotWaitForItsJobs) {
    Time::Drive(0);
    std::atomic<bool> mayEnd = false;
    JobProxy slow(
        *bullets, [&] { return Jobs::ParallelFor(1, 1, [&](int, int) { mayEnd.wait(false); }); }, [] { heard.push_back("done"); });
    slow.CreateJob();
    Frames(2);
    EXPECT_THAT(heard, IsEmpty());
    mayEnd = true;
    mayEnd.notify_all();
    while (slow.inFlight()) Frame();
    EXPECT_THAT(heard, ElementsAre("done"));
}

// Random calls while a job is in flight, against the same rules in one plain loop.
TEST_F(CrowdThreadTest, AgreesWithAPlainSearch) {
    std::mt19937 random(1);
    struct Unit {
        Ref<Transform> t;
        float reach;
    };
    std::vector<Unit> sides[2];
    for (int round = 0; round < 60; ++round) {
        targets->Update();
        for (int n = 0; n < 20; ++n) {
            int side = int(random() % 2);
            auto& units = sides[side];
            if (units.size() < 100 && random() % 3) {
                units.push_back({At({float(random() % 1000), 0, float(random() % 1000)}), float(random() % 300)});
                side ? targets->RegisterSoldier(units.back().t, units.back().reach)
                     : targets->RegisterEnemy(units.back().t, units.back().reach);
            } else if (!units.empty()) {
                size_t i = random() % units.size();
                side ? targets->UnregisterSoldier(units[i].t) : targets->UnregisterEnemey(units[i].t);
                units.erase(units.begin() + long(i));
            }
        }
        targets->UpdateSoldierPosition();
        Frames(2);
        for (int side : {0, 1})
            for (auto& u : sides[side]) {
                auto target = side ? targets->GetSoldierTarget(u.t) : targets->GetEnemyTarget(u.t);
                float best = u.reach;
                bool any = false;
                for (auto& o : sides[1 - side])
                    if (float d = Vector3::Distance(u.t->position(), o.t->position()); d <= best) {
                        best = d;
                        any = true;
                    }
                ASSERT_EQ(bool(target), any);
                if (any) {
                    ASSERT_EQ(Vector3::Distance(u.t->position(), target->position()), best);
                }
            }
    }
}

TEST_F(CrowdThreadTest, BulletsFlyAndComeBack) {
    std::vector<Ref<SceneObject>> back;
    BulletSystem::ReturnObject = [&](Ref<SceneObject> o, bool) { back.push_back(o); };
    auto straight = At({}), timed = At({});
    bullets->RegisterBullet(straight, 5, Vector3(0, 0, 2));
    bullets->RegisterBullet(timed, 1, Time::appTime() + 0.25);
    Frames(5);
    EXPECT_NEAR(straight->position().z, 5, 1e-4f);
    EXPECT_THAT(back, ElementsAre(timed->object));
    // Places are never lost, however many are fired.
    for (int i = 0; i < 40; ++i) {
        for (int k = 0; k < 30; ++k) bullets->RegisterBullet(At({}), 1, -1.5f);
        Frame();
    }
    EXPECT_EQ(back.size(), 1201u);
    for (int k = 0; k < 999; ++k) bullets->RegisterBullet(At({}), 1, Vector3::up);
    EXPECT_THROW(bullets->RegisterBullet(At({}), 1, Vector3::up), Error);
    back.clear();
    bullets->ClearAllBullet(false);
    EXPECT_EQ(back.size(), 1000u);
}

// A camera looks down on the first of two chunks, 40 units each.
struct VegetationThreadTest : EngineTest {
    Ref<Camera> camera;
    Ref<InstanceData> data;
    Ref<VegetationInstanceRender> plants;

    void Grow(List<ItemData> near, List<ItemData> far) {
        camera = Build(R"({"name": "eye", "tag": "MainCamera", "at": [0, 30, 0], "turn": [90, 0, 0],
            "Camera": {"orthographic": true, "orthographicSize": 10,
                       "clearFlags": "SolidColor", "backgroundColor": "#000000"}})")
                     ->GetComponent<Camera>();
        Build(R"({"name": "rock", "layer": "L12", "at": [3, 1, 0], "BoxCollider": {}})");
        data = New<InstanceData>();
        data->m_chunkSize = {40, 10, 40};
        data->m_meshLst = {Load<Mesh>("shape:box")};
        data->m_matLst = {Load<Material>("unlit:#00ff00"), Load<Material>("unlit:#ff0000")};
        data->m_lodDataLst = {{0, {{0, {0, 0}, near}, {1, {100, 0}, far}}}, {1, {}}};
        auto field = CreateObject("field");
        field->SetActive(false);
        plants = field->AddComponent<VegetationInstanceRender>();
        plants->m_instanceData = data;
        plants->m_cullLayer = LayerMask({"L12"});
        plants->m_slg_lod_layer = {10, 20};
        field->SetActive(true);
        Frames(3);
    }
    static ItemData Plant(float x, float z = 0, int material = 0) { return {{x, z}, Vector3::one, material, 0}; }
    std::vector<size_t> Draws() {  // how many plants in each
        DrawList list(*camera);
        plants->Draw(list);
        std::vector<size_t> counts;
        for (auto& item : list.items) counts.push_back(item.instances.size());
        return counts;
    }
};

TEST_F(VegetationThreadTest, DrawsWhatIsSeenOnOpenGround) {
    Grow({Plant(-3), Plant(3), Plant(0, 5), Plant(0, -5, 1), Plant(1, 0, 7)}, List<ItemData>(1500, Plant(100)));
    EXPECT_THAT(Draws(), ElementsAre(2, 1));  // without the one under the rock, and the one of no material
    camera->transform->position({100, 30, 0});
    Frames(2);
    EXPECT_THAT(Draws(), ElementsAre(1023));

    plants->LODChange(0, 15);  // counts once the camera has moved
    Frames(2);
    EXPECT_THAT(Draws(), ElementsAre(1023));
    camera->transform->position({100.1f, 30, 0});
    Frames(2);
    EXPECT_THAT(Draws(), IsEmpty());
    plants->LODChange(0, 21);
    EXPECT_EQ(plants->CurLod(), -1);
}

using VegetationTest = VegetationThreadTest;
TEST_F(VegetationTest, EachPlantOfADrawStandsInItsPlace) {
    Screen::SetResolution(200, 200);  // a unit is 10 pixels
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    Grow({Plant(-3), Plant(3), Plant(0, 5), Plant(0, -5, 1)}, {});
    Build(R"({"name": "single", "at": [6, 0, 0], "MeshFilter": {"sharedMesh": "shape:box"},
              "MeshRenderer": {"sharedMaterials": ["unlit:#0000ff"]}})");
    Frame();
    auto picture = Texture::Create(200, 200);
    picture->ReadPixels({0, 0, 200, 200});
    auto at = [&](int x, int z) { return picture->GetPixel(100 + 10 * x, 100 + 10 * z); };
    EXPECT_EQ(at(-3, 0), Color(0, 1, 0));
    EXPECT_EQ(at(0, 5), Color(0, 1, 0));
    EXPECT_EQ(at(0, -5), Color(1, 0, 0));
    EXPECT_EQ(at(6, 0), Color(0, 0, 1));
    EXPECT_EQ(at(3, 0), Color(0, 0, 0));
    EXPECT_EQ(at(0, 0), Color(0, 0, 0));
}
