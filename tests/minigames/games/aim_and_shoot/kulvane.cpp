// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/aim_and_shoot/kulvane/KulvaneEnter.h"
#include "minigames/games/aim_and_shoot/kulvane/Routines.h"
#include "minigames/games/aim_and_shoot/kulvane/Windows.h"
#include "tests/minigames/games/GameTest.h"

namespace Kulvane::ZrGame {

class KulvaneTest : public GameTest {
protected:
    static Ref<BattleManagerBehaviour> Battle() { return engine::Find("Battle")->GetComponent<BattleManagerBehaviour>(); }
    template<class T> static Ref<T> Placed(const std::string& name) { return engine::Find(name + "(Clone)")->GetComponent<T>(); }
    static void Press(const Ref<package::Element>& button) { button->GetComponent<Button>()->Click(); }
    template<class Shot> static Ref<Shot> Fire(Vector3 from, Vector3 to) {
        auto bullet = CreateObject("Bullet", Battle()->transform)->AddComponent<Shot>();
        bullet->transform->position(from);
        bullet->Fire((to - from).normalized(), 1, {});
        return bullet;
    }
};

TEST_F(KulvaneTest, APropBreaksStageByStageAndFliesApart) {
    tq::NativeHost host("Kulvane", 1);
    host.RunFor(1);
    auto keg = Placed<BrokenBehaviour>("Keg");
    EXPECT_FALSE(keg->CheckCanThrough(1));
    EXPECT_TRUE(keg->CheckCanThrough(2));
    EXPECT_TRUE(keg->OnHit({}, 1));
    EXPECT_TRUE(keg->transformList[1]->object->active() && !keg->transformList[0]->object->active());
    EXPECT_FALSE(keg->OnHit({}, 1));
    auto piece = keg->transformList[1]->child(0);
    const Vector3 before = piece->position();
    host.RunFor(0.3);
    EXPECT_GT(Vector3::Distance(before, piece->position()), 0.2f);
    EXPECT_TRUE(Placed<BrokenBehaviour>("Rock")->OnHit({}, 5));  // without stages nothing breaks it
}

TEST_F(KulvaneTest, TheDeadStayDownAndARestartForgetsTheBattleBefore) {
    tq::NativeHost host("Kulvane", 1);
    host.RunFor(0.3);
    auto dodger = Placed<BattleRoleBehaviour>("Dodger");
    dodger->OnHitEvent(true, 999);
    host.RunFor(1.5);  // by now its routines would have begun
    EXPECT_TRUE(dodger->GetComponent<Animator>()->CurrentState().IsName("die"));
    Placed<BattleRoleBehaviour>("Guard")->OnHitEvent(false, 999);
    EXPECT_FALSE(Placed<BrokenBehaviour>("Keg")->OnHit({}, 2));
    host.RunFor(0.5);
    EXPECT_TRUE(host.entry->winIsSure());
    KulvaneEnter::Instance()->Reset();
    host.RunFor(2);
    EXPECT_THAT(host.results, ElementsAre());
    EXPECT_TRUE(Placed<Transform>("Guard"));
}

// It is held up for a second after the last hit, and then goes on where it was.
TEST_F(KulvaneTest, AHitHoldsARunnerUp) {
    tq::NativeHost host("Kulvane", 2);
    auto body = CreateObject("Runner");
    auto routines = body->AddComponent<BattleAIBehaviour>();
    routines->ParseAIData(
        R"({"aiItems": [{"aiType": 3}, {"aiType": 2, "aiJson": "{\"moveList\": [{\"x\": 4, \"y\": 0, \"z\": 0}], \"runTime\": 2}"}]})");
    routines->SetRun(true);
    host.RunFor(1);
    const float half = body->transform->localPosition().x;
    EXPECT_NEAR(half, 2, 0.1);
    routines->GetActiveAI()->ToBeHitted();
    host.RunFor(0.5);
    routines->GetActiveAI()->ToBeHitted();
    host.RunFor(0.9);
    EXPECT_EQ(body->transform->localPosition().x, half);
    host.RunFor(1.2);
    EXPECT_EQ(body->transform->localPosition().x, 4);
    DestroyNow(body);
}

