// Whole roads to a win and a loss, and walks through the screens, are in tests/touches/.
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/ui/pointer.h"
#include "engine/device/app.h"
#include "minigames/games/app_shell_a/quistam/Bullets.h"
#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Board.h"
#include "minigames/games/app_shell_a/quistam/meta/Base.h"
#include "minigames/games/app_shell_a/quistam/meta/BoardDialogs.h"
#include "minigames/games/app_shell_a/quistam/meta/DiceBoard.h"
#include "minigames/games/app_shell_a/quistam/meta/History.h"
#include "minigames/games/app_shell_a/quistam/meta/MainLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/ResultLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Rewards.h"
#include "minigames/games/app_shell_a/quistam/meta/Shop.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"
#include "minigames/games/app_shell_a/quistam/meta/Wheel.h"
#include "tests/minigames/games/GameTest.h"

namespace QuistamEnter {

class QuistamTest : public GameTest {
protected:
    static constexpr double Shown = 0.3;  // the main screen is there by then
    static Player& Hero() { return *Player::instance; }
    static UIManager& Ui() { return *UIManager::instance; }
    static AppData& Data() { return AppData::Instance(); }

    // A screen that the game's template leaves out. It may refer to these parts.
    static Ref<SceneObject> Place(const std::string& component, const std::string& children = "") {
        return Instantiate(
            ParseTemplate(
                R"({"name": "Dialog", "active": false, "rect": [0, 0, 10, 10], )" + component +
                    R"(, "children": [{"name": "O"}, {"name": "T", "Text": {}}, {"name": "I", "Image": {}}, {"name": "B", "Image": {}, "Button": {}},
                              {"name": "A", "Animation": {"playOnEnable": false, "clips": [{"name": "rewardAnima", "length": 0.05}]}})" +
                    children + "]}",
                "test"),
            Ui().dlgRoot);
    }
    static void DragOnto(Ref<shella::MergeSlot> from, Ref<shella::MergeSlot> to) {
        auto& gun = *from->GetComponentInChildren<DragOnPic>();
        PointerEvent finger;
        gun.OnBeginDrag(finger);
        finger.current.object = to->GetComponentInChildren<DragOnPic>()->object;
        gun.OnEndDrag(finger);
    }
    static Ref<SceneObject> Named(const char* name) { return CreateObject(name, Ui().transform); }
};

struct Watched : IBaseSDK {  // each advert, to its end
    void ShowAd(AdType, const std::string&) override { SDKControl::Instance->OnAdCallBack("true"); }
    void HideAd(AdType) override {}
    void DoStatistics(const std::string&, const std::string&) override {}
    void DoStartLevel(const std::string&) override {}
    void DoFinishLevel(const std::string&) override {}
    void DoFailLevel(const std::string&) override {}
    void DoVibration(int) override {}
    void DoShare(const std::string&) override {}
    bool OnExit() override { return true; }
};

TEST_F(QuistamTest, AShotIsAFanOrABurstAndCostsOneBullet) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    Ui().ShowLayer<RunLayer>();
    auto& hero = Hero();
    auto& button = *Ui().GetComponentInChildren<ButtonPressed>(true);
    const auto angles = [&](int fan) {
        BulletPool::instance->DesObjAll();
        hero.fanwei = fan;
        const float aim = hero.shootPos->eulerAngles().z;
        button.Shoot();
        List<int> apart;
        for (auto& bullet : BulletPool::instance->createBulletList)
            apart.Add(RoundToInt(DeltaAngle(aim, bullet->transform->eulerAngles().z)));
        std::ranges::sort(apart);
        return apart;
    };
    hero.bulletNum = 9;
    EXPECT_EQ(angles(1), (List<int>{0}));
    EXPECT_EQ(angles(3), (List<int>{-2, 0, 2}));
    EXPECT_EQ(angles(4), (List<int>{-3, -1, 1, 3}));
    EXPECT_EQ(angles(5), (List<int>{-6, -2, 0, 2, 6}));
    EXPECT_EQ(hero.bulletNum, 5);

    hero.danshu = 3;
    hero.cd = 0.1f;
    EXPECT_EQ(angles(1).count(), 1);
    EXPECT_FALSE(button.isShoot);
    host.RunFor(0.3);
    EXPECT_TRUE(button.isShoot);
    EXPECT_EQ(std::ranges::count_if(EffectPool::instance->createEffectList, [](auto& effect) { return effect->index == 3; }), 4 + 3);
}

