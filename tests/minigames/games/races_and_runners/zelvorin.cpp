// Whole runs to a win and a loss, and walks through the screens, are in tests/touches/.
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/base/GameObjectPool.h"
#include "minigames/games/races_and_runners/zelvorin/level/LevelMap.h"
#include "minigames/games/races_and_runners/zelvorin/level/RoadClip.h"
#include "minigames/games/races_and_runners/zelvorin/level/RoadTriggers.h"
#include "minigames/games/races_and_runners/zelvorin/meta/Daily.h"
#include "minigames/games/races_and_runners/zelvorin/meta/Upgrades.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/LaneMonsters.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/MonsterKinds.h"
#include "minigames/games/races_and_runners/zelvorin/player/Avatar.h"
#include "minigames/games/races_and_runners/zelvorin/player/Weapon.h"
#include "minigames/games/races_and_runners/zelvorin/shop/BoxRoom.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Feedback.h"
#include "minigames/games/races_and_runners/zelvorin/shop/GunScreen.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Offers.h"
#include "minigames/games/races_and_runners/zelvorin/shop/ResultDlg.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Showcase.h"
#include "minigames/games/races_and_runners/zelvorin/shop/SkinScreen.h"
#include "minigames/games/races_and_runners/zelvorin/shop/TreasureBox.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DeveloperScreens.h"
#include "minigames/games/races_and_runners/zelvorin/ui/Guides.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"
#include "tests/minigames/games/GameTest.h"

namespace ZelvorinEnter {

class ZelvorinTest : public GameTest {
protected:
    static constexpr double Running = 3;  // the finger has the hero by then
    static PlayerController& Hero() { return *PlayerController::Instance; }
    static Ref<SceneObject> Place(const std::string& text, Vector3 at = {}) {
        auto placed = Instantiate(ParseTemplate(text, "dezororevo/zelvorin/test.prefab"), LevelRoot());
        placed->transform->position(at);
        return placed;
    }
    static Ref<SceneObject> PlaceFile(const std::string& name, Vector3 at) {
        return Instantiate(Load<Template>("dezororevo/zelvorin/" + name), at, Quaternion(), LevelRoot());
    }
    // Another start of the app, with what was stored, so much later.
    static void RestartAfter(double seconds) {
        const int64_t then = Time::wallMilliseconds() + int64_t(seconds * 1000);
        Preferences::Flush();
        const std::string stored = FolderSource(StartedWith().storage)->Read("preferences.json").value_or("{}");
        Restart();
        Time::wallMilliseconds(then);
        const Json values = Json::Parse(stored);
        for (auto& [key, value] : values.members())
            value.isText() ? Preferences::SetText(key, value.text()) : Preferences::SetInt(key, int(value.number()));
    }
};

// ---- saved data ------------------------------------------------------------------------------------------------------------------------

TEST_F(ZelvorinTest, WhatIsOwnedAndEarnedIsThereAfterARestart) {
    {
        tq::NativeHost host("Zelvorin", 1);
        host.RunFor(1);
        CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, 700);
        EXPECT_TRUE(ExpendMgr::Instance().Buy(CurrencyType::Gold, 300));
        EXPECT_FALSE(ExpendMgr::Instance().Buy(CurrencyType::Gold, 401));
        SkinMgr::Instance().AddSkin(4, SkinType::PlayBody);
        SkinMgr::Instance().AddSkin(99, SkinType::PlayBody);
        SkinMgr::Instance().GunLevelUp(1, 2);
        PlayerDataMgr::Instance().LevelUpDamageLevel();
        EXPECT_TRUE(PowMgr::Instance().expendPow(10));
        EXPECT_EQ(Preferences::GetText(SkinMgr::Key_Skin_PlayerMode_Status), "4:1, 1;4, 1;");
        EXPECT_EQ(Preferences::GetText(SkinMgr::Key_Skin_GunMode_Status), "1:1, 3;");
        Preferences::SetInt(GameMgr::Key_HeightestLevel, 5);
    }
    RestartAfter(250);
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    EXPECT_EQ(CurrencyMgr::Instance().GetGold(), 400);
    EXPECT_EQ(SkinMgr::Instance().GetCurSkinDataID().playBodyID, 4);
    EXPECT_EQ(SkinSys::Instance->playerMode->name(), "Frost");
    EXPECT_TRUE(SkinMgr::Instance().GetGunInfoStruct(1).isFullLevel);
    EXPECT_EQ(Hero().attackDamage, 12);
    EXPECT_EQ(GameMgr::Instance().HeightestLevel(), 1) << "the one that the host opens";
    EXPECT_EQ(PowMgr::Instance().curPow(), 22) << "a point every two minutes";
    EXPECT_GT(GoldEarningMgr::Instance().GetTimeSpan(), 249);
    Preferences::SetText(SkinMgr::Key_Skin_PlayerMode_Status, "99:1, 1;");  // damaged
    SkinMgr::Instance().LoadSkinStatus();
    EXPECT_EQ(SkinMgr::Instance().GetPlayerModeIndex(), 1);
}

TEST_F(ZelvorinTest, TasksAndSignInFollowTheCalendar) {
    const auto drawn = [] {
        List<int> ids;
        for (auto& task : TaskMgr::Instance().GetTaskDic()) ids.Add(task.id);
        return ids;
    };
    List<int> first;
    {
        tq::NativeHost host("Zelvorin", 1);
        host.RunFor(1);
        auto& tasks = TaskMgr::Instance();
        first = drawn();
        EXPECT_EQ(first.count(), 3);
        const int id = first[0], target = tasks.GetTaskInfo(id).taskNumber;
        EXPECT_FALSE(tasks.GetCurTaskStatue());
        tasks.UpdateTask(id, target + 2);
        EXPECT_TRUE(tasks.GetCurTaskStatue());
        tasks.GetAward(id);
        EXPECT_FALSE(tasks.GetCurTaskStatue());
        EXPECT_TRUE(tasks.JudgeSignInCondition());
        tasks.GetSignInAward();
        EXPECT_FALSE(tasks.JudgeSignInCondition());
        EXPECT_EQ(tasks.GetSignInInfo(15)->index, 8) << "the last week comes again";
        PowMgr::Instance().AddPow(15, true);
    }
    RestartAfter(60);
    {
        tq::NativeHost host("Zelvorin", 1);
        host.RunFor(1);
        EXPECT_EQ(drawn(), first);
        EXPECT_TRUE(TaskMgr::Instance().GetTaskList(first[0])->claimed);
        EXPECT_FALSE(TaskMgr::Instance().JudgeSignInCondition());
        EXPECT_EQ(PowMgr::Instance().curPow(), 45);
    }
    RestartAfter(86400);
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    EXPECT_TRUE(TaskMgr::Instance().JudgeSignInCondition());
    EXPECT_EQ(TaskMgr::Instance().GetSignInNumber(), 1);
    for (auto& task : TaskMgr::Instance().GetTaskDic()) EXPECT_EQ(task.progress, 0);
}

