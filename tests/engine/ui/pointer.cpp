#include "engine/ui/touch-gestures.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "screen.h"

namespace engine {

// Writes down what it hears.
struct Ear : Component {
    static inline List<std::string> heard;
    bool sawDragging = false;
    void Hear(const char* what) { heard.push_back(std::string(name()) + what); }
    void OnPointerDown(PointerEvent&) override { Hear(" down"); }
    void OnPointerUp(PointerEvent& e) override {
        sawDragging = e.dragging;
        Hear(" up");
    }
    void OnPointerClick(PointerEvent& e) override { Hear(Format(" click {}", e.clickCount).c_str()); }
    void OnBeginDrag(PointerEvent&) override { Hear(" begin"); }
    void OnDrag(PointerEvent&) override {
        if (heard.empty() || heard.Last() != name() + " drag") Hear(" drag");
    }
    void OnEndDrag(PointerEvent&) override { Hear(" end"); }
    void OnDrop(PointerEvent&) override { Hear(" drop"); }
};
struct HoverEar : Component {
    void OnPointerEnter(PointerEvent&) override { Ear::heard.push_back(name() + " enter"); }
    void OnPointerExit(PointerEvent&) override { Ear::heard.push_back(name() + " exit"); }
};
struct ColliderEar : Component {
    void OnMouseDown() override { Ear::heard.push_back(name() + " down"); }
    void OnMouseDrag() override { Ear::heard.push_back(name() + " drag"); }
    void OnMouseUp() override { Ear::heard.push_back(name() + " up"); }
    void OnMouseUpAsButton() override { Ear::heard.push_back(name() + " tapped"); }
};
class PrivateEar : public Component {
    void OnPointerClick(PointerEvent&) override { Ear::heard.push_back(name() + " click"); }
};
struct Dragged : Component {
    void OnDrag(Vector2) {}
};
DESCRIBE(Ear, Component) {}
DESCRIBE(PrivateEar, Component) {}
DESCRIBE(Dragged, Component) {}
DESCRIBE(ColliderEar, Component) {}
DESCRIBE(HoverEar, Component) {}

using Words = List<std::string>;
static Words Heard() { return std::exchange(Ear::heard, {}); }

TEST_F(UiTest, TheReleaseComesFirstAndTheEndOfTheDragLast) {
    auto a = Make("A", {-200, 0}, {100, 100}), b = Make("B", {200, 0}, {100, 100});
    auto ear = a->object->AddComponent<Ear>();
    b->object->AddComponent<Ear>();
    Frame();
    Tap({-200, 0});
    EXPECT_EQ(Heard(), (Words{"A down", "A up", "A click 1"}));
    EXPECT_FALSE(ear->sawDragging);
    Drag({-200, 0}, {200, 0});
    EXPECT_EQ(Heard(), (Words{"A down", "A begin", "A drag", "A up", "B drop", "A end"}));
    EXPECT_TRUE(ear->sawDragging);
    Drag({-200, 0}, {-195, 0});  // too little for a drag
    EXPECT_EQ(Heard(), (Words{"A down", "A up", "A click 3"}));

    RunFor(0.3);
    Finger(TouchPhase::Began, {-200, 0});
    Finger(TouchPhase::Moved, {0, 0});
    a->object->SetActive(false);  // hears nothing more
    Finger(TouchPhase::Ended, {200, 0});
    EXPECT_EQ(Heard(), (Words{"A down", "A begin", "A drag", "B drop"}));
}

TEST_F(UiTest, WhatOnlySharesAHooksNameTakesNoClickAway) {
    auto map = Make("Map", {}, {300, 300});
    map->object->AddComponent<Dragged>();
    Make("Button", {}, {100, 100}, map->transform)->object->AddComponent<PrivateEar>();
    Frame();
    Drag({}, {20, 0});
    EXPECT_EQ(Heard(), (Words{"Button click"}));
}

TEST_F(UiTest, ClicksCountWithinAThirdOfASecond) {
    Make("A", {}, {100, 100})->object->AddComponent<Ear>();
    Frame();
    Time::timeScale(0);  // a pause must not stop its own buttons
    Tap({});
    Tap({});
    RunFor(0.3);
    Tap({});
    EXPECT_EQ(Heard(), (Words{"A down", "A up", "A click 1", "A down", "A up", "A click 2", "A down", "A up", "A click 1"}));
}

TEST_F(UiTest, WhatWaitsOutOfSightIsNotTapped) {
    auto a = Make("A", {}, {100, 100})->object->AddComponent<Ear>();
    Tweens::ScaleTo(a->transform, 0, 0.1f).SetFrom().SetDelay(0.2f);
    Frame();
    Tap({});
    EXPECT_EQ(Heard(), Words{});
}

TEST_F(UiTest, ThePointerFindsWhatLiesInFront) {
    auto back = Make("Back", {}, {300, 300}), front = Make("Front", {}, {100, 100});
    auto label = Make<Text>("Label", {}, {50, 50}, front->transform);
    PointerEvent e;
    e.position = Pixel({});
    List<RaycastResult> hits;
    auto Names = [&] {
        EventSystem::current()->RaycastAll(e, hits);
        Words names;
        for (auto& h : hits) names.push_back(h.object->name());
        return names;
    };
    EXPECT_EQ(Names(), Words{});  // not placed yet
    Frame();
    EXPECT_EQ(Names(), (Words{"Label", "Front", "Back"}));
    label->raycastTarget = false;
    front->color(Color::clear);  // an invisible picture still catches
    EXPECT_EQ(Names(), (Words{"Front", "Back"}));
    back->transform->SetLast();
    Frame();
    EXPECT_EQ(Names(), (Words{"Back", "Front"}));
    back->object->AddComponent<CanvasGroup>()->blocksRaycasts = false;
    EXPECT_EQ(Names(), (Words{"Front"}));

    auto lifted = front->object->AddComponent<Canvas>();  // a canvas of its own needs a raycaster of its own
    lifted->overrideSorting = true;
    lifted->sortingOrder = 10;
    back->GetComponent<CanvasGroup>()->blocksRaycasts = true;
    Frame();
    EXPECT_EQ(Names(), (Words{"Back"}));
    front->object->AddComponent<UiRaycaster>();
    EXPECT_EQ(Names(), (Words{"Front", "Back"}));

    auto mask = Make<RectMask>("Mask", {0, 200}, {100, 100});
    Make("Long", {0, -100}, {100, 500}, mask->transform);
    Frame();
    e.position = Pixel({0, 200});
    EXPECT_EQ(Names(), (Words{"Long"}));
    e.position = Pixel({0, 260});
    EXPECT_EQ(Names(), Words{});
    canvas->GetComponent<UiRaycaster>()->enabled(false);
    e.position = Pixel({0, 200});
    EXPECT_EQ(Names(), Words{});
}

TEST_F(UiTest, HooksCanAskWhetherAFingerIsOverTheUi) {
    Make("A", {}, {100, 100});
    Frame();
    bool over = false;  // as soon as it comes down
    TouchGestures::OnStart.Add([&](Vector2, Ref<SceneObject>) { over = IsPointerOverUI() && IsPointerOverUI(0); });
    Finger(TouchPhase::Began, {}, 5);
    EXPECT_TRUE(over);
    EXPECT_TRUE(IsPointerOverUI(0));
    EXPECT_TRUE(IsPointerOverUI());
    Finger(TouchPhase::Began, {200, 200}, 6);
    EXPECT_FALSE(IsPointerOverUI(1));
    EXPECT_TRUE(IsPointerOverUI());  // the first finger's
    Finger(TouchPhase::Ended, {}, 5);
    EXPECT_TRUE(IsPointerOverUI(0));  // still in the frame of the release
    Frame();
    EXPECT_FALSE(IsPointerOverUI(0));
    Finger(TouchPhase::Ended, {}, 6);
    Finger(TouchPhase::Began, {});
    auto other = CreateObject("A level's own")->AddComponent<EventSystem>();  // takes over before the finger lifts
    Finger(TouchPhase::Ended, {});
    DestroyNow(other);
    EXPECT_FALSE(IsPointerOverUI());
    Finger(TouchPhase::Began, {});
    EventSystem::current()->enabled(false);
    EXPECT_FALSE(IsPointerOverUI());
}

TEST_F(UiTest, APressIsTheUisUntilItLiftsOrTheUiIsGone) {
    auto window = Make("A", {}, {100, 100});
    Frame();
    bool had = false;  // as soon as it comes down
    TouchGestures::OnStart.Add([&](Vector2, Ref<SceneObject>) { had = UIHasPress(); });
    Finger(TouchPhase::Began, {});
    EXPECT_TRUE(had);
    Finger(TouchPhase::Moved, {200, 200});
    EXPECT_TRUE(UIHasPress());
    window->object->SetActive(false);
    Frame();
    EXPECT_FALSE(UIHasPress());
    window->object->SetActive(true);
    Finger(TouchPhase::Ended, {});
    EXPECT_FALSE(UIHasPress());

    auto close = window->object->AddComponent<Button>();
    close->onClick.Add([&] { window->object->SetActive(false); });
    Tap({});
    EXPECT_FALSE(window->object->active());
    EXPECT_TRUE(UIHasPress());  // still in the frame of the release
}

TEST_F(UiTest, EnteringALabelEntersItsButton) {
    auto a = Make("A", {}, {300, 100}), label = Make("Label", {}, {100, 100}, a->transform);
    a->object->AddComponent<HoverEar>();
    label->object->AddComponent<HoverEar>();
    Frame();
    Finger(TouchPhase::Began, {-100, 0});
    Finger(TouchPhase::Moved, {0, 0});
    Finger(TouchPhase::Moved, {0, 100});
    Finger(TouchPhase::Ended, {0, 100});
    EXPECT_EQ(Heard(), (Words{"A enter", "Label enter", "Label exit", "A exit"}));
    Finger(TouchPhase::Began, {-100, 100});
    a->rectTransform()->anchoredPosition({0, 100});  // comes under a finger that rests
    Frame();
    EXPECT_EQ(Heard(), (Words{"A enter"}));
}

TEST_F(UiTest, WhatWasEnteredHearsTheExitWhateverBecameOfItsChild) {
    auto slot = Make("Slot", {}, {100, 100});
    slot->object->AddComponent<HoverEar>();
    for (bool destroyed : {false, true}) {
        auto item = Make("Item", {}, {100, 100}, slot->transform);
        item->object->AddComponent<EventTrigger>()->Add(PointerHook::BeginDrag, [&](auto) {
            if (destroyed) return Destroy(item->object);
            item->transform->SetParent(canvas->transform);
            item->raycastTarget = false;
        });
        Frame();
        Finger(TouchPhase::Began, {});
        Finger(TouchPhase::Moved, {20, 0});
        Frame();
        EXPECT_EQ(Heard(), (Words{"Slot enter"}));
        Finger(TouchPhase::Moved, {200, 0});
        EXPECT_EQ(Heard(), (Words{"Slot exit"}));
        Finger(TouchPhase::Ended, {200, 0});
    }
}

TEST_F(UiTest, TriggersHearOnlyWhatTheyListFor) {
    auto a = Make("A", {}, {100, 100});
    auto child = Make("Child", {}, {100, 100}, a->transform);
    a->object->AddComponent<Ear>();
    auto trigger = child->object->AddComponent<EventTrigger>();
    std::shared_ptr<PointerEvent> kept;
    trigger->Add(PointerHook::Down, [&](std::shared_ptr<PointerEvent> e) { kept = e; });
    Frame();
    Finger(TouchPhase::Began, {});
    Finger(TouchPhase::Moved, {30, 0});
    EXPECT_EQ(kept->position.x, Pixel({30, 0}).x);  // the same record during the whole press
    Finger(TouchPhase::Ended, {30, 0});
    EXPECT_EQ(Heard(), (Words{"A begin", "A drag", "A drop", "A end"}));  // the press was the child's, so no click
}

TEST_F(UiTest, AJoystickThatComesUnderAFingerIsPressedButNoButton) {
    auto stick = Make("Stick", {}, {100, 100})->object, button = Make("Button", {200, 0}, {100, 100})->object;
    auto trigger = stick->AddComponent<EventTrigger>();
    for (auto hook : {PointerHook::Down, PointerHook::Drag})
        trigger->Add(hook, [=, this](auto e) { Ear::heard.push_back(Format("{} {}", EnumName(hook), e->position.y - Pixel({}).y)); });
    button->AddComponent<Ear>();
    for (auto& [object, place, heard] :
         {std::tuple(stick, Vector2(), Words{"Down 0", "Drag 20", "Drag 30"}), {button, Vector2(200, 0), Words{}}}) {
        object->SetActive(false);
        Finger(TouchPhase::Began, place);
        Finger(TouchPhase::Moved, place + Vector2(0, 20));
        object->SetActive(true);
        RunFor(0.1);
        Finger(TouchPhase::Moved, place + Vector2(0, 30));
        Finger(TouchPhase::Ended, place + Vector2(0, 30));
        EXPECT_EQ(Heard(), heard);
    }
    Drag({0, 300}, {0, 0});  // nor what the finger only comes to
    EXPECT_EQ(Heard(), Words{});
    auto cover = Make("Cover", {}, {100, 100})->object;
    cover->AddComponent<EventTrigger>()->Add(PointerHook::Down, [=](auto) { Destroy(cover); });
    Frame();
    Drag({}, {0, 30});  // nor by a finger that has pressed something else
    EXPECT_EQ(Heard(), Words{});
}

TEST_F(UiTest, AFingerPressesCollidersBehindTheUi) {
    auto camera = CreateObject("Camera")->AddComponent<Camera>();
    camera->transform->position({0, 0, -10});
    camera->orthographic = true;
    camera->orthographicSize = float(Screen::height) / 2;  // one unit a pixel
    auto box = CreateObject("Box"), disc = CreateObject("Disc");
    box->AddComponent<BoxCollider>()->size({100, 100, 1});
    box->AddComponent<ColliderEar>();
    disc->AddComponent<CircleCollider2D>()->radius(50);
    disc->AddComponent<ColliderEar>();
    disc->transform->position({300, 0, 0});
    Make("Panel", {}, {200, 200});
    Frame();
    Tap({});
    EXPECT_EQ(Heard(), (Words{"Box down", "Box up", "Box tapped"}));
    Drag({300, 0}, {0, 0}, 1);
    EXPECT_EQ(Heard(), (Words{"Disc down", "Disc drag", "Disc up"}));
    Words told;
    for (auto [event, word] :
         {std::pair{&TouchGestures::OnStart, "start "}, {&TouchGestures::OnDrag, "drag "}, {&TouchGestures::OnEnd, "end "}})
        event->Add([&, word](Vector2, Ref<SceneObject> o) { told.push_back(word + (o ? o->name() : "-")); });
    Drag({}, {2, 0}, 1);
    Drag({}, {300, 0}, 2);
    Heard();
    EXPECT_EQ(told, (Words{"start Box", "end Box", "start Box", "drag -", "drag Disc", "end Disc"}));
    camera->eventMask = 0;
    Tap({});
    EXPECT_EQ(Heard(), Words{});
    camera->eventMask = -1;
    camera->rect = {0.6f, 0, 0.4f, 1};
    camera->transform->position({324, 0, -10});  // the box stands beside what it sees
    Tap({});
    EXPECT_EQ(Heard(), Words{});
}

}