TEST_F(QuistamTest, AnExplosionReachesThreeUnitsAndAHostageInItLosesTheLevel) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    auto& people = *EnemyPool::instance;
    const auto drum = ObsPool::instance->createObsList[0];
    const Vector3 at = drum->transform->position();
    people.DesObjAll();
    const auto stand = [&](float x, EnemyType type, const char* kind) {
        return people.CreateOne(at + Vector3(x, 0, 0), {}, kind, type, 0, 2, true);
    };
    const auto near = stand(-3, EnemyType::Normal, "_StandIK"), far = stand(3.02f, EnemyType::Boss, "_Boss1IK"),
               hostage = stand(1, EnemyType::Hostage, "_Renzhi");
    drum->Boom();
    host.RunFor(0.05);
    EXPECT_FALSE(near);
    EXPECT_TRUE(far);
    EXPECT_FALSE(hostage);
    EXPECT_EQ(Hero().killNum, 2);
    EXPECT_TRUE(GameInfo::instance->isHostageDead);
    host.RunFor(3);
    EXPECT_THAT(host.messages, ElementsAre("Finish [false, 51]"));
}

TEST_F(QuistamTest, WhatIsEarnedStaysForTheNextLevelAndACheckpointForThisOne) {
    {
        tq::NativeHost host("Quistam", 1);
        host.RunFor(Shown);
        Data().coinCount = 1000;
        Data()._index = 2;
        OwnSkin(3);
    }
    {
        tq::NativeHost host("Quistam", 1);
        host.RunFor(Shown);
        EXPECT_EQ(Data().coinCount, 1000);
        EXPECT_EQ(Data().isLock[3], 1);
        EXPECT_TRUE(Hero().qorandel->active());
        EXPECT_GT(Hero().transform->position().x, 10) << "at its second checkpoint";
    }
    tq::NativeHost host("Quistam", 2);
    host.RunFor(Shown);
    EXPECT_EQ(Hero().transform->position(), Vector3());
}

TEST_F(QuistamTest, OnlyWhoIsMetAtTheHeadIsShotInTheHead) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    Ui().ShowLayer<RunLayer>();
    for (auto& from : {Vector3(-1, -0.3f, 0), Vector3(-0.5f, -1.2f, 0)}) {  // both aim at his head
        auto& guard = *EnemyPool::instance->CreateOne({2, 0, 0}, {}, "_StandIK", EnemyType::Normal, 0, 1, true);
        guard.isShow = true;
        const Vector3 head = guard.Head->position();
        const auto bullet = BulletPool::instance->CreateOne(head + from, 0);
        bullet->transform->rotation(Quaternion::FromToRotation(Vector3::right, -from));
        host.RunFor(0.1);
    }
    EXPECT_EQ(Hero().killNum, 2);
    EXPECT_EQ(Hero().headKillNum, 1);
}

TEST_F(QuistamTest, AHostageWhomHeSeesInALeapAndSparesCounts) {
    tq::NativeHost host("Quistam", 2);
    host.Touches("1.5 tap StartBtn\n3.3 tap 0.5 0.4\n6.2 tap 0.5 0.4\n12.6 tap 0.5 0.4 times 3 every 0.2");
    host.RunFor(20);
    EXPECT_EQ(Data().savePeople, 1);
}

TEST_F(QuistamTest, AStoredRecordIsRead) {
    Preferences::SetText("QuistamEnter.AppData", R"({"coinCount": 70, "maskGot": [1]})");
    Preferences::SetText("QuistamEnter.CoinRatesData", R"({"2": 3})");
    EXPECT_EQ(Data().coinCount, 70);
    EXPECT_EQ(Data().maskGot.count(), AppData::Tasks);
    EXPECT_EQ(Data().coinRatesDic[2], 3);
}