TEST_F(ZelvorinTest, AClockSetBackHoldsUpOneDay) {
    for (double later : {0., -1e8, 86400.}) {
        if (later != 0) RestartAfter(later);
        tq::NativeHost host("Zelvorin", 1);
        host.RunFor(1);
        auto& tasks = TaskMgr::Instance();
        const auto task = tasks.GetTaskDic()[0];
        EXPECT_EQ(tasks.JudgeSignInCondition(), later >= 0) << later;
        EXPECT_EQ(task.progress, later < 0) << later;
        if (later == 0) {
            tasks.GetSignInAward();
            tasks.UpdateTask(task.id, 1);
        }
    }
}

TEST_F(ZelvorinTest, NumbersAreShortened) {
    const std::pair<int, const char*> cases[] = {{999, "999"},       {1000, "1.00k"},   {12345, "12.3k"},
                                                 {1500000, "1.50m"}, {-2500, "-2.50k"}, {999960, "1,000.0k"}};
    for (auto [number, text] : cases) EXPECT_EQ(Common::ConvertIntToString(number), text);
    EXPECT_EQ(Common::ConvertLongToString(2'000'000'000'000'000), "2.00aa");
}

// ---- the camp --------------------------------------------------------------------------------------------------------------------------

class ZelvorinCamp : public ZelvorinTest {
protected:
    static Ref<PropertiesItem> Upgrade(const char* name) { return Find(name)->GetComponent<PropertiesItem>(); }
    std::unique_ptr<tq::NativeHost> host;
    void Open() {
        host = std::make_unique<tq::NativeHost>("Zelvorin", 1);
        host->RunFor(Running);
        PlayWindow::Instance->Btn_OnPauseClick();
        host->Frame();
    }
    void TearDown() override {
        host.reset();
        ZelvorinTest::TearDown();
    }
};

TEST_F(ZelvorinCamp, AnUpgradeTakesItsPriceAndMayBringAGun) {
    Open();
    auto& money = CurrencyMgr::Instance();
    auto attack = Upgrade("Attack upgrade");
    attack->LevelUpClick();
    EXPECT_TRUE(Find("Supply dialog")) << "there is no gold yet";
    money.AddCurrency(CurrencyType::Gold, 320);
    attack->LevelUpClick();
    EXPECT_EQ(SkinMgr::Instance().GetGunModeIndex(), 1);
    host->RunFor(0.15);
    const auto icon = attack->iconAni->transform;
    EXPECT_NE(icon->localRotation(), Quaternion());
    attack->LevelUpClick();
    EXPECT_EQ(icon->localRotation(), Quaternion()) << "the next one is too dear";
    EXPECT_EQ(SkinMgr::Instance().GetGunModeIndex(), 2);
    EXPECT_EQ(money.GetGold(), 20);
    EXPECT_EQ(PlayerDataMgr::Instance().curDamageLevel, 3);
    EXPECT_EQ(Hero().attackDamage, 10) << "until the next run";
    const std::pair<int, int> offers[] = {{1, 150}, {2, 2311}, {3, 58000}};
    for (auto [level, gold] : offers) EXPECT_EQ(SupplyDlg::Offer(level, 1), gold);
}

TEST_F(ZelvorinCamp, IdleGoldGathersForFourHours) {
    Open();
    auto& idle = *FreeGoldShow::Instance;
    Time::wallMilliseconds(Time::wallMilliseconds() + 1'800'000);
    idle.RefreshEarningState();
    EXPECT_NEAR(idle.CurGoldNum(), 300, 1);
    Time::wallMilliseconds(Time::wallMilliseconds() + 36'000'000);
    idle.RefreshEarningState();
    EXPECT_EQ(idle.CurGoldNum(), 2400);
    idle.Btn_OnOffLineEarningTipClick();
    auto dialog = Find("Idle dialog")->GetComponent<OffLineEarningDlg>();
    dialog->Btn_OnNormalAwardClick();
    dialog->Btn_OnNormalAwardClick();
    EXPECT_EQ(CurrencyMgr::Instance().GetGold(), 2400) << "paid once";
    EXPECT_LT(idle.CurGoldNum(), 1);
}

TEST_F(ZelvorinCamp, ATaskAndADayPayOnce) {
    Open();
    UIMgr::Instance->ShowDlg(UIDlgId::TaskDlg);
    auto task = Find("Task dialog")->GetComponentInChildren<TaskItem>();
    const auto* state = TaskMgr::Instance().GetTaskList(task->taskIndex);
    task->Btn_OnGetAwardClick();
    EXPECT_FALSE(state->claimed);
    TaskMgr::Instance().UpdateTask(task->taskIndex, 1000);
    task->Btn_OnGetAwardClick();
    EXPECT_TRUE(state->claimed);
    EXPECT_TRUE(Find("Award"));

    UIMgr::Instance->ShowDlg(UIDlgId::SignInDlg);
    auto calendar = Find("Sign-in dialog")->GetComponent<SignInDlg>();
    const int before = CurrencyMgr::Instance().GetGold();
    calendar->CallBack(true);  // twice, as for an advert
    calendar->Btn_OnGetAwardClick();
    EXPECT_EQ(CurrencyMgr::Instance().GetGold(), before + 4000);
    EXPECT_EQ(TaskMgr::Instance().GetSignInNumber(), 1);
}

TEST_F(ZelvorinCamp, AHeroDressedAnewRunsOn) {
    Open();
    GiveAward(AwardType::PlayMode, 9);
    host->RunFor(1);
    PlayWindow::Instance->Btn_OnContinueClick();
    host->RunFor(0.3);
    EXPECT_TRUE(Hero().anim->IsPlaying("Run"));
}

TEST_F(ZelvorinCamp, PlayAdvancesTheTasks) {
    Open();
    auto& tasks = TaskMgr::Instance();
    Preferences::SetText(TaskMgr::CurTaskData, "1:0,0;5:0,0;99:7,0;6:0,0;");
    tasks.LoadingData();
    GameMgr::Instance().AddCurLevel();
    Upgrade("Health upgrade")->LevelUpFree();
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Key, 9);
    List<int> progress;
    for (auto& task : tasks.GetTaskDic()) progress.Add(task.progress);
    EXPECT_THAT(progress, ElementsAre(1, 1, 3));
}

// ---- the run ---------------------------------------------------------------------------------------------------------------------------

TEST_F(ZelvorinTest, ARevivedHeroRunsOnAndTheWayIsClear) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto spikes = PlaceFile("road/spikes.prefab", Hero().transform->position() + Vector3(0, 0, 12));
    host.RunFor(1.2);
    ASSERT_EQ(Hero()._forwardMode, PlayerController::ForwardMode::Dead);
    const float z = Hero().transform->position().z;
    PlayWindow::Instance->CallBack(true);  // as a service for adverts would
    host.RunFor(0.1);
    EXPECT_FALSE(spikes->active());
    EXPECT_EQ(SceneControl::Instance->revivalNum, 1);
    host.RunFor(2);
    EXPECT_TRUE(Hero().IsSuperManOrSpurt());
    EXPECT_GT(Hero().transform->position().z, z + 5);
}

