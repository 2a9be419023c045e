#include "minigames/kits/starter/PrefabPool.h"

DESCRIBE(starter::PoolItemInfo, engine::Component) { STATE(assetPath, handedOut, parked) }
DESCRIBE(starter::PrefabItem) { FIELDS(assetPath, assetObj) }
DESCRIBE(starter::PrefabPool, engine::Component) {
    FIELDS(RootTrans, mPrefabArr)
    METHODS(Get, Recycle)
}

namespace starter {

// Over a list of its own: a handler may get or return another copy of the same template.
static void Tell(const Ref<SceneObject>& go, void (IPoolItem::*news)()) {
    for (auto& handler : go->GetComponentsInChildren<IPoolItem>(true))
        if (handler) ((*handler).*news)();
}

Ref<SceneObject> PrefabItem::Get() {
    std::erase(mPrefabList, nullptr);  // somebody has destroyed them
    auto go = mPrefabList.empty() ? Instantiate(assetObj) : mPrefabList.Take(0);
    auto info = go->NeedComponent<PoolItemInfo>();
    info->assetPath = assetPath;
    ++info->handedOut;
    if (std::exchange(info->parked, false)) {
        go->SetActive(true);
        Tell(go, &IPoolItem::OnSpawnFromPool);
    }
    return go;
}

void PrefabItem::Recycle(Ref<SceneObject> go, Ref<Transform> root) {
    if (!go || std::exchange(go->NeedComponent<PoolItemInfo>()->parked, true)) return;
    Tell(go, &IPoolItem::OnRecoverToPool);
    if (!go) return;
    go->SetActive(false);
    go->transform->SetParent(root);
    go->transform->localPosition({});
    mPrefabList.Add(go);
}

Callback<void()> WhileSameOwner(Ref<SceneObject> go, Callback<void()> giveBack) {
    auto info = go->NeedComponent<PoolItemInfo>();
    return [info, owner = info->handedOut, giveBack] {
        if (info && info->handedOut == owner) giveBack();
    };
}

void PrefabPool::Awake() {
    mPrefabDict.clear();
    for (int i = 0; i < mPrefabArr.count(); ++i) {
        auto& path = mPrefabArr[i].assetPath;
        if (!mPrefabDict.emplace(path, i).second) throw Error("two templates of a pool have the path " + path);
    }
}

Ref<SceneObject> PrefabPool::Get(const std::string& assetPath) {
    return mPrefabDict.contains(assetPath) ? mPrefabArr[mPrefabDict[assetPath]].Get() : nullptr;
}

void PrefabPool::Recycle(Ref<SceneObject> go, float delay) {
    if (!go) return;
    auto info = go->GetComponent<PoolItemInfo>();
    if (!info || !mPrefabDict.contains(info->assetPath)) Destroy(go);
    else if (delay < 0) mPrefabArr[mPrefabDict[info->assetPath]].Recycle(go, RootTrans);
    else KitExtension::StartDelayCall(this, delay, WhileSameOwner(go, [this, go] { Recycle(go); }));
}

}
