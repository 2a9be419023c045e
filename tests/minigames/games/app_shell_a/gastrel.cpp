// Whole roads to a win and a loss, and a walk through the screens, are in tests/touches/.
#include "minigames/games/app_shell_a/gastrel/Cameras.h"
#include "minigames/games/app_shell_a/gastrel/Course.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/RunDlg.h"
#include "minigames/games/app_shell_a/gastrel/Units.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"
#include "minigames/games/app_shell_a/gastrel/meta/MergeGrid.h"
#include "minigames/games/app_shell_a/gastrel/meta/SignIn.h"
#include "minigames/games/app_shell_a/gastrel/meta/SkinDlg.h"
#include "minigames/games/app_shell_a/gastrel/meta/Timers.h"
#include "minigames/games/app_shell_a/gastrel/meta/TixianDlg.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/SmallScreens.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/camera.h"
#include "tests/minigames/games/GameTest.h"

namespace GastrelEnter {

class GastrelTest : public GameTest {
protected:
    static constexpr double Shown = 0.3;  // the main screen is there by then
    static PlayerControl& Player() { return *PlayerControl::instance; }
    static UIManager& Ui() { return *UIManager::instance; }

    // A dialog that the game's template leaves out.
    static void Place(const std::string& text) { Instantiate(ParseTemplate(text, "test"), Ui().dlgRoot); }
};

TEST_F(GastrelTest, WhatAFingerHasEarnedOutlivesAnAppThatIsKilled) {
    std::string stored;
    {
        tq::NativeHost host("Gastrel", 1);
        host.Touches(
            "0.7 tap BuyTankBtn\n+0.5 drag \"Board(Clone)\" to \"Board(Clone)#2\" in 0.3\n+1 tap BtnSkin\n+0.4 tap skinBtn2\n"
            "+0.2 tap BtnMoney\n+0.2 tap BtnExit\n+0.4 tap VibrationBtn");
        host.RunFor(5);
        EXPECT_EQ(AppData::instance().curMaxTankLevel, 2);
        stored = Preferences::GetText(AppData::Key);
    }
    Restart();
    Preferences::SetText(AppData::Key, stored);
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(Shown);
    const auto& data = AppData::instance();
    EXPECT_EQ(data.curTankCount, 1) << "the tile that the merge has brought";
    EXPECT_EQ(data.lockPlayerBool, (List<bool>{true, false, true, false}));
    EXPECT_TRUE(Player().playerList[2]->active());
    EXPECT_FALSE(SoundManager::instance->isVibrationOn());
    EXPECT_EQ(std::ranges::count_if(LayoutBox::instance->boxes, [](auto& box) { return box->IsNotEmpty(); }), 1);
    EXPECT_EQ(std::ranges::count_if(LayoutBox::instance->boxes, [](auto& box) { return box->GetId() == 2; }), 1);
    EXPECT_EQ(data.maxLv, 111);
}

TEST_F(GastrelTest, AMergeUnderWayIsSaved) {
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.7 tap BuyTankBtn\n+0.5 drag \"Board(Clone)\" to \"Board(Clone)#2\" in 0.3");
    host.RunFor(1.65);  // the halves still fly
    const auto& saved = AppData::instance().airIds;
    EXPECT_EQ(std::ranges::count(saved, 2), 1);
    EXPECT_EQ(std::ranges::count(saved, 1), 0);
}

TEST_F(GastrelTest, AMergeUnderWayTakesNoThirdBoard) {
    const std::string merge = "0.7 tap BuyTankBtn times 2 every 0.2\n1.6 drag \"Board(Clone)\" to \"Board(Clone)#2\" in 0.3\n",
                      rests = "1.6 second drag \"Board(Clone)\" by 0 0 in 0.35 to \"Board(Clone)#2\" in 0.06",
                      flicks =
                          "+0.02 drag \"Board(Clone)#2\" to \"Board(Clone)\" in 0.05\n"
                          "+0.02 drag \"Board(Clone)\" to \"Board(Clone)#2\" in 0.05";
    for (auto& third : {flicks, rests}) {
        Restart();
        tq::NativeHost host("Gastrel", 1);
        host.Touches(merge + third);
        host.RunFor(3);
        const auto& saved = AppData::instance().airIds;
        EXPECT_EQ(std::ranges::count(saved, 2), 1) << third;
        EXPECT_EQ(std::ranges::count(saved, 1), 1) << third;
    }
}

