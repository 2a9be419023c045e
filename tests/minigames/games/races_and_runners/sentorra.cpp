// Whole roads to a win and a loss are in tests/touches/.
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/sentorra/Destination.h"
#include "minigames/games/races_and_runners/sentorra/NeckMove.h"
#include "minigames/games/races_and_runners/sentorra/PlayerCollider.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/Ropeway.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"
#include "minigames/games/races_and_runners/sentorra/UIManager.h"
#include "tests/minigames/games/GameTest.h"

using namespace SentorraMiniGame;

class SentorraTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    Ref<PlayerInteraction> player;

    void Open(int level, tq::HostManners manners = {}) {
        host.emplace("Sentorra", level, std::move(manners));
        host->RunFor(0.1);
        if (Game()) player = Game()->playerInteraction;
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    void Run() {
        host->Touches(Format("{} tap 0.5 0.3", host->time()));
        host->RunFor(0.2);
    }
    void Give(int rings) {
        player->AddCircleCount(rings);
        host->RunFor(0.3);
    }
    template<class T> Ref<T> Piece() { return Game()->GetComponentInChildren<T>(); }
};

TEST_F(SentorraTest, ADamagedListOfLevelsIsOneErrorAndNoLevel) {
    for (const char* text : {R"({"levelDatas": [{"level": 1, "targetCir)", R"({"levelDatas": [{"level": 2}]})"}) {
        auto load = [&](std::string path, Callback<void(Ref<Object>)> reply) {
            tq::NativeHost::LoadAtOnce(path, [&](Ref<Object> asset) {
                if (auto root = As<Template>(asset)) {
                    auto list = New<TextAsset>();
                    list->path = "levels.txt";
                    list->text = text;
                    root->GetComponentInChildren<SentorraGameManager>(true)->levelTextAsset = list;
                }
                reply(asset);
            });
        };
        Restart();
        Open(1, {.loader = load});
        host->Touches("0.1 tap 0.5 0.3");
        host->RunFor(0.5);
        EXPECT_EQ(host->entry->State(), tq::GAME_STATE::LOADING);
        EXPECT_THAT(std::exchange(errors, {}), ElementsAre(testing::HasSubstr("levels.txt")));
        host.reset();
    }
}

// Also for its own end.
TEST_F(SentorraTest, ALevelMayAskItsEntryForAnything) {
    using enum tq::GAME_STATE;
    Open(3);
    for (auto [action, state] : {std::pair{GameState::Pause, PAUSE},
                                 {GameState::Suspend, SUSPEND},
                                 {GameState::Reset, PLAYING},
                                 {GameState::Fail, FINISH},
                                 {GameState::Open, PLAYING},
                                 {GameState::Succeed, FINISH},
                                 {GameState::Close, NONE}}) {
        Game()->ChangeState(action);
        EXPECT_EQ(host->entry->State(), state) << EnumName(action);
    }
    EXPECT_THAT(host->messages, ElementsAre(Lost, Won, "Close"));
}

TEST_F(SentorraTest, AWallTakesItsRingsFromTheLowerNeck) {
    Open(1);
    Give(22);
    auto upper = player->neckMoves;
    ASSERT_EQ(upper.count(), 25);
    upper.erase(upper.begin(), upper.begin() + 10);
    player->ReduceCircleAtLast(10);
    host->RunFor(1);
    EXPECT_EQ(player->neckMoves, upper);
    EXPECT_NEAR(player->neckMoves.Last()->transform->localPosition().x, -14 * 0.7f, 1e-3);
    EXPECT_EQ(player->playerHead->transform->localPosition().x, player->neckMoves.Last()->transform->localPosition().x);
    EXPECT_THAT(host->results, IsEmpty());
}

TEST_F(SentorraTest, ARunThatEndsInTheAirStaysOver) {
    Open(1);
    Run();
    player->playerMove->StartSpringJump(30, 60);
    player->ReduceCircleCount(3, false);
    host->RunFor(1);
    const Vector3 landed = player->transform->position();
    host->RunFor(0.5);
    EXPECT_EQ(player->transform->position(), landed);
    EXPECT_EQ(landed.y, 0);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}

