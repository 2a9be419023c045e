// Whole levels are in tests/touches/.
#include "minigames/games/aim_duel_arena/ambrosk/AmbroskEnter.h"
#include "minigames/games/aim_duel_arena/ambrosk/EnemyBehaviour.h"
#include "minigames/games/aim_duel_arena/ambrosk/ImgClick.h"
#include "minigames/games/aim_duel_arena/ambrosk/UIPanel.h"
#include "tests/minigames/games/GameTest.h"

using namespace Ambrosk;

class AmbroskTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    GameMgr& game() { return *GameMgr::Instance(); }

    void Play(int level) {
        host.emplace("Ambrosk", level);
        host->RunFor(0.1);
    }
    static Ref<RagdollPart> PartOf(Ref<Thrower> fighter, const std::string& name) {
        for (auto& part : fighter->GetComponentsInChildren<RagdollPart>())
            if (part->name() == name) return part;
        return nullptr;
    }
    void Hit(Ref<Thrower> fighter, const std::string& part) { PartOf(fighter, part)->OnDamage({}, {}, nullptr, nullptr, {}); }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
};

TEST_F(AmbroskTest, ItIsFirstSeenWithItsTexts) {
    Callback<void()> bringTexts;
    host.emplace("Ambrosk", 1, tq::HostManners{.loader = [&](std::string path, Callback<void(Ref<Object>)> reply) {
                     if (path.ends_with("lang.csv")) bringTexts = [=] { tq::NativeHost::LoadAtOnce(path, reply); };
                     else tq::NativeHost::LoadAtOnce(path, reply);
                 }});
    host->RunFor(1);
    EXPECT_FALSE(tq::MiniGames::LevelIsSeen());
    bringTexts();
    host->RunFor(1);
    EXPECT_TRUE(tq::MiniGames::LevelIsSeen());
}

TEST_F(AmbroskTest, ThreeJavelinsThenAReload) {
    Play(4);
    auto player = game().mPlayer;
    player->SetViewAngle2(40, 12, false);
    EXPECT_EQ(player->_lastViewAngle, 55);
    player->SetViewAngle2(10, 12, true);
    EXPECT_EQ(player->_lastViewAngle, 160);
    player->SetViewAngle2(55, 12, false);
    player->Throw();
    host->RunFor(0.1);
    player->Throw();  // hurries, and a second one follows by itself
    EXPECT_EQ(player->_animator->speed, Const::THROW_ANIM_SPEED);
    host->RunFor(0.4);
    EXPECT_EQ(player->_javelinNum, 1);
    EXPECT_EQ(player->_animator->speed, 1);
    host->RunFor(0.6);
    player->Throw();
    host->RunFor(0.7);
    EXPECT_TRUE(player->_throwCD);
    EXPECT_GT(UIPanel::Instance->mPro1->mCanvasGroup->alpha, 0);
    player->Throw();
    host->RunFor(2.7);
    EXPECT_EQ(player->_javelinNum, 0);
    host->RunFor(0.4);
    EXPECT_EQ(player->_javelinNum, 3);
    EXPECT_TRUE(player->ReadyToThrow());
    EXPECT_EQ(UIPanel::Instance->mPro1->mCanvasGroup->alpha, 0);
}

TEST_F(AmbroskTest, ATowerThatFallsWhileTheMatchWaitsDecidesItAtTheNextTouch) {
    Play(1);
    host->RunFor(2);
    EXPECT_EQ(UIPanel::Instance->mRemainTime, 45);
    Hit(game().mEnemy, "head");
    Hit(game().mEnemy, "Chest");
    host->RunFor(0.5);
    EXPECT_THAT(host->results, IsEmpty());
    EXPECT_FALSE(game().mEnemy->_alive);
    host->Touches("0 tap 0.5 0.3");
    host->RunFor(0.5);
    EXPECT_THAT(host->results, ElementsAre(Won));
}

TEST_F(AmbroskTest, WhenTheTimeIsUpEqualPointsLose) {
    for (auto [hits, result] : {std::pair(0, Lost), {1, Won}}) {
        Play(4);
        for (auto& thinking : FindAllComponents<EnemyBehaviour>()) thinking->enabled(false);
        UIPanel::Instance->ResetHp(game().mEnemy->tower->_lastHp = 200, false);
        if (hits) Hit(game().mEnemy, "Hips");
        UIPanel::Instance->mRemainTime = 1;
        host->RunFor(1.2);
        EXPECT_THAT(host->results, ElementsAre(result));
        EXPECT_EQ(game().mPlayer->_alive, hits > 0);
        host.reset();
    }
}

