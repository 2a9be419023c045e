// Whole roads to a win and a loss are in tests/touches/.
#include "engine/math/random.h"
#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"
#include "minigames/games/aim_and_shoot/ithravel3d/Laser.h"
#include "minigames/games/aim_and_shoot/ithravel3d/Pieces.h"
#include "tests/minigames/games/GameTest.h"

using Ithravel3DTest = GameTest;
using Ithravel3D::Carver;

// Against a plain model: a point is solid until a stamp covers it.
TEST_F(Ithravel3DTest, RandomStampsTakeWhatTheyCoverAndNeverAdd) {
    constexpr float radius = 0.18f;
    List<Outlines> islands{{{{0, 0}, {3, 0}, {3, 3}, {0, 3}}}};
    List<Vector2> stamps;
    size_t mostPaths = 0;
    while (stamps.size() < 120) {
        stamps.Add({Random::Range(0.f, 3.f), Random::Range(0.f, 3.f)});
        for (auto& island : std::exchange(islands, {})) {
            float area = 0;
            for (auto& left : Carve(island, {{stamps.Last()}}, radius).value_or(List<Outlines>{island})) {
                float pieces = 0;
                for (auto& piece : ConvexPieces(left)) pieces += AreaOf({piece});
                ASSERT_NEAR(pieces, AreaOf(left), 0.03) << "after " << stamps.size() << " stamps";
                area += AreaOf(left);
                mostPaths = std::max(mostPaths, left.size());
                islands.Add(left);
            }
            ASSERT_LE(area, AreaOf(island));
        }
    }
    EXPECT_GT(mostPaths, 3u);  // there were holes
    EXPECT_GT(islands.size(), 3u);
    for (auto& island : islands) CreateObject("Island")->AddComponent<PolygonCollider2D>()->paths(island);
    for (int i = 0; i < 500; ++i) {
        Vector2 point{Random::Range(0.f, 3.f), Random::Range(0.f, 3.f)};
        float nearest = Infinity;
        for (auto stamp : stamps) nearest = std::min(nearest, Vector2::Distance(stamp, point));
        if (std::fabs(nearest - radius) > 0.03f) {
            EXPECT_EQ(bool(Physics2D::OverlapPoint(point)), nearest > radius);
        }
    }
}

TEST_F(Ithravel3DTest, EveryIslandBecomesABodyAndOnlyTheAnchoredOneStays) {
    tq::NativeHost host("Ithravel3D", 1);
    host.RunFor(0.2);
    for (float y : {8.4f, 7.7f}) Ithravel3D::Ithravel3DPoolManager::Ins()->GetObj()->transform->position({1.8f, y, 0});
    host.RunFor(0.1);
    int held = 0, loose = 0;
    for (auto& piece : FindAllComponents<Carver>()) ++(piece->GetComponent<RigidBody2D>()->bodyType() == BodyType2D::Static ? held : loose);
    EXPECT_EQ(held, 2);  // the stump, and the other rock
    EXPECT_EQ(loose, 2);
    EXPECT_EQ(Ithravel3D::Manager()->MeltObjs.count(), 4);
}

TEST_F(Ithravel3DTest, AFingerOnTheGunDoesNotTurnIt) {
    tq::NativeHost host("Ithravel3D", 1);
    host.Touches("0.2 tap 0.5 0.03 hold 1");
    host.RunFor(0.6);
    EXPECT_EQ(FindComponent<Ithravel3D::Ithravel3DPlayer>()->transform->forward().y, 0);
}

TEST_F(Ithravel3DTest, APressThatFirstMeetsNothingGoesOnFromTheLastPlace) {
    tq::NativeHost host("Ithravel3D", 1);
    host.Touches("0.2 tap 0.5 0.5\n0.5 tap 0.5 0.03 hold 1");
    host.RunFor(0.4);
    auto beam = FindComponent<Ithravel3D::Ithravel3DPlayer>();
    const Vector3 last = beam->m_StartPos;
    host.RunFor(0.4);
    EXPECT_NE(last, Vector3::zero);
    EXPECT_EQ(beam->m_StartPos, last);
}

TEST_F(Ithravel3DTest, LostWithoutPiecesOrTimeOrWithAnEnemyOutOfSight) {
    for (auto ruin : {+[] {
                          for (auto& piece : FindAllComponents<Carver>()) piece->object->SetActive(false);
                      },
                      +[] { Ithravel3D::Manager()->m_Timer = Ithravel3D::Manager()->m_SetTime; },
                      +[] {
                          FindComponent<Ithravel3D::Ithravel3DEnemy>()->transform->position({5.5f, 0, 0});
                      }}) {
        tq::NativeHost host("Ithravel3D", 1);
        host.RunFor(0.2);
        ruin();
        host.RunFor(0.7);
        EXPECT_THAT(host.messages, ElementsAre(Lost));
    }
}

TEST_F(Ithravel3DTest, AHostageSinksIntoSpikesUnlessTheLevelIsWon) {
    for (bool won : {false, true}) {
        tq::NativeHost host("Ithravel3D", 23);
        host.RunFor(0.2);
        auto game = Ithravel3D::Manager();
        auto made = Load<Template>("dezororevo/ithravel3d/prefab/level/character64/hostage.prefab");
        auto hostage = Instantiate(made, {3, 4.15f, 0}, Quaternion::identity, game->transform);
        if (won) game->GameEnd(true, 3);
        host.RunFor(0.2);
        EXPECT_EQ(hostage->transform->position().y < 3.6f, !won);
        host.RunFor(3.2);
        EXPECT_THAT(host.messages, ElementsAre(won ? Won : Lost));
    }
}

TEST_F(Ithravel3DTest, ARockFallsThroughAnEnemyWhoHasBecomeATrigger) {
    tq::NativeHost host("Ithravel3D", 1);
    host.Touches("0.5 drag world 0.8 8.2 0 to world 2.8 8.2 0 in 0.5");
    host.RunFor(0.2);
    auto enemy = FindComponent<Ithravel3D::Ithravel3DEnemy>();
    enemy->DelaySetTrigger();
    host.RunFor(3);
    EXPECT_FALSE(enemy->isDead);
}

TEST_F(Ithravel3DTest, TheBeamsSoundRepeatsWithoutItsIgnition) {
    tq::NativeHost host("Ithravel3D", 1);
    host.Touches("0.2 tap 0.5 0.5 hold 7.2");
    host.RunFor(7.1);  // the clip lasts 6.7 s
    auto source = Ithravel3D::Manager()->m_AudioSource;
    EXPECT_NEAR(source->time(), 0.9, 0.15);
    host.RunFor(0.5);
    EXPECT_FALSE(source->isPlaying());
}
