// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/preferences.h"
#include "engine/device/haptics.h"
#include "minigames/games/races_and_runners/prindovel/GamePlayer.h"
#include "minigames/games/races_and_runners/prindovel/Lists.h"
#include "minigames/games/races_and_runners/prindovel/Props.h"
#include "minigames/games/races_and_runners/prindovel/RoadManager.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"
#include "tests/minigames/games/GameTest.h"

using namespace Prindovel;

class PrindovelTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void Open(int level = 1) {
        host.emplace("Prindovel", level);
        host->RunFor(0.3);
    }
    static float RunnersZ() { return GamePlayer::Instance()->targetPos.z; }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
};

TEST_F(PrindovelTest, RowsAreFoundByTheirDistance) {
    const auto level = New<LevelData>();
    level->rawData = {"0,0,1002", "-1,3000", "2000", "1001", "0"};
    level->OnLoad();
    EXPECT_THAT(level->GetCells(-0.5f), ElementsAre(0, 0, 1002));
    EXPECT_THAT(level->GetCells(2.2f), ElementsAre(1001));
    EXPECT_THAT(level->GetCells(-1.2f), IsEmpty());
    EXPECT_THAT(level->GetCells(4.1f), IsEmpty());
    EXPECT_EQ(level->GetPropOver(), 3);
    level->levelCell.clear();
    level->rawData = {"1002", "box"};
    level->OnLoad();
    EXPECT_EQ(level->GetPropOver(), 0);
    EXPECT_THAT(std::exchange(errors, {}), testing::SizeIs(1));
}

TEST_F(PrindovelTest, ItPlaysWithoutTheBundlesThatItMakesNoUseOf) {
    host.emplace("Prindovel", 1, tq::HostManners{.loader = [](std::string path, Callback<void(Ref<Object>)> reply) {
                     if (path.ends_with(".asset")) reply(nullptr);
                     else tq::NativeHost::LoadAtOnce(path, reply);
                 }});
    host->RunFor(0.5);
    EXPECT_EQ(host->entry->State(), tq::GAME_STATE::PLAYING);
}

// Also while the camera still swings behind the runner, and when the run is over.
TEST_F(PrindovelTest, APauseChangesNothing) {
    Open();
    auto pause = [&] {
        host->entry->Pause();
        host->RunFor(1);
        const float z = RunnersZ();
        host->entry->Resume();
        host->RunFor(0.2);
        return RunnersZ() - z;
    };
    EXPECT_EQ(pause(), 0);
    UIGame::Get()->OnStartClick();
    host->RunFor(0.1);
    EXPECT_NEAR(pause(), 2, 0.2);
    EXPECT_TRUE(AudioManager::Instance()->bgAudioSource->isPlaying());
    UIGame::Get()->OnPauseClick();
    EXPECT_EQ(pause(), 0);  // the player's own pause goes on
    UIPause::Get()->OnBtnClick(CreateObject(UIPause::CONTINUE_BTN, host->entry->gameObj->transform));
    EXPECT_NEAR(pause(), 2, 0.2);
    GamePlayer::Instance()->OverGame();
    GamePlayer::Instance()->OverGame();
    EXPECT_EQ(pause(), 0);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}

TEST_F(PrindovelTest, AnotherRunKeepsNothingOfTheLast) {
    Open();
    UIGame::Get()->OnStartClick();
    host->RunFor(1);
    GamePlayer::Instance()->PassGame(RoadManager::Instance()->roadEnd->transform);
    host->entry->Reset();
    host->RunFor(2);
    EXPECT_THAT(host->results, IsEmpty());
    EXPECT_EQ(GamePlayer::Instance()->transform->position(), Vector3::zero);
    host->entry->Fail();
    host->entry->Reset();
    host->RunFor(0.5);
    EXPECT_TRUE(GamePlayer::Instance()->anim->CurrentState().IsName("sonic02_cat_idle1"));
}

TEST_F(PrindovelTest, TheStormEndsWithItsRun) {
    Open();
    auto storm = [&] {
        UIGame::Get()->OnStartClick();
        host->RunFor(1);
        GameData::energyCount = 30;
        UIGame::Get()->UpdateBar();
        host->RunFor(0.1);
        EXPECT_TRUE(GameData::isSuper() && FxManager::Instance()->GetFx(FxDefine::SUPER_FX));
    };
    storm();
    UIGame::Get()->OnPauseClick();
    host->RunFor(6);
    EXPECT_FALSE(GameData::isSuper()) << "a pause doesn't hold it";
    storm();
    UIPause::Get()->OnBtnClick(CreateObject(UIPause::RESTART_BTN, host->entry->gameObj->transform));
    EXPECT_FALSE(GameData::isSuper() || FxManager::Instance()->GetFx(FxDefine::SUPER_FX));
    storm();
    host->entry->Fail();
    host->RunFor(6);
    EXPECT_TRUE(GamePlayer::Instance()->anim->CurrentState().IsName("over"));
}

