// Whole roads to a win and to a loss are in tests/touches/.
#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "tests/minigames/games/GameTest.h"

using namespace TQMossivar;

class TQMossivarTest : public GameTest {
protected:
    static Ref<SceneObject> Weapon(const char* kind, Vector3 place) {
        auto weapon = Instantiate(Load<Template>(Format("dezororevo/tqmossivar/parts/{}.prefab", kind)));
        weapon->transform->position(place);
        return weapon;
    }
};

// Only what the hole is big enough for falls, also beside something larger.
TEST_F(TQMossivarTest, SmallWeaponsFallFromBesideLargeOnes) {
    tq::NativeHost host("TQMossivar", 2);
    host.RunFor(0.3);
    auto small = Weapon("bullet", {0.01f, 0, 0}), large = Weapon("darts", {-0.02f, 0, 0});
    host.RunFor(1);
    EXPECT_FALSE(small->active());
    EXPECT_NEAR(large->transform->position().y, 0, 0.001);
    EXPECT_EQ(Game()->getScore->nBullet, 1);
    EXPECT_EQ(Game()->getScore->fprogress, 1);
    Destroy(large);
    Destroy(small);
}

TEST_F(TQMossivarTest, AWeaponThatTheHoleLeavesBehindRestsUntilItComesAgain) {
    tq::NativeHost host("TQMossivar", 1);
    host.RunFor(0.3);
    auto weapon = Weapon("bullet", {0.045f, 0, 0});
    for (float x : {0.f, -0.3f, 0.045f}) {
        Game()->blackHole->transform->position({x, 0, 0});
        Game()->blackHole->CreateMesh();
        host.RunFor(x ? 2 : 0.05);
        EXPECT_EQ(weapon->active(), x <= 0) << x;
    }
    Destroy(weapon);
}

// A script may ask for another number of corners.
TEST_F(TQMossivarTest, TheHoleStaysWhereItIsWhenTheGroundIsDrawnAnew) {
    tq::NativeHost host("Gorbelin", 1);
    host.RunFor(0.2);
    auto hole = Game()->blackHole;
    hole->transform->position({0.5f, 0, 0.2f});
    Game()->ring->segments = 2;
    host.RunFor(0.1);
    auto& ground = Game()->ring->GetComponent<MeshFilter>()->mesh()->vertices();
    ASSERT_EQ(ground.count(), 6);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(Vector3::Distance(ground[i], {0.5f, 0, 0.2f}), 0.035, 0.0001);
}

TEST_F(TQMossivarTest, GrowsByThreePacesUpToItsLimit) {
    struct Pace {
        const char* game;
        int level, growths;
        float size, speed, tiling;
    };
    for (auto& p : {Pace{"TQMossivar", 1, 4, 2.2f, 1.6f, 0.22f},
                    {"TQMossivar", 1, 6, 2.4f, 1.7f, 0.24f},
                    {"TQMossivar", 1, 9, 2.4f, 1.7f, 0.24f},
                    {"Gorbelin", 24, 3, 2.6f, 1.8f, 0.26f}}) {
        SCOPED_TRACE(Format("{} {}, {} times", p.game, p.level, p.growths));
        tq::NativeHost host(p.game, p.level);
        host.RunFor(0.2);
        auto hole = Game()->playerMove;
        for (int i = 0; i < p.growths; ++i) {
            hole->PlayerLevelUp();
            host.RunFor(1.8);
        }
        EXPECT_EQ(hole->fSizeLevel, float(LevelData::GetData().nLevelSize + p.growths));
        EXPECT_NEAR(Game()->blackHole->fscale, p.size, 0.001);
        EXPECT_NEAR(hole->fmultspeed, p.speed, 0.001);
        EXPECT_NEAR(hole->ftempsize, p.tiling, 0.001);
    }
}

