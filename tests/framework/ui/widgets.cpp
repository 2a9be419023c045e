#include "framework/ui/input/ClickButton.h"
#include "framework/ui/render/CameraController.h"
#include "framework/ui/render/FilledSprite.h"
#include "framework/ui/render/OutlineTextMeshWrapper.h"
#include "framework/ui/text/TypeWriter.h"
#include "framework/ui/widgets/CScrollRect.h"
#include "framework/ui/widgets/ChildrenManager.h"
#include "framework/ui/widgets/CompassImage.h"
#include "framework/ui/widgets/Crosshair.h"
#include "framework/ui/widgets/FlipBookController.h"
#include "framework/ui/widgets/GRaycaster.h"
#include "framework/ui/widgets/ImageGray.h"
#include "framework/ui/widgets/LogMessageReceiver.h"
#include "framework/ui/widgets/Radar.h"
#include "framework/ui/widgets/UIMakeHole.h"
#include "late-loader.h"

using namespace engine;
using namespace Dravo::UI;

static Ref<Sprite> Picture(int width, int height) {
    return Sprite::Create(Texture::Create(width, height), {0, 0, float(width), float(height)}, {0.5f, 0.5f});
}

struct HitTest : UiTest {
    std::string Hit(Vector2 at) {
        static List<RaycastResult> hits;
        PointerEvent e;
        e.position = Pixel(at);
        EventSystem::current()->RaycastAll(e, hits);
        return hits.empty() ? "" : hits[0].object->name();
    }
};

TEST_F(HitTest, ACoveringLeavesAHole) {
    Make("Below", {}, {600, 600});
    auto cover = Make<UIMakeHole>("Cover", {}, {600, 600});
    auto arrow = Make("Arrow", {100, 0}, {80, 40});
    arrow->raycastTarget = false;
    Frame();
    EXPECT_EQ(Hit({100, 0}), "Cover");
    cover->SetArrow(arrow->rectTransform());
    Frame();
    EXPECT_EQ(Hit({100, 0}) + Hit({0, 0}), "BelowCover");
    auto mesh = cover->BuildMesh();
    EXPECT_EQ(mesh.VertexCount(), 16);
    EXPECT_EQ(Vector2(mesh.vertices[4].position), Vector2(60, 20));  // the band above begins at the hole's upper left
    cover->RemoveArrow();
    Frame();
    EXPECT_EQ(cover->size, Vector2());

    cover->object->SetActive(false);
    auto mask = Make("Mask", {}, {100, 100});
    auto hole = mask->object->AddComponent<HoleMask>();
    auto shade = Make<HoleImage>("Shade", {}, {600, 600}, mask->transform);
    Frame();
    EXPECT_EQ(Hit({0, 0}) + Hit({0, 100}), "BelowShade");
    auto material = shade->GetModifiedMaterial({});
    EXPECT_EQ(material->GetInt("_StencilComp"), int(StencilMaterials::Compare::NotEqual));
    EXPECT_EQ(material->GetInt("_Stencil"), 1);
    auto apart = shade->object->AddComponent<Canvas>();
    apart->overrideSorting = true;
    EXPECT_FALSE(shade->GetModifiedMaterial({}));  // drawn by itself, with no mask around it
    DestroyNow(apart);
    hole->enabled(false);
    EXPECT_EQ(Hit({0, 0}), "Shade");
    EXPECT_FALSE(shade->GetModifiedMaterial({}));
}