TEST_F(PrindovelTest, AnEffectsTimeEndsWithItsOwner) {
    Open();
    const auto effects = FxManager::Instance();
    int ended = 0;
    auto play = [&] { return effects->PlayFx(FxDefine::SUPER_FX, {}, 0, 0, 0, [&] { ++ended; }); };
    const auto first = play();
    host->RunFor(3);
    first->Stop(false);
    effects->ReleaseFx(first);
    EXPECT_EQ(play(), first);
    host->RunFor(3);
    EXPECT_EQ(effects->GetFx(FxDefine::SUPER_FX), first);
    host->RunFor(3);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(effects->GetFx(FxDefine::SUPER_FX), nullptr);
    EXPECT_EQ(effects->fxPool[FxDefine::SUPER_FX].count(), 1);
}

TEST_F(PrindovelTest, TheComboIsARowOfDigits) {
    Open();
    const auto row = UIGame::Get()->fontContainer;
    auto shown = [&](const char* text) {
        row->SetText(text);
        std::string digits;
        for (auto& digit : row->fontObjs)
            if (digit.obj->object->activeSelf()) digits += Format("{}@{} ", digit.key, digit.obj->transform->localPosition().x);
        return digits;
    };
    row->fontWidth = 37;
    EXPECT_EQ(shown("9"), "9@0 ");
    EXPECT_EQ(shown("1-0"), "1@-18.5 0@18.5 ");
    EXPECT_EQ(shown("1"), "1@0 ");
    EXPECT_EQ(row->fontObjs.count(), 2);
}

TEST_F(PrindovelTest, TwoFingersDontSteer) {
    Open();
    UIGame::Get()->OnStartClick();
    host->Touches("0.5 drag 0.5 0.3 hold 0.2 by 0.2 0 in 0.3\n0.6 second 0.3 0.3 down");
    host->RunFor(1);
    EXPECT_EQ(GamePlayer::Instance()->offsetX, 0);
}

TEST_F(PrindovelTest, ABoxIsFeltAndCounts) {
    Open();
    const int felt = Haptics::Played();
    UIGame::Get()->OnStartClick();
    host->RunFor(4);  // straight ahead; the first four boxes overlap the middle
    EXPECT_EQ(GameData::comboCount, 3);
    EXPECT_EQ(GameData::score, 8 + 10 + 12);
    EXPECT_EQ(Haptics::Played() - felt, 3);
}

TEST_F(PrindovelTest, WhatWasPutBackIsTheNextOne) {
    Open();
    const auto props = PropManager::Instance();
    const auto obstacles = ObstacleManager::Instance();
    const auto road = RoadManager::Instance();
    obstacles->obstacleInfos.resize(1);
    const auto box = props->GetOfType(PropType::Box, 0, 0, 30);
    const auto obstacle = obstacles->Get(0, 0, 30);
    const auto piece = road->Get(0);
    props->Put(box);
    obstacles->Put(obstacle);
    road->Put(piece);
    EXPECT_EQ(props->GetOfType(PropType::Box, 1, 0, 40), box);
    EXPECT_EQ(obstacles->Get(1, 0, 40), obstacle);
    EXPECT_EQ(road->Get(0), piece);
    EXPECT_EQ(road->showingRoadList.Last(), piece);
}

// Nothing opens these screens.
TEST_F(PrindovelTest, TheResultIsStoredAndLeadsToOtherLevels) {
    const char* key = "DATA_UserData";
    Preferences::SetText(key, R"({"starData":{"pasquell":3,"dorrivet":1},"jewel":42})");
    Open(2);
    GameData::star = 2;
    GameData::jewel = 5;
    UIResult::Show(std::make_shared<UIResultOpenParam>());
    EXPECT_EQ(Preferences::GetText(key), R"({"starData":{"dorrivet":2,"pasquell":3},"jewel":47})");
    EXPECT_EQ(UIResult::Get()->items.count(), 3);
    for (int level : {3, 3}) {  // the last one again
        UIResult::Get()->OnClickNext();
        EXPECT_EQ(GameData::levelIndex, level);
        EXPECT_EQ(GameData::starValue, 96);
    }
    host->RunFor(1.3f);
    EXPECT_NEAR(RunnersZ(), 10, 0.5);

    UIMain::Show();
    EXPECT_EQ(UIMain::Get()->items[1]->nameText->text(), "dorrivet");
    UIMain::Get()->items[0]->OnClick();
    EXPECT_EQ(GameData::levelName, "pasquell");
    EXPECT_FALSE(UIMain::Get()->object->active() || UIGame::Get()->guideContainer->active());
    UIResult::Get()->OnClickBack();
    EXPECT_EQ(host->messages.Last(), "Close");
}

TEST_F(PrindovelTest, TheFrameRateIsShown) {
    Open();
    const auto fps = CreateObject("fps", host->entry->gameObj->transform)->AddComponent<GameFps>();
    fps->lFps = UIGame::Get()->scoreText;
    host->RunFor(1.1);
    EXPECT_THAT(fps->lFps->text(), testing::MatchesRegex("fps:(59|60|61)"));
}