TEST_F(GastrelTest, ASecondFingerOnABoardHarmsNothing) {
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.7 drag \"Board(Clone)\" to 0.5 0.22 in 0.5\n0.7 second drag \"Board(Clone)\" to 0.6 0.22 in 0.7\n2 tap BuyTankBtn");
    host.RunFor(2.5);
    EXPECT_EQ(LayoutBox::instance->GetNotEmptyBox().count(), 2);
}

TEST_F(GastrelTest, WhatIsTooDearStaysInTheShop) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(Shown);
    auto& data = AppData::instance();
    data.moneyNum = 1000;
    for (auto& skin : ConfigManager::instance->SkinConfig->infos) skin.price = 800;
    Ui().ShowDlg<SkinDlg>();
    auto& shop = *Ui().GetDlg<SkinDlg>();
    for (int skin : {2, 3}) {
        shop.skinId = skin;
        shop.BuySkin();
    }
    EXPECT_EQ(data.moneyNum, 200);
    EXPECT_EQ(data.lockPlayerBool, (List<bool>{true, false, true, false}));
    EXPECT_EQ(data.nowPlayerId, 2);
}

TEST_F(GastrelTest, ARecordOfAnotherGameUnderTheSameKeyStillGivesARunner) {
    Preferences::SetText(AppData::Key, R"({"nowPlayerId": 5, "lockPlayerBool": [true, true, true, true, true, true], "yesDay": 4,
        "dayHaveOk": [true, true, true, true, false, false]})");
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(Shown);
    EXPECT_TRUE(Player().playerList[0]->active());
    EXPECT_EQ(AppData::instance().yesDay, 0);
}

TEST_F(GastrelTest, FreeBoardsComeBackWhileTheAppIsAway) {
    const auto away = [](int seconds) {
        engine::App::Pause(true);
        Time::wallMilliseconds(Time::wallMilliseconds() + seconds * 1000);
        engine::App::Pause(false);
    };
    {
        tq::NativeHost host("Gastrel", 1);
        host.RunFor(Shown);
        auto& timer = *TimeMergeManager::Ins;
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(timer.ReduceCreateCount());
        host.RunFor(8.5);
        EXPECT_EQ(timer.curTimeCount, 12);
        away(50);
        EXPECT_EQ(timer.timeMergeData.curCreateCount, 17);
        EXPECT_EQ(timer.curTimeCount, 2);
        EXPECT_EQ(MainLayer::instance->lCreateCount->text(), "17/20");
        host.RunFor(2.5);
        EXPECT_EQ(timer.timeMergeData.curCreateCount, 18);
        away(100000);
        EXPECT_EQ(timer.timeMergeData.curCreateCount, 20);
    }
    const auto began = std::to_string(shella::Utils::GetDateTime() - 130);
    Preferences::SetText("TimeMergeManager", R"({"curCreateCount":5,"startMergeRecoveryTime":)" + began + "}");
    tq::NativeHost host("Gastrel", 1);
    EXPECT_EQ(TimeMergeManager::Ins->timeMergeData.curCreateCount, 11);
    EXPECT_EQ(TimeMergeManager::Ins->curTimeCount, 10);
}

TEST_F(GastrelTest, ABoardNeedsRoomAndAnAllowance) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(Shown);
    auto& timer = *TimeMergeManager::Ins;
    while (auto box = LayoutBox::instance->GetEmptyBox()) box->SetId(3);
    BuyBoard();
    EXPECT_EQ(Ui().GetDlg<shella::TipDlg>()->tip->text(), "位置已满，请先合成或回收板子");
    EXPECT_EQ(timer.timeMergeData.curCreateCount, 20);

    LayoutBox::instance->boxes[4]->SetId(AppData::NoBoard);
    timer.timeMergeData.curCreateCount = 1;
    BuyBoard();
    EXPECT_EQ(LayoutBox::instance->boxes[4]->GetId(), 1);
    LayoutBox::instance->boxes[4]->SetId(AppData::NoBoard);
    BuyBoard();
    host.Touches("0.6 tap ClostBtn");
    EXPECT_TRUE(Ui().GetDlg<FullTankDlg>()->object->active());
    host.RunFor(1);
    EXPECT_FALSE(Ui().GetDlg<FullTankDlg>()->object->active());
}