struct ShadeProbe : HoleImage {  // counts how often its material is chosen
    int chosen = 0;
    Ref<Material> GetModifiedMaterial(Ref<Material> base) override {
        ++chosen;
        return HoleImage::GetModifiedMaterial(base);
    }
};
DESCRIBE(ShadeProbe, HoleImage) {}
TEST_F(UiTest, AMaskThatChangesChangesTheMaterialsBelowIt) {
    auto mask = Make("Mask", {}, {100, 100});
    auto hole = mask->object->AddComponent<HoleMask>();
    auto shade = Make<ShadeProbe>("Shade", {}, {50, 50}, Make("Between", {}, {50, 50}, mask->transform)->transform);
    Frame();
    auto again = [&] {
        shade->chosen = 0;
        Frame();
        return shade->chosen;
    };
    EXPECT_EQ(again(), 0);
    hole->enabled(false);
    EXPECT_EQ(again(), 1);
    hole->enabled(true);
    EXPECT_EQ(again(), 1);
    shade->transform->parent()->SetParent(canvas->transform);
    EXPECT_EQ(again(), 1);
    EXPECT_EQ(again(), 0);
}

TEST_F(HitTest, OneSwitchMakesAllCanvasesDeaf) {
    DestroyNow(canvas->GetComponent<UiRaycaster>());
    auto raycaster = canvas->object->AddComponent<GRaycaster>();
    auto picture = Make<IrregularImage>("Picture", {}, {200, 200});
    Frame();
    EXPECT_EQ(Hit({}), "");  // no outline, no hit
    picture->polygon = picture->object->AddComponent<PolygonCollider2D>();
    picture->polygon->points({{-100, -100}, {100, -100}, {0, 100}});
    EXPECT_EQ(Hit({0, 0}) + Hit({80, 80}), "Picture");
    EXPECT_TRUE(picture->IsPointInPolygon({0, -100}, picture->polygon->points()));
    EXPECT_FALSE(picture->IsPointInPolygon({0, 100}, picture->polygon->points()));
    GRaycaster::BlockAll = true;
    EXPECT_EQ(Hit({}), "");
    GRaycaster::BlockAll = false;
    picture->transform->localEulerAngles({0, 180, 0});
    EXPECT_EQ(Hit({}), "");
    raycaster->ignoreReversedGraphics = false;
    EXPECT_EQ(Hit({}), "Picture");
    raycaster->AddShaderChannel(5);
    raycaster->DeductShaderChannel(3);
    EXPECT_EQ(canvas->extraVertexChannels, 6);
}

TEST_F(UiTest, TheCrosshairOpensWithSpreadAndShots) {
    auto cross = Make("Cross", {}, {10, 10})->object->AddComponent<Crosshair>();
    cross->middleImage = Make("Middle", {}, {10, 10}, cross->transform);
    cross->m_CrosshairSprite = Picture(4, 12);
    cross->CreateImgs();
    Vector2 expected[] = {{-5, 0}, {0, -5}, {5, 0}, {0, 5}};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(Vector2(cross->images[i]->transform->localPosition()), expected[i]) << i;
    cross->Show();
    cross->SpreadChange(20);
    RunFor(3);
    EXPECT_NEAR(cross->images[2]->transform->localPosition().x, 25, 0.1);
    EXPECT_NEAR(cross->images[2]->color().a, 1 - std::exp(-1.5f), 0.02);
    cross->OnWeaponFire();
    EXPECT_NEAR(cross->m_AdditionalFireSpace, 0.1f, 1e-6);
    cross->Hide();
    Frame();
    EXPECT_EQ(cross->middleImage->color().a, 0);
    cross->m_CrosshairCount = 7;
    auto arm = cross->images[0]->transform;
    cross->SetPosOfImg(arm, 6);
    EXPECT_NEAR(arm->localEulerAngles().z, 38, 0.01);
}

