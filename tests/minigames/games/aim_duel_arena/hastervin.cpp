// Whole duels are in tests/touches/.
#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"
#include "minigames/games/aim_duel_arena/hastervin/TouchControl.h"
#include "tests/minigames/games/GameTest.h"

using namespace Hastervin;

class HastervinTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    Ref<HastervinLevelEnter> Open(int level) {
        host.emplace("Hastervin", level);
        host->RunFor(3);  // past the introduction
        return Root();
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
};

TEST_F(HastervinTest, AHitCostsByPlaceAndWeapon) {
    auto root = Open(9);  // an attack of 40 against a health of 50
    const struct {
        const char* tag;
        WeaponType weapon;
        bool blast;
        float left;
        const char* shown;
    } hits[] = {
        {HitBody, WeaponType::Bow, false, 20, "20/50"},     {HitHead, WeaponType::Bow, false, 5, "5/50"},
        {HitLegs, WeaponType::Javelin, false, 10, "10/50"}, {HitHead, WeaponType::Javelin, false, 0, "0/50"},
        {HitBody, WeaponType::Bomb, false, 0, "0/50"},      {"", WeaponType::Bomb, true, 0, "0/50"},
    };
    for (auto& hit : hits) {
        root->enemyHp = 50;
        root->lastTrans = nullptr;
        root->SetBlood(hit.tag, hit.weapon, TriggerType::Enemy, hit.blast);
        EXPECT_FLOAT_EQ(root->enemyHp, hit.left);
        EXPECT_EQ(root->enemyHpImg->transform->parent()->GetComponentInChildren<Text>()->text(), hit.shown);
        EXPECT_EQ(bool(root->lastTrans), hit.left == 0);
    }
    root->SetBlood(HitHead, WeaponType::Bomb, TriggerType::Player, false);
    EXPECT_EQ(root->playerHp, 50) << "the duel is over but for the final blow";
}

// The first one makes the enemy fall, and what falls is solid.
TEST_F(HastervinTest, EachOfThreeArrowsCounts) {
    auto root = Open(1);
    root->enemyHp = root->enemyMaxHp = 1000;
    auto finger = FindComponent<TouchControl>();
    finger->ExactShoot();
    finger->_player->SetRotate(60, {0, 0}, {-1, -0.5f});
    finger->_player->AddForce(finger->exactVel);
    host->RunFor(2);
    EXPECT_LE(root->enemyHp, 1000 - 3 * 22.5f);
    EXPECT_EQ(root->enemy->GetComponentsInChildren<Weapon>().count(), 3);
}

// An arrow that comes back to its archer must not come to rest on him.
TEST_F(HastervinTest, AShotStraightUpOrDownEndsTheTurn) {
    for (float up : {-30.f, 40.f}) {
        auto root = Open(1);
        auto player = root->player->GetComponent<Player>();
        player->SetRotate(up < 0 ? 180 : 0, {0, 0}, {0, -up});
        player->AddForce({0, up});
        for (int i = 0; i < 65 && root->state == Turn::WEAPON; ++i) host->RunFor(0.1);
        EXPECT_EQ(root->state, Turn::ENEMY);
        host->Close();
    }
}

TEST_F(HastervinTest, AfterADeadlyBlastTheOtherSideHasTheFinalBlow) {
    for (bool own : {false, true}) {
        auto root = Open(4);
        root->playerHp = root->enemyHp = 1;
        auto victim = own ? root->player : root->enemy;
        root->BombForce(victim->position() + Vector3(2.1f, 0, 0), TriggerType::Player);
        EXPECT_FALSE(root->lastTrans) << "too far away";
        root->BombForce(victim->position() + Vector3(1.9f, 0, 0), TriggerType::Player);
        EXPECT_EQ(root->lastTrans, victim);
        host->RunFor(2.1);
        EXPECT_EQ(root->state, own ? Turn::ENEMY : Turn::PLAYER);
        EXPECT_THAT(host->results, IsEmpty());
        host->Close();
    }
}

TEST_F(HastervinTest, TheAimHasAPoseAndALabelForEachAngle) {
    Open(9);
    auto finger = FindComponent<TouchControl>();
    const struct {
        Vector2 end;  // from 0, 0
        uint32_t frame;
        const char* angle;
        float facing;
    } aims[] = {{{-1, -1}, 5, "45°", 1},    {{-2, 0.5f}, 21, "-14°", 1}, {{-2, 0}, 0, "0°", 1},
                {{-2, 0.01f}, 20, "0°", 1}, {{0, -1}, 10, "90°", 1},     {{1, -1}, 5, "135°", -1}};
    for (auto& aim : aims) {
        const float angle = Vector2::Angle(Vector2::up, -aim.end);
        finger->_player->SetRotate(angle, {}, aim.end);
        finger->_parabola->CalculateAngle(angle, {}, aim.end, 36);
        EXPECT_EQ(finger->_player->frame, aim.frame);
        EXPECT_EQ(finger->_player->dragons->transform->localScale().x, aim.facing);
        EXPECT_EQ(finger->_parabola->angleText->text, aim.angle);
    }
}

TEST_F(HastervinTest, TheShotGoesWhereTheFingerDrawsAndCanBeCalledOff) {
    auto root = Open(9);
    auto finger = FindComponent<TouchControl>();
    host->Touches(Format("{} drag 0.6 0.2 by -0.3 0 in 0.3 hold 0.5 to 0.6 0.2 in 0.3 hold 0.2", host->time() + 0.5));
    host->RunFor(1.1);
    EXPECT_EQ(finger->_parabola->angleText->text, "0°");
    host->RunFor(1.5);
    EXPECT_EQ(root->state, Turn::PLAYER);
}

TEST_F(HastervinTest, TheViewWidensWithThePowerAndNarrowsAfterTheTurn) {
    auto root = Open(9);
    auto camera = FixedFollowCamera::Ins();
    for (int turn = 0; turn < 2; ++turn) {
        camera->SetView(100);
        host->RunFor(0.1);
        EXPECT_EQ(camera->cameras->fieldOfView, 80);
        camera->SetTarget(root->player, 0, true);
        host->RunFor(0.3);
        EXPECT_EQ(camera->cameras->fieldOfView, 60);
    }
}

TEST_F(HastervinTest, AGivenUpDuelIsNotJudged) {
    auto root = Open(4);
    root->enemyHp = 1;
    root->BombForce(root->enemy->position(), TriggerType::Player);
    host->entry->Fail();
    host->RunFor(8);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}

TEST_F(HastervinTest, TheTableHasFortyEightLevels) {
    auto& levels = GameData::levelData;
    ASSERT_EQ(levels.count(), 48);
    for (auto& l : levels) EXPECT_EQ(l.playerHp, l.enemyHp);
    auto& ninth = levels[8];
    EXPECT_THAT((std::array{ninth.playerHp, ninth.playerAtk, ninth.enemyAtk, float(ninth.exactPro)}), ElementsAre(50, 40, 15, 60));
    auto& last = levels[47];
    EXPECT_THAT((std::array{float(last.levelId), last.playerHp, last.playerAtk, last.enemyAtk, float(last.exactPro)}),
                ElementsAre(48, 150, 45, 45, 70));
}