TEST_F(SentorraTest, AResetTakesTheRunnerOffTheRopeway) {
    Open(28);
    for (float wait : {0.5f, 2.f}) {  // on the way to the car, and in it
        Run();
        player->transform->position({0, 0, Piece<Ropeway>()->transform->position().z - 11});
        host->RunFor(wait);
        EXPECT_EQ(Game()->playerState(), PlayerState::Fly);
        host->entry->Reset();
        host->RunFor(0.1);
        EXPECT_EQ(player->transform->position(), Vector3());
        EXPECT_TRUE(player->PlayerBody->active() && player->headParent);
        Run();
        host->RunFor(0.5);
        EXPECT_GT(player->transform->position().z, 10);
    }
}

TEST_F(SentorraTest, TheLastTenRingsBreakTheLastWallInGlory) {
    Open(1);
    Run();
    Give(7);
    List<Ref<DestinationBefore>> walls = Game()->GetComponentsInChildren<DestinationBefore>();
    auto last = walls.Last();
    ASSERT_TRUE(last->isLast && player->GetCircleCount() == 10);
    player->transform->position({0, 0, last->transform->position().z - 5});
    Game()->isArriveLastTarget = true;
    host->RunFor(0.5);
    EXPECT_TRUE(last->isPlay && last->successFx->activeSelf());
    EXPECT_THAT(host->results, ElementsAre(Won));
}

TEST_F(SentorraTest, ATargetBelowTheFirstWallIsWonAtTheFinish) {
    Open(1);
    Game()->levelDict[1].targetCircleCount = 9;
    host->entry->Reset();
    host->RunFor(0.1);
    Run();
    player->transform->position({0, 0, Piece<DesitionCameraChange>()->transform->position().z - 5});
    host->RunFor(1);
    EXPECT_THAT(host->results, ElementsAre(Won));
}

TEST_F(SentorraTest, ARideGoesOnAfterAPause) {
    auto click = [](const char* button) { UIManager::instance->transform->Find(button)->GetComponent<Button>()->Click(); };
    for (float pause : {0.2f, 4.f}) {  // over during the ride, and after it
        Restart();
        Open(28);
        Run();
        Give(30);
        player->transform->position({0, 0, Piece<Ropeway>()->transform->position().z - 11});
        host->RunFor(1.5);
        ASSERT_TRUE(player->playerCollider->isToRopeway);
        click("CloseButton");
        EXPECT_EQ(Time::timeScale(), 0);
        EXPECT_TRUE(host->entry->windowOpen());
        host->RunFor(pause);
        if (pause < 1) click("LevelPanel/Panel/Go on");
        else Input::FeedKey(Key::Escape, true);
        host->RunFor(4 - pause);
        const float z = player->transform->position().z;
        host->RunFor(0.5);
        EXPECT_GT(player->transform->position().z, z + 5);
        EXPECT_FALSE(host->entry->windowOpen());
        host.reset();
    }
}

TEST_F(SentorraTest, AFingerThatRollsOffAButtonSteersNobody) {
    Open(1);
    Run();
    host->Touches(Format("{} drag CloseButton by -0.4 -0.1 in 0.3", host->time()));
    host->RunFor(0.5);
    EXPECT_EQ(player->transform->position().x, 0);
}

TEST_F(SentorraTest, WhoStartsAgainKeepsASureWin) {
    Open(1);
    for (int wins : {0, 1}) {
        Run();
        if (wins) host->entry->WinIsSure();
        for (const char* button : {"CloseButton", "LevelPanel/Panel/Start again"})
            UIManager::instance->transform->Find(button)->GetComponent<Button>()->Click();
        EXPECT_EQ(host->results.size(), wins);
        EXPECT_EQ(player->transform->position().z == 0, !wins);
        EXPECT_FALSE(host->entry->windowOpen());
        host->RunFor(0.1);
    }
}

