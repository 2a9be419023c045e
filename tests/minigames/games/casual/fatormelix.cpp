// Runs to a win and a loss are in tests/touches/.
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/fatormelix/BallShooter.h"
#include "minigames/games/casual/fatormelix/Dialogs.h"
#include "minigames/games/casual/fatormelix/MainController.h"
#include "minigames/games/casual/fatormelix/ProtectedPreferences.h"
#include "tests/minigames/games/GameTest.h"
#include <sstream>

using namespace tqFaTormelixEnter;
using tqFaTormelixEnterGremvalo::Utils;
using Ball = Sphere::Type;

struct FaTormelixTest : GameTest {
    static Ref<BallShooter> Cannon() { return BallShooter::Instance; }
    static Ref<SphereController> Track() { return MainController::Instance->sphereControllers[0]; }

    // Level 1 with one wave of these balls, once they have come in.
    static void PlayChain(tq::NativeHost& host, const std::string& balls, float speed = 0.2f) {
        auto attacks = New<Attacks>(), level = MainController::Instance->attacks;
        attacks->speed = speed;
        attacks->attacks = {{.listBalls = balls}};
        attacks->paths = level->paths;
        attacks->quad = level->quad;
        attacks->cannonPosition = level->cannonPosition;
        MainController::Instance->attacks = attacks;
        host.RunFor(7);
    }
    static void Shoot(Ball type, Vector3 at) {
        Cannon()->SpawnBalls(type, 1);
        Cannon()->Shoot(at);
    }
    static std::string Chain() {  // as it is written in a level
        std::string signs;
        for (auto& ball : Track()->spheres)
            signs += "12345p*!!!hb"[int(ball->type)] + (ball->iceLayer ? Format("i{} ", ball->iceLayer) : " ");
        return signs;
    }
    static void ExpectOrder(const SphereController& track) {
        for (int i = 1; i < track.spheres.count(); ++i) {
            auto ball = track.spheres[i], ahead = track.spheres[i - 1];
            EXPECT_TRUE(!ball->leader || ball->leader == ahead);
            if (!ball->IsMoving() || !ahead->IsMoving()) continue;
            EXPECT_GT(ahead->way - ball->way, Sphere::Spacing - 0.001f) << "ball " << i << " of " << track.spheres.count();
        }
    }
};

// Some of them hit the boosters.
TEST_F(FaTormelixTest, UnderRandomShotsTheChainKeepsItsOrderAndNoBallsOverlap) {
    for (int level : {1, 2, 3}) {
        SCOPED_TRACE(level);
        Restart(level);
        tq::NativeHost host("FaTormelix", level);
        int joined = 0;
        while (host.results.empty() && host.time() < 60 && !HasFailure()) {
            Input::FeedTouch(0, TouchPhase::Began,
                             {Random::Value() * float(Screen::width), (0.02f + 0.85f * Random::Value()) * float(Screen::height)});
            for (int i = 0; i < 15 && host.results.empty(); ++i) {
                if (i == 3) Input::FeedTouch(0, TouchPhase::Ended, {});
                host.Frame();
                for (auto& track : MainController::Instance->sphereControllers) ExpectOrder(*track);
                joined += GameState::states.Contains(GameState::State::Joining);
            }
        }
        EXPECT_GT(joined, 20);
    }
}

TEST_F(FaTormelixTest, AShotJoinsTheChainAndWhatFitsBursts) {
    const struct {
        const char* chain;
        Ball shot;
        int at;  // the ball that it is aimed at, from the front
        const char* left;
    } cases[] = {
        {"3 1 2 3", Ball::Sphere1, 1, "3 1 1 2 3 p "},          // two are too few
        {"3 1 1 2 3", Ball::Sphere1, 1, "3 2 3 p "},            // the gap between others stays open
        {"2 2 1 1 2 3", Ball::Sphere1, 2, "3 p "},              // it closes between equals, which burst too
        {"3 1i2 1 2", Ball::Sphere1, 2, "3 1i1 2 p "},          // ice breaks instead
        {"3 3 b 1 1 2i1 4", Ball::Sphere1, 3, "3 3 b 2 4 p "},  // and that of neighbours
        {"4 1 2 3 4", Ball::MultiColor, 2, "4 3 4 p "},         // with both neighbours, whatever they are
        {"1 2 3 4 1 2 3", Ball::Bomb, 3, "1 3 p "},             // five balls
        {"5 b 3 h 4 1 5", Ball::Color, 3, "5 2 2 2 2 2 5 p "},  // five too; no match is looked for
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.chain);
        Restart();
        tq::NativeHost host("FaTormelix", 1);
        PlayChain(host, c.chain);
        Cannon()->SpawnBalls(c.shot, 1);
        Cannon()->slots[0].sphere->colorIndex = 1;
        Cannon()->Shoot(Track()->spheres[c.at]->transform->position());
        host.RunFor(3);
        EXPECT_EQ(Chain(), c.left);
        EXPECT_TRUE(GameState::IsNormal());
    }
}

