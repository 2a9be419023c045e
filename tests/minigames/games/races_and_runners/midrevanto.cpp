// Whole roads to a win and a loss are in tests/touches/.
#include <filesystem>
#include <fstream>
#include <unistd.h>
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"
#include "minigames/games/races_and_runners/midrevanto/LevelData.h"
#include "minigames/games/races_and_runners/midrevanto/MiDrevantoEnter.h"
#include "minigames/games/races_and_runners/midrevanto/Pages.h"
#include "minigames/games/races_and_runners/midrevanto/Spawners.h"
#include "minigames/games/races_and_runners/midrevanto/Track.h"
#include "tests/minigames/games/GameTest.h"

using namespace MiDrevanto;

class MiDrevantoTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    std::vector<std::string> asked;

    // With `change`, the level's file is another.
    void Open(int level = 1, std::function<std::string(std::string)> change = {}) {
        host.emplace("MiDrevanto", level, tq::HostManners{.loader = [this, change](std::string path, Callback<void(Ref<Object>)> reply) {
                         asked.push_back(path);
                         tq::NativeHost::LoadAtOnce(path, [&](Ref<Object> asset) {
                             if (change && path.find("leveldata") != path.npos) {
                                 const auto other = New<TextAsset>();
                                 other->text = change(As<TextAsset>(asset)->text);
                                 asset = other;
                             }
                             reply(asset);
                         });
                     }});
        host->RunFor(0.1);
    }
    Ref<Monster> Meet(int heroLevel, int monsterLevel, int type, Vector3 at = {0, 0, 3.5f}) {
        static int index = 100;
        App::hero->mLevel(heroLevel);
        App::enemies->GetComponent<MonsterManager>()->GenMonster(monsterLevel, 5, type, at, ++index, false);
        const auto monster = App::enemies->children().Last()->GetComponent<Monster>();
        App::hero->OnTriggerEnter(monster->GetComponent<Collider>());
        return monster;
    }
    void Take(int prop) {
        static int index = 100;
        App::props->GetComponent<PropManager>()->GenProp(prop, {0, 0, 3.5f}, 5, {}, ++index, false);
        App::hero->OnTriggerEnter(App::props->children().Last()->GetComponent<Collider>());
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
};

// ---- levels --------------------------------------------------------------------------------------------------------------------

TEST_F(MiDrevantoTest, ADamagedLevelGivesOneErrorAndDoesNotStart) {
    const auto replace = [](const char* what, const char* with) {
        return [=](std::string text) {
            EXPECT_NE(text.find(what), text.npos) << what;
            return Replace(text, what, with);
        };
    };
    for (auto& [name, change] : std::initializer_list<std::pair<const char*, std::function<std::string(std::string)>>>{
             {"cut", [](std::string text) { return text.substr(0, text.size() / 2); }},
             {"empty", [](std::string) { return ""; }},
             {"lists of unequal length", replace("\"lenList\": [9, ", "\"lenList\": [")},
             {"a segment of endless length", replace("\"lenList\": [9, ", "\"lenList\": [2000000000, ")},
             {"an unknown monster", replace("0, 0, 2, 2]", "0, 0, 2, 9]")},
             {"a boss without life", replace("\"bossLv\": 50", "\"bossLv\": 0")}}) {
        Open(1, change);
        EXPECT_EQ(host->entry->State(), tq::GAME_STATE::LOADING) << name;
        EXPECT_THAT(std::exchange(errors, {}), ElementsAre(testing::StartsWith("the data of level 0 can't be used: "))) << name;
    }
}

TEST_F(MiDrevantoTest, AMisspeltKeyIsToldWithItsPlace) {
    std::string told;
    const int listener = AddLogListener([&](LogLevel level, std::string_view text) { told += level == LogLevel::Warning ? text : ""; });
    Open(1, [](std::string text) { return Replace(text, "\"heroLv\"", "\"herolv\""); });
    RemoveLogListener(listener);
    EXPECT_THAT(told, testing::HasSubstr("leveldata0.json:2: MiDrevanto.GameData has no field herolv"));
}

