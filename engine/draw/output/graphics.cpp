#include "engine/draw/output/graphics.h"
#include "engine/draw/assets/coarse-mesh.h"
#include "engine/draw/baked.h"
#include "engine/draw/lighting.h"
#include "engine/draw/output/frames.h"
#include "engine/draw/screen.h"
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2ext.h>
#include <bit>

namespace engine {

using enum Program::Attribute;

constexpr int PosesUnit = 2;             // of the textures; the picture is the first, the sun's the second
constexpr int LightmapUnit = PosesUnit;  // no mesh has both
constexpr GLuint UiMasks = 0x7f;         // in the stencil; the highest bit is left to marks, as a battle's
constexpr float BarelySeen = 0.001f;     // what is clearer neither masks nor marks

static void UsePlace(const Matrix4& place) {
    for (GLuint column = 0; column < 4; ++column) glVertexAttrib4fv(Place + column, place.m + 4 * column);
}

static PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC attachWithSamples;
static PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC storeWithSamples;

std::unique_ptr<Graphics> Graphics::Create(bool inWindow) {
    std::unique_ptr<Graphics> g(new Graphics);
    if (!inWindow) {  // a window brings its own context
        auto GetDisplay = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        EGLDisplay d = GetDisplay ? GetDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr) : EGL_NO_DISPLAY;
        if (d == EGL_NO_DISPLAY) d = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        const EGLint wish[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        EGLConfig config;
        EGLint count = 0;
        bool works = d != EGL_NO_DISPLAY && eglInitialize(d, nullptr, nullptr);
        if (works) g->display_ = d;
        works = works && eglBindAPI(EGL_OPENGL_ES_API) && eglChooseConfig(d, wish, &config, 1, &count) && count;
        if (works) g->context_ = eglCreateContext(d, config, EGL_NO_CONTEXT, version);
        if (!g->context_ || !eglMakeCurrent(d, EGL_NO_SURFACE, EGL_NO_SURFACE, g->context_)) {
            LogError("no pictures: there is no OpenGL ES 3 here");
            return {};
        }
    }
    g->MakeSunPicture(1);
    if (!g->UseProgram(0).works()) return {};
    // Smooth edges cost nothing on a graphics card; without one they would make a window three times as slow.
    if (inWindow && std::string_view(reinterpret_cast<const char*>(glGetString(GL_RENDERER))).starts_with("llvmpipe")) g->mostSamples_ = 0;
    GLint most;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    g->mostSamples_ = std::min(g->mostSamples_, most);  // a virtual machine's card may have none
    if (std::strstr(reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS)), "GL_EXT_multisampled_render_to_texture")) {
        attachWithSamples = reinterpret_cast<decltype(attachWithSamples)>(eglGetProcAddress("glFramebufferTexture2DMultisampleEXT"));
        storeWithSamples = reinterpret_cast<decltype(storeWithSamples)>(eglGetProcAddress("glRenderbufferStorageMultisampleEXT"));
    }
    glFrontFace(GL_CW);
    glVertexAttrib4f(Shade, 1, 1, 1, 1);  // of meshes without colours
    glVertexAttrib3f(Normal, 0, 1, 0);    // of those without normals: they are as bright as the ground
    glVertexAttrib3f(Uv1, 0, 0, 1);       // of those without a second place in pictures: the first will do
    return g;
}

Program& Graphics::UseProgram(int features) {
    Program& program = programs_.try_emplace(features, features).first->second;
    program.Use();
    return program;
}

void Graphics::BuildAhead() {
    using enum Program::Feature;
    constexpr int Sunny = Lit | Shadowed, Misty = Textured | Foggy;
    // clang-format off
    constexpr int usual[] = {
        Misty, Textured | Cut, Misty | Sunny, DepthOnly, Misty | Lit, Foggy | Lit,         // often first needed in play
        Textured | Sunny, Sunny, Textured | Lit, Lit, Textured, Foggy | Sunny, Foggy, WholePicture | Textured, Textured | Drawn,
        Misty | Dissolving, Misty | Sunny | Dissolving, Misty | Tiled, DepthOnly | Baked,  // of battles and crowds
        Foggy | Lit | Baked, Foggy | Sunny | Baked, Foggy | Sunny | Baked | Dissolving};
    // clang-format on
    for (int features : usual)
        if (programs_.try_emplace(features, features).second) return;
}

Graphics::~Graphics() {
    if (!programs_.empty()) {
        programs_.clear();
        written_.clear();
        glDeleteBuffers(1, &instances_);
        Free(many_);
        Free(screen_);
        Free(sun_);
        Free(depths_);
        Free(normals_);
        Free(scene_);
        Free(canvas_);
        for (auto& [id, p] : pictures_) Free(p);
        for (auto& [id, s] : shapes_) Free(s);
    }
    if (!display_) return;
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (context_) eglDestroyContext(display_, context_);  // the display stays: its driver takes long to load
}

void Graphics::Free(Picture& p) {
    glDeleteTextures(1, &p.texture);
    glDeleteTextures(1, &p.depths);
    glDeleteFramebuffers(1, &p.frame);
    glDeleteRenderbuffers(2, p.buffers);
    p = {};
}
void Graphics::Free(Shape& s) {
    glDeleteVertexArrays(1, &s.array);
    glDeleteBuffers(2, s.buffers);
    glDeleteTextures(1, &s.poses);
    s = {};
}

// ---- pictures to draw into ---------------------------------------------------------------------------------------------------