TEST_F(GastrelTest, StartTilesLengthenTheFinish) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(Shown);
    ScenesInfo::instance->stageHeight = 0;
    const float end = GroundInfo::instance->endEntrance[1]->transform->position().z;
    GroundInfo::instance->FreshEndEntrance(9);  // with the level's own 2: two straights, and one tile more
    const Vector3 platform = GroundInfo::instance->endEntrance[1]->transform->position();
    EXPECT_NEAR(platform.z, end + 14, 1e-3);
    EXPECT_NEAR(platform.y, 0.3, 1e-3);
    EXPECT_EQ(ScenesInfo::instance->stageHeight, 1);
    GroundInfo::instance->FreshEndEntrance(99);
    for (auto& straight : FindAllComponents<LineStraight>()) EXPECT_LE(straight->text->text.size(), 4u) << straight->text->text;
}

TEST_F(GastrelTest, ARunnerOnATallStackIsSeen) {
    AppData::instance().curTankCount = 60;  // months of merging
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.7 tap StartBtn");
    Camera::main()->transform->localEulerAngles({52, 3, 0});
    host.RunFor(5);
    EXPECT_LT(Camera::main()->WorldToViewportPoint(Player().dimianOnAvator->position()).y, 0.8f);
    EXPECT_NEAR(Camera::main()->transform->localEulerAngles().y, 3, 0.01);
}

TEST_F(GastrelTest, WithoutTilesTheRunnerGoesBackAndOnTheMainScreenItStandsStill) {
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.7 tap StartBtn");
    host.RunFor(1);
    const Vector3 start = Player().moveObj->position();
    Player().moveObj->position({0, 0, 8});  // before the first bridge, on a single tile; spikes at its end don't count
    Instantiate(Load<Template>("dezororevo/gastrel/course/danger.prefab"), Player().transform)->transform->position({0, 0, 13});
    Player().moveDirection = 2;
    Player().CheckRay();
    host.RunFor(1.5);
    EXPECT_NEAR(Player().moveObj->position().z, 9, 0.11) << "on that tile";
    EXPECT_FALSE(Player().gameOver);

    const auto side = CameraFollowX::Get();
    side->transform->localPosition({3, 0, 0});
    side->isOpen = true;
    Ui().ShowDlg<PauseDlg>();
    Player().BackToMain();
    EXPECT_EQ(side->transform->localPosition(), Vector3());
    EXPECT_FALSE(side->isOpen);
    host.RunFor(0.3);
    host.Touches("3 drag 0.5 0.6 by 0 0.2 in 0.2");
    host.RunFor(0.8);
    EXPECT_EQ(Player().moveObj->position(), start);
    EXPECT_TRUE(MainLayer::instance->object->active());
}

TEST_F(GastrelTest, ARevivedRunnerSlidesBackFromTheSpikes) {
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.7 tap StartBtn");
    host.RunFor(1);
    const Vector3 start = Player().moveObj->position();
    Instantiate(Load<Template>("dezororevo/gastrel/course/danger.prefab"), Player().transform)
        ->transform->position(start + Vector3(0, 0, 3));
    Player().moveDirection = 2;
    Player().CheckRay();
    host.RunFor(0.5);
    EXPECT_TRUE(Player().gameOver);
    Player().Revive();
    host.RunFor(0.5);
    EXPECT_FALSE(Player().gameOver);
    EXPECT_NEAR(Player().moveObj->position().z, start.z, 0.11);
}

