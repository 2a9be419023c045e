// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/aim_and_shoot/ricochet/Bullet.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/twin/ArdenvoMatchmanEnter.h"
#include "tests/minigames/games/GameTest.h"

// In level 1 the shooter stands at (-2, 0), the enemy at (2, 0).
struct RicochetTest : GameTest {
    std::optional<tq::NativeHost> host;

    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    void Open(const std::string& game, int number = 1) {
        host.emplace(game, number);
        RunFor(0.2);
    }
    Ref<Pemoski::LevelGameController> level() const { return host->entry->gameObj->GetComponent<Pemoski::LevelGameController>(); }
    Ref<Pemoski::StruckObject> enemy() const { return level()->transform->Find("Enemy")->GetComponent<Pemoski::StruckObject>(); }
    Ref<Pemoski::StruckObject> Put(const std::string& thing, Vector2 at) const {
        auto made = Instantiate(Load<Template>("dezororevo/pemoski/prefab/" + thing + ".prefab"), at, {}, level()->transform);
        return made->GetComponent<Pemoski::StruckObject>();
    }
    void Shoot(Vector2 at) const {
        level()->player->shootTimer = 0;
        Vector2 pixel = level()->mainCamera->WorldToScreenPoint(at);
        Input::FeedTouch(0, TouchPhase::Began, pixel);
        RunFor(0.05);
        Input::FeedTouch(0, TouchPhase::Ended, pixel);
        RunFor(0.4);
    }
};

TEST_F(RicochetTest, EachLevelTakesItsOwnRowOfTheTable) {
    for (auto game : {"Pemoski", "ArdenvoMatchman"})
        for (int number : tq::MiniGames::Levels(game)) {
            Open(game, number);
            auto& row = level()->gaming->table()->CSVDataList[number - 1];
            EXPECT_EQ(level()->levelID, number);
            EXPECT_EQ(row.LevelID, number);
            EXPECT_EQ(level()->player->bulletIconList.count(), row.BulletCount);
            EXPECT_EQ(level()->levelText->text(), game[0] == 'P' ? Format("Level {}", number) : Format("第{}关", number));
            EXPECT_EQ(Time::targetFrameRate() == 60, game[0] == 'P');
            RunFor(10);
            EXPECT_THAT(host->messages, IsEmpty()) << game << " " << number << " ends by itself";
        }
}

TEST_F(RicochetTest, TablesKeepTheirRowsWhateverTheyHold) {
    auto table = New<Pemoski::CSVDataLoader>();
    auto text = New<TextAsset>();
    text->text = "BulletCount,Name,levelid,BulletReflectCount\r\n 4 ,x,9,+7\r\n5\r\nno,x,9,1\r\n6,x,9,1";
    table->LoadCSVData(text);
    ASSERT_EQ(table->CSVDataList.size(), 3u);  // the last line has no end
    EXPECT_EQ(table->CSVDataList[0].BulletCount, 4);
    EXPECT_EQ(table->CSVDataList[0].BulletReflectCount, 7);
    EXPECT_EQ(table->CSVDataList[0].LevelID, 0);
    EXPECT_EQ(table->CSVDataList[1].BulletReflectCount, 0);
    EXPECT_EQ(table->CSVDataList[2].BulletCount, 0);
    EXPECT_EQ(std::exchange(errors, {}).size(), 3u);
}

TEST_F(RicochetTest, APauseStopsTheCooldown) {
    Open("Pemoski");
    auto player = level()->player;
    player->bulletReflectCount = 0;  // it would come back
    Shoot({0, 12});
    host->entry->Pause();
    RunFor(5);
    host->entry->Resume();
    host->Touches("0 0.7 0.25 down\n0.1 0.7 0.25 up");
    host->RunFor(1);
    EXPECT_EQ(player->bulletCount, 2);  // too early: nothing has left
    host->entry->Pause();
    host->entry->Reset();
    EXPECT_EQ(Time::timeScale(), 1);
    EXPECT_EQ(level()->player->bulletCount, 3);
    EXPECT_THAT(host->messages, IsEmpty());
}

TEST_F(RicochetTest, ALevelClosedAndOpenedInOneFrameCanBeWon) {
    host.emplace("Pemoski", 1);
    Open("Pemoski");
    Shoot({2, 1});
    RunFor(0.5);
    EXPECT_THAT(host->messages, ElementsAre(Won));
}

TEST_F(RicochetTest, BulletsStayInTheBoxInSlowFrames) {
    Open("Pemoski");
    level()->player->object->layer = enemy()->object->layer = 14;  // out of their way
    Time::Drive(0.1);
    List<Ref<Pemoski::Bullet>> bullets;
    for (int angle = 1; angle < 360; angle += 4) {
        auto bullet = Instantiate(level()->player->bulletPrefab, {0, 6, 0}, Quaternion::Euler(0, 0, float(angle)), level()->transform);
        bullets.Add(bullet->GetComponent<Pemoski::Bullet>());
        bullets.Last()->isShoot = true;
    }
    RunFor(3);
    for (auto& b : bullets) {
        Vector3 at = b->transform->position();
        EXPECT_TRUE(std::fabs(at.x) < 4.1f && std::fabs(at.y - 6) < 6.1f) << at.x << " " << at.y;
    }
}

