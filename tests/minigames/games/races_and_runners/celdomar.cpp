// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/races_and_runners/celdomar/Player.h"
#include "minigames/games/races_and_runners/celdomar/Props.h"
#include "minigames/games/races_and_runners/celdomar/Views.h"
#include "tests/minigames/games/GameTest.h"

using namespace Celdomar;

class CeldomarTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    Ref<LevelEnter> level;
    Ref<Player> player;

    void SetUp() override {
        GameTest::SetUp();
        host.emplace("Celdomar", 1);
        host->RunFor(0.2);
        level = CeldomarEnter::Instance()->curLevelEnter();
        player = FindComponent<Player>();
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    void Start() {
        host->Touches(Format("{} tap 0.5 0.3", host->time()));
        host->RunFor(0.2);
    }
    void RunInto(Ref<Component> prop) {
        const Vector3 p = prop->transform->position();
        player->GetComponent<RigidBody>()->position({p.x, 0.1f, p.z - 1});
    }
};

TEST_F(CeldomarTest, AResetDropsWhatAPropHadBegunAndOpensTheFoamAgain) {
    auto foam = level->GetComponentInChildren<FoamDoor>();
    const int start = player->curHp;
    for (bool again : {false, true}) {
        Start();
        RunInto(foam);
        host->RunFor(1);
        EXPECT_TRUE(player->isFoam && player->curHp == start) << again;
        host->entry->Reset();
        host->RunFor(2);
        EXPECT_TRUE(!player->isFoam && player->curHp == start) << again;
        EXPECT_EQ(player->transform->position(), player->InitPosition);
    }
    EXPECT_THAT(host->results, IsEmpty());
}

TEST_F(CeldomarTest, ASecondFoamGateTakesOverFromTheFirst) {
    const int start = player->curHp;
    Start();
    for (int i = 0; i < 2; ++i) {
        player->OnAddHp_FoamDoor(10, level->GetComponentInChildren<FoamDoor>());
        host->RunFor(1);
    }
    EXPECT_EQ(player->curHp, start);
    host->RunFor(0.6);
    EXPECT_TRUE(!player->isFoam && player->curHp == start + 10);
}

TEST_F(CeldomarTest, ARunThatTheHostEndsStopsAtOnceAndIsToldOnce) {
    Start();
    host->entry->Fail();
    host->entry->Fail();
    const Vector3 stopped = player->transform->position();
    host->RunFor(1);
    EXPECT_THAT(host->results, ElementsAre(Lost));
    EXPECT_EQ(player->transform->position(), stopped);
}

TEST_F(CeldomarTest, TheDeadStayDead) {
    Start();
    player->OnHitMan(1000, nullptr);  // counts a second later
    player->OnAddHp(-1000, -1);
    RunInto(level->GetComponentInChildren<FoamDoor>());
    host->RunFor(3);
    EXPECT_TRUE(player->isDead && !player->isFoam && player->curHp < 0);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}

TEST_F(CeldomarTest, ChangesThatFollowQuicklyAddUp) {
    auto tips = level->mHpTipMgr;
    auto shown = [&](Ref<HpTip> tip) { return tip->text->text(); };
    host->RunFor(0.5);
    tips->showTipNormal(player->transform, -10);
    host->RunFor(0.3);
    tips->showTipNormal(player->transform, -10);
    EXPECT_EQ(shown(tips->minusHpTip), "-20");
    tips->showTipReseating(player->transform, 10, 1.2f);
    host->RunFor(2);
    EXPECT_EQ(shown(tips->addHpTip), "+10");
    host->RunFor(0.5);
    tips->showTipNormal(player->transform, 5);
    EXPECT_EQ(shown(tips->addHpTip), "+5");
}

TEST_F(CeldomarTest, TheAuthorsToolsBringPiecesIntoOrder) {
    auto build = [](const char* json) { return Instantiate(ParseTemplate(json, "test")); };
    auto track = build(R"({"Celdomar.TerrainFormat": {}, "children": [
        {"name": "terrain_a", "at": [1, 0, 0], "children": [{"name": "SP"}, {"name": "EP", "at": [0, 0, 5]}]}, {"name": "tree"},
        {"name": "terrain_b", "turn": [0, 90, 0], "children": [{"name": "SP", "at": [0, 0, -2]}, {"name": "EP"}]}]})");
    track->GetComponent<TerrainFormat>()->onFormat();
    EXPECT_EQ(track->transform->child(2)->position(), Vector3(3, 0, 5));

    auto lane = build(R"({"BoxCollider": {}, "Celdomar.JiaoBuPart": {"maoRoot": "@Hairs", "mMode": "Minus"}, "children": [
        {"name": "Hairs", "children": [{"name": "c", "at": [0, 0, 3]}, {"name": "a", "at": [0, 0, 1]}, {"name": "b", "at": [0, 0, 2]}]}]})")
                    ->GetComponent<JiaoBuPart>();
    lane->onFormat();
    lane->ReSet();
    lane->onFreshMao({0, 0, 2.5f});
    EXPECT_EQ(lane->maoList[2]->name(), "c");
    EXPECT_TRUE(!lane->maoList[1]->activeSelf() && lane->maoList[2]->activeSelf());
    DestroyNow(track);
    DestroyNow(lane->object);
}

TEST_F(CeldomarTest, TheFingerThatTookHerToTheEdgeBringsHerBack) {
    host->Touches("0.5 drag 0.2 0.3 to 1 0.3 hold 0.5 to 0.2 0.3");
    host->RunFor(1.5);
    EXPECT_LT(player->transform->position().x, 0);
}
