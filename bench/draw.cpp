#include "bench/measure.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include "engine/draw/lighting.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/sprite.h"
#include "minigames/kits/component/ImageEffects.h"
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

using namespace engine;

static Vector3 PlaceOf(int i) { return {float(i % 100) * 0.5f - 25, float(i / 100) * 0.5f - 25, 0}; }

// A frame over many things in view: what the engine does for each, with and without a picture.
// The picture is tiny, so that pixels hardly count.
static void Fill(int count, bool sprites) {
    Start({.headless = true, .width = 64, .height = 64, .frameSeconds = 1 / 60.});
    auto camera = CreateObject("Camera")->AddComponent<Camera>();
    camera->transform->position({0, 0, -100});
    camera->farClipPlane = 200;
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

static void DrawnFrame() {
    Frame();
    glFinish();
}

// A whole frame of like boxes, to a bare loop that draws one at a time with the same program: into the frame's own target
// of four samples a pixel, or into the screen's of one.
static void LikeBoxes(benchmark::State& state, GLenum target) {
    Fill(5000, false);
    if (!ShowPictures(Pictures::OffScreen)) {
        state.SkipWithError("no graphics here");
        return Stop();
    }
    auto camera = Camera::allCameras()[0];
    const Matrix4 view = camera->projectionMatrix() * camera->worldToCameraMatrix();
    DrawnFrame();  // leaves the box's triangles bound
    GLint program, frame;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program);
    glGetIntegerv(target, &frame);
    const GLint matrix = glGetUniformLocation(GLuint(program), "view"), place = glGetAttribLocation(GLuint(program), "place");
    Compare(state, DrawnFrame, [&] {
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(frame));
        glClear(GL_DEPTH_BUFFER_BIT);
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
    if (!ShowPictures(Pictures::OffScreen)) {
        state.SkipWithError("no graphics here");
        return Stop();
    }
    auto With = [](ShadowQuality shadows) {
        return [=] {
            QualitySettings::shadows = shadows;
            DrawnFrame();
        };
    };
    Compare(state, With(ShadowQuality::All), With(ShadowQuality::Disable));
    Stop();
}
BENCHMARK(Shadows)->Iterations(20)->Unit(benchmark::kMillisecond);

// A level on half a phone's screen with the effects of a game that has both, to the same without.
static void ImageEffects(benchmark::State& state) {
    Start({.headless = true, .width = 540, .height = 960, .frameSeconds = 1 / 60.});
    AddAssetSource(FolderSource("content"));
    Instantiate(Load<Template>("gallery/showroom/level.prefab"));
    auto camera = Camera::main();
    camera->depthTextureMode = 1;
    auto bloom = camera->object->AddComponent<trelm::FastBloom>();
    bloom->SetBloomIterations = true;
    auto occlusion = camera->object->AddComponent<trelm::FastSSAO>();
    bloom->material = Material::Create(Load<Shader>("dezororevo/common/effects/bloom.shader"));
    occlusion->material = Material::Create(Load<Shader>("dezororevo/common/effects/occlusion.shader"));
    if (!ShowPictures(Pictures::OffScreen)) {
        state.SkipWithError("no graphics here");
        return Stop();
    }
    auto With = [&](bool on) {
        return [=] {
            bloom->enabled(on);
            occlusion->enabled(on);
            for (int i = 0; i < 8; ++i) DrawnFrame();  // as they follow each other in a game
        };
    };
    Compare(state, With(true), With(false));
    Stop();
}
BENCHMARK(ImageEffects)->Iterations(20)->Unit(benchmark::kMillisecond);

// The passes of a bloom, to the same programs, pictures and sizes without the engine.
static void BloomPasses(benchmark::State& state) {
    Start({.headless = true, .width = 540, .height = 960, .frameSeconds = 1 / 60.});
    AddAssetSource(FolderSource("content"));
    if (!ShowPictures(Pictures::OffScreen)) {
        state.SkipWithError("no graphics here");
        return Stop();
    }
    struct Pass {
        GLint program, target, place[4], pictures[2], texel;
        float size[2];
    };
    std::vector<Pass> passes;
    auto Note = [&] {  // as the engine has just drawn it
        Pass& p = passes.emplace_back();
        glGetIntegerv(GL_CURRENT_PROGRAM, &p.program);
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &p.target);
        glGetIntegerv(GL_VIEWPORT, p.place);
        for (GLenum i : {0, 1}) {
            glActiveTexture(GL_TEXTURE0 + i * 5);
            glGetIntegerv(GL_TEXTURE_BINDING_2D, &p.pictures[i]);
        }
        glActiveTexture(GL_TEXTURE0);
        p.texel = glGetUniformLocation(GLuint(p.program), "texel");
        if (p.texel >= 0) glGetUniformfv(GLuint(p.program), p.texel, p.size);
    };
    auto material = Material::Create(Load<Shader>("dezororevo/common/effects/bloom.shader"));
    material->EnableKeyword("_USE_RGBM");
    auto Picture = [](int times) { return RenderTexture::Create(540 >> times, 960 >> times); };
    const auto from = Picture(0), to = Picture(0);
    std::vector<Ref<RenderTexture>> down, up;
    for (int i = 1; i < 8; ++i) {
        down.push_back(Picture(i));
        up.push_back(Picture(i));
    }
    auto Draw = [&](bool note) {
        auto Step = [&](auto& source, auto& target, int pass) {
            Blit(source, target, material, pass);
            if (note) Note();
        };
        Step(from, down[0], 0);
        for (size_t i = 1; i < down.size(); ++i) Step(down[i - 1], down[i], 1);
        for (size_t i = down.size() - 1; i-- > 0;) {
            material->SetTexture("_BloomTex", i + 2 == down.size() ? down.back() : up[i + 1]);
            Step(down[i], up[i], 2);
        }
        material->SetTexture("_BloomTex", up[0]);
        Step(from, to, 3);
    };
    from->Clear(Color::white);
    Draw(true);
    Compare(
        state,
        [&] {
            Draw(false);
            glFinish();
        },
        [&] {
            for (auto& p : passes) {
                glUseProgram(GLuint(p.program));
                glBindFramebuffer(GL_FRAMEBUFFER, GLuint(p.target));
                glViewport(p.place[0], p.place[1], p.place[2], p.place[3]);
                glUniform2fv(p.texel, 1, p.size);
                for (GLenum i : {0, 1}) {
                    glActiveTexture(GL_TEXTURE0 + i * 5);
                    glBindTexture(GL_TEXTURE_2D, GLuint(p.pictures[i]));
                }
                glDrawArrays(GL_TRIANGLES, 0, 3);
            }
            glActiveTexture(GL_TEXTURE0);
            glFinish();
        });
    Stop();
}
BENCHMARK(BloomPasses)->Iterations(40)->Unit(benchmark::kMillisecond);