TEST_F(RicochetTest, APressOnAButtonEndsTheGuideWithItsLine) {
    for (auto game : {"Pemoski", "ArdenvoMatchman"}) {
        Open(game);
        const auto line = level()->player->shootRay->object;
        EXPECT_TRUE(line->activeSelf()) << game;
        host->Touches("0 drag 0.09 0.94 to 0.4 0.6");
        host->RunFor(1);
        EXPECT_FALSE(line->activeSelf()) << game;
    }
}

TEST_F(RicochetTest, AShooterKilledInMidShotAimsNoMore) {
    Open("Pemoski");
    auto player = level()->player;
    player->shootAnimLength = 2;  // the bullet is back long before the animation ends
    Shoot({-3.6f, 1});
    RunFor(2);
    EXPECT_TRUE(player->isDead);
    EXPECT_FALSE(player->aimSolver->enabled());
}

TEST_F(RicochetTest, AFingerOnTheShooterAimsAwayFromHim) {
    Open("Pemoski");
    level()->player->bulletReflectCount = 0;  // it would come back
    Shoot({-1.7f, 1.6f});
    EXPECT_FALSE(level()->player->isDead);
}

TEST_F(RicochetTest, WoodBreaksAtTheSecondHitAndExplosivesSetEachOtherOff) {
    Open("Pemoski");
    auto wood = Put("wood", {-0.6f, 0.4f});
    wood->rigid2D->bodyType(BodyType2D::Static);
    for (float x : {0.55f, 1.3f}) Put("tnt", {x, 0.35f});
    Shoot({-0.6f, 0.4f});
    EXPECT_FALSE(wood->isDead);
    Shoot({-0.6f, 0.4f});
    EXPECT_TRUE(wood->isDead);
    EXPECT_EQ(level()->enemyCount, 1);
    Shoot({0.55f, 0.35f});
    EXPECT_EQ(level()->effectArea->childCount(), 3);  // splinters and two blasts
    EXPECT_EQ(level()->enemyCount, 0);                // it stood beside the second one
    EXPECT_TRUE(host->entry->winIsSure());
    RunFor(1);
    EXPECT_THAT(host->messages, ElementsAre(Won));
    RunFor(1);
    EXPECT_EQ(level()->effectArea->childCount(), 0);
}

TEST_F(RicochetTest, AWeightOnTheHeadKillsHoweverSlowItIs) {
    Open("Pemoski");
    Put("common/weight", {2, 2.25f});
    RunFor(0.3);
    EXPECT_TRUE(enemy()->isDead && !enemy()->isStun);
    Put("common/weight", {-2, 2.25f});
    RunFor(0.3);
    EXPECT_TRUE(level()->player->isDead);
    RunFor(1);
    EXPECT_THAT(host->messages, ElementsAre(Lost));
}

TEST_F(RicochetTest, WhatStillFallsAfterTheLastBulletComesTooLate) {
    Open("Pemoski");
    Put("common/weight", {2, 11});
    level()->DelayDetectGameResult(1);
    RunFor(1.1);
    EXPECT_THAT(host->messages, ElementsAre(Lost));
}

TEST_F(RicochetTest, ASecondStunKillsExceptInTheTwin) {
    for (std::string game : {"Pemoski", "ArdenvoMatchman"}) {
        Open(game);
        for (bool second : {false, true}) {
            enemy()->transform->position({2, 1.2f, 0});  // lands with about 5 units a second
            RunFor(1);
            EXPECT_TRUE(enemy()->isStun) << game;
            EXPECT_EQ(enemy()->isDead, second && game == "Pemoski") << game;
        }
    }
}

TEST_F(RicochetTest, TheTwinTellsEveryEndAndShowsTheHostsTexts) {
    ArdenvoMatchman::ArdenvoMatchmanEnter::Instance()->InitInfo("One", "Two", "Three");
    Open("ArdenvoMatchman");
    auto texts = level()->uiGame->object->AddComponent<ArdenvoMatchman::UIController>();
    host->entry->Fail();
    Shoot({2, 1});
    host->entry->Fail();
    EXPECT_THAT(host->messages, ElementsAre(Lost, Lost));
    EXPECT_EQ(level()->levelText->text() + level()->tipText->text() + texts->SpecialTip->text(), "OneTwoThree");
}

TEST_F(RicochetTest, APanelSlidesInAndOutAgainInAPause) {
    auto panel =
        Instantiate(ParseTemplate(R"({"at": [1, 2, 3], "Pemoski.TweenPosition": {"valueIn": [0, 100, 7], "z": false, "relative": true,
        "timeIn": 1, "timeOut": 1, "delayOut": 1, "triggerOutWhenInComplete": true, "disactiveWhenOut": true}})",
                                  "test"));
    Time::timeScale(0);
    panel->GetComponent<Pemoski::TweenPosition>()->In();
    RunFor(1.5);
    EXPECT_EQ(panel->transform->position(), Vector3(1, 102, 3));
    RunFor(2);
    EXPECT_EQ(panel->transform->position(), Vector3(1, 2, 3));
    EXPECT_FALSE(panel->active());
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
    ASSERT_EQ(all.size(), 12u);  // the shadow first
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
