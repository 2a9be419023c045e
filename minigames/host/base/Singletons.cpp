#include "minigames/host/base/Singletons.h"

namespace tq::MiniGameBase {

bool MonoSingletonCreator::IsUnitTestMode = false;

static std::string ShortName(const Class& c) {
    std::string name = c.name;
    return name.substr(name.rfind('.') + 1);
}

Ref<Component> MonoSingletonCreator::Create(Class& c, const std::string& path) {
    for (auto& scene : Scene::all())
        for (auto& root : scene->roots())
            for (auto& there : root->object->GetComponentsInChildren<Component>())
                if (there->type().Is(c) && !there->dying()) return there;
    if (!path.empty()) return CreateComponentOnGameObject(c, path, true);
    auto object = CreateObject(ShortName(c));
    if (!IsUnitTestMode) KeepAcrossScenes(object);
    return object->AddComponent(c);
}

Ref<Component> MonoSingletonCreator::CreateComponentOnGameObject(Class& c, const std::string& path, bool dontDestroy) {
    auto object = FindGameObject(path, true, dontDestroy);
    if (!object) {
        object = CreateObject("Singleton of " + ShortName(c));
        if (dontDestroy && !IsUnitTestMode) KeepAcrossScenes(object);
    }
    return object->AddComponent(c);
}

// An active object of that name that stays: what is about to go is still found by others.
static Ref<SceneObject> FindLasting(const std::string& name) {
    for (auto& t : FindAllComponents<Transform>()) if (t->name() == name && !t->dying()) return t->object;
    return {};
}

Ref<SceneObject> MonoSingletonCreator::FindGameObject(const std::string& path, bool build, bool dontDestroy) {
    Ref<SceneObject> at;
    for (size_t begin = 0; begin < path.size();) {
        size_t end = std::min(path.find('/', begin), path.size());
        std::string name = path.substr(begin, end - begin);
        begin = end + 1;
        Ref<SceneObject> next;
        if (!at) next = FindLasting(name);
        else for (auto& child : at->transform->children()) if (!next && child->name() == name && !child->dying()) next = child->object;
        if (!next && build) {
            next = CreateObject(name, at ? at->transform : Ref<Transform>());
            if (!at && dontDestroy && !IsUnitTestMode) KeepAcrossScenes(next);
        }
        if (!next) return nullptr;
        at = next;
    }
    return at;
}

void MonoSingletonCreator::Remove(Ref<SceneObject> object) {
    if (!IsUnitTestMode) return Destroy(object);
    DestroyNow(object->transform->root()->object);             // the object with all above it
}

}
