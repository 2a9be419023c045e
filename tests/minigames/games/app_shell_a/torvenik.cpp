// Whole roads to a win and a loss, and a walk through the screens, are in tests/touches/.
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/ChooseItem.h"
#include "minigames/games/app_shell_a/torvenik/meta/Collections.h"
#include "minigames/games/app_shell_a/torvenik/meta/SignIn.h"
#include "minigames/games/app_shell_a/torvenik/meta/SkinDlg.h"
#include "minigames/kits/shell_a/SmallScreens.h"
#include "tests/minigames/games/GameTest.h"

namespace TorvenikEnter {

class TorvenikTest : public GameTest {
protected:
    static constexpr double Built = 0.4;  // the level stands by then
    static PlayerControl& Hero() { return *PlayerControl::instance; }
    static UIManager& Ui() { return *UIManager::instance; }
    static AppData& Data() { return AppData::instance(); }

    // A screen that the game's template leaves out. Each may refer to these parts.
    static Ref<SceneObject> Place(const std::string& name, const std::string& components, const std::string& children = "") {
        static const std::string parts =
            R"({"name": "O"}, {"name": "O2"}, {"name": "O3"}, {"name": "A", "Animation": {"playOnEnable": false, "clips": [{"name": "LockAnim2", "length": 0.05}]}}, {"name": "P", "ParticleSystem": {}},
            {"name": "T", "Text": {}}, {"name": "I", "Image": {}}, {"name": "B", "Image": {}, "Button": {}}, {"name": "B2", "Image": {}, "Button": {}},
            {"name": "Deep", "rect": [0, 0, 10, 10]}, {"name": "C", "Camera": {}, "active": false})";
        const bool layer = name.ends_with("Layer");
        return Instantiate(ParseTemplate(R"({"name": ")" + name + R"(", "active": false, "rect": [0, 0, 10, 10], )" + components +
                                             R"(, "children": [)" + parts + children + "]}",
                                         "test"),
                           layer ? Ui().layerRoot : Ui().dlgRoot);
    }
    static Ref<SceneObject> Button(const char* name) {
        auto made = Find(name);
        return made ? made : CreateObject(name, Ui().transform);
    }
    static void AnswerAdvert(const char* answer) { SDKControl::Instance()->OnAdCallBack(answer); }

    static void PlaceMain() {
        auto entry = [](const char* kind, int index) {
            const std::string text =
                R"(, {"name": "KIND INDEX", "TorvenikEnter.KIND": {"index": INDEX, "objType": ["@O", "@O2", "@O3"], "select": "@Worn", "lockObj": "@Locked", "lockSelect": "@O2",
                "unLockEff": "@P", "buyNum": "@T", "signDay": "@T", "lockAnim": "@A", "bg": "@I"}, "children": [{"name": "Worn"}, {"name": "Locked"}]})";
            return Replace(Replace(text, "KIND", kind), "INDEX", std::to_string(index));
        };
        std::string entries;
        for (auto* kind : {"HeroItem", "WeaponItem", "EffectItem"})
            for (int i : {0, 1, 2}) entries += entry(kind, i);
        entries +=
            R"(, {"name": "World 1", "TorvenikEnter.SceneItem": {"index": 1, "playBtn": "@Play", "lockAnim": "@A", "leveNum": "@Cleared", "unLockEff": "@P"}, "children": [{"name": "Play"}, {"name": "Cleared", "Text": {}}]})";
        const std::string value = R"({"atkHpobjList": ["@O", "@O2"], "atkHpFourList": [], "atkHpMoreText": "@T"})";
        const std::string up = R"({"now": "@T", "add": "@T", "money": "@T", "btnList": ["@O", "@O2"]})";
        Place(
            "MainLayer",
            R"("TorvenikEnter.MainLayer": {"setAnim": "@A", "upAnim": "@A", "soundType": ["@O", "@O2"], "vibrationType": ["@O", "@O2"], "upInfo": [)" +
                up + "," + up + "," + up +
                R"(], "heroEffectInfo": {"heroItemList": ["@HeroItem 0", "@HeroItem 1", "@HeroItem 2"], "weaponItemList": ["@WeaponItem 0", "@WeaponItem 1", "@WeaponItem 2"],
                "effectItemList": ["@EffectItem 0", "@EffectItem 1", "@EffectItem 2"], "heroEffectList": ["@O", "@O2", "@O3"], "heroBtn": "@I", "weaponBtn": "@I", "tailBtn": "@I",
                "btnBg1": ["sprite:circle", "sprite:square"], "btnBg2": ["sprite:circle", "sprite:square"]}, "sceneItemList": ["@World 1"], "upAndBuyInfo": ["@Up", "@Buy", "@Trying"],
                "buyType": ["@O", "@O2", "@O3"], "buyNum": "@T", "signDay": "@T", "atkInfo": )" +
                value + R"(, "hpInfo": )" + value + R"(, "heroIcon": "@I", "weaponIcon": "@I"})",
            entries + R"(, {"name": "Up"}, {"name": "Buy"}, {"name": "Trying"})");
    }
    static void PlaceBanner() {
        Place(
            "TopLevelsDlg",
            R"("CanvasGroup": {}, "TorvenikEnter.TopLevelsDlg": {"bgSprite_G": ["sprite:circle", "sprite:ring", "sprite:star", "sprite:heart"], "bgSprite_S": ["sprite:circle", "sprite:ring", "sprite:star", "sprite:heart"],
              "lvInfo": "@O", "itemParent": "@Deep", "nowLv": "@World name", "canvasGroup": "@"})",
            R"(, {"name": "World name", "Text": {}})");
        const std::string level =
            R"({"name": "Level", "rect": [0, 0, 9, 9], "TorvenikEnter.UIPoolItem": {}, "TorvenikEnter.LvItme": {"icon": "@", "lvText": "@N", "lvItmeType": ")";
        const std::string rest = R"("}, "Image": {}, "children": [{"name": "N", "Text": {}}]})";
        auto& bar = *UIPool::instance;
        bar.itemPrefab[1] = Instantiate(ParseTemplate(level + "Natural" + rest, "test"), Find("Effects")->transform);
        bar.itemPrefab[2] = Instantiate(ParseTemplate(level + "Boss" + rest, "test"), Find("Effects")->transform);
    }
};

