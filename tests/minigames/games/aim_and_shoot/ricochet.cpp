#include "engine/physics/physics2d.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_and_shoot/ricochet/ArdenvoMatchmanEnter.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "minigames/games/aim_and_shoot/ricochet/Text2DOutline.h"
#include "minigames/host/HostScripts.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

// A host that loads from the content at once, writes down the messages, and has one finger.
struct RicochetTest : testing::Test {
    List<std::string> heard;
    std::shared_ptr<AssetSource> content = FolderSource("content");
    int errors = LoggedErrors();                               // those that are expected

    void SetUp() override {
        LogToOutput(false);
        AddAssetSource(content);
        engine::Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
        tq::RunHostScripts();
    }
    void TearDown() override {
        EXPECT_EQ(LoggedErrors(), errors);
        engine::Stop();
        RemoveAssetSource(content);
    }
    void Open(Ref<tq::GameEntry> game, int level) {
        heard.clear();
        game->Open(level, [](std::string path, Callback<void(Ref<Object>)> reply) { reply(LoadAsset(path, classOf<Object>)); },
                   [this](std::string name, Value values) { heard.push_back(values ? name + " " + values.text() : name); });
        EXPECT_EQ(game->State(), tq::GAME_STATE::PLAYING);
        RunFor(0.2);
    }
    static void Shoot(Vector2 at) {
        Vector2 pixel = Pemoski::LevelGameController::instance->mainCamera->WorldToScreenPoint(Vector3(at));
        Input::FeedTouch(0, TouchPhase::Began, pixel);
        for (int i = 0; i < 3; ++i) Frame();
        Input::FeedTouch(0, TouchPhase::Ended, pixel);
    }
};

TEST_F(RicochetTest, WonByAHitLostByABounceOrByWaste) {
    Ref<tq::GameEntry> games[] = {Pemoski::PemoskiEnter::Instance(), ArdenvoMatchman::ArdenvoMatchmanEnter::Instance()};
    struct { int level; Vector2 at; const char* end; float within; } cases[] = {
        {1, {2, 1}, "Finish [true, 51]", 1}, {1, {-3.6f, 1}, "Finish [false, 51]", 0.5f}, {2, {-3.6f, 1}, "Finish [false, 51]", 1.5f}};
    for (auto& game : games)
        for (auto& c : cases)
            for (int seed = 0; seed < 3; ++seed) {
                Random::Seed(seed);
                Open(game, c.level);
                Shoot(c.at);
                RunFor(c.within);
                EXPECT_THAT(heard, ElementsAre(c.end)) << game->type().name << " " << c.level << " " << c.at.x;
                RunFor(3);                                     // the fallen come to rest, and nothing more is told
                game->Close();
                EXPECT_THAT(heard, ElementsAre(c.end, "Close"));
                EXPECT_EQ(game->State(), tq::GAME_STATE::NONE);
                EXPECT_FALSE(Physics2D::GetIgnoreLayerCollision(12, 14));
                Frame();
                EXPECT_FALSE(Pemoski::LevelGameController::instance);
            }
}

TEST_F(RicochetTest, TheTableGivesTheBulletsAndThePauseStopsThem) {
    auto game = Pemoski::PemoskiEnter::Instance();
    Open(game, 1);
    auto player = Pemoski::LevelGameController::instance->player;
    EXPECT_EQ(player->bulletCount, 3);
    EXPECT_EQ(Pemoski::LevelGameController::instance->levelText->text(), "Level 1");
    player->bulletReflectCount = 0;                            // it would come back
    Shoot({0, 12});
    RunFor(0.3);
    EXPECT_EQ(player->bulletCount, 2);
    game->Pause();
    RunFor(5);
    EXPECT_GT(player->shootTimer, 2);                          // no time passes
    game->Resume();
    Shoot({2, 1});                                             // too early: nothing leaves
    RunFor(1);
    EXPECT_EQ(player->bulletCount, 2);
    game->Pause();
    game->Reset();
    RunFor(0.1);
    EXPECT_EQ(Time::timeScale(), 1);
    EXPECT_FALSE(player);
    EXPECT_EQ(Pemoski::LevelGameController::instance->player->bulletCount, 3);
    game->Close();
    EXPECT_THAT(heard, ElementsAre("Close"));
}