TEST_F(GastrelTest, AWonResultPaysAndTheRevivesExitClosesTheGame) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(0.01);
    Place(
        R"({"name": "Result", "active": false, "GastrelEnter.ResultDlg": {"lLev": "@T", "lHome": "@T", "lNext": "@T", "lRetry": "@T", "lHomeF": "@T",
        "lComplete": "@T", "lFailure": "@T", "winInfo": "@Won", "failInfo": "@Lost", "Light": "@Light"},
        "children": [{"name": "T", "Text": {}}, {"name": "Won"}, {"name": "Lost"}, {"name": "Light"}]})");
    Place(R"({"name": "Revive", "active": false, "GastrelEnter.ReviveDlg": {"btnExit": "@BtnExit"}, "children": [{"name": "BtnExit"}]})");
    host.RunFor(Shown);
    AppData::instance().curTankCount = 1;
    Player().gameResult = true;
    Ui().ShowDlg<ResultDlg>();
    EXPECT_EQ(AppData::instance().moneyNum, 280);
    EXPECT_EQ(AppData::instance().curTankCount, 0);
    Player().gameResult = false;
    Ui().ShowDlg<ResultDlg>();
    EXPECT_EQ(AppData::instance().moneyNum, 280);

    Ui().ShowDlg<ReviveDlg>();
    auto& revive = *Ui().GetDlg<ReviveDlg>();
    EXPECT_FALSE(revive.btnExit->active());
    host.RunFor(2.1);
    EXPECT_TRUE(revive.btnExit->active());
    revive.BtnClickList(revive.btnExit);
    host.RunFor(0.1);
    EXPECT_THAT(host.messages, ElementsAre("Close"));
}

TEST_F(GastrelTest, ASignInDayIsCollectedOnceAndTheCycleMovesOnWithTheDate) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(0.01);
    Place(
        R"({"name": "SignIn", "active": false, "GastrelEnter.SignInDlg": {"signInItem": "@Day", "itemParent": "@Days", "getBtn": "@GetBtn", "getBtnDone": "@A",
        "adGetBtn": "@B", "adGetBtnDone": "@C"}, "children": [{"name": "Days", "rect": [0, 0]}, {"name": "GetBtn"}, {"name": "A"}, {"name": "B"}, {"name": "C"},
        {"name": "Day", "rect": [0, 0], "GastrelEnter.SignInItem": {"center": "@M", "starsObj": "@Stars", "bgList": ["@M", "@Today"], "icon": "@Icon", "iconSpriteLsit": ["sprite:star", "sprite:star", "sprite:star"],
            "dayText": "@T", "nameText": "@T", "moneyNum": "@Money", "moneyObj": "@M", "playerObj": "@P", "haveObj": "@Have"},
         "children": [{"name": "M"}, {"name": "P"}, {"name": "Today"}, {"name": "Have"}, {"name": "T", "Text": {}}, {"name": "Money", "Text": {}}, {"name": "Icon", "Image": {}},
            {"name": "Stars", "ParticleSystem": {}}]}]})");
    host.RunFor(Shown);
    auto& data = AppData::instance();
    DatasInfo::instance->TimeInfo();
    Ui().ShowDlg<SignInDlg>();
    auto& dialog = *Ui().GetDlg<SignInDlg>();
    EXPECT_EQ(dialog.signInItemList.count(), 3);
    for (int press = 0; press < 2; ++press) dialog.BtnClickList(dialog.getBtn);
    host.RunFor(3);
    EXPECT_EQ(data.moneyNum, 100);
    for (int day = 1; day < 4; ++day) {
        Time::wallMilliseconds(Time::wallMilliseconds() + 24 * 3600 * 1000);
        DatasInfo::instance->TimeInfo();
        EXPECT_EQ(data.yesDay, day % 3);
        data.dayHaveOk[data.yesDay] = true;
    }
    EXPECT_EQ(data.dayHaveOk, (List<bool>{true, false, false}));
}

TEST_F(GastrelTest, WhoLeavesAtOnceHasTheCoinsThatStillFly) {
    {
        tq::NativeHost host("Gastrel", 1);
        host.RunFor(Shown);
        EfPool::instance->CreateUI(EfPool::Coin, {}, TopMoney::instance->moneyIcon, 10, 100);
        host.RunFor(1);
    }
    EXPECT_EQ(tq::StoredRecord<AppData>(Preferences::GetText(AppData::Key))->moneyNum, 100);
}

TEST_F(GastrelTest, AThumbSwipesBeforeTheOtherIsLifted) {
    tq::NativeHost host("Gastrel", 3);
    host.Touches("0.6 tap StartBtn\n1 drag 0.5 0.35 by 0 0.2 in 0.2 hold 1.55\n2.7 second drag 0.5 0.35 by 0 0.2 in 0.2");
    host.RunFor(2.6);
    const float before = Player().moveObj->position().z;
    host.RunFor(0.8);
    EXPECT_NEAR(Player().moveObj->position().z, before + 3, 0.11);
}