// ---- levels ----------------------------------------------------------------------------------------------------------------------

TEST_F(TorvenikTest, AClearedLevelCountsOnceAndTheCountOutlivesTheApp) {
    for (int run = 0; run < 2; ++run) {
        {
            tq::NativeHost host("Torvenik", 3);
            host.RunFor(Built);
            for (int i = ScenesInfo::instance->allKillEnemyNum; i > 0; --i) ScenesInfo::instance->AddKillEnemy();
            Hero().TestGameOver();
            host.RunFor(8);  // he strikes whom he meets on his way out, in slow motion
            EXPECT_THAT(host.messages, ElementsAre("Finish [true, 100]", "Close"));
        }
        EXPECT_EQ(Data().scenesLevelOK, (List<int>{61, 60, 60, 60}));
        std::map<std::string, std::string> kept;
        for (auto* key : {AppData::Key, "TorvenikEnter.Lv_3"}) kept[key] = Preferences::GetText(key);
        Restart();
        for (auto& [key, text] : kept) Preferences::SetText(key, text);
    }
}

TEST_F(TorvenikTest, AWinThatTheHostFailsMeanwhileIsALoss) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    for (int i = ScenesInfo::instance->allKillEnemyNum; i > 0; --i) ScenesInfo::instance->AddKillEnemy();
    Hero().TestGameOver();
    host.RunFor(1);
    TorvenikEnter::Instance()->Fail();
    host.RunFor(5);
    EXPECT_THAT(host.messages, ElementsAre("Finish [false, false, 0]"));
}

TEST_F(TorvenikTest, ExtraHealthTakesTheDamageFirstAndAShieldAllOfIt) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    Hero().maxbloodVolume = Hero().bloodVolume = 40;
    Hero().AddOtherHp(0.5);
    Hero().ReduceBloodVolume(30);
    EXPECT_EQ(Hero().bloodVolume, 30);
    EXPECT_EQ(Hero().otherHp, 0);
    Hero().invincible = true;
    Hero().ReduceBloodVolume(30);
    EXPECT_FALSE(Hero().dieBool);
    Hero().invincible = false;
    Hero().Die(true);
    host.RunFor(2.1);
    EXPECT_THAT(host.messages, ElementsAre("Finish [false, false, 0]"));
}

TEST_F(TorvenikTest, ABlastThatHeSurvivesMayBeTheLastKill) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    for (int i = ScenesInfo::instance->allKillEnemyNum; i > 1; --i) ScenesInfo::instance->AddKillEnemy();
    Hero().AddOtherHp(1.5f);
    FindComponent<AIEnemy>()->Blast();
    host.RunFor(8);
    EXPECT_THAT(host.messages, ElementsAre("Finish [true, 100]", "Close"));
}

