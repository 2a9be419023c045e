#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/pointer.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/small/DeviceInfo.h"

// A toolkit of singletons, templates by name, keyed pools and screen helpers. A game's tag says where its level is:
//
//     struct Kit {
//         static constexpr bool makesSingletons = true;  // a missing one, below the level's root
//         static Ref<SceneObject> Level();
//     };
namespace kits {
using namespace engine;

template<class T> using GlommetSingleton = tq::Singleton<T>;

struct GlommetScreen {
    using DeviceDPIType = DeviceInfo::DeviceType;

    static DeviceDPIType CurrentDeviceDpi() { return DeviceInfo::CurrentDevice(); }
    static bool IsOnUI(Vector2 screenPosition, List<RaycastResult>& pointOverUI);
    static bool IsOnUI(Vector2 screenPosition);
    static bool IsOnUI();                                                            // the first finger
    static Vector2 WorldToScreenPosition(Vector3 position, Ref<Camera> mainCamera);  // negated behind the camera
    static Vector2 ScreenToGuiPosition(Vector2 screenPoint, Ref<RectTransform> canvas, Ref<Camera> uiCamera);
    static Vector2 WorldToGUIPosition(Vector3 position, Ref<Camera> mainCamera, Ref<Camera> uiCamera, Ref<RectTransform> canvas);
};

Ref<Component> ComponentOfLevel(Ref<SceneObject> level, const Class& c);  // logs that it is missing
void MakeInLevel(Ref<SceneObject> level, Class& c);                       // on an object of its own; logs that there is no level

template<class Game> struct GlommetToolKit : GlommetScreen {
    template<class T> static Ref<T> GetCurrentLevel() { return As<T>(ComponentOfLevel(Game::Level(), classOf<T>)); }
};

// Overriders of Awake and OnDestroy call their base's.
template<class T, class Game, class Base = Component> class GlommetMonoSingleton : public Base {
public:
    static inline Ref<T> instance;

    static Ref<T> Instance() {
        if (Game::makesSingletons && !instance) MakeInLevel(Game::Level(), classOf<T>);
        return instance;
    }
    void Awake() override {
        if (!Game::makesSingletons || !instance || instance->dying()) instance = static_cast<T*>(this);
        Base::Awake();
    }
    void OnDestroy() override {
        Base::OnDestroy();
        if (instance.object() == this) instance = nullptr;
    }
};

// Templates by their names. Of two with one name the first counts.
class PrefabsTool {
public:
    std::map<std::string, Ref<SceneObject>> prefabs;

    void AddPrefab(Ref<SceneObject> prefab);
    Ref<SceneObject> GetPrefab(const std::string& name) const;  // logs that it is missing
};

// A bundle of templates for a PrefabsTool.
class PrefabsToolMono : public Component {
public:
    List<Ref<SceneObject>> prefabs;
};

// Copies of one template.
class GlommetObjectPool : public Component {
public:
    std::string key;  // for a game whose keys are an enumeration: the value's name
    Ref<Template> Object;
    List<Ref<SceneObject>> notInUseObjects, inUseObjects;

    void InstantiateObject();  // another idle one
    Ref<SceneObject> Spawn();
    void DeSpawn(Ref<SceneObject> target);  // a stranger is only parked

protected:
    bool takesBack = true;  // what returns becomes the pool's child again
};

// The pools below it, by their keys. An unknown key is an Error; of two pools with one key the first counts.
class GlommetPools : public Component {
public:
    std::map<std::string, Ref<GlommetObjectPool>> allPool;

    void Start() override;
    void AddOnePool(const std::string& key, Ref<Template> original);
    void SetPoolObjectQuantity(const std::string& key, int initialQuantity);  // so many more
    Ref<SceneObject> Spawn(const std::string& key) { return PoolOf(key)->Spawn(); }
    void DeSpawn(const std::string& key, Ref<SceneObject> target) { PoolOf(key)->DeSpawn(target); }

private:
    Ref<GlommetObjectPool> PoolOf(const std::string& key);
};

}
