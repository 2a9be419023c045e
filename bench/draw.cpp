#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/sprite.h"
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

using namespace engine;

// A frame over many things in view: what the engine does for each, with and without a picture, beside the bare calls that
// draw as many times. The picture is tiny, so that pixels hardly count.
static void Fill(int count, bool sprites) {
    Start({.headless = true, .width = 64, .height = 64, .frameSeconds = 1 / 60.});
    auto camera = CreateObject("Camera")->AddComponent<Camera>();
    camera->transform->position({0, 0, -100}), camera->farClipPlane = 200;
    for (int i = 0; i < count; ++i) {
        auto o = CreateObject("Thing");
        o->transform->position({float(i % 100) * 0.5f - 25, float(i / 100) * 0.5f - 25, 0});
        if (sprites) o->AddComponent<SpriteRenderer>()->sprite = Load<Sprite>("sprite:circle");
        else {
            o->AddComponent<MeshFilter>()->sharedMesh = Load<Mesh>("shape:box");
            o->AddComponent<MeshRenderer>()->sharedMaterial(Load<Material>("color:red"));
        }
    }
}

static void Frames(benchmark::State& state, bool sprites, bool picture) {
    Fill(5000, sprites);
    if (picture && !ShowPictures(Pictures::OffScreen)) state.SkipWithError("no graphics here");
    Frame();
    for (auto _ : state) {
        Frame();
        if (picture) glFinish();
    }
    Stop();
}
BENCHMARK_CAPTURE(Frames, boxes_without_a_picture, false, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Frames, boxes, false, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Frames, sprites, true, true)->Unit(benchmark::kMillisecond);

static void BareBoxes(benchmark::State& state) {
    Fill(1, false);
    if (!ShowPictures(Pictures::OffScreen)) state.SkipWithError("no graphics here");
    Frame();  // leaves the box's triangles bound
    GLint program, place;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program);
    place = glGetUniformLocation(GLuint(program), "place");
    for (auto _ : state) {
        for (int i = 0; i < 5000; ++i) {
            Matrix4 m = Matrix4::TRS({float(i % 100) * 0.5f - 25, float(i / 100) * 0.5f - 25, 0}, {}, Vector3::one);
            glUniformMatrix4fv(place, 1, GL_FALSE, m.m);
            glDrawElements(GL_TRIANGLES, 36, GL_UNSIGNED_INT, nullptr);
        }
        glFinish();
    }
    Stop();
}
BENCHMARK(BareBoxes)->Unit(benchmark::kMillisecond);