TEST_F(UiTest, AChartClosesItsFanAndItsBand) {
    auto radar = Make<Dravo::Script::Radar>("Radar", {}, {100, 100});
    EXPECT_EQ(radar->BuildMesh().VertexCount(), 0);
    radar->EasyRadar({1, 1, 1, 1, 1});
    EXPECT_EQ(radar->_calcInnerPos[1], Vector3(0, 1, -1));
    EXPECT_NEAR(radar->_calcInnerPos[2].x, std::sin(72 * DegToRad), 1e-5);
    for (int i = 0; i < 2; ++i) {
        auto mesh = radar->BuildMesh();
        EXPECT_EQ(mesh.VertexCount(), 6 + 20);
        EXPECT_EQ(mesh.triangles.count(), (5 + 10 + 8) * 3);
        EXPECT_EQ(mesh.triangles[14], 1);
    }
    radar->EasyRadar({1, 2, 3, 4});
    EXPECT_EQ(radar->_calcInnerPos.count(), 6);
    radar->EasyRadar({0, 0, 1, 1, 1});
    for (auto& v : radar->BuildMesh().vertices) EXPECT_FALSE(std::isnan(v.position.x));
}

TEST_F(UiTest, ACompassStripWrapsRound) {
    auto strip = Make<CompassImage>("Strip", {}, {200, 20});
    strip->sprite(Picture(360, 10));
    strip->color(Color::red);
    struct {
        float offset, range;
        std::vector<float> x, u;
    } cases[] = {
        {0.5f, 0.25f, {-100, 100}, {0.375f, 0.625f}},
        {0.95f, 0.2f, {-100, 50, 50, 100}, {0.85f, 1, 0, 0.05f}},
        {-0.05f, 0.2f, {-100, 50, 50, 100}, {0.85f, 1, 0, 0.05f}},
        {1.3f, 1, {-100, 100}, {0.8f, 0.8f}},
        {0.8f, 1, {-100, 100}, {0.3f, 0.3f}},
    };
    for (auto& c : cases) {
        strip->offset(c.offset);
        strip->range(c.range);
        auto mesh = strip->BuildMesh();
        ASSERT_EQ(mesh.VertexCount(), int(c.x.size()) * 2);
        for (size_t i = 0; i < c.x.size(); ++i) {
            auto& v = mesh.vertices[i * 2];
            EXPECT_NEAR(v.position.x, c.x[i], 0.01) << c.offset;
            EXPECT_NEAR(v.uv0.x, c.u[i], 1e-4) << c.offset;
            EXPECT_EQ(v.color, Color32(255, 255, 255));
        }
    }
}

TEST_F(UiTest, APagerNamesTheItemToSettleOn) {
    auto pager = Make("Pager", {}, {100, 100})->object->AddComponent<CScrollRect>();
    pager->content = Make("Content", {}, {1000, 100}, pager->transform)->rectTransform();
    pager->m_itemWidth = 100;
    pager->movement = ScrollRect::Movement::Unrestricted;
    float target = NAN;
    pager->onEndDrag = [&](float, float, float t) { target = t; };
    PointerEvent e;
    struct {
        float from, to, target;
    } cases[] = {{0, -250, -300}, {-400, -250, -200}, {400, 250, 200}, {30, 30, 0}};
    for (auto& c : cases) {
        pager->content->anchoredPosition({c.from, 0});
        pager->OnBeginDrag(e);
        pager->content->anchoredPosition({c.to, 0});
        pager->OnEndDrag(e);
        EXPECT_NEAR(target, c.target, 0.01);
    }
    pager->content->anchoredPosition({});
    pager->OnBeginDrag(e);
    pager->content->anchoredPosition({-250, 0});
    pager->object->SetActive(false);  // it won't hear of the release
    EXPECT_NEAR(target, -300, 0.01);
    pager->object->SetActive(true);

    auto inner = Make("Inner", {}, {100, 100})->object->AddComponent<VHScrollRect>();
    inner->isVertical = true;
    inner->parentScroll = pager;
    inner->content = Make("C", {}, {100, 500}, inner->transform)->rectTransform();
    e.delta = {5, 5};
    inner->OnBeginDrag(e);
    EXPECT_FALSE(inner->isSelf);
    inner->OnEndDrag(e);
    e.delta = {5, -6};
    inner->OnBeginDrag(e);
    EXPECT_TRUE(inner->isSelf);
}

