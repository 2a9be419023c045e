// Whole roads to a win and a loss are in tests/touches/.
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/keltavo3d/DeveloperTools.h"
#include "minigames/games/races_and_runners/keltavo3d/Doors.h"
#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"
#include "minigames/games/races_and_runners/keltavo3d/LevelData.h"
#include "minigames/games/races_and_runners/keltavo3d/MainPanel.h"
#include "minigames/games/races_and_runners/keltavo3d/SlideController.h"
#include "tests/minigames/games/GameTest.h"

using namespace Keltavo3D;

class Keltavo3DTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    Ref<PeopleController> crowd;
    Ref<PlayerController> hero, partner;

    void Open(int level = 1) {
        host.emplace("Keltavo3D", level);
        host->RunFor(0.1);
        crowd = FindComponent<PeopleController>();
        hero = Find(HeroName)->GetComponent<PlayerController>();
        partner = Find(PartnerName)->GetComponent<PlayerController>();
    }
    void FreePartner() {
        const auto column = FindComponent<RopePeopleController>();
        for (int cuts = column->transform->childCount(); cuts--;) column->MoveToTargetLocation();
        host->RunFor(1.5);
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
};

TEST_F(Keltavo3DTest, SixLevelsShareATemplate) {
    for (auto [level, name] : {std::pair{1, "1_6"}, {6, "1_6"}, {7, "7_12"}, {36, "31_36"}, {48, "43_48"}}) {
        std::string asked;
        tq::NativeHost("Keltavo3D", level, {.loader = [&](std::string path, auto) { asked = path; }}).RunFor(0.02);
        EXPECT_EQ(asked, Format("dezororevo/keltavo3d/prefab/levelcomponents/level{}a.prefab", name));
    }
    tq::NativeHost absent("Keltavo3D", 6);
    EXPECT_EQ(absent.entry->State(), tq::GAME_STATE::LOADING);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("no such level: 6"));
}

TEST_F(Keltavo3DTest, DoorsChangeHowAllThrow) {
    struct Row {
        const char *door, *number;
        float range, rate, newRange, newRate;
    };
    Open();
    FreePartner();
    const auto door = FindComponent<DoorTrigger>();
    for (auto& [name, number, range, rate, newRange, newRate] : {Row{"door_green", "+3", 8, 0, 11, 0},
                                                                 {"door_red", "-3", 8, 0, 6, 0},
                                                                 {"door_throwrate", "2", 8, 0.06f, 8, 0.0875f},
                                                                 {"door_throwrate", "-10", 8, 0, 8, -0.0625f},
                                                                 {"door_green", "many", 8, 0, 8, 0}}) {
        SCOPED_TRACE(Format("{} {}", name, number));
        crowd->Notify(range);
        crowd->ThrowRateNotify(rate);
        door->object->name(name);
        door->addNumText->text(number);
        door->OnTriggerEnter(hero->myCapsuleCollider);  // who runs on the other side, and brushes it
        for (auto& runner : {hero, partner}) {
            EXPECT_FLOAT_EQ(runner->forwardDistance, newRange);
            EXPECT_FLOAT_EQ(runner->throwRate, newRate);
        }
    }
}

TEST_F(Keltavo3DTest, OfTwoDoorsSideBySideTheBetterOneCounts) {
    Open();
    FreePartner();
    crowd->singleEntry = true;
    const auto doors = FindAllComponents<DoorTrigger>();
    for (auto [first, second, range, lit] :
         {std::tuple("2", "-1", 10, 0), {"-1", "2", 10, 1}, {"-1", "-4", 7, 0}, {"-4", "-1", 6, 0}, {"3", "5", 11, 0}}) {
        SCOPED_TRACE(Format("{} and {}", first, second));
        crowd->Notify(8);
        for (int i : {0, 1}) {
            doors[i]->previewSprite->sprite = nullptr;
            doors[i]->addNumText->text(i ? second : first);
            doors[i]->OnTriggerEnter((i ? hero : partner)->myCapsuleCollider);
        }
        EXPECT_EQ(hero->forwardDistance, float(range));
        EXPECT_EQ(partner->forwardDistance, float(range));
        EXPECT_TRUE(doors[lit]->previewSprite->sprite && !doors[1 - lit]->previewSprite->sprite);
    }
    // There the double door is the hero's alone.
    const auto twice = Instantiate(doors[0]->object)->AddComponent<DualShotTrigger>();
    twice->previewSprite = doors[0]->previewSprite;
    twice->transform->position({});
    twice->OnTriggerEnter(partner->myCapsuleCollider);
    EXPECT_FALSE(partner->isDoubleForm);
    twice->OnTriggerEnter(hero->myCapsuleCollider);
    EXPECT_TRUE(partner->isDoubleForm);
    DestroyNow(twice->object);
}

TEST_F(Keltavo3DTest, ASurvivorTakesTheMiddle) {
    for (bool heroDies : {true, false}) {
        Open();
        FreePartner();
        const auto limit = crowd->GetComponent<PosLimit>();
        EXPECT_FLOAT_EQ(limit->MaxPos(), 2.45f);
        EXPECT_NEAR(hero->transform->localPosition().x, 0.7f, 1e-3);
        EXPECT_NEAR(partner->transform->localPosition().x, -0.7f, 1e-3);
        const auto dead = heroDies ? hero : partner, survivor = heroDies ? partner : hero;
        dead->PlayerDeath();
        dead->PlayerDeath();  // by two things at once
        host->RunFor(2.2);
        EXPECT_NEAR(survivor->transform->localPosition().x, 0, 1e-3);
        EXPECT_FLOAT_EQ(limit->MaxPos(), 3.12f);
        EXPECT_THAT(host->results, IsEmpty());
        survivor->PlayerDeath();
        EXPECT_THAT(host->results, ElementsAre(Lost));
    }
}

