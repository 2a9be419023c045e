#include "minigames/games/races_and_runners/tessumo/CameraManager.h"
#include "minigames/games/races_and_runners/tessumo/CharactorCtrl.h"
#include "minigames/games/races_and_runners/tessumo/UIGame.h"
#include "tests/minigames/games/GameTest.h"

using namespace Tessumo;

struct TessumoTest : GameTest {
    std::optional<tq::NativeHost> host;

    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    Ref<GameManager> Open(int level, const std::string& touches = "") {
        host.emplace("Tessumo", level);
        host->Touches(touches);
        host->RunFor(0.1);
        return GameManager::instance;
    }
    static Ref<SceneObject> Make(const std::string& content) {
        return Instantiate(ParseTemplate(content, "test"), As<Transform>(GameManager::instance->transform));
    }
};

TEST_F(TessumoTest, AStrokeCostsInkAndBecomesAFrameOnBothSides) {
    const std::string tooEarly = "0.2 drag world 0.2 2 -1 to world 0.2 2 1 in 1.2\n";
    auto race = Open(1, tooEarly + "1.5 drag world 0.2 3 -1 to world 0.2 3 1 in 1\n+0.3 tap Start");
    host->RunFor(2.7);
    // A sample whenever the finger is half a unit on, and one for its end.
    int samples = race->MaxCount - race->CarCount();
    EXPECT_THAT(samples, testing::AllOf(testing::Ge(3), testing::Le(5)));
    host->RunFor(0.5);
    auto left = race->charactor->carL, right = race->charactor->carR;
    EXPECT_EQ(left->childCount(), samples);
    ASSERT_EQ(right->childCount(), samples);
    float length = 0;
    for (int i = 0; i < samples; ++i) {
        length += left->child(i)->GetComponent<CarItem>()->Length();
        EXPECT_NEAR(left->child(i)->position().z, right->child(i)->position().z, 1e-4f);
        EXPECT_EQ(right->child(i)->localPosition().x, 0);
    }
    EXPECT_NEAR(length, 2, 0.15f);
    EXPECT_EQ(left->GetComponentsInChildren<ConfigurableJoint>().count(), 2 * (samples - 1));  // each neighbour welds to the other
}

TEST_F(TessumoTest, TheGuideDrawsOnUntilTheFrameHoldsAllParts) {
    Open(1, "1.5 drag Rear/Axis to Front/Axis in 0.5\n3 drag Front/Axis to Chair/chair_Player in 0.5");
    auto guide = FingerGuide::Of();
    host->RunFor(2.5);
    EXPECT_EQ(guide->step, 1);
    host->RunFor(1.5);
    EXPECT_EQ(guide->step, 2);
}

TEST_F(TessumoTest, WhoStandsStillForHalfAMinuteOrFallsHasLost) {
    for (bool falls : {false, true}) {
        auto race = Open(2, "0.2 tap Start");  // without a frame
        race->enemy->maxSpeed = 0;
        host->RunFor(2.5);
        if (falls) race->charactor->chairPlayer->position({0.2f, -4.5f, 5});
        host->RunFor(falls ? 0.2 : 27);
        EXPECT_EQ(host->messages.empty(), !falls);
        host->RunFor(5);
        EXPECT_THAT(host->messages, ElementsAre("Finish [false, 50]"));
        EXPECT_EQ(host->entry->State(), tq::GAME_STATE::PLAYING);
    }
}

TEST_F(TessumoTest, AWonRaceIsNotReset) {
    auto race = Open(1);
    race->GameSucceed();
    race->GameFailed();
    host->entry->Fail();
    host->entry->Reset();
    host->RunFor(0.5);
    EXPECT_EQ(GameManager::instance, race);
    EXPECT_THAT(host->messages, ElementsAre("Finish [true, 100]"));
}

