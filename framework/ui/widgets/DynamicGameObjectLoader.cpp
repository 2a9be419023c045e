#include "framework/ui/widgets/DynamicGameObjectLoader.h"

using namespace engine;

DESCRIBE(Dravo::UI::DynamicGameObjectLoader, Component) {
    FIELDS(abnames, delayLoadTime, delayTickerId, flowParentLayer)
    STATE(isInit, LoadGameObject_Loaders)  // emptied with the dead, as loaders and their answers hold each other
    METHODS(Load, Unload, LoadAssets, LoadAbAsset, OnAbGoLoaded, UnloadAbAndClearGos, SetLayer)
    METHOD(DelayLoadAssetBundle, [](Ref<Self> self) { return std::make_shared<Routine>(self->DelayLoadAssetBundle()); })
}

namespace Dravo::UI {

void DynamicGameObjectLoader::Load() {
    REPLACEABLE(Load);
    if (isInit) return;
    isInit = true;
    LoadAssets();
}
void DynamicGameObjectLoader::Unload() {
    REPLACEABLE(Unload);
    isInit = false;
    UnloadAbAndClearGos();
}
void DynamicGameObjectLoader::LoadAssets() {
    REPLACEABLE(LoadAssets);
    for (int i = 0; i < abnames.count(); ++i) {
        if (i >= LoadGameObject_Loaders.count()) LoadGameObject_Loaders.push_back(std::make_shared<Base::BaseLoadGameObject_Loader>());
        LoadAbAsset(i, LoadedCallback(this, &DynamicGameObjectLoader::OnAbGoLoaded));
    }
}

void DynamicGameObjectLoader::LoadAbAsset(int index, LoadedCallback loadedCallback) {
    REPLACEABLE(LoadAbAsset, index, loadedCallback);
    if (index < 0 || index >= abnames.count() || index >= LoadGameObject_Loaders.count())
        return LogError("加载特效 index 与实际数量不对应");
    std::string res = abnames[index];
    auto loader = LoadGameObject_Loaders[index];
    auto loaded = [self = Ref(this), index, res, loadedCallback, asked = std::weak_ptr(loader)](Ref<Object> made) {
        if (!self) {  // its list may have gone as well
            if (auto loader = asked.lock()) loader->Dispose();
            return;
        }
        auto loader = index < self->LoadGameObject_Loaders.count() ? self->LoadGameObject_Loaders[index] : nullptr;
        if (!loader) return;
        auto object = As<SceneObject>(made);
        if (object && self->isInit) {
            if (loadedCallback) loadedCallback(res, object);
            else loader->Dispose();
        } else {
            loader->Dispose();
            LogError("异步ab资源卸载！res=" + res);
        }
    };
    if (loader) loader->LoadResource(res, "", loaded, transform, "DynamicGameObjectLoader", true);
}
void DynamicGameObjectLoader::OnAbGoLoaded(std::string abName, Ref<SceneObject> targetObject) {
    REPLACEABLE(OnAbGoLoaded, abName, targetObject);
    if (flowParentLayer) SetLayer(targetObject, object->layer);
}
void DynamicGameObjectLoader::UnloadAbAndClearGos() {
    REPLACEABLE(UnloadAbAndClearGos);
    for (auto& loader : std::exchange(LoadGameObject_Loaders, {}))
        if (loader) loader->Dispose();
}
void DynamicGameObjectLoader::SetLayer(Ref<SceneObject> go, int layer) {
    REPLACEABLE_STATIC(SetLayer, go, layer);
    go->layer = layer;
    for (auto& child : go->transform->children()) SetLayer(child->object, layer);
}
Routine DynamicGameObjectLoader::DelayLoadAssetBundle() {
    REPLACEABLE_ROUTINE(DelayLoadAssetBundle);
    co_await Seconds(delayLoadTime);
    LoadAssets();
}

}