TEST_F(QuistamTest, WhatWasPaidForIsThereAfterItsScreenWasLeft) {
    tq::NativeHost host("Quistam", 3);
    host.RunFor(Shown);
    auto& screen = *MainLayer::instance;
    const auto open = [&](const char* button) {
        screen.OnBtnListener(Named(button));
        host.RunFor(0.5);
    };
    open("BuildBtn");
    auto& base = *ScenePack::instance;
    open("HistoryBtn");
    auto& pages = *HistoryDlg::instance->scrollRectHelperList[0];
    PointerEvent finger;
    pages.OnBeginDrag(finger);
    pages.sRect->horizontalNormalizedPosition(0.1f);
    pages.OnEndDrag(finger);
    EXPECT_EQ(pages.nowindex, 1) << "a drag turns one page of four";
    HistoryDlg::instance->ClickClose();
    open("BuildBtn");
    EXPECT_TRUE(base.btnInfos[0].Infos[0]);
    ASSERT_FALSE(UIPool::instance->uiTalkItemList.empty());
    EXPECT_TRUE(UIPool::instance->uiTalkItemList[0]) << "what the boss will say";

    Data().KeyNum = 2;
    base._sceneIndex = 1;
    base.Show(1);
    base.BtnClick(base.LockAllBtn->object);
    base.Hide({});
    host.RunFor(1);
    EXPECT_EQ(Data().KeyNum, 0);
    EXPECT_EQ(Data().LockSceneIndex[1], 1);

    open("Btn4");
    Turntable::Instance->BtnClick(Turntable::Instance->freeBtn);
    host.RunFor(3);
    open("Btn2");
    open("Btn4");
    host.RunFor(5);
    EXPECT_TRUE(RewardTip::instance->infoObj->active());
}

TEST_F(QuistamTest, ASpinThatTheLevelsEndCutShortPaysInTheNextOne) {
    const auto openWheel = [] { MainLayer::instance->OnBtnListener(Named("Btn4")); };
    {
        tq::NativeHost host("Quistam", 1);
        host.RunFor(Shown);
        openWheel();
        auto& wheel = *Turntable::Instance;
        wheel.pro = {1};
        wheel.allNum = 1;
        wheel.BtnClick(wheel.freeBtn);
        const auto needle = wheel.GetComponentInChildren<Pointer>()->obj;
        bool ticks = false;
        for (int frame = 0; frame < 60; ++frame) {
            host.RunFor(1 / 60.);
            ticks |= std::abs(DeltaAngle(0, needle->localEulerAngles().z)) > 20;
        }
        EXPECT_TRUE(ticks);
    }
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    openWheel();
    host.RunFor(4);
    EXPECT_EQ(RewardTip::instance->turntTipInfo.tipText->text(), "恭喜获得50钻石");
    RewardTip::instance->CloseBtn();
    host.RunFor(3);
    EXPECT_NEAR(Data().diamonds, 50, 1e-6);
}

TEST_F(QuistamTest, WhatTheScreenShowsIsEnoughToBuy) {
    tq::NativeHost host("Quistam", 3);
    host.RunFor(Shown);
    MainLayer::instance->DiamondsCollect(1);
    MainLayer::instance->DiamondsCollect(199);
    host.RunFor(3);
    EXPECT_EQ(Data().diamonds, 200);
    Data().coinRatesDic[1] = 2;
    EXPECT_EQ(GunPrice(1), 118) << "and not 118.81";
}

TEST_F(QuistamTest, TheTopBarThatLeavesComesBackWhenItIsAskedFor) {
    tq::NativeHost host("Quistam", 3);
    host.RunFor(Shown);
    TopDlg::instance->Hide();
    host.RunFor(0.05);
    ShowTop();
    host.RunFor(0.5);
    EXPECT_TRUE(TopDlg::instance->object->active());
}