TEST_F(ZelvorinTest, DiceAreCutAsSinglePrecisionSays) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    Tables()->damageGrowthConfig->_infos[0].damage = 100;
    Hero().attackUpPoint = 2;
    Hero().AddDiceBuff(PlayerController::DiceAwardType::AttackDamage, 3);
    EXPECT_EQ(Hero().attackDamage, 105);
    Hero().AddDiceBuff(PlayerController::DiceAwardType::AttackDamage, 3);
    EXPECT_EQ(Hero().attackDamage, 112);
    Tables()->damageGrowthConfig->_infos[0].damage = 10;
    Hero().curHp = 20;
    Hero().AddDiceBuff(PlayerController::DiceAwardType::RecoverHp, 6);
    EXPECT_EQ(Hero().curHp, 80);
    Hero().AddDiceBuff(PlayerController::DiceAwardType::RecoverHp, 6);
    EXPECT_EQ(Hero().curHp, 100);
}

TEST_F(ZelvorinTest, APauseHoldsUpWhatWouldStartTheRun) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    Hero().StopControl();
    Hero().AddDiceBuff(PlayerController::DiceAwardType::Hp, 1);
    PlayWindow::Instance->Btn_OnPauseClick();
    host.RunFor(Hero().diceStayTime + 0.5);
    EXPECT_FALSE(GameMgr::Instance().isPlaying);
    PlayWindow::Instance->Btn_OnContinueClick();
    EXPECT_TRUE(GameMgr::Instance().isPlaying);

    PlayWindow::Instance->Btn_OnPauseClick();
    PlayWindow::Instance->Btn_OnReturnMainWindowClick();
    host.RunFor(0.1);
    EXPECT_EQ(Hero().transform->position(), Vector3::zero);
    host.RunFor(Running);
    EXPECT_GT(Hero().transform->position().z, 5) << "a new run";
    EXPECT_EQ(Hero().curHp, 100);
}

TEST_F(ZelvorinTest, TheBackKeyTakesWhoWouldGiveUpBackToTheCamp) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    PlayWindow::Instance->Btn_OnPauseClick();
    PlayWindow::Instance->OpenRevivePanel();
    host.RunFor(0.1);
    Input::FeedKey(Key::Escape, true);
    host.RunFor(PlayWindow::Instance->totalTime + 1);
    EXPECT_THAT(host.results, IsEmpty());
    EXPECT_TRUE(PlayWindow::Paused());
}

TEST_F(ZelvorinTest, AStrikeAtWhatABulletHasKilledEndsAllTheSame) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    for (float ahead : {2.f, 15.f}) {
        auto soldier = PlaceFile("monsters/soldier.prefab", Hero().transform->position() + Vector3(0, 0, ahead))->GetComponent<Monster>();
        host.RunFor(0.1);
        Hero().AttackSelf();
        soldier->CutHp(1000);
        host.RunFor(1);
        EXPECT_EQ(Hero()._forwardMode, PlayerController::ForwardMode::Run) << ahead;
    }
}

TEST_F(ZelvorinTest, APauseHoldsAStrikeUpAndTheHeroRunsOn) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    for (float ahead : {2.f, 15.f}) {
        Hero().transform->position({0, 0, 10});  // the level's own soldiers are far away
        auto soldier = PlaceFile("monsters/soldier.prefab", Hero().transform->position() + Vector3(0, 0, ahead))->GetComponent<Monster>();
        soldier->hp = 1;
        host.RunFor(0.1);
        Hero().AttackSelf();
        host.Frame();
        PlayWindow::Instance->Btn_OnPauseClick();
        host.RunFor(2);
        EXPECT_FALSE(soldier->isDie) << ahead;
        PlayWindow::Instance->Btn_OnContinueClick();
        host.RunFor(1.2);
        EXPECT_TRUE(soldier->isDie) << ahead;
        EXPECT_EQ(Hero()._forwardMode, PlayerController::ForwardMode::Run) << ahead;
        EXPECT_TRUE(Hero().anim->IsPlaying("Run")) << ahead;
    }
}

TEST_F(ZelvorinTest, ASpringBoardEndsADashAndThrowsTheHeroOverTheMonster) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto soldier = PlaceFile("monsters/soldier.prefab", Hero().transform->position() + Vector3(0, 0, 8.5f));
    host.RunFor(0.1);
    Hero().AttackSelf();
    host.Frame();
    ASSERT_EQ(Hero()._forwardMode, PlayerController::ForwardMode::AttackSprint);
    Hero().Jump(20, true);
    host.RunFor(0.2);
    EXPECT_GT(Hero().transform->position().y, 1);
    host.RunFor(1);
    EXPECT_EQ(Hero()._forwardMode, PlayerController::ForwardMode::Run);
    EXPECT_GT(Hero().transform->position().z, soldier->transform->position().z);
}

