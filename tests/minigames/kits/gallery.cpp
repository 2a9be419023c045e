#include "engine/core/asset.h"
#include "engine/draw/camera.h"
#include "framework/ui/sound/MusicController.h"
#include "framework/ui/sound/SoundEngine.h"
#include "tests/framework/ui/late-loader.h"

using namespace engine;

struct GalleryTest : LateLoaderTest, testing::WithParamInterface<int> {
    std::shared_ptr<AssetSource> content = FolderSource("content");
    Ref<SceneObject> gallery;
    Ref<Transform> page;

    GalleryTest() {
        AddAssetSource(content);
        lua->AddLoader([](const std::string& name) { return ReadFile("luascript/" + name + ".lua"); });
        lua->Run("game = {after = function() end}", "test");
        auto sound = CreateObject("Sound");
        sound->AddComponent<Dravo::Script::SoundEngine>();
        sound->AddComponent<Dravo::Script::MusicController>();
        Screen::SetResolution(1080, GetParam());
        Frame();
        gallery = Instantiate(Load<Template>("gallery/gallery.prefab"));
        RunFor(0.1);
    }
    void TearDown() override {
        DestroyNow(gallery);
        Frame();
        RemoveAssetSource(content);
        Dravo::Script::SoundEngine::volumes = {0, 0, 0, 0};
        Dravo::Script::SoundEngine::muted = {false, false, false, false};
        EXPECT_EQ(Errors(), 0);
        LateLoaderTest::TearDown();
    }

    Vector2 Middle(Ref<Transform> of) { return Vector2(of->position()) - Pixel({}); }
    void Settle() {
        while (Waiting()) Answer(1, Next(1).ends_with(".prefab") ? Ref<Object>(Load<Template>(Next(1))) : AudioClip::Beep("beep", 440, 2));
        RunFor(0.5);
    }
    void Open(const std::string& name) {
        Tap(Middle(gallery->transform->Find("Canvas/Tabs/" + name)));
        Settle();
        page = gallery->transform->Find("Canvas/Pages/" + name);
    }
};
INSTANTIATE_TEST_SUITE_P(ScreenHeight, GalleryTest, testing::Values(1920, 2340));

TEST_P(GalleryTest, EveryWidgetAnswersAFinger) {
    struct {
        std::string page, widget, said;
        Vector2 from, way;
    } steps[] = {
        // no way: a tap
        {"Lists", "Scroll table/Row/Add", "Rows: 61"},
        {"Lists", "Scroll table/Row/Remove", "Rows: 60"},
        {"Lists", "Scroll table/Row/Empty", "Rows: 0"},
        {"Pagers", "Pager/View", "Settled on page 2", {300, 0}, {-600, 0}},
        {"Pagers", "Page by page/Next", "Page 2"},
        {"Pagers", "Wheel/Left", "Item 4"},
        {"Texts", "Links and pictures/Links", "Link: shop", {-300, 20}},
        {"Texts", "Links and pictures/Bubble", "Link: 3:17", {150, 0}},
        {"Input", "Tap, or turn the wheel/View", "Jumped"},
        {"Input", "Joystick/Stick", "Arrived", {}, {80, 0}},
        {"Input", "Knob/Base", "Turned", {}, {80, 0}},
        {"Input", "Beside the UI", "Swiped", {}, {80, 0}},
        {"Cards", "Swap two/Hand/Slot 0", "Card 1 for card 2", {}, {240, 0}},
        {"Cards", "Swap two/Hand/Slot 0", "The zone took 2", {}, {95, -610}},
        {"Cards", "Drop zone/Zone", "Slot 1 took 2", {}, {-95, 610}},
        {"Cards", "Carry its picture/Coin", "The zone took coin", {}, {-530, 0}},
        {"Cards", "Choose one/Place 2", "Chose 3"},
        {"Buttons", "Kinds of click/Grid/Press and release", "Released"},
        {"Buttons", "Kinds of click/Grid/At the press", "Clicked at the press"},
        {"Buttons", "Kinds of click/Grid/One click or two", "One click"},
        {"Buttons", "Select/Dot", "Selected"},
        {"Buttons", "Three states/Dot", "State 2"},
        {"Buttons", "Asks first/Toggle", "On"},
        {"Buttons", "Grey/Dot", "Grey"},
        {"Buttons", "Through glass/Glass", "Bought"},
        {"Buttons", "Slide and type/Slider", "50 %"},
        {"Buttons", "Slide and type/Your name", ""},
        {"Buttons", "Slide and type", "No name", {480, 0}},
        {"Charts", "Radar/Roll", "Rolled"},
        {"Charts", "Crosshair/Fire", "Bang"},
        {"Charts", "Compass to drag/Strip", "90 degrees", {240, 0}, {-480, 0}},
        {"Holes", "A hole that follows/View/Second", ""},
        {"Holes", "A hole that follows/View/First", "First"},
        {"Holes", "A hole that follows/View/Second", "Second"},
        {"Holes", "A hole of any shape/View", "", {300, 0}},
        {"Holes", "A hole of any shape/View", "Through the hole"},
        {"Holes", "Hit inside its outline/Triangle", "", {120, 100}},
        {"Holes", "Hit inside its outline/Triangle", "Inside", {120, -100}},
        {"Sound", "Play/Grid/Slow music", "A track of 2.0 s"},
        {"Sound", "Volumes/BGM/Slider", "BGM -17 dB"},
        {"Sound", "Volumes/SFX/On", "SFX off"},
        {"Scene", "Outside the canvas/Slider", "50 %"},
        {"Scene", "Outside the canvas/Glide", "The camera is there"},
        {"Scripts", "Touch a thing: its script answers/Image effect", "Grey"},
        {"Effects", "Switch them on/Grid/Fog", "Fog on"},
        {"Effects", "Switch them on/Grid/Glow", "Glow on"},
        {"Effects", "Switch them on/Grid/Blur", "Blur on"},
        {"Effects", "Behind/Close", "Blur off"},
    };
    auto said = gallery->transform->Find("Canvas/Said")->GetComponent<Text>();
    for (auto& step : steps) {
        if (!page || page->name() != step.page) Open(step.page);
        said->text("");
        Vector2 from = Middle(page->Find(step.widget)) + step.from;
        Drag(from, from + step.way);
        Settle();
        EXPECT_EQ(said->text(), step.said) << step.widget;
    }
}

TEST_P(GalleryTest, ScriptedThingsAnswerAFinger) {
    Open("Scripts");
    auto world = gallery->transform->Find("Scripted")->child(0);
    auto crate = world->Find("Things/Crate");
    const Vector3 pixel = world->Find("Eye")->GetComponent<Camera>()->WorldToScreenPoint(crate->position());
    const Vector3 before = crate->forward();
    Tap(Vector2(pixel) - Pixel({}));
    RunFor(0.5);
    EXPECT_EQ(gallery->transform->Find("Canvas/Said")->GetComponent<Text>()->text(), "Crate turns");
    EXPECT_GT(Vector3::Angle(before, crate->forward()), 30);
}

TEST_P(GalleryTest, StandsRandomTouches) {
    Random::Seed(GetParam());
    auto pages = gallery->transform->Find("Canvas/Pages");
    for (auto& each : pages->children()) {
        Open(each->name());
        ASSERT_TRUE(each->object->active()) << each->name();
        for (int i = 0; i < 40; ++i) {
            Vector2 from{Random::Range(-500.f, 500.f), Random::Range(-0.5f, 0.32f) * float(GetParam())};
            Drag(from, from + Vector2(Random::InsideUnitCircle() * float(i % 2 * 500)));
        }
    }
}