TEST_F(QuistamTest, AScreenThatLeavesTakesNoMoreTouches) {
    tq::NativeHost host("Quistam", 3);
    host.Touches("1.5 tap StartBtn\n+0.1 tap Btn5\n+0.05 tap SetBtn");
    host.RunFor(2.5);
    EXPECT_TRUE(RunLayer::instance->object->active());
    for (auto& dialog : {Ref<BaseDlg>(Ui().GetDlg<TankShopDlg>()), Ref<BaseDlg>(Ui().GetDlg<SettingUpDlg>())})
        EXPECT_FALSE(dialog->object->active());

    Data().diamonds = 500;
    Hero().isShop = true;
    Ui().ShowLayer<ResultLayer>();
    auto& result = *ResultLayer::instance;
    result.OnBtnListener(Named("AgainBtn"));
    result.GetComponentInChildren<EndShop>()->OnBtnListener(Named("BuyBtn0"));
    EXPECT_EQ(Data().diamonds, 500);
}

TEST_F(QuistamTest, TheStripShowsAStageOfTwentyLevels) {
    tq::NativeHost host("Quistam", 3);
    host.RunFor(Shown);
    auto& strip = *MainLayer::instance->GetComponentInChildren<SceneInfo>();
    const auto looks = [&](int point) {
        const auto& p = *strip.points[point];
        std::string shown;
        for (auto& [part, sign] :
             {std::pair{p.current, 'c'}, {p.show_normal, 'n'}, {p.normal, '+'}, {p.show_boss, 'b'}, {p.passBoss, '*'}, {p.notBoss, '!'}})
            if (part->active()) shown += sign;
        return shown;
    };
    EXPECT_EQ(looks(1), "n+");
    EXPECT_EQ(looks(2), "c") << "level 3";
    EXPECT_EQ(looks(3), "n");
    EXPECT_EQ(looks(4), "b!") << "the boss of level 5";
    Data().CurrentPoint = 45;
    strip.OnEnable();
    EXPECT_EQ(strip.points[0]->_index, 40);
    EXPECT_EQ(strip.nextScene->sprite(), GameInfo::instance->sceneSprites[3]);
}

TEST_F(QuistamTest, GunsEarnWhileTheAppIsAway) {
    const auto away = [](int seconds) {
        engine::App::Pause(true);
        Time::wallMilliseconds(Time::wallMilliseconds() + seconds * 1000);
        engine::App::Pause(false);
    };
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    Data().airIds = {10, 10, -2};
    auto& screen = *MainLayer::instance;
    away(299);
    screen.ShowDlgOffline();
    EXPECT_FALSE(Ui().GetDlg<OfflineDlg>()->object->active());
    away(5000);
    EXPECT_EQ(Data().switchTime, 1800);
    screen.ShowDlgOffline();
    auto& offer = *Ui().GetDlg<OfflineDlg>();
    ASSERT_TRUE(offer.object->active());
    EXPECT_EQ(offer.tempCoin, 600 * 828);
    const double before = Data().coinCount;
    offer.OnBtnListener(Named("HideBtn"));
    host.RunFor(3);
    EXPECT_NEAR(Data().coinCount, before + 600 * 828, 1000);
    screen.ShowDlgOffline();
    EXPECT_FALSE(offer.object->active()) << "that time is paid";
    away(5000);
    screen.ShowDlgOffline();
    const double paid = Data().coinCount;
    offer.OnBtnListener(Named("AdOfflineBtn"));
    host.RunFor(3);
    EXPECT_NEAR(Data().coinCount, paid, 1000) << "no advert came";
}

TEST_F(QuistamTest, AdvertsUnlockACostumeAndTheLastSpinOpensTheBigChest) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    SDKControl::Instance->baseSDK = std::make_shared<Watched>();
    auto& screen = *MainLayer::instance;
    screen.OnBtnListener(Named("Btn2"));
    auto& wardrobe = *DressPack::instance;
    for (int video = 0; video < 3; ++video) {
        EXPECT_NE(Data().isLock[2], 1);
        wardrobe.LockOrChoose(wardrobe._dressInfos[2]);
    }
    EXPECT_EQ(Data().isLock[2], 1);
    EXPECT_EQ(Data().skinID, 2);

    Data().tableNum = 19;
    screen.OnBtnListener(Named("Btn4"));
    auto& wheel = *Turntable::Instance;
    wheel.pro = List<int>(12, 0);  // no weight at all: the last slot, a gun
    wheel.allNum = 0;
    wheel.BtnClick(wheel.adBtn->object);
    host.RunFor(6);
    EXPECT_EQ(wheel.index, 11);
    EXPECT_EQ(RewardTip::instance->turntTipInfo.tipText->text(), "恭喜获得一把1级枪支");
    RewardTip::instance->CloseBtn();
    host.RunFor(1);
    EXPECT_EQ(Data().isLock[4], 1) << "the first of the wheel's own costumes";
    EXPECT_EQ(Data().tableNum, 0);
    EXPECT_EQ(Data().Multiple, 1);
    EXPECT_EQ(wheel.chests.coinReward->text(), "+100000");
}

