// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/aim_duel_arena/varrusk/Effects.h"
#include "minigames/games/aim_duel_arena/varrusk/Enemy.h"
#include "minigames/games/aim_duel_arena/varrusk/GameData.h"
#include "minigames/games/aim_duel_arena/varrusk/LevelPieces.h"
#include "minigames/games/aim_duel_arena/varrusk/WeaponFire.h"
#include "tests/minigames/games/GameTest.h"

using namespace Varrusk;
using VarruskTest = GameTest;

TEST_F(VarruskTest, EachHitOfASlowMotionDoesMore) {
    struct {
        int gun;
        AttackPlace place;
        bool rage;
        int hits, least, most;
    } cases[] = {{1, AttackPlace::Body, false, 1, 20, 29},
                 {3, AttackPlace::Head, true, 3, 210, 229},
                 {5, AttackPlace::Body, false, 0, 70, 79},
                 {6, AttackPlace::Head, true, 3, 0, 0}};
    for (auto& c : cases)
        for (int i = 0; i < 50; ++i) {
            int damage = GameData::GetGunAtk(c.gun, int(c.place), c.rage, c.hits);
            EXPECT_TRUE(damage >= c.least && damage <= c.most) << damage;
        }
    EXPECT_EQ(GameData::levelData.count(), 48);
    EXPECT_EQ(GameData::levelData[23].TotalCount, 150);
}

TEST_F(VarruskTest, MagazinesLastUntilTheLastBullet) {
    tq::NativeHost host("Varrusk", 1);
    host.RunFor(1.5);
    auto root = Root();
    root->Gun->GetComponent<RigidBody>()->isKinematic(true);
    root->Gun->transform->position({0, 60, 0});  // far above everybody
    EXPECT_EQ(root->bulletCount->text(), "16/64");
    for (auto after : {"16/48", "16/32", "16/16", "16/0"}) {
        for (int i = 0; i < 17; ++i) EventMgr::ExecuteEvent("ClickFire");  // the last by another finger
        host.RunFor(1);
        EXPECT_EQ(root->bulletCount->text(), after);
    }
    EXPECT_TRUE(root->gunUI->Find("LowAmmo")->object->activeSelf());
    for (int i = 0; i < 16; ++i) EventMgr::ExecuteEvent("ClickFire");
    host.RunFor(2);
    EXPECT_THAT(host.messages, ElementsAre(Lost));
}

TEST_F(VarruskTest, ATrapBreaksTheGunAsSlowlyAsTimeRuns) {
    tq::NativeHost host("Varrusk", 12);
    host.RunFor(1.5);
    Root()->Gun->GetComponent<WeaponFire>()->enabled(false);  // or its aim would end the slow motion
    Root()->Pace(0.25f);
    Root()->Gun->transform->position({3.5f, -49, 0});
    host.RunFor(3.5);
    EXPECT_THAT(host.messages, IsEmpty());
    host.RunFor(1.5);
    EXPECT_THAT(host.messages, ElementsAre(Lost));
    EXPECT_EQ(Time::timeScale(), 1);
}

TEST_F(VarruskTest, TimeRunsAgainAfterTheHostHasFailedTheLevel) {
    for (const bool reloads : {false, true}) {
        tq::NativeHost host("Varrusk", 12);
        host.RunFor(1.5);
        Root()->Gun->GetComponent<WeaponFire>()->enabled(false);
        if (reloads) {
            Root()->DealyEquip();
            host.RunFor(0.1);
        } else {
            Root()->Pace(0.03f);
            Root()->GameFail();
        }
        host.entry->Fail();
        host.RunFor(1);
        EXPECT_EQ(Time::timeScale(), 1) << reloads;
    }
}

