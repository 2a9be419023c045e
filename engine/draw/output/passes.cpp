#include "engine/draw/output/graphics.h"
#include "engine/draw/output/frames.h"
#include "engine/draw/screen.h"

// Programs from content, and steps over whole pictures.
namespace engine {

constexpr int DepthsUnit = 3, NormalsUnit = 4, FirstFreeUnit = 5;

// The compiler counts the lines of the file, and names the first fault as "0:12(5): error: …" or "ERROR: 0:12: …".
static std::string PlaceFault(const std::string& place, const std::string& fault) {
    size_t at = fault.find("0:");
    if (at == fault.npos) return place + ": " + fault;
    const int line = std::atoi(fault.c_str() + at + 2);
    at = std::min(fault.find(": ", at) + 2, fault.size());
    return Format("{}:{}: {}", place, line, fault.substr(at, fault.find('\n', at) - at));
}

Program* Graphics::UseWritten(const Material& m, const PropertyBlock* block, int pass, int features) {
    const auto shader = m.shader();
    if (!shader->isSupported || size_t(pass) >= shader->passes.size()) return nullptr;
    const std::string& text = shader->passes[size_t(pass)].program;
    std::string switches;
    for (auto& keyword : m.keywords)
        if (text.find(keyword) != text.npos) switches += "#define " + keyword + "\n";
    auto& [life, program] = written_[{shader->instanceId(), pass, features, switches}];
    if (!program) {
        life = shader->life;
        program = std::make_unique<Program>(features, text, switches);
        if (!program->works()) {
            LogError(PlaceFault(shader->place, program->fault()));
            shader->isSupported = false;
            return nullptr;
        }
    }
    if (program->Reads("depths")) TakeDepths();
    if (program->Reads("normals")) TakeNormals();
    program->Use();
    SetDepths(*program);
    const ShaderValues& values = m;
    int unit = FirstFreeUnit;
    for (auto& p : program->properties()) {
        if (p.name == "_MainTex") continue;
        const ShaderValues &own = block && block->Has(p.name) ? *block : values, &from = own.Has(p.name) ? own : Shader::Globals();
        if (!p.isPicture()) {
            program->Set(p, from);
            continue;
        }
        const auto picture = from.GetTexture(p.name);
        Bind(picture ? picture : Texture::White(), unit);
        program->Set(p, unit++);
    }
    return program.get();
}

// What was there before needn't be fetched from memory.
void Graphics::ReplaceBy(const Ref<Texture>& from) {
    constexpr GLenum color = GL_COLOR_ATTACHMENT0;
    glInvalidateFramebuffer(GL_DRAW_FRAMEBUFFER, 1, &color);
    target_->behind = pictures_[from->instanceId()].behind;
}

void Graphics::DrawWholePicture(Program& program, Color tint) {
    program.Set("tint", tint);
    for (GLenum test : {GL_DEPTH_TEST, GL_CULL_FACE, GL_STENCIL_TEST}) glDisable(test);
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void Graphics::Blit(const Ref<Texture>& from, const Ref<RenderTexture>& to, const Ref<Material>& with, int pass) {
    if (to == screenPicture_ && (phase_ == Phase::Flattens || phase_ == Phase::FlattensWithDepths)) Flatten();
    const bool blank = to && !FrameOf(to).drawn;
    Target(to);
    const int passes = with ? int(with->shader()->passes.size()) : 0, first = std::max(pass, 0);
    if (!passes) return Copy(from, with ? LookOf(*with, nullptr) : Look());
    auto How = [&](int i) { return with->shader()->passes[size_t(i)]; };
    if (blank && first < passes && How(first).blends) Copy(from, {});  // over what else?
    for (int i = first; i < (pass < 0 ? passes : pass + 1); ++i) {
        Program* program = UseWritten(*with, nullptr, i, Program::WholePicture);
        if (!program) return Copy(from, {});
        Bind(from);
        program->Set("texel", Vector2(1 / float(from->width()), 1 / float(from->height())));
        if (!How(i).blends) ReplaceBy(from);
        Blend(How(i).blends, How(i).adds);
        DrawWholePicture(*program);
    }
}

// Its edges are smooth by now. What is still to come does with one sample a pixel, which costs a quarter.
void Graphics::Flatten() {
    if (lentTo_) FrameOf(lentTo_);
    const bool keepsDepths = std::exchange(phase_, Phase::Flat) == Phase::FlattensWithDepths;
    FrameOf({});
    const bool lieThere = viewed_.depths && viewed_.frame == many_.frame && !mergesSamples_;
    if (lieThere) {  // who wants to see them again takes them anew
        std::swap(screen_, depths_);
        viewed_.frame = screen_.frame;
        viewed_.depths = false;
    } else if (keepsDepths) CopyPixels(many_.frame, screen_.frame, screen_.width, screen_.height, GL_DEPTH_BUFFER_BIT);
    const KeptTarget kept;
    glBindFramebuffer(GL_FRAMEBUFFER, screen_.frame);
    glStencilMask(0xff);
    glDepthMask(GL_TRUE);
    glClear(GL_STENCIL_BUFFER_BIT | (lieThere || keepsDepths ? 0 : GL_DEPTH_BUFFER_BIT));
    screen_.drawn = false;
}

void Graphics::Copy(const Ref<Texture>& from, const Look& look) {
    Bind(from);
    Program& program = UseProgram(Program::WholePicture | Program::Textured);
    program.Set("gray", look.gray);
    ReplaceBy(from);
    if (look.color.a < 1) target_->behind.reset();  // its alpha no longer tells how much of that is in a colour
    Blend(false, false);
    DrawWholePicture(program, look.color);
}

bool Graphics::Swap(const Ref<RenderTexture>& one, const Ref<RenderTexture>& other) {
    Picture &a = FrameOf(one), &b = FrameOf(other);
    if (!a.texture || !b.texture) return false;
    std::swap(a.texture, b.texture);
    std::swap(a.behind, b.behind);
    const KeptTarget kept;
    for (Picture* p : {&a, &b}) {
        glBindFramebuffer(GL_FRAMEBUFFER, p->frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, p->texture, 0);
    }
    if (mergesSamples_ && (&a == &screen_ || &b == &screen_)) MergeIntoScreen();  // the next frame's
    return true;
}

void Graphics::Lend(const Ref<RenderTexture>& image, const Ref<RenderTexture>& to, bool depths) {
    if (phase_ == Phase::Flattens && !viewed_.frame) {  // no step came: who draws next goes on there, but the depths were forgotten
        const KeptTarget kept;
        glBindFramebuffer(GL_FRAMEBUFFER, many_.frame);
        Clear(false);
    }
    lent_ = image;
    lentTo_ = to;
    if (phase_ == Phase::Flat) return;
    phase_ = !image || image != screenPicture_ ? Phase::Smooth : depths ? Phase::FlattensWithDepths : Phase::Flattens;
    if (phase_ == Phase::Flattens && !viewed_.frame) Forget(many_.frame, GL_DEPTH_STENCIL_ATTACHMENT);
}

Ref<RenderTexture> Graphics::ScreenPicture() {
    const int width = Detailed(Screen::width), height = Detailed(Screen::height);
    if (!screenPicture_ || screenPicture_->width() != width || screenPicture_->height() != height)
        screenPicture_ = RenderTexture::Create(width, height);
    return screenPicture_;
}

bool Graphics::WasDrawn(const Ref<RenderTexture>& texture) {
    auto p = pictures_.find(texture->instanceId());
    Picture* picture = texture == screenPicture_ ? &Front() : p != pictures_.end() ? &p->second : nullptr;
    return picture && std::exchange(picture->drawn, false);
}

// ---- depths ------------------------------------------------------------------------------------------------------------------

void Graphics::KeepView(const Camera& camera) {
    const Picture& p = FrameOf(camera.targetTexture);
    const Matrix4 projection = camera.projectionMatrix();
    viewed_ = {camera.depthTextureMode ? p.frame : 0, p.width, p.height, projection, (projection * camera.worldToCameraMatrix()).inverse()};
}

void Graphics::TakeDepths() {
    if (!viewed_.frame || std::exchange(viewed_.depths, true)) return;
    MakeFrame(depths_, viewed_.width, viewed_.height, 0);
    CopyPixels(viewed_.frame, depths_.frame, depths_.width, depths_.height, GL_DEPTH_BUFFER_BIT);
}

void Graphics::TakeNormals() {
    if (!viewed_.frame || std::exchange(viewed_.normals, true)) return;
    TakeDepths();
    const KeptTarget kept;
    MakeFrame(normals_, viewed_.width, viewed_.height, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, normals_.frame);
    glViewport(0, 0, viewed_.width, viewed_.height);
    Program& program = UseProgram(Program::WholePicture | Program::NormalsOnly);
    SetDepths(program);
    program.Set("texel", Vector2(1 / float(viewed_.width), 1 / float(viewed_.height)));
    Blend(false, false);
    DrawWholePicture(program);
}

// The camera's, or an endless distance where nobody asked it for any.
void Graphics::SetDepths(Program& program) {
    const unsigned none = Upload(nullptr);
    for (auto [name, unit, taken] : {std::tuple("depths", DepthsUnit, depths_.depths), {"normals", NormalsUnit, normals_.texture}}) {
        if (!program.Reads(name)) continue;
        program.Set(name, unit);
        glActiveTexture(GLenum(GL_TEXTURE0 + unit));
        glBindTexture(GL_TEXTURE_2D, viewed_.frame ? taken : none);
    }
    glActiveTexture(GL_TEXTURE0);
    const float* m = viewed_.projection.m;
    program.Set("lens", Vector4(m[14], m[15], m[11], m[10]));
    program.Set("toWorld", viewed_.toWorld);
    program.Set("unit", Vector2(m[0], m[5]) / 2);
}

}