TEST_F(ZelvorinTest, APauseHoldsAnArrowButNoLaneMonster) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    const auto arrow = PlaceFile("monsters/shell.prefab", {0, 5, 90});
    arrow->GetComponent<MonsterArcherShell>()->Move({}, 0, {0, 0, 80}, 1);
    PlayWindow::Instance->Btn_OnPauseClick();
    const auto thief = PlaceFile("monsters/thief-ai.prefab", {0, 0, 100});
    thief->GetComponent<MonsterThiefAI>()->SwitchForwardMode(AbstractMonsterAI::ForwardMode::Run);
    host.RunFor(0.5);
    EXPECT_GT(thief->transform->position().z, 101);
    host.RunFor(1.5);
    EXPECT_TRUE(arrow);
    PlayWindow::Instance->Btn_OnContinueClick();
    host.RunFor(1.2);
    EXPECT_FALSE(arrow);
}

TEST_F(ZelvorinTest, TheTitanThrowsOnAfterAPause) {
    tq::NativeHost host("Zelvorin", 4);
    host.RunFor(Running + 3);
    PlayWindow::Instance->Btn_OnPauseClick();
    host.RunFor(10);
    EXPECT_FALSE(Boss::Instance->anim->IsPlaying("Attack"));
    PlayWindow::Instance->Btn_OnContinueClick();
    bool thrown = false;
    for (int i = 0; i < 600 && !thrown; ++i) {
        host.Frame();
        thrown = Boss::Instance->anim->IsPlaying("Attack");
    }
    EXPECT_TRUE(thrown);
}

TEST_F(ZelvorinTest, ABossThatHasFledIsOutOfReach) {
    tq::NativeHost host("Zelvorin", 4);
    host.RunFor(Running + 3);
    SceneControl::Instance->BossRunAwayGameOver();
    Boss::Instance->CutHp(Boss::Instance->hp + 1, {});
    host.RunFor(1);
    EXPECT_THAT(host.results, ElementsAre("Finish [false, 0]"));
}

TEST_F(ZelvorinTest, ABulletHurtsWhateverItMeets) {
    tq::NativeHost host("Zelvorin", 4);
    host.RunFor(Running + 3);
    const int before = Boss::Instance->hp;
    SkinSys::Instance->playerMode->GetComponent<Weapon>()->Fire();
    host.RunFor(0.8);
    EXPECT_EQ(Boss::Instance->hp, before - 10);

    const Vector3 ahead = Hero().transform->position() + Vector3(0, 0, 20);
    GameMgr::Instance().isPlaying = false;
    auto thief = PlaceFile("monsters/thief-ai.prefab", ahead)->GetComponent<MonsterThiefAI>();
    GameMgr::Instance().isPlaying = true;
    SkinSys::Instance->playerMode->GetComponent<Weapon>()->Fire();
    host.RunFor(0.5);
    EXPECT_EQ(thief->hp, thief->totalHP - 10);
    EXPECT_EQ(thief->state, AbstractMonsterAI::State::accelerate);
    thief->transform->position(thief->transform->position() + Vector3(0, 0, 2000));  // off the road
    thief->SwitchForwardMode(AbstractMonsterAI::ForwardMode::Run);
    host.RunFor(2);
    EXPECT_FALSE(thief);
}

TEST_F(ZelvorinTest, GoldLiesInItsFigures) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    using G = GoldSpawner;
    EXPECT_THAT(G::GenerateGoldPositions(G::AlignMode::LeftFirst, {}, 5, 20, 0, 40),
                ElementsAre(Vector3(-2, 0, -10), Vector3(-2, 0, -5), Vector3(0, 0, 0), Vector3(2, 0, 5), Vector3(2, 0, 10)));
    EXPECT_THAT(G::GenerateGoldPositions(G::AlignMode::HalfCircle, {}, 3, 0, 0, 40),
                ElementsAre(Vector3(0, 0, -16), Vector3(0, 3.6f, 0), Vector3(0, 0, 16)));
    EXPECT_THAT(G::GenerateGoldPositions(G::AlignMode::Linear, {}, 2, 20, 90, 40), ElementsAre(Vector3(0, 0, 0), Vector3(0, 20, 0)));
}

// ---- what no level opens ---------------------------------------------------------------------------------------------------------------

TEST_F(ZelvorinTest, TheForcedGuideWaitsForItsGesture) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto tip = Place(
        R"({"name": "Guide", "active": false, "ZelvorinEnter.NewUITip": {"tip": "ForceGuideTip"}, "ZelvorinEnter.ForceGuideTip": {"stopTime": 0.1}})");
    tip->SetActive(true);
    tip->GetComponent<NewUITip>()->SetParam(Factory::Create(int(GuideStep::MoveBack_01)));
    EXPECT_EQ(Time::timeScale(), 0);
    EXPECT_FALSE(GameMgr::Instance().isPlaying);
    host.Touches("3.3 drag 0.5 0.5 to 0.5 0.4 in 0.1");
    host.RunFor(0.6);
    EXPECT_FALSE(tip->active());
    EXPECT_EQ(Time::timeScale(), 1);
    EXPECT_TRUE(GameMgr::Instance().isPlaying);
    EXPECT_EQ(Preferences::GetText(GuideMgr::Key_GuideData), "5:0, 0;5, 1;");
}

TEST_F(ZelvorinTest, TheTrainingStopsTimeUntilItIsAnswered) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto dialog = Place(R"({"name": "Training", "ZelvorinEnter.TrainGuideDlg": {}, "ZelvorinEnter.TrainInput": {}})");
    auto guide = dialog->GetComponent<TrainGuideDlg>();
    guide->ShowTrainMoveGuide(InputMove::Plot_FindMonster);
    EXPECT_EQ(Time::timeScale(), 0);
    guide->HandleInputMove(InputMove::Up);
    EXPECT_EQ(Time::timeScale(), 0);
    PointerEvent tap;
    dialog->GetComponent<TrainInput>()->OnPointerDown(tap);
    EXPECT_EQ(Time::timeScale(), 1);
    EXPECT_FALSE(dialog->active());
}