TEST_F(UiTest, AHiddenListLetsTheOuterOneGoOnce) {
    auto pager = Make("Pager", {}, {300, 300})->object->AddComponent<CScrollRect>();
    pager->content = Make("Content", {}, {900, 300}, pager->transform)->rectTransform();
    auto inner = Make("Inner", {}, {900, 300}, pager->content)->object->AddComponent<VHScrollRect>();
    inner->isVertical = true;
    inner->parentScroll = pager;
    int ends = 0;
    pager->onEndDrag = [&](float, float, float) { ++ends; };
    Frame();
    for (auto& hidden : {inner->object, pager->object}) {
        ends = 0;
        Finger(TouchPhase::Began, {});
        for (float x : {20, 40}) Finger(TouchPhase::Moved, {x, 0});
        hidden->SetActive(false);
        EXPECT_EQ(ends, 1);
        hidden->SetActive(true);
        Finger(TouchPhase::Moved, {60, 0});
        Finger(TouchPhase::Ended, {60, 0});
        EXPECT_EQ(ends, 1) << hidden->name();
    }
    pager->velocity({300, 0});
    Finger(TouchPhase::Began, {});
    EXPECT_EQ(pager->velocity(), Vector2());
    for (float x : {20, 40}) Finger(TouchPhase::Moved, {x, 0});
    EventSystem::current()->enabled(false);
    Frame();
    EXPECT_EQ(ends, 2);
}

TEST_F(LateLoaderTest, WhatIsSetBeforeTheFirstFrameHolds) {
    auto window = CreateObject("Window", canvas->transform);
    window->SetActive(false);
    auto button = Make("Button", {}, {100, 100}, window->transform)->object->AddComponent<ClickButton>();
    button->selectedSprite = Picture(1, 1);
    button->Select();
    auto flow = Make<Text>("Flow", {}, {100, 100}, window->transform)->object->AddComponent<FlowText>();
    flow->text("long");
    auto label = CreateObject("Label", window->transform)->AddComponent<TextMesh>();
    auto copy = CreateObject("@@@@@@0", label->transform)->AddComponent<TextMesh>();
    label->object->AddComponent<Dravo::Render::OutlineTextMeshWrapper>()->text("x");
    auto card = CreateObject("Card", window->transform)->AddComponent<ImageSelectAnimation>();
    card->m_ScaleFactor = {2, 2, 2};
    card->Select();
    auto wheel = CreateObject("Wheel", window->transform)->AddComponent<Dravo::Script::CircleGroup>();
    for (int i = 0; i < 4; ++i) wheel->objectList.push_back(CreateObject("Item"));
    wheel->SetIndex(3);
    window->SetActive(true);
    Frame();
    EXPECT_EQ(button->image()->overrideSprite(), button->selectedSprite);
    EXPECT_EQ(flow->GetComponent<Text>()->text() + label->text + copy->text, "longxx");
    EXPECT_EQ(card->transform->localScale(), Vector3(2, 2, 2));
    EXPECT_EQ(wheel->nextAngle, 90);
}

TEST_F(UiTest, ChildrenShowPageByPage) {
    auto manager = CreateObject("Manager")->AddComponent<Dravo::Script::ChildrenManager>();
    auto box = CreateObject("Box");
    manager->parentTrans = box->transform;
    manager->autoHide = true;
    manager->PageItemCount = 2;
    manager->Hide();
    for (int i = 0; i < 5; ++i) {
        manager->Add(CreateObject(Format("{}", i)));
        EXPECT_EQ(box->activeSelf(), i > 0);
    }
    for (auto [page, expected] : {std::pair(2, "23"), {3, "4"}, {0, ""}}) {
        manager->ShowPage(page);
        std::string shown;
        for (auto& child : manager->transform->children())
            if (child->object->activeSelf()) shown += child->name();
        EXPECT_EQ(shown, expected);
    }
    for (int i = 0; i < 4; ++i) manager->Remove(manager->transform->child(0)->object);
    EXPECT_FALSE(box->activeSelf());
}