// As after a blow, in whose slow motion he gains speed. After the last kill no tile counts.
TEST_F(TorvenikTest, AnArrowTileTurnsWhoeverComesFast) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(1);
    for (bool over : {false, true}) {
        Hero().moveObj->position({2, 0, 0.5f});
        Hero().moveDirection = 2;
        Hero().moveSpeed = 150;
        Hero().gameOver = over;
        Hero().RaycastHit();
        host.RunFor(0.3);
        EXPECT_EQ(Hero().moveObj->position().z < 0, !over);  // it leads down
    }
}

TEST_F(TorvenikTest, WhoHasReadWhyHeWasSeenStrikesTheGuardBeforeHim) {
    tq::NativeHost host("Torvenik", 2);
    host.Touches("1.77 drag 0.5 0.3 by 0 0.2 in 0.2\n+0.8 tap Teach/Close");
    host.RunFor(5);
    EXPECT_EQ(ScenesInfo::instance->killEnemyNum, 1);
}

TEST_F(TorvenikTest, AFingerThatTremblesRepeatsTheLastSwipeButNoneOnAButton) {
    tq::NativeHost host("Torvenik", 3);
    host.Touches("1 drag StopBtn by pixels -60 0 in 0.2\n2 drag 0.5 0.3 by pixels 0 2 in 0.1");
    host.RunFor(1.9);
    EXPECT_FLOAT_EQ(Hero().moveObj->position().x, 0);
    Hero().moveDirection = 1;
    host.RunFor(1);
    EXPECT_FLOAT_EQ(Hero().moveObj->position().x, 3);
}

TEST_F(TorvenikTest, ASwipeMayBeginWhileThePauseCloses) {
    tq::NativeHost host("Torvenik", 3);
    host.Touches("1 tap StopBtn\n1.5 tap StopDlg/Panel/CloseBtn\n1.6 drag 0.3 0.4 by 0.3 0 in 0.3");
    host.RunFor(2.5);
    EXPECT_FLOAT_EQ(Hero().moveObj->position().x, 3);
}

// Poison alone never kills; frost holds whom a blow has thrown.
TEST_F(TorvenikTest, AGuardWithHealthLeftJumpsAwayAndFreezes) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    const auto guard = EnemyPool::instance->GetComponentInChildren<AIEnemy>();
    Hero().skill_5 = 0.5f;
    Hero().skill_7 = 1;
    Hero().attackNum = 10;
    guard->enemyPropItem.hp = 1004;
    Hero().endPoint = guard->transform->position();
    guard->ReduceBloodVolume(1000, true);
    host.RunFor(0.5);
    EXPECT_TRUE(guard->jumpIng);
    host.RunFor(1);
    EXPECT_TRUE(guard->jumpEndStop);
    EXPECT_EQ(guard->transform->position().y, 0.5f);
    host.RunFor(1.2);
    EXPECT_FALSE(guard->jumpEndStop);
    EXPECT_LT(guard->enemyPropItem.hp, 0);
    EXPECT_FALSE(guard->dieBool);
    Hero().ATK_HIKE = true;
    guard->ReduceBloodVolume(1, true);
    host.RunFor(1);
    EXPECT_FALSE(guard);
}

TEST_F(TorvenikTest, ARowOfTheGuardsWithoutAKeyJoinsTheEntryAbove) {
    EnemyPropConfig table;
    auto row = [](const std::string& key, const std::string& kind, const std::string& cell) {
        List<std::string> cells(23, cell);
        cells[0] = key;
        cells[1] = kind;
        for (int i = 17; i < 23; ++i) cells[i] = "1";
        return cells;
    };
    table.ReSetData({}, {row("60", "4", "2"), row("", "5", ""), row("60", "6", "3")});
    ASSERT_EQ(table.infos.count(), 2);
    const auto& rows = table.GetInfo("60")->nemyPropItemList;
    ASSERT_EQ(rows.count(), 2);
    EXPECT_EQ(rows[1].atk, 50);
    EXPECT_EQ(rows[1].hp, 100);
    EXPECT_EQ(rows[1].vision_range, 1.2f);
    EXPECT_THROW(table.ReSetData({}, {row("", "5", "")}), Error);
    EXPECT_THROW(table.ReSetData({}, {row("7", "5", "")}), Error);
}

