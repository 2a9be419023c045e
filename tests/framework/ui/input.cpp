#include "engine/animation/clip.h"
#include "engine/data/json.h"
#include "framework/ui/input/ClickButton.h"
#include "framework/ui/input/ClickIsOverUI.h"
#include "framework/ui/input/Draggable.h"
#include "framework/ui/input/Joystick.h"
#include "framework/ui/input/SwipeOnScreen.h"
#include "tests/engine/ui/screen.h"

using namespace engine;
using namespace Dravo::UI;

struct StickTest : UiTest {
    Ref<Joystick> stick;
    std::string heard;
    Vector2 way;
    StickTest() {
        auto area = Make("Stick", {}, {200, 200});
        stick = area->object->AddComponent<Joystick>();
        stick->walkImage = area;
        stick->thumbImage = Make("Thumb", {}, {50, 50}, area->transform);
        stick->thumbImage->raycastTarget = false;
        stick->progressImage = Make("Gauge", {}, {10, 10}, area->transform);
        stick->parentTransform = area->rectTransform();
        stick->walkRadiusBase = 0.5f;
        stick->runRadiusBase = 1;
        stick->lockTime = 0.5f;
        stick->onBeginMove().Add([&] { heard += "begin "; });
        stick->onEndMove().Add([&] { heard += "end "; });
        stick->onWalk().Add([&](Vector2 v) { way = v; });
        stick->onRun().Add([&](Vector2 v) { way = v * 10; });
        Frame();
    }
};

TEST_F(StickTest, CutsTheDirectionToSteps) {
    struct {
        Vector2 push, way;
    } cases[] = {{{10, 0}, {0, 0}}, {{60, 5}, {1, 0}}, {{60, 60}, {0.70711f, 0.70711f}}, {{0, -300}, {0, -1}}};
    for (auto& c : cases) {
        stick->ForceEnd();  // else the range is that of the last push
        Frame();
        stick->OnDragEvent({}, {}, c.push);
        stick->m_IsDrag = true;
        Frame();
        EXPECT_NEAR(way.length(), c.way.length(), 0.001);
        EXPECT_NEAR(way.x, c.way.x, 0.001);
        EXPECT_NEAR(way.y, c.way.y, 0.001);
    }
    EXPECT_EQ(Vector2(stick->thumbImage->transform->localPosition()), Vector2(0, -100));
}

TEST_F(StickTest, LocksARunUntilItIsTapped) {
    Finger(TouchPhase::Began, {});
    for (int i = 0; i < 5; ++i) Finger(TouchPhase::Moved, {0, 50.f + float(i) * 40});
    RunFor(0.2);
    Finger(TouchPhase::Ended, {0, 210});  // too early
    EXPECT_EQ(heard, "begin end ");
    Finger(TouchPhase::Began, {});
    for (int i = 0; i < 5; ++i) Finger(TouchPhase::Moved, {0, 50.f + float(i) * 40});
    RunFor(0.7);
    Finger(TouchPhase::Ended, {0, 210});
    RunFor(0.1);
    EXPECT_TRUE(stick->m_Lock);
    EXPECT_EQ(way, Vector2(0, 10));
    Tap({0, 0});
    EXPECT_FALSE(stick->m_IsDrag);
    EXPECT_EQ(heard, "begin end begin end ");
    Finger(TouchPhase::Began, {});
    Finger(TouchPhase::Moved, {50, 0});
    stick->object->SetActive(false);  // no end of the drag comes any more
    EXPECT_FALSE(stick->m_IsDrag);
}

TEST_F(StickTest, IsLetGoWhenAListenerPutsItAway) {
    stick->onBeginMove().Add([&] { stick->object->SetActive(false); });
    Finger(TouchPhase::Began, {});
    Finger(TouchPhase::Moved, {50, 0});
    stick->object->SetActive(true);
    Frame();
    EXPECT_EQ(heard, "begin end ");
    EXPECT_EQ(way, Vector2());
}

TEST_F(StickTest, FollowsTheFirstFinger) {
    Finger(TouchPhase::Began, {}, 1);
    Finger(TouchPhase::Moved, {80, 0}, 1);
    Finger(TouchPhase::Began, {0, 20}, 2);
    Finger(TouchPhase::Moved, {0, -80}, 2);
    Finger(TouchPhase::Ended, {0, -80}, 2);
    Frame();
    EXPECT_EQ(way, Vector2(1, 0));
    EXPECT_EQ(heard, "begin ");
    Finger(TouchPhase::Ended, {80, 0}, 1);
    EXPECT_EQ(heard, "begin end ");
}