TEST_F(VarruskTest, TheLastEnemyOpensTheGoalHoweverEarlyItDies) {
    tq::NativeHost host("Varrusk", 1);
    for (auto& enemy : FindAllComponents<Enemy>()) enemy->OnExplosion();
    host.RunFor(0.5);
    EXPECT_EQ(FindAllComponents<Board>().count(), 2);
    host.RunFor(1);
    ASSERT_EQ(FindAllComponents<Board>().count(), 1);
    EXPECT_EQ(FindComponent<Board>()->type, BoardType::Success);
}

TEST_F(VarruskTest, AThornScratchesOnceASecondAndAHeartHeals) {
    tq::NativeHost host("Varrusk", 12);
    host.RunFor(0.5);
    auto core = Root()->Gun->transform->Find("centerCube")->GetComponent<Collider>();
    auto thorn = FindComponent<Thorn>();
    thorn->OnTriggerEnter(core);
    host.RunFor(0.5);
    thorn->OnTriggerEnter(core);
    EXPECT_EQ(Root()->gunCurrHp, 3);
    host.RunFor(0.7);
    thorn->OnTriggerEnter(core);
    EXPECT_EQ(Root()->gunCurrHp, 2);
    FindComponent<Heart>()->OnTriggerEnter(core);
    EXPECT_EQ(Root()->gunCurrHp, 3);
}

TEST_F(VarruskTest, ABulletTakesAPotWithIt) {
    tq::NativeHost host("Varrusk", 24);
    host.RunFor(0.5);
    auto pot = FindByTag(Fragile);
    Root()->EnemyLaunchBullet(pot->transform->position() + Vector3(3, 0.6f, 0), Vector3::left);
    auto bullet = FindComponent<EnemyBullet>()->object;
    host.RunFor(1);
    EXPECT_FALSE(pot->active() || bullet->active());
    EXPECT_EQ(ObjectPool::Instance().GetObj(Root()->enemyBullet), bullet);
}

TEST_F(VarruskTest, APausedHostKeepsItsTime) {
    tq::NativeHost host("Varrusk", 1);
    host.RunFor(0.5);
    host.entry->Pause();
    Time::timeScale(0);
    Root()->Gun->GetComponent<WeaponFire>()->DelayGravity();
    host.RunFor(0.5);
    EXPECT_EQ(Time::timeScale(), 0);
    host.entry->Resume();
    host.RunFor(0.1);
    EXPECT_EQ(Time::timeScale(), 1);
}

TEST_F(VarruskTest, AGradientReplacesTheColourOrJoinsIt) {
    using Blend = UiGradient::BlendType;
    const auto gradient = CreateObject("Text")->AddComponent<UiGradient>();
    const struct {
        Blend blend;
        Color low, high;
    } cases[] = {{Blend::Override, Color::black, Color::white},
                 {Blend::Add, {0.2f, 0.2f, 0.2f}, Color::white},
                 {Blend::Multiply, Color::black, {0.2f, 0.2f, 0.2f}}};
    for (auto& c : cases) {
        VertexBuilder text;
        text.vertices = {{.position = {0, 4, 0}, .color = Color(0.2f, 0.2f, 0.2f)},
                         {.position = {0, 8, 0}, .color = Color(0.2f, 0.2f, 0.2f)}};
        gradient->_blend = c.blend;
        gradient->ModifyMesh(text);
        EXPECT_EQ(text.vertices[0].color, Color32(c.low));
        EXPECT_EQ(text.vertices[1].color, Color32(c.high));
    }
}

TEST_F(VarruskTest, TheDarkComesAndGoesOnce) {
    tq::NativeHost host("Varrusk", 1);
    host.RunFor(0.5);
    const auto alpha = [] { return Root()->blackMask->material()->color().a; };
    Root()->MaskOperation(true);
    host.RunFor(0.02);
    EXPECT_GT(alpha(), 0);
    for (int frame = 0; frame < 4; ++frame) {
        Root()->MaskOperation(false);
        host.Frame();
    }
    EXPECT_EQ(alpha(), 0);
}