TEST_F(ZelvorinTest, TheMapLeadsToALevel) {
    tq::NativeHost host("Zelvorin", 3);
    host.RunFor(1);
    auto map = Place(R"({"name": "Map", "children": [
        {"name": "Point {}", "repeat": {"count": 8, "at": [0, 0, 10]}}, {"name": "Marker", "active": false, "ZelvorinEnter.LevelEventClick": {}},
        {"name": "Route", "ZelvorinEnter.MapBehaviour": {"pointTrans": ["@Point 0", "@Point 1", "@Point 2", "@Point 3", "@Point 4", "@Point 5", "@Point 6", "@Point 7"], "levelGo": "@Marker", "parentTrans": "@Map"}},
        {"name": "View", "active": false, "ZelvorinEnter.MapCameraFollow": {}}]})");
    host.Frame();
    auto& route = *MapBehaviour::Instance;
    EXPECT_EQ(route.GetRoutePosition().count(), 60);
    EXPECT_EQ(route.GetCurveRoutePosition().count(), 80);
    map->transform->Find("View")->object->SetActive(true);
    EXPECT_EQ(MapCameraFollow::Instance->curPositionId, 10);
    MapCameraFollow::Instance->SetCameraTargetVec(-5);
    EXPECT_EQ(MapCameraFollow::Instance->curPositionId, 5);

    PointerEvent tap;
    route.levelList[4]->OnPointerClick(tap);
    EXPECT_EQ(GameMgr::Instance().curLevel, 3) << "not reached yet";
    route.levelList[0]->OnPointerClick(tap);
    EXPECT_EQ(GameMgr::Instance().curLevel, 1);
    host.RunFor(1);
    EXPECT_TRUE(EndLessRoadClip::Instance->transform->Find("Start(Clone)") || EndLessRoadClip::Instance->transform->childCount() > 0);

    for (bool on : {false, true}) route.levelList[1]->object->SetActive(on);
    route.levelList[1]->OnPointerClick(tap);
    EXPECT_EQ(GameMgr::Instance().curLevel, 2) << "shown anew, it takes a choice again";
}

TEST_F(ZelvorinTest, ARoadInOnePieceTakesThePlaceOfAnother) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    auto changer = Place(R"({"name": "Changer", "ZelvorinEnter.RoadChanger": {}})")->GetComponent<RoadChanger>();
    auto road = [](int length) {
        return Place(R"({"name": "Road", "ZelvorinEnter.RoadClip": {"endPosTf": "@End"}, "children": [{"name": "End", "at": [0, 0, )" +
                     std::to_string(length) + "]}]}");
    };
    changer->PlaceRoadClip(road(100));
    EXPECT_EQ(SceneGen::Instance->roadLength, 100);
    auto second = road(200);
    changer->StartRoutine(changer->RoadClipAnimation(second));
    host.RunFor(4);
    EXPECT_EQ(SceneGen::Instance->roadLength, 200);
    EXPECT_EQ(second->transform->localPosition(), Vector3::zero);
    EXPECT_EQ(changer->transform->childCount(), 1);
}

TEST_F(ZelvorinTest, ThePoolTakesEachCopyOnce) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    auto& pool = GameObjectPool::Instance();
    auto stone = ParseTemplate(R"({"name": "Stone", "ZelvorinEnter.RecyclingByTimer": {"dieTime": 0.2}})", "test");
    auto first = pool.FetchObject(stone, {1, 2, 3});
    EXPECT_EQ(first->transform->position(), Vector3(1, 2, 3));
    host.RunFor(0.15);
    first->GetComponent<PoolObject>()->Return();  // early: its time begins anew
    EXPECT_EQ(pool.FetchObject(stone), first);
    host.RunFor(0.15);
    EXPECT_TRUE(first->active());
    host.RunFor(0.15);
    EXPECT_FALSE(first->active());
    EXPECT_TRUE(pool.ReturnObject(first->GetComponent<PoolObject>()));
    EXPECT_EQ(pool.FetchObject(stone), first);
    EXPECT_NE(pool.FetchObject(stone), first);
}

TEST_F(ZelvorinTest, DevelopersSeeTheFrameRateAndMountWindows) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    Place(R"({"name": "Overlay", "ZelvorinEnter.ShowFpsOnGUI": {"displayFPSInfo": true}})");
    auto mount = Place(R"({"name": "Mount", "ZelvorinEnter.UIWindowMount": {}})")->GetComponent<UIWindowMount>();
    auto window = Place(R"({"name": "Window", "active": false, "ZelvorinEnter.NewUIWindow": {"window": "Result"}})");
    mount->Mount(UIWindowID::Result, window->GetComponent<NewUIWindow>());
    mount->ChangeWindows(UIWindowID::Result);
    host.RunFor(0.6);
    EXPECT_TRUE(window->active());
    mount->Mount(UIWindowID::Result, window->GetComponent<NewUIWindow>());
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("Resultis mount"));
}

// ---- skins, guns and boxes -------------------------------------------------------------------------------------------------------------

