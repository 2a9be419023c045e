// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/Drawline.h"
#include "minigames/games/races_and_runners/ferrocand/EffControl.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"
#include "minigames/games/races_and_runners/ferrocand/Zones.h"
#include "tests/minigames/games/GameTest.h"

using namespace Ferrocand;

struct FerrocandTest : GameTest {
    static List<Vector3> Circle(float radius, int points) {
        List<Vector3> stroke;
        for (int i = 0; i < points; ++i) {
            float angle = 2 * Pi * float(i) / float(points - 1);
            stroke.Add({radius * std::sin(angle), radius * std::cos(angle), 0});
        }
        return stroke;
    }
    static void Draw(const List<Vector3>& stroke) {
        Drawline::linesPoint = stroke;
        Drawline::fpoint = float(stroke.count());
        Drawline::clearline = true;
        CountDown::canCount = true;
        Frame();
    }
    static int Pieces(Ref<Transform> holder) {  // without the merged picture
        int n = 0;
        for (auto& piece : holder->child(0)->children()) n += piece->childCount() > 0;
        return n;
    }
};

TEST_F(FerrocandTest, TheStrokeGivesTheSpeedClass) {
    tq::NativeHost host("Ferrocand", 2);
    host.RunFor(0.2);
    auto bike = Game()->changjcaozuo;
    struct {
        const char* name;
        List<Vector3> stroke;
        float speed;
    } cases[] = {
        {"a small closed circle", Circle(60, 12), 1},
        {"one long stick", {{-350, 0}, {350, 0}}, 3},
        {"a wide zigzag through the hub", {{-380, -80}, {-170, 90}, {0, 0}, {0, 1}, {170, -90}, {380, 80}}, 10},
    };
    for (auto& [name, stroke, speed] : cases) {
        Draw(stroke);
        EXPECT_EQ(bike->GetSpeed(), speed) << name;
    }
}

TEST_F(FerrocandTest, AWheelIsSolidAllAroundHoweverItIsDrawn) {
    tq::NativeHost host("Ferrocand", 2);
    host.RunFor(0.2);
    auto& rim = Game()->changjcaozuo->colliders;
    Draw(Circle(50, 9));
    EXPECT_EQ(rim.count(), 8);
    auto stroke = Circle(150, 24);
    Draw(stroke);
    const int once = rim.count();
    stroke.AddRange(Circle(150, 24));
    Draw(stroke);
    EXPECT_GE(rim.count(), once);
}

TEST_F(FerrocandTest, LavaHalvesALongWheelAndLeavesAShortOne) {
    tq::NativeHost host("Ferrocand", 2);
    host.RunFor(0.2);
    auto bike = Game()->changjcaozuo;
    Draw({{-200, 0}, {-100, 0}, {0, 0}, {100, 0}, {200, 0}, {300, 0}, {400, 0}, {500, 0}, {600, 0}, {700, 0}});  // nine sticks in a row
    for (int left : {4, 4}) {
        bike->BurntireFront();
        EXPECT_EQ(Pieces(bike->FR), left);
        EXPECT_EQ(Pieces(bike->FL), left);
        EXPECT_EQ(Pieces(bike->BR), 9);
        EXPECT_TRUE(bike->FR->child(0)->Find("CombineTire"));  // it can still be seen
    }
}

TEST_F(FerrocandTest, RoundWheelsDrawnJustBeforeTheLandingLand) {
    tq::NativeHost host("Ferrocand", 12);
    host.RunFor(0.2);
    Draw({{-380, -80}, {-170, 90}, {0, 0}, {0, 1}, {170, -90}, {380, 80}});
    auto bike = Game()->changjcaozuo;
    auto end = FindComponent<FlyControl>()->transform->child(1);
    while (bike->lun1->transform->position().z < end->position().z && host.time() < 60) host.Frame();
    Draw(Circle(200, 20));
    host.RunFor(5);
    EXPECT_FALSE(bike->isFly);
}

TEST_F(FerrocandTest, TheRivalComesToTheFinishByItselfAndInOnePiece) {
    for (int level : {1, 2, 8, 12})
        for (int seed : {1, 2}) {
            Restart(seed);
            tq::NativeHost host("Ferrocand", level);
            host.RunFor(0.2);
            Draw(Circle(20, 6));
            auto bike = Game()->aicaozuo;
            float longest = 0;  // from axle to axle
            while (LunTaiScr::AItype != LunTaiScr::Stopped && host.time() < 90) {
                host.Frame();
                longest = std::max(longest, Vector3::Distance(bike->Front->position(), bike->Back->position()));
            }
            EXPECT_LT(host.time(), 90) << "level " << level << " seed " << seed;
            EXPECT_LT(longest, 1.2f) << "level " << level << " seed " << seed;
        }
}

TEST_F(FerrocandTest, WithoutARivalThePlayerWins) {
    tq::NativeHost host("Ferrocand", 2);
    DestroyNow(FindComponent<AILogic>()->object);
    host.RunFor(0.2);
    Draw(Circle(200, 20));
    host.RunFor(12);
    Draw(Circle(200, 20));  // the lava has burnt the first
    while (!host.over() && host.time() < 90) host.Frame();
    EXPECT_THAT(host.results, ElementsAre(Won));
}

TEST_F(FerrocandTest, AnEffectIsUsedAgainOnceItIsOver) {
    tq::NativeHost host("Ferrocand", 2);
    host.RunFor(0.2);
    auto effects = Game()->effkongzhi;
    auto first = effects->GetWallEff(1), second = effects->GetWallEff(2);
    EXPECT_NE(first, second);
    host.RunFor(1);
    EXPECT_FALSE(first->activeSelf());
    EXPECT_EQ(effects->GetWallEff(0), first);
    EXPECT_TRUE(first->activeSelf());
}
