#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/hints.h"
#include "screen.h"

namespace engine {

struct CanvasTest : UiTest {
    Ref<Camera> camera = CreateObject("Camera")->AddComponent<Camera>();
    CanvasTest() {
        camera->transform->position({0, 0, -10});
        camera->orthographic = true;
        camera->clearFlags = ClearFlags::SolidColor;
    }
    // A canvas that one picture of this colour fills.
    Ref<Canvas> Full(const char* name, Color color, RenderMode mode, Ref<Camera> seenBy = {}) {
        auto c = CreateObject(name)->AddComponent<Canvas>();
        c->object->AddComponent<UiRaycaster>();
        c->renderMode(mode);
        c->worldCamera(seenBy);
        Make(name, {}, c->GetComponent<RectTransform>()->rect().size(), c->transform)->color(color);
        return c;
    }
    Color Seen() {
        auto picture = TakePicture();
        return picture->GetPixel(picture->width() / 2, picture->height() / 2);
    }
    std::string Hit() {
        PointerEvent e;
        e.position = Pixel({});
        List<RaycastResult> hits;
        EventSystem::current()->RaycastAll(e, hits);
        return hits.empty() ? "" : hits[0].object->name();
    }
};

TEST_F(CanvasTest, WhatIsSeenInFrontIsTouched) {
    auto far = CreateObject("Far camera")->AddComponent<Camera>(), later = CreateObject("Later camera")->AddComponent<Camera>();
    far->depth = -1;
    later->clearFlags = ClearFlags::Nothing;
    using Mode = RenderMode;
    struct {
        Mode mode[2];
        Ref<Camera> camera[2];
        int layer[2], order[2];
        bool second;
    } cases[] = {
        {{Mode::Camera, Mode::Camera}, {camera, camera}, {0, 0}, {0, 0}, true},
        {{Mode::Camera, Mode::Camera}, {camera, camera}, {0, 0}, {1, 0}, false},
        {{Mode::Camera, Mode::Camera}, {camera, far}, {0, 0}, {0, 9}, false},
        {{Mode::Camera, Mode::Camera}, {later, camera}, {0, 0}, {0, 9}, false},
        {{Mode::Overlay, Mode::Overlay}, {}, {1, 0}, {0, 5}, false},
        {{Mode::Overlay, Mode::Overlay}, {}, {0, 0}, {3, 5}, true},
        {{Mode::Overlay, Mode::Camera}, {}, {0, 0}, {0, 1}, true},  // without a camera the second is an overlay, too
        {{Mode::Overlay, Mode::Camera}, {{}, camera}, {0, 0}, {0, 9}, false},
    };
    for (auto& c : cases) {
        Ref<Canvas> both[2];
        for (int i : {0, 1}) {
            both[i] = Full(i ? "Second" : "First", i ? Color::blue : Color::red, c.mode[i], c.camera[i]);
            both[i]->sortingLayer = c.layer[i];
            both[i]->sortingOrder = c.order[i];
        }
        for (int i = 0; i < 5; ++i) Make("First", {}, {9, 9}, both[0]->transform)->color(Color::red);  // more than the second one has
        Frame();
        EXPECT_EQ(Hit(), c.second ? "Second" : "First") << &c - cases;
        EXPECT_EQ(Seen(), c.second ? Color::blue : Color::red) << &c - cases;
        DestroyNow(both[0]->object);
        DestroyNow(both[1]->object);
    }
}

TEST_F(CanvasTest, ACanvasInTheWorldIsSeenByAllCamerasThatSeeItsLayer) {
    auto sign = Full("Sign", Color::red, RenderMode::World);
    EXPECT_EQ(Seen(), Color::red);  // by a camera without a tag
    sign->object->layer = 3;
    camera->cullingMask = ~(1 << 3);
    EXPECT_NE(Seen(), Color::red);
    auto other = CreateObject("Other")->AddComponent<Camera>();
    other->transform->position({0, 0, -10});
    other->clearFlags = ClearFlags::Depth;
    EXPECT_EQ(Seen(), Color::red);
    sign->transform->position({0, 1000, 0});
    EXPECT_NE(Seen(), Color::red);
}

TEST_F(CanvasTest, AHiddenMaskIsWholeHoweverFaded) {
    auto panel = Make("Panel", {}, {200, 200});
    panel->alpha(0);
    panel->object->AddComponent<Mask>()->showMaskGraphic = false;
    CanvasBatches all;
    PaintCanvases(all);
    EXPECT_EQ(all.at(0)->vertices.at(0).color.a, 1);
}

// A canvas is painted again only after a change, so each must be noticed.
TEST_F(CanvasTest, EachChangeIsPainted) {
    auto box = CreateObject("Box", canvas->transform);  // has nothing to show itself
    auto panel = Make("Panel", {}, {200, 200}, box->transform), item = Make("Item", {}, {50, 50}, panel->transform);
    auto text = Make<Text>("Text", {}, {100, 50}, panel->transform);
    auto group = box->AddComponent<CanvasGroup>();
    auto clip = panel->object->AddComponent<RectMask>();
    auto mask = panel->object->AddComponent<Mask>();
    auto lifted = Make("Lifted", {}, {10, 10}, panel->transform)->object->AddComponent<Canvas>();
    auto sprite = New<Sprite>();
    sprite->texture = Texture::Create(2, 2);
    sprite->rect = {0, 0, 2, 2};
    item->sprite(sprite);
    auto Painted = [] {
        CanvasBatches all;
        PaintCanvases(all);
        std::string seen;
        for (auto& b : all) {
            seen += Format("canvas {} {} ", b->sortingOrder, b->place.position().x);
            for (auto& v : b->vertices) seen += Format("{:.3f} {:.3f} {:.3f} ", v.position.x, v.position.y, v.color.a);
            for (auto& d : b->draws) seen += Format("{} {} {} {} {}, ", int(d.step), d.visible, d.clip.x, d.texture->instanceId(), d.count);
        }
        return seen;
    };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"place",
         [&] {
             item->rectTransform()->anchoredPosition({5, 0});
         }},
        {"turn",
         [&] {
             item->transform->eulerAngles({0, 0, 0.01f});
         }},
        {"place above",
         [&] {
             box->transform->localPosition({3, 0, 0});
         }},
        {"colour", [&] { item->alpha(0.5f); }},
        {"fade", [&] { item->CrossFadeAlpha(0.5f, 0, true); }},
        {"text", [&] { text->text("words"); }},
        {"texture", [&] { sprite->texture = Texture::Create(2, 2); }},
        {"group", [&] { group->alpha = 0.5f; }},
        {"group off", [&] { group->enabled(false); }},
        {"clip",
         [&] {
             clip->padding = {10, 0, 0, 0};
         }},
        {"clip off", [&] { clip->enabled(false); }},
        {"mask's picture", [&] { mask->showMaskGraphic = false; }},
        {"mask off", [&] { mask->enabled(false); }},
        {"a new group", [&] { panel->object->AddComponent<CanvasGroup>()->alpha = 0.5f; }},
        {"a new clip", [&] { canvas->object->AddComponent<RectMask>(); }},
        {"own order",
         [&] {
             lifted->overrideSorting = true;
             lifted->sortingOrder = 4;
         }},
        {"order", [&] { item->transform->SetLast(); }},
        {"hidden", [&] { item->object->SetActive(false); }},
        {"another parent",
         [&] {
             lifted->transform->SetParent(canvas->transform);
             lifted->sortingOrder = 5;
         }},
        {"canvas",
         [&] {
             canvas->renderMode(RenderMode::World);
             canvas->transform->position({7, 0, 0});
         }},
    };
    Frame();
    std::string before = Painted();
    for (auto& [what, change] : changes) {
        change();
        Frame();
        std::string now = Painted();
        EXPECT_NE(now, before) << what;
        EXPECT_EQ(now, Painted()) << what;
        before = now;
    }
}

