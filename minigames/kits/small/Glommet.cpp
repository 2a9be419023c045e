#include "minigames/kits/small/Glommet.h"

DESCRIBE(kits::PrefabsToolMono, engine::Component) { FIELDS(prefabs) }
DESCRIBE(kits::GlommetObjectPool, engine::Component) {
    FIELDS(key, Object)
    STATE(notInUseObjects, inUseObjects)
    METHODS(InstantiateObject, Spawn, DeSpawn)
}
DESCRIBE(kits::GlommetPools, engine::Component) {
    STATE(allPool)
    METHODS(AddOnePool, SetPoolObjectQuantity, Spawn, DeSpawn)
}

namespace kits {

// ---- the screen ------------------------------------------------------------------------------------------------------------------

bool GlommetScreen::IsOnUI(Vector2 screenPosition, List<RaycastResult>& pointOverUI) {
    PointerEvent event;
    event.position = screenPosition;
    pointOverUI.clear();
    if (auto system = EventSystem::current()) system->RaycastAll(event, pointOverUI);
    return !pointOverUI.empty();
}
bool GlommetScreen::IsOnUI(Vector2 screenPosition) { return bool(InFrontAt(screenPosition)); }
bool GlommetScreen::IsOnUI() { return Input::touchCount() > 0 && IsOnUI(Input::GetTouch(0).position); }

Vector2 GlommetScreen::WorldToScreenPosition(Vector3 position, Ref<Camera> mainCamera) {
    Vector3 point = mainCamera->WorldToScreenPoint(position);
    return point.z < 0 ? Vector2(-point.x, -point.y) : Vector2(point.x, point.y);
}
Vector2 GlommetScreen::ScreenToGuiPosition(Vector2 screenPoint, Ref<RectTransform> canvas, Ref<Camera> uiCamera) {
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(canvas, screenPoint, uiCamera, local);
    return local;
}
Vector2 GlommetScreen::WorldToGUIPosition(Vector3 position, Ref<Camera> mainCamera, Ref<Camera> uiCamera, Ref<RectTransform> canvas) {
    return ScreenToGuiPosition(WorldToScreenPosition(position, mainCamera), canvas, uiCamera);
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

Ref<Component> ComponentOfLevel(Ref<SceneObject> level, const Class& c) {
    if (!level) return {};
    auto found = level->GetComponent(c);
    if (!found) LogError(Format("关卡预制体上没有组件-->{}", c.name));
    return found;
}

void MakeInLevel(Ref<SceneObject> level, Class& c) {
    if (level) CreateObject(c.name, level->transform)->AddComponent(c);
    else LogError("必须在关卡预制体创建以后，才可以调用Mono单例");
}

// ---- templates -------------------------------------------------------------------------------------------------------------------

void PrefabsTool::AddPrefab(Ref<SceneObject> prefab) {
    if (prefab && !prefabs.emplace(prefab->name(), prefab).second) LogError("放入的预制体的名字必须不同,重名预制体名为：" + prefab->name());
}

Ref<SceneObject> PrefabsTool::GetPrefab(const std::string& name) const {
    if (prefabs.contains(name)) return prefabs.at(name);
    LogError("没有这个名字的预制体==>" + name);
    return {};
}

// ---- pools -----------------------------------------------------------------------------------------------------------------------

void GlommetObjectPool::InstantiateObject() {
    auto made = Instantiate(Object, transform);
    notInUseObjects.Add(made);
    made->SetActive(false);
}

Ref<SceneObject> GlommetObjectPool::Spawn() {
    std::erase(notInUseObjects, nullptr);
    if (notInUseObjects.empty()) InstantiateObject();
    auto spawned = notInUseObjects.Take(0);
    inUseObjects.Add(spawned);
    spawned->SetActive(true);
    return spawned;
}

void GlommetObjectPool::DeSpawn(Ref<SceneObject> target) {
    if (!target) return;
    if (inUseObjects.Remove(target)) notInUseObjects.Add(target);
    if (takesBack) target->transform->SetParent(transform);
    target->SetActive(false);
}

void GlommetPools::Start() {
    for (auto& pool : GetComponentsInChildren<GlommetObjectPool>()) allPool.emplace(pool->key, pool);
}

void GlommetPools::AddOnePool(const std::string& key, Ref<Template> original) {
    if (allPool.contains(key)) return;
    auto pool = allPool[key] = CreateObject(key, transform)->AddComponent<GlommetObjectPool>();
    pool->key = key;
    pool->Object = original;
}

void GlommetPools::SetPoolObjectQuantity(const std::string& key, int initialQuantity) {
    for (int i = 0; i < initialQuantity; ++i) PoolOf(key)->InstantiateObject();
}

Ref<GlommetObjectPool> GlommetPools::PoolOf(const std::string& key) {
    if (!allPool.contains(key)) GlommetPools::Start();  // somebody else's Start may come first
    if (!allPool.contains(key)) throw Error("no pool has the key " + key);
    return allPool[key];
}

}
