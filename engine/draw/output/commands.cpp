#include "engine/draw/output/commands.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/output/picture.h"

namespace engine {

DESCRIBE(CommandList, Asset) {
    VIEWS(count)
    METHODS(Release, Execute, AttachTo)
}

static std::vector<std::pair<Ref<Camera>, Ref<CommandList>>> attached;
static const BeginsAnew noneAttached(attached);

Ref<CommandList> CommandList::Create(const std::string& name) {
    auto list = New<CommandList>();
    list->name(name);
    return list;
}

// What the steps share while they run.
struct CommandList::Run {
    std::map<std::string, Ref<RenderTexture>> temporary;
    const Ref<RenderTexture> camera = DrawingCamera() ? DrawingCamera()->targetTexture : nullptr;
    Ref<RenderTexture> target = camera;

    ~Run() {
        for (auto& [name, texture] : temporary) RenderTexture::ReleaseTemporary(texture);
    }
    Ref<Texture> Find(const Target& t) {
        if (auto* name = std::get_if<std::string>(&t)) return temporary[*name];
        auto* texture = std::get_if<Ref<Texture>>(&t);
        return texture ? *texture : camera;
    }
};

void CommandList::GetTemporaryTarget(const std::string& name, int width, int height, int depthBits, FilterMode filter) {
    steps_.Add([=](Run& run) {
        auto& texture = run.temporary[name] = RenderTexture::GetTemporary(width, height, depthBits);
        texture->filterMode = filter;
    });
}
void CommandList::SetRenderTarget(const Target& t) {
    steps_.Add([=](Run& run) { run.target = As<RenderTexture>(run.Find(t)); });
}
void CommandList::ClearRenderTarget(bool, bool color, Color to) {
    steps_.Add([=](Run& run) { ClearPicture(run.target, to, color); });
}
void CommandList::DrawRenderer(Ref<Renderer> renderer, Ref<Material> with, int subMesh, int pass) {
    steps_.Add([=](Run& run) { DrawAlone(renderer, run.target, with, subMesh, pass); });
}
void CommandList::Blit(const Target& from, const Target& to, Ref<Material> with, int pass) {
    steps_.Add([=](Run& run) { engine::Blit(run.Find(from), As<RenderTexture>(run.Find(to)), with, pass); });
}
void CommandList::SetGlobalVector(const std::string& name, Vector4 v) {
    steps_.Add([=](Run&) { Shader::Globals().SetVector(name, v); });
}
void CommandList::SetGlobalTexture(const std::string& name, Ref<Texture> v) {
    steps_.Add([=](Run&) { Shader::Globals().SetTexture(name, v); });
}

void CommandList::Execute() const {
    Run run;
    for (auto& step : List(steps_)) step(run);
}

void CommandList::AttachTo(Ref<Camera> camera) {
    std::erase_if(attached, [](auto& a) { return !a.first; });
    attached.emplace_back(camera, Ref(this));
}

List<Ref<CommandList>> CommandList::Of(const Camera& camera) {
    List<Ref<CommandList>> lists;
    for (auto& [to, list] : attached)
        if (to.get() == &camera && list) lists.Add(list);
    return lists;
}

void CommandList::RemoveAll(const Camera& camera) {
    std::erase_if(attached, [&](auto& a) { return a.first.get() == &camera; });
}

}