TEST_F(RicochetTest, TablesKeepTheirRowsWhateverTheyHold) {
    auto table = New<Pemoski::CSVDataLoader>();
    auto text = New<TextAsset>();
    text->text = "BulletCount,Name,levelid,BulletReflectCount\r\n 4 ,x,9,+7\r\n5\r\nno,x,9,1\r\n6,x,9,1";
    table->LoadCSVData(text);
    ASSERT_EQ(table->CSVDataList.size(), 3u);                  // the last line has no end
    EXPECT_EQ(table->CSVDataList[0].BulletCount, 4);
    EXPECT_EQ(table->CSVDataList[0].BulletReflectCount, 7);
    EXPECT_EQ(table->CSVDataList[0].LevelID, 0);
    EXPECT_EQ(table->CSVDataList[1].BulletReflectCount, 0);
    EXPECT_EQ(table->CSVDataList[2].BulletCount, 0);
    errors += 2;
}

TEST_F(RicochetTest, ExplosivesSetEachOtherOff) {
    auto crate = ParseTemplate(R"({"name": "Crate", "layer": "L12", "tag": "tag7", "AudioSource": {}, "RigidBody2D": {}, "BoxCollider2D": {"size": [0.5, 0.5]},
        "Pemoski.StruckObject": {"objectType": "Tnt"},
        "children": [{"name": "Effect", "Pemoski.FXDieControl": {"deadFxPrefab": "dezororevo/pemoski/prefab/common/shot.prefab"}}]})", "test");
    auto game = Pemoski::PemoskiEnter::Instance();
    Open(game, 1);
    auto level = Pemoski::LevelGameController::instance;
    for (float x : {0.6f, 1.3f}) Instantiate(crate, {x, 0.25f, 0}, {}, level->transform);
    RunFor(0.5);
    EXPECT_THAT(heard, IsEmpty());
    Shoot({0.6f, 0.25f});
    RunFor(0.3);
    EXPECT_EQ(level->effectArea->childCount(), 2);
    EXPECT_EQ(level->enemyCount, 0);                           // stood beside the second one
    EXPECT_FALSE(level->player->isDead);
    RunFor(0.6);
    EXPECT_THAT(heard, ElementsAre("Finish [true, 51]"));
    game->Close();
}

TEST_F(RicochetTest, OutlinesGrowEachGlyphAndItsTexture) {
    auto o = CreateObject("Text");
    o->SetActive(false);
    auto outline = o->AddComponent<Pemoski::Text2DOutline>();
    outline->outlineWidth = 2;
    outline->bUseShadow = true;
    outline->shadowOutlineOffset = {5, -5};
    outline->shadowGradient = {Color(0, 0, 0, 0.5f), Color::black};
    VertexBuilder mesh;
    mesh.AddQuad({0, 0, 10, 20}, {0.2f, 0.4f, 0.1f, 0.2f}, Color32(255, 255, 255, 100));
    outline->ModifyMesh(mesh);
    List<UiVertex> all;
    mesh.GetTriangleStream(all);
    ASSERT_EQ(all.size(), 12u);                                // the shadow first
    for (size_t i = 0; i < 12; ++i) {
        auto& v = all[i];
        bool shadow = i < 6;
        float grown = shadow ? 0 : 2, x = v.position.x - (shadow ? 5 : 0), y = v.position.y + (shadow ? 5 : 0);
        EXPECT_NEAR(std::fabs(x - 5), 5 + grown, 1e-4f);
        EXPECT_NEAR(std::fabs(y - 10), 10 + grown, 1e-4f);
        EXPECT_NEAR(v.uv0.x, 0.2f + x * 0.01f, 1e-5f);
        EXPECT_NEAR(v.uv0.y, 0.4f + y * 0.01f, 1e-5f);
        EXPECT_EQ(v.uv1, Vector4(0.2f, 0.4f, 0, 0));
        EXPECT_EQ(v.uv2, Vector4(0.3f, 0.6f, 0, 0));
        EXPECT_EQ(v.uv3.x, shadow ? -1 : 0);
        EXPECT_EQ(v.color.a, shadow ? 50 : 100);
    }
}
