#include "minigames/kits/component/TrelmPoolMgr.h"

DESCRIBE(trelm::TrelmPoolMgr::TrelmPooledObject) { FIELDS(go, prefabName) }
DESCRIBE(trelm::TrelmPoolMgr, trelm::TrelmMonoSingleton) {
    using namespace engine;
    FIELDS(poolRefer, logStatus, root, poolDefaultParent)
    STATE(poolOjectList)
    METHODS(warmPool, releaseObject, InstantiatePrefab, PrintStatus)
    METHOD(warmPool, [](Ref<Self> self, const std::string& poolName, Ref<Object> prefab) { self->warmPool(poolName, prefab); })
    METHOD(releaseObject, [](Ref<Self> self, Ref<Object> clone) { self->releaseObject(clone); })
    OVERLOAD(spawnObject, Ref<SceneObject>(const std::string&, Ref<Transform>))
    OVERLOAD(spawnObject, Ref<SceneObject>(const std::string&, Vector3, Quaternion, Ref<Transform>))
}

namespace trelm {

static Ref<SceneObject> SceneObjectOf(const Ref<Object>& object) {
    auto component = As<Component>(object);
    return component.object() ? component->object : As<SceneObject>(object);
}

void TrelmPoolMgr::Awake() {
    const bool waits = copy().poolsWaitForTemplates;
    for (auto& record : poolRefer ? poolRefer->Records() : List<ReferObject>()) {
        if (waits && record->guid.empty()) continue;
        auto note = [self = Ref(this), name = record->name](Ref<Object> asset) { self->poolOjectList.Add({asset, name}); };
        record->InitRefer(copy(), note, _trelmLoadingHelper.NewLoadingRefer());
    }
    if (waits) StartRoutine(WaitAllLoaded());
    else WarmListed();
}

Routine TrelmPoolMgr::WaitAllLoaded() {
    co_await _trelmLoadingHelper.WaitAllLoaded(ShortName(type()));
    WarmListed();
}

void TrelmPoolMgr::WarmListed() {
    for (auto& listed : poolOjectList) warmPool(listed.prefabName, listed.go);
    SetAysncInitBool(true);
}

TrelmPoolMgr::Clones* TrelmPoolMgr::Pool(const std::string& name) const {
    for (auto& named : prefabLookup)
        if (named->name == name) return &named->pool;
    return nullptr;
}

const Class* TrelmPoolMgr::ComponentOf(const std::string& name) const {
    const auto named = std::ranges::find(prefabLookup, name, [](auto& n) { return n->name; });
    return named == prefabLookup.end() ? nullptr : (*named)->component;
}

Ref<Object> TrelmPoolMgr::InstantiatePrefab(Ref<Object> prefab) const {
    auto clone = Instantiate(SceneObjectOf(prefab), root ? root : nullptr, true);
    auto component = As<Component>(prefab);
    return component ? Ref<Object>(SameComponent(clone, *component)) : clone;
}

void TrelmPoolMgr::warmPool(const std::string& poolName, Ref<Object> prefab, int size) {
    if (Pool(poolName)) {
        if (copy().tellsOfSecondPool) LogError("Pool for prefab " + poolName + " has already been created");
        return;
    }
    if (!SceneObjectOf(prefab)) return;
    Clones pool([this, prefab] { return SceneObjectOf(InstantiatePrefab(prefab)); }, size, copy().warnsOfIdleItems);
    for (auto& clone : pool.list) clone.Item->SetActive(false);
    prefabLookup.push_back(std::make_unique<Named>(poolName, std::move(pool), As<Component>(prefab) ? &prefab->type() : nullptr));
    dirty = true;
}

Ref<SceneObject> TrelmPoolMgr::spawnObject(const std::string& poolName, Vector3 position, Quaternion rotation, Ref<Transform> parent) {
    auto* pool = Pool(poolName);
    if (!pool) {
        LogError("no pool : " + poolName);
        return nullptr;
    }
    Ref<SceneObject> clone;
    for (int tries = pool->Count(); tries >= 0 && (!clone || clone->dying()); --tries) clone = pool->GetItem();  // the last makes one
    clone->transform->SetParent(parent ? parent : root ? root : nullptr);
    clone->transform->SetPlace(position, rotation);
    clone->SetActive(true);
    instanceLookup[clone.id()] = {pool, ++loans_};
    dirty = true;
    return clone;
}

void TrelmPoolMgr::releaseObject(Ref<Object> given, bool returnToPool) {
    const auto clone = SceneObjectOf(given);
    const auto out = instanceLookup.extract(clone.id());
    if (out) {
        out.mapped().pool->ReleaseItem(clone);
        dirty = true;
    }
    if (!clone) return;
    if (!out && copy().warnsOfStrangers) LogWarning("No pool contains the object: " + clone->name());
    if (!out || !returnToPool) Destroy(clone);
    else if (poolDefaultParent) clone->transform->SetParent(poolDefaultParent);
}

int TrelmPoolMgr::LoanOf(Ref<SceneObject> clone) const {
    const auto out = instanceLookup.find(clone.id());
    return out == instanceLookup.end() ? 0 : out->second.number;
}

void TrelmPoolMgr::PrintStatus() const {
    for (auto& named : prefabLookup)
        LogInfo(Format("Object Pool for Prefab: {} In Use: {} Total {}", named->name, named->pool.CountUsedItems(), named->pool.Count()));
}

void TrelmPoolMgr::Update() {
    if (logStatus && std::exchange(dirty, false)) PrintStatus();
}

void TrelmPoolMgr::OnDestroy() {
    for (auto& named : prefabLookup) named->pool.Dispose();
    instanceLookup.clear();
    prefabLookup.clear();
    TrelmMonoSingleton::OnDestroy();
}

}