// ---- drag and drop -------------------------------------------------------------------------------------------------------------

struct DragTest : UiTest {
    Ref<Image> left, right;
    Ref<Draggable> a, b;
    DragTest() {
        left = Make("Left", {-200, 0}, {100, 100});
        right = Make("Right", {200, 0}, {100, 100});
        a = Make("A", {}, {90, 90}, left->transform)->object->AddComponent<Draggable>();
        b = Make("B", {}, {90, 90}, right->transform)->object->AddComponent<Draggable>();
        Frame();
    }
    std::string Where(Ref<Draggable> d) { return d->transform->parent()->name(); }
};

TEST_F(DragTest, ItemsChangePlacesWhenTheOtherAccepts) {
    Drag({-200, 0}, {200, 0});
    EXPECT_EQ(Where(a), "Left");
    std::string got;
    a->getUserData = [] { return Value("card"); };
    b->onAccept = [&](Value v) {
        got = v.text();
        return true;
    };
    Drag({-200, 0}, {200, 0});
    EXPECT_EQ(Where(a) + Where(b) + got, "RightLeftcard");
    EXPECT_EQ(a->transform->localPosition(), Vector3::zero);
    EXPECT_FALSE(Draggable::curDraggable);
    a->getDragEnable = [] { return false; };
    left->object->AddComponent<DropZone>()->onAccept = [](Value) { return true; };
    Drag({200, 0}, {-200, 45});
    EXPECT_EQ(Where(a), "Right");  // its drag was refused, so there is no drop
    a->getDragEnable = {};
    b->object->SetActive(false);
    Drag({200, 0}, {-200, 45});
    EXPECT_EQ(Where(a), "Left");

    auto c = Make("C", {}, {90, 90}, right->transform)->object->AddComponent<DraggableImage>();
    Frame();
    a->onAccept = [](Value) { return true; };
    Drag({200, 0}, {-200, 48});  // the zone keeps no picture's item
    EXPECT_EQ(Where(c), "Right");
    Drag({200, 0}, {-200, 0});
    EXPECT_EQ(Where(a) + Where(c), "RightLeft");
}

TEST_F(DragTest, OneIsCarriedAtATimeAndCanBeLetGo) {
    auto fills = As<RectTransform>(a->transform);
    fills->anchorMin({0, 0});
    fills->anchorMax({1, 1});
    fills->sizeDelta({-10, -10});
    Finger(TouchPhase::Began, {-200, 0}, 1);
    Finger(TouchPhase::Moved, {-100, 0}, 1);
    EXPECT_EQ(Where(a), "Canvas");
    EXPECT_NEAR(a->transform->position().x, Pixel({-100, 0}).x, 0.1);
    EXPECT_EQ(fills->rect().size(), Vector2(90, 90));
    auto copy = Instantiate(a->object, left->transform)->GetComponent<Image>();
    EXPECT_TRUE(copy->raycastTarget);  // can be dragged, too
    EXPECT_EQ(copy->rectTransform()->rect().size(), Vector2(90, 90));
    Finger(TouchPhase::Began, {200, 0}, 2);
    Finger(TouchPhase::Moved, {100, 0}, 2);
    EXPECT_EQ(Where(b), "Right");
    Draggable::CancelDragging({});
    EXPECT_EQ(Where(a), "Left");
    EXPECT_EQ(fills->rect().size(), Vector2(90, 90));
    Finger(TouchPhase::Moved, {0, 0}, 1);
    EXPECT_EQ(a->transform->localPosition(), Vector3::zero);
    Finger(TouchPhase::Ended, {0, 0}, 1);
    Finger(TouchPhase::Ended, {100, 0}, 2);

    Finger(TouchPhase::Began, {-200, 0});
    Finger(TouchPhase::Moved, {-100, 0});
    a->object->SetActive(false);
    Frame();
    EXPECT_EQ(Where(a), "Left");
    Finger(TouchPhase::Ended, {-100, 0});
    Finger(TouchPhase::Began, {200, 0});
    Finger(TouchPhase::Moved, {100, 0});
    EXPECT_EQ(Draggable::curDraggable, b);
    DestroyNow(b->object);
    EXPECT_FALSE(Draggable::curDraggable);
    EXPECT_EQ(Errors(), 0);
}

