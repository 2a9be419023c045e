#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include "engine/draw/canvas-batch.h"
#include "engine/draw/lighting.h"
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "engine/draw/picture.h"
#include "engine/draw/screen.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"
#include <gmock/gmock.h>

using namespace engine;

TEST(Demo, Look) {
    Start({.headless = true, .width = 1080, .height = 1920, .frameSeconds = 1 / 60.});
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    auto camera = CreateObject("Camera")->AddComponent<Camera>();
    camera->object->tag = "MainCamera";
    camera->transform->position({0, 4, -14});
    camera->transform->LookAt({0, 1, 0});
    auto Put = [](const char* shape, const char* color, Vector3 at, Vector3 scale = Vector3::one) {
        auto o = CreateObject(shape);
        o->AddComponent<MeshFilter>()->sharedMesh = Load<Mesh>(std::string("shape:") + shape);
        o->AddComponent<MeshRenderer>()->sharedMaterial(Load<Material>(std::string("color:") + color));
        o->transform->position(at), o->transform->localScale(scale);
        return o;
    };
    Put("plane", "#88aa66", {0, 0, 0});
    Put("box", "#ff8800", {-2, 0.5f, 0});
    Put("sphere", "red", {0, 0.5f, 0});
    Put("capsule", "#3366ff", {2, 1, 0});
    Put("cylinder", "white", {-2, 1, 3});
    Put("quad", "yellow", {0, 3, 3}, {2, 2, 2});
    auto light = CreateObject("Light")->AddComponent<Light>();
    light->transform->eulerAngles({50, -30, 0});
    auto sprite = CreateObject("Sprite")->AddComponent<SpriteRenderer>();
    sprite->sprite = Load<Sprite>("sprite:circle"), sprite->color = Color::green;
    sprite->transform->position({2, 4, 0});
    auto line = CreateObject("Line")->AddComponent<LineRenderer>();
    line->positions = {{-3, 5, 0}, {-1, 6, 0}, {1, 5, 0}, {3, 6, 0}};
    line->startWidth = line->endWidth = 0.3f, line->startColor(Color::red), line->endColor(Color::blue);
    auto text = CreateObject("Text")->AddComponent<TextMesh>();
    text->text = "Hällo <color=red>World</color>\n你好 <b>bold</b>", text->fontSize = 6, text->anchor = TextAnchor::MiddleCenter;
    text->alignment = TextAlignment::Center;
    text->transform->position({0, 7.5f, 0});
    auto fire = CreateObject("Fire")->AddComponent<ParticleSystem>();
    fire->startColor = {1, 0.6f, 0.1f}, fire->startSize = 0.4f, fire->startLifetime = 1.5f, fire->rateOverTime = 60, fire->startSpeed = 2;
    fire->transform->eulerAngles({-90, 0, 0}), fire->transform->position({-3, 1, -2});
    PaintCanvases = [](List<CanvasBatch>& all) {
        auto& c = all.emplace_back();
        c.AddQuad({40, 40, 400, 120}, {0, 0, 0, 0.5f});
        c.PushClip({40, 40, 200, 60});
        c.AddQuad({60, 60, 400, 120}, Color::yellow);
        c.PopClip();
        auto dot = Load<Sprite>("sprite:circle")->texture;
        const CanvasVertex v[] = {{{600, 40}, {0, 0}}, {{600, 240}, {0, 1}}, {{800, 240}, {1, 1}}, {{800, 40}, {1, 0}}};
        const uint32_t t[] = {0, 1, 2, 0, 2, 3};
        c.PushMask(v, t, dot, false);
        c.AddQuad({600, 40, 200, 100}, Color::red);
        c.AddQuad({600, 140, 100, 100}, Color::blue);
        c.PopMask();
        c.AddQuad({850, 40, 100, 100}, Color::cyan);
    };
    for (int i = 0; i < 120; ++i) Frame();
    EXPECT_TRUE(SavePicture("/tmp/draw/demo.png"));
    auto t0 = std::chrono::steady_clock::now();
    for (int i = 0; i < 20; ++i) Frame();
    printf("frame %.2f ms\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - t0).count() * 50);
    PaintCanvases = nullptr;
    Stop();
}
