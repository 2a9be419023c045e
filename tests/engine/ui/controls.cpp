#include "engine/ui/controls/back-key.h"
#include "engine/ui/controls/layout.h"
#include "engine/ui/rich-text.h"
#include "screen.h"
#include <utf8.h>

namespace engine {

TEST_F(UiTest, AButtonSurvivesItsOwnListeners) {
    auto button = Make("Button", {}, {100, 100})->object->AddComponent<Button>();
    Make<Text>("Label", {}, {100, 100}, button->transform)->text("Buy");
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    Frame();
    Tap({});
    button->interactable(false);
    Tap({});
    EXPECT_EQ(clicks, 1);
    button->interactable(true);
    auto group = canvas->object->AddComponent<CanvasGroup>();
    button->transition = Selectable::Transition::SpriteSwap;
    button->disabledSprite = New<Sprite>();
    group->interactable(false);
    EXPECT_TRUE(button->image()->overrideSprite());
    Tap({});
    EXPECT_EQ(clicks, 1);
    group->interactable(true);
    EXPECT_FALSE(button->image()->overrideSprite());
    group->interactable(false);
    Destroy(group);
    EXPECT_FALSE(button->IsInteractable());  // until it is gone
    Frame();
    EXPECT_FALSE(button->image()->overrideSprite());
    button->onClick.Add([&] { DestroyNow(button->object); });
    button->onClick.Add([&] { ++clicks; });
    Tap({});
    EXPECT_EQ(clicks, 3);
    EXPECT_FALSE(button);
    EXPECT_EQ(Errors(), 0);
}

TEST_F(UiTest, AButtonThatWasAwayIsSelectedAgain) {
    auto button = Make("Button", {}, {100, 100})->object->AddComponent<Button>();
    for (int time = 0; time < 2; ++time) {
        Frame();
        Tap({});
        EXPECT_EQ(button->state(), SelectionState::Selected);
        button->object->SetActive(false);
        button->object->SetActive(true);
    }
}

TEST_F(UiTest, TheBackKeyClosesTheTopmostWindowAlone) {
    auto window = [&](const char* name) {
        auto sheet = Make(name, {}, {300, 300});
        auto close = Make("Close", {0, -100}, {100, 50}, sheet->transform)->object->AddComponent<Button>();
        close->onClick.Add([object = sheet->object] { object->SetActive(false); });
        close->object->AddComponent<BackKey>();
        return sheet->object;
    };
    auto press = [] {
        Input::FeedKey(Key::Escape, true);
        Frame();
        Input::FeedKey(Key::Escape, false);
        Frame();
    };
    const auto lower = window("Lower"), upper = window("Upper"), ad = Make("Advert", {}, {500, 500})->object;
    Frame();
    press();
    EXPECT_TRUE(upper->active());
    ad->SetActive(false);
    press();
    EXPECT_TRUE(lower->active());
    EXPECT_FALSE(upper->active());
    lower->transform->localScale({});
    EXPECT_FALSE(BackKey::windowOpen());
    lower->transform->localScale(Vector3::one);
    EXPECT_TRUE(BackKey::windowOpen());
    lower->AddComponent<BackKey>()->onPress.Add([&] { upper->SetActive(true); });
    press();
    EXPECT_TRUE(upper->active());
    EXPECT_TRUE(lower->active());
}

TEST_F(UiTest, AToggleTellsOfChangesOnly) {
    auto toggle = Make("Toggle", {}, {100, 100})->object->AddComponent<Toggle>();
    std::string told;
    toggle->onValueChanged.Add([&](bool on) { told += on ? "1" : "0"; });
    Frame();
    toggle->isOn(true);
    toggle->isOn(true);
    toggle->SetWithoutNotify(false);
    Tap({});
    EXPECT_EQ(told, "11");
}

TEST_F(UiTest, ACopyTellsNobody) {
    auto all = CreateObject("Controls", canvas->transform);
    auto toggle = all->AddComponent<Toggle>();
    auto slider = all->AddComponent<Slider>();
    auto field = all->AddComponent<InputField>();
    auto choice = all->AddComponent<Dropdown>();
    toggle->isOn(true);
    slider->maxValue(10);
    slider->wholeNumbers(true);
    slider->value(7);
    field->text("Ann");
    choice->options = {"a", "b"};
    choice->value(1);
    static int told;
    told = 0;
    auto Listen = [](auto& event) { event.Add([](auto) { ++told; }); };
    Listen(toggle->onValueChanged);
    Listen(slider->onValueChanged);
    Listen(field->onValueChanged);
    Listen(choice->onValueChanged);
    auto copy = Instantiate(all, canvas->transform);
    EXPECT_EQ(told, 0);
    EXPECT_TRUE(copy->GetComponent<Toggle>()->isOn());
    EXPECT_EQ(copy->GetComponent<Slider>()->value(), 7);
    EXPECT_EQ(copy->GetComponent<InputField>()->text(), "Ann");
    EXPECT_EQ(copy->GetComponent<Dropdown>()->value(), 1);
}

TEST_F(UiTest, ATemplateMayNameAPartByItsBase) {
    auto bar =
        ParseTemplate(R"({"Slider": {"handleRect": "@Knob:Transform"}, "children": [{"name": "Knob", "RectTransform": {}}]})", "test");
    EXPECT_EQ(bar->GetComponent<Slider>()->handleRect, bar->transform->child(0));
}

TEST_F(UiTest, AChoiceShowsItsNewOptions) {
    auto choice = Make("Choice", {}, {100, 100})->object->AddComponent<Dropdown>();
    choice->captionText = Make<Text>("Label", {}, {100, 100}, choice->transform);
    choice->value(-1);  // nothing as yet
    choice->options = {"a", "b"};
    choice->value(1);
    choice->options = {"c", "d"};
    Frame();
    EXPECT_EQ(choice->captionText->text(), "d");
    choice->options = {"e"};
    Frame();
    EXPECT_EQ(choice->captionText->text(), "e");
    choice->object->SetActive(false);
    choice->options = {"f"};
    choice->object->SetActive(true);
    EXPECT_EQ(choice->captionText->text(), "f");
    choice->options = {"f", "g"};
    choice->value(1);
    choice->captionText->text("");  // as in a template
    EXPECT_EQ(Instantiate(choice->object, canvas->transform)->GetComponent<Dropdown>()->captionText->text(), "g");
}

TEST_F(UiTest, OneToggleOfAGroupIsOn) {
    auto group = canvas->object->AddComponent<ToggleGroup>();
    auto a = Make("A", {}, {100, 100})->object->AddComponent<Toggle>(), b = Make("B", {}, {100, 100})->object->AddComponent<Toggle>();
    for (auto& t : {a, b}) t->group(group);
    a->isOn(true);
    b->isOn(true);
    EXPECT_FALSE(a->isOn());
    b->isOn(false);
    EXPECT_TRUE(b->isOn());
    canvas->object->SetActive(false);  // a window opens on another tab than it was closed on
    a->isOn(true);
    for (int i = 0; i < 3; ++i) DestroyNow(Instantiate(b->object, canvas->transform));
    EXPECT_LE(group->toggles.count(), 3);  // those that are gone don't pile up
    canvas->object->SetActive(true);
    EXPECT_TRUE(a->isOn());
    EXPECT_FALSE(b->isOn());
}

TEST_F(UiTest, ASliderFollowsTheFinger) {
    auto slider = Make("Slider", {}, {200, 40})->object->AddComponent<Slider>();
    slider->fillRect = Make("Fill", {}, {0, 0}, slider->transform)->rectTransform();
    slider->maxValue(10);
    float told = -1;
    slider->onValueChanged.Add([&](float v) { told = v; });
    Frame();
    Drag({-50, 0}, {50, 0});
    EXPECT_NEAR(slider->value(), 7.5f, 0.01);
    EXPECT_EQ(told, slider->value());
    EXPECT_NEAR(slider->fillRect->rect().width, 150, 0.1);
    slider->value(99);
    EXPECT_EQ(slider->value(), 10);
    slider->SetWithoutNotify(3);
    EXPECT_EQ(told, 10);
}

TEST_F(UiTest, ABarShowsNothingOfNothing) {
    auto slider = Make("Slider", {}, {200, 40})->object->AddComponent<Slider>();
    slider->fillRect = Make("Fill", {}, {0, 0}, slider->transform)->rectTransform();
    slider->value(0.5f);
    slider->value(NAN);
    EXPECT_EQ(slider->value(), 0);
    slider->value(0.25f);
    EXPECT_FLOAT_EQ(slider->fillRect->rect().width, 50);

    auto view = Make("View", {}, {0, 0})->object->AddComponent<ScrollRect>();
    view->content = Make("Content", {}, {0, 0}, view->transform)->rectTransform();
    view->verticalScrollbar = Make("Bar", {}, {20, 100})->object->AddComponent<Scrollbar>();
    Frame();
    EXPECT_EQ(view->verticalScrollbar->size(), 1);
    EXPECT_EQ(Errors(), 0);
}

struct ScrollTest : UiTest {
    Ref<ScrollRect> view;
    Ref<RectTransform> content;
    int told = 0;
    ScrollTest() {
        view = Make("View", {}, {200, 200})->object->AddComponent<ScrollRect>();
        content = Make("Content", {}, {200, 1000}, view->transform)->rectTransform();
        content->anchorMin({0, 1});
        content->anchorMax({1, 1});
        content->pivot({0.5f, 1});
        content->sizeDelta({0, 1000});
        content->anchoredPosition({});
        view->content = content;
        view->onValueChanged.Add([&](Vector2) { ++told; });
        Frame();
    }
};

TEST_F(ScrollTest, ContentFollowsTheFingerAndComesToRest) {
    EXPECT_NEAR(view->verticalNormalizedPosition(), 1, 1e-4);
    Drag({0, -50}, {0, 50});
    EXPECT_NEAR(content->anchoredPosition().y, 100, 25);
    RunFor(5);
    float rest = content->anchoredPosition().y;
    EXPECT_GT(rest, 100);  // it went on by itself
    RunFor(0.1);
    EXPECT_EQ(content->anchoredPosition().y, rest);
    EXPECT_GT(told, 5);

    told = 0;
    view->verticalNormalizedPosition(0.25f);
    EXPECT_NEAR(view->verticalNormalizedPosition(), 0.25f, 1e-4);  // read back at once
    Frame();
    Frame();
    EXPECT_EQ(told, 1);

    content->anchoredPosition({0, -80});  // beyond the end: drawn back
    RunFor(2);
    EXPECT_NEAR(content->anchoredPosition().y, 0, 0.1);
}

TEST_F(ScrollTest, AFlickBetweenTwoPicturesCounts) {
    Finger(TouchPhase::Began, {0, -50});
    Input::FeedTouch(0, TouchPhase::Moved, Pixel({0, 50}));
    Finger(TouchPhase::Ended, {0, 54});  // in a part of the next frame
    EXPECT_GE(content->anchoredPosition().y, 100);
    RunFor(1);
    EXPECT_GT(content->anchoredPosition().y, 700);
}

TEST_F(ScrollTest, ItsEndIsBelowARowThatWasJustAdded) {
    content->object->AddComponent<VerticalLayoutGroup>();
    content->object->AddComponent<ContentSizeFitter>()->vertical(true);
    Frame();
    for (int i = 0; i < 4; ++i) Make("Row", {}, {100, 100}, content);
    view->verticalNormalizedPosition(0);
    EXPECT_NEAR(content->anchoredPosition().y, 200, 0.1);
}

struct ScrollsOn : Component {
    Ref<ScrollRect> view;
    void OnRectChanged() override {
        Instantiate(view->content->child(0)->object, view->content);
        view->verticalNormalizedPosition(0);
    }
};
DESCRIBE(ScrollsOn, Component) {}

TEST_F(ScrollTest, ALayoutIsSettledThoughItScrollsAnotherList) {
    content->object->AddComponent<VerticalLayoutGroup>();
    Make("Row", {}, {100, 100}, content);
    auto column = Make<VerticalLayoutGroup>("Column", {}, {300, 0});
    column->controlWidth(true);
    column->controlHeight(true);
    auto text = Make<Text>("Text", {}, {}, column->transform);
    text->text("This is more than one line of three hundred units can hold, also in small letters.");
    text->object->AddComponent<ScrollsOn>()->view = view;
    Frame();
    EXPECT_EQ(text->rectTransform()->rect().height, text->preferredHeight());
}

TEST_F(ScrollTest, AListComesBackThoughItsFingerIsNeverLifted) {
    Finger(TouchPhase::Began, {0, 50});
    for (float y : {0, -50}) Finger(TouchPhase::Moved, {0, y});
    EXPECT_LT(content->anchoredPosition().y, -10);
    EventSystem::current()->enabled(false);
    RunFor(2);
    EXPECT_NEAR(content->anchoredPosition().y, 0, 0.1);
}

TEST_F(ScrollTest, CodeMovesItWithinItsLimitsAndIsHeard) {
    view->enabled(false);
    view->enabled(true);
    view->movement = ScrollRect::Movement::Clamped;
    view->SetContentAnchoredPosition({0, 5000});  // before its first frame
    EXPECT_NEAR(content->anchoredPosition().y, 800, 0.01);
    Frame();
    EXPECT_EQ(told, 1);
    content->sizeDelta({0, 201});
    Frame();
    told = 0;
    for (int i = 0; i < 100; ++i) {
        view->transform->Translate({7.3f, 1.7f, 0});
        Frame();
    }
    EXPECT_EQ(told, 0);
    content->localScale({1.5f, 1.5f, 1});  // a zoom
    Frame();
    EXPECT_EQ(told, 1);
}

TEST_F(ScrollTest, ItsBarIsTakenWithoutALeapAndFollowsAtOnce) {
    auto bar = Make("Bar", {150, 0}, {20, 200})->object->AddComponent<Scrollbar>();
    bar->vertical = true;
    bar->handleRect = Make("Handle", {}, {}, bar->transform)->rectTransform();
    view->verticalScrollbar = bar;
    view->enabled(false);
    view->enabled(true);
    Frame();
    Finger(TouchPhase::Began, {150, 65});  // near the handle's lower end
    EXPECT_NEAR(content->anchoredPosition().y, 0, 0.1);
    Finger(TouchPhase::Moved, {150, 63});
    EXPECT_NEAR(content->anchoredPosition().y, 10, 0.1);
}

TEST_F(ScrollTest, ADragOverAButtonScrollsAndDoesNotClick) {
    auto button = Make("Item", {0, 450}, {200, 100}, content)->object->AddComponent<Button>();
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    Frame();
    Finger(TouchPhase::Began, {0, 20});
    Finger(TouchPhase::Moved, {0, 40});
    EXPECT_FALSE(button->isPressed());
    Finger(TouchPhase::Ended, {0, 40});
    EXPECT_EQ(clicks, 0);
    EXPECT_GT(content->anchoredPosition().y, 10);
    Tap({0, 60});
    EXPECT_EQ(clicks, 0);  // it has stopped the list
    content->anchoredPosition({});
    view->StopMovement();
    Frame();
    Tap({0, 60});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, OnlyTheFirstFingerScrolls) {
    Finger(TouchPhase::Began, {0, -50});
    Finger(TouchPhase::Moved, {0, -30});
    Finger(TouchPhase::Began, {0, 80}, 1);
    Finger(TouchPhase::Moved, {0, 40}, 1);
    float before = content->anchoredPosition().y;
    Finger(TouchPhase::Ended, {0, 40}, 1);
    Finger(TouchPhase::Moved, {0, 0});
    EXPECT_NEAR(content->anchoredPosition().y, before + 30, 0.01);
    Finger(TouchPhase::Began, {0, 80}, 1);
    Finger(TouchPhase::Ended, {0, 0});
    before = content->anchoredPosition().y;
    view->StopMovement();
    Finger(TouchPhase::Moved, {0, 40}, 1);
    view->StopMovement();
    Finger(TouchPhase::Moved, {0, 60}, 1);
    EXPECT_NEAR(content->anchoredPosition().y, before - 20, 0.01);  // the next one may
}

TEST_F(UiTest, TypingFillsAField) {
    auto field = Make("Field", {}, {200, 40})->object->AddComponent<InputField>();
    field->textComponent = Make<Text>("Text", {}, {200, 40}, field->transform);
    field->characterLimit = 4;
    std::string ended;
    field->onEndEdit.Add([&](std::string t) { ended = t; });
    Frame();
    Input::FeedText("no");
    Frame();
    Tap({});
    Input::FeedText("añb\bcde\n");  // a line that was copied whole
    Frame();
    EXPECT_EQ(field->text(), "añcd");
    for (const char* typed : {"ㅎ", "\b하", "\b한"}) {  // beyond the limit
        Input::FeedText(typed);
        Frame();
    }
    EXPECT_EQ(field->text(), "añcd");
    EXPECT_TRUE(field->isFocused());
    Tap({0, 300});  // elsewhere
    EXPECT_EQ(ended, "añcd");
    EXPECT_EQ(field->textComponent->text(), "añcd");

    Tap({});
    ended.clear();
    field->object->SetActive(false);
    field->object->SetActive(true);  // a window that was closed while typing
    EXPECT_EQ(ended, "añcd");
    Input::FeedText("\b");
    Frame();
    EXPECT_EQ(field->text(), "añcd");

    field->characterLimit = 0;
    field->ActivateInputField();
    field->text("more words than these two short lines can ever hold, so that only the last ones are seen");
    const int seen = field->textComponent->BuildMesh().VertexCount();
    field->text(field->text() + "!");
    EXPECT_EQ(field->textComponent->BuildMesh().VertexCount(), seen + 4);
    field->textComponent->horizontalOverflow(HorizontalWrap::Overflow);
    EXPECT_NEAR(field->textComponent->BuildMesh().vertices.Last().position.x, 100, 3);
    field->digitsOnly = true;
    field->text("12");
    for (const char* typed : {"ㅎ", "\b하", "3"}) {
        Input::FeedText(typed);
        Frame();
    }
    EXPECT_EQ(field->text(), "123");
    field->DeactivateInputField();
}

// ---- meshes --------------------------------------------------------------------------------------------------------------------

static float Area(const VertexBuilder& b) {
    float all = 0;
    for (size_t i = 0; i < b.triangles.size(); i += 3) {
        Vector2 p[3];
        for (int k = 0; k < 3; ++k) p[k] = b.vertices[b.triangles[i + k]].position;
        Vector2 u = p[1] - p[0], v = p[2] - p[0];
        all += std::fabs(u.x * v.y - u.y * v.x) / 2;
    }
    return all;
}

TEST_F(UiTest, AFilledPictureShowsItsShare) {
    auto image = Make("Bar", {}, {100, 100});
    image->imageType(Image::Type::Filled);
    for (auto method : {Image::FillMethod::Horizontal, Image::FillMethod::Vertical, Image::FillMethod::Radial90,
                        Image::FillMethod::Radial180, Image::FillMethod::Radial360})
        for (int origin = 0; origin < (method < Image::FillMethod::Radial90 ? 2 : 4); ++origin)
            for (bool clockwise : {false, true}) {
                image->fillMethod(method);
                image->fillOrigin(origin);
                image->fillClockwise(clockwise);
                for (float f : {-0.5f, 0.f, 0.25f, 0.5f, 0.75f, 1.f, 1.3f}) {
                    image->fillAmount(f);
                    float exact = Clamp01(f) * 10000,
                          slack = method == Image::FillMethod::Radial90 || method == Image::FillMethod::Radial180 ? 1500 : 1;
                    EXPECT_NEAR(Area(image->BuildMesh()), exact, f == 0.5f ? 1 : slack) << int(method) << origin << clockwise << f;
                }
            }
    image->fillMethod(Image::FillMethod::Radial360);
    image->fillOrigin(2);
    image->fillClockwise(true);
    image->fillAmount(0.25f);
    for (auto& v : image->BuildMesh().vertices) EXPECT_TRUE(v.position.x >= -0.01 && v.position.y >= -0.01);  // from the top, to the right
}

TEST_F(UiTest, ATextHasFourVerticesALetter) {
    auto text = Make<Text>("Text", {}, {300, 100});
    text->text("a <b>b</b>\nc");
    auto mesh = text->BuildMesh();
    EXPECT_EQ(mesh.VertexCount(), 5 * 4);                                 // the space and the line end, too
    EXPECT_GT(mesh.vertices[0].position.y, mesh.vertices[3].position.y);  // from the top left, clockwise
    EXPECT_GT(mesh.vertices[1].position.x, mesh.vertices[0].position.x);
    EXPECT_GT(text->preferredHeight(), text->fontSize() * 2);
    float line = text->preferredHeight() / 2;
    text->text("");
    EXPECT_NEAR(text->preferredHeight(), line, 0.01);
    EXPECT_EQ(text->preferredWidth(), 0);
    text->text("long words that want more than one line of this narrow box");
    float wide = text->preferredWidth();
    text->rectTransform()->sizeDelta({wide / 3, 100});
    EXPECT_GE(text->preferredHeight(), line * 3 - 0.1);
    text->verticalOverflow(VerticalWrap::Overflow);
    text->object->AddComponent<Outline>();
    EXPECT_EQ(text->BuildMesh().triangles.size(), text->text().size() * 6 * 5);  // four copies behind it
}

TEST_F(UiTest, AnyMeshIsDrawnOverItsOutline) {
    VertexBuilder quad, apart, bare;
    quad.AddQuad({0, 0, 4, 4}, {0, 0, 1, 1}, Color::red);
    List<UiVertex> before, after;
    quad.GetTriangleStream(before);
    apart.AddTriangleStream(before);
    bare.AddVertex({}, Color::red, {});
    auto outline = CreateObject("Outline")->AddComponent<Outline>();
    for (auto* mesh : {&quad, &apart, &bare}) {
        mesh->GetTriangleStream(before);
        outline->ModifyMesh(*mesh);
        mesh->GetTriangleStream(after);
        ASSERT_EQ(after.size(), before.size() * 5);
        for (size_t i = 0; i < after.size(); ++i) {
            const bool itself = i >= before.size() * 4;
            const Vector3 shift = after[i].position - before[i % before.size()].position;
            EXPECT_EQ(Vector2(std::fabs(shift.x), std::fabs(shift.y)), itself ? Vector2() : Vector2(1, 1));
            EXPECT_EQ(after[i].color, itself ? Color32(Color::red) : Color32(outline->effectColor()));
        }
    }
    auto faded = Make<RichTextMesh>("Faded", {}, {100, 100});
    faded->text("o");
    faded->outlineWidth(1);
    faded->color({1, 1, 1, 0});
    for (auto& v : faded->BuildMesh().vertices) EXPECT_EQ(v.color.a, 0);
}

TEST_F(UiTest, NoLetterIsLostWhenTheirTextureIsFull) {
    auto text = Make<Text>("Text", {}, {5000, 5000});
    text->fontSize(192);
    VertexBuilder mesh;
    const int before = Font::Default()->textureFilling();
    for (char32_t first = 0x4e00; Font::Default()->textureFilling() == before; first += 16) {
        std::string letters;
        for (char32_t c = first; c < first + 16; ++c) utf8::append(c, std::back_inserter(letters));
        text->text(letters);
        mesh = text->BuildMesh();
    }
    auto again = text->BuildMesh();
    for (int i = 0; i < mesh.VertexCount(); ++i) EXPECT_EQ(mesh.vertices[i].uv0.x, again.vertices[i].uv0.x);  // all had their places

    std::string chat;  // so long that its letters fit only when they are painted smaller: not again in each frame
    for (char32_t c = 0x4e00; c < 0x4e00 + 1500; ++c) utf8::append(c, std::back_inserter(chat));
    text->verticalOverflow(VerticalWrap::Overflow);
    text->text(chat);
    for (int i = 0; i < 3; ++i) text->BuildMesh();
    const int filling = Font::Default()->textureFilling();
    text->BuildMesh();
    EXPECT_EQ(Font::Default()->textureFilling(), filling);
}

TEST_F(UiTest, AnEmojiOfAnyFontHasAWidth) { EXPECT_LT(Font::Default()->Width("🎮", 20), 100); }

TEST_F(UiTest, TagsPutPicturesAndLinksIntoAText) {
    auto text = Make<InlineSpriteText>("Text", {}, {600, 100});
    auto atlas = New<InlineSprites>();
    atlas->number = 2;
    atlas->tags["blink"] = {New<Sprite>(), New<Sprite>()};
    text->atlases = {atlas};
    text->fontSize(40);
    text->alignment(TextAnchor::MiddleLeft);
    std::string heard;
    text->onLinkClick.Add([&](int number, std::string value) { heard += Format("{}{} ", number, value); });
    text->text("[2&blink][-3&Sword:17] [[2&none][x&y]");
    RunFor(0.04);
    EXPECT_EQ(text->BuildMesh().VertexCount(), 4 * int(std::size("_[Sword] [[2&none][x&y]") - 1));
    auto picture = text->transform->child(0)->GetComponent<Image>();
    EXPECT_NEAR(picture->transform->localPosition().x, -280, 0.1);
    EXPECT_EQ(picture->sprite(), atlas->tags["blink"][0]);
    RunFor(0.1);
    EXPECT_EQ(picture->sprite(), atlas->tags["blink"][1]);
    Tap({-280, 0});
    Tap({-200, 0});
    Tap({0, 0});
    EXPECT_EQ(heard, "3:17 ");
    text->text("");
    Frame();
    EXPECT_FALSE(picture->enabled());
}

}