TEST_F(SentorraTest, HasTheScreensThatNothingOpens) {
    Open(1);
    auto game = Game();
    game->InstantiateButton();
    UIManager::instance->SetLevelPanelActive(true);
    auto last = UIManager::instance->GetUICompent("LevelLayout")->transform->children().back();
    last->GetComponent<Button>()->Click();
    EXPECT_EQ(game->level, 3);
    EXPECT_FALSE(UIManager::instance->GetUICompent("LevelPanel")->object->activeSelf());

    UIManager::instance->ShowAndSetResultText("OK");
    EXPECT_TRUE(UIManager::instance->GetUICompent("ResultText")->object->active());
    game->uiTextAsset = New<TextAsset>();
    game->uiTextAsset->text = R"({"UITextDatas": [{"textName": "a", "textContent": "b"}]})";
    game->LoadUITextData();
    EXPECT_EQ(game->FindTextContent("a") + game->FindTextContent("c"), "bnull");

    auto coin = CreateObject("Coin", game->transform);
    int arrived = 0;
    game->object->AddComponent<UI_ZhuZhan_Effect>()->Init({0, 0, 0}, {30, 9, 40}, [&] { ++arrived; }, {coin});
    host->RunFor(1.6);
    EXPECT_EQ(coin->transform->localPosition(), Vector3(30, 9, 40));
    EXPECT_EQ(arrived, 1);
}

TEST_F(SentorraTest, WritesANumberWithUpToThreeDigits) {
    Open(1);
    auto wall = Piece<DestinationBefore>();
    for (auto [number, written] : {std::pair(7, "7"), {42, "42"}, {105, "105"}}) {
        wall->SetTextMesh(number);
        std::string shown;
        for (auto& digit : {wall->hundredsSprite, wall->decadeSprite, wall->unitSprite})
            if (digit->object->activeSelf()) shown += std::to_string(Game()->numSprites.IndexOf(digit->sprite));
        EXPECT_EQ(shown, written);
    }

    auto goal = Piece<Destination>();  // ours has no number
    goal->hundredsSprite = wall->hundredsSprite;
    goal->decadeSprite = wall->decadeSprite;
    goal->unitSprite = wall->unitSprite;
    EXPECT_EQ(goal->SetHeight(25), 5);
    EXPECT_EQ(goal->transform->Find("Left")->localPosition().y, 5);
}

TEST_F(SentorraTest, HasTheToolsThatNothingUses) {
    Open(1);
    auto toy = Game()->object->AddComponent<Move>();
    for (int i = 0; i < 3; ++i) toy->brick.Add(CreateObject("Brick", Game()->transform));
    Input::FeedKey(Key::Q, true);
    host->RunFor(0.5);
    Input::FeedKey(Key::Q, false);
    host->RunFor(2);
    const float x = toy->brick[0]->transform->position().x;
    EXPECT_NEAR(x, 5, 0.5);
    for (auto& brick : toy->brick) EXPECT_EQ(brick->transform->position().x, x);

    player->PlayColouredRibbon();
    EXPECT_TRUE(player->ColouredRibbonParticle->active());
    auto ring = player->neckMoves[0]->playerNeckRing;
    const auto glow = [&] { return ring->mesh->propertyBlock().GetColor("_EmissionColor"); };
    host->RunFor(1);
    EXPECT_TRUE(ring->mesh->propertyBlock().isEmpty());
    ring->SetEmissiveStay();
    const Color lit = glow();
    player->AddCircleCount(1);
    host->RunFor(0.1);
    EXPECT_TRUE(lit.r + lit.g + lit.b > 1 && glow() == lit);
    Game()->ResetLightingSetting();
    EXPECT_FALSE(RenderSettings::fog);
    const Vector3 ahead = Camera::main()->transform->TransformPoint({0, 0, 10});
    EXPECT_EQ(Game()->tipUI->WorldToUgui(ahead, Camera::main(), Camera::main()).x, 0);

    auto material = Material::Plain(Color());
    ChangeStandardShader::SetupMaterialWithBlendMode(material, BlendMode::Fade);
    EXPECT_TRUE(material->renderQueue() == 3000 && material->IsKeywordEnabled("_ALPHABLEND_ON"));
    ChangeStandardShader::SetupMaterialWithBlendMode(material, BlendMode::Opaque);
    EXPECT_TRUE(material->renderQueue() == 2000 && !material->IsKeywordEnabled("_ALPHABLEND_ON"));
}
