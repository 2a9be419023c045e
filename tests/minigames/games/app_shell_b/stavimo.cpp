// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_b/stavimo/Authoring.h"
#include "minigames/games/app_shell_b/stavimo/CameraMgr.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"
#include "tests/minigames/games/GameTest.h"

using StavimoTest = GameTest;
using namespace StavimoEnter;

// Each tile lies on the next one and the last on the ground, the player on the first.
static void ExpectStack(int tiles, float thinnest) {
    auto& player = *PlayerMgr::Instance();
    const auto stack = player.TileSort();
    ASSERT_EQ(stack.count(), tiles);
    EXPECT_EQ(player.battleNum, tiles);
    EXPECT_EQ(player.textMesh->text, std::to_string(tiles));
    EXPECT_NEAR(stack[0]->position().y, player.Player->transform->position().y + 0.05f, 0.001f);
    EXPECT_NEAR(stack.Last()->position().y, 0.05f, 0.03f);
    float thickness = 1;
    for (int i = 1; i < tiles; ++i) {
        const float gap = stack[i - 1]->position().y - stack[i]->position().y - (HeightOf(stack[i - 1]) + HeightOf(stack[i])) / 2;
        EXPECT_NEAR(gap, 0, 0.021f) << "between tiles " << i << " and " << i + 1;
        thickness = std::min(thickness, HeightOf(stack[i]));
    }
    EXPECT_NEAR(thickness, thinnest, 0.001f);
}

TEST_F(StavimoTest, TilesPileUpWithoutGapsAndThinnerAfterEveryTen) {
    tq::NativeHost host("Stavimo", 3);
    host.RunFor(0.5);
    ExpectStack(3, 0.1f);
    for (auto& enemy : FindAllComponents<EnemyMgr>()) {
        const float lowest = HeightOf(enemy->putPosTF->children().Last());
        EXPECT_NEAR(lowest, 0.1f * std::pow(0.8f, float(enemy->BattleNum / 10)), 0.001f);
    }

    shell.states.SwitchState(GameState::Battle);
    host.RunFor(1.5);
    for (int i = 0; i < 9; ++i) shell.SendMsg(SendType::AddTile, Ref<TilePiece>());
    host.RunFor(1);
    ExpectStack(12, 0.08f);
    for (std::string way : {"Forward", "Forward", "Right"}) {  // a tile on the way, then a foe with 13
        shell.SendMsg(SendType::PlayerMove, way);
        host.RunFor(1);
    }
    host.RunFor(2);
    ExpectStack(26, 0.051f);

    host.entry->Reset();
    host.RunFor(0.5);
    ExpectStack(3, 0.1f);
}

// Its tiles may touch the chest in the same step, and those that lay on the grid come first.
TEST_F(StavimoTest, TheChestStandsForAFoeHoweverFastThePlayerComes) {
    tq::NativeHost host("Stavimo", 3);
    host.RunFor(0.5);
    for (auto& tile : FindAllComponents<TilePiece>())
        if (tile->object->tag != "Tile") shell.SendMsg(SendType::AddTile, tile);
    host.RunFor(0.6);
    for (int i = 1; i < FindAllComponents<EnemyMgr>().count(); ++i) shell.SendMsg(SendType::AddEnemyDown);
    EXPECT_FALSE(LevelInfo::Instance()->IsClear);
    const auto player = PlayerMgr::Instance()->Player->transform;
    const Vector3 chest = FindComponent<Chest>()->transform->position();
    player->position({chest.x, player->position().y, chest.z});
    host.RunFor(0.1);
    EXPECT_TRUE(LevelInfo::Instance()->IsClear);
    EXPECT_FALSE(FindComponent<Chest>());
}

