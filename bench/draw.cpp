#include "bench/measure.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include "engine/draw/lighting.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/sprite.h"
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

using namespace engine;

static Vector3 PlaceOf(int i) { return {float(i % 100) * 0.5f - 25, float(i / 100) * 0.5f - 25, 0}; }

// A frame over many things in view: what the engine does for each, with and without a picture.
// The picture is tiny, so that pixels hardly count.
static void Fill(int count, bool sprites) {
    Start({.headless = true, .width = 64, .height = 64, .frameSeconds = 1 / 60.});
    auto camera = CreateObject("Camera")->AddComponent<Camera>();
    camera->transform->position({0, 0, -100}), camera->farClipPlane = 200;
    for (int i = 0; i < count; ++i) {
        auto o = CreateObject("Thing");
        o->transform->position(PlaceOf(i));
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
BENCHMARK_CAPTURE(Frames, sprites, true, true)->Unit(benchmark::kMillisecond);

static void DrawnFrame() { Frame(), glFinish(); }

// A whole frame of like boxes, to a bare loop that draws one at a time with the same program: into the frame's own target
// of four samples a pixel, or into the screen's of one.
static void LikeBoxes(benchmark::State& state, GLenum target) {
    Fill(5000, false);
    if (!ShowPictures(Pictures::OffScreen)) return state.SkipWithError("no graphics here"), Stop();
    auto camera = Camera::allCameras()[0];
    const Matrix4 view = camera->projectionMatrix() * camera->worldToCameraMatrix();
    DrawnFrame();  // leaves the box's triangles bound
    GLint program, frame;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program), glGetIntegerv(target, &frame);
    const GLint matrix = glGetUniformLocation(GLuint(program), "view"), place = glGetAttribLocation(GLuint(program), "place");
    Compare(state, DrawnFrame, [&] {
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(frame)), glClear(GL_DEPTH_BUFFER_BIT);
        for (int column = 0; column < 4; ++column) glVertexAttrib4fv(GLuint(place + column), Matrix4().m + 4 * column);
        for (int i = 0; i < 5000; ++i) {
            Matrix4 m = view * Matrix4::TRS(PlaceOf(i), {}, Vector3::one);
            glUniformMatrix4fv(matrix, 1, GL_FALSE, m.m);
            glDrawElements(GL_TRIANGLES, 36, GL_UNSIGNED_INT, nullptr);
        }
        glFinish();
    });
    Stop();
}
BENCHMARK_CAPTURE(LikeBoxes, bare_with_four_samples, GL_READ_FRAMEBUFFER_BINDING)->Iterations(40)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LikeBoxes, bare_with_one_sample, GL_DRAW_FRAMEBUFFER_BINDING)->Iterations(40)->Unit(benchmark::kMillisecond);

// A level's frame on the whole screen, to the same without shadows.
static void Shadows(benchmark::State& state) {
    Start({.headless = true, .frameSeconds = 1 / 60.});
    AddAssetSource(FolderSource("content"));
    Instantiate(Load<Template>("gallery/showroom/level.prefab"));
    if (!ShowPictures(Pictures::OffScreen)) return state.SkipWithError("no graphics here"), Stop();
    auto With = [](ShadowQuality shadows) { return [=] { QualitySettings::shadows = shadows, DrawnFrame(); }; };
    Compare(state, With(ShadowQuality::All), With(ShadowQuality::Disable));
    Stop();
}
BENCHMARK(Shadows)->Iterations(20)->Unit(benchmark::kMillisecond);
