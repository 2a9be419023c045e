#include "engine/draw/output/commands.h"
#include "engine/core/engine.h"

namespace engine {

DESCRIBE(CommandList, Asset) {
    VIEWS(count)
    METHODS(Release, Execute, AttachTo)
}

static std::vector<std::pair<Ref<Camera>, Ref<CommandList>>> attached;
static const AtStage detaching(Stage::Stopped, [] { attached.clear(); });

Ref<CommandList> CommandList::Create(const std::string& name) {
    auto list = New<CommandList>();
    list->name(name);
    return list;
}

void CommandList::Execute() const {
    for (auto& [name, v] : globals_.vectors) Shader::Globals().SetVector(name, v);
    for (auto& [name, v] : globals_.textures) Shader::Globals().SetTexture(name, v);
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
