// Drawing, driving and parking are played in tests/touches/. Here is what none of our levels binds.
#include "engine/data/preferences.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/fahemborel/Cars.h"
#include "minigames/games/casual/fahemborel/Panels.h"
#include "tests/minigames/games/GameTest.h"

using namespace FaHemborel;

struct FaHemborelTest : GameTest {
    static void Touch(TouchPhase phase, Vector3 place) {
        Input::FeedTouch(0, phase, Vector2(Camera::main()->WorldToScreenPoint(place)));
        Frame();
    }
    template<class Screen> static Ref<Screen> Make() {
        auto screen = CreateObject("Screen")->AddComponent<Screen>();
        for (auto part : {&Screen::menu, &Screen::ingame, &Screen::levelcomplete}) (*screen).*part = CreateObject("Part");
        return screen;
    }
};

TEST_F(FaHemborelTest, SomeLevelsHaveALowRoad) {
    tq::NativeHost host("FaHemborel", 1);
    host.entry->Reset();
    IngameUi::levelId = 17;
    RunFor(0.1);
    EXPECT_NEAR(Find("road_square_mesh")->transform->localPosition().y, -0.3f, 1e-5f);
}

TEST_F(FaHemborelTest, OneDrawerServesEveryMarkedCar) {
    tq::NativeHost host("FaHemborel", 1);
    RunFor(0.1);
    auto car = FindComponent<Car1>();
    car->enabled(false);
    auto marker = FindByTag("Car1Pos")->AddComponent<PositionMarker>();
    marker->thisCar = car->transform;
    marker->thisLineRenderer = car->lineRenderer;
    auto drawer = CreateObject("Drawer", car->transform->parent())->AddComponent<palyer>();
    drawer->carStartPosition = car->car1startpos;
    drawer->threshold = 0.1f;
    RunFor(0.1);

    Vector3 start = marker->transform->position();
    for (int points : {10, 5}) {  // the second line is driven from its own start
        Touch(TouchPhase::Began, start);
        for (int i = 0; i < points; ++i) Touch(TouchPhase::Moved, start + Vector3(0.2f * float(i), 0, 1.5f));
        Touch(TouchPhase::Ended, start + Vector3(2, 0, 1.5f));
        drawer->CarPositionChecker();
        RunFor(2);
        Vector3 end = start + Vector3(0.2f * float(points - 1), 0.15f, 1.5f);
        EXPECT_NEAR(Vector3::Distance(car->transform->position(), end), 0, 0.05f);
    }
    drawer->ResettingMyPosition();
    EXPECT_EQ(car->transform->position(), car->car1startpos);
}

TEST_F(FaHemborelTest, ACrashedCarDrivesOnOnlyWhenItStandsAgain) {
    tq::NativeHost host("FaHemborel", 1);
    RunFor(0.1);
    auto car = FindComponent<Car1>();
    auto rock = CreateObject("Rock");
    rock->tag = "Obstacles";
    for (bool crashed : {true, false}) {
        const Vector3 at = car->transform->position();
        car->path = {at + Vector3(0, 0, 0.1f), at + Vector3(0, 0, 0.2f)};
        if (crashed) car->OnCollisionEnter({.object = rock, .transform = rock->transform});
        car->movecar1();
        RunFor(0.2);
        EXPECT_EQ(car->i, crashed ? 0 : 1);
        RunFor(0.5);
    }
}

TEST_F(FaHemborelTest, TheMenuIsPassedOnce) {
    auto first = Make<GameUI>();
    first->ingame->SetActive(false);
    Frame();
    EXPECT_TRUE(first->menu->active());
    first->TapToPlay();
    EXPECT_TRUE(first->ingame->active() && !first->menu->active());
    auto second = Make<uimanager>();
    Frame();
    EXPECT_TRUE(second->ingame->active() && !second->menu->active());

    std::vector<int> raised;
    for (int i = 0; i < 4; ++i) {
        second->levelfail_ads();
        raised.push_back(Preferences::GetInt("Levelfailads"));
    }
    EXPECT_THAT(raised, ElementsAre(1, 2, 0, 1));
}

TEST_F(FaHemborelTest, AResultShowsAPictureAndAFace) {
    auto panel = CreateObject("Panel")->AddComponent<LevelFail>();
    panel->mytag = CreateObject("Picture")->AddComponent<Image>();
    panel->mysmileytag = CreateObject("Face")->AddComponent<Image>();
    panel->tags.Add(Load<Sprite>("sprite:star"));
    panel->smileytags.Add(Load<Sprite>("sprite:circle"));
    Frame();
    EXPECT_EQ(panel->mytag->sprite(), panel->tags[0]);
    EXPECT_EQ(panel->mysmileytag->sprite(), panel->smileytags[0]);
}