TEST_F(QuistamTest, GunsThatFindNoSlotWaitForOne) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    SDKControl::Instance->baseSDK = std::make_shared<Watched>();
    const auto& slots = AirportManager::Instance->layoutBox->boxes;
    Ui().ShowDlg<TankShopDlg>();
    host.RunFor(1);
    for (auto& slot : slots) slot->SetId(1);
    AirportManager::Instance->BuyPlaneGiftBox(3);
    Ui().GetDlg<TankShopDlg>()->items[1]->OnBtnListener(Named("AdBtn"));
    for (auto& [slot, gun] : std::map<int, int>{{2, 3}, {4, 2}}) {
        slots[slot]->SetId(shella::MergeSlot::Empty);
        host.RunFor(8);
        EXPECT_EQ(slots[slot]->GetId(), gun);
    }
}

TEST_F(QuistamTest, WhoLeavesAtOnceHasWhatIsPaidAndWhatStillFlies) {
    {
        tq::NativeHost host("Quistam", 1);
        host.RunFor(Shown);
        Data().curMaxTankLevel = 5;
        Ui().ShowDlg<TankShopDlg>();
        host.RunFor(0.5);
        auto& row = *Ui().GetDlg<TankShopDlg>()->items[0];
        row.num2 = 0;
        row.Add();
        EXPECT_TRUE(AdvancedDlg::instance->object->active()) << "a better one is offered";
        MainLayer::instance->DiamondsCollect(7);
        host.RunFor(1);
    }
    EXPECT_EQ(Data().diamonds, 7);
    tq::NativeHost host("Quistam", 1);
    host.RunFor(8);
    EXPECT_EQ(AirportManager::Instance->layoutBox->GetNotEmptyBox().count(), 2);
}