TEST_F(ZelvorinTest, AnySkinOfAPageIsHadForItsPrice) {
    tq::NativeHost host("Zelvorin", 4);
    host.RunFor(Running);
    auto& skins = SkinMgr::Instance();
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, 1600);
    UIMgr::Instance->ShowDlg(UIDlgId::SkinDlag);
    host.RunFor(0.2);
    EXPECT_TRUE(skins.JudgeSkinSwitch(11, SkinType::PlayBody)) << "this boss's suit needs no adverts";
    EXPECT_FALSE(skins.JudgeSkinSwitch(6, SkinType::PlayBody)) << "that one's does";
    EXPECT_EQ(SkinSys::Instance->playerMode->name(), "Captain");
    EXPECT_EQ(UIShowModeSys::Instance->playerMode->name(), "Captain");

    auto unlock = Find("Unlock")->GetComponent<UnlockBtn>();
    EXPECT_EQ(unlock->itemGroup->itemGetType, GetSkinType::Boss) << "it is worn, so its page is shown";
    for (int id : {2, 3, 8, 9}) skins.AddSkin(id, SkinType::PlayBody);
    Find("Skin screen")->GetComponent<SkinDlg>()->Btn_OnChangePanelClick(SkinType::PlayBody);
    unlock->Btn_OnRandomBuyClick();
    EXPECT_TRUE(Find("Hands off"));
    host.RunFor(0.5);
    EXPECT_FALSE(Find("Hands off"));
    EXPECT_EQ(skins.GetPlayerModeIndex(), 10);
    EXPECT_EQ(SkinSys::Instance->playerMode->name(), "Lime");
    EXPECT_EQ(UIShowModeSys::Instance->playerMode->name(), "Lime");
    EXPECT_EQ(CurrencyMgr::Instance().GetGold(), 100);
    EXPECT_TRUE(Find("All of them"));

    auto heading =
        Place(
            R"({"name": "Heading", "children": [{"name": "Line", "Image": {}}, {"name": "Way", "Image": {}}, {"name": "Kind", "Image": {}}, {"name": "What", "Text": {}}, {"name": "Count", "Text": {}}],
        "ZelvorinEnter.SegmentationMessage": {"leftBoundaryImage": "@Line", "rightBoundaryImage": "@Line", "vedioIconImage": "@Way", "bodyIcon": "@Kind", "descText": "@What", "getCount": "@Count",
            "colorArray": ["yellow", "green", "red"], "title_1_sprites": ["sprite:circle", "sprite:cross"], "title_2_sprites": ["sprite:heart", "sprite:star"]}})")
            ->GetComponent<SegmentationMessage>();
    heading->SetSegmentionMessage(SkinType::PlayBody, GetSkinType::GoldBuy, unlock->itemGroup);
    EXPECT_EQ(heading->descText->text() + heading->getCount->text(), "金币解锁6/6");
}

TEST_F(ZelvorinTest, FingersAreKeptOffUntilTheLastHasLetGo) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto& sheet = *MaskDynamicMgr::Instance;
    sheet.BlockFor(0.3f);
    sheet.SetEventMaskActive(true);
    host.RunFor(0.5);
    EXPECT_TRUE(sheet.eventMaskGo->activeSelf());
    sheet.BlockFor(0.3f);
    sheet.SetEventMaskActive(false);
    EXPECT_TRUE(sheet.eventMaskGo->activeSelf());
    host.RunFor(0.5);
    EXPECT_FALSE(sheet.eventMaskGo->activeSelf());
}

TEST_F(ZelvorinTest, ASwipeEndsOnTheNearestPage) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    UIMgr::Instance->ShowDlg(UIDlgId::SkinDlag);
    host.RunFor(0.5);
    auto pager = Find("Skin pages")->GetComponent<ScrollGroup>();
    pager->ResetPos(5);
    EXPECT_THAT(pager->posList, ElementsAre(0, 0.25f, 0.5f, 0.75f, 1));
    PointerEvent finger;
    const std::tuple<float, float, int> swipes[] = {{0.25f, 0.36f, 2}, {0.25f, 0.33f, 1}, {0.9f, 1, 4}};
    for (auto [from, to, page] : swipes) {
        pager->rect->horizontalNormalizedPosition(from);
        pager->OnBeginDrag(finger);
        pager->rect->horizontalNormalizedPosition(to);
        pager->OnEndDrag(finger);
        EXPECT_EQ(pager->curPageId, page);
        host.RunFor(0.3);
        EXPECT_NEAR(pager->curHorizontalNormalizedPosition, pager->posList[page], 0.01f);
    }
    pager->PageTo(5);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("页码超出 5"));
}

TEST_F(ZelvorinTest, AGunIsBoughtAndImprovedToItsEnd) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto screen = LevelRoot()->Find("Scene/Screens/Meta screens/Collection/Gun screen");
    ASSERT_TRUE(screen);
    screen->object->SetActive(true);
    host.RunFor(0.2);
    auto panel = screen->GetComponent<GunPanel>();
    CurrencyMgr::Instance().AddCurrency(CurrencyType::Gold, 1000);
    ActionMgr::Instance().OnChangeGunAction(3);
    EXPECT_FALSE(panel->buyBtn->object->active()) << "level 1 must be passed";
    EXPECT_EQ(panel->unLockTitle->text(), "通过第 1 关");
    ActionMgr::Instance().OnChangeGunAction(2);
    panel->Btn_OnBuyClick();
    EXPECT_EQ(SkinMgr::Instance().GetGunModeIndex(), 2);
    for (int i = 0; i < 5; ++i) panel->Btn_OnLevelUpClick();  // two ups: 150 and 225
    EXPECT_TRUE(panel->fullBtn->active());
    EXPECT_EQ(panel->fireText->text(), "22/22");
    EXPECT_EQ(CurrencyMgr::Instance().GetGold(), 225);

    auto cards = screen->object->GetComponentsInChildren<GunItem>();
    const auto fresh = std::ranges::find_if(cards, [](auto& card) { return card->newImage->activeSelf(); });
    ASSERT_NE(fresh, cards.end());
    (*fresh)->Btn_OnSelectClick();
    EXPECT_FALSE((*fresh)->newImage->activeSelf()) << "it has been looked at";

    screen->object->SetActive(false);
    SkinMgr::Instance().AddSkin(4, SkinType::PlayBody);
    screen->object->SetActive(true);
    host.RunFor(0.1);
    EXPECT_EQ(ShowModeSys::Instance->playerMode->name(), "Frost");
}