TEST_F(Keltavo3DTest, TheDeadLieWhereTheyFell) {
    for (bool heroFirst : {true, false}) {
        Open();
        FreePartner();
        (heroFirst ? hero : partner)->PlayerDeath();
        host->RunFor(0.3);  // the other is on his way to the middle
        const auto last = heroFirst ? partner : hero;
        last->PlayerDeath();
        const Vector3 place = last->transform->position();
        host->RunFor(2.5);
        EXPECT_EQ(last->transform->position(), place);
    }
}

TEST_F(Keltavo3DTest, AWinOnTheStageIsLostByTheHostsFailAlone) {
    Open();
    hero->ReachedEvent();
    host->entry->Reset();  // refused: the crowd is on the stage
    EXPECT_TRUE(hero);
    host->entry->Fail();
    host->entry->Resume();
    host->RunFor(5);
    EXPECT_THAT(host->results, ElementsAre("Finish [false, 51]"));
}

TEST_F(Keltavo3DTest, SoundsShareSources) {
    Open();
    const auto audio = AudioManager::Instance();
    EXPECT_EQ(audio->allAudioSource.count(), 2);
    for (int i = 0; i < 4; ++i) audio->PlaySound(Cue::Lost, false);
    EXPECT_EQ(audio->allAudioSource.count(), 4);
    host->RunFor(4);
    audio->PlaySound(Cue::Taken, true);
    EXPECT_EQ(audio->allAudioSource.count(), 1);
    EXPECT_TRUE(audio->allAudioSource[0]->loop);
}

TEST_F(Keltavo3DTest, WhatNoLevelUses) {
    struct Package : AssetSource {
        const std::string file = "builtin/levels/level 2.prefab";
        std::optional<std::string> Read(const std::string& path) override {
            return path == file ? std::optional(R"({"name": "Level_02"})") : std::nullopt;
        }
        std::vector<std::string> Files(const std::string& prefix) override {
            return file.starts_with(prefix) ? std::vector{file} : std::vector<std::string>();
        }
    };
    const auto package = std::make_shared<Package>();
    AddAssetSource(package);
    Open();
    const auto press = [&](Key key) {
        Input::FeedKey(key, true);
        host->Frame();
        Input::FeedKey(key, false);
        host->Frame();
    };
    EXPECT_FALSE(LevelController::Instance());
    EXPECT_THAT(std::exchange(errors, {}), testing::SizeIs(2));

    const auto tools = CreateObject("Tools", host->entry->gameObj->transform);
    const auto levels = tools->AddComponent<LevelController>();
    levels->TotleLevelNum = 3;
    levels->CurrentLevelNum = 4;
    press(Key::E);
    EXPECT_EQ(levels->GetCurrentLevelObj(), "Level 2");
    press(Key::Q);
    press(Key::Q);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("no such asset: Levels/Level 1", "no such asset: Levels/Level 3"));
    levels->JumpTargetLevel(2, tools->transform);
    RemoveAssetSource(package);

    tools->transform->position({1, 2, 3});
    const auto eye = tools->AddComponent<TestCamera>();
    host->Frame();
    EXPECT_EQ(Camera::main()->transform->position(), Vector3(1, 2, 3));
    eye->enabled(false);
    const auto follower = CreateObject("Follower", tools->transform)->AddComponent<CameraCtrl>();
    follower->target = crowd->transform;
    host->Frame();
    crowd->transform->Translate({1, 0, 0});
    host->Frame();
    EXPECT_EQ(follower->transform->position(), Vector3(2, 2, 3));

    tools->AddComponent<ScreenShot>();
    press(Key::P);
    const auto pictures = FolderSource(App::persistentPath())->Files(App::productName() + "_Screenshot/1080x1920/1080x1920_");
    EXPECT_THAT(pictures, ElementsAre(testing::EndsWith(".png")));

    const auto limit = crowd->GetComponent<PosLimit>();
    hero->LimitPos(follower->transform, {-1, 2}, {-3, 3});
    EXPECT_EQ(limit->MaxPos(), 2);
    EXPECT_FALSE(follower->object->active());

    hero->PlayLevelUpEffect();
    EXPECT_TRUE(hero->levelUpParticle->isPlaying());

    const auto panel = MainPanel::Instance();
    panel->winPanel = CreateObject("Won", tools->transform);
    panel->failPanel = CreateObject("Lost", tools->transform);
    panel->CurrentLevelWin();
    EXPECT_TRUE(panel->winPanel->active() && !panel->failPanel->active());
    panel->CurrentLevelFail();
    EXPECT_TRUE(!panel->winPanel->active() && panel->failPanel->active());
    Input::FeedTouch(0, TouchPhase::Began, {540, 900});
    host->Frame();
    EXPECT_FALSE(panel->tapToStartBtn->object->active());  // the press has begun the run
    panel->Init();
    host->Frame();
    EXPECT_TRUE(panel->IsPointerOverUIObject(panel->tapToStartBtn->object));
    EXPECT_FALSE(panel->IsPointerOverUIObject(tools));

    for (auto [level, number] : {std::pair{0, 1}, {1, 12}, {12, 12}, {13, 24}, {48, 48}, {49, 1}})
        EXPECT_EQ(CheckLevelNum::GetLevelChildNum(level), number);
    press(Key::J);
    EXPECT_EQ(host->messages.back(), "Close");
}
