#include "minigames/kits/starter/PrefabPool.h"

DESCRIBE(starter::PoolItemInfo, engine::Component) { STATE(assetPath, handedOut, out) }
DESCRIBE(starter::PrefabItem) { FIELDS(assetPath, assetObj) }
DESCRIBE(starter::PrefabPool, engine::Component) {
    FIELDS(RootTrans, mPrefabArr)
    METHODS(Get, Recycle)
}

namespace starter {

Ref<SceneObject> PrefabItem::Get() {
    Ref<SceneObject> go;
    while (!mPrefabList.empty() && !go) go = mPrefabList.Take(0);          // one that somebody destroyed is passed over
    bool parked = bool(go);
    if (!parked) go = Instantiate(assetObj);
    auto info = KitExtension::AddCompIfNull<PoolItemInfo>(go);
    ++info->handedOut;
    info->out = true;
    if (!parked) return go;
    go->SetActive(true);
    for (auto& item : go->GetComponentsInChildren<IPoolItem>(true)) if (item) item->OnSpawnFromPool();
    return go;
}

void PrefabItem::Recycle(Ref<SceneObject> go, Ref<Transform> root) {
    auto info = go ? go->GetComponent<PoolItemInfo>() : Ref<PoolItemInfo>();
    if (!info || !info->out) return;
    info->out = false;
    for (auto& item : go->GetComponentsInChildren<IPoolItem>(true)) if (item) item->OnRecoverToPool();
    if (!go) return;
    go->SetActive(false);
    go->transform->SetParent(root);
    go->transform->localPosition({});
    mPrefabList.Add(go);
}

void PrefabItem::DelayRecycle(Ref<SceneObject> go, float delay, Ref<Component> host, Ref<Transform> root) {
    auto info = go->GetComponent<PoolItemInfo>();
    if (!info || !info->out) return;
    KitExtension::StartDelayCall(host, delay, [this, host, go, info, root, owner = info->handedOut] {
        if (host && go && info->handedOut == owner) Recycle(go, root);
    });
}

void PrefabPool::Awake() {
    mPrefabDict.clear();
    for (int i = 0; i < mPrefabArr.count(); ++i)
        if (!mPrefabDict.emplace(mPrefabArr[i].assetPath, i).second) throw Error("two templates of a pool have the path " + mPrefabArr[i].assetPath);
}

Ref<SceneObject> PrefabPool::Get(const std::string& assetPath) {
    auto i = mPrefabDict.find(assetPath);
    if (i == mPrefabDict.end()) return {};
    auto go = mPrefabArr[i->second].Get();
    if (go) go->GetComponent<PoolItemInfo>()->assetPath = assetPath;
    return go;
}

void PrefabPool::Recycle(Ref<SceneObject> go, float delay) {
    if (!go) return;
    auto info = go->GetComponent<PoolItemInfo>();
    auto i = info ? mPrefabDict.find(info->assetPath) : mPrefabDict.end();
    if (i == mPrefabDict.end()) return Destroy(go);
    auto& item = mPrefabArr[i->second];
    if (delay < 0) item.Recycle(go, RootTrans);
    else item.DelayRecycle(go, delay, Ref<Component>(this), RootTrans);
}

}