TEST_F(ZelvorinTest, EachBoxTakesAKey) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(Running);
    auto& money = CurrencyMgr::Instance();
    money.AddCurrency(CurrencyType::Key, 3);
    UIMgr::Instance->ShowDlg(UIDlgId::BoxDlg);
    host.Frame();
    auto room = Find("Box screen")->GetComponent<BoxDlg>();
    auto boxes = Find("Nine boxes")->GetComponentsInChildren<BoxItem>();
    ASSERT_EQ(boxes.count(), 9);
    EXPECT_EQ(std::ranges::count_if(boxes, [](auto& box) { return box->isHeighest; }), 1);
    const int before = money.GetGold();
    boxes[0]->Btn_OnOpenBoxClick();
    EXPECT_TRUE(boxes[0]->isHeighest || money.GetGold() > before) << "it pays while it still opens";
    boxes[1]->Btn_OnOpenBoxClick();
    EXPECT_EQ(money.GetKey(), 2) << "one at a time";
    host.RunFor(1);
    boxes[0]->Btn_OnOpenBoxClick();
    EXPECT_EQ(money.GetKey(), 2) << "it is open";
    boxes[1]->InitData(true, AwardType::Trailing, 3);
    boxes[1]->Btn_OnOpenBoxClick();
    EXPECT_TRUE(SkinMgr::Instance().JudgeSkinSwitch(3, SkinType::Trailing)) << "a skin, too";
    host.RunFor(1);
    for (int i : {2, 3}) {
        boxes[i]->Btn_OnOpenBoxClick();
        host.RunFor(1);
    }
    EXPECT_EQ(room->openBoxNumber, 3);
    EXPECT_FALSE(boxes[3]->isEnter);
    EXPECT_TRUE(room->homeButtonGo->active());
    const int usual = BoxGroup::GoldOfLevel();
    for (auto& box : boxes)
        if (box->isEnter && !box->isHeighest) {
            EXPECT_NEAR(box->goldNumber, usual, usual / 4 + 1);
        }
    GameMgr::Instance().curLevel = 5;  // the last one is won
    EXPECT_EQ(BoxGroup::GoldOfLevel(), 800);
}

// ---- dialogs that nothing opens --------------------------------------------------------------------------------------------------------

TEST_F(ZelvorinTest, TheResultPaysForLevelAndKills) {
    tq::NativeHost host("Zelvorin", 2);
    host.RunFor(Running);
    auto& scene = *SceneControl::Instance;
    auto& money = CurrencyMgr::Instance();
    money.SpendCurrency(CurrencyType::Gold, money.GetGold());
    Tables()->stageConfig->_infos[0].passLevelGold = 100;
    scene.isCompleteStage = scene.isFirstPass = true;
    scene.curKillAwardGold = 40;
    UIMgr::Instance->ShowDlg(UIDlgId::ResultDlg);
    auto result = Find("Result")->GetComponent<ResultDlg>();
    EXPECT_EQ(money.GetGold(), 140);
    host.RunFor(2);
    EXPECT_EQ(result->awardGoldText->text(), "+ 140");
    Find("Result")->transform->Find("Key panel")->object->SetActive(true);
    EXPECT_EQ(money.GetKey(), 1);
    result->CallBack_Max(true);
    result->CallBack(true);
    EXPECT_EQ(result->awardGoldText->text(), "+ 420");
    EXPECT_EQ(money.GetGold(), 420);
    host.RunFor(0.7);
    EXPECT_FALSE(result->object->active());
}

TEST_F(ZelvorinTest, OffersGiveWhatTheyShow) {
    tq::NativeHost host("Zelvorin", 4);
    host.RunFor(Running);
    auto& ui = *UIMgr::Instance;
    auto& skins = SkinMgr::Instance();
    auto open = [&](UIDlgId id, const char* name) {
        ui.ShowDlg(id);
        host.RunFor(0.4);
        return Find(name);
    };
    auto trial = open(UIDlgId::GunTrialDlg, "Gun trial")->GetComponent<GunTrialDlg>();
    trial->CallBack(false);
    EXPECT_FALSE(SceneControl::Instance->isStartFireUp || SceneControl::Instance->isStartShootSpeedUp);
    trial->CallBack(true);
    EXPECT_NE(SceneControl::Instance->isStartFireUp, SceneControl::Instance->isStartShootSpeedUp);

    auto news = open(UIDlgId::UnLockGunDlg, "New gun")->GetComponent<UnLockGunDlg>();
    EXPECT_EQ(news->mode->name(), "Frost ray") << "passing level 3 has brought it";
    news->Btn_OnExitClick();

    auto plan = open(UIDlgId::SkinNewPlanDlg, "Free skins");
    auto second = plan->GetComponentsInChildren<SkinButtonItem>()[1];
    EXPECT_TRUE(second->lockGo->active());
    Time::wallMilliseconds(Time::wallMilliseconds() + 86'400'000);
    ActionMgr::Instance().OnNewSkinDlgRefreshAction();
    EXPECT_FALSE(second->lockGo->active());
    second->Btn_OnSelectSkinClick();
    EXPECT_EQ(skins.GetPlayerModeIndex(), 2);

    SceneControl::Instance->_curPassBossLevel = 3;
    Tables()->stageConfig->_infos[2].bossAwardData = {6, 4, 4};
    auto suit = open(UIDlgId::BossAwardDlg, "Suit offer")->GetComponent<BossAwardDlg>();
    EXPECT_EQ(suit->mode->name(), "Knight");
    suit->CallBack(true);
    EXPECT_EQ(SkinSys::Instance->playerMode->name(), "Knight");
    skins.ReturnSkinDataId();
    EXPECT_EQ(skins.GetPlayerModeIndex(), 2) << "it was on trial";

    auto offer = open(UIDlgId::VictoryVedioDlg, "Skin offer")->GetComponent<VictoryVedioDlg>();
    offer->CallBack(true);
    EXPECT_TRUE(skins.JudgeSkinSwitch(offer->indexId, offer->_skinType));

    const int gold = CurrencyMgr::Instance().GetGold(), stamina = PowMgr::Instance().curPow();
    auto gift = open(UIDlgId::GiftDlg, "Gift")->GetComponent<GiftDlg>();
    gift->Btn_OnExitClick();
    gift->Btn_OnExitClick();
    EXPECT_EQ(CurrencyMgr::Instance().GetGold() - gold, gift->isPowNumPanel ? 0 : 50);
    EXPECT_EQ(PowMgr::Instance().curPow() - stamina, gift->isPowNumPanel ? 5 : 0);
    open(UIDlgId::PowNumDlg, "Stamina dialog")->GetComponent<PowNumDlg>()->CallBack(true);
    EXPECT_EQ(PowMgr::Instance().curPow() - stamina, gift->isPowNumPanel ? 20 : 15);
}

