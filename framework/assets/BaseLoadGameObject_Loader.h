#pragma once

#include "engine/core/scene.h"
#include "framework/assets/IOSystem_Loader.h"

#include <memory>
#include <string>

namespace Dravo::Base {
using namespace engine;

// Keeps one copy of a bundle's template for its owner, below a given parent. It comes from the template pools and goes back
// there; or, with `uIO`, it is made from the bundle, which is then counted under the owner's tag.
class BaseLoadGameObject_Loader : public std::enable_shared_from_this<BaseLoadGameObject_Loader> {
public:
    std::optional<std::string> loadingAssetBundleName;  // that an instance is being fetched of
    bool hasDispose = false;
    bool useIO = false;
    Callback<void(Ref<Object>)> callback;  // of the newest request
    Ref<SceneObject> gameObject;
    std::optional<std::string> goAssetBundleName;  // of the instance that is held
    SharedRef<AssetLoader_Loader> io_loader;

    void LoadResource(const std::string& assetBundleName, const std::string& assetName, const Callback<void(Ref<Object>)>& cb,
                      Ref<Transform> parentTrans, const std::string& tag, bool uIO);
    // An instance has come from the pools.
    void LoadIngCallback(const std::string& assetBundleName, Ref<Transform> parentTrans, Ref<SceneObject> go, bool bCached);
    void OnLoadComplete(Callback<void(Ref<Object>)> cb);
    bool HasDispose() const;
    void Dispose();

private:
    void Made(const Ref<Transform>& parentTrans);

    int request = 0;  // what arrives for an older one goes back to the pools
};

}