TEST_F(LateLoaderTest, AWheelTurnsTheShorterWay) {
    auto wheel = CreateObject("Wheel")->AddComponent<Dravo::Script::CircleGroup>();
    for (int i = 0; i < 4; ++i) {
        wheel->posGroup.push_back(CreateObject("Place", wheel->transform)->transform);
        wheel->posGroup[i]->localPosition(Quaternion::Euler(0, 0, float(i) * 90) * Vector3::up);
        wheel->objectList.push_back(CreateObject("Item"));
    }
    Frame();
    wheel->SetIndex(3);
    EXPECT_EQ(wheel->nextAngle, 90);
    for (int step = 0; step < 14; ++step) {
        float before = wheel->nextAngle;
        step < 9 ? wheel->GodAhead() : wheel->GoBack();  // each but the first cuts a motion short
        EXPECT_EQ(wheel->nextAngle - before, step < 9 ? -90 : 90) << step;
        Frame();
    }
    EXPECT_EQ(Held(), "art/sound/ui/300042.mp3=15");
    RunFor(3);
    EXPECT_NEAR(wheel->objectList[wheel->GetCurIndex()]->transform->position().y, 1, 0.001);
}

TEST_F(UiTest, APlainCameraStandsInAfterTheFirstChangeOfScene) {
    auto checker = CreateObject("Checker")->AddComponent<BackGroundCameraChecker>();
    auto gone = CreateObject("Gone")->AddComponent<BackGroundCameraChecker>();
    auto plain = CreateObject("Plain"), main = CreateObject("Main");
    checker->m_SolidCamera = plain->AddComponent<Camera>();
    main->tag = "MainCamera";
    main->AddComponent<Camera>();
    Frame();
    EXPECT_TRUE(plain->activeSelf());
    DestroyNow(gone);
    Scene::onActiveChanged({}, {});
    for (bool on : {true, false, true}) {
        main->SetActive(on);
        Frame();
        EXPECT_EQ(plain->activeSelf(), !on);
    }
}

TEST_F(UiTest, ABookTurnsAFewPagesMoreAndTellsOnce) {
    auto book = CreateObject("Book")->AddComponent<FlipBookController>();
    book->mesh = book->object->AddComponent<SkinnedMeshRenderer>();
    book->di_mesh = CreateObject("Below")->AddComponent<MeshRenderer>();
    for (int i = 0; i < 3; ++i) book->page_material.push_back(Material::Plain(Color(float(i) / 10, 0, 0)));
    book->minLoop = 2;
    book->OnEnable();
    auto page = [&] { return RoundToInt(book->mesh->sharedMaterial()->color().r * 10); };
    std::string turned;
    for (int i = 0; i < 4; ++i) {
        turned += char('0' + page());
        book->OnFlip();
    }
    EXPECT_EQ(turned, "0120");
    int ends = 0;
    book->Stop([&] {
        ++ends;
        book->Stop([&] { ends += 10; });
    });
    for (int i = 0; i < 3; ++i) book->OnFlipLast();
    EXPECT_EQ(ends, 0);
    Frame();
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(book->di_mesh->object->activeSelf());
    book->OnFlipLast();  // the flips were counted before
    Frame();
    EXPECT_EQ(ends, 11);

    auto card = CreateObject("Card")->AddComponent<ImageSelectAnimation>();
    card->m_PosOffset = {0, 20, 0};
    card->m_ScaleFactor = {2, 2, 2};
    Frame();
    card->Select();
    RunFor(0.06);
    EXPECT_GT(card->transform->localPosition().y, 5);
    EXPECT_LT(card->transform->localPosition().y, 18);
    RunFor(0.1);
    EXPECT_EQ(card->transform->localPosition(), Vector3(0, 20, 0));
    EXPECT_EQ(card->transform->localScale(), Vector3(2, 2, 2));
    card->UnSelect();
    RunFor(0.06);
    card->object->SetActive(false);
    EXPECT_EQ(card->transform->localScale(), Vector3::one);
    card->Select();
    card->object->SetActive(true);
    EXPECT_EQ(card->transform->localScale(), Vector3(2, 2, 2));
    card->UnSelect();
    Frame();
    card->enabled(false);
    Frame();
    EXPECT_EQ(card->transform->localScale(), Vector3::one);
}