static void Wipe(bool color, Color to = Color::clear) {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glStencilMask(0xff);
    glClearColor(to.r, to.g, to.b, to.a);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (color ? GL_COLOR_BUFFER_BIT : 0));
}
void Graphics::Clear(bool color, Color to) {
    Wipe(color, to);
    if (color) target_->behind = to.a < 1 ? std::optional(to) : std::nullopt;
}

void Graphics::MakeFrame(Picture& p, int width, int height, int samples, bool deep) {
    if (p.frame && p.width == width && p.height == height && (p.depths || p.buffers[1] || !deep)) return;
    const KeptTarget kept;
    const bool isNew = !p.frame || p.width != width || p.height != height;  // else it only lacks its depths
    if (isNew) {
        Free(p);
        p.width = width;
        p.height = height;
        glGenFramebuffers(1, &p.frame);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, p.frame);
    if (isNew && samples && mergesSamples_) {
        MergeIntoScreen();
    } else if (isNew && samples) {
        glGenRenderbuffers(1, &p.buffers[0]);
        glBindRenderbuffer(GL_RENDERBUFFER, p.buffers[0]);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, p.buffers[0]);
    } else if (isNew) {
        glGenTextures(1, &p.texture);
        glBindTexture(GL_TEXTURE_2D, p.texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, p.texture, 0);
    }
    if (deep && !samples) {
        glGenTextures(1, &p.depths);
        glBindTexture(GL_TEXTURE_2D, p.depths);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH24_STENCIL8, width, height);
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, p.depths, 0);
    } else if (deep) {
        glGenRenderbuffers(1, &p.buffers[1]);
        glBindRenderbuffer(GL_RENDERBUFFER, p.buffers[1]);
        (mergesSamples_ ? storeWithSamples : glRenderbufferStorageMultisample)(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width,
                                                                               height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, p.buffers[1]);
    }
    Wipe(isNew);
}

// Depths only. It stays bound as the program's second texture.
void Graphics::MakeSunPicture(int size) {
    if (sun_.width == size) return;
    Free(sun_);
    sun_.width = sun_.height = size;
    glActiveTexture(GL_TEXTURE1);
    glGenTextures(1, &sun_.texture);
    glBindTexture(GL_TEXTURE_2D, sun_.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, size, size);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    glActiveTexture(GL_TEXTURE0);
    glGenFramebuffers(1, &sun_.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, sun_.frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, sun_.texture, 0);
}

Graphics::Picture& Graphics::FrameOf(const Ref<RenderTexture>& texture) {
    if (texture && texture == screenPicture_) return FrameOf(nullptr);
    Picture& p = texture ? pictures_[texture->instanceId()] : Front();
    if (texture) {
        if (p.frame && p.life.lock() != texture->life) Free(p);  // it has been released
        MakeFrame(p, texture->width(), texture->height(), 0, texture->depthBits > 0);
        p.life = texture->life;
    } else {
        MakeFrame(screen_, Detailed(Screen::width), Detailed(Screen::height), 0, phase_ == Phase::Flat);
        MakeFrame(many_, Detailed(Screen::width), Detailed(Screen::height), samples_);
        if (std::exchange(isBlank_, false)) {
            const KeptTarget kept;
            glBindFramebuffer(GL_FRAMEBUFFER, many_.frame);
            Wipe(true, Color::black);
        }
    }
    p.used = frame_;
    if (texture && texture == lentTo_) TakeImage(std::exchange(lent_, {}), std::exchange(lentTo_, {}));
    return p;
}

void Graphics::Target(const Ref<RenderTexture>& texture, Rect part) {
    if (lentTo_ && texture == lent_) FrameOf(lentTo_);  // before it changes
    const bool begins = (!texture || texture == screenPicture_) && std::exchange(isBlank_, false);
    Picture& p = FrameOf(texture);
    target_ = &p;
    p.drawn = true;
    GLint before;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &before);
    glBindFramebuffer(GL_FRAMEBUFFER, p.frame);
    // In one go with what follows: where samples are merged, depths and masks may be lost whenever the picture is left.
    if (begins || (mergesSamples_ && &p == &many_ && GLuint(before) != p.frame)) {
        glDisable(GL_SCISSOR_TEST);
        Wipe(begins, Color::black);
    }
    width_ = &p != &Front() ? p.width : Screen::width;
    height_ = &p != &Front() ? p.height : Screen::height;
    int x = RoundToInt(part.x * float(p.width)), y = RoundToInt(part.y * float(p.height));
    int w = RoundToInt(part.width * float(p.width)), h = RoundToInt(part.height * float(p.height));
    glViewport(x, y, std::max(w, 0), std::max(h, 0));
    bool all = part == Rect{0, 0, 1, 1};
    all ? glDisable(GL_SCISSOR_TEST) : glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, std::max(w, 0), std::max(h, 0));
}

void Graphics::TakeImage(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to) {
    const Picture& image = FrameOf(from);
    FrameOf(to).behind = image.behind;
    CopyPixels(&image == &many_ && (mergesSamples_ || isReady_) ? screen_.frame : image.frame, FrameOf(to).frame, to->width(),
               to->height());
}

void Graphics::BeginFrame(bool depthsGoOn) {
    isBlank_ = true;
    isReady_ = false;
    const int wanted = std::clamp(QualitySettings::antiAliasing, 0, mostSamples_) / 2 * 2;
    const bool merges = wanted && attachWithSamples && !depthsGoOn;
    if (std::exchange(samples_, wanted) != wanted || merges != mergesSamples_) Free(many_);
    mergesSamples_ = merges;
}

