#include "minigames/kits/starter/Singletons.h"

namespace starter {

static Ref<SceneObject> s_SingletonObject;
static const AtStage stopped(Stage::Stopped, [] { s_SingletonObject = nullptr; });

Ref<SceneObject> SingletonGameObject::GetObject() {
    if (!s_SingletonObject || s_SingletonObject->dying()) s_SingletonObject = Find(s_objName);
    if (!s_SingletonObject || s_SingletonObject->dying()) s_SingletonObject = CreateObject(s_objName);
    return s_SingletonObject;
}

void SingletonGameObject::DestroyObject() { DestroyNow(std::exchange(s_SingletonObject, nullptr)); }

}
