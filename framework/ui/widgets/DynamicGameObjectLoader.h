#pragma once
#include "framework/assets/BaseLoadGameObject_Loader.h"

namespace Dravo::UI {
using namespace engine;

// Fills its object with what lies in bundles of their own, when a script asks for it.
class DynamicGameObjectLoader : public Component {
public:
    List<std::string> abnames;  // one instance each
    float delayLoadTime = 0, delayTickerId = -1;
    bool isInit = false;                                                            // between Load and Unload
    bool flowParentLayer = false;                                                   // what is loaded takes this object's layer
    List<std::shared_ptr<Base::BaseLoadGameObject_Loader>> LoadGameObject_Loaders;  // beside `abnames`

    using LoadedCallback = Callback<void(std::string, Ref<SceneObject>)>;
    void Load();
    void Unload();
    void LoadAssets();
    void LoadAbAsset(int index, LoadedCallback loadedCallback);
    void OnAbGoLoaded(std::string abName, Ref<SceneObject> targetObject);
    void UnloadAbAndClearGos();
    static void SetLayer(Ref<SceneObject> go, int layer);  // of everything below it, too
    Routine DelayLoadAssetBundle();                        // for scripts to start
};

}
