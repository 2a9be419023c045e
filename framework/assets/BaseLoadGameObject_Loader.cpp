#include "framework/assets/BaseLoadGameObject_Loader.h"

#include "framework/assets/pools/GameObjectPool.h"

namespace Dravo::Base {

void BaseLoadGameObject_Loader::LoadResource(const std::string& bundle, const std::string& assetName, const Callback<void(Ref<Object>)>& cb,
                                             Ref<Transform> parentTrans, const std::string& tag, bool uIO) {
    REPLACEABLE(LoadResource, bundle, assetName, cb, parentTrans, tag, uIO);
    if (bundle.empty()) return LogError("BaseLoadGameObject assetBundleName is nil");
    if (uIO != useIO) Dispose();
    hasDispose = false;
    useIO = uIO;
    callback = cb;
    if (uIO) {
        if (io_loader && io_loader->tag != tag) std::exchange(io_loader, nullptr)->Dispose();
        if (!io_loader) io_loader = std::make_shared<AssetLoader_Loader>(bundle, tag);
        io_loader->assetPath = bundle;
        io_loader->Load([self = shared_from_this(), parentTrans](auto) { self->Made(parentTrans); });
        return;
    }

    if (loadingAssetBundleName == bundle) return LogError("BaseLoadGameObject loading_assetBundleName exist: wait to callback  " + bundle);
    loadingAssetBundleName.reset();
    ++request;
    if (!gameObject) goAssetBundleName.reset();
    if (goAssetBundleName == bundle) return LoadIngCallback(bundle, parentTrans, gameObject, false);
    loadingAssetBundleName = bundle;
    auto arrived = [self = shared_from_this(), bundle, parentTrans, number = request](Ref<Object> go, bool cached) {
        // What it has got stays its own, whatever its user makes of it: an error would give it back to the pool.
        if (number == self->request) Guarded(bundle, [&] { self->LoadIngCallback(bundle, parentTrans, As<SceneObject>(go), cached); });
        else if (go) GameObjectPool::Release(go);
    };
    GameObjectPool::GetAsync(bundle, assetName, arrived);
}

// From the bundle itself: each time a fresh copy.
void BaseLoadGameObject_Loader::Made(const Ref<Transform>& parentTrans) {
    auto* made = io_loader ? io_loader->asset.If<Ref<Object>>() : nullptr;
    auto original = made ? As<SceneObject>(*made) : Ref<SceneObject>();
    if (hasDispose || !original) return;
    if (gameObject) DestroyNow(gameObject);
    gameObject = Instantiate(original, parentTrans ? parentTrans : nullptr);  // the parent may have gone meanwhile
    if (!parentTrans) KeepAcrossScenes(gameObject);
    OnLoadComplete(callback);
}

void BaseLoadGameObject_Loader::LoadIngCallback(const std::string& bundle, Ref<Transform> parentTrans, Ref<SceneObject> go, bool bCached) {
    REPLACEABLE(LoadIngCallback, bundle, parentTrans, go, bCached);
    if (hasDispose || (loadingAssetBundleName && loadingAssetBundleName != bundle)) {
        if (go) GameObjectPool::Release(go);
        return;
    }
    const auto fetched = std::exchange(loadingAssetBundleName, std::nullopt);
    if (!go) return;
    if (!fetched || !gameObject) gameObject = go;
    else if (goAssetBundleName != fetched) {
        GameObjectPool::Release(std::exchange(gameObject, go));
        LogError("BaseLoadGameObject gameObject reset   " + goAssetBundleName.value_or("") + "   " + *fetched);
    } else {
        GameObjectPool::Release(go);
        LogError("BaseLoadGameObject gameObject exist: skip   " + goAssetBundleName.value_or("") + "   " + *fetched);
    }
    goAssetBundleName = bundle;
    if (parentTrans) {
        gameObject->transform->SetParent(parentTrans, false);
        gameObject->SetActive(true);
    } else KeepAcrossScenes(gameObject);
    OnLoadComplete(callback);
}

void BaseLoadGameObject_Loader::OnLoadComplete(Callback<void(Ref<Object>)> cb) {
    REPLACEABLE(OnLoadComplete, cb);
    if (gameObject) cb.Try(gameObject);
}

bool BaseLoadGameObject_Loader::HasDispose() const {
    REPLACEABLE(HasDispose);
    return hasDispose;
}

void BaseLoadGameObject_Loader::Dispose() {
    REPLACEABLE(Dispose);
    if (std::exchange(hasDispose, true)) return;
    ++request;
    if (useIO) {
        if (gameObject) DestroyNow(gameObject);
        if (io_loader) io_loader->Dispose();
        io_loader = nullptr;
        useIO = false;
    } else {
        if (gameObject) GameObjectPool::Release(gameObject);
        loadingAssetBundleName.reset();
    }
    callback = nullptr;
    gameObject = nullptr;
}

}

DESCRIBE(Dravo::Base::BaseLoadGameObject_Loader) {
    FIELDS(loadingAssetBundleName, hasDispose, useIO, callback, gameObject, goAssetBundleName, io_loader)
    METHODS(LoadResource, LoadIngCallback, OnLoadComplete, HasDispose, Dispose)
}