void Graphics::MergeIntoScreen() {
    glBindFramebuffer(GL_FRAMEBUFFER, many_.frame);
    attachWithSamples(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, screen_.texture, 0, samples_);
}
void Graphics::MergeSamples() {
    if (!mergesSamples_) CopyPixels(many_.frame, screen_.frame, many_.width, many_.height);
}

void Graphics::ForgetDepths(const Ref<RenderTexture>& texture) { Forget(FrameOf(texture).frame, GL_DEPTH_STENCIL_ATTACHMENT); }

void Graphics::EndFrame() {
    Forget(Front().frame, GL_DEPTH_STENCIL_ATTACHMENT);
    if (!viewed_.depths) viewed_.frame = 0;
    if (phase_ == Phase::Flat) phase_ = Phase::Smooth;
    else MergeSamples();
    if (!mergesSamples_) Forget(many_.frame, GL_COLOR_ATTACHMENT0);
    isReady_ = true;
    ++frame_;
    if (frame_ % 100) return;
    auto FreeWhere = [&](auto& all, auto unused) {
        for (auto i = all.begin(); i != all.end();)
            if (unused(i->second)) {
                Free(i->second);
                i = all.erase(i);
            } else ++i;
    };
    auto LongUnseen = [&](auto& p) { return p.used < frame_ - 300; };  // most likely destroyed; else it comes back
    FreeWhere(pictures_, [&](Picture& p) { return p.frame ? p.life.expired() : LongUnseen(p); });
    FreeWhere(shapes_, LongUnseen);
    std::erase_if(written_, [](auto& w) { return w.second.life.expired(); });
}

void Graphics::ShowInWindow(Rect r) {
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen_.frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    const int x = int(r.x), y = int(r.y), w = screen_.width, h = screen_.height;  // letters would blur if one row less were shown
    glBlitFramebuffer(0, 0, w, h, x, y, x + w, y + h, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

List<uint32_t> Graphics::Read(const Ref<RenderTexture>& from, int x, int y, int width, int height) {
    List<uint32_t> pixels(size_t(width) * height);
    FrameOf(from);
    glBindFramebuffer(GL_FRAMEBUFFER, from ? FrameOf(from).frame : screen_.frame);
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

// ---- what is drawn -----------------------------------------------------------------------------------------------------------

unsigned Graphics::Upload(const Ref<Texture>& wanted) {
    Ref<Texture> texture = wanted ? wanted : Texture::White();
    if (auto drawn = As<RenderTexture>(texture)) {
        Picture& p = FrameOf(drawn);
        if (&p == &many_) MergeSamples();  // they can't be read singly
        return &p == &many_ ? screen_.texture : p.texture;
    }
    Picture& p = pictures_[texture->instanceId()];
    p.used = frame_;
    bool isNew = !p.texture || p.width != texture->width() || p.height != texture->height();
    if (isNew || p.version != texture->version) {
        const bool letters = !texture->alphas.empty();
        if (texture->pixels.empty() && !letters) return Upload(Texture::White());
        bool mips = texture->filterMode != FilterMode::Point && !letters;
        if (isNew) {
            Free(p);
            glGenTextures(1, &p.texture);
            glBindTexture(GL_TEXTURE_2D, p.texture);
            p.width = texture->width();
            p.height = texture->height();
            p.used = frame_;
            int levels = mips ? std::bit_width(unsigned(std::max(p.width, p.height))) : 1;
            glTexStorage2D(GL_TEXTURE_2D, levels, letters ? GL_R8 : GL_RGBA8, p.width, p.height);
            if (letters) {
                for (GLenum part : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
                    glTexParameteri(GL_TEXTURE_2D, part, GL_ONE);
                glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
            }
        }
        auto& rows = texture->changed;
        if (isNew || p.version < rows.since) {
            rows.from = 0;
            rows.to = p.height;
        }
        const void* from = letters ? static_cast<const void*>(&texture->alphas[size_t(rows.from) * p.width])
                                   : &texture->pixels[size_t(rows.from) * p.width];
        glBindTexture(GL_TEXTURE_2D, p.texture);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.from, p.width, rows.to - rows.from, letters ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, from);
        rows = {p.height, 0, texture->version};
        if (mips) glGenerateMipmap(GL_TEXTURE_2D);
        p.version = texture->version;
    }
    return p.texture;
}

static void BindPoses(unsigned texture) {
    glActiveTexture(GL_TEXTURE0 + PosesUnit);
    glBindTexture(GL_TEXTURE_2D, texture);
    glActiveTexture(GL_TEXTURE0);
}

static unsigned UploadPoses(const BakedMesh& mesh) {
    const int width = mesh.partCount() * BakedMesh::RowsOfPart;
    unsigned texture = 0;
    glActiveTexture(GL_TEXTURE0 + PosesUnit);
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, mesh.poses().count() / width, 0, GL_RGBA, GL_FLOAT, mesh.poses().data());
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
    glActiveTexture(GL_TEXTURE0);
    return texture;
}

static const BakedMesh* AsBaked(const Mesh* mesh) {
    auto* baked = mesh && &mesh->type() == &classOf<BakedMesh> ? static_cast<const BakedMesh*>(mesh) : nullptr;
    return baked && baked->partCount() ? baked : nullptr;
}

static Vector2 Extended(Vector2 reach, Vector2 uv) {
    return {std::max(reach.x, std::fabs(uv.x - 0.5f)), std::max(reach.y, std::fabs(uv.y - 0.5f))};
}

Graphics::Shape& Graphics::Upload(const Mesh& mesh) {
    Shape& s = shapes_[mesh.instanceId()];
    s.used = frame_;
    if (s.array && s.version == mesh.version()) return s;
    if (!s.array) {
        glGenVertexArrays(1, &s.array);
        glGenBuffers(2, s.buffers);
    }
    s.version = mesh.version();
    if (auto* baked = AsBaked(&mesh); baked && !s.poses) s.poses = UploadPoses(*baked);
    size_t n = size_t(mesh.vertexCount()), bytes = 0;
    glBindVertexArray(s.array);
    glBindBuffer(GL_ARRAY_BUFFER, s.buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(n * (sizeof(Vector3) * 2 + sizeof(Vector2) * (mesh.uv2().empty() ? 1 : 2) + sizeof(Color))),
                 nullptr, GL_STATIC_DRAW);
    auto Put = [&](GLuint at, auto& list, GLint parts) {  // one after the other; what the mesh lacks has one value for all
        if (list.size() != n || !n) return glDisableVertexAttribArray(at);
        size_t size = n * sizeof list[0];
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(bytes), GLsizeiptr(size), list.data());
        glVertexAttribPointer(at, parts, GL_FLOAT, GL_FALSE, 0, reinterpret_cast<void*>(bytes));
        glEnableVertexAttribArray(at);
        bytes += size;
    };
    s.reach = {};
    for (Vector2 uv : mesh.uv()) s.reach = Extended(s.reach, uv);
    Put(Position, mesh.vertices(), 3);
    Put(Normal, mesh.normals(), 3);
    Put(Uv, mesh.uv(), 2);
    Put(Uv1, mesh.uv2(), 2);
    Put(Shade, mesh.colors(), 4);
    List<int> triangles;
    s.parts.clear();
    auto Meet = [&at = mesh.vertices()](int a, int b) { return (at[a] - at[b]).lengthSquared() < 1e-12f; };
    for (auto& part : mesh.subMeshes()) {
        const size_t first = triangles.size();
        for (size_t i = 0; i + 2 < part.size(); i += 3)  // at the poles of round shapes half of them have no area
            if (const int a = part[i], b = part[i + 1], c = part[i + 2]; !Meet(a, b) && !Meet(b, c) && !Meet(c, a))
                triangles.AddRange({a, b, c});
        s.parts.push_back({uint32_t(first), uint32_t(triangles.size() - first)});
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, s.buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * sizeof(int)), triangles.data(), GL_STATIC_DRAW);
    return s;
}