TEST_F(TorvenikTest, ABambooBendsAwayWhicheverWayItStands) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    const auto bamboo = Find("Bamboo(Clone)")->GetComponent<Obstacles>();
    const char* bends[4][4] = {
        {"Left", "Right", "Up", "Down"}, {"Up", "Down", "Right", "Left"}, {"Right", "Left", "Down", "Up"}, {"Down", "Up", "Left", "Right"}};
    for (int quarter = 0; quarter < 4; ++quarter)
        for (int move = 0; move < 4; ++move) {
            bamboo->transform->localEulerAngles({0, 90.f * float(quarter), 0});
            bamboo->PlayHuaPanAnim(move);
            EXPECT_EQ(bamboo->shuAnim->CurrentState().name, bends[quarter][move]) << quarter << " " << move;
        }
}

TEST_F(TorvenikTest, ASecondFingerInThePauseLeavesTheRunsScreen) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    RunDlg::instance->BtnClick(RunDlg::instance->stopBtn);
    host.RunFor(0.3);
    for (auto* button : {"CloseBtn", "GiveUpBtn"}) Ui().GetDlg<StopDlg>()->BtnClick(Button(button));
    host.RunFor(0.3);
    EXPECT_FALSE(Hero().stopBool);
    EXPECT_TRUE(RunDlg::instance->object->active());
}

TEST_F(TorvenikTest, ThePauseHoldsABlowAndANewRunForgetsTheLastLoss) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(1);
    const auto guards = FindAllComponents<AIEnemy>();
    const auto guard = *std::ranges::find(guards, AiEnemyId::aiEnemy14, [](auto& g) { return g->Kind(); });
    const float before = Hero().bloodVolume;
    guard->attackBool = true;  // else he would walk on
    guard->PlayAnim(guard->atkAnimName, true);
    RunDlg::instance->BtnClick(RunDlg::instance->stopBtn);
    host.RunFor(2);
    EXPECT_EQ(Hero().bloodVolume, before);
    EXPECT_TRUE(host.entry->windowOpen());
    EXPECT_EQ(Time::timeScale(), 1) << "traps and bullets go on";
    Input::FeedKey(Key::Escape, true);
    host.RunFor(0.5);
    EXPECT_FALSE(host.entry->windowOpen());
    EXPECT_LT(Hero().bloodVolume, before);

    Hero().Die(false);
    host.RunFor(1.5);
    Hero().Init(false);
    host.RunFor(1.5);
    EXPECT_THAT(host.results, IsEmpty());
}

// ---- what only the main layer opens ----------------------------------------------------------------------------------------------