TEST_F(ZelvorinTest, ATreasureBoxWaitsHalfAMinute) {
    tq::NativeHost host("Zelvorin", 4);
    host.RunFor(Running);
    auto& spawner = *BoxSpawner::Instance;
    MainWindow::Instance->object->SetActive(true);
    spawner.CreateBoxPrefab();
    EXPECT_FALSE(spawner.box) << "from level 5 on";
    GameMgr::Instance().AddCurLevel();
    MainWindow::Instance->object->SetActive(true);
    spawner.CreateBoxPrefab();
    ASSERT_TRUE(spawner.box);
    auto box = spawner.box;
    host.RunFor(1);
    box->OnMouseUpAsButton();
    auto dialog = Find("Treasure")->GetComponent<TreasureBoxDlg>();
    EXPECT_EQ(dialog->goldNumber, 100) << "the middle one of the upgrades";
    dialog->Btn_OnExitClick();
    host.RunFor(28);
    EXPECT_TRUE(spawner.box);
    host.RunFor(2);
    EXPECT_FALSE(spawner.box);
    EXPECT_FALSE(box);
}

TEST_F(ZelvorinTest, SmallPartsMove) {
    tq::NativeHost host("Zelvorin", 1);
    host.RunFor(1);
    auto all = Place(R"({"name": "Parts", "children": [
        {"name": "Road", "ZelvorinEnter.RoadControl": {}}, {"name": "Wheel", "ZelvorinEnter.Rotation": {}},
        {"name": "Arrows", "ZelvorinEnter.MaterialMovement": {"arrowBallMaterial": "color:red"}, "ZelvorinEnter.MaterialOffsetAnimation": {"material": "color:blue", "offsetXspeed": 2}},
        {"name": "Merged", "ZelvorinEnter.BelsinMergeMesh": {}, "children": [{"box": "red"}, {"box": "red", "at": [3, 0, 0]}]},
        {"name": "Lamp", "box": "red", "ZelvorinEnter.Glinting": {"minBrightness": 0.8, "maxBrightness": 0.3, "_autoStart": true}},
        {"name": "Sparks", "ParticleSystem": {}, "ZelvorinEnter.RealParticleSystem": {}}, {"name": "Smoke", "ParticleSystem": {}, "ZelvorinEnter.ParticaleAnimator": {}},
        {"name": "Bird", "Animation": {"playOnEnable": false, "clips": [{"name": "Intrigue_001", "length": 9}]}, "ZelvorinEnter.IntrigueAnimationCtr": {"intervalTime": 1, "aniList": [{"animations": ["@Bird"]}]}},
        {"name": "Eye", "at": [0, 0, -5], "ScrollRect": {}, "ZelvorinEnter.SkinRenderTextureCamera": {"camera": "@Lens", "scrollRect": "@Eye"}, "children": [{"name": "Lens"}]},
        {"name": "Button", "rect": [0, 0, 9, 9], "ZelvorinEnter.UIButtonScale": {}, "ZelvorinEnter.UIButtonOffset": {}, "ZelvorinEnter.UIButtonRotation": {"pressed": [0, 0, 30]}, "ZelvorinEnter.UIButtonActivate": {"target": "@Wheel", "state": false}},
        {"name": "Fold", "Animation": {"playOnEnable": false, "clips": [{"name": "FoldPanel_FadeIn", "length": 0.2, "events": [[0.2, "ResetStatue"]]}]}, "ZelvorinEnter.FoldPanel": {}}]})");
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("最低亮度[MinBrightness]必须低于最高亮度[MaxBrightness]，已分别重置为0/1！"));
    host.Frame();
    auto part = [&](const char* name) { return all->transform->Find(name)->object; };
    RoadControl::Instance->RoadRotate(60, 0.5f);
    const float wheel = part("Wheel")->transform->localEulerAngles().y;
    part("Fold")->GetComponent<FoldPanel>()->Btn_OnFoldAnimationClick();
    PointerEvent finger;
    for (auto& effect : part("Button")->GetComponents<PointerFeedback>()) effect->OnPointerDown(finger);
    part("Eye")->GetComponent<ScrollRect>()->onValueChanged({0, 0.5f});
    host.RunFor(0.6);
    EXPECT_NEAR(RoadControl::Instance->transform->eulerAngles().y, 60, 0.1f);
    EXPECT_NE(part("Wheel")->transform->localEulerAngles().y, wheel);
    EXPECT_LT(part("Arrows")->GetComponent<MaterialMovement>()->arrowBallMaterial->mainTextureOffset().y, -0.5f);
    EXPECT_GT(part("Arrows")->GetComponent<MaterialOffsetAnimation>()->material->mainTextureOffset().x, 1);
    EXPECT_EQ(part("Merged")->GetComponent<MeshFilter>()->sharedMesh->vertexCount(), 2 * Mesh::Shape("box")->vertexCount());
    EXPECT_GT(part("Lamp")->GetComponent<Renderer>()->material()->GetColor("_EmissionColor").r, 0.3f);
    EXPECT_TRUE(part("Bird")->GetComponent<Animation>()->IsPlaying());
    EXPECT_EQ(part("Fold")->GetComponent<FoldPanel>()->statue, FoldStatue::FadeOut);
    EXPECT_EQ(part("Eye")->transform->child(0)->localPosition(), Vector3(0, -1.5f, -5));
    auto button = part("Button")->transform;
    EXPECT_EQ(button->localScale(), Vector3::one * 1.05f);
    EXPECT_NEAR(button->localEulerAngles().z, 30, 0.1f);
    for (auto& effect : button->GetComponents<PointerFeedback>()) effect->OnPointerUp(finger);
    host.RunFor(0.3);
    EXPECT_EQ(button->localScale(), Vector3::one);
    EXPECT_EQ(button->localPosition(), Vector3::zero);
    button->GetComponent<UIButtonActivate>()->OnPointerClick(finger);
    EXPECT_FALSE(part("Wheel")->active());

    for (auto& effect : button->GetComponents<PointerFeedback>()) effect->OnPointerDown(finger);
    host.RunFor(0.3);
    button->object->SetActive(false);
    EXPECT_EQ(button->localScale(), Vector3::one) << "its screen closed under the finger";
}

}