void Graphics::Upload(Shape& to, const List<CanvasVertex>& vertices, const List<uint32_t>& triangles) {
    if (!to.array) {
        glGenVertexArrays(1, &to.array);
        glGenBuffers(2, to.buffers);
    }
    glBindVertexArray(to.array);
    glBindBuffer(GL_ARRAY_BUFFER, to.buffers[0]);
    const size_t size = vertices.size() * sizeof(CanvasVertex);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(size + 3 * sizeof(CanvasVertex)), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(size), vertices.data());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, to.buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * sizeof(uint32_t)), triangles.data(), GL_STREAM_DRAW);
    auto Put = [](GLuint at, GLint parts, size_t offset) {
        glVertexAttribPointer(at, parts, GL_FLOAT, GL_FALSE, sizeof(CanvasVertex), reinterpret_cast<void*>(offset));
        glEnableVertexAttribArray(at);
    };
    Put(Position, 3, offsetof(CanvasVertex, position));
    Put(Uv, 2, offsetof(CanvasVertex, uv));
    Put(Shade, 4, offsetof(CanvasVertex, color));
    for (GLuint next = 0; next < 3; ++next)  // further coordinates stand in the vertices that follow, where there are any
        Put(Uv1 + next, 2, (next + 1) * sizeof(CanvasVertex) + offsetof(CanvasVertex, uv));
}

static void DrawTriangles(uint32_t first, uint32_t count) {
    glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT, reinterpret_cast<void*>(uintptr_t(first) * 4));
}

// The batch's mesh at each of its places: in one draw, or in some more where many are seen so small that a coarser one will do.
void Graphics::DrawMeshes(const DrawList::Batch& batch, const Matrix4& view, int height) {
    const auto places = batch.item->instances.empty() ? std::span(batch.places) : batch.item->instances;
    const Mesh& mesh = *batch.item->mesh;
    const auto coarser = CoarserThan(mesh);
    if (coarser.empty()) return DrawMesh(batch, mesh, places);

    const Bounds bounds = mesh.bounds();
    const float unit = float(height) / 2 * Vector3(view(1, 0), view(1, 1), view(1, 2)).length();  // in pixels, at a distance of 1
    auto IsThin = [&](const Matrix4& m, float below) {
        const Vector3 center = m.MultiplyPoint3x4(bounds.center);
        const float away = view(3, 0) * center.x + view(3, 1) * center.y + view(3, 2) * center.z + view(3, 3);
        float sides[3];
        for (int i = 0; i < 3; ++i) sides[i] = Vector3(m(0, i), m(1, i), m(2, i)).length() * bounds.size[i];
        std::ranges::sort(sides);
        return sides[1] * unit < below * away;  // a pole is as thin as it is wide
    };
    constexpr size_t WorthADraw = 2000;  // triangles
    static std::vector<Matrix4> left;
    left.assign(places.begin(), places.end());
    for (auto& c : coarser) {
        auto Is = [&](auto& m) { return IsThin(m, c.below); };
        const size_t thin = size_t(std::ranges::count_if(left, Is)), saved = mesh.GetTriangles(0).size() - c.mesh->GetTriangles(0).size();
        if (!thin || (thin < left.size() && (thin * saved / 3 < WorthADraw || !batch.item->solid()))) continue;
        const auto them = std::ranges::stable_partition(left, std::not_fn(Is));
        DrawMesh(batch, *c.mesh, them);
        left.erase(them.begin(), them.end());
    }
    if (!left.empty()) DrawMesh(batch, mesh, left);
}