TEST_F(UiTest, WatchersTellOfChangesOnly) {
    auto parent = CreateObject("Parent");
    for (int i = 0; i < 3; ++i) CreateObject("Child", parent->transform)->SetActive(i == 0);
    auto checker = parent->AddComponent<ChildCountChecker>();
    std::string told;
    checker->m_OnHasExtraChild.Add([&](bool extra) { told += extra ? "+" : "-"; });
    auto second = parent->transform->child(1)->object;
    for (bool on : {false, true, true, false}) {
        second->SetActive(on);
        Frame();
    }
    EXPECT_EQ(told, "-+-");

    auto receiver = parent->AddComponent<LogMessageReceiver>();
    std::string heard;
    receiver->onRecive = [&](std::string text, std::string, Dravo::Base::LogType type) {
        heard += text + char('0' + int(type));
        LogInfo("again");
        std::thread([] { LogInfo("!"); }).join();
    };
    Frame();
    std::string others;
    const int other = AddLogListener([&](LogLevel, std::string_view text) { others += text; });
    LogInfo("a");
    LogWarning("b");
    LogError("c");
    EXPECT_EQ(heard, "a3b2c0");
    EXPECT_EQ(others, "aagain!bagain!cagain!");  // what a listener logs is kept from itself only
    RemoveLogListener(other);

    auto gray = Make("Gray", {}, {1, 1});
    auto switcher = gray->object->AddComponent<ImageGray>();
    switcher->grayMaterial = Material::Plain(Color::gray);
    switcher->SetEnable(true);
    EXPECT_EQ(gray->material(), switcher->grayMaterial);
    EXPECT_FALSE(switcher->SetMeshGrayEnable(true));

    auto order = parent->AddComponent<ParticalOrder>();
    auto a = parent->AddComponent<MeshRenderer>(), b = second->AddComponent<MeshRenderer>();
    a->sortingOrder = 1;
    b->sortingOrder = 2;
    order->SetUseIncrement(true);
    order->SetOrder(100);  // the second one is still switched off
    second->SetActive(true);
    order->SetOrder(200);
    EXPECT_EQ(a->sortingOrder * 1000 + b->sortingOrder, 201202);
    auto copy = Instantiate(parent);
    copy->GetComponent<ParticalOrder>()->SetOrder(300);
    EXPECT_EQ(copy->GetComponent<MeshRenderer>()->sortingOrder, 301);
}

TEST_F(UiTest, ACopyOfAnEffectShrinksNoFurther) {
    Screen::SetResolution(900, 2000);
    auto effect = CreateObject("Effect");
    effect->AddComponent<ParticleSystem>();
    effect->AddComponent<UIParticleScale>();
    Frame();
    auto copy = Instantiate(effect);
    Frame();
    EXPECT_NEAR(effect->transform->localScale().x, 0.8f, 1e-5);
    EXPECT_NEAR(copy->transform->localScale().x, 0.8f, 1e-5);
}

// ---- in the scene --------------------------------------------------------------------------------------------------------------

