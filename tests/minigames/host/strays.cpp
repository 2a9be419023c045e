#include "minigames/host/luagames/strays/Sankrender.h"
#include "minigames/host/luagames/strays/Strays.h"
#include "tests/minigames/games/GameTest.h"

using StraysTest = GameTest;

TEST_F(StraysTest, AnObstacleGoesRoundTheMiddleOfItsRoad) {
    for (float speed : {600.f, -600.f}) {
        auto root = CreateObject("Root");
        root->SetActive(false);
        root->transform->position({10, 2, 0});
        auto road = CreateObject("Road", root->transform)->AddComponent<MeshFilter>();
        road->sharedMesh = New<Mesh>();
        road->sharedMesh->vertices({{-1, 5, 0}, {1, 5, 0}, {0, 5, 1}, {2, 5, 1}, {1, 5, 2}, {3, 5, 2}, {9, 9, 9}});
        auto line = root->AddComponent<Fendrilo3d::WayPointsManager>();
        auto obstacle = root->AddComponent<Fendrilo3d::Circle_obs>();
        line->road = obstacle->road = road->transform;
        obstacle->cubeObs = CreateObject("Cube")->transform;
        obstacle->speed = speed;
        root->SetActive(true);
        EXPECT_THAT(line->wayPoints, ElementsAre(Vector3(10, 2, 0), Vector3(11, 2, 1), Vector3(12, 2, 2)));
        std::string visited;
        for (int i = 0; i < 5; ++i) {
            Frame();
            visited += Format("{}", obstacle->cubeObs->position().z);
        }
        EXPECT_EQ(visited, speed > 0 ? "01201" : "21212");
    }
}

TEST_F(StraysTest, OneColourGoesToAllFour) {
    auto paint = CreateObject("Paint")->AddComponent<Fendrilo3d::ChangeMaTexture>();
    paint->m_Water_MeshRenderer = paint->object->AddComponent<MeshRenderer>();
    paint->m_Water_MeshRenderer->sharedMaterial(Material::Plain(Color::white));
    paint->m_PlayMa = Material::Plain(Color::white);
    paint->Line = Material::Plain(Color::white);
    paint->LineTrail = CreateObject("Trail")->AddComponent<ParticleSystem>();
    for (auto [text, color] : {std::pair("#f00", Color::red), {"#nonsense", Color::clear}}) {
        paint->ChangeMaterial(text);
        EXPECT_THAT((std::array{paint->m_Water_MeshRenderer->material()->GetColor("_WaterColor"), paint->m_PlayMa->color(),
                                paint->Line->color(), paint->LineTrail->startColor}),
                    testing::Each(color));
    }
}

TEST_F(StraysTest, TheProbeFindsWhatLiesUnderAPoint) {
    auto block = CreateObject("Block")->AddComponent<BoxCollider2D>();
    auto probe = CreateObject("Probe")->AddComponent<ColorBlock::ColorBlockRayhsis>();
    probe->sceneCamera = probe->object->AddComponent<Camera>();
    EXPECT_FALSE(probe->GetHit({540, 960, 10}));
    probe->_layer = 1;
    EXPECT_EQ(probe->GetHit({540, 960, 10}).object, block->object);
    EXPECT_FALSE(probe->GetHit({100, 960, 10}));
}

TEST_F(StraysTest, ClipEventsReachTheSlotsThatAreFilled) {
    auto hero = CreateObject("Hero");
    int heard = 0;
    hero->AddComponent<BendavikMatchMan::BendavikMatchManEvent>()->LuaGrowCallBack = [&] { ++heard; };
    auto clip = New<AnimationClip>();
    clip->length = 1;
    for (auto name : {"BendavikMatchManDead", "BendavikMatchManGrow"}) clip->events.emplace_back().function = name;
    Fire(hero, Playhead().Move(clip, 1));
    EXPECT_EQ(heard, 1);
}

TEST_F(StraysTest, TheTubeFollowsItsChain) {
    auto snake = CreateObject("Snake")->AddComponent<yozhiklorvessa::Sankrender>();
    auto filter = snake->object->AddComponent<MeshFilter>();
    snake->section = New<RopeSection>();
    snake->section->points = {{1, 0}, {0, 1}, {1, 0}};
    auto segment = [&](float z) {
        auto made = CreateObject("Segment", snake->transform);
        made->transform->position({0, 0, z});
        made->AddComponent<RigidBody>()->isKinematic(true);
        return made;
    };
    segment(0);
    Frame();
    snake->ShuaXiRig(segment(2));
    Frame();
    auto mesh = filter->sharedMesh;
    EXPECT_THAT(mesh->triangles(), ElementsAre(0, 3, 1, 1, 3, 4, 1, 4, 2, 2, 4, 5));
    EXPECT_EQ(mesh->vertices()[1], Vector3(-0.8f, 0, 2));
    EXPECT_EQ(mesh->uv()[4], Vector2(0.5f, 2));
    for (int left : {3, 0, 0}) {
        snake->ShanChuRig();
        Frame();
        EXPECT_EQ(mesh->vertexCount(), left);
        EXPECT_THAT(mesh->triangles(), IsEmpty());
    }
}
