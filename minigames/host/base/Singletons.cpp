#include "minigames/host/base/Singletons.h"
#include "engine/data/text.h"

DESCRIBE(tq::MiniGameBase::MonoSingletonCreator) { STATICS(IsUnitTestMode) }

namespace tq::MiniGameBase {

bool MonoSingletonCreator::IsUnitTestMode = false;

static std::string ShortName(const Class& c) { return Split(c.name, ".").Last(); }

static Ref<SceneObject> CreateRoot(const std::string& name, bool dontDestroy) {
    auto object = CreateObject(name);
    if (dontDestroy && !MonoSingletonCreator::IsUnitTestMode) KeepAcrossScenes(object);
    return object;
}

// The first of this name that stays beyond the frame.
static Ref<SceneObject> FindLasting(const List<Ref<Transform>>& among, const std::string& name) {
    for (auto& t : among)
        if (t->name() == name && !t->dying()) return t->object;
    return {};
}

Ref<Component> MonoSingletonCreator::CreateMonoSingleton(Class& c, const std::string& path) {
    for (auto& there : FindAllComponents<Component>())
        if (there->type().Is(c) && !there->dying()) return there;
    if (!path.empty()) return CreateComponentOnGameObject(c, path, true);
    return CreateRoot(ShortName(c), true)->AddComponent(c);
}

Ref<Component> MonoSingletonCreator::CreateComponentOnGameObject(Class& c, const std::string& path, bool dontDestroy) {
    auto object = FindGameObject(path, true, dontDestroy);
    if (!object) object = CreateRoot("Singleton of " + ShortName(c), dontDestroy);
    return object->AddComponent(c);
}

Ref<SceneObject> MonoSingletonCreator::FindGameObject(const std::string& path, bool build, bool dontDestroy) {
    if (path.empty()) return {};
    Ref<SceneObject> parent;
    for (auto& name : Split(path, "/")) {
        auto next = FindLasting(parent ? parent->transform->children() : FindAllComponents<Transform>(), name);
        if (!next && !build) return {};
        if (!next) next = parent ? CreateObject(name, parent->transform) : CreateRoot(name, dontDestroy);
        parent = next;
    }
    return parent;
}

}
