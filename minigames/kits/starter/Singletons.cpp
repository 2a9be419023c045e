#include "minigames/kits/starter/Singletons.h"
#include "engine/core/begins-anew.h"

namespace starter {

static Ref<SceneObject> s_SingletonObject;
static const BeginsAnew theObject(s_SingletonObject);

Ref<SceneObject> SingletonGameObject::GetObject() {
    if (!s_SingletonObject || s_SingletonObject->dying()) s_SingletonObject = Find(s_objName);
    if (!s_SingletonObject || s_SingletonObject->dying()) s_SingletonObject = CreateObject(s_objName);
    return s_SingletonObject;
}

void SingletonGameObject::DestroyObject() { DestroyNow(std::exchange(s_SingletonObject, nullptr)); }

}