TEST_F(AmbroskTest, TheMouseOnlyPulls) {
    Play(4);
    auto mouse = CreateObject("Mouse")->AddComponent<ClickController>();
    mouse->object->transform->SetParent(host->entry->gameObj->transform);
    mouse->lineRenderer = mouse->object->AddComponent<LineRenderer>();
    mouse->_curThrower = game().mPlayer;
    host->Touches("0.1 drag 0.2 0.05 by 0.1 0 in 0.2 hold 1");
    host->RunFor(0.8);
    EXPECT_GT(mouse->mPower, 1);
    EXPECT_NEAR(mouse->mAngle, -90, 1);
    EXPECT_EQ(mouse->lineRenderer->positionCount(), 2);
    host->RunFor(1);
    EXPECT_EQ(mouse->mPower, 0);
    EXPECT_EQ(mouse->lineRenderer->positionCount(), 0);
    auto corners = ResBehaviour::Instance->GetWorldPos();
    EXPECT_NEAR(corners[3].y - corners[0].y, 2 * 6.14f, 0.01f);
}

TEST_F(AmbroskTest, ASecondFingerLeavesThePullAlone) {
    Play(4);
    host->Touches("0.2 drag 0.3 0.3 by 0.2 0 in 0.2 hold 1\n0.5 second drag 0.7 0.5 by 0.1 0.1 in 0.2");
    host->RunFor(1);
    EXPECT_EQ(game().mPlayer->_javelinNum, 3);
    EXPECT_NEAR(game().mPlayer->_lastViewAngle, 108, 1);
    host->RunFor(1);
    EXPECT_EQ(game().mPlayer->_javelinNum, 2);
}

TEST_F(AmbroskTest, WhatOnlyOtherTemplatesUse) {
    Play(4);
    auto player = game().mPlayer;
    player->startP = CreateObject("Start", host->entry->gameObj->transform)->transform;
    player->startP->position({0, 3, 0});
    player->lineRenderer = player->object->AddComponent<LineRenderer>();
    player->Start();
    EXPECT_EQ(player->lineRenderer->positionCount(), 31);
    player->HidePreviewLine();
    EXPECT_FALSE(player->lineRenderer->enabled());
    player->ShowPreviewLine();
    EXPECT_TRUE(player->lineRenderer->enabled());

    auto javelin = player->JavelinToThrow();
    player->SetViewAngle2(108, 12, false);  // level
    player->Throw();
    host->RunFor(0.3);
    EXPECT_NEAR(javelin->transform->position().y, 3, 0.1);
    EXPECT_THROW(SpriteFactoryService::Instance()->Get("1"), Error);
}

// ---- the map ---------------------------------------------------------------------------------------------------------------------

TEST(AmbroskMap, HoldsWhatAPlainMapHolds) {
    SerializableDictionary<int, int> map;
    std::map<int, int> plain;
    uint32_t chance = 7;
    for (int i = 0; i < 3000; ++i) {
        chance = chance * 1664525 + 1013904223;
        const int key = int(chance >> 16) % 300;
        if (chance & 0x8000) {
            EXPECT_EQ(map.Remove(key), plain.erase(key) > 0);
        } else {
            map.Set(key, i);
            plain[key] = i;
        }
    }
    EXPECT_EQ(map.Count(), int(plain.size()));
    EXPECT_EQ(map.AsDictionary(), plain);
}

TEST(AmbroskMap, GrowsByPrimesAndFillsTheLastGap) {
    SerializableDictionary<std::string, int> map;
    std::set<int> sizes;
    for (int i = 0; i < 200; ++i) {
        map.Add(std::to_string(i), i);
        sizes.insert(map._Keys.count());
    }
    EXPECT_THAT(sizes, ElementsAre(3, 7, 17, 37, 89, 197, 431));
    EXPECT_EQ(PrimeHelper::Primes().Last(), 7199369);

    map.Remove("5");
    map.Remove("2");
    map.Add("new", -1);
    EXPECT_EQ(map.Keys()[2], "new");
    EXPECT_TRUE(map.Remove(std::pair("new", 0)));
    EXPECT_FALSE(map.Contains(std::pair("7", 0)));
    auto message = [](auto f) {
        try {
            f();
        } catch (const Error& e) {
            return std::string(e.what());
        }
        return std::string();
    };
    List<std::pair<std::string, int>> array(3);
    EXPECT_EQ(message([&] { map.Add("7", 1); }), "Key already exists: 7");
    EXPECT_EQ(message([&] { map.Get("none"); }), "none");
    EXPECT_EQ(message([&] { map.CopyTo(array, 4); }), "index = 4 array.Length = 3");
    EXPECT_THAT(message([&] { map.CopyTo(array, 0); }), testing::HasSubstr("in the dictionary (198) is greater"));
}