TEST_F(TorvenikTest, CopiesOfAMovingObjectStayBehindForAWhile) {
    auto ball = Instantiate(ParseTemplate(R"({"name": "Ball", "sphere": "#ffffff", "TorvenikEnter.Shadow": {"lifeCycle": 0.35}})", "test"));
    auto& copies = ball->GetComponent<Shadow>()->objs;
    auto pass = [](int frames) {
        while (frames-- > 0) Frame();
    };
    pass(9);
    ball->transform->position({5, 0, 0});
    ASSERT_EQ(copies.count(), 1);
    const Ref<SceneObject> first = copies[0];
    EXPECT_EQ(first->transform->position(), Vector3());
    pass(60);
    EXPECT_FALSE(first);
    EXPECT_EQ(copies.count(), 3);
    ball->SetActive(false);
    EXPECT_FALSE(Find("Shadow"));
}

TEST_F(TorvenikTest, TheMainLayerSellsLendsAndUpgrades) {
    tq::NativeHost host("Torvenik", 3);
    PlaceMain();
    Data().lockPlayerBool[2] = Data().unLockTailBool[2] = Data().unLockWeaponBool[2] = false;
    Data().moneyNum = 500;
    for (auto& hero : ConfigManager::instance->SkinConfig->infos) hero.type = hero.id == 2 ? UnlockWay::Advert : UnlockWay::Money;
    host.RunFor(Built);
    Ui().ShowLayer<MainLayer>();
    auto& main = *MainLayer::instance;
    EXPECT_EQ(Hero().bloodVolume, 50);

    main.OnBtnListener(Button("AddAtkBtn"));
    EXPECT_EQ(Data().moneyNum, 400);
    EXPECT_EQ(Hero().attackNum, 30);
    EXPECT_EQ(main.upInfo[0].cost, 245);
    main.SkillAd(MainLayer::UpType::offLine);
    AnswerAdvert("false");
    EXPECT_EQ(Data().offLineLv, 0);
    main.SkillAd(MainLayer::UpType::offLine);
    AnswerAdvert("True");
    EXPECT_EQ(Data().offLineLv, 1);

    const auto weapon = main.heroEffectInfo.weaponItemList[2];
    weapon->BtnClick();
    EXPECT_TRUE(Find("Buy"));
    for (int press = 0; press < 2; ++press) main.OnBtnListener(Button("BuyBtn"));
    EXPECT_TRUE(Data().unLockWeaponBool[2]) << "paid, whatever ends the clip of its lock";
    host.RunFor(0.1);
    EXPECT_EQ(Data().moneyNum, 100) << "paid once";
    EXPECT_EQ(Data().weaponId, 2);
    const auto trail = main.heroEffectInfo.effectItemList[2];
    trail->BtnClick();
    trail->ActBuy();
    EXPECT_TRUE(Ui().GetDlg<shella::TableTipDlg>()->object->active()) << "too dear";
    EXPECT_FALSE(Data().unLockTailBool[2]);

    main.heroEffectInfo.heroItemList[2]->BtnClick();
    main.OnBtnListener(Button("BuyBtn"));
    AnswerAdvert("true");
    EXPECT_TRUE(Find("Trying"));
    Hero().Recovery();
    EXPECT_EQ(Hero().bloodVolume, 3) << "the borrowed hero's";
    main.OnBtnListener(Button("SoundBtn"));
    EXPECT_FALSE(SoundManager::instance->isEffectOn());
}

TEST_F(TorvenikTest, AWorldOpensAfterTheOneBeforeAndShowsItsLevels) {
    tq::NativeHost host("Torvenik", 3);
    PlaceMain();
    PlaceBanner();
    Data().scenesLevelOK[0] = 59;
    host.RunFor(Built);
    Ui().ShowLayer<MainLayer>();
    const auto world = MainLayer::instance->sceneItemList[0];
    EXPECT_FALSE(Data().unLockScenesBool[1]);
    Data().scenesLevelOK[0] = 60;
    world->Init();
    world->BtnClick();
    EXPECT_EQ(ScenesInfo::instance->scenesId, 0) << "its lock is still opening";
    host.RunFor(0.1);
    EXPECT_TRUE(Data().unLockScenesBool[1]);
    const auto levels = ScenesInfo::instance->levelsInfo;
    Instantiate(levels->child(0), levels);
    world->BtnClick();
    host.RunFor(0.3);
    EXPECT_EQ(TopLevelsDlg::instance->nowLv->text(), "2.SNOWY CHRISTMAS");
    const auto& bar = TopLevelsDlg::instance->lvItmeList;
    ASSERT_EQ(bar.count(), 60);
    EXPECT_EQ(bar[9]->lvItmeType, LvItme::Kind::Boss);
    EXPECT_EQ(bar[59]->lvText->text(), "60");
    host.RunFor(1.5);
    EXPECT_FALSE(TopLevelsDlg::instance->object->active()) << "it fades as the level begins";
    world->BtnClick();
    EXPECT_EQ(TopLevelsDlg::instance->canvasGroup->alpha, 1) << "and is back for the next";
}

TEST_F(TorvenikTest, ADayIsClaimedOnceAndTheCycleGoesOnWithTheDate) {
    tq::NativeHost host("Torvenik", 3);
    PlaceMain();
    Place(
        "SignInDlg",
        R"("TorvenikEnter.SignInDlg": {"signInItem": "@Day", "itemParent": "@Deep", "getBtn": "@GetBtn", "getBtnOk": "@O", "adGetBtn": "@AdGetBtn", "adGetBtnOk": "@O2", "anim": "@A"})",
        R"(, {"name": "GetBtn"}, {"name": "AdGetBtn"}, {"name": "Day", "rect": [0, 0, 9, 9], "TorvenikEnter.SignInItem": {"bgList": ["@M", "@M"], "moneyIcon": "@J", "heroIcon": "@J", "tailIcon": "@J",
            "iconSpriteLsit": ["sprite:star", "sprite:star", "sprite:star", "sprite:star"], "tailSprite": ["sprite:star", "sprite:star"], "dayText": "@D", "moneyNum": "@N", "objTypeList": ["@M"], "ok": "@Ok", "starsObj": "@S"},
            "children": [{"name": "M"}, {"name": "Ok"}, {"name": "J", "Image": {}}, {"name": "D", "Text": {}}, {"name": "N", "Text": {}}, {"name": "S", "ParticleSystem": {}}]})");
    Data().lockPlayerBool[1] = false;
    host.RunFor(Built);
    Ui().ShowLayer<MainLayer>();
    host.RunFor(0.1);
    for (int day = 0; day < 6; ++day) {
        EXPECT_EQ(Data().yesDay, day);
        MainLayer::instance->OnBtnListener(Button("SignInBtn"));
        auto& dialog = *SignInDlg::instance;
        for (int press = 0; press < 2; ++press) dialog.BtnClickList(dialog.getBtn);
        host.RunFor(1.2);
        EXPECT_FALSE(dialog.object->active());
        EXPECT_EQ(Data().lockPlayerBool[1], day >= 2) << "the third day brings a hero";
        DatasInfo::instance->TimeInfo();
        EXPECT_EQ(Data().yesDay, day) << "once a day";
        Time::wallMilliseconds(Time::wallMilliseconds() + 24 * 3600 * 1000);
        DatasInfo::instance->TimeInfo();
    }
    EXPECT_EQ(Data().yesDayAll, 6);
    Ui().ShowDlg<SignInDlg>();
    EXPECT_EQ(SignInDlg::instance->signInItemList[5]->moneyNum->text(), "+1100");
    EXPECT_EQ(Data().moneyNum, 0) << "no dialog pays";
}