TEST_F(QuistamTest, AFigureHopsRoundTheDiceBoard) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(0.01);
    std::string squares;
    for (int i = 0; i < 16; ++i)
        squares += Replace(
            Replace(
                R"(, {"name": "Square N,", "at": [N, 0, 0], "QuistamEnter.DiceItem": {"type": "KIND"}, "QuistamEnter.DiceReward": {"type": "Gold", "rewardNum": 10}})",
                "N,", Format("{},", i)),
            "KIND", i ? "Cube" : "OriPoint");
    std::string refs, numbers;
    for (int i = 0; i < 16; ++i) refs += Format(R"({}"@Square {},")", i ? ", " : "", i);
    for (int i = 0; i < 6; ++i) numbers += i ? R"(, "@O")" : R"("@O")";
    Place(
        R"("QuistamEnter.DiceDlg": {"PlayBtn": "@B", "go_DiceDemo": "@Board", "numLightWava": "@O", "playBtnLightWave": "@O", "buyDiceBtn": "@I", "image_Progress": "@I",
             "text_ProgressNum": "@T", "text_DiceNum": "@T", "text_DiceInfo": "@T", "autoToggle": "@AutoToggle", "diceRewardTip": "@Tip",
             "chests": {"coinReward": "@T", "diaReward": "@T", "coinReward2": "@T", "coinAnima": "@A", "diaAnima": "@A", "coinAnima2": "@A", "skinAnima": "@A",
                        "gotCoin": "@O", "gotDia": "@O", "gotCoin2": "@O", "gotSkin": "@O", "_skin": "@I"}})",
        R"(, {"name": "AutoToggle", "Image": {}, "Toggle": {}, "QuistamEnter.DiceAutoToggle": {"CheckPoint": "@Knob"}, "children": [{"name": "Knob", "rect": [0, 0]}]}, {"name": "Tip", "rect": [0, 0], "QuistamEnter.DiceRewardTip": {"array_tips": ["@O", "@O", "@O"], "text_addNum": "@T", "Dice_ren": "@Figure", "camera_world": "/Dialog/Eye"}},
              {"name": "Eye", "Camera": {}}, {"name": "Board", "active": false, "QuistamEnter.DiceDemo": {"DiceGo": "@Die", "People": "@Figure", "Flag": "@Flag", "go_Caidai": "@Bits", "list_Num": [)" +
            numbers + R"(], "list_ChessItem": [)" + refs +
            R"(]}, "children": [{"name": "Die", "Animation": {"playOnEnable": false, "clips": [{"name": "DiceRotate", "length": 0.1, "events": [[0.05, "PlayThrowAudio"]]}]}, "QuistamEnter.DiceGoCtr": {"ani": "@", "mat": "color:white", "DiceSprites": ["gradient:red,blue", "gradient:red,blue", "gradient:red,blue", "gradient:red,blue", "gradient:red,blue", "gradient:red,blue"]}}, {"name": "Bits", "ParticleSystem": {}}, {"name": "Figure", "QuistamEnter.DiceItem": {"type": "People"}}, {"name": "Flag", "QuistamEnter.DiceItem": {"type": "Flag"}})" +
            squares + "]}");
    host.RunFor(Shown);
    Data().DiceStartIndex = 14;
    Data().DiceNum = 1;
    Data().NowProgressNum = 4;
    Ui().ShowDlg<DiceDlg>();
    auto& dialog = *Ui().GetDlg<DiceDlg>();
    host.RunFor(2);
    EXPECT_TRUE(dialog.isCanPlay);
    const double coins = Data().coinCount;
    dialog.OnBtnListener(Named("PlayBtn"));
    host.RunFor(6);
    auto& board = *DiceDemo::instance;
    EXPECT_EQ(board.goNum, (14 + board.tempGoNum) % 16);
    EXPECT_GE(Data().coinCount, coins + 10);
    EXPECT_TRUE(dialog.buyDiceBtn->active()) << "that was the last die";
    if (board.tempGoNum > 1) {
        EXPECT_EQ(Data().NowProgressNum, 5) << "past the start";
    }
    dialog.OnBtnListener(Named("DiaBuy"));
    EXPECT_EQ(Data().DiceNum, 0);
    Data().diamonds = 200;
    dialog.OnBtnListener(Named("DiaBuy"));
    EXPECT_EQ(Data().DiceNum, 8);
    dialog.OnBtnListener(Named("BackBtn"));
    EXPECT_EQ(Data().DiceStartIndex, board.goNum);
}