static float Area(const Ref<Mesh>& mesh) {
    float all = 0;
    auto triangles = mesh->triangles();
    for (size_t i = 0; i < triangles.size(); i += 3) {
        Vector3 a = mesh->vertices()[triangles[i]], b = mesh->vertices()[triangles[i + 1]], c = mesh->vertices()[triangles[i + 2]];
        all += Vector3::Cross(b - a, c - a).length() / 2;
    }
    return all;
}
TEST_F(UiTest, APieCoversItsShare) {
    using Pie = Dravo::Render::FilledSprite;
    auto o = CreateObject("Pie");
    o->AddComponent<MeshRenderer>();
    o->AddComponent<MeshFilter>();
    o->SetActive(false);
    auto pie = o->AddComponent<Pie>();
    pie->sprite = Picture(200, 200);
    o->SetActive(true);
    auto mesh = [&] { return pie->m_MeshFilter->mesh(); };
    for (int direction = 0; direction < 4; ++direction)
        for (bool clockwise : {false, true})
            for (int eighth = 0; eighth <= 8; ++eighth) {
                pie->fillDirection = Pie::FillDirection(direction);
                pie->fillClockwise(!clockwise);
                pie->fillClockwise(clockwise);
                pie->fillAmount(float(eighth) / 8);
                EXPECT_NEAR(Area(mesh()), 4 * eighth / 8.f, 0.001) << direction << clockwise << eighth;
            }
    pie->fillDirection = Pie::FillDirection::Top;
    pie->fillClockwise(true);
    pie->fillAmount(0.1f);
    EXPECT_NEAR(mesh()->bounds().max().x, 0.7265f, 0.001);
    EXPECT_NEAR(mesh()->bounds().min().x, 0, 0.001);
    pie->fillAmount(-0.5f);
    EXPECT_EQ(pie->fillAmount() + float(mesh()->vertexCount()), 0);
}

TEST_F(UiTest, ATextKeepsFourCopiesBehindIt) {
    auto text = CreateObject("Text")->AddComponent<TextMesh>();
    text->sortingOrder = 5;
    for (int i = 0; i < 4; ++i) CreateObject(Format("@@@@@@{}", i), text->transform)->AddComponent<TextMesh>();
    auto other = CreateObject("Other", text->transform)->AddComponent<TextMesh>();
    auto outline = text->object->AddComponent<Dravo::Render::OutlineTextMeshWrapper>();
    EXPECT_EQ(outline->m_AllTextMesh.count(), 5);
    EXPECT_EQ(other->sortingOrder, 4);
    outline->text("x");
    outline->color(Color::red);
    outline->outlineColor(Color::blue);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(outline->m_AllTextMesh[i]->text, "x");
    EXPECT_EQ(outline->m_AllTextMesh[3]->color, Color::blue);
    EXPECT_EQ(outline->m_AllTextMesh[3]->transform->localPosition(), Vector3(-0.01f, 0.01f, 0.001f));

    auto sprite = CreateObject("Sprite")->AddComponent<SpriteRenderer>();
    sprite->sprite = Sprite::Create(Texture::Create(1024, 512), {256, 0, 256, 128}, {0, 0});
    sprite->object->AddComponent<Render::SpriteUVTranslate>();
    Frame();
    EXPECT_EQ(sprite->propertyBlock().GetVector("_Rect"), Vector4(0.25f, 0, 0.25f, 0.25f));
}

TEST_F(UiTest, TheCameraGlidesInRealTime) {
    auto eye = CreateObject("Camera")->AddComponent<Camera>()->object->AddComponent<Controller::CameraController>();
    eye->SetPosition(0, 0, -10);
    Time::timeScale(0.1f);
    std::string done;
    eye->MoveTo(10, 0, 1, [&] { done += "a"; });
    RunFor(0.5);
    EXPECT_NEAR(eye->GetPosition().x, 5, 0.5);
    eye->MoveTo(0, 0, 1, [&] {
        done += "b";
        eye->MoveTo(3, 4, 0, [&] { done += "c"; });
    });
    RunFor(1.2);
    EXPECT_EQ(done, "bc");
    EXPECT_EQ(eye->transform->position(), Vector3(3, 4, -10));
    eye->MoveTo(9, 9, -1, [&] { done += "d"; });
    EXPECT_EQ(eye->GetPosition(), Vector2(3, 4));
}
