// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/preferences.h"
#include "engine/ui/input.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"
#include "minigames/games/app_shell_b/vombril/Traps.h"
#include "minigames/games/app_shell_b/vombril/Windows.h"
#include "tests/minigames/games/GameTest.h"
#include <filesystem>

using VombrilTest = GameTest;
using namespace VombrilEnter;

static void Fight(tq::NativeHost& host) {
    host.RunFor(0.5);
    shell.states.SwitchState(GameState::Battle);
    PlayerMgr::Instance()->IsPlayerMove = true;
}

TEST_F(VombrilTest, ShapesAreKnownWhateverTheirSizeStartAndDirection) {
    tq::NativeHost host("Vombril", 1);
    host.RunFor(0.1);
    const auto patterns = FindComponent<GestureRecognizer>()->patterns;
    // From so many corners, a part of the way round.
    auto shape = [](int corners, float first, float part = 1, Vector2 size = {1, 1}) {
        GestureRecognizer::Line line;
        for (int i = 0; i <= int(float(corners) * part); ++i) {
            const float a = (first + 360.f * float(i) / float(corners)) * DegToRad;
            line.Add(Vector2(std::cos(a), std::sin(a)) * size);
        }
        return line;
    };
    struct Case {
        const char* name;
        GestureRecognizer::Line line;
        const char* id;  // none: nothing may be accepted
    };
    const Case cases[] = {
        {"circle", shape(40, 0), "Circle"},
        {"flat one, not quite closed", shape(40, 70, 0.9f, {1.5f, 1}), "Circle"},
        {"one that runs on past its start", shape(40, 0, 1.35f), "Circle"},
        {"two rounds", shape(40, 0, 2), "Circle"},
        {"triangle from the top", shape(3, 90), "Triangle"},
        {"from the left", shape(3, 210, 1, {1, 0.8f}), "Triangle"},
        {"crooked one, by a finger that rests before its end",
         {{0.4f, 1.7f}, {1.6f, -1}, {-2.3f, -2.2f}, {-0.6f, 1.1f}, {-0.6f, 1.1f}, {-0.1f, 2.2f}},
         "Triangle"},
        {"on its head", shape(3, 270), "TriangleDown"},
        {"on its head from the right", shape(3, 30, 1, {1.3f, 1}), "TriangleDown"},
        {"stroke", {{0, 0}, {3, 1}}, nullptr},
        {"bent stroke", shape(40, 20, 0.3f), nullptr},
        {"half a circle", shape(40, 0, 0.5f), nullptr},
        {"hook", {{0, 0}, {0, 3}, {1, 4}}, nullptr},
        {"there and back", {{0, 0}, {3, 2}, {0.2f, 0.1f}}, nullptr},
        {"zigzag", {{0, 0}, {1, 3}, {2, 0}, {3, 3}, {4, 0}}, nullptr},
        {"tap", {{1, 1}}, nullptr},
        {"nothing", {}, nullptr},
    };
    for (auto& c : cases)
        for (const float size : {0.01f, 50.f})
            for (const bool back : {false, true}) {
                auto line = c.line;
                for (auto& p : line) p = Vector2(7, -3) + p * size;
                if (back) std::ranges::reverse(line);
                const auto result = GestureRecognizer::Recognize(patterns, line);
                EXPECT_EQ(result.score >= 0.75f ? result.id : "", c.id ? c.id : "") << c.name << ": " << result.id << " " << result.score;
            }
}