void Graphics::DrawMesh(const DrawList::Batch& batch, const Mesh& mesh, std::span<const Matrix4> places) {
    Shape& shape = Upload(mesh);
    auto [first, count] = shape.parts[size_t(batch.item->subMesh)];
    glBindVertexArray(shape.array);
    if (shape.poses) BindPoses(shape.poses);
    if (batch.item->mirrored) glFrontFace(GL_CCW);
    if (places.size() == 1) {
        UsePlace(places[0]);
        DrawTriangles(first, count);
    } else {
        if (!instances_) glGenBuffers(1, &instances_);
        glBindBuffer(GL_ARRAY_BUFFER, instances_);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(places.size_bytes()), places.data(), GL_STREAM_DRAW);
        for (GLuint column = 0; column < 4; ++column) {
            glVertexAttribPointer(Place + column, 4, GL_FLOAT, GL_FALSE, sizeof(Matrix4),
                                  reinterpret_cast<void*>(column * sizeof(Vector4)));
            glVertexAttribDivisor(Place + column, 1);
            glEnableVertexAttribArray(Place + column);
        }
        auto* indices = reinterpret_cast<void*>(uintptr_t(first) * 4);
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT, indices, GLsizei(places.size()));
        for (GLuint column = 0; column < 4; ++column) glDisableVertexAttribArray(Place + column);
    }
    if (batch.item->mirrored) glFrontFace(GL_CW);
}

static const ShaderValues& HolderOf(const Material& m, const PropertyBlock* block, const std::string& name) {
    if (block && block->Has(name)) return *block;
    return m;
}

// docs/content.md lists the names.
Graphics::Look Graphics::LookOf(const Material& m, const PropertyBlock* block) {
    auto shader = m.shader();
    auto Holder = [&](const std::string& name) -> const ShaderValues& { return HolderOf(m, block, name); };
    auto Number = [&](const std::string& name) { return Holder(name).GetFloat(name); };
    auto Three = [&](const std::string& name) {
        Vector4 v = Holder(name).GetVector(name);
        return Vector3(v.x, v.y, v.z);
    };
    Look look;
    look.lit = shader->lit();
    look.blends = m.renderQueue() >= DrawList::FirstBlended;
    look.adds = shader->adds();
    look.bothSides = m.Has("_Cull") ? m.GetInt("_Cull") == 0 : look.blends;
    look.hides = !look.blends || Number("_ZWrite") > 0;
    if (!look.blends) look.cutoff = Number("_Cutoff");
    look.color = Holder("_Color").GetColor("_Color");
    look.texture = Holder("_MainTex").GetTexture("_MainTex");
    if (Holder("_TintColor").Has("_TintColor")) look.color = look.color * Holder("_TintColor").GetColor("_TintColor");
    if (Holder("_Alpha").Has("_Alpha")) look.color.a *= Number("_Alpha");
    look.scale = m.mainTextureScale();
    look.offset = m.mainTextureOffset();
    look.gray = shader->gray() ? 1 : Clamp01(Number("_Grayness"));
    if (Holder("_Saturation").Has("_Saturation")) look.gray = std::max(look.gray, 1 - Clamp01(Number("_Saturation")));
    look.glow = Three("_Emission") + Three("_EmissionColor") + Vector3::one * Number("_SelfLightness");
    Vector3 seed = Three("_BurnSeed");
    look.dissolve = {Number("_SliceAmount"), seed.x, seed.y};
    if (!shader->passes.empty()) {
        look.written = &m;
        look.block = block;
    }
    return look;
}

Graphics::Look Graphics::LookOf(const DrawList::Item& item) {
    Look look = LookOf(*item.material, item.block);
    look.lit = look.lit && item.mesh;  // ribbons and particles have no normals
    look.tile = item.tile;
    if (look.lit) look.lightmap = item.lightmap;
    look.baked = AsBaked(item.mesh.get());
    if (!look.baked) return look;
    const bool own = item.block && item.block->Has(BakedMesh::StateName);
    look.pose = own ? item.block->GetVector(BakedMesh::StateName) : item.material->GetVector(BakedMesh::StateName);
    return look;
}

void Graphics::Bind(const Ref<Texture>& t, int unit, Vector2 reach) {
    static constexpr GLint wraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(GL_TEXTURE_2D, Upload(t));
    bool sharp = t->filterMode == FilterMode::Point, drawn = t->pixels.empty();
    for (int axis : {0, 1})  // what is seen once would show its opposite edge, too, if it were repeated: a tree's foot above it
        glTexParameteri(GL_TEXTURE_2D, axis ? GL_TEXTURE_WRAP_T : GL_TEXTURE_WRAP_S,
                        reach[axis] < 0.50001f ? GL_CLAMP_TO_EDGE : wraps[int(t->wrapMode)]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, sharp ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, sharp ? GL_NEAREST : drawn ? GL_LINEAR : GL_LINEAR_MIPMAP_LINEAR);
    glActiveTexture(GL_TEXTURE0);
}