TEST_F(KulvaneTest, ABulletHitsARoleOnceAndGoesThroughGrass) {
    tq::NativeHost host("Kulvane", 3);
    host.RunFor(2.5);
    auto bar = [](const std::string& name) {
        auto panel = Placed<BattleRoleBehaviour>(name)->GetComponentInChildren<package::ScenePanel>(true)->ui();
        return As<package::ProgressBar>(panel->GetChild("Pro_Hp"));
    };
    auto chief = bar("Chief"), ghost = bar("Ghost");
    const Vector3 at = Placed<Transform>("Chief")->position() + Vector3(0, 1.9f, 0);
    Fire<BulletFlyBehaviour>(at + Vector3(0, 3, 0), at);  // from above, through head and body
    host.RunFor(0.3);
    EXPECT_LE(chief->value(), 300);
    EXPECT_GE(chief->value(), 250);
    const Vector3 hidden = Placed<Transform>("Ghost")->position() + Vector3(0, 0.6f, 0);
    Fire<BulletFlyBehaviour>(hidden - Vector3(0, 0, 3), hidden);
    host.RunFor(0.3);
    EXPECT_EQ(ghost->value(), 0);
}

TEST_F(KulvaneTest, AMisspeltKeyOfARoutineIsTold) {
    tq::NativeHost host("Kulvane", 1);
    std::string told;
    const int listener = AddLogListener([&](LogLevel level, std::string_view text) { told += level == LogLevel::Warning ? text : ""; });
    auto body = CreateObject("Runner");
    body->AddComponent<BattleAIBehaviour>()->ParseAIData(R"({"aiItems": [{"aiType": 2, "aiJson": "{\"runtime\": 2}"}]})");
    RemoveLogListener(listener);
    EXPECT_THAT(told, testing::HasSubstr("a routine:1: Kulvane.ZrGame.MoveAIData has no field runtime"));
    DestroyNow(body);
}

// What no level uses works all the same.
TEST_F(KulvaneTest, TheOtherScreensCloseRestartAndFail) {
    tq::NativeHost host("Kulvane", 1);
    host.RunFor(2);
    auto root = package::Root::Instance();
    auto main = root->GetComponentInChildren<WndBattleMain>();
    auto fail = root->Create<WndBattleFail>();
    fail->ShowWnd();
    auto before = Placed<Transform>("Guard");
    Press(fail->FindObject("m_Btn_More"));
    EXPECT_FALSE(fail->isShowing());
    host.RunFor(0.1);
    EXPECT_FALSE(before);
    EXPECT_TRUE(Placed<Transform>("Guard"));

    auto view = BattleFailView::Create();
    view->BattleMain = main;
    view->ShowToTop();
    view->mBtnAd->Click();
    EXPECT_FALSE(view);
    EXPECT_THAT(host.results, ElementsAre("Finish [false, 0]"));
    auto won = root->Create<WndBattleWin>();
    won->ShowWnd();
    Press(won->FindObject("m_Btn_Back"));
    EXPECT_EQ(host.messages.Last(), "Close");
}

TEST_F(KulvaneTest, TheHeroRunsOnToTheNextStand) {
    tq::NativeHost host("Kulvane", 1);
    host.RunFor(0.1);
    std::vector<std::string> told;
    Battle()->InitInfo({}, [&](std::string event, Value) {
        if (event != BattleManagerBehaviour::BattleUpdate) told.push_back(event);
    });
    auto hero = Placed<Transform>("Lead");
    Battle()->PauseBattle();
    Battle()->ResumeBattle();
    Battle()->PassLevel();
    host.RunFor(6);
    EXPECT_THAT(told, ElementsAre("BattlePassLevelEventName"));
    EXPECT_NEAR(hero->localPosition().z, -12 + 30, 0.1);
}

TEST_F(KulvaneTest, OtherBulletsAndRewardsWork) {
    tq::NativeHost host("Kulvane", 1);
    host.RunFor(1.2);
    const Vector3 guard = Placed<Transform>("Guard")->position() + Vector3(0, 0.8f, 0);
    Fire<BulletFireBehaviour>(guard - Vector3(0, 0, 3), guard);
    host.RunFor(3.5);
    EXPECT_EQ(engine::Find("Guard(Clone)"), nullptr);  // it has died and gone

    bool landed = false;
    auto reward = CreateObject("Reward")->AddComponent<BattleRewardBehaviour>();
    reward->transform->position({0, 60, 0});
    auto floor = CreateObject("Floor of the test");
    floor->layer = int(BattleLayer::BattleFloor);
    floor->transform->position({0, 57, 0});
    floor->AddComponent<BoxCollider>()->size({9, 1, 9});
    reward->InitJumpData(100, [&](Vector3) { landed = true; });
    host.RunFor(2);
    EXPECT_TRUE(landed);
    EXPECT_FALSE(reward);

    auto player = Placed<BattleRoleBehaviour>("Lead")->object->AddComponent<AnimatorExBehaviour>();
    bool played = false;
    EXPECT_TRUE(player->Play("atk", [&] { played = true; }));
    host.RunFor(0.5);
    EXPECT_TRUE(played);
    DestroyNow(floor);
}

}