TEST_F(MiDrevantoTest, ALevelIsReadOnceAndPlayedAgain) {
    Open(1, [](std::string text) { return Replace(text, "\"bossLv\": 50,", ""); });
    EXPECT_EQ(App::bossLife, 50);
    EXPECT_EQ(App::boss->Find("Level")->object->GetComponentInChildren<Text>(true)->text(), "50");
    const auto loaded = asked.size();
    host->Touches("0 tap 0.5 0.3");
    host->RunFor(2);
    host->entry->Pause();
    EXPECT_EQ(host->entry->State(), tq::GAME_STATE::PLAYING);
    for (int attempt = 1; attempt <= 2; ++attempt) {
        host->entry->Fail();
        host->entry->Fail();
        host->RunFor(0.1);
        EXPECT_EQ(host->results.count(), attempt);
        const float z = App::hero->pos().z;
        host->RunFor(0.5);
        EXPECT_EQ(App::hero->pos().z, z) << "he runs on though the host has ended the level";
        host->entry->Reset();
        EXPECT_EQ(host->entry->State(), tq::GAME_STATE::PLAYING);
        EXPECT_EQ(App::hero->pos().z, 3.5f);
    }
    EXPECT_EQ(asked.size(), loaded);
}

TEST_F(MiDrevantoTest, TheLevelChoosesSceneAndBoss) {
    for (auto [level, scene, tapping] : {std::tuple{1, 0, false}, {6, 1, false}, {12, 2, true}, {15, 3, false}}) {
        Open(level);
        EXPECT_EQ(App::curSceneIdx, scene);
        EXPECT_EQ(App::QTE, tapping);
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ(App::bosses->GetComponent<BossManager>()->bosses[i]->active(), i == scene);
            EXPECT_EQ(Find(Format("Sky/{}", i)) != nullptr, i == scene);
        }
    }
}

// ---- the track -----------------------------------------------------------------------------------------------------------------

TEST_F(MiDrevantoTest, LandIsWhereAPlainModelSaysSo) {
    for (int round = 0; round < 3000; ++round) {
        // Whole numbers, so that points are often level with a corner.
        const auto whole = [](int from, int to) { return float(Random::Range(from, to)); };
        const List<float> corners{whole(-5, 0), whole(-5, 0), whole(1, 6),  whole(-5, 0),
                                  whole(1, 6),  whole(1, 6),  whole(-5, 0), whole(1, 6)};
        const float x = whole(-6, 7), z = whole(-6, 7);
        bool inside = false, onEdge = false;
        for (int i = 0; i < 8; i += 2) {
            const float ax = corners[i], az = corners[i + 1], bx = corners[(i + 2) % 8], bz = corners[(i + 3) % 8];
            onEdge |= (bx - ax) * (z - az) == (bz - az) * (x - ax) && (x - ax) * (x - bx) + (z - az) * (z - bz) <= 0;
            inside ^= (az > z) != (bz > z) && x < ax + (z - az) * (bx - ax) / (bz - az);
        }
        if (onEdge) continue;
        EXPECT_EQ(App::ContainsPoint(Polygon(corners, 0, 0, 0), x, z), inside) << testing::PrintToString(corners) << " " << x << " " << z;
    }
    const Polygon square({0, 0, 4, 0, 4, 4, 0, 4}, 0, 0, 0);
    for (auto [x, z, inside] :
         {std::tuple{0.f, 0.f, false}, {4.f, 4.f, false}, {2.f, 0.f, true}, {2.f, 4.f, true}, {0.f, 2.f, false}, {4.f, 2.f, false}})
        EXPECT_EQ(App::ContainsPoint(square, x, z), inside) << x << " " << z;
}

TEST_F(MiDrevantoTest, SegmentsFollowEachOther) {
    Open();
    App::polygons.clear();
    const auto ground = App::ground;
    ground->lenList = {2, 3, 1, 1, 2};
    ground->trackTypeList = {Road, LeftHalf, LeftWall, Beam, LeftBend};
    ground->posList = {{}, {}, {}, {1, 0, 40}, {}};
    ground->scaleList = List<Vector3>(5);
    ground->Init();
    for (auto [x, z, type, left] : {std::tuple{0.f, 5.f, 0, -2.25f},
                                    {-2.f, 15.f, 1, -10.f},
                                    {2.f, 15.f, -1, 0.f},
                                    {-3.f, 27.f, -1, 0.f},
                                    {1.3f, 42.f, 7, 0.8f},
                                    {-5.f, 54.f, 5, -10.f},
                                    {0.f, 140.f, 0, -2.45f}}) {
        const auto land = App::OverLand(x, z);
        EXPECT_EQ(land.type, type) << x << " " << z;
        EXPECT_NEAR(land.leftBorder, left, 1e-4f) << x << " " << z;
    }
    EXPECT_EQ(ground->GetPlatFormIndex(12.5f), 2);
    EXPECT_EQ(ground->GetPlatFormIndex(100), -1);
}