TEST_F(TorvenikTest, TheGalleryWearsSellsAndGives) {
    tq::NativeHost host("Torvenik", 3);
    PlaceMain();
    std::string heroes, names;
    for (int i = 0; i < 6; ++i) {
        const std::string id = std::to_string(i);
        names += (i ? ", \"@Skin " : "\"@Skin ") + id + "\"";
        heroes += Replace(
            R"(, {"name": "Skin ID", "TorvenikEnter.SkinItem": {"center": "@O", "id": ID, "lockObj": "@L", "select": "@O2", "use": "@O3", "lockAnim": "@A", "lock_1": "@P"}, "children": [{"name": "L"}]})",
            "ID", id);
    }
    Place(
        "SkinDlg",
        R"("TorvenikEnter.SkinDlg": {"weapIcon": "@I", "weapIconList": ["sprite:star", "sprite:star", "sprite:star", "sprite:star", "sprite:star", "sprite:star"], "buyBtn": "@B", "butPricet": "@T", "playerName": "@T",
             "selectBtn": "@O", "playBtn": "@Play", "sing_In": "@Sign", "use": "@Mark", "skinItemList": [)" +
            names + "]}",
        heroes + R"(, {"name": "Play"}, {"name": "Sign"}, {"name": "Mark"})");
    Data().lockPlayerBool = {true, false, false, false, true, true};
    Data().moneyNum = 1400;
    for (auto& hero : ConfigManager::instance->SkinConfig->infos) hero.price = 800;
    host.RunFor(Built);
    Ui().ShowLayer<MainLayer>();
    Ui().ShowDlg<SkinDlg>(std::map<std::string, bool>{{"signIn", true}});
    host.RunFor(0.1);
    EXPECT_EQ(Data().nowPlayerId, 1) << "the sign-in's";
    auto& gallery = *SkinDlg::instance;
    for (int id : {2, 3}) {
        gallery.skinItemList[id]->BtnClickList({});
        gallery.BtnClickList(Button("BuyBtn"));
        host.RunFor(0.1);
    }
    EXPECT_EQ(Data().moneyNum, 600);
    EXPECT_EQ(Data().lockPlayerBool, (List<bool>{true, true, true, false, true, true}));
    EXPECT_EQ(Data().nowPlayerId, 2);
    gallery.skinItemList[4]->BtnClickList({});
    EXPECT_EQ(Data().nowPlayerId, 4);
}

// ---- what nothing opens ----------------------------------------------------------------------------------------------------------