TEST_F(TessumoTest, APauseDuringTheCountdownLasts) {
    auto race = Open(3);
    race->Race();
    host->RunFor(0.7);
    race->GamePause();
    race->GamePause();
    host->RunFor(2);
    EXPECT_FALSE(race->isRunning);
    race->GameResume();
    race->GameResume();
    EXPECT_TRUE(race->isRunning);
}

TEST_F(TessumoTest, CarsRollOnWheelCollidersToo) {
    auto race = Open(1);
    race->isDrawing = false;
    std::string wheels =
        R"("children": [{"name": "L", "at": [-0.6, 0, 0.8], "WheelCollider": {}}, {"name": "R", "at": [0.6, 0, 0.8], "WheelCollider": {}},
        {"name": "BL", "at": [-0.6, 0, -0.8], "WheelCollider": {}}, {"name": "BR", "at": [0.6, 0, -0.8], "WheelCollider": {}}, {"name": "ML"}, {"name": "MR"}]})";
    std::string body = R"("RigidBody": {"mass": 1000}, "BoxCollider": {"size": [1, 0.4, 2]}, )";
    auto pair = Make(R"({"at": [0, 1, 4], "Tessumo.WheelColCtrl": {"leftCol": "@L", "rightCol": "@R", "leftM": "@ML", "rightM": "@MR"}, )" +
                     body + wheels);
    auto whole =
        Make(R"({"at": [-2.8, 1, 4], "Tessumo.CarCtrl": {"moveSpeed": 400, "leftF": "@L", "rightF": "@R", "leftB": "@BL", "rightB": "@BR",
        "model_leftF": "@ML", "model_rightF": "@MR", "model_leftB": "@MR", "model_rightB": "@MR"}, )" +
             body + wheels);
    pair->GetComponent<WheelColCtrl>()->WheelsControl_Update(400);
    host->Touches("0 0.5 0.6 down");
    host->RunFor(2);
    for (auto& car : {pair, whole}) {
        EXPECT_GT(car->transform->position().z, 4.5f);
        EXPECT_NEAR(car->transform->Find("ML")->position().z, car->transform->Find("L")->position().z, 0.2f);
    }
}

TEST_F(TessumoTest, PagesHideLaterAndCountersJump) {
    Open(1);
    auto page = Make(R"({"Tessumo.UIPage": {"activeWhenIn": true, "disactiveWhenOut": true}})")->GetComponent<UIPage>();
    page->Out();
    host->RunFor(0.5);
    page->In();
    host->RunFor(1);
    EXPECT_TRUE(page->object->activeSelf());
    page->Out();
    host->RunFor(1.2);
    EXPECT_FALSE(page->object->activeSelf());

    auto counter = Make(R"({"Tessumo.UICounter": {"text": "@Number"}, "children": [{"name": "Number", "rect": [0, 0, 100, 50], "Text": {},
        "Tessumo.TweenScale": {"valueOut": [1, 1, 1], "valueIn": [2, 2, 1], "timeIn": 0.2}}]})")
                       ->GetComponent<UICounter>();
    counter->Count(1200);
    host->RunFor(0.5);
    EXPECT_EQ(counter->text->text(), "1,200");
    EXPECT_EQ(counter->text->transform->localScale().x, 2);

    auto area = Make(R"({"rect": [0, 0, 400, 400], "Tessumo.UIClickCircleArea": {"clickCircle": "@Circle"}, "children": [
        {"name": "Circle", "rect": [0, 0, 10, 10], "Tessumo.UIClickCircle": {"tweenScale": "@Circle"}, "Tessumo.TweenScale": {"valueIn": [3, 3, 1], "timeIn": 0.1}}]})");
    host->RunFor(0.1);
    PointerEvent e;
    e.position = {30, 40};
    area->GetComponent<UIClickCircleArea>()->OnPointerDown(e);
    host->RunFor(0.3);
    EXPECT_EQ(area->transform->Find("Circle")->localScale().x, 3);
}