// ---- what he runs into ---------------------------------------------------------------------------------------------------------

TEST_F(MiDrevantoTest, TheStrongerOneWins) {
    struct Row {
        const char* name;
        int power;  // a prop taken before, or none
        int hero, monster, type;
        int after;
        bool out;
    };
    for (auto& [name, power, level, monster, type, after, out] :
         {Row{"equal", -1, 12, 12, Small, 17, false}, Row{"weaker", -1, 12, 13, Small, 2, false},
          Row{"nothing left", -1, 7, 13, Small, 0, true}, Row{"the last ones", -1, 50, 51, SmallFinal, 40, true},
          Row{"a sabre doubles", SaberPower, 25, 50, Small, 30, false}, Row{"and no more", SaberPower, 25, 51, Small, 15, false},
          Row{"lightning too", LightningPower, 25, 50, Middle, 30, false}, Row{"a shield beats all", ShieldPower, 1, 99, Small, 6, false},
          Row{"so does a charge", CrushPower, 1, 99, MiddleFinal, 6, false}}) {
        SCOPED_TRACE(name);
        Open();
        if (power >= 0) Take(power);
        const auto met = Meet(level, monster, type);
        EXPECT_EQ(App::hero->mLevel(), after);
        EXPECT_EQ(App::hero->flying, out);
        EXPECT_EQ(met->enable(), after < level);
        EXPECT_FALSE(App::hero->_enableShield);
        if (!out) continue;
        host->RunFor(0.1);
        EXPECT_FALSE(App::hero->levelTxt->object->active()) << "his level counts on, and shows";
    }
}

TEST_F(MiDrevantoTest, AnObstacleHurtsOnce) {
    for (auto [level, after] : {std::pair{12, 2}, {7, 0}}) {
        Open();
        App::hero->mLevel(level);
        App::obstacles->GetComponent<ObstacleManager>()->GenObstacle(0, {0, 0, 3.5f}, 0, false);
        const auto spikes = App::obstacles->object->GetComponentInChildren<Obstacle>();
        for (int i = 0; i < 2; ++i) App::hero->OnTriggerEnter(spikes->GetComponent<Collider>());
        EXPECT_EQ(App::hero->mLevel(), after);
        EXPECT_EQ(App::hero->flying, after == 0);
    }
}

TEST_F(MiDrevantoTest, AChargeCountsEachMonsterOnce) {
    Open();
    Take(CrushPower);
    const auto charge = App::hero->crush->GetComponent<Crush>();
    const auto touched = Meet(10, 90, Small);
    App::enemies->GetComponent<MonsterManager>()->GenMonster(90, 7, Small, {1, 0, 5}, 900, false);
    charge->list = {touched, App::enemies->Find("900")->GetComponent<Monster>()};
    charge->CrushAll();
    EXPECT_EQ(App::hero->mLevel(), 10 + 5 + 7);
}

TEST_F(MiDrevantoTest, ArmourAndPraiseComeWithTheLevel) {
    Open();
    const auto hero = App::hero;
    for (auto [before, level, stage, praise] :
         {std::tuple{95, 105, 1, "great"}, {105, 109, 1, ""}, {190, 210, 2, "perfect"}, {250, 420, 2, "fantastic"}}) {
        Info()->currentEvaluation = "";
        hero->_oldMLevel = before;
        hero->mLevel(level);
        hero->RefreshEquips(false);
        EXPECT_EQ(hero->equipLevel, stage);
        EXPECT_EQ(hero->equips[0]->activeSelf(), true);
        EXPECT_EQ(hero->equips[3]->activeSelf(), stage == 2);
        EXPECT_EQ(Info()->currentEvaluation, praise);
    }
}

// ---- steering ------------------------------------------------------------------------------------------------------------------