void Graphics::Blend(bool blends, bool adds) {
    blends ? glEnable(GL_BLEND) : glDisable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, adds ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, adds ? GL_ZERO : GL_ONE,
                        adds ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
}

Graphics::Marks Graphics::MarksOf(const Material& m) {
    auto Mask = [&](const char* name) { return m.Has(name) ? m.GetInt(name) : 0xff; };
    return {m.GetInt("_Stencil"), Mask("_StencilReadMask"), Mask("_StencilWriteMask"), m.GetInt("_StencilComp"), m.GetInt("_StencilOp")};
}

void Graphics::Use(const Look& look, const Ref<Texture>& texture, Color tint) {
    using P = Program;
    P* written = look.written ? UseWritten(*look.written, look.block, look.pass, look.baked ? P::Baked : 0) : nullptr;
    auto& t = texture ? texture : look.texture;
    if (t && (look.blends || look.cutoff > 0)) t->FillClear();
    Vector2 reach = look.reach;
    for (int axis : {0, 1})
        reach[axis] = std::fabs(look.scale[axis]) * reach[axis] + std::fabs(look.offset[axis] + (look.scale[axis] - 1) / 2);
    if (t || written) Bind(t ? t : Texture::White(), 0, written ? Everywhere : reach);
    if (look.lightmap) Bind(look.lightmap, LightmapUnit, {});
    std::optional<Color> behind;
    if (t && look.blends) behind = pictures_[t->instanceId()].behind;
    Blend(look.blends, look.adds);
    glDepthMask(look.hides);
    if (auto& m = look.marks) {
        static constexpr GLenum operations[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
        glStencilFunc(GL_NEVER + GLenum(m->comparison + 7) % 8, m->value, GLuint(m->readMask));  // 1 never … 8 always; 0 none
        glStencilOp(GL_KEEP, GL_KEEP, operations[m->operation & 7]);
        glStencilMask(GLuint(m->writeMask));
    }
    look.bothSides ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);

    P& program = written ? *written
                         : UseProgram((t ? P::Textured : 0) | (look.lit ? P::Lit : 0) | (look.lit && look.shadow > 0 ? P::Shadowed : 0) |
                                      (look.foggy ? P::Foggy : 0) | (look.cutoff > 0 || look.clip != CanvasBatch::Everywhere ? P::Cut : 0) |
                                      (look.dissolve.x > 0 ? P::Dissolving : 0) | (look.baked ? P::Baked : 0) | (behind ? P::Drawn : 0) |
                                      (look.tile.width > 0 ? P::Tiled : 0) | (look.lightmap ? P::Lightmapped : 0));
    if (std::exchange(program.view, view_.number) != view_.number) {
        SetView(program);
        if (look.lit) SetLights(program, look.lightmap && !written);
    }
    program.Set("tint", look.color * tint);
    program.Set("uvPlace", Vector4(look.scale.x, look.scale.y, look.offset.x, look.offset.y));
    if (behind) program.Set("behind", *behind);
    program.Set("gray", look.gray);
    program.Set("glow", look.glow);
    program.Set("dissolve", look.dissolve);
    program.Set("shadow", look.shadow);
    if (look.baked) program.Set("pose", look.pose);
    if (look.tile.width > 0) program.Set("tile", Vector4(look.tile.x, look.tile.y, look.tile.width, look.tile.height));
    program.Set("cutoff", look.cutoff);
    program.Set("solid", look.blends ? 0.f : 1.f);
    program.Set("clip", Vector4(look.clip.x, look.clip.y, look.clip.xMax(), look.clip.yMax()));
}

// From here on triangles pass through this matrix.
void Graphics::UseView(const Matrix4& matrix, Vector3 eye) { view_ = {view_.number + 1, matrix, eye}; }

void Graphics::SetView(Program& program) const {
    using R = RenderSettings;
    program.Set("view", view_.matrix);
    program.Set("eye", view_.eye);
    program.Set("fogMode", int(R::fogMode));
    program.Set("fogColor", R::fogColor);
    program.Set("fog", R::fogMode == FogMode::Linear ? Vector2(R::fogStartDistance, R::fogEndDistance) : Vector2(R::fogDensity, 0));
    program.Set("poses", PosesUnit);
    program.Set("lightmap", LightmapUnit);
    program.Set("sunPicture", 1);
    program.Set("sunView", shadows_.view);
    program.Set("shadowEnd", shadows_.end);
    program.Set("shadowSteps", shadows_.steps);
}