TEST_F(StavimoTest, LevelGradeAndGoldOutliveTheAppAndBelongToThisGameAlone) {
    const auto storage = std::filesystem::temp_directory_path() / Format("stavimo-{}", getpid());
    auto restart = [&] {
        Stop();
        Start({.headless = true, .storage = storage, .frameSeconds = 1 / 60.});
        tq::StandInForMainGame();
    };
    restart();
    for (const char* other : {"LEVEL", "RonfeldoEnterLEVEL", "RonfeldoEnterGrade", "Gold"}) Preferences::SetInt(other, 77);
    {
        tq::NativeHost host("Stavimo", 2);
        host.RunFor(0.5);
        EXPECT_EQ(GradeMgr::Instance()->CurGrade(), 1);
        GradeMgr::Instance()->CurExp(250);
        EXPECT_EQ(GradeMgr::Instance()->CurExp(), 50);
        CurrencyMgr::Instance()->Gold(40);
    }
    restart();
    EXPECT_EQ(Preferences::GetInt("StavimoEnterLEVEL"), 2);
    for (const char* other : {"LEVEL", "RonfeldoEnterLEVEL", "RonfeldoEnterGrade", "Gold"}) EXPECT_EQ(Preferences::GetInt(other), 77);
    {
        tq::NativeHost host("Stavimo", 1);
        host.RunFor(0.5);
        EXPECT_EQ(GradeMgr::Instance()->CurGrade(), 2);
        EXPECT_EQ(CurrencyMgr::Instance()->Gold(), 40);
        LevelMgr::Instance()->Level(48);
        shell.SendMsg(SendType::LevelUp);
        EXPECT_EQ(Preferences::GetInt("StavimoEnterLEVEL"), 1);
    }
    Stop();
    std::filesystem::remove_all(storage);
}

TEST_F(StavimoTest, TheCameraSwingsByItsOwnClipAndFitsTheScreen) {
    tq::NativeHost host("Stavimo", 1);
    host.RunFor(0.5);
    auto& player = *PlayerMgr::Instance();
    const auto camera = player.cameraGO->transform;
    CameraMgr::Instance()->CameraAnim();
    host.RunFor(1);
    const Vector3 before = camera->position();
    player.Player->transform->Translate({1, 2, 3});
    host.RunFor(0.1);
    EXPECT_EQ(camera->position(), before + Vector3(1, 2, 3));

    for (auto [width, height, degrees] : {std::tuple(1536, 2048, 55.f), {1080, 1920, 60.f}, {1125, 2436, 70.f}}) {
        Screen::SetResolution(width, height);
        auto eye = CreateObject("Eye");
        eye->AddComponent<Camera>()->fieldOfView = 60;
        eye->AddComponent<CameraAdapt>();
        EXPECT_EQ(eye->GetComponent<Camera>()->fieldOfView, degrees);
        DestroyNow(eye);
    }
}

TEST_F(StavimoTest, ToolsForDesigners) {
    auto floor = CreateObject("Floor"), block = CreateObject("blockObj", floor->transform);
    block->tag = "block";
    block->transform->localPosition({1.4f, 0.3f, -2.6f});
    auto count = floor->AddComponent<blockCount>();
    count->block_count = 3;
    count->blockAdd();
    floor->AddComponent<GroundRank>()->Rank();
    ASSERT_EQ(floor->transform->childCount(), 4);
    EXPECT_EQ(floor->transform->child(3)->localPosition(), Vector3(1, 0.5f, -3));
    EXPECT_NEAR(std::remainder(floor->transform->child(3)->eulerAngles().y, 90), 0, 0.01f);

    const auto package = std::filesystem::temp_directory_path() / Format("stavimo-{}", getpid());
    std::filesystem::create_directory(package);
    App::packagePath(package.string());
    std::ofstream(package / "ai.txt") << "[Easy]\nspeed > 3\n\n[Hard] boss\r\n speed>7 > x";
    EXPECT_EQ(AIConfigurationReader::Load("ai.txt"),
              (AIConfigurationReader::Sections{{"Easy", {{"speed", "3"}}}, {"Hard", {{"speed", "7"}}}}));
    std::filesystem::remove_all(package);
    for (const char* damaged : {"speed > 3", "[Easy", "[Easy]\nspeed", "[Easy]\n[Easy]", "[Easy]\na>1\na>2"})
        EXPECT_THROW(AIConfigurationReader::BuildDic(damaged), Error) << damaged;
    EXPECT_THROW(AIConfigurationReader::Load("nowhere.txt"), Error);
    EXPECT_EQ(DemoEnter::GameDataDemo().gold, 0);
}