TEST_F(MiDrevantoTest, AThumbTakesOverUnlessItWasPutOnAButton) {
    for (bool onButton : {true, false}) {
        Open();
        App::ui->Show("start");
        host->Touches(
            Format("0.1 drag 0.5 0.2 to 0.55 0.2 in 0.2 hold 0.2\n"
                   "0.2 second drag {} hold 0.6 to 0.1 0.7 in 0.2",
                   onButton ? "Start" : "0.5 0.7"));
        host->RunFor(0.7);
        const float before = App::hero->pos().x;
        EXPECT_GT(before, 0);
        host->RunFor(0.8);  // until all are lifted
        EXPECT_EQ(App::hero->pos().x == before, onButton);
    }
}

TEST_F(MiDrevantoTest, AThumbThatStaysStartsNoSecondRun) {
    Open();
    host->Touches("0.1 drag 0.5 0.2 hold 3");
    host->RunFor(1);
    const float before = App::hero->pos().z;
    host->entry->Reset();
    const float start = App::hero->pos().z;
    host->RunFor(1);
    EXPECT_LT(start, before);
    EXPECT_EQ(App::hero->pos().z, start);
}

// ---- the boss ------------------------------------------------------------------------------------------------------------------

TEST_F(MiDrevantoTest, WhoCrossedTheLineHasWonWhateverTheBossDoes) {
    for (int taps : {0, 1, 5}) {
        Open(12);
        App::hero->mLevel(12);
        App::bossLife = 50;
        Boss()->mLevel(50);
        App::hero->pos({0, 0, 139});
        host->RunFor(7);
        ASSERT_TRUE(App::hero->fighting);
        for (int i = 0; i < taps; ++i) App::hero->HitBoss();
        EXPECT_EQ(App::bossLife, std::max(0, 50 - 12 * taps));
        host->RunFor(12);
        EXPECT_EQ(App::hero->currentAnimator, taps == 5 ? 7 : 12);  // cheers, or was knocked out
        EXPECT_THAT(host->results, ElementsAre(Won));
    }
}

// ---- what the game itself never opens ------------------------------------------------------------------------------------------

TEST_F(MiDrevantoTest, TheOtherPagesWork) {
    Open();
    App::winMark = true;
    App::ui->Show("result");
    const auto result = App::ui->transform->Find("result")->GetComponent<ResultPage>();
    EXPECT_TRUE(result->winTitle->active() && result->nextBtn->object->active() && !result->defeatTitle->active());
    EXPECT_THAT(App::passLv, ElementsAre(0));
    App::ui->Hide("result");
    App::ui->Show("level");
    const auto list = App::ui->transform->Find("level")->GetComponent<LevelPage>();
    EXPECT_EQ(list->layout->childCount(), 80);
    EXPECT_TRUE(list->layout->Find("0/Pass")->object->active());
    EXPECT_TRUE(list->layout->Find("3/Boss")->object->active() && !list->layout->Find("4/Boss")->object->active());
    App::hero->mLevel(99);
    list->layout->Find("7")->GetComponent<Button>()->onClick();
    EXPECT_EQ(App::hero->mLevel(), 1);  // the level stands anew
    App::hitEffects->GetComponent<HitEffectManager>()->GenAttack1Effect({});
    App::terrains->GetComponent<TerrainManager>()->RefreshTerrain();
}

TEST_F(MiDrevantoTest, TheLevelEditorReadsAFileOfTheDevice) {
    Open();
    const auto home = std::filesystem::current_path(), device = std::filesystem::temp_directory_path() / Format("midrevanto-{}", getpid());
    std::filesystem::create_directories(device / "gameData");
    std::filesystem::current_path(device);
    std::ofstream("gameData/levelData3.json")
        << R"({"heroLv": 7, "bossLv": 30, "groundData": {"lenList": [4], "trackTypeList": [0], "posList": [{"x": 0, "y": 0, "z": 0}]}})"
        << "\nmore";
    App::boss->Find("Level")->object->AddComponent<TextMesh>();
    App::main->AddComponent<LevelData1>()->LoadLevelData(3);
    std::filesystem::current_path(home);
    std::filesystem::remove_all(device);
    EXPECT_EQ(App::heroLv, 7);
    EXPECT_EQ(App::bossLife, 30);
    EXPECT_THAT(App::ground->lenList, ElementsAre(4));
    EXPECT_EQ(App::boss->Find("Level")->GetComponent<TextMesh>()->text, "30");
}