void Graphics::SetLights(Program& program, bool lightmapped) const {
    using R = RenderSettings;
    Color sky = R::ambientLight * R::ambientIntensity;
    program.Set("sky", sky);
    program.Set("ground", R::ambientMode == AmbientMode::Trilight ? R::ambientGroundColor * R::ambientIntensity : sky * 0.7f);

    constexpr int most = 16;
    Vector4 places[most], cones[most], colors[most];
    int count = 0;
    auto Shine = [&](Vector4 place, Vector4 cone, Color c) {
        places[count] = place;
        cones[count] = cone;
        colors[count++] = {c.r, c.g, c.b, 1};
    };
    auto lights = Light::Active();  // the sun first, then the nearest lamps, and last those that only shine behind the eye
    std::ranges::stable_sort(lights, {}, [this, sun = Light::Sun()](auto& l) {
        if (l->lightType == LightType::Directional) return l == sun ? -2.f : -1.f;
        const Vector3 place = l->transform->position();
        const auto& m = view_.matrix.m;
        const float ahead = m[3] * place.x + m[7] * place.y + m[11] * place.z + m[15];
        return ahead < -l->range ? Infinity : Vector3::Distance(place, view_.eye);
    });
    for (auto& l : lights) {
        if (count == most) break;
        Vector3 way = l->transform->forward(), from = l->transform->position();
        if (l->lightType == LightType::Directional) Shine({-way, 0}, {0, 0, 0, -1}, l->color * l->intensity);
        else
            Shine({from, 1 / std::max(l->range, 0.001f)},
                  {way, l->lightType == LightType::Spot ? std::cos(l->spotAngle / 2 * DegToRad) : -2.f}, l->color * l->intensity);
    }
    if (!count && !lightmapped && !Light::WantsDark())  // scenes without a light are to be seen, too
        Shine({-0.4f, 0.8f, -0.6f, 0}, {0, 0, 0, -1}, Color(0.8f, 0.8f, 0.8f));
    program.Set("lightCount", count);
    program.Set("lightPlaces", places);
    program.Set("lightCones", cones);
    program.Set("lightColors", colors);
}

bool Graphics::DrawShadows(const ShadowBox& box, DrawList& casters) {
    std::erase_if(casters.items, [](auto& i) {
        return !i.solidAndLit() || HolderOf(*i.material, i.block, "_SliceAmount").GetFloat("_SliceAmount") >= 0.5f;
    });
    if (casters.items.empty()) return false;
    MakeSunPicture(box.size);
    glBindFramebuffer(GL_FRAMEBUFFER, sun_.frame);
    glViewport(0, 0, box.size, box.size);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_DEPTH_TEST);
    Clear(false);
    const auto plain = DrawList::ItemOf(nullptr, "Lit").material;
    auto IsCut = [](auto& i) { return HolderOf(*i.material, i.block, "_Cutoff").GetFloat("_Cutoff") > 0; };
    for (auto& i : casters.items)  // only shapes count, so those of all looks are drawn together
        if (i.tint = {}, i.lightmap = {}, i.receivesShadows = false; !AsBaked(i.mesh.get()) && !IsCut(i)) {
            i.material = plain;
            i.block = nullptr;
        }
    for (auto& batch : casters.Batches()) {
        const Look look = LookOf(*batch.item);
        const bool cut = look.cutoff > 0 && look.texture;
        Program& program = UseProgram(Program::DepthOnly | (look.baked ? Program::Baked : 0) | (cut ? Program::Cut : 0));
        program.Set("view", box.view);
        look.bothSides ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
        if (cut) {
            Bind(look.texture, 0, Everywhere);
            program.Set("tint", look.color);
            program.Set("uvPlace", Vector4(look.scale.x, look.scale.y, look.offset.x, look.offset.y));
            program.Set("cutoff", look.cutoff);
        }
        if (look.baked) {
            program.Set("poses", PosesUnit);
            program.Set("pose", look.pose);
        }
        DrawMeshes(batch, box.view, box.size);
    }

    constexpr float Fading = 0.2f;  // of the distance that shadows reach
    Vector3 back = casters.forward / (-Fading * QualitySettings::shadowDistance);
    shadows_.view = box.view;
    shadows_.end = {back, -Vector3::Dot(back, casters.eye + casters.forward * box.end)};
    shadows_.steps = {box.texel * 1.8f, box.soft ? 0.5f / float(box.size) : 0};
    return true;
}

static Vector2 ReachOf(const auto& all, const auto& part) {
    Vector2 reach;
    for (uint32_t i : std::span(all.triangles).subspan(part.first, part.count)) reach = Extended(reach, all.vertices[i].uv);
    return reach;
}