TEST_F(DragTest, NothingIsLeftInTheAir) {
    a->onEndDrag = [] { throw Error("a script's fault"); };
    Drag({-200, 0}, {0, 0});
    EXPECT_EQ(Where(a), "Left");
    EXPECT_FALSE(Draggable::curDraggable);
    EXPECT_EQ(Errors(), 1);
    auto picture = Make("Picture", {0, 200}, {50, 50})->object->AddComponent<DraggableImage>();
    Frame();
    Finger(TouchPhase::Began, {0, 200}, 1);
    Finger(TouchPhase::Moved, {0, 100}, 1);
    Drag({0, 200}, {0, 300});  // a second finger on the same item
    Finger(TouchPhase::Ended, {0, 100}, 1);
    EXPECT_FALSE(Draggable::curDraggable);
    Finger(TouchPhase::Began, {0, 200});
    Finger(TouchPhase::Moved, {0, 100});
    EXPECT_TRUE(Find("Canvas/Picture_drag_replace"));
    Destroy(picture->object);
    Frame();
    Frame();
    EXPECT_FALSE(Find("Canvas/Picture_drag_replace"));
}

TEST_F(DragTest, ScriptsMayEndTheDragInItsCallbacks) {
    b->onAccept = [](Value) {
        Draggable::CancelDragging({});
        return true;
    };
    Drag({-200, 0}, {200, 0});
    EXPECT_EQ(Where(a) + Where(b), "LeftRight");
    a->onBeginDrag = [&] { a->object->SetActive(false); };
    Drag({-200, 0}, {0, 0});
    EXPECT_EQ(Where(a), "Left");
    EXPECT_FALSE(Draggable::curDraggable);
    a->onBeginDrag = {};
    a->object->SetActive(true);
    a->onEndDrag = [&] {
        EXPECT_EQ(Where(a), "Canvas");
        Draggable::curDraggable = {};
    };
    Drag({-200, 0}, {0, 0});
    EXPECT_EQ(Where(a), "Left");
    b->onBeginDrag = [&] { DestroyNow(b->object); };
    Drag({200, 0}, {0, 0});
    EXPECT_EQ(Errors(), 0);
}

TEST_F(UiTest, AKnobFollowsOneFingerWithinItsRadius) {
    auto base = Make("Base", {}, {300, 300});
    auto knob = Make("Knob", {}, {100, 100}, base->transform)->object->AddComponent<DragOnScreen>();
    int ends = 0;
    knob->m_OnEndDrag.Add([&] { ++ends; });
    Frame();
    Finger(TouchPhase::Began, {}, 1);
    Finger(TouchPhase::Moved, {30, 0}, 1);
    Finger(TouchPhase::Moved, {5000, 0}, 1);
    EXPECT_NEAR(knob->transform->localPosition().x, 540, 0.1);
    knob->object->SetActive(false);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(knob->transform->localPosition(), Vector3::zero);
}

TEST_F(UiTest, APanelIsDraggedAnewAfterItWasHidden) {
    auto panel = Make("Panel", {}, {200, 200});
    Make("Label", {}, {100, 100}, panel->transform);
    panel->object->AddComponent<DragUIController>();
    Frame();
    Finger(TouchPhase::Began, {80, 0});
    Finger(TouchPhase::Moved, {80, 20});
    panel->object->SetActive(false);
    Finger(TouchPhase::Ended, {80, 20});
    panel->object->SetActive(true);
    Frame();
    Drag({0, 0}, {0, 40});  // its label does not drag it
    EXPECT_EQ(panel->rectTransform()->anchoredPosition(), Vector2(0, 20));
}

// ---- buttons -------------------------------------------------------------------------------------------------------------------

TEST_F(UiTest, OneClickWaitsWhetherASecondFollows) {
    auto button = Make("Button", {}, {100, 100})->object->AddComponent<DoubleClickButton>();
    std::string heard;
    button->onClick().Add([&] { heard += "1"; });
    button->onDoubleClick().Add([&] { heard += "2"; });
    Frame();
    Tap({});
    EXPECT_EQ(heard, "");
    RunFor(0.4);
    EXPECT_EQ(heard, "1");
    Tap({});
    Tap({});
    EXPECT_EQ(heard, "12");
    RunFor(0.5);
    Tap({});
    Tap({});
    Tap({});
    RunFor(0.5);
    EXPECT_EQ(heard, "122");
}