TEST_F(QuistamTest, TheSignInGivesAGunOnTheThirdDayAndALevelBringsASlot) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(0.01);
    std::string cards;
    for (int i = 0; i < 14; ++i)
        cards += Replace(
            R"(, {"name": "Card", "rect": [0, 0], "QuistamEnter.LoginInfo": {"day": "@Day", "rewardNum": "@Amount", "rewardImage": ["@coin"], "current": "@Now", "got": "@Got"},
            "children": [{"name": "Day", "Text": {}}, {"name": "Amount", "active": SHOWN, "Text": {"text": "500"}}, {"name": "coin", "Image": {}}, {"name": "Now"}, {"name": "Got"}]})",
            "SHOWN", i == 2 ? "false" : "true");
    Place(R"("QuistamEnter.LoginDlg": {"parent": "@Cards", "DoubleBtn": "@B", "GetBtn": "@B"})",
          R"(, {"name": "Cards", "rect": [0, 0], "children": [)" + cards.substr(2) + "]}");
    Place(R"("QuistamEnter.DaliyDlg": {"num": "@T", "no": "@O"})");
    Place(
        R"("QuistamEnter.GetRewardDlg": {"list_RewardItem": [{"string_Tital": "Dice", "int_AddNum": 3, "type": "Dice"}], "image_ItemType": "@I", "text_Tital": "@T", "text_AddNum": "@T"})");
    host.RunFor(Shown);
    SDKControl::Instance->baseSDK = std::make_shared<Watched>();
    Ui().ShowDlg<LoginDlg>();
    auto& signIn = *Ui().GetDlg<LoginDlg>();
    for (int press = 0; press < 2; ++press) signIn.OnBtnListener(Named("GetBtn"));
    host.RunFor(3);
    EXPECT_NEAR(Data().coinCount, 500, 1e-6) << "once a day";
    Data().isGot = false;
    Data().loginNum = 3;
    Ui().ShowDlg<LoginDlg>();
    signIn.OnBtnListener(Named("GetBtn"));
    EXPECT_EQ(Data().GunLock[1], 1);
    EXPECT_EQ(Data().curTank, 2);
    EXPECT_TRUE(Hero().gunList_R[1]->active());
    EXPECT_EQ(Hero().gunInfo.id, 2) << "and shoots with it";

    const int slots = Data().airIds.count();
    const auto& board = AirportManager::Instance->layoutBox->boxes;
    Data().curLevelExp = 5;
    Data().curMaxTankLevel = 2;
    AirportManager::Instance->GetAirport(1)->SetId(1);
    DragOnto(board[0], board[1]);
    EXPECT_EQ(Data().playerLevel, 2) << "the sixth merge";
    EXPECT_TRUE(Ui().GetDlg<UpgradeDlg>()->object->active());
    EXPECT_EQ(Data().airIds.count(), slots + 1);
    Ui().GetDlg<UpgradeDlg>()->OnBtnListener(Named("GetBtn"));
    host.RunFor(3);
    EXPECT_NEAR(Data().diamonds, 4, 1e-6);

    Data().daliyNum = 4;
    Ui().ShowDlg<DaliyDlg>();
    EXPECT_EQ(Ui().GetDlg<DaliyDlg>()->num->text(), "1");
    Ui().GetDlg<DaliyDlg>()->OnBtnListener(Named("AdBtn"));
    host.RunFor(3);
    EXPECT_NEAR(Data().diamonds, 54, 1e-6);

    Ui().ShowDlg<GetRewardDlg>(int(RewardType::Dice));
    auto& extra = *Ui().GetDlg<GetRewardDlg>();
    EXPECT_EQ(extra.text_AddNum->text(), "+3");
    extra.OnBtnListener(Named("AdBtn"));
    EXPECT_FALSE(extra.object->active());

    Ui().ShowDlg<AirdropDlg>();
    Ui().GetDlg<AirdropDlg>()->OnBtnListener(Named("AdBtn"));
    host.RunFor(3);
    EXPECT_EQ(std::ranges::count_if(board, [](auto& box) { return box->GetId() == -1; }), 8);
    host.RunFor(8);
    EXPECT_EQ(std::ranges::count_if(board, [](auto& box) { return box->GetId() == 1; }), 8) << "they have opened";
}

TEST_F(QuistamTest, WhatNoRoadHasYet) {
    tq::NativeHost host("Quistam", 1);
    host.RunFor(Shown);
    const auto rider = CreateObject("3_rider")->AddComponent<EnemyChoose>();
    rider->transform->position({0, 50, 0});
    const auto drum = ObsPool::instance->CreateOne(rider->transform, Vector3::one, int(ObsType::drum), rider->transform);
    const auto person = drum->GetComponentInChildren<EnemyItem>();
    ASSERT_TRUE(person);
    drum->Boom();
    host.RunFor(0.05);
    EXPECT_FALSE(person || drum);

    auto wall = CreateObject("Wall")->AddComponent<BoxCollider>();
    wall->object->tag = "Wall";
    wall->transform->position({3, 50, 0});
    auto heavy = CreateObject("Heavy")->AddComponent<BulletItem1>();
    heavy->rig = heavy->object->AddComponent<RigidBody>();
    heavy->transform->position({0, 50, 0});
    heavy->Info();
    host.RunFor(0.5);
    EXPECT_TRUE(heavy->destroyed);
    EXPECT_EQ(heavy->hitcount, 1);

    auto number = UIPool::instance->CreateTip(Ui().transform, 0, 0, 2, 7);
    host.RunFor(1);
    EXPECT_TRUE(number);
    host.RunFor(0.2);
    EXPECT_FALSE(number);
}

}