TEST_F(TorvenikTest, AnOfferStrengthensTheHeroForThisLevel) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    const auto card =
        Place(
            "Card",
            R"("TorvenikEnter.ChooseItem": {"getBtn1": "@GetBtn1", "getBtn2": "@O", "takenMark": "@I", "textList": ["@T"], "bg": ["@I", "@Copy"], "icon": ["@I", "@I"], "icon2": ["@I", "@I"], "skillName": ["@T", "@T"]})",
            R"(, {"name": "GetBtn1"}, {"name": "Copy", "Image": {}})")
            ->GetComponent<ChooseItem>();
    card->object->SetActive(true);
    auto& screen = *RunDlg::instance;
    screen.spriteList = screen.bgMaskList = screen.icon2SpriteList = List<Ref<Sprite>>(8, screen.killSpriteList[0]);
    for (int draw = 0; draw < 20; ++draw) {
        screen.firstBool = true;
        screen.RandomItem();
        EXPECT_FALSE(screen.randomItemList.Contains(3) || screen.randomItemList.Contains(4)) << "not in the first offer";
    }
    Hero().maxbloodVolume = Hero().bloodVolume = 10;
    for (int item = 0; item < 8; ++item) {
        screen.firstBool = screen.freeBool = screen.freeBool2 = true;
        card->Init(ChooseItem::BuyITemType(item));
        EXPECT_EQ(card->index, 0);
        for (int press = 0; press < 2; ++press) card->BtnClick(card->getBtn1);
        host.RunFor(1);
        Hero().bloodVolume = Hero().maxbloodVolume;
    }
    EXPECT_EQ(Hero().maxbloodVolume, 12);
    EXPECT_FLOAT_EQ(Hero().ATK_UP, 0.1f);
    EXPECT_FLOAT_EQ(Hero().otherHp, 12 * 0.2f);
    EXPECT_TRUE(Hero().ATK_HIKE);
    EXPECT_EQ(Hero().skill_7, 1);
    screen.freeBool = false;
    card->Init(ChooseItem::Skill_0);
    card->BtnClick(card->getBtn1);
    AnswerAdvert("false");
    EXPECT_FALSE(card->clickBool);
}

TEST_F(TorvenikTest, TheDialogsThatNothingOpensWork) {
    tq::NativeHost host("Torvenik", 3);
    std::string stars = R"(["sprite:star")";
    for (int kind = 1; kind < 19; ++kind) stars += R"(, "sprite:star")";
    stars += "]";
    Place(
        "ReadyDlg",
        R"("TorvenikEnter.ReadyDlg": {"anim": "@A", "iconSprite": )" + stars +
            R"(, "gameTypeSprite": ["sprite:star", "sprite:star"], "lv": "@T", "timeText": "@T", "gameType": "@I", "itemParent": "@Rows", "item": "@Row", "uiCamera": "@C"})",
        R"(, {"name": "Rows", "rect": [0, 0, 9, 9], "children": [{"name": "Row", "rect": [0, 0, 9, 9], "TorvenikEnter.ReadyItem": {"icon": "@J", "des": "@D", "num": "@N"}, "children": [{"name": "J", "Image": {}}, {"name": "D", "Text": {}}, {"name": "N", "Text": {}}]}]})");
    Place(
        "ReviveDlg",
        R"("TorvenikEnter.ReviveDlg": {"countDownText": "@T", "stepsText": "@T", "reviveBtn": "@B", "closeBtn": "@B2", "quickenBtn": "@B", "reviveAnim": "@A", "centerAnim": "@A", "title": "@I", "titleSprite": ["sprite:star", "sprite:star"], "stepsObj": "@O"})");
    Place("RewardDlg", R"("TorvenikEnter.RewardDlg": {"closeBtn": "@CloseBtn", "weapIcon": "@I", "weapIconList": )" + stars + "}",
          R"(, {"name": "CloseBtn"})");
    Place("OffLineDlg", R"("TorvenikEnter.OffLineDlg": {"anim": "@A", "moneyText": "@T", "getBtn": "@B", "getBtnX": "@B2"})");
    Place("AddMoneyDlg", R"("TorvenikEnter.AddMoneyDlg": {"anim": "@A", "moneyText": "@T"})");
    Place("UpLvDlg", R"("TorvenikEnter.UpLvDlg": {})");
    host.RunFor(Built);

    Ui().ShowDlg<ReadyDlg>();
    EXPECT_FALSE(Hero().gameStart);
    const auto rows = Find("Rows")->transform;
    EXPECT_EQ(rows->childCount(), 6);
    EXPECT_EQ(rows->child(0)->GetComponentsInChildren<Text>()[1]->text(), "x1");
    host.RunFor(3.2);
    EXPECT_TRUE(Hero().gameStart);

    Hero().Die(false);
    Ui().ShowDlg<ReviveDlg>();
    auto& revive = *Ui().GetDlg<ReviveDlg>();
    revive.OnClickBtnList(Button("ReviveBtn"));
    AnswerAdvert("true");
    host.RunFor(0.1);
    EXPECT_FALSE(Hero().dieBool);
    EXPECT_TRUE(Hero().invincible);

    Ui().ShowDlg<RewardDlg>();
    const auto close = Ui().GetDlg<RewardDlg>()->closeBtn;
    host.RunFor(1.9);
    EXPECT_FALSE(close->active());
    host.RunFor(0.2);
    Ui().GetDlg<RewardDlg>()->BtnClickList(close);

    Ui().HideDlg<RunDlg>();
    Data().offLineLv = 3;
    Data().beginSwitchTime = "2020-01-01 00:00:00";
    App::instance->CheckTime();
    EXPECT_EQ(OffLineDlg::instance->moneyNum, 77);
    OffLineDlg::instance->BtnClickList(Button("GetBtn"));
    Ui().ShowDlg<AddMoneyDlg>();
    Ui().GetDlg<AddMoneyDlg>()->BtnClickList(Button("CloseBtn"));
    Ui().ShowDlg<UpLvDlg>();
    Ui().HideDlg<UpLvDlg>();
    host.RunFor(1.2);
    EXPECT_FALSE(Ui().IsShowDlg());
}

