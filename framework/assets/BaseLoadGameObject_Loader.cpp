#include "framework/assets/BaseLoadGameObject_Loader.h"

#include "framework/util/pools/GameObjectPool.h"

namespace Dravo::Base {

void BaseLoadGameObject_Loader::LoadResource(const std::string& bundle, const std::string& assetName, const Callback<void(Ref<Object>)>& cb,
                                             Ref<Transform> parentTrans, const std::string& tag, bool uIO) {
    if (bundle.empty()) return LogError("BaseLoadGameObject assetBundleName is nil");
    if (uIO != useIO) Dispose();
    hasDispose = false;
    useIO = uIO;
    callback = cb;
    if (uIO) {
        if (io_loader && io_loader->tag != tag) io_loader->Dispose(), io_loader = nullptr;
        if (!io_loader) io_loader = std::make_shared<AssetLoader_Loader>(bundle, tag);
        io_loader->assetPath = bundle;
        io_loader->Load([self = shared_from_this(), parentTrans](auto) { self->Made(parentTrans); });
        return;
    }

    if (loadingAssetBundleName == bundle) return LogError("BaseLoadGameObject loading_assetBundleName exist: wait to callback  " + bundle);
    loadingAssetBundleName.clear();
    ++request;
    if (!gameObject) goAssetBundleName.clear();
    if (goAssetBundleName == bundle) return LoadIngCallback(bundle, parentTrans, gameObject);
    loadingAssetBundleName = bundle;
    GameObjectPool::GetAsync(bundle, assetName, [self = shared_from_this(), bundle, parentTrans, number = request](Ref<Object> go, bool) {
        if (number == self->request) self->LoadIngCallback(bundle, parentTrans, As<SceneObject>(go));
        else if (go) GameObjectPool::Release(go);
    });
}

// From the bundle itself: each time a fresh copy.
void BaseLoadGameObject_Loader::Made(const Ref<Transform>& parentTrans) {
    auto* made = io_loader ? io_loader->asset.If<Ref<Object>>() : nullptr;
    auto original = made ? As<SceneObject>(*made) : Ref<SceneObject>();
    if (hasDispose || !original) return;
    if (gameObject) DestroyNow(gameObject);
    gameObject = Instantiate(original, parentTrans);
    if (!parentTrans) KeepAcrossScenes(gameObject);
    callback.Try(gameObject);
}

// From the pools.
void BaseLoadGameObject_Loader::LoadIngCallback(const std::string& bundle, const Ref<Transform>& parentTrans, const Ref<SceneObject>& go) {
    const std::string fetched = std::exchange(loadingAssetBundleName, "");
    if (!go) return;
    if (!fetched.empty() && gameObject && goAssetBundleName != fetched) {
        LogError("BaseLoadGameObject gameObject reset   " + goAssetBundleName + "   " + fetched);
        GameObjectPool::Release(std::exchange(gameObject, nullptr));
    }
    gameObject = go;
    goAssetBundleName = bundle;
    if (parentTrans) {
        gameObject->transform->SetParent(parentTrans, false);
        gameObject->SetActive(true);
    } else KeepAcrossScenes(gameObject);
    callback.Try(gameObject);
}

void BaseLoadGameObject_Loader::Dispose() {
    if (std::exchange(hasDispose, true)) return;
    ++request;
    if (useIO) {
        if (gameObject) DestroyNow(gameObject);
        if (io_loader) io_loader->Dispose();
        io_loader = nullptr;
        useIO = false;
    } else {
        if (gameObject) GameObjectPool::Release(gameObject);
        loadingAssetBundleName.clear();
    }
    callback = nullptr;
    gameObject = nullptr;
}

}

DESCRIBE(Dravo::Base::BaseLoadGameObject_Loader) {
    FIELDS(loadingAssetBundleName, hasDispose, useIO, callback, gameObject, goAssetBundleName)
    METHODS(LoadResource, HasDispose, Dispose)
}
