#include "engine/physics/physics2d.h"
#include "engine/ui/input.h"
#include "minigames/games/aim-and-shoot/ricochet/ArdenvoMatchmanEnter.h"
#include "minigames/games/aim-and-shoot/ricochet/Player.h"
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