TEST_F(GastrelTest, AFingerThatCreepsOrRollsOnAButtonMovesNobody) {
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.6 tap StartBtn\n1 drag 0.5 0.35 by pixels 0 60 in 0.5\n2 drag SetBtn by pixels 0 20 in 0.1");
    host.RunFor(3);
    EXPECT_FLOAT_EQ(Player().moveObj->position().z, 1);
}

TEST_F(GastrelTest, ASwipeMayBeginWhileThePauseCloses) {
    tq::NativeHost host("Gastrel", 1);
    host.Touches("0.6 tap StartBtn\n1 tap SetBtn\n1.5 tap ClostBtn\n1.6 drag 0.5 0.35 by 0 0.2 in 0.3");
    host.RunFor(2.5);
    EXPECT_NEAR(Player().moveObj->position().z, 4, 0.11);
}

TEST_F(GastrelTest, AWinThatTheHostFailsWhileItIsCelebratedIsALoss) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(Shown);
    Player().OnResult(true);
    host.RunFor(1);
    GastrelEnter::Instance()->Fail();
    host.RunFor(3);
    EXPECT_THAT(host.messages, ElementsAre("Finish [false, false, 0]"));
}

TEST_F(GastrelTest, AmountsAreChosenOnTheirTabsAndAnAwardHoldsTheRun) {
    tq::NativeHost host("Gastrel", 1);
    host.RunFor(0.01);
    Place(R"({"name": "Award", "active": false, "GastrelEnter.RedPacketAwardDlg": {}, "children": [{"name": "BtnExit"}]})");
    Place(R"({"name": "Stop", "active": false, "GastrelEnter.StopDlg": {}, "children": [{"name": "CloseBtn"}]})");
    host.RunFor(Shown);
    Ui().ShowDlg<TixianDlg>();
    auto& dialog = *Ui().GetDlg<TixianDlg>();
    const auto item =
        ParseTemplate(R"({"GastrelEnter.TixianItem": {"imgCount": "@Left", "cover": "@Cover", "lCount": "@Left", "lYuan": "@Yuan"},
        "children": [{"name": "Left", "Text": {}}, {"name": "Yuan", "Text": {}}, {"name": "Cover"}, {"name": "BtnItem0", "Image": {}, "Button": {}}]})",
                      "test");
    dialog.wdCfigList = {{1, "0.3", 1, 0, 1}, {2, "1", 1, 3, 0}, {3, "5", 0, 0, 0}};
    for (int i = 0; i < 3; ++i) {
        dialog.itemList.Add(Instantiate(item, dialog.tab0->transform)->GetComponent<TixianItem>());
        dialog.itemList[i]->Init(dialog.wdCfigList[i], &dialog, i);
    }
    const char* left[] = {"明日再来", "剩余3次", "不限次数"};
    for (int i = 0; i < 3; ++i) EXPECT_EQ(dialog.itemList[i]->lCount->text(), left[i]);
    dialog.FreshTab1Cover();
    EXPECT_TRUE(dialog.itemList[1]->cover->activeSelf()) << "the first that is left today";
    dialog.itemList[2]->OnClick({});
    EXPECT_FALSE(dialog.itemList[1]->cover->activeSelf());
    EXPECT_EQ(dialog.tabIdxs, (List<int>{1, 2}));
    AppData::instance().redPacketNum = 12345;
    copyOfGastrel.events->TriggerEvent(EventKey::EventFreshRedPacket);
    EXPECT_EQ(dialog.lPrice->text(), "约：1.23元");

    Ui().ShowDlg<StopDlg>();
    Ui().GetDlg<StopDlg>()->BtnClick(Find("CloseBtn"));
    EXPECT_TRUE(Ui().GetDlg<StopDlg>()->object->active()) << "as it does nothing";
    Player().gameStart = true;
    Ui().ShowDlg<RedPacketAwardDlg>();
    EXPECT_FALSE(Player().gameStart);
    Ui().GetDlg<RedPacketAwardDlg>()->BtnClickList(Find("BtnExit"));
    EXPECT_TRUE(Player().gameStart);
}

}