TEST_F(TQMossivarTest, VolleysGrowWithTheSupply) {
    struct Supply {
        int count;
        List<int> left;  // after each volley
    };
    for (auto& s : {Supply{1, {0}},
                    {3, {2, 1, 0}},
                    {12, {10, 8, 6, 4, 2, 0}},
                    {37, {34, 31, 28, 25, 22, 19, 16, 13, 10, 7, 4, 1, 0}},
                    {205, {190, 175, 160}}}) {
        SCOPED_TRACE(s.count);
        tq::NativeHost host("TQMossivar", 1);
        host.RunFor(0.2);
        Game()->getScore->nBullet = s.count;
        auto boss = Game()->monster;
        boss->batk = true;
        auto button = Game()->canvasmanager->AttackBtn->child(0);
        button->object->SetActive(true);
        auto attack = button->GetComponentInChildren<WeaponAtk>();
        attack->OnAtkBtnDown();
        for (int left : s.left) {
            host.Frame();
            EXPECT_EQ(attack->nbullet, left);
            EXPECT_EQ(boss->fCurrentlife, std::max(0, 150 - s.count + left));
            for (int i = 0; i < 9; ++i) host.Frame();
        }
        EXPECT_EQ(attack->brunout, s.left.Last() == 0);
    }
}

// No level of ours has one of these numbers of kinds.
TEST_F(TQMossivarTest, LaysOutAnyNumberOfButtons) {
    struct Rows {
        int count;
        List<Vector2> places;  // parts of the screen
    };
    constexpr float Upper = 7 / 32.f, Lower = 4 / 32.f;
    auto& row = LevelData::datalist[35];
    for (auto& r : {Rows{1, {{0.5f, Upper}}},
                    {5, {{0.25f, Upper}, {0.5f, Upper}, {0.75f, Upper}, {0.4f, Lower}, {0.6f, Lower}}},
                    {7, {{0.2f, Upper}, {0.4f, Upper}, {0.6f, Upper}, {0.8f, Upper}, {0.25f, Lower}, {0.5f, Lower}, {0.75f, Lower}}}}) {
        SCOPED_TRACE(r.count);
        row.nWeaponCount = r.count;
        tq::NativeHost host("TQMossivar", 36);
        host.RunFor(0.1);
        auto screen = Game()->canvasmanager;
        ASSERT_EQ(screen->AttackBtn->childCount(), r.count);
        for (int i = 0; i < r.count; ++i) {
            const Vector3 p = screen->AttackBtn->child(i)->position() - screen->Leftdown->position();
            EXPECT_NEAR(p.x / screen->vecscreen.x, r.places[i].x, 0.001);
            EXPECT_NEAR(p.y / screen->vecscreen.y, r.places[i].y, 0.001);
        }
    }
    row.nWeaponCount = 8;
}

TEST_F(TQMossivarTest, TheFarViewStaysFartherWhileTheHoleGrows) {
    tq::NativeHost host("TQMossivar", 2);
    host.RunFor(0.2);
    auto rig = Game()->blackHole->Rig();
    auto press = [&] {
        host.Touches("0 tap View");
        host.RunFor(1.2);
    };
    press();
    EXPECT_NEAR(rig->localScale().x, 1.4, 0.001);
    for (int i = 0; i < 2; ++i) Game()->playerMove->PlayerLevelUp();
    host.RunFor(1.1);
    EXPECT_NEAR(rig->localScale().x, 1.7, 0.001);
    press();
    EXPECT_NEAR(rig->localScale().x, 1.4, 0.001);
}

// The host gives up while the boss is dying.
TEST_F(TQMossivarTest, ADecidedWinOutlivesTheHostsFail) {
    tq::NativeHost host("Gorbelin", 1);
    host.RunFor(0.2);
    Game()->monster->MonsterLifeBar(200, 3);
    host.RunFor(0.5);
    host.entry->Fail();
    host.RunFor(3);
    EXPECT_THAT(host.results, ElementsAre(Won));
}

// Nothing in the games calls these.
TEST_F(TQMossivarTest, TellsScriptsOfItsWeapons) {
    tq::NativeHost host("Gorbelin", 24);
    host.RunFor(0.2);
    auto weapons = Game()->weapons;
    EXPECT_EQ(weapons->GetWeaponLevel(5), 5);
    EXPECT_EQ(weapons->GetWeaponLevel(7), 0);
    EXPECT_EQ(WeaponAtk::AtkDamage(6), 150);
    EXPECT_EQ(WeaponAtk::AtkDamage(9), 9);
    Game()->playerMove->bOnsizeup = true;
    Game()->playerMove->PlayerLevelUp();
    EXPECT_EQ(Game()->playerMove->fSizeLevel, 2);
}