TEST_F(UiTest, ButtonsOfTheFamily) {
    std::string heard;
    auto state = Make("State", {0, 300}, {100, 100})->object->AddComponent<StateButton>();
    auto press = Make("Press", {0, 100}, {100, 100})->object->AddComponent<PressButton>();
    auto select = Make("Select", {0, -100}, {100, 100})->object->AddComponent<SelectButton>();
    auto toggle = Make("Toggle", {0, -300}, {100, 100})->object->AddComponent<PreHeatToggle>();
    state->onClick.Add([&] { heard += "s"; });
    press->onPress().Add([&] { heard += "p"; });
    press->onExit().Add([&] { heard += "e"; });
    select->onSelect().Add([&] { heard += "+"; });
    select->onUnSelect().Add([&] { heard += "-"; });
    toggle->onValueWillChanged.Add([&](bool on) { heard += on ? "T" : "t"; });
    Frame();
    for (float y : {300.f, 100.f, -100.f, -100.f, -300.f, -300.f}) Tap({0, y});
    EXPECT_EQ(heard, "spe+-TT");
    select->Select();
    EXPECT_FALSE(Instantiate(select->object)->GetComponent<SelectButton>()->m_Selected);  // its picture is the plain one
    heard.clear();
    state->interactable(false);
    press->interactable(false);
    select->interactable(false);
    toggle->interactable(false);
    for (float y : {300.f, 100.f, -100.f, -300.f}) Tap({0, y});
    EXPECT_EQ(heard, "s");

    press->interactable(true);
    Finger(TouchPhase::Began, {0, 100});
    press->interactable(false);
    Finger(TouchPhase::Ended, {0, 100});
    EXPECT_EQ(heard, "spe");

    toggle->switchImage = Make("Switch", {}, {10, 10}, toggle->transform);
    float x = toggle->switchImage->transform->position().x;
    toggle->Set(true);
    toggle->Set(true);
    EXPECT_NEAR(toggle->switchImage->transform->position().x, x + 37, 0.01);

    auto sprite = New<Sprite>();
    state->image()->sprite(sprite);
    state->selectedSprite = New<Sprite>();
    state->blankOpacity = 0.3f;
    state->SetState(0);
    EXPECT_NEAR(state->image()->color().a, 0.3f, 1e-6);
    state->SetState(2.9f);
    state->SetState(2);
    EXPECT_EQ(state->image()->color().a, 1);
    EXPECT_EQ(state->image()->sprite(), state->selectedSprite);
    state->SetState(1);
    EXPECT_EQ(state->image()->sprite(), sprite);

    auto scale = press->object->AddComponent<ButtonScale>();
    press->transform->localScale({2, 2, 2});
    scale->SetScaleRate(0.9f);
    Finger(TouchPhase::Began, {0, 100});
    RunFor(0.3);
    EXPECT_NEAR(press->transform->localScale().x, 1.8f, 0.001);
    scale->SetScaleRate(0.9f);
    EXPECT_EQ(Instantiate(press->object)->transform->localScale().x, 2);
    Finger(TouchPhase::Ended, {0, 100});
    EXPECT_EQ(Instantiate(press->object)->transform->localScale().x, 2);
    scale->SetScaleRate(0.9f);  // by a list that the click fills again
    RunFor(0.3);
    EXPECT_NEAR(press->transform->localScale().x, 2, 0.001);
    EXPECT_EQ(scale->originScale.x, 2);
    press->transform->localScale(scale->down);  // lies smaller from now on
    scale->SetScaleRate(0.9f);
    EXPECT_NEAR(scale->originScale.x, 1.8f, 0.001);
}