void Graphics::Draw(const Camera& camera, const DrawList& list, std::span<const DrawList::Batch> batches, float shadow, int pass) {
    Upload(scene_, list.vertices, list.triangles);
    UseView(camera.projectionMatrix() * camera.worldToCameraMatrix(), list.eye);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    // Marks count only while something looks at them: without a mask, who is marked is drawn together with the others.
    const bool marks = std::ranges::any_of(batches, [](auto& batch) {
        auto& m = batch.item->material;
        return m && m->GetInt("_StencilComp") % 8 && MarksOf(*m).readMask;
    });
    if (marks) glEnable(GL_STENCIL_TEST);
    auto WipeMarks = [](GLuint which) {
        glStencilMask(which);
        glClear(GL_STENCIL_BUFFER_BIT);
    };
    // Many things have materials of their own that look like others. The solid ones are drawn together.
    struct Alike {
        DrawList::Batch batch;
        Look look;
    };
    std::vector<Alike> solids;
    auto DrawSolids = [&] {
        for (auto& s : std::exchange(solids, {})) {
            Use(s.look, s.batch.item->texture, s.batch.item->tint);
            DrawMeshes(s.batch, view_.matrix, height_);
        }
    };
    for (auto& batch : batches) {
        const DrawList::Item& item = *batch.item;
        if (item.canvas) {
            DrawSolids();
            if (marks) WipeMarks(UiMasks);  // it would take them for its own
            DrawCanvas(*item.canvas);
            if (marks) glEnable(GL_STENCIL_TEST);
            continue;
        }
        Look look = LookOf(item);
        look.foggy = RenderSettings::fog && camera.fog;
        look.shadow = item.receivesShadows ? shadow : 0;
        if (marks) look.marks = MarksOf(*item.material);
        if (marks && look.blends && look.marks->operation) look.cutoff = std::max(look.cutoff, BarelySeen);
        if (look.blends || look.cutoff > 0)  // of others floors are made, which would show their joints
            look.reach = item.mesh ? Upload(*item.mesh).reach : ReachOf(list, batch);
        if (item.mesh && item.solid() && !look.written) {
            auto Joins = [&](const Alike& a) {
                const DrawList::Item& i = *a.batch.item;
                return i.mesh == item.mesh && i.subMesh == item.subMesh && i.mirrored == item.mirrored && i.tint == item.tint &&
                       i.instances.empty() && item.instances.empty() && a.look == look;
            };
            const auto found = std::ranges::find_if(solids, Joins);
            if (found == solids.end()) solids.push_back({batch, look});
            else found->batch.places.insert(found->batch.places.end(), batch.places.begin(), batch.places.end());
            continue;
        }
        DrawSolids();
        const int passes = look.written ? int(look.written->shader()->passes.size()) : 1;
        for (look.pass = std::max(pass, 0); look.pass < (pass < 0 ? passes : pass + 1); ++look.pass) {
            if (look.pass > 0 && look.pass < passes) {  // the material tells how the first one mixes
                const auto& how = look.written->shader()->passes[size_t(look.pass)];
                look.blends = how.blends;
                look.adds = how.adds;
            }
            Use(look, item.texture, item.tint);
            if (item.mesh) DrawMeshes(batch, view_.matrix, height_);
            else {
                glBindVertexArray(scene_.array);
                UsePlace({});
                DrawTriangles(batch.first, batch.count);
            }
        }
    }
    DrawSolids();
    if (!marks) return;
    WipeMarks(0xff);
    glDisable(GL_STENCIL_TEST);
}

// A ball around the eye: a picture that goes all the way round, or colours from the horizon to the top.
void Graphics::DrawSky(const Camera& camera, const Material& sky) {
    constexpr int sides = 24, rings = 16;
    List<CanvasVertex> vertices;
    List<uint32_t> triangles;
    Color top = sky.Has("_SkyTint") ? sky.GetColor("_SkyTint") : sky.color(),
          low = sky.Has("_GroundColor") ? sky.GetColor("_GroundColor") : top;
    auto picture = sky.mainTexture();
    Vector3 eye = camera.transform->position();
    float size = (camera.nearClipPlane + camera.farClipPlane) / 2, turn = sky.GetFloat("_Rotation") * DegToRad;
    for (int j = 0; j <= rings; ++j)
        for (int i = 0; i <= sides; ++i) {
            float u = float(i) / sides, v = float(j) / rings, angle = u * 2 * Pi + turn, height = (v - 0.5f) * Pi;
            Vector3 way{std::sin(angle) * std::cos(height), std::sin(height), std::cos(angle) * std::cos(height)};
            vertices.push_back({eye + way * size, {u, v}, picture ? top : Color::Lerp(low, top, way.y * 3.5f)});
            uint32_t a = uint32_t(j * (sides + 1) + i), b = a + sides + 1;
            if (i < sides && j < rings) triangles.AddRange({a, b, b + 1, a, b + 1, a + 1});
        }
    Upload(scene_, vertices, triangles);
    UseView(camera.projectionMatrix() * camera.worldToCameraMatrix(), eye);
    glDisable(GL_DEPTH_TEST);
    Look look;
    look.texture = picture;
    Use(look);
    UsePlace({});
    DrawTriangles(0, uint32_t(triangles.size()));
}

void Graphics::DrawOver(const CanvasBatch& canvas) {
    Matrix4 pixels;
    pixels.m[0] = 2.f / float(width_);
    pixels.m[5] = 2.f / float(height_);
    pixels.m[10] = 0;
    pixels.m[12] = pixels.m[13] = -1;
    UseView(pixels, {});
    glDisable(GL_DEPTH_TEST);
    DrawCanvas(canvas);
}

void Graphics::DrawCanvas(const CanvasBatch& canvas) {
    Upload(canvas_, canvas.vertices, canvas.triangles);
    UsePlace(canvas.place);
    glEnable(GL_STENCIL_TEST);
    for (auto& d : canvas.draws) {
        Look look = d.material ? LookOf(*d.material, nullptr) : Look();
        look.lit = false;
        look.blends = look.bothSides = true;
        look.clip = d.clip;
        look.reach = ReachOf(canvas, d);
        if (d.step != CanvasBatch::Step::Draw) look.cutoff = BarelySeen;
        Use(look, d.texture);
        bool visible = d.visible, pop = d.step == CanvasBatch::Step::PopMask;
        glColorMask(visible, visible, visible, visible);
        bool outside = d.material && d.material->GetInt("_StencilComp") == CanvasBatch::OutsideMasks;
        // Such a material knows its masks by itself: one that draws nothing isn't counted here.
        int masks = outside ? std::popcount(unsigned(d.material->GetInt("_Stencil"))) : d.mask + pop;
        glStencilFunc(d.mask < 0 ? GL_ALWAYS : outside ? GL_NOTEQUAL : GL_EQUAL, masks, UiMasks);
        glStencilOp(GL_KEEP, GL_KEEP, d.step == CanvasBatch::Step::Draw ? GL_KEEP : pop ? GL_DECR : GL_INCR);
        DrawTriangles(d.first, d.count);
    }
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDisable(GL_STENCIL_TEST);
}

}