TEST_F(FaTormelixTest, AFingerThatRollsOffPauseShootsNothing) {
    tq::NativeHost host("FaTormelix", 1);
    host.Touches("3.8 drag Pause by 0.1 -0.4 in 0.3 hold 0.2");
    host.RunFor(4.5);
    EXPECT_TRUE(Cannon()->slots[0].sphere && !Cannon()->flyingBall);
}

// They pass over the part of the chain that lies above it on the screen.
TEST_F(FaTormelixTest, BombsFromTheSkyMostlyHitTheFrontOfTheChain) {
    int hits = 0;
    for (int seed = 1; seed <= 5; ++seed) {
        Restart(seed);
        tq::NativeHost host("FaTormelix", 1);
        PlayChain(host, "1 2 3 1 2 3 1 2 3 1 2 3 1 2 3 1 2 3 1 2 3 1 2 3 1 2 3 1 2 3", 3.5f);
        Track()->StopAll();
        const auto fifth = Track()->spheres[4];
        MainController::Instance->RainBombs();
        host.RunFor(0.9);
        hits += !fifth || !fifth->IsMoving();
    }
    EXPECT_GE(hits, 3);
}

TEST_F(FaTormelixTest, AMissKeepsTheNextShotWaitingEquallyLongOnEveryPhone) {
    std::set<int> frames;
    for (int height : {1920, 2340}) {
        Restart();
        Screen::SetResolution(1080, height);
        tq::NativeHost host("FaTormelix", 1);
        host.RunFor(1);
        Cannon()->Shoot({0, 5, 0});
        int flown = 0;
        for (; !GameState::IsNormal() && flown < 100; ++flown) host.Frame();
        frames.insert(flown);
    }
    EXPECT_THAT(frames, ElementsAre(testing::AllOf(testing::Gt(10), testing::Lt(60))));
}

TEST_F(FaTormelixTest, AnItemChangesTheCannonForAPlainBallAndIsABoosterForASpecialOne) {
    const Ball changes[] = {Ball::Bomb, Ball::MultiColor, Ball::Color};  // of the first three items
    const int boosters[] = {1, 2, 3, 0, 4};
    tq::NativeHost host("FaTormelix", 1);
    PlayChain(host, "1 1 2 2 3 3 1 1 2 2");
    const Vector3 place(1, -2, 0);
    for (int kind = 0; kind < 5; ++kind)
        for (Ball shot : {Ball::Sphere1, kind == 1 ? Ball::Bomb : Ball::MultiColor}) {
            SCOPED_TRACE(Format("item {}, ball {}", kind, EnumName(shot)));
            const int had = Utils::GetBoosterNumber(boosters[kind]);
            MainController::Instance->Show(MonoUtils::Instance->items[kind], place);
            host.RunFor(0.1);
            Shoot(shot, place);
            host.RunFor(2);
            const bool changed = kind < 3 && shot == Ball::Sphere1;
            EXPECT_EQ(Utils::GetBoosterNumber(boosters[kind]), had + !changed);
            EXPECT_TRUE(!changed || Cannon()->slots[0].sphere->type == changes[kind]);
            Cannon()->SpawnBalls(Ball::Sphere1, 2);
        }
    MainController::Instance->Show(MonoUtils::Instance->items[5], place);
    host.RunFor(0.1);
    Shoot(Ball::Sphere1, place);
    host.RunFor(1);
    const float stopped = Track()->spheres[0]->way;
    host.RunFor(3);
    EXPECT_EQ(Track()->spheres[0]->way, stopped);
    host.RunFor(3);
    EXPECT_GT(Track()->spheres[0]->way, stopped);
}

TEST_F(FaTormelixTest, StarsAreStoredWhereNobodyReadsThem) {
    tq::NativeHost host("FaTormelix", 1);
    host.RunFor(0.1);
    auto level = MainController::Instance;
    level->isWin = true;
    ScoreNumber::Instance->AddScore(int(level->progress->maxProgress * 0.75f));
    level->OnComplete();
    EXPECT_EQ(ProtectedPreferences::Get("num_star_level_1", 0).integer(), 2);
    EXPECT_EQ(ProtectedPreferences::Get("unlocked_level", 1).integer(), 2);
    EXPECT_FALSE(Preferences::Has("unlocked_level"));

    auto dialogs = DialogController::Instance;
    auto result = As<CompleteDialog>(dialogs->GetDialog(DialogType::Complete));
    result->isWin = true;
    result->numStars = 2;
    result->score = 1234;
    dialogs->ShowDialog(result, DialogShow::REPLACE_ALL);
    host.RunFor(3);
    EXPECT_EQ(result->scoreText->text(), "1234");
    EXPECT_TRUE(result->starsAnim->transform->Find("Star 1")->object->active());
    dialogs->ShowDialog(DialogType::Pause, DialogShow::INACTIVE_CURRENT);
    host.RunFor(1);
    EXPECT_FALSE(result->object->active());
    dialogs->CloseCurrentDialog();
    host.RunFor(1);
    EXPECT_TRUE(result->IsShowing());
}