struct Coordinates : MeshEffect {
    void ModifyMesh(VertexBuilder& mesh) override {
        for (auto& v : mesh.vertices) {
            v.uv1 = {1, 0, 0, 0};
            v.uv2 = {0, 0.2f, 0, 0};
            v.uv3 = {0, v.uv0.x, 0, 0};
        }
    }
};

TEST_F(CanvasTest, ShadersGetWhatMeshEffectsHandOver) {
    Make("Before", {}, {1000, 1000})->color(Color::blue);
    auto image = Make("Image", {}, {400, 400});
    image->material(
        Material::Create(As<Shader>(MakeAsset("void main() { result = vec4(uv1.x, uv2.y, uv3.y, 1.0); }", classOf<Shader>, "own.shader"))));
    image->object->AddComponent<Coordinates>();
    EXPECT_EQ(Color32(Seen()), Color32(255, 51, 128, 255));
    Make("After", {}, {100, 100})->color(Color::green);  // in the same canvas, without any
    EXPECT_EQ(Seen(), Color::green);
}

TEST_F(CanvasTest, AStripGoesWithItsText) {
    auto text = Make<Text>("Tip", {}, {200, 40});
    auto strip = Make("Strip", {}, {200, 40}, text->transform);
    strip->object->AddComponent<TextStrip>();
    auto shown = [&](const std::string& words, float alpha) {
        text->text(words);
        text->alpha(alpha);
        Frame();
        return strip->renderedAlpha();
    };
    EXPECT_EQ(shown("Tap", 1), 1);
    EXPECT_EQ(shown("Tap", 0.25f), 0.25f);
    EXPECT_EQ(shown(" ", 1), 0);
    EXPECT_EQ(shown("Again", 1), 1);
}

}
DESCRIBE(engine::Coordinates, engine::MeshEffect) {}
