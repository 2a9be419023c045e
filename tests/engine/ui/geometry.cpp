#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/ui/controls/layout.h"
#include "engine/ui/tweenanimation.h"
#include "screen.h"

namespace engine {

namespace {
struct Riding : Component {  // on a camera's canvas
    Ref<Camera> camera;
    Vector2 ahead;
    void FixedUpdate() override { camera->transform->Translate({1, 0, 0}); }
    void LateUpdate() override {
        const Vector3 seen = camera->WorldToScreenPoint(camera->transform->position() + Vector3::forward);
        UiGeometry::ScreenToLocalPoint(GetComponent<RectTransform>(), seen, camera, ahead);
    }
};
}
DESCRIBE(Riding, Component) {}

#define EXPECT_AT(x0, y0, v)          \
    do {                              \
        Vector2 at_ = v;              \
        EXPECT_NEAR(at_.x, x0, 0.01); \
        EXPECT_NEAR(at_.y, y0, 0.01); \
    } while (0)

TEST_F(UiTest, APlaceFollowsItsAnchors) {
    auto panel = Make("Panel", {100, 50}, {400, 200})->rectTransform();
    auto bar = Make("Bar", {0, 0}, {100, 20}, panel)->rectTransform();
    bar->anchorMin({0, 1});
    bar->anchorMax({1, 1});  // stretched along the upper edge
    bar->sizeDelta({-40, 20});
    bar->anchoredPosition({0, -10});
    EXPECT_EQ(bar->rect(), (Rect{-180, -10, 360, 20}));
    EXPECT_AT(0, 90, bar->localPosition());
    EXPECT_AT(20, -20, bar->offsetMin());
    EXPECT_AT(-20, 0, bar->offsetMax());

    panel->sizeDelta({600, 300});  // read at once, no update between
    EXPECT_EQ(bar->rect().width, 560);
    EXPECT_AT(0, 140, bar->localPosition());
    EXPECT_AT(0, -10, bar->anchoredPosition());
    panel->pivot({0, 0});  // the place stays, the rectangle shifts
    EXPECT_AT(100, 50, panel->anchoredPosition());
    EXPECT_AT(300, 290, bar->localPosition());

    bar->localPosition({5, 6, 7});  // two views of one place
    EXPECT_AT(-295, -294, bar->anchoredPosition());
    bar->anchoredPosition({0.1f, 0.2f});
    EXPECT_EQ(bar->anchoredPosition().x, 0.1f);
    EXPECT_EQ(bar->localPosition().z, 7);

    bar->SetSizeKeepingAnchors(0, 120);
    EXPECT_EQ(bar->rect().width, 120);
    EXPECT_EQ(bar->sizeDelta().x, -480);
}

TEST_F(UiTest, WhatIsNoNumberChangesNoRectangle) {
    auto panel = Make("Panel", {}, {400, 200})->rectTransform(), bar = Make("Bar", {}, {0, 0}, panel)->rectTransform();
    bar->anchorMin({0, 0});
    bar->anchorMax({1, 1});
    const Vector2 none{NAN, 100}, endless{0, Infinity};
    panel->sizeDelta(none);
    panel->pivot(none);
    panel->anchorMin(none);
    panel->anchorMax(endless);
    panel->anchoredPosition(endless);
    EXPECT_EQ(Errors(), 5);
    EXPECT_EQ(bar->rect(), (Rect{-200, -100, 400, 200}));
    EXPECT_AT(0, 0, bar->anchoredPosition());
}

TEST_F(UiTest, AnotherParentKeepsTheWorldOrTheAnchoredPlace) {
    auto a = Make("A", {-200, 0}, {100, 100})->rectTransform(), b = Make("B", {200, 100}, {300, 300})->rectTransform();
    auto item = Make("Item", {10, 20}, {30, 30}, a)->rectTransform();
    Vector3 before = item->position();
    item->SetParent(b);
    EXPECT_AT(before.x, before.y, item->position());
    EXPECT_AT(-390, -80, item->anchoredPosition());
    item->SetParent(a, false);
    EXPECT_AT(-390, -80, item->anchoredPosition());

    auto copy = Instantiate(item->object, b)->GetComponent<RectTransform>();
    EXPECT_AT(-390, -80, copy->anchoredPosition());
    copy->anchorMin({0, 0});
    copy->anchorMax({1, 1});
    copy->sizeDelta({});
    EXPECT_EQ(copy->rect().width, 300);
    auto other = Instantiate(copy->object, a)->GetComponent<RectTransform>();  // stretched: another parent, another size
    EXPECT_EQ(other->rect().width, 100);
}

TEST_F(UiTest, AScalerFitsTheCanvasToTheScreen) {
    auto scaler = canvas->object->AddComponent<CanvasScaler>();
    auto root = canvas->GetComponent<RectTransform>();
    struct {
        CanvasScaler::MatchMode mode;
        float match;
        Vector2 screen, canvas;
    } cases[] = {
        {CanvasScaler::MatchMode::MatchWidthOrHeight, 0, {1080, 1920}, {720, 1280}},
        {CanvasScaler::MatchMode::MatchWidthOrHeight, 0, {1080, 2340}, {720, 1560}},
        {CanvasScaler::MatchMode::MatchWidthOrHeight, 1, {1080, 2340}, {590.77f, 1280}},
        {CanvasScaler::MatchMode::Expand, 0, {1080, 2340}, {720, 1560}},
        {CanvasScaler::MatchMode::Expand, 0, {1200, 1600}, {960, 1280}},
        {CanvasScaler::MatchMode::Shrink, 0, {1200, 1600}, {720, 960}},
    };
    for (auto& c : cases) {
        Screen::SetResolution(int(c.screen.x), int(c.screen.y));
        scaler->matchMode(c.mode);
        scaler->match(c.match);
        EXPECT_AT(c.canvas.x, c.canvas.y, root->rect().size());
        EXPECT_AT(c.screen.x / 2, c.screen.y / 2, root->position());
    }
    Screen::SetResolution(1440, 2560);
    Frame();  // followed without a word
    EXPECT_AT(720, 1280, root->rect().size());

    // A point on the screen and in the canvas, there and back.
    auto item = Make("Item", {100, -200}, {50, 50})->rectTransform();
    Vector2 local;
    EXPECT_TRUE(UiGeometry::ScreenToLocalPoint(root, item->position(), {}, local));
    EXPECT_AT(100, -200, local);
    EXPECT_TRUE(UiGeometry::ContainsScreenPoint(item, Vector2(item->position()) - Vector2(49.9f, 49.9f)));
    EXPECT_FALSE(UiGeometry::ContainsScreenPoint(item, Vector2(item->position()) + Vector2(50, 0)));  // the upper edges lie outside
    root->localScale({0, 0, 1});
    EXPECT_FALSE(UiGeometry::ContainsScreenPoint(item, item->position()));
}

TEST_F(UiTest, ACameraCanvasFillsTheView) {
    auto camera = CreateObject("Camera")->AddComponent<Camera>();
    camera->transform->position({10, 20, 30});
    camera->transform->eulerAngles({20, 130, 0});
    for (bool flat : {false, true}) {
        camera->orthographic = flat;
        canvas->renderMode(RenderMode::Camera);
        canvas->planeDistance(7);
        canvas->worldCamera(camera);
        List<Vector3> corners;
        canvas->GetComponent<RectTransform>()->WorldCorners(corners);
        EXPECT_AT(0, 0, camera->WorldToScreenPoint(corners[0]));
        EXPECT_AT(Screen::width, Screen::height, camera->WorldToScreenPoint(corners[2]));
        Vector2 local;
        EXPECT_TRUE(UiGeometry::ScreenToLocalPoint(canvas->GetComponent<RectTransform>(), Pixel({30, 40}), camera, local));
        EXPECT_AT(30, 40, local);
    }
    camera->rect = {0, 0, 1, 0.5f};
    Frame();
    EXPECT_AT(Screen::width, Screen::height / 2, canvas->GetComponent<RectTransform>()->rect().size());
}

TEST_F(UiTest, LateHooksFindACameraCanvasBeforeItsCamera) {
    auto riding = canvas->object->AddComponent<Riding>();
    riding->camera = CreateObject("Camera")->AddComponent<Camera>();
    canvas->renderMode(RenderMode::Camera);
    canvas->worldCamera(riding->camera);
    Time::Drive(1 / 60.);  // which moves in five of six frames
    for (int i = 0; i < 12; ++i) {
        Frame();
        EXPECT_AT(0, 0, riding->ahead);
    }
}

TEST_F(UiTest, GroupsPlaceTheirChildren) {
    auto row = Make<HorizontalLayoutGroup>("Row", {}, {400, 100});
    row->spacing(10);
    row->padding({20, 5, 0, 0});
    List<Ref<RectTransform>> items;
    for (int i = 0; i < 3; ++i) items.push_back(Make("Item", {}, {50.f + 10 * i, 40}, row->transform)->rectTransform());
    Frame();
    Vector2 corner = As<RectTransform>(row->transform)->rect().min();
    EXPECT_AT(20 + 25, 100 - 5 - 20, Vector2(items[0]->localPosition()) - corner);
    EXPECT_AT(20 + 50 + 10 + 30, 75, Vector2(items[1]->localPosition()) - corner);
    items[0]->object->SetActive(false);
    RebuildLayoutNow(As<RectTransform>(row->transform));
    EXPECT_AT(20 + 30, 75, Vector2(items[1]->localPosition()) - corner);

    auto Last = [&] {
        Frame();
        return Vector2(items[2]->localPosition()) - corner;
    };
    EXPECT_AT(20 + 60 + 10 + 35, 75, Last());
    row->spacing(30);
    EXPECT_AT(20 + 60 + 30 + 35, 75, Last());
    items[1]->sizeDelta({100, 40});
    EXPECT_AT(20 + 100 + 30 + 35, 75, Last());
    items[1]->object->AddComponent<LayoutElement>()->ignoreLayout(true);
    EXPECT_AT(20 + 35, 75, Last());
    items[2]->SetFirst();
    items[0]->object->SetActive(true);
    EXPECT_AT(20 + 35, 75, Last());
    items[0]->SetFirst();
    EXPECT_AT(20 + 50 + 30 + 35, 75, Last());
    Destroy(items[0]->object);  // counts no more
    RebuildLayoutNow(As<RectTransform>(row->transform));
    EXPECT_AT(20 + 35, 75, Vector2(items[2]->localPosition()) - corner);

    auto grid = Make<GridLayoutGroup>("Grid", {}, {330, 0});
    grid->cellSize({100, 50});
    grid->spacing({10, 5});
    auto fit = grid->object->AddComponent<ContentSizeFitter>();
    fit->vertical(true);
    for (int i = 0; i < 7; ++i) Make("Cell", {}, {1, 1}, grid->transform);
    Frame();
    EXPECT_AT(330, 160, As<RectTransform>(grid->transform)->rect().size());  // three across, three down
    EXPECT_EQ(As<RectTransform>(grid->transform->child(4))->rect().size(), Vector2(100, 50));
    EXPECT_AT(160, -80, As<RectTransform>(grid->transform->child(4))->anchoredPosition());
}

TEST_F(UiTest, AnItemSlidesToItsPlaceInTheList) {
    auto row = Make<HorizontalLayoutGroup>("Row", {}, {400, 100});
    Make("First", {}, {50, 40}, row->transform);
    auto item = Make("Item", {}, {50, 40}, row->transform)->rectTransform();
    auto knocked = Make("Knocked", {}, {50, 40}, row->transform)->rectTransform();
    Tweens::AnchoredMoveX(item, 500, 0.1f).SetFrom().SetDelay(0.2f);
    Tweens::PunchPosition(knocked, {30, 0, 0}, 0.1f);
    Frame();
    EXPECT_AT(500, -20, item->anchoredPosition());
    RunFor(0.1);
    Make("New", {}, {50, 40}, row->transform)->transform->SetFirst();  // places them all again
    Frame();
    EXPECT_AT(500, -20, item->anchoredPosition());
    RunFor(0.1);
    Make("Newer", {}, {50, 40}, row->transform)->transform->SetFirst();  // also while it slides
    RunFor(0.5);
    EXPECT_AT(175, -20, item->anchoredPosition());
    EXPECT_AT(225, -20, knocked->anchoredPosition());

    auto slide = item->object->AddComponent<TweenAnimation>();
    slide->end = {500, 0, 0};
    slide->from = true;
    slide->duration = 0.1f;
    RunFor(0.2);
    item->anchoredPosition({900, 0});  // sent away since it arrived
    Make("Newest", {}, {50, 40}, row->transform)->transform->SetFirst();
    Frame();
    slide->Restart();
    RunFor(0.2);
    EXPECT_AT(225, -20, item->anchoredPosition());
}

TEST_F(UiTest, ATextTakesTheRoomThatItsLinesNeed) {
    auto column = Make<VerticalLayoutGroup>("Column", {}, {300, 0});
    column->controlWidth(true);
    column->controlHeight(true);
    column->expandWidth(true);
    auto fit = column->object->AddComponent<ContentSizeFitter>();
    fit->vertical(true);
    auto text = Make<Text>("Text", {}, {0, 0}, column->transform), below = Make<Text>("Below", {}, {0, 0}, column->transform);
    text->text("one");
    below->text("two");
    Frame();
    const float line = text->rectTransform()->rect().height;
    EXPECT_NEAR(As<RectTransform>(column->transform)->rect().height, 2 * line, 0.01);
    text->text("This is more than one line of three hundred units can hold, also in small letters.");
    Frame();
    EXPECT_NEAR(text->rectTransform()->rect().height, 2 * line, 0.01);
    EXPECT_NEAR(below->rectTransform()->anchoredPosition().y, -2.5f * line, 0.01);
    EXPECT_NEAR(As<RectTransform>(column->transform)->rect().height, 3 * line, 0.01);
}

TEST_F(UiTest, WhatIsFlexibleLeavesRoomForTheOthers) {
    auto row = Make<HorizontalLayoutGroup>("Row", {}, {300, 100});
    row->controlWidth(true);
    auto text = Make<Text>("Text", {}, {0, 50}, row->transform), name = Make<Text>("Name", {}, {0, 50}, row->transform);
    text->text("This is more than one line of three hundred units can hold, also in small letters.");
    text->object->AddComponent<LayoutElement>()->flexibleSize({1, 0});
    name->object->AddComponent<LayoutElement>()->minSize({90, 0});
    Frame();
    EXPECT_AT(210, 50, text->rectTransform()->rect().size());
    EXPECT_AT(255, -25, name->rectTransform()->anchoredPosition());
    text->GetComponent<LayoutElement>()->minSize({250, 0});
    Frame();
    EXPECT_EQ(text->rectTransform()->rect().width, 250);

    text->object->SetActive(false);
    auto bubble = Make<HorizontalLayoutGroup>("Bubble", {}, {}, row->transform),
         keys = Make<HorizontalLayoutGroup>("Keys", {}, {}, row->transform);
    bubble->controlWidth(true);
    for (auto& group : {bubble, keys}) group->object->AddComponent<LayoutElement>()->flexibleSize({1, 0});
    auto words = Make<Text>("Words", {}, {0, 50}, bubble->transform);
    words->text(text->text());
    Make("Key", {}, {100, 50}, keys->transform);  // stays as it is
    Frame();
    EXPECT_EQ(words->rectTransform()->rect().width, 110);
}

// Each learns its width from the one around it, and the text its height from that.
TEST_F(UiTest, GroupsWithinGroupsSettleAtOnce) {
    Ref<Transform> parent = Make("Panel", {}, {300, 900})->transform;
    for (int i = 0; i < 5; ++i) {
        auto column = Make<VerticalLayoutGroup>("Column", {}, {i ? 10.f : 300.f, 10}, parent);
        column->controlWidth(true);
        column->controlHeight(true);
        column->expandWidth(true);
        parent = column->transform;
    }
    auto text = Make<Text>("Text", {}, {10, 10}, parent);
    text->text("some words in one line");
    Frame();
    EXPECT_EQ(text->rectTransform()->rect().width, 300);
    EXPECT_NEAR(text->rectTransform()->rect().height, text->PreferredSize().y, 0.01);
    EXPECT_LT(text->rectTransform()->rect().height, 40);
}

}