TEST_F(VombrilTest, AWinIsStoredAndSurvivesARestart) {
    const auto folder = std::filesystem::temp_directory_path() / Format("vombril-{}", getpid());
    auto restart = [&] {
        Stop();
        Start({.headless = true, .storage = folder, .frameSeconds = 1 / 60.});
        tq::StandInForMainGame();
    };
    restart();
    {
        tq::NativeHost host("Vombril", 31);  // after the last level the ninth
        Fight(host);
        EXPECT_EQ(Find("txtLevel")->GetComponent<Text>()->text(), "Level 31");
        EXPECT_EQ(LevelMgr::Instance()->Level(), 9);
        CurrencyMgr::Instance()->AddGold(BigNumber(1500));
        shell.SendMsg(SendType::GameWin);
        shell.SendMsg(SendType::GameLoss);
        host.RunFor(3);
        EXPECT_THAT(host.results, ElementsAre("Finish [true, true, 0]"));

        GameOverWindow::Instance()->DoOpen();  // plays the next one
        EXPECT_EQ(Find("txtNext")->GetComponent<Text>()->text(), "Next");
        Find("btnNext")->GetComponent<Button>()->onClick();
        host.RunFor(0.5);
        EXPECT_EQ(LevelMgr::Instance()->Level(), 10);
        EXPECT_EQ(shell.states.curState, GameState::Main);
    }
    restart();
    {
        tq::NativeHost host("Vombril", 1);
        EXPECT_EQ(Preferences::GetInt("LogLevel"), 32);
        host.RunFor(0.1);
        EXPECT_EQ(CurrencyMgr::Instance()->CurrentGold().ToString(), "1,500");
    }
    Stop();
    std::filesystem::remove_all(folder);
}

// Each is sprung with an enemy in its way.
TEST_F(VombrilTest, TrapsKill) {
    struct Case {
        int level;
        const char* trap;
        Vector3 place;
    };
    for (auto& c :
         {Case{2, "Bob", {0, 0, 3}}, {2, "Spikes", {4, 0, 6.5f}}, {3, "Hammer", {-4.5f, 0, 4.6f}}, {3, "Cannons", {6.2f, 0, 0}}}) {
        tq::NativeHost host("Vombril", c.level);
        host.RunFor(0.5);
        shell.states.SwitchState(GameState::Battle);  // the enemies wait
        const auto enemy = EnemyMgr::Instance()->GetActiveEnemy()[1];
        enemy->ItemGO->transform->Translate(c.place - Vector3(enemy->BodyTR->position().x, 0, enemy->BodyTR->position().z), true);
        for (auto& button : FindAllComponents<TrapButton>())
            if (As<Component>(button->trapProxy)->name() == c.trap) button->trapProxy->TrapStart();
        for (int i = 0; i < 40 && enemy->State == RoleState::Move; ++i) host.RunFor(0.1);
        EXPECT_EQ(enemy->State, RoleState::Die) << c.trap;
        EXPECT_GT(enemy->BodyTR->position().y, -1) << c.trap;
    }
}

TEST_F(VombrilTest, TheFighterTakesUpWhatEnemiesLose) {
    tq::NativeHost host("Vombril", 1);
    Fight(host);
    const auto& fighter = *PlayerMgr::Instance()->view;
    const auto enemies = EnemyMgr::Instance()->GetActiveEnemy();
    enemies[0]->BeAtk(50);
    enemies[1]->BeAtk(50);
    const auto weapons = EnemyMgr::Instance()->WeaponRoot->children();
    ASSERT_EQ(weapons.count(), 2);
    auto touch = [&](int i) {
        weapons[i]->position(fighter.BodyTR->position() + Vector3(0, 0.5f, 0.8f));
        host.RunFor(0.1);
    };
    touch(0);
    EXPECT_EQ(fighter.weaponType, EnemyWeaponType::None) << "too early";
    weapons[0]->position({6, 1, 0});
    host.RunFor(1);
    touch(0);
    EXPECT_EQ(fighter.weaponType, EnemyWeaponType::BaseBall);
    touch(1);  // lets go of the first one
    EXPECT_EQ(fighter.weaponType, EnemyWeaponType::None);
    EXPECT_EQ(EnemyMgr::Instance()->WeaponRoot->childCount(), 3);
}