TEST_F(UiTest, AClipThatSwitchesAToggleSlidesItOnce) {
    auto toggle = Make("Toggle", {}, {100, 100})->object->AddComponent<PreHeatToggle>();
    toggle->switchImage = Make("Switch", {}, {10, 10}, toggle->transform);
    toggle->graphic = Make("Mark", {}, {10, 10}, toggle->transform);
    Frame();
    auto clip =
        AnimationClip::From(Json::Parse(R"({"curves": {"m_IsOn": [[0, 1], [0.5, 0]], "fadeDuration": [[0, 0], [1, 1]]}})", "clip"), "clip");
    for (int i = 0; i < 50; ++i) {
        clip->Sample(toggle->object, float(i) / 50);
        Frame();
        EXPECT_NEAR(toggle->switchImage->transform->localPosition().x, toggle->isOn() ? 37 : 0, 0.01) << i;
        if (i == 20 || i == 40) {
            EXPECT_EQ(toggle->graphic->renderedAlpha(), i == 20);
        }
    }
}

// ---- clicks --------------------------------------------------------------------------------------------------------------------

TEST_F(UiTest, AClickPassesThroughLayersOnce) {
    auto button = Make("Button", {}, {100, 100})->object->AddComponent<Button>();
    Make("Lower", {}, {200, 200})->object->AddComponent<UIEventPass>();
    Make("Upper", {}, {200, 200})->object->AddComponent<UIEventPass>();
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    Frame();
    Tap({});
    EXPECT_EQ(clicks, 1);

    auto door = Make("Door", {-300, 0}, {100, 100});  // itself a button, and hit on what lies upon it
    door->object->AddComponent<UIEventPass>();
    door->object->AddComponent<Button>()->onClick.Add([&] { ++clicks; });
    Make("Sign", {}, {50, 50}, door->transform);
    Frame();
    Tap({-300, 0});
    EXPECT_EQ(clicks, 2);

    auto listener = EventTriggerListener::Get(button->object);
    EXPECT_EQ(EventTriggerListener::Get(button->object), listener);
    auto screen = CreateObject("Screen")->AddComponent<ClickedOnScreen>();
    List<Vector2> taps;
    screen->onClick.Add([&](Vector2 p) { taps.push_back(p); });
    auto hint = CreateObject("Hint");
    hint->AddComponent<AnyTouch>();
    Tap({});
    EXPECT_TRUE(taps.empty());
    EXPECT_FALSE(hint->activeSelf());
    Tap({300, 300});
    EXPECT_EQ(taps, (List<Vector2>{Pixel({300, 300})}));
    EXPECT_TRUE(ClickIsOverUI::Instance()->IsPointerOverUIObject(Pixel({50, 50})));
    EXPECT_FALSE(ClickIsOverUI::Instance()->IsPointerOverUIObject(canvas, Pixel({150, 50})));
    Finger(TouchPhase::Began, {300, 300});
    EXPECT_FALSE(ClickIsOverUI::IsOverUI());
    EXPECT_EQ(Errors(), 0);  // a tap is none
}

TEST_F(UiTest, ASwipeBeginsBesideTheUiAndTheStick) {
    Screen::SetResolution(1000, 1000);
    Frame();
    Make("Panel", {0, 300}, {1000, 100});
    auto swipe = CreateObject("Swipe")->AddComponent<SwipeOnScreen>();
    Vector2 moved;
    int ends = 0;
    swipe->onMove.Add([&](Vector2 v) { moved += v; });
    swipe->onMoveEnd.Add([&](Vector2) { ++ends; });
    Frame();
    for (Vector2 from : {Vector2(-300, 0), {100, 300}, {0, 0}}) {
        moved = {};
        Finger(TouchPhase::Began, from, 1);
        Finger(TouchPhase::Moved, from + Vector2(50, 0), 1);
        Finger(TouchPhase::Began, {200, 0}, 2);
        Finger(TouchPhase::Moved, {300, 0}, 2);
        Finger(TouchPhase::Ended, from + Vector2(50, 0), 1);
        Finger(TouchPhase::Moved, {400, 0}, 2);
        Finger(TouchPhase::Ended, {400, 0}, 2);
        EXPECT_NEAR(moved.x, from == Vector2(0, 0) ? 0.5f : 2, 0.001);  // the first finger alone, or else the second
    }
    EXPECT_EQ(ends, 3);
    Finger(TouchPhase::Began, {0, 0});
    swipe->enabled(false);
    Finger(TouchPhase::Ended, {0, 0});
    Finger(TouchPhase::Began, {100, 300});
    swipe->enabled(true);
    moved = {};
    Finger(TouchPhase::Moved, {150, 300});
    EXPECT_EQ(moved, Vector2());
}