struct Service : IBaseSDK {
    int loads = 0;
    List<std::string> told;
    void LoadAd() override { ++loads; }
    void HideAd(AdType) override {}
    void DoStatisticsEvent(const std::string&, const std::string& name, const std::string& value) override { told.Add(name + value); }
    void DoStatisticsLevel(int level, LevelStatus status) override { told.Add(Format("{} {}", level, int(status))); }
    void DoVibration(int) override {}
    void DoShare(const std::string&) override {}
};

TEST_F(TorvenikTest, AnInstalledServiceHearsOfTheLevelAndShowsAdverts) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    auto control = SDKControl::Instance();
    const auto service = std::make_shared<Service>();
    control->baseSDK = service;
    EXPECT_EQ(Data().languageType, LanguageType::Chinese) << "at first, whatever is read here";
    control->DoStatisticsLevel(LevelStatus::Finish);
    control->TellWatched("signInAD", true);
    EXPECT_THAT(service->told, ElementsAre("6 1", R"(adWatch{"adUnit":"signInAD","adComplete":"complete"})"));
    bool watched = false;
    control->ShowAd(AdType::VIDEO, [&](bool whole) { watched = whole; });
    EXPECT_TRUE(watched);
    for (int frame = 0; frame < 5000; ++frame) control->Update();
    EXPECT_EQ(service->loads, 3) << "every twenty seconds, three times";
}

TEST_F(TorvenikTest, MoneyFliesToItsCounterAndToTheHero) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    const auto bar = Place("Money bar", R"("TorvenikEnter.TopMoney": {"moneyIcon": "@O", "moneyNum": "@T"})");
    int arrived = 0;
    EfPool::instance->CreateUI(Ef::Coin, {}, TopMoney::instance ? TopMoney::instance->moneyIcon->transform : bar->transform, 10, 50,
                               [&] { ++arrived; });
    Hero().REWARD_UP = true;
    EfPool::instance->Create(Ef::CoinBurst, Hero().rayPoint->position(), 5, 10, [] {});
    host.RunFor(2);
    EXPECT_EQ(arrived, 10);
    EXPECT_NEAR(Data().moneyNum, 70, 1e-6);
    bar->SetActive(true);
    EXPECT_EQ(TopMoney::instance->moneyNum->text(), "70");
    auto& screen = *RunDlg::instance;
    screen.ShowBossBlood(400);
    screen.ReduceBossBlood(100);
    host.RunFor(0.6);
    EXPECT_EQ(screen.bossBloodNolume->text(), "100");
    EXPECT_NEAR(screen.bossFillAm->fillAmount(), 0.25, 1e-5);
    screen.ReduceBossBlood(-5);
    host.RunFor(0.6);
    EXPECT_FALSE(screen.bossBlood->active());
}

TEST_F(TorvenikTest, TheSecondsRunOutOnlyWhileTheyCount) {
    tq::NativeHost host("Torvenik", 3);
    host.RunFor(Built);
    auto& scenes = *ScenesInfo::instance;
    auto& screen = *RunDlg::instance;
    scenes.gameType = ScenesInfo::GameType::time;
    scenes.allTime = 2;
    screen.ShowRunCountDown(true);
    Hero().stopBool = true;
    host.RunFor(3);
    EXPECT_FALSE(Hero().dieBool);
    Hero().stopBool = false;
    host.RunFor(2.1);
    EXPECT_TRUE(Hero().dieBool);
    EXPECT_EQ(screen.runCountDown->countDownText->text(), "0s");
}

}