TEST_F(VombrilTest, AFigureCanBeSteeredByKeys) {
    tq::NativeHost host("Vombril", 1);
    host.RunFor(0.5);
    const auto hips = PlayerMgr::Instance()->view->BodyTR;
    const auto controller = hips->GetComponentInParent<APRController>();
    controller->useControls = true;
    const Vector3 start = hips->position();
    auto press = [&](Key key, double seconds) {
        Input::FeedKey(key, true);
        host.RunFor(seconds);
        Input::FeedKey(key, false);
    };
    press(Key::W, 1);
    EXPECT_GT(hips->position().z, start.z + 1);
    press(Key::E, 0.3);
    host.RunFor(0.1);
    EXPECT_GT(controller->RightHand->position().z, hips->position().z + 0.8f);
    float top = 0;
    for (int i = 0; i < 30; ++i) {
        press(Key::Space, 1 / 60.);
        top = std::max(top, hips->position().y);
    }
    EXPECT_GT(top, start.y + 0.1f);
    host.RunFor(2);
    EXPECT_NEAR(hips->position().y, start.y, 0.2f);
    EXPECT_TRUE(controller->balanced);
}

// The enemies wait; the fighter strikes and shoots by itself.
TEST_F(VombrilTest, EachWeaponServesTheFighter) {
    using enum EnemyWeaponType;
    for (const auto type : {BaseBall, Plunger, Gun, CrossBow, Shield, Cannon}) {
        tq::NativeHost host("Vombril", 1);
        host.RunFor(0.5);
        const float distance = type == Gun || type == CrossBow ? 7 : 1.3f;
        const auto& fighter = PlayerMgr::Instance()->view;
        const auto enemy = EnemyMgr::Instance()->GetActiveEnemy()[0];
        fighter->SetWeapon(type);
        shell.states.SwitchState(GameState::Battle);
        for (int i = 0; i < 30 && enemy->State != RoleState::Die; ++i) {  // arrows often miss
            enemy->ItemGO->transform->Translate(fighter->BodyTR->position() + Vector3(0, 0, distance) - enemy->BodyTR->position(), true);
            host.RunFor(1);
        }
        EXPECT_EQ(enemy->State, RoleState::Die) << EnumName(type);
    }
}

TEST_F(VombrilTest, EachPieceOfAStrokeThrowsTheFighter) {
    tq::NativeHost host("Vombril", 1);
    host.Touches("0.5 tap btnStart\n1.2 drag 0.5 0.2 to 0.6 0.2 to 0.6 0.3 to 0.5 0.3 to 0.5 0.2 in 1.5");
    host.RunFor(2.6);
    EXPECT_EQ(PlayerMgr::Instance()->view->State, RoleState::DrawMove);
}

TEST_F(VombrilTest, WhoFallsWithTheLastEnemyLosesAsSlowly) {
    tq::NativeHost host("Vombril", 1);
    Fight(host);
    for (auto& enemy : EnemyMgr::Instance()->GetActiveEnemy()) enemy->BeAtk(50);
    host.RunFor(0.3);
    PlayerMgr::Instance()->view->BeAtk(200);
    host.RunFor(2);
    EXPECT_THAT(host.results, IsEmpty());
    Find("btnBack")->GetComponent<Button>()->Click();
    EXPECT_THAT(host.results, ElementsAre("Finish [false, false, 51]"));
    EXPECT_EQ(Time::timeScale(), 1);
}

TEST_F(VombrilTest, NobodyFightsBeforeARestartIsDone) {
    tq::NativeHost host("Vombril", 1);
    host.Touches("0.5 tap 0.5 0.06");  // the start button
    host.RunFor(0.48);
    host.entry->Reset();
    for (int frame = 0; frame < 60; ++frame) {  // the finger may wait for the end of it
        host.Frame();
        EXPECT_EQ(BattleMgr::Instance()->state == BattleState::Game, shell.states.curState == GameState::Battle);
    }
}
